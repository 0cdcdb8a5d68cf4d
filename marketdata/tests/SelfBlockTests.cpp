/*
 * Tests the user's own groups of stocks, which change here at once and are sent to the server by a
 * worker behind the caller. A change waits in a queue, and in UnsentGroups.json across restarts,
 * until the server has taken or refused it; the server's list is then shown together with what
 * still waits. Adding or deleting a group, by contrast, waits for the server's answer. The fixture
 * sets the answers, start() creates the manager and waits for the first list, and the tests then
 * look at the requests, the groups and the notices to the user. Some tests destroy the manager and
 * start again to see what was kept.
 */
#include <gtest/gtest.h>

#include "marketdata/LocalMessageServer.h"
#include "marketdata/tests/FakeServices.h"
#include "marketdata/tests/ReferenceService.h"
#include "marketdata/userdata/SelfBlockManager.h"
#include "marketdata/userdata/StockOrder.h"
#include "marketdata/userdata/TradeableStockMgr.h"
#include "outside/sharedon/Convert.h"
#include "outside/sharedon/TimeLimits.h"
#include "platform/system/Files.h"
#include "platform/testing/TemporaryInstallation.h"

namespace {

// The fixture's list has c_other in the group "二" and c_bank nowhere.
const common::CodeID c_bank = codeOf("600000.SH.stock"), c_other = codeOf("000001.SZ.stock");

// Gathers the notices, each closed by ";", so that comparing the whole text also proves how many
// came and in which order. The lock is there because they may arrive on another thread while the
// test reads.
struct Notices : common::IMessageCallbacker {
    void OnMessage(const common::MessageItem& item) override {
        std::lock_guard lock(mutex);
        text += item.content + ";";
    }
    std::string all() {
        std::lock_guard lock(mutex);
        return text;
    }
    std::mutex mutex;
    std::string text;
};

// Atomic, as the manager may call from its worker while the test polls the count.
struct Listener : ISelfBlockCallBacker {
    void onSelfBlockChanged() override { ++calls; }
    std::atomic<int> calls{0};
};

class SelfBlocks : public testing::Test {
protected:
    SelfBlocks() {
        CLocalMessageServer::instance()->subscribe(77, notices);
        // Room for two stocks in a group, so the limit is reached quickly. The default group comes
        // second here, although the manager shows it first.
        list(R"({"limit":2,"groups":[{"name":"二","codes":["000001.SZ.stock"]},{"name":"默认分组","codes":[]}]})");
        for (const char* path : {"group/add", "group/delete", "group/addStocks", "group/deleteStocks",
                                 "group/setStocks", "group/moveStocks", "watch/delete"})
            service.reply(path, R"({"code":0})");
    }
    // Runs before the members are destroyed: with the hold lifted, the manager's end need not wait
    // for an answer that would not come. The manager is declared last and so goes first, before
    // the listener it calls.
    ~SelfBlocks() override {
        service.hold(false);
        CLocalMessageServer::instance()->unsubscribe(77);
    }
    void list(const std::string& data) { service.set("group/list", Convert::gbk_2_utf8(data)); }
    // The first call to the listener means that the first list has been taken in. A test that
    // starts a second time sets the count back to 0 beforehand, or this would not wait.
    void start() {
        manager = std::make_unique<SelfBlockManager>();
        manager->registerCallBacker(&listener);
        ASSERT_TRUE(becomes([this] { return listener.calls >= 1; }));
    }
    // Names with their numbers of stocks in the order shown, such as "默认分组0 二1 ".
    std::string names() {
        std::string text;
        for (const SelfGroupInfo& group : manager->getGroupList())
            text += group.name + std::to_string(group.count) + " ";
        return text;
    }

