#include "trade/model/Catalogue.h"

#include <algorithm>

#include "trade/model/AccountLists.h"
#include "trade/model/AccountRequests.h"
#include "trade/model/BatchRequests.h"
#include "trade/model/CombineRequests.h"
#include "trade/model/FundLists.h"
#include "trade/model/FundRequests.h"
#include "trade/model/FuturesRequests.h"
#include "trade/model/PrependOrders.h"
#include "trade/model/PriceSteps.h"
#include "trade/model/StockLists.h"
#include "trade/model/StockRequests.h"

namespace {

template <class Base>
struct Entry {
    Base* (*create)();
    std::vector<int> numbers;
    bool cancels = false;  // an order or a plan of orders, and does nothing else
};

template <class Class>
IBaseParam* Request() {
    return new Class;
}

template <class Class>
IDataList* List() {
    return new Class;
}

template <class Base>
Base* Create(const std::vector<Entry<Base>>& entries, int number, Base* (*otherwise)()) {
    for (const Entry<Base>& entry : entries) {
        if (std::find(entry.numbers.begin(), entry.numbers.end(), number) != entry.numbers.end())
            return entry.create();
    }
    return otherwise();
}

const std::vector<Entry<IBaseParam>>& Requests() {
    constexpr bool c_cancels = true;
    static const std::vector<Entry<IBaseParam>> c_requests = {
        {Request<CReqLogin>, {10001, 10002, 10003}},
        {Request<CReqQueryBank>, {10100}},
        {Request<CReqBankStockTransfer>, {10101, 10102}},
        {Request<CReqChangePassword>, {10200, 40111}},
        {Request<CReqQueryUserInfo>, {10201}},
        {Request<CReqModifyUserInfo>, {10202}},
        {Request<CReqStockEntrust>,
         {20000, 20200, 20300, 20301, 20400, 20515, 20601, 20700, 20701, 20800, 20819, 30300,
          30301, 30302, 60000, 60051, 60056, 60064, 60068, 60074, 60082, 60090, 60091, 60092}},
        {Request<CReqStockWithDraw>, {20001, 20202, 20514, 20602, 20702, 20801, 30303}, c_cancels},
        {Request<CReqStockWithDraw>,  // these also approve, hold and resume
         {60001, 60003, 60004, 60005, 60006, 60007, 60052, 60053, 60057, 60058, 60065, 60066, 60076}},
        {Request<CReqSetStockCostPrice>, {20002}},
        {Request<CReqQueryFund>, {20100, 20503, 20707, 40107}},
        {Request<CReqQueryStockMaxSell>, {20101, 20504, 20517, 20804, 30306}},
        {Request<CReqQueryStockMaxBuy>, {20102, 20115, 20501, 20502, 20712, 20803, 60075}},
        {Request<CReqQueryStockHold>, {20103, 20704, 20808}},
        {Request<CReqQueryStockAccount>, {20104, 20816, 40110, 60061, 60062}},
        {Request<CReqQueryStockEntrust>,
         {20105, 20106, 20124, 20201, 20713, 20715, 20805, 20806, 30305, 60002, 60008, 60009, 60050, 60055, 60060,
          60063, 60077, 60080, 60093}},
        {Request<CReqQueryStockDeal>, {20107, 20807, 60010, 60094}},
        {Request<CReqStockZJHK>, {20401}},
        {Request<CReqStockZJHQ>, {20402}},
        {Request<CReqQueryStockAutoPush>, {20600}},
        {Request<CReqQueryStockFundInfo>, {30304}},
        {Request<CReqQueryHKPriceStep>, {70000}},
        {Request<CReqStockBatchEntrust>, {20603, 20605}},
        {Request<CReqStockBatchWithDraw>, {20604}, c_cancels},
        {Request<CReqCombineEntrust>, {20606}},
        {Request<CReqCombineWithDraw>, {20607}, c_cancels},
        {Request<CReqCombineQuery>, {20608}},
        {Request<CReqCombineAdd>, {20609}},
        {Request<CReqCombineDelete>, {20610}},
        {Request<CReqCombineUpdate>, {20611}},
        {Request<CReqCombineDetailQuery>, {20612}},
        {Request<CReqCombineDetailAdd>, {20613}},
        {Request<CReqCombineDetailDelete>, {20614}},
        {Request<CReqCombineDetailUpdate>, {20615}},
        {Request<CReqQueryCombineInfo>, {20616}},
        {Request<CReqCombineProcessQuery>, {20617}},
        {Request<CReqCombineProcessDetailQuery>, {20618}},
        {Request<CReqCombineDetailBatchOp>, {20620, 20621}},
        {Request<CReqFundEntrust>, {30000, 30001, 30002, 30003, 30005, 30006, 30007, 30008, 30009, 30202}},
        {Request<CReqFundEntrust>, {30004, 30203}, c_cancels},
        {Request<CReqQueryFundEntrust>, {30100, 30201}},
        {Request<CReqQueryFundHold>, {30101}},
        {Request<CReqQueryFundInfo>, {30102}},
        {Request<CReqQueryFundStockAccount>, {30103}},
        {Request<CReqQueryFundCompany>, {30104}},
        {Request<CReqFuturesEntrust>, {40000, 60070, 60079}},
        {Request<CReqFuturesWithDraw>, {40001}, c_cancels},
        {Request<CReqFuturesWithDraw>, {60071, 60072}},
        {Request<CReqQueryFuturesAutoPush>, {40002}},
        {Request<CReqQueryFuturesHold>, {40102}},
        {Request<CReqQueryFuturesEntrust>, {40103, 60069}},
        {Request<CReqQueryFuturesDeal>, {40105}},
        {Request<CReqQueryFuturesContractInfo>, {40108}},
        {Request<CReqQueryFuturesBill>, {40109}},
        {Request<CReqTradeFuturesPreWithdrawals>, {40201}},
        {Request<CReqQueryFuturesWithDrawals>, {40202}},
        {Request<CReqPrependOrderStopLoss>, {818033}},
        {Request<CReqPrependOrderStopProfit>, {818034}},
        {Request<CReqPrependOrderControlYmd>, {818035}},
        {Request<CReqPrependOrderQueryDetail>, {818036}},
        {Request<CReqPrependOrderGetHoldings>, {818037}},
        {Request<CPrependOrderInsertSuggest>, {818038}},
        {Request<CReqPrependOrderQueryConfig>, {818039}},
        {Request<CReqPrependOrderSaveAccountInfo>, {818042}},
        {Request<CReqPrependOrderSetConfigParam>, {818043}},
        {Request<CReqPrependOrderRiseDownSell>, {818046}},
        {Request<CReqPrependOrderHungBuy>, {818048}},
        {Request<CReqPrependOrderReboundBuy>, {818049}},
    };
    return c_requests;
}

}  // namespace

