#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <string_view>

// What travels between the client and the message and market-analysis servers: a head of 21 bytes (that of the quote
// servers with a request id of 64 bits), the body, a checksum. Ours sums unsigned bytes, theirs signed ones.

std::string buildInfoPackage(uint16_t message, uint64_t requestId, std::string_view body = {});

struct InfoPackage {
    int message = 0;
    uint64_t requestId = 0;
    std::string body;  // unpacked
};

// Cuts the byte stream of one connection into packages. Used by the connection's reader thread.
class InfoReceiver {
public:
    enum Outcome {
        NeedMore,
        Complete,    // `out` holds a package
        BadPackage,  // it was stepped over
        Broken,      // told once: nothing more can be read, the connection must be made anew
    };

    void add(std::string_view bytes);
    Outcome next(InfoPackage& out);
    // Forgets a package that came in part. From any thread: it takes effect before the next chunk's first byte.
    void clear() { m_clear = true; }

private:
    std::atomic<bool> m_clear{false};
    std::string m_held;
    bool m_broken = false;
};
