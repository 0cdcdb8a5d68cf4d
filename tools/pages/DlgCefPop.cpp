/*
 * Shows a web page in a modeless pop-up, answers the calls of its script and hands the live
 * broadcast over to a browser. A script call arrives in OnCall and opens a security, a group or a
 * layout. Maximising the broadcast runs from OnSize through a posted message to OnMaximized, which
 * closes the window and asks the service for an address on a pool thread. g_openedOutside joins
 * the two threads and stops further handovers.
 */
#include "tools/pages/DlgCefPop.h"

#include <atomic>

#include "app/Verbs.h"
#include "common/CodeInfo.h"
#include "config/FindSettings.h"
#include "config/UrlMng.h"
#include "helpers/window/Monitor.h"
#include "helpers/window/OwnPages.h"
#include "outside/identra/LoginAccount.h"
#include "outside/journa/QXLoggerWrapper.h"
#include "outside/sharedon/CustomServiceHelper.h"
#include "outside/sharedon/ThreadPool.h"
#include "platform/text/Language.h"
#include "skin/Facette.h"

namespace {

constexpr DialogTemplate c_popup{"Dialog", 0, 0, 317, 183, WS_POPUP | WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN};
const DialogResource c_res6023(ThisModule(), CDlgCefPop::IDD, c_popup);

constexpr UINT WM_MAXIMIZED = WM_USER + 1;
constexpr char c_liveCaption[] = "股市直播";
constexpr char c_changeCode[] = "changeCode_msg", c_openCode[] = "ChangeCode", c_openGroup[] = "OpenMyFavorShare",
               c_openQuotes[] = "OpenQuotes";
constexpr int c_longestCode = 31;

constinit CQXLoggerWrapper g_log("Utilane");
// Set by a pool task and read by the window's thread, hence atomic. It is not reset, so the
// handover happens once in a run of the program.
std::atomic<bool> g_openedOutside = false;

// Empty when nothing is on the air.
CString AskLiveAddress(const std::string& service, const CString& token) {
    const std::string reply = Transfer({.address = service,
                                        .body = "token=" + CUrlOperator::encode(token.Str()),
                                        .post = true,
                                        .contentType = "application/x-www-form-urlencoded"})
                                  .body;
    // Cuts the object out of whatever surrounds it: cb({"code":"301"}) leaves {"code":"301"}.
    const size_t first = reply.find('{'), last = reply.rfind('}');
    Json::Value answer;
    // Without "{" first is npos, the largest value, and the first test catches it. Without "}"
    // last is npos, which needs its own test.
    if (first >= last || last == reply.npos || !ParseJson(reply.substr(first, last - first + 1), answer))
        return "";
    return JsonMember(answer, "code") == "301" && JsonMember(answer, "data").isString() ? JsonText(answer, "data") : "";
}

}  // namespace

BEGIN_MESSAGE_MAP(CDlgCefPop, CPageDialog)
ON_WM_GETMINMAXINFO()
ON_WM_SHOWWINDOW()
ON_WM_SIZE()
ON_MESSAGE(WM_MAXIMIZED, OnMaximized)
END_MESSAGE_MAP()

CDlgCefPop::CDlgCefPop(CWnd* parent)
    : CPageDialog(IDD, parent, {c_changeCode, c_openCode, c_openGroup, c_openQuotes}) {}

void CDlgCefPop::Place() {
    constexpr int c_cornerWidth = 550, c_cornerHeight = 400;
    Facette_Init(m_hWnd, FALSE);
    // A width of exactly 550 is the sign for the corner of the screen; the rest of m_place is then
    // ignored. On a 1920 by 1080 monitor at the origin the window goes to 1370, 680. Other sizes
    // are centred.
    if (m_place.Width() == c_cornerWidth) {
        const RECT screen = MonitorOf(m_hWnd).rcMonitor;
        MoveWindow(screen.right - c_cornerWidth, screen.bottom - c_cornerHeight, c_cornerWidth, c_cornerHeight);
    } else {
        MoveWindow(m_place);
        CenterWindow();
    }
}

