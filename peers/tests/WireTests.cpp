/*
 * Checks the binary protocol in two steps. First, bodies built with the record writers are packed
 * and compared with messages written by hand, which pins the layout down byte for byte. Then those
 * messages are sent to running quote and block servers, whose answers, pushes and faults on
 * command are checked. A client has to log in before it asks for data, and the login itself sets
 * off pushes that a test must read past before it expects an answer.
 */
#include <gtest/gtest.h>
#include <zlib.h>

#include "marketdata/proto/block.pb.h"
#include "marketdata/proto/indicators.pb.h"
#include "peers/quote/Records.h"
#include "peers/tests/Client.h"

using namespace peers;

// Five levels a quarter apart: buying from 10 down to 9, selling from 10.25 up to 11.25. Quarters
// are exact in binary, so no rounding can blur the comparison of bytes.
static void FillOrders(Quote& quote) {
    for (int i = 0; i < 5; ++i) {
        quote.buyPrice[i] = 10 - 0.25 * i;
        quote.sellPrice[i] = 10.25 + 0.25 * i;
        quote.buyVolume[i] = 100 + static_cast<uint32_t>(i);
        quote.sellVolume[i] = 200 + static_cast<uint32_t>(i);
    }
}

static std::string StockAndIndex() {
    Quote stock{.time = 20230105100003000,
                .preClose = 10.01,
                .limitUp = 11,
                .limitDown = 9,
                .open = 10.125,
                .high = 10.5,
                .low = 9.75,
                .latest = 10.25,
                .lastVolume = 7,
                .volume = 123456,
                .outer = 1001,
                .inner = 1002,
                .amount = 1234567.5,
                .average = 10.0625,
                .change = 0.25,
                .changeRate = 2.5,
                .amplitude = 7.5,
                .totalBuy = 5001,
                .totalSell = 5002,
                .orderRatio = -12.5,
                .orderDiff = -1,
                .volumeRatio = 1.25,
                .turnover = 0.75,
                .riseSpeed = 0.125,
                .pe = 15.5,
                .pb = 1.5,
                .totalValue = 2e9,
                .floatValue = 1e9};
    FillOrders(stock);
    const Quote index{.time = 20230105100004000,
                      .preClose = 3200,
                      .open = 3208,
                      .high = 3232,
                      .low = 3200,
                      .latest = 3216,
                      .volume = 99,
                      .outer = 11,
                      .inner = 12,
                      .amount = 1e11,
                      .change = 16,
                      .changeRate = 0.5,
                      .totalBuy = 13,
                      .totalSell = 14,
                      .orderRatio = 1.5,
                      .orderDiff = 2,
                      .volumeRatio = 1.125,
                      .turnover = 0.25,
                      .totalValue = 5e13,
                      .floatValue = 4e13,
                      .up = 1200,
                      .down = 700,
                      .flat = 100};
    // The number ahead of each snapshot is 1 for the stock and 0 for the index, whose record is
    // shorter: 185 bytes against 237.
    BytesOut body;
    body.U16(2).U16(1);
    WriteSnapshot(body, {.kind = Kind::Stock, .code = "600000", .market = "SH"}, stock);
    body.U16(0);
    WriteSnapshot(body, {.kind = Kind::Index, .code = "000001", .market = "SH"}, index);
    std::string bytes = body.Take();
    // The index record starts at 2 + 2 + 237 + 2 = 243, so this sets its byte 54. WriteSnapshot
    // gets no value for it, and the packed frame would differ from the hand-written one without
    // it.
    bytes[2 + 2 + 237 + 2 + 53 + 1] = 30;  // a number that nobody reads
    return bytes;
}

static std::string Trades() {
    BytesOut body;
    // Nine bytes of code and a count of two bytes come first, 11 in all, then 24 bytes per trade.
    // Second 34200 of the day is 9:30:00.
    body.Text("600000.SH", 9).U16(2);
    WriteTick(body, 20230105, {.second = 34200, .price = 10.25, .volume = 300, .direction = 0, .count = 2});
    WriteTick(body, 20230105, {.second = 34203, .price = 10.5, .volume = 100, .direction = 1, .count = 1});
    return body.Take();
}

