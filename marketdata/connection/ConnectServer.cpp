/*
 * Holds the sessions of all configured sites, connects the default ones and moves on to another
 * site of the same type when an attempt fails. Attempts to connect run as jobs in one queue for
 * each type, worked off one after another on the thread pool, so two attempts of a type do not
 * overlap. Their results go through onStatus, which updates the line state and the lists, tells
 * the listeners and posts a switch after a failure. A periodic check brings back types that have
 * no connection. The shared lists are guarded by m_mutex, which is released before a session
 * connects or a listener is called.
 */
#include "marketdata/connection/ConnectServer.h"

#include <algorithm>
#include <utility>

#include "marketdata/Log.h"
#include "marketdata/connection/MaintainThread.h"
#include "marketdata/connection/QuoteLine.h"
#include "marketdata/connection/ServerList.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "outside/sharedon/ThreadPool.h"
#include "outside/sharedon/TimeHelper.h"

using common::Result;

// In seconds; maintenance calls that come sooner after the last check do nothing.
constexpr int64_t c_checkInterval = 5;
constexpr int c_freeTries = 4;
constexpr int c_longestWait = 30;  // minutes

// It has to live in a shared_ptr: init registers it with the sessions by shared_from_this, and the
// pool tasks hold it weakly.
std::shared_ptr<IConnectServer> IConnectServer::instance() {
    static const std::shared_ptr<IConnectServer> list = std::make_shared<ConnectServer>();
    return list;
}

void ConnectServer::registerStatusCallBacker(std::shared_ptr<common::StatusCallBacker> receiver) {
    m_listeners.add(std::move(receiver));
}

void ConnectServer::unregisterStatusCallBacker(std::shared_ptr<common::StatusCallBacker> receiver) {
    m_listeners.remove(receiver);
}

// The message and market-analysis servers: quotes come without them.
static bool isOptional(int type) {
    return type == 3 || type == 4;
}

// A list that cannot be read ends init before anything is registered. A site of an unsupported
// type only makes the result bad, unless the type is optional; the other sites are set up all the
// same.
Result ConnectServer::init() {
    CPerformanceTesting timing("ConnectServer::init");
    theLog.Debug("初始化服务器连接");
    std::vector<ServerSite> sites;
    Result result = readServerList(sites);
    if (!result.ok)
        return result;
    // Connection jobs are posted only after every site is listed. Otherwise an early site could
    // become ready while m_starting still lacks the later ones, and "all ready" would be told too
    // soon.
    std::vector<Session> atStart;
    for (const ServerSite& site : sites) {
        const Session session = m_factory(site.info);
        if (!session) {
            if (!isOptional(site.info.type))
                result = {false, "不支持的服务器类型！"};
            continue;
        }
        session->init();
        session->registerStatusCallBacker(shared_from_this());
        std::lock_guard lock(m_mutex);
        m_servers[site.info.serverId] = session;
        m_kinds[site.info.type].sessions.push_back(session);
        if (site.info.defaultConnect) {
            m_connectTimes[site.info.serverId].push_back(TimeHelper::getLocalSecondTime());
            atStart.push_back(session);
            // An optional server does not hold back "all ready" by its first attempt; once
            // connected, it is waited for like the others.
            if (!isOptional(site.info.type))
                m_starting.insert(site.info.serverId);
        }
    }
    for (const Session& session : atStart) {
        postJob(session->getServerInfo().type, [session](ConnectServer& self) {
            const Result connected = self.connect(session);
            self.onStatus(common::StatusType_Connect, connected, session->getServerInfo().serverId);
        });
    }
    m_lastCheck = TimeHelper::getLocalSecondTime();
    // The maintenance thread gets a plain pointer, so release has to take it back before this
    // object may go.
    MaintainThread::instance()->addMaintainTask(this);
    return result;
}

Result ConnectServer::release() {
    MaintainThread::instance()->removeMaintainTask(this);
    std::map<int, Session> servers;
    std::map<int, Kind> kinds;
    {
        // The maps are emptied under the lock, but the sessions are ended from the local copies
        // without it. From here on getServer finds nothing, and postJob drops what it is given.
        std::lock_guard lock(m_mutex);
        servers.swap(m_servers);
        kinds.swap(m_kinds);
        m_connected.clear();
        m_connectTimes.clear();
        m_starting.clear();
        m_settled.clear();
    }
    for (const auto& [id, session] : servers) {
        session->unregisterStatusCallBacker(shared_from_this());
        if (session->isConnect())  // else it may just be connecting, which must not hold up the program's end
            session->disconnect();
        session->release();
        QuoteLine::shared().set(id, IQuoteLine::Away, session->getServerInfo().type);
    }
    return {};
}

