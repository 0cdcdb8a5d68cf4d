#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// On a line, little-endian: u32 length of the bytes, u32 number, the bytes.
constexpr size_t c_mostFrameBytes = 16 << 20;
constexpr uint32_t c_lineFrame = 0;  // the number of heartbeats, which have no bytes, and of the server's status

struct Frame {
    uint32_t number = 0;
    std::string bytes;
};

std::string WriteFrame(uint32_t number, std::string_view bytes);

// Makes frames of bytes that come in any pieces.
class CFrameReader {
public:
    void Add(std::string_view bytes);
    std::optional<Frame> Next();
    bool IsBroken() const { return m_broken; }  // a frame was too long: nothing behind it can be trusted

private:
    std::string m_held;
    size_t m_read = 0;
    bool m_broken = false;
};
