/*
 * Runs a SystemBlockServer session against a ServerStandIn over a real socket. A test calls the
 * session, takes the frame that this sends from server.wait(), checks its protobuf body and
 * replies under the same request id; the result then comes out of receiver. Except for logins the
 * server answers nothing by itself, so each test decides what comes back and when. Prices go out
 * as plain floats and are delivered in thousandths, which is why 7.5 is expected as 7500.
 */
#include "marketdata/services/SystemBlockServer.h"

#include "marketdata/tests/QuoteServerFixture.h"
#include "outside/sharedon/Convert.h"

namespace {

using namespace blockhqtcp;

// ASSERT needs a function that returns void, so failures are recorded with EXPECT and the caller
// goes on with whatever was parsed. An empty frame means that wait() ran out of time.
template <class Message>
Message bodyOf(const std::string& sent) {
    Message message;
    EXPECT_FALSE(sent.empty());
    EXPECT_TRUE(message.ParseFromString(frameBody(sent)));
    return message;
}

// Holds a session that is initialised but not connected, so a test can still change loginReply or
// look at the state before the login. Subscriptions are to be made after connect().
class BlockServer : public testing::Test {
protected:
    BlockServer() {
        TimeLimits::Get().socketRetry = 10;
        // Runs on the server's thread and reads loginReply when the login arrives, not when this
        // is set. An empty string sends nothing, which leaves the other requests open until the
        // test replies.
        server.answer = [this](const std::string& asked) {
            return frameMessage(asked) == MSGID_LOGIN_REQ ? makeFrame(101, frameRequest(asked), loginReply) : "";
        };
        common::QuoteServerInfo info;
        info.type = 1;
        info.ip = "127.0.0.1";
        info.port = server.port();
        session = std::make_shared<SystemBlockServer>(info);
        session->registerStatusCallBacker(status);
        session->init();
    }
    ~BlockServer() override {
        // The session is shut down while server, codes and receiver still exist.
        session->disconnect();
        session->release();
    }
    void connect() {
        ASSERT_TRUE(session->connect().ok);
        // Waits until the login is through, since a subscription made earlier is refused as still
        // initialising. A failed ASSERT leaves just this helper, not the test that called it.
        ASSERT_TRUE(status->waitFor("0 3 "));
    }
    void send(int message, int requestId, const google::protobuf::MessageLite& body) {
        server.send(makeFrame(message, requestId, body.SerializeAsString()));
    }
    common::RTableQuoteSubscribe table(std::vector<common::CodeID> codes) {
        common::RTableQuoteSubscribe subscription;
        subscription.codes = std::move(codes);
        subscription.field = common::FieldType_ChangeRate;
        subscription.direction = common::SORT_DESCENDING;
        subscription.pageSize = 20;
        subscription.callback = receiver;
        return subscription;
    }

