#include "trade/channel/ServerLogins.h"

#include <algorithm>

#include "config/TradeConfig.h"
#include "helpers/text/Paths.h"
#include "helpers/text/StringTableRef.h"
#include "platform/system/Files.h"
#include "trade/Account.h"
#include "trade/channel/Bytes.h"
#include "trade/channel/Ciphers.h"
#include "trade/channel/Core.h"
#include "trade/channel/Services.h"
#include "trade/channel/Texts.h"

namespace {

using enum ServerLoginKind::Greeting;
using enum ServerLoginKind::InfoFiles;

constexpr ServerLoginKind c_kinds[] = {
    {AccountType_Level1, Packet, "行情Level1", 258, 4, 2, PathsAndTree},
    {AccountType_Level2, Level2, "行情Level2", 269, 4, 3},
    {AccountType_Information, Synchronisation, "资讯"},
    {AccountType_Center, Synchronisation, "中心端"},
    {AccountType_Futures, Packet, "期货行情", 264, 8, 4},
    {AccountType_HK, Packet, "港股行情", 263, 8, 5},
    {AccountType_Foreign, Packet, "外盘行情", 289, 8, 8},
    {AccountType_Commodities, Packet, "商品行情", 288, 8, 9, Paths},
    {AccountType_CAE, Packet, "文交所行情", 291, 8, 10, Paths},
    {AccountType_Option, Packet, "期权行情", 293, 8, 11},
    {AccountType_US, Packet, "美股行情", 292, 8, 12},
    {AccountType_Vexa, None, "T2行情"},
    {AccountType_CAE_HN, Packet, "文交所行情", 291, 8, 10, Paths},
    {AccountType_CAE_HEB, Packet, "文交所行情", 291, 8, 10, Paths},
    {AccountType_CAE_HXBJ, Packet, "文交所行情", 291, 8, 10, Paths},
    {AccountType_PrependOrder, Synchronisation, "埋单服务"},
    {AccountType_PushInfo, PushMessage, "资讯主推服务器"},
    {AccountType_STARMarket, PlainPacket, "科创板服务器", 258, 0, 2},
};

constexpr size_t c_resultAt = 16, c_bodyLengthAt = 20, c_bodyAt = 24;

const TradeSecrets& Secrets() {
    static const TradeSecrets none;
    return Services().config ? Services().config->GetSecrets() : none;
}

std::string PlainBody(const ServerLoginKind& kind) {
    constexpr size_t c_field = 64, c_size = 136;
    constexpr uint16_t c_withServerPassword = 4, c_futuresLogin = 264;
    CString password;
    if (kind.flags & c_withServerPassword)
        password = Secrets().serverPassword;
    else if (kind.message != c_futuresLogin)
        password = DesEncryptText("", Secrets().cipherKey);
    std::string body = std::string(c_field, '\0') + password.Left(c_field).Str();
    body.resize(c_size);
    return body;
}

// The text comes from the settings and is no format: only its first placeholder is filled in.
std::string EncipheredBody(int channel) {
    const CString& key = Services().legalizeKey;
    if (key.IsEmpty())
        return {};
    std::string text = Services().legalizeString.Str();
    if (const size_t placeholder = text.find("%s"); placeholder != text.npos)
        text.replace(placeholder, 2, Services().channelManager->GetMacAddress(channel).Str());
    std::string body(text.size(), '\0');
    CQxBlowFish(key.GetString(), key.GetLength()).Encrypt(body.data(), text.data(), int(text.size()));
    return body;
}

bool IsKnownSection(const CString& name) {
    for (int id = c_textFirstOtherSection; id <= c_textLastOtherSection; ++id) {
        if (name == QuoteText(id))
            return true;
    }
    return name.Find(QuoteText(c_textInfoPathSection)) >= 0;
}

}  // namespace

const ServerLoginKind* FindServerLoginKind(int accountType) {
    const auto found = std::ranges::find(c_kinds, accountType, &ServerLoginKind::type);
    return found == std::end(c_kinds) ? nullptr : found;
}

std::string ServerLoginPacket::WithBody(std::string_view body) const {
    return std::string(reinterpret_cast<const char*>(this), sizeof *this).append(body);
}

std::string BuildServerLoginPacket(const ServerLoginKind& kind, int serverKind, int channel) {
    ServerLoginPacket packet{.message = kind.message, .family = kind.family, .flags = kind.flags};
    if (kind.greeting == PlainPacket || !Services().legalizedKinds.contains(serverKind)) {
        const std::string body = PlainBody(kind);
        packet.descriptor = uint16_t(body.size() / 8);
        return packet.WithBody(body);
    }
    constexpr uint8_t c_enciphered = 16;
    const std::string body = EncipheredBody(channel);
    packet.bodyMark = c_enciphered;
    packet.descriptor = uint16_t(-body.size());
    return body.empty() ? body : packet.WithBody(body);
}

std::string BuildPushLoginMessage() {
    constexpr int32_t c_login = 101;
    CString json;
    json.Format("{\"action\":101,\"userId\":\"%s\"}", Secrets().pushUser);
    std::string head(9, '\x01');
    PutAt(head, 1, c_login);
    PutAt(head, 5, int32_t(json.GetLength()));
    return head + json.Str();
}

std::string BuildServerTextRequest(int family) {
    return ServerLoginPacket{.message = 259, .family = family}.WithBody(std::string(8, '\0'));
}

bool IsLoginAccepted(std::string_view answer) {
    return ReadAt<int16_t>(answer, c_resultAt, -1) == 0;
}

std::string_view LoginAnswerBody(std::string_view answer) {
    const size_t length = ReadAt<uint32_t>(answer, c_bodyLengthAt);
    return answer.size() >= c_bodyAt + length ? answer.substr(c_bodyAt, length) : std::string_view();
}

void StoreInformationPaths(std::string_view ini, bool withTree) {
    constexpr size_t c_longest = 256 * 1024;
    if (ini.empty() || ini.size() > c_longest)
        return;
    const CString text(ini.substr(0, ini.find('\0')));
    const CString folder = GetFolderByKind(FOLDER_SETTING);
    if (!files::Write(folder + "infopath.ini", text) || !withTree)
        return;
    CString tree;
    bool isInTree = false;
    for (int next = 0; next >= 0;) {
        CString line = text.Tokenize("\r\n", next);
        line.Trim();
        const int equals = line.Find('=');
        if (const int end = line.Find(']'); line[0] == '[' && end > 0) {
            isInTree = !IsKnownSection(line.Mid(1, end - 1).Trim());
            if (isInTree)
                tree += line.Left(end + 1) + "\r\n";
        } else if (isInTree && equals > 0 && line[0] != ';' && equals + 1 < line.GetLength()) {
            tree += line + "\r\n";
        }
    }
    if (!tree.IsEmpty())
        files::Write(folder + "InfoTree.ini", tree);
}
