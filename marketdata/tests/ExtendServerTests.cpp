/*
 * Drives an ExtendServer against a ReferenceService and checks what reaches the receivers. The
 * fixture gives the service's address to a new session and then takes over the maintenance timer:
 * poll moves the clock and runs one round of upkeep. A test sets the service's reply before the
 * request or poll meant to fetch it. Answers may arrive later than the call that caused them, so
 * tests block in Receiver::wait or repeat a condition through becomes.
 */
#include "marketdata/services/ExtendServer.h"

#include "common/QuoteRecord.h"
#include "marketdata/connection/QuoteLine.h"
#include "marketdata/tests/QuoteServerFixture.h"
#include "marketdata/tests/ReferenceService.h"
#include "marketdata/tests/RowFigures.h"
#include "platform/testing/TemporaryInstallation.h"

namespace {

const common::CodeID c_index{common::TYPE_INDEX, common::MARKET_EX, "KSV002"};

class Extend : public testing::Test {
protected:
    Extend() {
        common::QuoteServerInfo info;
        info.type = 2;
        info.ip = service.address();
        session = std::make_shared<ExtendServer>(info);
        session->init();
        session->doMaintainTask();
    }
    // Members die after this body, so the session is disconnected and released while the service
    // and code table still live.
    ~Extend() override {
        session->disconnect();
        session->release();
    }
    void poll() {
        SteadyClock::Advance(3000);
        session->doMaintainTask();
    }

    TemporaryInstallation installation;
    FakeCodeTable codes;
    ReferenceService service;
    std::shared_ptr<Receiver> receiver = std::make_shared<Receiver>();
    std::shared_ptr<ExtendServer> session;
};

TEST_F(Extend, ConnectsWithoutAServer) {
    const auto status = std::make_shared<StatusRecorder>();
    session->registerStatusCallBacker(status);
    EXPECT_FALSE(session->isConnect());
    EXPECT_TRUE(session->connect().ok);
    EXPECT_EQ(status->statuses, "2 0 3 ");
    EXPECT_TRUE(session->isSupportCode(c_index, common::QuoteDataType(7)));
    EXPECT_FALSE(session->isSupportCode(c_index, common::QuoteDataType_ShortTerm));
    EXPECT_FALSE(session->isSupportCode(codeOf("600000.SH.stock"), common::QuoteDataType_History));
}

TEST_F(Extend, BarsComeOldestFirst) {
    // The service lists the newest bar first and the delivery must turn that round. Prices come
    // out in thousandths, 10.5 as 10500, the volume 1.5 is rounded to 2, and "9{" is read up to
    // the brace.
    service.set("getKsvValue", R"([{"mlDate":"2023-01-05","time":"15:00","mlOpenPrice":"10.5","mlTotal":"1.5"},
                                   {"mlDate":"2023-01-04","time":"15:00","mlClosePrice":"9{"}])");
    common::KlineRequest request;
    request.code = c_index;
    request.count = 5;
    request.period.type = common::TermType_Quarter;
    request.callback = receiver;
    session->requestKlineData(3, request);
    const Receiver::Delivery delivery = receiver->wait();
    EXPECT_EQ(delivery.id, 3);
    EXPECT_EQ(delivery.result.message, "服务器返回代码[0]，错误信息[]。");
    ASSERT_EQ(delivery.bars.size(), 2u);
    EXPECT_EQ(delivery.bars[0].time, 20230104150000000u);
    // The older bar has no open and takes 10500 from the bar read before it, so members carry over
    // in the service's order, before the bars are turned round.
    EXPECT_EQ(delivery.bars[0].open, 10500) << "a missing member repeats the one before";
    EXPECT_EQ(delivery.bars[0].close, 9000);
    EXPECT_EQ(delivery.bars[1].volume, 2u);
    EXPECT_EQ(service.body("getKsvValue"), R"({"classiCode":"KSV002","endTime":"0000-00-00","limit":5,)"
                                           R"("periodType":"11","startTime":"1990-01-01"})");

    service.set("getKsvValue", R"([{"mlDate":"2023-01-05","time":""},{"mlDate":"2023-01-04","time":""}])");
    session->requestKlineData(4, request);
    const std::vector<common::KlineBar> days = receiver->wait().bars;
    ASSERT_EQ(days.size(), 2u);
    EXPECT_EQ(days[0].time, 20230104000000000u);
    EXPECT_EQ(days[1].time, 20230105000000000u);
}

