#include <google/protobuf/stubs/logging.h>
#include <gtest/gtest.h>

#include <random>

#include "marketdata/tests/QuoteServerFixture.h"
#include "platform/testing/PrintGbk.h"

using common::Result;

TEST_F(QuoteServerTest, LogsInAndOut) {
    EXPECT_FALSE(session->requestShortTermData(2, {receiver}).ok);
    connect();
    // Bodies are compared and not whole frames, since the request number in the head may differ.
    EXPECT_EQ(frameBody(server.wait(100)), frameBody(frame("login")));
    EXPECT_TRUE(session->isConnect());
    session->disconnect();
    EXPECT_EQ(frameBody(server.wait(110)), frameBody(frame("logout")));
    EXPECT_FALSE(session->isConnect());
    EXPECT_FALSE(session->requestShortTermData(2, {receiver}).ok);
}

TEST_F(QuoteServerTest, TellsWhyALoginFailed) {
    // Set before connect, so that the very first login meets the refusal. The reply repeats the
    // request number, which ties it to the question.
    server.answer = [](const std::string& asked) { return frame("login_refused", frameRequest(asked)); };
    session->connect();
    ASSERT_TRUE(status->waitFor("2! "));
    // The 3 is the serverId that the fixture gave the session.
    EXPECT_EQ(Gbk(status->lastFailure), "登录服务器失败！ServerID[3],nRetCode[5]");
}

TEST_F(QuoteServerTest, RenewsAnOutdatedTokenOnce) {
    // The counter runs on from test to test, so only the difference says something.
    const int refreshes = TestAccount::refreshes;
    int logins = 0;
    server.answer = [&](const std::string& asked) -> std::string {
        if (frameMessage(asked) != 100)
            return "";
        // The first login gets an error and the second is accepted. As the statuses must be
        // exactly those of a plain login, the failed try may not be reported.
        return frame(++logins == 1 ? "error" : "login_reply", frameRequest(asked));
    };
    session->connect();
    ASSERT_TRUE(status->waitFor("0 3 "));
    EXPECT_EQ(status->statuses, "0 3 ");
    EXPECT_EQ(TestAccount::refreshes, refreshes + 1);
}

TEST_F(QuoteServerTest, ClosesTheConnectionWithoutAToken) {
    // One character short of the usual 32. It is set back before the checks, since other tests use
    // the same value.
    TestAccount::tokenLength = 31;
    const Result result = session->connect();
    TestAccount::tokenLength = 32;
    EXPECT_EQ(Gbk(result.message), "获取QuoteToken失败！");
    EXPECT_FALSE(session->isConnect());
    EXPECT_EQ(server.count(100), 0);
}

// Whoever ends the program disconnects what is connected, and would wait for the account service.
TEST_F(QuoteServerTest, IsNotConnectedBeforeItsTokenHasCome) {
    TestAccount::isSlow = true;
    std::thread connecting([this] { session->connect(); });
    // No heartbeat may go out while the token is missing: if one comes, isEarly is true and the
    // test fails. Waiting for it also gives connect the time to reach the account service.
    const bool isEarly = server.wait(120).empty() ? session->isConnect() : true;
    TestAccount::isSlow = false;
    TestAccount::isSlow.notify_all();
    connecting.join();
    // Checked only after join, since leaving the test while the thread is still joinable would end
    // the program.
    EXPECT_FALSE(isEarly);
    EXPECT_TRUE(session->isConnect());
}

// Each request, the frame that it must send, the frame that answers it, and what arrives.
struct HistoryCase {
    const char* name;
    std::function<Result(QuoteServer&, common::TimeShareRequest)> request;
    int message;
    const char* reply;
    // An ASSERT in here leaves only this function and not the test that calls it.
    std::function<void(const Receiver::Delivery&)> check;
};

class QuoteServerHistory : public QuoteServerTest, public testing::WithParamInterface<HistoryCase> {};

TEST_P(QuoteServerHistory, AnswersOnceUnderTheCallersId) {
    connect();
    ASSERT_TRUE(GetParam().request(*session, ofToday()).ok);
    const std::string asked = server.wait(GetParam().message);
    ASSERT_FALSE(asked.empty());
    const std::string reply = frame(GetParam().reply, frameRequest(asked));
    // The same reply comes twice in one chunk. The first one settles the question, so the second
    // must reach nobody.
    server.send(reply + reply);
    const Receiver::Delivery delivery = receiver->wait();
    EXPECT_EQ(delivery.id, 42);
    EXPECT_TRUE(delivery.result.ok);
    GetParam().check(delivery);
    EXPECT_TRUE(receiver->quiet());
}

