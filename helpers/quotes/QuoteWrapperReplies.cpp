#include <cmath>

#include "helpers/quotes/MergeByTime.h"
#include "helpers/quotes/QuoteWrapperImp.h"
#include "helpers/quotes/TimeShareGrid.h"

namespace {

constexpr double SAME_VALUE = 0.0001;

bool IsSameEvent(const common::ShortTermItem& a, const common::ShortTermItem& b) {
    return a.time == b.time && a.code == b.code && a.text == b.text && a.intValue == b.intValue &&
           std::abs(a.doubleValue - b.doubleValue) < SAME_VALUE;
}

// A push of the same time is a newer state of the last record.
template <class Record>
void ReplaceOrAppend(std::vector<Record>& kept, const Record& record) {
    if (!kept.empty() && kept.back().time == record.time)
        kept.back() = record;
    else
        kept.push_back(record);
}

// The same for series in which nothing may step back.
template <class Record>
void ReplaceOrAppendNewer(std::vector<Record>& kept, const Record& record) {
    if (kept.empty() || record.time >= kept.back().time)
        ReplaceOrAppend(kept, record);
}

// The history that came, with the pushes that came before it, which are the newer state where both have a time.
template <class Record>
void TakeKept(std::vector<Record>& history, std::vector<Record>& kept, uint64_t& lastTime) {
    MergeByTime(history, kept);
    kept.clear();
    if (!history.empty())
        lastTime = history.back().time;
}

}  // namespace

QuoteWrapper::RequestPtr QuoteWrapper::FindRequest(int part) {
    const auto found = m_parts.find(part);
    return found == m_parts.end() ? nullptr : found->second.request;
}

template <class Record, class Keep>
bool QuoteWrapper::PassPush(Request& request, const common::Result& result, const Record& record, Keep keep) {
    if (!result.ok)
        return true;
    if (!request.historyDone) {
        keep();
        return false;
    }
    if (record.time < request.lastTime)
        return false;
    request.lastTime = record.time;
    return true;
}

void QuoteWrapper::onHistoryKline(int id, const common::Result& result, std::vector<common::KlineBar>& bars,
                                  IndicatorMap& indicators) {
    std::vector<common::KlineBar> sliced;
    RequestPtr request;
    {
        const std::lock_guard lock(m_lock);
        request = FindRequest(id);
        if (!request)
            return;
        request->historyDone = true;
        if (result.ok) {
            // Pushed bars are cut off where they were pushed from, so here the history wins.
            std::vector<common::KlineBar> merged = std::move(request->bars);
            MergeByTime(merged, bars);
            if (!merged.empty())
                request->lastTime = merged.back().time;
            sliced = m_slice.onHistoryKline(request->id, merged);
        }
        request->bars.clear();
        if (request->waiting) {
            request->bars = sliced;
            Arrive(*request);
        }
    }
    if (request->callback && !sliced.empty())
        request->callback->onHistoryKline(request->id, result, sliced, indicators);
}

void QuoteWrapper::onRealTimeKline(int id, const common::Result& result, const common::KlineBar& bar,
                                   const RealTimeIndicatorMap& indicators) {
    common::KlineBar sliced = bar;
    RequestPtr request;
    {
        const std::lock_guard lock(m_lock);
        request = FindRequest(id);
        if (!request || !PassPush(*request, result, bar, [&] { ReplaceOrAppendNewer(request->bars, bar); }))
            return;
        if (result.ok)
            sliced = m_slice.onRealTimeKline(request->id, bar);
        if (request->waiting && result.ok)
            ReplaceOrAppendNewer(request->bars, sliced);
    }
    if (request->callback)
        request->callback->onRealTimeKline(request->id, result, sliced, indicators);
}

void QuoteWrapper::onHistoryTimeShare(int id, const common::Result& result, std::vector<common::TimeSharePoint>& points,
                                      IndicatorMap& indicators) {
    RequestPtr request;
    {
        const std::lock_guard lock(m_lock);
        request = FindRequest(id);
        if (!request || !request->awaited.contains(id))
            return;
        Day& day = request->days[m_parts[id].date];
        for (auto& [number, series] : indicators) {
            const auto [held, isNew] = day.indicators.try_emplace(number, series);
            if (isNew)
                continue;
            held->second.bars.insert(held->second.bars.end(), series.bars.begin(), series.bars.end());
            held->second.lines = series.lines;
        }
        FitToTradingMinutes(points);
        // Whichever begins later has the newer state of the minutes that both hold.
        const bool pushedFirst =
            day.points.empty() || (!points.empty() && day.points.front().time < points.front().time);
        if (pushedFirst) {
            MergeByTime(day.points, points);
        } else {
            MergeByTime(points, day.points);
            day.points = points;
        }
    }
    FinishDays(request, id, result);
}

void QuoteWrapper::FinishDays(const RequestPtr& request, int part, const common::Result& result) {
    std::map<int, Day> days;
    {
        const std::lock_guard lock(m_lock);
        if (request->awaited.erase(part) == 0 || !request->awaited.empty())
            return;
        days = request->days;
        if (!days.empty() && !days.rbegin()->second.points.empty())
            request->lastTime = days.rbegin()->second.points.back().time;
        request->historyDone = true;
        Arrive(*request);
    }
    if (!request->callback)
        return;
    for (auto& [date, day] : days)
        request->callback->onHistoryTimeShare(request->id, result, day.points, day.indicators);
}