static std::string AuctionBody() {
    BytesOut body;
    body.Text("600000.SH", 9).U16(1);
    WriteAuction(body, {20230105092000000, 10.25, 300, 40, 15000, 2});
    return body.Take();
}

static std::string BarsBody() {
    BytesOut body;
    body.Text("600000.SH", 9).U16(2);
    WriteBar(body, {20230105, 930, 10, 11, 9.5, 10.5, 5000, 15000}, 2000000);
    WriteBar(body, {20230105, 931, 10.5, 10.75, 10.25, 10.25, 6000, 25000}, 1200000);
    return body.Take();
}

static std::string MinutesBody() {
    BytesOut body;
    body.Text("600000.SH", 9).U64(20230105).F32(10).U16(2);
    // The figures need not agree with each other: 12500 / 1000 is 12.5, while the average given is
    // 10.25.
    WriteMinute(body, {.time = 930, .close = 10.5, .volume = 1000, .amount = 12500, .average = 10.25});
    WriteMinute(body, {.time = 931, .close = 10.75, .volume = 2000, .amount = 25000, .average = 10.25});
    return body.Take();
}

TEST(Wire, FramesAreThoseWrittenByHand) {
    // Each frame is given as message number, request number and body.
    const struct {
        const char* name;
        Frame frame;
    } cases[] = {
        {"list_reply", {1001, 12, StockAndIndex()}},
        {"deal_tick_reply", {1011, 7, Trades()}},
        {"call_auction_reply", {1131, 15, AuctionBody()}},
        {"kline_reply", {1031, 9, BarsBody()}},
        {"time_share_reply", {1023, 8, MinutesBody()}},
        {"error", {130, 7, BytesOut().U16(403).Text("123456789012345678901234567890", 30).Take()}},
        {"heartbeat", {120, 0, ""}},
        {"login_reply", {101, 1, BytesOut().U16(0).Take()}},
    };
    for (const auto& one : cases)
        EXPECT_EQ(Pack(one.frame), HandWritten(one.name)) << one.name;
}

TEST(Wire, ACompressedBodyIsTheOneWrittenByHand) {
    Quote fund{.time = 20230105100005000,
               .preClose = 2.5,
               .limitUp = 2.75,
               .limitDown = 2.25,
               .open = 2.5,
               .high = 2.625,
               .low = 2.5,
               .latest = 2.5625,
               .lastVolume = 3,
               .volume = 23,
               .outer = 21,
               .inner = 22,
               .amount = 24.5,
               .average = 2.53125,
               .change = 0.0625,
               .changeRate = 2.5,
               .amplitude = 5,
               .totalBuy = 25,
               .totalSell = 26,
               .orderRatio = 27.5,
               .orderDiff = 28,
               .volumeRatio = 1.5,
               .riseSpeed = 0.5,
               .iopv = 2.5};
    FillOrders(fund);
    BytesOut body;
    body.U16(2).U16(1);
    WriteSnapshot(body, {.kind = Kind::Fund, .code = "510050", .market = "SH"}, fund);
    const std::string plain = body.Take();
    // Different compressors may pack the same text into different bytes, so both messages are
    // unpacked and compared with the plain body instead of with each other.
    for (const std::string& bytes : {Pack({1051, 14, plain}, true), HandWritten("ranking_reply")}) {
        EXPECT_EQ(bytes[12], 1);
        std::string unzipped(plain.size(), '\0');
        // Goes in as the room in the buffer and comes back as the length unpacked.
        uLongf size = unzipped.size();
        // The packed body lies between 17 bytes in front and 4 behind, hence the offset of 17 and
        // the length less 21.
        uncompress(reinterpret_cast<Bytef*>(unzipped.data()), &size, reinterpret_cast<const Bytef*>(bytes.data() + 17),
                   bytes.size() - 21);
        EXPECT_EQ(unzipped, plain);
    }
}

TEST(Wire, ABrokenStreamIsGivenUp) {
    std::string bytes = HandWritten("login");
    bytes[30] ^= 1;
    FrameReader reader;
    Frame frame;
    reader.Add(bytes);
    // A whole, correct message follows the broken one and must not be delivered either: after a
    // wrong checksum the reader does not look for a new beginning.
    reader.Add(HandWritten("heartbeat"));
    EXPECT_FALSE(reader.Next(frame));
    EXPECT_EQ(reader.Error(), "wrong checksum of message 100");
}

