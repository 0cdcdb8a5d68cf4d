// The one way into all logins.

#include "config/TradeConfig.h"
#include "helpers/text/StringTableRef.h"
#include "outside/journa/LogScope.h"
#include "trade/channel/AccountImpl.h"
#include "trade/channel/Core.h"
#include "trade/channel/ServerLogins.h"
#include "trade/channel/Services.h"
#include "trade/channel/Texts.h"

int FillSecureConnectParams(SecureConnectParams* params) {
    if (!params || !Services().hasCommunication)
        return 0;
    const int type = params->type ? params->type : Services().infoConnType;
    const bool showsCertificate = type == 2 || type == 5 || type == 6;
    *params = showsCertificate && Services().config ? Services().config->GetSecrets().client : SecureConnectParams();
    params->type = type;
    return 1;
}

int CAccount::Login(CString& text, int reconnect, int mayCreateChannel, const CString& address) {
    const LogScope scope(orderixLog, "CAccount::Login", "AccountType:%d", m_type);
    if (HasEnded()) {
        text = TradeText(c_textNoChannel);
        return 0;
    }
    if (!BeginLogin()) {
        text = QuoteText(c_textLoginRunning);
        return 0;
    }
    const auto self = shared_from_this();
    bool loggedIn;
    {
        const std::shared_ptr<void> end(nullptr, [this](void*) { EndLogin(); });
        const bool accepted = LoginByType({text, reconnect != 0, mayCreateChannel != 0, address});
        loggedIn = SettleLogin(accepted, reconnect);
        if (accepted && !loggedIn)
            text = TradeText(c_textNoChannel);
    }
    if (loggedIn && m_type == AccountType_Trade)
        StartBizTimers();
    return loggedIn;
}

bool CAccount::BeginLogin() {
    const std::lock_guard guard(m_lock);
    if (m_ended || m_loginThread != std::thread::id())
        return false;
    m_loginThread = std::this_thread::get_id();
    m_loggedIn = 0;
    m_refused = false;
    return true;
}

// The line may have ended since it brought the answer.
bool CAccount::SettleLogin(bool accepted, bool reconnect) {
    const std::lock_guard guard(m_lock);
    m_loggedIn = accepted && m_connected && !m_ended;
    if (m_loggedIn)
        m_retries = m_forcedOffline = 0;
    if (m_loggedIn && !reconnect && m_gaveUp)
        m_suppressed = m_gaveUp = false;
    // Trying a refused password again and again would get the account locked.
    if (m_refused && reconnect)
        m_suppressed = m_gaveUp = true;
    return m_loggedIn;
}

void CAccount::EndLogin() {
    const std::lock_guard guard(m_lock);
    m_loginThread = {};
    m_changed.notify_all();
}

int CAccount::IsLoggingIn() {
    const std::lock_guard guard(m_lock);
    return m_reconnecting || m_loginThread != std::thread::id();
}

bool CAccount::LoginByType(const LoginCall& call) {
    if (m_type == AccountType_Trade)
        return LoginTrade(call);
    if (m_type == AccountType_HKLevel2)
        return LoginHKLevel2(call);
    const ServerLoginKind* kind = FindServerLoginKind(m_type);
    return kind && LoginServer(*kind, call);
}
