/*
 * Describes the sites a client can connect to and the sessions held with them. IServer covers the
 * life of a session: setting up, connecting, its state and release. IQuoteServer adds one-time
 * requests and lasting subscriptions: the caller draws an id from generateRequestID, passes it
 * with the request, and names it again to cancel or unsubscribe. The Result returned at once
 * concerns the call itself, while the quotes come later through a QuoteDataCallBacker under the
 * same id.
 */
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>

#include "common/Connection.h"
#include "common/Kline.h"
#include "common/TableQuote.h"
#include "common/TimeShare.h"

namespace common {

// The family of a session, and the section of the server list that names it.
enum ServerLabel : int32_t {
    ServerLabel_All = 0,
    // These numbers differ from QuoteServerInfo::type: a message server is 2 here but 3 there,
    // market analysis 3 here but 4 there. Do not cast one to the other.
    ServerLabel_Quote = 1,
    ServerLabel_Message = 2,
    ServerLabel_MarketAnalysis = 3,
};

// What a quote session can deliver, as bits.
enum QuoteDataType : int32_t {
    // One bit each, so a set fits one integer: history with real time is 1 | 2 = 3, and 3 & 8 = 0
    // tells that short-term events are not in it.
    QuoteDataType_History = 1,
    QuoteDataType_RealTime = 2,
    QuoteDataType_Extended = 4,
    QuoteDataType_ShortTerm = 8,
};

// One site of the server list.
struct QuoteServerInfo {
    int32_t type = 0;  // 0 quote, 1 block quote, 2 extended market, 3 message, 4 market analysis
    bool defaultConnect = false;
    // Atomic, so one thread may read it while another changes it; the other fields have no such
    // protection. An atomic cannot be copied, which is why the copy operations below are written
    // by hand.
    std::atomic<bool> connected{false};
    int32_t serverId = 0;
    int32_t dataType = 0;
    int32_t heartBeat = 0;  // milliseconds
    int32_t port = 0;
    std::string ip;
    std::string name;

    QuoteServerInfo() = default;
    // The default member values are set first, so the assignment works on a complete object.
    QuoteServerInfo(const QuoteServerInfo& other) { *this = other; }
    // A field added to the struct must be added here as well, or copies silently keep its old or
    // default value.
    QuoteServerInfo& operator=(const QuoteServerInfo& other) {
        type = other.type;
        defaultConnect = other.defaultConnect;
        // The copy gets the state of this moment and does not follow later changes of the
        // original.
        connected = other.connected.load();
        serverId = other.serverId;
        dataType = other.dataType;
        heartBeat = other.heartBeat;
        port = other.port;
        ip = other.ip;
        name = other.name;
        return *this;
    }
};

}  // namespace common

// The session with any server.
class __attribute__((visibility("default"))) IServer {
public:
    // Virtual, unlike the destructors of the callback interfaces, so a session may be deleted
    // through a pointer to IServer.
    virtual ~IServer() = default;
    virtual const common::QuoteServerInfo& getServerInfo() = 0;
    virtual common::ServerLabel getServerLabel() const = 0;
    virtual void registerStatusCallBacker(std::shared_ptr<common::StatusCallBacker> receiver) = 0;
    virtual void unregisterStatusCallBacker(std::shared_ptr<common::StatusCallBacker> receiver) = 0;
    virtual common::Result init() = 0;
    // The default does nothing and returns a Result with ok = true, so success does not prove that
    // anything was reset.
    virtual common::Result reset() { return {}; }
    virtual common::Result release() = 0;
    virtual common::Result connect() = 0;
    virtual common::Result disconnect() = 0;
    virtual bool isConnect() = 0;
};

// A session that carries quotes. The int of each operation is the caller's id, from generateRequestID. Those with an
// empty body are what some servers do not have.
class __attribute__((visibility("default"))) IQuoteServer : public IServer {
public:
    virtual int generateRequestID() = 0;
    virtual bool isSupportCode(const common::CodeID& code, common::QuoteDataType type) = 0;
    virtual common::Result requestKlineData(int id, const common::KlineRequest& request) = 0;
    virtual common::Result cancelKlineDataRequest(int id) = 0;
    virtual common::Result requestTimeShareData(int id, const common::TimeShareRequest& request) = 0;
    virtual common::Result cancelTimeShareDataRequest(int id) = 0;
    virtual common::Result requestDealTickData(int id, const common::TimeShareRequest& request) = 0;
    virtual common::Result cancelDealTickDataRequest(int id) = 0;
    // Without an override the request is dropped, its callback stays silent and the Result is
    // still ok. Do not wait for data on the strength of that Result alone.
    virtual common::Result requestCallactionData(int, const common::TimeShareRequest&) { return {}; }
    virtual common::Result cancelCallactionDataRequest(int) { return {}; }
    virtual common::Result requestShortTermData(int, const common::ShortTermRequest&) { return {}; }
    virtual common::Result cancelShortTermDataRequest(int) { return {}; }
    virtual common::Result subscribeKline(int id, const common::KlineSubscribe& subscription) = 0;
    virtual common::Result unsubscribeKline(int id) = 0;
    virtual common::Result subscribeTimeShare(int id, const common::TimeShareSubscribe& subscription) = 0;
    virtual common::Result unsubscribeTimeShare(int id) = 0;
    virtual common::Result subscribeRTableQuoteBatch(int id, const common::RTableQuoteSubscribe& subscription) = 0;
    virtual common::Result unsubscribeRTableQuoteBatch(int id) = 0;
    virtual common::Result subscribeDealTick(int id, const common::TimeShareSubscribe& subscription) = 0;
    virtual common::Result unsubscribeDealTick(int id) = 0;
    virtual common::Result subscribeCallAuction(int, const common::TimeShareSubscribe&) { return {}; }
    virtual common::Result unsubscribeCallAuction(int) { return {}; }
    virtual common::Result subscribeAfterHours(int, const common::AfterHoursQuoteSubscribe&) { return {}; }
    virtual common::Result unsubscribeAfterHours(int) { return {}; }
    virtual common::Result subscribeShortTerm(int, const common::TimeShareSubscribe&) { return {}; }
    virtual common::Result unsubscribeShortTerm(int) { return {}; }
    // The only request here without a matching cancel.
    virtual common::Result requestCostDistributionData(int, const common::CostDistributionRequest&) { return {}; }
};

// Called by the maintenance thread on every round.
class __attribute__((visibility("default"))) IMaintainTask {
public:
    // Runs on the maintenance thread, so a body that blocks delays its whole round, and state
    // shared with other threads needs a lock.
    virtual void doMaintainTask() = 0;

protected:
    ~IMaintainTask() = default;
};
