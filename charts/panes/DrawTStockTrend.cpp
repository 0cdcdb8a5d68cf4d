/*
 * Draws the minute prices of one or more days as an area line around the previous close, with the
 * call auction before it. SetRect lays out m_slots and the sections of m_scale, and the drawing
 * and lookup methods read them, so a layout has to come first. GetValueRange takes the reach of
 * the prices from GetReach, stretches it to the price limits if m_bLimitRuler is set, and lets
 * CentreRange make a symmetric range of it. Draw asks the host for the range and paints between
 * BeginDraw and EndDraw.
 */
#include "charts/panes/DrawTStockTrend.h"

#include <algorithm>
#include <cmath>

#include "config/KLineTab.h"

CDrawTStockTrend::CDrawTStockTrend(CManagerBase* host, IRegionNode* region) : CTechKLineImp(host, region, 1) {
    // The second argument clears bits and the first sets them, so nothing of the base class's
    // style is left beside the list below.
    ModifyStyle(0, ~0u);
    ModifyStyle(GS_DAY_LABELS | GS_DAY_BAND | GS_LEFT_MARGIN | GS_TOP_MARGIN | GS_RIGHT_MARGIN | GS_HOURS | GS_TREND |
                    GS_TITLE | GS_LOWEST_VALUE | GS_LEFT_TEXTS | GS_RIGHT_TEXTS,
                0);
    m_bTimeShare = TRUE;
    // Counting at least one day keeps slots for a chart that has no days yet; 5 days of 240 points
    // make 1200.
    m_nBarCapacity = max(host->GetDayCount(), 1) * host->GetPointsPerDay();
}

int CDrawTStockTrend::GetSectionCount(int height) const {
    constexpr int c_most = 14;
    // The count is even, so with equal sections a grid line falls on the middle of the range. A
    // height of 200 gives 3 * 2 = 6 sections, 420 gives 14, and less than 60 still gives 2.
    return height / 60 > 6 ? c_most : max(height / 60 * 2, 2);
}

BOOL CDrawTStockTrend::SetRect(CRect rect) {
    if (rect.IsRectEmpty())
        return FALSE;
    const bool done = LayoutPoints(rect);
    m_scale.SetSections(GetSectionCount(rect.Height()));
    return done;
}

void CDrawTStockTrend::SetBarCount(int count) {
    m_nBarCapacity = count;
    SetRect(m_rect);
}

int CDrawTStockTrend::GetBarX(int position, int auxIndex) {
    if (position < 0 || auxIndex >= 0)
        return CTechKLineImp::GetBarX(position, auxIndex);
    return position < static_cast<int>(m_slots.size()) ? static_cast<int>(m_slots[position].x) : -1;
}

int CDrawTStockTrend::GetCloseY(int position, int auxIndex) {
    const CFenshiData* data = m_pManager->GetFenshiData();
    int first = 0, last = 0;
    m_pManager->GetVisibleRange(&first, &last);
    const bool auction = auxIndex >= 0 && !m_auxSlots.empty();
    const std::vector<MinutePrice>& prices = auction ? data->GetCallAuctionPrices() : data->GetPrices();
    // auxIndex wins if there are auction slots. A position counts from the first visible point:
    // with first at 240, position 10 reads point 250. An index without a price ends at the top of
    // the pane.
    const int index = auction ? auxIndex : position < 0 ? -1 : first + position;
    if (index < 0 ||
        index >= min<int>(prices.size(), auction ? data->GetCallAuctionCount() : m_pManager->GetPointCount()))
        return m_rcPane.top;
    return m_scale.ValueToY(prices[index].price);
}

VisibleBars CDrawTStockTrend::GetAuctionPoints() const {
    return {m_auxSlots, 0, min<int>(m_auxSlots.size(), m_pManager->GetFenshiData()->GetCallAuctionCount()), 0};
}

// How far the prices went from the previous close. An index shows at least one percent, others seven steps of price.
double CDrawTStockTrend::GetReach(double preClose) {
    const CFenshiData* data = m_pManager->GetFenshiData();
    double reach = 0;
    // Values of 0 and INVALID_VALUE are left out; a 0 would make the reach as large as the close
    // itself.
    const auto take = [&](double value) {
        if (value > 0 && value != INVALID_VALUE)
            reach = std::max(reach, std::fabs(value - preClose));
    };
    const VisibleBars points = GetPoints(data->GetPrices().size());
    for (int i = points.first; i < points.first + points.count; ++i) {
        take(data->GetPrices()[i].price);
        if (m_pManager->GetShowAveragePrice())
            take(data->GetAverages()[i]);
    }
    for (int i = 0; i < GetAuctionPoints().count; ++i)
        take(data->GetCallAuctionPrices()[i].price);

    const common::CodeProperty* code = m_pManager->GetCodeProperty();
    // With a priceUnit of 1000 and 2 decimals a step is 10, so the least reach is 70; an index
    // that closed at 3000000 gets 30000.
    const double step = (code->priceUnit > 0 ? code->priceUnit : 1000) / std::pow(10, code->decimals);
    return std::max(reach, code->code.type == common::TYPE_INDEX ? preClose * 0.01 : step * 7);
}

