#pragma once

#include "trade/BusinessLogic.h"

class IReqCombineEntrust;
class IReqParam;
class IReqQueryHKPriceStep;
class IReqQueryStockAccount;
class IReqQueryStockFundInfo;
class IReqSetStockCostPrice;
class IReqStockBatchEntrust;
class IReqStockBatchWithDraw;
class IReqStockEntrust;
class IReqStockWithDraw;
class IReqStockZJHK;
class IReqStockZJHQ;
class IWithdrawAndEntrust;

// The business logic of a stock account. A number in a name is the request number that the operation runs. A request
// that succeeds while its caller waits gets a text to show as its result text.
class IStockBiz : public virtual IBusinessLogic {
public:
    virtual void StartPush() = 0;  // both only in push mode
    virtual void StopPush() = 0;
    virtual void SetPushSwitch(bool on) = 0;  // off: pushed order states and deals are not applied

    // Orders and cancellations.
    virtual int Entrust(IReqStockEntrust* request) = 0;
    virtual int WithDraw(IReqStockWithDraw* request) = 0;
    // Cancels, waits up to 10 s for the broker to show it (serving messages), then orders at most what was cancelled.
    // The record gets the result code and text, and the new order's number as "new_entrust_no".
    virtual int WithDrawAndEntrust(IWithdrawAndEntrust* record) = 0;
    virtual int SetCostPrice(IReqSetStockCostPrice* request) = 0;
    virtual int Entrust20200(IReqStockEntrust* request) = 0;
    virtual int WithDraw20202(IReqStockWithDraw* request) = 0;
    virtual int EntrustByNumber(IReqParam* request, int requestNo) = 0;
    virtual int WithDraw30303(IReqStockWithDraw* request) = 0;
    virtual int QueryStockFundInfo(IReqQueryStockFundInfo* request) = 0;  // cached
    virtual int Entrust20400(IReqStockEntrust* request) = 0;
    virtual int StockZJHK(IReqStockZJHK* request) = 0;
    virtual int StockZJHQ(IReqStockZJHQ* request) = 0;
    virtual int Entrust20300(IReqStockEntrust* request) = 0;
    virtual int Entrust20301(IReqStockEntrust* request) = 0;
    // Always waits. 1: a row was accepted; 2: rows were split and nothing was sent. Every row gets its "order_mark",
    // and its entrust number or error text. A chunk in doubt ends the batch: the request has c_inDoubtCode, the
    // chunk's rows c_inDoubtPrefix and their marks as entrust numbers.
    virtual int BatchEntrust(IReqStockBatchEntrust* request) = 0;
    virtual int BatchWithDraw(IReqStockBatchWithDraw* request) = 0;
    virtual int QueryHKPriceStep(IReqQueryHKPriceStep* request) = 0;  // cached
    virtual int WithDraw20514(IReqStockWithDraw* request) = 0;
    virtual int Entrust20515(IReqStockEntrust* request) = 0;
    virtual int Entrust20700(IReqStockEntrust* request) = 0;
    virtual int Entrust20701(IReqStockEntrust* request) = 0;
    virtual int WithDraw20702(IReqStockWithDraw* request) = 0;
    virtual int EntrustByRequestNo(IReqParam* request) = 0;
    virtual int WithDraw20801(IReqStockWithDraw* request) = 0;

    // Schemes and direct orders.
    virtual int SchemeEntrust(IReqStockEntrust* request) = 0;
    virtual int SchemeWithDraw(IReqStockWithDraw* request) = 0;
    virtual int SchemeWithDraw60003(IReqStockWithDraw* request) = 0;
    virtual int SchemeWithDraw60004(IReqStockWithDraw* request) = 0;
    virtual int WithDraw60005(IReqStockWithDraw* request) = 0;
    virtual int WithDraw60006(IReqStockWithDraw* request) = 0;
    virtual int WithDraw60007(IReqStockWithDraw* request) = 0;
    virtual int DirectEntrust(IReqStockEntrust* request) = 0;
    virtual int DirectWithDraw(IReqStockWithDraw* request) = 0;
    virtual int DirectWithDraw60053(IReqStockWithDraw* request) = 0;
    virtual int DirectEntrust60064(IReqStockEntrust* request) = 0;
    virtual int DirectWithDraw60065(IReqStockWithDraw* request) = 0;
    virtual int DirectWithDraw60066(IReqStockWithDraw* request) = 0;
    virtual int DirectEntrust60068(IReqStockEntrust* request) = 0;

    // From the lists that the account holds; nothing is sent. Where the trade unit is "", the first two sum up the
    // checked stock accounts.
    virtual int64_t GetMaxBuyAmount(int, int securityKind, double price, const CString& tradeUnit) = 0;
    virtual int64_t GetEnableSellAmount(const CString& code, int market, const CString& tradeUnit) = 0;
    virtual int GetHoldCurrentAmount(const CString& code, int market, const CString& tradeUnit) = 0;
    virtual int GetHoldAmounts(const CString& code, int market, const CString& tradeUnit, int64_t& enableAmount) = 0;
    virtual double GetEnableBalance(const CString& tradeUnit) = 0;

    virtual int Entrust60074(IReqStockEntrust* request) = 0;
    virtual int WithDraw60076(IReqStockWithDraw* request) = 0;
    virtual int Entrust60082(IReqStockEntrust* request) = 0;
    virtual int QueryCreditStockAccount(IReqQueryStockAccount* request) = 0;  // cached
    virtual int Entrust60090(IReqStockEntrust* request) = 0;
    virtual int Entrust60091(IReqStockEntrust* request) = 0;
    virtual int Entrust60092(IReqStockEntrust* request) = 0;

    // Combinations.
    virtual int CombineEntrust(IReqCombineEntrust* request, int& batchNo) = 0;  // 2: to be split first, nothing sent
    virtual int CombineWithDraw(IBaseParam* request) = 0;
    virtual int QueryCombineInfo(IBaseParam* request) = 0;
    virtual int CombineQuery(IBaseParam* request) = 0;
    virtual int CombineAdd(IBaseParam* request) = 0;
    virtual int CombineDelete(IBaseParam* request) = 0;
    virtual int CombineUpdate(IBaseParam* request) = 0;
    virtual int CombineDetailQuery(IBaseParam* request) = 0;
    virtual int CombineDetailAdd(IBaseParam* request) = 0;
    virtual int CombineDetailDelete(IBaseParam* request) = 0;
    virtual int CombineDetailUpdate(IBaseParam* request) = 0;
    virtual int CombineDetailBatchOp(IBaseParam* request) = 0;
    virtual int CombineDetailBatchOp20621(IBaseParam* request) = 0;
    virtual int CombineProcessQuery(IBaseParam* request) = 0;
    virtual int CombineProcessDetailQuery(IBaseParam* request) = 0;
};
