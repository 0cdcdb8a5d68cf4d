#include "marketdata/IConnectServer.h"
#include "marketdata/IQuoteLine.h"
#include "marketdata/proto/block.pb.h"
#include "marketdata/quotes/HistoryQuote.h"
#include "marketdata/quotes/RealTimeQuote.h"
#include "marketdata/tests/QuoteServerFixture.h"
#include "marketdata/tests/ReferenceService.h"
#include "platform/system/Files.h"
#include "platform/testing/TemporaryInstallation.h"
#include "platform/text/Format.h"

namespace {

// The services with one quote server that is connected.
class QuoteServices : public testing::Test {
protected:
    explicit QuoteServices(const std::string& more = "") {
        TimeLimits::Get().socketRetry = 10;
        const char* list = "<S><Quote><site name='a' IP='127.0.0.1' port='%d' DefaultConnect='1'/>%s</Quote></S>";
        files::Write("system\\lmrconfig\\ServerConfig.xml", text::FormatText(list, {server.port(), more}));
        history->release();  // whatever an earlier test has left
        live->release();
        history->init();
        live->init();
        IConnectServer::instance()->registerStatusCallBacker(status);
        IConnectServer::instance()->init();
        // The statuses are told on other threads, so the text is polled under the recorder's lock.
        // Once this holds, a test may count on a line that is up.
        EXPECT_TRUE(becomes([this] {
            std::lock_guard lock(status->mutex);
            return status->statuses.find("3 4 ") != std::string::npos;
        })) << status->statuses;
    }
    // The body runs before the members are destroyed, so the server and the installation still
    // exist while the services shut down. The recorder is taken off last and can still be told of
    // the end.
    ~QuoteServices() override {
        history->release();
        live->release();
        IConnectServer::instance()->release();
        IConnectServer::instance()->unregisterStatusCallBacker(status);
    }

    // Takes the day from the server time, not from the local calendar, and names the fixture's
    // receiver as the one to call back.
    common::TimeShareRequest Todays() {
        long date = 0;
        long time = 0;
        TimeHelper::getServerTime(date, time);
        return {codeOf("600000.SH.stock"), static_cast<int>(date), receiver};
    }

