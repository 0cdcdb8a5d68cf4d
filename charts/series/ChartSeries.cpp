/*
 * Turns the wishes of a chart's window into requests for quotes and carries the answers to the
 * calculating thread. The window's thread alone holds m_order, the ids and the range now in
 * flight; m_work gets copies of it through PostOrder, before a request with a new id is sent.
 * Answers, orders and finished formulas go through Post, which puts one Update behind them.
 * Snapshots come back through m_latest.
 */
#include "charts/series/ChartSeries.h"

#include <algorithm>
#include <atomic>
#include <utility>

#include "charts/Log.h"
#include "charts/data/SpecialIndicators.h"
#include "formula/Calcora.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/LastTradingDay.h"
#include "outside/sharedon/TimeHelper.h"

namespace {

// A history on its way also serves a smaller wish: with 500 bars asked for, 300 are covered and
// 600 are not. Security and period are not compared, because a wish with another number has
// cancelled the request in Follow before this is called.
bool Covers(const ChartRequest& asked, const ChartRequest& wanted) {
    return asked.adjust == wanted.adjust && asked.bars >= wanted.bars && asked.days == wanted.days &&
           asked.indicators >= wanted.indicators;
}

// Minutes always bring theirs.
bool WantsServerIndicators(const ChartWish& wish) {
    return wish.data.kind == CHART_KLINE && std::ranges::any_of(wish.formulas, [](const FormulaKey& formula) {
               return formula.type == INDEX_TECHNICAL && SpecialIndicatorId(formula.name);
           });
}

}  // namespace

// Where the lookup gives 0, today stands in, so that a request still carries a date.
int LastTradingDay() {
    const int today = TimeHelper::getServerDate();
    const int last = LastTradingDay(today);
    return last ? last : today;
}

static std::string NextThread() {
    static std::atomic<int> last{0};
    return "FORMULAS" + std::to_string(++last);
}

CChartSeries::CChartSeries(std::shared_ptr<IQuoteWrapper> quotes, std::function<void()> changed,
                           const std::string& thread)
    : m_quotes(std::move(quotes)),
      m_relay(std::make_shared<common::QuoteDataRelay>(this)),
      m_tableRelay(std::make_shared<QuoteTableRelay>(this)),
      m_tasks(std::make_shared<COwnedTasks>(thread)),
      m_waitingTasks(std::make_shared<COwnedTasks>(NextThread())),
      m_work(
          [this, changed = std::move(changed)](std::shared_ptr<const ChartData> data) {
              // The snapshot is in place before changed() runs, for the paint that it asks for
              // reads Latest().
              m_latest.Put(std::move(data));
              changed();
          },
          [this](std::function<void()> work, std::function<void()> then) {
              // Only the work runs on the waiting thread. What follows it goes back through Post,
              // so that m_work is touched on the series' thread alone and an update comes after
              // it.
              m_waitingTasks->Post([this, work = std::move(work), then = std::move(then)] {
                  work();
                  Post(then);
              });
          },
          [this] { return m_tasks->IsDetached(); }) {}

// The relays go first, so that no answer reaches a series that is ending. The waiting tasks end
// before m_tasks because they post their results there. The destructor comes here again after an
// explicit call.
void CChartSeries::Stop() {
    m_relay->release();
    m_tableRelay->release();
    Cancel();
    m_waitingTasks->Detach();
    m_tasks->Detach();
}

// The update stands behind all that has come until then: ten pushes cost one calculation.
void CChartSeries::Post(std::function<void()> call) {
    m_tasks->Post([this, call = std::move(call)] {
        call();
        // Of ten calls queued together the first puts the update behind the other nine, which find
        // the flag set and add none. The flag needs no lock: it is used on the series' thread
        // alone.
        if (std::exchange(m_updateDue, true))
            return;
        m_tasks->Post([this] {
            m_updateDue = false;
            m_work.Update();
        });
    });
}

// The order is copied at the time of the call. A later change of m_order reaches the other thread
// only with another PostOrder.
void CChartSeries::PostOrder() {
    Post([this, order = m_order]() mutable { m_work.Follow(std::move(order)); });
}

// The record is moved out, so the caller's is spent afterwards.
void CChartSeries::onQuote(int id, const common::Result& result, common::QuoteRecord& record) {
    Post([this, id, ok = result.ok, record = std::move(record)]() mutable { m_work.Take(id, ok, record); });
}

void CChartSeries::onQuoteRTableQuoteEx(int id, const common::Result& result, const std::vector<TableQuoteEx>& rows) {
    common::QuoteRecord record = std::vector<common::TableQuote>(rows.begin(), rows.end());
    onQuote(id, result, record);
}

// Forgetting the lines is enough: the update behind it calculates what is missing.
void CChartSeries::Recalculate(const FormulaKey& formula) {
    Post([this, formula] { m_work.Forget(formula); });
}

void CChartSeries::Show(const ChartWish& wish) {
    Follow(wish);
    // The live request came without the servers' indicators and a formula now needs them. Covers
    // fails for that reason, so Ask sends a new one.
    if (m_order.own >= 0 && !m_order.asked.indicators && WantsServerIndicators(wish))
        Ask(wish, false);
}

void CChartSeries::Follow(const ChartWish& wish) {
    if (wish.number != m_order.wish.number)
        Cancel();
    // TakeBack only marks an id with -1; the entries are erased after the loop, as erasing within
    // it would break the iteration.
    for (auto& [code, id] : m_order.overlays) {
        if (!std::ranges::count(wish.overlays, code, &common::CodeProperty::code))
            TakeBack(id);
    }
    std::erase_if(m_order.overlays, [](const auto& overlay) { return overlay.second < 0; });
    m_order.wish = wish;
    PostOrder();
    AskOverlays();
}

