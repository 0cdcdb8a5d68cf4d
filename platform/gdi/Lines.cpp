/*
 * Draws lines, curves and polygons, or records them as a path while BeginPath is in force. Points
 * are moved into picture coordinates with Context::At before they are drawn or stored, while the
 * current position stays in the caller's coordinates. Curves are broken into short straight lines
 * and then handled as polylines. After EndPath, the path is taken by one call that strokes, fills
 * or turns it into a region, and it is empty afterwards.
 */
#include <cmath>

#include "platform/gdi/Raster.h"

// Lines, polygons and paths.
using namespace gdi;

namespace {

std::vector<POINT> InPicture(const Context& context, const POINT* points, size_t count) {
    std::vector<POINT> moved(points, points + count);
    for (POINT& point : moved)
        point = context.At(point.x, point.y);
    return moved;
}

// With goesOn set, the points extend the last open figure. A new figure is begun if there is none
// or the last one is closed, as after CloseFigure.
void AddToPath(Context& context, const std::vector<POINT>& points, bool goesOn, bool closed) {
    std::vector<PathFigure>& path = context.path;
    if (!goesOn || path.empty() || path.back().closed)
        path.push_back({});
    std::vector<POINT>& figure = path.back().points;
    // A continuing line repeats the current position as its first point, and the figure already
    // ends there, so that point is skipped. In a fresh figure it is kept as the start.
    figure.insert(figure.end(), points.begin() + (goesOn && !figure.empty() ? 1 : 0), points.end());
    path.back().closed = closed;
}

// Draws, or takes it into the path that is being recorded.
void DrawLines(Context& context, const std::vector<POINT>& points, bool goesOn) {
    if (context.inPath) {
        AddToPath(context, points, goesOn, false);
        return;
    }
    const Drawing drawing(&context);
    if (drawing)
        DrawPenLines(context, points.data(), static_cast<int>(points.size()), false);
}

// Takes a start point followed by groups of three: two control points and an end point, which is
// also the start of the next group.
std::vector<POINT> Curve(const POINT* points, size_t count) {
    std::vector<POINT> line;
    if (count)
        line.push_back(points[0]);
    for (size_t i = 0; i + 3 < count; i += 3) {
        const POINT* const p = points + i;
        const double length = std::hypot(p[1].x - p[0].x, p[1].y - p[0].y) +
                              std::hypot(p[2].x - p[1].x, p[2].y - p[1].y) +
                              std::hypot(p[3].x - p[2].x, p[3].y - p[2].y);
        // About one step for 4 pixels of the control lines' length, kept between 2 and 200. A
        // length of 100 gives 25 steps, and from 800 on the number stays at 200.
        const int steps = static_cast<int>(std::clamp(length / 4, 2.0, 200.0));
        // Starts at 1 because the start point is already in the line. The last step has t = 1 and
        // u = 0, so it lands exactly on the end point.
        for (int step = 1; step <= steps; ++step) {
            const double t = static_cast<double>(step) / steps, u = 1 - t;
            const double a = u * u * u, b = 3 * u * u * t, c = 3 * u * t * t, d = t * t * t;
            line.push_back({static_cast<LONG>(std::lround(a * p[0].x + b * p[1].x + c * p[2].x + d * p[3].x)),
                            static_cast<LONG>(std::lround(a * p[0].y + b * p[1].y + c * p[2].y + d * p[3].y))});
        }
    }
    return line;
}

}  // namespace

BOOL MoveToEx(HDC dc, int x, int y, POINT* old) {
    Context* const context = FindContext(dc);
    if (!context)
        return FALSE;
    if (old)
        *old = context->state.position;
    context->state.position = {x, y};
    // A move begins a new line, so the dash offset starts again. LineTo and PolylineTo leave it
    // alone.
    context->dash = 0;
    // In a path, a move opens a new figure with this one point, and a following LineTo extends it.
    if (context->inPath)
        context->path.push_back({{context->At(x, y)}, false});
    return TRUE;
}

