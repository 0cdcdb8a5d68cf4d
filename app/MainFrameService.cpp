#include <algorithm>

#include "app/AboutDlg.h"
#include "app/ChildFrame.h"
#include "app/LinkageMsgManager.h"
#include "app/Log.h"
#include "app/MainFrame.h"
#include "app/ObjectManager.h"
#include "app/Verbs.h"
#include "app/WindowNotice.h"
#include "common/CodeInfo.h"
#include "config/QuoteSys.h"
#include "helpers/text/Paths.h"
#include "marketdata/ICodePropertyMng.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "outside/identra/UserLog.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/system/Files.h"
#include "web/Webpane.h"

// What the main window does for the modules.

// --- Linkage ---------------------------------------------------------------------------------------------------------

int CMainFrame::RegisterLinkage(int message, IBizWindow* listener) {
    return CLinkageMsgManager::Get().Register(message, listener);
}

int CMainFrame::UnregisterLinkage(int message, IBizWindow* listener) {
    return CLinkageMsgManager::Get().Unregister(message, listener);
}

int CMainFrame::SendLinkageMsg(int message, CLinkageParam* bag, int value, int post) {
    return CLinkageMsgManager::Get().Send(message, bag, value, post);
}

// To whoever shows the tool bar.
void CMainFrame::PostToolBar(const CString& button, const CString& option) {
    TellWindows(LINKAGE_TOOL_BUTTON, {{"toolbar_id", button}, {"toolbar_option", option}});
}

// Another program hands over a security code.
BOOL CMainFrame::OnCopyData(CWnd* sender, COPYDATASTRUCT* data) {
    if (data && data->lpData) {
        const auto* text = static_cast<const char*>(data->lpData);
        OnCopyDataCode(std::string(text, strnlen(text, data->cbData)), 0x1000);
    }
    return CMDIFrameWndEx::OnCopyData(sender, data);
}

void CMainFrame::OnCopyDataCode(const CString& text, int marketWord) {
    common::CodeID code;
    if (!ICodePropertyMng::instance()->getCodeIDByCode(text.Str(), code).ok)
        code = CodeIDFromCodeInfo(CodeInfo::FromText(static_cast<uint16_t>(marketWord), text));
    ::EndMenu();  // an open one is about the security shown up to now
    // No panel comes forward: the user is working in the other program.
    TellWindows(
        LINKAGE_OPEN_LAYOUT,
        {{"diagram_msg_id", std::to_string(LAYOUT_CHART_KIND)}, {"code", code.toFullString()}, {"active_quote", "1"}},
        Delivery::AtOnce);
}

// --- Commands --------------------------------------------------------------------------------------------------------

int CMainFrame::ExecuteMenuCommand(const CString& module, const CString& command, const CString& parameter) {
    const CString full = module + "." + command;
    if (full == "Valtri.NewPage")
        return OpenNewPage(), 0;
    if (full == "Valtri.ExitApp")
        return PostMessage(WM_CLOSE), 0;
    if (full == "Valtri.About")
        return OnAbout(), 0;
    if (full == "Valtri.Context")
        return RunContextHelp(), 0;
    if (full == "Valtri.Help" || full == "Valtri.LayoutSetting")
        return 0;
    if (full == "Valtri.update")
        ForceUpdate();
    if (module == "openQuoteBrowser")
        PostToolBar(module, command);
    IModulePluginMgr::getInstance()->DispatchMenuMessage(module, command, parameter);
    return 0;
}

void CMainFrame::OnAbout() {
    CQXAboutDlg(this).DoModal();
}

void CMainFrame::OpenNewPage() {
    PanelInfo page;
    page.name = "new_inline_page_name";
    page.position.letters = "M";
    if (CValtriView* view = CreateInlineWindow(page, nullptr, true))
        view->OpenLayout(".", "", "public_owner", 1, 0);
}

// The next click asks for help about the dialog under the mouse.
void CMainFrame::RunContextHelp() {
    SetCapture();
    SetCursor(::LoadCursor(nullptr, IDC_HELP));
    MSG message{};
    while (::GetCapture() == m_hWnd && ::GetMessage(&message, nullptr, 0, 0) && message.message != WM_LBUTTONUP)
        ::DispatchMessage(&message);
    if (::GetCapture() == m_hWnd)
        ::ReleaseCapture();
    if (message.message == WM_QUIT)
        ::PostQuitMessage(static_cast<int>(message.wParam));
    if (message.message != WM_LBUTTONUP)
        return;
    for (HWND window = ::WindowFromPoint(message.pt); window; window = ::GetParent(window)) {
        char name[16] = "";
        ::GetClassName(window, name, sizeof name);
        if (strcmp(name, "#32770") == 0) {
            ::SendMessage(window, WM_LAYOUT_NOTIFY, NOTICE_HELP, 0);
            return;
        }
    }
}

