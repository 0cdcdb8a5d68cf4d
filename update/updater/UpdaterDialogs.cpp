/*
 * Holds the dialogs that carry an update from the check to the end of the download. CCheckVerDlg
 * and CUpdaterDlg are driven by a step timer: each tick reads the state bits of the update object
 * and starts the next stage or ends the dialog. The object does its work between ticks, so the
 * window stays responsive, and the result of DoModal tells the caller whether to go on.
 * CUpdaterDlg also animates a picture by a second timer and shows CUpdateEndDlg before it closes.
 */
#include "update/updater/UpdaterDialogs.h"

#include "platform/mfc/Dc.h"
#include "skin/Facette.h"
#include "update/files/UpdateHelper.h"
#include "update/service/UpdateService.h"

namespace {

constexpr UINT_PTR c_pictureTimer = 4, c_stepTimer = 1001;
constexpr UINT c_pictureMilliseconds = 100, c_stepMilliseconds = 500;
constexpr int c_logoId = 1009, c_pictureId = 1010, c_textId = 1011, c_titleId = 1012, c_endCaptionId = 1013;

constexpr DialogItem c_checkItems[] = {{"Static", "正在检查更新，请稍候 ...", -1, 110, 85, 150, 9}};
constexpr DialogTemplate c_check{"自动升级", 0, 0, 316, 183, WS_POPUP, c_checkItems};
// The number must be the one that CCheckVerDlg passes to its base class; the same holds for the
// other two templates and their dialogs.
const DialogResource c_res129(ThisModule(), 129, c_check);

constexpr DialogItem c_downloadItems[] = {{"Button", "取消", CUpdaterDlg::c_cancelId, 0, 0, 0, 0, WS_TABSTOP},
                                          {"Static", "", CUpdaterDlg::c_statusId, 0, 0, 0, 0},
                                          {"Static", "自动升级程序", CUpdaterDlg::c_captionId, 0, 0, 0, 0}};
constexpr DialogTemplate c_download{"自动升级",     0, 0, 319, 187, CNoticeDlg::c_bareStyle, c_downloadItems,
                                    WS_EX_APPWINDOW};
const DialogResource c_res102(ThisModule(), 102, c_download);

// The items have no size here; OnInitDialog places each of them through its table, so a new item
// needs an entry there too.
constexpr DialogItem c_endItems[] = {{"Button", "确定", CNoticeDlg::c_yesId, 0, 0, 0, 0, WS_TABSTOP},
                                     {"Button", "", CNoticeDlg::c_closeId, 0, 0, 0, 0},
                                     {"Button", "", c_logoId, 0, 0, 0, 0},
                                     {"Button", "", c_pictureId, 0, 0, 0, 0},
                                     {"Static", "", c_textId, 0, 0, 0, 0},
                                     {"Static", "", c_titleId, 0, 0, 0, 0},
                                     {"Static", "自动升级", c_endCaptionId, 0, 0, 0, 0}};
constexpr DialogTemplate c_end{"自动升级", 0, 0, 393, 197, CNoticeDlg::c_bareStyle, c_endItems};
const DialogResource c_res1014(ThisModule(), 1014, c_end);

}  // namespace

BEGIN_MESSAGE_MAP(CCheckVerDlg, CNoticeDlg)
ON_WM_PAINT()
ON_WM_TIMER()
END_MESSAGE_MAP()

BOOL CCheckVerDlg::OnInitDialog() {
    CNoticeDlg::OnInitDialog();
    // SWP_NOMOVE makes the two zeros count for nothing. Centring comes after the resize because it
    // depends on the size.
    SetWindowPos(nullptr, 0, 0, 470, 200, SWP_NOMOVE | SWP_NOZORDER);
    CenterWindow();
    SetTimer(c_stepTimer, c_stepMilliseconds, nullptr);
    return TRUE;
}

void CCheckVerDlg::OnPaint() {
    // Its constructor validates the window; without it Windows would send WM_PAINT again and
    // again. Hiding the window does not stop the timer, so the check goes on.
    const CPaintDC validated(this);
    ShowWindow(SW_HIDE);
}

void CCheckVerDlg::OnTimer(UINT_PTR) {
    // State 0 starts the check, a finished check starts the log, and a loaded log leads to the
    // question. While a stage is still running, a tick does nothing.
    const int state = m_update.GetUpdateState();
    if (state == 0) {
        m_update.CheckVersion();
    } else if (state & UPDATE_STATE_LOG_LOADED) {
        // Stopped before the question, since a tick that arrives while the user is being asked
        // would ask a second time.
        KillTimer(c_stepTimer);
        EndDialog(m_update.AskUserUpdate(m_hWnd, 0) ? IDYES : IDNO);
    } else if ((state & UPDATE_STATE_CHECKED) && !(state & UPDATE_STATE_LOG_LOADING)) {
        m_update.LoadLog();
    }
}

BEGIN_MESSAGE_MAP(CUpdaterDlg, CProgressDlg)
ON_WM_TIMER()
ON_BN_CLICKED(c_cancelId, OnTerminate)
ON_MESSAGE(WM_UPDATE_PERCENT, OnDownloadProgress)
END_MESSAGE_MAP()

