/*
 * Turns the many callbacks of QuoteDataCallBacker into one variant and back, so that code between
 * a server and a view can carry any quote along a single path. On the way in, the overrides of
 * QuoteReceiver pack their arguments into a QuoteRecord and Pass gives it to onQuote. On the way
 * out, HandOn gives a receiver the record whole, or lets CallbackOfKind unpack it for a plain
 * callback. The record travels by non-const reference and may be emptied by whoever gets it, so
 * copy it first if it must reach several recipients.
 */
#pragma once

#include <memory>
#include <variant>
#include <vector>

#include "common/QuoteDataCallBacker.h"

namespace common {

// As the first alternative of QuoteRecord, this is also what a default-constructed record holds.
struct HistoryDue {};  // pushes were missed, or a new day has begun

struct HistoryBars {
    std::vector<KlineBar> bars;
    IndicatorMap indicators;
};

struct HistoryMinutes {
    std::vector<TimeSharePoint> points;
    IndicatorMap indicators;
    // Stays 0 in a record built by onHistoryTimeShare, whose arguments carry no date.
    int date = 0;  // YYYYMMDD, also of a day without points; filled in by the quote wrapper
};

struct PushedBar {
    KlineBar bar;
    RealTimeIndicatorMap indicators;
};

struct PushedMinute {
    TimeSharePoint point;
    RealTimeIndicatorMap indicators;
};

using SharedCosts = std::shared_ptr<const CostDistribution>;  // never null; it would make every record large

// Whatever travels from a server to a view.
using QuoteRecord =
    std::variant<HistoryDue, HistoryBars, HistoryMinutes, std::vector<DealTick>, std::vector<CallAuctionItem>,
                 std::vector<ShortTermItem>, SharedCosts, PushedBar, PushedMinute, std::vector<TableQuote>, DealTick,
                 CallAuctionItem, std::vector<AfterHoursQuote>, ShortTermItem>;

// Takes all kinds of quotes through one callback.
class __attribute__((visibility("default"))) QuoteReceiver : public QuoteDataCallBacker {
public:
    // The record lives in Pass only until this returns: to keep the data, move or copy it, not its
    // address. It is built whatever the result says, so look at result.ok before trusting an empty
    // record.
    virtual void onQuote(int id, const Result& result, QuoteRecord& record) = 0;  // may move out of it

    // Final, as are the other overrides, so that a derived class cannot divert one kind of quote
    // past onQuote. The caller's vector and map are moved from and must not be read afterwards.
    void onHistoryKline(int id, const Result& result, std::vector<KlineBar>& bars, IndicatorMap& indicators) final {
        Pass(id, result, HistoryBars{std::move(bars), std::move(indicators)});
    }
    void onHistoryTimeShare(int id, const Result& result, std::vector<TimeSharePoint>& points,
                            IndicatorMap& indicators) final {
        Pass(id, result, HistoryMinutes{std::move(points), std::move(indicators)});
    }
    void onHistoryDealTick(int id, const Result& result, std::vector<DealTick>& ticks) final {
        // The element type alone selects the alternative: a vector of DealTick is history, a bare
        // DealTick a push. Two alternatives of the same type would make this conversion ambiguous.
        Pass(id, result, std::move(ticks));
    }
    void onHistoryCallaction(int id, const Result& result, std::vector<CallAuctionItem>& items) final {
        Pass(id, result, std::move(items));
    }
    void onHistoryShortTerm(int id, const Result& result, std::vector<ShortTermItem>& items) final {
        Pass(id, result, std::move(items));
    }
    void onHistoryCostDistribution(int id, const Result& result, const CostDistribution& costs) final {
        // The one deep copy of the costs; records copied later share it. It also keeps the rule
        // that SharedCosts is not null.
        Pass(id, result, std::make_shared<const CostDistribution>(costs));
    }
    void onRealTimeKline(int id, const Result& result, const KlineBar& bar,
                         const RealTimeIndicatorMap& indicators) final {
        // Pushes arrive as const references, so they are copied here, not moved.
        Pass(id, result, PushedBar{bar, indicators});
    }
    void onRealTimeTimeShare(int id, const Result& result, const TimeSharePoint& point,
                             const RealTimeIndicatorMap& indicators) final {
        Pass(id, result, PushedMinute{point, indicators});
    }
    void onRealTimeQuoteTable(int id, const Result& result, const std::vector<TableQuote>& rows) final {
        Pass(id, result, rows);
    }
    void onRealTimeDealTick(int id, const Result& result, const DealTick& tick) final { Pass(id, result, tick); }
    void onRealTimeCallAuction(int id, const Result& result, const CallAuctionItem& item) final {
        Pass(id, result, item);
    }
    void onRealTimeAfterHours(int id, const Result& result, const std::vector<AfterHoursQuote>& rows) final {
        Pass(id, result, rows);
    }
    void onRealTimeShortTerm(int id, const Result& result, const ShortTermItem& item) final { Pass(id, result, item); }

protected:
    ~QuoteReceiver() = default;

private:
    // Takes the record by value to give onQuote a named object of its own that it may move out of.
    void Pass(int id, const Result& result, QuoteRecord record) { onQuote(id, result, record); }
};

// Calls the callback of a record's kind.
struct CallbackOfKind {
    // Both references are borrowed, so use this object only during the visit and do not store it.
    QuoteDataCallBacker& to;
    int id;
    const Result& result;

