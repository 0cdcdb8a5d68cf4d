/*
 * Builds a pop-up menu with submenus and pictures, and shows it with the skin switched on just for
 * that time.
 */
#include "reports/PopupMenu.h"

#include "helpers/text/Drawing.h"
#include "platform/mfc/Wnd.h"
#include "skin/Facette.h"

void CPopupMenu::AddSubMenu(const CString& text, CPopupMenu& entries) {
    // Detach leaves the handle to the parent menu, which destroys its submenus with itself;
    // otherwise both would destroy it.
    m_menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(entries.m_menu.Detach()), text);
    // The menu items only refer to their bitmaps, so these must move along and outlive the entries
    // object.
    for (auto& picture : entries.m_pictures)
        m_pictures.push_back(std::move(picture));
    entries.m_pictures.clear();
}

void CPopupMenu::SetPicture(UINT command, CImageList* pictures, int index) {
    if (!pictures)
        return;
    CBitmap& picture = *m_pictures.emplace_back(std::make_unique<CBitmap>());
    ImageListToBitmap(pictures, picture, index);
    m_menu.SetMenuItemBitmaps(command, MF_BYCOMMAND, &picture, &picture);
}

UINT CPopupMenu::Track(HWND owner, CPoint screen, UINT flags) {
    Facette_Menu_EnableSkin(1);
    // TPM_RETURNCMD makes the call answer the command instead of sending WM_COMMAND to the owner.
    const UINT command =
        m_menu.TrackPopupMenu(TPM_RETURNCMD | TPM_RIGHTBUTTON | flags, screen.x, screen.y, CWnd::FromHandle(owner));
    Facette_Menu_EnableSkin(0);
    return command;
}

UINT CPopupMenu::TrackAt(HWND owner, CPoint client, UINT flags) {
    ::ClientToScreen(owner, &client);
    return Track(owner, client, flags);
}