// The ids are known on the series' thread before the requests go out: an answer may be faster than the call.
bool CChartSeries::Ask(const ChartWish& wish, bool again) {
    ChartRequest wanted = wish.data;
    wanted.indicators = WantsServerIndicators(wish);
    Follow(wish);
    // A repeated wish costs nothing unless `again` forces it. The wish itself was already followed
    // above, so new formulas or colours still take effect.
    if (wanted.code.code.code.empty() || (m_order.own >= 0 && !again && Covers(m_order.asked, wanted)))
        return false;
    // With 300 bars asked for, a wish for 350 fetches 600, and one for 900 fetches 900.
    if (m_order.own >= 0 && wanted.bars > m_order.asked.bars)  // who zooms out once goes on
        wanted.bars = std::max(wanted.bars, 2 * m_order.asked.bars);
    // Before m_order.asked changes, because TakeBack chooses the cancelling call by the kind and
    // period that the old ids were sent with.
    TakeBackAll();
    m_order.asked = wanted;
    if (wanted.kind == CHART_FENSHI && wanted.limits)
        m_order.row = m_quotes->newRequestID();
    if (wanted.kind == CHART_FENSHI && wanted.callAuction)
        m_order.auction = m_quotes->newRequestID();
    m_order.own = m_quotes->newRequestID();
    PostOrder();

    const common::CodeID& code = wanted.code.code;
    if (!Send(m_order.own, code)) {
        // Posted before Cancel, whose order sets the own id to -1: Refuse would no longer know the
        // id and the chart would get no answer.
        Post([this, id = m_order.own] { m_work.Refuse(id); });
        Cancel();
        return false;
    }
    if (m_order.auction >= 0)
        m_quotes->requestCallAuctionData(m_order.auction, {code, LastTradingDay(), m_relay});
    if (m_order.row >= 0)
        m_quotes->requestQuoteTable(m_order.row, {.codes = {code}, .pageSize = 1, .callback = m_tableRelay});
    AskOverlays();
    return true;
}

// Single trades have none.
void CChartSeries::AskOverlays() {
    if (m_order.own < 0 || (m_order.asked.kind == CHART_KLINE && m_order.asked.period == PERIOD_TICK))
        return;
    for (const common::CodeProperty& overlay : m_order.wish.overlays) {
        if (m_order.overlays.contains(overlay.code))
            continue;
        // The id stays in the map even if Send fails, so a refused overlay is not asked for again
        // at each Follow.
        const int id = m_order.overlays[overlay.code] = m_quotes->newRequestID();
        PostOrder();
        Send(id, overlay.code);
    }
}

// The kind and range come from m_order.asked and not from the latest wish, so overlays reach as
// far as the chart's own data.
bool CChartSeries::Send(int id, const common::CodeID& code) {
    const ChartRequest& asked = m_order.asked;
    g_logger.Debug("reqID[%d],stockcode[%s]", id, code.code);
    if (asked.kind == CHART_FENSHI) {
        if (!asked.days.empty())
            return m_quotes->requestHisTimeShareData(id, {code, asked.days, m_relay, asked.days.size() == 1}).ok;
        return m_quotes->requestTimeShareData(id, {code, LastTradingDay(), m_relay}).ok;
    }
    if (asked.period == PERIOD_TICK)
        return m_quotes->requestDealTickData(id, {code, LastTradingDay(), m_relay}).ok;
    common::KlineRequest request;
    request.callerFlag = 1;
    request.period = PeriodToKlineType(asked.period, asked.custom);
    request.code = code;
    request.end = TimeHelper::getServerDateTime();
    // 300 bars to show with a lead of 251 make 551.
    request.count = asked.bars + asked.lead;
    request.callback = m_relay;
    request.adjust = asked.adjust;
    // Formulas are calculated over the chart's own security only, so overlays do without the extra
    // bytes.
    request.attachIndicators = asked.indicators && id == m_order.own;
    return m_quotes->requestKlineData(id, request).ok;
}

void CChartSeries::TakeBack(int& id) {
    const ChartRequest& asked = m_order.asked;
    if (asked.kind == CHART_FENSHI)
        m_quotes->cancelTimeShareData(id);
    else if (asked.period == PERIOD_TICK)
        m_quotes->cancelDealTickData(id);
    else
        m_quotes->cancelKlineData(id);
    id = -1;
}

// Nor does anybody wait for what its formulas have asked for.
void CChartSeries::Cancel() {
    TakeBackAll();
    // Posted and not called at once: an update queued earlier may still hand over tasks, and these
    // are to be given up too.
    Post([this] { m_waitingTasks->GiveUp(); });
}

void CChartSeries::TakeBackAll() {
    // Overlays, auction and row have ids only while the chart's own request has one, so there is
    // nothing to take back.
    if (m_order.own < 0)
        return;
    TakeBack(m_order.own);
    for (auto& [code, id] : m_order.overlays)
        TakeBack(id);
    // Emptied, so that AskOverlays asks for them again with the new range.
    m_order.overlays.clear();
    if (m_order.auction >= 0)
        m_quotes->cancelCallAuctionData(std::exchange(m_order.auction, -1));
    if (m_order.row >= 0)
        m_quotes->cancelQuoteTable(std::exchange(m_order.row, -1));
    PostOrder();
}
