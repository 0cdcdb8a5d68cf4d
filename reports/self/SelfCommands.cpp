// What keys and the context menu do with the selected securities.
#include <algorithm>

#include "config/Graph.h"
#include "diagram/holder/Pages.h"
#include "helpers/text/MenuText.h"
#include "marketdata/ISelfBlockManager.h"
#include "marketdata/ISystemBlockManager.h"
#include "platform/text/Language.h"
#include "platform/user/User.h"
#include "reports/PopupMenu.h"
#include "reports/dialogs/BulkOperationDlg.h"
#include "reports/self/SelfReport.h"
#include "reports/table/Marks.h"
#include "tools/Utilane.h"

namespace {

// Each is also the number of its text.
enum Command : UINT {
    // The name that follows has no number and so becomes 4800: the two must stay neighbours, as
    // their texts are.
    COMMAND_ASCENDING = 4799,
    COMMAND_DESCENDING,
    COMMAND_BULK = 4838,
    COMMAND_DELETE = 4842,
    COMMAND_MINUTES = 4843,
    COMMAND_KLINE = 4844,
    COMMAND_COMPANY = 4845,
    COMMAND_EXPORT = 4850,
    COMMAND_ADD = 4860,
    COMMAND_MARKS = 4861,
    COMMAND_BLOCKS = 4863,
    // Must stay above all other commands, as RunCommand takes everything from here up for a sort.
    // Column index 3 with direction 1 becomes 10000 + 2 * 3 + 1 = 10007.
    COMMAND_SORT = 10000,  // the first of those without a text of their own: two for each column
};

constexpr char c_defaultGroup[] = "默认分组";
constexpr UINT c_heldDown = 0x4000;  // among a key's flags: it repeats

// The high bit makes the result negative while the key is down; the low bit alone, 1, only tells a
// toggled state.
bool IsHeld(int key) {
    return ::GetKeyState(key) < 0;
}

// Some texts bring the name of a key, which does not work in every list.
void AddCommand(CPopupMenu& menu, UINT command, const char* key = nullptr, bool enabled = true) {
    // Whatever key the text itself names is cut off with the tab, so only the key passed in is
    // shown.
    CString text = LanguageText(command).SpanExcluding("\t");
    if (key)
        text += CString("\t") + key;
    menu.Add(command, text, enabled ? 0 : MF_GRAYED);
}

}  // namespace

// Answers 1 for a key used up here; the rest goes to the base class. Combinations with Ctrl come
// first, or Ctrl+Delete would reach the branch for Delete and take securities out of the group
// instead of removing their marks.
int CDrawQuoteReportSelfBlock::OnKey(UINT key, UINT repeat, UINT flags) {
    if (IsHeld(VK_CONTROL) && OnControlKey(key))
        return 1;
    if (key == VK_F6) {
        if (flags != 1)  // 1: the holder has just done it
            OpenSelfPage();
    } else if (key == VK_TAB) {
        ToggleFinanceSet();
    } else if (key == VK_HOME) {
        ScrollTo(0);
        SelectOnly(GetFixRowCount());
    } else if (key == VK_END) {
        ScrollTo(GetScrollRange(1));
        SelectOnly(GetRowCount() - 1);
    } else if ((key == VK_DELETE || key == VK_DECIMAL) && ShowsSelfGroup()) {
        if (!(flags & c_heldDown) && ShowSelection())  // held down it would empty the group
            DeleteFromGroup(m_groupName, GetSelectedCodes());
    } else if (key == 'Z' && IsHeld(VK_MENU)) {
        AddToSelfGroups(GetSelectedCodes(), nullptr);
    } else if (key == VK_APPS) {
        // The menu key acts as a right click in the middle of the last active row, so both open
        // the same menu. When ShowSelection fails the rectangle stays empty and nothing opens.
        if (const CRect row = ShowSelection() ? GetCellRect(PointToIndex(0, GetLastActiveRow())) : CRect();
            !row.IsRectEmpty())
            RButtonDown(0, row.CenterPoint(), HostWindow(), nullptr);
    } else {
        return CDrawMiniQuoteReport::OnKey(key, repeat, flags);
    }
    return 1;
}

