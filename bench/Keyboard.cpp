/*
 * Times CSecuritySearcher::Search over 10000 made-up stocks, with texts that fit every code, one
 * code, part of a name, or nothing. The codes sit in a shared object that the first call fills and
 * later calls find filled.
 */
#include <benchmark/benchmark.h>

#include "keyboard/Searchers.h"
#include "keyboard/tests/CodeTable.h"

// Aim: matching among 10 000 securities after each key in 2 ms.
namespace {

void Search(benchmark::State& state, const char* text) {
    StandInCodes& codes = StandInCodes::Get();
    if (codes.stocks.empty()) {
        const char* const names[] = {"浦发银行", "招商银行", "万 科Ａ", "中国石油", "贵州茅台"};
        // For example, i = 36 becomes code 600036 in market 0 with the name "招商银行36".
        for (int i = 0; i < 10000; ++i)
            codes.Add(codes.stocks, common::TYPE_STOCK, i % 2, std::to_string(600000 + i),
                      names[i % 5] + std::to_string(i));
    }
    CSecuritySearcher searcher;
    searcher.Search("X");  // makes the table
    size_t found = 0;
    for (auto _ : state)
        found = searcher.Search(text).size();
    // Shows whether a text matched as much as intended.
    state.counters["found"] = static_cast<double>(found);
}
BENCHMARK_CAPTURE(Search, everything, "60")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Search, code, "600036")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Search, name, "招商")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Search, nothing, "QQQQ")->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