BOOL CUpdaterDlg::OnInitDialog() {
    CProgressDlg::OnInitDialog();
    GetDlgItem(c_cancelId)->MoveWindow(415, 240, 104, 36);
    Facette_SubclassWindow(GetDlgItem(c_cancelId)->m_hWnd, "askuser.quxiao");
    m_picture.Load("skin\\KZRSkins\\Login\\updater\\updater.gif", CXIMAGE_FORMAT_GIF);
    SetStatusText("正在下载更新列表 ...");
    // The picture moves on ten times a second, the download is looked at twice a second.
    SetTimer(c_pictureTimer, c_pictureMilliseconds, nullptr);
    SetTimer(c_stepTimer, c_stepMilliseconds, nullptr);
    return TRUE;
}

void CUpdaterDlg::OnTimer(UINT_PTR id) {
    if (id == c_pictureTimer)
        DrawNextFrame();
    else if (id == c_stepTimer)
        TakeNextStep();
}

void CUpdaterDlg::DrawNextFrame() {
    // Wraps round to the first frame: of 8 frames, 7 is followed by 0. The maximum avoids a
    // division by zero when the picture has no frames, and then the picture itself is drawn.
    m_frame = (m_frame + 1) % std::max(1, m_picture.GetNumFrames());
    const CxImage* frame = m_picture.GetFrame(m_frame);
    CClientDC dc(this);
    (frame ? *frame : m_picture).Draw(dc.m_hDC, 0, 0);
}

void CUpdaterDlg::TakeNextStep() {
    const int state = m_update.GetUpdateState();
    // The later stage is tested first, so that it wins when the bit of a loaded list is set as
    // well.
    if (state & UPDATE_STATE_FILES_LOADED) {
        if (!m_update.DownloadFilesResult()) {
            CUpdateHelper::FormatLog("bin/log/update.log", "下载升级文件失败，无法继续升级。\r\n错误信息：%s",
                                     m_update.getLastError());
            return End(IDCANCEL, "下载升级文件失败，无法继续升级", "请检查网络后重试");
        }
        SetStatusText("升级文件下载完毕");
        End(IDOK, "升级文件下载完毕", "即将为您安装新版本");
    } else if ((state & UPDATE_STATE_LIST_LOADED) && !(state & UPDATE_STATE_FILES_LOADING)) {
        // The loaded bit only says that the attempt is over; whether it succeeded is a separate
        // question, here as for the files above.
        if (!m_update.DownloadListResult())
            return End(IDCANCEL, "更新列表下载失败，无法继续升级", "");
        SetStatusText("开始下载升级文件 ...");
        m_update.DownloadFiles(m_hWnd);
    } else if (!(state & UPDATE_STATE_LIST_LOADING)) {
        m_update.DownloadList();
    }
}

// An obstacle that the user can remove is shown in place of the general closing text. The result
// passes through unchanged and decides whether the installer is started.
void CUpdaterDlg::End(int result, const CString& title, const CString& text) {
    // Must come first: the boxes below run their own message loops, in which another tick would
    // call End again. The picture timer goes on meanwhile.
    KillTimer(c_stepTimer);
    if (const CString& obstacle = m_update.GetObstacle(); !obstacle.IsEmpty())
        MessageBox(obstacle, "自动升级", MB_ICONWARNING);
    else
        CUpdateEndDlg(title, text, this).DoModal();
    EndDialog(result);
}

// The user's own cancellation needs no closing message, so this bypasses End. IDCANCEL makes the
// caller treat the update as not made.
void CUpdaterDlg::OnTerminate() {
    KillTimer(c_stepTimer);
    m_update.DownloadFilesTerminate();
    EndDialog(IDCANCEL);
}

LRESULT CUpdaterDlg::OnDownloadProgress(WPARAM percent, LPARAM) {
    ShowPercent(static_cast<int>(percent));
    return 0;
}

BEGIN_MESSAGE_MAP(CUpdateEndDlg, CNoticeDlg)
ON_WM_CTLCOLOR()
END_MESSAGE_MAP()

BOOL CUpdateEndDlg::OnInitDialog() {
    // Position and size of each control, with the name of its skin where it has one; the three
    // texts have none.
    static constexpr Place c_places[] = {{c_yesId, 415, 240, 104, 36, "update.queren"},
                                         {c_closeId, 500, 5, 24, 24, "askuser.close"},
                                         {c_logoId, 10, 10, 22, 22, "askuser.logo"},
                                         {c_pictureId, 10, 50, 54, 54, "update.pic"},
                                         {c_endCaptionId, 40, 15, 100, 15},
                                         {c_titleId, 85, 50, 315, 130},
                                         {c_textId, 85, 230, 315, 18}};
    CNoticeDlg::OnInitDialog();
    SetFonts(c_titleId);
    Dress("UpdateDlg", c_places);
    SetDlgItemText(c_titleId, text::InUsersCharacters(m_title));
    SetDlgItemText(c_textId, text::InUsersCharacters(m_text));
    return TRUE;
}

HBRUSH CUpdateEndDlg::OnCtlColor(CDC* dc, CWnd* control, UINT kind) {
    // Only static controls get the white text on the dark ground; other kinds are left to the base
    // class.
    return kind == CTLCOLOR_STATIC ? WhiteOn(*dc, c_dark) : CNoticeDlg::OnCtlColor(dc, control, kind);
}
