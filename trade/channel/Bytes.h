#pragma once

#include <cstring>
#include <string>
#include <string_view>

// Little-endian numbers at fixed places of a packet.

template <class Number>
void PutAt(std::string& bytes, size_t offset, Number value) {
    bytes.replace(offset, sizeof value, reinterpret_cast<const char*>(&value), sizeof value);
}

template <class Number>
Number ReadAt(std::string_view bytes, size_t offset, Number absent = 0) {
    Number value = absent;
    if (offset + sizeof value <= bytes.size())
        std::memcpy(&value, bytes.data() + offset, sizeof value);
    return value;
}
