#include "charts/panes/TechKLineImpAdd.h"

#include <algorithm>
#include <cmath>

#include "charts/Log.h"
#include "charts/kline/TechKLineMgr.h"
#include "outside/sharedon/TimeHelper.h"

CTechKLineImpAdd::CTechKLineImpAdd(CTechKLineMgr* owner, IRegionNode* region, float barWidth)
    : CTechKLineImp(owner, region, barWidth),
      m_pOwner(owner),
      m_pQuotes(owner->GetQuotes()),
      m_pRelay(std::make_shared<common::QuoteDataRelay>(this)) {
    m_bars.SetHost(owner);
}

CTechKLineImpAdd::~CTechKLineImpAdd() {
    m_pRelay->release();
    CancelRequest();
}

void CTechKLineImpAdd::CancelRequest() {
    if (const int id = m_nRequestId.exchange(-1); id >= 0)
        m_pQuotes->cancelKlineData(id);
}

void CTechKLineImpAdd::SetOverlayCode(const common::CodeProperty& code) {
    if (code.code.code.empty() || code.code == m_codeProperty.code)
        return;
    CancelRequest();
    SetCodeProperty(&code);
    ClearOverlayData();
}

int CTechKLineImpAdd::ClearOverlayData() {
    m_bars.Clear();
    m_aligned.clear();
    return 0;
}

bool CTechKLineImpAdd::RequestData() {
    constexpr uint64_t c_dateUnit = 1000000000;
    const short period = m_pOwner->GetPeriodType();
    if (period == PERIOD_TICK || m_codeProperty.code.code.empty())
        return false;
    CancelRequest();
    common::KlineRequest request;
    long date = 0, time = 0;
    TimeHelper::getServerTime(date, time);
    request.callerFlag = 1;
    request.period = m_pOwner->PeriodToTermType(period);
    request.code = m_codeProperty.code;
    request.end = date * c_dateUnit + time;
    request.count = m_pOwner->GetRequestCount();
    request.callback = m_pRelay;
    const int adjust = m_pOwner->GetBarOption();
    request.adjust = adjust == 1 || adjust == 2 ? adjust : 0;
    if (request.period != m_period || request.adjust != m_bars.m_nAdjust)
        ClearOverlayData();
    m_period = request.period;
    m_bars.m_nAdjust = request.adjust;
    const int id = m_pQuotes->newRequestID();
    m_nRequestId = id;  // before the request goes out: its answer may be faster than the call
    g_logger.Debug("reqID[%d],stockcode[%s]", id, request.code.code);
    if (m_pQuotes->requestKlineData(id, request).ok)
        return true;
    m_nRequestId = -1;
    return false;
}

void CTechKLineImpAdd::PostWork(int id, std::function<void()> work) {
    m_pOwner->PostPaneWork(weak_from_this(), [this, id, work = std::move(work)](CTechKLineImp&) {
        if (id != m_nRequestId || m_pOwner->GetChartType() != CHART_KLINE)  // it asks again when the bars come back
            return;
        work();
        AlignToChart();
    });
}

void CTechKLineImpAdd::onHistoryKline(int id, const common::Result& result, std::vector<common::KlineBar>& bars,
                                      IndicatorMap&) {
    if (result.ok && id == m_nRequestId)
        PostWork(id, [this, bars]() mutable { m_bars.TakeBars(bars); });
}

void CTechKLineImpAdd::onRealTimeKline(int id, const common::Result& result, const common::KlineBar& bar,
                                       const RealTimeIndicatorMap&) {
    if (result.ok && id == m_nRequestId)
        PostWork(id, [this, bar] { m_bars.UpdateRealTimeBar(bar); });
}

// A day on which the other security was not traded stays empty; a week that ended earlier for it is the same week.
void CTechKLineImpAdd::AlignToChart() {
    const CKLineData::Bars& chart = m_pOwner->GetKLineData()->GetBars();
    const CKLineData::Bars& own = m_bars.GetBars();
    const short period = m_pOwner->GetPeriodType();
    const auto isSame = [&](const common::KlineBar& a, const common::KlineBar& b) {
        return m_bars.IsSameBar(std::min(a.time, b.time), std::max(a.time, b.time), period);
    };
    m_aligned.assign(chart.size(), {});
    bool any = false;
    auto next = own.begin();
    for (size_t i = 0; i < chart.size(); ++i) {
        while (next != own.end() && next->time < chart[i].time && !isSame(*next, chart[i]))
            ++next;
        if (next == own.end())
            break;
        if (!isSame(*next, chart[i]))
            continue;
        m_aligned[i] = *next++;
        any = true;
    }
    if (!any)
        m_aligned.clear();
}

