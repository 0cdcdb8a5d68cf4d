// The service's servers, and what their flag file says.

#include <algorithm>
#include <random>

#include "config/core/Secret.h"
#include "outside/sharedon/PackedText.h"
#include "outside/sharedon/XmlHelper.h"
#include "platform/system/Files.h"
#include "update/files/EncryptXMLDoc.h"
#include "update/files/Places.h"
#include "update/files/Signature.h"
#include "update/files/UpdateHelper.h"
#include "update/service/UpdateService.h"
#include "update/transfer/ServerTester.h"

using namespace update;

namespace {

// One limit serves the probing of the servers and each of the two small downloads of a check.
constexpr int c_checkSeconds = 5;

// The same reader serves the saved list and the flag file; order and duplicates stay as they are
// in the XML, and AddServer drops the duplicates later.
std::vector<UP_SERVER_CFG> ServersOf(const TiXmlElement* root, const char* name) {
    std::vector<UP_SERVER_CFG> servers;
    for (const TiXmlElement* element : ChildrenOf(root, name))
        servers.push_back({TextOf(*element, "address"), NumberOf(*element, "port")});
    return servers;
}

// "9:30" gives 9 * 60 + 30 = 570. Text that does not split into exactly two parts gives nothing,
// and SilentTime then passes over the window.
std::optional<int> MinuteOfDay(const std::string& time) {
    std::vector<CString> parts;
    if (CUpdateHelper::SplitParam(time.c_str(), parts, ':') != 2)
        return {};
    return atoi(parts[0]) * 60 + atoi(parts[1]);
}

// Nobody vouches for this text: the helper refuses one that is nested deeply enough to exhaust the stack.
bool ParseFlag(const std::string& bytes, TiXmlDocument& document) {
    // A flag may come packed or plain: when unpacking fails, the bytes themselves are parsed.
    std::string unpacked;
    return XmlHelper::Parse(packed::Unpack(bytes, unpacked) ? unpacked : bytes, document);
}

// A limit of 20 gives 0 to 19. Limits below 2 are answered apart, because a distribution from 0 to
// -1 would be undefined.
int RandomBelow(int limit) {
    std::random_device source;
    return limit < 2 ? 0 : std::uniform_int_distribution(0, limit - 1)(source);
}

}  // namespace

// Probes the servers known at this moment, through the proxy known at this moment; a server added
// later is not probed until Init runs again. The probing happens without m_lock, so the other
// methods stay usable meanwhile.
void CUpdateObj::Init() {
    LoadProxyInfo();
    auto prober = std::make_shared<CServerTester>(Proxy());
    prober->TestServers(Servers(), c_checkSeconds);
    const std::lock_guard lock(m_lock);
    // After the swap `prober` holds the former one. The lock is declared later and so released
    // first, which lets the former prober go outside of it.
    m_prober.swap(prober);
}

// The file belongs to the settings, so it is read without being rewritten.
void CUpdateObj::LoadProxyInfo() {
    CEncryptXMLDoc document;
    // A file that cannot be loaded leaves the proxy as it was, whereas one that loads but has no
    // enabled proxy resets it to the default.
    if (!document.LoadFromBytes(files::Read(c_proxyFile)) || !document.RootElement())
        return;
    const TiXmlElement* settings = document.RootElement()->FirstChildElement("Proxy");
    const TiXmlElement* address = settings ? settings->FirstChildElement("addr") : nullptr;
    UpdateProxy proxy;
    if (address && NumberOf(*settings, "enable") != 0 && TextOf(*address, "IP") != "0.0.0.0") {
        // Only 0 and 2 choose SOCKS; every other number, and a missing one through the default of
        // 1, means HTTP.
        const int type = NumberOf(*address, "type", 1);
        proxy = {type == 0   ? UpdateProxy::c_socks4
                 : type == 2 ? UpdateProxy::c_socks5
                             : UpdateProxy::c_http,
                 TextOf(*address, "IP"), NumberOf(*address, "port", 80), TextOf(*address, "username"),
                 OpenSecret(TextOf(*address, "userpwd"))};
    }
    const std::lock_guard lock(m_lock);
    m_proxy = proxy;
}

UpdateProxy CUpdateObj::Proxy() {
    const std::lock_guard lock(m_lock);
    return m_proxy;
}

// Hands out a copy made under the lock, so a caller can walk through it while AddServer changes
// the list.
std::vector<UP_SERVER_CFG> CUpdateObj::Servers() {
    const std::lock_guard lock(m_lock);
    return m_servers;
}

