#pragma once

#include <openssl/types.h>

#include "peers/net/Server.h"

namespace peers {

// An encrypted line. Its frames, little-endian: u32 length of the bytes, u32 number, bytes. An answer and the pushes
// that follow it carry the number of their request; number 0 is the heartbeat, or with four bytes a status.
class Line : public FrameConnection {
public:
    Line(Loop& loop, int socket, Faults& faults);
    ~Line() override;

    void Answer(uint32_t number, std::string bytes) { FrameConnection::Answer({0, number, std::move(bytes)}); }
    void Push(uint32_t number, std::string bytes) { FrameConnection::Push({0, number, std::move(bytes)}); }
    // Tells the client that another login has taken its place. Nothing that it sent is read any more.
    void TakeOver();

private:
    void OnData(std::string_view bytes) override;
    std::string Packed(const Frame& frame, bool damaged) const override;
    void Emit(std::string_view bytes) override;
    void ReadFrames();
    void Flush();

    SSL* m_ssl;
    std::string m_held;
    bool m_isTakenOver = false;
};

}  // namespace peers