BOOL LineTo(HDC dc, int x, int y) {
    Context* const context = FindContext(dc);
    if (!context)
        return FALSE;
    const POINT from = context->state.position;
    // The position moves on even if nothing can be drawn, so the next LineTo starts from the right
    // place.
    context->state.position = {x, y};
    if (context->inPath) {
        AddToPath(*context, {context->At(from.x, from.y), context->At(x, y)}, true, false);
        return TRUE;
    }
    const POINT points[2] = {context->At(from.x, from.y), context->At(x, y)};
    // The area to be drawn is widened by the pen's width on all sides, plus 1 because right and
    // bottom are exclusive. A line from 10,10 to 50,10 with width 3 gives 7, 7, 54, 14.
    const int reach = context->Pen().width;
    const Drawing drawing(context,
                          {min(points[0].x, points[1].x) - reach, min(points[0].y, points[1].y) - reach,
                           max(points[0].x, points[1].x) + reach + 1, max(points[0].y, points[1].y) + reach + 1});
    if (drawing)
        DrawPenLines(*context, points, 2, false);
    return TRUE;
}

BOOL GetCurrentPositionEx(HDC dc, POINT* point) {
    const Context* const context = FindContext(dc);
    if (!context || !point)
        return FALSE;
    *point = context->state.position;
    return TRUE;
}

BOOL Polyline(HDC dc, const POINT* points, int count) {
    Context* const context = FindContext(dc);
    if (!context || !points || count < 2)
        return FALSE;
    context->dash = 0;
    // The current position is neither used nor changed here, unlike in PolylineTo.
    DrawLines(*context, InPicture(*context, points, count), false);
    return TRUE;
}

BOOL PolylineTo(HDC dc, const POINT* points, DWORD count) {
    Context* const context = FindContext(dc);
    if (!context || !points || !count)
        return FALSE;
    // The current position is put in front as the starting point, and the last point given becomes
    // the new position.
    std::vector<POINT> all{context->state.position};
    all.insert(all.end(), points, points + count);
    context->state.position = all.back();
    DrawLines(*context, InPicture(*context, all.data(), all.size()), true);
    return TRUE;
}

BOOL PolyPolyline(HDC dc, const POINT* points, const DWORD* counts, DWORD polylines) {
    // The points move on by the old count before i grows; the other way round would read the wrong
    // count. A polyline of fewer than two points stops the loop, with the earlier ones already
    // drawn.
    for (DWORD i = 0; i < polylines; points += counts[i], ++i) {
        if (!Polyline(dc, points, static_cast<int>(counts[i])))
            return FALSE;
    }
    return TRUE;
}

BOOL PolyBezier(HDC dc, const POINT* points, DWORD count) {
    // One start point and three for each curve: 4, 7 and 10 are good counts, 6 is not.
    if (!points || count < 4 || count % 3 != 1)
        return FALSE;
    const std::vector<POINT> line = Curve(points, count);
    return Polyline(dc, line.data(), static_cast<int>(line.size()));
}

BOOL PolyBezierTo(HDC dc, const POINT* points, DWORD count) {
    const Context* const context = FindContext(dc);
    // The start comes from the current position, so the count must be a multiple of three.
    if (!context || !points || !count || count % 3)
        return FALSE;
    std::vector<POINT> all{context->state.position};
    all.insert(all.end(), points, points + count);
    const std::vector<POINT> line = Curve(all.data(), all.size());
    // The first point is left out because PolylineTo puts the current position in front itself. It
    // also sets the new position to the end of the curve.
    return PolylineTo(dc, line.data() + 1, static_cast<DWORD>(line.size() - 1));
}

BOOL Polygon(HDC dc, const POINT* points, int count) {
    return PolyPolygon(dc, points, &count, 1);
}

BOOL PolyPolygon(HDC dc, const POINT* points, const int* counts, int polygons) {
    Context* const context = FindContext(dc);
    if (!context || !points || !counts)
        return FALSE;
    size_t total = 0;
    // The counts are checked and added up before any point is read, so one bad count refuses the
    // whole call and nothing is drawn.
    for (int i = 0; i < polygons; ++i) {
        if (counts[i] < 2)
            return FALSE;
        total += counts[i];
    }
    const std::vector<POINT> corners = InPicture(*context, points, total);
    const Drawing drawing(context);
    const POINT* figure = corners.data();
    if (context->inPath) {
        for (int i = 0; i < polygons; figure += counts[i], ++i)
            AddToPath(*context, {figure, figure + counts[i]}, false, true);
        return TRUE;
    }
    if (!drawing)
        return TRUE;
    Ink ink;
    // The insides are filled first, in one go so that overlapping polygons follow the fill mode
    // together. The outlines then go on top.
    if (InkOfBrush(*context, *context->state.brush, context->state.rop, ink))
        Fill(*context,
             Region::Polygons(figure, counts, polygons, context->state.polyFillMode == WINDING,
                              &context->Clip().Bounds()),
             ink);
    for (int i = 0; i < polygons; figure += counts[i], ++i) {
        context->dash = 0;
        DrawPenLines(*context, figure, counts[i], true);
    }
    return TRUE;
}