// Turns a key pressed with Ctrl into a command for RunCommand, as the menu does. True means the
// key was one of these, even when no security is selected and nothing runs.
bool CDrawQuoteReportSelfBlock::OnControlKey(UINT key) {
    // Digits choose the mark types, which count from 1, and 0 stands for the last: '3' gives
    // COMMAND_MARK_TYPE + 3, '0' gives COMMAND_MARK_TYPE + c_markTypes.
    UINT command = 0;
    if (key == VK_DELETE || key == VK_DECIMAL)
        command = COMMAND_CANCEL_MARK;
    else if (key >= '0' && key <= '9')
        command = COMMAND_MARK_TYPE + (key == '0' ? c_markTypes : key - '0');
    else if (key == 'R')
        command = COMMAND_BLOCKS;
    else if (key == 'S')
        command = COMMAND_MARK_TEXT;
    else
        return false;
    if (common::CodeID current; (command != COMMAND_CANCEL_MARK || ShowSelection()) && GetSelectedCode(current))
        RunCommand(command, EditedGroup(), current, GetSelectedCodes());
    // The command may have run a dialog, and the report may have ended meanwhile.
    if (IsLiveDiagram(this))
        RenewTip();
    return true;
}

// The mouse may rest on a name whose mark has changed.
void CDrawQuoteReportSelfBlock::RenewTip() {
    CPoint cursor;
    ::GetCursorPos(&cursor);
    ::ScreenToClient(HostWindow(), &cursor);
    // A made-up move to where the cursor already is makes the table look at its tip again.
    MouseMove(0, cursor, nullptr);
}

void CDrawQuoteReportSelfBlock::OpenSelfPage() {
    OpenGroup();
}

int CDrawQuoteReportSelfBlock::OnMessage(UINT message, LPARAM) {
    return message == DIAGRAM_KEYBOARD_COMMAND;
}

int CDrawQuoteReportSelfBlock::MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg* mouse) {
    // The table's own handler runs first, as the active cell read below depends on this click.
    CDrawTableBase::MouseDBDown(flags, point, mouse);
    const int cell = GetActiveCellID();
    common::CodeID code;
    if (cell < 0 || IsCellRowFixed(cell) || ColumnIdAt(GetColumn(cell)) == COLUMN_WATCH || !GetClickedCode(code))
        return CDrawMiniQuoteReport::MouseDBDown(flags, point, mouse);
    GotoDblClickLayout(code);
    return 1;
}

void CDrawQuoteReportSelfBlock::GotoDblClickLayout(const common::CodeID& code) {
    CString page;
    if (IQxGraph* settings = FindSettings(&IQXInterfaceMng::GetGraph))
        settings->GetQuoteReportDblClickLayout(&page);
    OpenOnPage(code, page);
}

int CDrawQuoteReportSelfBlock::RButtonDown(UINT flags, CPoint point, HWND view, qxRefMouseMsg* mouse) {
    // The base class handles the click before the selection is read, so that the menu is about the
    // row clicked on.
    CDrawMiniQuoteReport::RButtonDown(flags, point, view, mouse);
    if (IsCellRowFixed(GetActiveCellID()) || !m_rect.PtInRect(point))
        return 1;
    // Rows go on moving while the menu is open, and the group may go: it is about what was selected when it opened.
    const CString group = EditedGroup();
    common::CodeID current;
    const bool onRow = GetRowCode(GetRow(GetActiveCellID()), current);
    const CodeList selected = GetSelectedCodes();
    CPopupMenu exportOnly;
    AddCommand(exportOnly, COMMAND_EXPORT);
    const UINT command = onRow ? TrackRowMenu(view, point, current, selected) : exportOnly.TrackAt(view, point);
    if (!IsLiveDiagram(this))
        return 1;
    RunCommand(command, group, current, selected);
    RenewTip();
    return 1;
}

