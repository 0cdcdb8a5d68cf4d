#pragma once

#include <atomic>
#include <memory>

#include "marketdata/connection/Package.h"

// Cuts the byte stream of one connection into packages. Used by the connection's reader thread.
class PackageReceiver {
public:
    enum Outcome {
        NeedMore,    // the chunk is used up
        Complete,    // `out` holds a package
        BadPackage,  // its checksum is wrong: it was stepped over
        Broken,      // a length that cannot be: nothing after it can be read, the connection must be made anew
    };

    // Reads on at data + pos and moves pos.
    Outcome recvPackage(const char* data, int length, Package& out, int& pos);

    // Forgets a package that came in part. From any thread: it takes effect before the next chunk's first byte.
    void clearPackage() { m_clear = true; }

private:
    bool fill(const char* data, int length, int& pos, size_t target);
    void makeRoom(size_t size);
    void begin();

    std::atomic<bool> m_clear{false};
    std::unique_ptr<char[]> m_buffer;
    size_t m_capacity = 0;
    size_t m_received = 0;
    PackageHead m_head;
    bool m_complete = false;  // the buffer's package has been handed out
    bool m_broken = false;
};
