// The plug-in's entry points, and the diagrams it makes.
#include <strings.h>

#include <cstring>

#include "outside/journa/LogScope.h"
#include "platform/mfc/App.h"
#include "reports/analysis/BlockDescripMng.h"
#include "reports/analysis/FundAnalyse.h"
#include "reports/analysis/MainForceTracke.h"
#include "reports/analysis/StockBlockInfo.h"
#include "reports/analysis/StockDepthData.h"
#include "reports/funds/FundMonitorMng.h"
#include "reports/holders/MajorityShareholder.h"
#include "reports/market/MarketReport.h"
#include "reports/news/AnnounceReport.h"
#include "reports/news/AnnounceReportSelf.h"
#include "reports/panels/FigureLists.h"
#include "reports/panels/IndexList.h"
#include "reports/panels/QuoteForm.h"
#include "reports/panels/TickList.h"
#include "reports/panels/Titles.h"
#include "reports/panels/TrendDetail.h"
#include "reports/ranking/GeneralSort.h"
#include "reports/ranking/GeneralSortUnit.h"
#include "reports/self/MiniQuoteReportEx.h"
#include "reports/self/SelfReport.h"
#include "reports/wizard/ShortTermWizard.h"
#include "skin/Facette.h"

// C linkage keeps the names unmangled, so an entry can be looked up by its plain name, and the
// visibility attribute exports it even where the build hides symbols by default.
#define GRIDORA_ENTRY extern "C" __attribute__((visibility("default")))

namespace {

class CGridoraApp : public CWinApp {
public:
    // The answer of the base class is dropped, so start-up reports success in any case.
    BOOL InitInstance() override {
        Facette_LoadSkinResourceFromFolder("skin\\KZRSkins");
        CWinApp::InitInstance();
        return TRUE;
    }
    int ExitInstance() override {
        UnstallFacette();
        return CWinApp::ExitInstance();
    }
};

// The application object has to be a global: MFC calls InitInstance and ExitInstance on the one
// that exists.
CGridoraApp g_app;

struct DiagramRow {
    const char* name;
    // A plain function pointer keeps the table constexpr, and no diagram is built before its row
    // is chosen.
    IDrawBase* (*make)();
};

// Each call builds a new diagram, so two requests for the same name get separate objects.
template <class Diagram>
IDrawBase* Make() {
    return new Diagram;
}

// Fits the table like Make, but hands out the shared report instead of a new one. UninitEntity
// ends that report.
IDrawBase* SharedSelfReport() {
    return &CDrawQuoteReportSelfBlock::Shared();
}

// The start of a name is enough; the first row that begins with it counts.
constexpr DiagramRow c_diagrams[] = {
    {"DiagramRStockTitle", Make<CDrawRStockTitle>},
    {"DiagramRStockTitleEx", Make<CDrawRTitle>},
    {"DiagramRStockForm", Make<CDrawRStockForm>},
    {"DiagramRQSZZForm", Make<CDrawRQSZZForm>},
    {"DiagramRQSZZTick", Make<CDrawRQSZZTick>},
    {"DiagramRTick", Make<CDrawRTick>},
    {"DiagramRFinance", Make<CDrawRFinance>},
    {"DiagramTrendDetail", Make<CDrawTrendDetail>},
    {"DiagramExitRight", Make<CDrawExitRight>},
    {"DiagramQuoteReportMini", Make<CDrawMiniQuoteReport>},
    {"DiagramQuoteReportMiniEx", Make<CDrawMiniQuoteReportEx>},
    {"DiagramQuoteReportSTARMarketEx", Make<CDrawQuoteReportSTARMarketEx>},
    {"DiagramMajorityShareholder", Make<CDrawMajorityShareholder>},
    {"DiagramValue", Make<CDrawRValue>},
    {"DiagramSort", Make<CDrawQuoteGeneralSort>},
    {"DiagramSortUnit", Make<CDrawQuoteGeneralSortUnit>},
    {"DiagramIndex", Make<CDrawIndex>},
    {"DiagramShortWizard", Make<CDrawShortTermWizard>},
    {"DiagramShortWizardMini", Make<CDrawShortTermWizardMini>},
    {"DiagramFundAnalyse", Make<CFundAnalyse>},
    {"DiagramBlockDescrip", Make<CDrawBlockDescripMng>},
    {"DiagramAnnounceReport", Make<CAnnounceReport>},
    {"DiagramAnnounceReportSelf", Make<CAnnounceReportSelf>},
    {"DiagramStockDepthData", Make<CStockDepthData>},
    {"DiagramStockBlockInfo", Make<CStockBlockInfo>},
    {"DiagramMainForceTracke", Make<CMainForceTracke>},
    {"DiagramQuoteReportSelfBlock", SharedSelfReport},
    {"DiagramFundMonitorMng", Make<CDrawFundMonitorMng>},
};

}  // namespace

GRIDORA_ENTRY int InitEntity() {
    // The object needs its name: a nameless one would be destroyed at the end of this line and not
    // at the return.
    const LogScope trace(g_logger, "InitEntity");
    return 0;
}

GRIDORA_ENTRY int UninitEntity() {
    CDrawQuoteReportSelfBlock::EndShared();
    return 0;
}

// The whole name must match here, upper and lower case included, unlike the names of diagrams. A
// null or unknown name gets null, and the second parameter is not used.
GRIDORA_ENTRY void* GetServiceObject(const char* name, void*) {
    return name && std::strcmp(name, "IDrawQuoteReportSelfBlock") == 0 ? IDrawQuoteReportSelfBlock::instance()
                                                                       : nullptr;
}

// The caller releases it by its own Release.
GRIDORA_ENTRY IDrawBase* GetDiagramInstance(const char* name) {
    if (!name)
        return nullptr;
    for (const DiagramRow& row : c_diagrams) {
        // Only as many characters as the caller gave are compared, without regard to case, so the
        // order of the rows decides: "diagramsort" fits both DiagramSort and DiagramSortUnit and
        // gets the first. A short name must stand before the longer ones that begin with it, or
        // its own row could not be reached. A name longer than its row, such as "DiagramIndexX",
        // fits none.
        if (strncasecmp(name, row.name, std::strlen(name)) == 0)
            return row.make();
    }
    return nullptr;
}
