#pragma once

#include <functional>

#include "platform/mfc/Wnd.h"
#include "helpers/window/Mailbox.h"

// Keeps a diagram's figures fresh: a timer of its own, and loads that wait for their server on a pool thread. What
// a load found is shown on the user-interface thread, unless a newer load has begun or the diagram is gone.
class CRefresher : private CWnd {
public:
    using Show = std::function<void()>;  // may be empty
    using Load = std::function<Show()>;  // must not touch the diagram

    explicit CRefresher(std::function<void()> onDue);
    ~CRefresher() override { DestroyWindow(); }

    void Start(int delay, int period);  // milliseconds; a tick is left out while a load is under way
    void Stop();                        // the timer, and the load
    void Run(Load load);

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    std::function<void()> m_onDue;
    CMailbox m_mailbox;
    int m_period = 0;
    unsigned m_newestLoad = 0;
    bool m_isLoading = false;
};
