#include "platform/system/OwnFolder.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <map>
#include <sstream>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"

namespace paths {
namespace {

namespace fs = std::filesystem;

constexpr char c_list[] = "copies.txt";

std::string OwnFolder() {
    if (const char* folder = getenv("XDG_DATA_HOME"); folder && *folder == '/')
        return std::string(folder) + "/velmora/";
    const char* home = getenv("HOME");
    return home && *home == '/' ? std::string(home) + "/.local/share/velmora/" : std::string();
}

// Other functions here find a file in any letter case, so earlier versions worked in a folder "Velmora", too, and took
// its files for missing. What the user saved there is his.
void TakeOverOtherCase(const fs::path& own) {
    const fs::path folder = fs::path(own).parent_path();
    const fs::path former = Native(FromNative(folder.native()));
    std::error_code failure;
    const bool isOurs = former != folder && fs::exists(former / c_list, failure);
    fs::create_directories(isOurs ? folder.parent_path() : folder, failure);
    if (isOurs)
        fs::rename(former, folder, failure);
}

struct Version {
    int64_t size = -1;  // there is no file
    int64_t date = 0;
    bool operator==(const Version&) const = default;
};
// By the path inside the installation: what each copy was made of. Packages keep the date of their making, so the
// next version may look older than a copy. A copy bears the date of its source until the client changes it.
using Versions = std::map<std::string, Version>;

Version VersionOf(const fs::path& file) {
    struct stat status;
    return stat(file.c_str(), &status) == 0 ? Version{status.st_size, status.st_mtime} : Version();
}

Versions ReadVersions(const std::string& list) {
    Versions versions;
    std::istringstream lines(files::Read(list));
    Version version;
    for (std::string path; lines >> version.size >> version.date && std::getline(lines.ignore(), path);)
        versions[path] = version;
    return versions;
}

void WriteVersions(const std::string& list, const Versions& versions) {
    std::ostringstream lines;
    for (const auto& [path, version] : versions)
        lines << version.size << ' ' << version.date << ' ' << path << '\n';
    if (lines.str() != files::Read(list))
        files::Write(list, lines.str());
}

bool Renew(const fs::path& from, const fs::path& to, Version& copied) {
    const Version installed = VersionOf(from), present = VersionOf(to);
    if (present != installed) {
        const bool isUntouched = present == Version() || present == copied;
        std::string content;
        if ((!isUntouched && installed.date <= present.date) || !files::Read(FromNative(from.native()), content))
            return true;
        if (!files::Write(FromNative(to.native()), content))
            return false;
        std::error_code unknown;
        fs::last_write_time(to, fs::last_write_time(from, unknown), unknown);
    }
    copied = installed;
    return true;
}

void RemoveWithdrawn(const fs::path& from, const fs::path& to, Versions& copied) {
    std::erase_if(copied, [&](const auto& copy) {
        const auto& [path, version] = copy;
        std::error_code unknown;
        if (fs::status(from / path, unknown).type() != fs::file_type::not_found)
            return false;
        if (VersionOf(to / path) == version)
            fs::remove(to / path, unknown);
        return true;
    });
}

}  // namespace

bool CopyInstallation(const std::string& from, const std::string& to) {
    const std::string list = FromNative(to + "/" + c_list);
    Versions copied = ReadVersions(list);
    std::error_code error;
    fs::recursive_directory_iterator entry(from, fs::directory_options::skip_permission_denied, error);
    for (; !error && entry != fs::recursive_directory_iterator(); entry.increment(error)) {
        const fs::path inside = entry->path().lexically_relative(from);
        std::error_code unknown;
        if (inside == "bin")
            entry.disable_recursion_pending();
        else if (entry->is_regular_file(unknown) && !Renew(entry->path(), to / inside, copied[inside.native()]))
            return false;
    }
    if (error)
        return false;
    RemoveWithdrawn(from, to, copied);
    WriteVersions(list, copied);
    return true;
}

bool EnsureWritableInstallation() {
    const std::string installation = Native(InstallationFolder());
    if (access(installation.c_str(), W_OK) == 0)
        return true;
    const std::string own = OwnFolder();
    if (own.empty())
        return false;
    TakeOverOtherCase(own);
    if (!CopyInstallation(installation, own))
        return false;
    SetInstallationFolder(FromNative(own));
    return true;
}

}  // namespace paths
