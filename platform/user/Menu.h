#pragma once

#include "platform/Types.h"
#include "platform/user/Numbers.h"

// Menus, menu bars and accelerator keys.

struct MENUITEMINFO {
    UINT cbSize;
    UINT fMask;
    UINT fType;
    UINT fState;
    UINT wID;
    HMENU hSubMenu;
    HBITMAP hbmpChecked;
    HBITMAP hbmpUnchecked;
    ULONG_PTR dwItemData;
    LPSTR dwTypeData;
    UINT cch;
    HBITMAP hbmpItem;
};
struct MENUINFO {
    DWORD cbSize;
    DWORD fMask;
    DWORD dwStyle;
    UINT cyMax;
    HBRUSH hbrBack;
    DWORD dwContextHelpID;
    ULONG_PTR dwMenuData;
};
struct TPMPARAMS {
    UINT cbSize;
    RECT rcExclude;
};
struct MEASUREITEMSTRUCT {
    UINT CtlType;
    UINT CtlID;
    UINT itemID;
    UINT itemWidth;
    UINT itemHeight;
    ULONG_PTR itemData;
};
struct DRAWITEMSTRUCT {
    UINT CtlType;
    UINT CtlID;
    UINT itemID;
    UINT itemAction;
    UINT itemState;
    HWND hwndItem;
    HDC hDC;
    RECT rcItem;
    ULONG_PTR itemData;
};
struct DELETEITEMSTRUCT {
    UINT CtlType;
    UINT CtlID;
    UINT itemID;
    HWND hwndItem;
    ULONG_PTR itemData;
};
struct COMPAREITEMSTRUCT {
    UINT CtlType;
    UINT CtlID;
    HWND hwndItem;
    UINT itemID1;
    ULONG_PTR itemData1;
    UINT itemID2;
    ULONG_PTR itemData2;
    DWORD dwLocaleId;
};
struct ACCEL {
    BYTE fVirt;
    WORD key;
    WORD cmd;
};
using MENUITEMINFOA = MENUITEMINFO;
using LPMENUITEMINFO = MENUITEMINFO*;
using LPMEASUREITEMSTRUCT = MEASUREITEMSTRUCT*;
using LPDRAWITEMSTRUCT = DRAWITEMSTRUCT*;
using LPDELETEITEMSTRUCT = DELETEITEMSTRUCT*;
using LPCOMPAREITEMSTRUCT = COMPAREITEMSTRUCT*;

// A menu as a table beside the code that shows it; `items` ends with {}.
//   constexpr MenuEntry c_edit[] = {{"撤消(&U)\tCtrl+Z", 101}, MenuSeparator, {"更多", c_more}, {}};
struct MenuEntry {
    const char* text = nullptr;
    UINT id = 0;
    UINT flags = 0;
    const MenuEntry* items = nullptr;

    constexpr MenuEntry() = default;
    constexpr MenuEntry(const char* text, UINT id, UINT flags = 0) : text(text), id(id), flags(flags) {}
    constexpr MenuEntry(const char* text, const MenuEntry* items, UINT flags = 0)
        : text(text), flags(flags | MF_POPUP), items(items) {}
};
inline constexpr MenuEntry MenuSeparator{"", 0u, MF_SEPARATOR};
HMENU CreateMenuFromTable(const MenuEntry* items, bool popup);
// LoadMenu finds tables by module and number; see Resources.h.
HMENU LoadMenu(HINSTANCE module, LPCSTR name);