// Appends, so the order of arrival is kept; BestOrFirstServer relies on it when it falls back on
// the front.
void CUpdateObj::AddServer(const UP_SERVER_CFG& server) {
    const std::lock_guard lock(m_lock);
    if (std::ranges::count(m_servers, server) == 0)
        m_servers.push_back(server);
}

UP_SERVER_CFG CUpdateObj::BestServer() {
    const std::lock_guard lock(m_lock);
    return m_prober ? m_prober->GetBestServer() : UP_SERVER_CFG{};
}

// Falls back on the first known server while there is no prober or it has found none. An empty
// address in the result means that no server is known at all; Check then stops.
UP_SERVER_CFG CUpdateObj::BestOrFirstServer() {
    const UP_SERVER_CFG best = BestServer();
    const std::vector<UP_SERVER_CFG> servers = Servers();
    return best.address.IsEmpty() && !servers.empty() ? servers.front() : best;
}

// The user may have set a proxy in the login since this object was made.
void CUpdateObj::SetUpdateServerAddress(const CString& address, int port) {
    LoadProxyInfo();
    AddServer({address, port});
    // The whole list is saved, not only the new entry, so that LoadServerConfig finds the earlier
    // servers again.
    SaveServerConfig(Servers());
}

void CUpdateObj::LoadServerConfig() {
    CEncryptXMLDoc document;
    if (!document.LoadFromFile(c_serverList, 1))
        return;
    for (const UP_SERVER_CFG& server : ServersOf(document.RootElement(), nullptr))
        AddServer(server);
}

int CUpdateObj::SaveServerConfig(const std::vector<UP_SERVER_CFG>& servers) {
    CEncryptXMLDoc document;
    TiXmlElement& root = AddChild(document, "root");
    for (const UP_SERVER_CFG& server : servers) {
        TiXmlElement& element = AddChild(root, "server");
        element.SetAttribute("type", "http");
        element.SetAttribute("address", server.address.GetString());
        element.SetAttribute("port", server.port);
    }
    return document.SaveFile(c_serverList, 1);
}

// Compares the lists as sets, in both directions: {A, B} and {B, A, A} are the same, while {A, B}
// and {A} differ because B is gone. An empty fresh list never counts as a change, so a flag that
// names no servers cannot wipe the saved ones.
int CUpdateObj::IsServerListUpdated(const std::vector<UP_SERVER_CFG>& old, const std::vector<UP_SERVER_CFG>& fresh) {
    const auto contains = [](const auto& all, const auto& some) {
        return std::ranges::all_of(some, [&](const auto& server) { return std::ranges::count(all, server) > 0; });
    };
    return !fresh.empty() && !(contains(old, fresh) && contains(fresh, old));
}

void CUpdateObj::LoadFTPServerConfig() {
    CEncryptXMLDoc document;
    if (!document.LoadFromFile(c_serverList, 1) || !document.RootElement())
        return;
    TiXmlElement* ftp = document.RootElement()->FirstChildElement("ftp");
    if (!ftp)
        return;
    const CString stored = TextOf(*ftp, "password"), password = OpenSecret(stored);
    // Opening a password that was never sealed gives it back unchanged, which is how one in the
    // clear is recognised. It is sealed in the file at once, while the opened form is kept in
    // memory.
    if (!stored.IsEmpty() && password == stored) {
        ftp->SetAttribute("password", SealSecret(password).GetString());
        document.SaveFile(c_serverList, 1);
    }
    const std::lock_guard lock(m_lock);
    m_ftpAddress = TextOf(*ftp, "address");
    m_ftpPort = TextOf(*ftp, "port");
    m_ftpUser = TextOf(*ftp, "username");
    m_ftpPassword = password;
}

void CUpdateObj::GetFTPServerConfig(CString& address, CString& port, CString& user, CString& password) {
    const std::lock_guard lock(m_lock);
    address = m_ftpAddress;
    port = m_ftpPort;
    user = m_ftpUser;
    password = m_ftpPassword;
}

// A new server list changes only the saved file, so a repeated check would find the same: there is none.
void CUpdateObj::CheckVersionImpl(int) {
    // Held for the whole check, so checks run one after another; m_lock is taken only for short
    // moments within.
    const std::lock_guard alone(m_oneCheck);
    m_type = Check();
    // The state comes last: whoever waits for this bit must find m_type already set.
    AddUpdateState(UPDATE_STATE_CHECKED);
}

