#pragma once

#include <functional>

#include "diagram/foundation/Api.h"
#include "platform/Types.h"

enum class DragEnd { dropped, cancelled };

// Follows a drag that began with a pressed left button, in a message loop of its own: timers, paints and other windows
// go on. `moved` gets client points of the window. The right button, Escape and a lost capture cancel it.
// Whatever the caller belongs to may be gone afterwards.
PLOTBASE_API DragEnd RunDrag(HWND window, const std::function<void(CPoint)>& moved);
