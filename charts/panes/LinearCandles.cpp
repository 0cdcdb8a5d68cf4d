// Bars of prices, and the marks at the highest and the lowest one.
#include <algorithm>
#include <cmath>
#include <optional>

#include "charts/data/ManagerBase.h"
#include "charts/drawing/Marks.h"
#include "charts/panes/LinearClip.h"

// The highest value may differ from the end of the scale in its last digit.
int CQXLinear::PlotY(double value) const {
    // A place outside the plot is returned unchanged and left to the clipping, so a line that
    // leaves the plot keeps its slope up to the border.
    const int y = m_rcPlot.bottom - ValueToPixel(value);
    return y >= m_rcPlot.top && y <= m_rcPlot.bottom ? ValueToY(value) : y;
}

int CQXLinear::CountOf(const VisibleBars& place, size_t dataCount) {
    // The smallest of what is asked for, what has a slot and what has data: with 100 values and
    // first at 95, 20 slots give 5. It is 0 or less when first lies behind the data, and the loops
    // of the callers then do nothing.
    return min(place.count, min<int>(place.slots.size(), static_cast<int>(dataCount) - place.first));
}

CandleShape CQXLinear::ShapeOf(const VisibleBars& place, int slot, const common::KlineBar& bar) const {
    CandleShape shape;
    const auto [left, right] = place.BodyOf(slot);
    shape.x = SlotX(place, slot);
    shape.high = PlotY(bar.high);
    shape.low = PlotY(bar.low);
    // Pixels grow downwards, so the larger of open and close is the top. The right column belongs
    // to the body, which is why users of the shape add 1 where GDI leaves the right side out.
    shape.body = {left, PlotY(std::max(bar.open, bar.close)), right, PlotY(std::min(bar.open, bar.close))};
    // Without an owner each bar counts as rising. SnapToBoxes and DrawItemBars replace this with
    // their own rule.
    shape.up = !m_pOwner || m_pOwner->IsRiseBar(place.first + slot);
    return shape;
}

// Columns of boxes stand on one grid, so that neighbours line up. They rise when the price did since the bar before.
void CQXLinear::SnapToBoxes(CandleShape& shape, const CKLineData::Bars& bars, int bar) const {
    constexpr int c_largestBox = 14;
    const int size = min<int>(shape.body.Width(), c_largestBox);
    // A body of one column has width 0 here and would divide by zero below; such a shape stays as
    // it was.
    if (size < 1)
        return;
    const int top = m_rcPlot.top;
    // std::floor and not a plain integer division, because y may be above the plot. With top 20
    // and size 10, 47 goes to 40 and 15 to 10, where cutting off would give 20.
    const auto down = [&](int y) { return top + static_cast<int>(std::floor(double(y - top) / size)) * size; };
    shape.high = down(shape.high);
    // One box further down than the grid line above it, so that even a bar with equal high and low
    // is one box tall.
    shape.low = down(shape.low) + size;
    shape.body.left = shape.x - size / 2;
    shape.body.right = shape.body.left + size;
    // The first bar of the data has none before it and counts as falling.
    shape.up = bar > 0 && bars[bar].close > bars[bar - 1].close;
}

void CQXLinear::PaintBar(CCandlePainter& painter, const CandleShape& shape, int bar, const KLineColors& colors) {
    // A colour of the bar's own goes before the colours from lines. The list may be shorter than
    // the data; bars behind its end fall through.
    if (colors.perBar && bar < static_cast<int>(colors.perBar->size()) && (*colors.perBar)[bar] != 0)
        return painter.PaintIn(shape, (*colors.perBar)[bar]);
    if (!colors.lines)
        return painter.Paint(shape);
    bool painted = false;
    for (const auto& line : *colors.lines) {
        if (!(line->flags & TECHLINE_OUTPUT) || line->flags & TECHLINE_KLINE_COLORS ||
            bar >= static_cast<int>(line->values.size()))
            continue;
        const double value = line->values[bar].value;
        // Only the whole part counts, so 0.7 is treated as 0 and does not colour the bar.
        if (value == INVALID_VALUE || std::trunc(value) == 0)
            continue;
        // The loop goes on after a match: where several lines colour one bar, the last is painted
        // on top.
        painter.PaintIn(shape, line->pen.color);
        painted = true;
    }
    if (!painted)
        painter.PaintPlain(shape);
}

