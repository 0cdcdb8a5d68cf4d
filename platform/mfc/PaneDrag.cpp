/*
 * Lets the user drag a pane to a new place. DragPane holds the capture on the frame and runs its
 * own message loop: the pane floats along with the mouse, PlaceAt works out where it would dock,
 * and Marker outlines that spot on the screen. Releasing the button hands the last place to Drop,
 * which changes the dock tree or joins tabs; Escape takes the drag back. A place without a node
 * means that the pane simply stays afloat.
 */
#include <algorithm>
#include <cstdlib>
#include <iterator>

#include "platform/mfc/DockTree.h"
#include "platform/mfc/MdiFrame.h"

// A pane under the user's hand.

struct CDockingManager::Place {
    DockNode* node = nullptr;  // null: nowhere, the pane floats
    DWORD side = 0;            // 0: behind tabs
    CRect mark;                // on the screen
};

namespace {

// Shows where the pane would go: a thick frame, because not every desktop has see-through windows.
class Marker {
public:
    ~Marker() { m_window.DestroyWindow(); }

    void Show(const CRect& rect) {
        if (rect == m_rect)
            return;
        m_rect = rect;
        // The window is made on first need and then reused; the destructor removes it whichever
        // way the drag ends.
        if (!m_window.m_hWnd)
            m_window.CreateEx(WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE,
                              AfxRegisterWndClass(0, nullptr, GetSysColorBrush(COLOR_HIGHLIGHT)), nullptr, WS_POPUP,
                              CRect(), nullptr, 0);
        if (rect.IsRectEmpty()) {
            m_window.ShowWindow(SW_HIDE);
            return;
        }
        constexpr int c_width = 4;
        const HRGN frame = CreateRectRgn(0, 0, rect.Width(), rect.Height());
        // For 300 by 200 the hole runs from 4 to 296 and from 4 to 196, which leaves a border 4
        // pixels thick.
        const HRGN hole = CreateRectRgn(c_width, c_width, rect.Width() - c_width, rect.Height() - c_width);
        CombineRgn(frame, frame, hole, RGN_DIFF);
        DeleteObject(hole);
        // From here the system owns the region, so only the hole is deleted above.
        m_window.SetWindowRgn(frame, FALSE);
        m_window.SetWindowPos(&CWnd::wndTopMost, rect.left, rect.top, rect.Width(), rect.Height(),
                              SWP_NOACTIVATE | SWP_SHOWWINDOW);
    }

private:
    CWnd m_window;
    CRect m_rect;
};

// Cuts a piece of the given size off one side, never more than the whole area. Side 0 leaves the
// area as it is.
CRect Strip(CRect area, DWORD side, int size) {
    switch (side) {
        case CBRS_ALIGN_LEFT:
            area.right = min<int>(area.left + size, area.right);
            break;
        case CBRS_ALIGN_RIGHT:
            area.left = max<int>(area.right - size, area.left);
            break;
        case CBRS_ALIGN_TOP:
            area.bottom = min<int>(area.top + size, area.bottom);
            break;
        case CBRS_ALIGN_BOTTOM:
            area.top = max<int>(area.bottom - size, area.top);
            break;
    }
    return area;
}

// The side that a point is near, as a part of the whole length; 0: none.
DWORD NearSide(const CRect& area, CPoint point, double part) {
    if (area.IsRectEmpty())
        return 0;
    // Distances are shares of the width or height, not pixels. In an area of 200 by 100, a point
    // 30 from the left and 10 from the top has 0.15 and 0.1, so the top is nearer.
    const double left = double(point.x - area.left) / area.Width(), top = double(point.y - area.top) / area.Height();
    const double distances[] = {left, 1 - left, top, 1 - top};
    constexpr DWORD sides[] = {CBRS_ALIGN_LEFT, CBRS_ALIGN_RIGHT, CBRS_ALIGN_TOP, CBRS_ALIGN_BOTTOM};
    const auto nearest = std::min_element(std::begin(distances), std::end(distances));
    return *nearest < part ? sides[nearest - distances] : 0;
}

}  // namespace

