/*
 * Keeps the display's native window in step with a top-level window. ShowNative makes it when the
 * window is first shown visible; before that the other calls at most note their values in the
 * Surface, and MakeNative applies what has gathered: look, shape, alpha, order and icon.
 * Afterwards changes are passed on as they come, the look only if it differs from the one last
 * sent. Position and picture meet in surface.front, which is read and written under its lock.
 */
#include "platform/user/Native.h"

#include <algorithm>

#include "platform/gdi/Surface.h"
#include "platform/text/Convert.h"

namespace user {
namespace {

// Pop-ups that never take the native focus: menus, drop-down lists, tips, shadows. Keys still reach them, because the
// layer finds the target itself.
bool IsManaged(const Window& window) {
    const std::string& name = window.windowClass->name;
    if (name == "#32768" || name == "ComboLBox" || name == "tooltips_class32" || window.exStyle & WS_EX_NOACTIVATE)
        return false;
    // WS_CAPTION is two bits, so the comparison asks for both: a pop-up with a mere border still
    // counts as bare.
    const bool bare = window.style & WS_POPUP && (window.style & WS_CAPTION) != WS_CAPTION;
    return !(bare && window.exStyle & WS_EX_TOOLWINDOW);
}

// Null for no icon and for one whose picture cannot be had; callers then leave the native icon
// alone.
gdi::PixelsPtr PictureOf(HICON icon) {
    gdi::PointerPicture picture;
    return icon && gdi::GetPointerPicture(icon, picture) ? picture.pixels : nullptr;
}

void MakeNative(Window& window) {
    Surface& surface = *window.surface;
    // Set first, because ShapeNative and IconChanged below return at once for a window that is not
    // native.
    surface.native = true;
    surface.look = LookOf(window);
    const display::WindowId id = NativeId(window);
    display::CreateNative(id, surface.look, surface.front);
    if (window.shape)
        ShapeNative(window);
    if (window.alphaFlags & LWA_ALPHA)
        display::FadeNative(id, window.alpha);
    if (surface.below)
        display::LowerNative(id, reinterpret_cast<display::WindowId>(surface.below));
    IconChanged(window);
}

}  // namespace

// Needs window.surface, since `managed` is read from it.
display::Look LookOf(const Window& window) {
    display::Look look;
    look.owner = reinterpret_cast<display::WindowId>(window.owner);
    look.managed = window.surface->managed;
    // Tool windows stay off the taskbar; an owned window gets there only with WS_EX_APPWINDOW.
    look.taskbar = !(window.exStyle & WS_EX_TOOLWINDOW) && (!window.owner || window.exStyle & WS_EX_APPWINDOW);
    look.topmost = window.exStyle & WS_EX_TOPMOST;
    look.layered = window.exStyle & WS_EX_LAYERED;
    look.title = text::GbkToUtf8(window.text);
    return look;
}

void LookChanged(Window& window) {
    if (!window.surface || !window.surface->native)
        return;
    const display::Look look = LookOf(window);
    if (look == window.surface->look)
        return;
    window.surface->look = look;
    display::ChangeLook(NativeId(window), look);
}

void ShowNative(Window& window, bool activate) {
    const bool visible = window.style & WS_VISIBLE;
    // Decided only while the window is visible: a window being hidden keeps its last answer, so
    // hiding does not change the look.
    if (visible)
        window.surface->managed = IsManaged(window);
    if (!window.surface->native) {
        if (!visible)
            return;
        MakeNative(window);
    }
    LookChanged(window);
    const auto how = !visible                     ? display::ShowAs::Hidden
                     : window.style & WS_MINIMIZE ? display::ShowAs::Minimized
                                                  : display::ShowAs::Shown;
    display::ShowNative(NativeId(window), how, activate);
}

// Writes the new corner into the front picture and then tells the display. The lock is released
// before that call.
void PlaceNative(Window& window) {
    Surface& surface = *window.surface;
    {
        std::lock_guard guard(surface.front->lock);
        const gdi::PixelsPtr& shown = surface.front->pixels;
        // The new size goes with the first picture that has it, and the new corner with it.
        if (shown && surface.pixels &&
            (shown->Width() != surface.pixels->Width() || shown->Height() != surface.pixels->Height()))
            return;
        // Neither corner nor report has changed, so there is nothing to send.
        if (surface.front->corner.x == window.rect.left && surface.front->corner.y == window.rect.top &&
            surface.front->report == surface.report)
            return;
        surface.front->corner = {window.rect.left, window.rect.top};
        surface.front->report = surface.report;
    }
    if (surface.native)
        display::MoveNative(NativeId(window));
}

void OrderNative(Window& window, HWND after) {
    // Remembered even without a native window: MakeNative lowers the new one below this handle.
    // HWND_TOP and HWND_BOTTOM name no window and leave null.
    window.surface->below = after == HWND_TOP || after == HWND_BOTTOM ? nullptr : after;
    if (!window.surface->native)
        return;
    if (after == HWND_TOP)
        display::RaiseNative(NativeId(window), false);
    else
        display::LowerNative(NativeId(window), reinterpret_cast<display::WindowId>(window.surface->below));
}

// Raises a window and then, recursively, the visible windows it owns. If owned A lies below owned
// B, A is raised first and B after it, so B ends above A again.
static void BringForward(Window& top, bool withOwner) {
    RaiseTop(top.handle, HWND_TOP);
    top.surface->below = nullptr;
    if (top.surface->native)
        display::RaiseNative(NativeId(top), withOwner);
    auto order = TopOrder();
    std::reverse(order.begin(), order.end());  // from the lowest up: their order stays
    for (const HWND handle : order) {
        Window* owned = Own(handle);
        if (!owned || owned->owner != top.handle || !(owned->style & WS_VISIBLE))
            continue;
        if (owned->surface->below == top.handle)
            RaiseTop(handle, top.handle);  // a shadow
        else
            BringForward(*owned, true);
    }
}

void BringForward(Window& top) {
    BringForward(top, false);
}

// The first icon set wins: the window's own before those of its class.
void IconChanged(Window& window) {
    if (!window.surface || !window.surface->native)
        return;
    const WNDCLASSEX& record = window.windowClass->record;
    const HICON icon = window.icons[1]   ? window.icons[1]
                       : window.icons[0] ? window.icons[0]
                       : record.hIcon    ? record.hIcon
                                         : record.hIconSm;
    if (const gdi::PixelsPtr picture = PictureOf(icon))
        display::IconNative(NativeId(window), picture);
}

// Without a shape the flag is false and the region empty.
void ShapeNative(Window& window) {
    if (window.surface->native)
        display::ShapeNative(NativeId(window), window.shape.has_value(), window.shape.value_or(gdi::Region()));
}

}  // namespace user
