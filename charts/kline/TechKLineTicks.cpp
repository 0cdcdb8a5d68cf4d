// The chart of single trades. No server has bars of them, so each trade of the last day is one.
#include <algorithm>

#include "charts/kline/TechKLineMgr.h"

namespace {

// Open, high, low and close are all the one price. A negative volume counts as 0 and fractions are
// cut off. The amount is price / 1000 * volume: 12000 and 200 give 12 * 200 = 2400.
common::KlineBar BarOf(const common::DealTick& trade) {
    const auto volume = static_cast<uint64_t>(std::max(trade.volume, 0.0));
    return {trade.time, trade.price, trade.price, trade.price, trade.price, volume, trade.price / 1000 * volume, 0};
}

}  // namespace

// The ids go into the same set as those of bar requests, and the handlers below test against it.
int CTechKLineMgr::RequestTicks(const common::CodeProperty& code, bool force) {
    return Ask(m_setKLineReq, force, &IQuoteWrapper::cancelKlineData, [&](int id) {
        return m_pQuoteWrapper->requestDealTickData(id, {code.code, GetIntradayDate(), m_pRelay});
    });
}

void CTechKLineMgr::onHistoryDealTick(int id, const common::Result& result, std::vector<common::DealTick>& trades) {
    if (!result.ok || !Outstanding(m_setKLineReq, id))
        return;
    CKLineData::Bars bars(trades.size());
    std::transform(trades.begin(), trades.end(), bars.begin(), BarOf);
    // The bars are copied into the task, which may run after this vector and the caller's trades
    // are gone.
    m_tasks->Post([this, id, bars] { doHistoryData(id, bars, {}); });
}

void CTechKLineMgr::onRealTimeDealTick(int id, const common::Result& result, const common::DealTick& trade) {
    // A single trade arrives as a bar of its own and takes the path of real-time bars.
    if (result.ok && Outstanding(m_setKLineReq, id))
        m_tasks->Post([this, id, bar = BarOf(trade)] { doRealTimeQuote(id, bar, {}); });
}
