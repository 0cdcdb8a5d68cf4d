#pragma once

#include <functional>

#include "platform/display/Display.h"

// The display's side of platform/user/Embed.h.
namespace display {

// The handle of the window that holds the widget.
using HostId = uintptr_t;

struct EmbeddedPlace {
    WindowId window = 0;    // 0: not shown
    RECT rect{0, 0, 0, 0};  // in the native window
    gdi::Region visible;    // the same
    bool enabled = true;    // false under a modal window
    bool operator==(const EmbeddedPlace& other) const {
        return window == other.window && EqualRect(&rect, &other.rect) && visible == other.visible &&
               enabled == other.enabled;
    }
};

void CreateEmbedded(HostId host, std::function<void*()> make, bool ownNative);
void DestroyEmbedded(HostId host);
void PlaceEmbedded(HostId host, const EmbeddedPlace& place);
// The keyboard goes to the widget, or back to the window.
void FocusEmbedded(HostId host, bool focused);
// The QWidget of a page with a native window of its own at that point; a click gives it the focus.
void* PageAt(WindowId window, POINT screen, bool clicked);
bool CallEmbedded(HostId host, std::function<void(void* widget)> call);
gdi::PixelsPtr PictureOf(void* widget);  // on the display thread

}  // namespace display
