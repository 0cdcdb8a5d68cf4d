#pragma once

#include "platform/user/Core.h"

// What all threads share about input.
namespace user {

void PushInput(ThreadQueue& queue, const display::Input& input);
// Into the rectangle of ClipCursor.
POINT ConfinePoint(POINT point);

}  // namespace user
