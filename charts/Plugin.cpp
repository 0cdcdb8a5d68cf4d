// The plug-in's entry points, and the diagrams it makes.
#include <strings.h>

#include <cstring>

#include "charts/Log.h"
#include "charts/analysis/cost/DiagramCostDistribution.h"
#include "charts/analysis/market/DrawMarketAnalysis.h"
#include "charts/analysis/market/DrawMarketDistribution.h"
#include "charts/analysis/market/DrawMarketTrend.h"
#include "charts/composition/MultiStockPeriodMgr.h"
#include "charts/intraday/FenshiMgr.h"
#include "charts/kline/TechKLineMgr.h"
#include "platform/mfc/App.h"
#include "skin/Facette.h"

// C linkage keeps the plain name that a loader looks up, and the default visibility exports it
// even when the library is built with hidden symbols.
#define CANDORA_ENTRY extern "C" __attribute__((visibility("default")))

namespace {

// Ties the skin to the life of the module: loaded after the base has started, and unloaded before
// the base ends. InitInstance returns TRUE whatever the loading yields, so a missing skin does not
// keep the module from starting.
class CCandoraApp : public CWinApp {
public:
    BOOL InitInstance() override {
        CWinApp::InitInstance();
        Facette_LoadSkinResourceFromFolder("skin\\KZRSkins");
        return TRUE;
    }
    int ExitInstance() override {
        UnstallFacette();
        return CWinApp::ExitInstance();
    }
};

CCandoraApp g_app;

// Pairs a name with a function that makes the diagram. The functions are plain pointers without
// arguments, which lets the table be a constant.
struct DiagramRow {
    const char* name;
    IDrawBase* (*make)();
};

// The variant is a template argument, so that each one becomes a function of its own without
// parameters and fits DiagramRow. MakeLight does the same with the mode.
template <CTechKLineMgr::Variant variant>
IDrawBase* MakeKLine() {
    return new CTechKLineMgr(variant);
}

template <class Diagram>
IDrawBase* Make() {
    return new Diagram;
}

template <class Chart, CLightChart::Mode mode>
IDrawBase* MakeLight() {
    return new Chart(mode);
}

// The start of a name is enough; the first row that begins with it counts.
constexpr DiagramRow c_diagrams[] = {
    {"Candora", MakeKLine<CTechKLineMgr::normal>},
    {"DiagramDOVATechKLine", MakeKLine<CTechKLineMgr::dova>},
    {"DiagramSpecialKLine", MakeKLine<CTechKLineMgr::simple>},
    {"DiagramFenshi", Make<CFenshiMgr>},
    {"DiagramNormalFenshi", MakeLight<CDrawFenShi, CLightChart::normal>},
    {"DiagramNormalKLine", MakeLight<CDrawTechKLine, CLightChart::normal>},
    {"DiagramCostDistribution", Make<CDiagramCostDistribution>},
    {"DiagramComposition", Make<CMultiStockPeriodMgr>},
    {"DiagramHisMemory", MakeKLine<CTechKLineMgr::historyRecall>},
    {"DiagramSingleKLine", MakeLight<CDrawTechKLine, CLightChart::single>},
    {"DiagramSingleFenShi", MakeLight<CDrawFenShi, CLightChart::single>},
    {"MarketDistribution", Make<CDrawMarketDistribution>},
    {"MarketTrend", Make<CDrawMarketTrend>},
    {"MarketAnalysis", Make<CDrawMarketAnalysis>},
};

}  // namespace

CANDORA_ENTRY int InitEntity() {
    g_logger.FormatLog(5000, "%d>%s ", "%s BEGIN:", __LINE__, __func__, "");
    return 1;
}

CANDORA_ENTRY int UninitEntity() {
    return 1;
}

// The caller releases it by its own Release.
CANDORA_ENTRY IDrawBase* GetDiagramInstance(const char* name) {
    // A null name counts as one of length 0. Comparing no characters finds them equal, so null and
    // empty names both get the first row, the normal K-line chart.
    const size_t length = name ? std::strlen(name) : 0;
    // The order of the rows decides between names with a common start: "DiagramSingle" gives the
    // K-line chart, which stands before the Fenshi one. A new row placed higher can take over a
    // short name that callers already use.
    for (const DiagramRow& row : c_diagrams) {
        // Case does not matter. The length test turns down a name longer than the row's, so
        // "CandoraX" does not match "Candora".
        if (length <= std::strlen(row.name) && strncasecmp(row.name, name ? name : "", length) == 0)
            return row.make();
    }
    return nullptr;
}
