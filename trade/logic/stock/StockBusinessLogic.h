/*
 * Declares the object that carries out what a stock account can do. It takes request objects and
 * sends them by way of CBusinessLogic, and through IStockBiz it also answers questions about
 * amounts that need no request object. Most operations are a single call with a fixed request
 * number; withdrawing and ordering again, and batches, are split over private helpers that pass a
 * result or an outcome along. Pushes are started and stopped by public calls, and a started timer
 * reaches StartPush too.
 */
#pragma once

#include <memory>
#include <span>

#include "trade/StockBiz.h"
#include "trade/logic/base/BusinessLogicBase.h"
#include "trade/model/PriceSteps.h"
#include "trade/model/StockLists.h"

// Declared only, which is enough for the pointers and references below. CStockAutoPushLogic must
// be complete where the constructor and destructor are defined, since both may have to delete
// m_pushLogic.
class CStockAutoPushLogic;
class IStockBatchEntrustItem;
class IStockBatchEntrustList;

// The business logic of an account that trades stocks.
class CStockBusinessLogic final : public CBusinessLogic, public IStockBiz {
public:
    CStockBusinessLogic();

    int StartTimer() override;
    void StartPush() override;
    void StopPush() override;
    void SetPushSwitch(bool on) override;

    int WithDrawAndEntrust(IWithdrawAndEntrust* record) override;
    int EntrustByNumber(IReqParam* request, int requestNo) override;
    int CombineEntrust(IReqCombineEntrust* request, int& batchNo) override;
    int Entrust(IReqStockEntrust* request) override;
    int WithDraw(IReqStockWithDraw* request) override;
    int SetCostPrice(IReqSetStockCostPrice* request) override;
    // A number at the end of a name is the request number that goes out: Entrust20200 sends 20200
    // and WithDraw30303 sends 30303. The name and the number in the body must change together.
    int Entrust20200(IReqStockEntrust* request) override;
    int WithDraw20202(IReqStockWithDraw* request) override;
    int WithDraw30303(IReqStockWithDraw* request) override;
    int QueryStockFundInfo(IReqQueryStockFundInfo* request) override;
    int Entrust20400(IReqStockEntrust* request) override;
    int StockZJHK(IReqStockZJHK* request) override;
    int StockZJHQ(IReqStockZJHQ* request) override;
    int Entrust20300(IReqStockEntrust* request) override;
    int Entrust20301(IReqStockEntrust* request) override;
    int BatchEntrust(IReqStockBatchEntrust* request) override;
    int BatchWithDraw(IReqStockBatchWithDraw* request) override;
    int QueryHKPriceStep(IReqQueryHKPriceStep* request) override;
    int WithDraw20514(IReqStockWithDraw* request) override;
    int Entrust20515(IReqStockEntrust* request) override;
    int Entrust20700(IReqStockEntrust* request) override;
    int Entrust20701(IReqStockEntrust* request) override;
    int WithDraw20702(IReqStockWithDraw* request) override;
    // Unlike EntrustByNumber, this takes the number from the request itself, so it must be set
    // there before the call.
    int EntrustByRequestNo(IReqParam* request) override;
    int WithDraw20801(IReqStockWithDraw* request) override;
    int SchemeEntrust(IReqStockEntrust* request) override;
    int SchemeWithDraw(IReqStockWithDraw* request) override;
    int SchemeWithDraw60003(IReqStockWithDraw* request) override;
    int SchemeWithDraw60004(IReqStockWithDraw* request) override;
    int WithDraw60005(IReqStockWithDraw* request) override;
    int WithDraw60006(IReqStockWithDraw* request) override;
    int WithDraw60007(IReqStockWithDraw* request) override;
    int DirectEntrust(IReqStockEntrust* request) override;
    int DirectWithDraw(IReqStockWithDraw* request) override;
    int DirectWithDraw60053(IReqStockWithDraw* request) override;
    int DirectEntrust60064(IReqStockEntrust* request) override;
    int DirectWithDraw60065(IReqStockWithDraw* request) override;
    int DirectWithDraw60066(IReqStockWithDraw* request) override;
    int DirectEntrust60068(IReqStockEntrust* request) override;
    int Entrust60074(IReqStockEntrust* request) override;
    int WithDraw60076(IReqStockWithDraw* request) override;
    int Entrust60082(IReqStockEntrust* request) override;
    int QueryCreditStockAccount(IReqQueryStockAccount* request) override;
    int Entrust60090(IReqStockEntrust* request) override;
    int Entrust60091(IReqStockEntrust* request) override;
    int Entrust60092(IReqStockEntrust* request) override;
    // The Combine calls from here on take the bare IBaseParam and are sent as queries, also those
    // that add, update or delete.
    int CombineWithDraw(IBaseParam* request) override;
    int QueryCombineInfo(IBaseParam* request) override;
    int CombineQuery(IBaseParam* request) override;
    int CombineAdd(IBaseParam* request) override;
    int CombineDelete(IBaseParam* request) override;
    int CombineUpdate(IBaseParam* request) override;
    int CombineDetailQuery(IBaseParam* request) override;
    int CombineDetailAdd(IBaseParam* request) override;
    int CombineDetailDelete(IBaseParam* request) override;
    int CombineDetailUpdate(IBaseParam* request) override;
    int CombineDetailBatchOp(IBaseParam* request) override;
    int CombineDetailBatchOp20621(IBaseParam* request) override;
    int CombineProcessQuery(IBaseParam* request) override;
    int CombineProcessDetailQuery(IBaseParam* request) override;

