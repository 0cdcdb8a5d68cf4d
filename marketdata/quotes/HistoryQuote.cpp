#include "marketdata/quotes/HistoryQuote.h"

#include "marketdata/IConnectServer.h"
#include "marketdata/Log.h"

using common::Result;

namespace {

const Result NO_CODE{false, "证券代码有误", 0};

}  // namespace

std::shared_ptr<IHistoryQuote> IHistoryQuote::instance() {
    return HistoryQuote::instance();
}

std::shared_ptr<HistoryQuote> HistoryQuote::instance() {
    static const std::shared_ptr<HistoryQuote> service = [] {
        auto created = std::make_shared<HistoryQuote>();
        created->init();
        theLog.Info("初始化完成");
        return created;
    }();
    return service;
}

Result HistoryQuote::init() {
    IConnectServer::instance()->registerStatusCallBacker(shared_from_this());
    return {};
}

Result HistoryQuote::release() {
    IConnectServer::instance()->unregisterStatusCallBacker(shared_from_this());
    m_routes.Clear();
    return {};
}

int HistoryQuote::generateRequestID() {
    return m_nextId.fetch_add(2);
}

template <class Request>
Result HistoryQuote::Ask(int id, const Request& request, Result (IQuoteServer::*ask)(int, const Request&),
                         Result (IQuoteServer::*cancel)(int), bool triesOthers) {
    QuoteRoutes::Wish wish;
    if constexpr (requires { request.code; })
        wish.code = request.code;
    else
        wish.type = common::QuoteDataType_ShortTerm;
    wish.callback = request.callback;
    wish.cancel = cancel;
    wish.triesOthers = triesOthers;
    wish.send = [request, ask](IQuoteServer& session, int sessionId, const QuoteRoutes::Callback& relay) {
        Request own = request;
        own.callback = relay;
        return (session.*ask)(sessionId, own);
    };
    return m_routes.Open(id, wish, shared_from_this());
}

Result HistoryQuote::requestKlineData(int id, const common::KlineRequest& request) {
    if (request.begin > request.end)
        return {false, "申请日期有误", 0};
    if (request.code.code.empty())
        return NO_CODE;
    return Ask(id, request, &IQuoteServer::requestKlineData, &IQuoteServer::cancelKlineDataRequest);
}

Result HistoryQuote::requestTimeShareData(int id, const common::TimeShareRequest& request) {
    theLog.Debug("HistoryQuote：requestTimeShareData：RequestID[%d],code[%s]", id, request.code.toString());
    if (request.code.code.empty())
        return NO_CODE;
    const Result result =
        Ask(id, request, &IQuoteServer::requestTimeShareData, &IQuoteServer::cancelTimeShareDataRequest, true);
    if (!result.ok)
        theLog.Error("HistoryQuote：requestTimeShareData：RequestID[%d],error[%s]", id, result.message);
    return result;
}

Result HistoryQuote::requestDealTickData(int id, const common::TimeShareRequest& request) {
    if (request.code.code.empty())
        return NO_CODE;
    return Ask(id, request, &IQuoteServer::requestDealTickData, &IQuoteServer::cancelDealTickDataRequest);
}

Result HistoryQuote::requestCallactionData(int id, const common::TimeShareRequest& request) {
    if (request.code.code.empty())
        return NO_CODE;
    return Ask(id, request, &IQuoteServer::requestCallactionData, &IQuoteServer::cancelCallactionDataRequest);
}

Result HistoryQuote::requestShortTermData(int id, const common::ShortTermRequest& request) {
    return Ask(id, request, &IQuoteServer::requestShortTermData, &IQuoteServer::cancelShortTermDataRequest);
}

Result HistoryQuote::requestCostDistributionData(int id, const common::CostDistributionRequest& request) {
    return Ask(id, request, &IQuoteServer::requestCostDistributionData,
               static_cast<Result (IQuoteServer::*)(int)>(nullptr));
}

void HistoryQuote::onHistoryKline(int id, const Result& result, std::vector<common::KlineBar>& bars,
                                  IndicatorMap& indicators) {
    const QuoteRoutes::Receiver receiver = m_routes.Take(id);
    if (receiver.callback)
        receiver.callback->onHistoryKline(receiver.id, result, bars, indicators);
}

void HistoryQuote::onHistoryTimeShare(int id, const Result& result, std::vector<common::TimeSharePoint>& points,
                                      IndicatorMap& indicators) {
    theLog.Debug("HistoryQuote：收到历史分时数据回调：RequestID[%d],Ret[%s],data[%d]", id, result.message,
                 points.size());
    const QuoteRoutes::Receiver receiver = m_routes.Take(id);
    if (receiver.callback)
        receiver.callback->onHistoryTimeShare(receiver.id, result, points, indicators);
    else
        theLog.Error("HistoryQuote 未匹配-收到的历史分时数据回调：RequestID[%d]", id);
}

void HistoryQuote::onHistoryDealTick(int id, const Result& result, std::vector<common::DealTick>& ticks) {
    const QuoteRoutes::Receiver receiver = m_routes.Take(id);
    if (receiver.callback)
        receiver.callback->onHistoryDealTick(receiver.id, result, ticks);
}

void HistoryQuote::onHistoryCallaction(int id, const Result& result, std::vector<common::CallAuctionItem>& items) {
    const QuoteRoutes::Receiver receiver = m_routes.Take(id);
    if (receiver.callback)
        receiver.callback->onHistoryCallaction(receiver.id, result, items);
}

void HistoryQuote::onHistoryShortTerm(int id, const Result& result, std::vector<common::ShortTermItem>& items) {
    const QuoteRoutes::Receiver receiver = m_routes.Take(id);
    if (receiver.callback)
        receiver.callback->onHistoryShortTerm(receiver.id, result, items);
}

void HistoryQuote::onHistoryCostDistribution(int id, const Result& result, const common::CostDistribution& costs) {
    const QuoteRoutes::Receiver receiver = m_routes.Take(id);
    if (receiver.callback)
        receiver.callback->onHistoryCostDistribution(receiver.id, result, costs);
}

void HistoryQuote::onStatus(common::StatusType status, const Result& result, int serverId) {
    if (m_routes.IsReadyAgain(status, result, serverId))
        m_routes.Renew(serverId, shared_from_this());
}
