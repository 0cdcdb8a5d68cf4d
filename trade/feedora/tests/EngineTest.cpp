/*
 * Drives the engine against a played broker, gateway and market, whose faults, orders and prices
 * are set by the texts given to Command. Answers arrive on another thread, so a Sink gathers them
 * under a lock and the tests wait with PumpUntil until enough has come. To show that nothing more
 * comes, a test sends a later request on the same line and waits for its answer, or lets a second
 * sink see the change. The last tests call the functions for codes, bodies and packets directly
 * and need no engine.
 */
#include <atomic>
#include <future>
#include <mutex>
#include <thread>

#include "marketdata/ICodePropertyMng.h"
#include "marketdata/IConnectServer.h"
#include "outside/hostora/FindService.h"
#include "outside/kzrjycommd/GatewayMessage.h"
#include "outside/packmill/PackRow.h"
#include "outside/sharedon/TimeLimits.h"
#include "trade/QuotePackets.h"
#include "trade/feedora/Engine.h"
#include "trade/feedora/StockCodes.h"
#include "trade/model/ExchangeType.h"
#include "trade/testing/PlayedTradingTest.h"

namespace {

// c_stockGateway and c_futuresData have the same number but are not interchangeable: one is a kind
// of channel to create, the other is what a channel is registered for.
constexpr int c_synchronise = 60003, c_stockGateway = 1001, c_futuresGateway = 1002, c_futuresData = 1001;

class Sink : public IFeedoraSink {
public:
    // All members are ready before this body runs, so a call may come as soon as the sink is
    // registered.
    explicit Sink(IQXDSEngine& engine) : m_engine(engine) { handle = engine.RegisterSink(this, 0, nullptr); }
    // Waits for a running call, which may still use the members that are about to go.
    ~Sink() { m_engine.UnregisterSink(handle); }

    int OnStatus(const FeedoraStatus* told) override { return status = told->status; }
    int OnDataArrive(const char* bytes, int length) override {
        const std::lock_guard lock(m_lock);
        // The notice that no answer will come is kept as an empty text, so it counts in Hears like
        // any answer.
        m_heard.push_back(bytes ? std::string(bytes, length) : "");
        return 1;
    }

    std::vector<std::string> Heard() {
        // A copy is returned, so callers can go through it while more arrives.
        const std::lock_guard lock(m_lock);
        return m_heard;
    }
    bool Hears(size_t count) {
        // More than count may have come by then; Story or the size of Heard tells the exact
        // number.
        return PumpUntil([&] { return Heard().size() >= count; });
    }
    // "answer", "other", "none": what came for a request of that function.
    std::string Story(int function = c_synchronise) {
        std::string story;
        for (const std::string& bytes : Heard()) {
            CGatewayMessage message;
            // What cannot be parsed counts as "none", also when it has bytes. Each word is
            // followed by a space, so the expected stories end with one.
            story += !message.Parse(bytes) ? "none " : message.Get(message.Function) == function ? "answer " : "other ";
        }
        return story;
    }

    bool Ask(uint16_t type, const std::vector<CodeInfo>& keys) {
        const std::string request = MakeQuoteRequest(type, keys);
        // A quote request goes to the sink's own handle, where Send names a line.
        return m_engine.SendRequest(handle, request.data(), int(request.size()), 0, 0);
    }
    bool Watch(const std::vector<CodeInfo>& keys) { return Ask(c_quoteSnapshot, keys) && Ask(c_quotePush, keys); }
    // The last record for the key wins, and 0 means that none came. Since everything heard is
    // kept, the price stays readable after the quotes have ended.
    int LastPrice(const CodeInfo& key) {
        int last = 0;
        for (const std::string& reply : Heard()) {
            for (const QuoteReplyRecord& record : ReadQuoteRecords(reply.data(), int(reply.size()))) {
                if (record.key == key)
                    last = record.IsStock() ? record.Stock().block.last : record.Futures().last;
            }
        }
        return last;
    }
    bool Sees(const CodeInfo& key, int price) {
        // A price that is replaced between two looks is missed, so a test should not change it
        // again before it is seen.
        return PumpUntil([&] { return LastPrice(key) == price; });
    }

