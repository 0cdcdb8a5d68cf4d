#include "update/mendora/MendoraDlg.h"

#include "platform/system/Sync.h"
#include "update/files/Places.h"
#include "update/files/UpdateHelper.h"

namespace {

constexpr UINT_PTR c_watchTimer = 1, c_startTimer = 2;

constexpr DialogItem c_items[] = {{"Static", "", CMendoraDlg::c_statusId, 0, 0, 0, 0},
                                  {"Static", "自动升级程序", CMendoraDlg::c_captionId, 0, 0, 0, 0}};
constexpr DialogTemplate c_dialog{"自动升级", 0, 0, 319, 165, CNoticeDlg::c_bareStyle, c_items, WS_EX_APPWINDOW};
const DialogResource c_res102(ThisModule(), 102, c_dialog);

}  // namespace

BEGIN_MESSAGE_MAP(CMendoraDlg, CProgressDlg)
ON_WM_TIMER()
ON_MESSAGE(WM_PATCH_STATUS, OnPatchStatus)
END_MESSAGE_MAP()

CMendoraDlg::CMendoraDlg()
    : CProgressDlg(102, c_statusId), m_installer([this](CPatchInstaller::Status status, LPARAM value) {
          ::SendMessage(m_hWnd, WM_PATCH_STATUS, status, value);
      }) {}

BOOL CMendoraDlg::OnInitDialog() {
    CProgressDlg::OnInitDialog();
    SetTimer(c_startTimer, 1, nullptr);
    SetTimer(c_watchTimer, 1000, nullptr);
    return TRUE;
}

// Only now this window is shown: an error told before would lie behind it.
void CMendoraDlg::StartWorker() {
    KillTimer(c_startTimer);
    m_worker = std::jthread([this] {
        PatchWorkerProc();
        m_hasEnded = true;
    });
}

// Holding the client's lock keeps it from starting meanwhile.
void CMendoraDlg::PatchWorkerProc() {
    update::NamedLock client;
    while (!client.TryTake(update::NamedLock::OfClient())) {
        ::SendMessage(m_hWnd, WM_PATCH_STATUS, CPatchInstaller::c_text,
                      reinterpret_cast<LPARAM>("请关闭正在运行的程序，升级将自动继续 ...."));
        Sleep(500);
    }
    m_installer.Install();
}

void CMendoraDlg::OnTimer(UINT_PTR id) {
    if (id == c_startTimer)
        return StartWorker();
    if (!m_hasEnded) {
        ++m_ticks;
        return;
    }
    CUpdateHelper::FormatLog(c_logFile, "CurrentStep:%d, TimeUse:%d", m_installer.GetStep(), m_ticks);
    KillTimer(c_watchTimer);
    EndDialog(m_installer.IsDone() ? IDOK : IDCANCEL);
}

LRESULT CMendoraDlg::OnPatchStatus(WPARAM status, LPARAM value) {
    if (status == CPatchInstaller::c_text)
        SetStatusText(reinterpret_cast<const char*>(value));
    else if (status == CPatchInstaller::c_percent)
        ShowPercent(static_cast<int>(value));
    else if (status == CPatchInstaller::c_error)
        MessageBox(reinterpret_cast<const char*>(value), "自动升级", MB_OK);
    return 0;
}