// A job that is still waiting when the list is released finds its kind gone and is dropped.
void ConnectServer::postJob(int type, Job job) {
    std::lock_guard lock(m_mutex);
    const auto kind = m_kinds.find(type);
    if (kind == m_kinds.end())
        return;
    kind->second.jobs.push_back(std::move(job));
    // When the type was busy already, its present runner will also take this job; only the change
    // from idle to busy starts a new one.
    if (std::exchange(kind->second.busy, true))
        return;
    // The weak pointer keeps a waiting task from prolonging the life of the list.
    CThreadPool::instance()->addTask([weak = weak_from_this(), type] {
        if (const auto self = weak.lock())
            self->runJobs(type);
    });
}

void ConnectServer::runJobs(int type) {
    while (true) {
        Job job;
        {
            std::lock_guard lock(m_mutex);
            const auto kind = m_kinds.find(type);
            if (kind == m_kinds.end())
                return;
            // Finding the queue empty and clearing busy happen under one lock. Otherwise a job
            // posted in between would see busy still set and be left without a runner.
            if (kind->second.jobs.empty()) {
                kind->second.busy = false;
                return;
            }
            job = std::move(kind->second.jobs.front());
            kind->second.jobs.pop_front();
        }
        // Runs without the lock, so a job may itself post to its own queue, as a failed attempt
        // does with its switch; that job comes after those already waiting.
        job(*this);
    }
}

// A copy, so that callers can connect and disconnect while going through it without holding the
// lock.
std::vector<ConnectServer::Session> ConnectServer::sessionsOf(int type) {
    std::lock_guard lock(m_mutex);
    const auto kind = m_kinds.find(type);
    return kind == m_kinds.end() ? std::vector<Session>() : kind->second.sessions;
}

std::vector<ConnectServer::Session> ConnectServer::connectedSessions() {
    std::lock_guard lock(m_mutex);
    return {m_connected.begin(), m_connected.end()};
}

Result ConnectServer::getQuoteServerList(std::map<int, std::vector<common::QuoteServerInfo>>& out) {
    std::lock_guard lock(m_mutex);
    for (const auto& [id, session] : m_servers)
        out[session->getServerInfo().type].push_back(session->getServerInfo());
    return {};
}

Result ConnectServer::getConnectServerList(std::set<Session>& out, common::ServerLabel label) {
    std::lock_guard lock(m_mutex);
    // For all labels `out` is replaced by the recorded set; for a single label the sessions that
    // report a connection at this moment are added to what it holds.
    if (label == common::ServerLabel_All) {
        out = m_connected;
        return {};
    }
    for (const auto& [id, session] : m_servers) {
        if (session->getServerLabel() == label && session->isConnect())
            out.insert(session);
    }
    return {};
}

// Picks one session for each type: a connected one before a default one, and that before the rest.
// With equal rank the earlier one in the list stays, and an entry already in `out` gives way only
// to a better one.
Result ConnectServer::getConnectServerList(std::map<int, Session>& out, common::ServerLabel label) {
    const auto rank = [](const Session& session) {
        return session->isConnect() ? 2 : session->getServerInfo().defaultConnect ? 1 : 0;
    };
    std::lock_guard lock(m_mutex);
    for (const auto& [type, kind] : m_kinds) {
        for (const Session& session : kind.sessions) {
            if (label != common::ServerLabel_All && session->getServerLabel() != label)
                continue;
            Session& chosen = out[type];
            if (!chosen || rank(session) > rank(chosen))
                chosen = session;
        }
    }
    return {};
}

std::shared_ptr<IServer> ConnectServer::getServer(int serverId, common::ServerLabel label) {
    std::lock_guard lock(m_mutex);
    const auto found = m_servers.find(serverId);
    if (found == m_servers.end())
        return nullptr;
    const bool fits = label == common::ServerLabel_All || found->second->getServerLabel() == label;
    return fits ? found->second : nullptr;
}

// Returns as soon as the job is queued: a good result means that the site is known, and the
// outcome of the attempt comes through onStatus.
Result ConnectServer::connect(int serverId) {
    CPerformanceTesting timing("ConnectServer::connect");
    const Session session = getServer(serverId, common::ServerLabel_All);
    if (!session) {
        const Result result{false, "找不到对应服务器！"};
        onStatus(common::StatusType_Connect, result, serverId);
        return result;
    }
    postJob(session->getServerInfo().type, [session](ConnectServer& self) { self.connectAlone(session); });
    return {};
}

