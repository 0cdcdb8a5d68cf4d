/*
 * Keeps the family tree and stacking order of windows and answers questions about parents,
 * neighbours, places and hits from them. Children hang in their parent's list, uppermost first,
 * while top-level windows stand in one process-wide list of handles. Link and Unlink change both
 * under TreeLock and keep the dirty counts of the windows above in step. Walks over top-level
 * windows use a copy of the list, so functions called on the way may create or destroy windows.
 * Coordinates are added up from the window to its top-level ancestor.
 */
#include <algorithm>
#include <unistd.h>

#include "platform/user/Core.h"

namespace user {
namespace {

// All top-level windows of the process, topmost first. Under TreeLock.
std::vector<HWND>& Order() {
    // The list is allocated and never destroyed, so it can still be used while static objects are
    // torn down at exit.
    static auto& order = *new std::vector<HWND>;
    return order;
}

// The caller holds TreeLock. A handle without a window counts as not topmost.
bool TopmostLocked(HWND window) {
    const Window* found = AnyLocked(window);
    return found && found->exStyle & WS_EX_TOPMOST;
}

}  // namespace

// Gives a copy, since the lock ends with this call. A handle in it may have lost its window by the
// time it is used, so callers must allow for that.
std::vector<HWND> TopOrder() {
    std::lock_guard guard(TreeLock());
    return Order();
}

Window& TopOf(Window& window) {
    Window* top = &window;
    while (top->parent)
        top = top->parent;
    return *top;
}

// One hidden or minimized ancestor, or one with redraw off, is enough to hide everything below it.
bool IsShown(const Window& window) {
    for (const Window* at = &window; at; at = at->parent) {
        if (!(at->style & WS_VISIBLE) || at->style & WS_MINIMIZE || at->redrawOff)
            return false;
    }
    return true;
}

// A child's rect is counted from its parent's client corner, and client from the window's own
// corner, so each step up adds both. With a top-level window at (100, 100), its client at (4, 24)
// and a child at (10, 10), the child's corner is (114, 134).
POINT CornerOnScreen(const Window& window) {
    POINT corner{0, 0};
    for (const Window* at = &window; at; at = at->parent) {
        corner.x += at->rect.left;
        corner.y += at->rect.top;
        if (at->parent) {
            corner.x += at->parent->client.left;
            corner.y += at->parent->client.top;
        }
    }
    return corner;
}

POINT ClientOnScreen(const Window& window) {
    const POINT corner = CornerOnScreen(window);
    return {corner.x + window.client.left, corner.y + window.client.top};
}

// Counts from the corner of the top-level window, frame included: the child at (114, 134) in a
// window at (100, 100) gives (14, 34).
POINT CornerInPicture(const Window& window) {
    const Window* top = &window;
    while (top->parent)
        top = top->parent;
    const POINT corner = CornerOnScreen(window);
    return {corner.x - top->rect.left, corner.y - top->rect.top};
}

// The stamp sits on the surface of the top-level window, so the parent chain must be whole when
// this runs. Link therefore calls it after joining and Unlink before parting. Without a surface
// nothing happens.
void TreeChanged(Window& window) {
    if (Surface* surface = TopOf(window).surface.get())
        ++surface->stamp;
}

// Puts a top-level window behind `after` (or HWND_TOP and its kin), never a plain one above a topmost one.
static void OrderLocked(HWND window, HWND after) {
    auto& order = Order();
    // Taken out first, so that the places below are found in a list without the window and it
    // can't end up in it twice.
    std::erase(order, window);
    const bool topmost = TopmostLocked(window);
    auto lowest = order.begin();  // the highest place allowed
    // A plain window may stand no higher than just behind the last topmost one.
    if (!topmost) {
        while (lowest != order.end() && TopmostLocked(*lowest))
            ++lowest;
    }
    // HWND_TOP, and any handle not in the list, leave the window at this highest place.
    auto at = lowest;
    if (after == HWND_BOTTOM) {
        at = order.end();
    } else if (const auto found = std::find(order.begin(), order.end(), after); found != order.end()) {
        // In [T1, T2, A] with T1 and T2 topmost, a plain window put behind T1 would land at 1, but
        // lowest is 2, so it goes between T2 and A.
        at = std::max(lowest, found + 1);
    }
    // A topmost window stays within the topmost group: in [T1, A, B], putting one behind A would
    // give 2, but the group ends at 1. Even HWND_BOTTOM makes it just the last of the group.
    if (topmost) {
        const auto end = std::find_if_not(order.begin(), order.end(), TopmostLocked);
        at = std::min(at, end);
    }
    order.insert(at, window);
}

// Lowers as well as raises, depending on `after`.
void RaiseTop(HWND window, HWND after) {
    std::lock_guard guard(TreeLock());
    OrderLocked(window, after);
}

void Link(Window& window, Window* parent, HWND after) {
    {
        // The lock covers the lists and the parent pointer and is released before the counts and
        // the stamp are brought up to date.
        std::lock_guard guard(TreeLock());
        window.parent = parent;
        if (parent) {
            auto& siblings = parent->children;
            auto at = siblings.end();
            // The front of the list is the uppermost child. HWND_BOTTOM, or an `after` that is no
            // sibling, puts the window at the end.
            if (after == HWND_TOP || after == HWND_TOPMOST || after == HWND_NOTOPMOST) {
                at = siblings.begin();
            } else if (after != HWND_BOTTOM) {
                at = std::find_if(siblings.begin(), siblings.end(), [&](Window* s) { return s->handle == after; });
                if (at != siblings.end())
                    ++at;
            }
            siblings.insert(at, &window);
        } else {
            // The queue's own list keeps the order of linking; the stacking order is kept by
            // OrderLocked alone.
            window.queue->tops.push_back(&window);
            OrderLocked(window.handle, after);
        }
    }
    // The window brings its dirty count with it, and everything above must include it. If it
    // brings 3, a parent at 2 goes to 5. Unlink takes the same amount off again.
    for (Window* above = parent; above; above = above->parent)
        above->dirtyBelow += window.dirtyBelow;
    TreeChanged(window);
}

void Unlink(Window& window) {
    // The stamp and the counts come first: both need the parent, which is cleared at the end.
    TreeChanged(window);
    for (Window* above = window.parent; above; above = above->parent)
        above->dirtyBelow -= window.dirtyBelow;
    std::lock_guard guard(TreeLock());
    if (window.parent) {
        auto& siblings = window.parent->children;
        // Those made last are destroyed first as a rule.
        const auto found = std::find(siblings.rbegin(), siblings.rend(), &window);
        // The base of a reverse iterator points one past its element. Stepping on once before
        // taking the base gives the element itself: for c in [a, b, c], found.base() is the end
        // and next(found).base() is c.
        if (found != siblings.rend())
            siblings.erase(std::next(found).base());
    } else {
        std::erase(window.queue->tops, &window);
        std::erase(Order(), window.handle);
    }
    window.parent = nullptr;
}

}  // namespace user