UINT CDrawQuoteReportSelfBlock::TrackRowMenu(HWND view, CPoint point, const common::CodeID& current,
                                             const CodeList& selected) {
    // An empty selection counts as single too, since current still names a security.
    const bool single = selected.size() <= 1;
    CPopupMenu menu, marks;
    AddCommand(menu, COMMAND_MINUTES, nullptr, single);
    AddCommand(menu, COMMAND_KLINE, nullptr, single);
    menu.AddSeparator();
    AddCommand(menu, COMMAND_COMPANY, nullptr, single && HasPage("F10Info") && HasCompanyInformation(current));
    menu.AddSeparator();
    AddCommand(marks, COMMAND_MARK_TEXT, "CTRL+S");
    AddMarkTypes(marks, true);
    menu.AddSubMenu(LanguageText(COMMAND_MARKS), marks);
    AddCommand(menu, COMMAND_CANCEL_MARK, "CTRL+DEL", std::ranges::any_of(selected, FindMark));
    menu.AddSeparator();
    AddCommand(menu, COMMAND_BULK);
    AddCommand(menu, COMMAND_BLOCKS, "Ctrl+R", single && BelongsToBlocks(current));
    // The Delete key is named only where OnKey obeys it, which is while a group of the user's is
    // shown.
    if (ISelfBlockManager::instance()->isStockInGroup(current, c_defaultGroup))
        AddCommand(menu, COMMAND_DELETE, ShowsSelfGroup() ? "Delete" : nullptr);
    else
        AddCommand(menu, COMMAND_ADD, "Alt+Z");
    menu.AddSeparator();
    AddSortMenu(menu, COMMAND_DESCENDING, common::SORT_DESCENDING);
    AddSortMenu(menu, COMMAND_ASCENDING, common::SORT_ASCENDING);
    menu.AddSeparator();
    AddCommand(menu, COMMAND_EXPORT);
    return menu.TrackAt(view, point);
}

// What a click on the header does, for who has no mouse. The tick shows by what the list is sorted.
void CDrawQuoteReportSelfBlock::AddSortMenu(CPopupMenu& menu, UINT text, int direction) {
    constexpr int c_longestList = 25;  // a small screen has no room for more
    CPopupMenu columns;
    int count = 0;
    // The command carries the column's index and not its place in the menu, so columns left out
    // here shift nothing: if index 1 cannot be sorted by, index 2 still gets COMMAND_SORT + 4 +
    // direction.
    for (int index = 0; index < GetColCount(); ++index) {
        const int column = ColumnIdAt(index);
        if (ColumnToSortType(column) == common::FieldType_Unsorted)
            continue;
        CString title;
        GetCellText(PointToIndex(index, 0), 0, title);
        // Counts entries and not table columns: the 26th and the 51st entry each start a new
        // column of the menu.
        const bool breaks = count > 0 && count % c_longestList == 0;
        columns.Add(COMMAND_SORT + 2 * index + direction, MenuText(title.TrimRight()),
                    (IsSortedBy(column, direction) ? MF_CHECKED : 0) | (breaks ? MF_MENUBARBREAK : 0));
        ++count;
    }
    menu.AddSubMenu(LanguageText(text), columns);
}

// The tick in the menu and the toggle in SortByMenu both ask here, so they cannot disagree.
bool CDrawQuoteReportSelfBlock::IsSortedBy(int column, int direction) const {
    return ColumnToSortType(column) == m_nextRequest.sortField && direction == m_nextRequest.direction;
}

// What has the tick loses it: a group of the user's is then in his own order again.
void CDrawQuoteReportSelfBlock::SortByMenu(int column, int direction) {
    // Only a group of the user's has an order to go back to; elsewhere the ticked entry sorts the
    // same way again.
    const bool ends = IsSortedBy(column, direction) && IsSelfGroupPage();
    SetSort(column, ends ? common::SORT_KEEP : direction, false);
}

