/*
 * Packs values into a byte string and unpacks them from one. The writer's calls append in order
 * and can be chained until Take() hands over the result. The reader walks forward through a view,
 * and all its reads go through Next(), so a single check covers every length.
 */
#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>

namespace peers {

// Writes the servers' records: integers big-endian, floating-point numbers little-endian.
class BytesOut {
public:
    // Only the low bytes are kept: U8(0x1FF) writes FF.
    BytesOut& U8(uint64_t value) { return Big(value, 1); }
    BytesOut& U16(uint64_t value) { return Big(value, 2); }
    BytesOut& U32(uint64_t value) { return Big(value, 4); }
    BytesOut& U64(uint64_t value) { return Big(value, 8); }
    // 1.0 has the bits 3F800000 and is written as 00 00 80 3F.
    BytesOut& F32(double value) { return Little(std::bit_cast<uint32_t>(static_cast<float>(value)), 4); }
    BytesOut& F64(double value) { return Little(std::bit_cast<uint64_t>(value), 8); }
    // A field of fixed size, filled up with zeros; without a terminator when full.
    BytesOut& Text(std::string_view text, size_t size) {
        const size_t used = std::min(text.size(), size);
        m_bytes.append(text.substr(0, used)).append(size - used, '\0');
        return *this;
    }
    BytesOut& Zeros(size_t size) {
        m_bytes.append(size, '\0');
        return *this;
    }
    size_t Size() const { return m_bytes.size(); }
    // Moves the bytes out, so it should be the last call on a writer.
    std::string Take() { return std::move(m_bytes); }

private:
    BytesOut& Big(uint64_t value, int size) {
        for (int shift = 8 * (size - 1); shift >= 0; shift -= 8)
            m_bytes += static_cast<char>(value >> shift);
        return *this;
    }
    BytesOut& Little(uint64_t value, int size) {
        for (int i = 0; i < size; ++i)
            m_bytes += static_cast<char>(value >> 8 * i);
        return *this;
    }

    std::string m_bytes;
};

// Reads what a client sent; beyond the end everything is 0 and Good() says no.
class BytesIn {
public:
    // Holds only a view: the bytes must outlive the reader.
    explicit BytesIn(std::string_view bytes) : m_bytes(bytes) {}

    uint16_t U16() { return static_cast<uint16_t>(Big(2)); }
    uint32_t U32() { return static_cast<uint32_t>(Big(4)); }
    std::string Text(size_t size) {
        const std::string_view field = Next(size);
        // Cuts at the first zero, yet the whole field has been consumed.
        return std::string(field.substr(0, field.find('\0')));
    }
    size_t Left() const { return m_bytes.size(); }
    bool Good() const { return m_good; }

private:
    std::string_view Next(size_t size) {
        // A read that is too long also drops what was left, so later reads can't pick up misplaced
        // bytes. Good() stays false from then on, so one check after the last read is enough.
        if (size > m_bytes.size()) {
            m_good = false;
            m_bytes = {};
            return {};
        }
        const std::string_view field = m_bytes.substr(0, size);
        m_bytes.remove_prefix(size);
        return field;
    }
    uint64_t Big(size_t size) {
        uint64_t value = 0;
        // Without the cast, a negative char would be sign-extended and overwrite the higher bytes
        // with ones.
        for (const char c : Next(size))
            value = value << 8 | static_cast<unsigned char>(c);
        return value;
    }

    std::string_view m_bytes;
    bool m_good = true;
};

}  // namespace peers
