#pragma once

#include "platform/display/Display.h"

namespace display {

// The desktop told of this activation before it heard of the program's newest wish, which therefore holds.
bool IsOvertaken(const Input& activated);

}  // namespace display
