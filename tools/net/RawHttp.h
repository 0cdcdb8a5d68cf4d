#pragma once

#include <string>

// A GET without an HTTP client: the reply comes as the server wrote it. All block, up to ten seconds a wait.

constexpr int c_httpPort = 80, c_httpsPort = 443;

struct HttpUrlParts {
    int port = 0;
    std::string host;
    std::string path;  // without its leading slash
    bool secure = false;
};

bool SplitHttpUrl(const std::string& url, HttpUrlParts& parts);

// Status line, headers and body, in GBK and at most 8095 bytes; empty when nothing came. Port 443 is always secure.
std::string SendHttpGet(const std::string& host, const std::string& path, int port, bool secure = false);

// 0: the exchange ran to its end; -3 no socket, -4 unknown host, -5 no connection. A zero follows the reply.
// Without a buffer or its size nothing is read.
int connectAndSendData(const char* host, int port, const char* request, int length, char* reply, const int* size,
                       bool secure = false);

std::string Utf8ToAnsi(const std::string& text);
