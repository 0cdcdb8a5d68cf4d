/*
 * Exercises the program's parts with Google Test, each test building its own input and checking
 * results, not inner state. Tests that write files create a TemporaryInstallation first, since
 * their paths are relative. Where a call opens a window and blocks, the click that ends it is
 * handed to hand::Meanwhile beforehand. The update tests share the mock Update, the address
 * constants and c_patience, and create one CUpdateOffer for each simulated start of the program.
 */
#include <gmock/gmock.h>

#include "app/CommandLine.h"
#include "app/CrashHandler.h"
#include "app/LayoutContext.h"
#include "app/NotifyMng.h"
#include "app/PanelInfo.h"
#include "app/QXParam.h"
#include "app/TimerScheduler.h"
#include "app/VersionCheck.h"
#include "outside/sharedon/XmlHelper.h"
#include "platform/system/Files.h"
#include "platform/testing/Hand.h"
#include "platform/testing/TemporaryInstallation.h"
#include "update/UpdateObj.h"
#include "update/files/Places.h"

// --- Panels ----------------------------------------------------------------------------------------------------------

TEST(PanelInfo, IsReadWithItsPositions) {
    TiXmlDocument document;
    // The name "a" occurs twice, and the second element wins: the checks below find its L, R, P1
    // and P2, not the "lx" of the first. Panel "b" has no position at all and "c" ends its size
    // with a comma, to cover the defaults.
    ASSERT_TRUE(XmlHelper::Parse(R"(<SysConfig><Panels>
        <Panel name="a" position="lx" size="300" maximize="true"/>
        <Panel name="a" position="L" size="200,100" maximize="1"><OtherPosition position="R" size="1,2"/>
          <OtherPosition position="P1" size="3,4"/><OtherPosition position="P2"/></Panel>
        <Panel name="b" size="300"/><Panel name="c" position="PM" size="300,"/></Panels></SysConfig>)",
                                 document));
    CPanelInfoManager panels;
    panels.Load(document);
    // Names are matched with their case, so "A" does not find "a".
    EXPECT_EQ(panels.Find("A"), nullptr);
    // A lone number lands in cy, so "300" gives (0, 300). With the comma, "300," gives cx 300 and
    // leaves cy 0. A panel without a position counts as docking.
    EXPECT_EQ(panels.Find("b")->position.size, CSize(0, 300));
    EXPECT_EQ(panels.Find("b")->GetKind(), PanelKind::Docking);
    EXPECT_EQ(panels.Find("c")->position.size, CSize(300, 0));
    EXPECT_EQ(panels.Find("c")->GetKind(), PanelKind::Inline);

    PanelInfo& panel = *panels.Find("a");
    EXPECT_TRUE(panel.maximize);
    // L is a docking position already, so this succeeds and changes nothing. If it took R instead,
    // the order checked below would differ.
    EXPECT_TRUE(panel.SwitchPosition(PanelKind::Docking));
    EXPECT_FALSE(panel.SwitchPosition(PanelKind::Inline));
    // The first popup entry, P1, leaves the list and the old position L goes to its end: [R, P1,
    // P2] becomes [R, P2, L]. The count stays three, and the last entry tells which kind was in
    // use before.
    EXPECT_TRUE(panel.SwitchPosition(PanelKind::Popup));
    EXPECT_EQ(panel.position.letters, "P1");
    EXPECT_EQ(panel.position.size, CSize(3, 4));
    ASSERT_EQ(panel.others.size(), 3u);
    EXPECT_EQ(panel.others[1].letters, "P2");
    EXPECT_EQ(panel.others[2].letters, "L");
    EXPECT_EQ(panel.GetLastOtherKind(), PanelKind::Docking);
    // R and L are both docking positions; the entry checked for the new size is the first, R. With
    // no inline position in the list or in use, the same call for Inline fails.
    EXPECT_TRUE(panel.SetSizeForPosition(PanelKind::Docking, CSize(9, 9)));
    EXPECT_EQ(panel.others[0].size, CSize(9, 9));
    EXPECT_FALSE(panel.SetSizeForPosition(PanelKind::Inline, CSize(9, 9)));
}