TEST_P(QuoteServerHistory, TellsTheCallerOfARefusal) {
    connect();
    ASSERT_TRUE(GetParam().request(*session, ofToday()).ok);
    server.send(frame("error", frameRequest(server.wait(GetParam().message))));
    const Receiver::Delivery delivery = receiver->wait();
    EXPECT_EQ(delivery.id, 42);
    EXPECT_FALSE(delivery.result.ok);
    EXPECT_EQ(delivery.result.code, 403);
    EXPECT_EQ(delivery.result.message, "123456789012345678901234567890");
}

INSTANTIATE_TEST_SUITE_P(
    , QuoteServerHistory,
    testing::Values(
        HistoryCase{"DealTicks", [](auto& s, auto r) { return s.requestDealTickData(42, r); }, 1010, "deal_tick_reply",
                    [](const auto& d) {
                        ASSERT_EQ(d.ticks.size(), 2u);
                        EXPECT_EQ(d.ticks[0].time, 20230105093000000u);
                        // Prices are in thousandths, 10250 for 10.25. Times are numbers written as
                        // year, month, day, hour, minute, second and milliseconds.
                        EXPECT_EQ(d.ticks[0].price, 10250);
                        EXPECT_EQ(d.ticks[0].volume, 300);
                        EXPECT_EQ(d.ticks[0].tradeCount, 2u);
                        EXPECT_EQ(d.ticks[0].direction, 1);
                        EXPECT_EQ(d.ticks[1].direction, 0);
                    }},
        HistoryCase{"PackedMinutes", [](auto& s, auto r) { return s.requestTimeShareData(42, r); }, 2040,
                    "time_share_reply",
                    [](const auto& d) {
                        ASSERT_EQ(d.points.size(), 2u);
                        EXPECT_EQ(d.points[1].time, 20230105093100000u);
                        EXPECT_EQ(d.points[1].price, 10750);
                        EXPECT_EQ(d.points[1].avgPrice, 10250);
                        EXPECT_EQ(d.points[1].volume, 2000u);
                        EXPECT_EQ(d.points[1].amount, 25000);
                        EXPECT_EQ(d.points[1].preClose, 10000);
                    }},
        HistoryCase{"PackedBars",
                    [](auto& s, auto r) { return s.requestKlineData(42, {.code = r.code, .callback = r.callback}); },
                    2010, "kline_reply",
                    [](const auto& d) {
                        ASSERT_EQ(d.bars.size(), 2u);
                        EXPECT_EQ(d.bars[0].time, 20230105093000000u);
                        EXPECT_EQ(d.bars[0].low, 9500);
                        EXPECT_EQ(d.bars[0].close, 10500);
                        EXPECT_EQ(d.bars[0].volume, 5000u);
                        EXPECT_EQ(d.bars[0].amount, 15000);
                        EXPECT_EQ(d.bars[1].turnover, 0.5);
                    }},
        HistoryCase{"BarsWithIndicators",
                    [](auto& s, auto r) { return s.requestKlineData(42, {.code = r.code, .callback = r.callback}); },
                    2010, "kline_indicator_reply",
                    [](const auto& d) {
                        // The same question 2010 can be answered in a second form, with indicators
                        // beside the bars, and both forms must fill the same bar fields.
                        ASSERT_EQ(d.bars.size(), 1u);
                        EXPECT_EQ(d.bars[0].time, 20230105093000000u);
                        EXPECT_EQ(d.bars[0].open, 10500);
                        EXPECT_EQ(d.bars[0].amount, 15000);
                        // The series is looked up under 3. Its bar must carry the same time as the
                        // price bar, so that the two can be matched.
                        const IndicatorSeries& series = d.indicators.at(3);
                        ASSERT_EQ(series.bars.size(), 1u);
                        EXPECT_EQ(Gbk(series.bars[0].values.at(0).name), "均线");
                        EXPECT_EQ(series.bars[0].values[0].value, 3.5);
                        EXPECT_EQ(series.lines.front().color, "255,0,0");
                        EXPECT_EQ(series.bars[0].signals.icons.front().type, 4u);
                        EXPECT_EQ(series.bars[0].time, d.bars[0].time);
                    }},
        HistoryCase{"CallAuction", [](auto& s, auto r) { return s.requestCallactionData(42, r); }, 1130,
                    "call_auction_reply",
                    [](const auto& d) {
                        ASSERT_EQ(d.steps.size(), 1u);
                        EXPECT_EQ(d.steps[0].time, 20230105092000000u);
                        EXPECT_EQ(d.steps[0].price, 10250);
                        EXPECT_EQ(d.steps[0].unmatchedVolume, 40u);
                        EXPECT_EQ(d.steps[0].amount, 15000);
                        EXPECT_EQ(d.steps[0].direction, 1);
                    }},
        HistoryCase{"ShortTerm", [](auto& s, auto r) { return s.requestShortTermData(42, {r.callback}); }, 1140,
                    "short_term_reply",
                    [](const auto& d) {
                        ASSERT_EQ(d.events.size(), 3u);
                        // Without a date or milliseconds: 93105 stands for 09:31:05.
                        EXPECT_EQ(d.events[0].time, 93105u);
                        EXPECT_EQ(Gbk(d.events[0].text), "大笔买入");
                        EXPECT_EQ(d.events[0].intValue, 5000);
                        EXPECT_EQ(d.events[1].code, codeOf("000001.SZ"));
                        // The first event brings a whole number and this one a fraction, each in a
                        // field of its own.
                        EXPECT_EQ(d.events[1].doubleValue, 2.5);
                        EXPECT_EQ(d.events[2].type, 9);
                    }}),
    [](const auto& info) { return info.param.name; });