CDockingManager::Place CDockingManager::PlaceAt(const CDockablePane& pane, CPoint screenPoint, CSize size) const {
    const DWORD sides = pane.GetEnabledAlignment() & m_sides;
    CPoint point = screenPoint;
    m_frame.ScreenToClient(&point);
    DockNode& inside = m_tree->InsideBars();
    // Holding Ctrl keeps the pane afloat wherever it is, as does a pane that may not dock on any
    // side the frame allows.
    if (!sides || GetKeyState(VK_CONTROL) < 0 || !m_tree->Root()->rect.PtInRect(point) || inside.rect.IsRectEmpty())
        return {};
    // On a bar at the frame's edge: beside it.
    point.x = std::clamp(point.x, inside.rect.left, inside.rect.right - 1);
    // The right and bottom edges are outside a rectangle, hence the 1 less.
    point.y = std::clamp(point.y, inside.rect.top, inside.rect.bottom - 1);

    const auto place = [&](DockNode& node, DWORD side) -> Place {
        const bool isUpright = side == CBRS_ALIGN_LEFT || side == CBRS_ALIGN_RIGHT;
        const int wanted = isUpright ? size.cx : size.cy;
        // A newcomer gets at most half of the node: a pane 200 wide beside one of 300 is marked,
        // and later inserted, with 150.
        const int half = (isUpright ? node.rect.Width() : node.rect.Height()) / 2;
        CRect mark = side ? Strip(node.rect, side, min(wanted, half)) : node.rect;
        m_frame.ClientToScreen(&mark);
        return {&node, side, mark};
    };

    // Close to the edge a pane takes the whole side.
    if (const DWORD side = NearSide(inside.rect, point, 0.03) & sides)
        return place(inside, side);
    // Further in, the node under the mouse decides. A pane cannot be dropped on itself, nor on one
    // that may not float.
    DockNode& under = m_tree->At(point);
    if (under.pane == &pane || (under.pane && !under.pane->CanFloat()))
        return {};
    // Only the nearest side counts. If it is not allowed the result is 0, not the next best side,
    // and over a pane that means tabs.
    const DWORD side = NearSide(under.rect, point, 0.25) & sides;
    if (side || under.pane)
        return place(under, side);
    // The middle of a node without a pane offers no tabs to join.
    return {};
}

void CDockingManager::Drop(CDockablePane* pane, const Place& place) {
    // PlaceAt gives side 0 only for a node that holds a pane, so the pointer passed on is not
    // null.
    if (!place.side) {
        pane->AttachToTabWnd(place.node->pane, DM_MOUSE);
        return;
    }
    // The old place may be a neighbour of the new one: first in, then out.
    DockNode* before = m_tree->Find(pane);
    const bool isUpright = place.side == CBRS_ALIGN_LEFT || place.side == CBRS_ALIGN_RIGHT;
    // Emptied but left in the tree, so that the pane is not there twice while the target's
    // surroundings stay as they were for Insert.
    if (before)
        before->pane = nullptr;
    m_tree->Insert(pane, *place.node, place.side, isUpright ? place.mark.Width() : place.mark.Height());
    // A split that goes away takes its divider along; destroying that window also deletes the
    // divider object.
    if (before)
        m_tree->Remove(*before, [](DockNode& split) {
            if (split.bar)
                split.bar->DestroyWindow();
        });
    pane->SetPaneAlignment(place.side);
    BringHome(pane);
    AdjustDockingLayout();
}

void CDockingManager::DragPane(CDockablePane* pane, CPoint start) {
    // A pane among tabs is dragged together with the whole group.
    if (pane->m_tabbedPane)
        pane = pane->m_tabbedPane;
    CRect window;
    const CPaneFrameWnd* floating = pane->GetParentMiniFrame();
    (floating ? static_cast<const CWnd*>(floating) : pane)->GetWindowRect(&window);
    // Where the window was gripped, measured from its corner, so that it does not jump under the
    // mouse.
    const CSize grip = start - window.TopLeft();
    const bool wasFloating = floating != nullptr;
    bool isMoving = false;
    Place place;
    Marker marker;

    m_frame.SetCapture();
    while (::GetCapture() == m_frame.m_hWnd) {
        MSG message;
        if (GetMessage(&message, nullptr, 0, 0) <= 0) {
            PostQuitMessage(static_cast<int>(message.wParam));
            break;
        }
        if (message.message == WM_MOUSEMOVE) {
            CPoint now;
            GetCursorPos(&now);
            // Less than 4 pixels both ways is still a click: nothing floats, and releasing the
            // button changes nothing.
            if (!isMoving && std::abs(now.x - start.x) < 4 && std::abs(now.y - start.y) < 4)
                continue;
            isMoving = true;
            // A grip far to the right is pulled in to the middle: at 300 in a window 400 wide, the
            // window is held at 200.
            const CPoint corner(now.x - min<int>(grip.cx, window.Width() / 2), now.y - grip.cy);
            pane->FloatPane(CRect(corner, window.Size()), DM_MOUSE);
            place = PlaceAt(*pane, now, window.Size());
            marker.Show(place.mark);
        } else if (message.message == WM_LBUTTONUP) {
            ReleaseCapture();
            if (isMoving && place.node)
                Drop(pane, place);
            return;
        } else if (message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE) {
            ReleaseCapture();
            // Only a pane that was docked goes back. One that floated before stays where the drag
            // has brought it.
            if (isMoving && !wasFloating)
                PutBack(pane);
            return;
        } else {
            TranslateMessage(&message);
            DispatchMessage(&message);
        }
    }
    if (::GetCapture() == m_frame.m_hWnd)
        ReleaseCapture();
}