// Answers a call from the page's script. The two calls that concern a code need exactly two
// arguments, the code and its type. Calls that open something also go on to the base class, whose
// result the page gets.
web::Value CDlgCefPop::OnCall(const CString& function, const web::Values& arguments) {
    const bool isCode = arguments.size() == 2;
    if (function == c_changeCode)  // the page only learns that its request was received
        return isCode ? web::Value(web::Values{arguments[0].Text(), arguments[1].Int()}) : web::Value();
    if (function == c_openCode) {
        // A wrong number of arguments opens nothing and doesn't reach the base class.
        if (!isCode)
            return 1;
        const auto type = static_cast<uint16_t>(arguments[1].Int());
        const CodeInfo code = CodeInfo::FromText(type, arguments[0].Text().Left(c_longestCode));
        OpenSecurity(CodeIDFromCodeInfo(code), {}, BlockChart::LastKind);
    } else if (function == c_openGroup) {
        OpenGroup("QuoteReport");
    } else if (function == c_openQuotes) {
        TellWindows(LINKAGE_OPEN_LAYOUT, {{"diagram_layout_name", "StockAndInfo"}});
    }
    return CPageDialog::OnCall(function, arguments);
}

// The window may have been shown before there was a page, when OnShowWindow had nobody to tell, so
// the page learns the present state here.
void CDlgCefPop::OnLoaded() {
    TellPageChange(*GetPage(), IsWindowVisible());
}

void CDlgCefPop::OnShowWindow(BOOL show, UINT status) {
    CPageDialog::OnShowWindow(show, status);
    if (GetPage())
        TellPageChange(*GetPage(), show);
}

void CDlgCefPop::OnGetMinMaxInfo(MINMAXINFO* info) {
    CPageDialog::OnGetMinMaxInfo(info);
    info->ptMinTrackSize = {350, 230};
}

void CDlgCefPop::OnSize(UINT type, int cx, int cy) {
    CPageDialog::OnSize(type, cx, cy);
    if (type == SIZE_MAXIMIZED && m_caption == c_liveCaption) {
        g_log.Info("收到SIZE_MAXIMIZED状态------nType:%d", type);
        // Posted, so that the window is not destroyed in the middle of its own size message.
        PostMessage(WM_MAXIMIZED);
    }
}

// Once the broadcast has been opened outside, maximising just maximises. If the user refuses to
// close, the window stays and nothing is launched.
LRESULT CDlgCefPop::OnMaximized(WPARAM, LPARAM) {
    if (!g_openedOutside && Close())
        OpenWeblvie();
    return 0;
}

// Asks only for the broadcast, which is recognised by its caption; other pages close at once.
bool CDlgCefPop::Close() {
    if (m_caption == c_liveCaption &&
        MessageBox(text::InUsersCharacters("是否关闭直播窗口?"), "提示", MB_ICONQUESTION | MB_YESNO) != IDYES)
        return false;
    DestroyWindow();
    return true;
}

// Static, because it runs after Close has destroyed the window. It ends quietly without a service
// address or a login.
void CDlgCefPop::OpenWeblvie() {
    IUrlMng* addresses = FindSettings(&IQXInterfaceMng::GetUrlMng);
    const std::string service = addresses ? addresses->GetApiUrlText("LiveCheck") : "";
    LoginAccountInfo account;
    // The login token is sent in the request, so the address is checked before the task is made.
    if (!IsOwnSafeAddress(service) || !ILoginAccount::instance()->GetAccountInfo(account).ok)
        return;
    // The task holds copies and no pointer to the dialog, which may be gone by the time the
    // network answers.
    CThreadPool::instance()->addTask([service, token = account.token] {
        const CString address = AskLiveAddress(service, token);
        // The address is tested first: an empty answer leaves the flag unset and a later attempt
        // possible. With two tasks under way, exchange lets just the first one launch.
        if (!address.IsEmpty() && !g_openedOutside.exchange(true))
            CustomServiceHelper::Launch(address);
    });
}