// The fallback of a number is used for an empty text but not for a wrong one: "" gives 5, "12abc"
// gives its leading 12, and "abc" gives 0. GetString does return the stored empty text instead of
// its fallback "x".
TEST(CQXParam, AnEmptyTextIsNoNumber) {
    CQXParam param;
    param.SetString("empty", "");
    param.SetString("twelve", "12abc");
    param.SetString("text", "abc");
    param.SetString("thousand", "1e3");
    EXPECT_EQ(param.GetString("empty", "x"), "");
    EXPECT_EQ(param.GetInt("empty", 5), 5);
    EXPECT_EQ(param.GetInt("twelve", 5), 12);
    EXPECT_EQ(param.GetInt("text", 5), 0);
    EXPECT_EQ(param.GetDouble("thousand", 5), 1000);
    EXPECT_EQ(param.GetXmlData(), "");
}

// Both folders hold an "a.xml"; the caption "wrong" must not turn up in the output, which shows
// that the file under self won. The expected text also fixes the normal form: L stands before R
// though it was read second, the lone T node inside R vanishes and its window moves up, and a
// missing size is written as 0.
TEST(CLayoutContext, ReadsTheUsersFileFirstAndWritesItBack) {
    TemporaryInstallation installation;
    files::Write("public/layout/sys_layout.xml", "<SysLayout><Other/></SysLayout>");
    files::Write("public/layout/quote/a.xml", "<Layout><Node><Window caption='wrong'/></Node></Layout>");
    // The order in the file does not matter; a cell that misses its other half stands for both.
    files::Write("public/layout/self/a.xml", R"(<Layout>
        <Node location="R"><Node location="T"><Window caption="昞&amp;" location="X"/></Node></Node>
        <Node location="L" size="200"><Window caption="b" location="Y"/><Window caption="c" location="Z"/></Node></Layout>)");
    CLayoutContext layout("a", nullptr);
    ASSERT_TRUE(layout.Load());
    ASSERT_TRUE(layout.Save(CLayoutContext::UserLayoutFile("b")));
    const char* written = R"(<?xml version="1.0" encoding="GB2312"?>
<Layout>
    <Node location="L" size="200">
        <Window caption="b" location="Y" />
        <Window caption="c" location="Z" />
    </Node>
    <Node location="R" size="0">
        <Window caption="昞&amp;" location="X" />
    </Node>
</Layout>
)";
    EXPECT_EQ(files::Read("public/layout/self/b.xml"), written);
    // What Save wrote must be readable again by Load.
    EXPECT_TRUE(CLayoutContext("b", nullptr).Load());
    // "../quote/a" points to a file that exists, written above, so its refusal shows that the name
    // itself is rejected and not merely a missing file.
    for (const char* name : {"", "error_page_name", "..", "../quote/a", "nowhere"})
        EXPECT_FALSE(CLayoutContext(name, nullptr).Load()) << name;
    EXPECT_FALSE(layout.Save(CLayoutContext::UserLayoutFile("../x")));
}

// --- Events and timers -----------------------------------------------------------------------------------------------

struct Listener : IVQNotify {
    // Runs inside the notification, so a test can change the registrations while FireEvent is
    // still going through them. Left empty, the listener just records.
    std::function<void()> act;
    std::vector<std::pair<int, LPARAM>> heard;
    void OnVQNotify(int parameter, LPARAM value) override {
        // Recorded before act runs, so the entry is there even when act removes this listener.
        heard.emplace_back(parameter, value);
        if (act)
            act();
    }
};

// The action of the first listener removes the second before its turn, then itself, and joins
// again with 11. FireEvent must return 2, for first and third: the second is skipped, and the new
// registration of the first is not told in the same round, so it has heard (10, 7) alone.
TEST(CNotifyMng, ListenersMayLeaveAndJoinWhileTheyAreTold) {
    CNotifyMng events;
    Listener first, second, third;
    // An event without listeners is no error; it counts zero calls.
    EXPECT_EQ(events.FireEvent(1, 0), 0);
    events.AddCallback(&first, 1, 10);
    events.AddCallback(&first, 1, 99);  // the first parameter stays
    events.AddCallback(&second, 1, 20);
    events.AddCallback(&third, 1, 30);
    first.act = [&] {
        events.RemoveCallback(&second);
        events.RemoveCallback(&first);
        events.AddCallback(&first, 1, 11);
    };
    EXPECT_EQ(events.FireEvent(1, 7), 2);
    EXPECT_THAT(first.heard, testing::ElementsAre(std::pair(10, 7)));
    EXPECT_TRUE(second.heard.empty());
    EXPECT_EQ(third.heard.size(), 1u);

    // The event itself ends under the last one.
    events.RemoveCallback(&third);
    // Only the first listener is left, registered with 11. Removing itself empties the event while
    // FireEvent is still at work on it, and afterwards no event may remain.
    first.act = [&] { events.RemoveCallback(&first); };
    EXPECT_EQ(events.FireEvent(1, 8), 1);
    EXPECT_EQ(events.GetEventCount(), 0);
}

