// The messages of other windows that the main view follows.
#include "app/Linkage.h"
#include "diagram/holder/DiagramLayer.h"
#include "diagram/holder/DiagramView.h"
#include "diagram/holder/Services.h"
#include "marketdata/ISelfBlockManager.h"
#include "outside/sharedon/LinkageParam.h"
#include "platform/mfc/MdiFrame.h"

namespace {

// Another page of the main window, as the web sites.
class PrintedFrame : public IPrintFrameNotify {
public:
    explicit PrintedFrame(CWnd& page) : m_page(page) {}
    void OnPrintDraw(CDC* dc) override { ::PrintWindow(m_page, dc->m_hDC, 0); }
    CSize GetPrintSize() override {
        CRect place;
        m_page.GetWindowRect(&place);
        return place.Size();
    }
    CString GetPrintTitle() override {
        CString title;
        m_page.GetWindowText(title);
        return title;
    }

private:
    CWnd& m_page;
};

// The page that hides the view's own; null: none does.
CWnd* PageBefore(const CWnd& view) {
    auto* own = DYNAMIC_DOWNCAST(CMDIChildWndEx, view.GetParentFrame());
    CMDIFrameWndEx* frame = own ? own->GetMDIFrame() : nullptr;
    CWnd* active = frame ? frame->MDIGetActive() : nullptr;
    return active == own ? nullptr : active;
}

}  // namespace

void CDiagramView::OnLinkageMsg(CLinkageParam* event) {
    const CString from = event->GetString("view_from");
    if (from == "DiagramDockView" || from == "DiagramiTPView" || from == "DiagramSingleView")
        return;
    if (HandOnNews(event))
        return;
    const bool isOwnKind = from == "DiagramView";
    switch (event->m_nMsgId) {
        case LINKAGE_PRINT:
            Print(event->GetString("print_type"));
            break;
        case LINKAGE_TOOL_BUTTON:
            OnToolBarButton(event);
            break;
        case LINKAGE_REDRAW_INTRADAY:
            SendLayerNotify(event, LAYOUT_REDRAW_INTRADAY);
            break;
        case LINKAGE_TO_PAGE:
            SendLayerNotify(event, LINKAGE_TO_PAGE);
            break;
        case LINKAGE_KEY:
            if (!isOwnKind)
                OnKeyElsewhere(event);
            break;
        case LINKAGE_STOCK:
            if (!isOwnKind)
                OnStockLinkage(event);
            break;
        case LINKAGE_OPEN_LAYOUT:
            OnOpenLayout(event);
            break;
        case LINKAGE_STEP:
            event->GetString("direction") == "UP" ? OnPrev(1) : OnNext(1);
            break;
        case LINKAGE_BACK:
        case LINKAGE_BACK_TOO:
            OnBack();
            break;
        case LINKAGE_ASK_STOCK:
            if (FindStockToShow())
                NotifyCurStock();
            break;
        case LINKAGE_KEYBOARD_COMMAND:
            OnKeyboardCommand(KN_COMMAND, event->GetInt("keyboard_cmd"));
            ShowQuoteDiagramPanel();
            break;
        case LINKAGE_HK_LEVEL2:
            theLog.Debug("--- 收到打开港股Level2布局页面的请求，开始切换布局");
            RefreshLayer();
            break;
    }
}

// F5 may bring the security that is selected there: a chart that this opens is not swapped as well.
void CDiagramView::OnKeyElsewhere(CLinkageParam* event) {
    const int key = event->GetInt("keydown_value");
    const bool opensChart = !event->GetCodeID().code.empty() && !(m_pLayout && m_pLayout->IsChartPage());
    if (!event->GetCodeID().code.empty())
        OnOpenLayout(event);
    ShowQuoteDiagramPanel();  // a web page may lie over it
    SetFocus();
    if (!opensChart)
        PostMessage(key == VK_F10 ? WM_SYSKEYDOWN : WM_KEYDOWN, key, 0);
}

void CDiagramView::Print(const CString& kind) {
    auto* tools = FindService<IUtilane>("Utilane.MainInterface");
    if (!tools)
        return;
    const auto print = [&](IPrintFrameNotify& page) {
        if (kind == "preview")
            tools->PrintPreview(&page);
        else if (kind == "now")
            tools->PrintDiagram(&page);
    };
    CWnd* before = PageBefore(*this);
    if (!before)
        return print(*this);
    PrintedFrame page(*before);
    print(page);
}

