#include "controls/cells/InPlaceEditors.h"

#include "controls/GridTypes.h"
#include "controls/small/Common.h"

using namespace controls;

namespace {

constexpr DWORD c_editorStyle = WS_CHILD | WS_VISIBLE | WS_BORDER;

bool IsNavigation(WPARAM key) {
    return key >= VK_PRIOR && key <= VK_DOWN;
}

bool OnlyOpens(UINT key) {
    return key == VK_LBUTTON || key == VK_RETURN || key == VK_TAB || IsNavigation(key);
}

// Sent, not posted: the second byte of a character may be waiting already.
void ApplyFirstKey(CEdit& edit, UINT key) {
    const int length = edit.GetWindowTextLength();
    edit.SetSel(key == VK_LBUTTON || key == VK_RETURN || key == VK_BACK ? length : 0, length);
    if (!OnlyOpens(key) && key != VK_SPACE)
        edit.SendMessage(key > 0xFF ? WM_IME_CHAR : WM_CHAR, key);
}

}  // namespace

void InPlaceEditor::EndEdit(UINT lastKey) {
    if (m_isEnded)
        return;
    m_isEnded = true;
    BeforeEnd(lastKey);
    tagGV_DISPINFO notice{{m_window.m_hWnd, static_cast<UINT_PTR>(m_window.GetDlgCtrlID()), GVN_ENDLABELEDIT}, {}};
    notice.item.row = m_row;
    notice.item.col = m_col;
    notice.item.mask = GVIF_TEXT | GVIF_PARAM;
    notice.item.text = TextOf(m_window);
    notice.item.param = lastKey;
    CWnd* owner = m_window.GetOwner();
    if (lastKey && owner)
        owner->SetFocus();
    Close();
    if (owner)
        owner->SendMessage(WM_NOTIFY, notice.hdr.idFrom, reinterpret_cast<LPARAM>(&notice));
}

// The window goes later, when none of its own handlers is running.
void InPlaceEditor::Close() {
    m_isEnded = true;
    const HWND focus = ::GetFocus();
    if (focus == m_window.m_hWnd || ::IsChild(m_window.m_hWnd, focus))
        m_window.GetParent()->SetFocus();
    m_window.ShowWindow(SW_HIDE);
    m_window.PostMessage(WM_CLOSE);
}

bool InPlaceEditor::EndsOnKey(UINT message, WPARAM key, UINT endingMessage) {
    bool ends = false;
    if (message == WM_KEYDOWN) {
        m_pressedKey = key;
        ends = IsNavigation(key) && key != VK_HOME && key != VK_END && (m_endsOnArrows || IsDown(VK_CONTROL));
    } else if (message == endingMessage && (key == VK_TAB || key == VK_RETURN || key == VK_ESCAPE)) {
        ends = message != WM_KEYUP || key == m_pressedKey;  // not the release of the key that opened the editor
    }
    if (ends)
        EndEdit(static_cast<UINT>(key));
    return ends;
}

// --- Text ---

CInPlaceEdit::CInPlaceEdit(CWnd* parent, const CRect& rect, DWORD style, UINT id, int row, int col, const CString& text,
                           UINT firstKey)
    : InPlaceEditor(*this, row, col, text) {
    m_endsOnArrows = firstKey != VK_LBUTTON;
    if (!Create(style | c_editorStyle | ES_AUTOHSCROLL, rect, parent, id))
        return;
    SetFont(parent->GetFont());
    SetWindowText(m_initialText);
    SetFocus();
    ApplyFirstKey(*this, firstKey);
}

void CInPlaceEdit::BeforeEnd(UINT lastKey) {
    if (lastKey == VK_ESCAPE)
        SetWindowText(m_initialText);
}

void CInPlaceEdit::GrowWithText() {
    CClientDC dc(this);
    const SavedDC saved(dc);
    dc.SelectObject(GetFont());
    CRect rect = RectInParent(*this);
    const int right = min(rect.left + dc.GetTextExtent(TextOf(*this) + "  ").cx, ClientRectOf(*GetParent()).right);
    if (right <= rect.right)
        return;
    rect.right = right;
    MoveWindow(rect);
}

