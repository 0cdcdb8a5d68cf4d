#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace paths {

// What the program writes for its user, by its path inside the installation. Nobody else gets it: no other user of the
// installation, and no release that is packed from it.
bool IsUsersFile(std::string_view path);
// Those that are there, without what lies beside the programs. All paths are native.
std::vector<std::string> FindUsersFiles(const std::string& installation);

// Names the account whose files these are.
inline constexpr char c_filesOwner[] = "User/accounts/owner";

// A folder of its own for each account, whatever its id is made of.
std::string FolderNameOf(std::string_view account);

// Where the user may not write to the installation, or another one works in it whose files he may not read, the program
// works in a copy of it in his own folder, which takes along what he has saved there; only the programs stay where they
// are. To be called before any file is opened. False: nothing can be saved anywhere.
bool EnsureWritableInstallation();

// Brings that copy up to date, without the users' files; what the program changed there yields only to a newer file.
// Both are native paths.
bool CopyInstallation(const std::string& from, const std::string& to);

}  // namespace paths
