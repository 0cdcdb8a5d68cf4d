/*
 * Sets how see-through a top window is, gives it a ready picture, flashes it, and tells a drag
 * from a click. The values are kept in the Window and passed on to the native window if there is
 * one, so setting them earlier is allowed. Windows are changed inside ChangeWindow and read inside
 * ReadWindow, both of which are given FALSE as the answer to fall back on.
 */
#include "platform/gdi/Gdi.h"
#include "platform/gdi/Surface.h"
#include "platform/user/Core.h"
#include "platform/user/Native.h"

// See-through windows, flashing ones, and the test whether a press becomes a drag.
using user::Window;

BOOL SetLayeredWindowAttributes(HWND handle, COLORREF key, BYTE alpha, DWORD flags) {
    return user::ChangeWindow(handle, FALSE, [&](Window& window) {
        if (!window.IsTop())
            return FALSE;
        window.alphaKey = key;
        window.alphaFlags = flags;
        // Without LWA_ALPHA the window becomes opaque again, whatever alpha the caller passed.
        window.alpha = flags & LWA_ALPHA ? alpha : 255;
        if (window.surface->native)
            display::FadeNative(user::NativeId(window), window.alpha);
        return TRUE;
    });
}

BOOL GetLayeredWindowAttributes(HWND handle, COLORREF* key, BYTE* alpha, DWORD* flags) {
    return user::ReadWindow(handle, FALSE, [&](const Window& window) {
        if (key)
            *key = window.alphaKey;
        if (alpha)
            *alpha = static_cast<BYTE>(window.alpha);
        if (flags)
            *flags = window.alphaFlags;
        return TRUE;
    });
}

// Takes the picture as it is, alpha included; the window is never painted by messages.
BOOL UpdateLayeredWindow(HWND handle, HDC, POINT* position, SIZE* size, HDC source, POINT* sourcePoint, COLORREF,
                         BLENDFUNCTION* blend, DWORD flags) {
    return user::ChangeWindow(handle, FALSE, [&](Window& window) {
        if (!window.IsTop())
            return FALSE;
        // Without a size or position the window keeps its own; without a source it is only moved,
        // resized and perhaps faded.
        const int width = size ? size->cx : window.Width(), height = size ? size->cy : window.Height();
        SetWindowPos(handle, nullptr, position ? position->x : window.rect.left,
                     position ? position->y : window.rect.top, width, height,
                     SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOREDRAW);
        POINT origin{0, 0};
        const gdi::PixelsPtr picture = source ? gdi::ContextPixels(source, &origin) : nullptr;
        if (picture) {
            user::Surface& surface = *window.surface;
            surface.layeredByProgram = true;
            // At least one pixel each way, even for an empty size. The buffer is cleared first, so
            // parts that the source does not cover stay fully transparent.
            surface.pixels = gdi::MakePixels(max(1, width), max(1, height));
            surface.pixels->Fill(0);
            // With an origin of 10,0, a source point of 5,5 and a size of 20 by 20, the rectangle
            // copied is 15,5 to 35,25.
            const POINT from{origin.x + (sourcePoint ? sourcePoint->x : 0),
                             origin.y + (sourcePoint ? sourcePoint->y : 0)};
            gdi::CopyPixels(*surface.pixels, 0, 0, *picture, {from.x, from.y, from.x + width, from.y + height});
            user::ForgetUpdates(window);
            user::Damage(window, gdi::Region(surface.pixels->Bounds()), true);
        }
        if (blend && flags & ULW_ALPHA && window.surface->native)
            display::FadeNative(user::NativeId(window), blend->SourceConstantAlpha);
        return TRUE;
    });
}

// The answer is whether the frame was active, not whether anything flashed; with invert FALSE it
// only reports.
BOOL FlashWindow(HWND handle, BOOL invert) {
    return user::ChangeWindow(handle, FALSE, [&](Window& window) {
        const BOOL active = window.frameActive;
        if (invert && window.IsTop() && window.surface->native)
            display::FlashNative(user::NativeId(window));
        return active;
    });
}

BOOL FlashWindowEx(const FLASHWINFO* info) {
    return FlashWindow(info->hwnd, info->dwFlags != FLASHW_STOP);
}

// Runs its own message loop until the mouse has gone more than 4 pixels in one direction, the left
// button is released, Escape is pressed or the capture is lost. From 100,100 a move to 104,104 is
// no drag yet, 105,100 is. The capture lets moves outside the window count too. Moves are
// swallowed, and messages that do not end the loop are dispatched.
BOOL DragDetect(HWND window, POINT start) {
    SetCapture(window);
    MSG message;
    BOOL dragged = FALSE;
    while (GetCapture() == window && GetMessage(&message, nullptr, 0, 0)) {
        if (message.message == WM_LBUTTONUP || (message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE))
            break;
        if (message.message == WM_MOUSEMOVE) {
            dragged = std::abs(message.pt.x - start.x) > 4 || std::abs(message.pt.y - start.y) > 4;
            if (dragged)
                break;
            continue;
        }
        DispatchMessage(&message);
    }
    // Another window may have taken the capture meanwhile, and it must keep it.
    if (GetCapture() == window)
        ReleaseCapture();
    return dragged;
}
