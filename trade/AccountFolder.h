#pragma once

#include <sys/stat.h>

#include <algorithm>
#include <string>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "trade/Account.h"

// Where an account's baskets and stop-loss tasks are stored. Two brokers can give the same number, and what was made at
// one must never act at the other: User/<fund account>/ belongs to the site that came first, and says so in its file
// "Site"; every other site has User/<fund account>-<site>/.
struct AccountFolder {
    std::string path;  // empty: the broker's name is none for a folder, or the owner cannot be read or noted
    bool isFirstSite = false;

    static AccountFolder Of(IAccount& account) {
        const std::string name = account.GetFundAccount().Str(), site = account.GetSiteId().Str();
        if (name.empty() || !std::ranges::all_of(name + site, IsLetterOrDigit))
            return {};
        const std::string note = "User/" + name + "/Site";
        std::string owner = site;
        if (!(files::Exists(note) ? files::Read(note, owner) : files::Write(note, site)))
            return {};
        return {"User/" + name + (owner == site ? "" : "-" + site) + "/", owner == site};
    }

    // What somebody trades is nobody else's business, also where an earlier version left the file open to all.
    static void CloseToOthers(const std::string& file) { chmod(paths::Native(file).c_str(), 0600); }

private:
    static bool IsLetterOrDigit(char c) {
        return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
    }
};
