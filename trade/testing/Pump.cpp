/*
 * Keeps a thread's windows and timers alive while a test waits. The condition is tested before the
 * clock, so one that already holds succeeds even with no time left.
 */
#include "trade/testing/Pump.h"

#include <chrono>
#include <thread>

#include "platform/user/User.h"

bool PumpUntil(const std::function<bool()>& condition, int milliseconds) {
    using namespace std::chrono;
    const auto end = steady_clock::now() + std::chrono::milliseconds(milliseconds);
    while (!condition()) {
        if (steady_clock::now() > end)
            return false;
        MSG message;
        if (!PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
            std::this_thread::sleep_for(2ms);
        } else if (message.message == WM_QUIT) {
            // PeekMessage has taken the message out, so it is posted again for the outer loop.
            PostQuitMessage(int(message.wParam));
            return false;
        } else {
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
    }
    return true;
}

void PumpFor(int milliseconds) {
    PumpUntil([] { return false; }, milliseconds);
}