// Nothing on the day's minutes, over the same security, or before the first answer.
bool CTechKLineImpAdd::IsShown() {
    const common::CodeID& chart = m_pOwner->GetCodeProperty()->code;
    return m_pOwner->GetPeriodType() != PERIOD_TICK && !chart.code.empty() && chart != m_codeProperty.code;
}

void CTechKLineImpAdd::GetValueRange(double* max, double* min, double* base) {
    *base = 0;
    const VisibleBars visible = GetVisibleBars(static_cast<int>(m_aligned.size()));
    double high = 0, low = 0;
    for (int i = visible.first; i < visible.first + visible.count; ++i) {
        const common::KlineBar& bar = m_aligned[i];
        if (!IsRealBar(bar))
            continue;
        const bool first = *base == 0;
        high = first ? bar.high : std::max(high, bar.high);
        low = first ? bar.low : std::min(low, bar.low);
        if (first)
            *base = bar.close;
    }
    if (*base <= 0) {
        m_fUpRatio = m_fDownRatio = 0;
        return;
    }
    m_fUpRatio = static_cast<float>(std::fabs(high - *base) / *base);
    m_fDownRatio = static_cast<float>(std::fabs(*base - low) / *base);
    *max = m_fTopRatio > 0.00001f ? (1 + m_fTopRatio) * *base : high;
    *min = m_fBottomRatio > 0.00001f ? (1 - m_fBottomRatio) * *base : low;
    double shift = 0;
    if (IsShift() && CalcShiftValue(*max, *min, m_rcPane, &shift)) {
        *max += shift;
        *min += shift;
    }
}

BOOL CTechKLineImpAdd::IsRiseBar(int index) {
    if (index < 0 || index >= static_cast<int>(m_aligned.size()))
        return FALSE;
    const common::KlineBar& bar = m_aligned[index];
    const common::KlineBar& before = m_aligned[max(index - 1, 0)];
    return bar.open < bar.close || (bar.open == bar.close && bar.close >= before.close);
}

// On the scale of percentages both securities begin at the same height, and equal distances are equal changes.
int CTechKLineImpAdd::Draw(CDC* dc) {
    if (!dc || m_rcPane.IsRectEmpty() || m_slots.empty() || m_aligned.empty() || !IsShown())
        return -1;
    double highest = 0, lowest = 0, base = 0;
    m_pManager->GetValueRange(&highest, &lowest, &base);
    CalcAxisScale(m_rcPane.Height(), highest, lowest);
    if (m_pManager->GetScaleMode() == SCALE_PERCENT && base > 0) {
        m_fTopRatio = static_cast<float>(std::fabs(highest - base) / base);
        m_fBottomRatio = static_cast<float>(std::fabs(base - lowest) / base);
        GetValueRange(&highest, &lowest, &base);
    }
    CQXBaseDC paper(dc);
    m_scale.BeginDraw(&paper);
    m_scale.SetValueRange({lowest, highest, base, max(static_cast<int>(m_codeProperty.priceUnit), 1), 2},
                          m_pManager->GetScaleMode());
    const std::vector<int> colors(m_aligned.size(), static_cast<int>(GetLineColor(m_nColor).color));
    m_scale.DrawCandles(GetVisibleBars(static_cast<int>(m_aligned.size())), m_aligned, KLINE_CANDLE,
                        {&colors, nullptr});
    m_scale.EndDraw();
    return 0;
}

int CTechKLineImpAdd::GetTitleItems(TitleItems& items, int) {
    constexpr int c_icon = 1;
    if (!IsShown())
        return 0;
    items.push_back(MakeTitleTextItem(m_codeProperty.name, GetLineColor(m_nColor).color, this, c_icon));
    return 1;
}
