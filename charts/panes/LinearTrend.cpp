// The minutes of intraday charts.
#include <algorithm>
#include <cmath>

#include "charts/data/ManagerBase.h"
#include "charts/drawing/Marks.h"
#include "charts/panes/LinearClip.h"
#include "diagram/foundation/QXCalculate.h"
#include "platform/gdi/Smooth.h"

// Lines end with their day, and where data is missing. A minute without a price keeps the one before it.
std::vector<CQXLinear::Polyline> CQXLinear::TrendPieces(int flags, const VisibleBars& place,
                                                        const std::vector<double>& values) const {
    // Without an owner the default day length applies and no minute is checked for day data.
    CManagerBase* host = m_pOwner ? m_pOwner->GetManager() : nullptr;
    const int points = host ? host->GetPointsPerDay() : POINTS_PER_DAY;
    std::vector<Polyline> pieces(1);
    double last = 0;
    for (int i = 0, count = CountOf(place, values.size()); i < count; ++i) {
        const int index = place.first + i;
        // Days are counted by data index, not by slot, so scrolling doesn't move their borders.
        // With 240 points a day, indexes 0, 240 and 480 start one.
        const bool newDay = index % points == 0 && !(flags & TREND_ONE_PIECE);
        // A price must not be carried into the next day; its minutes stay out until it has a price
        // of its own.
        if (newDay)
            last = 0;
        // A new piece is opened only after a filled one, so a run of missing minutes adds no more
        // than one empty piece. The list starts with one piece, which keeps back() valid.
        if ((newDay || values[index] == INVALID_VALUE) && !pieces.back().empty())
            pieces.emplace_back();
        if (values[index] == INVALID_VALUE || (host && !(flags & TREND_BEFORE_OPENING) && !host->HasDayData(index)))
            continue;
        // A gap within a day doesn't clear last: 10, missing, 0, 11 gives the pieces {10} and {10,
        // 11}, the zero taking the 10 from before the gap.
        if (values[index] != 0)
            last = values[index];
        if (last != 0)
            pieces.back().push_back({SlotX(place, i), PlotY(last)});
    }
    // The last price runs level to the right edge. When the latest minutes are missing, the last
    // piece is empty and nothing is extended.
    if (flags & TREND_TO_THE_EDGE && !pieces.back().empty())
        pieces.back().push_back({m_rcPlot.right, pieces.back().back().y});
    return pieces;
}

// The area under each piece is filled first and the line drawn over it. Printing gets the line
// alone.
void CQXLinear::DrawAreaLine(int flags, const VisibleBars& place, const std::vector<MinutePrice>& prices,
                             const ColorProperty& pen) {
    constexpr int c_alpha = 100;
    std::vector<double> values(prices.size());
    std::transform(prices.begin(), prices.end(), values.begin(), [](const MinutePrice& price) { return price.price; });
    const std::vector<Polyline> pieces = TrendPieces(flags, place, values);
    const CClipScope clip(*this);
    if (!m_pDC->IsPrinting()) {
        gdi::Smooth smooth(m_pDC->m_hDC);
        // A copy, because two corners at the plot's bottom are added to close the area; the line
        // drawn later must not include them.
        for (Polyline area : pieces) {
            if (area.size() < 2)
                continue;
            // The smallest y is the highest price, so the gradient of each piece starts at its own
            // peak and ends at the bottom of the plot.
            const int top = std::min_element(area.begin(), area.end(), [](POINT a, POINT b) { return a.y < b.y; })->y;
            const RECT span{area.front().x, top, area.back().x, m_rcPlot.bottom};
            area.push_back({area.back().x, m_rcPlot.bottom});
            area.push_back({area.front().x, m_rcPlot.bottom});
            smooth.GradientPolygon(area.data(), static_cast<int>(area.size()), span,
                                   gdi::ArgbFromColor(ChartColor(CHART_TREND_GRADIENT).color, c_alpha),
                                   gdi::ArgbFromColor(ChartColor(CHART_BACKGROUND).color, c_alpha));
        }
    }
    const CPenScope scope(m_pDC, pen);
    for (const Polyline& piece : pieces) {
        // TrendPieces may return empty pieces and single points, which make no line.
        if (piece.size() > 1)
            m_pDC->Polyline(piece.data(), static_cast<int>(piece.size()));
    }
}

