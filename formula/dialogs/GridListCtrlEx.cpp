#include "formula/dialogs/GridListCtrlEx.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <utility>

#include "formula/dialogs/FormulaDialog.h"
#include "platform/system/Clock.h"
#include "platform/user/Clipboard.h"

namespace {

constexpr DWORD c_searchPause = 2000;

bool IsDown(int key) {
    return GetKeyState(key) < 0;
}

}  // namespace

class CGridListCtrlEx::CCellEdit : public CEdit {
public:
    explicit CCellEdit(CGridListCtrlEx& grid) : m_grid(grid) {}

private:
    bool Accepts(char c) const {
        const std::optional<NumberRange>& numbers = m_grid.m_traits[m_grid.m_column].numbers;
        if (!numbers || (c >= 0 && c < ' '))
            return true;
        int start = 0;
        int end = 0;
        GetSel(start, end);
        CString text = WindowText(*this);
        text.Delete(start, end - start);
        return numbers->AcceptsTyped(text, start, c);
    }

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message == WM_CHAR && !Accepts(static_cast<char>(wParam)))
            return 0;
        const LRESULT result = CEdit::WindowProc(message, wParam, lParam);
        if (message == WM_KILLFOCUS)
            m_grid.EndEdit(true);
        return result;
    }

    CGridListCtrlEx& m_grid;
};

BEGIN_MESSAGE_MAP(CGridListCtrlEx, CListCtrl)
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_LBUTTONUP()
ON_WM_MOUSEMOVE()
ON_NOTIFY_REFLECT(LVN_BEGINDRAG, OnBeginDrag)
ON_WM_KEYDOWN()
ON_WM_CHAR()
ON_NOTIFY_REFLECT(NM_CUSTOMDRAW, OnCustomDraw)
END_MESSAGE_MAP()

CGridListCtrlEx::CGridListCtrlEx() : m_edit(std::make_unique<CCellEdit>(*this)) {}

CGridListCtrlEx::~CGridListCtrlEx() = default;

void CGridListCtrlEx::AddColumn(const CString& title, int width, const CGridColumnTrait& trait) {
    SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_GRIDLINES);
    InsertColumn(GetColumnCount(), title, LVCFMT_LEFT, width);
    m_traits.push_back(trait);
}

void CGridListCtrlEx::SetFocusCell(int row, int column) {
    m_column = std::clamp(column, 0, GetColumnCount() - 1);
    if (row >= 0 && row != GetFocusRow()) {
        SetItemState(-1, 0, LVIS_SELECTED);
        SetItemState(row, LVIS_SELECTED | LVIS_FOCUSED, LVIS_SELECTED | LVIS_FOCUSED);
    }
    Invalidate();
}

void CGridListCtrlEx::EditCell(int row, int column) {
    EndEdit(true);
    if (row < 0 || row >= GetItemCount())
        return;
    SetFocusCell(row, column);
    if (!m_traits[m_column].editable)
        return;
    EnsureVisible(row, FALSE);
    CRect cell;
    GetSubItemRect(row, m_column, LVIR_LABEL, cell);
    if (!m_edit->GetSafeHwnd()) {
        m_edit->Create(WS_CHILD | WS_BORDER | ES_AUTOHSCROLL, cell, this, 1);
        m_edit->SetFont(GetFont());
    }
    m_edit->MoveWindow(&cell);
    m_edit->SetLimitText(m_traits[m_column].maxBytes);
    m_edit->SetWindowText(GetItemText(row, m_column));
    m_edit->SetSel(0, -1);
    m_edit->ShowWindow(SW_SHOW);
    m_edit->SetFocus();
    m_editedRow = row;
}

void CGridListCtrlEx::EndEdit(bool keep) {
    const int row = std::exchange(m_editedRow, -1);
    if (row < 0)
        return;
    if (keep)
        SetItemText(row, m_column, WindowText(*m_edit));
    if (::GetFocus() == m_edit->GetSafeHwnd())
        SetFocus();
    m_edit->ShowWindow(SW_HIDE);
}

// Goes on in the next or the previous row at a row's end.
void CGridListCtrlEx::EditNeighbour(int step) {
    const int columns = GetColumnCount();
    int cell = m_editedRow * columns + m_column + step;
    while (cell >= 0 && !m_traits[cell % columns].editable)
        cell += step;
    EditCell(cell < 0 ? -1 : cell / columns, cell % columns);
}

BOOL CGridListCtrlEx::PreTranslateMessage(MSG* message) {
    const WPARAM key = message->wParam;
    if (m_editedRow < 0 || message->message != WM_KEYDOWN || (key != VK_TAB && key != VK_RETURN && key != VK_ESCAPE))
        return CListCtrl::PreTranslateMessage(message);
    if (key == VK_TAB)
        EditNeighbour(IsDown(VK_SHIFT) ? -1 : 1);
    else
        EndEdit(key == VK_RETURN);
    return TRUE;
}

// The editor would stay behind when the cells move.
LRESULT CGridListCtrlEx::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_VSCROLL || message == WM_HSCROLL || message == WM_MOUSEWHEEL)
        EndEdit(true);
    return CListCtrl::WindowProc(message, wParam, lParam);
}

// The first click moves the focus to a cell, the next one edits it.
void CGridListCtrlEx::OnLButtonDown(UINT flags, CPoint point) {
    EndEdit(true);
    LVHITTESTINFO hit{};
    hit.pt = point;
    if (SubItemHitTest(&hit) >= 0 && hit.iItem == GetFocusRow() && hit.iSubItem == m_column &&
        m_traits[m_column].editable && !(flags & (MK_CONTROL | MK_SHIFT)))
        return EditCell(hit.iItem, m_column);
    SetFocusCell(-1, hit.iSubItem);
    Default();
}

