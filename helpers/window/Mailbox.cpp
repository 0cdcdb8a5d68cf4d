/*
 * Runs functions from other threads on the thread that made the mailbox, by way of a message-only
 * window. Post queues the work under a lock and posts one message; the window takes one piece for
 * each message and runs it after the lock is released. Addresses share ownership of their queue,
 * so one that outlives the mailbox finds a null window there and posts nothing.
 */
#include "helpers/window/Mailbox.h"

#include <deque>
#include <mutex>

#include "platform/mfc/App.h"
#include "platform/mfc/Wnd.h"

namespace {
constexpr UINT c_workWaits = WM_USER + 1;
}

struct CMailbox::Address::Queue {
    Work Take() {
        const std::lock_guard guard(lock);
        if (waiting.empty())
            return {};
        Work work = std::move(waiting.front());
        waiting.pop_front();
        return work;
    }

    std::mutex lock;
    std::deque<Work> waiting;
    HWND window = nullptr;  // null: closed
};

class CMailbox::Window : public CWnd {
public:
    Window() { CreateEx(0, AfxRegisterWndClass(0), "", 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr); }
    ~Window() override { DestroyWindow(); }

    std::shared_ptr<Address::Queue> m_queue;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != c_workWaits)
            return CWnd::WindowProc(message, wParam, lParam);
        // Nothing may be waiting: a message posted before Renew can arrive after its work was
        // dropped.
        if (const Work work = m_queue->Take())
            work();
        return 0;
    }
};

void CMailbox::Address::Post(Work work) const {
    HWND window = nullptr;
    {
        const std::lock_guard guard(m_queue->lock);
        window = m_queue->window;
        if (!window)
            return;
        m_queue->waiting.push_back(std::move(work));
    }
    ::PostMessage(window, c_workWaits, 0, 0);
}

CMailbox::CMailbox() : m_window(std::make_unique<Window>()) {
    Open();
}

CMailbox::~CMailbox() {
    Close();
}

void CMailbox::Renew() {
    Drop();
    Open();
}

void CMailbox::Close() {
    Drop();
    m_window.reset();
}

void CMailbox::Open() {
    m_address.m_queue = m_window->m_queue = std::make_shared<Address::Queue>();
    m_address.m_queue->window = m_window->m_hWnd;
}

void CMailbox::Drop() {
    // Declared before the guard, so the dropped functions are destroyed after unlocking; their
    // destructors may run code that posts.
    std::deque<Work> dropped;
    const std::lock_guard guard(m_address.m_queue->lock);
    m_address.m_queue->window = nullptr;
    dropped.swap(m_address.m_queue->waiting);
}
