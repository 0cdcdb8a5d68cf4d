#pragma once

#include <functional>
#include <memory>

#include "platform/Types.h"

// How a thread blocks. A window thread that waits must go on serving messages sent to it, or two threads that wait for
// each other hang. So every wait of this layer sleeps on the thread's one waker and runs the serve hook each time
// it wakes; the window layer wakes the thread when it sends it a message, and sleeps on the same waker itself.
inline constexpr DWORD INFINITE = 0xFFFFFFFF;

namespace waits {

class Waker {
public:
    static std::shared_ptr<Waker> OfThisThread();

    Waker();
    ~Waker();
    void Wake();  // from any thread; remembered when the thread does not sleep
    // Sleeps until woken, false after the time. Wakes are merged and may come without a reason: look again, and look
    // at everything, because a nested wait may have taken the wake meant for an outer one.
    bool Sleep(DWORD milliseconds);

private:
    struct Data;
    std::unique_ptr<Data> m_data;
};

// Handles what other threads sent to the calling thread; does nothing on a thread without a message queue.
using ServeHook = void (*)();
void SetServeHook(ServeHook hook);

// Blocks until `done` answers true (it is asked again after each wake) or the time is over; answers `done`.
// Whoever makes it true calls Wake() afterwards.
bool Until(const std::function<bool()>& done, DWORD milliseconds = INFINITE);

}  // namespace waits
