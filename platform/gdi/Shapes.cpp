/*
 * Turns shape and pixel calls into regions and lines in picture coordinates and hands them to Fill
 * and DrawPenLines. A shape call first goes through PrepareShape, which finds the context and maps
 * the rectangle; inside an open path, Rectangle and Ellipse then add a figure and paint nothing.
 * Otherwise a Drawing is held while the brush fills the inside and the pen's outline follows.
 * Dashed pens go another way than solid ones: their outline is a list of points for DrawPenLines.
 * ArcTo and Chord only work out points and leave the painting to PolylineTo and Polygon.
 */
#include <cmath>

#include "platform/gdi/Raster.h"

// Rectangles, ellipses and parts of them, single pixels.
using namespace gdi;

namespace {

// The pen covers what lies in `outer` but not in `inner`. Right and bottom edges are exclusive, as
// in the rectangles of the callers.
struct Frame {
    RECT outer, inner;
};

// Where the pen runs along a rectangle; a wide one lies half outside.
Frame FrameOf(const RECT& rect, const PenShape& pen) {
    // A pen of width 3 on the edges 10 to 20 gives out 1, in 2 and beyond 1: outer runs from 9 to
    // 21, inner from 12 to 18, so both sides are 3 wide. `beyond` is one less than `in`, because
    // the line runs through the last pixel, right - 1, and not through right itself.
    // PS_INSIDEFRAME keeps outer equal to the rectangle.
    const int out = pen.style == PS_INSIDEFRAME ? 0 : pen.width / 2;
    const int in = pen.width - out;
    const int beyond = pen.style == PS_INSIDEFRAME ? 0 : pen.width - 1 - out;
    return {{rect.left - out, rect.top - out, rect.right + beyond, rect.bottom + beyond},
            {rect.left + in, rect.top + in, rect.right + beyond - pen.width, rect.bottom + beyond - pen.width}};
}

// Relies on the numbering of the pen styles, where the dashed and dotted ones stand between
// PS_SOLID and PS_NULL. PS_INSIDEFRAME comes after PS_NULL and so counts as solid.
bool HasDashes(const PenShape& pen) {
    return pen.style > PS_SOLID && pen.style < PS_NULL;
}

// Without a pen the right and bottom row stay free, as a solid pen's inside does.
RECT InsideOf(const RECT& rect, const PenShape& pen) {
    if (pen.style == PS_NULL)
        return {rect.left, rect.top, rect.right - 1, rect.bottom - 1};
    return HasDashes(pen) ? rect : FrameOf(rect, pen).inner;
}

// Corners may come in either order; they are sorted before the mapping. False means that the
// handle has no context: `context` is null then and `rect` is not set, so callers have to leave at
// once.
bool PrepareShape(HDC dc, int& left, int& top, int& right, int& bottom, Context*& context, RECT& rect) {
    context = FindContext(dc);
    if (!context)
        return false;
    if (left > right)
        std::swap(left, right);
    if (top > bottom)
        std::swap(top, bottom);
    // Widths and heights must fit an int, with room for the pen.
    constexpr RECT c_reach{-1'070'000'000, -1'070'000'000, 1'070'000'000, 1'070'000'000};
    // Clamped after the mapping, since that can enlarge the numbers. The widest result is
    // 2,140,000,000 across, which leaves about 7.4 million up to the largest int for what a pen
    // adds around it.
    rect = context->At({left, top, right, bottom});
    rect = {std::clamp(rect.left, c_reach.left, c_reach.right), std::clamp(rect.top, c_reach.top, c_reach.bottom),
            std::clamp(rect.right, c_reach.left, c_reach.right), std::clamp(rect.bottom, c_reach.top, c_reach.bottom)};
    return true;
}

// An ellipse as a line, from one angle over another (radians, counter-clockwise as seen).
std::vector<POINT> ArcLine(const RECT& rect, double start, double sweep) {
    // Half the distance between the centres of the first and last pixel, hence the - 1: a
    // rectangle 101 wide gives 50.
    const double a = (rect.right - 1 - rect.left) / 2.0;
    const double b = (rect.bottom - 1 - rect.top) / 2.0;
    // Longer arcs get more points: a full turn with a = b = 50 makes 100 * 6.28 / 6, so 104 steps
    // and 105 points. The limits keep tiny arcs round and huge ones cheap.
    const int steps = static_cast<int>(std::clamp((a + b) * std::abs(sweep) / 6, 8.0, 720.0));
    std::vector<POINT> points;
    for (int i = 0; i <= steps; ++i) {
        const double angle = start + sweep * i / steps;
        // The direction as seen, not the parameter of the ellipse.
        const double c = std::cos(angle), s = std::sin(angle);
        // The distance from the middle to the ellipse in this direction. With a = 50, b = 25 and
        // 45 degrees the root is of 0.0002 + 0.0008, the reach 31.6, and the point lies 22.4 to
        // the right and 22.4 up. A rectangle one pixel wide or high has no such distance; all its
        // points fall on the middle, which also avoids dividing by zero.
        const double reach = a > 0 && b > 0 ? 1 / std::sqrt(c * c / (a * a) + s * s / (b * b)) : 0;
        points.push_back({static_cast<LONG>(std::lround(rect.left + a + c * reach)),
                          static_cast<LONG>(std::lround(rect.top + b - s * reach))});
    }
    return points;
}

// Only these rows of a shape are worked out: the clip's, and their neighbours for the outline.
RECT RowsOf(const Context& context) {
    RECT rows = context.Clip().Bounds();
    // Outline takes a pixel at the cut for an edge, as its neighbour is missing. Two rows and
    // columns more push that false edge out of the clip.
    InflateRect(&rows, 2, 2);
    return rows;
}

// The pixels of an outline: those of the area that touch what is outside, or a ring as wide as the pen.
Region Outline(const RECT& rect, int ellipseWidth, int ellipseHeight, const PenShape& pen, const RECT& rows) {
    if (pen.width == 1) {
        const Region area = Region::RoundRect(rect, ellipseWidth, ellipseHeight, &rows);
        // A pixel is in all four moved copies when its left, right, upper and lower neighbours
        // belong to the area. Taking those away leaves the pixels with at least one neighbour
        // outside.
        return area - (area.Moved(1, 0) & area.Moved(-1, 0) & area.Moved(0, 1) & area.Moved(0, -1));
    }
    const Frame frame = FrameOf(rect, pen);
    // The corner ellipses grow and shrink with the frame, so that the ring keeps its width around
    // the corners. Twice, because an ellipse spans both sides: with a pen of 3 and an ellipse of
    // 20, the outer one is 22 and the inner one 16.
    const int out = 2 * (rect.left - frame.outer.left);
    const int in = 2 * (frame.inner.left - rect.left);
    return Region::RoundRect(frame.outer, ellipseWidth + out, ellipseHeight + out, &rows) -
           Region::RoundRect(frame.inner, max(0, ellipseWidth - in), max(0, ellipseHeight - in), &rows);
}

void DrawRound(Context& context, const RECT& rect, int ellipseWidth, int ellipseHeight) {
    const PenShape pen = context.Pen();
    Ink ink;
    const RECT rows = RowsOf(context);
    const bool outlined = InkOfPen(context, ink);
    // Stays empty without a pen or with a dashed one; the branches below tell these two apart by
    // `outlined`.
    const Region outline =
        outlined && !HasDashes(pen) ? Outline(rect, ellipseWidth, ellipseHeight, pen, rows) : Region();
    Ink filling;
    if (InkOfBrush(context, *context.state.brush, context.state.rop, filling)) {
        RECT inside = rect;
        if (!outlined)
            inside = InsideOf(rect, pen);
        // The outline is taken out of the filling, so no pixel gets both inks. With a raster
        // operation such as XOR, a second ink would mix with the first instead of replacing it.
        Fill(context, Region::RoundRect(inside, ellipseWidth, ellipseHeight, &rows) - outline, filling);
    }
    if (!outline.IsEmpty()) {
        Fill(context, outline, ink);
    } else if (outlined && HasDashes(pen)) {
        const std::vector<POINT> line = ArcLine(rect, 0, 2 * M_PI);
        // The dash pattern starts anew with each shape; otherwise it would go on from where the
        // last line left it.
        context.dash = 0;
        DrawPenLines(context, line.data(), static_cast<int>(line.size()), false);
    }
}

struct Turn {
    double start, sweep;  // counter-clockwise as seen
};

// Gives the arc from `from` to `to` as a start and a counter-clockwise sweep. Both points just set
// a direction from the middle and need not lie on the ellipse. For AD_CLOCKWISE the ends change
// places, which covers the same arc from its other end; ArcTo has to undo that.
Turn TurnOf(const Context& context, const RECT& rect, POINT from, POINT to) {
    const double x = (rect.left + rect.right - 1) / 2.0;
    const double y = (rect.top + rect.bottom - 1) / 2.0;
    double start = std::atan2(y - from.y, from.x - x);
    double end = std::atan2(y - to.y, to.x - x);
    if (context.state.arcDirection == AD_CLOCKWISE)
        std::swap(start, end);
    double sweep = end - start;
    // The difference lies between -2 pi and 2 pi. From 90 degrees to 0 it is -90 and becomes 270.
    // Two equal directions give 0 and become a full turn, not an empty one.
    while (sweep <= 1e-9)
        sweep += 2 * M_PI;
    return {start, sweep};
}

// Everything seen from the middle of the rectangle within the turn.
Region Sector(const RECT& rect, const Turn& turn, const RECT& rows) {
    const double x = (rect.left + rect.right) / 2.0;
    const double y = (rect.top + rect.bottom) / 2.0;
    // Far enough that the straight edges between the corners stay outside the rectangle. For 100 x
    // 50 it is 600; a step is at most 22.5 degrees, so an edge comes no nearer than about 588,
    // while the rectangle's corners are 56 from the middle.
    const double far = 4.0 * (rect.right - rect.left) + 4.0 * (rect.bottom - rect.top);
    std::vector<FinePoint> corners{{x, y}};
    constexpr int c_steps = 16;
    for (int i = 0; i <= c_steps; ++i) {
        const double angle = turn.start + turn.sweep * i / c_steps;
        corners.push_back({x + far * std::cos(angle), y - far * std::sin(angle)});
    }
    const int count = static_cast<int>(corners.size());
    RECT within;
    IntersectRect(&within, &rect, &rows);
    return Region::Polygons(corners.data(), &count, 1, true, &within);
}

// The small margin takes up rounding in the angles. A full turn needs no Sector, whose first and
// last edge would coincide.
bool IsFull(const Turn& turn) {
    return turn.sweep > 2 * M_PI - 1e-6;
}

void DrawArcLine(Context& context, const RECT& rect, const Turn& turn) {
    Ink ink;
    if (!InkOfPen(context, ink))
        return;
    const PenShape pen = context.Pen();
    if (HasDashes(pen)) {
        const std::vector<POINT> line = ArcLine(rect, turn.start, turn.sweep);
        context.dash = 0;
        DrawPenLines(context, line.data(), static_cast<int>(line.size()), false);
        return;
    }
    Region line = Outline(rect, rect.right - rect.left, rect.bottom - rect.top, pen, RowsOf(context));
    // The sector is cut from the outer frame, as one made from `rect` would lose the half of a
    // wide pen that lies outside it.
    if (!IsFull(turn))
        line &= Sector(FrameOf(rect, pen).outer, turn, RowsOf(context));
    Fill(context, line, ink);
}

}  // namespace