    int handle = 0;
    std::atomic<int> status = 0;

private:
    IQXDSEngine& m_engine;
    std::mutex m_lock;
    std::vector<std::string> m_heard;
};

std::string Message(int function, std::initializer_list<std::pair<const char*, std::string>> units = {}) {
    CGatewayMessage message;
    message.Set(message.Function, function);
    for (const auto& [name, text] : units)
        message.AddText(name, text);
    return message.Compose();
}

class Engine : public PlayedTradingTest {
protected:
    ~Engine() override {
        // The limits are shared by all tests, so the default is taken from a fresh object. This
        // body runs before the members go: the lines are closed while the engine still exists.
        TimeLimits::Get().gatewayAnswer = TimeLimits().gatewayAnswer.load();
        for (const int line : m_opened)
            lines.DestroyChannel(line);
    }

    int Open(int kind = c_stockGateway) { return m_opened.emplace_back(lines.CreateChannel(kind, "", nullptr)); }
    bool Send(int line, Sink& sink, const std::string& bytes = Message(c_synchronise)) {
        return engine.SendRequest(line, sink.handle, bytes.data(), int(bytes.size()), 0, 1);
    }
    // Whatever was on its way on that line is delivered when a later answer is.
    void Drain(int line) {
        // The fault and the short patience must go first, or the last request could itself end
        // without an answer. A failed assertion here leaves only Drain; the calling test goes on.
        Command("well");
        TimeLimits::Get().gatewayAnswer = TimeLimits().gatewayAnswer.load();
        Sink last(engine);
        ASSERT_TRUE(Send(line, last) && last.Hears(1));
    }
    StockUserInfo Find(const std::string& code, int market = c_stockMarket) {
        StockUserInfo info;
        const bool found = engine.QueryCodeInfo(code.data(), int(code.size()), market, &info, 0);
        // Whether something was found and whether the record was filled must agree: an unfound
        // code leaves the type at 0.
        EXPECT_EQ(found, info.key.type != 0);
        return info;
    }

