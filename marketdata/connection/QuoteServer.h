/*
 * Declares the session with one quote server as a PackageSession that knows this server's
 * messages. Callers request and subscribe under ids of their own through the public overrides;
 * packages for login, logout and subscriptions are made by private overrides that the base class
 * can call. Whatever arrives enters at onPackage(), which picks a handler by message number. Table
 * batches are kept by the caller's id under a mutex of their own, and clearRequest() drops them
 * together with the base class's requests.
 */
#pragma once

#include <map>
#include <mutex>
#include <string_view>

#include "marketdata/connection/LastQuoteTasks.h"
#include "marketdata/connection/PackageSession.h"
#include "marketdata/connection/TableBatch.h"
#include "marketdata/connection/WireReader.h"

namespace hqtcp {
// A declaration is enough, since the class is only named in a reference here; the users of this
// header need not include the generated messages.
class KlineIndexRsp;
}

// One session with one quote server: login (QuoteServer.cpp), history requests, subscriptions, table quotes, and what
// the server sends (QuoteServerHistory, -Subscriptions, -Tables, -Replies, -Indicators, -Reference.cpp).
class QuoteServer : public PackageSession {
public:
    using PackageSession::PackageSession;

    // Drawn from one counter for all sessions, starting at 0, and callable from any thread.
    int generateRequestID() override;
    // True for short-term data whatever the market; otherwise the market must be Shanghai,
    // Shenzhen or MARKET_OTHER and the type may hold only history, real-time and short-term bits.
    bool isSupportCode(const common::CodeID& code, common::QuoteDataType type) override;
    common::Result requestKlineData(int id, const common::KlineRequest& request) override;
    common::Result cancelKlineDataRequest(int id) override;
    common::Result requestTimeShareData(int id, const common::TimeShareRequest& request) override;
    common::Result cancelTimeShareDataRequest(int id) override;
    common::Result requestDealTickData(int id, const common::TimeShareRequest& request) override;
    common::Result cancelDealTickDataRequest(int id) override;
    common::Result requestCallactionData(int id, const common::TimeShareRequest& request) override;
    common::Result cancelCallactionDataRequest(int id) override;
    common::Result requestShortTermData(int id, const common::ShortTermRequest& request) override;
    common::Result cancelShortTermDataRequest(int id) override;
    common::Result subscribeKline(int id, const common::KlineSubscribe& subscription) override;
    common::Result unsubscribeKline(int id) override;
    common::Result subscribeTimeShare(int id, const common::TimeShareSubscribe& subscription) override;
    common::Result unsubscribeTimeShare(int id) override;
    common::Result subscribeRTableQuoteBatch(int id, const common::RTableQuoteSubscribe& subscription) override;
    common::Result unsubscribeRTableQuoteBatch(int id) override;
    common::Result subscribeDealTick(int id, const common::TimeShareSubscribe& subscription) override;
    common::Result unsubscribeDealTick(int id) override;
    common::Result subscribeCallAuction(int id, const common::TimeShareSubscribe& subscription) override;
    common::Result unsubscribeCallAuction(int id) override;
    common::Result subscribeAfterHours(int id, const common::AfterHoursQuoteSubscribe& subscription) override;
    common::Result unsubscribeAfterHours(int id) override;
    common::Result subscribeShortTerm(int id, const common::TimeShareSubscribe& subscription) override;
    common::Result unsubscribeShortTerm(int id) override;
    common::Result requestCostDistributionData(int id, const common::CostDistributionRequest& request) override;

    // On the status CodeProperty it first requests the classification; every status then goes on
    // to the base class, which an override further down must not leave out.
    void onStatus(common::StatusType status, const common::Result& result) override;

    // Bars and their indicators, on the thread "KlineIndicators".
    void doKlineIndicatorsTask(int requestId, const hqtcp::KlineIndexRsp& reply);

private:
    // Writes the package only when the result is ok. The token is copied behind the padded user
    // id, and the working copies are wiped before the return.
    common::Result makeLoginPackage(int requestId, const std::string& token, DataPackage& package) override;
    // Needs the user id again but no token; here too a failed result means that the package was
    // not written.
    common::Result makeLogoutPackage(int requestId, DataPackage& package) override;
    // The key alone decides this package, whereas the end package also draws a new request id.
    DataPackage makeBeginPackage(const SubscribeMessage& key) override;
    DataPackage makeEndPackage(const SubscribeMessage& key) override;
    DataPackage makeProbePackage() override;
    // Runs the base class's part first, then empties m_batches. The batches are let go after the
    // mutex is released, an order worth keeping when more is cleared here.
    void clearRequest() override;
    // The one way in for messages. The body is a view that owns nothing, so a handler that passes
    // work to another thread must hand over a copy or a decoded object.
    void onPackage(int message, int requestId, std::string_view body) override;
    // Ends in a status or, for code 403, in onLoginForbidden(). Only a body of two bytes is read
    // as a reply.
    void onLogin(std::string_view body);
    // Takes a code and 30 bytes of text and turns them into a refusal of the request. Code 403
    // also sets m_refreshToken.
    void onErrorInfo(int requestId, std::string_view body);

