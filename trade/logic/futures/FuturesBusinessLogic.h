#pragma once

#include <memory>
#include <set>
#include <utility>

#include "trade/FuturesBiz.h"
#include "trade/logic/base/BusinessLogicBase.h"
#include "trade/model/FuturesLists.h"

class CFuturesAutoPushLogic;

// The business logic of an account that trades futures. Its stock accounts are its trade codes.
class CFuturesBusinessLogic final : public CBusinessLogic, public IFuturesBiz {
public:
    CFuturesBusinessLogic();

    int StartTimer() override;
    int QueryStockAccount(IReqQueryStockAccount* query) override;
    void StartPush() override;
    void StopPush() override;
    void SetPushSwitch(bool on) override;
    IFuturesContractInfoList* GetContractList() override;
    int QueryContractInfo(ICommQuery* query) override;
    int QueryHold(ICommQuery* query) override;
    int QueryEntrust(ICommQuery* query) override;
    int QueryEntrustAlt(ICommQuery* query) override;
    int QueryDeal(ICommQuery* query) override;
    int QueryDealAlt(ICommQuery* query) override;
    int QueryBill(ICommQuery* query) override;

    // FuturesOrders.cpp
    int Entrust(FuturesOrder& order) override;
    int EntrustInUnit(FuturesOrder& order) override;
    int EntrustDirectNo(FuturesOrder& order) override;
    int SendEntrust(IReqFuturesEntrust* request) override;
    int WithdrawEntrust(IFuturesEntrustItem* order, CString& resultText) override;
    int SendWithdraw(IReqFuturesWithDraw* request) override;
    int WithdrawAndEntrust(IWithdrawAndEntrust* record) override;
    int PreWithdrawal(IReqFuturesPreWithdrawals* request) override;
    int EntrustExt(FuturesOrder& order) override;
    int SendEntrustExt(IReqFuturesEntrust* request) override;
    int SendWithdrawExt(IReqFuturesWithDraw* request) override;
    int SendWithdrawExt2(IReqFuturesWithDraw* request) override;
    int DirectEntrust(FuturesOrder& order) override;

    // FuturesPositionTools.cpp
    int QuickOrder(const CString& code, int bs, double price, int tickOffset, int hedgeType, int mode,
                   int64_t amount) override;
    int ClosePosition(IFuturesHoldItem* hold, int withoutToday) override;
    int ReversePosition(IFuturesHoldItem* hold) override;
    int CloseAll() override;
    int WithdrawAll(CString& resultText) override;

    // FuturesAmounts.cpp
    int64_t GetMaxOpen(const CString& code, double price) override;
    int64_t GetMaxOpenInUnit(const CString& code, double price, const CString& tradeUnit) override;
    int64_t GetMaxOpenAmount(const CString& code, int, double price, const CString& tradeUnit) override;
    int64_t GetMaxCloseAmount(const CString& code, int positionSide, int hedgeType, const CString& tradeUnit,
                              int withoutToday) override;

    void LoadTradeCodes();  // asks the broker only until it has answered once

private:
    static constexpr int c_futuresOrder = 2;  // what a biz handle's item is

    ~CFuturesBusinessLogic() override;
    void OnStartTimer() override { StartPush(); }
    void OnOrderAccepted(int requestNo, IBaseParam& order) override;
    void OnEntrustAccepted(const IDataItem& order);
    void NoteAccepted(const IDataItem& order);
    void ForgetListedOrders();
    void ReloadOrderLists() override;
    void BeginDay() override;
    CFuturesAutoPushLogic& PushLogic();

    const IFuturesContractInfoItem* ContractOf(FuturesOrder& order) const;  // null: the order's result says why
    Held<IReqFuturesEntrust> NewOrder(int requestNo, FuturesOrder& order);  // the same
    int EntrustAfterWithdraw(const IWithdrawAndEntrust& record, int64_t amount, IBaseParam& result);

    bool Confirm(const CString& question);  // false also when this object has ended meanwhile
    int EntrustForPosition(FuturesOrder& order);
    int EntrustAtLimit(const IFuturesHoldItem& hold, int64_t hands, bool reverse);
    bool WithdrawUnlisted(const CString& entrustNo, const CString& exchange, CString& resultText);

    Held<IFuturesContractInfoList> m_contracts;
    std::shared_ptr<CFuturesAutoPushLogic> m_pushLogic;  // its only owner; watched while a message box is open
    std::set<std::pair<CString, CString>> m_unlisted;  // number and exchange of accepted orders whose rows are to come
    CBizHandle m_handle;
};