HMENU CreateMenu();
HMENU CreatePopupMenu();
BOOL DestroyMenu(HMENU menu);
BOOL IsMenu(HMENU menu);
BOOL AppendMenu(HMENU menu, UINT flags, UINT_PTR idOrPopup, LPCSTR text);
BOOL InsertMenu(HMENU menu, UINT at, UINT flags, UINT_PTR idOrPopup, LPCSTR text);
BOOL ModifyMenu(HMENU menu, UINT at, UINT flags, UINT_PTR idOrPopup, LPCSTR text);
BOOL RemoveMenu(HMENU menu, UINT at, UINT flags);
BOOL DeleteMenu(HMENU menu, UINT at, UINT flags);
BOOL InsertMenuItem(HMENU menu, UINT at, BOOL byPosition, const MENUITEMINFO* info);
BOOL GetMenuItemInfo(HMENU menu, UINT at, BOOL byPosition, MENUITEMINFO* info);
BOOL SetMenuItemInfo(HMENU menu, UINT at, BOOL byPosition, const MENUITEMINFO* info);
BOOL GetMenuInfo(HMENU menu, MENUINFO* info);
BOOL SetMenuInfo(HMENU menu, const MENUINFO* info);
int GetMenuItemCount(HMENU menu);
UINT GetMenuItemID(HMENU menu, int position);
HMENU GetSubMenu(HMENU menu, int position);
UINT GetMenuState(HMENU menu, UINT at, UINT flags);
int GetMenuString(HMENU menu, UINT at, LPSTR text, int size, UINT flags);
DWORD CheckMenuItem(HMENU menu, UINT at, UINT flags);
BOOL CheckMenuRadioItem(HMENU menu, UINT first, UINT last, UINT at, UINT flags);
int EnableMenuItem(HMENU menu, UINT at, UINT flags);
BOOL HiliteMenuItem(HWND window, HMENU menu, UINT at, UINT flags);
BOOL SetMenuDefaultItem(HMENU menu, UINT at, UINT byPosition);
UINT GetMenuDefaultItem(HMENU menu, UINT byPosition, UINT flags);
BOOL SetMenuItemBitmaps(HMENU menu, UINT at, UINT flags, HBITMAP unchecked, HBITMAP checked);

HMENU GetMenu(HWND window);
BOOL SetMenu(HWND window, HMENU menu);
BOOL DrawMenuBar(HWND window);
HMENU GetSystemMenu(HWND window, BOOL revert);
BOOL GetMenuItemRect(HWND window, HMENU menu, UINT position, RECT* rect);
int MenuItemFromPoint(HWND window, HMENU menu, POINT screenPoint);

BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int reserved, HWND owner, const RECT* ignored);
BOOL TrackPopupMenuEx(HMENU menu, UINT flags, int x, int y, HWND owner, TPMPARAMS* params);
BOOL EndMenu();

HACCEL CreateAcceleratorTable(const ACCEL* entries, int count);
BOOL DestroyAcceleratorTable(HACCEL table);
int CopyAcceleratorTable(HACCEL table, ACCEL* entries, int count);
int TranslateAccelerator(HWND window, HACCEL table, MSG* message);

// Who paints pop-up menus. The layer's own painter draws them plainly; a skin puts its own in its place.
// Windows of menus have the class "#32768"; MN_GETHMENU tells their menu.
class MenuPainter {
public:
    struct Item {
        HMENU menu;
        int position;
        RECT rect;  // in the menu window
        bool selected;
        int textColumn;      // left edge of all texts
        int shortcutColumn;  // left edge of the texts after a tab; 0: there are none
    };
    virtual ~MenuPainter() = default;
    // Room around the items: left, top, right, bottom.
    virtual RECT Border(HMENU menu) = 0;
    // Owner-drawn items are measured by their owner. `shortcut` is the part of the width after a tab.
    virtual SIZE MeasureItem(HDC context, HMENU menu, int position, int& shortcut) = 0;
    virtual void PaintFrame(HWND window, HDC context, HMENU menu, const RECT& rect) = 0;
    virtual void PaintItem(HWND window, HDC context, const Item& item) = 0;
    // Before the window is shown: shape it, make it see-through, move it a little.
    virtual void Showing(HWND window, HMENU menu) { (void)window, (void)menu; }
    virtual void Closing(HWND window, HMENU menu) { (void)window, (void)menu; }
};
// Null puts the plain painter back. Answers the one before, never null.
MenuPainter* SetMenuPainter(MenuPainter* painter);
MenuPainter* PlainMenuPainter();

inline constexpr auto& LoadMenuA = LoadMenu;
inline constexpr auto& AppendMenuA = AppendMenu;
inline constexpr auto& InsertMenuA = InsertMenu;
inline constexpr auto& ModifyMenuA = ModifyMenu;
inline constexpr auto& InsertMenuItemA = InsertMenuItem;
inline constexpr auto& GetMenuItemInfoA = GetMenuItemInfo;
inline constexpr auto& SetMenuItemInfoA = SetMenuItemInfo;
inline constexpr auto& GetMenuStringA = GetMenuString;
inline constexpr auto& TranslateAcceleratorA = TranslateAccelerator;
