#pragma once

#include <optional>
#include <string>

// The format of ".lzma" files.
namespace update {

std::optional<std::string> Compress(std::string_view plain);
std::optional<std::string> Decompress(std::string_view packed);

}  // namespace update
