// Asking for bars, and what comes back.
#include <algorithm>

#include "charts/Log.h"
#include "charts/kline/TechKLineMgr.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TradeCalendar.h"

namespace {

// Bar times carry the date above nine decimal digits for the time of day: date 20240105 and time
// 93000000 give 20240105093000000, and integer division by this unit gives 20240105 back. Being
// uint64_t, it also lifts the product out of a 32-bit long, which would overflow.
constexpr uint64_t c_dateUnit = 1000000000;

// Falls back to the server's own date when the calendar has no day to offer, so callers get a date
// in either case.
int LastTradingDay() {
    long date = 0, time = 0;
    TimeHelper::getServerTime(date, time);
    const std::vector<int> days = common::ITradeCalendar::instance()->getTradingDays(static_cast<int>(date), 1);
    return days.empty() ? static_cast<int>(date) : days.front();
}

}  // namespace

// A null or empty code gives 0. Otherwise the answer is 1 even if requestData returned -1, so it
// tells that a request was tried, not that one went out.
int CTechKLineMgr::GetRequestData(IRequestCollector*, const common::CodeProperty* code, BOOL force) {
    if (!code || code->code.code.empty())
        return 0;
    requestData(*code, force != 0);
    return 1;
}

common::TermInfo CTechKLineMgr::PeriodToTermType(short period) {
    return PeriodToKlineType(period, GetCustomPeriod());
}

// Each handler asks twice: when the answer arrives and again inside the posted task, because the
// request may be cancelled while the task waits.
bool CTechKLineMgr::Outstanding(const std::set<int>& ids, int id) {
    const std::lock_guard lock(m_mtxRequest);
    return ids.count(id) != 0;
}

// Swapping the set out under the lock makes late answers stale at once. The cancel calls then run
// without the lock, so a callback that needs it in Outstanding isn't held up by them.
void CTechKLineMgr::Forget(std::set<int>& ids, Cancel cancel) {
    std::set<int> old;
    {
        const std::lock_guard lock(m_mtxRequest);
        old.swap(ids);
    }
    for (const int id : old)
        (m_pQuoteWrapper.get()->*cancel)(id);
}

// The id is known before the request goes out: its answer may be faster than the call.
int CTechKLineMgr::Ask(std::set<int>& ids, bool force, Cancel cancel,
                       const std::function<common::Result(int)>& request) {
    {
        // Without force, an id in the set blocks a new request of the same kind: -1 comes back and
        // the old one goes on. The answer handlers here leave the id in its set, so more answers
        // under it still count. With force, Forget drops the old ids first.
        const std::lock_guard lock(m_mtxRequest);
        if (!ids.empty() && !force)
            return -1;
    }
    Forget(ids, cancel);
    const int id = m_pQuoteWrapper->newRequestID();
    {
        const std::lock_guard lock(m_mtxRequest);
        ids.insert(id);
    }
    // Runs without the lock, since a fast answer has to get through Outstanding. If the request
    // fails, the id is taken out again; left in the set it would block the next request made
    // without force.
    if (request(id).ok)
        return id;
    const std::lock_guard lock(m_mtxRequest);
    ids.erase(id);
    return -1;
}

// Sends what the present chart needs. The minute chart reports 0 whatever became of its requests;
// ticks and bars report -1 if nothing was sent.
int CTechKLineMgr::requestData(const common::CodeProperty& code, bool force) {
    if (m_nTechType == CHART_FENSHI) {
        RequestFenshiData(force);
        // Auction data is asked for stocks alone, with fewer than two days listed and not in a
        // recall.
        if (code.code.type == common::TYPE_STOCK && m_vecHisDays.size() < 2 && m_variant != historyRecall)
            RequestAuctionData(force);
        RequestOverlayData(code);
        return 0;
    }
    if (m_nPeriod == PERIOD_TICK)
        return RequestTicks(code, force) < 0 ? -1 : 0;
    common::KlineRequest request;
    long date = 0, time = 0;
    TimeHelper::getServerTime(date, time);
    request.callerFlag = 1;
    request.period = PeriodToTermType(m_nPeriod);
    request.code = code.code;
    // The range ends at the server's present time and is measured backwards by the number of bars,
    // not by a first date.
    request.end = date * c_dateUnit + time;
    request.count = m_nRequestCount;
    request.callback = m_pRelay;
    // Options 1 and 2 go through as they are, any other becomes 0.
    request.adjust = GetBarOption() == 1 || GetBarOption() == 2 ? GetBarOption() : 0;
    const int id = Ask(m_setKLineReq, force, &IQuoteWrapper::cancelKlineData, [&](int newId) {
        g_logger.Debug("reqID[%d],stockcode[%s]", newId, code.code.code);
        return m_pQuoteWrapper->requestKlineData(newId, request);
    });
    // The overlays are asked for even if the main request was refused or failed.
    RequestOverlayData(code);
    return id < 0 ? -1 : 0;
}

