/*
 * Draws shapes into a picture held as premultiplied pixels. Round and Draw describe a shape as a
 * signed distance, negative inside, and Cover turns that into smooth edges through Blend. Fill and
 * Arrow set whole pixels instead. Each drawing call lies over the earlier ones and answers the
 * sheet itself, so calls can be chained and their order counts.
 */
#include "skin/draw/Sheet.h"

#include <algorithm>
#include <cmath>

namespace {

// In units of the icon's own grid, so it grows with the scale in Draw.
constexpr double c_iconLine = 1.2;

double ToSegment(Dot at, Dot a, Dot b) {
    const double dx = b.x - a.x, dy = b.y - a.y, squared = dx * dx + dy * dy;
    // The nearest point stays between the ends. Two equal dots give share 0 and so the distance to
    // that dot, without a division by zero.
    const double share = squared ? std::clamp(((at.x - a.x) * dx + (at.y - a.y) * dy) / squared, 0.0, 1.0) : 0;
    return std::hypot(at.x - a.x - share * dx, at.y - a.y - share * dy);
}

// Without segments the distance stays infinite and nothing is drawn. A filled icon needs closed
// lines, the last dot repeating the first.
double ToIcon(Dot at, const Icon& icon) {
    double nearest = HUGE_VAL;
    bool isInside = false;
    for (const std::vector<Dot>& line : icon.lines) {
        for (size_t i = 1; i < line.size(); ++i) {
            const Dot a = line[i - 1], b = line[i];
            nearest = std::min(nearest, ToSegment(at, a, b));
            // Counts crossings to the right of the dot. Level edges never pass the first test, so
            // the division is by a nonzero height. All lines share one count, so a line within
            // another cuts a hole.
            if ((a.y > at.y) != (b.y > at.y) && at.x < a.x + (at.y - a.y) * (b.x - a.x) / (b.y - a.y))
                isInside = !isInside;
        }
    }
    return !icon.isFilled ? nearest - c_iconLine / 2 : isInside ? -nearest : nearest;
}

}  // namespace

Sheet::Sheet(int width, int height, Argb ground) : m_pixels(gdi::MakePixels(width, height)) {
    // Cleared first, because a see-through ground is blended with what is there.
    m_pixels->Fill(0);
    Fill(0, 0, width, height, ground);
}

// Takes a plain colour and stores it premultiplied: 0x80FFFFFF on an empty pixel becomes
// 0x80808080. The caller keeps x and y inside the sheet.
void Sheet::Blend(int x, int y, Argb color, double coverage) {
    const double alpha = (color >> 24) / 255.0 * coverage;
    uint32_t& pixel = m_pixels->Row(y)[x];
    uint32_t result = 0;
    for (const int shift : {0, 8, 16, 24}) {
        const double over = (shift == 24 ? 255 : color >> shift & 0xFF) * alpha;
        result |= static_cast<uint32_t>(std::lround(over + (pixel >> shift & 0xFF) * (1 - alpha))) << shift;
    }
    pixel = result;
}

Sheet& Sheet::Fill(int x, int y, int width, int height, Argb color) {
    // Parts outside the sheet are cut off, and a width or height of 0 or less draws nothing.
    for (int row = std::max(y, 0); row < std::min(y + height, Height()); ++row) {
        for (int column = std::max(x, 0); column < std::min(x + width, Width()); ++column) {
            if (color >> 24 == 0xFF)
                m_pixels->Row(row)[column] = color;
            else if (color >> 24)
                Blend(column, row, color, 1);
        }
    }
    return *this;
}

Sheet& Sheet::Cover(Argb color, const std::function<double(Dot)>& distance) {
    for (int y = 0; y < Height(); ++y) {
        for (int x = 0; x < Width(); ++x) {
            // Measured at the pixel's centre: an edge on a whole coordinate is 0.5 away on both
            // sides, which gives 1 inside, 0 outside and thus no blur.
            if (const double coverage = 0.5 - distance({x + 0.5, y + 0.5}); coverage > 0)
                Blend(x, y, color, std::min(coverage, 1.0));
        }
    }
    return *this;
}

Sheet& Sheet::Round(double x, double y, double width, double height, double radius, Argb color) {
    return Cover(color, [=](Dot at) {
        // How far the dot lies beyond the rectangle shrunk by the radius. Only where both are
        // positive does the round corner count.
        const double dx = std::abs(at.x - x - width / 2) - width / 2 + radius;
        const double dy = std::abs(at.y - y - height / 2) - height / 2 + radius;
        return (dx > 0 && dy > 0 ? std::hypot(dx, dy) : std::max(dx, dy)) - radius;
    });
}

Sheet& Sheet::Framed(double x, double y, double width, double height, double radius, Argb edge, Argb fill) {
    // The inner radius is one less, so the edge keeps its width around the corners. It lies under
    // the fill and shows through one that is not opaque.
    return Round(x, y, width, height, radius, edge)
        .Round(x + 1, y + 1, width - 2, height - 2, std::max(radius - 1, 0.0), fill);
}

Sheet& Sheet::Draw(const Icon& icon, double x, double y, Argb color, double scale) {
    // Measured on the icon's grid, then scaled back to pixels, so the smoothing stays one pixel
    // wide at each scale.
    return Cover(color, [&](Dot at) { return ToIcon({(at.x - x) / scale, (at.y - y) / scale}, icon) * scale; });
}

Sheet& Sheet::Arrow(Way way, int middleX, int middleY, Argb color) {
    constexpr const char* c_rows[] = {"x.....x", "xx...xx", ".xx.xx.", "..xxx..", "...x..."};
    const bool isUpright = way == Way::Up || way == Way::Down;
    for (int row = 0; row < 5; ++row) {
        // Down and Right put the tip, row 4, at +2; Up and Left turn the order round.
        const int along = way == Way::Down || way == Way::Right ? row - 2 : 2 - row;
        for (int across = -3; across <= 3; ++across) {
            if (c_rows[row][across + 3] == 'x')
                Fill(middleX + (isUpright ? across : along), middleY + (isUpright ? along : across), 1, 1, color);
        }
    }
    return *this;
}

// Swaps x and y, which mirrors rather than rotates: the upper left corner stays.
Sheet Sheet::Turned() const {
    Sheet turned(Height(), Width());
    for (int y = 0; y < Height(); ++y) {
        for (int x = 0; x < Width(); ++x)
            turned.m_pixels->Row(x)[y] = m_pixels->Row(y)[x];
    }
    return turned;
}

Sheet Sheet::UpsideDown() const {
    Sheet flipped(Width(), Height());
    for (int y = 0; y < Height(); ++y)
        std::copy_n(m_pixels->Row(y), Width(), flipped.m_pixels->Row(Height() - 1 - y));
    return flipped;
}
