/*
 * Places browser windows over diagrams and decides which page each shows. The common base keeps
 * the window in step with the diagram's rectangle, visibility and printing through m_mainBrowser,
 * a plain pointer to a browser that the derived class owns. One derived class keeps a browser for
 * each module and switches between them as layout notices arrive; its general browser also shows
 * company information that follows the page's security. The other holds a single page whose
 * address is settled in Create.
 */
#include "web/diagrams/DrawQuoteBrowser.h"

#include <set>

#include "config/QuoteSys.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "outside/sharedon/Url.h"
#include "platform/text/Gbk.h"
#include "web/Webpane.h"
#include "web/plugin/Services.h"

namespace {

constexpr char c_general[] = "0";  // the browser for all pages that have none of their own

// Made with new and not deleted, so the set still exists if a diagram is destroyed while the
// program's static objects are going.
std::set<CDrawQuoteBrowser*>& LiveDiagrams() {
    static auto& diagrams = *new std::set<CDrawQuoteBrowser*>;
    return diagrams;
}

}  // namespace

// Only indices of the Shanghai market are renamed; other codes pass unchanged. The first two
// digits give way to a prefix: 000001 becomes 1A0001 and 000300 becomes 1B0300. 000010 is handled
// first because the general rule would make it 1B0010.
CString F10CodeOf(const common::CodeID& code) {
    const CString digits = code.code;
    if (code.type != common::TYPE_INDEX || code.market != common::MARKET_SH)
        return digits;
    if (digits == "000010")
        return "1B0007";
    const bool isOldest = digits == "000001" || digits == "000002" || digits == "000003";
    return (isOldest ? "1A" : "1B") + digits.Mid(2);
}

// --- Any browser diagram ---------------------------------------------------------------------------------------------

// A child of the view, so that it stands where the diagram stands, whatever bars the main window shows.
std::unique_ptr<CDlgCEF> CBrowserDiagram::MakeBrowser() {
    CWnd* parent = m_pRegionNode ? CWnd::FromHandle(m_pRegionNode->GetHWnd()) : MainFrame();
    auto browser = std::make_unique<CDlgCEF>(parent, m_pRegionNode);
    // Null when there is no parent or the window cannot be created; callers must test for it.
    return parent && browser->Create() ? std::move(browser) : nullptr;
}

void CBrowserDiagram::ShowBrowser(bool show) {
    if (!HasBrowser())
        return;
    // Asked before hiding, because afterwards the focus may already have moved. The page counts as
    // focused when the browser window or a child of it has the focus.
    const bool hadFocus = ::IsChild(m_mainBrowser->m_hWnd, ::GetFocus()) || ::GetFocus() == m_mainBrowser->m_hWnd;
    m_mainBrowser->MoveWindow(m_rect);
    // SW_SHOWNA shows the window without activating it, so a change of layout does not take the
    // keyboard from the user.
    m_mainBrowser->ShowWindow(show ? SW_SHOWNA : SW_HIDE);
    // A hidden window must not keep the keyboard, so the focus goes to the parent.
    if (!show && hadFocus)
        ::SetFocus(::GetParent(m_mainBrowser->m_hWnd));
}

BOOL CBrowserDiagram::SetRect(CRect rect) {
    // The base class stores the new rectangle in m_rect, which the move below reads.
    const BOOL changed = CDrawBase::SetRect(rect);
    if (changed && HasBrowser())
        m_mainBrowser->MoveWindow(m_rect);
    return changed;
}

void CBrowserDiagram::SetVisible(BOOL visible) {
    CDrawBase::SetVisible(visible);
    ShowBrowser(visible);
}

int CBrowserDiagram::DrawPrint(CDC* dc) {
    if (!HasBrowser() || !m_mainBrowser->IsWindowVisible())
        return 0;
    // Shifts the origin so that the window's own corner lands at the corner of the diagram: with
    // m_rect at (100, 50) from a zero origin, the point (0, 0) is drawn at (100, 50). The old
    // origin is put back afterwards for whoever draws next.
    const CPoint before = dc->OffsetWindowOrg(-m_rect.left, -m_rect.top);
    ::PrintWindow(m_mainBrowser->m_hWnd, dc->m_hDC, 0);
    dc->SetWindowOrg(before);
    return 1;
}

