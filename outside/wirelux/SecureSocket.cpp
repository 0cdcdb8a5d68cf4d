/*
 * Opens an encrypted connection with libcurl and then passes plain bytes through it without
 * waiting. Connect sets the options on an easy handle, drives the handshake through a multi handle
 * so that the caller can give up midway, and tunes the finished socket. Read and Write work on
 * that same easy handle, so both handles must live as long as the connection. MacAddress starts
 * from the socket's own end and looks up which network interface carries it.
 */
#include "outside/wirelux/SecureSocket.h"

#include <fcntl.h>
#include <ifaddrs.h>
#include <linux/if_packet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>

#include <algorithm>
#include <cctype>
#include <cstring>
#include <span>

#include "outside/sharedon/TimeLimits.h"
#include "outside/wirelux/Log.h"
#include "platform/system/Files.h"
#include "platform/system/Machine.h"
#include "platform/system/Paths.h"

namespace {

constexpr char c_trustedServers[] = "public/credentials/servers.pem";
// The longest sleep between two questions to `giveUp` during the handshake.
constexpr int c_giveUpCheck = 20;  // milliseconds

// Zeros alone, as the loopback interface has, count as no address. Otherwise the bytes 00 1A 2B
// become "00-1A-2B": the dash is left out only while the text is still empty.
CString MacText(std::span<const BYTE> address) {
    if (std::ranges::all_of(address, [](BYTE byte) { return byte == 0; }))
        return "";
    CString text;
    for (const BYTE byte : address)
        text.AppendFormat(text.IsEmpty() ? "%02X" : "-%02X", byte);
    return text;
}

// Leaves the ports out, since an interface has none. The list of interfaces may hold entries
// without an address, hence the check for null.
bool IsSameAddress(const sockaddr* a, const sockaddr_storage& b) {
    if (!a || a->sa_family != b.ss_family)
        return false;
    if (a->sa_family == AF_INET)
        return reinterpret_cast<const sockaddr_in*>(a)->sin_addr.s_addr ==
               reinterpret_cast<const sockaddr_in&>(b).sin_addr.s_addr;
    return a->sa_family == AF_INET6 && IN6_ARE_ADDR_EQUAL(&reinterpret_cast<const sockaddr_in6*>(a)->sin6_addr,
                                                          &reinterpret_cast<const sockaddr_in6&>(b).sin6_addr);
}

template <size_t Size>
std::string TextOf(const char (&field)[Size]) {
    // A field that is filled to its last byte has no closing zero, so the search for it stops at
    // the field's size.
    return {field, strnlen(field, Size)};
}

bool IsFile(const std::string& path) {
    return !path.empty() && files::Exists(path) && !files::IsFolder(path);
}

}  // namespace

CString FirstMacAddress() {
    return MacText(GetAdapterAddress());
}

CSecureSocket::CSecureSocket() {
    // A local static is initialised once even when several threads make their first sockets
    // together.
    [[maybe_unused]] static const CURLcode started = curl_global_init(CURL_GLOBAL_ALL);
    m_multi = curl_multi_init();
    m_easy = curl_easy_init();
}

CSecureSocket::~CSecureSocket() {
    // libcurl wants the easy handle taken out of the multi handle before either is cleaned up.
    curl_multi_remove_handle(m_multi, m_easy);
    curl_easy_cleanup(m_easy);
    curl_multi_cleanup(m_multi);
}

bool CSecureSocket::HasTrustedServers() {
    // Looks only whether the file is there. An empty list passes here and fails later, in the
    // handshake.
    if (IsFile(c_trustedServers))
        return true;
    wireluxLog.Error("%s is missing: no server can be trusted", c_trustedServers);
    return false;
}

// Anything else could change the meaning of the address that it becomes a part of.
bool CSecureSocket::IsHostName(std::string_view host) {
    // The letters come as unsigned char because std::isalnum is undefined for negative values. A
    // colon is refused too, so the port must have been split off before.
    return !host.empty() && std::ranges::all_of(host, [](unsigned char letter) {
        return letter < 0x80 && (std::isalnum(letter) || letter == '.' || letter == '-' || letter == '_');
    });
}

std::unique_ptr<CSecureSocket> CSecureSocket::Connect(const ConnectInfo& site, const SecureConnectParams* client,
                                                      const std::function<bool()>& giveUp) {
    if (!IsHostName(site.address.Str()))
        return nullptr;
    std::unique_ptr<CSecureSocket> socket(new CSecureSocket);
    socket->Aim(site);
    if (client)
        socket->ShowCertificate(*client);
    const CURLcode result = socket->Handshake(giveUp);
    if (result != CURLE_OK) {
        wireluxLog.Error("%s:%d: %s", site.address, site.port, curl_easy_strerror(result));
        return nullptr;
    }
    // The descriptor exists only after the handshake. The steps below and MacAddress depend on it.
    curl_easy_getinfo(socket->m_easy, CURLINFO_ACTIVESOCKET, &socket->m_descriptor);
    fcntl(socket->m_descriptor, F_SETFD, FD_CLOEXEC);  // a program that we start must not keep the line open
    // The kernel drops the connection when sent bytes stay unacknowledged for this many
    // milliseconds. Otherwise a dead network could go unnoticed through many minutes of repeated
    // sending.
    const unsigned limit = TimeLimits::Get().socketAcknowledge;
    setsockopt(socket->m_descriptor, IPPROTO_TCP, TCP_USER_TIMEOUT, &limit, sizeof limit);
    return socket;
}

