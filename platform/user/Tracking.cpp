/*
 * Keeps one pointer request for each thread queue and answers it with posted leave and hover
 * messages. TrackMouseEvent writes the request into queue.tracking. TrackMove and TrackLeave
 * report where the pointer goes, which ends the request or restarts its hover wait. NextHover
 * gives the time at which the hover falls due, and TakeHover posts it once that time has come. The
 * window and hit code that TrackMove stores decide whether a new request can start at all.
 */
#include <cstdlib>

#include "platform/user/Core.h"

// WM_MOUSELEAVE and WM_MOUSEHOVER: one notice for each TrackMouseEvent.
namespace user {
namespace {

constexpr DWORD c_defaultHover = 400;
constexpr int c_hoverDistance = 4;

// The request is cleared before anything is posted, so a leave is told once. A request for hover
// alone ends here without a message.
void NotifyLeave(ThreadQueue& queue) {
    Tracking& tracking = queue.tracking;
    const Tracking left = tracking;
    tracking = {};
    if (left.leave)
        PostMessage(left.window, left.frame ? WM_NCMOUSELEAVE : WM_MOUSELEAVE, 0, 0);
}

}  // namespace

void TrackMove(ThreadQueue& queue, HWND window, int hit, POINT screen) {
    queue.underMouse = window;
    queue.underMouseHit = hit;
    Tracking& tracking = queue.tracking;
    if (!tracking.window)
        return;
    // Going from the client area to the frame of the same window also counts as leaving, since a
    // request covers one of the two parts.
    if (tracking.window != window || tracking.frame != (hit != HTCLIENT)) {
        NotifyLeave(queue);
        return;
    }
    // Small trembling keeps the deadline: from (100, 100) a move to (104, 104) changes nothing,
    // while (105, 100) starts the full wait again from there.
    if (std::abs(screen.x - tracking.hoverPoint.x) > c_hoverDistance ||
        std::abs(screen.y - tracking.hoverPoint.y) > c_hoverDistance) {
        tracking.hoverPoint = screen;
        tracking.hoverDue = Now() + std::chrono::milliseconds(tracking.hoverTime);
    }
}

void TrackLeave(ThreadQueue& queue) {
    queue.underMouse = nullptr;
    // Under mouse capture the request outlives the pointer's leaving.
    if (queue.tracking.window && !queue.capture)
        NotifyLeave(queue);
}

std::optional<Clock::time_point> NextHover(const ThreadQueue& queue) {
    return queue.tracking.hover ? std::optional(queue.tracking.hoverDue) : std::nullopt;
}

bool TakeHover(ThreadQueue& queue) {
    Tracking& tracking = queue.tracking;
    if (!tracking.hover || tracking.hoverDue > Now())
        return false;
    tracking.hover = false;
    POINT place = tracking.hoverPoint;
    const HWND window = tracking.window;
    const bool frame = tracking.frame;
    // Hover is told once. A wish for leave keeps the request alive; otherwise all of it goes,
    // which is why window, frame and place were copied first.
    if (!tracking.leave)
        tracking = {};
    if (!frame)
        ScreenToClient(window, &place);
    return PostMessage(window, frame ? WM_NCMOUSEHOVER : WM_MOUSEHOVER, frame ? queue.underMouseHit : 0,
                       MAKELPARAM(place.x, place.y));
}

}  // namespace user

BOOL TrackMouseEvent(TRACKMOUSEEVENT* event) {
    user::ThreadQueue& queue = user::ThisQueue();
    user::Tracking& tracking = queue.tracking;
    if (event->dwFlags & TME_QUERY) {
        event->hwndTrack = tracking.window;
        event->dwFlags =
            (tracking.leave ? TME_LEAVE : 0) | (tracking.hover ? TME_HOVER : 0) | (tracking.frame ? TME_NONCLIENT : 0);
        event->dwHoverTime = tracking.hoverTime;
        return TRUE;
    }
    if (!user::Own(event->hwndTrack))
        return FALSE;
    if (event->dwFlags & TME_CANCEL) {
        if (tracking.window != event->hwndTrack)
            return TRUE;
        // Each wish is cancelled by itself; the request ends when neither is left.
        tracking.leave &= !(event->dwFlags & TME_LEAVE);
        tracking.hover &= !(event->dwFlags & TME_HOVER);
        if (!tracking.leave && !tracking.hover)
            tracking = {};
        return TRUE;
    }
    const bool frame = event->dwFlags & TME_NONCLIENT;
    // The pointer is elsewhere already: it has left.
    if (queue.underMouse != event->hwndTrack || (queue.underMouseHit != HTCLIENT) != frame) {
        // Nothing is recorded on this path: a leave is answered at once and a wish for hover is
        // dropped.
        if (event->dwFlags & TME_LEAVE)
            PostMessage(event->hwndTrack, frame ? WM_NCMOUSELEAVE : WM_MOUSELEAVE, 0, 0);
        return TRUE;
    }
    // The same window and part add to the running request, so an earlier leave survives a later
    // hover. Anything else replaces it.
    if (tracking.window != event->hwndTrack || tracking.frame != frame)
        tracking = {};
    tracking.window = event->hwndTrack;
    tracking.frame = frame;
    tracking.leave |= (event->dwFlags & TME_LEAVE) != 0;
    if (event->dwFlags & TME_HOVER) {
        const bool standard = event->dwHoverTime == HOVER_DEFAULT || event->dwHoverTime == 0;
        tracking.hover = true;
        tracking.hoverTime = standard ? user::c_defaultHover : event->dwHoverTime;
        tracking.hoverPoint = queue.messagePoint;
        tracking.hoverDue = user::Now() + std::chrono::milliseconds(tracking.hoverTime);
    }
    return TRUE;
}
