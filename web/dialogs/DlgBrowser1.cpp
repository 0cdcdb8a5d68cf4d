#include "web/dialogs/DlgBrowser1.h"

#include "helpers/window/OwnPages.h"
#include "skin/Facette.h"
#include "web/bridge/WindowFunctions.h"

namespace {

constexpr DialogTemplate c_page{"", 0, 0, 320, 200, WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_CLIPCHILDREN};
const DialogResource c_res4007(ThisModule(), 4007, c_page);

constexpr char c_shutMyself[] = "external.ShutMyself";

}  // namespace

CDlgBrowser1::CDlgBrowser1(const CString& skinName, CWnd* parent) : CDHtmlDialog(4007, parent), m_skinName(skinName) {
    m_pageSettings = OwnPageSettings({c_shutMyself});
}

BOOL CDlgBrowser1::OnInitDialog() {
    CDHtmlDialog::OnInitDialog();
    Facette_SubclassWindow(m_hWnd, m_skinName);
    // On a smaller screen its close box would be out of reach.
    SetWindowPos(nullptr, 0, 0, min(1200, GetSystemMetrics(SM_CXSCREEN)), min(800, GetSystemMetrics(SM_CYSCREEN)),
                 SWP_NOMOVE | SWP_NOZORDER);
    CenterWindow();
    SetWindowText(m_caption);
    Navigate(m_address);
    return FALSE;  // the page has the focus
}

void CDlgBrowser1::OnElementClick(const CString& id) {
    if (id == "ButtonOK" || id == "ButtonCancel")
        EndDialog(id == "ButtonOK" ? IDOK : IDCANCEL);
}

web::Value CDlgBrowser1::OnCall(const CString& function, const web::Values& arguments) {
    if (function != c_shutMyself)
        return CDHtmlDialog::OnCall(function, arguments);
    EndDialog(ArgumentAt(arguments, 0).Int());
    return {};
}
