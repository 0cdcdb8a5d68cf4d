#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace peers {

// One message of the quote and block servers. On the wire: a head of 17 bytes (tag 1001, message, request, length of
// the body, 1 when compressed, its length before that), the body, and the sum of all bytes modulo 256.
struct Frame {
    int message = 0;
    uint32_t request = 0;
    std::string body;
    bool isSchema = false;  // a protocol-buffer body: its head tells the second length also when not compressed
};

// The message and analysis servers give the request 8 bytes, always tell the second length, and sum what they send as
// signed bytes.
enum class Framing { Quote, Information };

std::string Pack(const Frame& frame, bool compressed = false, Framing framing = Framing::Quote);

// Cuts what a client sends into frames.
class FrameReader {
public:
    explicit FrameReader(Framing framing = Framing::Quote) : m_framing(framing) {}
    void Add(std::string_view bytes) { m_held.append(bytes); }
    bool Next(Frame& frame);  // false: more bytes are needed, or the stream is broken
    // What the client did wrong; after that nothing more is read.
    const std::string& Error() const { return m_error; }

private:
    Framing m_framing;
    std::string m_held;
    std::string m_error;
};

}  // namespace peers
