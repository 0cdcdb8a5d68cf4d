#pragma once

#include <vector>

#include "common/CloudIndicators.h"
#include "common/Kline.h"
#include "common/Result.h"
#include "common/TableQuote.h"
#include "common/TimeShare.h"

namespace common {

// Receives quote data under the caller's own id, from several threads at once. The receiver may change history
// vectors; a push carries one record. No virtual destructor: hold it by a shared_ptr made for the real class.
struct __attribute__((visibility("default"))) QuoteDataCallBacker {
    virtual void onHistoryKline(int, const Result&, std::vector<KlineBar>&, IndicatorMap&) {}
    virtual void onHistoryTimeShare(int, const Result&, std::vector<TimeSharePoint>&, IndicatorMap&) {}
    virtual void onHistoryDealTick(int, const Result&, std::vector<DealTick>&) {}
    virtual void onHistoryCallaction(int, const Result&, std::vector<CallAuctionItem>&) {}
    virtual void onHistoryShortTerm(int, const Result&, std::vector<ShortTermItem>&) {}
    virtual void onRealTimeKline(int, const Result&, const KlineBar&, const RealTimeIndicatorMap&) {}
    virtual void onRealTimeTimeShare(int, const Result&, const TimeSharePoint&, const RealTimeIndicatorMap&) {}
    virtual void onRealTimeQuoteTable(int, const Result&, const std::vector<TableQuote>&) {}
    virtual void onRealTimeDealTick(int, const Result&, const DealTick&) {}
    virtual void onRealTimeCallAuction(int, const Result&, const CallAuctionItem&) {}
    virtual void onRealTimeAfterHours(int, const Result&, const std::vector<AfterHoursQuote>&) {}
    virtual void onRealTimeShortTerm(int, const Result&, const ShortTermItem&) {}
    virtual void onHistoryCostDistribution(int, const Result&, const CostDistribution&) {}

protected:
    ~QuoteDataCallBacker() = default;
};

}  // namespace common
