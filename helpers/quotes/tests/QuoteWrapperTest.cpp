/*
 * Runs an IQuoteWrapper between two fake quote services and a diagram that logs what reaches it. A
 * test asks the wrapper for data, which makes it call History and RealTime. Each of these logs the
 * call and keeps the callback it was given, and the test then plays the server by calling that
 * callback with answers and pushes. The results are compared as text: the service logs show what
 * was asked or cancelled, the diagram's log what was delivered and in which order. The services
 * live in globals that the fixture renews for each test, while the server clock and the time
 * limits are shared by the whole process.
 */
#include "helpers/quotes/QuoteWrapper.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "helpers/quotes/QuoteDataRelay.h"
#include "helpers/quotes/WindowFeed.h"
#include "marketdata/IHistoryQuote.h"
#include "marketdata/IRealTimeQuote.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/TradeCalendar.h"
#include "platform/system/WaitedWork.h"
#include "platform/testing/Hand.h"

namespace {

using common::Result;
using CallBacker = std::shared_ptr<common::QuoteDataCallBacker>;

// Times are decimal numbers of the form YYYYMMDDHHMMSSmmm. A clock of 1001 times this unit gives
// 100100000, which is 10:01:00.000 within its day.
constexpr uint64_t MINUTE = 100000;

// Read anew at each call, because some tests move the server clock with initServerTime and their
// bars must carry the day it shows by then.
long Today() {
    long date = 0;
    long time = 0;
    TimeHelper::getServerTime(date, time);
    return date;
}

// Both services of the data center: they note what is asked, and the test answers.
struct History : IHistoryQuote {
    // Gives 2, 4, 6 and so on, while RealTime below starts at -1 and gives 1, 3, 5. An id
    // therefore never belongs to both services, and a mix-up of the two would show.
    int generateRequestID() override { return next += 2; }
    // Common end of the history requests. The callback is kept even if `refuse` makes the call
    // fail, and a later request replaces it, so a test answers the latest one unless it picks
    // another id from `ids`.
    Result Note(const char* what, int id, CallBacker callback) {
        log += what;
        last = id;
        ids.push_back(id);
        relay = std::move(callback);
        // Set last, after id and callback are stored: a test that sees this flag from another
        // thread may then use both.
        asked = true;
        return refuse ? Result{false, "refused", 7} : Result();
    }
    Result Cancel(int) {
        log += "cancel ";
        return {};
    }
    Result requestKlineData(int id, const common::KlineRequest& r) override {
        barsUntil = r.end;
        adjusted += std::to_string(r.adjust);
        return Note("kline ", id, r.callback);
    }
    Result cancelKlineDataRequest(int id) override { return Cancel(id); }
    Result requestTimeShareData(int id, const common::TimeShareRequest& r) override {
        dates.push_back(r.date);
        return Note("share ", id, r.callback);
    }
    Result cancelTimeShareDataRequest(int id) override { return Cancel(id); }
    Result requestDealTickData(int id, const common::TimeShareRequest& r) override {
        tradesDate = r.date;
        return Note("tick ", id, r.callback);
    }
    Result cancelDealTickDataRequest(int id) override { return Cancel(id); }
    Result requestCallactionData(int id, const common::TimeShareRequest& r) override {
        return Note("auction ", id, r.callback);
    }
    Result cancelCallactionDataRequest(int id) override { return Cancel(id); }
    Result requestShortTermData(int id, const common::ShortTermRequest& r) override {
        return Note("short ", id, r.callback);
    }
    Result cancelShortTermDataRequest(int id) override { return Cancel(id); }
    Result requestCostDistributionData(int id, const common::CostDistributionRequest& r) override {
        return Note("cost ", id, r.callback);
    }
    Result cancelCostDistributionDataRequest(int id) override { return Cancel(id); }