void CGridListCtrlEx::OnBeginDrag(NMHDR*, LRESULT*) {
    m_dragging = true;
    SetCapture();
}

void CGridListCtrlEx::OnMouseMove(UINT, CPoint point) {
    if (!m_dragging) {
        Default();
        return;
    }
    SetItemState(-1, 0, LVIS_DROPHILITED);
    const int row = HitTest(point);
    if (row < 0)
        return;
    SetItemState(row, LVIS_DROPHILITED, LVIS_DROPHILITED);
    EnsureVisible(row == GetTopIndex() ? std::max(row - 1, 0) : std::min(row + 1, GetItemCount() - 1), FALSE);
}

void CGridListCtrlEx::OnLButtonUp(UINT, CPoint point) {
    if (!std::exchange(m_dragging, false)) {
        Default();
        return;
    }
    ReleaseCapture();
    SetItemState(-1, 0, LVIS_DROPHILITED);
    if (const int row = HitTest(point); row >= 0)
        MoveSelectedRows(row);
}

// The cells of columns that cannot be edited, such as the rows' numbers, stay where they are.
void CGridListCtrlEx::MoveSelectedRows(int before) {
    std::vector<int> order(GetItemCount());
    std::iota(order.begin(), order.end(), 0);
    const auto selected = [this](int row) { return GetItemState(row, LVIS_SELECTED) != 0; };
    const auto first = std::stable_partition(order.begin(), order.begin() + before, std::not_fn(selected));
    const auto last = std::stable_partition(order.begin() + before, order.end(), selected);
    for (int column = 0; column < GetColumnCount(); ++column) {
        std::vector<CString> texts;
        for (const int row : order)
            texts.push_back(GetItemText(row, column));
        for (int row = 0; m_traits[column].editable && row < GetItemCount(); ++row)
            SetItemText(row, column, texts[row]);
    }
    SetItemState(-1, 0, LVIS_SELECTED);
    for (auto moved = first; moved != last; ++moved)
        SetItemState(static_cast<int>(moved - order.begin()), LVIS_SELECTED | LVIS_FOCUSED,
                     LVIS_SELECTED | LVIS_FOCUSED);
}

void CGridListCtrlEx::OnKeyDown(UINT key, UINT, UINT) {
    if (key == VK_LEFT || key == VK_RIGHT)
        SetFocusCell(-1, m_column + (key == VK_LEFT ? -1 : 1));
    else if (key == VK_F2)
        EditCell(GetFocusRow(), m_column);
    else if (key == 'C' && IsDown(VK_CONTROL))
        CopySelection();
    else if (key == 'A' && IsDown(VK_CONTROL))
        SetItemState(-1, LVIS_SELECTED, LVIS_SELECTED);
    else
        Default();
}

// Goes to the next cell of the focus column that begins with what was just typed.
void CGridListCtrlEx::OnChar(UINT c, UINT, UINT) {
    const DWORD now = GetTickCount();
    const CString typed(static_cast<char>(c));
    if (now - std::exchange(m_typedAt, now) >= c_searchPause || c < ' ' || (c < 0x80 && m_search == typed))
        m_search.Empty();
    m_search += typed;
    const int start = std::max(GetFocusRow(), 0) + (m_search.GetLength() == 1);
    for (int i = 0; i < GetItemCount(); ++i) {
        const int row = (start + i) % GetItemCount();
        if (GetItemText(row, m_column).Left(m_search.GetLength()).CompareNoCase(m_search) == 0) {
            SetFocusCell(row, m_column);
            EnsureVisible(row, FALSE);
            return;
        }
    }
}

// The focus cell stands out of its selected row.
void CGridListCtrlEx::OnCustomDraw(NMHDR* notice, LRESULT* result) {
    const NMCUSTOMDRAW& draw = reinterpret_cast<NMLVCUSTOMDRAW*>(notice)->nmcd;
    *result = draw.dwDrawStage == CDDS_PREPAINT       ? CDRF_NOTIFYITEMDRAW
              : draw.dwDrawStage == CDDS_ITEMPREPAINT ? CDRF_NOTIFYPOSTPAINT
                                                      : CDRF_DODEFAULT;
    CRect cell;
    if (draw.dwDrawStage == CDDS_ITEMPOSTPAINT && static_cast<int>(draw.dwItemSpec) == GetFocusRow() &&
        GetSubItemRect(GetFocusRow(), m_column, LVIR_LABEL, cell))
        ::DrawFocusRect(draw.hdc, &cell);
}

CString CGridListCtrlEx::GetSelectionText() const {
    CString text;
    for (int row = GetNextItem(-1, LVNI_SELECTED); row >= 0; row = GetNextItem(row, LVNI_SELECTED)) {
        for (int column = 0; column < GetColumnCount(); ++column)
            text += GetItemText(row, column) + (column + 1 < GetColumnCount() ? "\t" : "\r\n");
    }
    return text.Left(text.GetLength() - 2);
}

void CGridListCtrlEx::CopySelection() {
    const CString text = GetSelectionText();
    if (text.IsEmpty() || !::OpenClipboard(m_hWnd))
        return;
    const HGLOBAL memory = GlobalAlloc(GHND, text.GetLength() + 1);
    std::copy_n(text.GetString(), text.GetLength(), static_cast<char*>(GlobalLock(memory)));
    GlobalUnlock(memory);
    EmptyClipboard();
    SetClipboardData(CF_TEXT, memory);
    CloseClipboard();
}
