#include "platform/system/OwnFolder.h"

#include <unistd.h>

#include <cstdlib>
#include <filesystem>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"

namespace paths {
namespace {

namespace fs = std::filesystem;

std::string OwnFolder() {
    if (const char* folder = getenv("XDG_DATA_HOME"); folder && *folder == '/')
        return std::string(folder) + "/velmora/";
    const char* home = getenv("HOME");
    return home && *home == '/' ? std::string(home) + "/.local/share/velmora/" : std::string();
}

bool CopyIfNewer(const fs::path& from, const fs::path& to) {
    std::error_code missing, unreadable;
    const auto copied = fs::last_write_time(to, missing);
    if (!missing && copied >= fs::last_write_time(from, unreadable))
        return true;
    std::string content;
    return !files::Read(FromNative(from.native()), content) || files::Write(FromNative(to.native()), content);
}

}  // namespace

bool CopyInstallation(const std::string& from, const std::string& to) {
    std::error_code error;
    fs::recursive_directory_iterator entry(from, fs::directory_options::skip_permission_denied, error);
    for (; !error && entry != fs::recursive_directory_iterator(); entry.increment(error)) {
        const fs::path inside = entry->path().lexically_relative(from);
        std::error_code unknown;
        if (inside == "bin")
            entry.disable_recursion_pending();
        else if (entry->is_regular_file(unknown) && !CopyIfNewer(entry->path(), to / inside))
            return false;
    }
    return !error;
}

bool EnsureWritableInstallation() {
    const std::string installation = Native(InstallationFolder());
    if (access(installation.c_str(), W_OK) == 0)
        return true;
    const std::string own = OwnFolder();
    if (own.empty() || !CopyInstallation(installation, own))
        return false;
    SetInstallationFolder(FromNative(own));
    return true;
}

}  // namespace paths