    // No callback exists for this kind, yet std::visit compiles only if every alternative has an
    // overload; a new kind of record needs one here too.
    void operator()(HistoryDue&) const {}
    void operator()(HistoryBars& got) const { to.onHistoryKline(id, result, got.bars, got.indicators); }
    // The date is dropped here, as the callback has no parameter for it.
    void operator()(HistoryMinutes& got) const { to.onHistoryTimeShare(id, result, got.points, got.indicators); }
    void operator()(std::vector<DealTick>& ticks) const { to.onHistoryDealTick(id, result, ticks); }
    void operator()(std::vector<CallAuctionItem>& items) const { to.onHistoryCallaction(id, result, items); }
    void operator()(std::vector<ShortTermItem>& items) const { to.onHistoryShortTerm(id, result, items); }
    // Dereferenced without a test, relying on SharedCosts never being null.
    void operator()(SharedCosts& costs) const { to.onHistoryCostDistribution(id, result, *costs); }
    void operator()(PushedBar& got) const { to.onRealTimeKline(id, result, got.bar, got.indicators); }
    void operator()(PushedMinute& got) const { to.onRealTimeTimeShare(id, result, got.point, got.indicators); }
    void operator()(std::vector<TableQuote>& rows) const { to.onRealTimeQuoteTable(id, result, rows); }
    void operator()(DealTick& tick) const { to.onRealTimeDealTick(id, result, tick); }
    void operator()(CallAuctionItem& item) const { to.onRealTimeCallAuction(id, result, item); }
    void operator()(std::vector<AfterHoursQuote>& rows) const { to.onRealTimeAfterHours(id, result, rows); }
    void operator()(ShortTermItem& item) const { to.onRealTimeShortTerm(id, result, item); }
};

// To a receiver as it is, to anybody else by the callback of its kind. HistoryDue reaches receivers only.
inline void HandOn(QuoteDataCallBacker& to, int id, const Result& result, QuoteRecord& record) {
    // Spares a receiver the unpacking and repacking, which would lose HistoryDue and the date of
    // HistoryMinutes.
    if (auto* receiver = dynamic_cast<QuoteReceiver*>(&to))
        return receiver->onQuote(id, result, record);
    // For example, PushedBar under id 7 becomes onRealTimeKline(7, result, bar, indicators).
    std::visit(CallbackOfKind{to, id, result}, record);
}

}  // namespace common
