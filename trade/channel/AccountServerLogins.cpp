// The logins at quote, information and push servers.

#include <utility>

#include "helpers/text/StringTableRef.h"
#include "outside/wirelux/Wirelux.h"
#include "trade/channel/AccountImpl.h"
#include "trade/channel/Core.h"
#include "trade/channel/Exchange.h"
#include "trade/channel/GatewayFunctions.h"
#include "trade/channel/ProtoMsg.h"
#include "trade/channel/ServerLogins.h"
#include "trade/channel/Services.h"
#include "trade/channel/Texts.h"
#include "trade/feedora/Feedora.h"
#include "trade/model/RequestNumbers.h"

// A new channel takes the place of the old one only when the login on it has succeeded.
bool CAccount::LoginServer(const ServerLoginKind& kind, const LoginCall& call) {
    if (!Services().channelManager || !Services().channels) {
        call.text = QuoteText(c_textNoServerChannels);
        return false;
    }
    const int previous = GetConnectHandle();
    const bool needsChannel = call.reconnect || !previous || previous == Get(m_deadChannel);
    const bool mayGoOn = previous || call.mayCreateChannel;
    const int channel = !mayGoOn ? 0 : needsChannel ? OpenServerChannel(kind, call) : previous;
    SetConnected(channel != 0);
    if (!channel) {
        call.text = QuoteText(c_textCannotConnect);
        return false;
    }
    Set(m_forcedOffline, 0);
    if (!GreetServer(kind, channel, call.text) || (needsChannel && !ReplaceChannel(channel))) {
        GiveUpChannel(kind, channel);
        return false;
    }
    if (needsChannel && previous) {
        orderixLog.Debug("%s断线重连销毁之前的连接 连接句柄 %d", kind.logPrefix, previous);
        Services().channelManager->DestroyChannel(previous);
    }
    if (call.reconnect && Services().dataEngine)
        Services().dataEngine->MoveChannel(channel, GetServerId(), previous);
    return true;
}

int CAccount::OpenServerChannel(const ServerLoginKind& kind, const LoginCall& call) {
    if (call.reconnect)
        orderixLog.Info("%s断线重连开始", kind.logPrefix);
    SecureConnectParams client{.type = m_type == AccountType_PrependOrder ? c_securedConnection : 0};
    const bool isSecured = kind.greeting == ServerLoginKind::Synchronisation && FillSecureConnectParams(&client);
    const int channel = CreateChannel(GetServerId(), call.address, isSecured ? &client : nullptr);
    if (call.reconnect)
        orderixLog.Debug("%s断线重连创建新的连接 连接句柄 %d", kind.logPrefix, channel);
    Set(m_newChannel, channel);
    if (!HasEnded())
        return channel;
    CloseChannel();
    return 0;
}

bool CAccount::ReplaceChannel(int channel) {
    const std::lock_guard guard(m_lock);
    if (m_ended || channel == m_deadChannel)
        return false;
    m_channel = std::exchange(m_newChannel, 0);
    m_connected = m_ownsChannel = 1;
    return true;
}

void CAccount::GiveUpChannel(const ServerLoginKind& kind, int channel) {
    const bool isGateway = kind.greeting == ServerLoginKind::Synchronisation;
    const char* server = !isGateway ? "" : m_type == AccountType_PrependOrder ? "器" : "服务器";
    orderixLog.Debug("%s%s登陆失败 连接句柄 %d", kind.logPrefix, server, channel);
    Services().channelManager->DestroyChannel(channel);
    const std::lock_guard guard(m_lock);
    m_newChannel = m_connected = 0;
    if (channel == m_channel)
        m_deadChannel = channel;
}

bool CAccount::GreetServer(const ServerLoginKind& kind, int channel, CString& text) {
    switch (kind.greeting) {
        case ServerLoginKind::None:
            return true;
        case ServerLoginKind::Level2:
            return LoginLevel2(kind, channel, text);
        case ServerLoginKind::Synchronisation:
            return Synchronise(kind, channel);
        default:
            return SendLoginPacket(kind, channel);
    }
}

std::string CAccount::ExchangeLogin(int channel, std::string_view request) {
    const std::string answer = SendAndWait(channel, request, c_serverLoginMilliseconds).answer;
    if (!answer.empty() && Services().dataEngine)
        Services().dataEngine->OnLoginAnswer(GetServerId(), answer.data(), int(answer.size()));
    return answer;
}

bool CAccount::SendLoginPacket(const ServerLoginKind& kind, int channel) {
    const std::string answer = ExchangeLogin(channel, kind.greeting == ServerLoginKind::PushMessage
                                                          ? BuildPushLoginMessage()
                                                          : BuildServerLoginPacket(kind, GetServerId(), channel));
    if (!IsLoginAccepted(answer)) {
        const char* what = m_type == AccountType_Level1 ? "登录包" : "服务器同步包";
        orderixLog.Debug("%s发送%s失败 连接句柄 %d", kind.logPrefix, what, channel);
        return false;
    }
    if (kind.files != ServerLoginKind::NoFiles)
        StoreInformationPaths(LoginAnswerBody(answer), kind.files == ServerLoginKind::PathsAndTree);
    if (kind.greeting == ServerLoginKind::Packet)
        AskServerText(channel, kind.family);
    return true;
}

bool CAccount::AskServerText(int channel, int family) {
    constexpr size_t c_textAt = 16;
    const std::string answer = SendAndWait(channel, BuildServerTextRequest(family), c_serverLoginMilliseconds).answer;
    if (answer.size() < c_textAt)
        return false;
    SetServerText(answer.c_str() + c_textAt);
    return true;
}

bool CAccount::Synchronise(const ServerLoginKind& kind, int channel) {
    const int function = GetGatewayFunctionNo(Request_Heartbeat);
    CProtoMsg message;
    message.SetHeaderValue(ProtoHeader_Function, function);
    message.SetHeaderValue(ProtoHeader_Value1, GetHeaderValue1());
    message.SetHeaderValue(ProtoHeader_Value2, GetHeaderValue2());
    message.SetHeaderValue(ProtoHeader_Value3, GetHeaderValue3());
    message.SetHeaderValue(ProtoHeader_Station, 0);
    message.SetHeaderValue(ProtoHeader_Error, 0);
    message.SetHeaderValue(ProtoHeader_Serial, int32_t(Services().channels->NextSerial(channel)));
    const std::string answer = SendAndWait(channel, message.Compose(), c_serverLoginMilliseconds).answer;
    if (answer.empty() || !message.Parse(answer) || message.GetHeaderValue(ProtoHeader_Function) != function ||
        message.GetHeaderValue(ProtoHeader_Error)) {
        const char* prefix = m_type == AccountType_PrependOrder ? "埋单" : kind.logPrefix;
        orderixLog.Debug("%s发送服务器同步包失败 连接句柄 %d", prefix, channel);
        return false;
    }
    SetHeaderValue2(message.GetHeaderValue(ProtoHeader_Value2));
    SetHeaderValue3(message.GetHeaderValue(ProtoHeader_Value3));
    SetServerText(message.GetJrid());
    return true;
}
