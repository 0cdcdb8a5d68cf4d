#pragma once

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <string>
#include <thread>

#include "platform/text/CString.h"
#include "trade/channel/HttpGet.h"

// Fetches one address at a time, on a thread of its own. A failure closes the session: Get is refused until Open.
class AsyncWinHttp {
public:
    virtual ~AsyncWinHttp() { Close(); }

    bool Open();
    bool SetTimeout();  // 5 s to connect; false without a session
    // True: OnComplete will be called once, unless this object ends first. A request that still runs fails.
    bool Get(const CString& address, int tag = 0);

protected:
    // On the fetching thread, with all cleaned up: it may open and start the next request.
    virtual void OnComplete(bool /*success*/) {}
    const HttpAnswer& Answer() const { return m_answer; }  // these two inside OnComplete
    int AnsweredTag() const { return m_answeredTag; }

    void Close();  // waits for the thread; a class that overrides OnComplete calls it in its destructor

private:
    struct Request {
        std::string address;
        int connectLimit;
        int tag;
    };

    void Run();

    HttpAnswer m_answer;
    int m_answeredTag = 0;
    std::atomic<bool> m_giveUp = false;

    std::mutex m_lock;  // of the members below
    std::condition_variable m_changed;
    std::deque<Request> m_requests;
    int m_connectLimit = 0;  // milliseconds
    bool m_open = false;
    bool m_closing = false;
    std::thread m_thread;
};

class IWinHttpNotify {
public:
    virtual void OnHttpResult(CString text, int tag, int success) = 0;  // on the fetching thread

protected:
    ~IWinHttpNotify() = default;
};

// Hands the answer to an owner, in GBK, with the tag of its Get.
class AsyncWinHttpHelper final : public AsyncWinHttp {
public:
    explicit AsyncWinHttpHelper(IWinHttpNotify& owner) : m_owner(owner) {}
    ~AsyncWinHttpHelper() override { Close(); }

private:
    void OnComplete(bool success) override;

    IWinHttpNotify& m_owner;
};