void CDrawQuoteReportSelfBlock::RunCommand(UINT command, const CString& group, const common::CodeID& current,
                                           const CodeList& selected) {
    // Undoes the sum made in AddSortMenu: 10007 is 7 above COMMAND_SORT, so the index is 7 / 2 = 3
    // and the direction 7 % 2 = 1. This holds only while the directions are 0 and 1.
    if (command >= COMMAND_SORT)
        return SortByMenu(ColumnIdAt((command - COMMAND_SORT) / 2), (command - COMMAND_SORT) % 2);
    switch (command) {
        case COMMAND_MINUTES:
            return OpenOnPage(current, "FenShiChart");
        case COMMAND_KLINE:
            return OpenOnPage(current, "TechAnalysis");
        case COMMAND_COMPANY:
            return OpenOnPage(current, "F10Info");
        case COMMAND_BULK:
            return OpenBulkOperation();
        case COMMAND_BLOCKS:
            if (IUtilane* tools = Tools())
                tools->ShowBlockAdscription(&current);
            return;
        case COMMAND_DELETE:
            DeleteFromGroup(group, selected);
            return;
        case COMMAND_ADD:
            return AddToSelfGroups(selected, nullptr);
        case COMMAND_EXPORT:
            return ExportShownRows();
        default:
            // Also takes the 0 of a menu closed without a choice, which RunMarkCommand ignores.
            return RunMarkCommand(command, selected);
    }
}

void CDrawQuoteReportSelfBlock::RunMarkCommand(UINT command, const CodeList& codes) {
    // Types start at 1, so COMMAND_MARK_TYPE itself is none. An unknown command returns before
    // MayDropMarkTexts is called, and EditMarkText makes that call itself, after its dialog.
    const bool isType = command > COMMAND_MARK_TYPE && command <= COMMAND_MARK_TYPE + c_markTypes;
    if (command == COMMAND_MARK_TEXT)
        EditMarkText(codes);
    else if ((!isType && command != COMMAND_CANCEL_MARK) || !MayDropMarkTexts(codes))
        return;
    else if (isType)
        SetMarkType(command, codes);
    else
        CancelMark(codes);
}

// Stores an empty text with the type, so earlier texts are lost: a caller other than
// RunMarkCommand has to call MayDropMarkTexts first.
void CDrawQuoteReportSelfBlock::SetMarkType(UINT command, const CodeList& codes) {
    for (const common::CodeID& code : codes)
        StoreMark(code, command - COMMAND_MARK_TYPE, "");
    RefreshMarks();
}

void CDrawQuoteReportSelfBlock::CancelMark(const CodeList& codes) {
    for (const common::CodeID& code : codes)
        RemoveMark(code);
    RefreshMarks();
}

void CDrawQuoteReportSelfBlock::EditMarkText(const CodeList& codes) {
    if (codes.empty())
        return;
    // The dialog starts with the text of the last selected security alone, or empty if that one
    // has no mark.
    const QxCodeMark* mark = FindMark(codes.back());
    const CString shown = mark ? mark->text : CString();
    CPoint cursor;
    ::GetCursorPos(&cursor);
    CMarkContentDlg dialog(shown, CWnd::FromHandle(HostWindow()), cursor);
    do {  // again with what was typed, when the others' texts are to stay
        if (dialog.DoModal() != IDOK)
            return;
    } while (!MayDropMarkTexts(codes, shown));
    // An emptied text removes the marks altogether instead of storing blank ones.
    if (dialog.GetText().IsEmpty())
        return CancelMark(codes);
    for (const common::CodeID& code : codes)
        StoreMark(code, c_textMark, dialog.GetText());
    RefreshMarks();
}

CString CDrawQuoteReportSelfBlock::GetTipText(CPoint cell, int) {
    common::CodeID code;
    const QxCodeMark* mark = ColumnIdAt(cell.x) == COLUMN_NAME && GetRowCode(cell.y, code) ? FindMark(code) : nullptr;
    return mark ? mark->text : CString();
}

