/*
 * Keeps one connection alive on a thread of its own, which alone reads and writes the socket.
 * Other threads put frames in m_waiting and wake it through an eventfd; incoming frames are
 * matched by number to a waiting Ask or to a receiver. m_lock guards the queue and both maps.
 * m_calling is held around calls to receivers and is taken before m_lock. When serving stops, the
 * thread refuses new orders, drops the socket, tells the receivers, then reports the status.
 */
#include "outside/wirelux/Line.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstring>

#include "outside/sharedon/TimeLimits.h"
#include "outside/wirelux/Log.h"
#include "platform/system/Thread.h"
#include "platform/text/Wipe.h"

namespace {

constexpr int c_readsInARow = 64;  // a flood of pushes must not keep an order waiting
constexpr int c_clockCheck = 500;  // milliseconds

bool SaysTakenOver(const Frame& frame) {
    int32_t status = 0;
    if (frame.bytes.size() == sizeof status)
        std::memcpy(&status, frame.bytes.data(), sizeof status);
    return status == ChannelStatus::c_takenOver;
}

}  // namespace

// The address must be read before the socket is moved away, and the thread must start last, since
// Run uses the other members at once.
CLine::CLine(int handle, int kind, int heartbeat, std::unique_ptr<CSecureSocket> socket, StatusTeller tell)
    : m_handle(handle),
      m_kind(kind),
      m_heartbeat(heartbeat),
      m_macAddress(socket->MacAddress()),
      m_tell(std::move(tell)),
      m_wakeUp(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)),
      m_socket(std::move(socket)),
      m_heardAt(SteadyClock::Now()),
      m_beatAt(m_heardAt),
      m_thread(&CLine::Run, this) {}

CLine::~CLine() {
    Close();
    Join();
    // Only after the join, as the thread polls this descriptor.
    close(m_wakeUp);
    for (Frame& frame : m_waiting)
        text::Wipe(frame.bytes);  // requests carry passwords
}

CLine::Outcome CLine::Ask(std::string_view bytes, int milliseconds, std::string& answer) {
    std::unique_lock lock(m_lock);
    const uint32_t number = Queue(bytes);
    if (!number)
        return Outcome::NotSent;
    // The empty entry marks the number as awaited. It is made under the same lock as the queueing,
    // so the answer cannot arrive before it.
    const std::optional<std::string>& awaited = m_answers[number];
    m_changed.wait_for(lock, std::chrono::milliseconds(milliseconds), [&] { return awaited || m_ended; });
    if (auto node = m_answers.extract(number); node.mapped()) {
        answer = std::move(*node.mapped());
        return Outcome::Answered;
    }
    // A frame still in the queue is taken back and reported as not sent, even after a timeout.
    // TimedOut and Broken therefore mean that writing may have begun.
    if (Withdraw(number))
        return Outcome::NotSent;
    return m_ended ? Outcome::Broken : Outcome::TimedOut;
}

uint32_t CLine::Send(std::string_view bytes, IChannelReceiver* receiver) {
    const std::lock_guard lock(m_lock);
    const uint32_t number = Queue(bytes);
    if (number && receiver)
        m_receivers[number] = receiver;
    return number;
}

void CLine::Forget(uint32_t number) {
    // Waits for a call to a receiver on another thread, so the receiver can be destroyed after
    // this returns.
    const std::lock_guard calling(m_calling);
    const std::lock_guard lock(m_lock);
    m_receivers.erase(number);
}

void CLine::Close() {
    End();
    Wake();
}

void CLine::Join() {
    if (m_thread.joinable())
        m_thread.join();
}

uint32_t CLine::Queue(std::string_view bytes) {
    if (m_ended || bytes.size() > c_mostFrameBytes)
        return 0;
    ++m_lastNumber;
    m_waiting.push_back({m_lastNumber, WriteFrame(m_lastNumber, bytes)});
    Wake();
    return m_lastNumber;
}

// An order whose sender has given up must not leave later.
bool CLine::Withdraw(uint32_t number) {
    const auto frame = std::ranges::find(m_waiting, number, &Frame::number);
    if (frame == m_waiting.end())
        return false;
    text::Wipe(frame->bytes);
    m_waiting.erase(frame);
    return true;
}

void CLine::Wake() {
    eventfd_write(m_wakeUp, 1);
}

void CLine::Run() {
    SetThreadName("LINE");
    const int status = Serve();
    // True only if nobody ended the line before, so a line closed on purpose reports no status.
    // From here Send registers no receiver, so TellReceivers misses none.
    const bool tells = End();
    m_socket.reset();
    text::Wipe(m_writing);
    TellReceivers();
    if (tells) {
        wireluxLog.Info("line %d of kind %d ended with status %d", m_handle, m_kind, status);
        m_tell({m_handle, status, m_kind});
    }
    // Comes last, because the manager may destroy a finished line.
    m_finished = true;
}

