/*
 * Starts the whole library on a configuration with one quote server that refuses the login, one
 * that accepts it and a message site without an address. It checks that the library settles on the
 * accepting server, returns after a lost connection and logs out when released. The recorded
 * statuses tell the test when each stage is reached.
 */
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
    // The threads of the sites tell in any order. Neither the refusing site nor the dead one holds back status 4.
    EXPECT_TRUE(becomes([&] {
        std::lock_guard lock(status->mutex);
        return status->statuses.find("4 ") != std::string::npos;
    }));
    std::set<std::shared_ptr<IServer>> connected;
    servers->getConnectServerList(connected, common::ServerLabel_Quote);
    // ASSERT, because the next line dereferences the first element of the set.
    ASSERT_EQ(connected.size(), 1u);
    EXPECT_EQ((*connected.begin())->getServerInfo().name, "b");

    accepting.drop();
    EXPECT_TRUE(becomes([&] {
        std::lock_guard lock(status->mutex);
        const size_t again = status->statuses.find("8 ");
        // Looks for the three statuses one after the other. A search that starts at npos finds
        // nothing, so one missing link makes the whole chain fail.
        return status->statuses.find("4 ", status->statuses.find("3 ", again)) != std::string::npos;
    }));

    // Gives up the test's own hold on the server before the library is released.
    connected.clear();
    CQuovault::release();
    EXPECT_FALSE(accepting.wait(110).empty()) << "no logout";
    // A second release has to be harmless.
    CQuovault::release();
    servers->unregisterStatusCallBacker(status);
}
