#pragma once

#include <curl/curl.h>

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "outside/wirelux/Wirelux.h"

// An encrypted connection to a server whose certificate names its host and comes from the installation's list. Used by
// one thread at a time, and never waits once it stands.
class CSecureSocket {
public:
    // Null when the server cannot be reached or trusted, or when `giveUp` says so meanwhile.
    static std::unique_ptr<CSecureSocket> Connect(const ConnectInfo& site, const SecureConnectParams* client,
                                                  const std::function<bool()>& giveUp);
    static bool HasTrustedServers();
    static bool IsHostName(std::string_view host);
    ~CSecureSocket();

    int Descriptor() const { return m_descriptor; }
    CString MacAddress() const;  // of the interface in use; empty when that has none

    // The number of bytes, 0 for "not now", nothing when the connection is over. After 0, Write wants the same bytes.
    std::optional<size_t> Read(char* buffer, size_t size);
    std::optional<size_t> Write(std::string_view bytes);

private:
    CSecureSocket();
    CSecureSocket(const CSecureSocket&) = delete;

    void Aim(const ConnectInfo& site);
    void ShowCertificate(const SecureConnectParams& client);
    CURLcode Handshake(const std::function<bool()>& giveUp);

    CURLM* m_multi;
    CURL* m_easy;
    curl_socket_t m_descriptor = CURL_SOCKET_BAD;
};

CString FirstMacAddress();  // of this machine