IBaseParam* NewRequest(int number) {
    IBaseParam* request = Create(Requests(), number, Request<CReqQueryBase>);
    request->SetRequestNo(number);
    return request;
}

bool IsCancellation(int number) {
    return std::ranges::any_of(
        Requests(), [&](const auto& entry) { return entry.cancels && std::ranges::count(entry.numbers, number) > 0; });
}

IDataList* NewAnswerList(int number) {
    static const std::vector<Entry<IDataList>> c_answers = {
        {List<CLoginList>, {10001, 10002, 10003}},
        {List<CBankList>, {10100}},
        {List<CUserInfoList>, {10201}},
        {List<CFundList>, {20100, 20503, 20707, 40107}},
        {List<CStockMaxSellList>, {20101, 20504, 20517, 20804, 30306}},
        {List<CStockMaxBuyList>, {20102, 20115, 20501, 20502, 20712, 20803, 60075}},
        {List<CStockHoldList>, {20103, 20704, 20808}},
        {List<CStockAccountList>, {20104, 20816, 40110, 60061, 60062}},
        {List<CStockEntrustList>, {20105, 20106, 20108, 20124, 20201, 20713, 20715, 20805, 20806, 30305,
                                   60002, 60008, 60009, 60050, 60055, 60060, 60063, 60077, 60080, 60093}},
        {List<CStockDealList>, {20107, 20109, 20807, 60010, 60094}},
        {List<CStockAutoPushList>, {20600}},
        {List<CCombineInfoList>, {20616}},
        {List<CFundEntrustList>, {30100, 30201}},
        {List<CFundHoldList>, {30101}},
        {List<CFundInfoList>, {30102}},
        {List<CFundStockAccountList>, {30103}},
        {List<CFundCompanyList>, {30104}},
        {List<CStockFundInfoList>, {30304}},
        {List<CFuturesAutoPushList>, {40002}},
        {List<CFuturesHoldList>, {40102}},
        {List<CfuturesEntrustList>, {40103, 40104, 60069}},
        {List<CFuturesDealList>, {40105, 40106}},
        {List<CFuturesContractInfoList>, {40108}},
        {List<CFuturesBillList>, {40109}},
        {List<CfuturesWithDrawalsList>, {40202}},
        {List<CHKPriceStepList>, {70000}},
        {List<CPrependOrderDetailList>, {818036}},
        {List<CPrependOrderHoldingList>, {818037}},
        {List<CPrependOrderConfigParamList>, {818039}},
    };
    return Create(c_answers, number, List<CDataList>);
}
