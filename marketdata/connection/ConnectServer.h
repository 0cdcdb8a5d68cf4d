#pragma once

#include <deque>
#include <map>
#include <mutex>
#include <set>
#include <vector>

#include "marketdata/IConnectServer.h"
#include "marketdata/connection/SessionFactory.h"
#include "marketdata/connection/StatusListeners.h"

// The list of servers: connects the default sites, switches to another site of the same kind when a connection fails
// and brings back a kind of server that has no connection.
//
// Connecting takes up to some seconds. It is therefore done by pool tasks, for each kind of server one after the
// other: never on the user's thread, on a session's reader thread or on the maintenance thread.
class ConnectServer : public IConnectServer,
                      public IMaintainTask,
                      public common::StatusCallBacker,
                      public std::enable_shared_from_this<ConnectServer> {
public:
    explicit ConnectServer(SessionFactory factory = createSession) : m_factory(std::move(factory)) {}

    void registerStatusCallBacker(std::shared_ptr<common::StatusCallBacker> receiver) override;
    void unregisterStatusCallBacker(std::shared_ptr<common::StatusCallBacker> receiver) override;
    common::Result init() override;
    common::Result release() override;
    common::Result getQuoteServerList(std::map<int, std::vector<common::QuoteServerInfo>>& out) override;
    common::Result getConnectServerList(std::set<std::shared_ptr<IServer>>& out, common::ServerLabel label) override;
    common::Result connect(int serverId) override;
    common::Result reconnect() override;
    common::Result reinit() override;
    common::Result disconnect(int serverId) override;
    std::shared_ptr<IServer> getServer(int serverId, common::ServerLabel label) override;
    common::Result getConnectServerList(std::map<int, std::shared_ptr<IServer>>& out,
                                        common::ServerLabel label) override;

    void doMaintainTask() override;
    void onStatus(common::StatusType status, const common::Result& result, int serverId) override;

private:
    using Session = std::shared_ptr<IServer>;
    using Job = std::function<void(ConnectServer&)>;

    // The servers of one kind, in the order of the list.
    struct Kind {
        std::vector<Session> sessions;
        std::deque<Job> jobs;
        bool busy = false;
    };

    void postJob(int type, Job job);
    void runJobs(int type);
    std::vector<Session> sessionsOf(int type);
    std::vector<Session> connectedSessions();

    common::Result connect(const Session& session);  // unless the site was tried too often
    common::Result open(const Session& session);
    common::Result disconnect(const Session& session);
    bool checkLimit(int serverId);
    void connectAlone(const Session& session);
    void switchServerFrom(int serverId);
    void checkServer(int type);
    bool becomesAllReady(common::StatusType status, bool ok, int serverId);
    void tellListeners(common::StatusType status, const common::Result& result, int serverId);

    SessionFactory m_factory;
    StatusListeners m_listeners;

    std::mutex m_mutex;                // never held while a session works
    std::map<int, Session> m_servers;  // by server id
    std::map<int, Kind> m_kinds;
    std::set<Session> m_connected;
    std::map<int, std::vector<int64_t>> m_connectTimes;  // since the site was last ready, in seconds
    std::set<int> m_starting;                            // default quote sites whose first attempt is not over
    std::set<int> m_settled;  // ready or failed: nobody waits for them, be they connected or not
    bool m_allReadyOwed = false;
    int64_t m_lastCheck = 0;
};