void CSecureSocket::Aim(const ConnectInfo& site) {
    const std::string address = "https://" + site.address.Str() + ":" + std::to_string(site.port);
    curl_easy_setopt(m_easy, CURLOPT_URL, address.c_str());
    // libcurl stops after connecting and the TLS handshake and sends no HTTP request; the https
    // address serves only to get that far.
    curl_easy_setopt(m_easy, CURLOPT_CONNECT_ONLY, 1L);
    curl_easy_setopt(m_easy, CURLOPT_PROXY, "");
    curl_easy_setopt(m_easy, CURLOPT_SSL_ENABLE_ALPN, 0L);
    // This names the lowest version, so newer ones are still agreed on. The cast matters here and
    // below: the function is variadic and reads a long.
    curl_easy_setopt(m_easy, CURLOPT_SSLVERSION, long(CURL_SSLVERSION_TLSv1_2));
    // The temporary string may go at once, since libcurl copies string options.
    curl_easy_setopt(m_easy, CURLOPT_CAINFO, paths::Native(c_trustedServers).c_str());
    curl_easy_setopt(m_easy, CURLOPT_CAPATH, static_cast<const char*>(nullptr));  // the system's own store
    curl_easy_setopt(m_easy, CURLOPT_CONNECTTIMEOUT_MS, long(TimeLimits::Get().socketConnect));
    // Keeps libcurl from using signals for its time limits, which would disturb a program with
    // several threads.
    curl_easy_setopt(m_easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(m_easy, CURLOPT_QUICK_EXIT, 1L);  // giving up does not wait for a name server
}

void CSecureSocket::ShowCertificate(const SecureConnectParams& client) {
    const std::string certificate = TextOf(client.certificate);
    const std::string key = TextOf(client.key);
    // Certificate and key count only together. If either is missing, the connection is tried
    // without a client certificate.
    if (!IsFile(certificate) || !IsFile(key))
        return;
    curl_easy_setopt(m_easy, CURLOPT_SSLCERT, paths::Native(certificate).c_str());
    curl_easy_setopt(m_easy, CURLOPT_SSLKEY, paths::Native(key).c_str());
    curl_easy_setopt(m_easy, CURLOPT_KEYPASSWD, TextOf(client.password).c_str());
}

// The handle stays in the multi handle afterwards: the connection belongs to that.
CURLcode CSecureSocket::Handshake(const std::function<bool()>& giveUp) {
    if (curl_multi_add_handle(m_multi, m_easy) != CURLM_OK)
        return CURLE_FAILED_INIT;
    // `giveUp` is asked on the calling thread before each step. The poll returns early when the
    // socket has something to do, so the pause does not slow a handshake down.
    for (int count; !giveUp() && curl_multi_perform(m_multi, &count) == CURLM_OK;) {
        // The multi handle has a single transfer, so the first message is its result, good or bad.
        // `count` is merely overwritten here.
        if (const CURLMsg* done = curl_multi_info_read(m_multi, &count))
            return done->data.result;
        curl_multi_poll(m_multi, nullptr, 0, c_giveUpCheck, nullptr);
    }
    // Reached when the caller gave up, and also when libcurl could not go on.
    return CURLE_ABORTED_BY_CALLBACK;
}

std::optional<size_t> CSecureSocket::Read(char* buffer, size_t size) {
    size_t count = 0;
    const CURLcode result = curl_easy_recv(m_easy, buffer, size, &count);
    if (result == CURLE_AGAIN)
        return 0;
    // Success with no bytes means that the server has closed the connection. It must not come out
    // as 0, which tells the caller to try again later.
    return result == CURLE_OK && count > 0 ? std::optional(count) : std::nullopt;
}

std::optional<size_t> CSecureSocket::Write(std::string_view bytes) {
    size_t count = 0;
    // May take fewer bytes than offered; the caller goes on behind the number returned.
    const CURLcode result = curl_easy_send(m_easy, bytes.data(), bytes.size(), &count);
    if (result == CURLE_AGAIN)
        return 0;
    return result == CURLE_OK ? std::optional(count) : std::nullopt;
}

CString CSecureSocket::MacAddress() const {
    sockaddr_storage own{};
    socklen_t length = sizeof own;
    ifaddrs* all = nullptr;
    // The list is asked for last, so no early return can leave it unfreed.
    if (getsockname(m_descriptor, reinterpret_cast<sockaddr*>(&own), &length) != 0 || getifaddrs(&all) != 0)
        return "";
    const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> owner(all, freeifaddrs);
    const ifaddrs* used = all;
    // The list has separate entries for an interface's IP and hardware addresses, joined only by
    // the name. The first pass finds, say, "eth0" by the IP address, the second the AF_PACKET
    // entry of "eth0".
    while (used && !IsSameAddress(used->ifa_addr, own))
        used = used->ifa_next;
    for (const ifaddrs* one = all; used && one; one = one->ifa_next) {
        if (!one->ifa_addr || one->ifa_addr->sa_family != AF_PACKET || std::strcmp(one->ifa_name, used->ifa_name) != 0)
            continue;
        const auto* link = reinterpret_cast<const sockaddr_ll*>(one->ifa_addr);
        // The stated length can exceed the field, as some kinds of network have longer addresses,
        // so it is cut to what is there.
        return MacText({link->sll_addr, std::min<size_t>(link->sll_halen, sizeof link->sll_addr)});
    }
    return "";
}
