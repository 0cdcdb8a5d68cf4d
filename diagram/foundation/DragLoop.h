#pragma once

#include <functional>

#include "diagram/foundation/Api.h"
#include "platform/Types.h"
#include "platform/user/Numbers.h"

enum class DragEnd { dropped, cancelled };

// Follows a drag that began with a button pressed at `press`, in a message loop of its own: timers, paints and other
// windows go on, keys wait. `moved` gets every point from the first one that no trembling click reaches; all are client
// points of the window. The other button and a lost capture cancel it, Escape ends it as the caller says. Whatever the
// caller belongs to may be gone afterwards.
PLOTBASE_API DragEnd RunDrag(HWND window, CPoint press, const std::function<void(CPoint)>& moved,
                             int button = MK_LBUTTON, DragEnd escape = DragEnd::cancelled);
