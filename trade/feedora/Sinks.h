#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>

#include "trade/feedora/Feedora.h"

// The registered sinks and the one thread that calls them, in the order of posting. Posting never waits, so it may be
// done under any lock; what is posted for a sink that is gone is dropped.
class CSinks {
public:
    ~CSinks() { Stop(); }
    void Start(std::function<void()> tick);  // runs on the thread some times a second
    void Stop();                             // delivers what waits

    int Add(IFeedoraSink* sink);
    void Remove(int handle);  // waits while the sink is being called, unless from that call
    bool Has(int handle);

    void PostData(int handle, std::string bytes);  // none: no answer will come
    void PostStatus(int status);                   // to all

private:
    struct Letter {
        int handle;
        int status;  // 0: data
        std::string bytes;
    };

    void Run(const std::function<void()>& tick);
    void DeliverFirst(std::unique_lock<std::mutex>& lock);

    std::mutex m_lock;
    std::condition_variable m_changed;
    std::map<int, IFeedoraSink*> m_sinks;
    std::deque<Letter> m_letters;
    int m_lastHandle = 0;
    int m_called = 0;
    bool m_stopping = false;
    std::thread::id m_caller;
    std::thread m_thread;
};
