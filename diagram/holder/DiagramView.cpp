#include "diagram/holder/DiagramView.h"

#include "app/Verbs.h"
#include "common/CodeInfo.h"
#include "config/QuoteSys.h"
#include "diagram/foundation/DiagramToTrade.h"
#include "diagram/holder/Advertisements.h"
#include "diagram/holder/DiagramLayer.h"
#include "diagram/holder/Pages.h"
#include "diagram/holder/Services.h"
#include "keyboard/KeyCommands.h"

namespace {

bool LeadsTo(int command, std::string_view page) {
    const char* target = PageOfKeyCommand(command);
    return target && page == target;
}

bool IsPeriodCommand(int command) {
    return command >= KEYCMD_MINUTE1 && command <= KEYCMD_MONTH;
}

}  // namespace

BEGIN_MESSAGE_MAP(CDiagramView, CDiagramViewBase)
ON_WM_KEYDOWN()
ON_WM_SYSKEYDOWN()
ON_WM_MOUSEWHEEL()
END_MESSAGE_MAP()

BOOL CDiagramView::CreateView(CQXBizDialog* host, UINT id, const CString& layout, const common::CodeID& code) {
    if (!CreateWindowIn(host, id, WS_CLIPCHILDREN))
        return FALSE;
    const auto known = PropertyOf(code);
    const common::CodeProperty stock = known ? *known : common::CodeProperty();
    m_homeLayout = layout.IsEmpty() ? CString("QuoteReport") : layout;
    SwitchLayer(m_homeLayout, stock, TRUE);
    if (known && !IsListLayout(m_homeLayout))
        LoadStockList(stock, TRUE);  // a chart as first page has neighbours to page to
    RequestStockData(stock, TRUE);
    if (IQxQuoteSys* system = FindSettings(&IQXInterfaceMng::GetQuoteSys))
        OpenDefaultPage(system->GetQuoteDefaultPage());
    // Built ahead of use, and the place where going back from the first pages ends.
    const Layer browser = IsCurrentLayer("QuoteBrowser") ? nullptr : m_layers.GetLayer("QuoteBrowser", {});
    if (browser) {
        m_backList.insert(m_backList.begin(), browser);  // behind the pages that have something to show
        TakeDiagramsBack();
    }
    return TRUE;
}

void CDiagramView::InitView() {
    RegisterLinkages({LINKAGE_OPEN_LAYOUT, LINKAGE_STOCK, LINKAGE_STEP, LINKAGE_BACK, LINKAGE_BACK_TOO,
                      LINKAGE_ASK_STOCK, LINKAGE_TO_PAGE, LINKAGE_KEYBOARD_COMMAND, LINKAGE_SELF_GROUPS, LINKAGE_PRINT,
                      LINKAGE_TOOL_BUTTON, LINKAGE_SETTINGS, LINKAGE_KEY, LINKAGE_REDRAW_INTRADAY, LINKAGE_HK_LEVEL2,
                      LINKAGE_QUOTES_RESET});
}

void CDiagramView::ActivateView(BOOL active) {
    if (m_pLayout)
        m_pLayout->SetLayerVisible(active);
}

void CDiagramView::SetStockList(const CCodePropertyArray& list) {
    CDiagramViewBase::SetStockList(list);
    NotifyCurStock();
}

void CDiagramView::LoadStockList(const common::CodeProperty& stock, BOOL reload) {
    CDiagramViewBase::LoadStockList(stock, reload);
    NotifyCurStock();
}

common::CodeProperty CDiagramView::SelectStockAt(int index) {
    const common::CodeProperty selected = CDiagramViewBase::SelectStockAt(index);
    if (!selected.code.code.empty())
        NotifyCurStock();
    return selected;
}

BOOL CDiagramView::SetCurStockIndex(int index, BOOL request) {
    if (!CDiagramViewBase::SetCurStockIndex(index, request))
        return FALSE;
    NotifyCurStock();
    return TRUE;
}

BOOL CDiagramView::SetCurStock(const common::CodeProperty& stock, BOOL request) {
    if (!CDiagramViewBase::SetCurStock(stock, request))
        return FALSE;
    NotifyCurStock();
    return TRUE;
}

void CDiagramView::OnPrintDraw(CDC* dc) {
    if (m_pLayout)
        m_pLayout->DrawLayerPrint(dc);
}

CSize CDiagramView::GetPrintSize() {
    CRect client;
    GetClientRect(&client);
    return client.Size();
}

CString CDiagramView::GetPrintTitle() {
    return m_pLayout ? m_pLayout->GetCaption() : CString();
}

