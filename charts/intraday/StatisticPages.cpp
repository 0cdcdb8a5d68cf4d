/*
 * Fills and paints two statistics pages from the same DealStatistics: one with figures, a legend
 * and a pie of large and small orders, the other with volumes bought and sold at each price.
 * ShowDeals on either page reduces the data to what painting needs, percentages or levels with
 * their maxima, and invalidates; OnPaint then works from those members alone. The page windows
 * must exist before ShowDeals, since it reaches their controls. Drawing positions come from
 * placeholder controls in the dialog templates.
 */
#include "charts/intraday/StatisticPages.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "charts/data/Texts.h"
#include "charts/drawing/BaseDC.h"
#include "charts/intraday/IntervalStatistics.h"
#include "helpers/text/Drawing.h"
#include "platform/user/Resources.h"

namespace {

// Captions carry the id -1 because nothing looks them up. The right-aligned fields beside them
// have ids of their own, 4075 to 4090, so that values can be written into them.
constexpr DialogItem c_figureItems[] = {
    {"Static", "分钟数目", -1, 4, 4, 36, 9},
    {"Static", "", 4075, 41, 4, 54, 9, SS_RIGHT},
    {"Static", "起始价", -1, 4, 16, 36, 9},
    {"Static", "", 4076, 41, 16, 54, 9, SS_RIGHT},
    {"Static", "最高价", -1, 4, 28, 36, 9},
    {"Static", "", 4077, 41, 28, 54, 9, SS_RIGHT},
    {"Static", "最低价", -1, 4, 40, 36, 9},
    {"Static", "", 4078, 41, 40, 54, 9, SS_RIGHT},
    {"Static", "终止价", -1, 4, 52, 36, 9},
    {"Static", "", 4079, 41, 52, 54, 9, SS_RIGHT},
    {"Static", "区间均价", -1, 4, 64, 36, 9},
    {"Static", "", 4080, 41, 64, 54, 9, SS_RIGHT},
    {"Static", "每笔均量", -1, 4, 76, 36, 9},
    {"Static", "", 4081, 41, 76, 54, 9, SS_RIGHT},
    {"Static", "区间涨幅", -1, 4, 88, 36, 9},
    {"Static", "", 4082, 41, 88, 54, 9, SS_RIGHT},
    {"Static", "区间振幅", -1, 104, 4, 36, 9},
    {"Static", "", 4083, 141, 4, 77, 9, SS_RIGHT},
    {"Static", "区间内盘", -1, 104, 16, 36, 9},
    {"Static", "", 4084, 141, 16, 77, 9, SS_RIGHT},
    {"Static", "区间外盘", -1, 104, 28, 36, 9},
    {"Static", "", 4085, 141, 28, 77, 9, SS_RIGHT},
    {"Static", "分笔数目", -1, 104, 40, 36, 9},
    {"Static", "", 4086, 141, 40, 77, 9, SS_RIGHT},
    {"Static", "总成交量", -1, 104, 52, 36, 9},
    {"Static", "", 4087, 141, 52, 77, 9, SS_RIGHT},
    {"Static", "大单成交", -1, 104, 64, 36, 9},
    {"Static", "", 4088, 141, 64, 77, 9, SS_RIGHT},
    {"Static", "主买大单", -1, 104, 76, 36, 9},
    {"Static", "", 4089, 141, 76, 77, 9, SS_RIGHT},
    {"Static", "主卖大单", -1, 104, 88, 36, 9},
    {"Static", "", 4090, 141, 88, 77, 9, SS_RIGHT},
    {"Static", "", -1, 4, 102, 215, 1, SS_ETCHEDHORZ},
    {"Static", "区间统计:", -1, 4, 107, 60, 9},
    {"Static", "", CStatisticDataDlg::c_legendId, 10, 122, 100, 72},
    {"Static", "", CStatisticDataDlg::c_pieId, 115, 110, 100, 84},
};
constexpr DialogTemplate c_figures{"", 0, 0, 223, 199, WS_CHILD | DS_CONTROL, c_figureItems};
const DialogResource c_figuresResource(ThisModule(), CStatisticDataDlg::IDD, c_figures);

// The space to the left of this item is kept for the price labels, which OnPaint writes from x =
// 4.
constexpr DialogItem c_levelItems[] = {{"Static", "", CPriceVolDistributeDlg::c_barsId, 38, 4, 181, 192}};
constexpr DialogTemplate c_levels{"", 0, 0, 223, 200, WS_CHILD | DS_CONTROL, c_levelItems};
const DialogResource c_levelsResource(ThisModule(), CPriceVolDistributeDlg::IDD, c_levels);

constexpr COLORREF c_white = RGB(255, 255, 255);
// The order follows m_percents: large buys, small buys, large sells, small sells, unknown.
constexpr COLORREF c_sliceColors[] = {RGB(255, 0, 0), RGB(0, 255, 0), RGB(0, 0, 255), RGB(255, 255, 0),
                                      RGB(255, 0, 255)};

// Such a control only marks a place that its page draws in.
CRect DrawingArea(CWnd& page, int id) {
    // GetWindowRect answers in screen coordinates, while the page paints in client coordinates. A
    // hidden control still has its rectangle, so this works after ShowDeals has hidden it.
    CRect area;
    page.GetDlgItem(id)->GetWindowRect(&area);
    page.ScreenToClient(&area);
    return area;
}

CString PercentText(double percent) {
    CString text;
    text.Format("%.1f%%", percent);
    return text;
}

// Draws one column per pixel, with a blend weight from 0 up to at most 100: at width 101 the last
// column has 100 * 101 / 101 = 100. An empty bar skips the loop, so its width is never a divisor.
void FillGradient(CDC* dc, const CRect& bar, COLORREF from, COLORREF to) {
    for (int x = bar.left; x < bar.right; ++x)
        dc->FillSolidRect(x, bar.top, 1, bar.Height(), BlendColor(from, to, (x - bar.left) * 101 / bar.Width()));
}

}  // namespace