// A message about the kind of chart names no page: the shown one stays when it has that kind already.
CString CDiagramView::GetTargetLayoutName(CLinkageParam* event) const {
    if (event->GetInt("diagram_msg_id") != LAYOUT_CHART_KIND)
        return event->GetString("diagram_layout_name");
    const int kind = event->GetInt("tech_type") & 15;
    if (kind != 1 && kind != 2)
        return m_lastChartLayout;
    const CString page = kind == 1 ? "FenShiChart" : "TechAnalysis";
    if (IsCurrentLayer(page) && event->GetCodeID().type == GetCurStock().code.type)
        return "";
    if (IsCurrentLayer("DealDetail") || IsCurrentLayer("PriceBook"))
        return m_pLayout->GetName();
    return page;
}

void CDiagramView::OnOpenLayout(CLinkageParam* event) {
    CString name = GetTargetLayoutName(event);
    for (const char* inWindowsOfTheirOwn :
         {"DiagramJiangeHexagon", "DiagramJiangeSquare", "DiagramReactOfHistory", "ShortWizard", "DiagramSort"}) {
        if (name == inWindowsOfTheirOwn)
            return;
    }
    const common::CodeID code = event->GetCodeID();
    if (!code.code.empty() && code == std::exchange(m_typedIntoCell, {}) && m_pLayout && m_pLayout->IsComposition())
        return;
    if (!code.code.empty()) {
        const auto stock = PropertyOf(code);
        if (!stock)
            return;
        if (name.IsEmpty() && m_pLayout)
            name = m_pLayout->GetName();
        if (CDiagramLayer::IsChartPage(name))
            NoteExposure(event, *stock);
        SwitchLayer(name, *stock, TRUE);
        LoadStockList(*stock, event->GetInt("diagram_no_req_stocklist") == 0 || IndexOf(stock->code) < 0);
        if (IsCurrentLayer("F10Info"))
            TellCompany(*stock);
        RequestStockData(*stock, FALSE);
    } else {
        OpenWithoutStock(name);
        if (name == "Self" && !IsCurrentLayer(name))
            ShowGroup(event->GetString("block_name"));
    }
    SendLayerNotify(event);
    if (event->GetInt("active_quote") == 0)
        ShowQuoteDiagramPanel();
}

void CDiagramView::OpenWithoutStock(const CString& name) {
    for (const char* own : {"QuoteReport", "Self", "Block", "SelfEx", "SelfFinance", "SelfSetting"}) {
        if (name == own) {
            OpenPage(name, {}, TRUE);
            return;
        }
    }
    for (const char* list : {"SkyMap", "AnalyseReport", "AHRelated", "StockAndInfo", "FundMoveMonitor"}) {
        if (name == list) {
            OpenPage(name, {});
            return;
        }
    }
    const common::CodeProperty stock = GetCurStock();
    if (stock.code.code.empty() || name.IsEmpty() || IsCurrentLayer(name))
        return;
    SwitchLayer(name, {}, TRUE);
    RequestStockData(stock, FALSE);
}

// Where no page lists the user's groups: the chart of a group's first security. Page Down goes through the others.
void CDiagramView::ShowGroup(const CString& name) {
    ISelfBlockManager* groups = ISelfBlockManager::instance();
    std::vector<common::CodeID> codes;
    groups->getGroupStocks(groups->isGroupExist(name) ? name : "", codes);
    CCodePropertyArray stocks;
    for (const common::CodeID& code : codes) {
        if (const auto stock = PropertyOf(code))
            stocks.Add(*stock);
    }
    if (stocks.IsEmpty() || !SwitchLayer(m_lastChartLayout, stocks[0], TRUE))
        return;
    SetStockList(stocks);
    RequestStockData(stocks[0], FALSE);
    NotifyCurStock();
}

// Which module led the user to the security. A message that does not say it, after one that did, goes on with that.
void CDiagramView::NoteExposure(CLinkageParam* event, const common::CodeProperty& stock) {
    static CString lastSource;
    static CString lastSender;
    CString source = event->GetString("source_module");
    if (source.IsEmpty() && lastSender.IsEmpty())
        source = lastSource;
    if (source.IsEmpty())
        source = "other";
    m_exposureSource = source;
    m_exposurePolicy = event->GetString("policy_content");
    RecordExposure(stock);
    lastSource = source;
    lastSender = event->m_strSender;
}

void CDiagramView::OnStockLinkage(CLinkageParam* event) {
    const auto stock = PropertyOf(event->GetCodeID());
    if (!stock)
        return;
    if (IsCurrentLayer("AnalyseOption") || SwitchLayer("FenShiChart", *stock, TRUE)) {
        LoadStockList(*stock, TRUE);
        RequestStockData(*stock, FALSE);
    }
    if (event->GetInt("active_quote") == 0)
        ShowQuoteDiagramPanel();
}
