/*
 * Registers a page dialog's template and, on Place, skins the window and centres it at 1200 by
 * 800.
 */
#include "web/dialogs/DlgBrowser1.h"

#include "skin/Facette.h"

namespace {

constexpr DialogTemplate c_page{"", 0, 0, 320, 200, WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_CLIPCHILDREN};
const DialogResource c_res4007(ThisModule(), 4007, c_page);

}  // namespace

void CDlgBrowser1::Place() {
    Facette_SubclassWindow(m_hWnd, m_skinName);
    OpenCentred(1200, 800);
}
