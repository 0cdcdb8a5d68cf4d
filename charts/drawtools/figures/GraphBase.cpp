#include "charts/drawtools/figures/GraphBase.h"

#include <algorithm>
#include <cmath>

#include "charts/drawing/BaseDC.h"
#include "charts/drawing/MarkColor.h"
#include "charts/drawtools/DrawToolHost.h"
#include "diagram/foundation/DragLoop.h"

const CKLineData::Bars& CGraphBase::GetBars() const {
    return m_pHost->GetBars();
}

// The time of a bar moves on while its period lasts.
int CGraphBase::FindBar(uint64_t time) const {
    const CKLineData::Bars& bars = GetBars();
    const int next = static_cast<int>(std::ranges::lower_bound(bars, time, {}, &common::KlineBar::time) - bars.begin());
    const bool hasNext = next < static_cast<int>(bars.size());
    if (!IsRealBar({time}))
        return -1;
    if (hasNext && bars[next].time == time)
        return next;
    const CustomPeriod custom = m_pHost->GetCustomPeriod();
    if (hasNext && IsSameBar(time, bars[next].time, m_drawing.period, custom))
        return next;
    const bool hasBefore = next > 0 && IsRealBar(bars[next - 1]);
    return hasBefore && IsSameBar(bars[next - 1].time, time, m_drawing.period, custom) ? next - 1 : -1;
}

int CGraphBase::OldestBar() const {
    const CKLineData::Bars& bars = GetBars();
    return static_cast<int>(std::ranges::partition_point(bars, std::not_fn(IsRealBar)) - bars.begin());
}

// Out of sight on its side, or at the next bar when it is missing among the others.
int CGraphBase::XWithoutBar(uint64_t time) const {
    const CKLineData::Bars& bars = GetBars();
    if (bars.empty() || time > bars.back().time)
        return m_area.plot.right + 1;
    const auto next = std::ranges::lower_bound(bars, time, {}, &common::KlineBar::time) - bars.begin();
    return next > OldestBar() ? m_area.XOf(static_cast<int>(next)) : m_area.plot.left - 1;
}

void CGraphBase::SyncAnchors(const CToolArea& area) {
    m_area = area;
    m_bVisible = OldestBar() < static_cast<int>(GetBars().size());
    int loaded = 0;
    for (int i = 0; i < CountAnchors(); ++i) {
        const auto& [time, price] = m_drawing.anchors[i];
        m_bars[i] = FindBar(time);
        m_points[i] = {m_bars[i] < 0 ? XWithoutBar(time) : m_area.XOf(m_bars[i]), m_area.YOf(price)};
        loaded += m_bars[i] >= 0;
        m_bVisible = m_bVisible && IsRealBar({time});  // a new one has no place yet
    }
    m_bVisible = m_bVisible && loaded >= CountNeededAnchors();
}

// One without a bar keeps its time when it gets none.
void CGraphBase::SetAnchor(int anchor, int bar, double price) {
    uint64_t& time = m_drawing.anchors[anchor].time;
    const int before = FindBar(time);
    if (bar != before)
        bar = std::max(bar, OldestBar());
    if (bar >= static_cast<int>(GetBars().size()) || !std::isfinite(price))
        return;
    if (bar != before)
        time = GetBars()[bar].time;
    m_drawing.anchors[anchor].price = price;
    SyncAnchors(m_area);
}

void CGraphBase::PutAnchorAt(int anchor, CPoint point) {
    SetAnchor(anchor, m_area.BarFromX(point.x), m_area.ValueFromY(point.y));
}

// --- Drawing and hitting ---------------------------------------------------------------------------------------------

void CGraphBase::Draw(CQXBaseDC& dc) {
    const CPenScope pen(&dc, m_drawing.color, 1, m_nPenStyle);
    dc.SetTextColor(m_drawing.color);
    DrawShape(dc);
    DrawLabel(dc);
    for (int i = 0; m_bSelected && i < CountAnchors(); ++i) {
        const CRect handle = GetHandleRect(i);
        dc.FillSolidRect(&handle, MarkColor(RGB(255, 255, 255)));
    }
}

// Thin lines side by side: a wide pen fills a shape for each line and each dot, which takes many times as long.
void CGraphBase::DrawStroke(CQXBaseDC& dc, const PixelLine& line) const {
    const bool steep = std::abs(line.to.y - line.from.y) > std::abs(line.to.x - line.from.x);
    for (int i = 0; i < m_drawing.penWidth; ++i) {
        const int aside = i - m_drawing.penWidth / 2;
        const CSize offset(steep ? aside : 0, steep ? 0 : aside);
        dc.MoveTo(line.from + offset);
        dc.LineTo(line.to + offset);
    }
}

void CGraphBase::DrawShape(CQXBaseDC& dc) {
    for (const Stroke& stroke : GetStrokes()) {
        std::optional<CPenScope> dots;
        if (stroke.dotted)
            dots.emplace(&dc, m_drawing.color, 1, PS_DOT);
        DrawStroke(dc, stroke.line);
    }
}

// Above and right of the first anchor, or where there is room.
void CGraphBase::DrawLabel(CQXBaseDC& dc) const {
    const CPoint at = m_points[0];
    if (m_drawing.label.IsEmpty() || m_area.OutCode(at))
        return;
    const CSize size = dc.GetTextExtent(m_drawing.label) + CSize(1, 1);
    const CRect& plot = m_area.plot;
    const int x = at.x + size.cx > plot.right ? at.x - size.cx : at.x;
    const int y = at.y - size.cy < plot.top ? at.y : at.y - size.cy;
    if (x >= plot.left && y + size.cy <= plot.bottom)
        dc.TextOut(x, y, m_drawing.label);
}

