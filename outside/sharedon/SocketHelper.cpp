/*
 * Keeps a TCP connection alive on detached threads and passes its data and status changes to
 * registered receivers. Connecting opens a socket on the caller's thread and then starts a reader,
 * which delivers what arrives and tries to reconnect after a loss; a separate thread sends the
 * heartbeat. The public class only forwards to a shared inner object that these threads keep
 * alive. Counters under one mutex tell threads that they are outdated, and a second mutex lets
 * callbacks run one at a time. Where both are needed, the callback mutex is taken first.
 */
#include "outside/sharedon/SocketHelper.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

#include "outside/sharedon/TcpSocket.h"
#include "outside/sharedon/TimeLimits.h"

namespace {
// The pause doubles after each failure: with a first pause of 1000 ms the attempts follow waits of
// 1000, 2000 and 4000 ms.
constexpr int ATTEMPTS = 3;
constexpr int CHUNK = 64 * 1024;
}  // namespace

// The helper's threads hold this, so it outlives the helper. Nothing here ever joins a thread: every operation may be
// called on the reader thread or under a lock that a running callback wants.
//
// `m_turn` counts connections; a reader or heartbeat thread whose turn is over does nothing more.
class SocketHelper::Connection : public std::enable_shared_from_this<Connection> {
public:
    void SetAddress(const std::string& ip, int port) {
        std::lock_guard guard(m_lock);
        m_ip = ip;
        m_port = port;
    }

    void Register(const std::shared_ptr<SocketCallbacker>& receiver) {
        if (!receiver)
            return;
        std::lock_guard guard(m_lock);
        // Duplicates are not filtered: a receiver registered twice is called twice, and one
        // Unregister removes both entries.
        m_receivers.push_back(receiver);
    }

    void Unregister(const std::shared_ptr<SocketCallbacker>& receiver) {
        {
            // This lock must be released before the wait below, because Call holds m_calling while
            // it takes m_lock.
            std::lock_guard guard(m_lock);
            std::erase_if(m_receivers, [&](const auto& known) { return known.expired() || known.lock() == receiver; });
        }
        // Waits for a running round of callbacks, which may still hold the receiver in its copied
        // list. On the thread that runs the round this would be waiting for itself, so it is
        // skipped.
        if (m_callingThread != std::this_thread::get_id())
            std::lock_guard wait(m_calling);
    }

    common::Result Connect() {
        // Ends the former connection first. If Begin gives 5 here and a Disconnect during the
        // opening makes it 6, Accept refuses turn 5 and the new socket is dropped.
        const unsigned turn = Begin();
        common::Result result;
        auto socket = Open(result);
        if (!socket)
            return result;
        if (!Accept(turn, socket))
            return {false, "连接已取消", 0};
        // The captured pointer keeps this object alive until the reader ends, even when the helper
        // is gone.
        std::thread([self = shared_from_this(), turn, socket] { self->Read(turn, socket); }).detach();
        return result;
    }

    void Disconnect() { Begin(); }

    common::Result Send(const char* data, int length) {
        // Works on its own pointer without m_lock, so a slow send does not block the other
        // operations.
        const auto socket = Current();
        return socket ? socket->Send(data, length) : common::Result{false, "连接未建立", 0};
    }

    common::Result StartHeartbeat(const char* data, int length, int milliseconds) {
        if (!data || length < 1 || milliseconds < 1)
            return {false, "参数错误", 0};
        std::lock_guard guard(m_lock);
        if (!m_socket)
            return {false, "连接未建立", 0};
        // Outdates the former heartbeat thread, so at most one goes on sending. The package is
        // copied, and the first one goes out after a full interval.
        const unsigned beat = ++m_beat;
        m_wake.notify_all();
        std::thread([self = shared_from_this(), beat, package = std::string(data, length), milliseconds] {
            self->Beat(beat, package, milliseconds);
        }).detach();
        return {};
    }

    void StopHeartbeat() {
        std::lock_guard guard(m_lock);
        ++m_beat;
        m_wake.notify_all();
    }

private:
    // Ends the connection there is, with its attempts and its heartbeat.
    unsigned Begin() {
        // Shutdown wakes the reader out of Receive. It then finds its turn over and ends without
        // reporting a loss, so a wanted disconnect causes no status callback.
        std::lock_guard guard(m_lock);
        if (m_socket)
            m_socket->Shutdown();
        m_socket.reset();
        ++m_beat;
        m_wake.notify_all();
        return ++m_turn;
    }

    std::shared_ptr<TcpSocket> Open(common::Result& result) {
        // Copies the address under the lock and connects without it. A changed address therefore
        // takes effect at the next attempt, the automatic ones included.
        std::unique_lock guard(m_lock);
        const std::string ip = m_ip;
        const int port = m_port;
        guard.unlock();
        return TcpSocket::Connect(ip, port, result);
    }

    bool Accept(unsigned turn, const std::shared_ptr<TcpSocket>& socket) {
        std::lock_guard guard(m_lock);
        // Check and assignment share one lock, so an outdated thread can never overwrite the
        // socket of a newer connection.
        if (turn != m_turn)
            return false;
        m_socket = socket;
        return true;
    }

    std::shared_ptr<TcpSocket> Current() {
        std::lock_guard guard(m_lock);
        return m_socket;
    }

    void Read(unsigned turn, std::shared_ptr<TcpSocket> socket) {
        std::vector<char> buffer(CHUNK);
        // The inner loop ends when the connection is over; the outer one goes on with the socket
        // of a successful reconnect and ends on null.
        while (socket) {
            int length;
            while ((length = socket->Receive(buffer.data(), CHUNK)) > 0)
                Call(turn, [&](SocketCallbacker& receiver) { receiver.onData(buffer.data(), length); });
            socket = ConnectAgain(turn);
        }
    }

