/*
 * Finds quote sessions, counts their logins and runs work on one named thread. Both quote services
 * build on it: they take a Login before sending, and Lasts later tells whether the session still
 * knows the request. The login counts are shared by all callers under a lock of their own, and
 * sessions are called without it.
 */
#include "marketdata/quotes/QuoteSites.h"

#include <algorithm>
#include <future>
#include <map>
#include <mutex>

#include "marketdata/IConnectServer.h"
#include "outside/sharedon/ThreadPool.h"

namespace sites {
namespace {

// A server that has not logged in yet counts as 0, as operator[] creates the entry.
struct Logins {
    std::mutex lock;
    std::map<int, int> byServer;
};

Logins& TheLogins() {
    static auto* const logins = new Logins;  // never destroyed: sessions still report at the end
    return *logins;
}

class PostedWork final : public IThreadPoolTask {
public:
    explicit PostedWork(std::function<void()> work) : m_work(std::move(work)) {}
    void doTask() override { m_work(); }
    void Detach() override {}

private:
    const std::function<void()> m_work;
};

}  // namespace

std::vector<Session> Connected() {
    std::set<std::shared_ptr<IServer>> servers;
    IConnectServer::instance()->getConnectServerList(servers, common::ServerLabel_Quote);
    std::vector<Session> sessions;
    for (const std::shared_ptr<IServer>& server : servers) {
        if (Session session = std::dynamic_pointer_cast<IQuoteServer>(server))
            sessions.push_back(std::move(session));
    }
    return sessions;
}

Session Find(int serverId) {
    return std::dynamic_pointer_cast<IQuoteServer>(
        IConnectServer::instance()->getServer(serverId, common::ServerLabel_Quote));
}

// Asks whether a site could ever serve this, not whether one can now. With an empty list the
// answer is yes, so early wishes are kept rather than refused.
bool CanServe(const common::CodeID& code, common::QuoteDataType type) {
    std::map<int, std::shared_ptr<IServer>> kinds;
    IConnectServer::instance()->getConnectServerList(kinds, common::ServerLabel_Quote);
    if (kinds.empty())
        return true;  // the list is not read yet
    return std::ranges::any_of(kinds, [&](const auto& kind) {
        auto* session = dynamic_cast<IQuoteServer*>(kind.second.get());
        return session && session->isSupportCode(code, type);
    });
}

void CountLogin(int serverId) {
    const std::lock_guard lock(TheLogins().lock);
    ++TheLogins().byServer[serverId];
}

Login PresentLogin(IQuoteServer& session) {
    const int serverId = session.getServerInfo().serverId;
    const std::lock_guard lock(TheLogins().lock);
    return {serverId, TheLogins().byServer[serverId]};
}

// A login taken as {5, 2} stops lasting once server 5 logs in again and its count is 3, even
// though the session is connected.
bool Lasts(const Login& login) {
    const Session session = Find(login.serverId);
    return session && session->isConnect() && PresentLogin(*session).number == login.number;
}

// The order of sendings and cancels rests on all work going to the same thread name.
void Post(std::function<void()> work) {
    CThreadPool::instance()->createThread("QUOTES")->addTask(std::make_shared<PostedWork>(std::move(work)));
}

// A pool that has ended drops the work, and the broken promise ends the wait as well.
void AwaitPosted() {
    // The promise sits in a shared_ptr because std::function needs work that can be copied, and a
    // promise can only be moved. Once the last copy of the work is gone, the promise breaks.
    auto done = std::make_shared<std::promise<void>>();
    const std::future<void> reached = done->get_future();
    Post([done = std::move(done)] { done->set_value(); });
    reached.wait();
}

}  // namespace sites
