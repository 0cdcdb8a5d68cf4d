#pragma once

#include <atomic>
#include <map>
#include <mutex>
#include <vector>

#include "trade/BizEngine.h"

class CTradeBizEngine final : public ITradeBizEngine {
public:
    void Destroy() override;
    void RemoveAccount(IAccount* account) override;
    IBusinessLogic* GetBusinessLogic(IAccount* account) override;
    IStockBiz* GetStockBiz(IAccount* account) override;
    IFuturesBiz* GetFuturesBiz(IAccount* account) override;
    IFundBiz* GetFundBiz(IAccount* account) override;
    IOptionBiz* GetOptionBiz(IAccount* account) override { return Get(account, Option); }
    IRZRQBiz* GetRZRQBiz(IAccount* account) override { return Get(account, Margin); }
    IPrependOrderBiz* GetPrependOrderBiz(IAccount* account) override;
    void SetCreateDisabled(bool disabled) override { m_createDisabled = disabled; }
    int RegisterFuturesBiz(IBusinessLogic* logic, IAccount* account) override { return Add(logic, account, Futures); }
    int RegisterStockBiz(IBusinessLogic* logic, IAccount* account) override { return Add(logic, account, Stock); }
    int RegisterFundBiz(IBusinessLogic* logic, IAccount* account) override { return Add(logic, account, Fund); }
    int RegisterOptionBiz(IBusinessLogic* logic, IAccount* account) override { return Add(logic, account, Option); }
    int RegisterRZRQBiz(IBusinessLogic* logic, IAccount* account) override { return Add(logic, account, Margin); }
    void BroadcastToStockBiz(int pushSwitch, int ignored) override;

    enum Kind { Fund = 1, Stock, Futures, Margin, Option, PrependOrder };
    IBusinessLogic* Get(IAccount* account, Kind kind);  // made, where its kind is made here

private:
    static int KeyOf(IAccount& account, Kind kind);
    IBusinessLogic* Find(int key);
    int Add(IBusinessLogic* logic, IAccount* account, Kind kind);
    std::vector<int> Keys();
    void Remove(int key);

    std::mutex m_lock;
    std::map<int, IBusinessLogic*> m_objects;  // one reference each
    std::atomic<bool> m_createDisabled{false};
};
