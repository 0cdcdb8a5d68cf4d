#include "marketdata/userdata/TradeableStockMgr.h"

#include "marketdata/reference/ServiceRequest.h"
#include "outside/identra/LoginAccount.h"

ITradeableStockMgr* ITradeableStockMgr::instance() {
    static auto* const manager = new TradeableStockMgr;  // never destroyed: threads ask until the very end
    return manager;
}

static common::Result askContest(const common::CodeID& code, bool& tradeable) {
    std::string user;
    ILoginAccount::instance()->GetAccountKey(user);
    Json::Value body;
    body["code"] = code.toString();
    body["type"] = code.type;
    const ServiceReply reply = askUserData("contest/check", user, std::move(body));
    if (reply.result.ok && !reply.data().isBool())
        return {false, "找不到数据内容！"};
    tradeable = reply.result.ok && reply.data().asBool();
    return reply.result;
}

TradeableStockMgr::TradeableStockMgr() : m_stocks(askContest, 0, 0) {}

bool TradeableStockMgr::searchStock(const common::CodeID& code) {
    bool tradeable = false;
    return m_stocks.get(code, tradeable).ok && tradeable;
}