    // The first parameter has no name here but belongs to the signature: without it this would no
    // longer override the interface's method.
    int64_t GetMaxBuyAmount(int, int securityKind, double price, const CString& tradeUnit) override;
    int64_t GetEnableSellAmount(const CString& code, int market, const CString& tradeUnit) override;
    int GetHoldCurrentAmount(const CString& code, int market, const CString& tradeUnit) override;
    int GetHoldAmounts(const CString& code, int market, const CString& tradeUnit, int64_t& enableAmount) override;
    double GetEnableBalance(const CString& tradeUnit) override;

    void LoadStockAccounts();  // asks the broker only until it has answered once
    // An order may name a shareholder account or a trade unit; the broker's rows are known by the unit.
    CString TradeUnitOf(const CString& stockAccount) const;

private:
    // Private, so an object of this class cannot stand on the stack or be deleted through its own
    // type; it has to be destroyed through a base. The body belongs where CStockAutoPushLogic is
    // complete.
    ~CStockBusinessLogic() override;
    void OnStartTimer() override { StartPush(); }
    void OnOrderAccepted(int requestNo, IBaseParam& order) override;
    void BeginDay() override;
    CStockAutoPushLogic& PushLogic();

    int WithDrawOld(const IWithdrawAndEntrust& record, IBaseParam& result);
    // Takes the old order by pointer, OrderableSale by reference: whoever calls OrderableSale must
    // already have a row in hand.
    int64_t OrderableRest(const IStockEntrustItem* old, int64_t rest);
    int64_t OrderableSale(const IStockEntrustItem& old, int64_t rest, int hand);
    int EntrustAfterWithDraw(const IWithdrawAndEntrust& record, int64_t amount, IBaseParam& result);

    struct BatchOutcome;
    // The span owns nothing, so the array behind rows must live until the call returns. Its
    // pointers are fixed, but the items they point to can be changed.
    void DoBatchEntrust1731(std::span<IStockBatchEntrustItem* const> rows, const CString& mark, BatchOutcome& outcome);
    void AddBatchRowsToEntrustList(const IStockBatchEntrustList& rows);

    const IStockHoldItem* FindHold(const CString& code, int market, const CString& tradeUnit) const;

    // Held shares in a list's life, so a list kept here lasts as long as the member refers to it.
    Held<IStockFundInfoList> m_stockFunds;
    Held<IHKPriceStepList> m_priceSteps;
    Held<IStockAccountList> m_creditAccounts;
    std::unique_ptr<CStockAutoPushLogic> m_pushLogic;
    CBizHandle m_handle;
};
