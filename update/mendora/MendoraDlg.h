#pragma once

#include <atomic>
#include <thread>

#include "update/dialogs/ProgressDlg.h"
#include "update/install/PatchInstaller.h"

constexpr UINT WM_PATCH_STATUS = WM_USER + 1;  // wParam and lParam as the installer tells them
inline constexpr char c_logFile[] = "bin/log/update.log";

// Shows the installer at work, for as long as that takes. Ends with IDOK when the new version is in place.
class CMendoraDlg : public CProgressDlg {
public:
    static constexpr int c_statusId = 1001;
    using CProgressDlg::c_captionId;

    CMendoraDlg();
    BOOL OnInitDialog() override;
    const std::string& GetAutorun() const { return m_installer.GetAutorun(); }

protected:
    afx_msg void OnTimer(UINT_PTR id);
    afx_msg LRESULT OnPatchStatus(WPARAM status, LPARAM value);
    DECLARE_MESSAGE_MAP()

private:
    void StartWorker();
    void PatchWorkerProc();

    CPatchInstaller m_installer;
    int m_ticks = 0;
    std::atomic<bool> m_hasEnded = false;
    std::jthread m_worker;
};
