/*
 * Runs a page in a child window on a black ground and carries out what the page asks of the
 * client. The owner loads, refreshes or stops the page through the first group of methods;
 * requests of the page come in through the overrides. The live window and the questionnaire are
 * modeless, one of each, and are kept in members for the next request. Keys are offered to the
 * other windows and to the keyboard wizard before the dialog sees them.
 */
#include "web/dialogs/DlgCEF.h"

#include "helpers/window/Background.h"
#include "marketdata/IMessages.h"
#include "outside/identra/ActivityMgr.h"
#include "outside/sharedon/Url.h"
#include "platform/mfc/Dc.h"
#include "web/dialogs/PageKeys.h"
#include "web/plugin/Services.h"

namespace {

constexpr DialogTemplate c_page{"", 0, 0, 316, 183, WS_CHILD | WS_CLIPCHILDREN | WS_CLIPSIBLINGS};
const DialogResource c_res4009(ThisModule(), 4009, c_page);

constexpr COLORREF c_black = RGB(0, 0, 0);
constexpr char c_isEmbedded[] = "pureIsShowDom";

}  // namespace

BEGIN_MESSAGE_MAP(CDlgCEF, CCefDlgBase)
ON_WM_CLOSE()
ON_WM_ERASEBKGND()
ON_MESSAGE(WM_KEYBOARD_NOTIFY, OnKeyboardNotify)
END_MESSAGE_MAP()

CDlgCEF::CDlgCEF(CWnd* parent, IRegionNode* regionNode) : CCefDlgBase(4009, parent, regionNode, c_black) {}

// --- For its diagram -------------------------------------------------------------------------------------------------

void CDlgCEF::NavigateTo(const CString& address) {
    m_url = address.Str();
    m_pageClient.Load(address);
}

bool CDlgCEF::IsFullPage() const {
    CUrl address(GetBrowser() ? GetBrowser()->AskedAddress().Str() : "");
    // A missing parameter counts as full, as does pureIsShowDom=0; an address with pureIsShowDom=1
    // is the embedded form.
    return !address.hasQuery(c_isEmbedded) || address.getQuery(c_isEmbedded) == "0";
}

void CDlgCEF::ShowFullPage() {
    if (!GetBrowser())
        return;
    // A full page already has the right address; an embedded one is loaded again with the
    // parameter set to 0.
    if (IsFullPage())
        GetBrowser()->Refresh();
    else
        m_pageClient.Load(WithQuery(GetBrowser()->AskedAddress(), c_isEmbedded, "0"));
}

void CDlgCEF::AskForMissingPage() {
    if (GetBrowser() && GetBrowser()->IsMissing())
        GetBrowser()->Refresh();
}

void CDlgCEF::ReloadHome() {
    if (GetBrowser())
        m_pageClient.Load(m_homeUrl);
}

void CDlgCEF::StopVideo() {
    // The typeof test keeps the script from failing on a page without a player.
    if (GetBrowser())
        GetBrowser()->RunScript("if (typeof playerDestory == 'function') playerDestory();");
}

// --- For its page ----------------------------------------------------------------------------------------------------

std::unique_ptr<CCefDlgBase> CDlgCEF::MakePopup() {
    return std::make_unique<CDlgCefPop>(this);
}

void CDlgCEF::OpenPagePopup(const std::string& address, const std::string& caption) {
    OpenPopupSoon(address, caption);
}

BOOL CDlgCEF::OpenLiveWindow(std::string caption, std::string address) {
    CWnd* frame = MainFrame();
    if (address.empty() || !IsWebPage(address))
        return FALSE;
    if (!frame)
        return TRUE;
    GoHome();
    if (!m_livePopup)
        m_livePopup = std::make_unique<CDlgCefPop>(frame, true);
    // A window that is on its way out is destroyed first, so that Create below makes a new one
    // instead of the old one being shown.
    if (m_livePopup->IsClosing())
        m_livePopup->DestroyWindow();
    m_livePopup->SetUrl(address);
    m_livePopup->SetCaption(caption);
    m_livePopup->SetModuleName(m_moduleName);
    if (m_livePopup->GetSafeHwnd() || m_livePopup->Create(4015, frame))
        m_livePopup->ShowWindow(SW_SHOW);
    return TRUE;
}

void CDlgCEF::ClosePage() {
    // The request goes to the live window, if one was made; the embedded page itself stays.
    if (m_livePopup)
        m_livePopup->SetBrowserClosed();
}

void CDlgCEF::OpenQuestionnaire() {
    // The window handle is copied now, because this object may be gone by the time the returned
    // step runs. Returning nullptr means that there is nothing to show.
    InBackground([this, self = m_hWnd]() -> std::function<void()> {
        bool present = false, closable = false;
        std::string address;
        IMessages::instance()->getQuestionnaire(&present, &address, &closable);
        if (!present || !IsWebAddress(address))
            return nullptr;
        return [=, this] {
            if (::IsWindow(self))
                ShowQuestionnaire(address, closable);
        };
    });
}

void CDlgCEF::ShowQuestionnaire(const std::string& address, bool closable) {
    if (!m_questionnairePopup)
        m_questionnairePopup = std::make_unique<CDlgCefDpPop>(MainFrame());
    CDlgCefDpPop& popup = *m_questionnairePopup;
    if (popup.GetSafeHwnd() && popup.IsWindowVisible())
        return;
    popup.DestroyWindow();  // one that was closed has lost its page
    // This must come before Create, as OnInitDialog reads the address, the caption and the menu
    // setting.
    popup.SetQuestionnaire(WithToken(address).Str(), closable);
    popup.SetModuleName(m_moduleName);
    if (popup.Create(4021, MainFrame()))
        popup.ShowWindow(SW_SHOW);
}

// There is nothing to close here; going back would leave the page that is opened.
void CDlgCEF::CloseAndOpenQuoteBrowser(const std::string& option) {
    OpenQuoteBrowserPage(option);
}

void CDlgCEF::ReturnHome() {
    GoHome();
}

void CDlgCEF::UpdateSignStatus() {
    IActivityMgr::instance()->RefreshActivity();
}

// --- Window ----------------------------------------------------------------------------------------------------------

BOOL CDlgCEF::PreTranslateMessage(MSG* message) {
    // The first taker ends the chain: F5 goes out as a linkage message, other keys pressed are
    // offered to the wizard, and only what both refuse reaches the dialog.
    return LeadOnByKey(message) || OfferKeyToWizard(m_hWnd, message) || CCefDlgBase::PreTranslateMessage(message);
}

// The wizard opens a security by itself; a number key is the page holder's to run.
LRESULT CDlgCEF::OnKeyboardNotify(WPARAM kind, LPARAM value) {
    if (kind == KN_COMMAND)
        TellWindows(LINKAGE_KEYBOARD_COMMAND, {{"keyboard_cmd", std::to_string(value)}});
    return 0;
}

void CDlgCEF::OnCancel() {
    // The inherited handler would end the dialog; here the child window stays and the other
    // windows are told "back".
    TellWindows(LINKAGE_TOOL_BUTTON, {{"toolbar_id", "back"}});
}

BOOL CDlgCEF::OnEraseBkgnd(CDC* dc) {
    CRect client;
    GetClientRect(&client);
    dc->FillSolidRect(&client, c_black);
    return TRUE;
}
