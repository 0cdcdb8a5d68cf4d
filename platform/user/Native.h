#pragma once

#include "platform/user/Core.h"

// How the display sees a top-level window. Each call does nothing for windows without a native one.
namespace user {

inline display::WindowId NativeId(const Window& window) {
    return reinterpret_cast<display::WindowId>(window.handle);
}
display::Look LookOf(const Window& window);
void LookChanged(Window& window);                // styles, owner, caption
void ShowNative(Window& window, bool activate);  // as its styles say; makes the native window on the first call
void PlaceNative(Window& window);
void OrderNative(Window& window, HWND after);
void IconChanged(Window& window);
void ShapeNative(Window& window);

}  // namespace user
