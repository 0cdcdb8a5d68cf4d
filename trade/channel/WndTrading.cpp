#include "trade/channel/WndTrading.h"

#include <atomic>
#include <map>
#include <mutex>
#include <utility>

#include "platform/mfc/App.h"
#include "platform/system/Thread.h"
#include "trade/channel/UiThread.h"

namespace {

using Task = std::function<void()>;

// The tasks that wait for their message or timer.
class CWaitingTasks {
public:
    struct Ticket {
        HWND window = nullptr;
        unsigned id = 0;  // 0: refused
    };

    void Open(HWND window) {
        const std::lock_guard guard(m_lock);
        m_window = window;
    }

    void Close() {
        std::map<unsigned, Task> dropped;  // what they hold ends outside the lock
        const std::lock_guard guard(m_lock);
        m_window = nullptr;
        dropped.swap(m_tasks);
    }

    Ticket Add(Task& task) {
        const std::lock_guard guard(m_lock);
        if (!m_window)
            return {};
        if (++m_lastId == 0)
            ++m_lastId;
        m_tasks[m_lastId] = std::move(task);
        return {m_window, m_lastId};
    }

    Task Take(unsigned id) {
        const std::lock_guard guard(m_lock);
        auto node = m_tasks.extract(id);
        return node ? std::move(node.mapped()) : Task();
    }

    bool Has(unsigned id) {
        const std::lock_guard guard(m_lock);
        return m_tasks.contains(id);
    }

    HWND Window() {
        const std::lock_guard guard(m_lock);
        return m_window;
    }

private:
    std::mutex m_lock;
    HWND m_window = nullptr;
    std::map<unsigned, Task> m_tasks;
    unsigned m_lastId = 0;
};

CWaitingTasks& Tasks() {
    static CWaitingTasks& tasks = *new CWaitingTasks;
    return tasks;
}

std::atomic<DWORD> g_uiThread{0};

void Run(unsigned id) {
    if (const Task task = Tasks().Take(id))
        task();
}

}  // namespace

CWndTrading::CWndTrading() {
    constexpr DWORD c_style = 0x80;
    CreateEx(0, nullptr, "TradingWnd", c_style, 0, 0, 0, 0, nullptr, nullptr);
    g_uiThread = GetCurrentThreadId();
    Tasks().Open(m_hWnd);
}

CWndTrading::~CWndTrading() {
    StopPosting();
    DestroyWindow();
}

void CWndTrading::StopPosting() {
    Tasks().Close();
}

LRESULT CWndTrading::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_TIMER) {
        KillTimer(wParam);
        Run(unsigned(wParam));
        return 0;
    }
    if (message < TradingMessage_Result || message > TradingMessage_Call)
        return CWnd::WindowProc(message, wParam, lParam);
    Run(unsigned(lParam));
    return 1;
}

bool IsUiThread() {
    return g_uiThread == GetCurrentThreadId();
}

bool PostToUi(std::function<void()> task, TradingMessage message) {
    constexpr int c_tries = 10;
    const auto [window, id] = Tasks().Add(task);
    for (int i = 0; id && i < c_tries; ++i) {
        if (::PostMessage(window, message, 0, id))
            return true;
    }
    Tasks().Take(id);
    return false;
}

void COneShotTimer::Start(int milliseconds, std::function<void()> task) {
    Stop();
    const auto [window, id] = Tasks().Add(task);
    m_id = id;
    if (id)
        ::SetTimer(window, id, milliseconds, nullptr);
}

void COneShotTimer::Stop() {
    const unsigned id = std::exchange(m_id, 0);
    if (id && Tasks().Take(id))
        ::KillTimer(Tasks().Window(), id);
}

bool COneShotTimer::IsRunning() const {
    return m_id && Tasks().Has(m_id);
}
