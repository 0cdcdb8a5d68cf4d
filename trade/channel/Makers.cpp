#include "trade/channel/Makers.h"

#include "trade/data/PacketFilter.h"
#include "trade/data/TradeDataCore.h"
#include "trade/logic/push/DlgPushData.h"
#include "trade/logic/base/InfoJournal.h"
#include "trade/logic/stock/StockBusinessLogic.h"
#include "trade/model/AccountLists.h"
#include "trade/model/ArbitrageData.h"

IBusinessLogic* NewStockLogic() {
    return new CStockBusinessLogic;
}

IBusinessLogic* NewFundLogic() {
    return nullptr;
}

IBusinessLogic* NewFuturesLogic() {
    return nullptr;
}

IBusinessLogic* NewPrependOrderLogic() {
    return nullptr;
}

IFundBiz* AsFundBiz(IBusinessLogic*) {
    return nullptr;
}

IFuturesBiz* AsFuturesBiz(IBusinessLogic*) {
    return nullptr;
}

IPrependOrderBiz* AsPrependOrderBiz(IBusinessLogic*) {
    return nullptr;
}

std::shared_ptr<ITradeDataCore> MakeTradeDataCore(IAccount& account) {
    return {new CTradeDataCore(&account), [](ITradeDataCore* core) { core->Destroy(); }};
}

std::shared_ptr<IBasketTradeMng> MakeBasketTradeMng(IAccount&) {
    return nullptr;
}

std::shared_ptr<ICombineTradeMng> MakeCombineTradeMng(IAccount&) {
    return nullptr;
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
    return nullptr;
}

std::shared_ptr<ITradeProfitMonitor> MakeProfitMonitor() {
    return nullptr;
}

ITradeArbitrageData* MakeArbitrageData() {
    return new CTradeArbitrageData;
}

CSqlite3QueryData* MakeSqlite3QueryData() {
    return nullptr;
}

void TellProfitMonitor(ITradeProfitMonitor*, IAccount*, int) {}

void RegisterWithInformation(IAccount&) {}

std::shared_ptr<IPushDialog> StartPushDialog(const CString& tokenAddress, const CString& token, const CString& host,
                                             const CString& port, const CString& user, const CString& terminal) {
    auto dialog = std::make_shared<CDlgPushData>();
    if (!dialog->Create(CDlgPushData::c_template))
        return nullptr;
    dialog->StartPush(tokenAddress, token, host, port, user, terminal);
    return dialog;
}
