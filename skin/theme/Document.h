#pragma once

#include <functional>
#include <optional>
#include <string>

#include "skin/theme/Resources.h"

namespace skin {

// The bytes of a file that the document names; nothing when it is not there.
using FileSource = std::function<std::optional<std::string>(const std::string& name)>;

// Reads a theme document. Nothing when it is no such document or a picture that it names is missing: half a skin
// would leave controls invisible.
std::optional<Theme> ReadTheme(const std::string& xml, const FileSource& files);

}  // namespace skin
