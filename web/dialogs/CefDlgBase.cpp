/*
 * Carries out what a page asks of the browser dialog around it. Codes sent as text or numbers are
 * turned into a CodeID, checked against the known securities and opened in the main window,
 * together with a module name and policy text that the page may have set beforehand. Window
 * messages are passed on to the page client, and further pages open in a modal popup, started by a
 * timer.
 */
#include "web/dialogs/CefDlgBase.h"

#include <algorithm>

#include "common/CodeInfo.h"
#include "diagram/foundation/DrawBase.h"
#include "marketdata/ICodePropertyMng.h"
#include "outside/sharedon/TimeHelper.h"
#include "platform/text/Gbk.h"
#include "platform/text/Language.h"
#include "web/plugin/Services.h"

namespace {

constexpr UINT_PTR c_popupTimer = 1;

// A text that cannot be read gives an empty code, whatever fromString may have filled in before it
// failed.
common::CodeID ParseCode(const std::string& text) {
    common::CodeID code;
    return code.fromString(text) ? code : common::CodeID();
}

// The K-line chart in the period that the page names, else by days.
int ChartKindOf(int techType) {
    constexpr int c_periods[] = {32, 48, 64, 80, 96, 112, 144, 160, 176, 192};
    constexpr int c_days = 128, c_kLine = 2;
    // The listed periods are multiples of 16, so adding the chart bit leaves them intact: 96 gives
    // 98. A number not in the list, such as 100 or a missing argument read as 0, gives 128 | 2 =
    // 130.
    return (std::ranges::count(c_periods, techType) > 0 ? techType : c_days) | c_kLine;
}

}  // namespace

BEGIN_MESSAGE_MAP(CCefDlgBase, CDialog)
ON_WM_SIZE()
ON_WM_SHOWWINDOW()
ON_WM_SETFOCUS()
ON_WM_TIMER()
ON_WM_DESTROY()
END_MESSAGE_MAP()

CCefDlgBase::CCefDlgBase(UINT id, CWnd* parent, IRegionNode* regionNode, COLORREF background)
    : CDialog(id, parent), m_pageClient(*this, background), m_regionNode(regionNode) {}

// --- Securities and pages --------------------------------------------------------------------------------------------

bool CCefDlgBase::IsSupported(const common::CodeID& code) {
    if (PropertyOf(code))
        return true;
    // The message box handles messages while it is open, so a page can ask again meanwhile. The
    // second request is refused without another box.
    static bool isTelling = false;
    if (!std::exchange(isTelling, true)) {
        ::MessageBox(MainWnd()->GetMainHwnd(), text::InUsersCharacters("当前类型股票不支持"), "提示", MB_OK);
        isTelling = false;
    }
    return false;
}

int CCefDlgBase::Open(const common::CodeID& code) {
    // The main window is tested first because IsSupported puts its box over it. An empty code is
    // turned away without a box.
    if (!MainWnd() || code.code.empty() || !IsSupported(code))
        return -1;
    // Module name and policy text serve one opening: exchange hands them over and leaves them
    // empty. When a check above fails, they stay for the next attempt.
    OpenSecurity(
        code,
        {{"source_module", std::exchange(m_moduleName, {})}, {"policy_content", std::exchange(m_policyContent, {})}},
        BlockChart::LastKind);
    return 0;
}

int CCefDlgBase::OpenCodeByType(const std::string& code, int typeWord) {
    if (typeWord == 0 || code.empty())
        return -1;
    return Open(CodeIDFromCodeInfo(CodeInfo::FromText(static_cast<uint16_t>(typeWord), code.c_str())));
}

int CCefDlgBase::OpenCodeByMarket(const std::string& code, int type, int market) {
    using namespace common;
    // The page's market number is an index here: 0 is MARKET_SH and 1 is MARKET_SZ, while -1 or 5
    // becomes MARKET_OTHER. A type outside the range from fund to block is taken as a stock.
    constexpr Market c_markets[] = {MARKET_SH, MARKET_SZ, MARKET_CSI, MARKET_BK, MARKET_EX};
    const bool isKnown = market >= 0 && market < std::ssize(c_markets);
    return Open({type >= TYPE_FUND && type <= TYPE_BLOCK ? type : TYPE_STOCK,
                 isKnown ? c_markets[market] : MARKET_OTHER, code});
}

