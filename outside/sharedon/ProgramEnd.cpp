/*
 * Holds one process-wide deadline that marks both that the end has begun and when its grace period
 * is over. Begin sets it and wakes the waiting threads; the queries read the atomic without the
 * lock.
 */
#include "outside/sharedon/ProgramEnd.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>

#include "outside/sharedon/TimeLimits.h"

namespace {

// Never destroyed: threads still wait here while the process ends.
struct End {
    std::mutex lock;
    std::condition_variable begun;
    std::atomic<uint64_t> deadline{0};  // 0: not begun
};

End& TheEnd() {
    static End& end = *new End;
    return end;
}

}  // namespace

void ProgramEnd::Begin() {
    End& end = TheEnd();
    std::lock_guard guard(end.lock);
    // Only the first call sets the deadline, so repeated calls cannot prolong the end.
    if (end.deadline == 0)
        end.deadline = SteadyClock::Now() + TimeLimits::Get().poolExit;
    end.begun.notify_all();
}

bool ProgramEnd::HasBegun() {
    return TheEnd().deadline != 0;
}

bool ProgramEnd::Wait(int milliseconds) {
    End& end = TheEnd();
    std::unique_lock guard(end.lock);
    // The condition is checked before sleeping too, so a wait after Begin returns at once.
    return end.begun.wait_for(guard, std::chrono::milliseconds(milliseconds), [&] { return end.deadline != 0; });
}

bool ProgramEnd::IsOver() {
    const uint64_t deadline = TheEnd().deadline;
    return deadline != 0 && SteadyClock::Now() >= deadline;
}
