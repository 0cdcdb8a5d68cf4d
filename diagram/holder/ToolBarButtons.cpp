// The buttons of the tool bar, as they reach the main view.
#include <algorithm>
#include <map>

#include "app/Verbs.h"
#include "config/QuoteSys.h"
#include "diagram/foundation/DiagramToTrade.h"
#include "diagram/holder/Advertisements.h"
#include "diagram/holder/DiagramLayer.h"
#include "diagram/holder/DiagramView.h"
#include "diagram/holder/Services.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/CustomServiceHelper.h"
#include "outside/sharedon/Url.h"
#include "platform/text/Convert.h"
#include "web/Webpane.h"

namespace {

void OpenInWebPanel(const CString& address) {
    IMainWnd* main = MainWnd();
    if (main && !address.IsEmpty())
        main->ExecuteMenuCommand("Webpane", "Web", address);
}

}  // namespace

void CDiagramView::OnToolBarButton(CLinkageParam* event) {
    if (!event || !m_pLayout)
        return;
    using Act = void (*)(CDiagramView & view, CLinkageParam & event);
    static const std::map<CString, Act> buttons{
        {"back",
         [](auto& view, auto&) {
             if (!MainWnd())
                 return;
             view.OnBack();
             view.ShowQuoteDiagramPanel();
         }},
        {"home",
         [](auto& view, auto&) {
             view.OpenChartPage("Home");
             ShowAdvertisements();
         }},
        {"comprehensive", [](auto& view, auto&) { view.OpenChartPage("StockAndInfo"); }},
        {"self",
         [](auto& view, auto&) {
             view.OpenSelfBlock();
             view.ShowQuoteDiagramPanel();
         }},
        {"buy", [](auto& view, auto&) { view.SyncCurStockFromLayer(); }},
        {"sell", [](auto& view, auto&) { view.SyncCurStockFromLayer(); }},
        {"cancel", [](auto& view, auto&) { CDiagramToTrade::CancelTradeOrder(view.m_host); }},
        {"fenshi", [](auto& view, auto&) { view.OpenChartPage("FenShiChart"); }},
        {"tech", [](auto& view, auto&) { view.OpenChartPage("TechAnalysis"); }},
        {"drawlinebtn",
         [](auto& view, auto&) {
             view.OpenChartPage("TechAnalysis");
             view.Notify(LAYOUT_TOOLBAR_COMMAND, {{"id", "drawlinebtn"}});
         }},
        {"comprehensiveOption", [](auto& view, auto&) { view.OpenChartPage("AnalyseOption"); }},
        {"KSV", [](auto& view, auto& event) { view.OnTurningPointButton(event); }},
        {"dealdetail",
         [](auto& view, auto&) {
             view.OpenDealDetail();
             view.ShowQuoteDiagramPanel();
         }},
        {"pricebook",
         [](auto& view, auto&) {
             view.OpenPriceBook();
             view.ShowQuoteDiagramPanel();
         }},
        {"multistock", [](auto& view, auto&) { view.OnCompositionButton("multistock", "256"); }},
        {"multiperiod", [](auto& view, auto&) { view.OnCompositionButton("multiperiod", "512"); }},
        {"history",
         [](auto& view, auto&) {
             view.FindStockToShow();
             ShowPanel("react_of_history");
             view.NotifyCurStock();
         }},
        {"zxkf", [](auto& view, auto&) { view.OnServiceButton(); }},
        {"drawline",
         [](auto& view, auto&) {
             view.Notify(LAYOUT_TOOLBAR_COMMAND, {{"id", "drawline"}});
         }},
        {"productinfo", [](auto& view, auto&) { view.OnProductInfoButton(); }},
        {"extendedlayout", [](auto& view, auto& event) { view.OpenExtendedLayout(event); }},
        {"statistic", [](auto& view, auto&) { view.OnStatisticButton(); }},
        {"blockadscription",
         [](auto& view, auto&) {
             auto* tools = FindService<IUtilane>("Utilane.MainInterface");
             if (tools && view.FindStockToShow())
                 tools->ShowBlockAdscription(&view.GetCurStock().code);
         }},
        {"f10",
         [](auto& view, auto&) {
             view.OpenF10Info();
             view.ShowQuoteDiagramPanel();
         }},
        {"express", [](auto& view, auto& event) { view.OnAnalysisButton(event); }},
        {"risk", [](auto& view, auto& event) { view.OnMarketButton(event); }},
        {"rank",
         [](auto& view, auto& event) { view.OpenGeneralSort(GeneralSortTypeOf(event.GetString("toolbar_wparam"))); }},
        {"refresh",  // a list is made anew before its data is asked for
         [](auto& view, auto& event) {
             view.Notify(LAYOUT_WEB_REFRESH, {}, event.m_strSender);
             view.RequestStockData(view.GetCurStock(), TRUE);
         }},
        {"valtriAssistant", [](auto&, auto&) { ShowPanel("quote_valtri_tool"); }},
        {"option_monitor", [](auto&, auto&) { ShowPanel("option_monitor"); }},
        {"headlines",
         [](auto&, auto&) {
             IQxQuoteSys* system = FindSettings(&IQXInterfaceMng::GetQuoteSys);
             CString address;
             if (system && system->GetNewsInfo(&address))
                 OpenInWebPanel(address);
         }},
        {"openQuoteBrowser",
         [](auto& view, auto& event) {
             view.OpenWebPage("openQuoteBrowser", event.GetString("toolbar_option"),
                              event.GetString("toolbar_module_id"));
         }},
        {"openAdQuoteBrowser",
         [](auto& view, auto& event) {
             view.OpenWebPage("openAdQuoteBrowser", event.GetString("toolbar_option"), "");
         }},
    };
    static const std::vector<CString> markets{
        "stocka",           "bond",         "gem",           "fund",      "small",
        "commodityfutures", "indexfutures", "stockoptionSH", "hkexpress", "shexpress",
        "szexpress",        "hk2shexpress", "hk2szexpress",  "stiBlock",  "index"};
    const CString id = event->GetString("toolbar_id");
    const auto button = buttons.find(id);
    if (button != buttons.end())
        button->second(*this, *event);
    else if (std::find(markets.begin(), markets.end(), id) != markets.end())
        OnMarketButton(*event);
}

