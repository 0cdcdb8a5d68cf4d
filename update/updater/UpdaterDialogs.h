#pragma once

#include "platform/gdi/Picture.h"
#include "update/dialogs/ProgressDlg.h"

// Runs the check, the log and the question out of sight. Ends with IDYES when the update is to be made.
class CCheckVerDlg : public CNoticeDlg {
public:
    explicit CCheckVerDlg(IUpdateObj& update) : CNoticeDlg(129), m_update(update) {}
    BOOL OnInitDialog() override;

protected:
    void OnCancel() override {}
    afx_msg void OnPaint();
    afx_msg void OnTimer(UINT_PTR id);
    DECLARE_MESSAGE_MAP()

private:
    IUpdateObj& m_update;
};

class CUpdateObj;

// Downloads the manifest and the files. Ends with IDOK when all is there.
class CUpdaterDlg : public CProgressDlg {
public:
    static constexpr int c_cancelId = 1001, c_statusId = 1002;
    using CProgressDlg::c_captionId;

    explicit CUpdaterDlg(CUpdateObj& update) : CProgressDlg(102, c_statusId), m_update(update) {}
    BOOL OnInitDialog() override;

protected:
    afx_msg void OnTimer(UINT_PTR id);
    afx_msg void OnTerminate();
    afx_msg LRESULT OnDownloadProgress(WPARAM percent, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    void DrawNextFrame();
    void TakeNextStep();
    void End(int result, const CString& title, const CString& text);

    CUpdateObj& m_update;
    CxImage m_picture;
    int m_frame = 0;
};

// Tells how the download ended.
class CUpdateEndDlg : public CNoticeDlg {
public:
    CUpdateEndDlg(const CString& title, const CString& text, CWnd* parent)
        : CNoticeDlg(1014, parent), m_title(title), m_text(text) {}
    BOOL OnInitDialog() override;

protected:
    afx_msg HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    DECLARE_MESSAGE_MAP()

private:
    const CString m_title, m_text;
};