CString PriceText(double price, const common::CodeProperty& code) {
    CString text;
    text.Format("%.*f", static_cast<int>(code.decimals), price);
    return text;
}

BEGIN_MESSAGE_MAP(CStatisticDataDlg, CDialog)
ON_WM_PAINT()
END_MESSAGE_MAP()

void CStatisticDataDlg::ShowDeals(const DealStatistics& deals, int lotSize) {
    const auto lots = [lotSize](double shares) { return FormatLots(shares, lotSize); };
    // The temporary std::string lives until the whole expression ends, long enough for its text to
    // be joined into the CString.
    const auto pieces = [](int count) { return std::to_string(count).c_str() + ChartText(c_pieceText); };
    const auto large = [&](double shares, int count) { return lots(shares) + "[" + pieces(count) + "]"; };
    const DealStatistics::Side &buys = deals.buys, &sells = deals.sells;
    SetDlgItemText(c_dealsId, pieces(deals.count));
    // A count of 0 is raised to 1, which gives an average of 0 instead of a division by zero.
    SetDlgItemText(c_perDealId, lots(deals.total / std::max(deals.count, 1)));
    SetDlgItemText(c_innerId, lots(deals.inner));
    SetDlgItemText(c_outerId, lots(deals.outer));
    SetDlgItemText(c_largeId, large(buys.large + sells.large, buys.largeCount + sells.largeCount));
    SetDlgItemText(c_largeBuysId, large(buys.large, buys.largeCount));
    SetDlgItemText(c_largeSellsId, large(sells.large, sells.largeCount));

    const double known = buys.large + buys.small + sells.large + sells.small;
    // All unknown is the starting state, and OnPaint takes 100 in the last place as nothing to
    // draw. With a total of 1000, buys of 300 and 200 and sells of 250 and 150, the shares become
    // 30, 20, 25, 15 and 10. The remainder is held at 0 in case the parts exceed the total.
    m_percents = {0, 0, 0, 0, 100};
    if (deals.total > 0) {
        m_percents = {buys.large, buys.small, sells.large, sells.small, std::max(deals.total - known, 0.0)};
        for (double& percent : m_percents)
            percent = percent * 100 / deals.total;
    }
    // The placeholders are hidden so that they do not cover the drawing.
    GetDlgItem(c_legendId)->ShowWindow(SW_HIDE);
    GetDlgItem(c_pieId)->ShowWindow(SW_HIDE);
    Invalidate();
}