// A recall shows its review date; otherwise the last trading day counts.
int CTechKLineMgr::GetIntradayDate() const {
    return m_variant == historyRecall ? m_nReviewDate : LastTradingDay();
}

int CTechKLineMgr::RequestFenshiData(bool force) {
    // Done before Ask, so that the request below sends the list of days as it stands after this
    // call.
    if (!m_vecHisDays.empty())
        FindShownDays(static_cast<int>(m_vecHisDays.size()));
    return Ask(m_setFenshiReq, force, &IQuoteWrapper::cancelTimeShareData, [this](int id) {
        // Several days go out as one request under one id, and their answers are sorted out by
        // date in onHistoryTimeShare. A recall takes the single-day way even if days are listed.
        if (m_variant != historyRecall && !m_vecHisDays.empty())
            return m_pQuoteWrapper->requestHisTimeShareData(id, {m_codeProperty.code, m_vecHisDays, m_pRelay});
        // Stored before sending, as the answer may arrive before the call returns.
        m_fenshi.m_nRequestDate = GetIntradayDate();
        return m_pQuoteWrapper->requestTimeShareData(id, {m_codeProperty.code, m_fenshi.m_nRequestDate, m_pRelay});
    });
}

int CTechKLineMgr::RequestAuctionData(bool force) {
    return Ask(m_setAuctionReq, force, &IQuoteWrapper::cancelCallAuctionData, [this](int id) {
        return m_pQuoteWrapper->requestCallAuctionData(id, {m_codeProperty.code, LastTradingDay(), m_pRelay});
    });
}

// Also stops answers already posted as tasks: their second look at the set finds the id gone.
void CTechKLineMgr::CancelAllRequests() {
    Forget(m_setKLineReq, &IQuoteWrapper::cancelKlineData);
    Forget(m_setFenshiReq, &IQuoteWrapper::cancelTimeShareData);
    Forget(m_setAuctionReq, &IQuoteWrapper::cancelCallAuctionData);
}

// The bars and indicators are copied into the task, because the references belong to the caller
// and the task runs later.
void CTechKLineMgr::onHistoryKline(int id, const common::Result& result, std::vector<common::KlineBar>& bars,
                                   IndicatorMap& attached) {
    if (result.ok && Outstanding(m_setKLineReq, id))
        m_tasks->Post([this, id, bars, attached] { doHistoryData(id, bars, attached); });
}

void CTechKLineMgr::doHistoryData(int id, CKLineData::Bars bars, IndicatorMap attached) {
    const CPerformanceTesting testing("CTechKLineMgr::doHistoryData");
    {
        const std::lock_guard lock(m_mtxData);
        // Checked again under the data lock. SetCodeProperty cancels first and clears the data
        // under this lock afterwards, so a task for the old security either runs before the
        // clearing or ends here.
        if (!Outstanding(m_setKLineReq, id))
            return;
        g_logger.Debug("收到技术线数据  k线数量:%d", bars.size());
        // Has to come before TakeBars: it looks up the times of the visible bars in the old data.
        if (!m_bAtLastBar)
            KeepVisibleBars(bars);
        m_kline.TakeBars(bars);
        m_nPointCount = m_kline.GetCount();
        m_mapAttachIndex.swap(attached);
        // A chart that stood at its end stays there and takes in the new bars; one that was
        // scrolled back keeps its place.
        if (m_bAtLastBar)
            ShowNewestBars();
        FitVisibleRange();
        AlignOverlays();
        RequestCalculation(true);
        for (const PanePtr& pane : m_listKLinePanes)
            pane->ClearLines();
    }
    // Started after the data lock is released, when bars, range and calculation request already
    // fit together.
    StartFormulaUpdate(GetAllPanes());
    InvalidateRect({});
}