// Reads before it writes: what waits is not sent into a line that is known to be closed.
int CLine::Serve() {
    while (!m_ended) {
        bool more = false;
        const uint64_t now = SteadyClock::Now();
        // Any received bytes count as a sign of life; the line ends after more than two heartbeats
        // of silence.
        if (!ReadSome(more) || now > m_heardAt + 2 * m_heartbeat || !WriteSome())
            break;
        if (!more)
            Wait();
    }
    return m_takenOver ? ChannelStatus::c_takenOver : ChannelStatus::c_lost;
}

// Decrypted bytes can wait in the library while the socket is quiet: only "not now" says that all is read.
bool CLine::ReadSome(bool& more) {
    char buffer[16384];
    for (int i = 0; i < c_readsInARow; ++i) {
        const std::optional<size_t> count = m_socket->Read(buffer, sizeof buffer);
        // No value means the line failed; 0 means nothing to read now, which is no error.
        if (!count || *count == 0)
            return count.has_value();
        m_heardAt = SteadyClock::Now();
        m_reader.Add({buffer, *count});
        for (std::optional<Frame> frame; !m_takenOver && (frame = m_reader.Next());)
            Deliver(*frame);
        if (m_takenOver || m_reader.IsBroken())
            return false;
    }
    // After 64 reads of at most 16384 bytes, 1 MiB in all, writing gets its turn. Serve then skips
    // Wait, since poll would not see bytes already decrypted.
    more = true;
    return true;
}

bool CLine::WriteSome() {
    while (m_written < m_writing.size() || TakeNextFrame()) {
        const std::optional<size_t> count = m_socket->Write(std::string_view(m_writing).substr(m_written));
        if (!count || *count == 0)
            return count.has_value();
        // A partly written frame goes on where it stopped: if 40 of 100 bytes were taken, the next
        // call offers the remaining 60.
        m_written += *count;
    }
    return true;
}

bool CLine::TakeNextFrame() {
    text::Wipe(m_writing);
    m_written = 0;
    // A due heartbeat goes ahead of waiting orders, but only between frames, never inside one.
    if (const uint64_t now = SteadyClock::Now(); now >= m_beatAt + m_heartbeat) {
        m_beatAt = now;
        m_writing = WriteFrame(c_lineFrame, {});
        return true;
    }
    const std::lock_guard lock(m_lock);
    if (m_ended || m_waiting.empty())
        return false;
    m_writing = std::move(m_waiting.front().bytes);
    m_waiting.pop_front();
    return true;
}

void CLine::Wait() {
    // Asks for POLLOUT only with a rest to write; otherwise a writable socket would end each poll
    // at once.
    const short events = m_written < m_writing.size() ? POLLIN | POLLOUT : POLLIN;
    pollfd watched[] = {{m_socket->Descriptor(), events, 0}, {m_wakeUp, POLLIN, 0}};
    poll(watched, std::size(watched), c_clockCheck);
    eventfd_t count;
    // Resets the counter, so many wake-ups cost one round. One that comes before the poll is kept
    // by the counter and ends it at once.
    eventfd_read(m_wakeUp, &count);
}

void CLine::Deliver(Frame& frame) {
    if (frame.number == c_lineFrame) {
        m_takenOver = SaysTakenOver(frame);
        return;
    }
    const std::lock_guard calling(m_calling);
    std::unique_lock lock(m_lock);
    // Only an empty entry takes the bytes, so a second frame with the same number cannot replace
    // an answer.
    if (const auto awaited = m_answers.find(frame.number); awaited != m_answers.end() && !awaited->second) {
        awaited->second = std::move(frame.bytes);
        m_changed.notify_all();
    }
    const auto found = m_receivers.find(frame.number);
    if (found == m_receivers.end())
        return;
    IChannelReceiver* receiver = found->second;
    // The receiver may queue new orders from its callback, so m_lock is released; m_calling stays
    // held to make Forget wait.
    lock.unlock();
    receiver->OnFrame(frame.number, frame.bytes.data(), int(frame.bytes.size()));
}

bool CLine::End() {
    const std::lock_guard lock(m_lock);
    // Waiters cannot check before the lock is released, and by then the flag is set.
    m_changed.notify_all();
    return !m_ended.exchange(true);
}

// One by one: a receiver that hears of the end may make others forgotten.
void CLine::TellReceivers() {
    while (true) {
        const std::lock_guard calling(m_calling);
        std::unique_lock lock(m_lock);
        if (m_receivers.empty())
            return;
        IChannelReceiver* receiver = m_receivers.begin()->second;
        // All entries of the receiver go before the call, so one registered under 4 and 7 hears of
        // the loss once.
        std::erase_if(m_receivers, [&](const auto& entry) { return entry.second == receiver; });
        lock.unlock();
        receiver->OnLost(m_handle);
    }
}