LRESULT CInPlaceEdit::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_GETDLGCODE)
        return DLGC_WANTALLKEYS;
    if (EndsOnKey(message, wParam, WM_CHAR))
        return 0;
    const LRESULT result = CEdit::WindowProc(message, wParam, lParam);
    if (message == WM_CHAR)
        GrowWithText();
    else if (message == WM_KILLFOCUS)
        EndEdit();
    return result;
}

// --- List ---

LRESULT CComboEdit::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_GETDLGCODE)
        return DLGC_WANTALLKEYS;
    if (m_list.EndsOnKey(message, wParam, WM_KEYUP) || (message == WM_CHAR && wParam == VK_TAB))
        return 0;
    const LRESULT result = CEdit::WindowProc(message, wParam, lParam);
    if (message == WM_KILLFOCUS && reinterpret_cast<HWND>(wParam) != m_list.m_hWnd)
        m_list.EndEdit();
    return result;
}

CInPlaceList::CInPlaceList(CWnd* parent, CRect rect, DWORD style, UINT id, int row, int col,
                           const CStringArray& options, const CString& text, UINT firstKey)
    : InPlaceEditor(*this, row, col, text) {
    constexpr int c_listRows = 4, c_editId = 1001, c_frame = 5;
    const int height = rect.Height();
    rect.bottom += GetSystemMetrics(SM_CYHSCROLL) + c_listRows * height;
    if (!Create(style | c_editorStyle | WS_VSCROLL | CBS_AUTOHSCROLL, rect, parent, id))
        return;
    for (const CString& option : options)
        AddString(option);
    SetFont(parent->GetFont());
    SetItemHeight(-1, height - c_frame);
    SetItemHeight(0, height);
    SetDroppedWidth(CalcDropWidth());
    if (SetCurSel(FindStringExact(-1, m_initialText)) < 0)
        SetWindowText(m_initialText);
    if (::GetDlgItem(m_hWnd, c_editId))
        m_edit.SubclassDlgItem(c_editId, this);
    SetFocus();
    ShowDropDown();
    if (m_edit.m_hWnd)
        ApplyFirstKey(m_edit, firstKey);
}

int CInPlaceList::CalcDropWidth() {
    CClientDC dc(this);
    const SavedDC saved(dc);
    dc.SelectObject(GetFont());
    int widest = 0;
    for (int index = 0; index < GetCount(); ++index) {
        CString text;
        GetLBText(index, text);
        widest = max(widest, dc.GetTextExtent(text).cx);
    }
    return min(widest + GetSystemMetrics(SM_CXVSCROLL) + dc.GetTextExtent("0").cx, 200);
}

void CInPlaceList::BeforeEnd(UINT lastKey) {
    ShowDropDown(FALSE);
    if (lastKey == VK_ESCAPE && SetCurSel(FindStringExact(-1, m_initialText)) < 0)
        SetWindowText(m_initialText);
}

LRESULT CInPlaceList::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_GETDLGCODE)
        return DLGC_WANTALLKEYS;
    if (EndsOnKey(message, wParam, WM_KEYUP))
        return 0;
    const LRESULT result = CComboBox::WindowProc(message, wParam, lParam);
    if (message == WM_KILLFOCUS && !m_edit.m_hWnd)
        EndEdit();
    return result;
}

// --- Date and time ---

CInPlaceDateTime::CInPlaceDateTime(CWnd* parent, const CRect& rect, DWORD style, UINT id, int row, int col, CTime& time,
                                   UINT firstKey)
    : InPlaceEditor(*this, row, col, ""), m_time(time) {
    if (!Create(style | c_editorStyle | DTS_UPDOWN, rect, parent, id))
        return;
    SetTime(&time);
    SetFont(parent->GetFont());
    SetFocus();
    if (!OnlyOpens(firstKey))
        SendMessage(WM_CHAR, firstKey);
}

LRESULT CInPlaceDateTime::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_GETDLGCODE)
        return DLGC_WANTALLKEYS;
    if (EndsOnKey(message, wParam, WM_KEYUP))
        return 0;
    const LRESULT result = CDateTimeCtrl::WindowProc(message, wParam, lParam);
    if (message == WM_KILLFOCUS)
        EndEdit();
    return result;
}