void CCefDlgBase::OpenCode(const std::string& codeText, const std::string& listText, int techType) {
    const common::CodeID code = ParseCode(codeText);
    if (!MainWnd() || !IsSupported(code))
        return;
    CCodePropertyArray list;
    bool isListed = false;
    for (const std::string& piece : text::Split(listText, ",")) {
        // Pieces that cannot be read or are not known are left out, without a message.
        if (const auto listed = PropertyOf(ParseCode(piece))) {
            list.Add(*listed);
            isListed = isListed || listed->code == code;
        }
    }
    // The opened security must be in its own list. PropertyOf has a value here, as IsSupported has
    // just found one for the same code.
    if (!isListed)
        list.Add(*PropertyOf(code));
    if (m_regionNode)
        m_regionNode->SetStockList(list);
    LinkagePairs more{
        {"diagram_no_req_stocklist", "1"}, {"source_module", m_moduleName}, {"policy_content", m_policyContent}};
    // The chart period goes along only when both the module name and the policy text are set;
    // otherwise techType has no effect.
    if (!m_moduleName.empty() && !m_policyContent.empty()) {
        more.push_back({"tech_type", std::to_string(ChartKindOf(techType))});
        g_webLog.Debug("CCefDlgBase::OpenCode %s", more.back().second);
    }
    m_moduleName.clear();
    m_policyContent.clear();
    OpenSecurity(code, more, BlockChart::LastKind);
}

void CCefDlgBase::OpenSelfStockLayout() {
    OpenGroup();
}

int CCefDlgBase::OpenSelfStockReport() {
    return OpenGroup("QuoteReport") ? 0 : -1;
}

int CCefDlgBase::OpenStockAndInfo() {
    return OpenStockAndInfoPage() ? 0 : -1;
}

void CCefDlgBase::OpenQuoteBrowserPage(const std::string& option) {
    OpenInBrowser(option, Delivery::AtOnce);
}

void CCefDlgBase::CloseAndOpenQuoteBrowser(const std::string& option) {
    // The window is closed before the page opens. The call after it uses nothing of this dialog
    // but the text passed in.
    OnCancel();
    OpenInBrowser(option, Delivery::AtOnce);
}

// --- What the window keeps -------------------------------------------------------------------------------------------

void CCefDlgBase::SetUrl(const std::string& address) {
    m_url = address;
    m_startTime = TimeHelper::getFormatServerDateTime().Str();
}

// It will stand inside a quoted text.
void CCefDlgBase::SetPolicyContent(const std::string& text) {
    CString escaped = text;
    // Backslashes come first: done second, this would double the ones that the quotes have just
    // received. A text a"b ends as a\"b.
    escaped.Replace("\\", "\\\\");
    escaped.Replace("\"", "\\\"");
    m_policyContent = escaped.Str();
}

void CCefDlgBase::ShowSystemMenu(BOOL show) {
    // A child window is left alone. SWP_FRAMECHANGED makes the frame take up the new style at
    // once.
    if (!(GetStyle() & WS_CHILD))
        ModifyStyle(show ? 0 : WS_SYSMENU, show ? WS_SYSMENU : 0, SWP_FRAMECHANGED);
}

// --- Window ----------------------------------------------------------------------------------------------------------

void CCefDlgBase::OpenPopupSoon(const std::string& address, const std::string& caption) {
    if (!IsWebPage(address))
        return;
    // A second request within the delay replaces the first and starts the 500 ms anew, so one
    // popup opens, with the latest address.
    m_popupUrl = address;
    m_popupCaption = caption;
    if (!m_isAsking)
        SetTimer(c_popupTimer, 500);
}

void CCefDlgBase::OnTimer(UINT_PTR id) {
    if (id != c_popupTimer)
        return;
    // Stopped before DoModal, whose message loop would otherwise deliver the timer again and open
    // a popup on top of this one.
    KillTimer(id);
    const std::unique_ptr<CCefDlgBase> popup = MakePopup();
    popup->SetCaption(m_popupCaption);
    popup->SetUrl(m_popupUrl);
    // This dialog may be destroyed while the popup is open. The handle is kept in a local variable
    // so that the test after DoModal needs no member.
    const HWND self = m_hWnd;
    m_isAsking = true;
    popup->DoModal();
    if (::IsWindow(self))
        m_isAsking = false;
}

void CCefDlgBase::OnSize(UINT type, int cx, int cy) {
    CDialog::OnSize(type, cx, cy);
    m_pageClient.FitToOwner();
}

void CCefDlgBase::OnShowWindow(BOOL show, UINT status) {
    CDialog::OnShowWindow(show, status);
    m_pageClient.OnWindowShown(show);
}

void CCefDlgBase::OnSetFocus(CWnd*) {
    // Without a page, Focus would give the focus back to this very window.
    if (GetBrowser())
        m_pageClient.Focus();
}

void CCefDlgBase::OnDestroy() {
    // The page goes while its parent window still exists. The flag is cleared here because OnTimer
    // leaves it alone once the window is gone.
    m_pageClient.Close();
    m_isAsking = false;
    CDialog::OnDestroy();
}
