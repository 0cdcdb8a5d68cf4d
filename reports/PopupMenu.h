#pragma once

#include <memory>
#include <vector>

#include "platform/mfc/GdiObjects.h"
#include "platform/mfc/Menu.h"

// A skinned pop-up menu that answers the chosen command.
class CPopupMenu {
public:
    CPopupMenu() { m_menu.CreatePopupMenu(); }

    void Add(UINT command, const CString& text, UINT flags = 0) { m_menu.AppendMenu(MF_STRING | flags, command, text); }
    void AddSeparator() { m_menu.AppendMenu(MF_SEPARATOR); }
    void AddSubMenu(const CString& text, CPopupMenu& entries);  // takes the entries over
    void SetPicture(UINT command, CImageList* pictures, int index);

    UINT Track(HWND owner, CPoint screen, UINT flags = 0);  // 0: nothing was chosen
    UINT TrackAt(HWND owner, CPoint client, UINT flags = 0);

private:
    CMenu m_menu;
    std::vector<std::unique_ptr<CBitmap>> m_pictures;
};
