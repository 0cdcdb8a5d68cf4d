/*
 * Keeps the region each window still has to paint, sends the painting messages and opens contexts
 * clipped to what is seen. Invalidate adds to window.update here and in the children; NextToPaint
 * and UpdateWindow find the next window through the dirtyBelow counters; BeginPaint sends the
 * frame and background messages, takes the region out and opens the context, and EndPaint hands
 * the picture over. Update regions count from the window's corner, contexts from the corner of the
 * top-level window's picture. Requests for another thread's window wait in that thread's queue.
 */
#include <algorithm>

#include "platform/gdi/Gdi.h"
#include "platform/gdi/Surface.h"
#include "platform/user/Answers.h"
#include "platform/user/Core.h"

// What has to be painted, when, and the contexts for it.
namespace user {
namespace {

RECT WholeRect(const Window& window) {
    return {0, 0, window.Width(), window.Height()};
}

// dirtyBelow counts the dirty windows in a subtree, its root included. A grandchild that becomes
// dirty adds one to itself, its parent and the top-level window, so a search can skip subtrees at
// zero.
void CountDirty(Window& window, int change) {
    window.queue->dirtyWindows += change;
    for (Window* at = &window; at; at = at->parent)
        at->dirtyBelow += change;
}

bool IsDirty(const Window& window) {
    return !window.update.IsEmpty();
}

// Changes of window.update go through here, or the counters drift. They move only when the region
// turns from empty to filled or back; growing a filled region counts nothing.
void SetUpdate(Window& window, gdi::Region region) {
    const bool before = IsDirty(window);
    window.update = std::move(region);
    if (!IsDirty(window)) {
        // With nothing left to paint, no background or frame may stay due.
        window.erase = false;
        window.frameDue = false;
    }
    if (before != IsDirty(window))
        CountDirty(window, before ? -1 : 1);
}

// The child's shape or rectangle, counted from the client corner of its parent.
gdi::Region ChildRegion(const Window& child) {
    gdi::Region region = child.shape ? *child.shape & gdi::Region(WholeRect(child)) : gdi::Region(WholeRect(child));
    region.Offset(child.rect.left, child.rect.top);
    return region;
}

// Counted from the window's corner, not from the client's.
gdi::Region ClientRegion(const Window& window) {
    return gdi::Region(window.client);
}

// What is seen of the window, in its top-level window's picture.
gdi::Region FindVisible(const Window& window, bool clipChildren, bool clipSiblings) {
    // Starts with the window's own rectangle and shape, then climbs through the parents and cuts
    // the region by the client area and shape of each.
    const POINT corner = CornerInPicture(window);
    gdi::Region region(WholeRect(window));
    if (window.shape)
        region &= *window.shape;
    if (clipChildren) {
        for (const Window* child : window.children) {
            if (child->style & WS_VISIBLE && !(child->exStyle & WS_EX_TRANSPARENT))  // never covers the frame
                region -= ChildRegion(*child).Moved(window.client.left, window.client.top) & ClientRegion(window);
        }
    }
    region.Offset(corner.x, corner.y);
    for (const Window* at = &window; at->parent && !region.IsEmpty(); at = at->parent) {
        const Window& parent = *at->parent;
        const POINT parentCorner = CornerInPicture(parent);
        const POINT client{parentCorner.x + parent.client.left, parentCorner.y + parent.client.top};
        region &= ClientRegion(parent).Moved(parentCorner.x, parentCorner.y);
        if (parent.shape)
            region &= parent.shape->Moved(parentCorner.x, parentCorner.y);
        // The window itself follows the parameter, its ancestors follow their own style.
        if (at == &window ? !clipSiblings : !(at->style & WS_CLIPSIBLINGS))
            continue;
        // Siblings earlier in the list lie above, so only those before `at` are cut away.
        for (const Window* sibling : parent.children) {
            if (sibling == at)
                break;
            if (!(sibling->style & WS_VISIBLE) || sibling->exStyle & WS_EX_TRANSPARENT)
                continue;
            const RECT place{sibling->rect.left + client.x, sibling->rect.top + client.y,
                             sibling->rect.right + client.x, sibling->rect.bottom + client.y};
            // The cheap test on the rectangle spares building a region for siblings that lie
            // elsewhere.
            if (region.Touches(place))
                region -= ChildRegion(*sibling).Moved(client.x, client.y);
        }
    }
    return region;
}

// Adds the seen part of `region`, given from the window's corner, and passes the rest of the work
// down to the children. Nothing is noted for a window that is hidden, locked or being destroyed.
void Add(Window& window, const gdi::Region& region, UINT flags) {
    if (!(window.style & WS_VISIBLE) || window.redrawOff || window.destroying)
        return;
    // A layered window whose program supplies the picture itself gets no painting messages.
    if (window.surface && window.surface->layeredByProgram && window.exStyle & WS_EX_LAYERED)
        return;
    const POINT corner = CornerInPicture(window);
    // VisibleRegion counts from the picture's corner; moving it back by `corner` makes both
    // regions comparable.
    const gdi::Region seen = region & VisibleRegion(window).Moved(-corner.x, -corner.y);
    if (!seen.IsEmpty()) {
        SetUpdate(window, window.update | seen);
        window.erase |= (flags & RDW_ERASE) != 0;
        window.frameDue |= (flags & RDW_FRAME) != 0;
    }
    // Without either RDW flag the style decides: a parent with WS_CLIPCHILDREN does not draw over
    // its children, so they are left out.
    const bool below = flags & RDW_ALLCHILDREN || (!(flags & RDW_NOCHILDREN) && !(window.style & WS_CLIPCHILDREN));
    if (!below || window.children.empty())
        return;
    // With the client area at (4, 24), the region (10, 30)-(50, 60) becomes (6, 6)-(46, 36); a
    // child at (5, 5) then receives (1, 1)-(41, 31), cut to its own size.
    const gdi::Region inClient = (region & ClientRegion(window)).Moved(-window.client.left, -window.client.top);
    for (Window* child : window.children) {
        if (child->style & WS_VISIBLE && inClient.Touches(child->rect))
            Add(*child, (inClient & ChildRegion(*child)).Moved(-child->rect.left, -child->rect.top),
                flags | RDW_ERASE | RDW_FRAME);
    }
}

// The counterpart of Add. A dirtyBelow of zero ends the descent early, since nothing further down
// has an update region.
void Remove(Window& window, const gdi::Region& region, bool children) {
    if (IsDirty(window))
        SetUpdate(window, window.update - region);
    if (!children || !window.dirtyBelow)
        return;
    const gdi::Region inClient = region.Moved(-window.client.left, -window.client.top);
    for (Window* child : window.children)
        Remove(*child, inClient.Moved(-child->rect.left, -child->rect.top), true);
}

// A window comes before its children, so what it paints cannot cover what they have painted. A
// child with a count above zero is sure to hold a dirty window, so the search never has to turn
// back.
Window* FirstDirty(Window& window) {
    if (IsDirty(window))
        return &window;
    // In the order of the dialog's template: without WS_CLIPSIBLINGS what comes later is seen on top, like the controls
    // on a tab's page. (Tabs, labels and group boxes let clicks through.)
    for (Window* child : window.children) {
        if (child->dirtyBelow)
            return FirstDirty(*child);
    }
    return nullptr;
}

// Painting messages hand the picture over at their end, not at every context.
class PaintScope {
public:
    // paintDepth is a count because painting can nest: a handler may call UpdateWindow for another
    // window.
    explicit PaintScope(ThreadQueue& queue) : m_queue(queue) { ++queue.paintDepth; }
    ~PaintScope() { --m_queue.paintDepth; }

private:
    ThreadQueue& m_queue;
};

void SendFramePaint(Window& window, const gdi::Region& update) {
    // Cleared before sending, so a frame that becomes due during WM_NCPAINT is not lost.
    window.frameDue = false;
    const bool whole = update.Covers(WholeRect(window));
    const POINT corner = CornerOnScreen(window);
    // The message carries its region in screen coordinates. One made here is deleted after the
    // send, so a handler must not keep it.
    const HRGN region = whole ? reinterpret_cast<HRGN>(1) : gdi::NewRegion(update.Moved(corner.x, corner.y));
    Send(window, WM_NCPAINT, reinterpret_cast<WPARAM>(region));
    if (!whole)
        DeleteObject(region);
}

// Opens a context with its origin at the client corner, clipped to the seen client area and, if
// given, to `update`.
HDC OpenClient(Window& window, const gdi::Region* update) {
    const POINT corner = CornerInPicture(window);
    gdi::Region clip = VisibleRegion(window) & ClientRegion(window).Moved(corner.x, corner.y);
    if (update)
        clip &= update->Moved(corner.x, corner.y);
    return OpenWindowContext(window, clip, {corner.x + window.client.left, corner.y + window.client.top}, !update);
}

// True: the background is still to be painted by whoever paints.
bool EraseBackground(Window& window, const gdi::Region& update) {
    // Cleared before the send and set again if the handler answers 0. The flag therefore survives
    // until someone has really painted the background.
    window.erase = false;
    const HWND handle = window.handle;
    const HDC context = OpenClient(window, &update);
    const bool left = !Send(window, WM_ERASEBKGND, reinterpret_cast<WPARAM>(context));
    if (Own(handle) && left)
        window.erase = true;
    gdi::CloseContext(context);
    return left;
}

void Redraw(Window& window, const gdi::Region& region, UINT flags) {
    Keep keep(window);
    if (flags & RDW_INVALIDATE)
        Invalidate(window, region, flags);
    else if (flags & RDW_VALIDATE)
        Validate(window, region, !(flags & RDW_NOCHILDREN));
    // RDW_ERASENOW is served like RDW_UPDATENOW, by full painting.
    if (flags & (RDW_UPDATENOW | RDW_ERASENOW))
        UpdateWindow(window.handle);
}

// Takes `region` in client coordinates; with `whole` it is not read. A window of this thread is
// handled at once, another thread's later by TakeInvalidations. TRUE then means only that the
// request is queued.
BOOL RedrawFromAnywhere(HWND handle, bool whole, gdi::Region region, UINT flags) {
    if (!handle) {  // the whole screen
        for (const HWND top : TopOrder())
            RedrawFromAnywhere(top, true, {}, flags | RDW_ALLCHILDREN);
        return TRUE;
    }
    if (Window* window = Own(handle)) {
        // A whole request covers the frame only with RDW_FRAME. A given region never reaches
        // beyond the client area.
        gdi::Region inWindow = whole ? flags & RDW_FRAME ? gdi::Region(WholeRect(*window)) : ClientRegion(*window)
                                     : region.Moved(window->client.left, window->client.top) & ClientRegion(*window);
        Redraw(*window, inWindow, flags);
        return TRUE;
    }
    ThreadQueue* queue = QueueOf(handle);
    if (!queue)
        return FALSE;
    {
        std::lock_guard guard(queue->lock);
        // Handle and region travel by value, as the window may be gone when its thread gets to the
        // request.
        queue->invalidations.push_back({handle, whole, std::move(region), flags});
        queue->news.store(true, std::memory_order_release);
    }
    // Notified after the lock is released, so the woken thread does not run straight into it.
    queue->wake.notify_all();
    return TRUE;
}

}  // namespace

// Computed again only when the stamp of the top-level surface has changed. The reference points
// into the window, so a later call may change what it shows.
const gdi::Region& VisibleRegion(Window& window) {
    const uint64_t stamp = TopOf(window).surface->stamp;
    if (window.visibleStamp != stamp) {
        window.visible = FindVisible(window, window.style & WS_CLIPCHILDREN, window.style & WS_CLIPSIBLINGS);
        window.visibleStamp = stamp;
    }
    return window.visible;
}

void Invalidate(Window& window, const gdi::Region& region, UINT flags) {
    // A frame asked for while redrawing is off is dropped by Add; this flag remembers that it was
    // wanted.
    window.frameMissed |= window.redrawOff && flags & RDW_FRAME;
    if (IsShown(window))
        Add(window, region & gdi::Region(WholeRect(window)), flags);
}

void InvalidateFrame(Window& window) {
    // The whole window without its client area leaves just the frame.
    Invalidate(window, gdi::Region(WholeRect(window)) - ClientRegion(window), RDW_FRAME | RDW_NOCHILDREN);
}

void InvalidateAll(Window& window) {
    Invalidate(window, gdi::Region(WholeRect(window)), RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
}

void Validate(Window& window, const gdi::Region& region, bool children) {
    Remove(window, region, children);
}

void ForgetUpdates(Window& window) {
    // A region from -1 to 0x7FFF covers any window up to 32767 pixels a side, and the children are
    // cleared with it.
    Remove(window, gdi::Region(-1, -1, 0x7FFF, 0x7FFF), true);
}

void TakeInvalidations(ThreadQueue& queue) {
    std::vector<Invalidation> waiting;
    {
        std::lock_guard guard(queue.lock);
        if (queue.invalidations.empty())
            return;
        // Swapped out so that the requests run without the lock: redrawing can send messages, and
        // their handlers may need the queue.
        waiting.swap(queue.invalidations);
    }
    for (Invalidation& one : waiting) {
        // A window destroyed since the request was queued is skipped.
        if (Own(one.window))
            RedrawFromAnywhere(one.window, one.whole, std::move(one.region), one.flags);
    }
}

// Null when no top-level window of the queue has anything due. The order of queue.tops decides who
// comes first.
Window* NextToPaint(ThreadQueue& queue) {
    for (Window* top : queue.tops) {
        if (top->dirtyBelow)
            return FirstDirty(*top);
    }
    return nullptr;
}

// Paints frame and background ahead of WM_PAINT but leaves the update region in place, so WM_PAINT
// still follows for the contents.
void PaintFrameNow(Window& window) {
    if (!IsDirty(window) || !IsShown(window))
        return;
    // A parent that is still to be painted would paint over the frame: it waits for its turn.
    for (const Window* parent = window.parent; parent; parent = parent->parent) {
        if (IsDirty(*parent))
            return;
    }
    PaintScope scope(*window.queue);
    Keep keep(window);
    const HWND handle = window.handle;
    if (window.frameDue)
        SendFramePaint(window, window.update);
    // Asked anew, because the WM_NCPAINT handler may have destroyed the window or validated it.
    if (Own(handle) && window.erase && !window.update.IsEmpty())
        EraseBackground(window, window.update);
}

}  // namespace user

using user::Own;
using user::Window;

// Null if the window is not this thread's or is destroyed by one of the messages sent here. Those
// ways out take paintDepth back themselves, since the program has no context to end.
HDC Trampoline_BeginPaint(HWND handle, PAINTSTRUCT* paint) {
    *paint = {};
    Window* window = Own(handle);
    if (!window)
        return nullptr;
    user::Keep keep(*window);
    ++window->queue->paintDepth;  // until EndPaint
    user::HideCaretFor(*window->queue, *window);
    if (window->frameDue)
        user::SendFramePaint(*window, window->update);
    if (!Own(handle)) {
        --window->queue->paintDepth;
        return nullptr;
    }
    // A copy, because the WM_ERASEBKGND handler may invalidate more. Only this part is taken out
    // of window.update and used as the clip.
    const gdi::Region update = window->update;
    const bool erase = window->erase && !update.IsEmpty();
    const bool left = erase && user::EraseBackground(*window, update);
    if (!Own(handle)) {
        --window->queue->paintDepth;
        return nullptr;
    }
    // What became due since stays due.
    user::SetUpdate(*window, window->update - update);
    paint->hdc = user::OpenClient(*window, &update);
    paint->fErase = left;
    // From window to client coordinates, then cut: a 208 x 128 window, wholly due, with a 200 x
    // 100 client area at (4, 24) gives (-4, -24)-(204, 104) and at last (0, 0)-(200, 100).
    paint->rcPaint = update.Bounds();
    RECT client{0, 0, window->client.right - window->client.left, window->client.bottom - window->client.top};
    OffsetRect(&paint->rcPaint, -window->client.left, -window->client.top);
    IntersectRect(&paint->rcPaint, &paint->rcPaint, &client);
    return paint->hdc;
}

// A context that cannot be closed gives FALSE and leaves paintDepth alone, so a second EndPaint
// does not count down twice.
BOOL Trampoline_EndPaint(HWND handle, const PAINTSTRUCT* paint) {
    if (!gdi::CloseContext(paint->hdc))
        return FALSE;
    user::ThreadQueue& queue = user::ThisQueue();
    --queue.paintDepth;
    user::ShowCaretAgain(queue);
    // The program may have destroyed the window while painting; the depth and the caret are put
    // right all the same.
    if (Window* window = Own(handle))
        user::HandOverAfterPaint(user::TopOf(*window));
    return TRUE;
}

HDC Trampoline_GetDCEx(HWND handle, HRGN clipRegion, DWORD flags) {
    // The whole screen gets an ordinary display context, which belongs to no window; ReleaseDC
    // deletes it.
    if (!handle || handle == GetDesktopWindow())
        return CreateDC("DISPLAY", nullptr, nullptr, nullptr);
    Window* window = Own(handle);
    if (!window)
        return nullptr;
    // No flags at all mean the same as DCX_USESTYLE.
    const bool useStyle = flags & DCX_USESTYLE || flags == 0;
    const bool clipChildren = flags & DCX_CLIPCHILDREN || (useStyle && window->style & WS_CLIPCHILDREN);
    const bool clipSiblings = flags & DCX_CLIPSIBLINGS || (useStyle && window->style & WS_CLIPSIBLINGS);
    // If the clipping asked for is that of the window's styles, the kept VisibleRegion serves;
    // otherwise the region is computed for this call.
    const bool asStyled = clipChildren == ((window->style & WS_CLIPCHILDREN) != 0) &&
                          clipSiblings == ((window->style & WS_CLIPSIBLINGS) != 0);
    const POINT corner = user::CornerInPicture(*window);
    gdi::Region clip = asStyled ? user::VisibleRegion(*window) : user::FindVisible(*window, clipChildren, clipSiblings);
    POINT origin = corner;
    if (!(flags & DCX_WINDOW)) {
        clip &= user::ClientRegion(*window).Moved(corner.x, corner.y);
        origin = {corner.x + window->client.left, corner.y + window->client.top};
    }
    // The region comes in screen coordinates and belongs to the layer afterwards; 1 stands for the whole window.
    if (flags & (DCX_INTERSECTRGN | DCX_EXCLUDERGN) && reinterpret_cast<uintptr_t>(clipRegion) > 1) {
        // Subtracting the top-level window's corner turns screen coordinates into those of its
        // picture, in which `clip` is held.
        const RECT& top = user::TopOf(*window).rect;
        const gdi::Region given = gdi::RegionOf(clipRegion).Moved(-top.left, -top.top);
        if (flags & DCX_INTERSECTRGN)
            clip &= given;
        else
            clip -= given;
        DeleteObject(clipRegion);
    }
    return user::OpenWindowContext(*window, clip, origin, true);
}

HDC Trampoline_GetDC(HWND window) {
    return Trampoline_GetDCEx(window, nullptr, DCX_USESTYLE);
}
HDC Trampoline_GetWindowDC(HWND window) {
    return Trampoline_GetDCEx(window, nullptr, DCX_USESTYLE | DCX_WINDOW);
}

// CloseContext takes window contexts; what it refuses, such as the display context of
// GetDC(nullptr), is deleted.
int Trampoline_ReleaseDC(HWND, HDC context) {
    return gdi::CloseContext(context) || DeleteDC(context);
}

HWND Trampoline_WindowFromDC(HDC context) {
    return gdi::ContextWindow(context);
}

HDC GetDCEx(HWND window, HRGN clip, DWORD flags) {
    return Trampoline_GetDCEx(window, clip, flags);
}

// A null rect means the whole client area, a null window all top-level windows.
BOOL InvalidateRect(HWND window, const RECT* rect, BOOL erase) {
    return RedrawWindow(window, rect, nullptr, RDW_INVALIDATE | (erase ? RDW_ERASE : 0));
}

BOOL InvalidateRgn(HWND window, HRGN region, BOOL erase) {
    return RedrawWindow(window, nullptr, region, RDW_INVALIDATE | (erase ? RDW_ERASE : 0));
}

// Children keep their own update regions because of RDW_NOCHILDREN.
BOOL ValidateRect(HWND window, const RECT* rect) {
    return RedrawWindow(window, rect, nullptr, RDW_VALIDATE | RDW_NOCHILDREN);
}

BOOL ValidateRgn(HWND window, HRGN region) {
    return RedrawWindow(window, nullptr, region, RDW_VALIDATE | RDW_NOCHILDREN);
}

BOOL RedrawWindow(HWND window, const RECT* rect, HRGN region, UINT flags) {
    const bool whole = !rect && !region;
    gdi::Region part;
    // The region wins if both are given; with neither, the request is for the whole window.
    if (region)
        part = gdi::RegionOf(region);
    else if (rect)
        part = gdi::Region(*rect);
    return user::RedrawFromAnywhere(window, whole, std::move(part), flags);
}

BOOL UpdateWindow(HWND handle) {
    return user::ChangeWindow(handle, FALSE, [&](Window& window) {
        // Requests queued by other threads come first, so they are painted in this call too.
        user::TakeInvalidations(*window.queue);
        // Each window once: one that paints without BeginPaint stays due.
        std::vector<HWND> painted;
        // Asked again each round, as a WM_PAINT handler can destroy the window. A window that
        // comes up a second time ends the loop, and what is still dirty waits for a later
        // WM_PAINT.
        while (Own(handle) && window.dirtyBelow) {
            Window* next = user::FirstDirty(window);
            if (!next || std::find(painted.begin(), painted.end(), next->handle) != painted.end())
                break;
            painted.push_back(next->handle);
            user::Send(*next, WM_PAINT);
        }
        return TRUE;
    });
}

BOOL GetUpdateRect(HWND handle, RECT* rect, BOOL erase) {
    Window* window = Own(handle);
    if (!window)
        return FALSE;
    if (erase)
        user::PaintFrameNow(*window);
    // Only the client part counts: a window with nothing but its frame due answers FALSE and an
    // empty rectangle.
    RECT bounds = (window->update & user::ClientRegion(*window)).Bounds();
    const bool any = !IsRectEmpty(&bounds);
    if (any)
        OffsetRect(&bounds, -window->client.left, -window->client.top);
    else
        bounds = {0, 0, 0, 0};
    if (rect)
        *rect = bounds;
    return any;
}

// As GetUpdateRect, but with the exact region, in client coordinates. The result is the kind of
// region, read after the frame and background have been painted if `erase` asks for that.
int GetUpdateRgn(HWND handle, HRGN region, BOOL erase) {
    Window* window = Own(handle);
    if (!window)
        return ERROR;
    if (erase)
        user::PaintFrameNow(*window);
    const gdi::Region update =
        (window->update & user::ClientRegion(*window)).Moved(-window->client.left, -window->client.top);
    gdi::SetRegion(region, update);
    return update.IsEmpty() ? NULLREGION : update.IsRect() ? SIMPLEREGION : COMPLEXREGION;
}

int ExcludeUpdateRgn(HDC context, HWND window) {
    const HRGN region = CreateRectRgn(0, 0, 0, 0);
    GetUpdateRgn(window, region, FALSE);
    // RGN_DIFF takes the due area out of the context's clip, so drawing now leaves alone what
    // WM_PAINT will paint.
    const int kind = ExtSelectClipRgn(context, region, RGN_DIFF);
    DeleteObject(region);
    return kind;
}

// One window at a time stands still; afterwards it is painted anew.
BOOL LockWindowUpdate(HWND handle) {
    static std::atomic<HWND> s_locked{nullptr};
    if (handle && s_locked.load())
        return FALSE;
    const HWND before = s_locked.exchange(handle);
    // Unlocking names no window, so the one locked before is the target. If there was none,
    // nothing has to be done.
    const HWND target = handle ? handle : before;
    if (!target)
        return TRUE;
    return user::ChangeWindow(target, TRUE, [&](Window& window) {
        // While this is set Add drops all updates of the window, hence the full InvalidateAll on
        // unlocking.
        window.redrawOff = handle != nullptr;
        user::TreeChanged(window);
        if (!handle)
            user::InvalidateAll(window);
        return TRUE;
    });
}

// Sends WM_PRINT and waits. The flags are ignored, and the result tells only whether the window
// still exists, not whether it drew.
BOOL PrintWindow(HWND handle, HDC context, UINT) {
    SendMessage(handle, WM_PRINT, reinterpret_cast<WPARAM>(context),
                PRF_CHILDREN | PRF_CLIENT | PRF_ERASEBKGND | PRF_NONCLIENT);
    return IsWindow(handle);
}

// Moves the pixels of `scroll` by (dx, dy) within `clip`, both in client coordinates and null for
// the whole client area. What then lacks a right picture is collected in `uncovered`, reported
// and, with SW_INVALIDATE, made due.
int ScrollWindowEx(HWND handle, int dx, int dy, const RECT* scroll, const RECT* clip, HRGN updateRegion,
                   RECT* updateRect, UINT flags) {
    Window* window = Own(handle);
    if (!window)
        return ERROR;
    RECT client{0, 0, window->client.right - window->client.left, window->client.bottom - window->client.top};
    RECT source = scroll ? *scroll : client;
    RECT bounds = clip ? *clip : client;
    IntersectRect(&source, &source, &client);
    IntersectRect(&bounds, &bounds, &client);
    gdi::Region uncovered;
    const HDC context = Trampoline_GetDCEx(handle, nullptr, DCX_USESTYLE);
    if (context) {
        IntersectClipRect(context, bounds.left, bounds.top, bounds.right, bounds.bottom);
        RECT target = source;
        OffsetRect(&target, dx, dy);
        BitBlt(context, target.left, target.top, target.right - target.left, target.bottom - target.top, context,
               source.left, source.top, SRCCOPY);
        // The source without the target: a client area of 100 x 100 scrolled by dy = -20 has its
        // target at (0, -20)-(100, 80) and leaves (0, 80)-(100, 100) uncovered.
        uncovered = gdi::Region(source) & gdi::Region(bounds);
        uncovered -= gdi::Region(target);
        // What was hidden by another window, or waits for painting, cannot be moved.
        const POINT corner = user::CornerInPicture(*window);
        const gdi::Region seen =
            user::VisibleRegion(*window).Moved(-corner.x - window->client.left, -corner.y - window->client.top);
        gdi::Region stale = gdi::Region(source) - seen;
        stale |= window->update.Moved(-window->client.left, -window->client.top) & gdi::Region(source);
        // Wrong pixels were copied along with the others, so they are now wrong at the target: a
        // stale strip from y = 50 to 60 has to be painted at 30 to 40.
        stale.Offset(dx, dy);
        uncovered |= stale & gdi::Region(bounds);
        ReleaseDC(handle, context);
    }
    if (flags & SW_SCROLLCHILDREN) {
        // Collected before the first move, because SetWindowPos can run handlers that change the
        // list of children.
        std::vector<std::pair<HWND, POINT>> children;
        for (const Window* child : window->children) {
            RECT common;
            // With a scroll rectangle only the children touching it move along, without one all of
            // them.
            if (!scroll || IntersectRect(&common, &child->rect, &source))
                children.push_back({child->handle, {child->rect.left + dx, child->rect.top + dy}});
        }
        for (const auto& [child, place] : children)
            SetWindowPos(child, nullptr, place.x, place.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    if (updateRect)
        *updateRect = uncovered.Bounds();
    if (updateRegion)
        gdi::SetRegion(updateRegion, uncovered);
    // Without SW_INVALIDATE the caller has to paint the uncovered part, which it gets through
    // updateRect and updateRegion.
    if (flags & SW_INVALIDATE)
        user::Invalidate(*window, uncovered.Moved(window->client.left, window->client.top),
                         flags & SW_ERASE ? RDW_ERASE : 0);
    return uncovered.IsEmpty() ? NULLREGION : uncovered.IsRect() ? SIMPLEREGION : COMPLEXREGION;
}

BOOL ScrollWindow(HWND window, int dx, int dy, const RECT* scroll, const RECT* clip) {
    // Children move along only when the whole client area is scrolled.
    const UINT flags = SW_INVALIDATE | SW_ERASE | (scroll ? 0 : SW_SCROLLCHILDREN);
    return ScrollWindowEx(window, dx, dy, scroll, clip, nullptr, nullptr, flags) != ERROR;
}
