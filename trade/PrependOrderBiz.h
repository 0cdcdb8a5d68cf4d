/*
 * Declares the calls that hand conditional-order requests to an account's business logic, one
 * request type per operation; the virtual base lets one object implement this beside IStockBiz and
 * still hold a single IBusinessLogic.
 */
#pragma once

#include "trade/BusinessLogic.h"

// Pointers need no more than these names; code that fills a request must include its full
// definition.
class IReqPrependInsertSuggest;
class IReqPrependOrderControlYmd;
class IReqPrependOrderHungBuy;
class IReqPrependOrderReboundBuy;
class IReqPrependOrderRiseDownSell;
class IReqPrependOrderSaveAccountInfo;
class IReqPrependOrderSetConfigParam;
class IReqPrependOrderStopLoss;
class IReqPrependOrderStopProfit;

// Conditional orders, which the broker keeps and fires. The queries about them run through Execute.
class IPrependOrderBiz : public virtual IBusinessLogic {
public:
    // Callers reach these by position in the virtual table, so reordering them requires rebuilding
    // callers and implementers together.
    virtual int SaveAccountInfo(IReqPrependOrderSaveAccountInfo* request) = 0;
    virtual int ControlYmd(IReqPrependOrderControlYmd* request) = 0;
    virtual int SetConfigParam(IReqPrependOrderSetConfigParam* request) = 0;
    virtual int InsertSuggest(IReqPrependInsertSuggest* request) = 0;
    virtual int HungBuy(IReqPrependOrderHungBuy* request) = 0;
    virtual int ReboundBuy(IReqPrependOrderReboundBuy* request) = 0;
    virtual int RiseDownSell(IReqPrependOrderRiseDownSell* request) = 0;
    virtual int StopProfit(IReqPrependOrderStopProfit* request) = 0;
    virtual int StopLoss(IReqPrependOrderStopLoss* request) = 0;
};
