/*
 * Measures the client as its user meets it: changing the security, receiving a pushed bar and
 * starting the program. The first benchmark waits for answers from the local servers, the second
 * feeds quotes from within the process, and the third starts the built program as a process of its
 * own. Charts come from OpenChart and are given back with Release.
 */
#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <stdexcept>

#include "charts/tests/DiagramFixture.h"
#include "drivers/quotes/Market.h"
#include "formula/Calcora.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "platform/display/Application.h"
#include "platform/mfc/Dc.h"
#include "platform/system/Wait.h"

// Aims, with the servers on this machine: 100 ms from a chosen security to its drawn chart, 1 s from the start to the
// login.
namespace {

// The snapshot comes first, since the count and the ranges are read after it. A chart counts as
// complete when it has bars and each pane has a value range that is not empty.
bool IsComplete(CTechKLineMgr& diagram) {
    diagram.TakeSnapshot();
    if (diagram.CountBars() == 0)
        return false;
    for (const auto& pane : diagram.GetPaneList()) {
        double max = 0, min = 0, base = 0;
        pane->GetValueRange(&max, &min, &base);
        // Written as a negation so that a NaN also counts as not ready.
        if (!(max > min))
            return false;
    }
    return true;
}

// An installation with its servers; the market data library begins once in a process.
const Market& Installation() {
    // Made at the first call and never deleted, so the servers are not taken down during the
    // destruction of static objects.
    static const Market& market = *new Market("", true);
    return market;
}

// As in the client: with the formulas of the installation.
CTechKLineMgr* OpenChart(std::shared_ptr<IQuoteWrapper> quotes) {
    auto* formulas =
        static_cast<ICalcoraMng*>(IModulePluginMgr::getInstance()->GetServiceObject("Calcora.CalcoraMng", nullptr));
    // Without the formula service the chart is still opened.
    if (formulas)
        formulas->Initialize();
    // The caller owns the result and ends it with Release, not with delete.
    auto* diagram = new CTechKLineMgr(CTechKLineMgr::normal, std::move(quotes));
    CDrawBaseParam param;
    param.SetInt("tech_type", 130);
    diagram->Create(&param);
    diagram->SetRect({0, 0, 1600, 900});
    return diagram;
}

void ChartOfAnotherSecurity(benchmark::State& state) {
    const Market& market = Installation();
    CClientDC screen(nullptr);
    CDC memory;
    CBitmap bitmap;
    memory.CreateCompatibleDC(&screen);
    // Made from the screen and not from the memory DC, which starts with a monochrome bitmap and
    // would pass that format on.
    bitmap.CreateCompatibleBitmap(&screen, 1600, 900);
    memory.SelectObject(&bitmap);
    CTechKLineMgr* diagram = OpenChart(IQuoteWrapper::create());
    const common::CodeProperty codes[] = {market.find("600000.SH"), market.find("600036.SH")};
    int next = 0;
    for (auto _ : state) {
        // Alternates between the two codes, so each pass asks for a security other than the one on
        // show.
        const common::CodeProperty& code = codes[next++ % 2];
        diagram->SetCodeProperty(&code);
        diagram->GetRequestData(nullptr, &code, TRUE);
        int waited = 0;
        // The condition is never true, so each round waits its full time and lets messages through
        // before the chart is looked at again. After 5000 rounds the chart counts as failed.
        for (; !IsComplete(*diagram) && waited < 5000; ++waited)
            waits::Until([] { return false; }, 1);  // serves the messages
        if (waited == 5000) {
            state.SkipWithError("the chart stays empty");
            // SkipWithError does not leave the loop by itself. The chart is still released below.
            break;
        }
        diagram->Draw(&memory);
        diagram->DrawOverlay(&memory);
    }
    diagram->Release();
}
// Most of the time passes in waiting for the servers, which processor time would not show.
BENCHMARK(ChartOfAnotherSecurity)->Unit(benchmark::kMillisecond)->UseRealTime();

// Aim: eight charts with ten pushes a second take a third of one core, so a push with its indicators and its picture
// takes 4 ms of all threads together.
void PushedBar(benchmark::State& state) {
    // Called for its effect alone: the quotes of this benchmark come from the fixture.
    Installation();
    const auto quotes = std::make_shared<Quotes>();
    CTechKLineMgr* diagram = OpenChart(quotes);
    const common::CodeProperty code = Stock("600000", "浦东银行");
    diagram->SetCodeProperty(&code);
    diagram->GetRequestData(nullptr, &code, TRUE);
    CKLineData::Bars bars = WanderingBars(500);
    // Answers the request made just above, so the chart has its 500 bars before the pushes begin.
    quotes->Answer(quotes->lastId, bars);
    Canvas canvas(1600, 900);
    for (auto _ : state) {
        // The close climbs by 10 until it reaches the high and then drops by 100, so each push
        // brings a changed bar. With a high of 10050 it goes from 10040 to 10050 and then to 9950.
        bars.back().close += bars.back().close < bars.back().high ? 10 : -100;
        quotes->Push(quotes->lastId, bars.back());
        // Waits for the tasks the push has started, so their work falls into this pass and the
        // picture is drawn with their results.
        FinishChartTasks();
        diagram->Draw(canvas.DC());
        diagram->DrawOverlay(canvas.DC());
    }
    canvas.Keep("push");
    diagram->Release();
}
// Counts the processor time of all threads, because chart tasks do not run only on the measuring
// one.
BENCHMARK(PushedBar)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

// The program says on its standard output when the login is there.
void StartToLogin(benchmark::State& state) {
    namespace fs = std::filesystem;
    const std::string folder = fs::temp_directory_path() / "velmora-start", bin = folder + "/Velmora/bin";
    fs::create_directories(folder);
    // The program runs from a copy in a temporary folder, which also serves as its configuration
    // folder, so an existing configuration is left alone.
    fs::copy(fs::path(VELMORA_BIN).parent_path(), folder + "/Velmora",
             fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    std::FILE* script = std::fopen((folder + "/login.txt").c_str(), "w");
    std::fputs(u8"wait 账号登录\ntexts\nend\n", script);
    std::fclose(script);
    // Variables written before a command hold for that command only. Error output is dropped, so
    // the pipe carries nothing but standard output.
    const std::string command = "QT_QPA_PLATFORM=offscreen XDG_CONFIG_HOME=" + folder + " ROBOT_SCRIPT=" + folder +
                                "/login.txt LD_PRELOAD=" VELMORA_BIN "/../../tests/Robot.so " + bin +
                                "/Velmora 2>/dev/null";
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        std::FILE* program = popen(command.c_str(), "r");
        // Blocks until the first byte, which marks the login. End of file instead means that the
        // program ended without showing it.
        const bool shown = std::fgetc(program) != EOF;
        // Taken before the rest is read, so shutting down is not counted.
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        // Reading to the end keeps the program from blocking on a full pipe and lets pclose
        // collect its exit code.
        while (std::fgetc(program) != EOF) {
        }
        if (pclose(program) != 0 || !shown)
            state.SkipWithError("the client does not start");
    }
    fs::remove_all(folder);
}
// Manual time makes the benchmark use the values from SetIterationTime. The fixed count keeps it
// to five starts.
BENCHMARK(StartToLogin)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(5);

}  // namespace

int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    // The charts need a running application, so the benchmarks run inside it and their end is its
    // end.
    return display::RunApplication(argc, argv, [] {
        benchmark::RunSpecifiedBenchmarks();
        return 0;
    });
}
