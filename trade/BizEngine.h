#pragma once

class IAccount;
class IBusinessLogic;
class IFundBiz;
class IFuturesBiz;
class IPrependOrderBiz;
class IStockBiz;

// Option and margin logic come from outside; the trading core needs no more of them than of any business logic.
using IOptionBiz = IBusinessLogic;
using IRZRQBiz = IBusinessLogic;

// The business logic of all accounts, one object for each account and kind. What it hands out stays its own; null
// for a kind that does not fit the account's category.
class ITradeBizEngine {
public:
    virtual void Destroy() = 0;
    virtual void RemoveAccount(IAccount* account) = 0;
    virtual IBusinessLogic* GetBusinessLogic(IAccount* account) = 0;  // the main one; never made here
    virtual IStockBiz* GetStockBiz(IAccount* account) = 0;
    virtual IFuturesBiz* GetFuturesBiz(IAccount* account) = 0;
    virtual IFundBiz* GetFundBiz(IAccount* account) = 0;
    virtual IOptionBiz* GetOptionBiz(IAccount* account) = 0;
    virtual IRZRQBiz* GetRZRQBiz(IAccount* account) = 0;
    virtual IPrependOrderBiz* GetPrependOrderBiz(IAccount* account) = 0;
    virtual void SetCreateDisabled(bool disabled) = 0;
    // 0 added, 1 there is one already, -1 null, -2 the category does not fit
    virtual int RegisterFuturesBiz(IBusinessLogic* logic, IAccount* account) = 0;
    virtual int RegisterStockBiz(IBusinessLogic* logic, IAccount* account) = 0;
    virtual int RegisterFundBiz(IBusinessLogic* logic, IAccount* account) = 0;
    virtual int RegisterOptionBiz(IBusinessLogic* logic, IAccount* account) = 0;
    virtual int RegisterRZRQBiz(IBusinessLogic* logic, IAccount* account) = 0;
    virtual void BroadcastToStockBiz(int pushSwitch, int ignored = 0) = 0;
    void Reserved(int, int) {}

protected:
    virtual ~ITradeBizEngine() = default;
};
