/*
 * Turns mouse and keyboard input into moves of the focus cell, edits and searches. The list itself
 * knows only a focus row; m_focusColumn adds the column, or -1 for none. An edit goes from a click
 * or key to BeginCellEdit, which asks the owner by LVN_BEGINLABELEDIT and shows the editor, and
 * ends in OnEndLabelEdit, which stores the result and clears m_editor. An open edit is ended
 * before the next by taking the focus from it. Typed characters gather in m_search, whose text
 * leads to a matching row.
 */
#include <algorithm>
#include <utility>

#include "formula/grid/GridListCtrlEx.h"
#include "platform/system/Clock.h"
#include "platform/text/Gbk.h"
#include "platform/user/ListView.h"

// The grid under mouse and keys: the focus cell, edits, and the search for what is typed.

namespace {

constexpr DWORD c_searchPause = 2000;

bool IsDown(int key) {
    return GetKeyState(key) < 0;
}

bool IsOneCharacter(const CString& typed) {
    return !typed.IsEmpty() && !*text::NextChar(typed.GetString());
}

}  // namespace

// An open editor ends its edit when it loses the focus.
void CGridListCtrlEx::TakeFocus() {
    if (::GetFocus() != m_hWnd)
        SetFocus();
}

void CGridListCtrlEx::CommitCellEdit() {
    if (m_editor)
        TakeFocus();
}

void CGridListCtrlEx::ScrollByBar() {
    TakeFocus();
    Default();
    if (IsDown(VK_LBUTTON) && HasExtendedStyle(LVS_EX_GRIDLINES)) {
        Invalidate(FALSE);
        UpdateWindow();
    }
}

// The rows would move away under the editor.
BOOL CGridListCtrlEx::OnMouseWheel(UINT keys, short delta, CPoint point) {
    CommitCellEdit();
    return CListCtrl::OnMouseWheel(keys, delta, point);
}

void CGridListCtrlEx::SelectRowAlone(int row) {
    SetItemState(-1, 0, LVIS_SELECTED);
    SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    SetSelectionMark(row);
}

void CGridListCtrlEx::SetFocusColumn(int col, bool redraw) {
    m_focusColumn = col;
    CRect row;
    if (!redraw || !GetItemRect(GetFocusRow(), &row, LVIR_BOUNDS))
        return;
    InvalidateRect(&row);
    UpdateWindow();
}

// From the first shown column a step left gives -1, no column, and from there a step right returns
// to it. At the right end the focus stays.
void CGridListCtrlEx::StepFocusColumn(bool right) {
    if (GetItemCount() == 0)
        return SetFocusColumn(-1, false);
    int col = m_focusColumn;
    if (col != -1) {
        const std::vector<int> order = GetColumnOrder();
        const int position = PositionOf(col) + (right ? 1 : -1);
        if (position >= 0 && position < static_cast<int>(order.size()) && IsColumnShown(order[position]))
            col = order[position];
        else if (!right)
            col = -1;
    } else if (right) {
        col = FirstShownColumn();
    }
    ScrollColumnIntoView(col, false);
    SetFocusColumn(col, true);
}

LRESULT CGridListCtrlEx::NotifyOwner(UINT code, const LVITEM& item) {
    NMLVDISPINFO record{{m_hWnd, static_cast<UINT_PTR>(GetDlgCtrlID()), code}, item};
    return ::SendMessage(::GetParent(m_hWnd), WM_NOTIFY, record.hdr.idFrom, reinterpret_cast<LPARAM>(&record));
}

// The item only points to the text, so the string must live until the item has been used.
void CGridListCtrlEx::PutText(LVITEM& item, const CString& text) {
    item.mask |= LVIF_TEXT;
    item.pszText = const_cast<char*>(text.GetString());
    item.cchTextMax = text.GetLength();
}

CWnd* CGridListCtrlEx::CreateCellEditor(int row, int col, CPoint point) {
    CGridColumnTrait* trait = CellTraitAt(row, col);
    if (!trait || trait->IsCellReadOnly(*this, row, col, point))
        return nullptr;
    return trait->BeginEditAt(*this, row, col, point);
}

