/*
 * Turns numbered messages into length-prefixed frames and cuts a received stream back into them.
 */
#include "outside/wirelux/Frames.h"

#include <cstring>

namespace {

struct FrameHead {
    uint32_t length;
    uint32_t number;
};
static_assert(sizeof(FrameHead) == 8);

}  // namespace

std::string WriteFrame(uint32_t number, std::string_view bytes) {
    // Three bytes with number 7 become 11: a length of 3, the 7, then the bytes.
    const FrameHead head{uint32_t(bytes.size()), number};
    return std::string(reinterpret_cast<const char*>(&head), sizeof head).append(bytes);
}

void CFrameReader::Add(std::string_view bytes) {
    m_held.erase(0, m_read);
    m_read = 0;
    if (!m_broken)
        m_held.append(bytes);
}

std::optional<Frame> CFrameReader::Next() {
    FrameHead head;
    const size_t held = m_held.size() - m_read;
    if (held < sizeof head)
        return {};
    std::memcpy(&head, m_held.data() + m_read, sizeof head);
    m_broken = head.length > c_mostFrameBytes;
    // An incomplete frame stays held until Add brings the rest; an oversized length stops the
    // reader for good.
    if (m_broken || held - sizeof head < head.length)
        return {};
    Frame frame{head.number, m_held.substr(m_read + sizeof head, head.length)};
    m_read += sizeof head + head.length;
    return frame;
}
