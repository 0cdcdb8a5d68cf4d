#include <benchmark/benchmark.h>

#include <thread>

#include "marketdata/connection/CodeTable.h"
#include "marketdata/connection/PackageReceiver.h"
#include "marketdata/connection/QuoteServer.h"
#include "marketdata/connection/TableQuoteDecoder.h"
#include "marketdata/reference/CodePropertyMng.h"
#include "marketdata/tests/FakeServices.h"
#include "marketdata/tests/Frames.h"
#include "marketdata/tests/ServerStandIn.h"

// Code tables with this many stocks, 600000 and those after it.
static void fillCodeTable(CodePropertyMng& codes, int count) {
    std::vector<CodePropertyRecord> stocks;
    for (int i = 0; i < count; ++i)
        stocks.push_back({std::to_string(600000 + i) + ".SH", "", 10});
    codes.initProperty(stocks, {}, {}, {}, {});
}

// Aim: below 1 ms.
static void ReadTableOfThousandRows(benchmark::State& state) {
    CodePropertyMng codes;
    fillCodeTable(codes, 10000);
    replaceCodeTable(&codes);
    const std::string stock = frameBody(frame("list_reply")).substr(4, kStockSnapshotSize);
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
        unzipBody(package, buffer, plain);
        std::vector<common::TableQuote> rows;
        decodeTableQuoteSort(plain, rows);
        benchmark::DoNotOptimize(rows);
    }
    replaceCodeTable(nullptr);
}
BENCHMARK(ReadTableOfThousandRows)->Unit(benchmark::kMicrosecond);

// Aim: 100 000 a second, that is below 10 us for each push with its 20 subscribers.
static void PushToTwentySubscribers(benchmark::State& state) {
    struct Listener : common::QuoteDataCallBacker {
        void onRealTimeDealTick(int, const common::Result&, const common::DealTick& tick) override { last = tick; }
        common::DealTick last;
    };
    FakeCodeTable codes;
    ServerStandIn server;
    common::QuoteServerInfo info;
    info.ip = "127.0.0.1";
    info.port = server.port();
    const auto session = std::make_shared<QuoteServer>(info);
    session->init();
    session->connect();
    const auto listener = std::make_shared<Listener>();
    while (!session->subscribeDealTick(0, {codeOf("600000.SH"), listener}).ok)
        std::this_thread::yield();
    for (int id = 1; id < 20; ++id)
        session->subscribeDealTick(id, {codeOf("600000.SH"), listener});
    const std::string push = frame("push");
    for (auto _ : state)
        session->onData(push.data(), static_cast<int>(push.size()));
    session->disconnect();
    session->release();
}
BENCHMARK(PushToTwentySubscribers);

BENCHMARK_MAIN();
