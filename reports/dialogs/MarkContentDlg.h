#pragma once

#include "helpers/window/PlainDialog.h"
#include "platform/mfc/Controls.h"

// Asks for the text with which the user marks a security.
class CMarkContentDlg : public CPlainDialog {
public:
    CMarkContentDlg(CPoint screen, const CString& text);
    const CString& GetText() const { return m_text; }

protected:
    void DoDataExchange(CDataExchange* dx) override;
    BOOL OnInitDialog() override;
    afx_msg void OnSize(UINT type, int width, int height);
    DECLARE_MESSAGE_MAP()

private:
    void Arrange();

    CPoint m_position;
    CString m_text;
    CEdit m_edit;
};
