// The logins with a user's own Level-2 name and password.

#include "helpers/text/StringTableRef.h"
#include "outside/wirelux/Wirelux.h"
#include "trade/channel/AccountImpl.h"
#include "trade/channel/Bytes.h"
#include "trade/channel/Core.h"
#include "trade/channel/Records.h"
#include "trade/channel/ServerLogins.h"
#include "trade/channel/Services.h"
#include "trade/channel/Texts.h"

namespace {

std::string PackLogin(IAccount& account) {
    IPackService* service = Services().packer;
    IRowPacker* packer = service ? service->NewPacker(32) : nullptr;
    if (!packer)
        return {};
    packer->Begin();
    for (const char* name : {"c_login_type", "vc_user", "vc_user_pw"})
        packer->AddField(name, 'S', 255, 4);
    for (const CString& value : {account.GetInputContent(), account.GetAccountContent(), account.GetPassword()})
        packer->AddText(value);
    packer->End();
    const std::string record(packer->Buffer(), packer->Length());
    service->ReleasePacker(packer);
    return record;
}

Level2Rights RightsOf(IRowReader& row) {
    return {.userNo = row.ValueText(row.FindColumn("l_user_no")),
            .nickname = row.ValueText(row.FindColumn("vc_User_Nickname")),
            .productName = row.ValueText(row.FindColumn("vc_Product_Name")),
            .serviceName = row.ValueText(row.FindColumn("vc_service_name")),
            .endDate = row.ValueInt(row.FindColumn("l_pro_end_date")),
            .date = row.ValueInt(row.FindColumn("l_date")),
            .status = row.ValueChar(row.FindColumn("c_pro_status"))};
}

int StateOf(const std::vector<Level2Rights>& rights, const char* service) {
    constexpr int c_states[] = {3, 1, 2};  // of the statuses '1', '2' and '3'
    int state = 0;
    for (const Level2Rights& right : rights) {
        if (right.serviceName == service && right.status >= '1' && right.status <= '3')
            state = c_states[right.status - '1'];
    }
    return state;
}

}  // namespace

bool CAccount::LoginLevel2(const ServerLoginKind& kind, int channel, CString& text) {
    const std::string record = PackLogin(*this);
    if (record.empty()) {
        orderixLog.Debug("行情Level2断线重连打包服务获取失败 连接句柄 %d", channel);
        text = QuoteText(c_textLevel2NotPacked);
        return false;
    }
    const ServerLoginPacket packet{.message = kind.message,
                                   .serial = uint8_t(Services().channels->NextSerial(channel)),
                                   .family = kind.family,
                                   .descriptor = uint16_t(-record.size()),
                                   .flags = kind.flags};
    const std::string answer = ExchangeLogin(channel, packet.WithBody(record));
    if (answer.empty()) {
        orderixLog.Debug("行情Level2发送服务器同步包失败 连接句柄 %d", channel);
        text = QuoteText(c_textLevel2Unanswered);
        return false;
    }
    if (ReadAt<uint16_t>(answer, 0) != kind.message || !ReadLevel2Rights(LoginAnswerBody(answer), text))
        return false;
    constexpr int c_quoteFamily = 2;
    if (!AskServerText(channel, c_quoteFamily) && text.IsEmpty())
        text = QuoteText(c_textLevel2NoServerText);
    return true;
}

bool CAccount::ReadLevel2Rights(std::string_view record, CString& text) {
    constexpr size_t c_longest = 1000;
    const RowReader rows = record.empty() || record.size() > c_longest ? nullptr : ReadRows(record);
    if (!rows)
        return false;
    std::vector<Level2Rights> rights;
    for (const int infoColumn = rows->FindColumn("error_info"); !rows->AtEnd(); rows->NextRow()) {
        const int error = rows->ValueInt(rows->FindColumn("error_no"));
        const CString info = rows->ValueText(infoColumn);
        if (infoColumn >= 0 && (error || !info.IsEmpty())) {
            text.Format(QuoteText(c_textLevel2Error), error, info);
            break;
        }
        rights.push_back(RightsOf(*rows));
    }
    const bool accepted = rows->AtEnd();
    const std::lock_guard guard(m_lock);
    m_shLevel2State = StateOf(rights, "level2");
    m_szLevel2State = StateOf(rights, "sz_level2");
    m_level2Rights = std::move(rights);
    m_refused = !accepted;
    return accepted;
}

bool CAccount::LoginHKLevel2(const LoginCall& call) {
    if (!Services().channelManager || !Services().channels) {
        SetConnected(0);
        call.text = QuoteText(c_textNoServerChannels);
        return false;
    }
    ForgetDeadChannel();
    if (!GetConnectHandle()) {
        const int channel = call.mayCreateChannel ? CreateChannel(GetServerId(), call.address, nullptr) : 0;
        if (!channel || !AdoptChannel(channel)) {
            SetConnected(0);
            call.text = QuoteText(c_textCannotConnect);
            return false;
        }
    }
    SetConnected(1);
    if (Services().channels->Authenticate(GetConnectHandle(), GetAccountContent(), GetPassword()))
        return true;
    Set(m_refused, true);
    call.text = "登录被拒绝，请核对用户名和密码！";
    return false;
}
