// A full screen of quote cells, all changed and drawn again. The aim is 8 ms.
#include <benchmark/benchmark.h>

#include "controls/QXGridCtrl.h"
#include "platform/display/Application.h"

static void GridWithAllCellsChanged(benchmark::State& state) {
    CWnd window;
    window.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, 0, 0, 1920, 1080, nullptr, nullptr);
    CQXGridCtrl grid(55, 20, 1, 1);
    grid.SetAutoSizeStyle(GVS_HEADER);
    grid.Create(CRect(0, 0, 1920, 1080), &window, 1);
    grid.ExpandToFit();
    // Runs on through all passes instead of starting again, so a cell gets another number than in
    // the pass before.
    int price = 1000;
    for (auto _ : state) {
        grid.BeginUpdateData();
        // Row 0 is the fixed header row and is left alone.
        for (int row = 1; row < grid.GetRowCount(); ++row) {
            for (int col = 0; col < grid.GetColumnCount(); ++col)
                grid.UpdateCellText(row, col, ++price % 99991, 1000, 100, 2, 0);
        }
        grid.EndUpdateData();
        // Paints at once, within the timed pass, instead of leaving it to a later message.
        grid.UpdateWindow();
    }
}
BENCHMARK(GridWithAllCellsChanged)->Unit(benchmark::kMillisecond);

int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    // The exit code is 1 if no benchmark matched the filter.
    return display::RunApplication(argc, argv, [] { return benchmark::RunSpecifiedBenchmarks() ? 0 : 1; });
}
