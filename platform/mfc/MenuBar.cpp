/*
 * Makes a bar button of each top item of a menu and opens the item's sub-menu under the button
 * when it is pressed.
 */
#include "platform/mfc/MenuBar.h"

#include "platform/mfc/Menu.h"
#include "platform/mfc/VisualMenus.h"

IMPLEMENT_DYNCREATE(CMFCToolBarMenuButton, CMFCToolBarButton)
IMPLEMENT_DYNCREATE(CMFCMenuBar, CMFCToolBar)

BEGIN_MESSAGE_MAP(CMFCMenuBar, CMFCToolBar)
ON_WM_LBUTTONDOWN()
END_MESSAGE_MAP()

void CMFCMenuBar::CreateFromMenu(HMENU menu) {
    // A second call thus replaces the buttons instead of adding to them.
    RemoveAllButtons();
    const CMenu& items = *CMenu::FromHandle(menu);
    for (UINT item = 0; item < items.GetMenuItemCount(); item++) {
        const int place = static_cast<int>(item);
        CString text;
        items.GetMenuString(item, text, MF_BYPOSITION);
        InsertButton(CMFCToolBarMenuButton(items.GetMenuItemID(place), ::GetSubMenu(menu, place), -1, text));
    }
}

void CMFCMenuBar::OnLButtonDown(UINT keys, CPoint point) {
    auto* button = DYNAMIC_DOWNCAST(CMFCToolBarMenuButton, ButtonAt(point));
    // Plain commands have no sub-menu; they and empty places keep the tool bar's own handling.
    if (!button || !button->m_menu)
        return CMFCToolBar::OnLButtonDown(keys, point);
    CRect place = button->Rect();
    ClientToScreen(&place);
    VisualMenus look;
    // TrackPopupMenu returns only once the menu has closed, so the pressed look must be painted
    // before it.
    button->m_isDroppedDown = TRUE;
    RedrawWindow();
    ::TrackPopupMenu(button->m_menu, TPM_LEFTALIGN | TPM_TOPALIGN, place.left, place.bottom, 0, GetOwner()->m_hWnd,
                     nullptr);
    button->m_isDroppedDown = FALSE;
    Invalidate();
}
