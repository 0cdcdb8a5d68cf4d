#pragma once

#include <string>
#include <string_view>

namespace skin {

// Skins are written by hand, and the parser forgives nothing. A "&" that begins no reference stands for itself, an
// attribute without a value has its name as one, and of two of the same name the first counts. All else stays as it is.
std::string WithoutSlips(std::string_view xml);

}  // namespace skin