BOOL Rectangle(HDC dc, int left, int top, int right, int bottom) {
    Context* context;
    RECT rect;
    if (!PrepareShape(dc, left, top, right, bottom, context, rect))
        return FALSE;
    if (context->inPath) {
        // In a path the corners are kept as they are mapped, with right and bottom not lessened by
        // one, and neither pen nor brush is used yet.
        context->path.push_back(
            {{{rect.left, rect.top}, {rect.right, rect.top}, {rect.right, rect.bottom}, {rect.left, rect.bottom}},
             true});
        return TRUE;
    }
    const PenShape pen = context->Pen();
    const Drawing drawing(context, FrameOf(rect, pen).outer);
    if (!drawing || IsRectEmpty(&rect))
        return TRUE;
    Ink ink;
    if (InkOfBrush(*context, *context->state.brush, context->state.rop, ink)) {
        RECT inside = InsideOf(rect, pen);
        // Leaves the outermost pixels to the dashed line, which runs along right - 1 and bottom -
        // 1.
        if (HasDashes(pen))
            InflateRect(&inside, -1, -1);
        Fill(*context, inside, ink);
    }
    // The same Ink served the brush and is now set for the pen. Without a pen the filled inside is
    // the whole result, and that counts as success.
    if (!InkOfPen(*context, ink))
        return TRUE;
    if (HasDashes(pen)) {
        const POINT corners[4] = {{rect.left, rect.top},
                                  {rect.right - 1, rect.top},
                                  {rect.right - 1, rect.bottom - 1},
                                  {rect.left, rect.bottom - 1}};
        context->dash = 0;
        DrawPenLines(*context, corners, 4, true);
        return TRUE;
    }
    const Frame frame = FrameOf(rect, pen);
    Fill(*context, Region(frame.outer) - Region(frame.inner), ink);
    return TRUE;
}

