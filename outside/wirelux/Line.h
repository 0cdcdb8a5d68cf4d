#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <thread>

#include "outside/wirelux/Frames.h"
#include "outside/wirelux/SecureSocket.h"
#include "outside/wirelux/Wirelux.h"

// One connection with its thread, which alone reads and writes. Bytes leave once, and a line that has ended stays so.
class CLine {
public:
    using StatusTeller = std::function<void(const ChannelStatus&)>;
    enum class Outcome { Answered, NotSent, TimedOut, Broken };

    CLine(int handle, int kind, int heartbeat, std::unique_ptr<CSecureSocket> socket, StatusTeller tell);
    ~CLine();  // waits for the thread

    int Kind() const { return m_kind; }
    const CString& MacAddress() const { return m_macAddress; }
    bool IsFinished() const { return m_finished; }  // the thread calls nobody any more

    Outcome Ask(std::string_view bytes, int milliseconds, std::string& answer);
    uint32_t Send(std::string_view bytes, IChannelReceiver* receiver);  // 0: nothing left
    void Forget(uint32_t number);
    void Close();  // tells no status and waits for nothing
    void Join();   // after Close: waits for the thread

private:
    uint32_t Queue(std::string_view bytes);  // these two under the lock
    bool Withdraw(uint32_t number);
    void Wake();

    void Run();
    int Serve();  // until the line ends; answers the status
    bool ReadSome(bool& more);
    bool WriteSome();
    bool TakeNextFrame();
    void Wait();
    void Deliver(Frame& frame);
    bool End();  // false: it had ended before
    void TellReceivers();

    const int m_handle;
    const int m_kind;
    const uint64_t m_heartbeat;  // milliseconds
    const CString m_macAddress;
    const StatusTeller m_tell;
    const int m_wakeUp;

    // The thread's own.
    std::unique_ptr<CSecureSocket> m_socket;
    CFrameReader m_reader;
    std::string m_writing;
    size_t m_written = 0;
    uint64_t m_heardAt;
    uint64_t m_beatAt;
    bool m_takenOver = false;

    std::recursive_mutex m_calling;  // held while a receiver runs; taken before m_lock
    std::mutex m_lock;               // of the members below
    std::condition_variable m_changed;
    std::atomic<bool> m_ended = false;
    uint32_t m_lastNumber = 0;
    std::deque<Frame> m_waiting;                               // no byte of these has left; they have their heads on
    std::map<uint32_t, std::optional<std::string>> m_answers;  // that somebody waits for
    std::map<uint32_t, IChannelReceiver*> m_receivers;

    std::atomic<bool> m_finished = false;
    std::thread m_thread;
};