using user::ReadWindow;
using user::Window;

// An owner is answered for popups alone; another top-level window gets null even if it has one.
HWND GetParent(HWND window) {
    return ReadWindow(window, HWND(), [](const Window& w) {
        if (w.parent)
            return w.parent->handle;
        return w.style & WS_POPUP ? w.owner : nullptr;
    });
}

HWND GetAncestor(HWND window, UINT which) {
    return ReadWindow(window, HWND(), [&](const Window& w) {
        // Owners play no part here, so a top-level window answers the desktop.
        if (which == GA_PARENT)
            return w.parent ? w.parent->handle : GetDesktopWindow();
        const Window* top = &w;
        while (top->parent)
            top = top->parent;
        if (which == GA_ROOT)
            return top->handle;
        HWND root = top->handle;
        // Beyond GA_ROOT the walk goes on through owners. The handle is stored before it is looked
        // up, so if Own finds nothing, that last owner is still the answer.
        while (top && top->owner) {
            root = top->owner;
            top = user::Own(root);
        }
        return root;
    });
}

// The desktop is no window of ours; it only has a name.
HWND GetDesktopWindow() {
    // A fixed value that is compared, not looked up. Functions that accept the desktop test for it
    // before they read a window.
    return reinterpret_cast<HWND>(0x10010);
}

