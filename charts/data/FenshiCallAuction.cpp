// The matching before the opening, minute by minute.
#include <algorithm>

#include "charts/data/FenshiData.h"
#include "charts/data/TradingSession.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/TimeHelper.h"

namespace {

constexpr int c_endOfMorning = 113000000;
constexpr uint64_t c_firstRecorded = 20210101093000000;  // older ones are test data of the exchanges
constexpr uint64_t c_clockError = 60000;                 // milliseconds that the client's clock may be behind

int TimeOfDay(uint64_t time17) {
    return static_cast<int>(time17 % china::DATE_UNIT);
}

}  // namespace

void CFenshiData::AllocCallAuction() {
    const size_t points = CallAuctionWindow().Length() + 1;
    if (m_auctionPrices.size() == points)
        return;
    m_auctionPrices.assign(points, {});
    m_auctionVolumes.assign(points, 0);
    m_auctionPrices[0].price = m_code.preClose;
    m_nAuctionFilled = 1;
}

void CFenshiData::ClearCallAuction() {
    m_auction.clear();
    m_auctionPrices.clear();
    m_auctionVolumes.clear();
    m_nAuctionFilled = 0;
}

// Minutes without a match keep the price before them.
void CFenshiData::FillCallAuctionGaps(int count) {
    for (int i = 0; i < min(count, int(m_auctionPrices.size())); ++i) {
        m_auctionPrices[i].index = i;
        if (m_auctionPrices[i].price <= 0)
            m_auctionPrices[i].price = i ? m_auctionPrices[i - 1].price : double(m_code.preClose);
    }
}

// Without a record, as of a suspended stock, there is no line.
void CFenshiData::SyncCallAuction() {
    if (m_auction.empty())
        return;
    const int all = static_cast<int>(m_auctionPrices.size());
    int shown = all;
    if (m_nFilled <= 1) {
        long today = 0, time = 0;
        TimeHelper::getServerTime(today, time);
        if (m_auction.back().time / china::DATE_UNIT == static_cast<uint64_t>(today))
            shown =
                min(CallAuctionWindow().BegunBy(static_cast<int>(time / 10000000 * 60 + time / 100000 % 100)) + 1, all);
    }
    if (shown < 2)
        return;
    m_nAuctionFilled = max(m_nAuctionFilled, shown);
    FillCallAuctionGaps(m_nAuctionFilled);
}

// Of one point only the last record counts.
void CFenshiData::KeepCallAuction(const common::CallAuctionItem& item) {
    const auto pointOf = [](uint64_t time) { return CallAuctionWindow().PointOf(TimeOfDay(time)); };
    if (!m_auction.empty() && pointOf(item.time) <= pointOf(m_auction.back().time))
        m_auction.back() = item;
    else
        m_auction.push_back(item);
}

bool CFenshiData::PlaceCallAuction(const common::CallAuctionItem& item) {
    const int point = CallAuctionWindow().PointOf(TimeOfDay(item.time));
    if (point >= static_cast<int>(m_auctionPrices.size()))
        return false;
    m_auctionPrices[point] = {item.price, point};
    m_auctionVolumes[point] = item.matchedVolume;
    m_nAuctionFilled = max(m_nAuctionFilled, point + 1);
    FillCallAuctionGaps(m_nAuctionFilled);
    return true;
}

// Before 9:15 the servers still have the one of the day before.
int CFenshiData::LoadCallAuction(const std::vector<common::CallAuctionItem>& items) {
    ClearCallAuction();
    AllocCallAuction();
    for (const common::CallAuctionItem& item : items) {
        if (TimeOfDay(item.time) > c_endOfMorning)
            break;
        if (item.time >= m_days[0].date * china::DATE_UNIT)
            KeepCallAuction(item);
    }
    for (const common::CallAuctionItem& item : m_auction)
        PlaceCallAuction(item);
    SyncCallAuction();
    return m_nAuctionFilled;
}

int CFenshiData::ApplyCallAuctionRecord(const common::CallAuctionItem& item) {
    const uint64_t now = TimeHelper::getMillisecondTime(TimeHelper::getServerDateTime());
    if (TimeOfDay(item.time) > c_endOfMorning || item.time < c_firstRecorded ||
        TimeHelper::getMillisecondTime(item.time) > now + c_clockError)
        return m_nAuctionFilled;
    if (m_nFilled > 0 && item.time / china::DATE_UNIT > static_cast<uint64_t>(m_days[0].date))
        BeginDay();
    AllocCallAuction();
    KeepCallAuction(item);
    PlaceCallAuction(m_auction.back());
    SyncCallAuction();
    return m_nAuctionFilled;
}
