/*
 * Swaps the per-account files of the installation when another account logs in. A small owner file
 * names the account whose files are in place; those of the others wait in a folder for each
 * account. An exchange first completes one that was broken off, then puts the owner's files aside,
 * records the new owner and brings back the new owner's files.
 */
#include "config/core/AccountFiles.h"

#include <algorithm>

#include "config/core/Services.h"
#include "helpers/text/Paths.h"
#include "outside/sharedon/JsonReader.h"
#include "platform/system/Files.h"
#include "platform/system/OwnFolder.h"
#include "platform/system/Paths.h"
#include "platform/text/Gbk.h"

namespace {

constexpr char c_folder[] = "User/accounts/";
// Prefixes in lower case, since IsCommon lowers the file name first. "user/" also covers c_folder,
// so files put aside are not put aside again.
constexpr const char* c_common[] = {"user/", "system/lmrconfig/serveruser.xml", "system/lmrsetting/blocknametoid.fi",
                                    "system/lmrsetting/unsentgroups.json"};
constexpr char c_unsentGroups[] = "system/lmrsetting/UnsentGroups.json";  // by account

bool IsCommon(const std::string& file) {
    const std::string lower = text::Lower(file);
    return std::ranges::any_of(c_common, [&](const char* common) { return lower.starts_with(common); });
}

std::string FolderOf(const std::string& account) {
    return c_folder + paths::FolderNameOf(account) + "/";
}

// "" is the installation itself.
bool MoveFiles(const std::string& from, const std::string& to) {
    // One failure doesn't stop the loop; the rest is still moved.
    bool isDone = true;
    for (const std::string& native : paths::FindUsersFiles(paths::Native(paths::InstallationFolder() + from))) {
        const std::string file = paths::FromNative(native);
        if (!IsCommon(file) && !files::Move(from + file, to + file)) {
            g_logger.Error("无法移动设置文件 %s", file);
            isDone = false;
        }
    }
    return isDone;
}

// An earlier version put them aside as well.
bool TakeBackUnsentGroups(const std::string& account) {
    Json::Value aside, all;
    const std::string file = FolderOf(account) + c_unsentGroups;
    if (!files::Exists(file) || !ParseJson(files::Read(file), aside) || !JsonMember(aside, account.c_str()).isArray())
        return true;
    if (!ParseJson(files::Read(c_unsentGroups), all) || !all.isObject())
        all = Json::objectValue;
    // An entry already in the common file wins over the one put aside.
    if (!all.isMember(account))
        all[account] = aside[account];
    return files::Write(c_unsentGroups, WriteJson(all));
}

bool BringBack(const std::string& account) {
    const std::string folder = FolderOf(account);
    // The order protects the files: the folder is deleted after everything was taken out, else it
    // stays for the next attempt.
    return files::IsFolder(folder) && MoveFiles(folder, "") && TakeBackUnsentGroups(account) &&
           DeleteFolderTree(folder.c_str());
}

}  // namespace

bool ExchangeAccountFiles(const std::string& account) {
    const std::string owner = files::Read(paths::c_filesOwner);
    // The first account to log in simply takes over the files that are there.
    if (owner.empty() && !account.empty())
        files::Write(paths::c_filesOwner, account);
    if (owner.empty() || account.empty())
        return false;
    const bool wasBrokenOff = BringBack(owner);
    if (account == owner)
        return wasBrokenOff;
    // The owner is rewritten after every move succeeded. Otherwise the old owner still stands and
    // gets the files back.
    const bool isFree = MoveFiles("", FolderOf(owner)) && files::Write(paths::c_filesOwner, account);
    BringBack(isFree ? account : owner);
    return true;
}

bool AreFilesOfOthers(const std::string& account) {
    const std::string owner = files::Read(paths::c_filesOwner);
    return !owner.empty() && !account.empty() && account != owner;
}
