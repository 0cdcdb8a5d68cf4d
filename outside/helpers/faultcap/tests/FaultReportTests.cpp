#include "outside/helpers/faultcap/FaultReport.h"

#include <gtest/gtest.h>

#include "outside/sharedon/tests/StandIn.h"
#include "platform/system/Files.h"
#include "platform/system/Process.h"
#include "platform/testing/TemporaryInstallation.h"

TEST(FaultReport, SendsTheFilesThatExistAndKeepsThem) {
    TemporaryInstallation folder;
    files::Write("a b.dmp", "dump\r\n");
    files::Write("c.log", "log");
    std::string body;
    StandInWebServer server([&](const WebRequest& request) {
        body = request.body;
        return StandInWebServer::Answer{"ok"};
    });
    const FaultReport report = FaultReport::FromArguments(process::SplitArguments(
        "strDumpPath=\"a b.dmp$c.log\" strExtraPath=\"none.dmpData\" strPostUrl=" + server.Address("/log") +
        " strVersion=Velmora_V1_0 strShowDlg=1"));
    EXPECT_TRUE(report.ask);
    EXPECT_NE(report.Question().find("a b.dmp\nc.log"), std::string::npos);
    ASSERT_TRUE(report.Send());
    for (const char* part : {"name=\"version\"\r\n\r\nVelmora_V1_0\r\n", "name=\"dump\"; filename=\"a b.dmp\"",
                             "\r\n\r\ndump\r\n\r\n--", "name=\"log\"", "--\r\n"})
        EXPECT_NE(body.find(part), std::string::npos) << part;
    EXPECT_EQ(body.find("extra"), std::string::npos);
    EXPECT_TRUE(files::Exists("a b.dmp"));
    EXPECT_FALSE(FaultReport::FromArguments({"strDumpPath=a b.dmp"}).Send());
}