TEST_F(QuoteServerTest, AsksForBarsAsTheServerExpectsIt) {
    connect();
    common::KlineRequest request;
    request.code = codeOf("600000.SH");
    request.end = 20230105150000000;
    request.count = 300;
    request.adjust = 1;
    ASSERT_TRUE(session->requestKlineData(42, request).ok);
    EXPECT_EQ(frameBody(server.wait(2010)), frameBody(frame("kline_indicator_request")));
}

TEST_F(QuoteServerTest, RefusesWhatItCannotAskFor) {
    connect();
    common::TimeShareRequest yesterday = ofToday();
    // On the first of a month this gives day 0, which is no date but still differs from today.
    yesterday.date -= 1;
    EXPECT_EQ(Gbk(session->requestDealTickData(2, yesterday).message), "当前服务器只支持当日分笔成交数据！");
    EXPECT_EQ(Gbk(session->requestCallactionData(2, ofToday("999999.SH")).message), "无效的证券代码");
    EXPECT_FALSE(session->requestCostDistributionData(2, {.code = codeOf("600000.SH"), .dateText = "today"}).ok);
}

TEST_F(QuoteServerTest, SharesOneSubscriptionAmongItsSubscribers) {
    connect();
    session->subscribeDealTick(1, {codeOf("600000.SH"), receiver});
    const std::string asked = server.wait(1060);
    EXPECT_EQ(frameBody(asked), frameBody(frame("subscribe")));
    server.send(frame("push", frameRequest(asked)));
    EXPECT_EQ(receiver->wait().ticks.at(0).price, 10750);

    const auto late = std::make_shared<Receiver>();
    session->subscribeDealTick(5, {codeOf("600000.SH"), late});
    EXPECT_EQ(late->wait().ticks.at(0).price, 10750) << "a late subscriber gets the last push";
    // One push on the line serves both subscribers, each under its own id.
    server.send(frame("push", frameRequest(asked)));
    EXPECT_EQ(receiver->wait().id, 1);
    EXPECT_EQ(late->wait().id, 5);

    // The first to leave must send nothing while the other still listens; the second then causes
    // the single 1070.
    session->unsubscribeDealTick(1);
    session->unsubscribeDealTick(5);
    EXPECT_EQ(frameBody(server.wait(1070)), frameBody(frame("unsubscribe")));
    EXPECT_EQ(server.count(1060), 1);
    EXPECT_EQ(server.count(1070), 1);
}

TEST_F(QuoteServerTest, AsksAgainForARefusedSubscriptionWhenAnotherWantsIt) {
    connect();
    session->subscribeKline(1, {.code = codeOf("600000.SH"), .callback = receiver});
    // In protobuf's encoding this is field 1 with the value 5, which the session has to take as a
    // refusal.
    server.send(makeFrame(2021, frameRequest(server.wait(2020)), "\x08\x05"));
    // Sent behind the refusal on the same line, so its status 9 shows that the refusal has been
    // handled before the next subscription.
    server.send(frame("server_time"));
    ASSERT_TRUE(status->waitFor("9 "));
    session->subscribeKline(3, {.code = codeOf("600000.SH"), .callback = receiver});
    EXPECT_FALSE(server.wait(2020).empty()) << "a later subscriber must not join it in vain";
}

