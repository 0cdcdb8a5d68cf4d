#pragma once

#include <optional>

#include "trade/BusinessLogic.h"

class IFuturesContractInfoList;
class IFuturesEntrustItem;
class IFuturesHoldItem;
class IReqFuturesEntrust;
class IReqFuturesPreWithdrawals;
class IReqFuturesWithDraw;
class IWithdrawAndEntrust;

enum FuturesSide { FuturesSide_Buy = 1, FuturesSide_Sell = 2 };  // of a position: long, short
enum FuturesDirection { FuturesDirection_Open = 1, FuturesDirection_Close = 2 };

// What a quick order does with the position on the other side. Without one it opens, in each mode.
enum QuickOrderMode { QuickOrder_CloseAll = 0, QuickOrder_Close = 1, QuickOrder_CloseThenOpen = 2 };

// An order, and what has come of it.
struct FuturesOrder {
    CString code;  // as the user typed it
    int bs = FuturesSide_Buy;
    int direction = FuturesDirection_Open;
    double price = 0;
    int64_t amount = 0;  // hands
    int hedgeType = 0;   // 0 speculation, 1 hedge, 2 arbitrage
    CString tradeUnit;   // for the operations that name them
    CString directNo;
    std::optional<CString> entrustProp, timeCondition, volumeCondition;
    double springPrice = 0;  // both are sent when above 0
    int64_t minVolume = 0;

    CString resultText;
    CString resultCode;  // c_inDoubtCode: the broker may have it or not
};

// The business logic of a futures account. Orders need the contracts, which come some moments after a login.
class IFuturesBiz : public virtual IBusinessLogic {
public:
    virtual void StartPush() = 0;
    virtual void StopPush() = 0;
    virtual void SetPushSwitch(bool on) = 0;                  // off: pushed orders and deals are not applied
    virtual IFuturesContractInfoList* GetContractList() = 0;  // null until it has come
    virtual int QueryContractInfo(ICommQuery* query) = 0;     // cached

    // Orders and cancellations.
    virtual int Entrust(FuturesOrder& order) = 0;  // under the trade code of the contract's exchange
    virtual int EntrustInUnit(FuturesOrder& order) = 0;
    virtual int EntrustDirectNo(FuturesOrder& order) = 0;  // with trade unit and direct number
    virtual int SendEntrust(IReqFuturesEntrust* request) = 0;
    virtual int WithdrawEntrust(IFuturesEntrustItem* order, CString& resultText) = 0;
    virtual int SendWithdraw(IReqFuturesWithDraw* request) = 0;
    // Cancels, waits up to 10 s for the broker to show it (serving messages), then orders at most what was cancelled.
    virtual int WithdrawAndEntrust(IWithdrawAndEntrust* record) = 0;
    virtual int PreWithdrawal(IReqFuturesPreWithdrawals* request) = 0;  // of cash

    // Instructions, which somebody audits before they become orders.
    virtual int EntrustExt(FuturesOrder& order) = 0;  // with trade unit
    virtual int SendEntrustExt(IReqFuturesEntrust* request) = 0;
    virtual int SendWithdrawExt(IReqFuturesWithDraw* request) = 0;   // passes one
    virtual int SendWithdrawExt2(IReqFuturesWithDraw* request) = 0;  // takes one back
    virtual int DirectEntrust(FuturesOrder& order) = 0;              // with trade unit and direct number

    virtual int QueryHold(ICommQuery* query) = 0;
    virtual int QueryEntrust(ICommQuery* query) = 0;
    virtual int QueryEntrustAlt(ICommQuery* query) = 0;
    virtual int QueryDeal(ICommQuery* query) = 0;
    virtual int QueryDealAlt(ICommQuery* query) = 0;
    virtual int QueryBill(ICommQuery* query) = 0;

    // These four ask and tell the user by message boxes. The account may be gone when they return.
    virtual int QuickOrder(const CString& code, int bs, double price, int tickOffset, int hedgeType, int mode,
                           int64_t amount) = 0;
    virtual int ClosePosition(IFuturesHoldItem* hold, int withoutToday) = 0;  // both at the day's price limit
    virtual int ReversePosition(IFuturesHoldItem* hold) = 0;
    virtual int CloseAll() = 0;  // at the best prices of the other side; 0 when a position got no order
    virtual int WithdrawAll(CString& resultText) = 0;  // 0 when a cancellation failed

    // Hands, from the lists that the account holds. Where the trade unit is "", the last two sum up the units of the
    // checked trade codes.
    virtual int64_t GetMaxOpen(const CString& code, double price) = 0;
    virtual int64_t GetMaxOpenInUnit(const CString& code, double price, const CString& tradeUnit) = 0;
    virtual int64_t GetMaxOpenAmount(const CString& code, int, double price, const CString& tradeUnit) = 0;
    virtual int64_t GetMaxCloseAmount(const CString& code, int positionSide, int hedgeType, const CString& tradeUnit,
                                      int withoutToday) = 0;
};
