// The title tool bar as it is built: its items, and what their menus hold.
#include <algorithm>

#include "charts/data/Texts.h"
#include "charts/kline/Commands.h"
#include "charts/kline/TechKLineMgr.h"
#include "charts/kline/ToolBarItems.h"
#include "outside/identra/ActivityMgr.h"
#include "outside/sharedon/VersionDefine.h"

namespace {

constexpr DWORD c_menu = 0x20, c_usualLook = 0x80, c_staysPressed = 0x400, c_ownPictures = 0x4000;

// One row ties a menu command to a period and its text. PeriodCommand, PeriodOfCommand and the
// period menu all read this table, so a new period needs only a row here to be known to all three.
struct PeriodEntry {
    int command;
    short period;
    UINT text;
    const char* name;  // of minutes: the number before the text
    WORD flags;
};
// The order of the rows is the order in the menu. Both lookups stop at the first match, so a
// command or a period must not occur twice.
constexpr PeriodEntry c_periods[] = {
    {8, PERIOD_TICK, 4477, "分笔", ENTRY_CHOOSABLE},
    {9, PERIOD_MINUTE1, 4478, "1", ENTRY_CHOOSABLE},
    {10, PERIOD_MINUTE5, 4478, "5", ENTRY_CHOOSABLE},
    {11, PERIOD_MINUTE15, 4478, "15", ENTRY_CHOOSABLE},
    {12, PERIOD_MINUTE30, 4478, "30", ENTRY_CHOOSABLE},
    {13, PERIOD_MINUTE60, 4478, "60", ENTRY_CHOOSABLE},
    {43, PERIOD_MINUTE120, 4478, "120", ENTRY_CHOOSABLE | ENTRY_SEPARATOR},
    {14, PERIOD_DAY, 4433, "日线", ENTRY_CHOOSABLE},
    {15, PERIOD_WEEK, 4434, "周线", ENTRY_CHOOSABLE},
    {16, PERIOD_MONTH, 4435, "月线", ENTRY_CHOOSABLE},
    {44, PERIOD_QUARTER, 4715, "季线", ENTRY_CHOOSABLE},
    {45, PERIOD_YEAR, 4716, "年线", ENTRY_CHOOSABLE},
    {50, PERIOD_CUSTOM, 0, "", ENTRY_CHOOSABLE},
};

// A button with a single command. `key` names it in m_mapToolButtons and is also the text number
// of its caption.
struct PlainItem {
    int key;
    const char* caption;
    int command;
    UINT text;  // of the entry, where it is not the caption
    const char* name;
    const char* picture;  // the middle of its name
    DWORD style;
};
// Added with side 1, after the menus; the order here is the order of adding.
constexpr PlainItem c_left[] = {
    {TOOL_HISTORY_RECALL, "回忆历史情况", 38, 4642, "历史回忆", nullptr, 0},
    {TOOL_ADD_SELF, "加自选", 39, 0, "", "addstock", 0},
    {TOOL_DELETE_SELF, "删自选", 40, 0, "", "deletestock", 0},
    {TOOL_SELF_BLOCKS, "自选（板块）", 57, 0, "", "addplate", 0},
    {TOOL_WATCH, "盯盘预警", 59, 0, "", "starewarn", 0},
    {TOOL_DIAGNOSIS, "vude", 56, 0, "", "zg", 0},
    {TOOL_CONTEST, "炒股大赛", 61, 0, "", "stockcontest", 0},
};
// Added with side 0, in this order.
constexpr PlainItem c_right[] = {
    {TOOL_PAN, "平移图形", 35, 4603, "移", nullptr, c_staysPressed},
    {TOOL_DRAW, "画图工具", 36, 4604, "线", nullptr, 0},
    {TOOL_LIMIT_RULER, "按涨跌停幅度显示标尺", 37, 0, "10%", nullptr, c_staysPressed},
    {TOOL_AUCTION_ON, "打开竞价", 41, 0, "", nullptr, 0},
    {TOOL_AUCTION_OFF, "关闭竞价", 42, 0, "", nullptr, 0},
    {TOOL_ADVICE, "Palomar", 58, 0, "", nullptr, c_staysPressed},
    {TOOL_DEPTH, "深度分析", 51, 0, "", nullptr, 0},
};

MenuListStruct Entry(int command, const CString& text, WORD flags = ENTRY_CHOOSABLE) {
    MenuListStruct entry;
    entry.Set(0, command, text, 0, 0, flags);
    return entry;
}

// An item refused here is never added and has no place in m_mapToolButtons. SetToolItemVisible and
// SelectToolItem then pass over it without a word, so their callers need not ask again.
bool Exists(const PlainItem& item) {
    if (item.key == TOOL_CONTEST && !IActivityMgr::instance()->IsActivityOpen(1))
        return false;
    if (item.key == TOOL_ADVICE && !IVersionDefine::instance()->IsAdvisoryEnabled())
        return false;
    return IsCommandReady(item.command);
}

}  // namespace

// 0, which no row uses as a command, stands for a period that is not in the table.
int PeriodCommand(short period) {
    for (const PeriodEntry& entry : c_periods) {
        if (entry.period == period)
            return entry.command;
    }
    return 0;
}

// `period` is written only when the result is true.
bool PeriodOfCommand(int command, short& period) {
    for (const PeriodEntry& entry : c_periods) {
        if (entry.command != command)
            continue;
        period = entry.period;
        return true;
    }
    return false;
}

void CToolBarNotify::OnItemClick(MenuListStruct*, CDrawToolBarItem*, CDrawToolBarItem* item) {
    MenuListStruct entry;  // a copy: the command may build the bar anew
    if (item && item->GetMenuItem(entry))
        m_owner->OnToolBarCommand(&entry);
}

