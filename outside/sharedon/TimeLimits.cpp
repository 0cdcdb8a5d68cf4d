#include "outside/sharedon/TimeLimits.h"

#include <chrono>

namespace {
constinit TimeLimits limits;
constinit std::atomic<uint64_t> advanced{0};
}  // namespace

TimeLimits& TimeLimits::Get() {
    return limits;
}

uint64_t SteadyClock::Now() {
    using namespace std::chrono;
    return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count() + advanced;
}

void SteadyClock::Advance(uint64_t milliseconds) {
    advanced += milliseconds;
}
