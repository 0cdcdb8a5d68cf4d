#pragma once

#include <string>

namespace paths {

// Where the user may not write to the installation, the program works in a copy of it in his own folder; only the
// programs stay where they are. To be called before any file is opened. False: nothing can be saved anywhere.
bool EnsureWritableInstallation();

// Brings that copy up to date; what the program changed there yields only to a newer file. Both are native paths.
bool CopyInstallation(const std::string& from, const std::string& to);

}  // namespace paths