    int next = 0;
    int last = 0;
    bool refuse = false;
    std::string log, adjusted;
    std::vector<int> ids, dates;
    uint64_t barsUntil = 0;
    int tradesDate = 0;
    CallBacker relay;
    std::atomic<bool> asked = false;
};

// The live side. It keeps the last id and callback only, so a push from a test goes to the newest
// subscription.
struct RealTime : IRealTimeQuote {
    int generateRequestID() override { return next += 2; }
    Result Note(const char* what, int id, CallBacker callback) {
        log += what;
        last = id;
        relay = std::move(callback);
        return {};
    }
    Result Cancel() {
        log += "cancel ";
        return {};
    }
    Result subscribeKline(int id, const common::KlineSubscribe& s) override { return Note("kline ", id, s.callback); }
    Result unsubscribeKline(int) override { return Cancel(); }
    Result subscribeTimeShare(int id, const common::TimeShareSubscribe& s) override {
        return Note("share ", id, s.callback);
    }
    Result unsubscribeTimeShare(int) override { return Cancel(); }
    // Has two behaviours, chosen by the number of codes. Several codes are reported as a failure
    // although the callback stays usable. A single code is answered from inside the call, before
    // the subscriber has its result, with a row that holds nothing but the code.
    Result subscribeRTableQuoteBatch(int id, const common::RTableQuoteSubscribe& s) override {
        Note("table ", id, s.callback);
        if (s.codes.size() > 1)
            return {false, "one code is unknown", 0};
        common::TableQuote nothingKnown;
        nothingKnown.code = s.codes[0];
        relay->onRealTimeQuoteTable(id, {}, {nothingKnown});
        return {};
    }
    Result unsubscribeRTableQuoteBatch(int) override { return Cancel(); }
    Result subscribeDealTick(int id, const common::TimeShareSubscribe& s) override {
        return Note("tick ", id, s.callback);
    }
    Result unsubscribeDealTick(int) override { return Cancel(); }
    Result subscribeCallAuction(int id, const common::TimeShareSubscribe& s) override {
        return Note("auction ", id, s.callback);
    }
    Result unsubscribeCallAuction(int) override { return Cancel(); }
    Result subscribeAfterHoursQuote(int id, const common::AfterHoursQuoteSubscribe& s) override {
        // The batch size goes into the log, so a test can see how a long list was split. The
        // failure returned below comes with a kept callback, as if the other codes of the batch
        // were served.
        Note(("after" + std::to_string(s.codes.size()) + " ").c_str(), id, s.callback);
        return {false, "one code is unknown", 0};
    }
    Result unsubscribeAfterHoursQuote(int) override { return Cancel(); }
    Result subscribeShortTerm(int id, const common::TimeShareSubscribe& s) override {
        return Note("short ", id, s.callback);
    }
    Result unsubscribeShortTerm(int) override { return Cancel(); }

    int next = -1;
    int last = 0;
    std::string log;
    CallBacker relay;
};

std::shared_ptr<History> g_history;
std::shared_ptr<RealTime> g_live;

}  // namespace

// The program's own definitions stand before those of the library.
std::shared_ptr<IHistoryQuote> IHistoryQuote::instance() {
    return g_history;
}
std::shared_ptr<IRealTimeQuote> IRealTimeQuote::instance() {
    return g_live;
}