BOOL BeginPath(HDC dc) {
    Context* const context = FindContext(dc);
    if (!context)
        return FALSE;
    // An earlier path that was not used is thrown away here.
    context->path.clear();
    context->inPath = true;
    return TRUE;
}

BOOL EndPath(HDC dc) {
    Context* const context = FindContext(dc);
    // Fails if no path was being recorded. The figures stay in the context for the call that uses
    // them.
    return context && std::exchange(context->inPath, false);
}

BOOL AbortPath(HDC dc) {
    Context* const context = FindContext(dc);
    if (!context)
        return FALSE;
    context->path.clear();
    context->inPath = false;
    return TRUE;
}

BOOL CloseFigure(HDC dc) {
    Context* const context = FindContext(dc);
    if (!context || !context->inPath || context->path.empty())
        return FALSE;
    // Marks the last figure as closed without adding a point; the next line then starts a new
    // figure.
    context->path.back().closed = true;
    return TRUE;
}

namespace {

// A path is used up by what is done with it.
std::vector<PathFigure> TakePath(Context* context) {
    // While recording is still on, the answer is empty and the path is left untouched. A null
    // context gives an empty path too, so callers check both with path.empty().
    return context && !context->inPath ? std::exchange(context->path, {}) : std::vector<PathFigure>();
}

// Joins the figures into one list of points with a count for each, as Region::Polygons expects
// them. The fill mode in force now is used, not the one at the time of recording.
Region AreaOf(const Context& context, const std::vector<PathFigure>& path, const RECT* within = nullptr) {
    std::vector<POINT> points;
    std::vector<int> counts;
    for (const PathFigure& figure : path) {
        points.insert(points.end(), figure.points.begin(), figure.points.end());
        counts.push_back(static_cast<int>(figure.points.size()));
    }
    return Region::Polygons(points.data(), counts.data(), static_cast<int>(counts.size()),
                            context.state.polyFillMode == WINDING, within);
}

BOOL DrawPath(HDC dc, bool fill, bool stroke) {
    Context* const context = FindContext(dc);
    const std::vector<PathFigure> path = TakePath(context);
    if (path.empty())
        return FALSE;
    const Drawing drawing(context);
    Ink ink;
    if (drawing && fill && InkOfBrush(*context, *context->state.brush, context->state.rop, ink))
        Fill(*context, AreaOf(*context, path, &context->Clip().Bounds()), ink);
    for (const PathFigure& figure : path) {
        // When the path is filled as well, open figures are stroked as closed ones, so the outline
        // goes around the whole filled area.
        if (drawing && stroke)
            DrawPenLines(*context, figure.points.data(), static_cast<int>(figure.points.size()), figure.closed || fill);
    }
    return TRUE;
}

}  // namespace

BOOL SelectClipPath(HDC dc, int mode) {
    Context* const context = FindContext(dc);
    const std::vector<PathFigure> path = TakePath(context);
    if (path.empty())
        return FALSE;
    // The limit is the whole picture and not the present clip, as DrawPath uses, because some
    // modes make the clip larger.
    const RECT picture = context->pixels ? context->pixels->Bounds() : RECT{};
    Region area = AreaOf(*context, path, &picture);
    // The path was stored in picture coordinates, so the origin is taken off again before the
    // region is handed to ExtSelectClipRgn.
    area.Offset(-context->origin.x, -context->origin.y);
    const HRGN region = static_cast<HRGN>(Enter(new RegionObject(area)));
    const int kind = ExtSelectClipRgn(dc, region, mode);
    // The region was a helper for this call and is deleted whether or not the selection worked.
    DeleteObject(region);
    return kind != ERROR;
}

HRGN PathToRegion(HDC dc) {
    Context* const context = FindContext(dc);
    const std::vector<PathFigure> path = TakePath(context);
    if (path.empty())
        return nullptr;
    // No limit is given here, so parts of the path outside the picture are not cut off on that
    // account.
    Region area = AreaOf(*context, path);
    area.Offset(-context->origin.x, -context->origin.y);
    // The caller owns the new region and has to delete it.
    return static_cast<HRGN>(Enter(new RegionObject(area)));
}

BOOL StrokePath(HDC dc) {
    return DrawPath(dc, false, true);
}
BOOL FillPath(HDC dc) {
    return DrawPath(dc, true, false);
}
BOOL StrokeAndFillPath(HDC dc) {
    return DrawPath(dc, true, true);
}
