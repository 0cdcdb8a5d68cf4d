#include "trade/channel/Makers.h"

#include "trade/Account.h"
#include "trade/Sqlite3QueryData.h"
#include "trade/data/PacketFilter.h"
#include "trade/data/TradeDataCore.h"
#include "trade/logic/base/InfoJournal.h"
#include "trade/logic/basket/BasketTradeMng.h"
#include "trade/logic/combine/CombineTradeMng.h"
#include "trade/logic/fund/FundBusinessLogic.h"
#include "trade/logic/futures/FuturesBusinessLogic.h"
#include "trade/logic/monitor/TradeProfitMonitor.h"
#include "trade/logic/prepend/PrependOrderLogic.h"
#include "trade/logic/push/DlgPushData.h"
#include "trade/logic/spreadsheet/ExcelRWFile.h"
#include "trade/logic/stock/StockBusinessLogic.h"
#include "trade/model/AccountLists.h"
#include "trade/model/ArbitrageData.h"

IBusinessLogic* NewStockLogic() {
    return new CStockBusinessLogic;
}

IBusinessLogic* NewFundLogic() {
    return new CFundBusinessLogic;
}

IBusinessLogic* NewFuturesLogic() {
    return new CFuturesBusinessLogic;
}

IBusinessLogic* NewPrependOrderLogic() {
    return new CPrependOrderBiz;
}

std::shared_ptr<ITradeDataCore> MakeTradeDataCore(IAccount& account) {
    return {new CTradeDataCore(&account), [](ITradeDataCore* core) { core->Destroy(); }};
}

std::shared_ptr<IBasketTradeMng> MakeBasketTradeMng(IAccount& account) {
    if (account.GetFundAccount().IsEmpty())  // it names the database, and comes with the login
        return nullptr;
    Held<IBasketTradeMng> baskets(new CBasketTradeMng(account));
    baskets->Init();
    return baskets;
}

std::shared_ptr<ICombineTradeMng> MakeCombineTradeMng(IAccount& account) {
    Held<ICombineTradeMng> combinations(new CCombineTradeMng(account));
    combinations->Init();
    return combinations;
}

std::shared_ptr<ITradePacketFilter> MakePacketFilter() {
    return std::make_shared<CTradePacketFilter>();
}

std::shared_ptr<IAnalogAccountList> MakeAnalogAccountList() {
    return Held<IAnalogAccountList>(new CAnalogAccountList);
}

std::shared_ptr<IInfoCenter> MakeInfoCenter() {
    return Held<IInfoCenter>(new CInfoCenter);
}

std::shared_ptr<ILoadExcel> MakeLoadExcel() {
    return std::make_shared<ExcelRWFile>();
}

std::shared_ptr<ITradeProfitMonitor> MakeProfitMonitor() {
    return std::make_shared<CTradeProfitMonitor>();
}

ITradeArbitrageData* MakeArbitrageData() {
    return new CTradeArbitrageData;
}

CSqlite3QueryData* MakeSqlite3QueryData() {
    return new CSqlite3QueryData;
}

void TellProfitMonitor(ITradeProfitMonitor* monitor, IAccount* account, int kind) {
    static_cast<CTradeProfitMonitor*>(monitor)->OnAccountChanged(account, kind);
}

std::shared_ptr<IPushDialog> StartPushDialog(const CString& tokenAddress, const CString& token, const CString& host,
                                             const CString& port, const CString& user, const CString& terminal) {
    auto dialog = std::make_shared<CDlgPushData>();
    if (!dialog->Create(CDlgPushData::c_template))
        return nullptr;
    dialog->StartPush(tokenAddress, token, host, port, user, terminal);
    return dialog;
}
