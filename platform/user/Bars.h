#pragma once

#include "platform/user/Core.h"
#include "platform/user/Looks.h"

// How a scroll bar looks, is hit and is dragged: for the standard bars of windows and for scroll-bar controls.
namespace user {

struct BarShape {
    RECT rect;
    bool vertical;
    int arrow;       // length of an arrow button
    int thumbStart;  // from the start of the bar; equal to thumbEnd: there is no thumb
    int thumbEnd;
};

using ::BarPart;

BarShape ShapeOfBar(const RECT& rect, bool vertical, const BarState& state);
BarPart HitBar(const BarShape& shape, POINT point);
void DrawBar(HWND window, HDC context, const BarShape& shape, const BarState& state, BarPart hot, BarPart pressed);
// The pointer is on a window's frame, at this hit code; HTNOWHERE: it has left.
void HoverBars(Window& window, int hit, POINT screen);

// The loop of a press on a bar. `screen` is the press; `origin` the corner on the screen that the rectangle is counted
// from. Sends WM_HSCROLL or WM_VSCROLL to `target` with `control` (null for a standard bar) until the button is let go.
struct BarDrag {
    HWND window;
    HWND target;
    HWND control;
    POINT origin;
    bool vertical;
};
void RunBarDrag(const BarDrag& drag, const std::function<BarShape()>& shape, BarState& state,
                const std::function<void(BarPart pressed)>& draw, POINT screen);

// What the documented calls do to a bar's numbers; shared with scroll-bar controls.
int ApplyScrollInfo(BarState& state, const SCROLLINFO& info);
void FillScrollInfo(const BarState& state, SCROLLINFO& info);
bool NeedsBar(const BarState& state);

}  // namespace user
