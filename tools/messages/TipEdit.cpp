/*
 * Lets a picture show through the text of an edit control, by painting it as the background and
 * drawing the text without a fill, and moves the control aside when the pointer touches it.
 */
#include "tools/messages/TipEdit.h"

#include "lang/Lexicana.h"
#include "platform/mfc/Dc.h"

constexpr int c_picture = 3153, c_edge = 10, c_roomAtRight = 180;

BEGIN_MESSAGE_MAP(CTipEdit, CEdit)
ON_WM_MOUSEMOVE()
ON_WM_SETFOCUS()
ON_WM_CTLCOLOR_REFLECT()
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

void CTipEdit::LoadBackground() {
    m_background.DeleteObject();
    m_background.Attach(LanguagePicture(c_picture));
}

void CTipEdit::OnMouseMove(UINT keys, CPoint point) {
    CRect window;
    GetWindowRect(&window);
    // The first touch sends it left; on a screen 1920 wide the next one sends it to 1740.
    const int left = m_goesLeft ? c_edge : GetSystemMetrics(SM_CXSCREEN) - c_roomAtRight;
    m_goesLeft = !m_goesLeft;
    MoveWindow(left, c_edge, window.Width(), window.Height());
    CEdit::OnMouseMove(keys, point);
}

void CTipEdit::OnSetFocus(CWnd* previous) {
    CEdit::OnSetFocus(previous);
    HideCaret();
}

HBRUSH CTipEdit::CtlColor(CDC* dc, UINT) {
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(RGB(230, 230, 230));  // the picture is dark
    return static_cast<HBRUSH>(GetStockObject(NULL_BRUSH));
}

// TRUE also without a picture, so the default erasing does not follow. The bitmap leaves the DC
// again because one that is still selected cannot be deleted.
BOOL CTipEdit::OnEraseBkgnd(CDC* dc) {
    SetSel(0, 0);
    if (!m_background.GetSafeHandle())
        return TRUE;
    CRect client;
    GetClientRect(&client);
    CDC source;
    source.CreateCompatibleDC(dc);
    CBitmap* previous = source.SelectObject(&m_background);
    dc->BitBlt(0, 0, client.Width(), client.Height(), &source, 0, 0, SRCCOPY);
    source.SelectObject(previous);
    return TRUE;
}
