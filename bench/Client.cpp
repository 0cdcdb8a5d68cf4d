#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <stdexcept>

#include "charts/kline/TechKLineMgr.h"
#include "drivers/quotes/Market.h"
#include "formula/Calcora.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "platform/display/Application.h"
#include "platform/mfc/Dc.h"
#include "platform/system/Wait.h"

// Aims, with the servers on this machine: 100 ms from a chosen security to its drawn chart, 1 s from the start to the
// login.
namespace {

bool IsComplete(CTechKLineMgr& diagram) {
    if (diagram.CountBars() == 0)
        return false;
    for (const auto& pane : diagram.GetPaneList()) {
        double max = 0, min = 0, base = 0;
        pane->GetValueRange(&max, &min, &base);
        if (!(max > min))
            return false;
    }
    return true;
}

void ChartOfAnotherSecurity(benchmark::State& state) {
    static const Market& market = *new Market("", true);  // the market data library begins once in a process
    auto* formulas = static_cast<ICalcoraMng*>(
        IModulePluginMgr::getInstance()->GetServiceObject("Calcora.CalcoraMng", nullptr));
    if (formulas)
        formulas->Initialize();
    CClientDC screen(nullptr);
    CDC memory;
    CBitmap bitmap;
    memory.CreateCompatibleDC(&screen);
    bitmap.CreateCompatibleBitmap(&screen, 1600, 900);
    memory.SelectObject(&bitmap);
    auto* diagram = new CTechKLineMgr(CTechKLineMgr::normal);
    CDrawBaseParam param;
    param.SetInt("tech_type", 130);
    diagram->Create(&param);
    diagram->SetRect({0, 0, 1600, 900});
    const common::CodeProperty codes[] = {market.find("600000.SH"), market.find("600036.SH")};
    int next = 0;
    for (auto _ : state) {
        const common::CodeProperty& code = codes[next++ % 2];
        diagram->SetCodeProperty(&code);
        diagram->GetRequestData(nullptr, &code, TRUE);
        int waited = 0;
        for (; !IsComplete(*diagram) && waited < 5000; ++waited)
            waits::Until([] { return false; }, 1);  // serves the messages
        if (waited == 5000) {
            state.SkipWithError("the chart stays empty");
            break;
        }
        diagram->Draw(&memory);
        diagram->DrawOverlay(&memory);
    }
    diagram->Release();
}
BENCHMARK(ChartOfAnotherSecurity)->Unit(benchmark::kMillisecond)->UseRealTime();

// The program says on its standard output when the login is there.
void StartToLogin(benchmark::State& state) {
    const std::string bin = VELMORA_BIN, folder = std::filesystem::temp_directory_path() / "velmora-start";
    std::filesystem::create_directories(folder);
    std::FILE* script = std::fopen((folder + "/login.txt").c_str(), "w");
    std::fputs(u8"wait 账号登录\ntexts\nend\n", script);
    std::fclose(script);
    const std::string command = "QT_QPA_PLATFORM=offscreen XDG_CONFIG_HOME=" + folder + " ROBOT_SCRIPT=" + folder +
                                "/login.txt LD_PRELOAD=" + bin + "/../../tests/Robot.so " + bin +
                                "/Velmora 2>/dev/null";
    for (auto _ : state) {
        const auto start = std::chrono::steady_clock::now();
        std::FILE* program = popen(command.c_str(), "r");
        const bool shown = std::fgetc(program) != EOF;
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        while (std::fgetc(program) != EOF) {
        }
        if (pclose(program) != 0 || !shown)
            state.SkipWithError("the client does not start");
    }
    std::filesystem::remove_all(folder);
}
BENCHMARK(StartToLogin)->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(5);

}  // namespace

int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    return display::RunApplication(argc, argv, [] {
        benchmark::RunSpecifiedBenchmarks();
        return 0;
    });
}
