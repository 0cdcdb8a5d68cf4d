/*
 * Answers DYNAINFO questions and bar requests from subscriptions to the quote server. GetDynaValue
 * goes through Refresh, which finds or makes the security's Entry, asks under the entry's fixed
 * request numbers and fills a DynaInfoRecord, from which GetValue picks one figure by its id. The
 * map holds entries weakly, so a subscription lasts as long as somebody holds what FollowDynaInfo
 * gave him, or a question is running. Bars go another way: each feed has a subscription of its own
 * and shares just the wrapper.
 */
#include "formula/service/DynaInfoCache.h"

#include "formula/model/OperateNode.h"
#include "marketdata/ICodePropertyMng.h"
#include "marketdata/PlainPrices.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/TimeHelper.h"

namespace {

constexpr int LEVELS = 5;

// Bars that one calculator follows. A request that the running subscription does not cover begins a new one, and only
// the first question to each waits: what comes later is there at the next calculation.
class CQuoteBarFeed : public IBarFeed {
public:
    explicit CQuoteBarFeed(std::shared_ptr<IQuoteWrapper> wrapper) : m_wrapper(std::move(wrapper)) {}
    ~CQuoteBarFeed() override { Cancel(); }

    std::vector<common::KlineBar> GetBars(const common::KlineRequest& request) override {
        const std::lock_guard lock(m_lock);
        if (m_id >= 0 && !Covers(request))
            Cancel();
        if (m_id < 0) {
            m_id = m_wrapper->newRequestID();
            m_request = request;
            // Decided once, when the subscription begins: one that ends today covers requests with
            // a later end, too.
            m_isLive = static_cast<int>(request.end / china::DATE_UNIT) == TimeHelper::getServerDate();
        }
        // Asks with the stored request, not the new one: after a request for 500 bars, one for 200
        // goes to the same subscription, and the caller may get more than he asked for.
        return m_wrapper->subscribeKlineData(m_id, m_request);
    }

private:
    // What was asked for up to now goes on by itself.
    bool Covers(const common::KlineRequest& request) const {
        return request.code == m_request.code && request.period == m_request.period &&
               request.adjust == m_request.adjust && request.begin >= m_request.begin &&
               request.count <= m_request.count && (m_isLive || request.end <= m_request.end);
    }
    void Cancel() {
        if (m_id >= 0)
            m_wrapper->cancelKlineData(m_id);
        m_id = -1;
    }

    std::shared_ptr<IQuoteWrapper> m_wrapper;
    std::mutex m_lock;
    common::KlineRequest m_request;
    bool m_isLive = false;
    int m_id = -1;
};

}  // namespace

double DynaInfoRecord::GetValue(int id) const {
    // A unit or lot of 0 would mean a division by zero; 1 leaves the figures as they came.
    const double price = code.priceUnit == 0 ? 1 : code.priceUnit;
    const uint32_t lot = code.lotSize > 0 ? code.lotSize : 1;
    // Whole lots only: the integer division turns a volume of 1250 at 100 a lot into 12.
    const auto lots = [lot](uint64_t volume) { return static_cast<double>(volume / lot); };
    // Four blocks of five: buy volumes, sell volumes, buy prices, sell prices. Id 47 gives level 1
    // of the sell volumes, id 60 level 4 of the sell prices. For ids below 41 the result can be
    // negative, but it is used only after the range check.
    const int level = (id - 41) % LEVELS;  // ids 41 to 60: the order book
    switch (id) {
        case 0:
            return openMinutes;
        case 3:
            return quote.preClose / price;
        case 4:
            return quote.open / price;
        case 5:
            return quote.high / price;
        case 6:
            return quote.low / price;
        case 7:
            return quote.latest / price;
        case 8:
            return lots(quote.volume);
        case 9:
            return lots(quote.lastVolume);
        case 10:
            return quote.amount;
        case 11:
            return quote.averagePrice / price;
        case 12:
            return quote.change / price;
        case 13:
            return quote.amplitude / 100;
        case 14:
            return quote.changeRate / 100;
        case 15:
            return quote.orderRatio / 100;
        case 16:
            return quote.orderDiff;  // lots
        case 17:
            return quote.volumeRatio;
        case 18:
            return lots(quote.buyVolume[0]);
        case 19:
            return lots(quote.sellVolume[0]);
        case 20:
            return quote.buyPrice[0] / price;
        case 21:
            return quote.sellPrice[0] / price;
        case 22:
            return lots(quote.innerVolume);
        case 23:
            return lots(quote.outerVolume);
        case 37:
            return quote.turnoverRate / 100;
        case 39:
            return quote.peRatio;
        case 40:
            return tick.direction == 1 || tick.direction == 2 ? tick.direction : 0;
        default:
            break;
    }
    if (id < 41 || id > 60)
        return NO_VALUE;
    if (id <= 45)
        return lots(quote.buyVolume[level]);
    if (id <= 50)
        return lots(quote.sellVolume[level]);
    return (id <= 55 ? quote.buyPrice[level] : quote.sellPrice[level]) / price;
}