namespace {

// A diagram that writes down what it gets.
struct Diagram : common::QuoteDataCallBacker, IQuoteWrapperCallBacker {
    void onHistoryKline(int id, const Result&, std::vector<common::KlineBar>& bars, IndicatorMap&) override {
        log += std::to_string(id) + ":";
        for (const common::KlineBar& bar : bars)
            log += std::to_string(bar.time % china::DATE_UNIT / MINUTE) + "=" + std::to_string(int(bar.close)) + " ";
    }
    void onRealTimeKline(int, const Result&, const common::KlineBar& bar, const RealTimeIndicatorMap&) override {
        log += "push" + std::to_string(int(bar.close)) + " ";
    }
    void onHistoryTimeShare(int, const Result&, std::vector<common::TimeSharePoint>& points, IndicatorMap&) override {
        // Writes the date of the last point only, so one word stands for one day. An empty day is
        // logged as "none", which differs from not being called at all.
        log += points.empty() ? "none " : std::to_string(points.back().time / china::DATE_UNIT) + " ";
    }
    void onRealTimeTimeShare(int, const Result&, const common::TimeSharePoint&, const RealTimeIndicatorMap&) override {
        log += "push ";
    }
    void onQuoteRTableQuoteEx(int id, const Result&, const std::vector<TableQuoteEx>& rows) override {
        log += std::to_string(id) + ":" + std::to_string(rows.size()) + "," +
               std::to_string(rows.empty() ? 0 : rows[0].afterHoursVolume) + " ";
    }
    std::string log;
};

class Wrapper : public testing::Test {
protected:
    // Member initializers run before this body, so IQuoteWrapper::create() below is called while
    // both globals are still null. The wrapper has to find the services later, when it is first
    // asked for something.
    Wrapper() {
        g_history = std::make_shared<History>();
        g_live = std::make_shared<RealTime>();
    }
    // This body runs before the members are destroyed. A wrapper that a test has not reset itself
    // therefore ends when instance() already returns null.
    ~Wrapper() override {
        g_history.reset();
        g_live.reset();
    }

    // `clock` is HHMM: 1001 stands for 10:01 of the server's current day.
    static common::KlineBar Bar(int clock, double close) {
        common::KlineBar bar;
        bar.time = Today() * china::DATE_UNIT + clock * MINUTE;
        bar.close = close;
        return bar;
    }
    // Minute bars up to 15:00 of today. With an end on the current day the wrapper also subscribes
    // to pushes, which most of the tests below build on.
    common::KlineRequest TodaysBars() const {
        common::KlineRequest request;
        request.period = {1, common::TermType_Minute1};
        request.code.code = "600000";
        request.end = Today() * china::DATE_UNIT + 1500 * MINUTE;
        request.count = 100;
        request.callback = m_diagram;
        return request;
    }
    void Push(const common::KlineBar& bar) { g_live->relay->onRealTimeKline(g_live->last, {}, bar, {}); }
    // Sends the record that says the history has to be read again. It travels the same way as a
    // push, through the callback of the newest subscription, and the wrapper reacts with a new
    // history request.
    void TellDue() {
        common::QuoteRecord due = common::HistoryDue();
        common::HandOn(*g_live->relay, g_live->last, {}, due);
    }
    // Answers under the id of the latest history request. An error is passed with an empty list of
    // bars.
    void AnswerBars(std::vector<common::KlineBar> bars, const Result& result = {}) {
        IndicatorMap none;
        g_history->relay->onHistoryKline(g_history->last, result, bars, none);
    }

