#pragma once

#include "helpers/window/PlainDialog.h"
#include "platform/mfc/Containers.h"

class IHttpManager;

// Runs the installer, waits for its end and deletes it. Not on the UI thread.
void RunInstaller(const CString& file);

// A dialog that downloads a broker's installer. One download at a time in the program: the progress callback has no
// argument to tell them apart.
class CInstallerDialog : public CPlainDialog {
public:
    using CPlainDialog::CPlainDialog;

protected:
    void StartDownload(const CStringArray& addresses);
    bool IsDownloading() const { return m_task != 0; }
    // The download's news wait while the question is open. True: it is stopped, and nothing of it is left.
    bool AskToStop(const char* question);
    void CancelDownload();

    virtual void OnDownloadProgress(int percent, double bytes) = 0;
    virtual void OnDownloadDone(const CString& installer) = 0;  // checked; the file is the dialog's now
    virtual void OnDownloadFailed() = 0;                        // the user has been told

    afx_msg void OnDestroy();
    afx_msg LRESULT OnNews(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    void ReleaseTask();

    IHttpManager* m_http = nullptr;
    int m_task = 0;
    CString m_installer;
    bool m_isPaused = false;
};