    IChannelManager& lines = *FindService<IChannelManager>("Wirelux.ChannelManager");
    CQXDSEngine engine{FindService<IChannels>("Wirelux.Channels")};

private:
    std::vector<int> m_opened;
};

TEST_F(Engine, ARequestEndsOnceWhateverTheGatewayDoes) {
    // Only the silent gateway gets a patience of 50 ms, because there the time limit itself has to
    // end the wait. With 30000 the damaged and the cut answer must be noticed at once, or the test
    // would not hear "none" in time. Three copies of an answer must still make one "answer".
    const struct {
        const char* fault;
        int patience;
        const char* story;
        bool lineLasts;
    } cases[] = {{"well", 30000, "answer ", true},
                 {"gateway copies 3", 30000, "answer ", true},
                 {"gateway split 7", 30000, "answer ", true},
                 {"gateway silent 1", 50, "none ", true},
                 {"gateway damage 1", 30000, "none ", false},
                 {"gateway cut 1", 30000, "none ", false}};
    for (const auto& [fault, patience, story, lineLasts] : cases) {
        const int line = Open();
        ASSERT_EQ(Command(fault), "ok") << fault;
        TimeLimits::Get().gatewayAnswer = patience;
        Sink sink(engine);
        ASSERT_TRUE(Send(line, sink) && sink.Hears(1)) << fault;
        // The story is read only after this, so that a surplus answer still on its way would show
        // up in it.
        if (lineLasts)
            Drain(line);
        else
            EXPECT_FALSE(Send(line, sink)) << fault;
        EXPECT_EQ(sink.Story(), story) << fault;
        Command("well");
    }
}

TEST_F(Engine, AnAnswerToAnotherFunctionDoesNotEndTheWait) {
    const int line = Open();
    Sink sink(engine);
    Command("broker other 1");
    ASSERT_TRUE(Send(line, sink) && sink.Hears(1));
    // The request still waits after the foreign answer; losing the line is what ends it, with
    // "none".
    lines.DestroyChannel(line);
    ASSERT_TRUE(sink.Hears(2));
    EXPECT_EQ(sink.Story(), "other none ");
}

TEST_F(Engine, TheEndTellsThoseWhoWaitAndTakesNoMore) {
    const int line = Open();
    Sink sink(engine);
    Command("gateway silent 1");
    ASSERT_TRUE(Send(line, sink));
    engine.Stop();
    // Read without waiting: the notice must have been delivered by the time Stop returns.
    EXPECT_EQ(sink.Story(), "none ");
    EXPECT_FALSE(Send(line, sink));
}

// Calls are counted on entry and returns on exit. If unregistering did not wait, it could come
// back with one call begun and none returned. Equal numbers after Drain also show that no call
// began later, although five requests had been sent for that sink.
TEST_F(Engine, UnregisteringWaitsForACallThatRuns) {
    struct Slow : IFeedoraSink {
        int OnStatus(const FeedoraStatus*) override { return 1; }
        int OnDataArrive(const char*, int) override {
            ++calls;
            // Long enough for the unregistering to meet a call that is still running.
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
            return ++returns;
        }
        std::atomic<int> calls = 0, returns = 0;
    } slow;
    const int line = Open(), handle = engine.RegisterSink(&slow, 0, nullptr);
    const std::string bytes = Message(c_synchronise);
    for (int i = 0; i < 5; ++i)
        ASSERT_TRUE(engine.SendRequest(line, handle, bytes.data(), int(bytes.size()), 0, 1));
    ASSERT_TRUE(PumpUntil([&] { return slow.calls > 0; }));
    engine.UnregisterSink(handle);
    const int returns = slow.returns;
    Drain(line);
    EXPECT_EQ(slow.calls, returns);
}

TEST_F(Engine, PushesComeUntilTheSinkSendsAgain) {
    constexpr int c_login = 200, c_pushes = 60000;
    const int line = Open();
    // The login has a sink of its own, so that its answer does not enter the story of the pushes.
    Sink login(engine), pushes(engine);
    ASSERT_TRUE(Send(line, login, Message(c_login, {{"account_content", "10001"}, {"password", "123456"}})));
    ASSERT_TRUE(login.Hears(1));
    CGatewayMessage answer;
    answer.Parse(login.Heard()[0]);
    const auto row = UnpackRows(answer.Unit("qxans").substr(19));
    const std::string session = row->ValueText(row->FindColumn("logon_session"));
    Command("broker match 0");
    // Prices are kept in thousandths: 9970 is sent as 9.970000.
    const std::string order =
        "broker place 10001 600000 1 " + std::to_string(Find("600000").preClose / 1000.0) + " 100";

    ASSERT_TRUE(
        Send(line, pushes,
             Message(c_pushes, {{"fund_account", "10001"}, {"password", "123456"}, {"logon_session", session}})));
    ASSERT_TRUE(pushes.Hears(1));
    // The two orders are placed by the arguments of this trace, so it cannot be removed as mere
    // output. Together with the answer to the request they make the three messages awaited next.
    SCOPED_TRACE(Command(order) + ", " + Command(order));
    ASSERT_TRUE(pushes.Hears(3));
    // This request ends the pushes for the sink. Its own answer is the "other" in the story, and
    // the order placed after it must add nothing.
    ASSERT_TRUE(Send(line, pushes));
    Command(order);
    Drain(line);
    EXPECT_EQ(pushes.Story(c_pushes), "answer answer answer other ");
}

// A type is the exchange plus the kind, so 0x1201 is a stock of Shenzhen: 000001 is found there
// and not as the Shanghai index of the same digits. Type 0 stands for the codes that must not be
// found, among them one digit too many and one too few.
TEST_F(Engine, FindsWhatCanBeOrderedAndNeverAnIndex) {
    const struct {
        const char* code;
        int type;
    } cases[] = {{"600000", 0x1101}, {"000001", 0x1201}, {"510050", 0x1104}, {"399001", 0},
                 {"830799", 0},      {"6000001", 0},     {"60000", 0}};
    for (const auto& [code, type] : cases)
        EXPECT_EQ(Find(code).key.type, type) << code;
    Sink sink(engine);
    ASSERT_TRUE(sink.Watch({Find("600000").key}) && sink.Hears(1));
    const StockUserInfo bank = Find("600000");
    EXPECT_EQ(bank.name, "浦发银行");
    EXPECT_EQ(bank.priceScale, 1000);
    EXPECT_TRUE(0 < bank.lowerLimit && bank.lowerLimit < bank.preClose && bank.preClose < bank.upperLimit);
    // By its key an index is found, unlike by its text. The key passed in lies inside the record
    // that is filled.
    StockUserInfo index{.key = CodeInfo::FromText(0x1100, "000001")};
    ASSERT_TRUE(engine.QueryCodeInfoByKey(&index.key, &index));
    EXPECT_EQ(index.name, "上证指数");

    // This is the record that the engine reads as well, so the changes below take effect at once
    // and must be undone. The check between them is an EXPECT, which lets the test reach the lines
    // that restore the limits.
    const auto known = PropertyOf(CodeIDFromCodeInfo(bank.key));
    const common::CodeProperty usual = *known;
    // Beyond the range of a 32-bit price, so the upper limit becomes 0, and with it the lower one,
    // though 10 alone would be a valid price.
    known->limitUpPrice = 999999999000;  // as servers tell that there is no limit
    known->limitDownPrice = 10;
    EXPECT_EQ(std::tuple(Find("600000").upperLimit, Find("600000").lowerLimit), std::tuple(0, 0));
    known->limitUpPrice = usual.limitUpPrice;
    known->limitDownPrice = usual.limitDownPrice;
}

TEST_F(Engine, StockQuotesFollowTheMarketUntilTheyAreEnded) {
    const StockUserInfo bank = Find("600000"), other = Find("000001"), fund = Find("510050");
    const auto hold = [](const StockUserInfo& info, int price) {
        return Command("price " + info.key.ToText() + " " + std::to_string(price / 1000.0));
    };
    // One code, codes of both exchanges, and a list with an empty key in the middle, which must
    // not keep the others from their quotes.
    for (const auto& keys : {std::vector{bank.key}, {bank.key, other.key}, {fund.key, CodeInfo(), bank.key}}) {
        Sink sink(engine), once(engine), witness(engine);
        ASSERT_EQ(hold(bank, bank.preClose), "ok");
        // Three roles: sink is ended halfway, once asks for a snapshot without pushes, and witness
        // stays to the end to show that the market moved.
        ASSERT_TRUE(sink.Watch(keys) && once.Ask(c_quoteSnapshot, keys) && witness.Watch(keys));
        ASSERT_TRUE(sink.Sees(bank.key, bank.preClose) && once.Hears(1));
        const std::string first = sink.Heard()[0];
        EXPECT_EQ(ReadQuoteHeader(first.data(), int(first.size())).type, c_quoteSnapshot);
        EXPECT_GT(sink.LastPrice(keys[0]), 0);
        hold(bank, bank.preClose + 20);
        ASSERT_TRUE(sink.Sees(bank.key, bank.preClose + 20));

        ASSERT_TRUE(engine.SendRequest(sink.handle, nullptr, 0, 0, c_quoteEndFlag));
        hold(bank, bank.preClose + 50);
        // With a close of 9970 the witness sees 10020 while the ended sink stays at 9990. Without
        // the witness an unchanged price could just mean that the push had not come yet.
        ASSERT_TRUE(witness.Sees(bank.key, bank.preClose + 50));
        EXPECT_EQ(sink.LastPrice(bank.key), bank.preClose + 20);
        // Two changes of price later, the snapshot is still the only reply.
        EXPECT_EQ(once.Heard().size(), 1u);
    }
}

TEST_F(Engine, NewCodeTablesAreTold) {
    // Registered before the reconnection, since a status reaches only the sinks that are there
    // when it is delivered.
    Sink sink(engine);
    IConnectServer::instance()->reconnect();
    EXPECT_TRUE(PumpUntil([&] { return sink.status == FeedoraStatus::c_codeTables; }));
}

TEST_F(Engine, FuturesQuotesComeFromTheGatewayAndMoveToALineThatLasts) {
    Sink sink(engine);
    // No contract is known until a futures line has been registered.
    EXPECT_EQ(Find("IF2409", c_futuresMarket).key.type, 0);
    const int older = Open(c_futuresGateway), newer = Open(c_futuresGateway);
    Command("broker broken 2");  // the first lists of contracts
    engine.RegisterChannel(older, c_futuresData, 0, 0);
    engine.MoveChannel(newer, c_futuresData, 0);
    ASSERT_TRUE(PumpUntil([&] { return sink.status == FeedoraStatus::c_dataFlow; }));
    // Asked in small letters, found under the exchange's own spelling.
    const StockUserInfo contract = Find("if2409", c_futuresMarket);
    EXPECT_EQ(contract.key, CodeInfo::FromText(0x4001, "IF2409"));
    EXPECT_EQ(contract.upperLimit, 3850 * contract.priceScale);

    Command("price IF2409 3510.2");
    // Futures prices are in thousandths here: 3510.2 arrives as 3510200, with the bid and the
    // offer 200 to either side.
    ASSERT_TRUE(sink.Watch({contract.key}) && sink.Sees(contract.key, 3510200));
    const std::string reply = sink.Heard()[0];
    const FuturesQuoteBody quote = ReadQuoteRecords(reply.data(), int(reply.size())).at(0).Futures();
    EXPECT_EQ(std::tuple(quote.buy.price, quote.sell.price, quote.preSettlement),
              std::tuple(3510000, 3510400, 3500000));
    Command("price IF2409 3511");
    ASSERT_TRUE(sink.Sees(contract.key, 3511000));

    // Only the older line is left. The sink does not ask again, so the engine itself has to carry
    // its wish over to that line.
    lines.DestroyChannel(newer);
    Command("price IF2409 3512");
    EXPECT_TRUE(sink.Sees(contract.key, 3512000));
}

TEST_F(Engine, RefusesAQuoteRequestThatCountsMoreCodesThanItHas) {
    Sink sink(engine);
    const std::string request = MakeQuoteRequest(c_quoteSnapshot, {Find("600000").key});
    // One byte short, the last key is incomplete, and the whole request is refused.
    EXPECT_FALSE(engine.SendRequest(sink.handle, request.data(), int(request.size()) - 1, 0, 0));
}

// The type decides the letter: 900901 becomes 0x1102 and "D", 600000 becomes 0x1101 and "1". The
// pair 201872 and 001872 shows that the code counts and not just the exchange.
TEST(StockCodes, DollarSharesHaveTheirOwnExchangeType) {
    constexpr uint16_t c_shanghai = 0x1100, c_shenzhen = 0x1200;
    const struct {
        const char* code;
        uint16_t exchange;
        const char* type;
    } cases[] = {{"900901", c_shanghai, "D"},
                 {"600000", c_shanghai, "1"},
                 {"200011", c_shenzhen, "H"},
                 {"201872", c_shenzhen, "H"},
                 {"001872", c_shenzhen, "2"}};
    for (const auto& [code, exchange, type] : cases)
        EXPECT_EQ(ExchangeTypeOfMarket(TypeOfStock(code, exchange)), type) << code;
}

TEST(StockBody, IsSuspendedOnlyWhenTradingRunsWithoutIt) {
    common::TableQuote quiet, ordered;
    // A single offer is enough to count as trading, and its price is rounded, not cut, to 9970.
    ordered.sellPrice[0] = 9969.9999;
    EXPECT_TRUE(MakeStockBody(quiet, true).suspended);
    EXPECT_FALSE(MakeStockBody(quiet, false).suspended);
    EXPECT_FALSE(MakeStockBody(ordered, true).suspended);
    EXPECT_EQ(MakeStockBody(ordered, true).block.sell[0].price, 9970);
}

TEST(QuotePackets, ReadingStopsAtTheCountTheEndAndAnUnknownMarket) {
    const std::string stock = MakeQuoteRecord(CodeInfo::FromText(0x1101, "600000"), StockQuoteBody());
    const std::string contract = MakeQuoteRecord(CodeInfo::FromText(0x4001, "m2409"), FuturesQuoteBody());
    const std::string unknown = MakeQuoteRecord(CodeInfo::FromText(0x8001, "x"), StockQuoteBody());
    // In turn: stocks and futures mixed, more records than the count, a last record one byte
    // short, and an unknown market. After the unknown one even a complete record is not read.
    const std::tuple<size_t, std::string, size_t> cases[] = {{3, contract + stock + contract, 3},
                                                             {1, stock + stock, 1},
                                                             {9, stock + stock.substr(0, stock.size() - 1), 1},
                                                             {3, stock + unknown + stock, 1}};
    for (const auto& [count, records, read] : cases) {
        const std::string reply = MakeQuoteHeader(c_quotePush, count) + records;
        EXPECT_EQ(ReadQuoteRecords(reply.data(), int(reply.size())).size(), read);
    }
}

TEST(QuotePackets, CodeKeysAsText) {
    EXPECT_EQ(FormatCodeKey(CodeInfo::FromText(0x1101, "600000")), "600000");
    EXPECT_EQ(FormatCodeKey(CodeInfo::FromText(0x7101, "10003456")), "10003456");
    EXPECT_EQ(FormatCodeKey(CodeInfo::FromText(0x7401, "IO2106-C-5000")), "IO2106C5000");
    EXPECT_EQ(FormatCodeKey(CodeInfo::FromText(0x7301, "m2409-P-3400")), "m2409P3400");
}

}  // namespace