    std::shared_ptr<Diagram> m_diagram = std::make_shared<Diagram>();
    std::shared_ptr<IQuoteWrapper> m_wrapper = IQuoteWrapper::create();
};

TEST_F(Wrapper, JoinsPushesToTheHistory) {
    EXPECT_TRUE(m_wrapper->requestKlineData(5, TodaysBars()).ok);
    EXPECT_EQ(m_wrapper->requestKlineData(5, TodaysBars()).message, "duplicate request id");
    // These three arrive before the history and are held back. Of them only 1002=2 survives the
    // join: the history has its own bars for 1000 and 1001, and those win over the pushed ones.
    Push(Bar(1001, 1));
    Push(Bar(1002, 2));
    Push(Bar(1000, 9));
    EXPECT_EQ(m_diagram->log, "");
    AnswerBars({Bar(1000, 3), Bar(1001, 4)});
    // Older than the newest bar already delivered, 1002, and so dropped. The next push has the
    // same minute as that bar and passes as its update, and 1003 passes as a new bar.
    Push(Bar(1001, 5));
    Push(Bar(1002, 6));
    Push(Bar(1003, 7));
    EXPECT_EQ(m_diagram->log, "5:1000=3 1001=4 1002=2 push6 push7 ");
    m_wrapper->cancelKlineData(5);
    Push(Bar(1004, 8));
    // One "kline " in each log also proves that the second request with id 5 reached neither
    // service.
    EXPECT_EQ(g_live->log, "kline cancel ");
    EXPECT_EQ(g_history->log, "kline cancel ");
    EXPECT_EQ(m_diagram->log, "5:1000=3 1001=4 1002=2 push6 push7 ");
}

TEST_F(Wrapper, AsksForNoPushesBehindBarsThatAreReadOnce) {
    common::KlineRequest request = TodaysBars();
    request.isOnce = true;
    m_wrapper->requestKlineData(5, request);
    EXPECT_EQ(g_live->log, "");
    EXPECT_EQ(g_history->log, "kline ");
}

TEST_F(Wrapper, AsksForAdjustedPricesOnlyWhereThereAreDividends) {
    common::KlineRequest request = TodaysBars();
    request.adjust = 1;
    for (const int type : {common::TYPE_STOCK, common::TYPE_FUND, common::TYPE_BOND, common::TYPE_INDEX}) {
        // The type serves as request id as well, which keeps the four requests apart. The expected
        // "1100" reads in the order of the list: adjusted for stock and fund, unadjusted for bond
        // and index.
        request.code.type = type;
        m_wrapper->requestKlineData(type, request);
    }
    EXPECT_EQ(g_history->adjusted, "1100");
}

TEST_F(Wrapper, TakesBackAQuestionForCosts) {
    m_wrapper->requestHisQuoteData(5, {.callback = m_diagram});
    m_wrapper->cancelHisQuoteData(5);
    EXPECT_EQ(g_history->log, "cost cancel ");
}

TEST_F(Wrapper, AsksAgainAfterABreakAndWaitsUntilTheHoleIsClosed) {
    m_wrapper->requestKlineData(5, TodaysBars());
    AnswerBars({Bar(1000, 1)});
    // From here on pushes are held again, since bars may be missing between the last one shown and
    // the next push.
    TellDue();
    Push(Bar(1002, 2));
    // A failed second reading is not shown, because the diagram still has its old bars. It does
    // not release the held pushes either: 1002=3 below stays unseen until a good answer comes.
    AnswerBars({}, {false, "busy"});
    Push(Bar(1002, 3));
    EXPECT_EQ(m_diagram->log, "5:1000=1 ");
    // The whole history is handed on once more, not just the missing part. Its 1002=6 wins over
    // the held 1002=3, and only then do pushes pass directly again.
    AnswerBars({Bar(1000, 4), Bar(1001, 5), Bar(1002, 6)});
    Push(Bar(1002, 7));
    EXPECT_EQ(m_diagram->log, "5:1000=1 5:1000=4 1001=5 1002=6 push7 ");
    // A single entry: the live subscription outlasts the break and is not made anew.
    EXPECT_EQ(g_live->log, "kline ");
}

TEST_F(Wrapper, MovesOnWithTheCalendar) {
    const auto setClock = [](uint64_t date) {
        TimeHelper::initServerTime(TimeHelper::getMillisecondTime(date * china::DATE_UNIT + 1000 * MINUTE));
    };
    setClock(20240105);
    m_wrapper->requestHisTimeShareData(1, {{}, {20240105, 20240104}, m_diagram});
    setClock(20240108);
    TellDue();
    // Friday 5 January and the day before were asked first. On Monday the 8th both days move one
    // trading day on, to the 8th and the 5th, and the weekend is left out.
    EXPECT_EQ(g_history->dates, (std::vector{20240105, 20240104, 20240108, 20240105}));
    m_wrapper->requestKlineData(2, TodaysBars());
    setClock(20240109);
    // This notice goes to the bar request, as the newest subscription. The bars were wanted until
    // the 8th, and the new reading extends their end to the 9th.
    TellDue();
    EXPECT_EQ(g_history->barsUntil / china::DATE_UNIT, 20240109u);
}

// As a chart that is opened at that hour: a single day is the new one, several wait for the morning.
TEST_F(Wrapper, ASingleDayMovesOnAtMidnight) {
    const auto setClock = [](uint64_t time) { TimeHelper::initServerTime(TimeHelper::getMillisecondTime(time)); };
    for (const std::vector<int>& days : {std::vector{20240105}, {20240105, 20240104}}) {
        setClock(20240105100000000);
        // Cleared so that the first request fills the places 0 to days.size() - 1. The place
        // days.size() then holds the first date asked after the notice. The number of days is also
        // the request id, 1 and 2, so the two rounds do not collide.
        g_history->dates.clear();
        m_wrapper->requestHisTimeShareData(static_cast<int>(days.size()), {{}, days, m_diagram});
        setClock(20240108003000000);
        TellDue();
        // At 00:30 on Monday the single day is already asked as the 8th, while the pair still
        // begins with Friday the 5th.
        EXPECT_EQ(g_history->dates[days.size()], days.size() > 1 ? 20240105 : 20240108);
    }
}

// The window names its date in its title.
TEST_F(Wrapper, ADayThatTheUserChoseStays) {
    const auto setClock = [](uint64_t time) { TimeHelper::initServerTime(TimeHelper::getMillisecondTime(time)); };
    const auto answer = [](uint64_t time) {
        common::TimeSharePoint point;
        point.time = time;
        std::vector<common::TimeSharePoint> points = {point};
        IndicatorMap none;
        g_history->relay->onHistoryTimeShare(g_history->last, {}, points, none);
    };
    const auto push = [](uint64_t time) {
        common::TimeSharePoint point;
        point.time = time;
        g_live->relay->onRealTimeTimeShare(g_live->last, {}, point, {});
    };
    setClock(20240105100000000);
    // The last field, true, pins the date. Without it a single day would move on to the 8th at the
    // notice below, as in the test before.
    m_wrapper->requestHisTimeShareData(1, {{}, {20240105}, m_diagram, true});
    answer(20240105093000000);
    push(20240105093100000);
    setClock(20240108003000000);
    TellDue();
    answer(20240105150000000);
    // A push of Monday must not be drawn into the chart of Friday. It leaves no trace in the log,
    // although the push of Friday's own minute did.
    push(20240108093000000);
    EXPECT_EQ(g_history->dates, (std::vector{20240105, 20240105}));
    EXPECT_EQ(m_diagram->log, "20240105 push 20240105 ");
}

// Of a security that was delisted overnight no server knows a new day.
TEST_F(Wrapper, YesterdaysMinutesDoNotPassForTodays) {
    const auto setClock = [](uint64_t time) { TimeHelper::initServerTime(TimeHelper::getMillisecondTime(time)); };
    const auto answer = [](const Result& result, std::vector<common::TimeSharePoint> points) {
        IndicatorMap none;
        g_history->relay->onHistoryTimeShare(g_history->last, result, points, none);
    };
    common::TimeSharePoint point;
    point.time = 20240105093000000;
    setClock(20240105100000000);
    m_wrapper->requestTimeShareData(1, {{}, 20240105, m_diagram});
    answer({}, {point});
    TellDue();
    // The day is still the same, so the minutes on display remain right and the failure is kept
    // from the diagram.
    answer({false, "busy"}, {});
    EXPECT_EQ(m_diagram->log, "20240105 ");
    setClock(20240108100000000);
    TellDue();
    // Now the day has changed. The same kind of failure is handed on as an empty day, so that the
    // diagram drops Friday's minutes instead of showing them as Monday's.
    answer({false, "unknown"}, {});
    EXPECT_EQ(m_diagram->log, "20240105 none ");
}

TEST_F(Wrapper, PassesPushesWhenTheHistoryFails) {
    g_history->refuse = true;
    // The caller gets the service's own refusal. The live subscription stays nevertheless, and as
    // no history is on its way there is nothing to wait for: the push below passes at once.
    const Result refused = m_wrapper->requestKlineData(1, TodaysBars());
    EXPECT_FALSE(refused.ok);
    EXPECT_EQ(refused.message, "refused");
    Push(Bar(1001, 1));
    EXPECT_EQ(m_diagram->log, "push1 ");
}

TEST_F(Wrapper, HandsSeveralDaysOnTogetherAndInOrder) {
    // A request without dates fails and does not use up its id, since the next call takes 1 again.
    EXPECT_FALSE(m_wrapper->requestHisTimeShareData(1, {{}, {}, m_diagram}).ok);
    EXPECT_TRUE(m_wrapper->requestHisTimeShareData(1, {{}, {20240104, 20240102, 20240103}, m_diagram}).ok);
    const std::vector<int> ids = g_history->ids;
    const std::vector<uint64_t> dates = {20240104, 20240102, 20240103};
    // Each date has its own history request, so ids[day] belongs to dates[day]. The answers come
    // out of order, and nothing may be handed on before the third one. The days then arrive sorted
    // from the oldest, whatever the order of the request.
    for (const size_t day : {1, 0, 2}) {
        EXPECT_EQ(m_diagram->log, "");
        common::TimeSharePoint point;
        point.time = dates[day] * china::DATE_UNIT + 930 * MINUTE;
        std::vector<common::TimeSharePoint> points = {point};
        IndicatorMap none;
        g_history->relay->onHistoryTimeShare(ids[day], {}, points, none);
    }
    EXPECT_EQ(m_diagram->log, "20240102 20240103 20240104 ");
}

// Pushes alone would be drawn as a line from the opening on.
TEST_F(Wrapper, GivesNoMinutesBeforeTheirDayHasCome) {
    const int today = common::ITradeCalendar::instance()->getTradingDate(3);
    m_wrapper->requestHisTimeShareData(1, {{}, {today, 20240103}, m_diagram});
    common::TimeSharePoint point;
    point.time = today * china::DATE_UNIT + 931 * MINUTE;
    const auto push = [&] { g_live->relay->onRealTimeTimeShare(g_live->last, {}, point, {}); };
    const auto answer = [&](int day, bool ok) {
        // The bool is the size of the list: one point for a success, none for a failure.
        std::vector<common::TimeSharePoint> points(ok);
        if (ok)
            points[0].time = g_history->dates[day] * china::DATE_UNIT + 930 * MINUTE;
        IndicatorMap none;
        g_history->relay->onHistoryTimeShare(g_history->ids[day], {ok}, points, none);
    };
    push();
    answer(0, false);
    answer(1, false);
    // Both days have been answered by now, but with failures. The push still has no minutes of its
    // day to join and is dropped, as was the one before any answer.
    push();
    EXPECT_EQ(m_diagram->log, "none none ");
    answer(0, true);
    push();
    answer(1, true);
    const std::string newest = std::to_string(today);
    // The first two "none" are the failed days. After answer(0, true) the older day is still empty
    // and today is there, so the push passes. After answer(1, true) both days are handed on again,
    // oldest first.
    EXPECT_EQ(m_diagram->log, "none none none " + newest + " push 20240103 " + newest + " ");
}

// A chart opened before the opening or on a Sunday shows a past day, and goes on with the next one.
TEST_F(Wrapper, TheNewestTradingDayIsLive) {
    const int newest = common::ITradeCalendar::instance()->getTradingDate(3);
    EXPECT_TRUE(m_wrapper->requestTimeShareData(1, {{}, newest, m_diagram}).ok);
    EXPECT_TRUE(m_wrapper->requestHisTimeShareData(2, {{}, {newest, 20240103}, m_diagram}).ok);
    EXPECT_TRUE(m_wrapper->requestTimeShareData(3, {{}, 20240103, m_diagram}).ok);
    // Two subscriptions for three requests: one containing the newest trading day gets pushes,
    // alone or among others, and the one for the past day alone gets none.
    EXPECT_EQ(g_live->log, "share share ");
}

// Servers have trades under today's date only. Whoever shows the last trading day gets them on a Saturday, too.
TEST_F(Wrapper, ASaturdayHasFridaysTrades) {
    // 21 June 2024 is a Friday. On Saturday its trades are asked under Saturday's date and with
    // pushes, while Thursday's keep their own date. On Monday at 08:30 Friday counts as an
    // ordinary past day again.
    const struct {
        uint64_t now;
        int wanted, asked;
        const char* live;
    } cases[] = {{20240621160000000, 20240621, 20240621, "tick "},
                 {20240622100000000, 20240621, 20240622, "tick "},
                 {20240622100000000, 20240620, 20240620, ""},
                 {20240624083000000, 20240621, 20240621, ""}};
    int id = 0;
    for (const auto& [now, wanted, asked, live] : cases) {
        TimeHelper::initServerTime(TimeHelper::getMillisecondTime(now));
        g_live->log.clear();
        EXPECT_TRUE(m_wrapper->requestDealTickData(++id, {{}, wanted, m_diagram}).ok);
        EXPECT_EQ(std::tuple(g_history->tradesDate, g_live->log), std::tuple(asked, live)) << now << " " << wanted;
    }
}

// One unknown code must not empty the whole list.
TEST_F(Wrapper, ShowsTheRowsOfTheCodesThatAreServed) {
    QuoteTableRequest table;
    // 250 codes go to the table service in one call, but to the after-hours service in batches of
    // at most 100, which gives 100, 100 and 50. All these calls report a failure, and the rows
    // that come must be shown all the same.
    table.codes.resize(250);
    table.callback = m_diagram;
    m_wrapper->requestQuoteTable(3, table);
    common::TableQuote row;
    row.code.code = "600000";
    g_live->relay->onRealTimeQuoteTable(g_live->last, {}, {row});
    m_wrapper->requestAfterHoursQuote(4, table);
    common::AfterHoursQuote after;
    after.code.code = "600000";
    after.volume = 12;
    g_live->relay->onRealTimeAfterHours(g_live->last, {}, {after});
    EXPECT_EQ(m_diagram->log, "3:1,0 4:1,12 ");
    EXPECT_EQ(g_live->log, "table after100 after100 after50 ");
    // The table row and the after-hours quote came through different requests, 3 and 4, and are
    // merged under the code.
    EXPECT_EQ(m_wrapper->getTableQuote(row.code).afterHoursVolume, 12u);
}

TEST_F(Wrapper, WaitsForTheFirstData) {
    TimeLimits::Get().firstQuote = 900;
    std::vector<common::KlineBar> bars;
    // subscribeKlineData blocks until the first data or the time limit, so it needs a thread of
    // its own while this one plays the server. Waiting for `asked` makes sure that there is a
    // callback to answer.
    std::thread asker([&] { bars = m_wrapper->subscribeKlineData(1, TodaysBars()); });
    while (!g_history->asked)
        std::this_thread::yield();
    AnswerBars({Bar(1000, 3)});
    asker.join();
    ASSERT_EQ(bars.size(), 1u);
    Push(Bar(1001, 4));
    // The same id again is no error here, unlike with requestKlineData. The call returns what has
    // been gathered so far, the bar of the history and the pushed one.
    EXPECT_EQ(m_wrapper->subscribeKlineData(1, TodaysBars()).size(), 2u);

    TimeLimits::Get().firstQuote = 10;
    // Nobody answers this one, so it runs into the short limit and returns a record with time 0.
    EXPECT_EQ(m_wrapper->subscribeDealTick(2, {}).time, 0u);
    TimeLimits::Get().firstQuote = 10000;
}

TEST_F(Wrapper, WaitsForAQuoteThoughThereIsARowAtOnce) {
    common::RTableQuoteSubscribe table;
    table.codes.resize(1);
    TimeLimits::Get().firstQuote = 10;
    // The fake service has already sent a row for the single code, but one without a quote time.
    // It does not count as a quote, so the call waits out its limit and returns nothing.
    EXPECT_TRUE(m_wrapper->subscribeQuoteTableBatch(1, table).empty());
    TimeLimits::Get().firstQuote = 10000;
    common::TableQuote quote;
    quote.quoteTime = Today() * china::DATE_UNIT;
    g_live->relay->onRealTimeQuoteTable(g_live->last, {}, {quote});
    // The pushed row has a default code, just as the table has, and now also a time. This is
    // enough for the same id to return it.
    EXPECT_EQ(m_wrapper->subscribeQuoteTableBatch(1, table).size(), 1u);
}

TEST_F(Wrapper, StopsWaitingWhenTheWorkIsGivenUp) {
    TimeLimits::Get().firstQuote = 3600000;
    {
        // The predicate reports the work as given up, which ends the wait at once despite the huge
        // limit. The block ends the work, so the call after it waits by the normal rules again.
        const waits::WaitedWork work([] { return true; });
        EXPECT_TRUE(m_wrapper->subscribeKlineData(1, TodaysBars()).empty());
    }
    TimeLimits::Get().firstQuote = 10;
    // Reset to show that the second call asks the history anew. If the abandoned request stayed
    // open under id 1, the flag would remain false.
    g_history->asked = false;
    m_wrapper->subscribeKlineData(1, TodaysBars());
    EXPECT_TRUE(g_history->asked) << "whoever asks next must wait for data of his own";
    TimeLimits::Get().firstQuote = 10000;
}

// The data center keeps the callbacks of its subscriptions.
TEST_F(Wrapper, EndsItsRequestsWithItself) {
    m_wrapper->requestKlineData(1, TodaysBars());
    m_wrapper.reset();
    EXPECT_EQ(g_live->log, "kline cancel ");
    // The service still holds the callback and uses it after the wrapper is gone. The call must
    // neither touch the dead wrapper nor reach the diagram.
    Push(Bar(1001, 1));
    EXPECT_EQ(m_diagram->log, "");
}

// What was on its way when the window ended its request, or itself, never arrives.
TEST_F(Wrapper, AWindowHearsOnItsOwnThreadAndNothingLate) {
    int turns = 0;
    auto feed = std::make_unique<CWindowFeed>(
        *m_diagram, [&] { ++turns; }, m_wrapper);
    feed->RequestBars(TodaysBars());
    // Both messages come in on a foreign thread and are only queued. They reach the diagram when
    // hand::Settle() lets this thread work, and the two together count as one turn.
    std::thread([this] {
        AnswerBars({Bar(1000, 3)});
        Push(Bar(1001, 4));
    }).join();
    EXPECT_EQ(m_diagram->log, "");
    hand::Settle();
    EXPECT_EQ(m_diagram->log + std::to_string(turns), "1:1000=3 push4 1");
    // Still queued when Cancel() runs, and so discarded. The bars answered further down meet the
    // same end through the destruction of the feed, and the log stays as it was.
    Push(Bar(1002, 5));
    feed->Cancel();
    hand::Settle();
    feed->RequestBars(TodaysBars());
    AnswerBars({Bar(1000, 3)});
    feed.reset();
    hand::Settle();
    EXPECT_EQ(m_diagram->log + std::to_string(turns), "1:1000=3 push4 1");
    EXPECT_EQ(g_live->log, "kline cancel kline cancel ");
}

TEST_F(Wrapper, OfSeveralPagesABusyWindowGetsTheNewest) {
    // The cast chooses the interface for table rows, since Diagram implements two callback
    // interfaces.
    CWindowFeed feed(static_cast<IQuoteWrapperCallBacker&>(*m_diagram), m_wrapper);
    EXPECT_GE(feed.RequestRows({.codes = std::vector<common::CodeID>(2)}), 0) << "one of them has a server";
    // Three pages arrive before the window has time for them: one row, three rows, and a failure
    // without rows. The page of three replaces the first, and the failure does not replace it.
    for (const size_t rows : {1, 3, 0})
        g_live->relay->onRealTimeQuoteTable(g_live->last, {rows > 0, "", 0}, std::vector<common::TableQuote>(rows));
    hand::Settle();
    EXPECT_EQ(m_diagram->log, "1:3,0 ");
}

TEST(Relay, IsSilentAfterItsRelease) {
    Diagram diagram;
    // The relay keeps a plain pointer to the diagram, while a service may hold the relay for
    // longer. release() cuts that link, so later calls end in the relay.
    const auto relay = std::make_shared<common::QuoteDataRelay>(&diagram);
    relay->onRealTimeKline(1, {}, {}, {});
    relay->release();
    relay->onRealTimeKline(1, {}, {}, {});
    EXPECT_EQ(diagram.log, "push0 ");
}

}  // namespace