void CDiagramView::OnKeyDown(UINT key, UINT repeat, UINT flags) {
    const Layer layer = m_pLayout;
    if (layer && layer->DispatchKey(key, repeat, flags))
        return;
    switch (key) {
        case VK_RETURN:
            SwapChartLayer();
            break;
        case VK_ESCAPE:
            OnBack();
            break;
        case VK_PRIOR:
            OnPrev(1);
            break;
        case VK_NEXT:
            OnNext(1);
            break;
        case VK_F1:
            OpenDealDetail();
            break;
        case VK_F2:
            OpenPriceBook();
            break;
        case VK_F3:
            OpenIndex({common::TYPE_INDEX, common::MARKET_SH, "000001"});
            break;
        case VK_F4:
            OpenIndex({common::TYPE_INDEX, common::MARKET_SZ, "399001"});
            break;
        case VK_F5:
            ToggleChartKind();
            break;
        case VK_F6:
            OpenSelfBlock();
            break;
        case VK_F9:
            OpenStockDetailsPage();
            break;
    }
}

void CDiagramView::OnSysKeyDown(UINT key, UINT repeat, UINT flags) {
    const Layer layer = m_pLayout;
    if (layer && layer->DispatchKey(key, repeat, flags))
        return;
    switch (key) {
        case VK_F10:
            if (::GetKeyState(VK_SHIFT) >= 0)  // else it asks for the context menu
                OpenF10Info();
            break;
        case VK_F9:
            OpenStockDetailsPage();
            break;
        default:
            CDiagramViewBase::OnSysKeyDown(key, repeat, flags);
            break;
    }
}

BOOL CDiagramView::OnMouseWheel(UINT flags, short delta, CPoint point) {
    if (!CDiagramViewBase::OnMouseWheel(flags, delta, point) && !IsCurrentLayer("F10Info"))
        Step(-m_wheel.Turn(delta));
    return TRUE;
}

BOOL CDiagramView::GetKeyboardContext(KeyboardAttachInfo* info) {
    if (::GetFocus() != m_hWnd && ::GetCursor() == ::LoadCursor(nullptr, IDC_IBEAM))
        return FALSE;  // somebody writes
    const bool isChart = m_pLayout && (m_pLayout->IsChartPage() || m_pLayout->IsComposition());
    info->searchFlags = isChart ? 15 : 11;
    info->shortcutMode = IsCurrentLayer("QuoteReport")    ? 0
                         : IsCurrentLayer("TechAnalysis") ? 1
                         : IsCurrentLayer("FenShiChart")  ? 2
                                                          : 3;
    return TRUE;
}

BOOL CDiagramView::OnKeyboardCommand(WPARAM kind, LPARAM value) {
    if (!m_pLayout)
        return FALSE;
    const HWND window = m_hWnd;
    OnShortcutCode(kind, static_cast<int>(value));
    if (!::IsWindow(window) || !m_pLayout)
        return TRUE;  // the program has ended under a dialog of the command
    const Layer layer = m_pLayout;
    const auto* stock = kind == KN_STOCK ? reinterpret_cast<const common::CodeProperty*>(value) : nullptr;
    const bool isForCell = stock && layer->IsComposition();
    if (isForCell)
        m_typedIntoCell = stock->code;
    const BOOL taken = layer->DispatchDiagramMessage(static_cast<UINT>(kind), value);
    if (isForCell)
        SyncCurStockFromLayer();
    return taken;
}

void CDiagramView::OnShortcutCode(WPARAM kind, int code) {
    if (kind != KN_COMMAND)
        return;
    if (LeadsTo(code, "QuoteReport")) {
        if (!IsCurrentLayer("QuoteReport"))
            OpenPage("QuoteReport", {});
    } else if (IsPeriodCommand(code)) {
        if (!IsCurrentLayer("TechAnalysis")) {
            FindStockToShow();
            OpenPage("TechAnalysis", GetCurStock());
        }
    } else {
        RunShortcutCommand(code);
    }
}

