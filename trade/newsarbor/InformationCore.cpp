/*
 * Keeps one line to the information server and sends requests over it in the name of the logged-in
 * trading account. Open finds the channel services; IsConnected makes or renews the line, and must
 * have done so before SendAndWait. That call packs the collected fields, waits for the answer and
 * passes it to the callback. A status callback marks a line as ended, and the next IsConnected
 * replaces it.
 */
#include "trade/newsarbor/InformationCore.h"

#include <atomic>
#include <utility>

#include "config/TradeConfig.h"
#include "outside/hostora/FindService.h"
#include "outside/kzrjycommd/GatewayMessage.h"
#include "outside/wirelux/Wirelux.h"
#include "platform/system/Module.h"
#include "trade/Account.h"
#include "trade/Orderix.h"
#include "trade/newsarbor/Reply.h"

namespace {

constexpr int c_centerKind = 4;

// The line believed to be up, or 0. m_line keeps the handle after the line ends, because the
// channel must still be destroyed.
std::atomic<int> g_livingLine = 0;

int OnLineEnded(const ChannelStatus* status) {
    int line = status->handle;
    // Clears the mark only if the ended line is the current one; late news of an old line leaves
    // its successor alone.
    g_livingLine.compare_exchange_strong(line, 0);
    return 1;
}

// The trading core is not loaded only to hear that nobody is logged in.
IAccount* TradingAccount() {
    auto* core = GetModuleHandle("Orderix.dll") ? FindService<IOrderixObj>("Orderix.OrderixObj") : nullptr;
    IAccountMng* accounts = core ? core->GetAccountMng() : nullptr;
    IAccount* account = accounts ? accounts->GetCurrentAccount(AccountType_Trade) : nullptr;
    return account && account->IsLoggedIn() ? account : nullptr;
}

}  // namespace

void CInformationCore::Open() {
    m_lines = FindService<IChannelManager>("Wirelux.ChannelManager");
    m_channels = FindService<IChannels>("Wirelux.Channels");
    if (m_lines)
        m_lines->SetStatusCallback(OnLineEnded);
}

void CInformationCore::Close() {
    // Must come first, as it needs m_lines, which is emptied next.
    CloseLine();
    if (m_lines)
        std::exchange(m_lines, nullptr)->RemoveStatusCallback(OnLineEnded);
}

void CInformationCore::CloseLine() {
    g_livingLine = 0;
    if (m_line)
        m_lines->DestroyChannel(std::exchange(m_line, 0));
}

int CInformationCore::IsConnected() {
    if (m_lines && !g_livingLine) {
        // Destroys a line that ended by itself before its handle is overwritten.
        CloseLine();
        auto* config = FindService<ITradeConfig>("Settara.TradeConfigObj");
        g_livingLine = m_line =
            m_lines->CreateChannel(c_centerKind, nullptr, config ? &config->GetSecrets().client : nullptr);
    }
    return m_line != 0;
}

bool CInformationCore::IsTradeLoggedIn() {
    return TradingAccount() != nullptr;
}

CString CInformationCore::GetCustomerNo() {
    IAccount* account = TradingAccount();
    return account ? account->GetFundAccount() : CString();
}

void CInformationCore::ResetPacket() {
    m_functionNo = 0;
    m_fields.clear();
    m_values.clear();
}

std::string CInformationCore::ValueOf(const char* field) const {
    // The first field of that name counts; an unknown name gives empty text.
    for (size_t i = 0; i < m_fields.size(); ++i) {
        if (m_fields[i].name == field)
            return m_values[i];
    }
    return {};
}

std::string CInformationCore::Compose(IAccount& account) const {
    CGatewayMessage message;
    message.Set(CGatewayMessage::Function, m_functionNo);
    // One part that can't be added makes the whole request empty, so it is never sent in part.
    // Equal counts also keep m_values[i] in range.
    bool isWhole = m_fields.size() == m_values.size() && message.AddText("client_id", account.GetClientId().Str()) &&
                   message.AddText("logon_session", account.GetRequestValues()["logon_session"].Str());
    for (size_t i = 0; isWhole && i < m_fields.size(); ++i) {
        const int type = m_fields[i].isBinary ? c_protoBinaryUnit : c_protoTextUnit;
        isWhole = message.AddUnit(type, m_fields[i].name.c_str(), m_values[i]);
    }
    return isWhole ? message.Compose() : std::string();
}

bool CInformationCore::SendAndWait(int milliseconds, IInformationCallBack* callback) {
    IAccount* account = TradingAccount();
    const std::string request = account && m_line ? Compose(*account) : std::string();
    if (request.empty())
        return false;
    char* answer = nullptr;
    int length = 0;
    if (m_channels->SendAndWait(m_line, request.data(), static_cast<int>(request.size()), milliseconds, &answer,
                                &length) != IChannels::c_answered) {
        CloseLine();  // or a silent server would hold the window for as long again at each further request
        return false;
    }
    CInformationReply reply({answer, size_t(length)}, ValueOf("vc_save_name") + "." + ValueOf("vc_atattch_ext"));
    m_channels->FreeAnswer(m_line, answer);
    // An answer to another function is refused before the callback sees it.
    if (reply.FunctionNo() != m_functionNo)
        return false;
    // The callback may be null. The reply is a local object, so its pointer is valid only during
    // the call.
    if (callback)
        callback->OnInformationReply(&reply, m_functionNo);
    return true;
}
