#pragma once

#include "platform/display/Display.h"

namespace display {

// The desktop told of this activation, or of its end, before it heard of the program's newest wish, which therefore
// holds.
bool IsOvertaken(const Input& told);

}  // namespace display
