#include "platform/system/OwnFolder.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <sstream>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/text/Gbk.h"

namespace paths {
namespace {

namespace fs = std::filesystem;

constexpr char c_list[] = "copies.txt";

// All in small letters. The web cache has his logins, a record of a crash his memory.
constexpr const char* c_usersFolders[] = {"user/",   "public/layout/self/", "bin/log/",
                                          "bin/pt/", "bin/webcache/",       "bin/record/"};
constexpr const char* c_usersFiles[] = {
    "system/lmrconfig/formula.xml",        "system/lmrconfig/klinepositionlayout.xml",
    "system/lmrconfig/filtersetting.ini",  "system/lmrsetting/blocknametoid.fi",
    "system/lmrsetting/fontsetting.ini",   "system/lmrsetting/guide.ini",
    "system/lmrsetting/unsentgroups.json", "system/lmrsetting/usetime.dat"};
constexpr char c_sounds[] = "sound/", c_installedSound[] = "sound/message.wav";  // the others are for his warnings
constexpr char c_unsentGroups[] = "unsentgroups.json";
constexpr char c_blockIds[] = "system/lmrsetting/BlockNameToID.fi";
constexpr char c_settings[] = "system/", c_usersEnding[] = "user.xml";  // his layer of a settings file

// Damaged files that were set aside, and what a killed save left, bear the name and more behind a dot.
bool Bears(std::string_view path, std::string_view name) {
    return path.starts_with(name) && (path.size() == name.size() || path[name.size()] == '.');
}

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
// By the path inside the installation: what each copy was made of, the user's files as well. Packages keep the date of
// their making, so the next version may look older than a copy. A copy bears the date of its source until the client
// changes it.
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

// Calls for each file but the programs, with its path inside, until one answers false.
template <class Visit>
bool VisitFiles(const fs::path& folder, Visit visit) {
    std::error_code error;
    fs::recursive_directory_iterator entry(folder, fs::directory_options::skip_permission_denied, error);
    for (; !error && entry != fs::recursive_directory_iterator(); entry.increment(error)) {
        const fs::path inside = entry->path().lexically_relative(folder);
        std::error_code unknown;
        if (inside == "bin")
            entry.disable_recursion_pending();
        else if (entry->is_regular_file(unknown) && !visit(inside))
            return false;
    }
    return !error;
}

// What was set aside does not count: nobody works with it. Who may read everything leaves a closed file alone, too.
bool IsAnothers(const fs::path& file) {
    constexpr mode_t c_readByOthers = S_IRGRP | S_IROTH;
    struct stat status;
    if (file.extension().native().starts_with(".damaged") || stat(file.c_str(), &status) != 0)
        return false;
    return access(file.c_str(), R_OK) != 0 || (status.st_uid != geteuid() && !(status.st_mode & c_readByOthers));
}

bool IsOwn(const std::string& file) {
    struct stat status;
    return stat(file.c_str(), &status) == 0 && status.st_uid == geteuid();
}

void TakeDate(const fs::path& from, const fs::path& to) {
    std::error_code unknown;
    fs::last_write_time(to, fs::last_write_time(from, unknown), unknown);
}

bool IsOfOtherAccount(const std::string& from, const std::string& to) {
    const std::string owner = files::Read(FromNative(to) + c_filesOwner);
    return !owner.empty() && owner != files::Read(FromNative(from) + c_filesOwner);
}

// The copy begins with what the user saved in the installation himself, as before his stick became read-only. When that
// happens again, it takes what is newer there; the older one stays beside it. What waits for its server would reach it
// a second time from there.
bool TakeAlong(const std::string& from, const std::string& to) {
    if (IsOfOtherAccount(from, to))
        return true;
    const std::string list = FromNative(to) + c_list;
    Versions taken = ReadVersions(list);
    bool isTaken = true;
    for (const std::string& inside : FindUsersFiles(from)) {
        const std::string copy = FromNative(to + inside);
        const Version saved = VersionOf(from + inside), present = VersionOf(Native(copy));
        const bool isInstalled = inside == c_blockIds && saved.size == 0;
        if (isInstalled || !IsOwn(from + inside) || text::Lower(inside).ends_with(c_unsentGroups) ||
            taken[inside] == saved)
            continue;
        if (saved.date > present.date) {
            std::string content, older;
            if (!files::Read(FromNative(from + inside), content))
                continue;
            const bool isKept =
                present == Version() || (files::Read(copy, older) &&
                                         files::Write(copy + ".before" + std::to_string(present.date), older, true));
            if (!isKept || !files::Write(copy, content, true)) {
                isTaken = false;
                continue;
            }
            TakeDate(from + inside, Native(copy));
        }
        taken[inside] = saved;
    }
    if (isTaken || files::Exists(list))  // or the next start would take the copy for finished
        WriteVersions(list, taken);
    return isTaken;
}

// What the list does not know, as when it is missing, is of no known version and made anew: the users' files never get
// here.
bool Renew(const fs::path& from, const fs::path& to, Version& copied) {
    const Version installed = VersionOf(from), present = VersionOf(to);
    if (present != installed) {
        const bool isChanged = copied != Version() && present != Version() && present != copied;
        std::string content;
        if ((isChanged && installed.date <= present.date) || !files::Read(FromNative(from.native()), content))
            return true;
        if (!files::Write(FromNative(to.native()), content))
            return false;
        TakeDate(from, to);
    }
    copied = installed;
    return true;
}

void RemoveWithdrawn(const fs::path& from, const fs::path& to, Versions& copied) {
    std::erase_if(copied, [&](const auto& copy) {
        const auto& [path, version] = copy;
        std::error_code unknown;
        if (IsUsersFile(FromNative(path)) || fs::status(from / path, unknown).type() != fs::file_type::not_found)
            return false;
        if (VersionOf(to / path) == version)
            fs::remove(to / path, unknown);
        return true;
    });
}

}  // namespace

bool IsUsersFile(std::string_view path) {
    const std::string lower = text::Lower(path);
    const size_t ending = lower.rfind(c_usersEnding);
    return (lower.starts_with(c_settings) && ending != lower.npos && Bears(lower.substr(ending), c_usersEnding)) ||
           (lower.starts_with(c_sounds) && lower != c_installedSound) ||
           std::ranges::any_of(c_usersFolders, [&](const char* folder) { return lower.starts_with(folder); }) ||
           std::ranges::any_of(c_usersFiles, [&](const char* file) { return Bears(lower, file); });
}

std::vector<std::string> FindUsersFiles(const std::string& installation) {
    std::vector<std::string> found;
    VisitFiles(installation, [&](const fs::path& inside) {
        if (IsUsersFile(FromNative(inside.native())))
            found.push_back(inside.native());
        return true;
    });
    return found;
}

std::string FolderNameOf(std::string_view account) {
    std::string name;
    for (const unsigned char c : account) {
        for (const int digit : {c >> 4, c & 15})
            name += "0123456789abcdef"[digit];
    }
    return name;
}

bool CopyInstallation(const std::string& from, const std::string& to) {
    const std::string list = FromNative(to + "/" + c_list);
    Versions copied = ReadVersions(list);
    const bool isCopied = VisitFiles(from, [&](const fs::path& inside) {
        return IsUsersFile(FromNative(inside.native())) || Renew(from / inside, to / inside, copied[inside.native()]);
    });
    const std::string blockIds = FromNative(to + "/") + c_blockIds;  // written only where it is
    if (!isCopied || (!files::Exists(blockIds) && !files::Write(blockIds, "")))
        return false;
    RemoveWithdrawn(from, to, copied);
    WriteVersions(list, copied);
    return true;
}

bool EnsureWritableInstallation() {
    const std::string installation = Native(InstallationFolder());
    const auto isAnothers = [&](const std::string& inside) { return IsAnothers(installation + inside); };
    if (access(installation.c_str(), W_OK) == 0 && std::ranges::none_of(FindUsersFiles(installation), isAnothers))
        return true;
    const std::string own = OwnFolder();
    if (own.empty())
        return false;
    TakeOverOtherCase(own);
    const bool isNew = !files::Exists(FromNative(own) + c_list);
    if ((!TakeAlong(installation, own) && isNew) || !CopyInstallation(installation, own))
        return false;
    SetInstallationFolder(FromNative(own));
    return true;
}

}  // namespace paths
