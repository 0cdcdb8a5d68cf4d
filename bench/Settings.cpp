/*
 * Measures how long the settings library takes to hand out its objects and to read one value from
 * them, with Google Benchmark. Each benchmark goes through Settings(), which prepares a temporary
 * installation on its first call and returns the interface looked up by service name. The opening
 * benchmark calls the getters in OpenAll and resets the library outside the timed part. The
 * reading benchmarks fetch their object before the loop, so that the loop times the one access
 * alone.
 */
#include <benchmark/benchmark.h>

#include <filesystem>

#include "BuildFolders.h"
#include "config/Color.h"
#include "config/QuoteConfig.h"
#include "config/QuoteSys.h"
#include "config/core/Entry.h"
#include "platform/testing/TemporaryInstallation.h"

// Aims: opening every settings object in 50 ms in all, reading a value in a microsecond.
namespace {

// The installation as it is delivered, and a user who never changed anything.
IQXInterfaceMng& Settings() {
    // Static, so that one folder serves all benchmarks until the process ends. It stands before
    // the flag below because that initialiser uses it.
    static TemporaryInstallation installation;
    // The initialiser of a static runs on the first call alone, so the files are copied once. The
    // environment has to be set here, ahead of the first GetServiceObject below.
    static const bool copied = [] {
        setenv("VELMORA_BIN", VELMORA_INSTALLATION "/bin", 1);
        setenv("XDG_CONFIG_HOME", installation.Folder().c_str(), 1);
        std::filesystem::copy(VELMORA_SOURCE_DIR "/install", installation.Folder(),
                              std::filesystem::copy_options::recursive);
        return true;
    }();
    benchmark::DoNotOptimize(copied);
    return *static_cast<IQXInterfaceMng*>(GetServiceObject("QuoteConfig", nullptr));
}

void OpenAll(IQXInterfaceMng& settings) {
    settings.GetColor();
    settings.GetFont();
    settings.GetQuoteSys();
    settings.GetGraph();
    settings.GetInfo();
    settings.GetMiscellany();
    settings.GetColumnProperty();
    settings.GetReportTab();
    settings.GetCommunication();
    settings.GetKeyboardCfg();
    settings.GetUserDataCfg();
    settings.GetDockMng();
    settings.GetMenuBar();
    settings.GetFormualCfg();
    settings.GetKLinePosition();
    settings.GetKLineTab();
    settings.GetCostData();
    settings.GetMemoData();
    settings.GetKLineDrawToolGraph();
    settings.GetDatcCacheCfg();
    settings.GetScrollNews();
    settings.GetPyjcMgr();
    settings.GetInformation();
    settings.GetShortTermWizard();
    settings.GetCallAuctionTime();
    settings.GetGuidingSetting();
    settings.GetOptionMonitorCfg();
    settings.GetCalculateDaysMgr();
    settings.GetStringTable();
    settings.GetCodeConvert();
    settings.GetReleaseInfo();
    settings.GetUnitAdapter();
    settings.GetQuoteRightFormConfig();
    settings.GetSafeCfg();
    settings.GetQuoteReportConfig();
    settings.GetUrlMng();
    settings.GetHtmlQuotePageConfig();
}

void OpenEverySettingsObject(benchmark::State& state) {
    // Called once ahead of the loop, so that copying the installation does not count in the first
    // round.
    Settings();
    for (auto _ : state) {
        OpenAll(Settings());
        // The reset runs with the clock stopped. UninitEntity comes first and InitEntity last, so
        // that the next round, and the benchmarks after this one, find the library initialised.
        state.PauseTiming();
        UninitEntity();
        InitEntity();
        state.ResumeTiming();
    }
}
BENCHMARK(OpenEverySettingsObject)->Unit(benchmark::kMillisecond);

void ReadNumber(benchmark::State& state) {
    // Fetched in each run instead of being kept in a static, because OpenEverySettingsObject calls
    // UninitEntity between its rounds.
    IQxQuoteSys& system = *Settings().GetQuoteSys();
    for (auto _ : state)
        benchmark::DoNotOptimize(system.GetExitNotify());
}
BENCHMARK(ReadNumber);

void ReadText(benchmark::State& state) {
    IQxQuoteSys& system = *Settings().GetQuoteSys();
    for (auto _ : state)
        benchmark::DoNotOptimize(system.GetHelpFile());
}
BENCHMARK(ReadText);

void ReadColor(benchmark::State& state) {
    IQxColor& colors = *Settings().GetColor();
    for (auto _ : state)
        benchmark::DoNotOptimize(colors.GetColorItem(3, ""));
}
BENCHMARK(ReadColor);

}  // namespace

BENCHMARK_MAIN();
