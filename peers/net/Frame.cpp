#include "peers/net/Frame.h"

#include <zlib.h>

#include <numeric>

#include "peers/net/Bytes.h"

namespace peers {

constexpr size_t c_head = 17, c_tail = 4, c_longest = 16 << 20;
constexpr unsigned c_tag = 1001;

static unsigned SumOf(std::string_view bytes) {
    return std::accumulate(bytes.begin(), bytes.end(), 0u,
                           [](unsigned sum, char c) { return sum + static_cast<unsigned char>(c); }) %
           256;
}

std::string Pack(const Frame& frame, bool compressed) {
    std::string packed;
    if (compressed) {
        uLongf size = compressBound(frame.body.size());
        packed.resize(size);
        compress(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(frame.body.data()),
                 frame.body.size());
        packed.resize(size);
    }
    const std::string& body = compressed ? packed : frame.body;
    BytesOut out;
    out.U16(c_tag).U16(static_cast<unsigned>(frame.message)).U32(frame.request).U32(body.size());
    out.U8(compressed).U32(compressed || frame.isSchema ? frame.body.size() : 0);
    std::string bytes = out.Take() + body;
    return bytes + BytesOut().U32(SumOf(bytes)).Take();
}

bool FrameReader::Next(Frame& frame) {
    if (!m_error.empty() || m_held.size() < c_head)
        return false;
    BytesIn head(m_held);
    const unsigned tag = head.U16();
    frame.message = head.U16();
    frame.request = head.U32();
    const size_t length = head.U32();
    const bool compressed = m_held[12] != 0;
    frame.isSchema = BytesIn(std::string_view(m_held).substr(13)).U32() != 0;
    if (tag != c_tag || length > c_longest || compressed) {
        m_error = "no head of a frame";
        return false;
    }
    if (m_held.size() < c_head + length + c_tail)
        return false;
    const unsigned sum = BytesIn(std::string_view(m_held).substr(c_head + length)).U32();
    if (sum != SumOf(std::string_view(m_held).substr(0, c_head + length))) {
        m_error = "wrong checksum of message " + std::to_string(frame.message);
        return false;
    }
    frame.body = m_held.substr(c_head, length);
    m_held.erase(0, c_head + length + c_tail);
    return true;
}

}  // namespace peers
