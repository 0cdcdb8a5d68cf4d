#include <future>

#include "marketdata/proto/indicators.pb.h"
#include "marketdata/tests/QuoteServerFixture.h"
#include "platform/testing/PrintGbk.h"

// The snapshot of the index and that of the stock, as tests/frames has them.
static std::string indexSnapshot(size_t size) {
    // The index starts at byte 243: two leading bytes, two before the stock, the 237 of the stock
    // and two before the index. A smaller size leaves out the end of the snapshot.
    return frameBody(frame("list_reply")).substr(2 + 2 + 237 + 2, size);
}
static std::string stockSnapshot() {
    return frameBody(frame("list_reply")).substr(2 + 2, 237);
}

static common::RTableQuoteSubscribe tableOf(const char* code, std::shared_ptr<Receiver> receiver) {
    return {common::SORT_KEEP, common::FieldType_Unsorted, {codeOf(code)}, 10, 0, receiver};
}

// Servers differ in the length of a pushed index; the record behind it has to be found either way.
TEST_F(QuoteServerTest, FindsTheRecordBehindAPushedIndex) {
    connect();
    session->subscribeRTableQuoteBatch(1, tableOf("000001.SH.index", receiver));
    session->subscribeRTableQuoteBatch(3, tableOf("600000.SH.stock", receiver));
    EXPECT_EQ(receiver->wait().rows.at(0).latest, 0) << "only the code until the first push";
    EXPECT_EQ(receiver->wait().rows.at(0).latest, 0);
    // The first delivery comes once more when a push has overtaken it.
    const auto arrives = [&](int id, int64_t latest, uint64_t time) {
        for (;;) {
            const Receiver::Delivery delivery = receiver->wait();
            // A delivery with the id -1 ends the search; without this the loop would go on for
            // ever when the expected row does not come.
            if (delivery.id == -1)
                return false;
            const common::TableQuote& row = delivery.rows.at(0);
            if (delivery.id == id && row.latest == latest && (id == 3 || row.quoteTime == time))
                return true;
        }
    };
    // Without its last four bytes the index has no usable time, expected as 0, and the stock
    // behind it must still be read from its right place.
    for (const size_t size : {185, 181}) {
        // Three records, each of a code, a two-byte type and a snapshot. The first, 600519.SH, has
        // no subscriber and must be stepped over. The lengths are given because the strings begin
        // with a zero byte.
        server.send(makeFrame(1080, 0,
                              std::string("\0\3", 2) + "600519.SH" + std::string("\0\1", 2) + stockSnapshot() +
                                  "000001.SH" + std::string("\0\0", 2) + indexSnapshot(size) + "600000.SH" +
                                  std::string("\0\1", 2) + stockSnapshot()));
        EXPECT_TRUE(arrives(1, 3216000, size == 185 ? 20230105100004000u : 0u)) << size;
        EXPECT_TRUE(arrives(3, 10250, 0)) << size;
    }
    const auto late = std::make_shared<Receiver>();
    session->subscribeRTableQuoteBatch(5, tableOf("600000.SH.stock", late));
    // No push follows this subscription, so the price comes from one received before.
    EXPECT_EQ(late->wait().rows.at(0).latest, 10250);
}

TEST(LastQuotes, APushThatOvertakesADeliveryIsTheLastWord) {
    PendingLastQuotes pending;
    std::atomic<int> known{1}, seen{0}, deliveries{0};
    std::promise<void> taken, pushed;
    // Runs on another thread than the test. The first run reads 1, reports that and waits for the
    // push; a later run reads 2 and must skip the promises, which can be set only once.
    pending.add(7, [&] {
        const int newest = known;
        if (newest == 1) {
            taken.set_value();
            pushed.get_future().wait();
        }
        seen = newest;
        ++deliveries;
    });
    taken.get_future().wait();
    known = 2;
    // The first run has already read 1 and will still write it over the 2 set below. So
    // withdrawing must lead to a second run, which reads 2 and leaves that as the last value.
    pending.withdraw(7);
    seen = 2;
    pushed.set_value();
    EXPECT_TRUE(becomes([&] { return deliveries == 2; }));
    EXPECT_EQ(seen, 2);
}

