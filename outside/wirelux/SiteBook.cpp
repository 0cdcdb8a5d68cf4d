/*
 * Answers which sites a connection of some kind should try, and in which order. On the thread that
 * made the book, each question reads the settings anew and stores the result; other threads get
 * the stored copy. Redirections are kept apart from these copies, so a fresh reading does not lose
 * them. One lock guards both maps and is not held while the settings are read.
 */
#include "outside/wirelux/SiteBook.h"

#include <algorithm>
#include <charconv>
#include <cstdint>

#include "config/Communication.h"
#include "config/FindSettings.h"
#include "outside/wirelux/SecureSocket.h"
#include "platform/system/Thread.h"
#include "platform/text/Gbk.h"

namespace {

// Milliseconds. A setting of 3000, or none at all, gives 10000.
constexpr int c_leastHeartbeat = 10000;

IQxCommunication* Settings() {
    return FindSettings(&IQXInterfaceMng::GetCommunication);
}

// The form in which sites are compared: the host's case does not matter, the port does.
std::string AddressOf(const ConnectInfo& site) {
    return text::Lower(site.address.Str()) + ":" + std::to_string(site.port);
}

}  // namespace

CSiteBook::CSiteBook() : m_settingsThread(GetCurrentThreadId()) {
    IQxCommunication* settings = Settings();
    if (!settings)
        return;
    CArray<CommInfo*> sites;
    settings->GetAllSiteLists(&sites);
    settings->GetAllUserSiteLists(&sites);
    // Fills the copies before another thread can ask. Several sites may share a kind, which is
    // then read once.
    for (const CommInfo* site : sites) {
        const int kind = site->type;
        if (!m_services.contains(kind))
            m_services[kind] = Read(*settings, kind);
    }
}

CSiteBook::Service CSiteBook::Read(IQxCommunication& settings, int kind) {
    CArray<CommInfo*> sites;
    settings.GetSiteList(kind, &sites);
    settings.GetUserSiteList(kind, &sites);
    Service service{.heartbeat = settings.GetHeartBeat(kind)};
    for (const CommInfo* site : sites)
        service.sites.push_back({site->name, site->ip, site->port});
    const CString selected = settings.GetDefaultSiteName(kind);
    // Stable, so the others keep their order: A, B, C with B selected becomes B, A, C.
    std::ranges::stable_partition(service.sites, [&](const ConnectInfo& site) { return site.name == selected; });
    return service;
}

CSiteBook::Service CSiteBook::Find(int kind) {
    IQxCommunication* settings = GetCurrentThreadId() == m_settingsThread ? Settings() : nullptr;
    const Service fresh = settings ? Read(*settings, kind) : Service();
    const std::lock_guard lock(m_lock);
    // A kind that was never read gets an empty entry here: no sites and a heartbeat of 0, which
    // Heartbeat raises to the least.
    return settings ? m_services[kind] = fresh : m_services[kind];
}

std::vector<ConnectInfo> CSiteBook::Sites(int kind) {
    return Find(kind).sites;
}

int CSiteBook::Heartbeat(int kind) {
    return std::max(Find(kind).heartbeat, c_leastHeartbeat);
}

std::vector<ConnectInfo> CSiteBook::SitesToTry(int kind, const std::string& address) {
    std::vector<ConnectInfo> sites = Sites(kind);
    if (!address.empty()) {
        // A name must match exactly, an address in any case. Whoever names a site gets that one
        // alone, and a redirection plays no part.
        const auto named = std::ranges::find_if(sites, [&](const ConnectInfo& site) {
            return site.name.Str() == address || AddressOf(site) == text::Lower(address);
        });
        return named == sites.end() ? std::vector<ConnectInfo>() : std::vector{*named};
    }
    const std::lock_guard lock(m_lock);
    if (const auto first = m_redirected.find(kind); first != m_redirected.end()) {
        // The target may be in the list already, so it is taken out first and not tried twice.
        std::erase_if(sites, [&](const ConnectInfo& site) { return AddressOf(site) == AddressOf(first->second); });
        sites.insert(sites.begin(), first->second);
    }
    return sites;
}

bool CSiteBook::Redirect(int kind, const std::string& address) {
    const size_t colon = address.rfind(':');
    if (colon == address.npos || !CSecureSocket::IsHostName(address.substr(0, colon)))
        return false;
    uint16_t port = 0;
    const char* end = address.data() + address.size();
    // Text behind the digits, as in "1/x", stops the parse before the end. 70000 is read to the
    // end but does not fit, which leaves the port at 0, as does a missing number; the second check
    // refuses both.
    if (std::from_chars(address.data() + colon + 1, end, port).ptr != end || port == 0)
        return false;
    const std::lock_guard lock(m_lock);
    m_redirected[kind] = {CString(address), CString(address.substr(0, colon)), port};
    return true;
}