CRect CGraphBase::GetHandleRect(int anchor) const {
    const CPoint at = m_points[anchor];
    return !HasHandles() || m_area.OutCode(at) ? CRect() : CRect(at.x - 3, at.y - 3, at.x + 3, at.y + 3);
}

int CGraphBase::HandleAt(CPoint point) const {
    for (int i = 0; i < CountAnchors(); ++i) {
        if (GetHandleRect(i).PtInRect(point))
            return i;
    }
    return -1;
}

bool CGraphBase::HitTest(CPoint point) const {
    return std::ranges::any_of(GetStrokes(), [point](const Stroke& stroke) { return IsInHitBand(stroke.line, point); });
}

// --- Mouse and keys --------------------------------------------------------------------------------------------------

void CGraphBase::Track(ToolCursor cursor, CPoint press, const std::function<void(CPoint)>& moved) {
    const HWND window = m_pHost->GetHWnd();
    if (!window)
        return;
    CRect limits = m_area.plot;
    ClientToScreen(window, &limits.TopLeft());
    ClientToScreen(window, &limits.BottomRight());
    const HCURSOR before = ::SetCursor(LoadToolCursor(cursor));
    m_pHost->InvalidateRect({});
    RunDrag(window, press, [&](CPoint at) {
        if (!m_bVisible)
            return;
        ClipCursor(&limits);
        m_bDragged = true;
        const CRect& plot = m_area.plot;
        moved({max(plot.left, min(at.x, plot.right)), max(plot.top, min(at.y, plot.bottom))});
        m_pHost->InvalidateRect({});
    });
    m_bDragged = false;
    ClipCursor(nullptr);
    ::SetCursor(before);
}

bool CGraphBase::TrackCreate(CPoint point) {
    for (int i = 0; i < CountAnchors(); ++i)
        PutAnchorAt(i, point);
    bool moved = false;
    Track(CURSOR_PEN, point, [&](CPoint at) {
        moved = true;
        PutAnchorAt(CountAnchors() - 1, at);
        OnDragged();
    });
    return moved || !HasSecondAnchor();
}

void CGraphBase::BeginMovePoint(int anchor, CPoint point) {
    Track(CURSOR_ANCHOR, point, [&](CPoint at) {
        PutAnchorAt(anchor, at);
        OnDragged();
    });
}

// A move away from its place begins where it is seen; one back to its place has no effect on the screen.
CSize CGraphBase::FromSeenPlace(CSize offset, CSize shift) {
    const auto from = [](int moved, int shifted) { return moved + (moved * shifted > 0 ? shifted : 0); };
    return {from(offset.cx, shift.cx), from(offset.cy, shift.cy)};
}

void CGraphBase::BeginMove(CPoint point) {
    const Drawing start = m_drawing;
    const CSize shift = GetShift();
    Track(CURSOR_FIGURE, point, [&](CPoint at) {
        SetAnchors(FromSeenPlace(at - point, shift), start);
        OnDragged();
    });
}

// As much of a move by so many bars as keeps every anchor on a loaded one.
int CGraphBase::LimitShift(const int (&bars)[2], int shift) const {
    const auto [first, last] = std::minmax(bars[0], bars[CountAnchors() - 1]);
    return std::min(std::max(shift, OldestBar() - first), static_cast<int>(GetBars().size()) - 1 - last);
}

// Where a bar is missing nothing tells how far its time would move: such a figure goes up and down only.
int CGraphBase::LimitMove(const int (&bars)[2], int shift) const {
    return std::min(bars[0], bars[CountAnchors() - 1]) < 0 ? 0 : LimitShift(bars, shift);
}

void CGraphBase::SetAnchors(CSize offset, const Drawing& start) {
    const int bars[2] = {FindBar(start.anchors[0].time), FindBar(start.anchors[CountAnchors() - 1].time)};
    const int shift = LimitMove(bars, static_cast<int>(offset.cx / m_area.barWidth));
    // Worked out from the prices, not from their pixels: a move sideways leaves them exactly as they are.
    const double from = m_area.ValueFromY(m_area.plot.bottom), to = m_area.ValueFromY(m_area.plot.bottom + offset.cy);
    for (int i = 0; i < CountAnchors(); ++i) {
        const double price = start.anchors[i].price;
        m_drawing.anchors[i].time = start.anchors[i].time;
        SetAnchor(i, bars[i] + shift, m_area.logarithmic ? price * (to / from) : price + (to - from));
    }
}

// As long as the source, with its middle at the point as far as the bars allow.
void CGraphBase::PlaceParallel(const CGraphBase& source, CPoint point) {
    const CSize extent = source.m_points[1] - source.m_points[0];
    const int first = m_area.BarFromX(point.x - extent.cx / 2);
    const int bars[2] = {first, first + source.m_bars[1] - source.m_bars[0]};
    const int shift = LimitShift(bars, 0);
    for (const int i : {0, 1}) {
        const double along = extent.cx ? double(m_area.XOf(bars[i] + shift) - point.x) / extent.cx : i - 0.5;
        SetAnchor(i, bars[i] + shift, m_area.ValueFromY(point.y + along * extent.cy));
    }
}

bool CGraphBase::OnKey(UINT key) {
    if (key < VK_LEFT || key > VK_DOWN)
        return false;
    const int step = (key == VK_RIGHT) - (key == VK_LEFT), aside = FromSeenPlace({step, 0}, GetShift()).cx - step;
    const int shift = LimitMove(m_bars, step + static_cast<int>(aside / m_area.barWidth));
    const double rise = ((key == VK_UP) - (key == VK_DOWN)) * 0.01 * m_area.priceUnit;
    for (int i = 0; i < CountAnchors(); ++i)
        SetAnchor(i, m_bars[i] + shift, m_drawing.anchors[i].price + rise);
    return true;
}
