/*
 * Declares the plain and the skinned form of the question whether to update. The skinned one
 * reuses the texts and the wheel handling of the plain one and replaces its template, layout and
 * colours.
 */
#pragma once

#include "update/dialogs/NoticeDlg.h"

// Asks about a mandatory update. Ends with IDYES when the user agrees.
class CAskUserDlg : public CNoticeDlg {
public:
    // Both templates use these ids, so the base class can fill either.
    static constexpr int c_logId = 1003, c_versionsId = 1007;

    CAskUserDlg(const CString& log, const CString& versions, CWnd* parent, UINT id = 130)
        : CNoticeDlg(id, parent), m_log(log), m_versions(versions) {}
    BOOL OnInitDialog() override;
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    afx_msg HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    DECLARE_MESSAGE_MAP()

private:
    // Kept for OnInitDialog(), since the controls don't exist before it.
    const CString m_log, m_versions;
};

// Asks about an optional one.
class CAskUserNewDlg : public CAskUserDlg {
public:
    CAskUserNewDlg(const CString& log, const CString& versions, CWnd* parent)
        : CAskUserDlg(log, versions, parent, 131) {}
    BOOL OnInitDialog() override;

protected:
    afx_msg HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    afx_msg void OnLButtonDown(UINT flags, CPoint point);
    DECLARE_MESSAGE_MAP()
};
