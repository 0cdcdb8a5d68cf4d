/*
 * Follows the files of an account through changes of login. The fixture writes three files and
 * lets "first" take them over, so each test starts with "first" at work; the tests then name the
 * next account to ExchangeAccountFiles and compare the working places through Found. What is put
 * aside lies under FolderOf(account), with the working path repeated below it, while the logins
 * stay for whoever comes next.
 */
#include "config/core/AccountFiles.h"
#include "config/tests/TestInstallation.h"
#include "helpers/text/Paths.h"
#include "outside/sharedon/JsonReader.h"
#include "platform/system/OwnFolder.h"

namespace {

class AccountFiles : public TestInstallation {
protected:
    static constexpr char c_marks[] = "system/lmrconfig/KZRCodeMarkUser.xml",
                          c_layout[] = "public/layout/self/mine.xml", c_logins[] = "system/lmrconfig/ServerUser.xml";

    static std::string FolderOf(const char* account) { return "User/accounts/" + paths::FolderNameOf(account) + "/"; }
    static std::string Found() {
        return files::Read(c_marks) + "," + files::Read(c_layout) + "," + files::Read(c_logins);
    }

    AccountFiles() {
        files::Write(c_marks, "marks");
        files::Write(c_layout, "layout");
        files::Write(c_logins, "logins");
        // False means that nothing was exchanged: no account came before, so "first" becomes the
        // owner of what lies there.
        EXPECT_FALSE(ExchangeAccountFiles("first"));
    }
};

TEST_F(AccountFiles, FollowTheAccountButForTheRememberedLogins) {
    EXPECT_EQ(Found(), "marks,layout,logins") << "who logs in first has what was there";
    EXPECT_TRUE(ExchangeAccountFiles("other/../id"));
    EXPECT_EQ(Found(), ",,logins");
    EXPECT_FALSE(ExchangeAccountFiles("")) << "a service that names nobody";
    EXPECT_TRUE(ExchangeAccountFiles("first"));
    EXPECT_EQ(Found(), "marks,layout,logins");
}

// An earlier version put them aside with the account that worked there.
TEST_F(AccountFiles, KeepTheUnsentChangesOfAllInOnePlace) {
    constexpr char c_unsent[] = "system/lmrsetting/UnsentGroups.json";
    // Both places know "first": the entry in the working file ("new") must win over the one put
    // aside ("old"), while "his", which only the other file has, must be added.
    files::Write(FolderOf("other") + c_unsent, R"({"first":["old"],"other":["his"]})");
    files::Write(c_unsent, R"({"first":["new"],"third":["one"]})");
    for (const char* account : {"other", "first", "third"}) {
        ExchangeAccountFiles(account);
        Json::Value all;
        ASSERT_TRUE(ParseJson(files::Read(c_unsent), all));
        EXPECT_EQ(all["first"][0], "new");
        EXPECT_EQ(all["other"][0], "his");
        EXPECT_EQ(all["third"][0], "one");
    }
}

TEST_F(AccountFiles, ComeBackAfterAnExchangeThatWasBrokenOff) {
    for (const char* next : {"first", "other", "first"}) {
        // Leaves the state of an exchange that stopped after its first file: the marks are put
        // aside already, the layout is still in place.
        files::Move(c_marks, FolderOf("first") + c_marks);
        EXPECT_TRUE(ExchangeAccountFiles(next));
        EXPECT_EQ(Found(), next[0] == 'f' ? "marks,layout,logins" : ",,logins");
    }
}

TEST_F(AccountFiles, StayWhereTheyAreWhenTheyCannotBePutAside) {
    const std::string folder = FolderOf("first");
    // A plain file with the folder's name, without the closing slash, keeps the folder from being
    // created.
    files::Write(folder.substr(0, folder.size() - 1), "no folder");
    ExchangeAccountFiles("other");
    EXPECT_TRUE(AreFilesOfOthers("other"));
    EXPECT_EQ(Found(), "marks,layout,logins");
    ExchangeAccountFiles("first");
    EXPECT_FALSE(AreFilesOfOthers("first"));
    EXPECT_EQ(Found(), "marks,layout,logins");
}

TEST_F(AccountFiles, OfOthersAreSafeWhereNobodyKnowsWhoWorkedHereLast) {
    ExchangeAccountFiles("other");
    files::Delete("User/accounts/owner");
    // Turns the owner record into a folder, so that it can be neither read as a file nor
    // overwritten.
    files::Write("User/accounts/owner/x", "neither read nor written");
    ExchangeAccountFiles("other");
    DeleteFolderTree("User/accounts/owner");
    files::Write("User/accounts/owner", "other");
    ExchangeAccountFiles("first");
    EXPECT_EQ(Found(), "marks,layout,logins");
}

}  // namespace