BOOL RoundRect(HDC dc, int left, int top, int right, int bottom, int ellipseWidth, int ellipseHeight) {
    Context* context;
    RECT rect;
    if (!PrepareShape(dc, left, top, right, bottom, context, rect))
        return FALSE;
    const Drawing drawing(context);
    if (drawing && !IsRectEmpty(&rect))
        DrawRound(*context, rect, context->Across(std::abs(ellipseWidth)), context->Down(std::abs(ellipseHeight)));
    return TRUE;
}

BOOL Ellipse(HDC dc, int left, int top, int right, int bottom) {
    Context* context;
    RECT rect;
    if (!PrepareShape(dc, left, top, right, bottom, context, rect))
        return FALSE;
    if (context->inPath) {
        context->path.push_back({ArcLine(rect, 0, 2 * M_PI), true});
        return TRUE;
    }
    const Drawing drawing(context);
    // Corner ellipses as large as the rectangle itself make a rounded rectangle an ellipse.
    if (drawing && !IsRectEmpty(&rect))
        DrawRound(*context, rect, rect.right - rect.left, rect.bottom - rect.top);
    return TRUE;
}

BOOL Arc(HDC dc, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2) {
    Context* context;
    RECT rect;
    if (!PrepareShape(dc, left, top, right, bottom, context, rect))
        return FALSE;
    const Drawing drawing(context);
    if (drawing && !IsRectEmpty(&rect))
        DrawArcLine(*context, rect, TurnOf(*context, rect, context->At(x1, y1), context->At(x2, y2)));
    return TRUE;
}