void CStatisticDataDlg::ShowNoDeals() {
    // Empty statistics reset the percentages, which removes the pie, but they also write zeros;
    // the dashes must therefore come afterwards.
    ShowDeals({}, 1);
    for (const int id : {c_dealsId, c_perDealId, c_innerId, c_outerId, c_largeId, c_largeBuysId, c_largeSellsId})
        SetDlgItemText(id, "-");
}

void CStatisticDataDlg::OnPaint() {
    CPaintDC dc(this);
    if (m_percents.back() >= 100)
        return;
    // A new paint DC starts with the system font, so the page's own is selected, and the old one
    // goes back before the DC is released.
    CFont* old = dc.SelectObject(GetFont());
    dc.SetBkMode(TRANSPARENT);
    DrawLegend(&dc, DrawingArea(*this, c_legendId));
    DrawPie(&dc, DrawingArea(*this, c_pieId));
    dc.SelectObject(old);
}

void CStatisticDataDlg::DrawLegend(CDC* dc, const CRect& area) const {
    constexpr int c_square = 9;
    const CString large = ChartText(c_largeOrderText), small = ChartText(c_smallOrderText),
                  buy = ChartText(c_activeBuyText), sell = ChartText(c_activeSellText);
    // The words must keep the order of m_percents and c_sliceColors, as one index serves all
    // three.
    const CString words[] = {large + buy, small + buy, large + sell, small + sell, ChartText(c_unknownDealsText)};
    // Measured on 100.0%, the widest number, so that any share fits its box.
    const CSize box = dc->GetTextExtent(PercentText(100));
    for (int i = 0; i < static_cast<int>(std::size(words)); ++i) {
        const int top = area.top + i * (box.cy + 1), left = area.left + dc->GetTextExtent(words[i]).cx + 2;
        dc->TextOut(area.left, top, words[i]);
        CRect number(left, top, left + box.cx, top + box.cy);
        dc->DrawText(PercentText(m_percents[i]), &number, DT_RIGHT | DT_SINGLELINE);
        const int x = number.right + 5, y = top + (box.cy - c_square) / 2;
        // A white square with a coloured one of 7 pixels inside leaves a frame one pixel wide.
        dc->FillSolidRect(x, y, c_square, c_square, c_white);
        dc->FillSolidRect(x + 1, y + 1, c_square - 2, c_square - 2, c_sliceColors[i]);
    }
}

// Counter-clockwise from the right. The labels come last, or the next slice would cover them.
void CStatisticDataDlg::DrawPie(CDC* dc, CRect area) const {
    // Keeps the right-hand part of the area as a square, so that the pie is round.
    area.left = area.right - area.Height();
    const CPoint centre = area.CenterPoint();
    // Turns a running percentage into a point: 25 is a quarter turn and lies straight above the
    // centre. The sine is subtracted because y grows downwards on the screen.
    const auto pointAt = [&](double percent, double radius) {
        const double angle = percent * 2 * std::numbers::pi / 100;
        return CPoint(centre.x + int(std::cos(angle) * radius), centre.y - int(std::sin(angle) * radius));
    };
    const int radius = area.Width() / 2;
    CQXBaseDC paper(dc);
    const CPenScope pen(&paper, c_white);
    double from = 0;
    // The step adds the slice before moving the index on, and it also runs after continue, so a
    // skipped slice still takes up its angle.
    for (size_t i = 0; i < m_percents.size(); from += m_percents[i++]) {
        const CPoint start = pointAt(from, radius), end = pointAt(from + m_percents[i], radius);
        // Pie draws the full ellipse when both ends fall on the same point, so slices with less
        // than 2 pixels between their ends are left out. A slice near 100% has close ends too but
        // must be drawn, hence the test for 50.
        if (m_percents[i] < 50 && std::hypot(end.x - start.x, end.y - start.y) < 2)  // it would become a whole circle
            continue;
        const CBrushScope brush(&paper, c_sliceColors[i]);
        paper.Pie(&area, start, end);
    }
    from = 0;
    for (size_t i = 0; i < m_percents.size(); from += m_percents[i++]) {
        const CString label = PercentText(m_percents[i]);
        const CSize size = dc->GetTextExtent(label);
        const CPoint start = pointAt(from, radius), end = pointAt(from + m_percents[i], radius);
        // A label needs a slice whose ends lie at least two label widths apart; narrower ones go
        // without, except those of 50% and more.
        if (m_percents[i] < 50 && std::hypot(end.x - start.x, end.y - start.y) < 2 * size.cx)
            continue;
        // The anchor lies on the slice's middle line, half a radius out, and the text extends away
        // from the centre. For a slice from 0 to 30 at radius 60, the middle is 15%, or 54
        // degrees, so dx is 17 and dy is -24; the vertical part is larger, and the label is
        // centred above the anchor.
        const CPoint anchor = pointAt(from + m_percents[i] / 2, radius / 2.0);
        const int dx = anchor.x - centre.x, dy = anchor.y - centre.y;
        if (std::abs(dy) >= std::abs(dx))
            dc->TextOut(anchor.x - size.cx / 2, anchor.y - (dy < 0 ? size.cy : 0), label);
        else
            dc->TextOut(anchor.x - (dx <= 0 ? size.cx : 0), anchor.y - size.cy / 2, label);
    }
}

