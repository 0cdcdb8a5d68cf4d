/*
 * Creates the window without WS_VISIBLE, so it stays hidden, and offers WM_TIMER to the scheduler
 * before CWnd.
 */
#include "trade/testing/SmallMainWnd.h"

#include "platform/mfc/App.h"

constexpr int c_firstTimer = 1000;

CSmallMainWnd::CSmallMainWnd() {
    CreateEx(0, AfxRegisterWndClass(0), "Velmora", WS_POPUP, 200, 150, 640, 480, nullptr, nullptr);
    window = m_hWnd;
    m_timers.Start(c_firstTimer, m_hWnd);
}

CSmallMainWnd::~CSmallMainWnd() {
    // Here the scheduler and this class's WindowProc still exist for the last messages.
    DestroyWindow();
}

LRESULT CSmallMainWnd::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_TIMER && m_timers.OnTimer(int(wParam)))
        return 0;
    return CWnd::WindowProc(message, wParam, lParam);
}
