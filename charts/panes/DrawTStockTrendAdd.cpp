/*
 * Draws another security's minutes over the chart's price line, scaled so that equal heights are
 * equal percentage changes. GetOwnData fetches the minutes by the code in m_codeProperty, and
 * IsShown decides whether there is a line at all. Draw turns the host's range into a share of the
 * chart's close and applies it to this security's close, while GetValueRange reports how far its
 * own prices went. The title needs no minutes, only a code that differs from the chart's.
 */
#include "charts/panes/DrawTStockTrendAdd.h"

#include <algorithm>
#include <cmath>

CDrawTStockTrendAdd::CDrawTStockTrendAdd(CManagerBase* host, IRegionNode* region) : CDrawTStockTrend(host, region) {
    // A band would cover the chart's own line, room for texts of its own would move every minute to the left.
    ModifyStyle(0, GS_DAY_BAND | GS_RIGHT_TEXTS);
}

const CFenshiData& CDrawTStockTrendAdd::GetOwnData() const {
    // One shared empty object stands in for absent minutes, so callers get a valid reference and
    // see zero loaded days.
    static const CFenshiData none;
    const CFenshiData* minutes = m_pManager->GetOverlaid(m_codeProperty.code).minutes.get();
    return minutes ? *minutes : none;
}

bool CDrawTStockTrendAdd::IsOverAnother() {
    const common::CodeID& chart = m_pManager->GetCodeProperty()->code;
    return !chart.code.empty() && chart != m_codeProperty.code;
}

bool CDrawTStockTrendAdd::IsShown() {
    return IsOverAnother() && GetOwnData().GetLoadedDays() > 0;
}

void CDrawTStockTrendAdd::GetValueRange(double* max, double* min, double* base) {
    const CFenshiData& data = GetOwnData();
    const double preClose = IsShown() ? data.GetPreClose(0) : 0;
    double reach = 0;
    const VisibleBars points = GetPoints(data.GetPrices().size());
    // Without a close the loop does not run, and CentreRange gets two zeros and returns an empty
    // range.
    for (int i = points.first; preClose > 0 && i < points.first + points.count; ++i) {
        if (const double price = data.GetPrices()[i].price; price > 0)
            reach = std::max(reach, std::fabs(price - preClose));
    }
    CentreRange(reach, preClose, max, min, base);
}

int CDrawTStockTrendAdd::Draw(CDC* dc) {
    if (!dc || !HasRoom() || m_slots.empty() || !IsShown())
        return -1;
    // The chart's own lines say how far from its close every security goes.
    double highest = 0, lowest = 0, base = 0;
    m_pManager->GetValueRange(&highest, &lowest, &base);
    // If the chart closed at 10000 and its scale ends at 11000, the share is 0.1, and a security
    // that closed at 20000 is drawn from 18000 to 22000.
    const double share = base > 0 ? (highest - base) / base : 0;
    const CFenshiData& data = GetOwnData();
    const double preClose = data.GetPreClose(0);
    // The line stops at the chart's own last point, even if this security has newer minutes.
    const int shown = min(data.GetPointCount(), m_pManager->GetPointCount());
    // Entries from shown onwards stay 0. The visible points are therefore counted from shown and
    // not from the size of the vector.
    std::vector<double> prices(data.GetPrices().size());
    std::transform(data.GetPrices().begin(), data.GetPrices().begin() + min<int>(shown, prices.size()), prices.begin(),
                   [](const MinutePrice& price) { return price.price; });
    CQXBaseDC paper(dc);
    m_scale.BeginDraw(&paper);
    m_scale.SetValueRange({preClose * (1 - share), preClose * (1 + share), preClose, 1000, m_codeProperty.decimals});
    m_scale.DrawTrendLine(0, GetPoints(shown), prices, GetLineColor(m_nColor));
    m_scale.EndDraw();
    return 0;
}

// Until it has traded, the close before.
CString CDrawTStockTrendAdd::GetPriceText() {
    const CFenshiData& data = GetOwnData();
    const double preClose = data.GetPreClose(0) > 0 ? data.GetPreClose(0) : double(m_codeProperty.preClose);
    if (data.GetNewestCount() > 0 || preClose <= 0)
        return data.GetLastPriceText();
    // The close is divided by its unit, at least 1: 12340 with a unit of 1000 becomes 12.34.
    return CGraphics::FormatValue(preClose / max(m_codeProperty.priceUnit, 1.0), m_codeProperty.decimals);
}

// Also without a line: its name is the way to take it away.
int CDrawTStockTrendAdd::GetTitleItems(TitleItems& items, int) {
    constexpr int c_icon = 1;
    if (!IsOverAnother())
        return 0;
    const COLORREF color = GetLineColor(m_nColor).color;
    items.push_back(MakeTitleTextItem(m_codeProperty.name, color, this, c_icon));
    items.push_back(MakeTitleTextItem(GetPriceText(), color, this));
    return 2;
}
