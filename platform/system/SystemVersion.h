#pragma once

#include "platform/Types.h"

// Which generation of windows and controls the layer offers: major version in the low byte, minor in the next.
constexpr DWORD GetVersion() {
    return MAKEWORD(6, 2);
}
