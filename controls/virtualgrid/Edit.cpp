// The editor, its button and its list.
#include <algorithm>

#include "controls/virtualgrid/Common.h"

using namespace controls;
using namespace vgrid;

IMPLEMENT_DYNCREATE(CVGridEdit, CEdit)

bool CVGridEdit::CanModify() {
    return m_grid->EditCanModify(m_grid->GetEditCell());
}

bool CVGridEdit::HasFocusWithin() const {
    const HWND focus = ::GetFocus();
    // The test for null matters: while the editor has no window its handle is null too, and would
    // match a missing focus.
    return focus && (focus == m_hWnd || (m_activeList && focus == m_activeList->m_hWnd));
}

void CVGridEdit::SetSelectedText(const CString& text) {
    SetWindowText(text);
    // With everything selected, the first character typed replaces the old text.
    SetSel(0, -1);
}

void CVGridEdit::UpdateContents() {
    const CVirtualGridCell cell = m_grid->GetEditCell();
    if (!m_grid->IsCellValid(cell, true, true))
        return;
    const CVGridColumn& column = *m_grid->GetColumn(cell.Col);
    m_maxLength = column.GetMaxLength();
    m_readOnly = column.GetReadOnly();
    m_wantReturns = column.GetWantReturns();
    m_wordWrap = column.GetWordWrap();
    m_alignment = column.GetAlignment();
    SetSelectedText(m_grid->GetEditText(cell));
}

void CVGridEdit::UpdateStyle() {
    if (Store(m_editStyle,
              m_grid->GetReadOnly() ? VGridEditStyle::Simple : m_grid->GetEditStyle(m_grid->GetEditCell())))
        Invalidate();
}

void CVGridEdit::Show() {
    // Read before the flag is set below, so that the caret is scrolled into view only when the
    // editor opens, not each time it is moved.
    const bool wasClosed = !m_grid->GetEditing();
    m_grid->m_editing = m_grid->m_cellSelected = true;
    UpdateBounds(wasClosed);
    // The editor takes the focus only from the grid itself, never from another window.
    if (::GetFocus() == m_grid->m_hWnd)
        SetFocus();
    UpdateButton();
}

void CVGridEdit::Hide() {
    // Tests the window's own style, as IsWindowVisible would also be false when just a parent is
    // hidden.
    if (!(GetStyle() & WS_VISIBLE))
        return;
    m_grid->m_editing = false;
    // The grid gets the focus before the list closes, since CloseUp would hand the focus of the
    // list back to this editor.
    if (HasFocusWithin())
        ::SetFocus(m_grid->m_hWnd);
    CloseUp(false);
    if (m_button.m_hWnd) {
        m_button.DestroyWindow();
        SetMargins(0, 0);
    }
    SetWindowPos(nullptr, 0, 0, 0, 0, SWP_HIDEWINDOW | SWP_NOZORDER | SWP_NOACTIVATE);
    m_grid->InvalidateFocus();
}

// The window is cut off where the cell lies under the header or the fixed columns; its text stays with the cell.
void CVGridEdit::UpdateBounds(bool scrollCaret) {
    const CRect cell = m_grid->GetEditRect(m_grid->GetEditCell()), area = m_grid->ScrolledRect();
    // Left and right are both held at the edge of the area, so a cell wholly under the fixed
    // columns gives a width of 0 and not a negative one.
    const CRect place(std::max(cell.left, area.left), std::clamp(cell.top, area.top, area.bottom),
                      std::max(cell.right, area.left), std::clamp(cell.bottom, area.top, area.bottom));
    // The list was placed by the old position of the cell, so it closes when the editor moves.
    if (place != RectInParent(*this))
        CloseUp(false);
    SetWindowPos(nullptr, place.left, place.top, place.Width(), place.Height(),
                 SWP_SHOWWINDOW | SWP_NOACTIVATE | SWP_NOZORDER);
    const CPoint indent = m_grid->GetCellTextIndent(m_grid->GetEditCell());
    const int kept = m_editStyle == VGridEditStyle::Simple ? m_grid->GetTextRightIndent() : m_buttonWidth + 1;
    // Measured from the window, not from the cell. If the area starts at 100 and the cell runs
    // from 60, an indent of 2 puts the text at 2 + 60 - 100 = -38, so that its hidden part stays
    // hidden.
    const CRect text(indent.x + cell.left - place.left, indent.y + cell.top - place.top,
                     cell.Width() - kept - indent.x + (m_alignment == AlignRight), cell.Height());
    SetRect(&text);
    SendMessage(EM_SETMARGINS, EC_LEFTMARGIN, std::max<int>(text.left, 0));  // a box of one line heeds only its margins
    if (scrollCaret)
        SendMessage(EM_SCROLLCARET);
    Invalidate();
}