TEST_F(Extend, AFailureIsTriedThreeTimes) {
    // The replies fail at successive stages: no JSON, no code, a code other than 0, no data, and
    // data whose single row yields nothing.
    const std::pair<const char*, const char*> cases[] = {
        {"<", "json解析失败！\r\n respond----<"},
        {R"({"code":"0"})", "找不到返回码！\r\n respond----{\"code\":\"0\"}"},
        {R"({"code":3,"msg":"x"})", "服务器返回代码[3]，错误信息[x]。"},
        {R"({"code":0})", "找不到数据内容！"},
        {R"({"code":0,"data":{"dataEx":[{"vol":"--"}]}})", "找不到数据内容！"},
    };
    int asked = 0;
    for (const auto& [reply, message] : cases) {
        service.reply("getKsvValueTime", reply);
        session->requestTimeShareData(1, {c_index, 20230105, receiver});
        const common::Result result = receiver->wait().result;
        EXPECT_EQ(result.message, message);
        // The code stays 0 even when the service returned 3; that number shows up in the message.
        EXPECT_EQ(result.code, 0) << message;
        // The count runs on over the cases, so the expected total goes 3, 6, 9, 12, 15.
        EXPECT_EQ(service.count("getKsvValueTime"), asked += 3);
    }
}

TEST_F(Extend, TheCaptionNamesTheServiceWhileItsAnswersStayOut) {
    const auto ask = [this] {
        session->requestDealTickData(1, {c_index, 20230105, receiver});
        receiver->wait();
    };
    const auto isNamed = [] { return IQuoteLine::instance()->getTrouble().Find("趋势转折行情") >= 0; };
    // The line is shared beyond this test, so entry 77 goes back to Away at the end.
    QuoteLine::shared().set(77, IQuoteLine::Ready);
    // Trouble starts with the first ask, and 4000 later it is still too early for the caption.
    // After 20000 more it has lasted 24000, yet it takes another ask to bring the name up.
    for (const int pause : {0, 4000}) {
        SteadyClock::Advance(pause);
        ask();
        EXPECT_FALSE(isNamed()) << "it may be well at once";
    }
    SteadyClock::Advance(20000);
    EXPECT_FALSE(isNamed()) << "nobody has asked since";
    ask();
    EXPECT_TRUE(isNamed());
    service.set("getKsvTransDetail", "[]");
    ask();
    EXPECT_FALSE(isNamed());
    service.set("getKsvTransDetail", "");
    ask();
    // This trouble began with the ask just before; a gap of over a minute must not make the next
    // failure count as a fresh start.
    SteadyClock::Advance(61000);
    ask();
    EXPECT_TRUE(isNamed()) << "nobody but the warnings may ask, once a minute";
    QuoteLine::shared().set(77, IQuoteLine::Away);
}

TEST_F(Extend, PollsPushOnlyWhatIsNew) {
    // Makes one tick per character, with that character as its time: "12" gives ticks at 1 and 2.
    const auto ticks = [this](const char* times) {
        std::string data = "[";
        for (const char* at = times; *at; ++at)
            data += std::string(at == times ? "" : ",") + R"({"td_datetime":")" + *at + R"(","vol":150,"amt":2})";
        service.set("getKsvTransDetail", data + "]");
    };
    ticks("12");
    session->subscribeDealTick(1, {c_index, receiver});
    poll();
    // A new subscriber gets just the newest tick, 2, and not the older one.
    EXPECT_EQ(receiver->wait().ticks.at(0).time, 2u);
    EXPECT_TRUE(receiver->quiet(20));
    ticks("1234");
    poll();
    EXPECT_EQ(receiver->wait().ticks.at(0).time, 3u);
    EXPECT_EQ(receiver->wait().ticks.at(0).time, 4u);
    session->subscribeDealTick(2, {c_index, receiver});
    // No poll is needed here: the last known tick comes at once under the new id, its volume 150
    // turned into 1.5.
    const Receiver::Delivery last = receiver->wait();
    EXPECT_EQ(last.id, 2);
    EXPECT_EQ(last.ticks.at(0).volume, 1.5);
    session->disconnect();

    session->subscribeTimeShare(5, {c_index, receiver});
    for (const char* price : {"1", "2"}) {
        service.set("getKsvValueTime", std::string(R"({"mlDate":"2023-01-05","dataEx":[{"time":"09:31"},)") +
                                           R"({"time":"09:32","vol":"1999","mlatestIndex":")" + price + "\"}]}");
        // An answer may come after its poll has returned, so polling goes on until something
        // arrives. quiet leaves the delivery in the queue for the wait below.
        ASSERT_TRUE(becomes([this] {
            poll();
            return !receiver->quiet(10);
        }));
        const Receiver::Delivery minute = receiver->wait();
        EXPECT_EQ(minute.points.at(0).time, 20230105093200000u);
        // Volume is cut here and not rounded: 1999 / 100 gives 19.
        EXPECT_EQ(minute.points.at(0).volume, 19u);
    }
}