void QuoteWrapper::onRealTimeTimeShare(int id, const common::Result& result, const common::TimeSharePoint& point,
                                       const RealTimeIndicatorMap& indicators) {
    RequestPtr request;
    {
        const std::lock_guard lock(m_lock);
        request = FindRequest(id);
        if (!request || !PassPush(*request, result, point,
                                  [&] { ReplaceOrAppendNewer(request->days[m_parts[id].date].points, point); }))
            return;
    }
    if (request->callback)
        request->callback->onRealTimeTimeShare(request->id, result, point, indicators);
}

void QuoteWrapper::onHistoryDealTick(int id, const common::Result& result, std::vector<common::DealTick>& ticks) {
    RequestPtr request;
    {
        const std::lock_guard lock(m_lock);
        request = FindRequest(id);
        if (!request)
            return;
        request->historyDone = true;
        if (result.ok)
            TakeKept(ticks, request->ticks, request->lastTime);
        if (request->waiting) {
            if (!ticks.empty())
                request->ticks = {ticks.back()};
            Arrive(*request);
            return;
        }
    }
    if (request->callback)
        request->callback->onHistoryDealTick(request->id, result, ticks);
}

void QuoteWrapper::onRealTimeDealTick(int id, const common::Result& result, const common::DealTick& tick) {
    RequestPtr request;
    {
        const std::lock_guard lock(m_lock);
        request = FindRequest(id);
        if (!request)
            return;
        if (request->waiting && result.ok) {
            request->ticks = {tick};
            Arrive(*request);
            return;
        }
        if (!PassPush(*request, result, tick, [&] { ReplaceOrAppend(request->ticks, tick); }))
            return;
    }
    if (request->callback)
        request->callback->onRealTimeDealTick(request->id, result, tick);
}

void QuoteWrapper::onHistoryCallaction(int id, const common::Result& result,
                                       std::vector<common::CallAuctionItem>& items) {
    RequestPtr request;
    {
        const std::lock_guard lock(m_lock);
        request = FindRequest(id);
        if (!request)
            return;
        if (!request->historyDone)
            TakeKept(items, request->auction, request->lastTime);
        request->historyDone = true;
    }
    if (request->callback)
        request->callback->onHistoryCallaction(request->id, result, items);
}

void QuoteWrapper::onRealTimeCallAuction(int id, const common::Result& result, const common::CallAuctionItem& item) {
    RequestPtr request;
    {
        const std::lock_guard lock(m_lock);
        request = FindRequest(id);
        if (!request || !result.ok ||
            !PassPush(*request, result, item, [&] { ReplaceOrAppend(request->auction, item); }))
            return;
    }
    if (request->callback)
        request->callback->onRealTimeCallAuction(request->id, result, item);
}

void QuoteWrapper::onHistoryShortTerm(int id, const common::Result& result, std::vector<common::ShortTermItem>& items) {
    RequestPtr request;
    {
        const std::lock_guard lock(m_lock);
        request = FindRequest(id);
        if (!request)
            return;
        request->historyDone = true;
        if (result.ok)
            TakeKept(items, request->shortTerm, request->lastTime);
    }
    if (request->callback)
        request->callback->onHistoryShortTerm(request->id, result, items);
}

void QuoteWrapper::onRealTimeShortTerm(int id, const common::Result& result, const common::ShortTermItem& item) {
    RequestPtr request;
    {
        const std::lock_guard lock(m_lock);
        request = FindRequest(id);
        const auto keep = [&] {
            for (const common::ShortTermItem& kept : request->shortTerm) {
                if (IsSameEvent(kept, item))
                    return;
            }
            request->shortTerm.push_back(item);
        };
        if (!request || !PassPush(*request, result, item, keep))
            return;
    }
    if (request->callback)
        request->callback->onRealTimeShortTerm(request->id, result, item);
}

void QuoteWrapper::onRealTimeQuoteTable(int id, const common::Result& result,
                                        const std::vector<common::TableQuote>& rows) {
    RequestPtr request;
    std::vector<TableQuoteEx> shown;
    {
        const std::lock_guard lock(m_lock);
        request = FindRequest(id);
        if (!request)
            return;
        if (result.ok) {
            request->rows = rows;
            for (const common::TableQuote& row : rows) {
                TableQuoteEx& quote = m_quotes[row.code];
                static_cast<common::TableQuote&>(quote) = row;
                shown.push_back(quote);
            }
            Arrive(*request);
        }
    }
    if (request->tableCallback)
        request->tableCallback->onQuoteRTableQuoteEx(request->id, result, shown);
}

void QuoteWrapper::onRealTimeAfterHours(int id, const common::Result& result,
                                        const std::vector<common::AfterHoursQuote>& rows) {
    RequestPtr request;
    std::vector<TableQuoteEx> shown;
    {
        const std::lock_guard lock(m_lock);
        request = FindRequest(id);
        if (!request)
            return;
        for (const common::AfterHoursQuote& row : rows) {
            if (!result.ok)
                break;
            TableQuoteEx& quote = m_quotes[row.code];
            quote.code = row.code;
            quote.afterHoursAmount = row.amount;
            quote.afterHoursVolume = row.volume;
            shown.push_back(quote);
        }
    }
    if (request->tableCallback)
        request->tableCallback->onQuoteRTableQuoteEx(request->id, result, shown);
}

void QuoteWrapper::onHistoryCostDistribution(int id, const common::Result& result,
                                             const common::CostDistribution& costs) {
    RequestPtr request;
    {
        const std::lock_guard lock(m_lock);
        request = FindRequest(id);
    }
    if (request && request->callback)
        request->callback->onHistoryCostDistribution(request->id, result, costs);
}