TEST(CTimerScheduler, TakesTheNextTimeOfThatHour) {
    // The fields of tm count from 1900 and from January as 0, so this is noon of 30 June 2025. A
    // tm_isdst of -1 lets mktime find out whether summer time holds, so the local hour stays 12 in
    // every zone.
    tm noon{};
    noon.tm_year = 125;
    noon.tm_mon = 5;
    noon.tm_mday = 30;
    noon.tm_hour = 12;
    noon.tm_isdst = -1;
    const int64_t now = mktime(&noon);
    EXPECT_EQ(CTimerScheduler::MillisecondsUntil(now, 12, 0, 5), 5000);
    // A time equal to now is due at once and does not wait for the next day. One second earlier is
    // past, so the wait is a day less that second: 86400 - 1 = 86399 seconds.
    EXPECT_EQ(CTimerScheduler::MillisecondsUntil(now, 12, 0, 0), 0);
    EXPECT_EQ(CTimerScheduler::MillisecondsUntil(now, 11, 59, 59), 86399 * 1000);
}

// --- Start -----------------------------------------------------------------------------------------------------------

TEST(CommandLine, KeepsTheLastWordOfAKey) {
    // Covers a repeated key, where the later value wins, a word without "=", which is found under
    // the empty key, and a value that itself holds "=": "url=a=b" splits at the first one. Keys
    // keep their case, so "Checkrun" yields the fallback.
    const char* words[] = {"Velmora", "checkrun=true", "word", "checkrun=false", "url=a=b"};
    commandline::Read(5, const_cast<char**>(words));
    EXPECT_EQ(commandline::Get("checkrun"), "false");
    EXPECT_EQ(commandline::Get("url"), "a=b");
    EXPECT_EQ(commandline::Get(""), "word");
    EXPECT_EQ(commandline::Get("Checkrun", "x"), "x");
    // Get takes no object, so the words outlive this test; reading the first word alone keeps the
    // keys above from other tests.
    commandline::Read(1, const_cast<char**>(words));
}

TEST(VersionReply, TakesOnlyMembersOfTheRightKind) {
    // The brace inside the announcement must not end the object early. The updateType is the text
    // "1" where a number is wanted, so it is ignored and isForced stays false.
    const VersionReply good = VersionReply::FromJson(
        R"({"data":{"announcement":"a } b","downloadUrl":"http://x","isGrayOpen":1,"releaseState":1,"updateType":"1","versionName":"1.2"}})");
    EXPECT_TRUE(good.isReleased);
    EXPECT_TRUE(good.isGray);
    EXPECT_FALSE(good.isForced);
    EXPECT_EQ(good.announcement, "a } b");
    // Empty, without data, cut off, data as an array, and a bare number: each must give a reply
    // that offers nothing, without an exception.
    for (const char* text : {"", "{ }", R"({"data":{"releaseState":1)", R"({"data":[1]})", "7"})
        EXPECT_FALSE(VersionReply::FromJson(text).isReleased) << text;
}

// Plays the updater. Wrapped in NiceMock, calls without a set behaviour pass silently and return
// the default of their type, so AskUserUpdate says no unless a test decides otherwise.
class Update : public IUpdateObj {
public:
    MOCK_METHOD(void, Release, (), (override));
    MOCK_METHOD(int, GetUpdateState, (), (override));
    MOCK_METHOD(void, CheckVersion, (), (override));
    MOCK_METHOD(void, LoadLog, (), (override));
    MOCK_METHOD(EUpdateType, CheckVersionResult, (), (override));
    MOCK_METHOD(BOOL, AskUserUpdate, (HWND, int), (override));
    MOCK_METHOD(void, DownloadList, (), (override));
    MOCK_METHOD(BOOL, DownloadListResult, (), (override));
    MOCK_METHOD(void, DownloadFiles, (HWND), (override));
    MOCK_METHOD(void, DownloadFilesTerminate, (), (override));
    MOCK_METHOD(BOOL, DownloadFilesResult, (), (override));
    MOCK_METHOD(void, UpdateConfig, (), (override));
    MOCK_METHOD(BOOL, IsUpdateConfigFinished, (), (override));
    MOCK_METHOD(int, GetUpdateConfigCount, (), (override));
    MOCK_METHOD(CTime, GetSilentUpdateTime, (), (override));
    MOCK_METHOD(BOOL, IsUseConfigUpdate, (), (override));
    MOCK_METHOD(void, SetUpdateType, (EUpdateType), (override));
    MOCK_METHOD(void, SetUpdateText, (const CString&, const CString&), (override));
    MOCK_METHOD(void, SetUpdateServerAddress, (const CString&, int), (override));
    MOCK_METHOD(const CString&, GetServerVersion, (), (override));
    MOCK_METHOD(void, CheckVersionImpl, (int), (override));
};

