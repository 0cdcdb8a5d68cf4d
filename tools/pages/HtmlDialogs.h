#pragma once

#include "helpers/window/PageDialog.h"

// A page in a window of its own. Enter and Escape hide it; its owner shows the next page in it.
class CDHtmlShowDlg : public CPageDialog {
    DECLARE_DYNCREATE(CDHtmlShowDlg)

public:
    enum { IDD = 7001 };
    CDHtmlShowDlg() : CPageDialog(IDD) {}

private:
    void Place() override;
    void OnOK() override { EndDialog(IDOK); }
};

// A page inside another dialog. Enter and Escape do nothing.
class CShowHtmlDlg : public CPageDialog {
    DECLARE_DYNCREATE(CShowHtmlDlg)

public:
    enum { IDD = 10013 };
    explicit CShowHtmlDlg(UINT id = IDD) : CPageDialog(id) {}

private:
    void OnCancel() override {}
};

// The same without a context menu; the page's title becomes the caption of the dialog around it.
class CHtmlChildDlg : public CShowHtmlDlg {
    DECLARE_DYNCREATE(CHtmlChildDlg)

public:
    enum { IDD = 10005 };
    CHtmlChildDlg();

    bool m_copiesTitle = true;

private:
    void OnLoaded() override;
};
