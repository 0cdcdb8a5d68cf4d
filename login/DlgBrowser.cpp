#include "login/DlgBrowser.h"

#include "helpers/window/OwnPages.h"
#include "skin/Facette.h"

namespace {

constexpr DialogTemplate c_page{"Dialog", 0, 0, 320, 200, WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_CLIPCHILDREN};
const DialogResource c_res6002(ThisModule(), 6002, c_page);

}  // namespace

IMPLEMENT_DYNCREATE(CDlgBrowser, CDHtmlDialog)

CDlgBrowser::CDlgBrowser() : CDHtmlDialog(6002) {
    m_pageSettings = OwnPageSettings({"external.ShutMyself"});
}

BOOL CDlgBrowser::OnInitDialog() {
    CDHtmlDialog::OnInitDialog();
    Facette_SubclassWindow(m_hWnd, "modelset");
    SetWindowPos(nullptr, 0, 0, 1000, 600, SWP_NOMOVE | SWP_NOZORDER);
    CenterWindow();
    SetWindowText(m_caption);
    Navigate(m_url);
    return FALSE;  // the page has the focus
}

void CDlgBrowser::OnElementClick(const CString& id) {
    if (id == "ButtonOK")
        EndDialog(IDOK);
    else if (id == "ButtonCancel")
        EndDialog(IDCANCEL);
}

web::Value CDlgBrowser::OnCall(const CString& function, const web::Values& arguments) {
    if (function != "external.ShutMyself")
        return CDHtmlDialog::OnCall(function, arguments);
    EndDialog(arguments.empty() ? 0 : arguments[0].Int());
    return {};
}
