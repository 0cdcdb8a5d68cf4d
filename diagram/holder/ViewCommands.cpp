// What keys, the keyboard wizard and the tool bar make the main view do.
#include <cstdlib>

#include "app/Verbs.h"
#include "config/QuoteSys.h"
#include "diagram/holder/DiagramLayer.h"
#include "diagram/holder/DiagramView.h"
#include "diagram/holder/Pages.h"
#include "diagram/holder/Services.h"
#include "helpers/window/BizDialog.h"
#include "keyboard/KeyCommands.h"
#include "outside/sharedon/LinkageParam.h"
#include "outside/sharedon/Url.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/text/Convert.h"
#include "platform/text/Language.h"

int GeneralSortTypeOf(const CString& name) {
    static constexpr struct {
        const char* name;
        int type;
    } types[] = {
        {"上证A股综合", KEYCMD_RANKING_SH_A},      {"深证A股综合", KEYCMD_RANKING_SZ_A},
        {"上证B股综合", KEYCMD_RANKING_SH_B},      {"深证B股综合", KEYCMD_RANKING_SZ_B},
        {"上证债券综合", KEYCMD_RANKING_SH_BONDS}, {"深证债券综合", KEYCMD_RANKING_SZ_BONDS},
        {"上证基金综合", KEYCMD_RANKING_SH_FUNDS}, {"深证基金综合", KEYCMD_RANKING_SZ_FUNDS},
        {"中小板综合", KEYCMD_RANKING_SME},
    };
    for (const auto& type : types) {
        if (name == type.name)
            return type.type;
    }
    return KEYCMD_RANKING_ALL_A;
}

void CDiagramView::Notify(UINT id, std::initializer_list<std::pair<const char*, CString>> params,
                          const CString& sender) {
    if (!m_pLayout)
        return;
    CDrawBaseParam set;
    for (const auto& [key, value] : params)
        set.SetString(key, value);
    const Layer layer = m_pLayout;
    layer->SendLayoutNotify(id, &set, sender);
}

CDiagramViewBase::Layer CDiagramView::OpenPage(const CString& name, const common::CodeProperty& stock, BOOL force) {
    const common::CodeProperty kept = stock;
    const Layer layer = SwitchLayer(name, kept, TRUE);
    if (layer)
        RequestStockData(kept, force);
    return layer;
}

void CDiagramView::ShowQuoteDiagramPanel() {
    IMainWnd* main = MainWnd();
    if (main && !main->IsPanelActive("quote_diagram", "public_owner"))
        ShowPanel("quote_diagram");
    ShowWindow(SW_SHOW);
}

bool CDiagramView::SyncCurStockFromLayer() {
    if (!m_pLayout)
        return false;
    common::CodeProperty selected;
    CCodePropertyArray list;
    if (m_pLayout->HasSelection() && m_pLayout->GetLayerStockList(selected, list)) {
        const bool hasList = !list.IsEmpty() || selected.code.code.empty();  // where nothing is selected there is none
        common::CodeProperty block;
        CCodePropertyArray blocks;
        if (selected.code.market == common::MARKET_OTHER && m_pLayout->GetLayerStockListOfKind4(block, blocks)) {
            selected = block;
            list = blocks;
        }
        if (hasList)
            SetStockList(list);
        if (!SetCurStock(selected, FALSE) && !hasList)
            LoadStockList(selected, TRUE);
        m_pLayout->SetStocks(m_stocks);
    }
    return !GetCurStock().code.code.empty();
}

// Nothing may be bought, noted or deleted for a security that the user never chose; what only shows one has the index.
bool CDiagramView::FindStockToShow() {
    if (SyncCurStockFromLayer())
        return true;
    const auto index = PropertyOf({common::TYPE_INDEX, common::MARKET_SH, "000001"});
    if (!m_pLayout || !index)
        return false;
    LoadStockList(*index, TRUE);
    return true;
}

// On the others the wheel and the page keys belong to the list.
bool CDiagramView::IsSteppableLayer() const {
    for (const char* name :
         {"QuoteReport", "Self", "SelfEx", "SelfFinance", "SelfSetting", "StockAndInfo", "AnalyseOption",
          "BlockMonitor", "SkyMap", "AnalyseReport", "AHRelated", "Home", "FundMoveMonitor"}) {
        if (IsCurrentLayer(name))
            return false;
    }
    return true;
}

int CDiagramView::ShownChartKind() const {
    return std::atoi(m_pLayout->GetLayerParam("Candora")) & 15;
}

// From the detail page the same command leads back to the chart.
void CDiagramView::OpenDetail(const CString& page) {
    if (!FindStockToShow())
        return;
    if (!IsCurrentLayer(page))
        OpenPage(page, GetCurStock());
    else if (ShownChartKind() == 2)
        OpenPage("TechAnalysis", GetCurStock());
    else if (ShownChartKind() == 1)
        OpenPage("FenShiChart", GetCurStock());
}

void CDiagramView::OpenIndex(const common::CodeID& code) {
    const auto index = PropertyOf(code);
    if (!index)
        return;
    SwitchLayer("FenShiChart", *index, TRUE);
    LoadStockList(*index, TRUE);
    RequestStockData(*index, FALSE);
}

