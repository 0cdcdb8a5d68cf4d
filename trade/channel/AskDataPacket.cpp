#include "trade/channel/AskDataPacket.h"

#include <bit>
#include <iterator>

#include "trade/QuotePackets.h"
#include "trade/channel/Bytes.h"

namespace {

uint16_t TypeOfKind(int kind) {
    constexpr uint16_t c_types[] = {0x020F, 0x0A0F, 0x0201, 0x0A01, 0x0219, 0x0A18, 0x0702, 0x0309, 0x0304, 0x0301,
                                    0x030B, 0x0203, 0x0217, 0x0605, 0x0601, 0x0603, 0x0606, 0x060B, 0x0205, 0x0A0B,
                                    0x020A, 0x0A0C, 0x0A0D, 0x0812, 0x0A29, 0x0814, 0x0A30, 0x022A, 0x0A32, 0x060C};
    return kind >= 1 && kind <= std::ssize(c_types) ? c_types[kind - 1] : 0;
}

}  // namespace

bool CAskDataPacket::SetTypeFromKind(int kind) {
    if (m_packet.empty())
        return false;
    PutAt(m_packet, 0, TypeOfKind(kind));
    return true;
}

int CAskDataPacket::SetSingleCode(const char* code, uint16_t type) {
    if (!code)
        return -1;
    CodeInfo entry;
    entry.type = type;
    std::memcpy(entry.code, code, strnlen(code, sizeof entry.code));
    return SetCodeEntry(entry);
}

int CAskDataPacket::SetCodeEntries(const CodeInfo* entries, int count) {
    if ((!entries && count != 0) || BeginCodes(count) != 0)
        return -1;
    for (int i = 0; i < count; ++i)
        SetCodeAt(i, entries[i]);
    return EndCodes();
}

int CAskDataPacket::BeginCodes(int count) {
    if (count < 0 || count > UINT16_MAX)
        return -1;
    m_packet = MakeQuoteHeader(TypeOfKind(m_kind), count).append(count * sizeof(CodeInfo), '\0');
    m_started = true;
    return 0;
}

int CAskDataPacket::SetCodeAt(int index, const CodeInfo& entry) {
    const size_t offset = sizeof(QuoteHeader) + index * sizeof entry;
    if (!m_started || index < 0 || offset >= m_packet.size())
        return -1;
    PutAt(m_packet, offset, entry);
    return 0;
}

int CAskDataPacket::SetCodeAtValues(int index, uint32_t first, uint32_t last) {
    return SetCodeAt(index, std::bit_cast<CodeInfo>(uint64_t(last) << 32 | first));
}

int CAskDataPacket::EndCodes() {
    m_started = false;
    return 0;
}
