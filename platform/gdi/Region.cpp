/*
 * Keeps a set of pixels as rectangles in bands: those of a band share top and bottom, bands run
 * downwards, and pieces in a band run from left to right without touching. Set operations walk two
 * such lists together, while rounded shapes and polygons are worked out row by row from the
 * middles of pixels. Both ways feed RegionBuilder, which brings the result into this one form and
 * takes its bounds. The operators try the bounds first and join band by band only when these don't
 * settle the answer.
 */
#include "platform/gdi/Region.h"

#include <algorithm>
#include <cmath>

namespace gdi {

// Puts a region together from top to bottom: joins touching pieces of a band and equal bands below each other.
class RegionBuilder {
public:
    explicit RegionBuilder(size_t expected = 0) { m_rects.reserve(expected); }

    // Bands must come from top to bottom without overlap, and each needs its EndBand before the
    // next begins, as joining looks only at the band before.
    void BeginBand(int top, int bottom) {
        m_top = top;
        m_bottom = bottom;
        m_band = m_rects.size();
    }
    // Pieces come from left to right.
    void Add(int left, int right) {
        if (left >= right)
            return;
        // Only pieces of this band count, hence the check against m_band. The larger right edge is
        // kept because the new piece may end inside the last one: 0 to 9 and then 3 to 5 stays 0
        // to 9.
        if (m_rects.size() > m_band && m_rects.back().right >= left) {
            m_rects.back().right = max<LONG>(m_rects.back().right, right);
            return;
        }
        m_rects.push_back({left, m_top, right, m_bottom});
    }
    void EndBand() {
        const size_t count = m_rects.size() - m_band;
        // The first band finds m_band equal to m_previous, so the counts differ and nothing is
        // compared. After a gap the bottom doesn't meet m_top, and equal bands stay apart.
        if (count && count == m_band - m_previous && m_rects[m_previous].bottom == m_top && SamePieces(count)) {
            for (size_t i = m_previous; i < m_band; ++i)
                m_rects[i].bottom = m_bottom;
            // The band above now reaches down over this one, so the new pieces go. m_previous
            // stays, and a third equal band can join as well.
            m_rects.resize(m_band);
            return;
        }
        if (count)
            m_previous = m_band;
    }
    Region Take() {
        Region region;
        region.m_rects = std::move(m_rects);
        if (!region.m_rects.empty()) {
            // Top and bottom come from the first and last piece because bands are in order; left
            // and right can lie in any band.
            RECT bounds = region.m_rects.front();
            for (const RECT& rect : region.m_rects) {
                bounds.left = min(bounds.left, rect.left);
                bounds.right = max(bounds.right, rect.right);
            }
            bounds.bottom = region.m_rects.back().bottom;
            region.m_bounds = bounds;
        }
        return region;
    }

private:
    bool SamePieces(size_t count) const {
        for (size_t i = 0; i < count; ++i) {
            if (m_rects[m_previous + i].left != m_rects[m_band + i].left ||
                m_rects[m_previous + i].right != m_rects[m_band + i].right)
                return false;
        }
        return true;
    }

    std::vector<RECT> m_rects;
    size_t m_band = 0;
    // Where the last band with pieces begins; empty bands leave it alone.
    size_t m_previous = 0;
    int m_top = 0;
    int m_bottom = 0;
};

namespace {

enum class Join { Or, And, Minus, Xor };

constexpr bool Belongs(Join join, bool inA, bool inB) {
    switch (join) {
        case Join::Or:
            return inA || inB;
        case Join::And:
            return inA && inB;
        case Join::Minus:
            return inA && !inB;
        case Join::Xor:
            return inA != inB;
    }
    return false;
}

// The pieces of a band, walked edge by edge.
struct Edges {
    const RECT* at;
    const RECT* end;
    bool inside = false;

