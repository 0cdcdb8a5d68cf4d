/*
 * Runs SocketHelper against servers inside the test process that send back what they get. The
 * helper reports data and changes of its connection to a Receiver, which collects them as text,
 * and the tests wait on that text instead of sleeping for a guessed time. Covered are
 * reconnecting, heartbeats, replacing a helper from within its own callback, sending from several
 * threads and unregistering.
 */
#include <gtest/gtest.h>

#include <condition_variable>

#include "outside/sharedon/SocketHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/tests/StandIn.h"

using namespace std::chrono_literals;

namespace {

// Records what a helper reports, under a lock, because callbacks can come while the test thread is
// waiting. A status is written as its number with + or - for the result, so a failed 6 followed by
// a successful 8 reads "6- 8+ ".
class Receiver : public SocketCallbacker {
public:
    void onData(const char* data, int length) override {
        Change([&] { received.append(data, length); });
    }
    void onStatus(common::StatusType status, const common::Result& result) override {
        // Called before the lock is taken, so the action may create, use and destroy helpers that
        // report to this same receiver.
        if (whenStatus)
            whenStatus(status);
        Change([&] { statuses += std::to_string(status) + (result.ok ? "+ " : "- "); });
    }

    template <class Condition>
    bool WaitFor(Condition condition) {
        // The condition runs with the lock held and may read the members directly, but it must not
        // call WaitFor again. After 5 seconds the result is that of a last check.
        std::unique_lock guard(m_lock);
        return m_changed.wait_for(guard, 5s, condition);
    }

    std::string received;
    std::string statuses;
    std::function<void(int)> whenStatus;

private:
    template <class Action>
    void Change(Action action) {
        std::lock_guard guard(m_lock);
        action();
        m_changed.notify_all();
    }

    std::mutex m_lock;
    std::condition_variable m_changed;
};

// Gives back all it gets.
void Echo(int handle) {
    char buffer[65536];
    ssize_t length;
    while ((length = recv(handle, buffer, sizeof buffer, 0)) > 0) {
        for (ssize_t sent = 0, part; sent < length; sent += part) {
            // MSG_NOSIGNAL turns a broken connection into an error here; without it SIGPIPE would
            // end the test program. A send may take only part of the data, hence the loop.
            if ((part = send(handle, buffer + sent, length - sent, MSG_NOSIGNAL)) < 0)
                return;
        }
    }
}

class Socket : public testing::Test {
protected:
    // The limits are global, so the shorter retry time has to be in place before a helper loses
    // its connection, and the destructor sets 1000 again for other tests.
    Socket() { TimeLimits::Get().socketRetry = 20; }
    ~Socket() override { TimeLimits::Get().socketRetry = 1000; }

    std::shared_ptr<Receiver> m_receiver = std::make_shared<Receiver>();
};

}  // namespace

TEST_F(Socket, ComesBackByItselfAndKeepsItsHeartbeat) {
    StandInServer server(Echo);
    SocketHelper helper("127.0.0.1", server.Port(), m_receiver);
    // Without a connection neither sending nor a heartbeat is accepted, and an interval of 0 is
    // refused even with one.
    EXPECT_FALSE(helper.sendData("x", 1).ok);
    EXPECT_FALSE(helper.starHeartbeat("beat ", 5, 10).ok);
    ASSERT_TRUE(helper.connectServer().ok);
    EXPECT_FALSE(helper.starHeartbeat("beat ", 5, 0).ok);
    ASSERT_TRUE(helper.starHeartbeat("beat ", 5, 10).ok);
    ASSERT_TRUE(m_receiver->WaitFor([&] { return m_receiver->received.size() > 10; }));
    server.CutConnections();
    // The first successful connect adds no status; only the loss and the return do.
    ASSERT_TRUE(m_receiver->WaitFor([&] { return m_receiver->statuses == "6- 8+ "; })) << m_receiver->statuses;
    const size_t before = m_receiver->received.size();
    // The heartbeat goes on over the new connection without being started again.
    EXPECT_TRUE(m_receiver->WaitFor([&] { return m_receiver->received.size() > before + 10; }));
    helper.disconnectServer();
    EXPECT_EQ(helper.sendData("x", 1).message, "连接未建立");
    // A disconnect that the caller asked for is not reported as a status.
    EXPECT_EQ(m_receiver->statuses, "6- 8+ ");
}