CWnd* CGridListCtrlEx::BeginCellEdit(int row, int col, CPoint point) {
    if (row == -1 || col == -1)
        return nullptr;
    CommitCellEdit();
    if (point == c_byKeyboard)
        EnsureVisible(row, FALSE);
    m_editor = CreateCellEditor(row, col, point);
    if (!m_editor)
        return nullptr;
    LVITEM item{};
    item.mask = LVIF_PARAM;
    item.iItem = row;
    item.iSubItem = col;
    item.lParam = static_cast<LPARAM>(GetItemData(row));
    // Sent with m_editor already set, by which OnBeginLabelEdit tells this edit from the list's
    // own. After a refusal the trait still hears that the edit has ended, and the editor, not yet
    // shown, is closed by a posted message.
    if (NotifyOwner(LVN_BEGINLABELEDIT, item) == 1) {
        OnCellEditDone(row, col, nullptr, nullptr);
        std::exchange(m_editor, nullptr)->PostMessage(WM_CLOSE);
        return nullptr;
    }
    m_editor->ShowWindow(SW_SHOW);
    m_editor->SetFocus();
    return m_editor;
}

// The list's own editing of labels never begins.
BOOL CGridListCtrlEx::OnBeginLabelEdit(NMHDR*, LRESULT* result) {
    *result = !m_editor;
    return !m_editor;
}

bool CGridListCtrlEx::OnCellEditDone(int row, int col, CWnd*, NMLVDISPINFO* record) {
    if (CGridColumnTrait* trait = CellTraitAt(row, col))
        trait->OnEditEnded();
    if (!record)
        return false;
    const LVITEM& item = record->item;
    // A cancelled or unchanged edit brings neither text nor picture and gives false, so nothing is
    // stored.
    return (item.mask & LVIF_TEXT && item.pszText) || (item.mask & LVIF_IMAGE && item.iImage != -1);
}

BOOL CGridListCtrlEx::OnEndLabelEdit(NMHDR* notice, LRESULT* result) {
    auto* record = reinterpret_cast<NMLVDISPINFO*>(notice);
    LVITEM item = record->item;
    *result = item.iItem != -1 && item.iSubItem != -1 && OnCellEditDone(item.iItem, item.iSubItem, m_editor, record);
    if (*result && !IsOwnerData()) {
        // What the cell asks its owner for stays the owner's.
        LVITEM kept{LVIF_TEXT | LVIF_IMAGE | LVIF_NORECOMPUTE, item.iItem, item.iSubItem, 0, 0, nullptr, 0, 0, 0, 0};
        // LVIF_NORECOMPUTE makes the list answer LPSTR_TEXTCALLBACK instead of asking the owner
        // for the text; the next test relies on it.
        GetItem(&kept);
        item.mask &= (item.pszText && kept.pszText != LPSTR_TEXTCALLBACK ? LVIF_TEXT : 0) |
                     (kept.iImage != I_IMAGECALLBACK ? LVIF_IMAGE : 0);
        SetItem(&item);
    }
    // Only an editor that still has the focus gives it back to the grid; after a click elsewhere
    // it stays where the user put it.
    if (CWnd* editor = std::exchange(m_editor, nullptr); editor && ::GetFocus() == editor->m_hWnd)
        SetFocus();
    return FALSE;
}

int CGridListCtrlEx::ClickStartsEdit(int row, int col, CPoint point, bool doubleClick) {
    CGridColumnTrait* trait = CellTraitAt(row, col);
    if (IsDown(VK_CONTROL) || IsDown(VK_SHIFT) || !trait || trait->IsCellReadOnly(*this, row, col, point))
        return c_noEdit;
    return trait->ClickOpensEditor(*this, row, col, point, doubleClick);
}

void CGridListCtrlEx::OnLButtonDown(UINT flags, CPoint point) {
    m_clickToEdit.reset();
    const auto [row, col] = CellAt(point);
    if (row == -1)
        return CListCtrl::OnLButtonDown(flags, point);
    TakeFocus();
    // Asked before Default and SetFocusColumn, as the answer can depend on which cell had the
    // focus until now.
    const int answer = ClickStartsEdit(row, col, point, false);
    if (answer == c_editKeepingSelection) {
        BeginCellEdit(row, col, point);
        return;
    }
    SetFocusColumn(col, false);
    Default();
    if (!HasExtendedStyle(LVS_EX_FULLROWSELECT) && row != GetFocusRow()) {
        SetItemState(row, LVIS_FOCUSED, LVIS_FOCUSED);
        if (!(flags & (MK_CONTROL | MK_SHIFT)))
            SelectRowAlone(row);
    }
    SetFocusColumn(col, true);
    // The edit waits for the release of the button, so the list finishes its own handling of the
    // press first.
    if (answer == c_editCell)
        m_clickToEdit = point;
}

void CGridListCtrlEx::OnLButtonUp(UINT, CPoint) {
    Default();
    if (const std::optional<CPoint> point = std::exchange(m_clickToEdit, std::nullopt)) {
        const auto [row, col] = CellAt(*point);
        BeginCellEdit(row, col, *point);
    }
}