void CQXLinear::DrawTrendLine(int flags, const VisibleBars& place, const std::vector<double>& values,
                              const ColorProperty& pen) {
    const CClipScope clip(*this);
    const CPenScope scope(m_pDC, pen);
    for (const Polyline& piece : TrendPieces(flags, place, values)) {
        if (piece.size() > 1)
            m_pDC->Polyline(piece.data(), static_cast<int>(piece.size()));
    }
}

// The first minute of a day is compared with that day's previous close, however many days are shown.
void CQXLinear::DrawVolumeSticks(const VisibleBars& place, const std::vector<MinutePrice>& prices,
                                 const std::vector<uint64_t>& volumes, double max) {
    // The maximum is a divisor, and the owner supplies the previous closes.
    if (max <= 0 || !m_pOwner)
        return;
    const CFenshiData& days = *m_pOwner->GetManager()->GetFenshiData();
    const CClipScope clip(*this);
    // One pass for each colour, so that the pen changes once and not from stick to stick.
    for (const bool rising : {true, false}) {
        const CPenScope pen(m_pDC, ChartColor(rising ? CHART_TREND_VOLUME_RISE : CHART_TREND_VOLUME_FALL));
        for (int i = 0, count = CountOf(place, min(volumes.size(), prices.size())); i < count; ++i) {
            const int index = place.first + i;
            // The minute before may lie left of the bars that are seen, so it is taken from the
            // data and not from a slot. The remainder is nonzero there, so index - 1 is never
            // negative.
            const double before =
                index % days.GetOnedayDataNum() ? prices[index - 1].price : days.GetPreCloseOfPoint(index, false);
            // A comparison result of zero counts as rising.
            if (!volumes[index] || (CQXCalculate::Compare(prices[index].price, before) >= 0) != rising)
                continue;
            // Rounded to the nearest pixel: volume 500 of a maximum of 1000 in a plot 200 high
            // gives 100.
            const int height = static_cast<int>(volumes[index] / max * m_rcPlot.Height() + 0.5);
            DrawLine(m_pDC, SlotX(place, i), m_rcPlot.bottom - 1, SlotX(place, i), m_rcPlot.bottom - height);
        }
    }
}

// Sticks grow up or down from the middle of the plot, while scale stands for its whole height. In
// a plot 200 high with scale 1000, a value of 250 gives 50 pixels, and 500 reaches the top edge.
void CQXLinear::DrawCentreSticks(const VisibleBars& place, const std::vector<int>& values, int scale) {
    if (scale <= 0)
        return;
    const CClipScope clip(*this);
    const int zero = (m_rcPlot.top + m_rcPlot.bottom) / 2;
    for (const bool up : {true, false}) {
        const CPenScope pen(m_pDC, ChartColor(up ? CHART_TREND_VOLUME_RISE : CHART_TREND_VOLUME_FALL));
        for (int i = 0, count = CountOf(place, values.size()); i < count; ++i) {
            const int value = values[place.first + i];
            // The values are integers, so the mark for a missing value is converted before the
            // comparison.
            if (value == 0 || value == static_cast<int>(INVALID_VALUE) || (value > 0) != up)
                continue;
            const int height = static_cast<int>(std::lround(double(m_rcPlot.Height()) * value / scale));
            // A negative height turns the stick downwards. The extra pixel keeps the end off the
            // middle line even when the height rounds to 0.
            DrawLine(m_pDC, SlotX(place, i), zero, SlotX(place, i), zero - height + (up ? -1 : 1));
        }
    }
}
