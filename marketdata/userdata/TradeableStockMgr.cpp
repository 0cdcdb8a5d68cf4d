#include "marketdata/ITradeableStockMgr.h"
#include "marketdata/reference/FigureCache.h"
#include "marketdata/reference/ServiceRequest.h"
#include "outside/identra/LoginAccount.h"

namespace {

common::Result askContest(const common::CodeID& code, bool& tradeable) {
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

// An answer holds for the day, a failure for nothing.
class TradeableStockMgr : public ITradeableStockMgr {
public:
    bool searchStock(const common::CodeID& code) override {
        bool tradeable = false;
        return m_stocks.get(code, tradeable).ok && tradeable;
    }

private:
    FigureCache<bool> m_stocks{askContest, 0, 0};
};

}  // namespace

ITradeableStockMgr* ITradeableStockMgr::instance() {
    static auto* const manager = new TradeableStockMgr;
    return manager;
}
