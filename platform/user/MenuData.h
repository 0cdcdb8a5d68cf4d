#pragma once

#include <string>
#include <vector>

#include "platform/user/Menu.h"

// Menus as records. A menu belongs to whoever made it; two threads do not change the same one at once.
namespace user {

struct MenuItem {
    UINT type = 0;   // MFT_
    UINT state = 0;  // MFS_
    UINT id = 0;
    HMENU popup = nullptr;
    HBITMAP checked = nullptr;
    HBITMAP unchecked = nullptr;
    HBITMAP picture = nullptr;
    ULONG_PTR data = 0;
    std::string text;

    bool operator==(const MenuItem&) const = default;
    bool IsSeparator() const { return type & MFT_SEPARATOR; }
    bool IsOwnerDrawn() const { return type & MFT_OWNERDRAW; }
    bool IsEnabled() const { return !(state & MFS_GRAYED) && !IsSeparator(); }
};

struct MenuData {
    std::vector<MenuItem> items;
    MENUINFO info{};
};

// Null for a dead handle. Good until the menu is destroyed.
MenuData* FindMenu(HMENU menu);
MenuItem* FindItem(HMENU menu, int position);
// An entry has changed. Those of this thread; their sizes stay.
void RepaintOpenMenus();

// The parts of "打开(&O)\tCtrl+O".
std::string LabelOf(const MenuItem& item);
std::string ShortcutOf(const MenuItem& item);
// The letter after a single "&", upper case; 0 without.
char AccessKey(const std::string& text);
// The sign of an entry of the system menu (MenuSigns.h). False: the item has none.
bool DrawMenuSign(HDC context, const MenuItem& item, POINT middle, COLORREF color);

}  // namespace user
