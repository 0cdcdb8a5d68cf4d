// The groups and the column sets of the user's own report.
#include "reports/self/SelfReport.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "config/ReportColumn.h"
#include "platform/mfc/Wnd.h"
#include "reports/dialogs/ColumnSetting.h"

namespace {

// Made by the first call of Shared. EndShared keeps the pointer, so a late call gets the same
// silent report and not a new one.
CDrawQuoteReportSelfBlock* g_shared = nullptr;

constexpr UINT c_settingsText = 4596;

constexpr int c_builtInColumns[] = {COLUMN_NUMBER,
                                    COLUMN_CODE,
                                    COLUMN_NAME,
                                    COLUMN_LATEST,
                                    COLUMN_CHANGE_RATE,
                                    COLUMN_VOLUME,
                                    COLUMN_LAST_VOLUME,
                                    COLUMN_PRE_CLOSE,
                                    COLUMN_OPEN,
                                    COLUMN_HIGH,
                                    COLUMN_LOW,
                                    COLUMN_BEST_BID,
                                    COLUMN_BEST_ASK,
                                    COLUMN_CHANGE,
                                    COLUMN_AMOUNT,
                                    COLUMN_AMPLITUDE,
                                    COLUMN_TURNOVER,
                                    COLUMN_ORDER_RATIO,
                                    COLUMN_AFTER_HOURS_AMOUNT,
                                    COLUMN_AFTER_HOURS_VOLUME};

// Larger letters need less room than their factor says; with any less, codes and index figures would be cut.
int NarrowedBy(double scale, int column) {
    // InsertColumn takes this off and SaveColumnLayout adds it back, so both must ask with the
    // same scale and column.
    return scale > 1 && column != COLUMN_ARROW ? 15 : 0;
}

}  // namespace

IDrawQuoteReportSelfBlock* IDrawQuoteReportSelfBlock::instance() {
    return &CDrawQuoteReportSelfBlock::Shared();
}

CDrawQuoteReportSelfBlock& CDrawQuoteReportSelfBlock::Shared() {
    if (!g_shared)
        g_shared = new CDrawQuoteReportSelfBlock;
    return *g_shared;
}

void CDrawQuoteReportSelfBlock::EndShared() {
    if (!g_shared)
        return;
    g_shared->SetVisible(FALSE);
    g_shared->m_mailbox.Close();
}

int CDrawQuoteReportSelfBlock::Release() {
    // Giving up the shared report only hides it, as other pages may still hold it.
    if (this != g_shared)
        return CDrawMiniQuoteReport::Release();
    SetVisible(FALSE);
    return 0;
}

int CDrawQuoteReportSelfBlock::Create(IDrawBaseParam* param) {
    // Can run again for another page that shows the shared report, but the table is set up once.
    // If the base class fails, m_created stays false and the next call tries again.
    if (!m_created) {
        if (!CDrawMiniQuoteReport::Create(param))
            return 0;
        m_created = true;
        SetUpTable();
        // The columns came with the page document, and choosing a set now would replace them.
        if (!m_colInfo.IsEmpty())
            return 1;
    }
    ShowPage(param);
    return 1;
}

void CDrawQuoteReportSelfBlock::SetUpTable() {
    SetStyle(0x41 | TABLE_SELECT_MANY);
}

int CDrawQuoteReportSelfBlock::UpdateParam(IDrawBaseParam* param) {
    ShowPage(param);
    RefreshMarks();
    return CDrawMiniQuoteReport::UpdateParam(param);
}

void CDrawQuoteReportSelfBlock::ShowPage(IDrawBaseParam* param) {
    const CString page = param ? param->GetString("Page", "") : CString();
    // Keeps the old answer, so asking twice for the settings posts one dialog and not two; any
    // other page clears the flag.
    const bool wasAsked = std::exchange(m_asksSettings, page == "设置");
    if (!m_asksSettings) {
        SetColumnSet(page);
        return;
    }
    if (GetColCount() == 0)
        SetColumnSet("");
    if (!wasAsked)
        m_mailbox.Post([this] { VisitSettings(); });  // the holder is in the middle of changing the page
}

// The page of the settings has nothing but their dialog: after it comes the page before.
void CDrawQuoteReportSelfBlock::VisitSettings() {
    OpenColumnSettings();
    // If the page changed during the dialog, ShowPage has cleared the flag, and going back would
    // leave the wrong page.
    if (IsLiveDiagram(this) && std::exchange(m_asksSettings, false))
        PostToHost(m_pRegionNode, LINKAGE_BACK);
}

BOOL CDrawQuoteReportSelfBlock::SetColumnSet(const CString& name) {
    // An empty name differs from that of a shown set, so the columns stay but the rows are loaded
    // anew.
    ApplyColumnSet(name, name != m_columnSet);
    return TRUE;
}

void CDrawQuoteReportSelfBlock::ApplyColumnSet(CString name, bool reset) {
    const CString kind = m_page.GetColGroupName();
    if (name.IsEmpty())
        name = m_columnSet;
    if (const std::vector<CString> sets = ColumnSetsOf(kind); name.IsEmpty() && !sets.empty())
        name = sets.front();
    if (!reset && name == m_columnSet)
        return;  // as when the page comes back
    const bool loaded = name != m_columnSet && LoadColumnSet(kind, name);
    if (reset || loaded)
        ReloadData(true);
    RebuildColumnGroupTabs();
}

