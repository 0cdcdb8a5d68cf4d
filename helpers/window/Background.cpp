/*
 * Hands work to the thread pool and posts the follow-up it returns to a mailbox. Follow-ups
 * without a window take a second step, a timer that holds them back while the main window is
 * disabled.
 */
#include "helpers/window/Background.h"

#include <map>

#include "app/MainWnd.h"
#include "outside/sharedon/ThreadPool.h"
#include "platform/user/User.h"

static void RunAfterDialogs(CMailbox::Work work) {
    static auto& waiting = *new std::map<UINT_PTR, CMailbox::Work>;
    const UINT_PTR id = SetTimer(nullptr, 0, 50, [](HWND, UINT, UINT_PTR timer, DWORD) {
        IMainWnd* main = MainWnd();
        if (main && !::IsWindowEnabled(main->GetMainHwnd()))
            return;
        // The timer and the entry go before the work runs, so work that pumps messages cannot be
        // started twice.
        KillTimer(nullptr, timer);
        if (auto due = waiting.extract(timer); due && main)
            due.mapped()();
    });
    waiting[id] = std::move(work);
}

void InBackground(const CMailbox::Address& target, BackgroundAsk ask) {
    CThreadPool::instance()->addTask([target, ask = std::move(ask)] {
        if (CMailbox::Work then = ask())
            target.Post(std::move(then));
    });
}

void InBackground(BackgroundAsk ask) {
    static const CMailbox& mailbox = *new CMailbox;
    InBackground(mailbox.GetAddress(), [ask = std::move(ask)]() -> CMailbox::Work {
        if (const CMailbox::Work then = ask())
            return [then] { RunAfterDialogs(then); };
        return nullptr;
    });
}
