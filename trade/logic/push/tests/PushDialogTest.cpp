#include <vector>

#include "outside/sharedon/VersionDefine.h"
#include "outside/sharedon/tests/StandIn.h"
#include "tools/AutoPushInfoCenter.h"
#include "trade/channel/tests/CoreFixture.h"
#include "trade/logic/push/DlgPushData.h"
#include "trade/logic/push/InfoPushCore.h"

namespace {

struct Display : IAutoPushInfoCenter {
    void ShowInfoWnd(common::MessageItem) override {}
    void ShowMessage(const char* json, int style) override { shown.push_back(json + std::to_string(style)); }
    std::vector<std::string> shown;
};

class PushDialog : public CoreFixture {
protected:
    PushDialog() { dialog.Create(CDlgPushData::c_template); }
    ~PushDialog() override {
        if (const auto close = CInfoPushCore::Instance().CloseConnect)
            close();
        PumpUntil([] { return Command("push {}") != "ok"; });
    }

    void Start(const std::string& tokenAddress = "") {
        dialog.StartPush(CString(tokenAddress), "first", "127.0.0.1", std::to_string(Servers().Ports().packets), "用户",
                         "t");
    }
    // Pushed as soon as the server has a listener.
    bool Shows(const std::string& json) {
        return PumpUntil([&] { return Command("push " + json) == "ok"; }) &&
               PumpUntil([&] { return !display.shown.empty() && display.shown.back() == json + "0"; });
    }
    void Renew() { dialog.SendMessage(WM_TIMER, CDlgPushData::c_refreshTimer); }

    Display display;
    CDlgPushData dialog{&display};
};

TEST_F(PushDialog, ShowsEachMessageOnceAsItCameAlsoAfterABreak) {
    Start();
    EXPECT_FALSE(dialog.IsWindowVisible());
    ASSERT_TRUE(Shows(u8"{\"title\":\"昞\"}"));
    Command("packets drop");
    ASSERT_TRUE(Shows("{\"title\":\"2\"}"));
    EXPECT_EQ(display.shown.size(), 2u);
}

TEST_F(PushDialog, OnlyAGoodAnswerReplacesTheToken) {
    const std::pair<const char*, const char*> cases[] = {{R"({"code":0,"token":"a{"})", "a{"},
                                                         {R"({"token":"b"})", "b"},
                                                         {R"({"code":1,"token":"c"})", "b"},
                                                         {R"({"code":"no","token":"d"})", "b"},
                                                         {R"({"code":0})", "b"},
                                                         {R"(["token"])", "b"},
                                                         {R"({"code":0,"token":"e")", "b"},
                                                         {"{\"text\":\"昞\",\"token\":\"f\"}", "f"}};
    Start();
    for (const auto& [answer, token] : cases) {
        static_cast<IWinHttpNotify&>(dialog).OnHttpResult(answer, 4, 1);
        EXPECT_EQ(dialog.GetToken(), token) << answer;
    }
}

TEST_F(PushDialog, TheTokenIsRenewedOnlyAtAHostOfTheInstallation) {
    std::atomic<int> strangers = 0;
    StandInWebServer server([&](const WebRequest& request) {
        strangers += request.path.starts_with("/stranger");
        return StandInWebServer::Answer{"{\"token\":\"" + request.path + "\"}"};
    });
    Start(server.Address("/stranger?t=1", "localhost"));
    Renew();
    PumpFor(200);
    Start(server.Address("/token?t=1"));
    Renew();
    ASSERT_TRUE(PumpUntil([&] { return dialog.GetToken() != "first"; }));
    EXPECT_EQ(dialog.GetToken(), "/token?t=1&versionNum=" + IVersionDefine::instance()->GetVersion());
    EXPECT_EQ(strangers, 0);
}

TEST_F(PushDialog, TheAccountManagerStartsIt) {
    Accounts().StartPushInfo("", "", "user", "token", "");
    EXPECT_TRUE(PumpUntil([] { return Command("push {}") == "ok"; }));
    EXPECT_EQ(Accounts().GetPushDialogText(), "token");
}

}  // namespace
