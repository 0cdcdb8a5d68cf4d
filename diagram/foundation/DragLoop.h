#pragma once

#include <functional>

#include "diagram/foundation/Api.h"
#include "platform/Types.h"
#include "platform/user/Numbers.h"

enum class DragEnd { dropped, cancelled };

// Follows a drag that began with a pressed button, in a message loop of its own: timers, paints and other windows go
// on, keys wait. `moved` gets client points of the window. The other button and a lost capture cancel it, Escape ends
// it as the caller says. Whatever the caller belongs to may be gone afterwards.
PLOTBASE_API DragEnd RunDrag(HWND window, const std::function<void(CPoint)>& moved, int button = MK_LBUTTON,
                             DragEnd escape = DragEnd::cancelled);
