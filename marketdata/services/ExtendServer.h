#pragma once

#include <atomic>
#include <map>
#include <mutex>
#include <optional>

#include "common/QuoteDataCallBacker.h"
#include "common/Server.h"
#include "marketdata/connection/StatusListeners.h"
#include "marketdata/services/ExtendService.h"

// The session with the extended-market service, which serves the program's own index family. There is no connection
// and nothing is pushed: history is asked for by pool tasks, live data every three seconds by one of them. The service
// has one index, so all subscribers get the same.
class ExtendServer : public IQuoteServer, public IMaintainTask, public std::enable_shared_from_this<ExtendServer> {
public:
    explicit ExtendServer(const common::QuoteServerInfo& info) : m_info(info), m_service(info.ip) {}

    const common::QuoteServerInfo& getServerInfo() override { return m_info; }
    common::ServerLabel getServerLabel() const override { return common::ServerLabel_Quote; }
    void registerStatusCallBacker(std::shared_ptr<common::StatusCallBacker> receiver) override;
    void unregisterStatusCallBacker(std::shared_ptr<common::StatusCallBacker> receiver) override;
    common::Result init() override;
    common::Result release() override;
    common::Result connect() override;
    common::Result disconnect() override;
    bool isConnect() override { return m_info.connected; }

    int generateRequestID() override;  // 0, 1, 2, ...
    bool isSupportCode(const common::CodeID& code, common::QuoteDataType type) override;

    // A task that is queued answers also after its request was cancelled.
    common::Result requestKlineData(int id, const common::KlineRequest& request) override;
    common::Result cancelKlineDataRequest(int) override { return {}; }
    common::Result requestTimeShareData(int id, const common::TimeShareRequest& request) override;
    common::Result cancelTimeShareDataRequest(int) override { return {}; }
    common::Result requestDealTickData(int id, const common::TimeShareRequest& request) override;
    common::Result cancelDealTickDataRequest(int) override { return {}; }

    common::Result subscribeTimeShare(int id, const common::TimeShareSubscribe& subscription) override;
    common::Result unsubscribeTimeShare(int id) override;
    common::Result subscribeDealTick(int id, const common::TimeShareSubscribe& subscription) override;
    common::Result unsubscribeDealTick(int id) override;
    common::Result subscribeRTableQuoteBatch(int id, const common::RTableQuoteSubscribe& subscription) override;
    common::Result unsubscribeRTableQuoteBatch(int id) override;

    common::Result subscribeKline(int id, const common::KlineSubscribe& subscription) override;
    common::Result unsubscribeKline(int id) override;

    void doMaintainTask() override;

private:
    using Callback = std::shared_ptr<common::QuoteDataCallBacker>;
    using Subscribers = std::map<int, Callback>;
    struct Bars {
        Subscribers subscribers;
        uint64_t newest = 0;  // the time of the last one pushed, at first that of the subscription
    };

    void notifyStatus(common::StatusType status);
    common::Result subscribe(Subscribers ExtendServer::*table, int id, const Callback& callback);
    common::Result unsubscribe(Subscribers ExtendServer::*table, int id);
    Subscribers subscribersOf(Subscribers ExtendServer::*table);
    void queryTableQuote();
    void pollDealTick();
    void pollTimeShare();
    void pollBars();
    void pushBars(int termType, const std::vector<common::KlineBar>& bars);

    common::QuoteServerInfo m_info;
    ExtendService m_service;
    StatusListeners m_listeners;
    std::optional<int64_t> m_lastPoll;  // the maintenance thread's own
    std::atomic<bool> m_polling{false}, m_pollingBars{false};

    std::mutex m_mutex;  // never held while the service or a subscriber works
    Subscribers m_timeShare;
    Subscribers m_dealTick;
    Subscribers m_tableQuote;
    std::map<int, Bars> m_bars;          // by their common::TermType
    common::DealTick m_lastTick;         // the newest one pushed; time 0: none yet
    common::TimeSharePoint m_lastPoint;  // the same; of the polls alone
};
