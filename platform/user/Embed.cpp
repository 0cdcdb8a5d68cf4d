/*
 * Ties widgets that live on the display thread to windows of the program. EmbedWidget registers a
 * host in its thread's queue and has the widget created; from then on PlaceEmbeddedWidgets
 * compares place and focus with what was last told and passes on the changes. CallEmbedded hands a
 * function over without waiting, and AskEmbedded builds on it to wait for an answer, which
 * printing needs.
 */
#include "platform/user/Embed.h"

#include <algorithm>

#include "platform/display/Embedded.h"
#include "platform/gdi/Picture.h"
#include "platform/user/Core.h"
#include "platform/user/Native.h"

namespace user {
namespace {

display::HostId IdOf(HWND host) {
    return reinterpret_cast<display::HostId>(host);
}

display::EmbeddedPlace PlaceOf(Window& host) {
    display::EmbeddedPlace place;
    Window& top = TopOf(host);
    if (!IsShown(host) || !top.surface->native)
        return place;
    // Moves the client area into the coordinates of the top-level picture: 0, 0, 200, 100 with the
    // corner at 30, 40 becomes 30, 40, 230, 140.
    const POINT corner = CornerInPicture(host);
    place.window = NativeId(top);
    place.rect = host.client;
    OffsetRect(&place.rect, corner.x, corner.y);
    place.visible = VisibleRegion(host) & gdi::Region(place.rect);
    place.enabled = !(top.style & WS_DISABLED);
    return place;
}

}  // namespace

// The host may move with any window above it, so its place is looked up whenever pictures are handed over.
void PlaceEmbeddedWidgets(ThreadQueue& queue) {
    for (EmbeddedWidget& one : queue.embedded) {
        Window* host = Own(one.host);
        if (!host)
            continue;
        const display::EmbeddedPlace place = PlaceOf(*host);
        if (!(place == one.place)) {
            one.place = place;
            display::PlaceEmbedded(IdOf(one.host), place);
        }
    }
    // Who loses the focus gives it to the window: that comes first. An open menu has the keys.
    for (const bool focused : {false, true}) {
        for (EmbeddedWidget& one : queue.embedded) {
            // Skips widgets whose wanted state is not the one of this pass, and those that have
            // been told already.
            if ((queue.focus == one.host && !queue.menuOwner) != focused || one.focused == focused)
                continue;
            one.focused = focused;
            display::FocusEmbedded(IdOf(one.host), focused);
        }
    }
}

void DropEmbeddedWidget(ThreadQueue& queue, HWND host) {
    // Nothing is destroyed for a host without a widget, so EmbedWidget can call this before it
    // creates one.
    if (std::erase_if(queue.embedded, [&](const EmbeddedWidget& one) { return one.host == host; }))
        display::DestroyEmbedded(IdOf(host));
}

void PrintEmbeddedWidget(Window& host, HDC context) {
    const auto isHere = [&](const EmbeddedWidget& one) { return one.host == host.handle; };
    if (std::ranges::none_of(host.queue->embedded, isHere))
        return;
    // Shared with the function, because AskEmbedded may give up while that is still to run; a
    // local variable would be gone by then.
    const auto picture = std::make_shared<gdi::PixelsPtr>();
    if (AskEmbedded(host.handle, [picture](void* widget) { *picture = display::PictureOf(widget); }))
        CxImage::FromPixels(*picture, false).Draw(context, 0, 0);
}

}  // namespace user

BOOL EmbedWidget(HWND handle, std::function<void*()> make, bool ownNative) {
    return user::ChangeWindow(handle, FALSE, [&](user::Window& host) {
        user::DropEmbeddedWidget(*host.queue, handle);
        display::CreateEmbedded(user::IdOf(handle), std::move(make), ownNative);
        host.queue->embedded.push_back({handle});
        return TRUE;
    });
}

BOOL CallEmbedded(HWND host, std::function<void(void* widget)> call) {
    return IsWindow(host) && display::CallEmbedded(user::IdOf(host), std::move(call));
}

BOOL AskEmbedded(HWND host, std::function<void(void* widget)> call) {
    const auto answered = std::make_shared<std::atomic<bool>>(false);
    const DWORD thread = user::ThisQueue().thread;
    // The flag is set before the wake-up, or the waiting thread could look, find false and go on
    // waiting.
    const BOOL asked = CallEmbedded(host, [=](void* widget) {
        call(widget);
        *answered = true;
        WakeWaitingThread(thread);
    });
    return asked && WaitServingMessages([&] { return answered->load(); }, std::chrono::seconds(5));
}
