#pragma once

#include <string>

#include "platform/gdi/Picture.h"
#include "platform/mfc/Mfc.h"

// A notice of the advisory platform.
struct AdDialogInfo {
    bool present = false;
    CString serialNo;
    CString title;
    CString image;  // the picture's address or file; of a text notice its text
    int jumpType = 0;
    CString jumpUrl;
};

// A picture. A double click follows its link.
class CDlgAdPicture : public CDialog {
public:
    CDlgAdPicture(const AdDialogInfo& info, const CString& file);

protected:
    BOOL OnInitDialog() override;

private:
    afx_msg BOOL OnEraseBkgnd(CDC* dc);
    afx_msg void OnLButtonDown(UINT flags, CPoint point);
    afx_msg void OnLButtonDblClk(UINT flags, CPoint point);
    DECLARE_MESSAGE_MAP()

    const AdDialogInfo m_info;
    const CString m_file;
    CxImage m_picture;
};

// A title, a text, and a button that follows the link.
class CDlgAdPop : public CDialog {
public:
    explicit CDlgAdPop(const AdDialogInfo& info);

protected:
    BOOL OnInitDialog() override;

private:
    afx_msg void OnLButtonDown(UINT flags, CPoint point);
    afx_msg HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    afx_msg void OnBnClickedButtonConfirm();
    afx_msg void OnBnClickedButtonCancel() { EndDialog(0); }
    DECLARE_MESSAGE_MAP()

    const AdDialogInfo m_info;
    CBrush m_background;
    CFont m_font;
};
