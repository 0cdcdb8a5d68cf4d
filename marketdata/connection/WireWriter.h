#pragma once

#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>

// Writes the packed bodies of the quote server: integers are big-endian.
class WireWriter {
public:
    WireWriter& u8(uint8_t value) { return integer(value); }
    WireWriter& u16(uint16_t value) { return integer(value); }
    WireWriter& u32(uint32_t value) { return integer(value); }

    // A field of exactly `size` bytes, filled up with zeros; a text that fills it has no terminator.
    WireWriter& text(std::string_view value, size_t size) {
        value = value.substr(0, size);
        m_bytes.append(value);
        m_bytes.append(size - value.size(), '\0');
        return *this;
    }

    const std::string& bytes() const { return m_bytes; }

private:
    template <class T>
    WireWriter& integer(T value) {
        for (int shift = 8 * (sizeof(T) - 1); shift >= 0; shift -= 8)
            m_bytes += static_cast<char>(value >> shift);
        return *this;
    }

    std::string m_bytes;
};