void CDiagramView::ToggleChartKind() {
    if (!FindStockToShow())
        return;
    if (IsCurrentLayer("DealDetail") || IsCurrentLayer("PriceBook")) {
        const int kind = ShownChartKind();
        Notify(LAYOUT_CHART_KIND, {{"tech_type", kind == 2 ? "1" : kind == 1 ? "2" : ""}});
        return;
    }
    SwapChartLayer();
}

void CDiagramView::SwapChartLayer() {
    if (!FindStockToShow())
        return;
    const CString page = IsCurrentLayer("FenShiChart")    ? CString("TechAnalysis")
                         : IsCurrentLayer("TechAnalysis") ? CString("FenShiChart")
                                                          : m_lastChartLayout;
    OpenPage(page, GetCurStock());
}

int CDiagramView::OpenSelfBlock() {
    if (!IsCurrentLayer("Self"))
        SwitchLayer("Self", {}, TRUE);
    OpenGroup();
    return ForwardKey(VK_F6, 1);
}

int CDiagramView::ForwardKey(UINT key, UINT flags) {
    const Layer layer = m_pLayout;
    return layer ? layer->DispatchKey(key, 0, flags) : 0;
}

void CDiagramView::OpenStockDetailsPage() {
    SyncCurStockFromLayer();
    const common::CodeProperty stock = GetCurStock();
    IQxQuoteSys* system = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    const CString base = system ? system->GetZNJPUrl() : CString();
    if (stock.code.type != common::TYPE_STOCK || stock.code.code.empty() || base.IsEmpty())
        return;
    constexpr int tesmirEdition = 5;
    const std::string code = stock.code.toString();
    CString address;
    if (IVersionDefine::instance()->GetEdition() == tesmirEdition) {
        CUrl page((base + "stockDetails").Str());
        page.setQuery("stockcode", code);
        page.setQuery("stockname", text::GbkToUtf8(stock.name));
        address = page.toString() + "&";
    } else {
        CUrl page((base + "Stocks").Str());
        page.setQuery("pubCode", stock.code.code);
        page.setQuery("pubCompanyCode", code.substr(code.find('.') + 1));
        address = page.toString() + "&";
    }
    OpenWebPage("openQuoteBrowser", address, "");
}

void CDiagramView::OpenWebPage(const CString& id, const CString& option, const CString& module) {
    if (option.IsEmpty())
        return;
    if (!IsCurrentLayer("QuoteBrowser"))
        SwitchLayer("QuoteBrowser", {}, TRUE);
    Notify(LAYOUT_WEB_PAGE, {{"id", id}, {"option", option}, {"moduleId", module}});
    ShowQuoteDiagramPanel();
}

// Also where it is open: its page may not have come.
void CDiagramView::OpenF10Info() {
    if (!FindStockToShow() || IsCurrentLayer("F10InfoFullScreen"))
        return;
    const common::CodeProperty stock = GetCurStock();
    if (!HasCompanyInformation(stock.code)) {
        ::MessageBox(::GetAncestor(m_hWnd, GA_ROOT), text::InUsersCharacters("暂无数据！"), "提示", MB_OK);
        return;
    }
    if (!IsCurrentLayer("F10Info") && !SwitchLayer("F10Info", {}, TRUE))
        return;
    TellCompany(stock);
    RequestStockData(stock, FALSE);
}

// The page follows the view's security only when it has shown one.
void CDiagramView::TellCompany(const common::CodeProperty& stock) {
    Notify(LAYOUT_WEB_PAGE, {{"id", "F10Info"}, {"code", stock.code.toFullString()}, {"Name", stock.name}});
}

void CDiagramView::OpenGeneralSort(int type) {
    ShowPanel("general_sort");
    CString text;
    text.Format("%d", type);
    CLinkageParam bag;
    bag.AddParam("type", text);
    m_host->PostLinkageMsg(LINKAGE_GENERAL_SORT, &bag);
}

void CDiagramView::OpenBlockMonitor(int command) {
    static constexpr struct {
        const char* types;
        const char* name;
    } blocks[] = {
        {"42241|42242|42244", "全部板块"}, {"42244", "行业板块"}, {"42242", "概念板块"}, {"42241", "地域板块"}};
    if (!IsCurrentLayer("BlockMonitor") && !SwitchLayer("BlockMonitor", {}, TRUE))
        return;
    const bool isKnown = command >= KEYCMD_BLOCKS && command <= KEYCMD_REGION_BLOCKS;
    Notify(LAYOUT_BLOCK_MONITOR, {{"block_market_type", isKnown ? blocks[command - KEYCMD_BLOCKS].types : ""},
                                  {"block_name", isKnown ? blocks[command - KEYCMD_BLOCKS].name : ""}});
}

BOOL CDiagramView::OpenDefaultPage(int page) {
    switch (page) {
        case 1:
            return OpenPage("StockAndInfo", GetCurStock()) != nullptr;
        case 2:
            OpenSelfBlock();
            return TRUE;
        case 3:
            if (!OpenPage("QuoteReport", GetCurStock()))
                return FALSE;
            Notify(LAYOUT_TOOLBAR_COMMAND, {{"id", "stockoptionSH"}});
            return TRUE;
    }
    return FALSE;
}
