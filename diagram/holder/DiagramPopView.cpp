#include "diagram/holder/DiagramPopView.h"

#include "app/Linkage.h"
#include "diagram/holder/DiagramLayer.h"
#include "diagram/holder/Services.h"
#include "keyboard/KeyCommands.h"
#include "outside/sharedon/LinkageParam.h"

namespace {

bool IsGannPage(const CString& name) {
    return name == "DiagramJiangeSquare" || name == "DiagramJiangeHexagon";
}

constexpr UINT c_takeKeys = WM_APP + 1;

}  // namespace

BEGIN_MESSAGE_MAP(CDiagramPopView, CDiagramViewBase)
ON_WM_KEYDOWN()
ON_WM_SYSKEYDOWN()
ON_MESSAGE(c_takeKeys, OnTakeKeys)
END_MESSAGE_MAP()

BOOL CDiagramPopView::CreateView(CQXBizDialog* host, UINT id, const CString& layout, const common::CodeID& code) {
    if (!CreateWindowIn(host, id, 0))
        return FALSE;
    if (layout != "DiagramJiangeSquare" && layout != "DiagramSort" && layout != "DiagramReactOfHistory" &&
        layout != "ShortWizard" && layout != "DepthAnalysis")
        return TRUE;
    const auto known = PropertyOf(code);
    const common::CodeProperty stock = known ? *known : common::CodeProperty();
    SwitchLayer(layout, stock, FALSE);
    if (known && layout == "DiagramReactOfHistory")
        LoadStockList(stock, TRUE);  // asked for again whenever the window opens
    RequestStockData(stock, TRUE);
    return TRUE;
}

void CDiagramPopView::InitView() {
    RegisterLinkages({LINKAGE_STOCK, LINKAGE_OPEN_LAYOUT, LINKAGE_GENERAL_SORT, LINKAGE_SHORT_WIZARD, LINKAGE_SETTINGS,
                      LINKAGE_QUOTES_RESET});
}

void CDiagramPopView::OnLinkageMsg(CLinkageParam* event) {
    if (event->GetString("view_from") == "DiagramDockView" || HandOnNews(event))
        return;
    switch (event->m_nMsgId) {
        case LINKAGE_STOCK:
            OnStockLinkage(event);
            break;
        case LINKAGE_OPEN_LAYOUT:
            OnOpenLayout(event);
            break;
        case LINKAGE_GENERAL_SORT:
            if (IsCurrentLayer("DiagramSort"))
                SendLayerNotify(event, LINKAGE_GENERAL_SORT);
            break;
        case LINKAGE_SHORT_WIZARD:
            if (IsCurrentLayer("ShortWizard"))
                SendLayerNotify(event, LINKAGE_SHORT_WIZARD);
            break;
    }
}

void CDiagramPopView::OnStockLinkage(CLinkageParam* event) {
    if (m_pLayout && IsGannPage(m_pLayout->GetName())) {
        SendLayerNotify(event, LINKAGE_STOCK);
        return;
    }
    if (!IsCurrentLayer("DiagramReactOfHistory") && !IsCurrentLayer("DepthAnalysis"))
        return;
    const auto stock = PropertyOf(event->GetCodeID());
    if (!stock || stock->code == GetCurStock().code)
        return;
    LoadStockList(*stock, TRUE);
    RequestStockData(*stock, FALSE);
}

void CDiagramPopView::OnOpenLayout(CLinkageParam* event) {
    const CString page = event->GetString("diagram_layout_name");
    if (!m_pLayout)
        return;
    if (event->GetInt("active_quote") && !event->GetCodeID().code.empty())
        OnSecurityOpened();
    if (IsGannPage(page) && IsGannPage(m_pLayout->GetName())) {
        SwitchLayer(page, {}, FALSE);
        SendLayerNotify(event);
    } else if (page == "DiagramReactOfHistory" && IsCurrentLayer(page)) {
        SendLayerNotify(event);
    }
}

// The main view takes the keys. When the code was typed here, this window must not be left lying on the chart: the
// ranking has done its work; what shows the new security, or goes on telling of others, keeps the keys, so that Escape
// closes it.
void CDiagramPopView::OnSecurityOpened() {
    const HWND frame = ::GetAncestor(m_hWnd, GA_ROOT);
    IMainWnd* main = MainWnd();
    if (!main || frame == main->GetMainHwnd() || !::IsChild(frame, ::GetFocus()))
        return;
    if (IsCurrentLayer("DiagramSort"))
        ::PostMessage(frame, WM_SYSCOMMAND, SC_CLOSE, 0);
    else if (IsCurrentLayer("DiagramReactOfHistory") || IsCurrentLayer("DepthAnalysis") ||
             IsCurrentLayer("ShortWizard"))
        PostMessage(c_takeKeys);
}

// A number that stands for a key does in a list what the key does: it is about what is selected there.
BOOL CDiagramPopView::OnKeyboardCommand(WPARAM kind, LPARAM value) {
    const Layer layer = m_pLayout;
    const bool isList = IsCurrentLayer("DiagramSort") || IsCurrentLayer("ShortWizard");
    const bool isKey = kind == KN_COMMAND && value >= KEYCMD_DEAL_DETAIL && value <= KEYCMD_COMPANY;
    if (isList && isKey && layer->DispatchKey(static_cast<UINT>(VK_F1 + value - KEYCMD_DEAL_DETAIL), 1, 0))
        return TRUE;
    return CDiagramViewBase::OnKeyboardCommand(kind, value);
}

LRESULT CDiagramPopView::OnTakeKeys(WPARAM, LPARAM) {
    SetFocus();
    return 0;
}

void CDiagramPopView::OnKeyDown(UINT key, UINT repeat, UINT flags) {
    const HWND frame = ::GetAncestor(m_hWnd, GA_ROOT);
    const Layer layer = m_pLayout;
    if (layer && layer->DispatchKey(key, repeat, flags))
        return;
    IMainWnd* main = MainWnd();
    if (key == VK_ESCAPE && main && frame != main->GetMainHwnd())
        ::PostMessage(frame, WM_SYSCOMMAND, SC_CLOSE, 0);
}

void CDiagramPopView::OnSysKeyDown(UINT key, UINT repeat, UINT flags) {
    if (key == VK_F10)
        OnKeyDown(key, repeat, flags);
    else
        CDiagramViewBase::OnSysKeyDown(key, repeat, flags);
}
