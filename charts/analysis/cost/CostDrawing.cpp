/*
 * Paints the cost distribution pane. Draw prepares the device context, then chooses between a
 * histogram of the server's reply and volumes by age that are worked out here from the chart's
 * bars. Both place their rows by m_scale, the price scale of the chart alongside, so that a row
 * stands level with its price there. The texts, the gauge and the icons follow on top, and the
 * texts appear even when there is nothing to plot. Drawing changes none of the pane's data.
 */
#include <algorithm>
#include <cmath>

#include "charts/analysis/QXListBox.h"
#include "charts/analysis/cost/DiagramCostDistribution.h"
#include "charts/data/Texts.h"
#include "charts/drawing/MarkColor.h"
#include "charts/series/ChartWish.h"
#include "diagram/foundation/Paper.h"
#include "marketdata/SecurityKind.h"

namespace {

// c_textLines is both the size of the array of texts and the height kept free for them at the
// bottom.
constexpr int c_textLines = 6, c_indent = 4;
constexpr COLORREF c_white = RGB(255, 255, 255);

void DrawRow(CDC* dc, const CRect& room, int y, double share, const ColorProperty& look, COLORREF color, int width) {
    // A negative style falls back to a solid pen. White would vanish on paper, so it is printed in
    // red.
    CPen pen(std::max<int>(look.penStyle, PS_SOLID), width,
             dc->IsPrinting() && color == c_white ? RGB(255, 0, 0) : color);
    CPen* old = dc->SelectObject(&pen);
    dc->MoveTo(room.left, y);
    // The share is a part of 1, so 0.25 draws a quarter of the room's width.
    dc->LineTo(room.left + static_cast<int>(share * room.Width()), y);
    dc->SelectObject(old);
}

CString Currency(const common::CodeID& code) {
    // B shares are traded in US dollars in Shanghai and in Hong Kong dollars otherwise.
    if (!IsBShare(code))
        return ChartText(c_yuanText);
    return code.market == common::MARKET_SH ? "美元" : "港元";
}

}  // namespace

int CDiagramCostDistribution::Draw(CDC* dc) {
    // The clipping, font, background mode and text colour set below last until RestoreDC, so the
    // caller gets its context back as it was.
    const int saved = dc->SaveDC();
    dc->IntersectClipRect(&m_rect);
    if (!dc->IsPrinting())
        dc->FillSolidRect(&m_rect, ChartColor(CHART_BACKGROUND).color);
    dc->SelectObject(ChartFont(FONT_PANE_TEXT));
    dc->SetBkMode(TRANSPARENT);
    dc->SetTextColor(InkOf(*dc, ChartColor(CHART_COST_LIGHT_TEXT).color));
    if (m_scale.IsKnown() && !m_bars.empty() && m_settings.decay != 0)
        m_mode == COST_CHIPS ? DrawHistogram(dc) : DrawByAge(dc);
    DrawTexts(dc);
    // The icons are controls and are left out on paper. The first ones stand in the order of
    // CostMode, so the index can be compared with m_mode to underline the current one.
    for (int spot = 0; spot < m_icons.GetImageCount() && !dc->IsPrinting(); ++spot) {
        const CRect place = HotSpot(spot);
        m_icons.Draw(dc, spot, place.TopLeft(), ILD_TRANSPARENT);
        if (spot == m_mode)
            dc->FillSolidRect(place.left, place.bottom, place.Width(), 1, dc->GetTextColor());
    }
    dc->RestoreDC(saved);
    return 1;
}

