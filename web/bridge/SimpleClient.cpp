#include "web/bridge/SimpleClient.h"

#include "helpers/window/OwnPages.h"
#include "marketdata/IQuoteLine.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "outside/sharedon/TimeLimits.h"
#include "web/bridge/WindowFunctions.h"

CSimpleClient::CSimpleClient(CWnd& owner, COLORREF background) : m_owner(owner), m_background(background) {}

web::PageSettings CSimpleClient::GetSettings() const {
    web::PageSettings settings = OwnPageSettings(WindowFunctionNames());
    settings.background = m_background;
    return settings;
}

void CSimpleClient::Load(const CString& address) {
    if (address.IsEmpty() || !m_owner.GetSafeHwnd())
        return;
    if (!m_page) {
        CPerformanceTesting measured("CDlgCEF::OnInitDialog->CreateBrowser");
        CRect client;
        m_owner.GetClientRect(&client);
        m_page = web::Page::Create(m_owner.m_hWnd, client, *this, GetSettings());
    }
    if (!m_page)
        return;
    m_standing = coming;
    m_asked = address;
    m_startedAt = SteadyClock::Now();
    m_hasSeenBreak = false;
    m_lineCameAt = IQuoteLine::instance()->get().cameAt;
    SetGrayCookie(address);
    m_page->Load(ILoginAccount::instance()->GetValue(address));
}

void CSimpleClient::SetGrayCookie(const CString& address) {
    const std::string host = CUrl(address.Str()).getHost();
    if (IsHostOfInstallation(host))
        m_page->SetCookie(address, {"ksvGray", ILoginAccount::instance()->IsGray() ? "1" : "0", host, "/", 2200});
}

void CSimpleClient::FitToOwner() {
    CRect client;
    m_owner.GetClientRect(&client);
    if (m_page && !m_owner.IsIconic())
        ::MoveWindow(m_page->Window(), 0, 0, client.Width(), client.Height(), TRUE);
}

void CSimpleClient::Focus() {
    ::SetFocus(m_page ? m_page->Window() : m_owner.m_hWnd);
}

// A page that did not come is asked for again when the user returns to it. One that came after all may hold what he has
// typed, though it still loads.
void CSimpleClient::OnWindowShown(bool visible) {
    if (std::exchange(m_isVisible, visible) == visible || !m_page)
        return;
    if (visible && m_page->IsMissing() && (m_standing == failed || m_standing == crashed))
        LoadAgain();
    else
        TellPageChange(*m_page, visible, MoreOfPageChange());
}

// Where one crashed or hung that a link led to, the way begins anew.
void CSimpleClient::LoadAgain() {
    Load(m_standing == failed ? m_page->AskedAddress() : m_asked);
}

void CSimpleClient::OnLoadStarted() {
    constexpr int c_look = 1000;
    m_startedAt = SteadyClock::Now();
    m_watch.Start(c_look);
}

// The computer may have slept while the page was loading, or its network was away: once the line is back, it is asked
// for again. One that is partly there stays with what the user has typed in it. It knows whether he has clicked or
// typed at all, and says so once no box is open any more; one that never does hangs.
void CSimpleClient::LookForLine() {
    constexpr int c_patience = 300000;
    const IQuoteLine::Line line = IQuoteLine::instance()->get();
    m_hasSeenBreak |= line.broken || (m_lineCameAt && line.cameAt != m_lineCameAt);  // a short one falls between looks
    const bool isLost = m_standing == failed || (m_standing == coming && m_hasSeenBreak);
    if (!m_page || !m_isVisible || !isLost || line.state != IQuoteLine::Ready || !IQuoteLine::isBackSince(m_startedAt))
        return;
    const uint64_t now = SteadyClock::Now();
    const bool isQuestioned = m_questionedAt > m_startedAt;
    if (m_page->IsMissing() || (isQuestioned && now > m_questionedAt + c_patience))
        return LoadAgain();
    if (isQuestioned)
        return;
    m_questionedAt = now;
    m_page->RunScript("navigator.userActivation.hasBeenActive", [this, page = m_startedAt](const web::Value& isUsed) {
        if (page == m_startedAt && m_standing != here && !m_page->IsMissing())
            isUsed.Int() ? void(m_standing = here) : LoadAgain();
    });
}

void CSimpleClient::OnLoadFailed(const CString& reason, int) {
    m_standing = reason == web::c_crashed ? crashed : failed;
}

void CSimpleClient::OnLoaded() {
    if (m_page->IsMissing())
        return;  // late word of the page before
    m_standing = here;
    m_watch.Stop();
    if (m_isVisible)
        TellPageChange(*m_page, true, MoreOfPageChange());
}

web::Value CSimpleClient::OnCall(const CString& function, const web::Values& arguments) {
    return CallWindowFunction(function, arguments);
}
