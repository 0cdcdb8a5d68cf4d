/*
 * Turns the figures of a row into the text, colour, font and alignment of one cell, chosen by
 * column number. FormatCell sends finance columns to FinanceText and looks the others up in
 * c_columns, a table sorted by number whose entries name a formatter, a sort field and the
 * alignment of the title. The formatters keep no state between calls; a few ask the trade
 * calendar, the block manager or the language texts besides reading the row. A number that the
 * table lacks yields an entry without figures. SortFieldOf takes the sort fields from the same
 * table.
 */
#include "reports/table/ColumnCatalogue.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>

#include "diagram/foundation/QXCalculate.h"
#include "helpers/text/ValueFormat.h"
#include "marketdata/ISystemBlockManager.h"
#include "outside/sharedon/TradeCalendar.h"
#include "reports/Services.h"

using namespace common;

namespace {

constexpr int c_upText = 4854, c_downText = 4855;

using Row = RowFigures;

constexpr WORD c_arrowFont = 1, c_codeFont = 8, c_nameFont = 9;
constexpr unsigned c_withUnit = VF_AUTO_UNIT | VF_ZERO_DASH;
constexpr unsigned c_rate = VF_PERCENT | VF_ZERO_DECIMALS;

// A row may have no property, yet the formatters divide by its priceUnit and lotSize, so a default
// CodeProperty stands in and its defaults decide the figures. It is made once and not deleted, so
// the reference holds until the process ends.
const CodeProperty& SecurityOf(const Row& row) {
    static const auto& unknown = *new CodeProperty;
    return row.property ? *row.property : unknown;
}

CellText Unaligned(CellText cell) {
    cell.align = 0;
    return cell;
}

// Quotes carry prices as multiples of 1/priceUnit: with a priceUnit of 10000 and two decimals,
// 123400 stands for 12.34. The colour comes from the caller, as some prices have a fixed one.
CellText PriceText(const Row& row, double value, WORD color) {
    const CodeProperty& security = SecurityOf(row);
    return {NumberText(value, security.priceUnit, security.decimals, VF_ZERO_DASH), color};
}

// Shares become lots: 12300 shares with a lotSize of 100 are 123 lots. The double is exact for up
// to 2^53 shares.
CellText LotsText(const Row& row, uint64_t shares, WORD color, unsigned flags = c_withUnit) {
    return {NumberText(static_cast<double>(shares), SecurityOf(row).lotSize, 2, flags), color};
}

CellText PlainText(double value, WORD color, unsigned flags = VF_ZERO_DASH) {
    return {NumberText(value, 1, 2, flags), color};
}

// A rate of 0 is a figure only when there is a previous close.
CellText RateText(const Row& row, double value, WORD color, unsigned flags) {
    // Rates have two decimals, so half of the last digit is the border. With a previous close of
    // 0, a rate of 0 or 0.004 gives a dash; with one of 123400, a rate of 0 is shown as a figure.
    const bool known = std::fabs(row.quote.preClose) >= 0.005 || std::fabs(value) >= 0.005;
    return known ? PlainText(value, color, flags) : CellText{"-", color};
}

// The member pointer is a template argument, so each figure gets a function of its own with the
// plain signature that ReportColumn::Format can point to.
template <auto figure>
CellText Price(const Row& row) {
    return PriceText(row, row.quote.*figure, ColorAgainst(row.quote.*figure, row.quote.preClose));
}

template <auto prices, int level>
CellText LevelPrice(const Row& row) {
    const double price = (row.quote.*prices)[level];
    return PriceText(row, price, ColorAgainst(price, row.quote.preClose));
}

template <auto volume, WORD color>
CellText Lots(const Row& row) {
    return LotsText(row, row.quote.*volume, color);
}

template <auto volumes, int level, WORD color>
CellText LevelLots(const Row& row) {
    return LotsText(row, (row.quote.*volumes)[level], color);
}

template <auto figure, WORD color, unsigned flags = VF_ZERO_DASH>
CellText Plain(const Row& row) {
    return PlainText(row.quote.*figure, color, flags);
}

template <auto figure, unsigned flags = VF_ZERO_DASH>
CellText Signed(const Row& row) {
    return PlainText(row.quote.*figure, ColorAgainst(row.quote.*figure, 0), flags);
}

template <auto count, WORD color>
CellText Count(const Row& row) {
    return {NumberText(row.quote.*count, 1, 0, VF_ZERO_DASH), color};
}

CellText MemberText(const std::string& text, WORD font) {
    return {text.empty() ? "--" : text, COLOR_NAME, font, ITEM_CENTER};
}

template <auto name>
CellText MemberName(const Row& row) {
    // The reference keeps the array type, so sizeof gives the length of the array and not of a
    // pointer. strnlen stops there when a name fills the array without a closing zero.
    const auto& field = row.quote.*name;
    return MemberText(std::string(field, strnlen(field, sizeof field)), c_nameFont);
}

// Without a member there is no rate.
template <auto name, auto rate>
CellText MemberRate(const Row& row) {
    // A name with a rate of 0 is a member that did not move and shows the 0, while no name and no
    // rate gives a dash. A rate other than 0 is shown even when the name is empty.
    return (row.quote.*name)[0] || row.quote.*rate != 0 ? Signed<rate, c_rate>(row) : CellText{"-"};
}

template <auto code>
CellText MemberCode(const Row& row) {
    return MemberText((row.quote.*code).code, c_codeFont);
}

CellText Number(const Row& row) {
    return {std::to_string(row.row), COLOR_HEADER, 2, ITEM_CENTER};
}

CellText Arrow(const Row& row) {
    // A latest price of 0 compares below a positive previous close and would draw the down arrow,
    // so it is taken as level and leaves the cell blank.
    const WORD color = row.quote.latest == 0 ? WORD(COLOR_LEVEL) : ColorAgainst(row.quote.latest, row.quote.preClose);
    if (color == COLOR_LEVEL)
        return {" ", color, c_arrowFont, ITEM_CENTER};
    return {LanguageText(color == COLOR_RISE ? c_upText : c_downText).Str(), color, c_arrowFont, ITEM_CENTER};
}

CellText Code(const Row& row) {
    return {row.property ? row.property->code.code : row.quote.code.code, COLOR_CODE, c_codeFont, ITEM_LEFT};
}

CellText Name(const Row& row) {
    return {row.property ? row.property->name : "-", row.ownGroup ? COLOR_OWN_NAME : COLOR_NAME, c_nameFont,
            ITEM_CLIPPED | ITEM_LEFT};
}

CellText PreClose(const Row& row) {
    return PriceText(row, row.quote.preClose, COLOR_LEVEL);
}

CellText LotSize(const Row& row) {
    return {row.property ? std::to_string(row.property->lotSize) : " -"};
}

// Servers tell no other kind's.
CellText RiseSpeed(const Row& row) {
    if (row.quote.code.type != TYPE_STOCK && row.quote.code.type != TYPE_FUND)
        return {"-"};
    return RateText(row, row.quote.riseSpeed, ColorAgainst(row.quote.riseSpeed, 0), VF_PERCENT);
}

CellText Change(const Row& row) {
    return PriceText(row, row.quote.change, ColorAgainst(row.quote.change, 0));
}

CellText Amplitude(const Row& row) {
    return RateText(row, row.quote.amplitude, COLOR_LEVEL, c_rate);
}

CellText ChangeRate(const Row& row) {
    return RateText(row, row.quote.changeRate, ColorAgainst(row.quote.changeRate, 0), c_rate);
}

CellText OrderRatio(const Row& row) {
    return RateText(row, row.quote.orderRatio, ColorAgainst(row.quote.orderRatio, 0), c_rate);
}

CellText OrderDifference(const Row& row) {
    return {NumberText(row.quote.orderDiff, 1, 0, VF_ZERO_DASH), ColorAgainst(row.quote.orderDiff, 0)};
}

// Until the close there are none of today.
bool HasAfterHours(const Row& row) {
    return row.quote.hasAfterHours && !ITradeCalendar::instance()->isTradingNow();
}

CellText AfterHoursAmount(const Row& row) {
    // The two branches treat 0 differently: with after-hours trade it is a figure and gets its
    // decimals, without it the default VF_ZERO_DASH turns it into a dash.
    return HasAfterHours(row) ? PlainText(row.quote.afterHoursAmount, COLOR_AMOUNT, VF_AUTO_UNIT | VF_ZERO_DECIMALS)
                              : PlainText(0, COLOR_AMOUNT);
}

CellText AfterHoursVolume(const Row& row) {
    return HasAfterHours(row) ? LotsText(row, row.quote.afterHoursVolume, COLOR_VOLUME, VF_AUTO_UNIT | VF_ZERO_DECIMALS)
                              : LotsText(row, 0, COLOR_VOLUME);
}

CellText Industry(const Row& row) {
    CodeID block;
    ISystemBlockManager::instance()->getStockBusinessBlockInfo(row.quote.code, block);
    const auto industry = PropertyOf(block);
    return {industry ? industry->name : " -", COLOR_NAME, c_nameFont, ITEM_CLIPPED};
}

CellText Receipt(const Row& row) {
    const CodeProperty& security = SecurityOf(row);
    const bool marked = security.code.type == TYPE_STOCK && security.marginTrading >= 1 && security.marginTrading <= 3;
    return {marked ? "R" : "", COLOR_RECEIPT, 2, 0};
}

// Servers send impossible limits for securities that have none.
CellText LimitUp(const Row& row) {
    // With a priceUnit of 10000, a raw limit of 9999999900000 or more counts as none. It is
    // replaced by 0, which PriceText shows as a dash.
    const bool none = row.quote.limitUpPrice / SecurityOf(row).priceUnit >= 999999990;
    return Unaligned(PriceText(row, none ? 0 : row.quote.limitUpPrice, COLOR_RISE));
}

CellText LimitDown(const Row& row) {
    // At the lower end a limit of 0.01 or less counts as none: with a priceUnit of 10000 a raw 100
    // gives a dash.
    const bool none = row.quote.limitDownPrice / SecurityOf(row).priceUnit <= 0.01;
    return Unaligned(PriceText(row, none ? 0 : row.quote.limitDownPrice, COLOR_FALL));
}

CellText Watch(const Row& row) {
    const int state = row.quote.code.type == TYPE_STOCK ? row.watchState : WATCH_UNKNOWN;
    return {state == WATCH_ON    ? "编辑盯盘"
            : state == WATCH_OFF ? "+添加盯盘"
                                 : "",
            COLOR_VOLUME, c_nameFont, ITEM_CENTER};
}

// It is compared with the price, to the last digit.
CellText NetValue(const Row& row) {
    // The divisor is 1 since iopv, unlike the prices, is not counted in priceUnit.
    return {NumberText(row.quote.iopv, 1, SecurityOf(row).decimals, VF_ZERO_DASH), COLOR_VOLUME};
}

// No record carries the volume of five days or a bond's interest; without that one nobody knows the full price.
template <WORD color>
CellText Unknown(const Row&) {
    return {" -", color};
}

CellText FinanceText(int column, const Row& row) {
    char text[64] = {};
    // row.finance is null while no report is here. The buffer starts as zeros, so if nothing is
    // written the text is empty and becomes " -".
    CQXCalculate::GetTextByID(column, row.finance, text);
    return {*text ? text : " -", COLOR_RATIO, 0, 0};
}

constexpr auto bidPrices = &TableQuote::buyPrice, askPrices = &TableQuote::sellPrice;
constexpr auto bidVolumes = &TableQuote::buyVolume, askVolumes = &TableQuote::sellVolume;
constexpr auto left = ITEM_LEFT, center = ITEM_CENTER, right = ITEM_RIGHT;

// Servers sort each family of lists by other columns.
enum Family : unsigned { STOCKS = 1, INDICES = 2, FUNDS = 4, BONDS = 8, BLOCKS = 16 };
// Families are bits so that one entry can name several: c_securities is 15 and c_traded 13.
// Neither holds BLOCKS, which a column has to add itself.
constexpr unsigned c_securities = STOCKS | INDICES | FUNDS | BONDS, c_traded = STOCKS | FUNDS | BONDS;

// The ids must rise from entry to entry. What an entry leaves out takes the defaults of
// ReportColumn: NoFigure, a title at the right, not leading. An empty Sort names no family, so
// SortFieldOf gives FieldType_Unsorted for it. A column with levels needs an entry for each,
// because the level is a template argument.
constexpr ReportColumn c_columns[] = {
    {COLUMN_NUMBER, {}, Number, center, left, true},
    {COLUMN_ARROW, {}, Arrow, center, right, true},
    {COLUMN_CODE, {}, Code, left, left, true},
    {COLUMN_NAME, {}, Name, left, left, true},
    {COLUMN_PRE_CLOSE, {FieldType_PreClose, c_securities}, PreClose},
    {COLUMN_OPEN, {FieldType_Open, c_securities}, Price<&TableQuote::open>},
    {COLUMN_HIGH, {FieldType_High, c_securities}, Price<&TableQuote::high>},
    {COLUMN_LOW, {FieldType_Low, c_securities}, Price<&TableQuote::low>},
    {COLUMN_LATEST, {FieldType_Latest, c_securities}, Price<&TableQuote::latest>},
    {COLUMN_VOLUME, {FieldType_Volume, c_securities | BLOCKS}, Lots<&TableQuote::volume, COLOR_VOLUME>},
    {COLUMN_AMOUNT, {FieldType_Amount, c_securities}, Plain<&TableQuote::amount, COLOR_AMOUNT, c_withUnit>},
    {COLUMN_ALL_BIDS, {FieldType_BuyVolume, c_securities}, Lots<&TableQuote::totalBuyVolume, COLOR_BID>},
    {COLUMN_ALL_ASKS, {FieldType_SellVolume, c_securities}, Lots<&TableQuote::totalSellVolume, COLOR_ASK>},
    {COLUMN_BEST_BID, {FieldType_BuyPrice, c_traded}, LevelPrice<bidPrices, 0>},
    {COLUMN_BEST_ASK, {FieldType_SellPrice, c_traded}, LevelPrice<askPrices, 0>},
    {COLUMN_LOT_SIZE, {}, LotSize},
    {COLUMN_LAST_VOLUME, {FieldType_LastVolume, c_traded}, Lots<&TableQuote::lastVolume, COLOR_VOLUME>},
    {COLUMN_INNER_VOLUME, {FieldType_InnerVolume, c_securities}, Lots<&TableQuote::innerVolume, COLOR_FALL>},
    {COLUMN_OUTER_VOLUME, {FieldType_OuterVolume, c_securities}, Lots<&TableQuote::outerVolume, COLOR_RISE>},
    {COLUMN_RISE_SPEED, {FieldType_RiseSpeed, STOCKS | FUNDS}, RiseSpeed},
    {COLUMN_AVERAGE_PRICE, {FieldType_AveragePrice, c_traded}, Price<&TableQuote::averagePrice>},
    {COLUMN_CHANGE, {FieldType_Change, c_securities}, Change},
    {COLUMN_AMPLITUDE, {FieldType_Amplitude, STOCKS | FUNDS}, Amplitude},
    {COLUMN_CHANGE_RATE, {FieldType_ChangeRate, c_securities | BLOCKS}, ChangeRate},
    {COLUMN_ORDER_RATIO, {FieldType_OrderRatio, c_securities}, OrderRatio},
    {COLUMN_ORDER_DIFFERENCE, {FieldType_OrderDiff, c_securities}, OrderDifference},
    {COLUMN_VOLUME_RATIO, {FieldType_VolumeRatio, c_securities}, Plain<&TableQuote::volumeRatio, COLOR_RATIO>},
    {COLUMN_NEWS, {}, NoFigure, center, right, true},
    {COLUMN_AFTER_HOURS_AMOUNT, {}, AfterHoursAmount},
    {COLUMN_AFTER_HOURS_VOLUME, {}, AfterHoursVolume},
    {COLUMN_INDUSTRY, {}, Industry},
    {COLUMN_RECEIPT, {}, Receipt, left, right, true},
    {COLUMN_BID_PRICE, {}, LevelPrice<bidPrices, 0>},
    {COLUMN_BID_PRICE + 1, {}, LevelPrice<bidPrices, 1>},
    {COLUMN_BID_PRICE + 2, {}, LevelPrice<bidPrices, 2>},
    {COLUMN_BID_PRICE + 3, {}, LevelPrice<bidPrices, 3>},
    {COLUMN_BID_PRICE + 4, {}, LevelPrice<bidPrices, 4>},
    {COLUMN_BID_VOLUME, {}, LevelLots<bidVolumes, 0, COLOR_BID>},
    {COLUMN_BID_VOLUME + 1, {}, LevelLots<bidVolumes, 1, COLOR_BID>},
    {COLUMN_BID_VOLUME + 2, {}, LevelLots<bidVolumes, 2, COLOR_BID>},
    {COLUMN_BID_VOLUME + 3, {}, LevelLots<bidVolumes, 3, COLOR_BID>},
    {COLUMN_BID_VOLUME + 4, {}, LevelLots<bidVolumes, 4, COLOR_BID>},
    {COLUMN_ASK_PRICE, {}, LevelPrice<askPrices, 0>},
    {COLUMN_ASK_PRICE + 1, {}, LevelPrice<askPrices, 1>},
    {COLUMN_ASK_PRICE + 2, {}, LevelPrice<askPrices, 2>},
    {COLUMN_ASK_PRICE + 3, {}, LevelPrice<askPrices, 3>},
    {COLUMN_ASK_PRICE + 4, {}, LevelPrice<askPrices, 4>},
    {COLUMN_ASK_VOLUME, {}, LevelLots<askVolumes, 0, COLOR_ASK>},
    {COLUMN_ASK_VOLUME + 1, {}, LevelLots<askVolumes, 1, COLOR_ASK>},
    {COLUMN_ASK_VOLUME + 2, {}, LevelLots<askVolumes, 2, COLOR_ASK>},
    {COLUMN_ASK_VOLUME + 3, {}, LevelLots<askVolumes, 3, COLOR_ASK>},
    {COLUMN_ASK_VOLUME + 4, {}, LevelLots<askVolumes, 4, COLOR_ASK>},
    {COLUMN_FIVE_DAY_VOLUME, {}, Unknown<COLOR_AMOUNT>},
    {COLUMN_LIMIT_UP, {FieldType_LimitUpPrice, STOCKS | FUNDS}, LimitUp},
    {COLUMN_LIMIT_DOWN, {FieldType_LimitDownPrice, STOCKS | FUNDS}, LimitDown},
    {COLUMN_TURNOVER,
     {FieldType_TurnoverRate, STOCKS | INDICES},
     Plain<&TableQuote::turnoverRate, COLOR_RATIO, VF_PERCENT | VF_ZERO_DASH>},
    {COLUMN_PE_RATIO, {FieldType_PeRatio, STOCKS}, Signed<&TableQuote::peRatio>},
    {COLUMN_PB_RATIO, {FieldType_PbRatio, STOCKS}, Plain<&TableQuote::pbRatio, COLOR_RATIO>},
    {COLUMN_FLOAT_VALUE,
     {FieldType_FloatMarketValue, STOCKS | INDICES},
     Plain<&TableQuote::floatMarketValue, COLOR_RISE, c_withUnit>},
    {COLUMN_TOTAL_VALUE,
     {FieldType_TotalMarketValue, STOCKS | INDICES},
     Plain<&TableQuote::totalMarketValue, COLOR_RISE, c_withUnit>},
    {COLUMN_WATCH, {}, Watch},
    {COLUMN_MAIN_FLOW, {40, STOCKS}},  // these four mean something to the fund-flow service only
    {COLUMN_MAIN_SHARE, {41, STOCKS}},
    {COLUMN_RETAIL_FLOW, {42, STOCKS}},
    {COLUMN_RETAIL_SHARE, {43, STOCKS}},
    {COLUMN_OWN_STOCK, {}, NoFigure, right, center},
    {COLUMN_UP_COUNT, {FieldType_UpCount, STOCKS | BLOCKS}, Count<&TableQuote::upCount, COLOR_RISE>},
    {COLUMN_DOWN_COUNT, {FieldType_DownCount, STOCKS | BLOCKS}, Count<&TableQuote::downCount, COLOR_FALL>},
    {COLUMN_LIMIT_UP_COUNT, {FieldType_LimitUpCount, STOCKS | BLOCKS}, Count<&TableQuote::limitUpCount, COLOR_RISE>},
    {COLUMN_LIMIT_DOWN_COUNT,
     {FieldType_LimitDownCount, STOCKS | BLOCKS},
     Count<&TableQuote::limitDownCount, COLOR_FALL>},
    {COLUMN_FLAT_COUNT, {}, Count<&TableQuote::flatCount, COLOR_LEVEL>},
    {COLUMN_LEADING_NAME, {}, MemberName<&TableQuote::leadingName>, right, left},
    {COLUMN_LEADING_RATE,
     {FieldType_LeadingChangeRate, STOCKS | BLOCKS},
     MemberRate<&TableQuote::leadingName, &TableQuote::leadingChangeRate>},
    {COLUMN_LAGGING_NAME, {}, MemberName<&TableQuote::laggingName>, right, left},
    {COLUMN_LAGGING_RATE,
     {FieldType_LaggingChangeRate, STOCKS | BLOCKS},
     MemberRate<&TableQuote::laggingName, &TableQuote::laggingChangeRate>},
    {COLUMN_LEADING_CODE, {}, MemberCode<&TableQuote::leadingCode>, right, center},
    {COLUMN_LAGGING_CODE, {}, MemberCode<&TableQuote::laggingCode>, right, center},
    {COLUMN_INTEREST, {}, Unknown<COLOR_RISE>},
    {COLUMN_FULL_PRICE, {}, Unknown<COLOR_LEVEL>},
    {COLUMN_NET_VALUE, {FieldType_Iopv, STOCKS | FUNDS}, NetValue},
};
// Equal ids pass this check as well, and ColumnOf would then find only the first of them, so each
// id has to be used once.
static_assert(std::ranges::is_sorted(c_columns, {}, &ReportColumn::id), "columns are searched by halves");

// The list is told by its number: 101002 gives BLOCKS, 999020 INDICES, 999030 BONDS. What fits no
// range counts as STOCKS, also a code that does not begin with digits, for which atoi returns 0.
Family FamilyOf(const CodeID& list) {
    const int number = std::atoi(list.code.c_str());
    if (number >= 101001 && number <= 101004)
        return BLOCKS;
    if (number >= 999017 && number <= 999021)
        return INDICES;
    if ((number >= 999022 && number <= 999027) || number == 999032)
        return FUNDS;
    return number >= 999028 && number <= 999031 ? BONDS : STOCKS;
}

}  // namespace

