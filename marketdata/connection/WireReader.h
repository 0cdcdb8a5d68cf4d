#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <string>

// Reads the packed records of the quote server: integers are big-endian, floats little-endian. Behind the end
// everything reads as 0 and ok() turns false; no byte beyond it is touched.
class WireReader {
public:
    WireReader(const char* data, size_t length) : m_at(data), m_end(data + length) {}

    uint8_t u8() { return integer<uint8_t>(); }
    uint16_t u16() { return integer<uint16_t>(); }
    uint32_t u32() { return integer<uint32_t>(); }
    uint64_t u64() { return integer<uint64_t>(); }
    int32_t i32() { return static_cast<int32_t>(u32()); }
    float f32() { return plain<float>(); }
    double f64() { return plain<double>(); }

    // A field of fixed size; its text ends at the first zero, or is as long as the field.
    std::string text(size_t size) {
        const char* field = take(size);
        return field ? std::string(field, strnlen(field, size)) : std::string();
    }
    void skip(size_t size) { take(size); }

    // A reader of the next `size` bytes alone, which are stepped over.
    WireReader part(size_t size) {
        const char* start = take(size);
        return start ? WireReader(start, size) : WireReader(m_end, 0);
    }

    const char* at() const { return m_at; }
    size_t left() const { return m_end - m_at; }
    bool ok() const { return m_ok; }

private:
    const char* take(size_t size) {
        if (size > left()) {
            m_ok = false;
            m_at = m_end;
            return nullptr;
        }
        const char* start = m_at;
        m_at += size;
        return start;
    }
    template <class T>
    T integer() {
        const char* start = take(sizeof(T));
        T value = 0;
        for (size_t i = 0; start && i < sizeof(T); ++i)
            value = static_cast<T>(value << 8 * (sizeof(T) > 1) | static_cast<unsigned char>(start[i]));
        return value;
    }
    template <class T>
    T plain() {
        static_assert(std::endian::native == std::endian::little);
        const char* start = take(sizeof(T));
        T value = 0;
        if (start)
            memcpy(&value, start, sizeof(T));
        return value;
    }

    const char* m_at;
    const char* m_end;
    bool m_ok = true;
};