    TemporaryInstallation installation;
    ReferenceService service;
    FakeCodeTable codes;
    std::shared_ptr<Notices> notices = std::make_shared<Notices>();
    Listener listener;
    std::unique_ptr<SelfBlockManager> manager;
};

TEST_F(SelfBlocks, NothingIsKnownBeforeTheFirstList) {
    // The list is asked for but does not come, so the manager exists without knowing a group.
    service.hold(true);
    manager = std::make_unique<SelfBlockManager>();
    std::vector<std::string> groups;
    EXPECT_EQ(manager->getGroupNames(groups).message, "暂时无法获取自选股，请稍后再试！");
    EXPECT_EQ(manager->addStockToGroup("", c_bank).message, "暂时无法获取自选股，请稍后再试！");
    EXPECT_EQ(manager->addGroup("x").message, "暂时无法获取自选股，请稍后再试！");
    // -1 is "not known", as against 0 for an empty group.
    EXPECT_EQ(manager->getGroupStockCount(""), -1);
    EXPECT_FALSE(manager->isSelfStock(c_bank));
    EXPECT_TRUE(names().empty());
}

TEST_F(SelfBlocks, WhatWasNotSentGoesOutAfterARestartAndOnlyOnce) {
    service.reply("group/addStocks", "<html>");
    start();
    // Succeeds although the service is ill: the change is made here and sending it is a matter for
    // later.
    ASSERT_TRUE(manager->addStockToGroup("二", c_bank).ok);
    manager.reset();
    // How often it was tried does not matter; the next request after these has the index `failed`.
    const int failed = service.count("group/addStocks");
    service.reply("group/addStocks", R"({"code":0})");
    // The first run sends the change that was kept. The second must send nothing, so the total is
    // failed + 1 after both.
    for (int run = 0; run < 2; ++run) {
        listener.calls = 0;
        // Holds back just the change, so that the server's list arrives while the change is still
        // waiting.
        service.hold(true, "group/addStocks");
        start();
        EXPECT_TRUE(manager->isStockInGroup(c_bank, "二")) << "the server's first list does not have it";
        service.hold(false);
        service.body("group/addStocks", failed);
        manager.reset();
        EXPECT_EQ(service.count("group/addStocks"), failed + 1);
        // What the server would list once it has the stock; the second run gets its membership
        // from here.
        list(R"({"groups":[{"name":"二","codes":["600000.SH.stock"]}]})");
    }
    EXPECT_EQ(Convert::utf8_2_gbk(service.body("group/addStocks", failed)),
              R"({"codes":["600000.SH.stock"],"group":"二","userId":"v1000001"})");
}

TEST_F(SelfBlocks, AChangeShowsAtOnceAndReachesTheServer) {
    start();
    EXPECT_EQ(names(), "默认分组0 二1 ");
    EXPECT_TRUE(manager->addStockToGroup("", c_bank).ok);
    EXPECT_TRUE(manager->isStockInGroup(c_bank, "默认分组"));
    // The stock is there already: a success, but neither a request nor a call to the listener, as
    // the counts below show.
    EXPECT_TRUE(manager->addStockToGroup("", c_bank).ok);
    EXPECT_EQ(Convert::utf8_2_gbk(service.body("group/addStocks")),
              R"({"codes":["600000.SH.stock"],"group":"默认分组","userId":"v1000001"})");
    // One call for the first list and one for the stock that was added.
    EXPECT_TRUE(becomes([this] { return listener.calls == 2; }));
    EXPECT_EQ(manager->addStockToGroup("无", c_bank).message, "找不到指定分组！");
    EXPECT_EQ(manager->addStockToGroup("", {}).message, "无效的证券代码");
    // An empty name stands for the default group when stocks are added, but is not itself the name
    // of a group.
    EXPECT_FALSE(manager->isGroupExist(""));
    EXPECT_EQ(service.count("group/addStocks"), 1);

    // c_bank is not in "二", so the request names c_other alone.
    manager->switchCodeGroup("二", "", {c_other, c_bank});
    EXPECT_EQ(names(), "默认分组2 二0 ");
    EXPECT_EQ(Convert::utf8_2_gbk(service.body("group/moveStocks")),
              R"({"codes":["000001.SZ.stock"],"from":"二","to":"默认分组","userId":"v1000001"})");
    std::vector<common::CodeID> stocks;
    manager->getGroupStocks("", stocks);
    EXPECT_EQ(stocks, (std::vector{c_bank, c_other})) << "behind those that were there";
    EXPECT_TRUE(manager->addStockToGroup("二", codeOf("600519.SH.stock")).ok);
    // The default group has its two stocks, so this one stays where it is and the user is told of
    // the limit.
    manager->switchCodeGroup("二", "", {codeOf("600519.SH.stock")});
    EXPECT_EQ(names(), "默认分组2 二1 ");
    EXPECT_NE(notices->all().find("最大数量"), std::string::npos);
    EXPECT_FALSE(manager->addStockToGroup("", codeOf("600519.SH.stock")).ok);

    CArray<common::CodeID> order;
    order.Add(c_other);
    order.Add(c_bank);
    // Named twice on purpose; the first place counts and the group keeps two stocks.
    order.Add(c_other);
    EXPECT_TRUE(manager->editGroupStocks("", order, 0).ok);
    EXPECT_FALSE(manager->editGroupStocks("", order, 1).ok);
    stocks.clear();
    manager->getGroupStocks("", stocks);
    EXPECT_EQ(stocks, (std::vector{c_other, c_bank}));
    EXPECT_TRUE(manager->deleteStockFromAllGroups(c_bank).ok);
    EXPECT_FALSE(manager->isSelfStock(c_bank));
}

TEST(StockOrder, TheUsersMovesAreMadeInTheListAsItIsNow) {
    const struct {
        // One letter for each member: the list before the user's move and after it, the list as it
        // is by now, and what should come out.
        const char *before, *after, *now, *expected;
    } cases[] = {
        {"abcd", "dabc", "abcd", "dabc"},         {"abcd", "dabc", "abcdx", "dabcx"},  // x was added elsewhere
        {"abcd", "bcda", "axbcdy", "xbcday"},     {"abcd", "dabc", "abc", "abc"},      // d was removed there
        {"abcd", "dabc", "bcd", "dbc"},           {"abcd", "dabc", "acbd", "dacb"},    // or moved, as c here
        {"abcdef", "efabdc", "fabcde", "efabdc"}, {"ab", "ab", "ba", "ba"},           {"", "", "a", "a"},
    };
    for (const auto& [before, after, now, expected] : cases) {
        const auto list = [](std::string_view text) { return std::vector<char>(text.begin(), text.end()); };
        std::vector<char> members = list(now);
        // Finds which members the user moved, then makes just those moves in the present list.
        // From "abcd" to "bcda" it is a that went behind d, so "axbcdy" becomes "xbcday": a
        // follows d again, and x and y keep their places.
        moveMembers(members, list(after), movedMembers(list(before), list(after)));
        EXPECT_EQ(members, list(expected)) << before << " to " << after << " in " << now;
    }
}

TEST_F(SelfBlocks, AnOrderKeepsWhatAnotherMachineHasDone) {
    list(R"({"groups":[{"name":"默认分组","codes":["1.SH.stock","2.SH.stock","3.SH.stock"]}]})");
    start();
    // The server's list changes after the manager has read its own: 2 is gone and 9 is new.
    list(R"({"groups":[{"name":"默认分组","codes":["1.SH.stock","3.SH.stock","9.SH.stock"]}]})");
    CArray<common::CodeID> order;
    for (const char* code : {"3.SH.stock", "2.SH.stock", "1.SH.stock"})
        order.Add(codeOf(code));
    // The user's 3, 2, 1 is sent as 3, 1, 9. Sending it as it stands would bring back 2 and lose
    // 9.
    EXPECT_TRUE(manager->editGroupStocks("", order, 0).ok);
    EXPECT_EQ(Convert::utf8_2_gbk(service.body("group/setStocks")),
              R"({"codes":["3.SH.stock","1.SH.stock","9.SH.stock"],"group":"默认分组","userId":"v1000001"})");
    EXPECT_TRUE(becomes([this] { return manager->isSelfStock(codeOf("9.SH.stock")); }));
    EXPECT_FALSE(manager->isSelfStock(codeOf("2.SH.stock")));
}

// As versions before the moves were kept have left it.
TEST_F(SelfBlocks, AnUnsentListIsAnOrderToo) {
    const std::string change = R"({"path":"group/setStocks","body":{"group":"%","codes":["2.SH.stock","1.SH.stock"]}})";
    // Works on a copy, so that the '%' is still there for the second group.
    const auto of = [&](const char* group) { return std::string(change).replace(change.find('%'), 1, group); };
    // Kept by user; v1000001 is the one under whose name the requests go out.
    files::Write("system\\lmrsetting\\UnsentGroups.json",
                 Convert::gbk_2_utf8(R"({"v1000001":[)" + of("无") + "," + of("二") + "]}"));
    list(R"({"groups":[{"name":"二","codes":["9.SH.stock","1.SH.stock","2.SH.stock"]}]})");
    start();
    // The saved order knows 2 and 1 alone. The server's 9, 1, 2 becomes 2, 1, 9, so the stock it
    // does not name stays in the group.
    EXPECT_EQ(Convert::utf8_2_gbk(service.body("group/setStocks")),
              R"({"codes":["2.SH.stock","1.SH.stock","9.SH.stock"],"group":"二","userId":"v1000001"})");
    // The change for "无" is not sent: the group does not exist, and the user is told so.
    EXPECT_EQ(service.count("group/setStocks"), 1);
    EXPECT_TRUE(becomes([this] { return notices->all() == "未能保存“无”的新顺序：找不到指定分组！;"; }));
}

TEST_F(SelfBlocks, ManyStocksAreOneRequestAndComeInAsFarAsTheyFit) {
    start();
    CArray<common::CodeID> stocks;
    for (const char* code : {"1.SH.stock", "2.SH.stock", "3.SH.stock"})
        stocks.Add(codeOf(code));
    // Not known to the manager yet: it still thinks the group empty, with room for two.
    list(R"({"limit":2,"groups":[{"name":"默认分组","codes":["9.SH.stock"]}]})");
    service.refuse("group/addStocks", "full");
    // False because the third stock does not fit, though the first two are put in.
    EXPECT_FALSE(manager->addStocksToGroup("", stocks).ok);
    EXPECT_EQ(manager->getGroupStockCount(""), 2);
    // Request 0 names the two that fitted into the group as it was known here. The refusal brings
    // the server's list, where 9 has one of the two places, so request 1 names the first stock
    // alone.
    for (const auto& [number, codes] : {std::pair(0, R"("1.SH.stock","2.SH.stock")"), {1, R"("1.SH.stock")"}}) {
        EXPECT_EQ(Convert::utf8_2_gbk(service.body("group/addStocks", number)),
                  R"({"codes":[)" + std::string(codes) + R"(],"group":"默认分组","userId":"v1000001"})");
    }
    EXPECT_TRUE(becomes([this] { return notices->all() == "未能将1.SH.stock、2.SH.stock全部加入“默认分组”：full;"; }));
}

TEST_F(SelfBlocks, AnOutageKeepsTheOrderAndIsToldOnce) {
    start();
    service.reply("group/addStocks", "<html>");
    manager->addStockToGroup("", c_bank);
    // Must wait behind the addition. Sent ahead of it, the stock would end up in the group at the
    // server.
    manager->deleteStockFromGroup("", c_bank);
    ASSERT_TRUE(becomes([this] { return !notices->all().empty(); }));
    // The pause begins when the worker has seen the failure, which may be after the test has.
    const auto isAskedLater = [this](const char* path, int times) {
        return becomes([&] {
            SteadyClock::Advance(5000);
            manager->updateSelfBlockFromServer("");
            return service.count(path) >= times;
        });
    };
    ASSERT_TRUE(isAskedLater("group/addStocks", 2));
    // The addition has failed twice by now and the deletion has not overtaken it.
    EXPECT_EQ(service.count("group/deleteStocks"), 0);
    service.reply("group/addStocks", R"({"code":0})");
    EXPECT_TRUE(isAskedLater("group/deleteStocks", 1));
    // Several attempts failed, but the user reads one notice.
    EXPECT_EQ(notices->all(), "自选股服务器没有响应，修改已保存，稍后会自动同步。;");
}

// A gateway answers for an ill service, in JSON too; and a login that has ended says nothing about the change.
TEST_F(SelfBlocks, WhatDoesNotSpeakOfAChangeCostsNone) {
    // The body and the status line count together. Code 400 would refuse the change, but not under
    // a 401, and a JSON body with a status in place of a code says nothing about the change.
    const std::pair<const char*, const char*> errors[] = {
        {R"({"status":503,"error":"Service Unavailable"})", "503 Service Unavailable"},
        {R"({"status":404,"error":"Not Found"})", "200 OK"},
        {R"({"code":500,"msg":"busy"})", "500 Internal Server Error"},
        {R"({"code":-2,"msg":"ended"})", "200 OK"},
        {R"({"code":400,"msg":"no"})", "401 Unauthorized"},
    };
    start();
    int asked = 0;
    for (const auto& [error, head] : errors) {
        service.reply("group/addStocks", error, head);
        manager->addStockToGroup("", c_bank);
        ASSERT_TRUE(becomes([&] { return service.count("group/addStocks") == asked + 1; }));
        EXPECT_TRUE(manager->addGroup("x").ok) << "nothing else is held up";
        // Read again, as further attempts may have gone out in the meantime.
        asked = service.count("group/addStocks");
        EXPECT_TRUE(manager->isSelfStock(c_bank)) << error;
        EXPECT_NE(files::Read("system\\lmrsetting\\UnsentGroups.json").find("600000.SH"), std::string::npos) << error;
        service.reply("group/addStocks", R"({"code":0})");
        // The clock moves on until the pause after the failure is over; the call after it wakes
        // the worker.
        ASSERT_TRUE(becomes([&] {
            SteadyClock::Advance(60000);
            manager->updateSelfBlockFromServer("");
            return service.count("group/addStocks") > asked;
        }));
        // Once the change is accepted the server's list takes over. The stock must be gone before
        // the next round, since adding one that is present sends no request.
        ASSERT_TRUE(becomes([&] {
            manager->updateSelfBlockFromServer("");
            return !manager->isSelfStock(c_bank);  // the list here never has it
        }));
        asked = service.count("group/addStocks");
    }
}

TEST_F(SelfBlocks, AfterAnOutageTheGroupsShowWhatAnotherMachineHasDone) {
    start();
    service.reply("group/addStocks", "<html>");
    manager->addStockToGroup("", c_bank);
    ASSERT_TRUE(becomes([this] { return !notices->all().empty(); }));
    list(R"({"groups":[{"name":"默认分组","codes":["600000.SH.stock","9.SH.stock"]}]})");
    service.reply("group/addStocks", R"({"code":0})");
    ASSERT_TRUE(becomes([this] {
        SteadyClock::Advance(5000);
        // Taken out and put back, so the group ends up as it was.
        manager->deleteStockFromGroup("二", c_other);  // each change wakes the worker
        manager->addStockToGroup("二", c_other);
        return service.count("group/addStocks") >= 2;
    }));
    // The other machine's 9 comes into view once the queue has been worked off and the server's
    // list is read.
    EXPECT_TRUE(becomes([this] { return manager->isSelfStock(codeOf("9.SH.stock")); }));
}

TEST_F(SelfBlocks, ARefusalBringsTheServersList) {
    start();
    service.refuse("group/addStocks", Convert::gbk_2_utf8("不行"));
    EXPECT_TRUE(manager->addStockToGroup("", c_bank).ok);
    // The change was shown at first; the refusal takes it back.
    EXPECT_TRUE(becomes([this] { return !manager->isSelfStock(c_bank); }));
    EXPECT_EQ(notices->all(), "未能将600000.SH.stock加入“默认分组”：不行;");
}

// The service cannot digest it, and says so with a status alone.
TEST_F(SelfBlocks, AStatusThatSpeaksOfAChangeIsARefusal) {
    start();
    service.reply("group/moveStocks", R"({"status":400,"error":"Bad Request"})", "400 Bad Request");
    manager->switchCodeGroup("二", "", {c_other});
    // A move is undone as a whole: the stock is back in the group it came from.
    EXPECT_TRUE(becomes([this] { return manager->isStockInGroup(c_other, "二"); }));
    EXPECT_EQ(notices->all(), "未能将000001.SZ.stock移到“默认分组”，服务器拒绝了这次修改。;");
}

TEST_F(SelfBlocks, AChangeThatAlwaysFailsHoldsUpOnlyItsOwnGroup) {
    service.reply("group/addStocks", R"({"status":500})", "500 Internal Server Error");
    start();
    manager->addStockToGroup("", c_bank);
    manager->deleteStockFromGroup("", c_bank);
    manager->addStockToGroup("", c_bank);
    manager->deleteStockFromGroup("二", c_other);
    // The first deletion to reach the server is that of "二", though the one for the default group
    // was made earlier: it waits behind its own group's failing addition.
    EXPECT_NE(service.body("group/deleteStocks").find("000001.SZ"), std::string::npos);
    EXPECT_TRUE(manager->addGroup("三").ok);
    list(R"({"groups":[{"name":"默认分组","codes":["9.SH.stock"]},{"name":"二","codes":[]},{"name":"三"}]})");

    // Ends the manager with changes unsent; the next one has to read them from the file.
    manager.reset();
    listener.calls = 0;
    start();
    // Two in the default group: 9 from the server and 600000 from the addition that waits. "三"
    // came without codes and counts as empty.
    EXPECT_EQ(names(), "默认分组2 二0 三0 ") << "the server's, with what waits";
    EXPECT_EQ(service.count("group/deleteStocks"), 1);
    // With the group go the changes that waited for it, and the file no longer has them.
    EXPECT_TRUE(manager->deleteGroup("").ok) << "a way out";
    manager.reset();
    EXPECT_EQ(files::Read("system\\lmrsetting\\UnsentGroups.json").find("600000"), std::string::npos);
}

// The stocks must have left the group before it ends.
TEST_F(SelfBlocks, TheEndOfAGroupFailsAtOnceWithAMoveOutOfIt) {
    start();
    service.reply("group/moveStocks", R"({"status":500})", "500 Internal Server Error");
    manager->switchCodeGroup("二", "", {c_other});
    ASSERT_TRUE(becomes([this] { return !notices->all().empty(); }));
    // A long limit, so that a call which waited for it would stand out against one that fails at
    // once.
    TimeLimits::Get().selfGroups = 60000;
    EXPECT_EQ(manager->deleteGroup("二").message, "自选股服务器没有响应，请稍后再试！");
    // Deleting the group at the server first would have taken the stock along, before its move was
    // made.
    EXPECT_EQ(service.count("group/delete"), 0);
    service.reply("group/moveStocks", R"({"code":0})");
    EXPECT_TRUE(manager->deleteGroup("二").ok);
    // The limits are shared by the process and have to be put back for the other tests.
    TimeLimits::Get().selfGroups = 10000;
}

TEST_F(SelfBlocks, WhatWaitsForAGroupIsNotSentBehindItsEnd) {
    start();
    service.reply("group/addStocks", R"({"status":500})", "500 Internal Server Error");
    manager->addStockToGroup("二", c_bank);
    ASSERT_TRUE(becomes([this] { return !notices->all().empty(); }));
    EXPECT_TRUE(manager->deleteGroup("二").ok);
    // The caller waits for this answer, so an addition still queued for "二" would have had its
    // chance to go out before the count is read.
    EXPECT_TRUE(manager->addGroup("三").ok);
    EXPECT_EQ(service.count("group/addStocks"), 1);
}

TEST_F(SelfBlocks, AFirstGroupThatIsRefusedIsNotAskedForWithoutEnd) {
    // Without a group the manager asks for a default one by itself, and here it is refused.
    list(R"({"groups":[]})");
    service.refuse("group/add", "no");
    start();
    ASSERT_TRUE(becomes([this] { return !notices->all().empty(); }));
    EXPECT_TRUE(manager->addStockToGroup("", c_bank).ok);
    // The result is not used; the call waits until the request has come in, so that the count is
    // taken after it.
    service.body("group/addStocks");
    EXPECT_EQ(service.count("group/add"), 1);
}

TEST_F(SelfBlocks, AChangeThatIsNeverAnsweredHoldsUpNeitherTheListNorTheEnd) {
    service.hold(true, "group/addStocks");
    start();
    manager->addStockToGroup("", c_bank);
    service.body("group/addStocks");
    list(R"({"groups":[{"name":"默认分组","codes":["9.SH.stock"]}]})");
    manager->updateSelfBlockFromServer("");
    // 9 from the server's new list and 600000 from the change that is still out.
    EXPECT_TRUE(becomes([this] { return names() == "默认分组2 "; }));
    // A short wait at the end of the manager, as the held request would use up the full time.
    TimeLimits::Get().poolExit = 20;
    manager.reset();
    TimeLimits::Get().poolExit = 3000;
    // Unanswered means not known to have arrived, so the change stays in the file for the next
    // start.
    EXPECT_NE(files::Read("system\\lmrsetting\\UnsentGroups.json").find("600000"), std::string::npos);
}

// 亅 has a second byte of '|'.
TEST_F(SelfBlocks, NamesOfNewGroups) {
    start();
    const std::pair<const char*, const char*> cases[] = {
        {" ", "自选板块名称不能为空，请输入。"},
        {"　", "自选板块名称不能为空，请输入。"},
        {"二", "该自选板块名称已存在，请重新输入。"},
        {" 二　", "该自选板块名称已存在，请重新输入。"},
        {"a,b", "自选股分组名称中不能包含以下非法字符：<>/|\\:\"*?,"},
        {"亅", "成功"},
    };
    for (const auto& [name, message] : cases)
        EXPECT_EQ(manager->addGroup(name).message, message) << name;
    EXPECT_TRUE(manager->isGroupExist("亅"));
    EXPECT_TRUE(manager->deleteGroup("").ok);
    EXPECT_TRUE(manager->deleteGroup("二").ok);
    // "亅" is the third name and the last one left; one group has to remain.
    EXPECT_EQ(manager->deleteGroup("亅").message, "当前自选股只剩最后一个，无法再删除！");
    service.refuse("group/add", "no");
    EXPECT_EQ(manager->addGroup("x").message, "未能新建“x”：no");
    // Unlike a stock, a group is not shown ahead of the answer, so nothing has to be taken back.
    EXPECT_FALSE(manager->isGroupExist("x"));
}

TEST_F(SelfBlocks, ACallerDoesNotWaitForEver) {
    start();
    service.hold(true);
    TimeLimits::Get().selfGroups = 20;
    EXPECT_EQ(manager->addGroup("x").message, "自选股服务器没有响应，请稍后再试！");
    TimeLimits::Get().selfGroups = 10000;
    // The request was held, not lost. The caller was told of no answer, but the group exists at
    // the server and shows with the next list.
    list(R"({"groups":[{"name":"x"}]})");
    service.hold(false);
    EXPECT_TRUE(becomes([this] { return names() == "x0 "; })) << "the server had made it";
}

// Changes wait behind the list, and the end of the program for both.
TEST_F(SelfBlocks, AListThatTricklesInIsGivenUp) {
    service.trickles = true;
    EXPECT_FALSE(askUserData("group/list", "u1", Json::objectValue).answered);
    service.trickles = false;
    EXPECT_TRUE(askUserData("group/list", "u1", Json::objectValue).answered);
}

TEST_F(SelfBlocks, TheEndSendsWhatIsQueued) {
    start();
    manager->addStockToGroup("", c_bank);
    manager->release();
    // A second release must do nothing: the queue was sent once and the count stays at 1.
    manager->release();
    EXPECT_EQ(service.count("group/addStocks"), 1);
}

TEST_F(SelfBlocks, AnotherUserSeesHisOwn) {
    start();
    list(R"({"groups":[]})");
    manager->updateSelfBlockFromServer("u2");
    // The new user's list is empty, so this group is the one that the manager asks for itself; the
    // request below goes out in the name of u2.
    EXPECT_TRUE(becomes([this] { return names() == "默认分组0 "; }));
    EXPECT_NE(service.body("group/add").find("u2"), std::string::npos);
}

// A diagram leaves in its destructor.
TEST_F(SelfBlocks, LeavingWaitsForTheRunningCall) {
    start();
    struct Slow : ISelfBlockCallBacker {
        void onSelfBlockChanged() override {
            entered = true;
            // Long enough for the call to be still running when unregisterCallBacker is reached.
            // `left` is set last, so finding it true proves that leaving waited for the end of the
            // call.
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            left = true;
        }
        std::atomic<bool> entered{false}, left{false};
    } slow;
    manager->registerCallBacker(&slow);
    manager->addStockToGroup("", c_bank);
    // Without this wait the listener might leave before it was called, and the test would prove
    // nothing.
    ASSERT_TRUE(becomes([&] { return slow.entered.load(); }));
    manager->unregisterCallBacker(&slow);
    EXPECT_TRUE(slow.left);
}

TEST_F(SelfBlocks, WatchedStocks) {
    service.set("watch/list", R"([{"code":"600000.SH","upPrice":"12.5"}])");
    service.reply("watch/get", R"({"code":0,"data":null})");
    start();
    std::vector<int> states;
    ASSERT_TRUE(becomes([&] { return manager->getStocksDingPanStateCache({c_bank, c_other}, states).ok; }));
    EXPECT_EQ(states, (std::vector{1, 0}));
    DingPanData data;
    EXPECT_TRUE(manager->getStockDingPanData(c_bank, data).ok);
    EXPECT_EQ(data.upPrice, "12.5");
    // Starts as 1 to show that the answer without data writes 0.
    int state = 1;
    EXPECT_TRUE(manager->refreshStockDingPanState(c_bank, state).ok);
    EXPECT_EQ(state, 0);
    service.set("watch/get", R"({"upPrice":"13"})");
    // Returns before the answer is in, hence the repeated question below.
    manager->updateStockDingPanData(c_bank);
    EXPECT_TRUE(becomes([&] { return manager->getStockDingPanData(c_bank, data).ok; }));
    EXPECT_EQ(manager->deleteFocusStock("", c_bank).message, "成功");
    EXPECT_FALSE(manager->getStockDingPanData(c_bank, data).ok);
}

TEST_F(SelfBlocks, ListenersHearOfWatchedStocksThatComeBehindTheGroups) {
    service.set("watch/list", R"([{"code":"600000.SH","upPrice":"12.5"}])");
    // Holds the watched stocks alone: start() sees the call for the groups, and the second call
    // can come from nothing but the stocks.
    service.hold(true, "watch/list");
    start();
    service.hold(false);
    EXPECT_TRUE(becomes([this] { return listener.calls == 2; }));
}

TEST_F(SelfBlocks, WatchedStocksThatDidNotComeAreAskedForAgain) {
    service.reply("watch/list", "", "503 Service Unavailable");
    start();
    // Waits until the failing request has come in, so that the better answer below is for the next
    // one.
    service.body("watch/list");
    service.set("watch/list", "[]");
    service.reply("group/list", "<html>");  // or it would bring the question anew
    std::vector<int> states;
    EXPECT_TRUE(becomes([&] {
        SteadyClock::Advance(5000);
        manager->updateSelfBlockFromServer("");  // wakes the worker, which sleeps by the real clock
        return manager->getStocksDingPanStateCache({c_bank}, states).ok;
    }));
}

TEST_F(SelfBlocks, ContestStocks) {
    TradeableStockMgr stocks;
    // No answer has been set for this question yet, so it fails, and a failure reads as false.
    EXPECT_FALSE(stocks.searchStock(c_bank));
    service.set("contest/check", "true");
    EXPECT_TRUE(stocks.searchStock(c_bank)) << "a failure is not kept";
    EXPECT_TRUE(stocks.searchStock(c_bank));
    // The failed question and the successful one; the third search was answered from memory.
    EXPECT_EQ(service.count("contest/check"), 2);
}

}  // namespace