    std::shared_ptr<TcpSocket> ConnectAgain(unsigned turn) {
        // Clears the socket, so sends fail at once and heartbeats pause while there is no
        // connection. A refusal means that the connection was ended on purpose or replaced.
        if (!Accept(turn, nullptr))
            return nullptr;
        common::Result result{false, "连接已断开", 0};
        Tell(turn, common::StatusType_Lost, result);
        int pause = TimeLimits::Get().socketRetry;
        for (int i = 0; i < ATTEMPTS; ++i, pause *= 2) {
            // The turn is compared under m_lock inside Wait, and Begin notifies, so a disconnect
            // cuts the pause short.
            if (!Wait(pause, [&] { return turn != m_turn; }))
                return nullptr;
            const auto socket = Open(result);
            if (!socket)
                continue;
            if (!Accept(turn, socket))
                return nullptr;
            Tell(turn, common::StatusType_AutoReconnect, result);
            return socket;
        }
        // All attempts have failed: the text of the last failure stays, its error number does not.
        // The heartbeat is stopped before receivers learn of it, so one they start in the callback
        // survives.
        result.code = 0;
        StopHeartbeatOf(turn);
        Tell(turn, common::StatusType_Connect, result);
        return nullptr;
    }

    void StopHeartbeatOf(unsigned turn) {
        std::lock_guard guard(m_lock);
        // Without this check an outdated reader would stop the heartbeat of a newer connection.
        if (turn != m_turn)
            return;
        ++m_beat;
        m_wake.notify_all();
    }

    void Beat(unsigned beat, const std::string& package, int milliseconds) {
        while (Wait(milliseconds, [&] { return beat != m_beat; })) {
            // The result is not needed: a failed send shuts the socket down, and the reader
            // notices that and reconnects. The thread itself outlasts a reconnect.
            if (const auto socket = Current())
                socket->Send(package.data(), static_cast<int>(package.size()));
        }
    }

    // False: it was over before the time had passed.
    template <class IsOver>
    bool Wait(int milliseconds, IsOver isOver) {
        std::unique_lock guard(m_lock);
        // wait_for returns the condition, hence the negation: true means that the full time passed
        // and the caller may go on.
        return !m_wake.wait_for(guard, std::chrono::milliseconds(milliseconds), isOver);
    }

    void Tell(unsigned turn, common::StatusType status, const common::Result& result) {
        Call(turn, [&](SocketCallbacker& receiver) { receiver.onStatus(status, result); });
    }

    // One callback at a time, also across connections.
    template <class Callback>
    void Call(unsigned turn, Callback callback) {
        // Held during the whole round, while m_lock is free inside the callbacks, so these may
        // send, disconnect or register.
        std::lock_guard calling(m_calling);
        m_callingThread = std::this_thread::get_id();
        for (const auto& receiver : Receivers()) {
            // Asked again before each receiver: if the first one disconnects, the second is no
            // longer called.
            if (IsCurrent(turn))
                callback(*receiver);
        }
        m_callingThread = std::thread::id();
    }

    bool IsCurrent(unsigned turn) {
        std::lock_guard guard(m_lock);
        return turn == m_turn;
    }

    std::vector<std::shared_ptr<SocketCallbacker>> Receivers() {
        std::lock_guard guard(m_lock);
        // Strong pointers keep the receivers alive through the round; expired ones are left out.
        std::vector<std::shared_ptr<SocketCallbacker>> receivers;
        for (const auto& known : m_receivers) {
            if (auto receiver = known.lock())
                receivers.push_back(std::move(receiver));
        }
        return receivers;
    }

    // Guards the members from here to m_beat.
    std::mutex m_lock;
    std::condition_variable m_wake;
    std::string m_ip;
    int m_port = 0;
    std::vector<std::weak_ptr<SocketCallbacker>> m_receivers;
    std::shared_ptr<TcpSocket> m_socket;
    unsigned m_turn = 0;
    unsigned m_beat = 0;

    std::mutex m_calling;
    // Lets Unregister recognise that it was called from inside a callback; empty between rounds.
    std::atomic<std::thread::id> m_callingThread{};
};

SocketHelper::SocketHelper(const std::string& ip, int port, std::shared_ptr<SocketCallbacker> receiver)
    : m_connection(std::make_shared<Connection>()) {
    m_connection->SetAddress(ip, port);
    m_connection->Register(receiver);
}

SocketHelper::~SocketHelper() {
    // Does not wait for the threads: a callback that is already running may finish after the
    // helper is gone.
    m_connection->Disconnect();
}

void SocketHelper::setAddress(const std::string& ip, int port) {
    m_connection->SetAddress(ip, port);
}

void SocketHelper::registerCallBacker(std::shared_ptr<SocketCallbacker> receiver) {
    m_connection->Register(receiver);
}

void SocketHelper::unregisterCallBacker(std::shared_ptr<SocketCallbacker> receiver) {
    m_connection->Unregister(receiver);
}

common::Result SocketHelper::connectServer() {
    return m_connection->Connect();
}

void SocketHelper::disconnectServer() {
    m_connection->Disconnect();
}

common::Result SocketHelper::sendData(const char* data, int length) {
    return m_connection->Send(data, length);
}

common::Result SocketHelper::starHeartbeat(const char* data, int length, int milliseconds) {
    return m_connection->StartHeartbeat(data, length, milliseconds);
}

common::Result SocketHelper::stopHeartbeat() {
    m_connection->StopHeartbeat();
    return {};
}
