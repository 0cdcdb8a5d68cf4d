/*
 * Opens dialogs around a web page: the caption is set and Place called before the page is loaded.
 * The modal kind ends itself when the page clicks one of two elements or calls the one function
 * that it is offered.
 */
#include "helpers/window/PageDialog.h"

#include "helpers/window/Monitor.h"
#include "helpers/window/OwnPages.h"

static constexpr char c_shutMyself[] = "external.ShutMyself";

CPageDialog::CPageDialog(UINT id, CWnd* parent, std::vector<CString> functions) : CDHtmlDialog(id, parent) {
    m_pageSettings = OwnPageSettings(std::move(functions));
}

void CPageDialog::OpenCentred(int width, int height) {
    const CRect screen(MonitorOf(m_hWnd).rcMonitor);
    // Only the size is limited and set here; CenterWindow then works with the final size.
    SetWindowPos(nullptr, 0, 0, min(width, screen.Width()), min(height, screen.Height()), SWP_NOMOVE | SWP_NOZORDER);
    CenterWindow();
}

BOOL CPageDialog::OnInitDialog() {
    CDHtmlDialog::OnInitDialog();
    if (!m_caption.IsEmpty())
        SetWindowText(m_caption);
    Place();
    if (m_address.IsEmpty())
        return TRUE;
    Navigate(m_address);
    return FALSE;  // the page has the focus
}

CModalPageDialog::CModalPageDialog(UINT id, CWnd* parent) : CPageDialog(id, parent, {c_shutMyself}) {}

void CModalPageDialog::OnElementClick(const CString& id) {
    if (id == "ButtonOK" || id == "ButtonCancel")
        EndDialog(id == "ButtonOK" ? IDOK : IDCANCEL);
}

web::Value CModalPageDialog::OnCall(const CString& function, const web::Values& arguments) {
    if (function != c_shutMyself)
        return CPageDialog::OnCall(function, arguments);
    // Called without an argument it ends the dialog with 0, with 2 it ends it with 2.
    EndDialog(arguments.empty() ? 0 : arguments[0].Int());
    return {};
}
