#include <benchmark/benchmark.h>

#include <thread>

#include "charts/tests/SmallChartsFixture.h"

namespace {

struct SixteenCells {
    SixteenCells() {
        page.SetRegionNode(&region);
        page.Create(nullptr);
        page.SetCodeProperty(&region.stocks[0]);
        page.OnMenuCommand(CMultiStockPeriodMgr::grid16);
        page.SetRect({0, 0, 1920, 936});
        page.SetVisible(TRUE);
        page.GetRequestData(nullptr, &region.stocks[0], FALSE);
    }
    ~SixteenCells() { page.SetRegionNode(nullptr); }

    // Until every cell has taken so many minutes and drawn them.
    void Deliver(int count) {
        for (auto request = quotes->codes.rbegin(); request != std::next(quotes->codes.rbegin(), 16); ++request)
            quotes->Send(request->first, MinutesAt(LastTradingDay(), count, 12400, 12300));
        for (CLightChart* cell : page.Shown().GetShownCells()) {
            for (cell->TakeSnapshot(); cell->GetPointCount() != count; cell->TakeSnapshot())
                std::this_thread::yield();
        }
        page.Draw(canvas.DC());
    }

    std::shared_ptr<CellQuotes> quotes = std::make_shared<CellQuotes>();
    ListRegion region{{100, 100}, 64};
    CMultiStockPeriodMgr page{[this] { return quotes; }};
    Canvas canvas{1920, 936};
};

// Aim: complete within 150 ms of the answers.
void PageOfSixteen(benchmark::State& state) {
    SixteenCells cells;
    for (auto _ : state) {
        cells.page.OnKey(VK_NEXT, 1, 0);
        cells.page.GetRequestData(nullptr, nullptr, FALSE);
        cells.Deliver(241);
    }
}
BENCHMARK(PageOfSixteen)->UseRealTime()->Unit(benchmark::kMillisecond);

// Aim: ten rounds a second on half a core, so 50 ms for one. Every cell gets its whole day anew: more than a push
// costs.
void SixteenUpdates(benchmark::State& state) {
    SixteenCells cells;
    int round = 0;
    for (auto _ : state)
        cells.Deliver(240 + ++round % 2);
}
BENCHMARK(SixteenUpdates)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

}  // namespace
