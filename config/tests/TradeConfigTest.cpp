#include "config/objects/TradeConfig.h"

#include "BuildFolders.h"
#include "config/core/Secret.h"
#include "config/tests/TestInstallation.h"
#include "platform/system/Files.h"

namespace {

constexpr char c_file[] = "system/lmrconfig/TradeConfig.xml";

class TradeConfig : public TestInstallation {};

TEST_F(TradeConfig, TheInstalledFileNamesSitesKeysAndCodes) {
    files::Copy(VELMORA_SOURCE_DIR "/install/system/lmrconfig/TradeConfig.xml", c_file);
    CTradeConfig config;
    ASSERT_TRUE(config.FindSite("3"));
    EXPECT_EQ(config.FindSite(config.FindSite("3")->values.at("FuturesCell"))->category, 1);
    EXPECT_EQ(config.FindSite("1")->name, "模拟证券");
    EXPECT_EQ(config.FindSite("1")->record.at("request_num"), "1000");
    EXPECT_EQ(config.FindSite("9"), nullptr);
    EXPECT_STREQ(config.GetSecrets().client.key, "public\\credentials\\key.pem");
    EXPECT_EQ(config.GetCodeText("audit_status", "0"), "待审核");
    EXPECT_EQ(config.GetCodeText("audit_status", "9"), "");
}

TEST_F(TradeConfig, WhatIsMissingLeavesConfirmationAndPushesOn) {
    for (const char* content :
         {"no xml", "<TradeConfig/>", "<TradeConfig><Account confirm=''><Success/></Account></TradeConfig>"}) {
        files::Write(c_file, content);
        const TradeAccountConfig account = CTradeConfig().GetAccountConfig("", "");
        EXPECT_TRUE(account.confirm && account.push && account.success.show) << content;
        EXPECT_EQ(account.success.soundType, "0");
        EXPECT_EQ(account.pushInit, (std::vector{20100, 20103, 20105, 20107}));
    }
}

TEST_F(TradeConfig, ReadsWhatIsSetAndOpensSealedSecrets) {
    files::Write(c_file, "<TradeConfig><Server password='" + SealSecret("secret").Str() + R"('/>
        <Account confirm="0" pushInit="20105, 20100"><Failure show="0"/></Account>
        <Fields request="20000"><Field name="a" value="1"/></Fields>
        <Futures isUseLocal="1"><Contract Code="IF" HoldUnit="300"/></Futures></TradeConfig>)");
    CTradeConfig config;
    const TradeAccountConfig& account = config.GetAccountConfig("1", "10001");
    EXPECT_EQ(config.GetSecrets().serverPassword, "secret");
    EXPECT_TRUE(!account.confirm && account.success.show && !account.failure.show && account.isUseLocal);
    EXPECT_EQ(account.pushInit, (std::vector{20105, 20100}));
    EXPECT_EQ(account.contracts.at(0).at("HoldUnit"), "300");
    EXPECT_EQ(config.GetDefaultFields(20000).at("a"), "1");
    EXPECT_TRUE(config.GetDefaultFields(20001).empty());
}

}  // namespace
