#pragma once

#include <memory>

#include "common/Kline.h"
#include "common/QuoteDataCallBacker.h"
#include "marketdata/Quovault.h"

// Single requests of history, answered through the request's callback, under the caller's id and on a thread of the
// library. A request is over with its data, or when it was refused for good. After any other failure, which the
// callback hears of too, it is asked again until it is cancelled. The service owns the callback until then.
class QUOVAULT_API IHistoryQuote {
public:
    static std::shared_ptr<IHistoryQuote> instance();
    virtual ~IHistoryQuote() = default;
    virtual int generateRequestID() = 0;  // 0, 2, 4, ...
    virtual common::Result requestKlineData(int id, const common::KlineRequest& request) = 0;
    virtual common::Result cancelKlineDataRequest(int id) = 0;
    virtual common::Result requestTimeShareData(int id, const common::TimeShareRequest& request) = 0;
    virtual common::Result cancelTimeShareDataRequest(int id) = 0;
    virtual common::Result requestDealTickData(int id, const common::TimeShareRequest& request) = 0;
    virtual common::Result cancelDealTickDataRequest(int id) = 0;
    virtual common::Result requestCallactionData(int id, const common::TimeShareRequest& request) = 0;
    virtual common::Result cancelCallactionDataRequest(int id) = 0;
    virtual common::Result requestShortTermData(int id, const common::ShortTermRequest& request) = 0;
    virtual common::Result cancelShortTermDataRequest(int id) = 0;
    virtual common::Result requestCostDistributionData(int id, const common::CostDistributionRequest& request) = 0;
    virtual common::Result cancelCostDistributionDataRequest(int id) = 0;
};
