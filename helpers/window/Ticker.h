#pragma once

#include <functional>

#include "platform/mfc/App.h"
#include "platform/mfc/Wnd.h"

// A timer for what is no window. It calls on the thread that made it, and never after its end.
class CTicker : private CWnd {
public:
    explicit CTicker(std::function<void()> tick) : m_tick(std::move(tick)) {
        CreateEx(0, AfxRegisterWndClass(0), "", 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr);
    }
    CTicker(int milliseconds, std::function<void()> tick) : CTicker(std::move(tick)) { Start(milliseconds); }
    ~CTicker() override { DestroyWindow(); }

    void Start(int milliseconds) { SetTimer(c_timer, milliseconds); }  // anew, if it runs
    void Stop() { KillTimer(c_timer); }

private:
    static constexpr UINT_PTR c_timer = 1;

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != WM_TIMER)
            return CWnd::WindowProc(message, wParam, lParam);
        m_tick();
        return 0;
    }

    const std::function<void()> m_tick;
};