CCandlePainter CQXLinear::MakePainter(int style) const {
    return {m_pDC,
            style,
            {ChartColor(CHART_KLINE_RISE), ChartColor(CHART_KLINE_FALL), ChartColor(CHART_KLINE_RISE_FILL).color,
             ChartColor(CHART_KLINE_FALL_FILL).color}};
}

// Bars that share a pixel column are painted as one.
template <class Shape, class Paint>
void CQXLinear::PaintColumns(int count, Shape shapeOf, Paint paint) {
    // Each column is held back until a shape with another x arrives, since the next bar may still
    // widen it. Bars with the same x must therefore follow each other.
    CandleShape column;
    int columnSlot = -1;
    for (int i = 0; i < count; ++i) {
        std::optional<CandleShape> shape = shapeOf(i);
        if (!shape)
            continue;
        if (columnSlot >= 0 && shape->x != column.x) {
            paint(column, columnSlot);
        } else if (columnSlot >= 0) {
            // The merged column reaches from the highest to the lowest of its bars, but takes
            // body, direction and slot from the last one.
            shape->high = min(shape->high, column.high);
            shape->low = max(shape->low, column.low);
        }
        column = *shape;
        columnSlot = i;
    }
    // The last column has no successor that would release it.
    if (columnSlot >= 0)
        paint(column, columnSlot);
}

void CQXLinear::DrawCandles(const VisibleBars& place, const CKLineData::Bars& bars, int style,
                            const KLineColors& colors) {
    const int count = CountOf(place, bars.size());
    if (count < 1)
        return;
    const CClipScope clip(*this);
    CCandlePainter painter = MakePainter(style);
    double allVolume = 0;
    int shown = 0;
    for (int i = 0; i < count; ++i) {
        allVolume += static_cast<double>(bars[place.first + i].volume);
        shown += IsRealBar(bars[place.first + i]);
    }
    // The boxes by volume share the width that the bars take: an average one is a candle with its gap.
    const double widthPerVolume = (place.XOf(shown) - place.XOf(0)) / std::max(allVolume, 1.0);

    const auto shapeOf = [&](int i) -> std::optional<CandleShape> {
        const int index = place.first + i;
        // Entries that are not real bars keep their slot but leave it empty.
        if (!IsRealBar(bars[index]))
            return {};
        CandleShape shape = ShapeOf(place, i, bars[index]);
        if (style == KLINE_EQUIVOLUME) {
            const int half = static_cast<int>(widthPerVolume * static_cast<double>(bars[index].volume) / 2);
            shape.body.left = shape.x - half;
            shape.body.right = shape.x + half;
        } else if (style == KLINE_POINT_FIGURE) {
            SnapToBoxes(shape, bars, index);
        }
        return shape;
    };
    // PaintColumns works in slots, while the colours are looked up by index into the data.
    PaintColumns(count, shapeOf,
                 [&](const CandleShape& shape, int i) { PaintBar(painter, shape, place.first + i, colors); });
}

