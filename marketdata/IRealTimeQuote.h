#pragma once

#include <memory>

#include "common/Kline.h"
#include "common/QuoteDataCallBacker.h"
#include "marketdata/Quovault.h"

// The code of a good result of a table: some of its securities stand on other servers, which have not answered yet, and
// may come before all rows that are there.
constexpr int32_t ROWS_TO_COME = 1;

// Live subscriptions. Pushes come through the subscription's callback, under the caller's id and on threads of the
// library, until the caller unsubscribes. The service owns the callback until then.
class QUOVAULT_API IRealTimeQuote {
public:
    static std::shared_ptr<IRealTimeQuote> instance();
    virtual ~IRealTimeQuote() = default;
    virtual int generateRequestID() = 0;  // 1, 3, 5, ...
    virtual common::Result subscribeKline(int id, const common::KlineSubscribe& subscription) = 0;
    virtual common::Result unsubscribeKline(int id) = 0;
    virtual common::Result subscribeTimeShare(int id, const common::TimeShareSubscribe& subscription) = 0;
    virtual common::Result unsubscribeTimeShare(int id) = 0;
    // Not ok when some codes found no server; the subscription stands all the same when any code did.
    virtual common::Result subscribeRTableQuoteBatch(int id, const common::RTableQuoteSubscribe& subscription) = 0;
    virtual common::Result unsubscribeRTableQuoteBatch(int id) = 0;
    virtual common::Result subscribeDealTick(int id, const common::TimeShareSubscribe& subscription) = 0;
    virtual common::Result unsubscribeDealTick(int id) = 0;
    virtual common::Result subscribeCallAuction(int id, const common::TimeShareSubscribe& subscription) = 0;
    virtual common::Result unsubscribeCallAuction(int id) = 0;
    virtual common::Result subscribeAfterHoursQuote(int id, const common::AfterHoursQuoteSubscribe& subscription) = 0;
    virtual common::Result unsubscribeAfterHoursQuote(int id) = 0;
    virtual common::Result subscribeShortTerm(int id, const common::TimeShareSubscribe& subscription) = 0;
    virtual common::Result unsubscribeShortTerm(int id) = 0;
};