HWND GetTopWindow(HWND window) {
    return GetWindow(window, GW_CHILD);
}

static HWND TopLevelNeighbour(HWND window, UINT relation) {
    const auto order = user::TopOrder();
    const auto at = std::find(order.begin(), order.end(), window);
    // Past this test the list holds at least one window, which front() and back() need.
    if (at == order.end())
        return nullptr;
    switch (relation) {
        case GW_HWNDFIRST:
            return order.front();
        case GW_HWNDLAST:
            return order.back();
        case GW_HWNDNEXT:
            return at + 1 == order.end() ? nullptr : *(at + 1);
        default:
            return at == order.begin() ? nullptr : *(at - 1);
    }
}

HWND GetWindow(HWND window, UINT relation) {
    // For null and the desktop, the first child is the uppermost top-level window.
    if ((!window || window == GetDesktopWindow()) && relation == GW_CHILD) {
        const auto order = user::TopOrder();
        return order.empty() ? nullptr : order.front();
    }
    // Finds the uppermost visible and enabled window owned by this one, or null if there is none.
    if (relation == GW_ENABLEDPOPUP) {
        for (const HWND top : user::TopOrder()) {
            if (IsWindowVisible(top) && IsWindowEnabled(top) && GetWindow(top, GW_OWNER) == window)
                return top;
        }
        return nullptr;
    }
    // Set when the window has no parent. Its neighbours are then looked up after ReadWindow has
    // returned, because TopOrder takes TreeLock itself.
    bool top = false;
    const HWND found = ReadWindow(window, HWND(), [&](const Window& w) -> HWND {
        // A child has no owner, whatever its field holds.
        if (relation == GW_OWNER)
            return w.parent ? nullptr : w.owner;
        if (relation == GW_CHILD)
            return w.children.empty() ? nullptr : w.children.front()->handle;
        if (!w.parent) {
            top = true;
            return nullptr;
        }
        const auto& siblings = w.parent->children;
        const auto at = std::find(siblings.begin(), siblings.end(), &w);
        switch (relation) {
            case GW_HWNDFIRST:
                return siblings.front()->handle;
            case GW_HWNDLAST:
                return siblings.back()->handle;
            case GW_HWNDNEXT:
                return at + 1 == siblings.end() ? nullptr : (*(at + 1))->handle;
            case GW_HWNDPREV:
                return at == siblings.begin() ? nullptr : (*(at - 1))->handle;
            default:
                return nullptr;
        }
    });
    return top ? TopLevelNeighbour(window, relation) : found;
}

BOOL IsChild(HWND parent, HWND window) {
    return ReadWindow(window, FALSE, [&](const Window& w) {
        // The walk starts at the parent, so a window is not its own child, while grandchildren
        // count.
        for (const Window* at = w.parent; at; at = at->parent) {
            if (at->handle == parent)
                return TRUE;
        }
        return FALSE;
    });
}

// Copies the handles, so a walk isn't disturbed when a callback changes the list of children.
static std::vector<HWND> ChildrenOf(HWND parent) {
    if (!parent || parent == GetDesktopWindow())
        return user::TopOrder();
    return ReadWindow(parent, std::vector<HWND>(), [](const Window& w) {
        std::vector<HWND> children;
        children.reserve(w.children.size());
        for (const Window* child : w.children)
            children.push_back(child->handle);
        return children;
    });
}

HWND FindWindow(LPCSTR className, LPCSTR text) {
    return FindWindowEx(nullptr, nullptr, className, text);
}

