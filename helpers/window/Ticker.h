#pragma once

#include <functional>

#include "platform/mfc/App.h"
#include "platform/mfc/Wnd.h"

// A timer for what is no window. It calls on the thread that made it, and never after its end.
class CTicker : private CWnd {
public:
    CTicker(int milliseconds, std::function<void()> tick) : m_tick(std::move(tick)) {
        if (CreateEx(0, AfxRegisterWndClass(0), "", 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr))
            SetTimer(1, milliseconds);
    }
    ~CTicker() override { DestroyWindow(); }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != WM_TIMER)
            return CWnd::WindowProc(message, wParam, lParam);
        m_tick();
        return 0;
    }

    const std::function<void()> m_tick;
};
