#include <benchmark/benchmark.h>
#include <malloc.h>

#include <atomic>
#include <thread>

#include "marketdata/connection/CodeTable.h"
#include "marketdata/connection/PackageReceiver.h"
#include "marketdata/connection/QuoteServer.h"
#include "marketdata/connection/TableQuoteDecoder.h"
#include "marketdata/reference/CodePropertyMng.h"
#include "marketdata/tests/FakeServices.h"
#include "marketdata/tests/Frames.h"
#include "marketdata/tests/ServerStandIn.h"

static std::string codeText(int place) {
    return std::to_string(600000 + place) + ".SH";
}

// Code tables with this many stocks, 600000 and those after it.
static void fillCodeTable(CodePropertyMng& codes, int count) {
    std::vector<CodePropertyRecord> stocks;
    for (int i = 0; i < count; ++i)
        stocks.push_back({codeText(i), "name", 10});
    codes.initProperty(stocks, {}, {}, {}, {});
}

// Aim: below 1 ms.
static void ReadTableOfThousandRows(benchmark::State& state) {
    CodePropertyMng codes;
    fillCodeTable(codes, 10000);
    // Makes the local table the one used everywhere, so it has to be taken out again below, before
    // codes is destroyed.
    replaceCodeTable(&codes);
    const std::string stock = frameBody(frame("list_reply")).substr(4, c_stockSnapshotSize);
    // The length is given because the text starts with a zero byte, where a plain C string would
    // end. The last two bytes are 3 * 256 + 232 = 1000, the number of rows appended next.
    std::string body("\0\1\x03\xE8", 4);
    for (int row = 0; row < 1000; ++row)
        body += stock;
    const std::string bytes = makeFrame(1051, 1, body);
    PackageReceiver receiver;
    for (auto _ : state) {
        Package package;
        int pos = 0;
        receiver.recvPackage(bytes.data(), static_cast<int>(bytes.size()), package, pos);
        std::string buffer;
        std::string_view plain;
        // plain is only a view and owns no bytes, so package and buffer must live until the rows
        // are decoded.
        unzipBody(package, buffer, plain);
        std::vector<common::TableQuote> rows;
        decodeTableQuoteSort(plain, rows);
        benchmark::DoNotOptimize(rows);
    }
    replaceCodeTable(nullptr);
}
BENCHMARK(ReadTableOfThousandRows)->Unit(benchmark::kMicrosecond);

// Each chart does so at each paint. Aim: below 2 microseconds.
static void LookUpProperty(benchmark::State& state) {
    CodePropertyMng codes;
    fillCodeTable(codes, 10000);
    common::CodeProperty copy;
    for (int place = 0; auto _ : state) {
        std::shared_ptr<common::CodeProperty> found;
        // Walks through all the codes rather than asking for the same one again. The cut drops
        // ".SH", so "600001.SH" is looked up as "600001". Each code is in the table, so found can
        // be read without a check.
        codes.getCodeProperty({common::TYPE_STOCK, common::MARKET_SH, codeText(++place % 10000).substr(0, 6)}, found);
        copy = *found;
        benchmark::DoNotOptimize(copy);
    }
}
BENCHMARK(LookUpProperty);

// Counts the trades that reach its subscriptions.
struct TradeCounter : common::QuoteDataCallBacker {
    void onRealTimeDealTick(int, const common::Result&, const common::DealTick&) override {
        ++count;
        // Wakes PushThroughTheSocket, which waits on this counter from another thread.
        count.notify_all();
    }
    std::atomic<int> count{0};
};

// A session that is logged in, with subscribers of the trades that the frame "push" brings.
class PushedSession {
public:
    explicit PushedSession(int subscribers) {
        common::QuoteServerInfo info;
        info.ip = "127.0.0.1";
        info.port = server.port();
        session = std::make_shared<QuoteServer>(info);
        session->init();
        session->connect();
        // A subscription can fail while the session is not ready, so the first one is repeated
        // until it is accepted. The others follow only then and are sent once each.
        while (!session->subscribeDealTick(0, {codeOf("600000.SH"), trades}).ok)
            std::this_thread::yield();
        for (int id = 1; id < subscribers; ++id)
            session->subscribeDealTick(id, {codeOf("600000.SH"), trades});
        server.wait(1060);
    }
    // Runs before the members are destroyed, so the session is disconnected while the server, the
    // counter and the codes still exist.
    ~PushedSession() {
        session->disconnect();
        session->release();
    }

    FakeCodeTable codes;
    ServerStandIn server;
    std::shared_ptr<TradeCounter> trades = std::make_shared<TradeCounter>();
    std::shared_ptr<QuoteServer> session;
    const std::string push = frame("push");
};

// Aim: 100 000 a second, that is below 10 us for each push with its 20 subscribers.
static void PushToTwentySubscribers(benchmark::State& state) {
    PushedSession pushed(20);
    for (auto _ : state)
        pushed.session->onData(pushed.push.data(), static_cast<int>(pushed.push.size()));
}
BENCHMARK(PushToTwentySubscribers);

// From the server's sending to the subscriber. Aim: below 2 ms.
static void PushThroughTheSocket(benchmark::State& state) {
    PushedSession pushed(1);
    int count = 0;
    for (auto _ : state) {
        pushed.server.send(pushed.push);
        // Returns once the counter differs from the number passed: the first pass waits for it to
        // leave 0, the second for it to leave 1. The two stay in step as long as one push brings
        // one trade.
        pushed.trades->count.wait(count++);
    }
}
BENCHMARK(PushThroughTheSocket)->Unit(benchmark::kMicrosecond)->UseRealTime();

static double usedMegabytes() {
    const auto memory = mallinfo2();
    // Large blocks are mapped separately and are missing from uordblks, so hblkhd is added. A
    // megabyte is a million bytes here.
    return static_cast<double>(memory.uordblks + memory.hblkhd) / 1e6;
}

// Code tables and the newest row of each security. Aim: below 100 MB.
static void HoldTenThousandSecurities(benchmark::State& state) {
    constexpr int c_securities = 10000;
    for (auto _ : state) {
        const double before = usedMegabytes();
        CodePropertyMng codes;
        fillCodeTable(codes, c_securities);
        SubscriptionTable subscriptions;
        for (int i = 0; i < c_securities; ++i) {
            SubscribeMessage key{codeText(i), SNAPSHOT_STOCK};
            subscriptions.insertSubscribe({i, nullptr}, key, i);
            common::TableQuote row;
            row.code.code = codeText(i);
            subscriptions.push(key, row);
        }
        // Read while the tables are still alive. They are destroyed at the end of the pass, so the
        // next one starts from nothing.
        state.counters["MB"] = usedMegabytes() - before;
    }
}
BENCHMARK(HoldTenThousandSecurities)->Unit(benchmark::kMillisecond);

BENCHMARK_MAIN();
