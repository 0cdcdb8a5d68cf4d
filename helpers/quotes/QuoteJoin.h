#pragma once

#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "common/QuoteRecord.h"
#include "outside/sharedon/KLineSlice.h"

// Joins the history and the pushes of one request to one sequence in the order of time: what is pushed while a history
// is awaited is kept and comes inside it. One that fails is awaited still, or the pushes would stand behind a hole. The
// view hears of the failure when it has nothing yet. Knows no service and no thread.
class QuoteJoin {
public:
    struct Delivery {
        common::Result result;
        common::QuoteRecord record;
    };
    using Deliveries = std::vector<Delivery>;

    // A history is asked for, the first or a further one. Minutes come in one answer for each of the dates.
    void Await(const std::vector<int>& dates = {});
    common::KlineRequest AwaitBars(const common::KlineRequest& wanted);  // returns what to ask of the servers
    // A long history comes in parts, the newest first, so that others get their turn on the line. After each answer:
    // what to ask for next.
    std::optional<common::KlineRequest> TakeNextPart() { return std::exchange(m_nextPart, std::nullopt); }
    void GoWithout() { m_awaiting = false; }  // nobody has such a history
    void RefuseLaterDays() { m_lastDay = m_openDays.empty() ? 0 : *m_openDays.rbegin(); }

    // What the view gets for this record, which is used up.
    Deliveries Add(const common::Result& result, common::QuoteRecord& record);

private:
    Deliveries Join(const common::Result& result, common::HistoryBars& history);
    bool JoinPart(std::vector<common::KlineBar>& part);
    Deliveries Join(const common::Result& result, common::HistoryMinutes& day);
    Deliveries Join(const common::Result& result, std::vector<common::DealTick>& ticks);
    Deliveries Join(const common::Result& result, std::vector<common::CallAuctionItem>& items);
    Deliveries Join(const common::Result& result, std::vector<common::ShortTermItem>& items);
    Deliveries Join(const common::Result& result, common::PushedBar& pushed);
    Deliveries Join(const common::Result& result, common::PushedMinute& pushed);
    Deliveries Join(const common::Result& result, common::DealTick& tick);
    Deliveries Join(const common::Result& result, common::CallAuctionItem& item);
    Deliveries Join(const common::Result& result, common::ShortTermItem& item);

    template <class Record>
    Deliveries JoinList(const common::Result& result, std::vector<Record>& history, std::vector<Record>& kept);
    Deliveries GiveDays();
    Deliveries Fail(const common::Result& result, common::QuoteRecord nothing) const;
    bool Passes(uint64_t time);  // of a push: not before the history, and never back in time

    bool m_awaiting = true;
    bool m_shown = false;     // the view has a history
    uint64_t m_lastTime = 0;  // of the newest record handed on
    CKLineSlice m_slice;

    common::KlineRequest m_part;  // that is awaited
    std::optional<common::KlineRequest> m_nextPart;
    uint64_t m_askedAt = 0, m_quickest = 0;
    bool m_isInParts = false;
    int64_t m_mostBars = 0;                     // of all parts together
    uint64_t m_firstDay = 0;                    // where they begin
    std::vector<common::KlineBar> m_newerBars;  // of the parts that have come

    int m_lastDay = 0;               // whose minutes are taken; 0: any
    int m_newestShown = 0;           // of the days that the view has
    std::set<int> m_openDays;        // without minutes so far
    std::map<int, Delivery> m_days;  // answered, by date, until none is open

    // Pushed while the history is awaited.
    std::vector<common::KlineBar> m_bars;
    std::vector<common::TimeSharePoint> m_points;
    std::vector<common::DealTick> m_ticks;
    std::vector<common::CallAuctionItem> m_auction;
    std::vector<common::ShortTermItem> m_events;
};