void CDiagramCostDistribution::DrawHistogram(CDC* dc) const {
    const auto& rows = m_reply.list;
    const double most =
        rows.empty() ? 0 : std::ranges::max_element(rows, {}, &common::CostDistributionItem::volume)->volume;
    // Also covers an empty reply. Past this point there is at least one row, which the search for
    // the average needs, and the division by most is sound.
    if (most <= 0)
        return;
    // Compares prices in whole steps of the last decimal, as equal prices may differ in the last
    // bits of a double. With two decimals, 10.01 becomes 1001.
    const auto steps = [scale = std::pow(10, m_codeProperty.decimals)](double price) {
        return std::lround(price * scale);
    };
    const auto average = std::ranges::min_element(
        rows, {}, [&](const auto& row) { return std::abs(steps(row.price) - steps(m_reply.avgCost)); });
    const ColorProperty& above = ChartColor(CHART_COST_ABOVE_CLOSE);
    // A concentration of 0 stands for none and keeps the thin lines. With a threshold of 10, a
    // value of 8 adds one pixel to the width.
    const bool isConcentrated = m_reply.concentration90 > 0 && m_reply.concentration90 < m_settings.threshold;
    const int width = std::max<int>(1, above.penWidth) + isConcentrated;
    const auto draw = [&](const common::CostDistributionItem& row, ChartColorId color) {
        // The reply gives prices in whole currency units and the scale in thousandths, as the bars
        // do: 12.34 becomes 12340.
        const int y = m_scale.YOf(row.price * 1000);
        // The scale may reach beyond the pane. Rows below its bottom would run into the texts.
        if (y >= m_rect.top && y <= m_scale.bottom)
            DrawRow(dc, m_rect, y, row.volume / most, ChartColor(color), ChartColor(color).color, width);
    };
    // A row exactly at the closing price counts as below it.
    for (const common::CostDistributionItem& row : rows)
        draw(row, steps(row.price) > steps(m_reply.closeTrans) ? CHART_COST_ABOVE_CLOSE : CHART_COST_BELOW_CLOSE);
    draw(*average, CHART_COST_AVERAGE);  // last: several rows may share a pixel
}

// The volume of about a year, and over it that of each age, the larger part first. So many bars stand behind every one
// that can be chosen, however many more the chart has.
void CDiagramCostDistribution::DrawByAge(CDC* dc) {
    const std::set<int>& ages = m_settings.DaysOf(m_mode);
    // The set is sorted, so its last element is the greatest age. An age of 400 asks for at least
    // 800 bars; with only 300 loaded, the limit in the next statement takes those 300, since a
    // span cannot give more than it has.
    const size_t year = ChartRequest::c_lead, wanted = std::max(year, ages.empty() ? 0 : 2 * size_t(*ages.rbegin()));
    const auto bars = std::span<const common::KlineBar>(m_bars).last(std::min(wanted, m_bars.size()));
    // Draw calls this with a known scale alone, and SpreadVolume then returns at least one row.
    // Taking the maximum relies on that.
    const std::vector<double> all = SpreadVolume(bars, m_scale, m_settings.isTriangular);
    const double most = std::ranges::max(all);
    // The partial volumes are divided by the same maximum as the whole, so their lengths can be
    // compared. Row 0 lies at the bottom and row 10 is 20 pixels higher, which leaves an empty
    // pixel between the lines.
    const auto draw = [&](const std::vector<double>& rows, COLORREF color) {
        for (size_t row = 0; row < rows.size() && most > 0; ++row) {
            const int y = m_scale.bottom - static_cast<int>(row) * c_costRowHeight;
            dc->FillSolidRect(m_rect.left, y, static_cast<int>(rows[row] / most * m_rect.Width()), 1, color);
        }
    };
    draw(all, ChartColor(CHART_COST_BELOW_CLOSE).color);

    const bool isFlame = m_mode == COST_FLAME;
    const std::vector<int> days(ages.begin(), ages.end());
    const int count = static_cast<int>(days.size());
    // The last age has the full green whatever the number of ages; the ones before it take the
    // steps of the list box's scale.
    const auto colorOf = [&](int i) {
        const COLORREF base = ChartColor(isFlame ? CHART_FLAME : CHART_INDICATOR_MARK).color;
        return i == count - 1 ? RGB(GetRValue(base), 255, 0)
                              : CQXListBox::LineColor(isFlame ? CQXListBox::warm : CQXListBox::cool, i, base);
    };
    for (int step = 0; step < count; ++step) {
        // Later bars paint over earlier ones, so the larger volume has to come first. With 250
        // bars and ages of 5 and 20, the flame draws the oldest 245 bars and then the oldest 230;
        // the other mode draws the latest 20 and then the latest 5.
        const int i = isFlame ? step : count - 1 - step;
        // An age beyond the bars at hand is cut to their number. The flame then has no bars left
        // and draws nothing for it.
        const size_t young = std::min<size_t>(days[i], bars.size());
        draw(SpreadVolume(isFlame ? bars.first(bars.size() - young) : bars.last(young), m_scale,
                          m_settings.isTriangular),
             colorOf(i));
    }
    // The legend, one line for each age, starts below the icons. The text ends just left of its
    // 8-pixel box.
    for (int i = 0; i < count; ++i) {
        const CString text = CostSettings::DaysText(m_mode, days[i]);
        const CSize size = dc->GetTextExtent(text);
        const int y = HotSpot(0).bottom + c_indent + i * size.cy;
        dc->FillSolidRect(m_rect.right - c_indent - 8, y + size.cy / 2 - 4, 8, 8, colorOf(i));
        dc->TextOut(m_rect.right - 2 * c_indent - 8 - size.cx, y, text);
    }
}

