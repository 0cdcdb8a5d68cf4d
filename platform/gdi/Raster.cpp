/*
 * Turns brushes and pens into marks on a context. A pen or brush first becomes an Ink: a colour or
 * pattern, and the raster operation that joins it with what is there. Fill lays ink on rectangles
 * and regions within the clip; DrawThinLine walks slanted or dashed lines pixel by pixel, and wide
 * pens become polygons joined into one region for Fill. On a page context, plain covering areas
 * and wide solid lines are handed to PageMarks instead. The dash position passes from line to line
 * through a counter that the caller keeps.
 */
#include "platform/gdi/Raster.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cwchar>

#include "platform/gdi/PageMarks.h"

namespace gdi {

// The four operations answered first set or keep the whole pixel, alpha included. The others work
// on the colour bits and keep the alpha that is there: R2_XORPEN of 0xFFFF0000 with 0xFF00FF00
// gives 0x00FFFF00, stored as 0xFFFFFF00. An unknown operation changes nothing.
uint32_t JoinPixels(int rop, uint32_t there, uint32_t with) {
    switch (rop) {
        case R2_BLACK:
            return 0xFF000000;
        case R2_WHITE:
            return 0xFFFFFFFF;
        case R2_COPYPEN:
            return with;
        case R2_NOP:
            return there;
        default:
            break;
    }
    uint32_t result = there;
    switch (rop) {
        case R2_NOTMERGEPEN:
            result = ~(there | with);
            break;
        case R2_MASKNOTPEN:
            result = there & ~with;
            break;
        case R2_NOTCOPYPEN:
            result = ~with;
            break;
        case R2_MASKPENNOT:
            result = with & ~there;
            break;
        case R2_NOT:
            result = ~there;
            break;
        case R2_XORPEN:
            result = there ^ with;
            break;
        case R2_NOTMASKPEN:
            result = ~(there & with);
            break;
        case R2_MASKPEN:
            result = there & with;
            break;
        case R2_NOTXORPEN:
            result = ~(there ^ with);
            break;
        case R2_MERGENOTPEN:
            result = there | ~with;
            break;
        case R2_MERGEPENNOT:
            result = with | ~there;
            break;
        case R2_MERGEPEN:
            result = there | with;
            break;
        default:
            break;
    }
    return (result & 0x00FFFFFF) | (there & 0xFF000000);
}

Ink InkOfColor(COLORREF color, int rop) {
    return {PixelFromColor(color), rop, nullptr, {0, 0}};
}

namespace {

// 8 rows of 8 bits; a set bit shows the brush's colour.
constexpr uint8_t c_hatches[6][8] = {
    {0, 0, 0, 0xFF, 0, 0, 0, 0},                       // horizontal
    {0x08, 0x08, 0x08, 0x08, 0x08, 0x08, 0x08, 0x08},  // vertical
    {0x80, 0x40, 0x20, 0x10, 0x08, 0x04, 0x02, 0x01},  // falling
    {0x01, 0x02, 0x04, 0x08, 0x10, 0x20, 0x40, 0x80},  // rising
    {0x08, 0x08, 0x08, 0xFF, 0x08, 0x08, 0x08, 0x08},  // cross
    {0x81, 0x42, 0x24, 0x18, 0x18, 0x24, 0x42, 0x81},  // diagonal cross
};

PixelsPtr HatchPattern(int hatch, uint32_t lines, uint32_t gaps) {
    auto pattern = MakePixels(8, 8);
    for (int y = 0; y < 8; ++y) {
        // The highest bit is the leftmost pixel. Gaps of 0 have no alpha, and PaintRow leaves such
        // pixels out.
        for (int x = 0; x < 8; ++x)
            pattern->Row(y)[x] = c_hatches[hatch][y] >> (7 - x) & 1 ? lines : gaps;
    }
    return pattern;
}

PixelsPtr InContextColors(const Pixels& blackAndWhite, uint32_t black, uint32_t white) {
    auto colored = MakePixels(blackAndWhite.Width(), blackAndWhite.Height());
    for (int y = 0; y < colored->Height(); ++y) {
        // The alpha is ignored: whatever is not pure black counts as white.
        for (int x = 0; x < colored->Width(); ++x)
            colored->Row(y)[x] = blackAndWhite.Row(y)[x] & 0xFFFFFF ? white : black;
    }
    return colored;
}

// A printer notes what simply covers the page.
bool IsNoted(const Context& context, const Ink& ink) {
    // Other operations depend on what lies below, and patterns may have gaps, so both are painted
    // as pixels.
    return context.page && !ink.pattern && ink.rop == R2_COPYPEN;
}

// The library fills wide characters, which have 32 bits too, several times as fast as the compiler's loop.
void FillRow(uint32_t* row, int count, uint32_t color) {
    constexpr int c_short = 16;  // here the call would cost more
    if (count < c_short)
        std::fill_n(row, count, color);
    else
        std::wmemset(reinterpret_cast<wchar_t*>(row), static_cast<wchar_t>(color), count);
}

void PaintRow(uint32_t* row, int x, int y, int count, const Ink& ink) {
    if (!ink.pattern) {
        if (ink.rop == R2_COPYPEN) {
            FillRow(row, count, ink.color);
            return;
        }
        for (int i = 0; i < count; ++i)
            row[i] = JoinPixels(ink.rop, row[i], ink.color);
        return;
    }
    const int width = ink.pattern->Width();
    const int height = ink.pattern->Height();
    // The second modulo keeps the index in range left of and above the origin: with a width of 8,
    // -3 % 8 is -3, plus 8 gives column 5.
    const uint32_t* const from = ink.pattern->Row(((y - ink.patternOrigin.y) % height + height) % height);
    int at = ((x - ink.patternOrigin.x) % width + width) % width;
    for (int i = 0; i < count; ++i) {
        // Pattern pixels without alpha let the ground show through.
        if (from[at] >> 24)
            row[i] = JoinPixels(ink.rop, row[i], from[at]);
        if (++at == width)
            at = 0;
    }
}

}  // namespace

// False means that there is nothing to paint; callers then leave the drawing out. `ink` is not
// changed in that case.
bool InkOfBrush(const Context& context, const BrushObject& brush, int rop, Ink& ink) {
    if (brush.style == BS_NULL)
        return false;
    ink.rop = rop;
    ink.color = PixelFromColor(brush.followsContext ? context.state.brushColor : brush.color);
    ink.pattern = nullptr;
    // The brush origin counts from the context's origin, while PaintRow works with positions in
    // the pixel block.
    ink.patternOrigin = {context.state.brushOrigin.x + context.origin.x,
                         context.state.brushOrigin.y + context.origin.y};
    const uint32_t back = PixelFromColor(context.state.backColor);
    if (brush.style == BS_HATCHED) {
        ink.pattern = HatchPattern(brush.hatch, ink.color, context.state.backMode == OPAQUE ? back : 0);
    } else if (brush.pattern) {
        // A monochrome pattern takes its colours from the context at the time of use: black
        // becomes the text colour, white the background colour.
        ink.pattern = brush.monochrome ? InContextColors(*brush.pattern, PixelFromColor(context.state.textColor), back)
                                       : brush.pattern;
    }
    return true;
}

bool InkOfBrush(const Context& context, HBRUSH handle, int rop, Ink& ink) {
    const auto number = reinterpret_cast<uintptr_t>(handle);
    // Small numbers are no handles but a system colour plus one: 6 stands for GetSysColor(5). Zero
    // is left to Find.
    if (number > 0 && number <= COLOR_MENUBAR + 1) {
        ink = InkOfColor(GetSysColor(static_cast<int>(number) - 1), rop);
        return true;
    }
    const auto* const brush = static_cast<BrushObject*>(Find(handle, Kind::Brush));
    return brush && InkOfBrush(context, *brush, rop, ink);
}

bool InkOfPen(const Context& context, Ink& ink) {
    const PenObject& pen = *context.state.pen;
    if (pen.style == PS_NULL)
        return false;
    ink = InkOfColor(pen.followsContext ? context.state.penColor : pen.color, context.state.rop);
    return true;
}

void Fill(Context& context, const RECT& rect, const Ink& ink) {
    RECT part;
    if (!IntersectRect(&part, &rect, &context.Clip().Bounds()))
        return;
    // The clip goes along with the area, since the pixel loop below, which would cut it off, is
    // not reached.
    if (IsNoted(context, ink))
        return context.page->AddArea(context.Clip() & Region(part), ink.color);
    context.Touch(part);
    Pixels& pixels = *context.pixels;
    for (const RECT& clip : context.Clip().Rects()) {
        // Relies on the clip's rectangles being ordered from top to bottom: once one starts below
        // the target, so do the rest.
        if (clip.top >= rect.bottom)
            break;
        if (!IntersectRect(&part, &rect, &clip))
            continue;
        for (int y = part.top; y < part.bottom; ++y)
            PaintRow(pixels.Row(y) + part.left, part.left, y, part.right - part.left, ink);
    }
}

void Fill(Context& context, const Region& region, const Ink& ink) {
    // Noted as one area; going through the rectangles below would note each of them separately.
    if (IsNoted(context, ink))
        return context.page->AddArea(context.Clip() & region, ink.color);
    for (const RECT& rect : region.Rects())
        Fill(context, rect, ink);
}

namespace {

// The bits used of each mask in DashesOf. Every pattern there repeats after 24 pixels or a divisor
// of it.
constexpr int c_dashPeriod = 24;

// Which pixels a dashed pen of one pixel draws, the lowest bit first; 0: the pen draws all.
uint32_t DashesOf(int style) {
    // Read from the right: PS_DASH draws 18 pixels and skips 6, PS_DASHDOT draws 9, skips 6, draws
    // 3 and skips 6.
    switch (style) {
        case PS_DASH:
            return 0b000000'111111'111111'111111;
        case PS_DOT:
            return 0b000111'000111'000111'000111;
        case PS_DASHDOT:
            return 0b000000'111000'000111'111111;
        case PS_DASHDOTDOT:
            return 0b000111'000111'000111'111111;
        case PS_ALTERNATE:
            return 0b010101'010101'010101'010101;
        default:
            return 0;
    }
}

// A line walked along its longer side: `major` counts the pixels, `minor` follows.
struct Steps {
    POINT from;
    int count;      // pixels without the last point
    int majorSign;  // direction of the longer side
    int64_t minor;  // signed length of the shorter side
    bool steep;
    int64_t part = 0, whole;  // what the walk has of the next pixel across, and what makes one