HWND FindWindowEx(HWND parent, HWND after, LPCSTR className, LPCSTR text) {
    // The search starts behind `after`. In [a, b, c] with `after` b, only c is tested. If `after`
    // is not among the children, nothing is tested and the answer is null.
    bool reached = after == nullptr;
    for (const HWND child : ChildrenOf(parent)) {
        if (!reached) {
            reached = child == after;
            continue;
        }
        const bool fits = ReadWindow(child, false, [&](const Window& w) {
            // A null name or text fits everything. A class given as a number is compared with the
            // atom, any other with the exact name.
            const bool classFits =
                !className || (IS_INTRESOURCE(className) ? w.windowClass->atom == reinterpret_cast<uintptr_t>(className)
                                                         : w.windowClass->name == className);
            return classFits && (!text || w.text == text);
        });
        if (fits)
            return child;
    }
    return nullptr;
}

BOOL EnumWindows(WNDENUMPROC function, LPARAM data) {
    for (const HWND window : user::TopOrder()) {
        // An earlier call of the function may have destroyed this window, so each one is checked
        // just before its turn.
        if (IsWindow(window) && !function(window, data))
            return FALSE;
    }
    return TRUE;
}

BOOL EnumThreadWindows(DWORD thread, WNDENUMPROC function, LPARAM data) {
    for (const HWND window : user::TopOrder()) {
        if (GetWindowThreadProcessId(window, nullptr) == thread && !function(window, data))
            return FALSE;
    }
    return TRUE;
}

// Answers false when the function stopped the walk.
static bool EnumBelow(HWND parent, WNDENUMPROC function, LPARAM data) {
    // Goes depth first: a child, then all below it, then its next sibling. The grandchildren are
    // read after the function has seen the child, so changes it made there are noticed. A stop at
    // any depth ends the whole walk.
    for (const HWND child : ChildrenOf(parent)) {
        if (!IsWindow(child))
            continue;
        if (!function(child, data) || !EnumBelow(child, function, data))
            return false;
    }
    return true;
}

BOOL EnumChildWindows(HWND parent, WNDENUMPROC function, LPARAM data) {
    if (!parent)
        return EnumWindows(function, data);
    return EnumBelow(parent, function, data);
}

DWORD GetWindowThreadProcessId(HWND window, DWORD* process) {
    const user::ThreadQueue* queue = user::QueueOf(window);
    if (process && queue)
        *process = static_cast<DWORD>(getpid());
    return queue ? queue->thread : 0;
}

int GetDlgCtrlID(HWND window) {
    return ReadWindow(window, 0, [](const Window& w) { return static_cast<int>(w.id); });
}

BOOL GetWindowRect(HWND window, RECT* rect) {
    // Null and the desktop stand for the first screen.
    if (!window || window == GetDesktopWindow()) {
        *rect = display::Screens().front().full;
        return TRUE;
    }
    return ReadWindow(window, FALSE, [&](const Window& w) {
        const POINT corner = user::CornerOnScreen(w);
        *rect = {corner.x, corner.y, corner.x + w.Width(), corner.y + w.Height()};
        return TRUE;
    });
}

BOOL GetClientRect(HWND window, RECT* rect) {
    if (!window || window == GetDesktopWindow())
        return GetWindowRect(window, rect);
    return ReadWindow(window, FALSE, [&](const Window& w) {
        *rect = {0, 0, w.client.right - w.client.left, w.client.bottom - w.client.top};
        return TRUE;
    });
}

// Null and the desktop have their corner at (0, 0), so client and screen coordinates are the same
// there and the conversions below need no case of their own.
static bool ClientCorner(HWND window, POINT& corner) {
    corner = {0, 0};
    if (!window || window == GetDesktopWindow())
        return true;
    return ReadWindow(window, false, [&](const Window& w) {
        corner = user::ClientOnScreen(w);
        return true;
    });
}

BOOL ClientToScreen(HWND window, POINT* point) {
    POINT corner;
    if (!ClientCorner(window, corner))
        return FALSE;
    *point = {point->x + corner.x, point->y + corner.y};
    return TRUE;
}

