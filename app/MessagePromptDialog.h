#pragma once

#include "platform/gdi/Picture.h"
#include "platform/mfc/Dialog.h"

// Tells the user that something failed.
class CMessagePromptDialog : public CDialogEx {
public:
    enum Kind { Error = 0, Warning = 1, Hint = 2 };

    static void Show(int kind, const CString& text);

protected:
    BOOL OnInitDialog() override;
    afx_msg void OnPaint();
    DECLARE_MESSAGE_MAP()

private:
    CMessagePromptDialog(int kind, const CString& text);

    const int m_kind;
    const CString m_text;
    CxImage m_icon;
};
