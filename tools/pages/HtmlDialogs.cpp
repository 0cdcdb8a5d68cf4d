/*
 * Supplies the dialog templates and the start-up steps of three windows that show a page: one of
 * its own and two that sit inside another dialog. Place dresses the free window before use, and
 * the child dialog passes the loaded page's title up to its parent.
 */
#include "tools/pages/HtmlDialogs.h"

#include "app/MainWnd.h"
#include "skin/Facette.h"

namespace {

constexpr DialogTemplate c_window{"", 0, 0, 421, 262, WS_POPUP | WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN};
constexpr DialogTemplate c_child{"", 0, 0, 316, 183, WS_CHILD | WS_CLIPCHILDREN};
constexpr DialogTemplate c_lowChild{"", 0, 0, 322, 109, WS_CHILD | WS_CLIPCHILDREN};
const DialogResource c_res7001(ThisModule(), CDHtmlShowDlg::IDD, c_window);
const DialogResource c_res10005(ThisModule(), CHtmlChildDlg::IDD, c_child);
const DialogResource c_res10013(ThisModule(), CShowHtmlDlg::IDD, c_lowChild);

}  // namespace

IMPLEMENT_DYNCREATE(CDHtmlShowDlg, CDHtmlDialog)
IMPLEMENT_DYNCREATE(CShowHtmlDlg, CDHtmlDialog)
IMPLEMENT_DYNCREATE(CHtmlChildDlg, CShowHtmlDlg)

void CDHtmlShowDlg::Place() {
    // Without a main window the dialog simply keeps its default icon.
    if (auto* main = MainWnd()) {
        SetIcon(main->GetAppIcon(), TRUE);
        SetIcon(main->GetAppIcon(), FALSE);
    }
    Facette_Init(m_hWnd, FALSE);
}

// Passes its own template id up, as the base class would otherwise use its own.
CHtmlChildDlg::CHtmlChildDlg() : CShowHtmlDlg(IDD) {
    m_pageSettings.contextMenu = false;
}

// The document is asked: for a page without a title the browser tells its address.
void CHtmlChildDlg::OnLoaded() {
    GetPage()->RunScript("document.title", [this](const web::Value& title) {
        // m_copiesTitle is read when the answer arrives, so an owner may still change it while the
        // page loads. An empty title leaves the parent's caption alone.
        if (m_copiesTitle && !title.Text().IsEmpty())
            ::SetWindowText(::GetParent(m_hWnd), title.Text());
    });
}
