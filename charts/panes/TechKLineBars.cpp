// Where the bars of a pane stand, and which one is under a point.
#include <algorithm>
#include <cmath>

#include "charts/panes/TechKLineImp.h"
#include "charts/panes/TrendAxis.h"

// The layout for minutes, filling the same slots as SetRect. There the bar width decides the
// places; here CTrendAxis does, and the bar width is read back from it. m_nBarCapacity must
// already hold the points of all days together.
bool CTechKLineImp::LayoutPoints(const CRect& rect) {
    m_rect = m_rcPane = rect;
    UpdateMargins();
    m_scale.SetRect(rect);
    // Cleared before the plot is checked, so that a failed layout leaves no slots from an earlier
    // size for drawing and hit tests to use.
    m_slots.clear();
    m_auxSlots.clear();
    m_rcAux = m_rcHover = {};
    const CRect& plot = m_scale.GetPlot();
    if (plot.IsRectEmpty()) {
        m_rcPane = {};
        return false;
    }
    const int days = max(m_pManager->GetDayCount(), 1);
    // The fourth argument is the share of one day: a capacity of 1200 over 5 days gives 240. The
    // minimum of one day above keeps the division valid.
    const CTrendAxis axis(plot.left, plot.Width(), days, m_nBarCapacity / days, m_pManager->GetCallAuctionPoints());
    m_slots = axis.MakeSlots();
    m_auxSlots = axis.MakeAuctionSlots();
    m_rcHover = {static_cast<int>(axis.XOf(0)), plot.top, static_cast<int>(axis.LastDayLeft()), plot.bottom};
    m_fBarWidth = axis.GetPointWidth();
    // A body thinner than a pixel counts as none: a bar width of 1.2 gives 0.9 and so 0, a width
    // of 2 gives 1.5.
    m_fBodyWidth = m_fBarWidth * 0.75f < 1 ? 0 : m_fBarWidth * 0.75f;
    if (!m_auxSlots.empty())
        m_rcAux = {static_cast<int>(m_auxSlots.front().x), plot.top, static_cast<int>(m_auxSlots.back().x),
                   plot.bottom};
    return true;
}

int CTechKLineImp::GetBarX(int position, int auxIndex) {
    // A nonnegative auxIndex takes precedence over position, but only while there are auction
    // slots; otherwise position decides.
    if (auxIndex >= 0 && !m_auxSlots.empty())
        return auxIndex < static_cast<int>(m_auxSlots.size()) ? static_cast<int>(m_auxSlots[auxIndex].x) : -1;
    // A negative position asks for the width of the margin on the axis side, which is a distance
    // and not a coordinate in the window.
    if (position < 0) {
        const CRect margins = GetDrawRect();
        return m_dwStyle & GS_AXIS_RIGHT ? margins.right : margins.left;
    }
    // The place just after the last bar is accepted too, hence the <= below.
    const int last = min(m_nBarCapacity, m_pManager->GetBarData()->GetCount());
    return position <= last && position < static_cast<int>(m_slots.size()) ? static_cast<int>(m_slots[position].x) : -1;
}

// The position counts from the first visible bar. A position without a bar gives 0, whereas
// ValueToY reports failure with -1.
int CTechKLineImp::GetCloseY(int position, int) {
    int first = 0, last = 0;
    m_pManager->GetVisibleRange(&first, &last);
    const common::KlineBar* bar = m_pManager->GetBarData()->GetBar(first + position);
    return position >= 0 && bar ? m_scale.ValueToY(bar->close) : 0;
}

int CTechKLineImp::ClampY(int y) const {
    const CRect& plot = m_scale.GetPlot();
    return max<int>(min<int>(y, plot.bottom), plot.top);
}

int CTechKLineImp::ValueToY(double value) const {
    const AxisValues& values = m_scale.GetValues();
    return !HasRoom() || value < values.min || value > values.max ? -1 : m_scale.ValueToY(value);
}

bool CTechKLineImp::FormatValueAtY(CString& text, int y) const {
    return m_scale.ValueTextAtPoint(text, {m_scale.GetPlot().left, y});
}

