/*
 * Runs an edit box placed directly on the chart, yellow on black, that widens as text is typed.
 * Each change is copied to m_value, so the text outlives the window. The keys that end editing
 * call the callback given at construction; closing the box is a separate step.
 */
#include "charts/drawtools/dialogs/StringEdit.h"

#include "charts/drawing/BaseDC.h"
#include "charts/drawing/ChartColors.h"
#include "charts/drawtools/ToolCursors.h"

namespace {
constexpr int c_leastWidth = 50, c_height = 20, c_spareWidth = 20;
}

BEGIN_MESSAGE_MAP(CStringEdit, CEdit)
ON_WM_CTLCOLOR_REFLECT()
ON_CONTROL_REFLECT(EN_CHANGE, OnEnChange)
ON_WM_KEYDOWN()
ON_WM_SETCURSOR()
END_MESSAGE_MAP()

void CStringEdit::Open(HWND chart, CPoint corner, const CString& text) {
    m_value = text;
    if (!Create(WS_CHILD | WS_VISIBLE | WS_BORDER | WS_TABSTOP | ES_AUTOHSCROLL,
                CRect(corner, CSize(c_leastWidth, c_height)), CWnd::FromHandle(chart), c_id))
        return;
    SetFont(ChartFont(FONT_PANE_TEXT));
    SetValue(text);
    SetSel(0, -1);
    SetFocus();
}

void CStringEdit::Close() {
    if (!::IsWindow(m_hWnd))
        return;
    // Hands the focus to the chart first, so that the keyboard is not left without a window when
    // the box is destroyed.
    if (::GetFocus() == m_hWnd)
        ::SetFocus(::GetParent(m_hWnd));
    DestroyWindow();
}

void CStringEdit::SetValue(const CString& text) {
    SetWindowText(text);
    OnEnChange();
}

// The keys are text: neither the keyboard wizard nor the page's short cuts may have them.
BOOL CStringEdit::PreTranslateMessage(MSG* message) {
    if (message->message != WM_KEYDOWN && message->message != WM_KEYUP && message->message != WM_CHAR)
        return CEdit::PreTranslateMessage(message);
    // An ending key is dispatched but not translated, so OnKeyDown sees it while no character from
    // it reaches the edit control.
    if (message->message != WM_KEYDOWN || !EndsEditing(static_cast<UINT>(message->wParam)))
        TranslateMessage(message);
    DispatchMessage(message);
    return TRUE;
}

HBRUSH CStringEdit::CtlColor(CDC* dc, UINT) {
    dc->SetTextColor(RGB(255, 255, 0));
    dc->SetBkColor(RGB(0, 0, 0));
    // Fills the part of the box the text does not cover. A stock brush needs no deleting.
    return static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH));
}

void CStringEdit::OnEnChange() {
    GetWindowText(m_value);
    CClientDC dc(this);
    const CFontScope font(&dc, ChartFont(FONT_PANE_TEXT));
    // A text 80 pixels wide gives a box of 100; one of 10 gives the least width, 50.
    const int width = max<int>(dc.GetTextExtent(m_value).cx + c_spareWidth, c_leastWidth);
    SetWindowPos(nullptr, 0, 0, width, c_height, SWP_NOMOVE | SWP_NOZORDER);
}

void CStringEdit::OnKeyDown(UINT key, UINT repeat, UINT flags) {
    if (EndsEditing(key))
        m_ended();
    else
        CEdit::OnKeyDown(key, repeat, flags);
}

BOOL CStringEdit::OnSetCursor(CWnd*, UINT, UINT) {
    ::SetCursor(LoadToolCursor(CURSOR_FIGURE));
    return TRUE;
}