CellText NoFigure(const RowFigures&) {
    return {" -"};
}

const ReportColumn& ColumnOf(int id) {
    // A static object, because the caller gets a reference. Its format is NoFigure and its Sort is
    // empty, so callers need no test for an unknown id.
    static constexpr ReportColumn unknown{};
    // lower_bound gives the first id that is not smaller: for 21, which has no entry, it stops at
    // 22. Hence the test for equality.
    const auto found = std::ranges::lower_bound(c_columns, id, {}, &ReportColumn::id);
    return found != std::end(c_columns) && found->id == id ? *found : unknown;
}

// Both ends belong to the range, which lies above all ids of c_columns, so the two cannot clash.
bool IsFinanceColumn(int id) {
    return id >= 40000 && id <= 59999;
}

int SortFieldOf(int column, const CodeID& list) {
    constexpr int volumeOfBlocks = 30;  // the block server has a number of its own for it
    const Family family = FamilyOf(list);
    const ReportColumn::Sort& sort = ColumnOf(column).sort;
    // For COLUMN_RISE_SPEED families is STOCKS | FUNDS, 5, so a list of BONDS, 8, gives 0 and no
    // sorting. Finance columns end here too, as ColumnOf does not know them.
    if (!(sort.families & family))
        return FieldType_Unsorted;
    return column == COLUMN_VOLUME && family == BLOCKS ? volumeOfBlocks : sort.field;
}

// Finance ids have to be sorted out first, since c_columns lacks them and ColumnOf would give "
// -". The call through format needs no null test: an entry that names no function keeps NoFigure.
CellText FormatCell(int column, const RowFigures& row) {
    return IsFinanceColumn(column) ? FinanceText(column, row) : ColumnOf(column).format(row);
}