// Every point of the pane belongs to some bar: left and right of them to the outermost ones.
int CTechKLineImp::HitTestBar(CPoint point, int preferred) {
    if (!m_bVisible || m_bOverlay || !m_rcPane.PtInRect(point))
        return -1;
    const VisibleBars bars = GetVisibleBars(m_pManager->GetPointCount());
    // The last slot that holds a bar, or 0 without data, so that a hit inside the pane always
    // yields an index.
    const int last = max(min(m_nBarCapacity, bars.count) - 1, 0);
    if (m_slots.empty() || point.x <= m_slots[0].x)
        return 0;
    if (point.x >= m_slots[last].x)
        return last;
    // When several bars share one pixel, half a bar width is less than a pixel; comparing whole
    // pixels finds them all the same.
    const auto near = [&](int slot) {
        return std::fabs(m_slots[slot].x - point.x) <= m_fBarWidth / 2 || static_cast<int>(m_slots[slot].x) == point.x;
    };
    // Among bars in the same pixel the caller's bar is kept, so the hit doesn't jump to a
    // neighbour.
    if (preferred >= 0 && preferred <= last && near(preferred))
        return preferred;
    const auto after = std::lower_bound(m_slots.begin(), m_slots.begin() + last + 1, static_cast<float>(point.x),
                                        [](const BarSlot& slot, float x) { return slot.x < x; });
    // The point is strictly between the first and the last slot here, so right is at least 1 and
    // both neighbours exist. In the middle the left one wins: slots at 10 and 18 with x 14 give
    // the left.
    const int right = static_cast<int>(after - m_slots.begin());
    return point.x - m_slots[right - 1].x <= m_slots[right].x - point.x ? right - 1 : right;
}

int CTechKLineImp::HitTestAuxBar(CPoint point) {
    if (m_rcAux.IsRectEmpty() || m_auxSlots.empty() || !m_bVisible || m_bOverlay)
        return -1;
    const int held = m_pManager->GetFenshiData()->GetCallAuctionCount();
    if (held == 0)
        return -1;
    const int last = min<int>(m_auxSlots.size(), held) - 1;
    // The area is extended up to the top of the pane. A point outside it still gets the latest
    // auction point while the auction slots aren't all filled, and -1 afterwards.
    if (!CRect(m_rcAux.left, m_rcPane.top, m_rcAux.right, m_rcAux.bottom).PtInRect(point))
        return held < static_cast<int>(m_auxSlots.size()) ? held - 1 : -1;
    // Slots beyond the data held so far are empty, so points over them belong to the last one
    // filled.
    if (point.x > m_auxSlots[last].x)
        return last;
    for (int i = 0; i + 1 < static_cast<int>(m_auxSlots.size()); ++i) {
        if (std::fabs(m_auxSlots[i].x - point.x) <= m_fBarWidth / 2 || static_cast<int>(m_auxSlots[i].x) == point.x)
            return i;
    }
    return -1;
}

// Auction slots are searched first, and inAux tells which list the result indexes. The search of
// the ordinary slots starts at from and takes the first match. Unlike HitTestBar, a point too far
// from every bar searched gives -1.
int CTechKLineImp::FindBarAtX(int x, int, bool* inAux, int from) {
    *inAux = false;
    if (x < m_rcPane.left || x > m_rcPane.right)
        return -1;
    const auto near = [&](const BarSlot& slot) { return std::fabs(slot.x - x) <= m_fBarWidth / 2; };
    for (int i = 0; i + 1 < static_cast<int>(m_auxSlots.size()); ++i) {
        if (near(m_auxSlots[i])) {
            *inAux = true;
            return i;
        }
    }
    for (int i = max(from, 0); i < min<int>(m_nBarCapacity, m_slots.size()); ++i) {
        if (near(m_slots[i]))
            return i;
    }
    return -1;
}

CPoint CTechKLineImp::SnapToBar(CPoint point) {
    if (!m_rcPane.PtInRect(point) || m_slots.empty())
        return point;
    bool inAux = false;
    const int bar = FindBarAtX(point.x, point.y, &inAux, 0);
    // Without a match inAux is false, so the fallback below picks the first or last ordinary slot.
    // Only x is moved.
    const std::vector<BarSlot>& slots = inAux ? m_auxSlots : m_slots;
    const BarSlot& slot = bar >= 0 ? slots[bar] : point.x < slots.front().x ? slots.front() : slots.back();
    return {static_cast<int>(slot.x), point.y};
}