TEST(QuoteServer, AnswersTheRequestsWrittenByHand) {
    RunningPeers running;
    TestClient client(running.Ports().quote);
    // Numbers are sent high byte first: 01 91 is 256 + 145 = 401.
    EXPECT_EQ(client.Ask(HandWritten("deal_tick_request"), 130).body.substr(0, 2), "\x01\x91")
        << "asked before the login";
    EXPECT_EQ(client.Ask(HandWritten("login"), 101).body, std::string(2, '\0'));
    // These three arrive unasked after the login, in this order, and have to be taken before the
    // next answers.
    EXPECT_EQ(client.Next().message, 1111);
    EXPECT_EQ(client.Next().message, 1191);
    EXPECT_EQ(client.Next().message, 1181);
    // The least body size is counted from the records: two snapshots in a ranking make 4 + 2 * 237
    // = 478 bytes, and 1000 trades make 11 + 1000 * 24 = 24011.
    const struct {
        const char* request;
        int answer;
        unsigned id;
        size_t least;
    } cases[] = {
        {"list_request", 1001, 12, 2 + 2 + 237 + 2 + 185}, {"stock_ranking", 1051, 14, 4 + 2 * 237},
        {"block_ranking", 1041, 13, 4 + 20 * 237},         {"deal_tick_request", 1011, 7, 11 + 1000 * 24},
        {"kline_indicator_request", 2011, 18, 300 * 40},   {"subscribe", 1061, 10, 2},
    };
    for (const auto& one : cases) {
        const Frame answer = client.Ask(HandWritten(one.request), one.answer);
        EXPECT_EQ(answer.request, one.id) << one.request;
        EXPECT_GE(answer.body.size(), one.least) << one.request;
    }
    // A push carries the request number of the subscription it belongs to, here 10.
    EXPECT_EQ(client.Wait(1080).request, 10u);
    EXPECT_EQ(running.Command("subscriptions"), "1");
    client.Ask(HandWritten("unsubscribe"), 1071);
    EXPECT_EQ(running.Command("subscriptions"), "0");
    EXPECT_EQ(client.Ask(HandWritten("logout"), 111).message, 111);
    EXPECT_EQ(client.Next().message, 0) << "the connection goes on";
}

TEST(QuoteServer, TellsThePreviousClosesOfEachDay) {
    RunningPeers running;
    TestClient client(running.Ports().quote);
    const std::string first = client.Ask(HandWritten("login"), 1181).body;
    // 1440 minutes are one day, so the closes are pushed again on the standing connection: of the
    // same length, but with new prices. A client that logs in afterwards must get the same ones.
    running.Command("skip 1440");
    const std::string next = client.Wait(1181).body;
    EXPECT_EQ(next.size(), first.size());
    EXPECT_NE(next, first);
    EXPECT_EQ(TestClient(running.Ports().quote).Ask(HandWritten("login"), 1181).body, next);
}

TEST(QuoteServer, TellsTheLastQuoteAfterTheClose) {
    RunningPeers running;
    TestClient client(running.Ports().quote);
    client.Ask(HandWritten("login"), 1181);
    client.Ask(Pack({1060, 1, BytesOut().Text("600000.SH", 9).U16(0).Take()}), 1061);
    client.Wait(1080);
    running.Command("skip 360");
    uint64_t time = 0;
    // Pushes from before the skip may still be waiting, so reading goes on until one is stamped
    // 15:00 or later. Message 0 means that none came and ends the loop as well.
    for (Frame push; time < 20240619150000000 && (push = client.Wait(1080)).message;) {
        BytesIn end(std::string_view(push.body).substr(push.body.size() - 8));
        // The stamp is the last eight bytes, high half first. It is widened before the shift,
        // since shifting 32 bits by 32 is undefined, and the halves are read in separate
        // statements to fix their order.
        time = uint64_t{end.U32()} << 32;
        time |= end.U32();
    }
    EXPECT_GE(time, 20240619150000000u);
}