void CVGridEdit::UpdateButton() {
    if (m_editStyle == VGridEditStyle::Simple)
        return;
    CRect place = ClientRectOf(*this);
    place.left = place.right - m_buttonWidth;
    // The button is created once and afterwards only moved; Hide destroys it.
    if (m_button.m_hWnd)
        return m_button.MoveWindow(&place);
    m_button.Create("", WS_CHILD | WS_VISIBLE | BS_OWNERDRAW, place, this, 0);
    // The message takes the right margin in the high word. It keeps the text from running under
    // the button.
    SendMessage(EM_SETMARGINS, EC_RIGHTMARGIN, MAKELONG(0, m_buttonWidth + 2));
}

void CVGridEdit::PressButton() {
    if (m_editStyle == VGridEditStyle::Ellipsis)
        m_grid->EditButtonPress(m_grid->GetCellFocused());
    else if (m_droppedDown)
        CloseUp(false);
    else
        DropDown();
}

// --- The list ---

CVGridListBox* CVGridEdit::GetDropList() {
    if (!m_list)
        m_list = std::make_unique<CVGridListBox>(*this);
    // The object and its window are made separately, because the window can be gone while the
    // object lives on. It is a child of the grid, as the editor would cut it off, and it stays
    // hidden until DropDown places it.
    if (!m_list->m_hWnd) {
        m_list->Create(WS_CHILD | WS_BORDER | WS_VSCROLL | WS_CLIPSIBLINGS | LBS_NOINTEGRALHEIGHT, CRect(0, 0, 0, 0),
                       m_grid, 0);
    }
    return m_list.get();
}

void CVGridEdit::UpdateList() {
    CStringArray items;
    m_grid->GetEditList(m_grid->GetEditCell(), items);
    m_activeList->ResetContent();
    for (const CString& item : items)
        m_activeList->AddString(item);
    m_activeList->SetCurSel(m_activeList->FindStringExact(-1, TextOf(*this)));
}

void CVGridEdit::UpdateListBounds() {
    CVGridListBox& list = *m_activeList;
    list.SetFont(GetFont());
    CClientDC dc(&list);
    const SavedDC saved(dc);
    // A fresh device context has the system font, so the items would be measured wrongly without
    // this.
    dc.SelectObject(GetFont());
    const CRect cell = m_grid->GetCellRect(m_grid->GetEditCell());
    const int count = list.GetCount(), line = list.GetItemHeight(0);
    // At least as wide as the cell, or 100 if there are no items and the cell is narrower; longer
    // items widen it further.
    int width = std::max(count ? 0 : 100, cell.Width());
    for (int i = 0; i < count; ++i) {
        CString item;
        list.GetText(i, item);
        width = std::max<int>(width, dc.GetTextExtent(item).cx);
    }
    int height = line + 6;
    // With lines of 16, a limit of 8 and 5 items the height is 5 * 16 + 6 = 86. An empty list
    // keeps the height of one line.
    if (m_dropDownCount > 0 && count > 0)
        height = count < m_dropDownCount ? count * line + 6 : m_dropDownCount * line;
    // The grid would cut it off below its last rows.
    const bool opensUpwards = cell.bottom - 1 + height > m_grid->GetGridRect().bottom && cell.top >= height;
    list.m_place =
        CRect(CPoint(cell.right - width - 1, opensUpwards ? cell.top - height : cell.bottom - 1), CSize(width, height));
}

void CVGridEdit::DropDown() {
    if (m_editStyle == VGridEditStyle::Simple || !m_grid)
        return;
    m_activeList = GetDropList();
    // The list has to be filled before it is measured, as its size depends on the items.
    UpdateList();
    UpdateListBounds();
    const CRect& place = m_activeList->m_place;
    m_activeList->SetWindowPos(&wndTop, place.left, place.top, place.Width(), place.Height(),
                               SWP_SHOWWINDOW | SWP_NOACTIVATE);
    m_droppedDown = true;
    Invalidate();
    // The editor keeps the focus while the list is open; TakeKeyForList passes on the keys meant
    // for the list.
    SetFocus();
    m_activeList->SetCurSel(0);
}

void CVGridEdit::CloseUp(bool accept) {
    // The flag is cleared first, so a second call caused by the changes of capture and focus below
    // returns at once and cannot undo the choice.
    if (!std::exchange(m_droppedDown, false))
        return;
    if (::GetCapture() == m_activeList->m_hWnd)
        ReleaseCapture();
    if (::GetFocus() == m_activeList->m_hWnd)
        SetFocus();
    m_activeList->ShowWindow(SW_HIDE);
    Invalidate();
    ListCloseUp(accept);
}

void CVGridEdit::ListCloseUp(bool accept) {
    const int index = m_activeList->GetCurSel();
    // The grid hears of each closing, also of one without a choice, and before the chosen text
    // reaches the editor.
    m_grid->EditCloseUp(m_grid->GetEditCell(), index, accept);
    if (!accept || index < 0)
        return;
    CString item;
    m_activeList->GetText(index, item);
    SetSelectedText(item);
}

// --- Input ---

bool CVGridEdit::TakeKeyForList(WPARAM key) {
    if (key == VK_RETURN || key == VK_ESCAPE) {
        // Escape closes just the list and leaves the editor open; a second Escape then cancels the
        // edit.
        CloseUp(key == VK_RETURN);
        return key == VK_ESCAPE;  // Enter goes on to hand the choice over
    }
    const bool moves = key == VK_UP || key == VK_DOWN || key == VK_PRIOR || key == VK_NEXT;
    if (moves)
        m_activeList->SendMessage(WM_KEYDOWN, key);
    return moves;
}

