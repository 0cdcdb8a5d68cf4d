#pragma once

#include "update/files/Manifest.h"

// Rewrites a compressed file of the installation as plain text.
void DecompressConfigFile(const char* path);

namespace update {

// Carries the settings of an installation with a "config" folder over, and removes its folders but for what the
// manifest lists. Any other installation stays as it is.
void LeaveOldLayout(const Manifest& manifest);

}  // namespace update