void CDiagramView::OpenChartPage(const CString& name) {
    const bool isHomeKind = name == "Home" || name == "StockAndInfo";  // these need no security
    if (!IsCurrentLayer(name) && (isHomeKind || FindStockToShow()))
        OpenPage(name, GetCurStock());
    ShowQuoteDiagramPanel();
}

void CDiagramView::OnCompositionButton(const CString& name, const CString& kind) {
    if (IsCurrentLayer("Composition") || (FindStockToShow() && OpenPage(name, GetCurStock())))
        Notify(LAYOUT_COMPOSITION, {{"int", kind}});
    ShowQuoteDiagramPanel();
}

void CDiagramView::OnMarketButton(CLinkageParam& event) {
    const CString id = event.GetString("toolbar_id");
    if (!IsCurrentLayer("QuoteReport"))
        SwitchLayer("QuoteReport", {}, TRUE);
    if (id != "risk")
        Notify(LAYOUT_PAGE_LEFT, {{"id", "1007"}, {"option", event.GetString("toolbar_option")}});
    Notify(LAYOUT_TOOLBAR_COMMAND, {{"id", id}, {"wparam", event.GetString("toolbar_wparam")}});
    ShowQuoteDiagramPanel();
}

void CDiagramView::OnTurningPointButton(CLinkageParam& event) {
    if (!IsCurrentLayer("KSV")) {
        common::CodeProperty index;
        index.code = {common::TYPE_INDEX, common::MARKET_EX, event.GetString("toolbar_option").Str()};
        index.name = "趋势转折";
        CCodePropertyArray list;
        list.Add(index);
        SetStockList(list);
        OpenPage("TechAnalysis", index);
    }
    ShowQuoteDiagramPanel();
}

void CDiagramView::OnStatisticButton() {
    const bool isChart =
        (m_pLayout && m_pLayout->IsChartPage()) || IsCurrentLayer("DealDetail") || IsCurrentLayer("PriceBook");
    if (!isChart) {
        if (!FindStockToShow())
            return;
        const common::CodeProperty stock = GetCurStock();
        SwitchLayer(m_lastChartLayout, stock, TRUE);
        RequestStockData(stock, FALSE);
    }
    Notify(LAYOUT_TOOLBAR_COMMAND, {{"id", "statistic"}});
}

void CDiagramView::OnAnalysisButton(CLinkageParam& event) {
    const CString page = event.GetString("toolbar_wparam");
    CLinkageParam bag;
    if (page == "星空图") {
        bag.AddParam("diagram_layout_name", "SkyMap");
        bag.AddParam("diagram_msg_id", "0");
    } else {
        if (!FindStockToShow())
            return;
        ShowPanel("jiange_diagram");
        bag.AddParam("diagram_layout_name", page == "江恩正方" ? "DiagramJiangeSquare" : "DiagramJiangeHexagon");
        bag.AddParam("diagram_msg_id", std::to_string(LINKAGE_STOCK));
        bag.addParamCodeID(GetCurStock().code);
    }
    m_host->PostLinkageMsg(LINKAGE_OPEN_LAYOUT, &bag);
}

// A page without a security leads there too: the entry stands in the menu of the help. So does an index: the address
// has no room for its market, and its digits may be those of a company.
void CDiagramView::OnProductInfoButton() {
    IQxQuoteSys* system = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    CString address, placeholder;
    if (!system || !system->GetProductInfo(&address, &placeholder))
        return;
    SyncCurStockFromLayer();
    const common::CodeID code = GetCurStock().code;
    if (!placeholder.IsEmpty())
        address.Replace(placeholder, code.type == common::TYPE_INDEX ? "" : code.code.c_str());
    OpenInWebPanel(address);
}

// The page of the customer service gets the user's token, so its address comes from the settings alone.
void CDiagramView::OnServiceButton() {
    IQxQuoteSys* system = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    auto* browser = FindService<IWebpane>("Webpane.MainInterface");
    IMainWnd* main = MainWnd();
    CString address = system ? system->GetZXKFUrl() : CString();
    if (!browser || !main || address.IsEmpty())
        return;
    LoginAccountInfo account;
    ILoginAccount::instance()->GetAccountInfo(account);
    for (const CString& value : {CString("chat"), account.token}) {
        const int place = address.Find("%s");
        const CString encoded = CUrlOperator::encode(text::GbkToUtf8(value));
        if (place >= 0)
            address = address.Left(place) + encoded + address.Mid(place + 2);
    }
    address += "&ucId=" + CString(CUrlOperator::encode(account.ucId.Str()));
    browser->ShowWebDialog(CWnd::FromHandle(main->GetMainHwnd()), "在线客服", address);
}

void CDiagramView::OpenExtendedLayout(CLinkageParam& event) {
    const CString address = event.GetString("toolbar_url");
    if (event.GetString("toolbar_type").CompareNoCase("pop") == 0)
        CustomServiceHelper::Launch(address);
    else
        OpenInWebPanel(address);
}