void CBrowserDiagram::OnLayoutNotify(UINT id, IDrawBaseParam*) {
    if (id == LAYOUT_PAGE_LEFT || id == LAYOUT_PAGE_STOCK)
        ShowBrowser(id == LAYOUT_PAGE_STOCK);
}

// --- The page of many ------------------------------------------------------------------------------------------------

CDrawQuoteBrowser::CDrawQuoteBrowser() {
    LiveDiagrams().insert(this);
}

CDrawQuoteBrowser::~CDrawQuoteBrowser() {
    LiveDiagrams().erase(this);
}

void CDrawQuoteBrowser::CloseAllBrowsers() {
    for (CDrawQuoteBrowser* diagram : LiveDiagrams()) {
        for (const auto& [module, browser] : diagram->m_browsers)
            browser->CloseBrowser();
    }
}

int CDrawQuoteBrowser::Create(IDrawBaseParam* param) {
    if (!FindSettings(&IQXInterfaceMng::GetQuoteSys) || !param)
        return HasBrowser();
    // The list reads like "a:/x,b:/y", a module and its path in each entry. An entry that does not
    // split into exactly two parts is skipped, so a path cannot hold a colon itself.
    for (const std::string& entry : text::Split(param->GetString("prefetchModules", "").Str(), ",")) {
        const std::vector<std::string> parts = text::Split(entry, ":");
        if (parts.size() == 2)
            AddBrowser(parts[0], parts[1]);
    }
    // Added last, so that the general browser is the one seen at first. If the list has already
    // named module 0, that entry stays and this call changes nothing.
    AddBrowser(c_general, "/");
    return HasBrowser();
}

void CDrawQuoteBrowser::AddBrowser(const CString& module, const CString& path) {
    std::unique_ptr<CDlgCEF> browser = MakeBrowser();
    // The first browser of a module wins; the one just made for a duplicate is destroyed on
    // return.
    if (!browser || m_browsers.contains(module))
        return;
    if (auto* service = FindService<IWebpane>("Webpane.MainInterface"))
        service->SetHostWnd(browser.get());
    // The path "/" marks the browser to be seen and loads nothing yet. Other paths are loaded at
    // once, unseen, and are set to reload when shown.
    if (path == "/") {
        m_mainBrowser = browser.get();
    } else {
        browser->SetReloadOnShow();
        browser->NavigateTo(ResolveAddress(path));
    }
    // The move hands over ownership but leaves the object where it is, so m_mainBrowser stays
    // valid.
    m_browsers[module] = std::move(browser);
}

void CDrawQuoteBrowser::SetVisible(BOOL visible) {
    CBrowserDiagram::SetVisible(visible);
    if (!visible && HasBrowser())
        m_mainBrowser->StopVideo();
}

void CDrawQuoteBrowser::Bring(CDlgCEF& browser) {
    // ShowBrowser acts on m_mainBrowser, so the old browser has to be hidden before the pointer
    // changes. Bringing the same one again skips the hiding.
    if (&browser != m_mainBrowser)
        ShowBrowser(false);
    m_mainBrowser = &browser;
    ShowBrowser(true);
    if (HasBrowser())
        browser.FocusPage();
}

void CDrawQuoteBrowser::OpenPage(const CString& module, const CString& option) {
    // Ends the following of the page's security, and makes a later request for the same company
    // load its page afresh.
    m_company = {};
    // A module with its own browser is only brought to the front, and the option is ignored. An
    // unknown module, an empty name or module 0 uses the general browser, which loads the option
    // as its address.
    auto browser = module == c_general ? m_browsers.end() : m_browsers.find(module);
    if (browser == m_browsers.end()) {
        browser = m_browsers.find(c_general);
        if (browser == m_browsers.end())
            return;
        const CString address = ResolveAddress(option);
        browser->second->SetHomeUrl(address);
        browser->second->NavigateTo(address);
    }
    Bring(*browser->second);
}