constexpr const char* OURS = "http://127.0.0.1/update";
// Written as Url.xml into the temporary installation, so that OURS lies on the same host as the
// installation's own server. A download address on another host is turned down.
constexpr char c_ourAddresses[] = "<Url><API><Base url=\"http://127.0.0.1/api\"/></API></Url>";
// Upper bound for waits that are expected to succeed, so it costs time only when a test fails. The
// one wait that should fail passes 20 instead.
constexpr int c_patience = 60000;

// Plays one start without an obstacle, with a new offer each time. The updater may be null; the
// wait must end even then. EXPECT_TRUE is used because ASSERT_TRUE cannot leave a function that
// returns a value.
static bool IsAccepted(const VersionReply& offered, IUpdateObj* update) {
    const CUpdateOffer offer(offered, update);
    EXPECT_TRUE(offer.WaitForAnswer(c_patience));
    return offer.IsAccepted(nullptr, "");
}

TEST(UpdateOffer, NeitherAStallingServerNorAnObstacleKeepsTheProgramFromStarting) {
    TemporaryInstallation installation;
    files::Write("system/lmrconfig/Url.xml", c_ourAddresses);
    testing::NiceMock<Update> update;
    const CString server = "9.0";
    int state = 0x08;
    ON_CALL(update, GetServerVersion).WillByDefault(testing::ReturnRef(server));
    // ReturnPointee reads state at each call, so the later change to 0x0A reaches the offer.
    // Return would have kept 0x08, and the second wait would never succeed.
    ON_CALL(update, GetUpdateState).WillByDefault(testing::ReturnPointee(&state));
    ON_CALL(update, CheckVersionResult).WillByDefault(testing::Return(UPDATE_TYPE_FORCE));
    EXPECT_CALL(update, AskUserUpdate).Times(0);
    // Declared after update and state, so it is destroyed before the objects it uses.
    const CUpdateOffer offer({"", OURS, server, false, true, true}, &update);
    EXPECT_FALSE(offer.WaitForAnswer(20));
    state = 0x0A;
    ASSERT_TRUE(offer.WaitForAnswer(c_patience));
    // IsAccepted shows its message and blocks, so the click has to be arranged first. The obstacle
    // refuses even a mandatory update, and AskUserUpdate must not be called.
    hand::Meanwhile([] { hand::Click(hand::WaitForText("确定", c_patience)); });
    EXPECT_FALSE(offer.IsAccepted(nullptr, "read only"));
    hand::Settle();
}

TEST(UpdateOffer, AnObstacleIsToldAtEachStartOnlyWhenTheUpdateIsMandatory) {
    TemporaryInstallation installation;
    files::Write("system/lmrconfig/Url.xml", c_ourAddresses);
    const CString obstacle = update::ObstacleToUpdate(), server = "9.0";
    ASSERT_FALSE(obstacle.IsEmpty()) << "this installation has no key";
    testing::NiceMock<Update> update;
    ON_CALL(update, GetServerVersion).WillByDefault(testing::ReturnRef(server));
    ON_CALL(update, GetUpdateState).WillByDefault(testing::Return(0x0A));
    EXPECT_CALL(update, AskUserUpdate).Times(0);
    // One start of the program. What was told before has to be remembered outside the offer, as
    // each call makes a new one. ASSERT_TRUE in here leaves only the lambda.
    const auto start = [&](EUpdateType type, bool isTold) {
        // The latest ON_CALL for a method counts, so each start replaces the type set by the one
        // before.
        ON_CALL(update, CheckVersionResult).WillByDefault(testing::Return(type));
        const CUpdateOffer offer({"", OURS, server, false, true, type == UPDATE_TYPE_FORCE}, &update);
        ASSERT_TRUE(offer.WaitForAnswer(c_patience));
        if (isTold)  // a window that nobody expects would stand for ever
            hand::Meanwhile([] { hand::Click(hand::WaitForText("确定", c_patience)); });
        EXPECT_FALSE(offer.IsAccepted(nullptr, obstacle));
        hand::Settle();
    };
    // The order matters: the first optional update tells the obstacle, the second stays silent
    // because it was told, and the mandatory one tells it again all the same.
    start(UPDATE_TYPE_ASK, true);
    start(UPDATE_TYPE_ASK, false);
    start(UPDATE_TYPE_FORCE, true);
}