CDynaInfoCache::CDynaInfoCache(std::shared_ptr<IQuoteWrapper> wrapper) : m_wrapper(std::move(wrapper)) {}

// The parameter hides the member and is empty after the move, so the numbers come from
// this->wrapper. That works because Entry declares wrapper ahead of the two ids.
CDynaInfoCache::Entry::Entry(std::shared_ptr<IQuoteWrapper> wrapper)
    : wrapper(std::move(wrapper)), quoteId(this->wrapper->newRequestID()), tickId(this->wrapper->newRequestID()) {}

CDynaInfoCache::Entry::~Entry() {
    wrapper->cancelQuoteTable(quoteId);
    wrapper->cancelDealTickData(tickId);
}

std::shared_ptr<CDynaInfoCache::Entry> CDynaInfoCache::EntryOf(const common::CodeID& code) {
    const std::lock_guard lock(m_lock);
    // An expired entry leaves its place in the map, and the next question fills it again. Under
    // the lock, two threads that ask at once get the same entry.
    std::weak_ptr<Entry>& known = m_entries[code];
    std::shared_ptr<Entry> entry = known.lock();
    if (!entry)
        known = entry = std::make_shared<Entry>(m_wrapper);
    return entry;
}

bool CDynaInfoCache::Refresh(DynaInfoRecord& record) {
    const std::shared_ptr<Entry> entry = EntryOf(record.code.code);
    // Declared after entry and so released before it: without a follower this call may hold the
    // last reference, and the mutex must be unlocked before the entry dies.
    const std::lock_guard lock(entry->lock);
    common::RTableQuoteSubscribe table;
    table.direction = common::SORT_ASCENDING;
    table.field = common::FieldType_ChangeRate;
    table.codes = {record.code.code};
    table.pageSize = 1;
    const std::vector<common::TableQuote> rows = m_wrapper->subscribeQuoteTableBatch(entry->quoteId, table);
    if (rows.size() != 1)
        return false;
    record.quote = rows[0];
    // GetValue divides by the price unit, so prices that came plain have to be multiplied first.
    if (HasPlainPrices(record.quote, table.codes))
        MultiplyPrices(record.quote);
    record.openMinutes = TimeHelper::getOpenMinute(rows[0].quoteTime);
    common::TimeShareRequest ticks;
    ticks.code = record.code.code;
    record.tick = m_wrapper->subscribeDealTick(entry->tickId, ticks);
    return true;
}

double CDynaInfoCache::GetDynaValue(const common::CodeProperty& code, int id) {
    DynaInfoRecord record;
    record.code = code;
    return Refresh(record) ? record.GetValue(id) : NO_VALUE;
}

// On failure *data is left as it was.
bool CDynaInfoCache::GetFinanceData(const common::CodeID& code, common::FinanceData* data) {
    std::shared_ptr<common::FinanceData> found;
    if (!ICodePropertyMng::instance()->getStockFinanceData(code, found).ok || !found)
        return false;
    *data = *found;
    return true;
}

std::unique_ptr<IBarFeed> CDynaInfoCache::CreateBarFeed() {
    return std::make_unique<CQuoteBarFeed>(m_wrapper);
}
