#pragma once

#include <gtest/gtest.h>

#include "platform/mfc/Wnd.h"
#include "platform/testing/Hand.h"

// A window for the control under test.
struct Host : testing::Test {
    Host() {
        window.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, 50, 50, 700, 400, nullptr, nullptr);
        window.SetForegroundWindow();
        hand::Settle();
    }

    static constexpr DWORD c_child = WS_CHILD | WS_VISIBLE;
    CWnd window;
};
