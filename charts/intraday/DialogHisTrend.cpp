/*
 * Shows the minutes of the day under the chart's cursor and moves on from day to day. ShowDate
 * notes the time of the cursor's bar; when the window asks for a step, Step puts the cursor back
 * on that bar, moves it and has the owner show the history again.
 */
#include "charts/intraday/DialogHisTrend.h"

#include "charts/intraday/HisTrendWindow.h"
#include "charts/kline/TechKLineMgr.h"

CDialogHisTrend::CDialogHisTrend(CTechKLineMgr* owner) : m_pOwner(owner) {}
// Defined here because unique_ptr needs the complete CHisTrendWindow to delete it.
CDialogHisTrend::~CDialogHisTrend() = default;

bool CDialogHisTrend::ShowDate(const common::CodeProperty& code, int date) {
    const HWND parent = m_pOwner->GetHWnd();
    if (!parent)
        return false;
    if (!m_window)
        m_window = std::make_unique<CHisTrendWindow>([this](bool forward) { Step(forward); });
    // The object can outlive its window handle, so the handle is checked each time and created
    // again when it is gone.
    if (!m_window->GetSafeHwnd() && !m_window->Create(CHisTrendWindow::IDD, CWnd::FromHandle(parent)))
        return false;
    // The time is kept rather than the index; Step looks the index up afresh.
    m_barTime = m_pOwner->GetBarTime(m_pOwner->GetCursorBar());
    m_window->SetDate(code, date);
    m_window->ShowWindow(SW_SHOW);
    return true;
}

void CDialogHisTrend::Hide() {
    if (m_window && m_window->GetSafeHwnd())
        m_window->Hide();
}

// The pointer may have moved the cursor since: the step begins at the day that is shown.
void CDialogHisTrend::Step(bool forward) {
    int first = 0, last = 0;
    m_pOwner->GetVisibleRange(&first, &last);
    const int bar = m_pOwner->FindIndexByTime(m_barTime);
    // The pane counts from the first visible bar: bar 120 with first 100 is its bar 20. If the day
    // is out of view, the step starts wherever the cursor is.
    if (const PanePtr main = m_pOwner->GetMainPane(); main && bar >= first && bar < last)
        m_pOwner->MoveCursorToPoint(main->GetBarX(bar - first, -1), main->GetCloseY(bar - first), bar - first);
    m_pOwner->MoveCursor(forward, forward);
    m_pOwner->ShowHistoryFenshi();
}