BOOL ArcTo(HDC dc, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2) {
    Context* context;
    RECT rect;
    if (!PrepareShape(dc, left, top, right, bottom, context, rect))
        return FALSE;
    const Turn turn = TurnOf(*context, rect, context->At(x1, y1), context->At(x2, y2));
    std::vector<POINT> line = ArcLine(rect, turn.start, turn.sweep);
    // ArcLine runs counter-clockwise, and TurnOf has swapped the ends for a clockwise arc.
    // Reversing makes the line begin at the direction of (x1, y1) again, which matters because
    // PolylineTo joins its first point to the current position.
    if (context->state.arcDirection == AD_CLOCKWISE)
        std::reverse(line.begin(), line.end());
    // The points are in picture coordinates, but PolylineTo expects those of the caller and maps
    // them itself.
    for (POINT& point : line)
        point = context->Back(point);
    return PolylineTo(dc, line.data(), static_cast<DWORD>(line.size()));
}

BOOL Pie(HDC dc, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2) {
    Context* context;
    RECT rect;
    if (!PrepareShape(dc, left, top, right, bottom, context, rect))
        return FALSE;
    const Drawing drawing(context);
    if (!drawing || IsRectEmpty(&rect))
        return TRUE;
    const Turn turn = TurnOf(*context, rect, context->At(x1, y1), context->At(x2, y2));
    const RECT rows = RowsOf(*context);
    const Region whole = Region::RoundRect(rect, rect.right - rect.left, rect.bottom - rect.top, &rows);
    Ink ink;
    // The filling goes first, so that the arc and the two radii lie over its edge.
    if (InkOfBrush(*context, *context->state.brush, context->state.rop, ink))
        Fill(*context, whole & Sector(rect, turn, rows), ink);
    DrawArcLine(*context, rect, turn);
    const std::vector<POINT> ends = ArcLine(rect, turn.start, turn.sweep);
    const POINT middle{(rect.left + rect.right - 1) / 2, (rect.top + rect.bottom - 1) / 2};
    // The ends of the line are where the arc begins and stops, so the two radii meet it. Each
    // radius starts its dashes at the middle.
    for (const POINT end : {ends.front(), ends.back()}) {
        const POINT line[2] = {middle, end};
        context->dash = 0;
        DrawPenLines(*context, line, 2, false);
    }
    return TRUE;
}