TEST(QuoteServer, DoesWrongOnCommand) {
    RunningPeers running;
    EXPECT_EQ(running.Command("quote refuse-login 5"), "ok");
    // The length is given because the text begins with a zero byte, at which a plain C string
    // would end.
    EXPECT_EQ(TestClient(running.Ports().quote).Ask(HandWritten("login"), 101).body, std::string("\0\5", 2));
    EXPECT_EQ(running.Command("well"), "ok");
    const std::string request = HandWritten("list_request");

    TestClient client(running.Ports().quote);
    // Waiting for 1181 takes the pushes of the login off the connection, so that Next below sees
    // the answers alone.
    client.Ask(HandWritten("login"), 1181);
    running.Command("copies 2");
    client.Send(request);
    EXPECT_EQ(client.Next().message, 1001);
    EXPECT_EQ(client.Next().message, 1001);
    running.Command("copies 1");
    running.Command("swap 1");
    // Both requests go out together, and the answer to the second must come first.
    client.Send(request + HandWritten("stock_ranking"));
    EXPECT_EQ(client.Next().message, 1051);
    EXPECT_EQ(client.Next().message, 1001);
    running.Command("well");
    running.Command("split 100");
    // However the reply is split on its way, the body must arrive whole: 428 bytes.
    EXPECT_EQ(client.Ask(request, 1001).body.size(), 2u + 2 + 237 + 2 + 185);
    running.Command("quote refuse-requests 403");
    EXPECT_EQ(client.Ask(request, 130).body.substr(0, 2), "\x01\x93");
    running.Command("well");
    running.Command("damage 1");
    EXPECT_EQ(client.Ask(request, 1001).message, 0);

    TestClient dropped(running.Ports().quote);
    EXPECT_EQ(dropped.Ask(HandWritten("login"), 101).message, 101);
    // The two commands differ: close turns new connections away, and drop ends those that stand.
    // The checks below need both.
    EXPECT_EQ(running.Command("quote close"), "ok");
    EXPECT_EQ(running.Command("quote drop"), "ok");
    EXPECT_EQ(dropped.Wait(1).message, 0);
    EXPECT_THROW(TestClient(running.Ports().quote), std::runtime_error);
    EXPECT_EQ(running.Command("quote open"), "ok");
    // The construction is the check, as it throws while the port is closed.
    TestClient again(running.Ports().quote);
    EXPECT_EQ(running.Command("fly"), "error: unknown command");
}

TEST(BlockServer, RanksAndPushes) {
    RunningPeers running;
    TestClient client(running.Ports().block);
    blockhqtcp::LoginReq login;
    login.set_userid("u");
    login.set_token(std::string(32, 'x'));
    client.Ask(Pack({100, 1, login.SerializeAsString(), true}), 101);
    blockhqtcp::SortReq sort;
    sort.set_category(blockhqtcp::HANGYE);
    sort.set_sortupdown(blockhqtcp::UP2DOWN);
    sort.set_sorttype(blockhqtcp::ZHANGFU);
    sort.mutable_page()->set_page(2);
    sort.mutable_page()->set_pagesize(10);
    blockhqtcp::SortRsp page;
    ASSERT_TRUE(page.ParseFromString(client.Ask(Pack({1000, 2, sort.SerializeAsString(), true}), 1001).body));
    ASSERT_EQ(page.records_size(), 10);
    // The total counts the whole category, not the page: 45 records, of which 10 are returned.
    EXPECT_EQ(page.page().total(), 45);
    for (int i = 1; i < 10; ++i)
        EXPECT_GE(page.records(i - 1).pxchangerate(), page.records(i).pxchangerate());

    blockhqtcp::SubscribeIndexReq subscribe;
    subscribe.set_code(page.records(0).code());
    subscribe.set_type(blockhqtcp::KLINE);
    subscribe.set_period(blockhqtcp::DAY);
    blockhqtcp::PushKLineIndexRsp push;
    // The first push is awaited directly and must bear the subscription's request number, 9.
    const Frame pushed = client.Ask(Pack({2020, 9, subscribe.SerializeAsString(), true}), 2021);
    ASSERT_TRUE(push.ParseFromString(pushed.body));
    EXPECT_EQ(pushed.request, 9u);
    const float close = page.records(0).close();  // prices may have moved since
    EXPECT_NEAR(push.records(0).close(), close, close * 0.01);
}