void CDrawTStockTrend::CentreRange(double reach, double preClose, double* max, double* min, double* base) {
    *base = preClose;
    // The ratios keep the reach as it was passed in, before m_fTopRatio takes its place. At 0.05 a
    // close of 10000 then gives 9500 to 10500.
    m_fUpRatio = m_fDownRatio = preClose > 0 ? static_cast<float>(reach / preClose) : 0;
    if (m_fTopRatio > 0.00001f && preClose > 0)
        reach = m_fTopRatio * preClose;
    *max = preClose + reach;
    *min = preClose - reach;
}

double CDrawTStockTrend::FindFirstPrice() const {
    const CFenshiData* data = m_pManager->GetFenshiData();
    for (const auto* prices : {&data->GetPrices(), &data->GetCallAuctionPrices()}) {
        const auto first = std::ranges::find_if(*prices, [](const MinutePrice& point) { return point.price > 0; });
        if (first != prices->end())
            return first->price;
    }
    return 0;
}

void CDrawTStockTrend::LoadLimitRuler() {
    IQxKLineTab* tab = m_pManager->GetKLineTab();
    m_bLimitRuler = tab && tab->GetLimitRuler();
}

// Without a close before it, a security has its first price in the middle, and no percentages.
void CDrawTStockTrend::GetValueRange(double* max, double* min, double* base) {
    const double preClose = m_pManager->GetPreClose(), middle = preClose > 0 ? preClose : FindFirstPrice();
    if (middle <= 0)  // nothing is known yet: an axis without figures
        return CentreRange(0, 0, max, min, base);
    // With a middle of 10000 and a ratio of 0.1, a reach of 300 grows to 1000; a larger reach
    // stays as it is.
    const double limit = m_bLimitRuler ? middle * m_pManager->GetMaxChangeRatio() : 0;
    // CentreRange leaves the middle in base. The real close replaces it afterwards, so a first
    // price used as the middle does not pass for a close.
    CentreRange(std::max(GetReach(middle), limit), middle, max, min, base);
    *base = preClose;
}

bool CDrawTStockTrend::HasRoom() const {
    return CTechKLineImp::HasRoom() || (m_bBottomPane && !m_rcPane.IsRectEmpty());
}

int CDrawTStockTrend::Draw(CDC* dc) {
    if (!dc || m_slots.empty())
        return -1;
    if (!HasRoom()) {
        DrawEmpty(dc);
        return 0;
    }
    const CFenshiData* data = m_pManager->GetFenshiData();
    const common::CodeProperty* code = m_pManager->GetCodeProperty();
    double highest = 0, lowest = 0, base = 0;
    // Securities and indicators laid over the prices ask the host for this range too, which ties
    // their scales to this one.
    m_pManager->GetValueRange(&highest, &lowest, &base);
    const int decimals = m_nDecimals >= 0 ? m_nDecimals : code->code.code.empty() ? 2 : code->decimals;

    CQXBaseDC paper(dc);
    m_scale.BeginDraw(&paper);
    m_scale.SetValueRange(
        {lowest, highest, base, code->priceUnit >= 1 ? static_cast<int>(code->priceUnit) : 1000, decimals});
    m_scale.DrawGrid(true);
    m_scale.DrawAxes();
    m_scale.DrawAreaLine(TREND_BEFORE_OPENING, GetAuctionPoints(), data->GetCallAuctionPrices(),
                         ChartColor(CHART_TREND_PRICE));
    const VisibleBars points = GetPoints(data->GetPrices().size());
    m_scale.DrawAreaLine(0, points, data->GetPrices(), ChartColor(CHART_TREND_PRICE));
    if (m_pManager->GetShowAveragePrice())
        m_scale.DrawTrendLine(0, points, data->GetAverages(), ChartColor(CHART_TREND_AVERAGE));
    m_pManager->DrawTitle(&m_scale);
    m_scale.EndDraw();
    return 0;
}