void CMainFrame::OpenHomePage() {
    if (GetEditionLayout() == 1)
        PostToolBar("home");
}

void CMainFrame::AddOpenExeBurialPoint(const char* kind) {
    IUserLog::instance()->LogAction("打开软件", {TimeHelper::getFormatServerDateTime(), kind}, 1, "");
}

// --- Small answers ---------------------------------------------------------------------------------------------------

static HICON LoadEditionIcon(int size) {
    const int edition = IVersionDefine::instance()->GetEdition();
    const int id = edition >= 5 && edition <= 9 ? 124 + edition : 128;
    return static_cast<HICON>(::LoadImage(ThisModule(), MAKEINTRESOURCE(id), IMAGE_ICON, size, size, 0));
}

HICON GetEditionIcon() {
    static const HICON s_icon = LoadEditionIcon(0);
    return s_icon;
}

HICON GetSmallEditionIcon() {
    static const HICON s_icon = LoadEditionIcon(32);
    return s_icon;
}

CString CMainFrame::GetVersionText() {
    return IVersionDefine::instance()->GetTitle();
}

int CMainFrame::AddFollowWindow(HWND window) {
    m_followWindows.push_back(window);
    return 0;
}

void CMainFrame::RemoveFollowWindow(HWND window) {
    const auto found = std::ranges::find(m_followWindows, window);
    if (found != m_followWindows.end())
        m_followWindows.erase(found);
}

void CMainFrame::SetF10BrowseInfo(const CString& code, int kind, const CString&) {
    m_f10Code = code;
    m_f10Kind = kind;
}

BOOL CMainFrame::IsF10BrowseVisible() {
    auto* browser = CObjectManager::Get().Find<IWebpane>("Webpane.MainInterface");
    return browser && browser->IsF10WindowCreated() && browser->IsF10WindowVisible();
}

// --- Panels ----------------------------------------------------------------------------------------------------------

int CMainFrame::ShowPanel(const CString& panel, int mode, const CString& owner) {
    switch (mode) {
        case PanelMode_Open:
            return OpenPanel(panel, owner, -1, 1);
        case PanelMode_ToggleDocking:
            return TogglePanelDocking(panel, owner, -1, true);
        case PanelMode_Hide:
            return HidePanel(panel, owner, -1);
        case PanelMode_ToggleDockingAsIs:
            return TogglePanelDocking(panel, owner, -1, false);
        case PanelMode_TogglePopup:
            return TogglePanelPopup(panel, owner);
        case PanelMode_ToolBarShown:
            return PlaceBrowsers(true), 0;
        case PanelMode_ToolBarHidden:
            return PlaceBrowsers(false), 0;
        case PanelMode_StatusBarShown:
            return m_hasStatusBar = TRUE, 0;
        case PanelMode_StatusBarHidden:
            return m_hasStatusBar = FALSE, 0;
        default:
            return 0;
    }
}

int CMainFrame::OpenDockPane(const CString& panel, int viewId) {
    OpenPanel(panel, "public_owner", viewId, 1);
    return 9999;
}

BOOL CMainFrame::ClosePanel(const CString& panel, const CString&) {
    return CloseWindowByName(panel);
}

BOOL CMainFrame::IsPanelShown(const CString& panel, const CString&) {
    CWnd* window = FindWindowByName(panel);
    const auto* pane = DYNAMIC_DOWNCAST(CDockablePane, window);
    return window && (window->IsKindOf(RUNTIME_CLASS(CChildFrame)) || (pane && pane->IsMDITabbed()));
}

BOOL CMainFrame::IsPanelVisible(const CString& panel, const CString&) {
    if (panel == "quote_f10_browse")
        return IsF10BrowseVisible();
    if (!DescribePanel(panel))
        return FALSE;
    const CWnd* window = FindWindowByName(panel);
    return window && window->IsWindowVisible();
}

BOOL CMainFrame::IsPanelActive(const CString& panel, const CString&) {
    CWnd* window = FindWindowByName(panel);
    return window && (!window->IsKindOf(RUNTIME_CLASS(CChildFrame)) || MDIGetActive() == window);
}

BOOL CMainFrame::IsPanelCreated(const CString& panel, const CString&) {
    return FindWindowByName(panel) != nullptr;
}

BOOL CMainFrame::IsPanelPopup(const CString& panel, const CString&) {
    const PanelWindow* registered = Registered(panel);
    return registered && registered->kind == PanelKind::Popup;
}
