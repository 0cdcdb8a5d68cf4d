/*
 * Describes the about box as a template under number 318, which the constructor passes to CDialog,
 * and fills its labels once the controls exist. Colours are chosen later, whenever a control asks
 * for its brush.
 */
#include "app/AboutDlg.h"

#include "app/MainFrame.h"
#include "config/QuoteSys.h"
#include "outside/sharedon/VersionDefine.h"

static constexpr DialogItem c_items[] = {
    {"Static", "", 1017, 10, 12, 21, 20, SS_ICON},
    {"Static", "", 1014, 42, 12, 180, 10, SS_LEFT | SS_NOPREFIX},
    {"Static", "", 1013, 42, 28, 180, 18, SS_LEFT | SS_NOTIFY},
    {"Static", "", 1015, 42, 50, 180, 10, SS_LEFT | SS_NOTIFY},
    {"Button", "关闭", IDCANCEL, 172, 66, 50, 14, BS_DEFPUSHBUTTON | WS_TABSTOP},
};
static constexpr DialogTemplate c_about{"关于本系统", 0, 0, 229, 87, WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME,
                                        c_items};
static const DialogResource c_res318(ThisModule(), 318, c_about);

BEGIN_MESSAGE_MAP(CQXAboutDlg, CDialog)
ON_WM_CTLCOLOR()
END_MESSAGE_MAP()

BOOL CQXAboutDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    IVersionDefine& version = *IVersionDefine::instance();
    SetDlgItemText(1014, version.GetAppName() + "_V" + version.GetVersion());
    // Without a quote system the label 1013 keeps the empty text of the template.
    if (IQxQuoteSys* settings = CMainFrame::GetQuoteSys())
        SetDlgItemText(1013, settings->GetQuoteSourceDescription());
    SendDlgItemMessage(1017, STM_SETICON, reinterpret_cast<WPARAM>(GetSmallEditionIcon()));
    return TRUE;
}

HBRUSH CQXAboutDlg::OnCtlColor(CDC* dc, CWnd* control, UINT kind) {
    const HBRUSH brush = CDialog::OnCtlColor(dc, control, kind);
    if (control->GetDlgCtrlID() == 1015) {
        dc->SetTextColor(RGB(0, 0, 255));
        // Lets the brush returned below show behind the letters; an opaque mode would fill their
        // cells with the background colour of the dc.
        dc->SetBkMode(TRANSPARENT);
    }
    return brush;
}
