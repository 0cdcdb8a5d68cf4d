#include "trade/channel/AsyncWinHttp.h"

#include "outside/sharedon/Url.h"
#include "platform/system/Thread.h"
#include "trade/channel/Ciphers.h"

constexpr int c_usualConnectLimit = 60000;
constexpr int c_shortConnectLimit = 5000;

bool AsyncWinHttp::Open() {
    const std::lock_guard lock(m_lock);
    if (!m_open && !m_closing) {
        m_open = true;
        m_connectLimit = c_usualConnectLimit;
    }
    return m_open;
}

bool AsyncWinHttp::SetTimeout() {
    const std::lock_guard lock(m_lock);
    m_connectLimit = c_shortConnectLimit;
    return m_open;
}

bool AsyncWinHttp::Get(const CString& address, int tag) {
    const std::lock_guard lock(m_lock);
    if (!m_open || !IsWebAddress(address))
        return false;
    m_requests.push_back({address.Str(), m_connectLimit, tag});
    m_giveUp = true;
    m_changed.notify_all();
    if (!m_thread.joinable())
        m_thread = std::thread(&AsyncWinHttp::Run, this);
    return true;
}

void AsyncWinHttp::Close() {
    {
        const std::lock_guard lock(m_lock);
        m_open = false;
        m_closing = m_giveUp = true;
    }
    m_changed.notify_all();
    if (m_thread.joinable())
        m_thread.join();
}

void AsyncWinHttp::Run() {
    SetThreadName("HTTP");
    std::unique_lock lock(m_lock);
    while (true) {
        m_changed.wait(lock, [this] { return m_closing || !m_requests.empty(); });
        if (m_closing)
            return;
        const Request request = std::move(m_requests.front());
        m_requests.pop_front();
        m_giveUp = !m_requests.empty();
        lock.unlock();
        m_answer = HttpGet(request.address, request.connectLimit, m_giveUp);
        m_answeredTag = request.tag;
        lock.lock();
        if (m_closing)
            return;
        if (!m_answer.success && m_requests.empty())
            m_open = false;
        lock.unlock();
        OnComplete(m_answer.success);
        lock.lock();
    }
}

void AsyncWinHttpHelper::OnComplete(bool success) {
    m_owner.OnHttpResult(success ? WideToGbk(Answer().text) : CString(), AnsweredTag(), success);
}
