/*
 * Compresses a text behind an 8-byte head, and restores it only if the stream yields exactly the
 * length that the head announces. The head is written and read byte by byte, so the byte order of
 * the machine does not matter.
 */
#include "outside/sharedon/PackedText.h"

#include <zlib.h>

#include <cstdint>

namespace {
constexpr size_t HEAD = 8;
constexpr uLongf LONGEST = 64 * 1024 * 1024;
}  // namespace

std::string packed::Pack(std::string_view text) {
    uLongf size = compressBound(text.size());
    std::string data(HEAD + size, '\0');
    for (size_t i = 0; i < 4; ++i)
        data[i] = static_cast<char>(text.size() >> (8 * i));
    compress(reinterpret_cast<Bytef*>(data.data() + HEAD), &size, reinterpret_cast<const Bytef*>(text.data()),
             text.size());
    // compress has lowered size from the upper bound to the length really used.
    data.resize(HEAD + size);
    return data;
}

bool packed::Unpack(std::string_view data, std::string& text) {
    if (data.size() <= HEAD || data.substr(4, 4) != std::string_view("\0\0\0\0", 4))
        return false;
    uint32_t length = 0;
    for (size_t i = 0; i < 4; ++i)
        length |= static_cast<uint32_t>(static_cast<unsigned char>(data[i])) << (8 * i);
    // Stands before the allocation, so that a damaged head cannot demand up to 4 GB.
    if (length > LONGEST)
        return false;
    // One byte more, so that a longer text than announced shows.
    uLongf size = length + 1;
    std::string content(size, '\0');
    const int error = uncompress(reinterpret_cast<Bytef*>(content.data()), &size,
                                 reinterpret_cast<const Bytef*>(data.data() + HEAD), data.size() - HEAD);
    // With 300 announced, a text of 301 bytes fails by its size and a longer one by the zlib
    // error; the caller's text stays unchanged.
    if (error != Z_OK || size != length)
        return false;
    content.resize(size);
    text = std::move(content);
    return true;
}
