/*
 * Tests the real data center against servers running in the same process. The fixture sets up the
 * installation, the servers and the login once for all tests, so what one test leaves behind, such
 * as a subscription or a fault, meets the next. Requests are answered through callbacks: a
 * Receiver stores what they bring and wakes the waiting test, and Becomes polls for states that no
 * callback tells. Faults are ordered from the servers by text commands, and "well" takes them
 * back.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <condition_variable>
#include <filesystem>
#include <functional>
#include <map>
#include <mutex>

#include "BuildFolders.h"
#include "common/QuoteRecord.h"
#include "marketdata/ICodePropertyMng.h"
#include "marketdata/IConnectServer.h"
#include "marketdata/IHistoryQuote.h"
#include "marketdata/IRealTimeQuote.h"
#include "marketdata/ISelfBlockManager.h"
#include "marketdata/ISystemBlockManager.h"
#include "marketdata/Quovault.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "peers/Installation.h"
#include "peers/tests/Client.h"
#include "platform/system/Files.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"

namespace {

// The longest that one wait may last; a wait ends as soon as its condition holds.
constexpr std::chrono::seconds c_patience(10);

// Keeps what comes; a test waits until it is enough.
class Receiver : public common::QuoteDataCallBacker {
public:
    std::vector<common::KlineBar> bars;
    std::vector<common::TimeSharePoint> points;
    std::vector<common::DealTick> ticks;
    std::vector<common::TableQuote> rows;
    IndicatorMap indicators;
    // Goes up with each callback of any kind, so a test can wait for something newer than a count
    // it took before.
    int deliveries = 0;

    bool Wait(const std::function<bool()>& enough) {
        std::unique_lock lock(m_mutex);
        // The condition runs with the mutex held. It may read the fields directly but must not
        // call Count, which would lock the same mutex again.
        return m_changed.wait_for(lock, c_patience, enough);
    }
    // For reading the number outside of a Wait, where the lock is not held yet.
    int Count() {
        std::lock_guard guard(m_mutex);
        return deliveries;
    }

private:
    void onHistoryKline(int, const common::Result& result, std::vector<common::KlineBar>& all,
                        IndicatorMap& map) override {
        Keep([&] {
            // Only bars from the history have their result checked here; the other callbacks store
            // what they get without a look at it.
            EXPECT_TRUE(result.ok) << result.message;
            bars = all;
            indicators = map;
        });
    }
    void onHistoryTimeShare(int, const common::Result&, std::vector<common::TimeSharePoint>& all,
                            IndicatorMap&) override {
        Keep([&] { points = all; });
    }
    void onHistoryDealTick(int, const common::Result&, std::vector<common::DealTick>& all) override {
        Keep([&] { ticks = all; });
    }
    void onRealTimeKline(int, const common::Result&, const common::KlineBar& bar,
                         const RealTimeIndicatorMap&) override {
        // A live push replaces what was there, so bars then holds the one newest bar and not a
        // series.
        Keep([&] { bars = {bar}; });
    }
    void onRealTimeTimeShare(int, const common::Result&, const common::TimeSharePoint& point,
                             const RealTimeIndicatorMap&) override {
        Keep([&] { points = {point}; });
    }
    void onRealTimeQuoteTable(int, const common::Result&, const std::vector<common::TableQuote>& all) override {
        Keep([&] { rows = all; });
    }
    // The data and the count change under one lock, so a waiting test never sees one without the
    // other.
    void Keep(const std::function<void()>& change) {
        std::lock_guard guard(m_mutex);
        change();
        ++deliveries;
        m_changed.notify_all();
    }

    std::mutex m_mutex;
    std::condition_variable m_changed;
};

template <class Condition>
bool Becomes(Condition condition) {
    // Tries the condition every 5 milliseconds until the time is up. It runs on the test's thread
    // without any lock, so it should read only what may be read while callbacks run.
    for (const auto end = std::chrono::steady_clock::now() + c_patience; std::chrono::steady_clock::now() < end;) {
        if (condition())
            return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return false;
}

common::CodeID CodeOf(const char* text) {
    common::CodeID code;
    // A code that is not found fails the test but does not stop it; the empty code is then
    // returned.
    EXPECT_TRUE(ICodePropertyMng::instance()->getCodeIDByCode(text, code).ok) << text;
    return code;
}

}  // namespace

// The real data center with its account and settings, logged in to all servers.
class DataCenter : public testing::Test {
protected:
    static void SetUpTestSuite() {
        // Created and deleted by hand, because the order at the end matters and the two must last
        // for the whole suite.
        s_installation = new TemporaryInstallation;
        // Set before anything is loaded, so that programs following this variable keep their
        // settings in the temporary folder and not in the user's own.
        setenv("XDG_CONFIG_HOME", s_installation->Folder().c_str(), 1);
        std::filesystem::copy(VELMORA_SOURCE_DIR "/install/system", s_installation->Folder() + "/system",
                              std::filesystem::copy_options::recursive);
        s_peers = new RunningPeers;
        // The servers take free ports, so their addresses can be written only once they run, and
        // must be there before the login.
        ASSERT_TRUE(peers::WriteAddresses(s_installation->Folder(), s_peers->Ports()));
        TimeLimits::Get().socketRetry = 10;
        ASSERT_TRUE(IModulePluginMgr::getInstance()->GetServiceObject("Settara.QuoteConfig", nullptr));
        constexpr int byPassword = 1;
        LoginAccountInfo account;
        const common::Result login = ILoginAccount::instance()->Login("13800000000", "velmora", &byPassword, &account);
        ASSERT_TRUE(login.ok) << login.message;
        CQuovault::init();
        // The tests begin only when both a stock and a block can be subscribed; without this wait
        // the first of them could meet a session that is not ready.
        ASSERT_TRUE(Becomes([] { return Subscribes("600000.SH") && Subscribes("801001.BK"); }));
    }
    // As the program ends: the settings are gone before a last change of the groups is sent.
    static void TearDownTestSuite() {
        // Looks for the code in the file of unsent changes, so it tells whether the change made
        // below is still waiting there.
        const auto isKept = [] {
            return files::Read("system\\lmrsetting\\UnsentGroups.json").find("600519") != std::string::npos;
        };
        ISelfBlockManager* groups = ISelfBlockManager::instance();
        // The groups have to be there before one of them is changed.
        EXPECT_TRUE(Becomes([groups] { return groups->isGroupExist("默认分组"); }));
        // From here on the settings are gone, so the change that follows has to be kept in the
        // file instead of being sent at once.
        IModulePluginMgr::getInstance()->UnloadAllModules();
        EXPECT_TRUE(groups->addStockToGroup("", CodeOf("600519.SH")).ok);
        EXPECT_TRUE(isKept());
        // Must send what was kept, which is why the servers are still running here and are deleted
        // only after the check.
        CQuovault::release();
        EXPECT_FALSE(isKept()) << "the server has it now";
        delete s_peers;
        delete s_installation;
    }

    // Every session is ready when it takes a subscription.
    static bool Subscribes(const char* code) {
        // Subscribes for a moment to see whether it is taken, and unsubscribes whatever the
        // outcome, so that nothing stays behind in the count of subscriptions.
        const auto live = IRealTimeQuote::instance();
        const int id = live->generateRequestID();
        common::TimeShareSubscribe subscription;
        subscription.callback = std::make_shared<Receiver>();
        // A code that is not known yet counts as not ready, so the caller tries again.
        if (!ICodePropertyMng::instance()->getCodeIDByCode(code, subscription.code).ok)
            return false;
        const bool taken = live->subscribeTimeShare(id, subscription).ok;
        live->unsubscribeTimeShare(id);
        return taken;
    }
    static common::KlineRequest BarsOf(const char* code, int period, int count,
                                       const std::shared_ptr<Receiver>& receiver) {
        // The end of the range comes from the servers' clock, as the simulated day differs from
        // that of the machine.
        long date = 0, time = 0;
        EXPECT_TRUE(TimeHelper::getServerTime(date, time));
        common::KlineRequest request;
        request.code = CodeOf(code);
        request.period.type = period;
        request.count = count;
        // Joins date and time into one number: 20240619 and 100000000 give 20240619100000000.
        request.end = static_cast<uint64_t>(date) * 1000000000 + static_cast<uint64_t>(time);
        request.callback = receiver;
        return request;
    }

    static TemporaryInstallation* s_installation;
    static RunningPeers* s_peers;
    std::shared_ptr<IHistoryQuote> history = IHistoryQuote::instance();
    std::shared_ptr<IRealTimeQuote> live = IRealTimeQuote::instance();
    // A new fixture object is made for each test, so each starts with an empty receiver although
    // the servers are shared.
    std::shared_ptr<Receiver> receiver = std::make_shared<Receiver>();
};

TemporaryInstallation* DataCenter::s_installation;
RunningPeers* DataCenter::s_peers;

TEST_F(DataCenter, KnowsTheSecurities) {
    std::shared_ptr<common::CodeProperty> property;
    ASSERT_TRUE(ICodePropertyMng::instance()->getCodeProperty(CodeOf("600000.SH"), property).ok);
    EXPECT_EQ(property->name, "浦发银行");
    // The property is not fetched again while waiting, so this also needs the object already
    // handed out to be brought up to date in place.
    EXPECT_TRUE(Becomes([&property] { return double(property->preClose) == 8250; }));  // with the server's own table
    ICodePropertyMng::List stocks;
    ICodePropertyMng::instance()->getStockCodeProperty(stocks);
    EXPECT_GT(stocks.size(), 3000u);
    std::vector<common::CodeID> members;
    const common::CodeID block{common::TYPE_BLOCK, common::MARKET_OTHER, "999006"};
    // The members of the block may come later than the login, so the question is repeated until it
    // succeeds.
    EXPECT_TRUE(Becomes([&] { return ISystemBlockManager::instance()->getBlockStock(block, members).ok; }));
    EXPECT_GT(members.size(), 1000u);
    long date = 0, time = 0;
    EXPECT_TRUE(TimeHelper::getServerTime(date, time));
    // The day on which the servers were started, not the day of the machine.
    EXPECT_EQ(date, 20240619);
}

TEST_F(DataCenter, GetsBarsOfEveryServer) {
    // An index, a block and a code of the extended service are asked beside a stock, so that one
    // loop covers the different ways to the data.
    for (const char* code : {"600000.SH", "000001.SH", "801001.BK", "KSV002.EX"}) {
        SCOPED_TRACE(code);
        const auto bars = std::make_shared<Receiver>();
        ASSERT_TRUE(
            history->requestKlineData(history->generateRequestID(), BarsOf(code, common::TermType_Day, 300, bars)).ok);
        ASSERT_TRUE(bars->Wait([&bars] { return bars->deliveries > 0; }));
        ASSERT_EQ(bars->bars.size(), 300u);
        // At 10:00 the day is still running, yet its unfinished bar must already be the last of
        // the 300, with the day before right in front of it.
        EXPECT_EQ(bars->bars.back().time, 20240619000000000u);
        EXPECT_EQ(bars->bars[298].time, 20240618000000000u);
        EXPECT_GT(bars->bars.back().amount, 1e7);
    }
}

// Failures are told, and the data follow.
struct Answers : common::QuoteReceiver {
    // Unlike a Receiver, it counts a failure without failing the test, as the tests with faults
    // expect some.
    void onQuote(int, const common::Result& result, common::QuoteRecord& record) override {
        failures += !result.ok;
        // A record without bars gives a null pointer, so a failure leaves the number of bars as it
        // was.
        if (const auto* history = std::get_if<common::HistoryBars>(&record))
            bars = history->bars.size();
    }
    // Written by the callbacks and polled by the test without a lock, hence atomic.
    std::atomic<size_t> bars{0};
    std::atomic<int> failures{0};
};

TEST_F(DataCenter, GetsBarsAlthoughTheFirstQuestionFails) {
    for (const std::string fault : {"refuse-next bars", "swallow-next bars"}) {
        // A refused question is reported as one failure. A swallowed one gets no answer at all, so
        // there is nothing to report before its time is up.
        const int failures = fault.starts_with("refuse") ? 1 : 0;
        for (const char* code : {"600000.SH", "801001.BK", "KSV002.EX"}) {
            SCOPED_TRACE(fault + " " + code);
            ASSERT_EQ(s_peers->Command(fault), "ok");
            // That service is asked three times at once.
            ASSERT_EQ(s_peers->Command("extended " + fault + (failures ? " 3" : " 1")), "ok");
            const auto answers = std::make_shared<Answers>();
            common::KlineRequest request = BarsOf(code, common::TermType_Day, 30, receiver);
            // Takes the place of the fixture's receiver, which would count a refusal as an error
            // of the test.
            request.callback = answers;
            ASSERT_TRUE(history->requestKlineData(history->generateRequestID(), request).ok);
            // For a swallowed question this holds at once, as the count starts at 0; for a refused
            // one it waits for the report.
            ASSERT_TRUE(Becomes([&] { return answers->failures == failures; }));
            // Moves the program's clock forward, so that the question is asked again without the
            // test sitting through the pause.
            SteadyClock::Advance(5000);
            EXPECT_TRUE(Becomes([&] { return answers->bars == 30; }));
            // Clears a fault that was not used up, so the next code meets only the one ordered for
            // it.
            ASSERT_EQ(s_peers->Command("well"), "ok");
        }
    }
}

TEST_F(DataCenter, GetsMinutesAndTrades) {
    // The trades get a receiver of their own, because both answers may come in any order and each
    // is waited for by itself.
    const auto ticks = std::make_shared<Receiver>();
    const common::CodeID code = CodeOf("300750.SZ");
    ASSERT_TRUE(history->requestTimeShareData(history->generateRequestID(), {code, 20240619, receiver}).ok);
    ASSERT_TRUE(history->requestDealTickData(history->generateRequestID(), {code, 20240619, ticks}).ok);
    ASSERT_TRUE(receiver->Wait([this] { return !receiver->points.empty(); }));
    ASSERT_TRUE(ticks->Wait([&ticks] { return !ticks->ticks.empty(); }));
    // At 10:00 these are the opening at 9:30, the 30 minutes that end from 9:31 to 10:00, and the
    // one now running, which makes 32.
    EXPECT_EQ(receiver->points.size(), 32u);  // the opening, and every minute under its end
    EXPECT_EQ(receiver->points.front().time, 20240619093000000u);
    EXPECT_EQ(receiver->points.front().preClose, 187500);
    EXPECT_EQ(ticks->ticks.front().time, 20240619093000000u);
}

TEST_F(DataCenter, GetsAPageOfARanking) {
    common::RTableQuoteSubscribe table;
    // The block has more than 1000 members, so this page can be full with 30 rows.
    table.codes = {{common::TYPE_BLOCK, common::MARKET_OTHER, "999006"}};
    table.field = common::FieldType_ChangeRate;
    table.direction = common::SORT_DESCENDING;
    table.pageSize = 30;
    table.pageIndex = 2;
    table.callback = receiver;
    const int id = live->generateRequestID();
    ASSERT_TRUE(live->subscribeRTableQuoteBatch(id, table).ok);
    ASSERT_TRUE(receiver->Wait([this] { return !receiver->rows.empty(); }));
    // The rows are read below without the lock, so the pushes that could replace them are ended
    // first.
    live->unsubscribeRTableQuoteBatch(id);
    ASSERT_EQ(receiver->rows.size(), 30u);
    for (size_t i = 1; i < 30; ++i)
        EXPECT_GE(receiver->rows[i - 1].changeRate, receiver->rows[i].changeRate);
}

// As when a security is deleted from the list while the quote server takes its time.
TEST_F(DataCenter, AListThatLosesAMemberKeepsItsFiguresAndItsOrderUntilEachServerHasAnswered) {
    common::RTableQuoteSubscribe table;
    // Mixes codes of several servers, so that the table has to be put together from more than one
    // answer.
    for (const char* code : {"KSV002.EX", "600000.SH", "000001.SZ", "801001.BK", "300750.SZ"})
        table.codes.push_back(CodeOf(code));
    table.field = common::FieldType_Latest;
    table.direction = common::SORT_DESCENDING;
    table.pageSize = 50;
    table.callback = receiver;
    // A first delivery may lack rows or prices, so the table counts only when all five rows have a
    // latest price.
    const auto isWhole = [this] {
        return receiver->rows.size() == 5 &&
               std::ranges::all_of(receiver->rows, [](const common::TableQuote& row) { return row.latest > 0; });
    };
    int id = live->generateRequestID();
    ASSERT_TRUE(live->subscribeRTableQuoteBatch(id, table).ok);
    ASSERT_TRUE(receiver->Wait(isWhole));
    // Kept as the measure: the shorter list must show these rows in this order.
    const std::vector<common::TableQuote> before = receiver->rows;

    // Both quote servers are silenced, so the rows of their securities can only come from figures
    // that are already there.
    ASSERT_EQ(s_peers->Command("quote silent 1"), "ok");
    ASSERT_EQ(s_peers->Command("quote2 silent 1"), "ok");
    std::erase(table.codes, CodeOf("000001.SZ"));
    // A new receiver, so that a late delivery for the old list cannot be taken for the first one
    // of the new list.
    const auto after = std::make_shared<Receiver>();
    table.callback = after;
    // The old subscription ends before the new one begins, so the figures must outlast the moment
    // in which nobody asks for them.
    live->unsubscribeRTableQuoteBatch(id);
    id = live->generateRequestID();
    ASSERT_TRUE(live->subscribeRTableQuoteBatch(id, table).ok);
    ASSERT_TRUE(after->Wait([&] { return after->deliveries > 0; }));
    live->unsubscribeRTableQuoteBatch(id);
    EXPECT_EQ(s_peers->Command("well"), "ok");
    // The expected order is the old one without the security that was taken out. Comparing the
    // codes finds a missing row, an extra one and a changed order alike.
    std::vector<common::CodeID> expected, shown;
    for (const common::TableQuote& row : before) {
        if (row.code != CodeOf("000001.SZ"))
            expected.push_back(row.code);
    }
    for (const common::TableQuote& row : after->rows) {
        shown.push_back(row.code);
        EXPECT_GT(row.latest, 0) << row.code.code;
    }
    EXPECT_EQ(shown, expected);
}

TEST_F(DataCenter, KeepsTheUsersGroups) {
    ISelfBlockManager* groups = ISelfBlockManager::instance();
    // The groups come from a server, so a known member is waited for before anything is added.
    ASSERT_TRUE(Becomes([groups] { return groups->isSelfStock(CodeOf("600000.SH")); }));
    EXPECT_TRUE(groups->addGroup("长线").ok);
    EXPECT_TRUE(groups->addStockToGroup("长线", CodeOf("000001.SZ")).ok);
    EXPECT_EQ(groups->getGroupStockCount("长线"), 1);
}

// After each loss everything moves again, and the servers hold each subscription once.
TEST_F(DataCenter, ALostConnectionRestoresEverySubscription) {
    // One receiver for each subscription shows which of them does not come back after a loss.
    const auto bars = std::make_shared<Receiver>(), minutes = std::make_shared<Receiver>(),
               row = std::make_shared<Receiver>(), table = std::make_shared<Receiver>(),
               block = std::make_shared<Receiver>();
    common::KlineSubscribe ofBars;
    ofBars.code = CodeOf("600000.SH");
    ofBars.callback = bars;
    common::RTableQuoteSubscribe ofRow, ofTable, ofBlock;
    ofRow.codes = {CodeOf("600000.SH")};
    ofRow.pageSize = ofTable.pageSize = ofBlock.pageSize = 10;
    ofRow.callback = row;
    // The same stock is in the single row and in this table, so both depend on its quotes at the
    // same time.
    ofTable.codes = {CodeOf("600000.SH"), CodeOf("000001.SH"), CodeOf("510050.SH")};
    ofTable.callback = table;
    ofBlock.codes = {CodeOf("801001.BK")};
    ofBlock.callback = block;
    int ids[5];
    for (int& id : ids)
        id = live->generateRequestID();
    ASSERT_TRUE(live->subscribeKline(ids[0], ofBars).ok);
    ASSERT_TRUE(live->subscribeTimeShare(ids[1], {ofBars.code, minutes}).ok);
    ASSERT_TRUE(live->subscribeRTableQuoteBatch(ids[2], ofRow).ok);
    ASSERT_TRUE(live->subscribeRTableQuoteBatch(ids[3], ofTable).ok);
    ASSERT_TRUE(live->subscribeRTableQuoteBatch(ids[4], ofBlock).ok);
    // The five subscriptions made here are four at the servers. After each loss the number must be
    // the same again: a higher one would mean that something is held twice, a lower one that
    // something was lost.
    EXPECT_TRUE(Becomes([] { return s_peers->Command("subscriptions") == "4"; }));
    // Repeated many times, since what goes wrong in the order of reconnecting and subscribing may
    // show only now and then.
    for (int loss = 0; loss < 20; ++loss) {
        SCOPED_TRACE(loss);
        ASSERT_EQ(s_peers->Command("quote drop"), "ok");
        ASSERT_EQ(s_peers->Command("block drop"), "ok");
        std::map<std::shared_ptr<Receiver>, int> before;
        // Counted after both connections were dropped, so that what came before the loss does not
        // pass for a recovery.
        for (const auto& one : {bars, minutes, row, table, block})
            before[one] = one->Count();
        for (const auto& [one, count] : before)
            EXPECT_TRUE(one->Wait([&one, count] { return one->deliveries > count; }));
        // Polled, because a receiver may already have news while other subscriptions are still on
        // their way.
        EXPECT_TRUE(Becomes([] { return s_peers->Command("subscriptions") == "4"; }))
            << s_peers->Command("subscriptions");
    }
    live->unsubscribeKline(ids[0]);
    live->unsubscribeTimeShare(ids[1]);
    for (const int id : {ids[2], ids[3], ids[4]})
        live->unsubscribeRTableQuoteBatch(id);
    // The tests that count subscriptions expect exact numbers, so none may be left over.
    EXPECT_TRUE(Becomes([] { return s_peers->Command("subscriptions") == "0"; })) << s_peers->Command("subscriptions");
}

// Each site of the list takes over what the other one served.
TEST_F(DataCenter, AnotherServerTakesOver) {
    common::TimeShareSubscribe minutes;
    minutes.code = CodeOf("600000.SH");
    minutes.callback = receiver;
    const int id = live->generateRequestID();
    ASSERT_TRUE(live->subscribeTimeShare(id, minutes).ok);
    ASSERT_TRUE(receiver->Wait([this] { return receiver->deliveries > 0; }));
    for (const std::string gone : {"quote", "quote2"}) {
        SCOPED_TRACE(gone);
        // Makes sure that the data center is connected to the very site that is about to go, as
        // the loss would otherwise prove nothing.
        ASSERT_EQ(s_peers->Command(gone + " clients"), "1");
        // Closed before the connection is dropped, so that the data center cannot come back to the
        // same site and has to take the other.
        ASSERT_EQ(s_peers->Command(gone + " close"), "ok");
        const int before = receiver->Count();
        ASSERT_EQ(s_peers->Command(gone + " drop"), "ok");
        EXPECT_TRUE(receiver->Wait([this, before] { return receiver->deliveries > before; }));
        // Opened again before the next round, in which this site has to take over from the other
        // one.
        EXPECT_EQ(s_peers->Command(gone + " open"), "ok");
    }
    live->unsubscribeTimeShare(id);
    // The change of sites must not leave a subscription behind at either of them.
    EXPECT_TRUE(Becomes([] { return s_peers->Command("subscriptions") == "0"; })) << s_peers->Command("subscriptions");
}