// As the chart draws its own; the two ways that need more than prices become candles.
void CQXLinear::DrawItemBars(const VisibleBars& place, const CTechLineData& line, int count) {
    const int style = m_pOwner ? m_pOwner->GetManager()->GetMainPaneType() : 0;
    CCandlePainter painter =
        MakePainter(style == KLINE_CLOSE || style == KLINE_OHLC || style == KLINE_TOWER ? style : KLINE_CANDLE);
    const auto barOf = [&](int slot) -> const DrawingItem* {
        const int bar = place.first + slot;
        // Slot -1 is asked for as well, so the first visible bar can be compared with the one
        // hidden to its left. Only at the very start of the data is there none.
        const DrawingItem* item = bar >= 0 ? line.values[bar].item.get() : nullptr;
        return item && item->IsWholeBar() && line.values[bar].value != INVALID_VALUE ? item : nullptr;
    };
    const auto shapeOf = [&](int i) -> std::optional<CandleShape> {
        const DrawingItem* bar = barOf(i);
        if (!bar)
            return {};
        const DrawingItem* before = barOf(i - 1);
        common::KlineBar prices;
        // The high is kept in the value of the line, the other three prices in the item, whose own
        // value is the open.
        prices.high = line.values[place.first + i].value;
        prices.open = bar->value;
        prices.low = bar->low;
        prices.close = bar->close;
        CandleShape shape = ShapeOf(place, i, prices);
        // If open and close are equal, the close before decides: 10 after 10.2 falls, 10 after 10
        // rises, and so does a bar with none before it.
        shape.up = bar->close > bar->value || (bar->close == bar->value && (!before || bar->close >= before->close));
        return shape;
    };
    PaintColumns(count, shapeOf, [&](const CandleShape& shape, int) { painter.Paint(shape); });
}

void CQXLinear::DrawPriceMark(const VisibleBars& place, int bar, double price, bool highest) {
    if (price < m_axisY.min || price > m_axisY.max)  // the chart was moved up or down
        return;
    constexpr int c_distance = 8, c_lead = 14;
    const int slot = bar - place.first;
    if (slot < 0 || slot >= static_cast<int>(place.slots.size()))
        return;
    const CFontScope font(m_pDC, ChartFont(FONT_PANE_TEXT));
    const CString text = FormatValue(price / max(m_axisY.unit, 1), m_axisY.decimals);
    const CSize size = m_pDC->GetTextExtent(text);
    const int x = SlotX(place, slot);
    const int half = size.cy / 2;
    int y = PlotY(price) + (highest ? -c_distance : c_distance);
    // Moved inwards so that the whole height of the text stays inside the plot, even if the mark
    // then stands nearer to the price than c_distance.
    y = min<int>(max<int>(y, m_rcPlot.top + half + 1), m_rcPlot.bottom - half - 1);

    // To the right of the bar, near the right edge to its left.
    const bool toLeft = x + c_lead + size.cx > m_rcPlot.right;
    const int side = toLeft ? -1 : 1;
    const COLORREF color = ChartColor(CHART_PANE_TEXT).color;
    {
        const CPenScope pen(m_pDC, color);
        // The shaft ends 2 pixels before the text, and the head points at the bar.
        DrawLine(m_pDC, x, y, x + side * (c_lead - 2), y);
        DrawLine(m_pDC, x, y, x + side * 3, y - 3);
        DrawLine(m_pDC, x, y, x + side * 3, y + 3);
    }
    const int left = toLeft ? x - c_lead - size.cx : x + c_lead;
    const bool boxes = ChartOptionFlags & OPTION_LABEL_BOXES;
    // The ground is filled in both cases, so that grid lines and candles do not run through the
    // figures.
    CBrush back(m_pDC->FillColor(ChartColor(boxes ? CHART_EXTREME_BACKGROUND : CHART_BACKGROUND).color));
    const CRect box(left, y - half, left + size.cx, y - half + size.cy);
    m_pDC->FillRect(&box, &back);
    const COLORREF old = m_pDC->SetTextColor(color);
    DrawAnchoredText(left, y, text, DT_LEFT, DT_VCENTER);
    m_pDC->CDC::SetTextColor(old);
}

int CQXLinear::HitTestCandle(CPoint point, const VisibleBars& place, const CKLineData::Bars& bars) const {
    for (int i = 0, count = CountOf(place, bars.size()); i < count; ++i) {
        if (!IsRealBar(bars[place.first + i]))
            continue;
        const CandleShape shape = ShapeOf(place, i, bars[place.first + i]);
        // PtInRect leaves out the right and bottom sides; the added 1 lets bars of a single column
        // or row be hit. Where bars overlap, the leftmost one wins.
        if (CRect(shape.body.left, shape.high, shape.body.right + 1, shape.low + 1).PtInRect(point))
            return place.first + i;
    }
    return -1;
}