// Ends every session of the type first, the wanted one included, so that it starts afresh and the
// other sites of its type are closed.
void ConnectServer::connectAlone(const Session& session) {
    for (const Session& other : sessionsOf(session->getServerInfo().type))
        disconnect(other);
    const Result result = connect(session);
    onStatus(common::StatusType_Connect, result, session->getServerInfo().serverId);
}

Result ConnectServer::reconnect() {
    theLog.Info("重新连接行情.");
    for (const Session& session : connectedSessions()) {
        postJob(session->getServerInfo().type, [session](ConnectServer& self) {
            self.disconnect(session);
            // With the session closed, this queues the default site of the type, provided no other
            // is connected. So a type that had switched to another site returns to its default
            // one.
            self.checkServer(session->getServerInfo().type);  // the next check would leave the line away for seconds
        });
    }
    return {};
}

Result ConnectServer::reinit() {
    theLog.Info("重置行情数据");
    for (const Session& session : connectedSessions())
        session->reset();
    return {};
}

// Works on the caller's thread, not through the queue. The listeners are told in either case, with
// a bad result when there was nothing to disconnect.
Result ConnectServer::disconnect(int serverId) {
    const Session session = getServer(serverId, common::ServerLabel_All);
    Result result{false, "服务器不存在或未连接！"};
    if (session && session->isConnect()) {
        disconnect(session);
        result = {};
    }
    onStatus(common::StatusType_Disconnect, result, serverId);
    return result;
}

// After five attempts without success a site may be tried again a minute after the last one, then two, three ...
bool ConnectServer::checkLimit(int serverId) {
    const int64_t now = TimeHelper::getLocalSecondTime();
    std::lock_guard lock(m_mutex);
    std::vector<int64_t>& times = m_connectTimes[serverId];
    const int count = static_cast<int>(times.size());
    if (count > c_freeTries) {
        const int64_t passed = now - times.back();
        // With 5 recorded attempts the wait is (5 - 4) * 60 = 60 seconds, with 7 it is 180, and
        // from 34 on it stays at 1800.
        if (passed < std::min(count - c_freeTries, c_longestWait) * 60) {
            theLog.Info("触发限频[%d]，当前计数：%d,%lld", serverId, count, passed);
            return false;
        }
        theLog.Info("解除限频[%d]，当前计数：%d,%lld", serverId, count, passed);
    }
    // A refused attempt returns before this and is not recorded, so asking too early does not
    // lengthen the wait.
    times.push_back(now);
    return true;
}

// A refusal by the limit looks like any failed attempt, so the callers go on to another site
// instead of waiting for this one.
Result ConnectServer::connect(const Session& session) {
    theLog.Debug("connect");
    if (!checkLimit(session->getServerInfo().serverId))
        return {false, "限制连接"};
    return open(session);
}

Result ConnectServer::open(const Session& session) {
    {
        // Must come before the connection: a session that reports ready while connecting would
        // otherwise have its mark erased afterwards, and "all ready" would wait for it in vain.
        std::lock_guard lock(m_mutex);
        m_settled.erase(session->getServerInfo().serverId);
    }
    return session->connect();
}

// Tells no listener by itself; disconnect(int) does that, while the switching and reconnecting
// jobs report only the attempt that follows.
Result ConnectServer::disconnect(const Session& session) {
    theLog.Debug("disconnect:%s", session->getServerInfo().name);
    const Result result = session->disconnect();
    QuoteLine::shared().set(session->getServerInfo().serverId, IQuoteLine::Away, session->getServerInfo().type);
    std::lock_guard lock(m_mutex);
    m_connected.erase(session);
    return result;
}

void ConnectServer::switchServerFrom(int serverId) {
    theLog.Info("切换行情服务器");
    const Session failed = getServer(serverId, common::ServerLabel_All);
    if (!failed)
        return;
    disconnect(failed);
    const std::vector<Session> sessions = sessionsOf(failed->getServerInfo().type);
    const std::string& name = failed->getServerInfo().name;
    if (sessions.size() < 2) {
        theLog.Info("%s 没有备选服务器", name);
        return;
    }
    // Another failure may have led to a connected site meanwhile.
    if (std::any_of(sessions.begin(), sessions.end(), [](const Session& session) { return session->isConnect(); }))
        return;
    const size_t start = std::find(sessions.begin(), sessions.end(), failed) - sessions.begin();
    // Goes round the list from the site after the failed one, which is not tried again. With three
    // sites and the failure at index 1, the order is 2, then 0. Failures in this loop are only
    // logged and do not pass through onStatus, so they post no further switches; if all fail, the
    // periodic check starts over with the default site.
    for (size_t step = 1; step < sessions.size(); ++step) {
        const Session& next = sessions[(start + step) % sessions.size()];
        const bool ok = connect(next).ok;
        theLog.Info("切换行情服务器：%s->%s,%s", name, next->getServerInfo().name, ok ? "成功" : "失败");
        if (ok)
            return onStatus(common::StatusType_Connect, {}, next->getServerInfo().serverId);
    }
}