bool CDrawQuoteReportSelfBlock::LoadColumnSet(const CString& kind, const CString& name) {
    if (!m_pHorArrowScroll || !std::ranges::count(ColumnSetsOf(kind), name))
        return false;
    // Remembered as read, even when empty, for the comparison in SetVisible.
    const ColumnWidths& columns = m_storedColumns = ColumnsOfSet(kind, name);
    m_pHorArrowScroll->SetPos(0);
    RemoveAllColumns();
    for (const ColumnWidth& column : columns)
        InsertColumn(column.id, column.width);
    // A set without columns gets the built-in list. The name is cleared with it, so that
    // SaveColumnLayout, which stops at an empty name, does not store that list under the set.
    if (columns.empty()) {
        for (const int id : c_builtInColumns)
            InsertColumn(id, 0);
        m_columnSet = m_previousColumnSet = "";
    } else if (name != m_columnSet) {
        // Only a change of set replaces the previous one; loading the shown set again, as for a
        // new font size, leaves ToggleFinanceSet its way back.
        m_previousColumnSet = std::exchange(m_columnSet, name);
    }
    return true;
}

// Refuses an id that is unknown or already in the table, so a set naming a column twice shows it
// once.
BOOL CDrawQuoteReportSelfBlock::InsertColumn(int id, int width) {
    constexpr int narrowest = 16;
    const TableColProperty* column = FindColumn(id);
    if (!column || GetColumnIndex(id) >= 0)
        return FALSE;
    // At a scale of 1.5 a width of 80 becomes 120 - 15 = 105 pixels.
    const int pixels =
        static_cast<int>((width > 0 ? width : column->width) * m_fontScale) - NarrowedBy(m_fontScale, id);
    AddColumn(GetColCount(), id, id == COLUMN_RECEIPT ? "" : column->title, std::max(pixels, narrowest),
              ColumnOf(id).align, column->cellMask);
    if (IsLeadingColumn(id))
        SetFixColCount(GetFixColCount() + 1);
    return TRUE;
}

BOOL CDrawQuoteReportSelfBlock::MoveCol(int from, int to) {
    if (!CDrawMiniQuoteReport::MoveCol(from, to))
        return FALSE;
    // Columns are looked up by id, and their places have just changed.
    IndexColumns();
    return TRUE;
}

// Widths are stored for normal letters, or they would grow with every save.
void CDrawQuoteReportSelfBlock::SaveColumnLayout() {
    if (m_columnSet.IsEmpty())
        return;
    ColumnWidths columns;
    for (int index = 0; index < GetColCount(); ++index) {
        const ColInfoStruct& info = *GetColInfo(index);
        // The way back from InsertColumn: 105 pixels at 1.5 give (105 + 15) / 1.5 = 80. Rounding
        // matters: 70 at 1.25 was cut to 87 before narrowing, and 87 / 1.25 is 69.6, which must
        // become 70 again.
        columns.push_back(
            {info.id, static_cast<int>(std::lround((info.width + NarrowedBy(m_fontScale, info.id)) / m_fontScale))});
    }
    SaveColumnsOfSet(m_page.GetColGroupName(), m_columnSet, columns);
    // Read back and not copied, so that SetVisible does not take this save for a change made
    // elsewhere.
    m_storedColumns = ColumnsOfSet(m_page.GetColGroupName(), m_columnSet);
}

void CDrawQuoteReportSelfBlock::OpenColumnSettings() {
    CQuoteColumnSetting dialog(m_page.GetColGroupName(), m_columnSet, CWnd::FromHandle(HostWindow()));
    dialog.DoModal();
    // The report may have ended while the dialog was open.
    if (!IsLiveDiagram(this))
        return;
    if (dialog.m_bSaved)
        ReloadColumnSet(dialog.m_strCurSet);
    RebuildColumnGroupTabs();
}

std::vector<CString> CDrawQuoteReportSelfBlock::TabCaptions() const {
    std::vector<CString> captions = ColumnSetsOf(m_page.GetColGroupName());
    // This set, in simplified or traditional characters, gets no tab but can still be shown by
    // name.
    std::erase_if(captions, [](const CString& set) { return set == "自选行情" || set == "自選行情"; });
    captions.push_back(LanguageText(c_settingsText));
    return captions;
}

void CDrawQuoteReportSelfBlock::RebuildColumnGroupTabs() {
    if (!m_pRegionNode)
        return;
    CString lines;
    for (const CString& caption : TabCaptions())
        lines += (lines.IsEmpty() ? "" : "\n") + caption;
    m_pRegionNode->SetLayerParam("Tabs", lines);
    m_pRegionNode->SetLayerParam("ActiveTab", m_columnSet);
}

void CDrawQuoteReportSelfBlock::ChooseTab(const CString& caption) {
    if (caption == LanguageText(c_settingsText))
        m_mailbox.Post([this] { OpenColumnSettings(); });  // the strip is in the middle of the click
    else
        SetColumnSet(caption);
}

