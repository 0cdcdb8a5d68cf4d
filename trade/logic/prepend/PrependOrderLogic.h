/*
 * Passes each kind of request on to DoRequest with its own function number and returns that answer
 * unchanged. The calls hold no state and need no order among themselves.
 */
#pragma once

#include "trade/PrependOrderBiz.h"
#include "trade/logic/base/BusinessLogicBase.h"
#include "trade/model/PrependOrders.h"

class CPrependOrderBiz final : public CBusinessLogic, public IPrependOrderBiz {
public:
    /* The number must fit the request type of its method. It is a plain integer, so a number
       swapped between two methods still compiles; a new method needs its own number and AsOrder as
       here. */
    int SaveAccountInfo(IReqPrependOrderSaveAccountInfo* request) override {
        return DoRequest(request, 818042, AsOrder);
    }
    int ControlYmd(IReqPrependOrderControlYmd* request) override { return DoRequest(request, 818035, AsOrder); }
    int SetConfigParam(IReqPrependOrderSetConfigParam* request) override { return DoRequest(request, 818043, AsOrder); }
    int InsertSuggest(IReqPrependInsertSuggest* request) override { return DoRequest(request, 818038, AsOrder); }
    int HungBuy(IReqPrependOrderHungBuy* request) override { return DoRequest(request, 818048, AsOrder); }
    int ReboundBuy(IReqPrependOrderReboundBuy* request) override { return DoRequest(request, 818049, AsOrder); }
    int RiseDownSell(IReqPrependOrderRiseDownSell* request) override { return DoRequest(request, 818046, AsOrder); }
    int StopProfit(IReqPrependOrderStopProfit* request) override { return DoRequest(request, 818034, AsOrder); }
    int StopLoss(IReqPrependOrderStopLoss* request) override { return DoRequest(request, 818033, AsOrder); }
};
