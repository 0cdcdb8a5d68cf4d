/*
 * Holds the library's menus as constant tables and loads them in the language of the system. The
 * tables are registered under resource numbers when the library loads. LoadMenuInLanguage then
 * asks the platform for a menu by number and, under the Hong Kong locale, rewrites the texts of
 * the loaded menu in place.
 */
#include "lang/Menus.h"

#include <array>
#include <iterator>

#include "helpers/text/Programs.h"
#include "platform/text/Convert.h"
#include "platform/user/Menu.h"
#include "platform/user/Resources.h"
#include "platform/user/Window.h"

namespace {

// The empty entry ends the list and has to stay last.
constexpr MenuEntry PERIODS[] = {
    {"分时走势  F5", 32772},
    MenuSeparator,
    {"分笔(&0)", 32773},
    {"1分钟(&1)", 32774},
    {"5分钟(&5)", 32775},
    {"15分钟(&Q)", 32776},
    {"30分钟(&3)", 32777},
    {"60分钟(&6)", 32778},
    {"120分钟(&T)", 32874},
    MenuSeparator,
    {"日线(&D)", 32780},
    {"周线(&W)", 32781},
    {"月线(&M)", 32782},
    {"季线(&S)", 32876},
    {"年线(&Y)", 32878},
    {"多日线(&U)", 32868},
    {},
};
constexpr MenuEntry PERIOD_MENU[] = {{"周期菜单", PERIODS}, {}};

// The chart's context menus. It finds entries by position: the order of the third matters.
constexpr MenuEntry INDICATOR[] = {
    {"删除", 32786}, MenuSeparator, {"指标用法注释", 32787}, {"调整指标参数", 32788}, {},
};
constexpr MenuEntry OVERLAY[] = {
    {"删除叠加", 32786}, MenuSeparator,     {"K线图", 32791},
    {"收盘价线", 32792}, {"美国线", 32793}, {"宝塔线", 32794},
    {"压缩线", 32795},   {"圈叉线", 32796}, {},
};
constexpr MenuEntry GAPS[] = {
    {"显示第一个缺口", 32908},
    {"显示第二个缺口", 32909},
    {"显示第三个缺口", 32910},
    {},
};
// Same commands as GAPS; only the wording differs.
constexpr MenuEntry GAPS_OF_EDITION_5[] = {
    {"显示一个缺口", 32908},
    {"显示二个缺口", 32909},
    {"显示三个缺口", 32910},
    {},
};
constexpr MenuEntry EXPERT[] = {
    {"交易系统指标", 32886},
    {"五彩K线指标", 32887},
    {"删除指标", 32888},
    {},
};
// Texts and numbers equal those in OVERLAY, so the command number alone does not tell which menu
// it came from.
constexpr MenuEntry SHAPES[] = {
    {"K线图", 32791},
    {"收盘价线", 32792},
    {"美国线", 32793},
    {"宝塔线", 32794},
    {"压缩线", 32795},
    {"圈叉线", 32796},
    {},
};
constexpr MenuEntry OVERLAY_CODES[] = {
    {"叠加大盘指数", 32912},
    {"叠加行业指数", 32913},
    {},
};
constexpr MenuEntry MARKS[] = {
    {"取消标记", 32891},    MenuSeparator,
    {"标记文字", 32893},    {"标记类型-1", 32894},
    {"标记类型-2", 32895},  {"标记类型-3", 32896},
    {"标记类型-4", 32897},  {"标记类型-5", 32898},
    {"标记类型-6", 32899},  {"标记类型-7", 32900},
    {"标记类型-8", 32901},  {"标记类型-9", 32902},
    {"标记类型-10", 32903}, {},
};
// Named because the copy for edition 5 finds the entry by this number.
constexpr UINT ADD_TO_GROUPS = 4860;
constexpr MenuEntry CHART[] = {
    {"闪电买入", 32797},
    {"闪电卖出", 32798},
    MenuSeparator,
    {"闪电走势图", 32880},
    {"分时走势图", 32882},
    {"基本资料", 32800},
    {"公式查找", 32803},
    {"缺口提示", GAPS},
    MenuSeparator,
    {"专家系统", EXPERT},
    MenuSeparator,
    {"K线形态", SHAPES},
    MenuSeparator,
    {"叠加品种", OVERLAY_CODES},
    MenuSeparator,
    {"标记当前代码", MARKS},
    {"所属板块\tCtrl+R", 4863},
    {"添加自选", ADD_TO_GROUPS},
    MenuSeparator,
    {"时段统计", 32855},
    {"导出文件", 32858},
    MenuSeparator,
    {"显示备忘录", 32851},
    {"新增备忘录", 32852},
    {"标注备忘录", 32853},
    {"个股笔记", 55},
    MenuSeparator,
    {"前复权", 32804},
    {"后复权", 32805},
    {"不复权", 32806},
    MenuSeparator,
    {"画线工具条", 32854},
    {},
};

// That edition neither lays another security over the chart nor adds one to the user's groups from here.
constexpr auto CHART_OF_EDITION_5 = [] {
    // Keeps CHART's size although three entries drop out: the overlay submenu, the separator after
    // it and the entry for groups. The copied empty entry still marks the end.
    std::array<MenuEntry, std::size(CHART)> menu;
    // Points to the next free place, so end[-1] is the entry kept last.
    MenuEntry* end = menu.data();
    for (const MenuEntry& entry : CHART) {
        // Looks back at what was kept, not at CHART: once the overlay submenu is gone, the
        // separators around it would meet. CHART must not begin with a separator, as end[-1] would
        // then lie before the array.
        const bool isSecondSeparator = entry.flags == MF_SEPARATOR && end[-1].flags == MF_SEPARATOR;
        // Submenus are recognised by the address of their table, not by their content.
        if (entry.items == OVERLAY_CODES || entry.id == ADD_TO_GROUPS || isSecondSeparator)
            continue;
        *end++ = entry.items == GAPS ? MenuEntry(entry.text, GAPS_OF_EDITION_5) : entry;
    }
    return menu;
}();

constexpr MenuEntry AREA[] = {
    {"区域放大...", 32884},
    {"时段统计...", 32855},
    {"导出文件...", 32858},
    {},
};
// The captions are only labels: each context menu is a submenu taken by position, so CHART is
// number 2 counted from zero. The order must stay the same in both editions.
constexpr MenuEntry CHART_MENUS[] = {{"1", INDICATOR}, {"2", OVERLAY}, {"3", CHART}, {"4", AREA}, {}};
constexpr MenuEntry CHART_MENUS_OF_EDITION_5[] = {
    {"1", INDICATOR}, {"2", OVERLAY}, {"3", CHART_OF_EDITION_5.data()}, {"4", AREA}, {}};

constexpr MenuEntry OPTION_COLUMNS[] = {{"编辑列", 32907}, {}};
constexpr MenuEntry OPTION_MENU[] = {{"期权T型报价", OPTION_COLUMNS}, {}};

// These objects are needed for their construction alone, which makes the tables loadable by
// number.
const MenuResource c_periods(ThisModule(), 3038, PERIOD_MENU);
const MenuResource c_chart(ThisModule(), 3040, CHART_MENUS);
const MenuResource c_chartOfEdition5(ThisModule(), 3041, CHART_MENUS_OF_EDITION_5);
const MenuResource c_option(ThisModule(), 3160, OPTION_MENU);

// Rewrites each text by position, because separators and submenus cannot be found by a command
// number, and then goes down into submenus.
void TurnTraditional(HMENU menu) {
    for (int i = 0; i < GetMenuItemCount(menu); ++i) {
        char simplified[256] = "";
        MENUITEMINFO info{};
        info.cbSize = sizeof(info);
        info.fMask = MIIM_STRING;
        info.dwTypeData = simplified;
        // The size counts the closing zero, which leaves 255 bytes for text.
        info.cch = sizeof(simplified);
        // Separators have no text and are skipped.
        if (GetMenuItemInfo(menu, i, TRUE, &info) && *simplified) {
            // Must outlive the call below, which reads the text through the pointer.
            std::string traditional = text::ToTraditional(simplified);
            info.dwTypeData = traditional.data();
            SetMenuItemInfo(menu, i, TRUE, &info);
        }
        // Null for an ordinary entry, which ends the descent.
        if (const HMENU inner = GetSubMenu(menu, i))
            TurnTraditional(inner);
    }
}

}  // namespace

HMENU LoadMenuInLanguage(UINT id) {
    const HMENU menu = LoadMenu(ThisModule(), MAKEINTRESOURCE(id));
    // The tables stay simplified; only the loaded menu is changed.
    if (menu && IsHongKongLocale())
        TurnTraditional(menu);
    return menu;
}
