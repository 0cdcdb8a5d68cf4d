/*
 * Turns bars and values into pixels and back, and cuts lines to the plot. XOf and YOf round
 * through Whole, and BarFromX searches over XOf itself, so both directions agree. The clipping
 * methods share Clip and differ in the stretch of t they allow: 0 to 1 for a segment, 0 onwards
 * for a ray, both ways for a line.
 */
#include "charts/drawtools/ToolArea.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double c_farthest = 1e7;  // sums and differences of pixels stay inside 32 bits
// A whole pixel that was worked out backwards stays that pixel, also where prices were rounded otherwise then.
constexpr double c_slack = 1e-3;
constexpr double c_endless = 1e12;

int Whole(double pixel) {
    // Converting NaN or a huge double to int is undefined, hence the test and the clamp. The slack
    // turns 99.9995 into 100 where truncation would give 99.
    return std::isnan(pixel) ? 0 : static_cast<int>(std::clamp(pixel + c_slack, -c_farthest, c_farthest));
}

// Narrows the stretch first..last of start + t * step to what lies between low and high.
bool Narrow(double start, double step, double low, double high, double& first, double& last) {
    // Without movement the start alone decides, and a division by zero is avoided.
    if (step == 0)
        return start >= low && start <= high;
    // From 0 in steps of 10, the range 20 to 50 gives t from 2 to 5. A negative step swaps the
    // two, so they are sorted below.
    const double one = (low - start) / step, other = (high - start) / step;
    first = std::max(first, std::min(one, other));
    last = std::min(last, std::max(one, other));
    return first <= last;
}

}  // namespace

int CToolArea::XOf(int bar) const {
    return Whole(static_cast<float>(bar - firstBar + 1) * barWidth + static_cast<float>(plot.left));
}

int CToolArea::YOf(double value) const {
    if (highest <= lowest)
        return plot.bottom;
    // Such a value has no logarithm and goes far below the plot.
    if (logarithmic && value <= 0)
        return Whole(c_farthest);
    // On a logarithmic axis from 10 to 1000, the value 100 lies at half height.
    const double part =
        logarithmic ? std::log(value / lowest) / std::log(highest / lowest) : (value - lowest) / (highest - lowest);
    return Whole(plot.bottom - part * plot.Height());
}

// Finds the first bar whose pixel is not left of x. With bars at 10, 20 and 30, x = 15 gives bar
// 1, and anything beyond 30 gives the last bar.
int CToolArea::BarFromX(int x) const {
    int low = 0, high = barCount - 1;
    while (low < high) {
        const int middle = (low + high) / 2;
        if (XOf(middle) >= x)
            high = middle;
        else
            low = middle + 1;
    }
    return high;
}

double CToolArea::ValueFromY(double y) const {
    // A plot without height gives the lowest value.
    const double part = plot.Height() > 0 ? (plot.bottom - y) / plot.Height() : 0;
    return logarithmic ? lowest * std::pow(highest / lowest, part) : lowest + (highest - lowest) * part;
}

int CToolArea::OutCode(CPoint point) const {
    return (point.x < plot.left ? leftOf : 0) | (point.x > plot.right ? rightOf : 0) |
           (point.y < plot.top ? above : 0) | (point.y > plot.bottom ? below : 0);
}

std::optional<PixelLine> CToolArea::Clip(CPoint start, double dx, double dy, double first, double last) const {
    // Both axes narrow the same stretch; if nothing remains, the line misses the plot.
    if (!Narrow(start.x, dx, plot.left, plot.right, first, last) ||
        !Narrow(start.y, dy, plot.top, plot.bottom, first, last))
        return {};
    const auto at = [&](double t) { return CPoint(Whole(start.x + t * dx), Whole(start.y + t * dy)); };
    return PixelLine{at(first), at(last)};
}

std::optional<PixelLine> CToolArea::ClipSegment(CPoint from, CPoint to) const {
    return Clip(from, to.x - from.x, to.y - from.y, 0, 1);
}

std::optional<PixelLine> CToolArea::ClipRay(CPoint from, double dx, double dy) const {
    return Clip(from, dx, dy, 0, c_endless);
}

// Two points on one pixel give a level line, which can still be seen and grabbed.
std::optional<PixelLine> CToolArea::ClipLine(CPoint one, CPoint other) const {
    return one == other ? Level(one.y) : Clip(one, other.x - one.x, other.y - one.y, -c_endless, c_endless);
}

std::optional<PixelLine> CToolArea::Level(int y) const {
    return ClipSegment({plot.left, y}, {plot.right, y});
}

bool IsInHitBand(const PixelLine& line, CPoint point) {
    const double dx = line.to.x - line.from.x, dy = line.to.y - line.from.y, length = std::hypot(dx, dy);
    if (length == 0)
        return false;
    const double x = point.x - line.from.x, y = point.y - line.from.y;
    const double along = (x * dx + y * dy) / length, across = std::fabs(x * dy - y * dx) / length;
    // Level and upright lines can be grabbed within 4 pixels, slanted ones within 20, but not
    // beyond their ends.
    return along >= 0 && along <= length && across <= (dx == 0 || dy == 0 ? 4 : 20);
}
