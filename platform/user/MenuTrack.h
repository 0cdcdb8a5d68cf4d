#pragma once

#include "platform/user/Core.h"
#include "platform/user/MenuData.h"

namespace user {

// Shows a menu and follows the user through it. `bar`: the window whose menu bar it begins in, at item `first`.
struct MenuRun {
    HWND owner;
    HMENU menu;
    UINT flags = 0;
    POINT place{0, 0};
    RECT exclude{0, 0, 0, 0};
    bool systemMenu = false;
    HWND bar = nullptr;
    int first = -1;
    bool byKeys = false;
};
// The chosen command, 0 for none. Without TPM_RETURNCMD the owner has got its message.
UINT RunMenu(const MenuRun& run);

LRESULT MenuWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
std::vector<RECT> MenuBarItems(const Window& window);  // from the window's corner
int SelectedBarItem(HWND window);                      // while its menu is open; -1
int SelectedMenuItem(HMENU menu);                      // while it is open; -1
void DrawMenuBarItem(Window& window, int position, bool selected);

}  // namespace user
