#include "marketdata/quotes/HistoryQuote.h"

#include "marketdata/Log.h"
#include "marketdata/connection/Refusals.h"
#include "marketdata/quotes/RealTimeQuote.h"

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
    RealTimeQuote::instance();  // listens to the sessions for both
    return {};
}

Result HistoryQuote::release() {
    m_wishes.Clear();
    sites::AwaitPosted();
    return {};
}

int HistoryQuote::generateRequestID() {
    return m_nextId.fetch_add(2);
}

template <class Answer, class Request>
Result HistoryQuote::Ask(int id, const Request& request, Result (IQuoteServer::*ask)(int, const Request&),
                         Result (IQuoteServer::*cancel)(int)) {
    QuoteWishes::Wish wish;
    if constexpr (requires { request.code; })
        wish.code = request.code;
    else
        wish.type = common::QuoteDataType_ShortTerm;
    wish.callback = request.callback;
    wish.cancel = cancel;
    wish.noData = []() -> common::QuoteRecord {
        if constexpr (std::is_same_v<Answer, common::SharedCosts>)
            return std::make_shared<const common::CostDistribution>();
        else
            return Answer();
    };
    wish.send = [request, ask](IQuoteServer& session, int sessionId, const QuoteWishes::Callback& relay) {
        Request own = request;
        own.callback = relay;
        return (session.*ask)(sessionId, own);
    };
    return m_wishes.Open(id, wish, shared_from_this());
}

Result HistoryQuote::requestKlineData(int id, const common::KlineRequest& request) {
    if (request.begin > request.end)
        return badDate();
    if (request.code.code.empty())
        return NO_CODE;
    return Ask<common::HistoryBars>(id, request, &IQuoteServer::requestKlineData,
                                    &IQuoteServer::cancelKlineDataRequest);
}

Result HistoryQuote::requestTimeShareData(int id, const common::TimeShareRequest& request) {
    theLog.Debug("HistoryQuote：requestTimeShareData：RequestID[%d],code[%s]", id, request.code.toString());
    if (request.code.code.empty())
        return NO_CODE;
    const Result result = Ask<common::HistoryMinutes>(id, request, &IQuoteServer::requestTimeShareData,
                                                      &IQuoteServer::cancelTimeShareDataRequest);
    if (!result.ok)
        theLog.Error("HistoryQuote：requestTimeShareData：RequestID[%d],error[%s]", id, result.message);
    return result;
}

Result HistoryQuote::requestDealTickData(int id, const common::TimeShareRequest& request) {
    if (request.code.code.empty())
        return NO_CODE;
    return Ask<std::vector<common::DealTick>>(id, request, &IQuoteServer::requestDealTickData,
                                              &IQuoteServer::cancelDealTickDataRequest);
}

Result HistoryQuote::requestCallactionData(int id, const common::TimeShareRequest& request) {
    if (request.code.code.empty())
        return NO_CODE;
    return Ask<std::vector<common::CallAuctionItem>>(id, request, &IQuoteServer::requestCallactionData,
                                                     &IQuoteServer::cancelCallactionDataRequest);
}

Result HistoryQuote::requestShortTermData(int id, const common::ShortTermRequest& request) {
    return Ask<std::vector<common::ShortTermItem>>(id, request, &IQuoteServer::requestShortTermData,
                                                   &IQuoteServer::cancelShortTermDataRequest);
}

Result HistoryQuote::requestCostDistributionData(int id, const common::CostDistributionRequest& request) {
    return Ask<common::SharedCosts>(id, request, &IQuoteServer::requestCostDistributionData,
                                    static_cast<Result (IQuoteServer::*)(int)>(nullptr));
}

// A failure is told, but the wish stays and is sent again.
void HistoryQuote::onQuote(int id, const Result& result, common::QuoteRecord& record) {
    const QuoteWishes::Receiver receiver = result.ok ? m_wishes.Take(id) : m_wishes.Find(id);
    if (const auto* minutes = std::get_if<common::HistoryMinutes>(&record)) {
        theLog.Debug("HistoryQuote：收到历史分时数据回调：RequestID[%d],Ret[%s],data[%d]", id, result.message,
                     minutes->points.size());
        if (!receiver.callback)
            theLog.Error("HistoryQuote 未匹配-收到的历史分时数据回调：RequestID[%d]", id);
    }
    receiver.Give(result, record);
}
