#pragma once

#include "helpers/window/PlainDialog.h"
#include "tools/pages/HtmlDialogs.h"

// The installation's welcome page. Put off for today, it comes again only when the page has changed.
class CWelcomeDlg : public CPlainDialog {
public:
    enum { IDD = 7106, c_notTodayId = 101 };

    CWelcomeDlg() : CPlainDialog(IDD) {}
    ~CWelcomeDlg() override { DestroyWindow(); }

    void ShowWhenDue(CWnd* owner);

private:
    void Fill() override;
    void OnOK() override { OnCancel(); }
    void OnCancel() override;

    CHtmlChildDlg m_page;
    int m_checksum = 0;
};
