/*
 * Moves finished parts of a window's picture to the front picture that the display reads. A
 * context from OpenWindowContext reports on its release what was drawn; Damage collects those
 * regions or passes them on at once, and the HandOver functions copy them under the front's lock.
 * Child windows paint on the picture of their top window.
 */
#include "platform/gdi/Surface.h"

#include <algorithm>

#include "platform/gdi/Gdi.h"
#include "platform/user/Core.h"
#include "platform/user/Native.h"

// The picture of a top-level window. The program paints its own; finished parts are copied into a second one, which
// the display shows: it must never read what is being painted.
namespace user {
namespace {

constexpr auto c_longestWait = std::chrono::milliseconds(100);

// A hidden window still gets a context that works: this one shared pixel, with an empty clip.
gdi::PixelsPtr NoPixels() {
    static const gdi::PixelsPtr pixels = gdi::MakePixels(1, 1);
    return pixels;
}

// The window was resized while somebody painted on its old picture.
void Rescue(Surface& surface, const gdi::PixelsPtr& painted, const RECT& drawn) {
    // The old picture is no longer shown, so the drawn part moves to the same place in the new
    // one.
    if (surface.pixels && surface.pixels != painted)
        gdi::CopyPixels(*surface.pixels, drawn.left, drawn.top, *painted, drawn);
}

void CopyParts(gdi::Pixels& target, const gdi::Pixels& source, const gdi::Region& parts) {
    for (const RECT& part : parts.Rects())
        gdi::CopyPixels(target, part.left, part.top, source, part);
}

void HandOverPart(Window& top, const gdi::Region& part) {
    Surface& surface = *top.surface;
    if (!surface.pixels || part.IsEmpty())
        return;
    bool tell = false;
    {
        display::Front& front = *surface.front;
        std::lock_guard guard(front.lock);
        const bool sized = !front.pixels || front.pixels->Width() != surface.pixels->Width() ||
                           front.pixels->Height() != surface.pixels->Height();
        // A front of another size is replaced and filled whole, however small part is.
        if (sized) {
            front.pixels = gdi::MakePixels(surface.pixels->Width(), surface.pixels->Height());
            front.corner = {top.rect.left, top.rect.top};
            front.report = surface.report;
            front.fresh = gdi::Region(surface.pixels->Bounds());
            gdi::CopyPixels(*front.pixels, 0, 0, *surface.pixels, surface.pixels->Bounds());
        } else {
            CopyParts(*front.pixels, *surface.pixels, part);
            front.fresh |= part;
        }
        // While asked is set, further parts only add to fresh and no second Present goes out.
        tell = surface.native && !front.asked;
        front.asked |= tell;
    }
    if (tell)
        display::Present(NativeId(top));
}

}  // namespace

void SizeSurface(Window& top) {
    Surface& surface = *top.surface;
    const int width = std::max(1, top.Width()), height = std::max(1, top.Height());
    // With no picture yet there is nothing to resize; OpenWindowContext makes one in the current
    // size.
    if (!surface.pixels || (surface.pixels->Width() == width && surface.pixels->Height() == height))
        return;
    const gdi::PixelsPtr before = surface.pixels;
    surface.pixels = gdi::MakePixels(width, height);
    surface.pixels->Fill(gdi::PixelFromColor(GetSysColor(COLOR_BTNFACE)));
    gdi::CopyPixels(*surface.pixels, 0, 0, *before, before->Bounds());
    // Set only when damage begins, so it holds the age of the oldest part that still waits;
    // HandOverAfterPaint relies on that.
    if (surface.damage.IsEmpty())
        surface.damagedSince = Clock::now();
    surface.damage = gdi::Region(surface.pixels->Bounds());
}

HDC OpenWindowContext(Window& window, const gdi::Region& clip, POINT origin, bool atOnce) {
    Window& top = TopOf(window);
    Surface& surface = *top.surface;
    const bool shown = IsShown(window);
    if (shown && !surface.pixels) {
        surface.pixels = gdi::MakePixels(std::max(1, top.Width()), std::max(1, top.Height()));
        surface.pixels->Fill(gdi::PixelFromColor(GetSysColor(COLOR_BTNFACE)));
    }
    gdi::ContextPlace place;
    place.pixels = shown ? surface.pixels : NoPixels();
    place.origin = origin;
    place.clip = shown ? clip : gdi::Region();
    place.window = window.handle;
    if (shown) {
        place.released = [top = top.handle, pixels = surface.pixels, atOnce](HDC, const RECT& drawn) {
            // The window may be gone or resized when the context is released, so it is looked up
            // again by its handle. The captured pixels tell Rescue which picture was painted.
            Window* still = Own(top);
            if (!still || !still->surface || IsRectEmpty(&drawn))
                return;
            Rescue(*still->surface, pixels, drawn);
            Damage(*still, gdi::Region(drawn), atOnce);
        };
    }
    return gdi::OpenContext(std::move(place));
}

void Damage(Window& top, const gdi::Region& region, bool atOnce) {
    if (atOnce && !top.queue->paintDepth) {
        HandOverPart(top, region);
        return;
    }
    Surface& surface = *top.surface;
    if (surface.damage.IsEmpty())
        surface.damagedSince = Clock::now();
    surface.damage |= region;
}

void HandOver(Window& top) {
    if (!top.surface || top.surface->damage.IsEmpty())
        return;
    const gdi::Region part = std::move(top.surface->damage);
    // Moving from a region does not promise to leave it empty.
    top.surface->damage.Clear();
    HandOverPart(top, part);
}

void HandOverAll(ThreadQueue& queue) {
    for (Window* top : queue.tops)
        HandOver(*top);
    if (!queue.embedded.empty())
        PlaceEmbeddedWidgets(queue);
}

// Holds the picture back during painting and while dirtyBelow is set, so that it appears in one
// piece. Damage older than 100 ms no longer waits for dirtyBelow: at 50 ms it stays, at 150 ms it
// goes out.
void HandOverAfterPaint(Window& top) {
    if (top.surface->damage.IsEmpty() || top.queue->paintDepth)
        return;
    if (!top.dirtyBelow || Clock::now() - top.surface->damagedSince > c_longestWait)
        HandOver(top);
}

}  // namespace user
