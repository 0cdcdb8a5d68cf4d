#pragma once

#include "helpers/window/PlainDialog.h"

// Asks for the text with which the user marks the chart's security.
class CMarkContentDlg : public CPlainDialog {
public:
    enum { IDD = 4018, c_textId = 4036 };

    explicit CMarkContentDlg(CWnd* parent) : CPlainDialog(IDD, parent) {}

    CString m_text;

private:
    void DoDataExchange(CDataExchange* dx) override { DDX_Text(dx, c_textId, m_text); }
};
