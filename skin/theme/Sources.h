#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "skin/theme/Resources.h"

// The forms in which a skin comes. Nothing: it is missing, damaged or locked.
namespace skin {

std::optional<Theme> LoadFromFolder(const std::string& folder);
std::optional<Theme> LoadFromArchive(std::string_view bytes, const std::string& password);

}  // namespace skin
