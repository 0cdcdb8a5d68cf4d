#pragma once

#include <functional>
#include <string>

#include "platform/display/Display.h"

class QEvent;

// Texts dragged to and from other programs. Effects are sums of 1 copy, 2 move, 4 link.
namespace display {

struct DragNews {
    enum Kind { Over, Left, Dropped };
    Kind kind = Over;
    WindowId window = 0;
    POINT screen{0, 0};
    int keys = 0;  // MK_
    int allowed = 0;
    std::string text;  // UTF-8
};
// Called on the display thread; answers the effect, and soon.
using DropSink = int (*)(const DragNews& news);
void SetDropSink(DropSink sink);

// The desktop carries on a drag whose button is down. `done` gets the effect, on the display thread.
bool DragText(WindowId from, const std::string& text, int allowed, std::function<void(int effect)> done);

// For a native window: true when the event was one of a drag.
bool TakeDragEvent(WindowId window, QEvent& event);

}  // namespace display