TEST_F(QuoteServerTest, DeliversTheLastBarOfAPushToEverySubscriber) {
    connect();
    const common::KlineSubscribe twoHours{
        .period = {1, common::TermType_Minute120}, .code = codeOf("600000.SH"), .callback = receiver, .adjust = 2};
    session->subscribeKline(1, twoHours);
    session->subscribeKline(3, twoHours);
    const std::string asked = server.wait(2020);
    hqtcp::SubscribeKlineIndexReq subscription;
    ASSERT_TRUE(subscription.ParseFromString(frameBody(asked)));
    EXPECT_EQ(subscription.level(), hqtcp::MINIUTE120);
    EXPECT_EQ(subscription.fqtype(), hqtcp::HFQ);

    hqtcp::PushKlineIndexRsp push;
    for (const int time : {930, 1300}) {
        hqtcp::KlineRecord* bar = push.add_kline();
        bar->set_date(20230105);
        bar->set_time(time);
        bar->set_close(10.01f);
    }
    server.send(makeFrame(2022, frameRequest(asked), push.SerializeAsString()));
    for (const int id : {1, 3}) {
        const Receiver::Delivery delivery = receiver->wait();
        EXPECT_EQ(delivery.id, id);
        EXPECT_EQ(delivery.bars.at(0).time, 20230105130000000u);
        // 10.01f is a little more than 10.01 and has to come out as exactly 10010, from the later
        // of the two bars.
        EXPECT_EQ(delivery.bars[0].close, 10010);
    }
    const auto late = std::make_shared<Receiver>();
    // Period 16 has to find the same subscription as twoHours, so that no second question 2020
    // goes out.
    session->subscribeKline(5, {.period = {1, 16}, .code = codeOf("600000.SH"), .callback = late, .adjust = 2});
    EXPECT_EQ(late->wait().bars.at(0).time, 20230105130000000u);
    EXPECT_EQ(server.count(2020), 1);
}

TEST_F(QuoteServerTest, AsksForTheCostDistributionUnderTheCallersId) {
    connect();
    ASSERT_TRUE(session
                    ->requestCostDistributionData(42, {.code = codeOf("600000.SH"),
                                                       .period = 8,
                                                       .dateText = "2023-01-05",
                                                       .timeText = "930",
                                                       .adjustText = "h",
                                                       .callback = receiver})
                    .ok);
    const std::string asked = server.wait(4000);
    EXPECT_EQ(frameRequest(asked), 42);
    hqtcp::CmfbByDateReq request;
    ASSERT_TRUE(request.ParseFromString(frameBody(asked)));
    EXPECT_EQ(request.date(), 20230105u);
    EXPECT_EQ(request.time(), 930u);
    EXPECT_EQ(request.level(), hqtcp::YEAR);
    EXPECT_EQ(request.fqtype(), hqtcp::HFQ);
    // Parsing this question replaces the first one in request. Its time of -1 is sent back further
    // down, where it must give an empty minTime instead of a clock time.
    session->requestCostDistributionData(43, {.dateText = "2023-01-05", .timeText = "-1", .callback = receiver});
    ASSERT_TRUE(request.ParseFromString(frameBody(server.wait(4000))));
    EXPECT_EQ(static_cast<int32_t>(request.time()), -1) << "a whole day has none";

    hqtcp::CmfbByDateRsp reply;
    reply.mutable_chouma()->set_date(20230105);
    reply.mutable_chouma()->set_time(930);
    reply.mutable_chouma()->set_percent90upcost(12.5);
    reply.mutable_chouma()->add_list()->set_price(10.5);
    server.send(makeFrame(4001, 42, reply.SerializeAsString()));
    const common::CostDistribution cost = receiver->wait().cost;
    EXPECT_EQ(cost.tdDate, "20230105");
    EXPECT_EQ(cost.minTime, "09:30");
    EXPECT_EQ(cost.max90, 12.5);
    EXPECT_EQ(cost.list.at(0).price, 10.5);
    reply.mutable_chouma()->set_time(request.time());
    server.send(makeFrame(4001, 43, reply.SerializeAsString()));
    EXPECT_EQ(receiver->wait().cost.minTime, "");
}

TEST_F(QuoteServerTest, HandsOnTheServersOwnRefusal) {
    connect();
    ASSERT_TRUE(session->requestKlineData(42, {.code = codeOf("600000.SH"), .callback = receiver}).ok);
    hqtcp::KlineIndexRsp reply;
    reply.set_code(17);
    // The text leaves the server as UTF-8 and is compared through Gbk once it has arrived.
    reply.set_msg(u8"没有权限");
    server.send(makeFrame(2011, frameRequest(server.wait(2010)), reply.SerializeAsString()));
    const Receiver::Delivery delivery = receiver->wait();
    EXPECT_FALSE(delivery.result.ok);
    EXPECT_EQ(delivery.result.code, 17);
    EXPECT_EQ(Gbk(delivery.result.message), "没有权限");
}
