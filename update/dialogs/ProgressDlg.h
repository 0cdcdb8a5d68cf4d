#pragma once

#include "platform/text/Language.h"
#include "update/dialogs/NoticeDlg.h"

// The window of the updater and of the installer: a status line, and a skin for each tenth of the work. The user
// cannot close it.
class RENEWKIT_API CProgressDlg : public CNoticeDlg {
public:
    CProgressDlg(UINT id, int statusId, HINSTANCE module = ThisModule())
        : CNoticeDlg(id, nullptr, module), m_statusId(statusId) {}
    BOOL OnInitDialog() override;

protected:
    static constexpr int c_captionId = 1100;

    void SetStatusText(const CString& text) { SetDlgItemText(m_statusId, text::InUsersCharacters(text)); }
    void ShowPercent(int percent);
    void OnCancel() override {}

    afx_msg HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    DECLARE_MESSAGE_MAP()

private:
    const int m_statusId;
    int m_tenth = -1;
};
