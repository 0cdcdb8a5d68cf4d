/*
 * Joins a number edit and an up-down button into one child window. The button does not write the
 * number itself: CNumSpin hands each step to the edit, its buddy, and updates of the edit go to
 * the parent as WM_VALUE_CHANGED. Create has to succeed first, since it makes both children, ties
 * them together and sets a first range.
 */
#include "formula/dialogs/SpinEditWnd.h"

namespace {

constexpr UINT EDIT_ID = 100;
constexpr UINT SPIN_ID = 101;
constexpr int SPIN_WIDTH = 15;

}  // namespace

BEGIN_MESSAGE_MAP(CNumSpin, CSpinButtonCtrl)
ON_NOTIFY_REFLECT_EX(UDN_DELTAPOS, OnDeltaPos)
END_MESSAGE_MAP()

BOOL CNumSpin::OnDeltaPos(NMHDR* notice, LRESULT* result) {
    // The cast relies on Create, which makes a CNumEdit the buddy.
    if (auto* edit = static_cast<CNumEdit*>(GetBuddy()))
        edit->Step(reinterpret_cast<NMUPDOWN*>(notice)->iDelta);
    *result = 0;
    // FALSE lets the parent have the notice too, and the result of 0 allows the button to move its
    // own position.
    return FALSE;
}

BEGIN_MESSAGE_MAP(CSpinEditWnd, CWnd)
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_CTLCOLOR()
ON_EN_UPDATE(EDIT_ID, OnEditUpdate)
END_MESSAGE_MAP()

BOOL CSpinEditWnd::Create(CWnd* parent, const RECT& rect, UINT id) {
    if (!CWnd::Create(nullptr, nullptr, WS_CHILD | WS_CLIPSIBLINGS | WS_TABSTOP, rect, parent, id))
        return FALSE;
    const BOOL made =
        m_edit.CreateEx(WS_EX_CLIENTEDGE, "EDIT", nullptr,
                        WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | ES_AUTOHSCROLL | ES_RIGHT, CRect(), this, EDIT_ID) &&
        m_spin.Create(WS_CHILD | WS_VISIBLE | UDS_ALIGNRIGHT | UDS_ARROWKEYS, CRect(), this, SPIN_ID);
    if (!made)
        return FALSE;
    m_spin.SetBuddy(&m_edit);
    // The children were made with empty rectangles, so they are laid out here.
    OnSize(0, rect.right - rect.left, rect.bottom - rect.top);
    SetParam(0, 100, 0, 1, 1);
    return TRUE;
}

void CSpinEditWnd::SetParam(double min, double max, double value, double step, int wrap) {
    m_edit.SetParam(min, max, step, wrap);
    m_edit.SetValue(value);
    // One more at both ends, so that the button's own position does not stop at the limit: 0 to
    // 100 becomes -1 to 101.
    m_spin.SetRange32(static_cast<int>(min) - 1, static_cast<int>(max) + 1);
}

void CSpinEditWnd::SetTextColor(COLORREF color) {
    m_textColor = color;
    m_edit.Invalidate();
}

void CSpinEditWnd::OnSize(UINT, int width, int height) {
    // A size can arrive while the window is being created, before its children exist.
    if (!m_spin.GetSafeHwnd())
        return;
    const int spinWidth = width > SPIN_WIDTH ? SPIN_WIDTH : 0;
    m_edit.MoveWindow(0, 0, width - spinWidth, height);
    m_spin.MoveWindow(width - spinWidth, 0, spinWidth, height);
}

void CSpinEditWnd::OnSetFocus(CWnd*) {
    m_edit.SetFocus();
    GetParent()->SendMessage(WM_ENTERED, 0, reinterpret_cast<LPARAM>(m_hWnd));
}

HBRUSH CSpinEditWnd::OnCtlColor(CDC* dc, CWnd* control, UINT kind) {
    const HBRUSH brush = CWnd::OnCtlColor(dc, control, kind);
    if (control->GetSafeHwnd() == m_edit.GetSafeHwnd())
        dc->SetTextColor(m_textColor);
    return brush;
}

void CSpinEditWnd::OnEditUpdate() {
    // The parent gets a pointer to m_name itself, so it must copy the name to keep it.
    if (CWnd* parent = GetParent())
        parent->SendMessage(WM_VALUE_CHANGED, reinterpret_cast<WPARAM>(&m_name), reinterpret_cast<LPARAM>(m_param));
}
