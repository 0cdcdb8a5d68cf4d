#pragma once

#include <cstdint>

#include "app/NotifyMng.h"
#include "platform/text/CString.h"

class IAccount;
class IBaseParam;
class ICommQuery;
class IDataList;
class IReqBankStockTransfer;
class IReqChangePassword;
class IReqModifyUserInfo;
class IReqQueryBank;
class IReqQueryStockAccount;
class IReqQueryUserInfo;
class IStockAccountList;

// A field of every order and transfer, and of the broker's rows and pushes of it: the broker takes a mark once.
inline constexpr char c_orderMarkField[] = "order_mark";
// The result code of an order that left this machine and got no answer: the broker may have it or not.
inline constexpr char c_inDoubtCode[] = "-2";
// Stands for the entrust number of a batch row in doubt, with the row's mark behind it.
inline constexpr char c_inDoubtPrefix[] = "?";

// How AllocateEntrustAmount shares an amount out.
enum AllocateMode { AllocateMode_Even = 0, AllocateMode_ByRatio = 1, AllocateMode_ByBalance = 2 };

// What the stock, fund, futures and conditional-order logic of an account have in common. Operations answer 1 or 0 and
// leave the reason in the request. A request with a notify target is only sent; the target gets it, and owns it, when
// it is finished. A query that was answered from a cache holds a reference of its own: release every request with 1.
class IBusinessLogic : public virtual IInterface {
public:
    virtual void SetAccount(IAccount* account) = 0;
    virtual int Execute(ICommQuery* query) = 0;
    virtual int QueryStockAccount(IReqQueryStockAccount* query) = 0;  // cached
    virtual int ExecuteEx(ICommQuery* query) = 0;
    virtual IBaseParam* CreateRequest(int requestNo) = 0;
    virtual int ExecuteQuery(ICommQuery* query) = 0;
    virtual int QueryBank(IReqQueryBank* query) = 0;  // cached
    virtual int BankStockTransfer(IReqBankStockTransfer* request) = 0;
    virtual int ChangePassword(IReqChangePassword* request) = 0;
    virtual int QueryUserInfo(IReqQueryUserInfo* query) = 0;  // cached
    virtual int ModifyUserInfo(IReqModifyUserInfo* request) = 0;
    // No request under way tells this target any more.
    virtual void RemoveNotifyWindow(HWND window) = 0;
    virtual void RemoveNotifyCallback(IVQNotify* callback) = 0;
    // After each login, on the UI thread: the pushes start a second later.
    virtual int StartTimer() = 0;
    virtual IDataList* CreateDataList() = 0;
    // Shares `total` out over the checked accounts, in whole units, into their entrust amounts. `capField` names a
    // field that limits each account, "" none; `distributeRest` also places what is less than a unit.
    virtual void AllocateEntrustAmount(IStockAccountList* accounts, int64_t total, int unit, int divisor, int mode,
                                       const CString& capField, bool distributeRest) = 0;
};
