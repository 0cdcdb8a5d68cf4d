#include "charts/panes/DrawTStockTrendAdd.h"

#include <algorithm>
#include <cmath>

#include "charts/kline/TechKLineMgr.h"

namespace {

constexpr uint64_t c_dateUnit = 1000000000;

}  // namespace

CDrawTStockTrendAdd::CDrawTStockTrendAdd(CTechKLineMgr* owner, IRegionNode* region)
    : CDrawTStockTrend(owner, region),
      m_pOwner(owner),
      m_pQuotes(owner->GetQuotes()),
      m_pRelay(std::make_shared<common::QuoteDataRelay>(this)) {
    m_data.SetHost(owner);
    // A band would cover the chart's own line, room for texts of its own would move every minute to the left.
    ModifyStyle(0, GS_DAY_BAND | GS_RIGHT_TEXTS);
}

CDrawTStockTrendAdd::~CDrawTStockTrendAdd() {
    m_pRelay->release();
    CancelRequest();
}

void CDrawTStockTrendAdd::CancelRequest() {
    if (const int id = m_nRequestId.exchange(-1); id >= 0)
        m_pQuotes->cancelTimeShareData(id);
}

void CDrawTStockTrendAdd::SetOverlayCode(const common::CodeProperty& code) {
    if (code.code.code.empty() || code.code == m_codeProperty.code)
        return;
    CancelRequest();
    SetCodeProperty(&code);
    ClearOverlayData();
}

int CDrawTStockTrendAdd::ClearOverlayData() {
    m_data.FreeData();
    return 0;
}

bool CDrawTStockTrendAdd::RequestData() {
    if (m_codeProperty.code.code.empty())
        return false;
    CancelRequest();
    m_days = m_pOwner->GetShownDays();
    m_data.InitData(m_codeProperty, 0, true, static_cast<int>(m_days.size()));
    const int id = m_pQuotes->newRequestID();
    m_nRequestId = id;  // before the request goes out: its answer may be faster than the call
    const common::Result sent =
        m_days.empty()
            ? m_pQuotes->requestTimeShareData(id, {m_codeProperty.code, m_pOwner->GetIntradayDate(), m_pRelay})
            : m_pQuotes->requestHisTimeShareData(id, {m_codeProperty.code, m_days, m_pRelay});
    if (!sent.ok)
        m_nRequestId = -1;
    return sent.ok;
}

void CDrawTStockTrendAdd::PostWork(int id, std::function<void()> work) {
    m_pOwner->PostPaneWork(weak_from_this(), [this, id, work = std::move(work)](CTechKLineImp&) {
        if (id == m_nRequestId)
            work();
    });
}

void CDrawTStockTrendAdd::TakeDay(const std::vector<common::TimeSharePoint>& points) {
    if (points.empty())
        return;
    const int date = static_cast<int>(points.front().time / c_dateUnit);
    const auto day = std::find(m_days.begin(), m_days.end(), date);
    if (!m_days.empty() && day == m_days.end())
        return;
    if (day == m_days.begin())
        m_data.UpdataTreadEx(points, max<int>(m_days.size(), 1) - 1);
    else
        m_data.UpdateHisTrend(static_cast<int>(day - m_days.begin()), date, points);
}

void CDrawTStockTrendAdd::onHistoryTimeShare(int id, const common::Result& result,
                                             std::vector<common::TimeSharePoint>& points, IndicatorMap&) {
    if (result.ok && id == m_nRequestId)
        PostWork(id, [this, points] { TakeDay(points); });
}

void CDrawTStockTrendAdd::onRealTimeTimeShare(int id, const common::Result& result, const common::TimeSharePoint& point,
                                              const RealTimeIndicatorMap&) {
    if (result.ok && id == m_nRequestId)
        PostWork(id, [this, point] { m_data.UpdateMinuteData(point); });
}

bool CDrawTStockTrendAdd::IsShown() {
    const common::CodeID& chart = m_pManager->GetCodeProperty()->code;
    return !chart.code.empty() && chart != m_codeProperty.code && m_data.GetLoadedDays() > 0;
}

void CDrawTStockTrendAdd::GetValueRange(double* max, double* min, double* base) {
    const double preClose = IsShown() ? m_data.GetPreClose(0) : 0;
    double reach = 0;
    const VisibleBars points = GetPoints(m_data.GetPrices().size());
    for (int i = points.first; preClose > 0 && i < points.first + points.count; ++i) {
        if (const double price = m_data.GetPrices()[i].price; price > 0)
            reach = std::max(reach, std::fabs(price - preClose));
    }
    CentreRange(reach, preClose, max, min, base);
}

int CDrawTStockTrendAdd::Draw(CDC* dc) {
    if (!dc || m_rcPane.IsRectEmpty() || m_slots.empty() || !IsShown())
        return -1;
    // The chart's own lines say how far from its close every security goes.
    double highest = 0, lowest = 0, base = 0;
    m_pManager->GetValueRange(&highest, &lowest, &base);
    const double share = base > 0 ? (highest - base) / base : 0;
    const double preClose = m_data.GetPreClose(0);
    const int shown = min(m_data.GetPointCount(), m_pManager->GetPointCount());
    std::vector<int> prices(m_data.GetPrices().size());
    std::transform(m_data.GetPrices().begin(), m_data.GetPrices().begin() + min<int>(shown, prices.size()),
                   prices.begin(), [](const MinutePrice& price) { return static_cast<int>(price.price); });
    CQXBaseDC paper(dc);
    m_scale.BeginDraw(&paper);
    m_scale.SetValueRange({preClose * (1 - share), preClose * (1 + share), preClose, 1000, m_codeProperty.decimals});
    m_scale.DrawIntLine(0, GetPoints(shown), prices, GetLineColor(m_nColor));
    m_scale.EndDraw();
    return 0;
}

int CDrawTStockTrendAdd::GetTitleItems(TitleItems& items, int) {
    constexpr int c_icon = 1;
    if (!IsShown())
        return 0;
    const COLORREF color = GetLineColor(m_nColor).color;
    items.push_back(MakeTitleTextItem(m_codeProperty.name, color, this, c_icon));
    items.push_back(MakeTitleTextItem(m_data.GetLastPriceText(), color, this));
    return 2;
}