BOOL Chord(HDC dc, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2) {
    Context* context;
    RECT rect;
    if (!PrepareShape(dc, left, top, right, bottom, context, rect))
        return FALSE;
    // The polygon is closed by its last side, which is the chord. The direction of the points
    // makes no difference to that, so no reversing as in ArcTo.
    const Turn turn = TurnOf(*context, rect, context->At(x1, y1), context->At(x2, y2));
    std::vector<POINT> line = ArcLine(rect, turn.start, turn.sweep);
    for (POINT& point : line)
        point = context->Back(point);
    return Polygon(dc, line.data(), static_cast<int>(line.size()));
}

COLORREF SetPixel(HDC dc, int x, int y, COLORREF color) {
    return SetPixelV(dc, x, y, color) ? color & 0xFFFFFF : CLR_INVALID;
}

BOOL SetPixelV(HDC dc, int x, int y, COLORREF color) {
    Context* const context = FindContext(dc);
    if (!context)
        return FALSE;
    const POINT at = context->At(x, y);
    const RECT pixel{at.x, at.y, at.x + 1, at.y + 1};
    // Tested before anything is painted: the write through Row below takes at.x as a bare index.
    if (!context->Clip().Contains(at.x, at.y))
        return FALSE;
    const Drawing drawing(context, pixel);
    // One point of a stretched context can cover several pixels, so its whole cell is filled.
    if (context->IsStretched())
        Fill(*context, context->At({x, y, x + 1, y + 1}), InkOfColor(color));
    if (context->page) {
        Fill(*context, pixel, InkOfColor(color));
        return TRUE;
    }
    context->Touch(pixel);
    context->pixels->Row(at.y)[at.x] = PixelFromColor(color);
    return TRUE;
}

COLORREF GetPixel(HDC dc, int x, int y) {
    Context* const context = FindContext(dc);
    if (!context)
        return CLR_INVALID;
    const POINT at = context->At(x, y);
    if (!context->Clip().Contains(at.x, at.y))
        return CLR_INVALID;
    const Drawing drawing(context, {at.x, at.y, at.x + 1, at.y + 1});
    // Brings the picture up to date before it is read, as ExtFloodFill does too.
    context->UpdatePicture();
    return ColorFromPixel(context->pixels->Row(at.y)[at.x]);
}

BOOL FloodFill(HDC dc, int x, int y, COLORREF border) {
    return ExtFloodFill(dc, x, y, border, FLOODFILLBORDER);
}