BEGIN_MESSAGE_MAP(CPriceVolDistributeDlg, CDialog)
ON_WM_PAINT()
END_MESSAGE_MAP()

void CPriceVolDistributeDlg::ShowDeals(const DealStatistics& deals, const common::CodeProperty& code) {
    m_levels.clear();
    m_most = {};
    for (const auto& [price, volumes] : deals.levels) {
        m_levels.push_back({PriceText(price / std::max<double>(code.priceUnit, 1), code), volumes});
        // The two maxima are taken separately and may belong to different prices.
        m_most = {std::max(m_most.bought, volumes.bought), std::max(m_most.sold, volumes.sold)};
    }
    GetDlgItem(c_barsId)->ShowWindow(SW_HIDE);
    Invalidate();
}

// More prices than pixels share their rows, so that none falls off the page.
void CPriceVolDistributeDlg::OnPaint() {
    constexpr int c_highestBar = 20;
    CPaintDC dc(this);
    const CRect area = DrawingArea(*this, c_barsId);
    // Without levels both maxima are zero, so this return also protects the divisions by count and
    // by the summed maxima below.
    if (m_most.bought + m_most.sold <= 0 || area.IsRectEmpty())
        return;
    CFont* old = dc.SelectObject(GetFont());
    dc.SetBkMode(TRANSPARENT);
    const int count = static_cast<int>(m_levels.size()), textHeight = dc.GetTextExtent("12", 2).cy;
    // Where the prices fit, the pitch is a whole number of pixels: 40 prices in 300 pixels get 7
    // each. With 400 prices it is the fraction 0.75, so neighbours overlap.
    const double pitch = count > area.Height() ? double(area.Height()) / count : area.Height() / count;
    // One scale serves both sides, and the longest bars together fill the width. At 300 pixels
    // with maxima of 4000 bought and 2000 sold, a share takes 0.05 pixels and the middle lies 200
    // from the left.
    const double perShare = area.Width() / (m_most.bought + m_most.sold);
    const int row = std::max(int(pitch), 1), height = std::min(row, c_highestBar);
    // The step keeps labels from overlapping: with text 12 high and a pitch of 5 it is 2 + 1, so
    // every third price is written.
    const int middle = area.left + int(m_most.bought * perShare), labelStep = int(textHeight / pitch) + 1;
    for (int i = 0; i < count; ++i) {
        const Level& level = m_levels[i];
        // Computed from i rather than added up, so the rounding does not accumulate: at a pitch of
        // 0.75 the fifth level starts 3 pixels down. The second part centres a bar, at most 20
        // high, in a taller row.
        const int top = area.top + int(i * pitch) + (row - height) / 2;
        if (i % labelStep == 0)
            dc.TextOut(4, top + std::max(height - textHeight, 0) / 2, level.price);
        FillGradient(&dc, {middle - int(level.volumes.bought * perShare), top, middle, top + height}, RGB(255, 40, 40),
                     RGB(212, 2, 2));
        FillGradient(&dc, {middle, top, middle + int(level.volumes.sold * perShare), top + height}, RGB(0, 255, 0),
                     RGB(0, 183, 0));
    }
    dc.SelectObject(old);
}
