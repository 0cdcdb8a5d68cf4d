#include "outside/helpers/reboot/Restart.h"

#include <gtest/gtest.h>

TEST(RestartOrder, TakesOnePairOfQuotationMarksOffTheText) {
    const RestartOrder quit = RestartOrder::FromArguments({"forcequit", "\"账号在别处登录", "\"now\"\""});
    EXPECT_FALSE(quit.restart);
    EXPECT_EQ(quit.text, "账号在别处登录 \"now\"");
    EXPECT_TRUE(RestartOrder::FromArguments({"restart"}).restart);
    EXPECT_EQ(RestartOrder::FromArguments({"restart"}).text, "");
    EXPECT_FALSE(RestartOrder::FromArguments({}).restart);
}
