#pragma once

#include <atomic>
#include <mutex>
#include <string_view>

#include "marketdata/connection/AnswerWatch.h"
#include "marketdata/connection/HistoryRequests.h"
#include "marketdata/connection/PackageReceiver.h"
#include "marketdata/connection/QuestionQueue.h"
#include "marketdata/connection/ServerSession.h"
#include "marketdata/connection/SubscriptionTable.h"
#include "marketdata/connection/TimingQueries.h"

// The session with a server that speaks our packages: connection, heartbeat, login, and the tables of what is asked
// of it. What is asked and answered is up to the classes made of it. Held by a shared_ptr.
//
// After a lost connection the session logs in again and forgets everything that was asked of it: whoever asked does
// so anew when the session reports itself ready.
class PackageSession : public ServerSession<IQuoteServer, PackageSession> {
public:
    explicit PackageSession(const common::QuoteServerInfo& info, int closedInterval = TimingQueries::c_closedInterval);

    common::ServerLabel getServerLabel() const override { return common::ServerLabel_Quote; }
    common::Result reset() override;
    common::Result connect() override;
    common::Result disconnect() override;

    void onData(const char* data, int length) override;
    void onStatus(common::StatusType status, const common::Result& result) override;
    void doMaintainTask() override;  // watches for silence, and sends what is due again

protected:
    virtual common::Result makeLoginPackage(int requestId, const std::string& token, DataPackage& package) = 0;
    virtual common::Result makeLogoutPackage(int requestId, DataPackage& package) = 0;
    virtual DataPackage makeBeginPackage(const SubscribeMessage& key) = 0;
    virtual DataPackage makeEndPackage(const SubscribeMessage& key) = 0;
    virtual DataPackage makeProbePackage() = 0;  // the smallest question that gets an answer
    virtual void clearRequest();
    virtual void onPackage(int message, int requestId, std::string_view body) = 0;

    // A login refused with 403: the token has run out.
    void onLoginForbidden();
    // The server's answer to a request that it does not serve, the login among them.
    void onRefusal(int requestId, const common::Result& refusal);
    common::Result sendPackage(const DataPackage& package);
    bool isAsked(HistoryKind kind, int id) const;  // it waits, or its answer may be under way
    common::Result requestHistory(HistoryKind kind, int id, std::shared_ptr<common::QuoteDataCallBacker> callback,
                                  const DataPackage& package, common::Urgency urgency = common::Urgency::Awaited);
    common::Result insertTimingQuery(const Subscriber& subscriber, DataPackage package,
                                     common::Urgency urgency = common::Urgency::Awaited);

    std::atomic<bool> m_loggedIn{false};  // requests are taken
    HistoryRequests m_history;
    TimingQueries m_timingQueries;
    SubscriptionTable m_subscriptions;
    // Held from a change of the subscriptions until the server is told: an end must not overtake the next beginning.
    std::mutex m_subscribeMutex;

private:
    common::Result login() override;
    common::Result startHeartbeat() override;
    void closeConnection() override;
    void logout();
    void leaveSilentServer();
    void subscribeRefusedAgain();
    common::Result ask(const DataPackage& package);  // an answer is due
    common::Result askNext();                        // what waits for its turn and is still wanted
    void decodePackage(const Package& package);

    PackageReceiver m_receiver;
    AnswerWatch m_watch;
    QuestionQueue m_questions{m_watch};
    std::atomic<int> m_sendings{0};  // under way
    std::atomic<int> m_loginRequestId{-1};
    std::atomic<int> m_forbiddenLogins{0};  // in a row
};