TEST_F(Socket, MayBeReplacedWithinItsLastStatus) {
    auto server = std::make_unique<StandInServer>(Echo);
    StandInServer other(Echo);
    auto helper = std::make_unique<SocketHelper>("127.0.0.1", server->Port(), m_receiver);
    std::unique_ptr<SocketHelper> next;
    m_receiver->whenStatus = [&](int status) {
        if (status != common::StatusType_Connect)
            return;
        next = std::make_unique<SocketHelper>("127.0.0.1", other.Port(), m_receiver);
        EXPECT_TRUE(next->connectServer().ok);
        EXPECT_TRUE(next->sendData("hello", 5).ok);
        // Destroys the helper whose callback is still running, so the helper must not touch its
        // own members or wait for itself after this.
        helper.reset();
    };
    ASSERT_TRUE(helper->connectServer().ok);
    // Closes the listener as well as the connection, so that coming back fails and the helper
    // gives up.
    server.reset();
    EXPECT_TRUE(m_receiver->WaitFor([&] { return m_receiver->received == "hello"; }));
    EXPECT_EQ(m_receiver->statuses, "6- 2- ");
}

TEST_F(Socket, PackagesOfSeveralThreadsStayWhole) {
    StandInServer server(Echo);
    SocketHelper helper("127.0.0.1", server.Port(), m_receiver);
    ASSERT_TRUE(helper.connectServer().ok);
    // A million bytes will hardly go out in one send, so packages would mix if the helper did not
    // keep other threads out until a package is complete.
    constexpr size_t size = 1000000;
    std::vector<std::thread> senders;
    for (const char c : {'a', 'b'})
        senders.emplace_back([&, c] {
            const std::string package(size, c);
            EXPECT_TRUE(helper.sendData(package.data(), size).ok);
        });
    for (std::thread& sender : senders)
        sender.join();
    ASSERT_TRUE(m_receiver->WaitFor([&] { return m_receiver->received.size() == 2 * size; }));
    const char first = m_receiver->received[0];
    // The first foreign character must stand exactly at the border between the two packages,
    // whichever thread came first.
    EXPECT_EQ(m_receiver->received.find_first_not_of(first), size);
}

TEST_F(Socket, ReachesNobodyOnceUnregistered) {
    StandInServer server(Echo);
    SocketHelper helper("", 8080, nullptr);
    EXPECT_FALSE(helper.connectServer().ok);
    helper.setAddress("127.0.0.1", server.Port());
    helper.registerCallBacker(m_receiver);
    ASSERT_TRUE(helper.connectServer().ok);
    helper.starHeartbeat("x", 1, 1);
    m_receiver->WaitFor([&] { return !m_receiver->received.empty(); });
    helper.unregisterCallBacker(m_receiver);
    // Read without the lock, so no callback may still be running once unregisterCallBacker has
    // returned.
    const std::string received = m_receiver->received;
    std::this_thread::sleep_for(20ms);
    EXPECT_EQ(m_receiver->received, received);
}

TEST_F(Socket, TellsWhyItCannotConnect) {
    // The temporary server is gone at the end of its statement. Its port was free a moment ago and
    // nobody listens there now, so the connection is refused.
    int port;
    { port = StandInServer(Echo).Port(); }
    SocketHelper helper("127.0.0.1", port, m_receiver);
    const common::Result result = helper.connectServer();
    EXPECT_FALSE(result.ok);
    EXPECT_EQ(result.code, ECONNREFUSED);
    // A failed first connect is told by the return value alone.
    EXPECT_EQ(m_receiver->statuses, "");
}
