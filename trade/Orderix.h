#pragma once

#include "platform/Types.h"

class CSqlite3QueryData;
class IAccount;
class IAccountMng;
class IAnalogAccountList;
class IInfoCenter;
class ILoadExcel;
class IReqHeart;
class ITradeArbitrageData;
class ITradeBizEngine;
class ITradePacketFilter;
class ITradeProfitMonitor;
class ITrading;

// "Orderix.OrderixObj": the way to everything of the trading core. It lives on the UI thread; posting, the account
// manager and the engine are for any thread. What a getter returns stays the core's.
class IOrderixObj {
public:
    virtual void Destroy() = 0;
    virtual void Shutdown() = 0;
    virtual void ShutdownBizEngine() = 0;  // nothing is posted from then on
    virtual IAccountMng* GetAccountMng() = 0;
    virtual IReqHeart* CreateReqHeart() = 0;
    virtual int GetTradeConfigValue(int value) = 0;
    virtual void PostTradingMsg(ITrading* trading) = 0;        // its callback is called on the UI thread
    virtual void PostAccountMsg(IAccount* account) = 0;        // its status has changed
    virtual void PostBizMsg(IAccount* account, int kind) = 0;  // an AccountChange
    virtual void SetCustomWord(DWORD value) = 0;
    virtual DWORD GetCustomWord() = 0;
    virtual void SetLoadExcel(ILoadExcel* excel) = 0;
    virtual ILoadExcel* GetLoadExcel() = 0;
    virtual ITradeBizEngine* GetTradeBizEngine() = 0;
    virtual ITradeArbitrageData* NewTradeArbitrageData() = 0;  // the caller's
    virtual CSqlite3QueryData* NewSqlite3QueryData() = 0;      // the caller's
    virtual IAnalogAccountList* GetAnalogAccountList() = 0;
    virtual IInfoCenter* GetInfoCenter() = 0;
    virtual ITradeProfitMonitor* GetTradeProfitMonitor() = 0;
    virtual ITradePacketFilter* GetPacketFilter() = 0;

protected:
    virtual ~IOrderixObj() = default;
};