    // Requests
    common::Result requestOfCode(HistoryKind kind, uint16_t msgId, int id, const common::TimeShareRequest& request);
    common::Result cancelHistory(HistoryKind kind, int id);

    // Subscriptions
    common::Result subscribeCode(int id, const common::CodeID& code, uint16_t nType, int adjust,
                                 std::shared_ptr<common::QuoteDataCallBacker> callback);
    common::Result subscribe(const Subscriber& subscriber, SubscribeMessage& key, bool replayLatest);
    common::Result unsubscribe(int id);
    void replayLastPush(const Subscriber& subscriber, int serverRequestId);

    // Tables and repeated queries
    common::Result queryAfterHours(int id, const common::AfterHoursQuoteSubscribe& subscription);
    common::Result startQuery(const Subscriber& subscriber, const common::RTableQuoteSubscribe& subscription,
                              TableBatch::Query& query);
    common::Result subscribeRTableQuote(const Subscriber& subscriber, TableBatch::Query& query);
    void deliverPage(const Subscriber& subscriber);
    std::vector<common::TableQuote> mergeTableQuoteBatch(int id, int serverRequestId,
                                                         std::vector<common::TableQuote> rows);

    // Replies and pushes
    void onTableQuote(int requestId, std::string_view body, bool sorted);
    // Called for message 1011, whose trades come in answer to a request; pushes have their own way
    // in at onSubscribeData().
    void onDealTick(int requestId, std::string_view body);
    void onTimeShare(int requestId, std::string_view body);
    void onKline(int requestId, std::string_view body);
    void OnCallauction(int requestId, std::string_view body);
    void OnAfterHours(int requestId, std::string_view body);
    void OnShortTerm(int requestId, std::string_view body);
    // Called for message 1061; the matching reply to an unsubscription is 1071.
    void onSubscribe(int requestId, std::string_view body);
    void onUnsbscribe(int requestId, std::string_view body);
    // Called for message 1080, the pushes of running subscriptions.
    void onSubscribeData(int requestId, std::string_view body);
    // The reader comes by value, so what is read from the record here does not move the caller's
    // position.
    void onPushedRecord(const SubscribeMessage& key, WireReader record);
    void deliverRow(const SubscribeMessage& key, const common::TableQuote& row);

    // Cloud indicators and cost distribution
    void OnKlineIndicators(int requestId, std::string_view body);
    // Message 2041, the counterpart for minutes of 2011 for bars.
    void OnTimeShareData(int requestId, std::string_view body);
    // Message 2022, the push for bars; the one for minutes is 2052.
    void OnSubscribeKlineData(int requestId, std::string_view body);
    void OnSubscribeTimeShareData(int requestId, std::string_view body);
    void OnSubscribeIndicators(int requestId, std::string_view body, bool kline);    // replies 2021 and 2051
    void OnUnsubscribeIndicators(int requestId, std::string_view body, bool kline);  // replies 2031 and 2061
    void OnRequestCostDistributionData(int requestId, std::string_view body);

    // Reference data, which the server sends unasked after a login
    void onTimeRequest(std::string_view body);
    // Message 1181. Like the other reference data it is handed on without a request id, so no
    // caller's request can be matched to it.
    void OnCodeProperty(std::string_view body);
    void OnCodeMap(std::string_view body);
    void OnClassification(std::string_view body);
    void OnHolidays(std::string_view body);
    // Sent from onStatus() when the code properties are reported, so this part is asked for by the
    // session itself.
    void requestClassification();

    PendingLastQuotes m_lastQuotes;
    // Guards m_batches, and is held only briefly: clearRequest() swaps the map out under it and
    // destroys the content afterwards.
    std::mutex m_batchMutex;
    // Shared ownership lets a thread that copied the pointer finish with its batch after
    // clearRequest() has emptied the map.
    std::map<int, std::shared_ptr<TableBatch>> m_batches;  // by the caller's id
};
