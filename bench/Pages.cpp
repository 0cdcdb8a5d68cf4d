/*
 * Times the switch of one diagram window between two pages, including the painting. The window is
 * built once, in a frame within display::RunApplication, and each timed pass goes to the page that
 * is not shown.
 */
#include <benchmark/benchmark.h>

#include "diagram/holder/DiagramViewBase.h"
#include "diagram/holder/tests/Stage.h"
#include "platform/display/Application.h"

// Aim: from one built page to another, with its picture, in 50 ms.
namespace {

void SwitchPages(benchmark::State& state) {
    TestProgram& program = TestProgram::Get();
    CWnd frame;
    frame.CreateEx(0, AfxRegisterWndClass(CS_DBLCLKS), "frame", WS_POPUP | WS_VISIBLE, CRect(0, 0, 1920, 1040), nullptr,
                   0);
    program.main.window = frame;
    CQXParam params;
    params.SetString("ViewClassName", "DiagramView");
    params.SetString("LayoutName", "TechAnalysis");
    auto* window = static_cast<CDlgPanelox*>(GetEntityInstance("WndPanelox", frame));
    window->MoveWindow(0, 0, 1920, 1040);
    window->Init(&program.main, &program.main, &params);
    CDiagramViewBase& view = *window->GetView();
    const common::CodeProperty stock = Stock("600000");
    bool minutes = false;
    const auto change = [&] {
        minutes = !minutes;
        if (!view.SwitchLayer(minutes ? "FenShiChart" : "TechAnalysis", stock, TRUE))
            state.SkipWithError("there is no such page");
        // Paints now, so the picture is part of the measured time.
        view.UpdateWindow();
    };
    // Goes to FenShiChart before the clock starts, so the first building of that page is not
    // counted. The first timed pass then goes to TechAnalysis, the layout that Init was given.
    change();
    for (auto _ : state)
        change();
    frame.DestroyWindow();
}
BENCHMARK(SwitchPages)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    return display::RunApplication(argc, argv, [] {
        benchmark::RunSpecifiedBenchmarks();
        return 0;
    });
}
