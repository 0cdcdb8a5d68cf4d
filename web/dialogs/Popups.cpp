/*
 * Shows a page in a window of its own, either of fixed size or sizable. Callers set the address,
 * caption and size first; OnInitDialog then applies them, lets the derived class place the window
 * and loads the page. Both kinds end in their OnCancel, which decides whether to ask or tell the
 * user something before the window goes. m_url also carries who ended it: a close by the page
 * empties it, and the closing steps go by that.
 */
#include "web/dialogs/Popups.h"

#include "outside/identra/UserLog.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/Url.h"
#include "platform/text/Language.h"
#include "skin/Facette.h"
#include "web/plugin/Services.h"

namespace {

constexpr DWORD c_framed = WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_CLIPCHILDREN;
constexpr DialogTemplate c_fixed{"", 0, 0, 316, 183, c_framed};
constexpr DialogTemplate c_sizable{"", 0, 0, 316, 183, c_framed | WS_THICKFRAME | WS_MAXIMIZEBOX};
const DialogResource c_res4021(ThisModule(), 4021, c_fixed);
const DialogResource c_res4015(ThisModule(), 4015, c_sizable);

constexpr int c_leastWidth = 350, c_leastHeight = 230;

}  // namespace

BEGIN_MESSAGE_MAP(CPagePopup, CCefDlgBase)
ON_WM_GETMINMAXINFO()
END_MESSAGE_MAP()

CPagePopup::CPagePopup(UINT id, CWnd* parent) : CCefDlgBase(id, parent, nullptr, RGB(255, 255, 255)) {}

BOOL CPagePopup::OnInitDialog() {
    CDialog::OnInitDialog();
    // The object may get a second window after its last one was asked to close.
    m_isClosing = false;
    if (m_noSystemMenu == 1)
        ShowSystemMenu(FALSE);
    SetWindowText(m_caption.c_str());
    Facette_Init(m_hWnd, TRUE);
    Place();
    m_pageClient.Load(m_url);
    m_pageClient.Focus();
    return FALSE;
}

// Neither typing nor Enter ends the window.
BOOL CPagePopup::PreTranslateMessage(MSG* message) {
    const bool isEnter = message->message == WM_KEYDOWN && message->wParam == VK_RETURN;
    return message->message == WM_CHAR || isEnter || CCefDlgBase::PreTranslateMessage(message);
}

// A window without an address is closed by its page: no notice, nothing for the log.
void CPagePopup::ClosePage() {
    m_url.clear();
    m_isClosing = true;
    if (GetBrowser())
        GetBrowser()->CloseWhenHeard();
}

void CPagePopup::SetBrowserClosed() {
    m_url.clear();
    // Posted, not sent, so that the call from the page's side returns before the window goes.
    if (m_hWnd)
        PostMessage(WM_CLOSE);
}

void CPagePopup::OnGetMinMaxInfo(MINMAXINFO* info) {
    CCefDlgBase::OnGetMinMaxInfo(info);
    info->ptMinTrackSize = {c_leastWidth, c_leastHeight};
}

// --- Fixed size ------------------------------------------------------------------------------------------------------

CDlgCefDpPop::CDlgCefDpPop(CWnd* parent) : CPagePopup(4021, parent) {}

void CDlgCefDpPop::SetQuestionnaire(const std::string& address, bool closable) {
    SetUrl(address);
    SetCaption("问卷");
    SetSize({660, 468});
    SetNoSystemMenu(closable ? 0 : 1);
    m_noticeOnClose = true;
}

std::unique_ptr<CCefDlgBase> CDlgCefDpPop::MakePopup() {
    return std::make_unique<CDlgCefDpPop>(this);
}

void CDlgCefDpPop::Place() {
    // The size set by the caller has a floor: 450 by 600 stays, an unset 0 by 0 becomes 350 by
    // 230.
    MoveWindow(0, 0, max<int>(m_size.cx, c_leastWidth), max<int>(m_size.cy, c_leastHeight));
    CenterWindow();
}

void CDlgCefDpPop::OnCancel() {
    // The message box runs its own message loop, in which the window may be destroyed; the copied
    // handle allows the check afterwards.
    const HWND self = m_hWnd;
    if (m_noticeOnClose && !m_url.empty())
        MessageBox(text::InUsersCharacters("后续可前往个人中心编辑资料，请更新到最新版本填写哦"), "提示", MB_OK);
    if (!::IsWindow(self))
        return;
    m_pageClient.Close();
    EndDialog(IDCANCEL);
}

// --- Sizable ---------------------------------------------------------------------------------------------------------

CDlgCefPop::CDlgCefPop(CWnd* parent, bool modeless) : CPagePopup(4015, parent), m_modeless(modeless) {}

std::unique_ptr<CCefDlgBase> CDlgCefPop::MakePopup() {
    return std::make_unique<CDlgCefPop>(this);
}

void CDlgCefPop::Place() {
    // A modeless window sits in the lower right corner of the main window: with a client area that
    // ends at 1920, 1080 it starts at 1420, 780.
    if (CWnd* frame = m_modeless ? MainFrame() : nullptr) {
        CRect client;
        frame->GetClientRect(&client);
        frame->ClientToScreen(&client);
        MoveWindow(client.right - 500, client.bottom - 300, 500, 300);
        return;
    }
    // On a screen of 1920 by 1080 this gives 1200 by 780.
    MoveWindow(0, 0, GetSystemMetrics(SM_CXSCREEN) * 5 / 8, GetSystemMetrics(SM_CYSCREEN) * 13 / 18);
    CenterWindow();
}

void CDlgCefPop::MaxOrMinWindow(int kind) {
    if (kind == 1 || kind == 2)
        PostMessage(WM_SYSCOMMAND, kind == 1 ? SC_MAXIMIZE : SC_RESTORE);
}

bool CDlgCefPop::MayClose() {
    const HWND self = m_hWnd;
    const bool isVideo = m_caption == "股市直播" || m_caption == "Lumarin会员课";
    // Other windows close without a question; for a video, a yes counts only if the window
    // outlived the box.
    return !isVideo ||
           (MessageBox(text::InUsersCharacters("是否关闭播放窗口?"), "提示", MB_YESNO | MB_ICONQUESTION) == IDYES &&
            ::IsWindow(self));
}

void CDlgCefPop::LogViewing() {
    // Taking the start time out lets a viewing be logged once at most, even if this is reached
    // again.
    const std::string start = std::exchange(m_startTime, {});
    const CString end = TimeHelper::getFormatServerDateTime();
    const std::string course = CUrlOperator::queryParam(m_url, "courseId");
    if (start.empty() || course.empty() || m_moduleName.empty())
        return;
    g_webLog.Info("StartTime:%s    EndTime:%s   moduleName:%s", start, end, m_moduleName);
    IUserLog::instance()->LogAction("退出观看-" + m_moduleName, {course, start, end}, 1, "");
}

void CDlgCefPop::OnCancel() {
    m_isClosing = false;  // the user may keep it
    if (!MayClose())
        return;
    LogViewing();
    if (m_modeless)
        DestroyWindow();
    else
        EndDialog(IDCANCEL);
}