void CDiagramView::RunShortcutCommand(int code) {
    if (LeadsTo(code, "DiagramSort")) {
        OpenGeneralSort(code);
        return;
    }
    const auto shanghaiIndex = [](const char* text) { return CodeIDFromCodeInfo(CodeInfo::FromText(0x1100, text)); };
    switch (code) {
        case KEYCMD_BUY:
        case KEYCMD_SELL:
            SyncCurStockFromLayer();
            break;
        case KEYCMD_INFORMATION:
            if (FindStockToShow()) {
                if (auto* tools = FindService<IUtilane>("Utilane.MainInterface"))
                    tools->ShowRelatedInfo(&GetCurStock());
            }
            break;
        case KEYCMD_BLOCKS:
        case KEYCMD_INDUSTRY_BLOCKS:
        case KEYCMD_CONCEPT_BLOCKS:
        case KEYCMD_REGION_BLOCKS:
            OpenBlockMonitor(code);
            break;
        case KEYCMD_CANCEL_ORDER:
            CDiagramToTrade::CancelTradeOrder(m_host);
            break;
        case KEYCMD_DEAL_DETAIL:
            OpenDealDetail();
            break;
        case KEYCMD_PRICE_BOOK:
            OpenPriceBook();
            break;
        case KEYCMD_SH_INDEX:
            OpenIndex({common::TYPE_INDEX, common::MARKET_SH, "000001"});
            break;
        case KEYCMD_SZ_INDEX:
            OpenIndex({common::TYPE_INDEX, common::MARKET_SZ, "399001"});
            break;
        case KEYCMD_CHART_KIND:
            if (!m_pLayout->IsComposition() || !ForwardKey(VK_F5))  // many charts change where they are
                ToggleChartKind();
            break;
        case KEYCMD_OWN_GROUPS:
            OpenSelfBlock();
            break;
        case KEYCMD_PERIOD_BACK:
            ForwardKey(VK_F7);
            break;
        case KEYCMD_PERIOD_ON:
            ForwardKey(VK_F8);
            break;
        case KEYCMD_COMPANY:
            OpenF10Info();
            break;
        case KEYCMD_SSE50:
            OpenIndex(shanghaiIndex("000016"));
            break;
        case KEYCMD_CSI300:
            OpenIndex(shanghaiIndex("000300"));
            break;
        case KEYCMD_CSI500:
            OpenIndex(shanghaiIndex("000905"));
            break;
        case KEYCMD_SHORT_WIZARD: {
            ShowPanel("short_wizard");
            CLinkageParam bag;
            bag.AddParam("type", std::to_string(code));
            m_host->PostLinkageMsg(LINKAGE_SHORT_WIZARD, &bag);
            break;
        }
    }
}

// Of a code that was typed here. The wizard opens the security right afterwards, as it does from any window, and that
// asks for the data: OnOpenLayout.
BOOL CDiagramView::OnKeyboardStock(const common::CodeProperty* chosen) {
    if (!m_pLayout)
        return FALSE;
    const common::CodeProperty stock = *chosen;
    if (IsCurrentLayer("AnalyseOption")) {
        LoadStockList(stock, TRUE);
        RequestStockData(stock, TRUE);
        return TRUE;
    }
    const common::CodeProperty& before = GetCurStock();
    if (IsListLayout(m_pLayout->GetName()))
        SwitchLayer(m_lastChartLayout, stock, TRUE);
    else if (before.code.code.empty() || before.code.type != stock.code.type)
        SwitchLayer(m_pLayout->GetName(), stock, TRUE);  // another kind has a page of its own
    LoadStockList(stock, TRUE);
    return TRUE;
}

void CDiagramView::Step(int steps) {
    const int count = m_stocks.Count(), current = m_stocks.current;
    if (steps == 0 || current < 0 || current >= count || !m_pLayout || !IsSteppableLayer())
        return;
    const common::CodeID before = GetCurStock().code;
    const common::CodeProperty stock = SelectStockAt(((current + steps) % count + count) % count);
    if (stock.code.code.empty())
        return;
    if (stock.code.type != before.type || stock.code.market != before.market) {
        // Of another kind, or the index of the extended market: that has charts of its own, and no other pages.
        if (!SwitchLayer(m_pLayout->GetName(), stock, TRUE) && stock.code.market == common::MARKET_EX)
            SwitchLayer(m_lastChartLayout, stock, TRUE);
    }
    RequestStockData(stock, FALSE);
    RecordExposure(stock);
}

void CDiagramView::OnBack() {
    if (m_backList.empty() || IsCurrentLayer(m_homeLayout)) {
        if (!IsCurrentLayer("home"))
            SwitchLayer("home", {}, TRUE);
        return;
    }
    const Layer page = m_backList.back();
    page->RebindDiagrams();
    if (!LeaveLayer()) {
        TakeDiagramsBack();
        return;
    }
    std::erase(m_backList, page);
    m_stocks = page->GetStocks().value_or(m_stocks);
    ShowLayer(page);
    NotifyCurStock();
    const common::CodeProperty stock = GetCurStock();
    RequestStockData(stock, TRUE);
    IQxQuoteSys* system = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    IMainWnd* main = MainWnd();
    if (system && system->GetVersionConfig() == 1 && m_backList.empty() && main && stock.code.code == "1A0001")
        main->OpenHomePage();
    if (page->GetName() == "Home")
        ShowAdvertisements();
}
