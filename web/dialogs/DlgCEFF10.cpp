/*
 * Keeps a page client in step with its child window: the size, the visibility and the end of the
 * window are each passed on to it. Keys are first offered to the keyboard wizard and go on to the
 * dialog only if it refuses them.
 */
#include "web/dialogs/DlgCEFF10.h"

#include "web/dialogs/PageKeys.h"

namespace {

constexpr DialogTemplate c_page{"", 0, 0, 316, 183, WS_CHILD | WS_CLIPCHILDREN | WS_CLIPSIBLINGS};
const DialogResource c_res4016(ThisModule(), 4016, c_page);

}  // namespace

BEGIN_MESSAGE_MAP(CDlgCEFF10, CDialog)
ON_WM_SIZE()
ON_WM_SHOWWINDOW()
ON_WM_DESTROY()
END_MESSAGE_MAP()

void CDlgCEFF10::SetPosition(const CWnd* after, int x, int y, int cx, int cy, UINT flags) {
    SetWindowPos(after, x, y, cx, cy, flags);
}

void CDlgCEFF10::Reload() {
    if (web::Page* page = m_pageClient.GetBrowser())
        page->Refresh();
}

BOOL CDlgCEFF10::PreTranslateMessage(MSG* message) {
    return OfferKeyToWizard(m_hWnd, message) || CDialog::PreTranslateMessage(message);
}

void CDlgCEFF10::OnSize(UINT type, int cx, int cy) {
    CDialog::OnSize(type, cx, cy);
    m_pageClient.FitToOwner();
}

void CDlgCEFF10::OnShowWindow(BOOL show, UINT status) {
    CDialog::OnShowWindow(show, status);
    m_pageClient.OnWindowShown(show);
}

void CDlgCEFF10::OnDestroy() {
    // The client closes while its owner window still exists.
    m_pageClient.Close();
    CDialog::OnDestroy();
}
