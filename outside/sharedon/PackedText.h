#pragma once

#include <string>
#include <string_view>

// The one form of compressed texts: 4 bytes little-endian text length, 4 zero bytes, one zlib stream.
namespace packed {

std::string Pack(std::string_view text);
bool Unpack(std::string_view data, std::string& text);  // false for anything else, and for texts above 64 MB

}  // namespace packed