// More bars before the old ones move nothing on the screen.
void CTechKLineMgr::KeepVisibleBars(const CKLineData::Bars& bars) {
    // Gives the first bar not earlier than the wanted time, which needs bars sorted by ascending
    // time. If all are earlier, the result is the number of bars.
    const auto indexOf = [&bars](uint64_t time) {
        const auto found =
            std::lower_bound(bars.begin(), bars.end(), time,
                             [](const common::KlineBar& bar, uint64_t wanted) { return bar.time < wanted; });
        return static_cast<int>(found - bars.begin());
    };
    // m_nEndPos is one past the last visible bar. Without such a bar, or without new ones, the
    // range stays as it is.
    const common::KlineBar* last = m_kline.GetBar(m_nEndPos - 1);
    if (!last || bars.empty())
        return;
    const int cursor = m_nCursorBar;
    // With 200 older bars put in front, a view from 0 to 100 becomes 200 to 300: old bar 99 is
    // found at 299, and one more makes the end.
    m_nStartPos = indexOf(GetBarTime(max(m_nStartPos, 0)));
    // If the last visible time lies after all new bars, indexOf already gives their number, and
    // min takes the extra one away.
    m_nEndPos = min(indexOf(last->time) + 1, static_cast<int>(bars.size()));
    m_nCursorBar = indexOf(GetBarTime(cursor));
}

void CTechKLineMgr::ShowNewestBars() {
    const PanePtr main = GetMainPane();
    m_nEndPos = m_nPointCount;
    // With 500 bars and room for 120 the view runs from 380 to 500; with only 80 bars it starts at
    // 0. Without a main pane the range is empty.
    m_nStartPos = max(m_nPointCount - (main ? main->GetBarCapacity() : 0), 0);
}

// The minute chart must fill its bars first, since the formulas are given GetBarData's bars. It is
// calculated as one-minute bars without adjustment, whatever period and option are set for the
// K-line.
void CTechKLineMgr::RequestCalculation(bool reset) {
    if (m_nTechType == CHART_FENSHI)
        m_fenshi.FillBars();
    IFormulaCalc* calc = GetFormulaCalc();
    if (!calc)
        return;
    if (reset)
        calc->ResetAll();
    const bool kline = m_nTechType == CHART_KLINE;
    calc->SetRequest(m_codeProperty, kline ? m_nPeriod : short(PERIOD_MINUTE1), GetBarData()->GetBars(),
                     kline ? GetBarOption() : 0);
}

// The days of a chart of several come one by one, in any order.
void CTechKLineMgr::onHistoryTimeShare(int id, const common::Result& result,
                                       std::vector<common::TimeSharePoint>& points, IndicatorMap& attached) {
    if (!result.ok || !Outstanding(m_setFenshiReq, id))
        return;
    // The lambda is mutable because the swap below changes its own copy of the indicators.
    m_tasks->Post([this, id, points, attached]() mutable {
        {
            const std::lock_guard lock(m_mtxData);
            if (!Outstanding(m_setFenshiReq, id) || points.empty())
                return;
            const int date = static_cast<int>(points.front().time / c_dateUnit);
            const auto day = std::find(m_vecHisDays.begin(), m_vecHisDays.end(), date);
            // With days listed, an answer for a day no longer among them is dropped. With none
            // listed, find returns begin, so the distance below is 0.
            if (!m_vecHisDays.empty() && day == m_vecHisDays.end())
                return;
            // The position in the list is the number of days back. Of three days, the one at
            // position 2 goes to UpdateHisTrend with 2, and the one at position 0 to UpdataTreadEx
            // with the 2 other days.
            const int daysBack = static_cast<int>(day - m_vecHisDays.begin());
            if (daysBack > 0)
                m_fenshi.UpdateHisTrend(daysBack, date, points);
            else
                m_fenshi.UpdataTreadEx(points, max(static_cast<int>(m_vecHisDays.size()) - 1, 0));
            // The previous close is taken over from the minute data, so that code reading
            // m_codeProperty, such as BuildPriceLines, works with the same value.
            m_codeProperty.preClose = m_fenshi.GetCode().preClose;
            m_mapAttachIndex.swap(attached);
            ShowMinutes();
            RequestCalculation(true);
        }
        StartFormulaUpdate(GetAllPanes());
        InvalidateRect({});
    });
}

void CTechKLineMgr::onHistoryCallaction(int id, const common::Result& result,
                                        std::vector<common::CallAuctionItem>& items) {
    if (!result.ok || !Outstanding(m_setAuctionReq, id))
        return;
    m_tasks->Post([this, id, items] {
        const std::lock_guard lock(m_mtxData);
        if (Outstanding(m_setAuctionReq, id))
            m_fenshi.LoadCallAuction(items);
        InvalidateRect({});
    });
}