    const std::shared_ptr<HistoryQuote> history = HistoryQuote::instance();
    const std::shared_ptr<RealTimeQuote> live = RealTimeQuote::instance();
    TemporaryInstallation installation;
    FakeCodeTable codes;
    // Members are built before the constructor's body runs, so the port is known by the time the
    // configuration is written.
    ServerStandIn server;
    std::shared_ptr<StatusRecorder> status = std::make_shared<StatusRecorder>();
    std::shared_ptr<Receiver> receiver = std::make_shared<Receiver>();
};

TEST_F(QuoteServices, AnswerUnderTheCallersId) {
    const int id = history->generateRequestID();
    ASSERT_TRUE(history->requestDealTickData(id, Todays()).ok);
    // The reply has to bear the number that the service put into its own frame. The caller's id
    // does not come from the reply: the service maps the one to the other.
    server.send(frame("deal_tick_reply", frameRequest(server.wait(1010))));
    const Receiver::Delivery delivery = receiver->wait();
    EXPECT_EQ(delivery.id, id);
    EXPECT_FALSE(delivery.ticks.empty());
    // The delivery has closed the request, so its id is unknown by now and there is nothing left
    // to cancel.
    EXPECT_EQ(history->cancelDealTickDataRequest(id).message, "找不到指定的ID!");
}

TEST_F(QuoteServices, RefuseWhatNobodyCanServe) {
    // The dates are checked before the security: 2 to 1 is refused for its dates although the code
    // is missing too, while 1 to 1 is a valid range and gets as far as the missing code.
    EXPECT_EQ(history->requestKlineData(0, {.begin = 2, .end = 1}).message, "申请日期有误");
    EXPECT_EQ(history->requestKlineData(0, {.begin = 1, .end = 1}).message, "证券代码有误");
    EXPECT_EQ(live->subscribeDealTick(1, {}).message, "证券代码有误");
    EXPECT_EQ(live->unsubscribeRTableQuoteBatch(1).message, "找不到指定的ID!");
}

// Writes down the news and the failures that travel with the data.
struct News : common::QuoteReceiver {
    void onQuote(int, const common::Result& result, common::QuoteRecord& record) override {
        // The record is a variant, and the test for its kind adds 1 or 0. A failure is counted
        // separately, whatever the record holds.
        due += std::holds_alternative<common::HistoryDue>(record);
        failures += !result.ok;
    }
    // Atomic, because the services may call back on another thread than the one on which the test
    // reads the counts.
    std::atomic<int> due{0}, failures{0};
};

TEST_F(QuoteServices, KeepWishesWhileTheLineIsAway) {
    EXPECT_EQ(IQuoteLine::instance()->get().state, IQuoteLine::Ready);
    IConnectServer::instance()->disconnect(0);
    EXPECT_TRUE(IQuoteLine::instance()->get().broken);
    EXPECT_NE(IQuoteLine::instance()->get().goodUntil, 0u);
    // With the line down these calls still return ok: the wishes are kept and sent after the
    // reconnect.
    ASSERT_TRUE(history->requestDealTickData(0, Todays()).ok);
    ASSERT_TRUE(live->subscribeDealTick(1, {Todays().code, receiver}).ok);
    ASSERT_TRUE(live->subscribeRTableQuoteBatch(3, {.codes = {Todays().code, codeOf("000001.SH.index")}}).ok);
    ASSERT_TRUE(live->subscribeCallAuction(5, {Todays().code, receiver}).ok);
    ASSERT_TRUE(live->unsubscribeCallAuction(5).ok);
    // Lets the posted work run while the line is still away, so that the reconnect finds the
    // wishes already filed.
    sites::AwaitPosted();
    IConnectServer::instance()->connect(0);
    // The history request is the last of the three to go out, so once it has arrived the order
    // below is complete.
    ASSERT_FALSE(server.wait(1010).empty());
    // The subscriptions go first, although the history was asked for before them. The exact list
    // also shows that each of the three messages was sent once.
    EXPECT_EQ(server.order({1010, 1060, 1000}), (std::vector{1060, 1000, 1010}));
    EXPECT_FALSE(IQuoteLine::instance()->get().broken);
}

TEST_F(QuoteServices, AnswerARefusalForGood) {
    const auto news = std::make_shared<News>();
    const common::CodeID unknown = codeOf("699999.SH.stock");
    // A refusal can come in two ways. These three calls are accepted and fail later through the
    // callback: a past day, an unknown security and a table with nothing but that security. The
    // fourth is turned down by the call itself and is not told a second time, hence 3 failures and
    // not 4.
    EXPECT_TRUE(history->requestDealTickData(0, {Todays().code, 20200102, news}).ok);
    EXPECT_TRUE(history->requestTimeShareData(2, {unknown, 20200102, news}).ok);
    EXPECT_TRUE(live->subscribeRTableQuoteBatch(1, {.codes = {unknown}, .callback = news}).ok);
    EXPECT_EQ(history->requestTimeShareData(4, {codeOf("880001.BK.block"), 20200102, news}).message, "不支持的数据");
    sites::AwaitPosted();
    EXPECT_EQ(news->failures, 3);
    // The failure has ended the request, so its id can no longer be cancelled.
    EXPECT_FALSE(history->cancelTimeShareDataRequest(2).ok);
}

TEST_F(QuoteServices, AskAgainForARefusedSubscriptionAndItsHistory) {
    const auto news = std::make_shared<News>();
    // Finishes what the connecting has posted, so that the count of due histories starts from a
    // quiet state.
    sites::AwaitPosted();
    ASSERT_TRUE(live->subscribeDealTick(1, {Todays().code, news}).ok);
    const std::string first = server.wait(1060);
    // The length is given because the body contains a zero byte, at which a plain literal would
    // end.
    server.send(makeFrame(1061, frameRequest(first), std::string("\x05\0", 2)));
    ASSERT_TRUE(history->requestDealTickData(0, Todays()).ok);  // its answer comes after the refusal
    server.send(frame("deal_tick_reply", frameRequest(server.wait(1010))));
    // The server's frames are handled in order, so the arrival of this later answer proves that
    // the refusal has been dealt with before the clock moves.
    receiver->wait();
    SteadyClock::Advance(5000);
    // The maintenance of the site, not that of the service, is what repeats the refused
    // subscription. The cast to a reference throws if the site has no such task, so the test
    // cannot pass by skipping it.
    dynamic_cast<IMaintainTask&>(*sites::Connected().at(0)).doMaintainTask();
    EXPECT_EQ(news->due, 1);
    // The bodies are compared without their headers, since a repeated request may travel under a
    // new number.
    EXPECT_EQ(frameBody(server.wait(1060)), frameBody(first));
    EXPECT_EQ(server.count(100), 1) << "in the same login";
}

// While everything else goes on. A failure is told, and an answer that is only late counts.
TEST_F(QuoteServices, AskAgainForAHistoryUntilItComes) {
    const int id = history->generateRequestID();
    ASSERT_TRUE(history->requestDealTickData(id, Todays()).ok);
    const std::string swallowed = server.wait(1010);
    // Moves the clock, lets the service notice the missing answer and returns the next history
    // request that reaches the server.
    const auto nextAfter = [this](int milliseconds) {
        SteadyClock::Advance(milliseconds);
        live->doMaintainTask();
        sites::AwaitPosted();
        return server.wait(1010);
    };
    // The waits grow: the request is repeated after 5000 ms and, still without data, after another
    // 10000 ms. With the first one that makes three requests.
    const std::string refused = nextAfter(5000);
    EXPECT_EQ(frameBody(refused), frameBody(swallowed));
    server.send(makeFrame(130, frameRequest(refused), std::string("\x05\0", 2) + std::string(30, 'x')));
    // The caller hears of the failure, but the request stays open, as the next repetition shows.
    EXPECT_FALSE(receiver->wait().result.ok);
    EXPECT_FALSE(nextAfter(10000).empty());
    // This answers the very first request, which two later ones have followed. It still counts and
    // is delivered under the caller's id.
    server.send(frame("deal_tick_reply", frameRequest(swallowed)));
    const Receiver::Delivery delivery = receiver->wait();
    EXPECT_EQ(delivery.id, id);
    EXPECT_FALSE(delivery.ticks.empty());
    SteadyClock::Advance(20000);
    live->doMaintainTask();
    sites::AwaitPosted();
    // The data has closed the request: another 20000 ms bring no fourth one.
    EXPECT_EQ(server.count(1010), 3);
}

TEST_F(QuoteServices, TellThatTheHistoryIsDueAfterASleepABreakAndANight) {
    const auto news = std::make_shared<News>();
    sites::AwaitPosted();
    ASSERT_TRUE(live->subscribeDealTick(1, {Todays().code, news}).ok);
    // Hands the service a status directly, without any change on the real line, and returns the
    // running total of due histories, so the checks below compare totals and not single events.
    const auto dueAfter = [&](common::StatusType status) {
        live->onStatus(status, {}, 0);
        sites::AwaitPosted();
        return news->due.load();
    };
    EXPECT_EQ(dueAfter(common::StatusType_Ready), 0) << "the same login";
    EXPECT_EQ(dueAfter(common::StatusType_ServerTime), 0) << "the same day";
    // Gives the maintenance a run to measure from, so that the 90000 ms that follow lie between
    // two runs, as they do when the machine has slept.
    live->doMaintainTask();
    const int before = dueAfter(common::StatusType_Ready);
    // The long gap is followed by two ordinary ones, which must not be told as further sleeps: the
    // total rises by exactly 1.
    for (const int passed : {90000, 3000, 500}) {
        SteadyClock::Advance(passed);
        live->doMaintainTask();
    }
    EXPECT_EQ(dueAfter(common::StatusType_Ready), before + 1) << "the line has outlived a sleep";
    server.drop();
    ASSERT_TRUE(becomes([&] { return news->due > before + 1; }));
    // A new starting point is taken, because the break is only known to have raised the total by
    // at least one.
    const int afterBreak = dueAfter(common::StatusType_Ready);
    // The date times 1000000000 gives a stamp with the time at midnight: 20200102 becomes
    // 20200102000000000. Adding 34 hours leads to 10:00 on the next day, so the following server
    // time shows a new date.
    TimeHelper::initServerTime(TimeHelper::getMillisecondTime(Todays().date * 1000000000ull) + 34 * 3600000);
    EXPECT_EQ(dueAfter(common::StatusType_ServerTime), afterBreak + 1);
}

// The server forgets everything with the connection.
TEST_F(QuoteServices, AskAgainAfterALostConnection) {
    const common::TimeShareRequest request = Todays();
    ASSERT_TRUE(history->requestDealTickData(history->generateRequestID(), request).ok);
    ASSERT_TRUE(live->subscribeDealTick(live->generateRequestID(), {request.code, receiver}).ok);
    common::RTableQuoteSubscribe table;
    table.codes = {codeOf("600000.SH.stock"), codeOf("000001.SH.index")};
    table.callback = receiver;
    ASSERT_TRUE(live->subscribeRTableQuoteBatch(live->generateRequestID(), table).ok);
    // The first round of requests is taken off the server before the drop. Otherwise the loop
    // below could be satisfied by them and prove nothing about the reconnect.
    for (const int message : {1010, 1060, 1000})
        EXPECT_FALSE(server.wait(message).empty()) << message;
    server.drop();
    for (const int message : {1010, 1060, 1000})
        EXPECT_FALSE(server.wait(message).empty()) << message << " after the connection came back";
}

// The cable is pulled again and again: each time the pushes come back, once and without a new request.
TEST_F(QuoteServices, MoveAgainAfterEveryCut) {
    ASSERT_TRUE(live->subscribeDealTick(live->generateRequestID(), {codeOf("600000.SH.stock"), receiver}).ok);
    for (int cut = 0; cut <= 100; ++cut) {
        // The push may go out only after the new connection has subscribed; sent earlier, it would
        // belong to no subscription.
        ASSERT_FALSE(server.wait(1060).empty()) << cut;
        server.send(frame("push"));
        ASSERT_EQ(receiver->wait().ticks.size(), 1u) << cut;
        server.drop();
    }
    // Cuts 0 to 100 make 101 rounds with one push each. A subscription that came back twice would
    // show here as extra deliveries.
    EXPECT_EQ(receiver->count(), 101u);
}

// Renewals come on other threads than the requests. The server must hear of each end before the next beginning.
TEST_F(QuoteServices, LeaveNothingBehindThatEndsDuringARenewal) {
    common::RTableQuoteSubscribe table;
    table.codes = {codeOf("600000.SH.stock")};
    table.callback = receiver;
    std::atomic<bool> ending{false};
    // Plays a line that logs in without pause, so that renewals overlap with the beginnings and
    // ends in the loop below.
    std::thread renewing([&] {
        while (!ending) {
            live->onStatus(common::StatusType_Login, {}, 0);
            live->onStatus(common::StatusType_Ready, {}, 0);
        }
    });
    for (int i = 0; i < 300; ++i) {
        const int ofTable = live->generateRequestID(), ofTicks = live->generateRequestID();
        // EXPECT and not ASSERT in this loop: leaving the test early would destroy a thread that
        // has not been joined, which ends the program.
        EXPECT_TRUE(live->subscribeRTableQuoteBatch(ofTable, table).ok);
        EXPECT_TRUE(live->subscribeDealTick(ofTicks, {table.codes[0], receiver}).ok);
        EXPECT_TRUE(live->unsubscribeRTableQuoteBatch(ofTable).ok);
        EXPECT_TRUE(live->unsubscribeDealTick(ofTicks).ok);
    }
    ending = true;
    renewing.join();
    // The renewals have stopped, but the last messages may still be on their way, so the counts
    // are polled until beginnings and ends match.
    EXPECT_TRUE(becomes([this] { return server.count(1060) == server.count(1070); }))
        << server.count(1060) << " " << server.count(1070);
    // Replays the messages in their order of arrival: 1060 opens, 1070 closes. The table and the
    // ticks may both be open, so 1, 2, 1, 0 is a valid course; an end that overtakes its beginning
    // gives -1, and a renewal that leaves the old one open can reach 3.
    int open = 0;
    for (const int message : server.order({1060, 1070})) {
        open += message == 1060 ? 1 : -1;
        ASSERT_TRUE(open >= 0 && open <= 2);
    }
}

// As those of Beijing.
TEST_F(QuoteServices, ATableIsWholeWithoutASecurityThatNoSiteServes) {
    common::RTableQuoteSubscribe table;
    table.codes = {codeOf("600000.SH.stock"), codeOf("000001.SH.index"), codeOf("920001.BJ.stock")};
    table.callback = receiver;
    live->subscribeRTableQuoteBatch(1, table);
    // One reply is enough: the third code belongs to no configured site, so the table does not
    // wait for it, yet it keeps its row and causes no error code.
    server.send(frame("list_reply", frameRequest(server.wait(1000))));
    const Receiver::Delivery delivery = receiver->wait();
    EXPECT_EQ(delivery.rows.size(), 3u);
    EXPECT_EQ(delivery.result.code, 0);
}

// A base of its own instead of a member, because bases are built in the order of their list: the
// service must have its address before the QuoteServices constructor writes it into the
// configuration. It is also destroyed after the services that ask it.
struct Trend {
    ReferenceService trend;
};

class QuoteAndTrendServices : protected Trend, public QuoteServices {
protected:
    QuoteAndTrendServices()
        : QuoteServices("<site name='t' Type='2' DefaultConnect='1' IP='" + trend.address() + "'/>") {}
};

// As when a list loses a member.
TEST_F(QuoteAndTrendServices, ATableThatIsAskedForAnewKeepsTheRowsOfAServerThatIsLate) {
    common::RTableQuoteSubscribe table;
    table.codes = {codeOf("KSV002.EX.index"), codeOf("600000.SH.stock"), codeOf("000001.SH.index")};
    table.callback = receiver;
    // Set before the subscription, since a path without a reply is answered with 404.
    trend.set("getKsvValuePrice", R"({"index_code":"KSV002.EX","latest_index":3000.5})");
    ASSERT_TRUE(live->subscribeRTableQuoteBatch(1, table).ok);
    EXPECT_EQ(receiver->wait().rows.at(0).latest, 3000.5);
    // Takes the first table's request off the server unanswered, so that the wait further down
    // returns the one of the new subscription.
    server.wait(1000);
    // From here on the web service keeps its answers back, for five seconds at most, so the next
    // delivery can hold fresh rows from the quote server alone.
    trend.hold(true);
    ASSERT_TRUE(live->unsubscribeRTableQuoteBatch(1).ok);
    ASSERT_TRUE(live->subscribeRTableQuoteBatch(3, table).ok);
    server.send(frame("list_reply", frameRequest(server.wait(1000))));
    const Receiver::Delivery delivery = receiver->wait();
    trend.hold(false);
    EXPECT_EQ(delivery.id, 3);
    EXPECT_NE(delivery.rows.at(1).latest, 0);
    // This price can only stem from the table that ended under id 1: its row was carried over to
    // id 3 while the web service is still silent.
    EXPECT_EQ(delivery.rows.at(0).latest, 3000.5);
}

// Built before QuoteServices for the same reason as Trend: its port goes into the configuration.
// The login is answered automatically, while the test sends the tables itself.
struct Blocks {
    Blocks() {
        blocks.answer = [](const std::string& asked) {
            return frameMessage(asked) == blockhqtcp::MSGID_LOGIN_REQ ? makeFrame(101, frameRequest(asked), "") : "";
        };
    }
    ServerStandIn blocks;
};

class QuoteAndBlockServices : protected Blocks, public QuoteServices {
protected:
    QuoteAndBlockServices()
        : QuoteServices(text::FormatText("<site name='b' Type='1' DefaultConnect='1' IP='127.0.0.1' port='%d'/>",
                                         {blocks.port()})) {}
};

// Which sorts by volume itself, but not by amplitude.
TEST_F(QuoteAndBlockServices, AListOfBlocksIsSortedWhateverItsServerSortsBy) {
    // The fixture's wait does not tell which site came up, so the test waits until both are
    // connected.
    ASSERT_TRUE(becomes([] { return sites::Connected().size() == 2; }));
    common::RTableQuoteSubscribe table{common::SORT_DESCENDING, common::FieldType_Volume, {}, 1, 1, receiver};
    for (const char* block : {"801001.BK.block", "801002.BK.block", "801003.BK.block"})
        table.codes.push_back(codeOf(block));
    // Subscribes again under the same id, plays the server for one request and returns the
    // delivered codes. The server lists the codes in the order asked, whatever the sorting, so any
    // other order must be the service's work.
    const auto ask = [&] {
        EXPECT_TRUE(live->subscribeRTableQuoteBatch(1, table).ok);
        const std::string asked = blocks.wait(blockhqtcp::MSGID_PK_REQ);
        blockhqtcp::PKReq request;
        EXPECT_TRUE(request.ParseFromString(frameBody(asked)));
        // A sorting that the server knows is left to it; for another one the field stays 0 and the
        // service has to sort.
        EXPECT_EQ(request.sorttype(), table.field == common::FieldType_Volume ? blockhqtcp::ZONGLIANG : 0);
        blockhqtcp::PKRsp reply;
        for (int i = 0; i < request.page().pagesize(); ++i) {
            blockhqtcp::PKRecord& row = *reply.add_records();
            row.set_code(request.codes(i));
            row.set_preclose(10);
            // The remainder of i * 2 by 3 is 0, 2, 1, so the highs are 11, 13 and 12.
            row.set_high(static_cast<float>(11 + i * 2 % 3));  // the second one's is the highest
        }
        blocks.send(makeFrame(blockhqtcp::MSGID_PK_RSP, frameRequest(asked), reply.SerializeAsString()));
        std::string codes;
        for (const common::TableQuote& row : receiver->wait().rows)
            codes += row.code.code + " ";
        return codes;
    };
    EXPECT_EQ(ask(), "801001 ") << "the page as it came";
    table.field = common::FieldType_Amplitude;
    // Downwards the blocks stand as 801002, 801003, 801001, and page 1 with one row is the second
    // of them. That takes all three rows from the server: with the first two alone 801001 would be
    // second.
    EXPECT_EQ(ask(), "801003 ");
    table.direction = common::SORT_ASCENDING;
    table.pageIndex = 2;
    // Upwards the order is 801001, 801003, 801002, and page 2 holds the last one.
    EXPECT_EQ(ask(), "801002 ");
}

TEST(TableShares, PutOneTableTogether) {
    const auto row = [](const char* code, double price) {
        common::TableQuote quote;
        quote.code.code = code;
        quote.latest = price;
        return quote;
    };
    const auto codesOf = [](const std::vector<common::TableQuote>& rows) {
        std::string text;
        for (const common::TableQuote& quote : rows)
            text += quote.code.code;
        return text;
    };
    common::RTableQuoteSubscribe table;
    for (const char* code : {"a", "b", "c", "d", "e"})
        table.codes.push_back(row(code, 0).code);
    // Reads the codes of the table at the time of the call, so it also follows the longer list
    // that is set further down.
    const auto some = [&table](size_t first, size_t count) {
        const auto begin = table.codes.begin() + first;
        // The parentheses matter: with braces the result would be a vector of the two iterators.
        return std::vector(begin, begin + count);
    };
    TableShares kept(table);
    kept.AddShare(1, 10, some(0, 2));
    kept.AddShare(2, 20, some(2, 2));
    // Without sorting each code keeps its place and its row, even c, of which nothing was told,
    // and e, which is in no share.
    EXPECT_EQ(codesOf(kept.Update(20, {row("d", 4), row("b", 2)})), "abcde") << "in the caller's order";

    table.field = common::FieldType_Latest;
    table.direction = common::SORT_DESCENDING;
    table.pageSize = 2;
    table.pageIndex = 1;
    TableShares sorted(table);
    sorted.AddShare(1, 10, some(0, 3));
    // The page may draw on any of the first rows of a share, so a part of the table is asked for
    // from the start up to the end of the wanted page: (1 + 1) * 2 = 4 rows.
    EXPECT_EQ(sorted.AskFor({}).pageSize, 4);
    EXPECT_EQ(sorted.AskFor({}).pageIndex, 0);
    sorted.Update(10, {row("a", 9), row("b", 5), row("c", 1)});
    EXPECT_FALSE(sorted.IsWhole()) << "the second session is asked later";
    sorted.AddShare(2, 20, some(3, 2));
    EXPECT_FALSE(sorted.IsWhole());
    // Together the rows rank a 9, d 7, b 5, e 3, c 1. Page 1 with two rows skips a and d.
    EXPECT_EQ(codesOf(sorted.Update(20, {row("d", 7), row("e", 3)})), "be");
    EXPECT_TRUE(sorted.IsWhole());

    // Asked for anew while the second server is away: what the first one tells no more has left the page.
    table.pageIndex = 0;
    TableShares anew(table);
    // The recalled d stays because its server has not spoken yet, while a goes because its own
    // server has answered without it. That leaves b 8, d 7, c 6; had a been kept, the page would
    // be "ab".
    anew.Recall({{table.codes[0], row("a", 9)}, {table.codes[3], row("d", 7)}});
    anew.AddShare(1, 10, some(0, 3));
    EXPECT_EQ(codesOf(anew.Update(10, {row("b", 8), row("c", 6)})), "bd");

    // One that the extended market answers for with plain prices, and one of which nobody tells anything.
    common::TableQuote plain = row("k", 0);
    plain.code.market = common::MARKET_EX;
    table.codes = {row("a", 0).code, plain.code, row("b", 0).code, row("n", 0).code, row("c", 0).code};
    table.pageSize = 3;
    const struct {
        common::FieldType field;
        // A pointer to the member lets the same loop fill, sort by and check any of the figures.
        double common::TableQuote::*figure;
        common::SortDirection direction;
        const char* pages[2];
    } orders[] = {
        {common::FieldType_Latest, &common::TableQuote::latest, common::SORT_DESCENDING, {"akb", "cn"}},
        {common::FieldType_Latest, &common::TableQuote::latest, common::SORT_ASCENDING, {"cbk", "an"}},
        {common::FieldType_Change, &common::TableQuote::change, common::SORT_ASCENDING, {"akb", "cn"}},
        {common::FieldType_ChangeRate, &common::TableQuote::changeRate, common::SORT_DESCENDING, {"abc", "kn"}},
    };
    for (const auto& order : orders) {
        // Changes are negative here, so that ascending order begins with the largest fall: a
        // -9000, k, b -5000, c -1000.
        const double sign = order.field == common::FieldType_Change ? -1 : 1;
        const auto with = [&](common::TableQuote quote, double figure) {
            quote.*order.figure = sign * figure;
            return quote;
        };
        for (const int page : {0, 1}) {
            table.field = order.field;
            table.direction = order.direction;
            table.pageIndex = page;
            TableShares mixed(table);
            mixed.AddShare(1, 10, some(0, 4));
            mixed.AddShare(2, 20, some(4, 1));
            mixed.Update(10, {with(row("a", 0), 9000), with(row("b", 0), 5000), with(row("c", 0), 1000)});
            // For the price and the change, k with 6.5 ranks between 5000 and 9000, as 6.5 * 1000
            // = 6500 would; the rate is compared as it is, so k comes after c with 1000. The
            // security n has no figures and stands last in both directions.
            const auto rows = mixed.Update(20, {with(plain, 6.5)});
            EXPECT_EQ(codesOf(rows), order.pages[page]) << order.field << " " << order.direction;
            // Only one of the two pages holds k, so not finding it here is no failure; the text of
            // the page has already settled where it belongs.
            const auto index = std::ranges::find(rows, plain.code, &common::TableQuote::code);
            EXPECT_TRUE(index == rows.end() || (*index).*order.figure == sign * 6.5) << "as it came";
        }
    }
    // A block whose server is away stands in its group; a list of the market has no row of its own.
    table.field = common::FieldType_Latest;
    // The loop has left page 1 behind, so this is set back; the descending direction of its last
    // order still applies.
    table.pageIndex = 0;
    table.codes = {codeOf("801001.BK.block"), codeOf("999001.OTHER.block"), row("a", 0).code};
    TableShares group(table);
    group.AddShare(1, 10, {table.codes[2]});
    EXPECT_EQ(codesOf(group.Update(10, {row("a", 1)})), "a801001");

    table.pageSize = 2;
    table.pageIndex = 1;
    TableShares whole(table);
    whole.AddShare(1, 10, table.codes);
    // One share holds the whole table, so its server can cut the page itself. It is asked for page
    // 1 as such, and its row is passed on although x is not among the codes.
    EXPECT_EQ(whole.AskFor({}).pageIndex, 1);
    EXPECT_EQ(codesOf(whole.Update(10, {row("x", 1)})), "x");
}

}  // namespace