EUpdateType CUpdateObj::Check() {
    // Init takes m_lock itself and probes for seconds, so the lock is given up before it is
    // called.
    std::unique_lock lock(m_lock);
    const bool hasProber = m_prober != nullptr;
    lock.unlock();
    if (!hasProber)
        Init();
    const UP_SERVER_CFG server = BestOrFirstServer();
    if (server.address.IsEmpty())
        return UPDATE_TYPE_NONE;
    CConnection connection(Proxy(), m_isEnding);
    const auto text = connection.Download(server, "/update_flag.xml", c_checkSeconds);
    TiXmlDocument document;
    if (!text || !ParseFlag(*text, document))
        return UPDATE_TYPE_NONE;
    const TiXmlElement& flag = *document.RootElement();
    m_serverVersion = TextOf(flag, "version");
    // A flag without this attribute leaves the present setting as it is.
    m_usesConfigUpdate = NumberOf(flag, "UseConfigUpdate", m_usesConfigUpdate) != 0;
    // The text goes along as it was downloaded, perhaps still packed, because the signature is
    // checked against those bytes. TypeFor, further down, needs m_serverVersion set above.
    TakeServerList(flag, *text, connection);
    const EUpdateType type = TypeFor(flag);
    if (type == UPDATE_TYPE_SILENT || type == UPDATE_TYPE_ASK)
        m_silentTime = SilentTime(flag, CTime::GetCurrentTime(), RandomBelow(NumberOf(flag, "DelayTime"))).GetTime();
    return type;
}

// The signature is fetched only when the list really differs, which spares most checks a second
// download. Without a valid one the saved list stays.
void CUpdateObj::TakeServerList(const TiXmlElement& flag, const std::string& flagText, CConnection& connection) {
    const std::vector<UP_SERVER_CFG> fresh = ServersOf(&flag, "server");
    if (!IsServerListUpdated(Servers(), fresh))
        return;
    const auto signature = connection.Download(BestOrFirstServer(), "/update_flag.xml.sig", c_checkSeconds);
    if (signature && IsSigned("update_flag.xml", flagText, *signature))
        SaveServerConfig(fresh);
}

// The version is judged first, so a missing manifest cannot force one that MayFollowInstalled
// refuses. Where it allows the version, a manifest that cannot be loaded forces the update,
// whatever type was wanted.
EUpdateType CUpdateObj::TypeFor(const TiXmlElement& flag) {
    const auto offered = ParseVersion(m_serverVersion);
    if (!offered || !MayFollowInstalled(*offered))
        return UPDATE_TYPE_NONE;
    {
        const std::lock_guard lock(m_lock);
        m_installed = ParseVersion(GetDisplayVersion()).value_or(Version{});
        m_offered = *offered;
    }
    CEncryptXMLDoc manifest;
    if (!manifest.LoadFromFile(c_installedManifest, 1))
        return UPDATE_TYPE_FORCE;
    if (!manifest.RootElement())
        return UPDATE_TYPE_NONE;
    const int type = m_takesServersType ? NumberOf(flag, "update_type", UPDATE_TYPE_ASK) : m_wantedType.load();
    // A number outside the known types becomes a silent update instead of being cast blindly.
    return type >= UPDATE_TYPE_NONE && type <= UPDATE_TYPE_FORCE ? static_cast<EUpdateType>(type) : UPDATE_TYPE_SILENT;
}

// With a window from 9:30 to 10:30 and a delay of 20, 9:50 leads to minute 610, which lies within
// 570 to 630, so it moves to 630 + 20 = 650, or 10:50. Both ends of a window are forbidden.
// Windows are taken in file order, each seeing the minute as the ones before it left it.
CTime CUpdateObj::SilentTime(const TiXmlElement& flag, CTime now, int delayMinutes) {
    const int present = now.GetHour() * 60 + now.GetMinute();
    int minute = present + delayMinutes;
    for (const TiXmlElement* window : ChildrenOf(&flag, "forbidden_time")) {
        const auto start = MinuteOfDay(TextOf(*window, "start")), end = MinuteOfDay(TextOf(*window, "end"));
        if (start && end && *start <= minute && minute <= *end)
            minute = *end + delayMinutes;
    }
    // Adding the difference keeps the seconds and carries over midnight: 23:50 is 1430, a delay of
    // 20 gives 1450, and the 1200 seconds between them end at 0:10 the next day.
    return now.GetTime() + int64_t{60} * (minute - present);
}