// One row of the table: the download address offered, the version the mocked updater reports, the
// user's answer, and whether the update should go ahead.
struct VersionCase {
    const char* host;
    const char* serverVersion;
    bool agrees;
    bool accepted;
};
class OfferedVersion : public testing::TestWithParam<VersionCase> {};

TEST_P(OfferedVersion, IsAskedAboutOnlyWhenTheInstallationsServerHasIt) {
    const VersionCase& sample = GetParam();
    TemporaryInstallation installation;
    files::Write("system/lmrconfig/Url.xml", c_ourAddresses);
    testing::NiceMock<Update> update;
    const CString server = sample.serverVersion;
    ON_CALL(update, GetServerVersion).WillByDefault(testing::ReturnRef(server));
    ON_CALL(update, GetUpdateState).WillByDefault(testing::Return(0x0A));
    ON_CALL(update, AskUserUpdate).WillByDefault(testing::Return(sample.agrees));
    // LoadLog copies hasServer at the moment it is called, so hasLog becomes true only if the
    // server address was set first. That checks the order of the two calls, not just that both
    // happen.
    bool hasServer = false, hasLog = false;
    ON_CALL(update, SetUpdateServerAddress).WillByDefault([&] { hasServer = true; });
    ON_CALL(update, LoadLog).WillByDefault([&] { hasLog = hasServer; });
    VersionReply offered;
    offered.isReleased = true;
    offered.versionName = "9.0";
    offered.downloadUrl = sample.host;
    // CString compares the text; two char pointers would compare addresses. Only a foreign host
    // brings up a message, and no click is arranged for the second start.
    if (sample.host != CString(OURS))
        hand::Meanwhile([] { hand::Click(hand::WaitForText("确定", c_patience)); });
    EXPECT_EQ(IsAccepted(offered, &update), sample.accepted);
    hand::Settle();
    EXPECT_EQ(IsAccepted(offered, &update), sample.accepted) << "the user is told once why there is none";
    EXPECT_EQ(hasLog, sample.host == CString(OURS));
    // An empty reply and a missing updater are both refused, even in the row where the user
    // agrees.
    EXPECT_FALSE(IsAccepted({}, &update));
    EXPECT_FALSE(IsAccepted(offered, nullptr));
}
// Only the first row is accepted. The others each change one thing: the user declines, the server
// has 8.0 while 9.0 is offered, or the address lies elsewhere.
INSTANTIATE_TEST_SUITE_P(, OfferedVersion,
                         testing::Values(VersionCase{OURS, "9.0", true, true}, VersionCase{OURS, "9.0", false, false},
                                         VersionCase{OURS, "8.0", true, false},
                                         VersionCase{"http://elsewhere.example/x", "9.0", true, false}));

TEST(CrashReport, NamesItsFilesForTheReporter) {
    // Dump and log travel as one quoted argument joined by "$", and the extra path is the dump's
    // path with "Data" added. The check stops before the version's value, which it leaves open.
    EXPECT_THAT(crash::ReporterArguments("C/a.dmp", "C/b.log", "http://x", true).Str(),
                testing::StartsWith(
                    "strDumpPath=\"C/a.dmp$C/b.log\" strExtraPath=\"C/a.dmpData\" strPostUrl=http://x strVersion="));
}

TEST(CrashReport, OffersANewStartWhereNoDumpCouldBeWritten) {
    // Report blocks on its window, so the click and the Escape that follows it are arranged first.
    // Report must then return 0 although no dump exists.
    hand::Meanwhile([] {
        hand::Click(hand::WaitForText("发送错误日志", c_patience));
        hand::Key(VK_ESCAPE);
    });
    EXPECT_EQ(crash::Report("none.dmp", true), 0);
}