    bool AtEnd() const { return at == end; }
    int Next() const { return inside ? at->right : at->left; }
    void Pass() {
        if (inside)
            ++at;
        inside = !inside;
    }
};

// Stops at each edge of either band and asks whether the pixels from there on belong. For Xor of 0
// to 10 and 5 to 15 it starts at 0, closes at 5, starts at 10 and closes at 15. Past the last edge
// both are outside, which belongs to no join, so the last piece gets closed.
void JoinBand(RegionBuilder& builder, Join join, Edges a, Edges b) {
    bool was = false;
    int start = 0;
    while (!a.AtEnd() || !b.AtEnd()) {
        const int x = a.AtEnd() ? b.Next() : b.AtEnd() ? a.Next() : min(a.Next(), b.Next());
        // Takes every edge at x before asking, so that rectangles that meet there don't cause a
        // break.
        while (!a.AtEnd() && a.Next() == x)
            a.Pass();
        while (!b.AtEnd() && b.Next() == x)
            b.Pass();
        const bool is = Belongs(join, a.inside, b.inside);
        if (is == was)
            continue;
        if (is)
            start = x;
        else
            builder.Add(start, x);
        was = is;
    }
}

const RECT* BandEnd(const RECT* at, const RECT* end) {
    const RECT* next = at;
    while (next != end && next->top == at->top)
        ++next;
    return next;
}

// Cuts the height at each top and bottom of either list, so that within a strip both are
// unchanging. Bands at 0 to 10 and 5 to 15 give strips 0 to 5, 5 to 10 and 10 to 15. Both lists
// must already be in bands.
Region Joined(Join join, const std::vector<RECT>& first, const std::vector<RECT>& second) {
    RegionBuilder builder(first.size() + second.size());
    const RECT* a = first.data();
    const RECT* const endA = a + first.size();
    const RECT* b = second.data();
    const RECT* const endB = b + second.size();
    const RECT* bandA = BandEnd(a, endA);
    const RECT* bandB = BandEnd(b, endB);
    // An empty list counts as starting at the largest number, so the other one sets the first row.
    int y = min(a == endA ? INT32_MAX : a->top, b == endB ? INT32_MAX : b->top);
    while (a != endA || b != endB) {
        const bool inA = a != endA && a->top <= y;
        const bool inB = b != endB && b->top <= y;
        int next = INT32_MAX;
        if (a != endA)
            next = min<int>(next, inA ? a->bottom : a->top);
        if (b != endB)
            next = min<int>(next, inB ? b->bottom : b->top);
        if (inA || inB) {
            builder.BeginBand(y, next);
            // A list without a band in this strip is passed as an empty range, from `a` to `a`.
            JoinBand(builder, join, {a, inA ? bandA : a}, {b, inB ? bandB : b});
            builder.EndBand();
        }
        y = next;
        if (a != endA && a->bottom <= y) {
            a = bandA;
            bandA = BandEnd(a, endA);
        }
        if (b != endB && b->bottom <= y) {
            b = bandB;
            bandB = BandEnd(b, endB);
        }
    }
    return builder.Take();
}

// Half the width of an ellipse of half axes a and b at a height y above its centre.
double HalfWidth(double a, double b, double y) {
    const double part = 1.0 - (y / b) * (y / b);
    // A height beyond the ellipse would give the root of a negative number, hence 0. For half axes
    // of 5 a height of 3 gives 5 * sqrt(0.64) = 4.
    return part > 0 ? a * std::sqrt(part) : 0;
}

}  // namespace

Region::Region(const RECT& rect) {
    if (IsRectEmpty(&rect))
        return;
    m_rects.push_back(rect);
    m_bounds = rect;
}

Region Region::FromRects(const RECT* rects, size_t count) {
    // Joined in pairs, so that thousands of rectangles cost little.
    std::vector<Region> parts;
    parts.reserve(count);
    for (size_t i = 0; i < count; ++i) {
        if (!IsRectEmpty(&rects[i]))
            parts.emplace_back(rects[i]);
    }
    while (parts.size() > 1) {
        size_t kept = 0;
        // Writing overtakes no pair still to be read, as `kept` grows by one while `i` grows by
        // two. Five parts become three, then two, then one.
        for (size_t i = 0; i + 1 < parts.size(); i += 2)
            parts[kept++] = parts[i] | parts[i + 1];
        if (parts.size() % 2)
            parts[kept++] = std::move(parts.back());
        parts.resize(kept);
    }
    return parts.empty() ? Region() : std::move(parts.front());
}

Region Region::Ellipse(const RECT& rect) {
    return RoundRect(rect, rect.right - rect.left, rect.bottom - rect.top);
}

Region Region::RoundRect(const RECT& rect, int ellipseWidth, int ellipseHeight, const RECT* within) {
    if (IsRectEmpty(&rect))
        return {};
    // The corners are held to half the rectangle, so that opposite ones meet at most. Ellipse
    // relies on this limit being exactly its own size.
    const double a = min<int>(std::abs(ellipseWidth), rect.right - rect.left) / 2.0;
    const double b = min<int>(std::abs(ellipseHeight), rect.bottom - rect.top) / 2.0;
    if (a <= 0 || b <= 0)
        return rect;
    const int top = within ? max(rect.top, within->top) : rect.top;
    const int bottom = within ? min(rect.bottom, within->bottom) : rect.bottom;
    RegionBuilder builder(static_cast<size_t>(std::clamp(bottom - top, 0, static_cast<int>(2 * b))) + 2);
    for (int y = top; y < bottom; ++y) {
        // Distances of the row's middle beyond the centres of the upper and lower corners; the
        // larger one counts, and between the corners neither is positive. In a circle 10 wide, row
        // 0 is 4.5 above the centre, the half width there is 2.18, and the inset 5 - 2.18 rounds
        // to 3: pixels 3 to 6 are filled.
        double above = rect.top + b - (y + 0.5);
        const double below = y + 0.5 - (rect.bottom - b);
        above = max(above, below);
        const int inset = above > 0 ? static_cast<int>(std::lround(a - HalfWidth(a, b, above))) : 0;
        builder.BeginBand(y, y + 1);
        builder.Add(rect.left + inset, rect.right - inset);
        builder.EndBand();
    }
    return builder.Take();
}

namespace {

// The first pixel whose middle is not before the place.
int PixelFrom(double place) {
    // 2.5 gives 2, 2.6 gives 3. Beginnings and ends both go through this, so pieces that meet at
    // one place neither overlap nor leave a gap. The limits keep the value within what an int can
    // hold.
    return static_cast<int>(std::clamp(std::ceil(place - 0.5), -2e9, 2e9));
}

struct Side {
    int top, bottom;  // rows whose middle it crosses
    double x, step;   // at the middle of the first row; per row
    // 1 if the side ran downwards as given, -1 if upwards; needed for winding, since SidesOf turns
    // each side to run down.
    int turn;
};

template <class Point>
std::vector<Side> SidesOf(const Point* points, const int* counts, int polygons, const RECT* within) {
    std::vector<Side> sides;
    // `points` moves on by the old count before `p` changes; the other order would step by the
    // wrong polygon's count.
    for (int p = 0; p < polygons; points += counts[p], ++p) {
        for (int i = 0; i < counts[p]; ++i) {
            Point from = points[i];
            Point to = points[(i + 1) % counts[p]];
            const int turn = from.y < to.y ? 1 : -1;
            if (turn < 0)
                std::swap(from, to);
            int top = PixelFrom(from.y);
            int bottom = PixelFrom(to.y);
            if (within) {
                top = max<int>(top, within->top);
                bottom = min<int>(bottom, within->bottom);
            }
            // Drops level sides and those that cross no middle of a row, which also keeps the
            // division below from being by zero.
            if (top >= bottom)
                continue;
            const double step = (static_cast<double>(to.x) - from.x) / (static_cast<double>(to.y) - from.y);
            // Measured at the top left after the cut by `within`: a side from 0,0 to 10,10 cut at
            // row 4 starts with x at 4.5.
            sides.push_back({top, bottom, from.x + step * (top + 0.5 - from.y), step, turn});
        }
    }
    std::sort(sides.begin(), sides.end(), [](const Side& a, const Side& b) { return a.top < b.top; });
    return sides;
}

Region FillBetween(const std::vector<Side>& sides, bool winding) {
    RegionBuilder builder;
    std::vector<const Side*> active;
    std::vector<std::pair<double, int>> crossings;
    size_t next = 0;
    for (int y = sides.empty() ? 0 : sides.front().top; next < sides.size() || !active.empty(); ++y) {
        // With no side in play, the loop condition ensures that another is still to come, and the
        // empty rows before it are skipped.
        if (active.empty())
            y = max(y, sides[next].top);
        while (next < sides.size() && sides[next].top <= y)
            active.push_back(&sides[next++]);
        std::erase_if(active, [y](const Side* side) { return side->bottom <= y; });
        crossings.clear();
        // Worked out from the first row each time, so rounding errors don't add up over tall
        // shapes.
        for (const Side* side : active)
            crossings.push_back({side->x + side->step * (static_cast<double>(y) - side->top), side->turn});
        std::sort(crossings.begin(), crossings.end());
        builder.BeginBand(y, y + 1);
        int turns = 0;
        for (size_t i = 0; i + 1 < crossings.size(); ++i) {
            turns += winding ? crossings[i].second : 1;
            // Squares 0 to 10 and 3 to 7, drawn in the same direction, give sums of 1, 2, 1 when
            // winding, and all is filled. Otherwise the crossings count 1, 2, 3, and 3 to 7 stays
            // open.
            if (winding ? turns != 0 : turns % 2 != 0)
                builder.Add(PixelFrom(crossings[i].first), PixelFrom(crossings[i + 1].first));
        }
        builder.EndBand();
    }
    return builder.Take();
}

}  // namespace

// `within` cuts away rows only; pieces can still reach beyond it to the left and right.
Region Region::Polygons(const POINT* points, const int* counts, int polygons, bool winding, const RECT* within) {
    return FillBetween(SidesOf(points, counts, polygons, within), winding);
}

Region Region::Polygons(const FinePoint* points, const int* counts, int polygons, bool winding, const RECT* within) {
    return FillBetween(SidesOf(points, counts, polygons, within), winding);
}

bool Region::Contains(int x, int y) const {
    if (!PtInRect(&m_bounds, {x, y}))
        return false;
    return std::any_of(m_rects.begin(), m_rects.end(), [&](const RECT& rect) { return PtInRect(&rect, {x, y}); });
}

bool Region::Covers(const RECT& rect) const {
    if (IsRectEmpty(&rect))
        return true;
    if (IsRect())
        return m_bounds.left <= rect.left && m_bounds.top <= rect.top && m_bounds.right >= rect.right &&
               m_bounds.bottom >= rect.bottom;
    // Several pieces can cover the rectangle together, so it is covered when nothing remains after
    // taking them away.
    return (Region(rect) - *this).IsEmpty();
}

bool Region::Touches(const RECT& rect) const {
    RECT common;
    if (!IntersectRect(&common, &m_bounds, &rect))
        return false;
    // Rectangles that share only an edge have no common area and don't count as touching.
    return std::any_of(m_rects.begin(), m_rects.end(),
                       [&](const RECT& part) { return IntersectRect(&common, &part, &rect); });
}

void Region::Clear() {
    m_rects.clear();
    // The bounds must be emptied as well, because Contains, &= and -= go by them before looking at
    // any piece.
    m_bounds = {0, 0, 0, 0};
}

void Region::Offset(int dx, int dy) {
    if (IsEmpty())
        return;
    for (RECT& rect : m_rects)
        OffsetRect(&rect, dx, dy);
    OffsetRect(&m_bounds, dx, dy);
}

Region Region::Moved(int dx, int dy) const {
    Region moved = *this;
    moved.Offset(dx, dy);
    return moved;
}

Region& Region::operator|=(const Region& other) {
    if (other.IsEmpty() || (IsRect() && Covers(other.m_bounds)))
        return *this;
    if (IsEmpty() || (other.IsRect() && other.Covers(m_bounds)))
        return *this = other;
    // The result is complete before it is assigned, so `other` may be this very region.
    return *this = Joined(Join::Or, m_rects, other.m_rects);
}

Region& Region::operator&=(const Region& other) {
    RECT common;
    if (!IntersectRect(&common, &m_bounds, &other.m_bounds)) {
        Clear();
        return *this;
    }
    if (IsRect() && other.IsRect())
        return *this = Region(common);
    if (other.IsRect() && other.Covers(m_bounds))
        return *this;
    return *this = Joined(Join::And, m_rects, other.m_rects);
}

Region& Region::operator-=(const Region& other) {
    RECT common;
    if (!IntersectRect(&common, &m_bounds, &other.m_bounds))
        return *this;
    return *this = Joined(Join::Minus, m_rects, other.m_rects);
}

Region& Region::operator^=(const Region& other) {
    // Needs no shortcut for separate regions, where it gives both; a region joined with itself
    // leaves nothing.
    return *this = Joined(Join::Xor, m_rects, other.m_rects);
}

bool Region::operator==(const Region& other) const {
    // Comparing piece by piece is enough because the builder gives equal sets of pixels the same
    // pieces in the same order. A region put together without it would break this.
    return std::equal(m_rects.begin(), m_rects.end(), other.m_rects.begin(), other.m_rects.end(),
                      [](const RECT& a, const RECT& b) { return EqualRect(&a, &b); });
}

}  // namespace gdi