    Steps(POINT a, POINT b) : from(a) {
        const int dx = b.x - a.x;
        const int dy = b.y - a.y;
        steep = std::abs(dy) > std::abs(dx);
        const int major = steep ? dy : dx;
        count = std::abs(major);
        majorSign = major < 0 ? -1 : 1;
        minor = steep ? dx : dy;
        // Positions across are counted in units of 1 / (2 * count) pixel, so the walk needs no
        // fractions and halves stay exact. 64 bits, because GoTo multiplies two lengths.
        whole = 2 * static_cast<int64_t>(count);
    }
    // Half a pixel rounds down or left, whichever way the line is drawn: both ways cover the same pixels.
    POINT GoTo(int i) {
        // Adding count - 1, just under half a pixel, makes exact halves round down. From (0, 0) to
        // (4, 2) `whole` is 8: step 1 gives 4 + 3 = 7, so across is 0; step 2 gives 11, so across
        // is 1 with 3 left over. The count must not be 0 here, as `whole` is the divisor.
        const int64_t parts = 2 * minor * i + count - 1;
        part = (parts % whole + whole) % whole;
        const int along = majorSign * i, across = static_cast<int>((parts - part) / whole);
        return steep ? POINT{from.x + across, from.y + along} : POINT{from.x + along, from.y + across};
    }
    // Goes on by one pixel. How far across it lies: -1, 0 or 1.
    int Next() {
        // The shorter side is at most as long as the longer one, so a step adds at most one
        // `whole` and a single correction is enough. After part 7 in the example above, adding 4
        // gives 11: one across, 3 left.
        part += 2 * minor;
        if (part >= 0 && part < whole)
            return 0;
        const int across = part < 0 ? -1 : 1;
        part -= across * whole;
        return across;
    }
};

void DrawStepsInside(Context& context, Steps steps, const RECT& clip, const Ink& ink, uint32_t dashes, int dash,
                     const Ink& gaps) {
    const int start = steps.steep ? steps.from.y : steps.from.x;
    const int low = steps.steep ? clip.top : clip.left;
    const int high = steps.steep ? clip.bottom : clip.right;
    // The range of steps whose position along the line is inside the clip. Walking backwards from
    // 10 with a clip from 4 to 8, first is 10 - 8 + 1 = 3 (pixel 7) and last is 10 - 4 + 1 = 7, so
    // step 6 on pixel 4 is the final one. The line's own count limits this, which leaves out its
    // end point.
    const int first = max(0, steps.majorSign > 0 ? low - start : start - high + 1);
    const int last = min(steps.count, steps.majorSign > 0 ? high - start : start - low + 1);
    if (first >= last)
        return;
    // Jumps straight to the first step inside. The result depends on the step number alone, so a
    // line cut by several clip rectangles shows the same pixels as an uncut one.
    const POINT at = steps.GoTo(first);
    const ptrdiff_t right = 1, down = context.pixels->Stride();
    const ptrdiff_t along = steps.majorSign * (steps.steep ? down : right), across = steps.steep ? right : down;
    uint32_t* pixel = context.pixels->Row(at.y) + at.x;  // outside the clip there may be none
    const int nearest = steps.steep ? clip.left : clip.top, farthest = steps.steep ? clip.right : clip.bottom;
    int place = steps.steep ? at.x : at.y;
    const Ink inks[] = {gaps, ink};
    // Skipped steps count too, so the dashes do not shift with the clip.
    int dot = (dash + first) % c_dashPeriod;
    for (int i = first; i < last; ++i, pixel += along) {
        // Only the longer direction was limited above. Across, the line may enter and leave the
        // clip, so the pointer moves on but is used only inside.
        if (place >= nearest && place < farthest) {
            const Ink& used = inks[dashes >> dot & 1];
            if (used.rop == R2_COPYPEN)
                *pixel = used.color;
            else if (used.rop != R2_NOP)
                *pixel = JoinPixels(used.rop, *pixel, used.color);
        }
        if (++dot == c_dashPeriod)
            dot = 0;
        if (const int turn = steps.Next()) {
            place += turn;
            pixel += turn * across;
        }
    }
}

// Limits coordinates so that differences stay within 2^25: they fit into an int, and the products
// in Steps, at most about 2^51, fit into 64 bits.
constexpr int c_farAway = 1 << 24;
POINT Near(POINT point) {
    return {std::clamp(point.x, -c_farAway, c_farAway), std::clamp(point.y, -c_farAway, c_farAway)};
}

}  // namespace

void DrawThinLine(Context& context, POINT from, POINT to, const Ink& ink, int style, int& dash) {
    from = Near(from);
    to = Near(to);
    const uint32_t dashes = DashesOf(style);
    if (!dashes && (from.x == to.x || from.y == to.y)) {
        // Without the last point, from whichever end it starts.
        RECT rect{min(from.x, to.x), min(from.y, to.y), max(from.x, to.x), max(from.y, to.y)};
        if (from.x == to.x && from.y == to.y)
            return;
        if (from.y == to.y) {
            rect.bottom++;
            // Shifts by one pixel when drawn to the left: from 5 to 2 the rectangle is 2 to 5, but
            // pixels 5, 4 and 3 are wanted, which is 3 to 6.
            OffsetRect(&rect, to.x < from.x, 0);
        } else {
            rect.right++;
            OffsetRect(&rect, 0, to.y < from.y);
        }
        Fill(context, rect, ink);
        return;
    }
    const Steps steps(from, to);
    RECT box{min(from.x, to.x), min(from.y, to.y), max(from.x, to.x) + 1, max(from.y, to.y) + 1};
    // The gaps of a dashed line show the background colour in OPAQUE mode and otherwise stay as
    // they are.
    const Ink gaps = InkOfColor(context.state.backColor, context.state.backMode == OPAQUE ? ink.rop : R2_NOP);
    if (IntersectRect(&box, &box, &context.Clip().Bounds())) {
        context.Touch(box);
        for (const RECT& clip : context.Clip().Rects()) {
            RECT common;
            // Each part gets the same `dash`; it moves on once, after all of them.
            if (IntersectRect(&common, &clip, &box))
                DrawStepsInside(context, steps, common, ink, dashes ? dashes : ~0u, dash, gaps);
        }
    }
    // The next side goes on in the pattern where this one stopped, even if nothing of it was
    // visible: from 20, a side of 10 pixels leads to 6.
    if (dashes)
        dash = (dash + steps.count) % c_dashPeriod;
}

namespace {

// Shapes that are filled together; all turn the same way, so that they join where they overlap.
struct Shapes {
    std::vector<FinePoint> corners;
    std::vector<int> counts;