// In a list of the market, the securities leave the default group. In the group's own, the selection goes to the one
// that moves into the gap.
bool CDrawQuoteReportSelfBlock::DeleteFromGroup(const CString& group, const CodeList& codes) {
    if (codes.empty())
        return true;
    CArray<common::CodeID> leaving;
    for (const common::CodeID& code : codes)
        leaving.Add(code);
    common::CodeID selected;
    // The menu may have been opened for another group than the one shown now; then the selection
    // is left as it is.
    const bool isShown = ShowsSelfGroup() && group == m_groupName;
    const bool wasSelected = isShown && GetSelectedCode(selected) && std::ranges::count(codes, selected);
    // Has to be found before the deletion, while the rows still show these codes.
    const int gap = TopRowOf(codes);
    const common::Result result = ISelfBlockManager::instance()->deleteStocksFromGroup(group, leaving);
    const bool leavesGap = wasSelected && result.ok;
    if (leavesGap)
        SelectNothing();
    NotifySelfGroupEdited();
    ReloadWhenGroupDiffers();
    // Deleting rows 3 and 5 selects row 3, which then holds what moved up. If the last of 10 rows
    // goes, which is row 9, 9 rows remain and min gives row 8.
    if (leavesGap && gap > 0)
        SelectOnly(std::min(gap, GetRowCount() - 1));
    return TellFailure(result, ::GetActiveWindow());
}

int CDrawQuoteReportSelfBlock::TopRowOf(const CodeList& codes) const {
    // The row count stands for "none found", as no row has that index. The caller gets 0 for it,
    // the row of the titles, which is never that of a security.
    int top = GetRowCount();
    for (const common::CodeID& code : codes) {
        if (int row = 0; FindRowOfCode(code, row))
            top = std::min(top, row);
    }
    return top == GetRowCount() ? 0 : top;
}

void CDrawQuoteReportSelfBlock::AddToSelfGroups(const CodeList& codes, CWnd* parent) {
    const CCodePropertyArray securities = PropertiesOf(codes);
    IUtilane* tools = Tools();
    if (!tools || securities.IsEmpty())
        return;
    tools->BatchAddSelfBlock(securities, parent);
    ReloadWhenGroupDiffers();
}

// The group store tells the user when the other group is full or the server refuses.
void CDrawQuoteReportSelfBlock::SwitchCodeGroup(const CString& from, const CString& to, const CodeList& codes) {
    ISelfBlockManager::instance()->switchCodeGroup(from.Str(), to.Str(), {codes.begin(), codes.end()});
    NotifySelfGroupEdited();
    ReloadWhenGroupDiffers();
}

CString CDrawQuoteReportSelfBlock::EditedGroup() const {
    if (ShowsSelfGroup())
        return m_groupName;
    CString first;
    RefreshGroupName(first);
    return first;
}

void CDrawQuoteReportSelfBlock::OpenBulkOperation() {
    CBulkOperationDlg(*this, EditedGroup()).DoModal();
    ReloadWhenGroupDiffers();  // the shown group may have been deleted there
}

void CDrawQuoteReportSelfBlock::ExportShownRows() {
    constexpr int allKindsOfFile = 7;
    IUtilane* tools = Tools();
    IDataToFileMng* output = tools ? tools->GetDataOutputMng() : nullptr;
    if (!output)
        return;
    // Fills the array it is given and returns its address. One array serves all rows, so AddRow
    // must be done with it when it returns.
    const auto textsOf = [this](int row, CStringArray& texts) {
        texts.SetSize(GetColCount());
        for (int column = 0; column < GetColCount(); ++column)
            GetCellText(PointToIndex(column, row), 0, texts[column]);
        return &texts;
    };
    const HWND owner = HostWindow();
    output->SetOwnerWnd(&owner);
    output->SetRect(&m_rect);
    CStringArray titles, texts;
    output->SetTitles(textsOf(0, titles));
    // Row 0 went out as the titles, so the rows on screen start at 1 and are shifted by the scroll
    // position: scrolled by 10, with GetShowRowCount() at 21, rows 11 to 30 are added and the note
    // says 20.
    for (int row = 1; row < GetShowRowCount(); ++row)
        output->AddRow(textsOf(row + GetMove().y, texts));
    output->SetNote(text::InUsersCharacters("将导出屏幕上显示的%d行。", std::max(0, GetShowRowCount() - 1)));
    output->Export(allKindsOfFile, "QX");
}