TEST_F(QuoteServerTest, ListsAMixedTableInTheCallersOrder) {
    connect();
    // The reply holds only two of the three, and the stock stands before the index. The rows must
    // still follow this list, with one for each code.
    const std::vector<common::CodeID> listed = {codeOf("000001.SH.index"), codeOf("600519.SH.stock"),
                                                codeOf("600000.SH.stock")};
    common::RTableQuoteSubscribe table{common::SORT_KEEP, common::FieldType_Unsorted, listed, 50, 0, receiver};
    ASSERT_TRUE(session->subscribeRTableQuoteBatch(1, table).ok);
    server.send(frame("list_reply", frameRequest(server.wait(1000))));
    const Receiver::Delivery delivery = receiver->wait();
    ASSERT_EQ(delivery.rows.size(), 3u);
    EXPECT_EQ(delivery.rows[0].latest, 3216000);
    EXPECT_EQ(delivery.rows[0].amplitude, 1);
    EXPECT_EQ(delivery.rows[0].floatMarketValue, 4e13);
    EXPECT_EQ(delivery.rows[0].quoteTime, 20230105100004000u);
    EXPECT_EQ(delivery.rows[1].code, listed[1]);  // not answered: only its code
    EXPECT_EQ(delivery.rows[2].preClose, 10010);  // not 10010.000228881836
    EXPECT_EQ(delivery.rows[2].buyPrice[4], 9000);
    EXPECT_EQ(delivery.rows[2].sellVolume[4], 204u);
    EXPECT_EQ(delivery.rows[2].orderDiff, -1);
    EXPECT_EQ(delivery.rows[2].quoteTime, 20230105100003000u);
    // The quote also reaches the code table, which then knows the previous close and the price
    // limit.
    EXPECT_EQ(codes.property("600000.SH.stock").preClose, 10010);
    EXPECT_EQ(codes.property("600000.SH.stock").limitUpPrice, 11000);
}

TEST_F(QuoteServerTest, AsksTheServerToRankAndPage) {
    connect();
    // The server does the ranking: a block is asked for with message 1040, a list of codes with
    // 1050.
    common::RTableQuoteSubscribe block{1,       common::FieldType_ChangeRate, {codeOf("999006.OTHER.block")}, 20, 1,
                                       receiver};
    ASSERT_TRUE(session->subscribeRTableQuoteBatch(1, block).ok);
    EXPECT_EQ(frameBody(server.wait(1040)), frameBody(frame("block_ranking")));

    common::RTableQuoteSubscribe stocks{
        0, common::FieldType_Latest, {codeOf("600000.SH"), codeOf("000001.SZ")}, 50, 0, receiver};
    ASSERT_TRUE(session->subscribeRTableQuoteBatch(3, stocks).ok);
    const std::string asked = server.wait(1050);
    EXPECT_EQ(frameBody(asked), frameBody(frame("stock_ranking")));
    server.send(frame("ranking_reply", frameRequest(asked)));
    const Receiver::Delivery delivery = receiver->wait();
    EXPECT_EQ(delivery.id, 3);
    ASSERT_EQ(delivery.rows.size(), 1u);
    // This code was not in the list asked for: the rows are taken from the ranking reply and not
    // from the subscription.
    EXPECT_EQ(delivery.rows[0].code, codeOf("510050.SH.fund"));
    EXPECT_EQ(delivery.rows[0].iopv, 2.5);
    EXPECT_EQ(delivery.rows[0].amplitude, 5);

    session->unsubscribeRTableQuoteBatch(3);
    // An answer that is still under way when the subscription ends must reach nobody.
    server.send(frame("ranking_reply", frameRequest(asked)));
    EXPECT_TRUE(receiver->quiet());
}

