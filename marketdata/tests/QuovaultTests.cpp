#include "marketdata/Quovault.h"

#include "marketdata/IConnectServer.h"
#include "marketdata/tests/QuoteServerFixture.h"
#include "platform/system/Files.h"
#include "platform/testing/TemporaryInstallation.h"
#include "platform/text/Format.h"

TEST(Quovault, FindsAServerThatTakesTheLogin) {
    TemporaryInstallation installation;
    TimeLimits::Get().socketRetry = 10;
    ServerStandIn refusing, accepting;
    refusing.answer = [](const std::string& asked) {
        return frameMessage(asked) == 100 ? frame("login_refused", frameRequest(asked)) : "";
    };
    files::Write("system\\lmrconfig\\ServerConfig.xml",
                 text::FormatText("<S><Quote><site name='a' IP='127.0.0.1' port='%d' DefaultConnect='1'/>"
                                  "<site name='b' IP='127.0.0.1' port='%d'/></Quote>"
                                  "<Message><site name='m' Type='3' DefaultConnect='1'/></Message></S>",
                                  {refusing.port(), accepting.port()}));
    const auto status = std::make_shared<StatusRecorder>();
    const auto servers = IConnectServer::instance();
    servers->registerStatusCallBacker(status);  // the status bar does so before the start, too
    CQuovault::init();
    EXPECT_TRUE(status->waitForEither("2 2! 2 0 3 ", "2 2! 0 3 2 ")) << status->statuses;
    std::set<std::shared_ptr<IServer>> connected;
    servers->getConnectServerList(connected, common::ServerLabel_Quote);
    ASSERT_EQ(connected.size(), 1u);
    EXPECT_EQ((*connected.begin())->getServerInfo().name, "b");

    accepting.drop();
    EXPECT_TRUE(status->waitFor("8 0 3 ")) << status->statuses;

    connected.clear();
    CQuovault::release();
    EXPECT_FALSE(accepting.wait(110).empty()) << "no logout";
    CQuovault::release();
    servers->unregisterStatusCallBacker(status);
}