// Without a reply there are no figures, rather than zeros.
void CDiagramCostDistribution::DrawTexts(CDC* dc) const {
    // A default reply has neither a date nor rows, which is how a missing one is recognised.
    const bool hasReply = !m_reply.tdDate.empty() || !m_reply.list.empty();
    const CString between = Currency(m_codeProperty.code) + "之间";
    const auto band = [&](int percent, double low, double high, double concentration) {
        const int decimals = m_codeProperty.decimals;
        CString text;
        text.Format("%d%%成本 %.*f -- %.*f%s,集中度%.1lf%%", percent, decimals, low, decimals, high, between,
                    concentration);
        return text;
    };
    CString lines[c_textLines];
    lines[0].Format("%s, %s : %s %s", ChartText(c_costDistributionText), ChartText(c_dateText),
                    hasReply ? m_reply.tdDate.c_str() : "--", m_reply.minTime.c_str());
    lines[1] = ChartText(c_gainRatioText) + ": ";
    lines[3] = ChartText(c_averageCostText) + " : --";
    if (hasReply) {
        lines[3].Format("%s : %.3lf%s", ChartText(c_averageCostText), m_reply.avgCost, Currency(m_codeProperty.code));
        lines[4] = band(90, m_reply.min90, m_reply.max90, m_reply.concentration90);
        lines[5] = band(70, m_reply.min70, m_reply.max70, m_reply.concentration70);
    }
    // Measured before the loop, because the height places the block at the bottom of the pane and
    // the width tells where the gauge begins.
    const CSize label = dc->GetTextExtent(lines[1]);
    CRect place(m_rect.left + c_indent, m_rect.bottom - c_textLines * (label.cy + 1), m_rect.right - c_indent, 0);
    // Each line starts where the one before ended; the bottom is set inside the loop, so its
    // initial 0 is not used.
    for (int line = 0; line < c_textLines; ++line, place.top = place.bottom) {
        place.bottom = place.top + label.cy + 1;
        if (dc->GetTextExtent(lines[line]).cx > place.Width()) {  // the column is narrow, and the figures matter
            lines[line].Replace(" -- ", "-");
            lines[line].Replace(between, "");
        }
        dc->DrawText(lines[line], &place, DT_VCENTER | DT_SINGLELINE);
        // The gauge takes the rest of the line to the right of its label, and is left out without
        // a reply.
        if (line == 1 && hasReply)
            DrawGauge(dc, {place.left + label.cx, place.top, place.right, place.bottom});
    }
}

// The right box is the share that stands in profit.
void CDiagramCostDistribution::DrawGauge(CDC* dc, const CRect& place) const {
    // The ratio is a percentage: 60 fills 120 of 200 pixels. The limits keep the box inside the
    // frame, while the text below shows the figure as it came.
    const int profit = static_cast<int>(place.Width() * std::clamp(m_reply.closeRatio, 0.0, 100.0) / 100);
    const COLORREF color = dc->GetTextColor();
    if (!dc->IsPrinting())
        dc->FillSolidRect(place.right - profit, place.top, profit, place.Height(),
                          IsLight(color) ? RGB(120, 30, 30) : RGB(240, 170, 170));  // the share is written on it
    dc->Draw3dRect(&place, color, color);
    CString text;
    text.Format("%.2lf%%", m_reply.closeRatio);
    CRect middle = place;
    dc->DrawText(text, &middle, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
}
