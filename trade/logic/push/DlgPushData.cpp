/*
 * Runs the push connection from a window's timers. StartPush loads the library, stores the first
 * token and starts two timers: one reads a waiting message and hands it to the display, the other
 * asks over HTTP for a new token. The answer comes back in OnHttpResult, which replaces the token
 * that GetToken gives out under a lock.
 */
#include "trade/logic/push/DlgPushData.h"

#include <string>
#include <utility>

#include "outside/hostora/FindService.h"
#include "outside/sharedon/HttpTransfer.h"
#include "outside/sharedon/JsonReader.h"
#include "outside/sharedon/Url.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/text/Convert.h"
#include "platform/user/Resources.h"
#include "tools/AutoPushInfoCenter.h"
#include "trade/channel/Ciphers.h"
#include "trade/channel/Core.h"
#include "trade/logic/push/InfoPushCore.h"

namespace {

constexpr int c_connectInterval = 30;  // the library takes it in hundreds, and has a least pause of its own
constexpr int c_refreshMinutes = 20;
constexpr int c_readPeriod = 200;  // milliseconds
constexpr int c_tokenRequest = 4;

constexpr DialogItem c_items[] = {{"Button", "确定", IDOK, 70, 30, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
                                  {"Button", "取消", IDCANCEL, 125, 30, 50, 14, WS_TABSTOP}};
constexpr DialogTemplate c_dialog{"Dialog", 0, 0, 182, 51, WS_POPUP | WS_CAPTION | WS_SYSMENU, c_items};
const DialogResource c_resource(ThisModule(), CDlgPushData::c_template, c_dialog);

// The address carries the user's login token.
bool MayCarryToken(const CString& address) {
    const CUrl asked(text::GbkToUtf8(address.Str()));  // as it is sent: a GBK letter may end with the byte of an "@"
    const std::string host = asked.getHost();
    // Plain http is accepted for this machine alone; another host must belong to the installation
    // and use https.
    const bool isLocal = host == "127.0.0.1" || host == "localhost";
    return IsHostOfInstallation(host) && (isLocal || asked.getScheme() == "https");
}

}  // namespace

BEGIN_MESSAGE_MAP(CDlgPushData, CDialog)
ON_WM_TIMER()
ON_WM_DESTROY()
END_MESSAGE_MAP()

CDlgPushData::CDlgPushData() : CDlgPushData(FindService<IAutoPushInfoCenter>("Utilane.AutoPushInfoCenter")) {}

CDlgPushData::CDlgPushData(IAutoPushInfoCenter* display) : m_display(display) {
    OpenSession();
}

void CDlgPushData::OpenSession() {
    m_http.Open();
    m_http.SetTimeout();
}

BOOL CDlgPushData::OnInitDialog() {
    CDialog::OnInitDialog();
    m_readTimer = 0;
    return FALSE;  // a window that nobody sees takes no focus
}

void CDlgPushData::StartPush(const CString& tokenAddress, const CString& token, const CString& host,
                             const CString& port, const CString& user, const CString& terminal) {
    // Without the library no timer starts and the token stays as it was.
    CInfoPushCore& library = CInfoPushCore::Instance();
    if (!library.Load())
        return;
    // Appended with "&", so the address must already have a query part.
    m_refreshAddress = tokenAddress + "&versionNum=" + IVersionDefine::instance()->GetVersion();
    // Set before the connection is configured, so that GetToken can already answer by then.
    SetToken(token);
    if (library.SetConnectInfo)
        library.SetConnectInfo(host, port, user, terminal, c_connectInterval / 100);
    SetTimer(m_readTimer = c_readTimer, c_readPeriod, nullptr);
    SetTimer(m_refreshTimer = c_refreshTimer, c_refreshMinutes * 60000, nullptr);
}

void CDlgPushData::OnTimer(UINT_PTR id) {
    // An id of 0 means the timer is off, so 0 must not match here.
    if (id && id == m_readTimer)
        ShowNextMessage();
    else if (id && id == m_refreshTimer)
        RenewToken();
    CDialog::OnTimer(id);
}

void CDlgPushData::OnDestroy() {
    for (UINT_PTR* timer : {&m_readTimer, &m_refreshTimer}) {
        // The member is cleared as the timer is killed, so a tick still on its way is no longer
        // acted on.
        if (*timer)
            KillTimer(std::exchange(*timer, 0));
    }
    CDialog::OnDestroy();
}

void CDlgPushData::ShowNextMessage() {
    // Read in two steps: a call without a buffer tells the length, a second one fills the buffer.
    // One message is taken per tick, so a backlog drains at no more than five a second.
    const auto read = CInfoPushCore::Instance().ReadPushInfo;
    int length = 0;
    if (!read || read(nullptr, &length) != 0 || length <= 0)
        return;
    std::string message(length, '\0');
    // The second call may tell another length; one beyond the buffer is dropped, a shorter one
    // cuts the text below.
    if (read(message.data(), &length) != 0 || length < 0 || size_t(length) > message.size())
        return;
    message.resize(length);
    orderixLog.Info("a pushed message of %d bytes", length);
    if (message[0] && m_display)
        m_display->ShowMessage(message.c_str(), 0);
}

void CDlgPushData::RenewToken() {
    if (!MayCarryToken(m_refreshAddress))
        return orderixLog.Error("the push token is not renewed: its address is not a safe one of the installation");
    // If the request can't be started the session is opened anew, and the next try comes with the
    // next tick, 20 minutes later.
    if (!m_http.Get(m_refreshAddress, c_tokenRequest))
        OpenSession();
}

// Read as UTF-8: the second byte of a GBK letter can be a backslash.
void CDlgPushData::OnHttpResult(CString answer, int, int success) {
    Json::Value root;
    if (!success || !ParseJson(CString(GbkToUtf8(answer)), root))
        return;
    const Json::Value& code = JsonMember(root, "code");
    const std::string token = JsonText(root, "token");
    // An answer without a code counts as good; a code that is there must be 0, and one that is no
    // number reads as -1. With an empty token the old one stays in use.
    if ((code.isNull() || JsonInt(code, -1) == 0) && !token.empty())
        SetToken(CString(token));
}

void CDlgPushData::SetToken(const CString& token) {
    const std::lock_guard lock(m_tokenLock);
    m_token = token;
}

CString CDlgPushData::GetToken() {
    // The copy to return is made before the lock is released.
    const std::lock_guard lock(m_tokenLock);
    return m_token;
}