BOOL ScreenToClient(HWND window, POINT* point) {
    POINT corner;
    if (!ClientCorner(window, corner))
        return FALSE;
    *point = {point->x - corner.x, point->y - corner.y};
    return TRUE;
}

int MapWindowPoints(HWND from, HWND to, POINT* points, UINT count) {
    POINT source, target;
    if (!ClientCorner(from, source) || !ClientCorner(to, target))
        return 0;
    // One shift serves all points. From a client corner at (114, 134) to one at (100, 120) it is
    // (14, 14), so (1, 2) becomes (15, 16).
    const int dx = source.x - target.x, dy = source.y - target.y;
    for (UINT i = 0; i < count; ++i)
        points[i] = {points[i].x + dx, points[i].y + dy};
    // dx is in the low word, dy in the high one. Zero means either failure or two corners that
    // coincide.
    return MAKELONG(dx, dy);
}

// The visible child that holds the point, which is counted from the parent's client corner; the parent without.
static const Window* ChildAt(const Window& parent, POINT point, UINT flags) {
    // Children are stored uppermost first, so the first that fits is the one seen. A shape is
    // counted from the child's own corner, hence the second point. One passed over for its shape
    // or by a flag lets those beneath it be tried.
    for (const Window* child : parent.children) {
        const POINT inside{point.x - child->rect.left, point.y - child->rect.top};
        if (!PtInRect(&child->rect, point) || (child->shape && !child->shape->Contains(inside.x, inside.y)))
            continue;
        if ((flags & CWP_SKIPINVISIBLE && !(child->style & WS_VISIBLE)) ||
            (flags & CWP_SKIPDISABLED && child->style & WS_DISABLED) ||
            (flags & CWP_SKIPTRANSPARENT && child->exStyle & WS_EX_TRANSPARENT))
            continue;
        return child;
    }
    return nullptr;
}

HWND ChildWindowFromPointEx(HWND parent, POINT point, UINT flags) {
    return ReadWindow(parent, HWND(), [&](const Window& w) -> HWND {
        const RECT client{0, 0, w.client.right - w.client.left, w.client.bottom - w.client.top};
        // Outside the client area the answer is null; inside it, but on no child, the parent
        // itself. Only direct children are looked at.
        if (!PtInRect(&client, point))
            return nullptr;
        const Window* child = ChildAt(w, point, flags);
        return child ? child->handle : w.handle;
    });
}

HWND ChildWindowFromPoint(HWND parent, POINT point) {
    return ChildWindowFromPointEx(parent, point, CWP_ALL);
}

HWND RealChildWindowFromPoint(HWND parent, POINT point) {
    return ChildWindowFromPointEx(parent, point, CWP_SKIPINVISIBLE);
}

HWND WindowFromPoint(POINT point) {
    for (const HWND top : user::TopOrder()) {
        const HWND hit = ReadWindow(top, HWND(), [&](const Window& w) -> HWND {
            if (!(w.style & WS_VISIBLE) || w.style & WS_MINIMIZE || !PtInRect(&w.rect, point) ||
                (w.shape && !w.shape->Contains(point.x - w.rect.left, point.y - w.rect.top)))
                return nullptr;
            // Goes down until no child holds the point. A point on a window's frame lies outside
            // its client rectangle, so the descent ends at that window. A disabled child is passed
            // over, and what lies behind it or its parent is hit.
            const Window* at = &w;
            for (;;) {
                const POINT corner = user::ClientOnScreen(*at);
                const POINT inside{point.x - corner.x, point.y - corner.y};
                const RECT client{0, 0, at->client.right - at->client.left, at->client.bottom - at->client.top};
                const Window* child =
                    PtInRect(&client, inside) ? ChildAt(*at, inside, CWP_SKIPINVISIBLE | CWP_SKIPDISABLED) : nullptr;
                if (!child)
                    return at->handle;
                at = child;
            }
        });
        if (hit)
            return hit;
    }
    return nullptr;
}