bool CVGridEdit::TakeKey(WPARAM key) {
    if (m_droppedDown && TakeKeyForList(key))
        return true;
    // Up and Down leave the cell at once if the text has a single line. Where it can have several,
    // they move the caret, and Ctrl is needed to leave.
    const bool leaves = (key == VK_UP || key == VK_DOWN) && (IsDown(VK_CONTROL) || !(m_wantReturns || m_wordWrap));
    if (key == VK_ESCAPE)
        m_grid->CancelEdit();
    else if (key == VK_RETURN || leaves)
        m_grid->SetEditing(false);
    else
        return false;
    return true;
}

void CVGridEdit::LoseFocusTo(HWND window) {
    // Going from the editor to its list or back is not leaving. A null window is, as the focus
    // then goes outside this thread.
    if (window && (window == m_hWnd || (m_activeList && window == m_activeList->m_hWnd)))
        return;
    CloseUp(false);
    // Posted and not sent, so the grid acts on it after the change of focus is over.
    m_grid->PostMessage(c_editorLeft);
}

LRESULT CVGridEdit::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_GETDLGCODE:
            // Without this a dialog would keep Tab, Enter, Escape and the arrows for itself.
            return DLGC_WANTALLKEYS;
        case WM_CONTEXTMENU:
            return 0;
        case WM_CHAR:
            if (!CanModify())
                return 0;
            break;
        case WM_KEYDOWN:
            if (TakeKey(wParam))
                return 0;
            break;
        case WM_SYSKEYDOWN:
            if (wParam != VK_DOWN)
                break;
            PressButton();
            return 0;
        case WM_KILLFOCUS:
            LoseFocusTo(reinterpret_cast<HWND>(wParam));
            break;
        case WM_LBUTTONDOWN:
            CloseUp(false);
            break;
    }
    return CEdit::WindowProc(message, wParam, lParam);
}

LRESULT CVGridListBox::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    // The list box handles the message first, so its selection is up to date when CloseUp reads
    // it.
    const LRESULT result = CListBox::WindowProc(message, wParam, lParam);
    // Letting go of the mouse outside the list closes it without a choice.
    if (message == WM_LBUTTONUP && m_edit.m_hWnd)
        m_edit.CloseUp(ClientRectOf(*this).PtInRect(CPoint(lParam)));
    else if (message == WM_KILLFOCUS && m_edit.m_hWnd)
        m_edit.LoseFocusTo(reinterpret_cast<HWND>(wParam));
    return result;
}

// --- The button ---

void CVGridButton::SetPressed(bool pressed) {
    if (Store(m_pressed, pressed))
        Invalidate();
}

// A list opens with the press, the owner hears of an ellipsis at the release.
LRESULT CVGridButton::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    const bool isEllipsis = m_edit.GetEditStyle() == VGridEditStyle::Ellipsis;
    switch (message) {
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            // With the capture the release arrives here even if the mouse has left the button.
            SetCapture();
            SetPressed(true);
            if (!isEllipsis)
                m_edit.PressButton();
            return 0;
        case WM_LBUTTONUP:
            // If the capture was lost in between, the press is over and its release must not
            // count.
            if (!m_pressed)
                return 0;
            // This brings WM_CAPTURECHANGED, which raises the button again before the owner hears
            // of an ellipsis.
            ReleaseCapture();
            if (isEllipsis)
                m_edit.PressButton();
            return 0;
        case WM_CAPTURECHANGED:
            SetPressed(false);
            return 0;
    }
    return CButton::WindowProc(message, wParam, lParam);
}

void CVGridButton::DrawItem(DRAWITEMSTRUCT* item) {
    CDC& dc = *CDC::FromHandle(item->hDC);
    CRect rect = item->rcItem;
    // A pressed button draws its sign one pixel further right and down. Both directions are
    // measured from the width, so in a tall cell the sign stays near the top.
    const int width = rect.Width(), middle = width / 2 + m_pressed;
    const CPoint centre(rect.left + middle, rect.top + middle);
    dc.DrawEdge(&rect, EDGE_RAISED, BF_RECT | BF_MIDDLE | (m_pressed ? BF_FLAT : 0));
    if (m_edit.GetEditStyle() == VGridEditStyle::Ellipsis) {
        for (const int dx : {-3, 0, 3})
            dc.PatBlt(centre.x - 1 + dx, centre.y - 1, 2, 2, BLACKNESS);
        return;
    }
    // Four rows of 7, 5, 3 and 1 pixels make the arrow. At a width of 17 the middle is 8 and the
    // first row covers 5 to 11, the next 6 to 10.
    for (int i = 0; i < 4; ++i)
        dc.PatBlt(centre.x + i + width % 2 - 4, centre.y + i - 2, 7 - 2 * i, 1, BLACKNESS);
}