// The name has to be a copy: SetVisible passes m_columnSet itself, which the first line empties.
// Once emptied it differs from the name asked for, so ApplyColumnSet really reads the set again. A
// set that is no longer stored gives way to the first of its kind.
void CDrawQuoteReportSelfBlock::ReloadColumnSet(CString name) {
    m_columnSet.Empty();
    const bool stored = std::ranges::count(ColumnSetsOf(m_page.GetColGroupName()), name);
    ApplyColumnSet(stored ? name : CString(), true);
}

// Several pages show the same set: an old one that is saved here would undo what was changed there.
void CDrawQuoteReportSelfBlock::SetVisible(BOOL visible) {
    CDrawMiniQuoteReport::SetVisible(visible);
    const bool shows = visible && !m_columnSet.IsEmpty();
    if (shows && ColumnsOfSet(m_page.GetColGroupName(), m_columnSet) != m_storedColumns)
        ReloadColumnSet(m_columnSet);
    if (visible)
        RebuildColumnGroupTabs();  // a set may have come from another page
}

void CDrawQuoteReportSelfBlock::ToggleFinanceSet() {
    const std::vector<CString> sets = ColumnSetsOf(m_page.GetColGroupName());
    const CString finance = FinanceSetName();
    if (!std::ranges::count(sets, finance))
        return;
    // The way back leads to the set shown before, or to the first if that one is not in the list.
    // There is a first one, as the test above found the finance set.
    if (m_columnSet != finance)
        ApplyColumnSet(finance, true);
    else
        ApplyColumnSet(std::ranges::count(sets, m_previousColumnSet) ? m_previousColumnSet : sets.front(), true);
}

void CDrawQuoteReportSelfBlock::OnFontScaleChanged() {
    ApplyFontScale();
    // The widths in the table are already scaled, so they are worked out again from the stored
    // ones.
    LoadColumnSet(m_page.GetColGroupName(), m_columnSet);
    ReloadData(true);
}

void CDrawQuoteReportSelfBlock::SwitchGroup(const CString& group) {
    m_groupName = group;
    m_page.SetBlockName(group);
    // Before Create the group is only remembered. Afterwards the true makes the rows load although
    // the set stays the same.
    if (m_created)
        ApplyColumnSet(m_columnSet, true);
}

// Only the last four go on to the base class; an id not listed is dropped.
void CDrawQuoteReportSelfBlock::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    switch (id) {
        case LAYOUT_BLOCK_CHOSEN:
            if (param && !SelfGroupNames().empty()) {
                m_groupName = param->GetString("block_name", "");
                ReloadWhenGroupDiffers();
            }
            break;
        case LAYOUT_TAB_CHOSEN:
            if (param)
                ChooseTab(param->GetString("Page", ""));
            break;
        case LAYOUT_TOOLBAR_COMMAND:
            HasCommandSettings(param);
            SortByChangeRate();
            break;
        case LAYOUT_REFILL_CODES:
            RefillRows();
            Redraw();
            break;
        case LAYOUT_SELF_GROUPS_CHANGED:
        case LAYOUT_SETTINGS_CHANGED:
        case LAYOUT_WEB_REFRESH:
        case LAYOUT_FONTS_CHANGED:
            CDrawMiniQuoteReport::OnLayoutNotify(id, param);
            break;
    }
}

bool CDrawQuoteReportSelfBlock::HasCommandSettings(IDrawBaseParam* param) {
    const void* system = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    if (!param || !system) {
        g_logger.Error("执行命令的参数有误  pParam=%p  pSysCfg=%p", static_cast<const void*>(param), system);
        return false;
    }
    if (!FindSettings(&IQXInterfaceMng::GetQuoteReportConfig)) {
        g_logger.Error("无法获取报价表配置信息，配置错误");
        return false;
    }
    return true;
}

void CDrawQuoteReportSelfBlock::EnsureColumn(int id) {
    const TableColProperty* column = FindColumn(id);
    if (column && GetColumnIndex(id) < 0) {
        // Goes right behind the fixed columns; the rows are then filled again to give it its
        // texts.
        AddColumn(GetFixColCount(), id, column->title, static_cast<int>(column->width * m_fontScale), ITEM_RIGHT,
                  column->cellMask);
        RefillRows();
        Redraw();
    }
    const int index = GetColumnIndex(id), amount = GetColumnIndex(COLUMN_AMOUNT);
    // With COLUMN_AMOUNT at 19 and the wanted column at 20 of 30, column 21 is brought into view,
    // and min stops at the last one. With COLUMN_AMOUNT at 10 it is column 20 itself.
    ColEnsureVisible(amount > 18 && amount <= index ? std::min(index + 1, GetColCount() - 1) : index);
}

void CDrawQuoteReportSelfBlock::SortByChangeRate() {
    // The column comes first, so that the one sorted by is there to be seen.
    EnsureColumn(COLUMN_CHANGE_RATE);
    SetSort(COLUMN_CHANGE_RATE, common::SORT_DESCENDING, false);
}
