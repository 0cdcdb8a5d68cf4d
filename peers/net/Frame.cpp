#include "peers/net/Frame.h"

#include <zlib.h>

#include <numeric>

#include "peers/net/Bytes.h"

namespace peers {

constexpr size_t c_tail = 4, c_longest = 16 << 20;
constexpr unsigned c_tag = 1001;

static unsigned SumOf(std::string_view bytes) {
    return std::accumulate(bytes.begin(), bytes.end(), 0u,
                           [](unsigned sum, char c) { return sum + static_cast<unsigned char>(c); }) %
           256;
}

static unsigned SignedSumOf(std::string_view bytes) {
    const auto add = [](int sum, char c) { return sum + static_cast<signed char>(c); };
    return static_cast<unsigned>(std::accumulate(bytes.begin(), bytes.end(), 0, add) % 256);
}

std::string Pack(const Frame& frame, bool compressed, Framing framing) {
    const bool isWide = framing == Framing::Information;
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
    out.U16(c_tag).U16(static_cast<unsigned>(frame.message)).Zeros(isWide ? 4 : 0).U32(frame.request).U32(body.size());
    out.U8(compressed).U32(compressed || frame.isSchema || isWide ? frame.body.size() : 0);
    std::string bytes = out.Take() + body;
    return bytes + BytesOut().U32(isWide ? SignedSumOf(bytes) : SumOf(bytes)).Take();
}

bool FrameReader::Next(Frame& frame) {
    const bool isWide = m_framing == Framing::Information;
    const size_t headSize = isWide ? 21 : 17;
    if (!m_error.empty() || m_held.size() < headSize)
        return false;
    BytesIn head(m_held);
    const unsigned tag = head.U16();
    frame.message = head.U16();
    if (isWide)
        head.U32();  // clients count their requests in 32 bits
    frame.request = head.U32();
    const size_t length = head.U32();
    const bool compressed = m_held[headSize - 5] != 0;
    frame.isSchema = BytesIn(std::string_view(m_held).substr(headSize - 4)).U32() != 0;
    if (tag != c_tag || length > c_longest || compressed) {
        m_error = "no head of a frame";
        return false;
    }
    if (m_held.size() < headSize + length + c_tail)
        return false;
    const unsigned sum = BytesIn(std::string_view(m_held).substr(headSize + length)).U32();
    if (sum != SumOf(std::string_view(m_held).substr(0, headSize + length))) {
        m_error = "wrong checksum of message " + std::to_string(frame.message);
        return false;
    }
    frame.body = m_held.substr(headSize, length);
    m_held.erase(0, headSize + length + c_tail);
    return true;
}

}  // namespace peers