    void Add(std::initializer_list<FinePoint> shape) {
        corners.insert(corners.end(), shape);
        counts.push_back(static_cast<int>(shape.size()));
    }
    void AddStroke(FinePoint a, FinePoint b, double half) {
        const double length = std::hypot(b.x - a.x, b.y - a.y);
        if (length == 0)
            return;
        // (nx, ny) stands at right angles to the line and is half a width long. From (0, 0) to (4,
        // 0) with half 1 it is (0, -1), and the corners turn the same way as those of AddDot.
        const double nx = (b.y - a.y) / length * half;
        const double ny = (a.x - b.x) / length * half;
        Add({{a.x + nx, a.y + ny}, {b.x + nx, b.y + ny}, {b.x - nx, b.y - ny}, {a.x - nx, a.y - ny}});
    }
    // Ends and joints; up to three pixels a round pen is a square one.
    void AddDot(FinePoint at, double half) {
        if (half <= 1.5) {
            Add({{at.x - half, at.y - half},
                 {at.x + half, at.y - half},
                 {at.x + half, at.y + half},
                 {at.x - half, at.y + half}});
            return;
        }
        // Growing angles give the same turn as the square above.
        constexpr int c_corners = 16;
        for (int i = 0; i < c_corners; ++i)
            corners.push_back(
                {at.x + half * std::cos(2 * M_PI * i / c_corners), at.y + half * std::sin(2 * M_PI * i / c_corners)});
        counts.push_back(c_corners);
    }
    Region Joined(const RECT* within) const {
        return Region::Polygons(corners.data(), counts.data(), static_cast<int>(counts.size()), true, within);
    }
};

// The line of a wide pen runs through the middle of its pixels, or between them when its width is even.
std::vector<FinePoint> MiddleLine(const POINT* points, int count, bool closed, int width) {
    // Width 3 at x 10 runs along 10.5 and covers 9 to 12, pixels 9, 10 and 11. Width 2 runs along
    // 10 and covers pixels 9 and 10.
    const double offset = width % 2 ? 0.5 : 0;
    std::vector<FinePoint> line;
    for (int i = 0; i < count; ++i) {
        const POINT at = Near(points[i]);
        line.push_back({at.x + offset, at.y + offset});
    }
    // Repeating the first point makes the closing side an ordinary one for the callers.
    if (closed && count)
        line.push_back(line.front());
    return line;
}

// From where to where a line runs within reach of a rectangle, in parts of its length.
std::pair<double, double> PartNear(FinePoint a, FinePoint b, const RECT& rect, double reach) {
    double first = 0, last = 1;
    // Cuts the part down for one axis. From 0 to 100 with limits 35 and 65 it leaves 0.35 to 0.65;
    // min and max make the direction irrelevant.
    const auto narrow = [&](double from, double to, double low, double high) {
        if (from == to) {
            // A side that runs along the other axis is either wholly within these limits or not at
            // all. Setting last to 0 makes the result empty, as first is at least 0.
            last = from < low || from > high ? 0 : last;
            return;
        }
        const double one = (low - from) / (to - from), other = (high - from) / (to - from);
        first = max(first, min(one, other));
        last = min(last, max(one, other));
    };
    narrow(a.x, b.x, rect.left - reach, rect.right + reach);
    narrow(a.y, b.y, rect.top - reach, rect.bottom + reach);
    return {first, last};
}

// Lengths of strokes and gaps in turn.
struct DashPattern {
    int count;
    int lengths[6];
    int total;
};

// Strokes and gaps of a wide pen, in widths.
Region WideDashes(const std::vector<FinePoint>& line, int width, int style, const RECT& within) {
    static constexpr DashPattern c_dash{2, {3, 1}, 4}, c_dot{2, {1, 1}, 2}, c_dashDot{4, {3, 1, 1, 1}, 6},
        c_dashDotDot{6, {3, 1, 1, 1, 1, 1}, 8};
    const DashPattern& pattern = style == PS_DASH         ? c_dash
                                 : style == PS_DASHDOT    ? c_dashDot
                                 : style == PS_DASHDOTDOT ? c_dashDotDot
                                                          : c_dot;
    Shapes shapes;
    const double period = pattern.total * width;
    double walked = 0;  // into the pattern, at the start of a side
    for (size_t i = 0; i + 1 < line.size(); ++i) {
        const FinePoint a = line[i];
        const FinePoint b = line[i + 1];
        const double length = std::hypot(b.x - a.x, b.y - a.y);
        const auto at = [&](double far) {
            return FinePoint{a.x + (b.x - a.x) * far / length, a.y + (b.y - a.y) * far / length};
        };
        // Only dashes near the clip become polygons, so a very long line costs no more than its
        // visible part. The reach of a full width is ample for strokes that extend half a width to
        // each side.
        const auto [first, last] = PartNear(a, b, within, width);
        // The last start of the pattern at or before the visible part, measured from the side's
        // start. With width 2, PS_DASH has a period of 8; at 50 along the side and 3 walked
        // before, that is floor(53 / 8) * 8 - 3 = 45. The stroke runs to 51, the gap to 53.
        double start = std::floor((first * length + walked) / period) * period - walked;
        for (int piece = 0; first < last && start < last * length; piece = (piece + 1) % pattern.count) {
            const double end = start + pattern.lengths[piece] * width;
            // Even pieces are strokes. One begun on the side before has a negative start and is
            // cut at the corner, as is one that runs past the end.
            if (piece % 2 == 0 && end > 0)
                shapes.AddStroke(at(max(start, 0.0)), at(min(end, length)), width / 2.0);
            start = end;
        }
        walked = std::fmod(walked + length, period);
    }
    return shapes.Joined(&within);
}

}  // namespace

Region WideLine(const POINT* points, int count, bool closed, int width, const RECT* within) {
    const std::vector<FinePoint> line = MiddleLine(points, count, closed, width);
    Shapes shapes;
    for (size_t i = 0; i < line.size(); ++i) {
        // A dot on every point rounds the ends and fills the wedge that two strokes leave open at
        // a corner.
        shapes.AddDot(line[i], width / 2.0);
        if (i)
            shapes.AddStroke(line[i - 1], line[i], width / 2.0);
    }
    return shapes.Joined(within);
}

void DrawPenLines(Context& context, const POINT* points, int count, bool closed) {
    Ink ink;
    if (count < 2 || !InkOfPen(context, ink))
        return;
    const PenShape pen = context.Pen();
    // A solid wide line is noted as a line with its width, not as an area. Dashed ones go on below
    // and reach the page as a region through Fill.
    if (pen.width > 1 && !DashesOf(pen.style) && IsNoted(context, ink)) {
        std::vector<POINT> line(count);
        std::transform(points, points + count, line.begin(), Near);
        return context.page->AddLine({std::move(line), closed, pen.width}, ink.color, context.Clip());
    }
    if (pen.width > 1) {
        if (DashesOf(pen.style))
            Fill(
                context,
                WideDashes(MiddleLine(points, count, closed, pen.width), pen.width, pen.style, context.Clip().Bounds()),
                ink);
        else
            Fill(context, WideLine(points, count, closed, pen.width, &context.Clip().Bounds()), ink);
        return;
    }
    // Each side leaves out its last point and the next one starts there, so a corner is not drawn
    // twice, which would show with R2_XORPEN. An open line ends before its last point.
    // context.dash carries the pattern around the corners.
    for (int i = 0; i + 1 < count; ++i)
        DrawThinLine(context, points[i], points[i + 1], ink, pen.style, context.dash);
    if (closed)
        DrawThinLine(context, points[count - 1], points[0], ink, pen.style, context.dash);
}

}  // namespace gdi
