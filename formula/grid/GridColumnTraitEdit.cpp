/*
 * Lays an edit line over a cell and brings the typed text back to the grid. BeginEdit makes the
 * window hidden and fills it; the grid shows it and gives it the focus. Enter, Escape, Tab, the
 * wheel or a lost focus lead to EndEdit, which sends LVN_ENDLABELEDIT through the grid and posts
 * the window's close. The editor is made with new and deletes itself after its window is gone, so
 * nobody else may delete it.
 */
#include "formula/grid/GridColumnTraitEdit.h"

#include <utility>

#include "formula/grid/GridListCtrlEx.h"
#include "platform/user/Typing.h"

namespace {

constexpr DWORD c_editStyle = WS_BORDER | ES_AUTOHSCROLL | ES_NOHIDESEL | ES_UPPERCASE;

DWORD AlignmentOf(CGridListCtrlEx& grid, int col) {
    HDITEM head{};
    head.mask = HDI_FORMAT;
    grid.GetHeaderCtrl()->GetItem(col, &head);
    return head.fmt & HDF_CENTER ? ES_CENTER : head.fmt & HDF_RIGHT ? ES_RIGHT : ES_LEFT;
}

// Left and right: with them the text stays where the cell showed it.
std::pair<int, int> MarginsOf(CGridListCtrlEx& grid, int col, DWORD alignment) {
    if (col == 0 && grid.HasSmallImages())
        return {0, 0};
    if (col == 0 && (grid.HasExtendedStyle(LVS_EX_CHECKBOXES) || grid.FirstShownColumn() != 0))
        return {1, 0};
    return {alignment == ES_LEFT ? 4 : 0, alignment == ES_RIGHT ? 7 : 0};
}

}  // namespace

void CGridColumnTraitEdit::SetNumeric(bool numeric, double minimum, double maximum, int decimals) {
    m_numbers.reset();
    if (numeric)
        m_numbers = NumberRange{.min = minimum, .max = maximum, .decimals = decimals};
}

CEdit* CGridColumnTraitEdit::CreateEditor(CGridListCtrlEx& grid, int row, int col, DWORD style, const CRect& rect) {
    auto* editor = new CGridEditorText(grid, row, col);
    editor->SetNumeric(m_numbers);
    if (!editor->Create(style | WS_CHILD, rect, &grid, 0))
        return nullptr;
    if (m_numbers)
        ::SetProp(*editor, c_plainKeys, *editor);
    return editor;
}

CWnd* CGridColumnTraitEdit::BeginEdit(CGridListCtrlEx& grid, int row, int col) {
    const DWORD alignment = AlignmentOf(grid, col);
    CEdit* editor = CreateEditor(grid, row, col, c_editStyle | alignment, GetEditRect(grid, row, col));
    if (!editor)
        return nullptr;
    editor->SetFont(grid.GetGridFont());
    const auto [left, right] = MarginsOf(grid, col, alignment);
    editor->SetMargins(left, right);
    if (m_maxLength != -1)
        editor->SetLimitText(m_maxLength);
    editor->SetWindowText(grid.GetItemText(row, col));
    editor->SetSel(0, -1);
    return editor;
}

BEGIN_MESSAGE_MAP(CGridEditorText, CEdit)
ON_WM_CHAR()
ON_WM_KILLFOCUS()
ON_CONTROL_REFLECT(EN_CHANGE, OnChange)
END_MESSAGE_MAP()

// The cell's own text is put in before the editor is shown.
void CGridEditorText::OnChange() {
    m_modified |= (GetStyle() & WS_VISIBLE) != 0;
}

BOOL CGridEditorText::PreTranslateMessage(MSG* message) {
    const WPARAM key = message->message == WM_KEYDOWN ? message->wParam : 0;
    if (key == VK_ESCAPE || (key == VK_RETURN && !(GetStyle() & ES_WANTRETURN))) {
        EndEdit(key == VK_RETURN);
        return TRUE;
    }
    // Tab and the wheel store the text too, but their message still goes on, unlike Enter and
    // Escape above.
    if (key == VK_TAB || message->message == WM_MOUSEWHEEL)
        EndEdit(true);
    return CEdit::PreTranslateMessage(message);
}

void CGridEditorText::OnChar(UINT c, UINT repeat, UINT flags) {
    if (!m_numbers || m_numbers->AcceptsTyped(*this, static_cast<char>(c)))
        CEdit::OnChar(c, repeat, flags);
}

void CGridEditorText::OnKillFocus(CWnd* next) {
    CEdit::OnKillFocus(next);
    EndEdit(true);
}

void CGridEditorText::EndEdit(bool commit) {
    // Closing runs once. Hiding the editor or moving the focus can lead to OnKillFocus, which
    // calls EndEdit(true); after Escape that would store the text the user gave up.
    if (std::exchange(m_closing, true))
        return;
    CString text;
    GetWindowText(text);
    if (m_numbers) {
        commit &= text.IsEmpty() || ReadNumber(text);  // else the cell keeps its number
        text = TidyNumber(text);
    }
    LVITEM item{};
    item.iItem = m_row;
    item.iSubItem = m_col;
    // Without a text to store the mask stays 0. The notice is still sent, as it also makes the
    // grid let go of the editor.
    if (commit && m_modified)
        CGridListCtrlEx::PutText(item, text);
    ShowWindow(SW_HIDE);
    m_grid.NotifyOwner(LVN_ENDLABELEDIT, item);
    // Posted and not sent, since the end of the window deletes this object while its methods are
    // still running.
    PostMessage(WM_CLOSE);
}
