/*
 * Takes the answers of the data center to the requests they belong to. onQuote finds the request
 * by the part's id with the lock held and chooses the way by the kind of record: a due history is
 * asked for again, rows go through the quotes that the requests share, the rest through the
 * request's join. For a thread that waits, the results are kept in the request; otherwise they go
 * to its callback.
 */
#include "helpers/quotes/KnownQuote.h"
#include "helpers/quotes/MergeByTime.h"
#include "helpers/quotes/QuoteWrapperImp.h"

using common::Result;

void QuoteWrapper::onQuote(int partId, const Result& result, common::QuoteRecord& record) {
    std::unique_lock lock(m_lock);
    const auto part = m_parts.find(partId);
    // An id without a part has no request to answer, so its record is dropped.
    if (part == m_parts.end())
        return;
    const RequestPtr request = part->second.request;
    if (auto* day = std::get_if<common::HistoryMinutes>(&record))
        day->date = part->second.date;

    if (std::holds_alternative<common::HistoryDue>(record)) {
        lock.unlock();
        AskHistory(request, true);
        return;
    }
    if (const std::optional<std::vector<TableQuoteEx>> rows = TakeRows(*request, result, record)) {
        lock.unlock();
        if (request->tableCallback)
            request->tableCallback->onQuoteRTableQuoteEx(request->id, result, *rows);
        return;
    }
    // Copied while the lock is held: once it is released, another thread may erase the part and
    // the iterator with it.
    const int round = part->second.round;
    QuoteJoin::Deliveries deliveries;
    if (request->waiting)
        KeepForWaiter(*request, result, record);
    else
        deliveries = request->join.Add(result, record);
    // Needed for waiting requests too, since KeepForWaiter feeds the same join.
    const std::optional<common::KlineRequest> next = request->join.TakeNextPart();
    lock.unlock();
    if (next)
        AskPart(request, round, *next);
    if (!request->callback)
        return;
    for (QuoteJoin::Delivery& delivery : deliveries)
        common::HandOn(*request->callback, request->id, delivery.result, delivery.record);
}

std::optional<std::vector<TableQuoteEx>> QuoteWrapper::TakeRows(Request& request, const Result& result,
                                                                common::QuoteRecord& record) {
    auto* rows = std::get_if<std::vector<common::TableQuote>>(&record);
    const auto* afterHours = std::get_if<std::vector<common::AfterHoursQuote>>(&record);
    if (!rows && !afterHours)
        return std::nullopt;
    std::vector<TableQuoteEx> shown;
    // For a waiting thread, rows without one known quote are no arrival: it goes on waiting, and
    // m_quotes stays as it was.
    if (request.waiting && rows && result.ok && std::ranges::none_of(*rows, IsKnownQuote))
        return shown;
    Arrive(request);
    if (!result.ok)
        return shown;
    if (rows) {
        for (const common::TableQuote& row : *rows) {
            TableQuoteEx& quote = m_quotes[row.code];
            // Only the base part is overwritten, so after-hours values that came earlier stay in
            // the quote.
            static_cast<common::TableQuote&>(quote) = row;
            shown.push_back(quote);
        }
        request.rows = std::move(*rows);
        return shown;
    }
    for (const common::AfterHoursQuote& row : *afterHours) {
        TableQuoteEx& quote = m_quotes[row.code];
        // The entry may be new here, so it needs its code.
        quote.code = row.code;
        quote.afterHoursAmount = row.amount;
        quote.afterHoursVolume = row.volume;
        quote.hasAfterHours = true;
        shown.push_back(quote);
    }
    return shown;
}

void QuoteWrapper::KeepForWaiter(Request& request, const Result& result, common::QuoteRecord& record) {
    // The tick is kept at once and still goes to the join below.
    if (const auto* tick = std::get_if<common::DealTick>(&record); tick && result.ok) {
        request.tick = *tick;  // the latest needs no history
        Arrive(request);
    }
    for (QuoteJoin::Delivery& delivery : request.join.Add(result, record)) {
        Arrive(request);  // a failure too: the data may be long in coming, and nobody waits for ever
        if (!delivery.result.ok)
            continue;
        if (auto* history = std::get_if<common::HistoryBars>(&delivery.record))
            request.bars = std::move(history->bars);
        else if (const auto* pushed = std::get_if<common::PushedBar>(&delivery.record))
            ReplaceOrAppendNewer(request.bars, pushed->bar);
        else if (const auto* ticks = std::get_if<std::vector<common::DealTick>>(&delivery.record))
            request.tick = ticks->empty() ? common::DealTick() : ticks->back();
    }
}
