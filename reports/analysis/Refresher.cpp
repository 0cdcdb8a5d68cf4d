/*
 * Runs a timer on an unseen message window and hands each load to the thread pool, whose finding
 * returns through the mailbox.
 */
#include "reports/analysis/Refresher.h"

#include "outside/sharedon/ThreadPool.h"
#include "platform/mfc/App.h"

constexpr UINT_PTR c_timer = 1;

CRefresher::CRefresher(std::function<void()> onDue) : m_onDue(std::move(onDue)) {
    CreateEx(0, AfxRegisterWndClass(0), "", 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr);
}

void CRefresher::Start(int delay, int period) {
    m_period = period;
    SetTimer(c_timer, delay);
}

void CRefresher::Stop() {
    KillTimer(c_timer);
    // Makes the number of a running load outdated, so its finding is dropped.
    ++m_newestLoad;
    m_isLoading = false;
}

void CRefresher::Run(Load load) {
    m_isLoading = true;
    CThreadPool::instance()->addTask([this, load, number = ++m_newestLoad, mailbox = m_mailbox.GetAddress()] {
        // The capture calls load() on the pool thread, before posting; the body runs later.
        mailbox.Post([this, number, show = load()] {
            if (number != m_newestLoad)
                return;
            m_isLoading = false;
            if (show)
                show();
        });
    });
}

LRESULT CRefresher::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != WM_TIMER)
        return CWnd::WindowProc(message, wParam, lParam);
    // Set before m_onDue, so that a Stop in there holds.
    SetTimer(c_timer, m_period);
    if (!m_isLoading)
        m_onDue();
    return 0;
}
