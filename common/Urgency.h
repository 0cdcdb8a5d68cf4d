#pragma once

#include <cstdint>

namespace common {

// Who waits for an answer. On a thin line the first go first.
enum class Urgency : uint8_t {
    Awaited,     // somebody, until it comes
    Shown,       // nobody: what stands on the screen is asked for again
    Background,  // a download, a watch over the whole market
};

}  // namespace common