    const common::CodeID bank = codeOf("801001.BK.block");
    // Members are destroyed from the bottom up: the session goes first, and server joins the
    // thread that reads loginReply before that string goes.
    std::string loginReply;
    FakeCodeTable codes;
    ServerStandIn server;
    std::shared_ptr<StatusRecorder> status = std::make_shared<StatusRecorder>();
    std::shared_ptr<Receiver> receiver = std::make_shared<Receiver>();
    std::shared_ptr<SystemBlockServer> session;
};

TEST_F(BlockServer, LogsInWithTheWholeUserId) {
    // Asked before connect(), so the refusal comes at once as the return value and not through the
    // receiver.
    EXPECT_EQ(session->subscribeRTableQuoteBatch(1, table({bank})).message, "行情服务正在初始化...");
    connect();
    const auto login = bodyOf<LoginReq>(server.wait(100));
    EXPECT_EQ(login.userid(), "v1000001");
    EXPECT_EQ(login.token().size(), 32u);
    EXPECT_TRUE(session->isSupportCode(bank, common::QuoteDataType_RealTime));
    EXPECT_FALSE(session->isSupportCode(bank, common::QuoteDataType_ShortTerm));
    EXPECT_FALSE(session->isSupportCode(codeOf("600000.SH.stock"), common::QuoteDataType_History));
}

// Plain bars are a second form of reply to the one bar request: the session sends
// MSGID_KLINE_INDEX_REQ and must also take a MSGID_KLINE_RSP. The amount is the difference to
// watch: 2 stays 2 here, while the indexed reply in HistoryOfABlock turns 2 into 20000.
TEST_F(BlockServer, GivesMembersPlainBarsAndAnyPush) {
    connect();
    ASSERT_TRUE(session->queryBlockComponent(1, table({bank})).ok);
    const std::string asked = server.wait(MSGID_CONSTITUENT_STOCKS_REQ);
    EXPECT_EQ(bodyOf<ConstituentStocksReq>(asked).code(), "801001.BK");
    EXPECT_EQ(bodyOf<ConstituentStocksReq>(asked).sorttype(), STOCK_ZHANGDIEFU);
    ConstituentStocksRsp members;
    members.add_records()->set_price(7.5f);
    send(MSGID_CONSTITUENT_STOCKS_RSP, frameRequest(asked), members);
    EXPECT_EQ(receiver->wait().rows.at(0).latest, 7500);

    ASSERT_TRUE(session->requestKlineData(2, {.code = bank, .callback = receiver}).ok);
    KLineRsp bars;
    bars.add_records()->set_close(10.01f);
    bars.mutable_records(0)->set_amt(2);
    send(MSGID_KLINE_RSP, frameRequest(server.wait(MSGID_KLINE_INDEX_REQ)), bars);
    const common::KlineBar plain = receiver->wait().bars.at(0);
    EXPECT_EQ(plain.close, 10010);
    EXPECT_EQ(plain.amount, 2) << "yuan, not ten thousands";

    ASSERT_TRUE(session->subscribeBlockData(3, {bank, receiver, TICK}).ok);
    // Here the code goes out without its market, 801001, although the request for members sends
    // 801001.BK.
    EXPECT_EQ(bodyOf<SubscribeReq>(server.wait(MSGID_SUBSCRIBE_REQ)).code(), "801001");
    session->unsubscribeBlockData(3);
    EXPECT_FALSE(server.wait(MSGID_CANCEL_SUBSCRIBE_REQ).empty());
}

TEST_F(BlockServer, ARefusedLoginIsReported) {
    LoginRsp refusal;
    refusal.set_code(5);
    refusal.set_msg("x");
    // Has to be in place before connect(). The session's own connect() is called because the
    // fixture's one would insist on a login that succeeds.
    loginReply = refusal.SerializeAsString();
    session->connect();
    EXPECT_TRUE(status->waitFor("2! "));
    EXPECT_EQ(status->lastFailure, "登录服务器失败！ServerID[0],nRetCode[5],Msg[x]");
}

// A category is asked for with a sort request, whose field, direction and first page follow from
// table(). The subscription keeps its request id through all repeats, so a reply under that id is
// delivered whenever it comes, until the subscriber leaves.
TEST_F(BlockServer, RankingOfACategoryIsAskedAgainEveryThreeSeconds) {
    connect();
    ASSERT_TRUE(session->subscribeRTableQuoteBatch(9, table({codeOf("101002.BK.block")})).ok);
    const std::string asked = server.wait(MSGID_SORT_REQ);
    const auto request = bodyOf<SortReq>(asked);
    EXPECT_EQ(request.category(), GAILIAN);
    EXPECT_EQ(request.sorttype(), ZHANGFU);
    EXPECT_EQ(request.sortupdown(), UP2DOWN);
    EXPECT_EQ(request.page().page(), 1);

    SortRsp reply;
    PKRecord& first = *reply.add_records();
    first.set_code("999006.OTHER");
    // The amplitude is the day's range against the previous close, in percent: (10 - 8) / 8 = 25.
    // The second record has no previous close and must give 0 instead of a division by zero.
    first.set_preclose(8);
    first.set_high(10);
    first.set_low(8);
    // Names travel as UTF-8 and are delivered in the encoding of the literals here, so the text is
    // converted on the way out and compared unconverted below.
    first.set_topstockname(Convert::gbk_2_utf8("浦发银行"));
    first.set_topstockcode("600000.SH");
    reply.add_records()->set_code("801777.BK");
    // The same reply twice: the first one must not use up the subscription.
    for (int times = 0; times < 2; ++times) {
        send(MSGID_SORT_RSP, frameRequest(asked), reply);
        const Receiver::Delivery delivery = receiver->wait();
        EXPECT_EQ(delivery.id, 9);
        ASSERT_EQ(delivery.rows.size(), 2u);
        EXPECT_EQ(delivery.rows[0].amplitude, 25);
        EXPECT_EQ(delivery.rows[0].preClose, 8000);
        EXPECT_STREQ(delivery.rows[0].leadingName, "浦发银行");
        EXPECT_EQ(delivery.rows[0].leadingCode, codeOf("600000.SH.stock"));
        EXPECT_EQ(delivery.rows[1].amplitude, 0);
        EXPECT_EQ(delivery.rows[1].code, codeOf("801777.BK.block"));
    }
    // The ranking also feeds the code table, so the previous close can be looked up there under
    // the full code.
    EXPECT_EQ(codes.property("999006.OTHER.block").preClose, 8000);

    session->doMaintainTask();
    SteadyClock::Advance(3000);
    session->doMaintainTask();
    // wait() passes over frames it has handed out, so this is a second sort request, sent under
    // the id of the first.
    EXPECT_EQ(frameRequest(server.wait(MSGID_SORT_REQ)), frameRequest(asked));

    // Without rows the code and text count as a failure, and the text reaches the subscriber.
    reply.Clear();
    reply.set_code(4);
    reply.set_msg("no");
    send(MSGID_SORT_RSP, frameRequest(asked), reply);
    EXPECT_EQ(receiver->wait().result.message, "no");
    session->unsubscribeRTableQuoteBatch(9);
    // A reply that was on its way when the subscriber left must be dropped without a delivery.
    send(MSGID_SORT_RSP, frameRequest(asked), reply);
    EXPECT_TRUE(receiver->quiet());
}

// Rows decide, not the code: 200 with a row is a success, 200 without rows is a failure. This is
// tried on a ranking and on minute data.
TEST_F(BlockServer, RowsCountWhateverTheCodeBesideThemSays) {
    connect();
    ASSERT_TRUE(session->subscribeRTableQuoteBatch(1, table({codeOf("101002.BK.block")})).ok);
    SortRsp ranking;
    ranking.set_code(200);
    ranking.add_records()->set_close(10);
    send(MSGID_SORT_RSP, frameRequest(server.wait(MSGID_SORT_REQ)), ranking);
    Receiver::Delivery delivery = receiver->wait();
    EXPECT_TRUE(delivery.result.ok);
    EXPECT_EQ(delivery.rows.at(0).latest, 10000);

    // Each call makes a new request and returns its id from the new frame, because wait() has
    // already marked the earlier one as taken.
    const auto askMinutes = [&] {
        session->requestTimeShareData(2, {bank, 20230105, receiver});
        return frameRequest(server.wait(MSGID_TREND_REQ));
    };
    TrendRsp minutes;
    minutes.set_code(200);
    send(MSGID_TREND_RSP, askMinutes(), minutes);
    EXPECT_FALSE(receiver->wait().result.ok) << "without rows it is a refusal, and asked again";
    // The code is still 200 from above; the added row alone turns the refusal into a success.
    minutes.add_records()->set_price(10);
    send(MSGID_TREND_RSP, askMinutes(), minutes);
    delivery = receiver->wait();
    EXPECT_TRUE(delivery.result.ok);
    EXPECT_EQ(delivery.points.at(0).price, 10000);
}

// A single block, unlike a category, leads to two frames: a request for its present values and a
// subscription for later changes. Pushes are matched by the id of the subscription, and the cancel
// has to carry that id too.
TEST_F(BlockServer, OneBlockIsAlsoPushed) {
    connect();
    ASSERT_TRUE(session->subscribeRTableQuoteBatch(4, table({bank})).ok);
    EXPECT_EQ(bodyOf<PKReq>(server.wait(MSGID_PK_REQ)).codes(0), "801001.BK");
    const std::string subscribed = server.wait(MSGID_SUBSCRIBE_REQ);
    EXPECT_EQ(bodyOf<SubscribeReq>(subscribed).type(), PK);
    SubscribePKRsp push;
    push.add_records()->set_close(10);
    send(MSGID_SUBSCRIBE_PK_RSP, frameRequest(subscribed), push);
    EXPECT_EQ(receiver->wait().rows.at(0).latest, 10000);
    session->unsubscribeRTableQuoteBatch(4);
    EXPECT_EQ(frameRequest(server.wait(MSGID_CANCEL_SUBSCRIBE_REQ)), frameRequest(subscribed));
}

TEST_F(BlockServer, HistoryOfABlock) {
    connect();
    common::KlineRequest bars;
    bars.code = bank;
    bars.count = 300;
    // Date and time in one number, split at the ninth digit from the right: 20230105 goes into
    // enddate and 150000000, which is 15:00:00.000, into endtime.
    bars.end = 20230105150000000;
    bars.period.type = common::TermType_Quarter;
    bars.callback = receiver;
    ASSERT_TRUE(session->requestKlineData(2, bars).ok);
    std::string asked = server.wait(MSGID_KLINE_INDEX_REQ);
    const auto request = bodyOf<KLineIndexReq>(asked);
    EXPECT_EQ(request.limit(), 300u);
    EXPECT_EQ(request.period(), QUARTER);
    EXPECT_EQ(request.range().enddate(), 20230105u);
    EXPECT_EQ(request.range().endtime(), 150000000u);
    KLineIndexRsp reply;
    KlineRecord& record = *reply.add_records();
    record.set_date(20230105);
    // Hours and minutes only, so 1500 has to be widened to 150000000 before it is joined to the
    // date.
    record.set_time(1500);
    record.set_close(10.01f);
    // In this reply amounts count in ten thousands: 2 is delivered as 20000.
    record.set_amt(2);
    SignalGroupMap& group = *reply.add_signalgroupmap();
    // The index name selects the slot, so the value 7 must turn up in indicators[3].
    group.set_indexname(IndexName_3);
    group.mutable_signalgroup()->add_lines()->add_data(7);
    send(MSGID_KLINE_INDEX_RSP, frameRequest(asked), reply);
    Receiver::Delivery delivery = receiver->wait();
    EXPECT_EQ(delivery.id, 2);
    ASSERT_EQ(delivery.bars.size(), 1u);
    EXPECT_EQ(delivery.bars[0].time, 20230105150000000u);
    EXPECT_EQ(delivery.bars[0].amount, 20000);
    EXPECT_EQ(delivery.indicators[3].bars.at(0).values.at(0).value, 7);

    ASSERT_TRUE(session->requestDealTickData(3, {bank, 20230105, receiver}).ok);
    asked = server.wait(MSGID_TICK_REQ);
    TickRsp ticks;
    ticks.add_records()->set_newprice(2);
    send(MSGID_TICK_RSP, frameRequest(asked), ticks);
    EXPECT_EQ(receiver->wait().ticks.at(0).price, 2000);

    ASSERT_TRUE(session->requestTimeShareData(4, {bank, 20230105, receiver}).ok);
    // The general error message names no kind of request. Its request id alone leads it to the
    // open request for minute data, which ends with the text as its failure.
    ErrorRsp error;
    error.set_code(9);
    error.set_msg("none");
    send(MSGID_ERROR_RSP, frameRequest(server.wait(MSGID_TREND_REQ)), error);
    delivery = receiver->wait();
    EXPECT_EQ(delivery.id, 4);
    EXPECT_EQ(delivery.result.message, "none");
    // Cancelling an id that was never requested returns a message with that id.
    EXPECT_EQ(session->cancelKlineDataRequest(77).message, "没找到请求id[77]！");
}

// Two subscribers to the same bars cost the server one subscription and one cancel, while a push
// is delivered to each of them under its own id.
TEST_F(BlockServer, SubscribersShareOneSubscription) {
    connect();
    common::KlineSubscribe bars;
    bars.code = bank;
    bars.callback = receiver;
    for (const int id : {1, 2})
        ASSERT_TRUE(session->subscribeKline(id, bars).ok);
    const std::string subscribed = server.wait(MSGID_SUBSCRIBE_INDEX_REQ);
    EXPECT_EQ(bodyOf<SubscribeIndexReq>(subscribed).period(), DAY);
    PushKLineIndexRsp push;
    push.add_records()->set_close(1);
    // Of the two records pushed, the later one is expected in front: close 2 arrives as 2000.
    push.add_records()->set_close(2);
    send(MSGID_PUSH_KLINE_INDEX_RSP, frameRequest(subscribed), push);
    for (const int id : {1, 2}) {
        const Receiver::Delivery delivery = receiver->wait();
        EXPECT_EQ(delivery.id, id);
        EXPECT_EQ(delivery.bars.at(0).close, 2000);
    }
    session->unsubscribeKline(1);
    session->unsubscribeKline(2);
    EXPECT_FALSE(server.wait(MSGID_CANCEL_SUBSCRIBE_INDEX_REQ).empty());
    // Counted after wait() has seen a cancel. count() includes frames already taken, so a second
    // one filed by then would show as 2.
    EXPECT_EQ(server.count(MSGID_CANCEL_SUBSCRIBE_INDEX_REQ), 1);
    EXPECT_EQ(server.count(MSGID_SUBSCRIBE_INDEX_REQ), 1);
}

TEST_F(BlockServer, LogsInAgainAfterALostConnection) {
    connect();
    server.drop();
    EXPECT_TRUE(status->waitFor("8 0 3 ")) << status->statuses;
}

}  // namespace