void ConnectServer::doMaintainTask() {
    const int64_t now = TimeHelper::getLocalSecondTime();
    std::vector<int> types;
    {
        std::lock_guard lock(m_mutex);
        if (now < m_lastCheck + c_checkInterval)
            return;
        m_lastCheck = now;
        for (const auto& [type, kind] : m_kinds) {
            // A busy type has jobs that may be connecting right now; it is looked at again in a
            // later check.
            if (!kind.busy)
                types.push_back(type);
        }
    }
    // Outside the lock, which checkServer takes itself.
    for (const int type : types)
        checkServer(type);
}

// A kind of server without any connection gets its default site back.
void ConnectServer::checkServer(int type) {
    Session candidate;
    for (const Session& session : sessionsOf(type)) {
        if (session->isConnect())
            return;
        // If several sites of the type are marked as default, the last one in the list is taken.
        if (session->getServerInfo().defaultConnect)
            candidate = session;
    }
    if (!candidate)
        return;
    postJob(type, [candidate](ConnectServer& self) {
        theLog.Info("CheckServer,reconnect %s", candidate->getServerInfo().name);
        // Uses open, so the attempt limit neither stops this try nor counts it. When it fails,
        // onStatus posts a switch to the other sites, and those are limited.
        const Result result = self.open(candidate);
        self.onStatus(common::StatusType_Reconnect, result, candidate->getServerInfo().serverId);
    });
}

// Pages ask again when a session has become ready and no connected one still waits for that. A site that is dead, or
// fails meanwhile, holds nobody back. Under the lock.
bool ConnectServer::becomesAllReady(common::StatusType status, bool ok, int serverId) {
    const bool tried = status == common::StatusType_Connect || status == common::StatusType_Reconnect;
    const bool ready = status == common::StatusType_Ready;
    // Any answer to the first attempt ends the wait for it, good or bad.
    if (tried || ready)
        m_starting.erase(serverId);
    if (ready || status == common::StatusType_Lost || (tried && !ok))
        m_settled.insert(serverId);
    if (status == common::StatusType_AutoReconnect)
        m_settled.erase(serverId);
    // Remembers a ready session until nobody is waited for. If A becomes ready while B is still
    // starting, nothing is told yet; when B's attempt then fails, that very failure releases the
    // notice. The exchange below makes sure that it is given once.
    m_allReadyOwed = m_allReadyOwed || ready;
    const auto waits = [this](const auto& server) {
        return server.second->isConnect() && !m_settled.contains(server.first);
    };
    if (!m_starting.empty() || std::ranges::any_of(m_servers, waits))
        return false;
    return std::exchange(m_allReadyOwed, false);
}

// Called by the jobs and, as the registered receiver, by the sessions. Line state and lists are
// brought up to date before the listeners hear of the change, so that they find the new state when
// they ask.
void ConnectServer::onStatus(common::StatusType status, const Result& result, int serverId) {
    const Session session = getServer(serverId, common::ServerLabel_All);
    if (session)
        QuoteLine::shared().follow(status, result.ok, serverId, session->getServerInfo().type);
    const bool tried = status == common::StatusType_Connect || status == common::StatusType_Reconnect;
    bool allReady = false;
    {
        std::lock_guard lock(m_mutex);
        if (tried && result.ok && session)
            m_connected.insert(session);
        if (status == common::StatusType_Disconnect)
            m_connected.erase(session);
        // Only a ready session clears its record of attempts. A site that accepts connections but
        // never gets ready still runs into the limit.
        if (status == common::StatusType_Ready)
            m_connectTimes.erase(serverId);
        allReady = becomesAllReady(status, result.ok, serverId);
    }
    tellListeners(status, result, serverId);
    // Follows the status that caused it; -1 stands for no single server.
    if (allReady)
        tellListeners(common::StatusType_AllReady, {}, -1);
    // Posted, not called directly: this may be running inside a job of the same type, and the
    // switch has to wait for its turn in the queue.
    if (tried && !result.ok && session)
        postJob(session->getServerInfo().type, [serverId](ConnectServer& self) { self.switchServerFrom(serverId); });
}

// Runs on the thread that reported the status and without m_mutex, so a listener may call back
// into the list.
void ConnectServer::tellListeners(common::StatusType status, const Result& result, int serverId) {
    for (const auto& listener : m_listeners.list()) {
        if (listener)
            listener->onStatus(status, result, serverId);
    }
}