TEST_F(QuoteServerTest, RepeatsTheAfterHoursQueryUntilItEnds) {
    connect();
    session->subscribeAfterHours(1, {{codeOf("600000.SH"), codeOf("000001.SZ")}, receiver});
    const std::string asked = server.wait(1100);
    // The literal is split because the digits of the code would otherwise join the escape: \2
    // followed by 600 would be read as \260. The length of 20 covers two bytes for the count and
    // nine for each code, and keeps the string from ending at its first byte, a zero.
    EXPECT_EQ(frameBody(asked), std::string("\0\2"
                                            "600000.SH000001.SZ",
                                            20));
    // Unlike a history request, this one stays open after an answer: a second reply under the same
    // number is delivered too.
    for (int answer = 0; answer < 2; ++answer) {
        server.send(frame("after_hours_reply", frameRequest(asked)));
        const Receiver::Delivery delivery = receiver->wait();
        ASSERT_EQ(delivery.afterHours.size(), 1u);
        EXPECT_EQ(delivery.afterHours[0].volume, 400u);
        EXPECT_EQ(delivery.afterHours[0].amount, 4100.5);
    }
    session->unsubscribeAfterHours(1);
    server.send(frame("after_hours_reply", frameRequest(asked)));
    EXPECT_TRUE(receiver->quiet());
}

TEST_F(QuoteServerTest, LogsInAgainAfterALostConnection) {
    connect();
    session->subscribeDealTick(1, {codeOf("600000.SH"), receiver});
    for (int time = 0; time < 20; ++time) {
        server.drop();
        ASSERT_TRUE(status->waitFor("6! 8 0 3 ")) << status->statuses;
        // Without this the next wait would find the old ending and pass before the session has
        // noticed the loss.
        status->forget();
    }
    session->subscribeDealTick(1, {codeOf("600000.SH"), receiver});
    // Takes the question of the first subscription, sent before the losses, so that the next wait
    // needs a new one.
    server.wait(1060);
    EXPECT_FALSE(server.wait(1060).empty()) << "the server has forgotten the subscription and must be told again";
}

TEST_F(QuoteServerTest, TakesTheReferenceDataAsItComes) {
    connect();
    server.send(frame("server_time"));
    ASSERT_TRUE(status->waitFor("9 "));
    long date = 0, time = 0;
    EXPECT_TRUE(TimeHelper::getServerTime(date, time));
    EXPECT_EQ(date, 20230105);
    // This frame makes the session ask with 1170. The two bytes sent as the reply cannot be used,
    // so the statuses have to end with the failures 11 and 3.
    server.send(makeFrame(1181, 0, std::string(20, '\0')));
    EXPECT_FALSE(server.wait(1170).empty());
    server.send(makeFrame(1171, 0, "xx"));
    EXPECT_TRUE(status->waitFor("10 11! 3! "));
}

// Frames with flipped, missing and doubled bytes, but with a checksum that fits: every decoder meets them.
TEST_F(QuoteServerTest, SurvivesDamagedFrames) {
    const char* names[] = {"deal_tick_reply",
                           "time_share_reply",
                           "kline_reply",
                           "push",
                           "list_reply",
                           "call_auction_reply",
                           "after_hours_reply",
                           "short_term_reply",
                           "ranking_reply",
                           "kline_indicator_reply",
                           "error",
                           "holidays",
                           "subscribe_reply",
                           "server_time"};
    google::protobuf::LogSilencer silence;
    // The fixed seed gives the same damage in each run, so that a failure can be repeated.
    std::mt19937 random(7);
    const auto pick = [&](size_t below) { return size_t(random() % below); };
    connect();
    // Both subscriptions exist before the damage starts, so that pushes and after-hours answers
    // have someone to reach.
    session->subscribeDealTick(1, {codeOf("600000.SH"), receiver});
    session->subscribeAfterHours(3, {{codeOf("600000.SH"), codeOf("000001.SZ")}, receiver});
    std::vector<std::string> frames;
    for (const char* name : names)
        frames.push_back(frame(name));
    for (int round = 0; round < 100000; ++round) {
        const std::string& whole = frames[pick(std::size(names))];
        std::string body = frameBody(whole);
        // Changes up to three bytes. An empty body has to be left out, since pick(0) would divide
        // by zero.
        for (size_t damage = pick(4); damage > 0 && !body.empty(); --damage)
            body[pick(body.size())] = static_cast<char>(random());
        // One frame in three is cut to a length between 0 and its full size.
        if (pick(3) == 0)
            body.resize(pick(body.size() + 1));
        int message = frameMessage(whole);
        if (message == 1111 || message == 1191)
            continue;  // clock and holidays of the other tests
        // The request numbers stay between 0 and 7, which gives the frames a chance to meet a
        // question that the session knows.
        std::string damaged = makeFrame(message, int(pick(8)), body);
        if (pick(10) == 0)
            damaged[12] = 1;
        // Goes straight to the session without the socket. Nothing is expected of the deliveries:
        // the test passes if no frame brings the program down.
        session->onData(damaged.data(), static_cast<int>(damaged.size()));
    }
    receiver->quiet(0);
}