int CToolBarNotify::OnHideChanged(int hidden) {
    return m_owner->CollapseToolBar(hidden != 0);
}

void CTechKLineMgr::CreateToolBar() {
    // The history recall and simple variants have no tool bar, so m_pToolBar may be null for the
    // whole life of a chart. A second call changes nothing.
    if (m_pToolBar || m_variant == historyRecall || m_variant == simple)
        return;
    m_pToolBarNotify = std::make_unique<CToolBarNotify>(this);
    m_pToolBar = std::make_unique<CQXToolBar>();
    // The bar is handed a bare pointer, while the chart owns the object behind it.
    m_pToolBar->SetToolBarNotify(m_pToolBarNotify.get());
    m_pToolBar->SetParentWnd(GetHWnd());
    m_nToolBarHeight = m_pToolBar->GetHeight();
    BuildToolBar();
    // The entry can be ticked only after BuildToolBar has recorded where the template item stands.
    SyncTemplateSelection();
}

int CTechKLineMgr::CollapseToolBar(bool collapse) {
    // The collapsed bar takes no height, and RecalcLayout then hands that room to the panes.
    m_nToolBarHeight = collapse ? 0 : m_pToolBar->GetHeight();
    RecalcLayout();
    InvalidateRect({});
    return 0;
}

// The periods enabled in the settings. Commands without a period come back as -2 and are skipped;
// without the settings the list is empty.
std::vector<short> CTechKLineMgr::GetMenuPeriods() {
    constexpr short c_none = -2;
    CPtrArray items;
    std::vector<short> periods;
    if (IQxKLineTab* tab = GetKLineTab())
        tab->GetPeriodMenu(&items);
    for (int i = 0; i < items.GetSize(); ++i) {
        const short period = CommandToPeriod(static_cast<const PeriodMenuItem*>(items[i])->id, c_none);
        if (period != c_none)
            periods.push_back(period);
    }
    return periods;
}

CMenuListArray CTechKLineMgr::GetPeriodEntries() {
    const std::vector<short> periods = GetMenuPeriods();
    CMenuListArray entries;
    // The intraday entry is there whatever the settings enable. SyncPeriodItem relies on its
    // number 7.
    entries.Add(Entry(7, ChartText(4207, "分时图"), ENTRY_CHOOSABLE | ENTRY_SEPARATOR));
    for (const PeriodEntry& entry : c_periods) {
        const bool enabled = std::find(periods.begin(), periods.end(), entry.period) != periods.end();
        // The variant `dova` gets no single trades even if the settings list them.
        if (!enabled || (entry.period == PERIOD_TICK && m_variant == dova))
            continue;
        CString text = entry.text ? ChartText(entry.text, entry.name) : CString();
        // Text 4478 is only the unit shared by the minute rows, so the number goes before it: "5"
        // and "分钟" make "5分钟".
        if (entry.text == 4478)
            text = entry.name + ChartText(entry.text, "分钟");
        // The length of the custom period is known only to the bottom bar; without it the entry
        // has an empty text.
        if (entry.period == PERIOD_CUSTOM && m_pBottom)
            text = m_pBottom->GetCustomPeriodText(false);
        entries.Add(Entry(entry.command, text, entry.flags));
    }
    return entries;
}

void CTechKLineMgr::BuildToolBar() {
    // Add returns an index that counts within one side, so an item is found again only by side and
    // index together.
    const auto place = [this](int key, int side, int index) { m_mapToolButtons[key] = {side, index}; };
    place(TOOL_PERIOD, 1, m_pToolBar->Add(c_menu, 0, GetPeriodEntries(), 1, ChartText(4569, "切换分析周期"), TRUE));
    place(TOOL_TEMPLATE, 1, m_pToolBar->Add(c_menu, 0, GetTemplateEntries(), 1, ChartText(4572, "画面组合"), TRUE));
    // Command 23 decides for the whole menu: if it is not ready, 24 and 25 are not offered either.
    if (IsCommandReady(23)) {
        CMenuListArray entries;
        entries.Add(Entry(23, ChartText(4557, "多图组合"), ENTRY_CHOOSABLE | ENTRY_TICKED));
        entries.Add(Entry(24, ChartText(4558, "多代码")));
        entries.Add(Entry(25, ChartText(4559, "多周期")));
        place(TOOL_COMPOSITION, 1, m_pToolBar->Add(c_menu, 0, entries, 1, ChartText(4570, "切换多图组合方式"), TRUE));
    }
    const auto add = [&](const PlainItem& item, int side) {
        if (!Exists(item))
            return;
        const CString caption = ChartText(item.key, item.caption);
        // A text number comes first, then a fixed name, then the caption. The pan button uses text
        // 4603, the limit ruler has no number and shows "10%", and the watch button has neither
        // and shows its caption.
        const CString text = item.text ? ChartText(item.text, item.name) : *item.name ? CString(item.name) : caption;
        const MenuListStruct entry = Entry(item.command, text);
        const int index = m_pToolBar->Add(item.style | (item.picture ? c_ownPictures : 0),
                                          item.picture ? c_usualLook : 0, &entry, side, caption, TRUE);
        place(item.key, side, index);
        if (item.picture) {
            // "addstock" becomes "btn_addstock_normal.png", and likewise for "_over" and "_down",
            // so all three pictures have to exist under these names.
            const CString name = CString("btn_") + item.picture;
            m_pToolBar->GetToolBarItem(index, side)
                ->SetSelfDrawImage(name + "_normal.png", name + "_over.png", name + "_down.png");
        }
    };
    for (const PlainItem& item : c_left)
        add(item, 1);
    for (const PlainItem& item : c_right)
        add(item, 0);
}
