#include "outside/sharedon/TimeLimits.h"

#include <time.h>

namespace {
constinit TimeLimits limits;
constinit std::atomic<uint64_t> advanced{0};
}  // namespace

TimeLimits& TimeLimits::Get() {
    return limits;
}

uint64_t SteadyClock::Now() {
    timespec now;
    clock_gettime(CLOCK_BOOTTIME, &now);  // the monotonic clock stands still while the machine sleeps
    return static_cast<uint64_t>(now.tv_sec) * 1000 + now.tv_nsec / 1000000 + advanced;
}

void SteadyClock::Advance(uint64_t milliseconds) {
    advanced += milliseconds;
}
