#pragma once

#include <memory>
#include <mutex>

#include "trade/Orderix.h"

class CAccountMng;
class CTradeBizEngine;
class CWndTrading;

class COrderixObj final : public IOrderixObj {
public:
    COrderixObj();

    void Destroy() override;
    void Shutdown() override;
    void ShutdownBizEngine() override;
    IAccountMng* GetAccountMng() override;
    IReqHeart* CreateReqHeart() override;
    int GetTradeConfigValue(int) override { return 0; }
    void PostTradingMsg(ITrading* trading) override;
    void PostAccountMsg(IAccount* account) override;
    void PostBizMsg(IAccount* account, int kind) override;
    void SetCustomWord(DWORD value) override { m_customWord = value; }
    DWORD GetCustomWord() override { return m_customWord; }
    void SetLoadExcel(ILoadExcel* excel) override { m_excel = excel; }
    ILoadExcel* GetLoadExcel() override;
    ITradeBizEngine* GetTradeBizEngine() override;
    ITradeArbitrageData* NewTradeArbitrageData() override;
    CSqlite3QueryData* NewSqlite3QueryData() override;
    IAnalogAccountList* GetAnalogAccountList() override;
    IInfoCenter* GetInfoCenter() override;
    ITradeProfitMonitor* GetTradeProfitMonitor() override;
    ITradePacketFilter* GetPacketFilter() override { return m_packetFilter.get(); }

private:
    ~COrderixObj() override;

    std::unique_ptr<CWndTrading> m_window;
    CAccountMng* m_accounts = nullptr;
    std::mutex m_engineLock;
    CTradeBizEngine* m_engine = nullptr;
    DWORD m_customWord = 0;
    ILoadExcel* m_excel = nullptr;
    std::shared_ptr<ILoadExcel> m_ownExcel;
    std::shared_ptr<IAnalogAccountList> m_analogAccounts;
    std::shared_ptr<IInfoCenter> m_infoCenter;
    std::shared_ptr<ITradeProfitMonitor> m_profitMonitor;
    std::shared_ptr<ITradePacketFilter> m_packetFilter;
};