void CGridListCtrlEx::OnLButtonDblClk(UINT flags, CPoint point) {
    const auto [row, col] = CellAt(point);
    if (row == -1)
        return CListCtrl::OnLButtonDblClk(flags, point);
    TakeFocus();
    const int answer = ClickStartsEdit(row, col, point, true);
    // Windows reports the second of two quick clicks as a double click. It turns a picture as
    // well, and again the list is left out so that the selection stays.
    if (answer != c_editKeepingSelection)
        Default();
    if (answer != c_noEdit)
        BeginCellEdit(row, col, point);
}

void CGridListCtrlEx::OnRButtonDown(UINT, CPoint point) {
    TakeFocus();
    if (const Cell cell = CellAt(point); cell.row != -1)
        SetFocusColumn(cell.col, false);
    Default();
    Invalidate(FALSE);
}

// Turns the picture of the focus cell. Boxes are the list's matter, also the owner's: see OnItemChanged.
void CGridListCtrlEx::PressSpace() {
    const int row = GetFocusRow();
    CRect icon;
    // The top left corner counts as inside the rectangle, so BeginEditAt takes it for a click on
    // the picture.
    if (!HasExtendedStyle(LVS_EX_CHECKBOXES) && row != -1 && m_focusColumn != -1 &&
        GetCellRect(row, m_focusColumn, LVIR_ICON, icon))
        BeginCellEdit(row, m_focusColumn, icon.TopLeft());
}

void CGridListCtrlEx::OnKeyDown(UINT key, UINT, UINT) {
    const bool control = IsDown(VK_CONTROL);
    if (key == VK_LEFT || key == VK_RIGHT)
        return StepFocusColumn(key == VK_RIGHT);
    if (key == VK_ADD && control) {
        AutoFitColumn(-1, false);
        return;
    }
    if (key == VK_SPACE && !control)
        PressSpace();
    else if (key == 'A' && control && !(GetStyle() & LVS_SINGLESEL))
        SetItemState(-1, LVIS_SELECTED, LVIS_SELECTED);
    else if (key == 'C' && control)
        CopySelectionToClipboard();
    else if (key == VK_F2)
        BeginCellEdit(GetFocusRow(), m_focusColumn);
    Default();
}

void CGridListCtrlEx::OnChar(UINT c, UINT repeat, UINT flags) {
    // No column and column 0 are left to the list's own search.
    if (m_focusColumn <= 0)
        return CListCtrl::OnChar(c, repeat, flags);
    const char byte = static_cast<char>(c);
    // A GBK character of two bytes comes as two messages: the first byte waits in leadByte, and
    // the next one completes it, whatever its own value is.
    if (IsDown(VK_CONTROL))
        m_search = {};
    else if (const char lead = std::exchange(m_search.leadByte, 0))
        SearchFor(CString(lead) + byte);
    else if (text::IsLeadByte(byte))
        m_search.leadByte = byte;
    else
        SearchFor(CString(byte));
}

void CGridListCtrlEx::SearchFor(const CString& character) {
    const DWORD now = GetTickCount();
    // The difference is unsigned and stays right when the tick count wraps to 0. A focus row other
    // than the last one found also starts a new search.
    if (now - m_search.time >= c_searchPause || m_search.column != m_focusColumn || m_search.row != GetFocusRow())
        m_search = {};
    m_search.time = now;
    m_search.column = m_focusColumn;
    // Typing a, a, b: the second a only raises repeats and goes to the next row that begins with
    // a. At b the a held back is added first, so the prefix becomes aab.
    if (m_search.text == character) {
        ++m_search.repeats;
    } else {
        for (const CString first = m_search.text; m_search.repeats > 0; --m_search.repeats)
            m_search.text += first;
        m_search.text += character;
    }
    const int focus = GetFocusRow();
    // A single character starts below the focus row so that it moves on; a longer prefix starts at
    // the focus row, which may still match.
    const int start = IsOneCharacter(m_search.text) ? focus + 1 : std::max(focus, 0);
    m_search.row = FindRowByPrefix(m_focusColumn, start, m_search.text);
    if (m_search.row == -1)
        return;
    SelectRowAlone(m_search.row);
    EnsureVisible(m_search.row, FALSE);
}

int CGridListCtrlEx::FindRowByPrefix(int col, int startRow, const CString& text) {
    const int count = GetItemCount();
    for (int i = 0; i < count; ++i) {
        // With 5 rows and a start of 4 the order is 4, 0, 1, 2, 3, and a start of 5 begins at 0.
        // Without rows the loop doesn't run, so there is no division by 0.
        const int row = (std::max(startRow, 0) + i) % count;
        if (GetItemText(row, col).Left(text.GetLength()).CompareNoCase(text) == 0)
            return row;
    }
    return -1;
}
