#pragma once

#include <memory>

#include "platform/text/CString.h"

class CSqlite3QueryData;
class IAccount;
class IAnalogAccountList;
class IBasketTradeMng;
class IBusinessLogic;
class ICombineTradeMng;
class IInfoCenter;
class ILoadExcel;
class ITradeArbitrageData;
class ITradeDataCore;
class ITradePacketFilter;
class ITradeProfitMonitor;

// The one place where the trading core names the classes of the data model and of the business logic.
// Each shared pointer ends its object in that object's own way.

// With one reference, the caller's.
IBusinessLogic* NewStockLogic();
IBusinessLogic* NewFundLogic();
IBusinessLogic* NewFuturesLogic();
IBusinessLogic* NewPrependOrderLogic();

std::shared_ptr<ITradeDataCore> MakeTradeDataCore(IAccount& account);
std::shared_ptr<IBasketTradeMng> MakeBasketTradeMng(IAccount& account);  // both initialised
std::shared_ptr<ICombineTradeMng> MakeCombineTradeMng(IAccount& account);

std::shared_ptr<ITradePacketFilter> MakePacketFilter();
std::shared_ptr<IAnalogAccountList> MakeAnalogAccountList();
std::shared_ptr<IInfoCenter> MakeInfoCenter();
std::shared_ptr<ILoadExcel> MakeLoadExcel();
std::shared_ptr<ITradeProfitMonitor> MakeProfitMonitor();
ITradeArbitrageData* MakeArbitrageData();
CSqlite3QueryData* MakeSqlite3QueryData();

void TellProfitMonitor(ITradeProfitMonitor* monitor, IAccount* account, int kind);

// The hidden window that fetches pushed information, as the account manager holds it.
class IPushDialog {
public:
    virtual CString GetToken() = 0;

protected:
    ~IPushDialog() = default;
};

std::shared_ptr<IPushDialog> StartPushDialog(const CString& tokenAddress, const CString& token, const CString& host,
                                             const CString& port, const CString& user, const CString& terminal);
