#include "login/DlgBrowser.h"

#include "skin/Facette.h"

namespace {

constexpr DialogTemplate c_page{"Dialog", 0, 0, 320, 200, WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_CLIPCHILDREN};
const DialogResource c_res6002(ThisModule(), 6002, c_page);

}  // namespace

IMPLEMENT_DYNCREATE(CDlgBrowser, CDHtmlDialog)

// Enter would submit a form of the page: the user agrees by its button only.
CDlgBrowser::CDlgBrowser() : CModalPageDialog(6002) {
    m_pageSettings.script =
        "addEventListener('keydown', event => {"
        "  if (event.key == 'Enter') event.preventDefault(), event.stopImmediatePropagation(); }, true);";
}

void CDlgBrowser::Place() {
    Facette_SubclassWindow(m_hWnd, "modelset");
    OpenCentred(1000, 600);
}