// Views hear by this kind of receiver when they have to ask again.
struct BarReceiver : common::QuoteReceiver {
    void onQuote(int, const common::Result&, common::QuoteRecord& record) override {
        const std::lock_guard lock(mutex);
        // The day is cut out of the stamp: 20230104000000000 / 1000000000 is 20230104, and % 100
        // leaves 4. With a close of 11000 the bar is noted as "4:11 ".
        if (const auto* pushed = std::get_if<common::PushedBar>(&record))
            heard += std::to_string(pushed->bar.time / 1000000000 % 100) + ":" +
                     std::to_string(int(pushed->bar.close / 1000)) + " ";
        else if (std::holds_alternative<common::HistoryDue>(record))
            heard += "due ";
    }
    std::mutex mutex;
    std::string heard;
};

TEST_F(Extend, BarsRunAndBeginWithTheDay) {
    const auto bars = std::make_shared<BarReceiver>();
    session->subscribeKline(4, {{1, common::TermType_Day}, c_index, bars});
    const auto day = [](int day, int close) {
        return R"({"mlDate":"2023-01-0)" + std::to_string(day) + R"(","time":"","mlClosePrice":")" +
               std::to_string(close) + "\"}";
    };
    // A changed close of the running day is pushed, and a new day brings the finished one along,
    // 4:13 before 5:14. When the reply jumps from day 5 to days 8 and 9, the last known day is in
    // neither bar, so due comes first.
    const std::tuple<std::string, std::string, const char*> polls[] = {
        {day(4, 11), day(3, 10), "3:10 4:11 "}, {day(4, 12), day(3, 10), "3:10 4:12 "},
        {day(5, 14), day(4, 13), "4:13 5:14 "}, {day(9, 16), day(8, 15), "due 8:15 9:16 "},  // days without the service
        {day(9, 17), day(8, 15), "8:15 9:17 "},
    };
    for (const auto& [newest, before, heard] : polls) {
        service.set("getKsvValue", "[" + newest + "," + before + "]");
        EXPECT_TRUE(becomes([&] {
            poll();
            const std::lock_guard lock(bars->mutex);
            return bars->heard.find(heard) != std::string::npos;  // polls may repeat it
        })) << heard;
    }
    session->unsubscribeKline(4);
}

TEST_F(Extend, BarsThatCameWhileTheServiceWasAwayFromTheFirstSecondAreDue) {
    const auto bars = std::make_shared<BarReceiver>();
    session->subscribeKline(4, {{1, common::TermType_Day}, c_index, bars});
    poll();
    // All three tries must have failed before the bars are set, or a late one would fetch them.
    ASSERT_TRUE(becomes([this] { return service.count("getKsvValue") == 3; })) << "each question is tried three times";
    // Dates in 2999 lie after the day of the test run, so these bars count as new. They have no
    // close, hence the 0.
    service.set("getKsvValue", R"([{"mlDate":"2999-01-09","time":""},{"mlDate":"2999-01-08","time":""}])");
    EXPECT_TRUE(becomes([&] {
        poll();
        const std::lock_guard lock(bars->mutex);
        return bars->heard.starts_with("due 8:0 9:0 ");
    }));
}

TEST_F(Extend, ATableIsAnsweredAtOnce) {
    service.set("getKsvValuePrice",
                R"({"date_time":"2023-01-05 10:00:01","vol":150,"latest_index":3000.5,"open_index":3,"high_index":4,
                    "low_index":5,"last_close":6,"trans_amt":7,"chg":8,"chg_ratio":9,"turnover_ratio":10,"rangepct":11,
                    "total_mv":12,"float_market_value":13,"rising_number_households":14,"drop_number":15,
                    "ping_family_number":16})");
    // Subscribing alone must fetch the row; no poll runs before the wait.
    session->subscribeRTableQuoteBatch(8, {.codes = {c_index}, .callback = receiver});
    const Receiver::Delivery delivery = receiver->wait();
    EXPECT_EQ(delivery.id, 8);
    ASSERT_EQ(delivery.rows.size(), 1u);
    EXPECT_EQ(FiguresOf(delivery.rows[0]), (Figures{{"quoteTime", 20230105100001000},
                                                    {"volume", 2},
                                                    {"latest", 3000.5},
                                                    {"open", 3},
                                                    {"high", 4},
                                                    {"low", 5},
                                                    {"preClose", 6},
                                                    {"amount", 7},
                                                    {"change", 8},
                                                    {"changeRate", 9},
                                                    {"turnoverRate", 10},
                                                    {"amplitude", 11},
                                                    {"totalMarketValue", 12},
                                                    {"floatMarketValue", 13},
                                                    {"upCount", 14},
                                                    {"downCount", 15},
                                                    {"flatCount", 16}}));

    service.set("getKsvValuePrice", "null");
    // Three more requests mean that one whole question has failed, and nothing may be pushed for
    // it.
    const int asked = service.count("getKsvValuePrice");
    EXPECT_TRUE(becomes([&] {
        poll();
        return service.count("getKsvValuePrice") >= asked + 3;
    }));
    EXPECT_TRUE(receiver->quiet(20)) << "the figures stay";
}

}  // namespace