void CDrawQuoteBrowser::OpenCompany(const common::CodeID& code) {
    IQxQuoteSys* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    const auto browser = m_browsers.find(c_general);
    CString address;
    // Checked before m_company changes, so a failed attempt is not remembered as the company
    // shown.
    if (browser == m_browsers.end() || !settings || !settings->GetF10Url(&address))
        return;
    if (!(code == m_company)) {
        m_company = code;
        // The address is a pattern: for the Shanghai index 000300, %s is replaced by 1B0300.
        address.Replace("%s", CString(CUrlOperator::encode(F10CodeOf(code).Str())));
        browser->second->NavigateTo(ResolveAddress(address));
    } else {
        // The same company again keeps the page as the user left it, and only one that did not
        // come is asked for.
        browser->second->AskForMissingPage();
    }
    Bring(*browser->second);
}

// The information about a company follows the page's security.
int CDrawQuoteBrowser::GetRequestData(IRequestCollector* collector, const common::CodeProperty* code, BOOL force) {
    // m_company is empty unless a company is shown, so other pages do not react to a change of
    // security. OpenCompany stores the new code, after which the same code no longer passes this
    // test.
    if (code && !code->code.code.empty() && !m_company.code.empty() && !(code->code == m_company))
        OpenCompany(code->code);
    return CDrawBase::GetRequestData(collector, code, force);
}

void CDrawQuoteBrowser::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    CBrowserDiagram::OnLayoutNotify(id, param);
    if (!HasBrowser() || !param)
        return;
    // Tested before the general case below, which has the same id. Without a readable code nothing
    // is opened, not even the general page.
    if (id == LAYOUT_WEB_PAGE && param->GetString("id", "") == "F10Info") {
        common::CodeID code;
        if (param->GetCodeID(code).ok)
            OpenCompany(code);
    } else if (id == LAYOUT_WEB_PAGE) {
        OpenPage(param->GetString("moduleId", ""), param->GetString("option", ""));
    } else if (id == LAYOUT_WEB_REFRESH && param->GetString("strFrom", "") == "Button") {
        m_mainBrowser->ShowFullPage();
    } else if (id == LAYOUT_WEB_HOME) {
        m_mainBrowser->ReloadHome();
    }
}

// --- The page in a cell ----------------------------------------------------------------------------------------------

int CDrawQuoteBrowserEx::Create(IDrawBaseParam* param) {
    CPerformanceTesting measured("CDrawQuoteBrowserEx::Create");
    IQxQuoteSys* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    m_browser = settings && param ? MakeBrowser() : nullptr;
    // The base class works through this pointer. It is set even on failure, so that it never
    // points to a browser that the line above has replaced.
    m_mainBrowser = m_browser.get();
    if (!m_browser)
        return FALSE;
    const CString option = param->GetString("option", "");
    // The title decides first, then the option, and last the home page of the settings. The
    // settings exist here, since without them no browser was made.
    const CString page = param->GetString("title", "") == "7*24小时"
                             ? settings->GetNews7And24Url()
                             : ResolveAddress(option.IsEmpty() ? settings->GetHomePageName() : option);
    const CString address = WithH5Version(WithToken(page));
    m_browser->SetHomeUrl(address);
    m_browser->NavigateTo(address);
    return TRUE;
}

// A page that is whole already is not loaded again at each step of a dragged edge.
BOOL CDrawQuoteBrowserEx::SetRect(CRect rect) {
    const BOOL changed = CBrowserDiagram::SetRect(rect);
    if (!rect.IsRectEmpty() && HasBrowser() && !m_browser->IsFullPage())
        m_browser->ShowFullPage();
    return changed;
}

void CDrawQuoteBrowserEx::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    CBrowserDiagram::OnLayoutNotify(id, param);
    if ((id == LAYOUT_SETTINGS_CHANGED || id == LAYOUT_WEB_REFRESH) && HasBrowser())
        m_browser->ShowFullPage();
}