// Collects the connected pixels first and paints them afterwards, row by row. Painting during the
// search would change the very colours that `belongs` compares.
BOOL ExtFloodFill(HDC dc, int x, int y, COLORREF color, UINT type) {
    Context* const context = FindContext(dc);
    if (!context)
        return FALSE;
    const POINT start = context->At(x, y);
    const Drawing drawing(context);
    if (!drawing || !context->Clip().Contains(start.x, start.y))
        return FALSE;
    context->UpdatePicture();
    const RECT box = context->Clip().Bounds();
    const int width = box.right - box.left;
    // The top byte is left out of the comparison, as it is no part of the colour.
    const uint32_t wanted = PixelFromColor(color) & 0xFFFFFF;
    // One flag for each pixel of the clip's bounds, row after row. In a box of width 10 that
    // begins at (5, 2), the pixel (7, 4) has the index 2 * 10 + 2 = 22.
    std::vector<bool> seen(static_cast<size_t>(width) * (box.bottom - box.top));
    // For FLOODFILLSURFACE a pixel belongs when it has the colour, for other types when it does
    // not. The bounds are tested first, since both indexes after them depend on it.
    const auto belongs = [&](POINT at) {
        return PtInRect(&box, at) && !seen[static_cast<size_t>(at.y - box.top) * width + at.x - box.left] &&
               ((context->pixels->Row(at.y)[at.x] & 0xFFFFFF) == wanted) == (type == FLOODFILLSURFACE);
    };
    if (!belongs(start))
        return FALSE;
    std::vector<POINT> open{start};
    std::vector<RECT> rows;
    while (!open.empty()) {
        POINT at = open.back();
        open.pop_back();
        // A pixel can be pushed from above and from below before its turn comes; by then it may
        // have been seen.
        if (!belongs(at))
            continue;
        // Back to the left end of the run, then right through all of it. Marking each pixel as
        // seen makes the search end, and the pixels above and below become new starting points.
        while (belongs({at.x - 1, at.y}))
            --at.x;
        const int first = at.x;
        for (; belongs(at); ++at.x) {
            seen[static_cast<size_t>(at.y - box.top) * width + at.x - box.left] = true;
            open.push_back({at.x, at.y - 1});
            open.push_back({at.x, at.y + 1});
        }
        rows.push_back({first, at.y, at.x, at.y + 1});
    }
    Ink ink;
    if (InkOfBrush(*context, *context->state.brush, R2_COPYPEN, ink)) {
        for (const RECT& row : rows)
            Fill(*context, row, ink);
    }
    return TRUE;
}

int FillRect(HDC dc, const RECT* rect, HBRUSH brush) {
    Context* const context = FindContext(dc);
    if (!context || !rect)
        return FALSE;
    const RECT at = context->At(*rect);
    const Drawing drawing(context, at);
    Ink ink;
    if (drawing && InkOfBrush(*context, brush, R2_COPYPEN, ink))
        Fill(*context, at, ink);
    return TRUE;
}

int FrameRect(HDC dc, const RECT* rect, HBRUSH brush) {
    Context* const context = FindContext(dc);
    if (!context || !rect)
        return FALSE;
    const RECT at = context->At(*rect);
    const Drawing drawing(context, at);
    Ink ink;
    if (drawing && InkOfBrush(*context, brush, R2_COPYPEN, ink))
        Fill(*context, Region(at) - Region(at.left + 1, at.top + 1, at.right - 1, at.bottom - 1), ink);
    // The ring is one pixel of the picture wide, whatever the scale of the context.
    return TRUE;
}

BOOL InvertRect(HDC dc, const RECT* rect) {
    Context* const context = FindContext(dc);
    if (!context || !rect)
        return FALSE;
    const RECT at = context->At(*rect);
    const Drawing drawing(context, at);
    // R2_NOT looks at the picture alone, so the colour given does not matter. A second call with
    // the same rectangle restores it.
    if (drawing)
        Fill(*context, at, InkOfColor(0, R2_NOT));
    return TRUE;
}

BOOL DrawFocusRect(HDC dc, const RECT* rect) {
    Context* const context = FindContext(dc);
    if (!context || !rect)
        return FALSE;
    const RECT at = context->At(*rect);
    const Drawing drawing(context, at);
    if (!drawing || IsRectEmpty(&at))
        return TRUE;
    Ink ink;
    // XOR with all bits set inverts a pixel, and doing so twice brings it back: the same call
    // draws the focus and removes it.
    ink.rop = R2_XORPEN;
    ink.pattern = MakePixels(2, 2);
    ink.pattern->Row(0)[0] = ink.pattern->Row(1)[1] = 0xFFFFFFFF;
    // Tied to the rectangle's own corner, so the dots fall on the same pixels at the second call.
    ink.patternOrigin = {at.left, at.top};
    Fill(*context, Region(at) - Region(at.left + 1, at.top + 1, at.right - 1, at.bottom - 1), ink);
    return TRUE;
}
