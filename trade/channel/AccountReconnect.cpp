// An account's own thread, which logs it in again.

#include <algorithm>
#include <chrono>
#include <utility>

#include "helpers/text/StringTableRef.h"
#include "outside/journa/LogScope.h"
#include "platform/user/Dialog.h"
#include "trade/channel/AccountImpl.h"
#include "trade/channel/AccountMng.h"
#include "trade/channel/Core.h"
#include "trade/channel/Helpers.h"
#include "trade/channel/Texts.h"
#include "trade/channel/UiThread.h"

namespace {

constexpr int c_maxRetries = 5;
constexpr int c_firstPause = 500;  // milliseconds; each is twice the one before
constexpr int c_longestPause = 30000;

bool WentUnanswered(const CString& text) {
    return text == QuoteText(c_textCannotConnect) || text == QuoteText(c_textLoginRunning) ||
           text == TradeText(c_textNoChannel) || text == TradeText(c_textTimedOut) || text == "连接已断开！";
}

}  // namespace

// A gateway that cannot be reached, says nothing or hangs up has not been tried: it may be back after any time.
int CAccount::RetryLogin() {
    if (Get(m_retries) >= c_maxRetries)
        return 0;
    CString text;
    if (Login(text, 1, 0, ""))
        return 1;
    if (!WentUnanswered(text)) {
        const std::lock_guard guard(m_lock);
        ++m_retries;
    }
    return 0;
}

void CAccount::SetReconnectSuppressed(int suppressed) {
    const std::lock_guard guard(m_lock);
    m_suppressed = suppressed || m_ended;
    m_changed.notify_all();
}

int CAccount::StartReconnect() {
    std::thread ended;
    {
        const std::lock_guard guard(m_lock);
        if (m_suppressed || m_stopping || m_reconnecting)
            return 1;
        m_reconnecting = true;
        ended = std::exchange(m_thread, std::thread(&CAccount::ReconnectProc, this));
    }
    if (ended.joinable())
        ended.join();
    return 1;
}

int CAccount::ReconnectTo(const CString& address) {
    Set(m_reconnectAddress, address);
    SetReconnectToPending(1);
    SetReconnectSuppressed(0);
    return StartReconnect();
}

void CAccount::StopReconnectThread() {
    std::thread thread;
    {
        const std::lock_guard guard(m_lock);
        m_stopping = true;
        thread = std::move(m_thread);
        m_changed.notify_all();
    }
    if (thread.joinable())
        thread.join();
    Set(m_stopping, false);
}

void CAccount::ReconnectProc() {
    const LogScope scope(orderixLog, "CAccount::ReconnectProc", "AccountType:%d", m_type);
    int pause = 0;
    do {
        const bool done = Get(m_reconnectToPending) ? ReconnectToAddress() : ReconnectOnce();
        pause = done ? 0 : std::clamp(2 * pause, c_firstPause, c_longestPause);
        const int status = done ? AccountStatus_LoggedIn : AccountStatus_LoginFailed;
        if (IsForcedOffline())
            continue;
        ReportStatus(status);
        for (const auto& sub : m_manager.SubAccountsOf(m_id))
            sub->ReportStatus(sub->IsLoggedIn() ? AccountStatus_LoggedIn : AccountStatus_LoginFailed);
    } while (AwaitNextAttempt(pause));
}

bool CAccount::ReconnectOnce() {
    CString text;
    return m_type == AccountType_Trade ? RetryLogin() : Login(text, 1, 0, "");
}

bool CAccount::ReconnectToAddress() {
    std::unique_lock lock(m_lock);
    const CString address = std::exchange(m_reconnectAddress, {});
    const int wasLoggedIn = m_loggedIn;
    m_reconnectToPending = 0;
    lock.unlock();

    CString text;
    if (Login(text, 1, 1, address))
        return true;

    // The old line serves on, if it is still there.
    lock.lock();
    m_connected = m_channel != 0 && m_channel != m_deadChannel;
    m_loggedIn = wasLoggedIn && m_connected;
    lock.unlock();
    CString message = address + text;
    if (text.IsEmpty())
        message.Format(QuoteText(c_textReconnectFailed), address);
    PostToUi([message] { ShowMessageBox(message, SystemText(c_textHintCaption), MB_OK); });
    return false;
}

// Decided under the lock, so that a line that is lost just now finds either this thread going on or none.
bool CAccount::AwaitNextAttempt(int pause) {
    std::unique_lock lock(m_lock);
    const auto isOver = [this] {
        const bool isFine = m_loggedIn && m_connected;
        return m_stopping || m_suppressed || (!m_reconnectToPending && (isFine || m_retries >= c_maxRetries));
    };
    m_changed.wait_for(lock, std::chrono::milliseconds(pause), [&] { return isOver() || m_reconnectToPending; });
    m_reconnecting = !isOver();
    return m_reconnecting;
}
