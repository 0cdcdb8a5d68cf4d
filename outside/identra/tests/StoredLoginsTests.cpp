#include <gtest/gtest.h>

#include "outside/identra/AccountSettings.h"
#include "platform/testing/TemporaryInstallation.h"

// With the program's own settings module.
TEST(AccountSettings, KeepsLoginsInTheProgramsSettings) {
    TemporaryInstallation installation;
    AccountSettings& settings = AccountSettings::Get();
    AccountSettings::StoredLogins logins = settings.Load();
    EXPECT_TRUE(logins.accounts.empty());
    logins.accounts = {{"second", "secret", "", "昞"}, {"first", "", "", ""}};
    logins.lastAccount = "second";
    logins.lastPhone = "138";
    logins.rememberPassword = true;
    settings.Save(logins);

    const AccountSettings::StoredLogins read = settings.Load();
    ASSERT_EQ(read.accounts.size(), 2u);
    EXPECT_EQ(read.accounts[0].name, "second");
    EXPECT_EQ(read.accounts[0].password, "secret");
    EXPECT_EQ(read.accounts[0].nickName, "昞");
    EXPECT_EQ(read.lastAccount, "second");
    EXPECT_EQ(read.lastPhone, "138");
    EXPECT_TRUE(read.rememberPassword);
}
