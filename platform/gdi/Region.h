#pragma once

#include <vector>

#include "platform/Types.h"

namespace gdi {

// A corner between pixels: the middle of pixel (0, 0) is (0.5, 0.5).
struct FinePoint {
    double x;
    double y;
};

// A set of pixels as a value. Held as rectangles in bands: from top to bottom, within a band from left to right,
// never touching sideways; equal sets have equal rectangles.
class Region {
public:
    Region() = default;
    Region(const RECT& rect);
    Region(int left, int top, int right, int bottom) : Region(RECT{left, top, right, bottom}) {}

    static Region FromRects(const RECT* rects, size_t count);
    static Region Ellipse(const RECT& rect);
    static Region RoundRect(const RECT& rect, int ellipseWidth, int ellipseHeight, const RECT* within = nullptr);
    // Several closed polygons, one after the other in `points`. Alternate fill, or winding.
    // Rows outside `within` are left out: whoever draws far beyond the picture names its clip.
    static Region Polygons(const POINT* points, const int* counts, int polygons, bool winding,
                           const RECT* within = nullptr);
    static Region Polygons(const FinePoint* points, const int* counts, int polygons, bool winding,
                           const RECT* within = nullptr);

    bool IsEmpty() const { return m_rects.empty(); }
    bool IsRect() const { return m_rects.size() == 1; }
    const RECT& Bounds() const { return m_bounds; }
    const std::vector<RECT>& Rects() const { return m_rects; }
    bool Contains(int x, int y) const;
    // Whether every pixel of the rectangle belongs to it.
    bool Covers(const RECT& rect) const;
    bool Touches(const RECT& rect) const;

    void Clear();
    void Offset(int dx, int dy);
    Region Moved(int dx, int dy) const;

    Region& operator|=(const Region& other);
    Region& operator&=(const Region& other);
    Region& operator-=(const Region& other);
    Region& operator^=(const Region& other);
    friend Region operator|(Region a, const Region& b) { return a |= b; }
    friend Region operator&(Region a, const Region& b) { return a &= b; }
    friend Region operator-(Region a, const Region& b) { return a -= b; }
    friend Region operator^(Region a, const Region& b) { return a ^= b; }
    bool operator==(const Region& other) const;

private:
    friend class RegionBuilder;
    std::vector<RECT> m_rects;
    RECT m_bounds{0, 0, 0, 0};
};

}  // namespace gdi
