#pragma once

#include "charts/kline/TechKLineLayout.h"

class CTechKLineMgr;

// What a user can choose on the K-line chart. Tool bar, menus and keys are three ways to the one table behind this.
enum ChartCommandId {
    // As the tool bar numbers them. Its periods stand in c_periodCommands.
    CMD_MINUTES = 7,
    CMD_TICKS = 8,
    CMD_COMPOSITION = 23,
    CMD_SEVERAL_STOCKS = 24,
    CMD_SEVERAL_PERIODS = 25,
    CMD_OVERLAY_STOCKS_OLD = 29,
    CMD_REMOVE_OVERLAYS = 32,
    CMD_OVERLAY_MARKET = 33,
    CMD_PAN = 35,
    CMD_PALETTE = 36,
    CMD_LIMIT_RULER = 37,
    CMD_HISTORY_RECALL = 38,
    CMD_ADD_SELF = 39,
    CMD_DELETE_SELF = 40,
    CMD_AUCTION_ON = 41,
    CMD_AUCTION_OFF = 42,
    CMD_CUSTOM_PERIOD = 50,
    CMD_DEPTH = 51,
    CMD_OVERLAY_STOCKS = 52,
    CMD_NOTE = 55,
    CMD_DIAGNOSIS = 56,
    CMD_SELF_BLOCKS = 57,
    CMD_ADVICE = 58,
    CMD_WATCH = 59,
    CMD_CONTEST = 61,

    // As the menus do.
    CMD_ADD_TO_GROUPS = 4860,
    CMD_BLOCKS_OF_STOCK = 4863,
    CMD_REMOVE = 32786,
    CMD_USAGE = 32787,
    CMD_PARAMETERS = 32788,
    CMD_FIRST_SHAPE = 32791,
    CMD_LAST_SHAPE = 32796,
    CMD_BASIC_INFORMATION = 32800,
    CMD_FORWARD = 32804,
    CMD_BACKWARD = 32805,
    CMD_UNADJUSTED = 32806,
    CMD_BROWSE_MEMOS = 32851,
    CMD_NEW_MEMO = 32852,
    CMD_SHOW_MEMOS = 32853,
    CMD_DRAW_TOOLS = 32854,
    CMD_STATISTICS = 32855,
    CMD_EXPORT = 32858,
    CMD_ZOOM = 32884,
    CMD_TRADING_SYSTEM = 32886,
    CMD_COLOR_KLINE = 32887,
    CMD_REMOVE_EXPERT = 32888,
    CMD_NO_MARK = 32891,
    CMD_TEXT_MARK = 32893,
    CMD_LAST_MARK = 32903,
    CMD_HIDE_INDICATORS = 32904,
    CMD_SHOW_INDICATORS = 32905,
    CMD_FIRST_GAP = 32908,
    CMD_LAST_GAP = 32910,
    CMD_MARKET_INDEX = 32912,
    CMD_INDUSTRY_INDEX = 32913,
};

// A command, and what it was chosen on: the chart itself, a title on it, or a selection of bars.
struct ChartChoice {
    int id = 0;
    PanePtr pane = nullptr;
    CString indicator = {};
    int indexType = 0;
    bool ofSelection = false;
};

bool ChartCommandExists(int id);                       // with the page or the service that it leads to
UINT ChartCommandState(CTechKLineMgr& chart, int id);  // MF_CHECKED, MF_GRAYED or neither
// False: it cannot be chosen now. The chart may be gone afterwards.
bool RunChartCommand(CTechKLineMgr& chart, const ChartChoice& choice);

// In the order of their menu.
struct PeriodCommandRow {
    int command;
    short period;
};
inline constexpr PeriodCommandRow c_periodCommands[] = {{CMD_TICKS, PERIOD_TICK},
                                                        {9, PERIOD_MINUTE1},
                                                        {10, PERIOD_MINUTE5},
                                                        {11, PERIOD_MINUTE15},
                                                        {12, PERIOD_MINUTE30},
                                                        {13, PERIOD_MINUTE60},
                                                        {43, PERIOD_MINUTE120},
                                                        {14, PERIOD_DAY},
                                                        {15, PERIOD_WEEK},
                                                        {16, PERIOD_MONTH},
                                                        {44, PERIOD_QUARTER},
                                                        {45, PERIOD_YEAR},
                                                        {CMD_CUSTOM_PERIOD, PERIOD_CUSTOM}};
int PeriodCommand(short period);  // 0: none
bool PeriodOfCommand(int command, short& period);
std::vector<short> GetMenuPeriods(CTechKLineMgr& chart);  // that the settings enable, in the order of their menu
