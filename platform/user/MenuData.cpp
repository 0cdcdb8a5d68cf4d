/*
 * Keeps menus as records behind handles and implements the menu calls on them. A handle is a key
 * into one locked map; FindMenu turns it into a record, and Locate turns a command or position
 * into a menu and an index for the calls on single entries. Make and Change fill entries from the
 * two styles of argument. The lock covers the map, not the records, so a pointer to an entry holds
 * only until its menu's list changes. Destroying a menu takes its submenus along, while RemoveMenu
 * just detaches them.
 */
#include "platform/user/MenuData.h"

#include <cstring>
#include <map>
#include <memory>
#include <mutex>

#include "platform/text/Gbk.h"
#include "platform/user/Core.h"
#include "platform/user/MenuTrack.h"
#include "platform/user/Resources.h"

namespace user {
namespace {

// Guards Menus() and g_last. It is not recursive, so nothing may call FindMenu, NewMenu or
// DestroyMenu while holding it.
std::mutex g_lock;
uintptr_t g_last = 0x100;
std::map<HMENU, std::unique_ptr<MenuData>>& Menus() {
    // Never freed, so handles still resolve while other statics are torn down at exit.
    static auto& menus = *new std::map<HMENU, std::unique_ptr<MenuData>>;
    return menus;
}

constexpr UINT c_typeFlags =
    MFT_BITMAP | MFT_MENUBARBREAK | MFT_MENUBREAK | MFT_OWNERDRAW | MFT_SEPARATOR | MFT_RIGHTJUSTIFY;
constexpr UINT c_stateFlags = MFS_GRAYED | MFS_CHECKED | MFS_HILITE | MFS_DEFAULT;

HMENU NewMenu() {
    std::lock_guard guard(g_lock);
    // Counts up from 0x1010 in steps of 16 and does not reuse numbers, so a destroyed menu's
    // handle does not come to mean a newer menu.
    const auto handle = reinterpret_cast<HMENU>(++g_last << 4);
    Menus().emplace(handle, std::make_unique<MenuData>());
    return handle;
}

struct Place {
    MenuData* menu = nullptr;
    size_t index = 0;
    // Null for a missing menu and for an index past the end, which is how Locate reports that
    // nothing was found.
    MenuItem* Item() const { return menu && index < menu->items.size() ? &menu->items[index] : nullptr; }
};

// By command the whole tree is searched, as the calls promise.
Place Locate(HMENU handle, UINT at, bool byPosition) {
    MenuData* menu = FindMenu(handle);
    if (!menu)
        return {};
    if (byPosition)
        return {menu, at};
    // Plain entries go first because Make also stores the low bits of a submenu's handle as its
    // id, and that could equal a command.
    for (size_t i = 0; i < menu->items.size(); ++i) {
        if (menu->items[i].id == at && !menu->items[i].popup)
            return {menu, i};
    }
    for (const MenuItem& item : menu->items) {
        if (const Place below = item.popup ? Locate(item.popup, at, false) : Place{}; below.Item())
            return below;
    }
    for (size_t i = 0; i < menu->items.size(); ++i) {  // a submenu may carry an id too
        if (menu->items[i].id == at)
            return {menu, i};
    }
    // Not found: the index at the end makes Item() null, yet lets InsertMenu append.
    return {menu, menu->items.size()};
}

MenuItem Make(UINT flags, UINT_PTR idOrPopup, LPCSTR text) {
    MenuItem item;
    item.type = flags & c_typeFlags;
    item.state = flags & c_stateFlags;
    item.id = static_cast<UINT>(idOrPopup);
    if (flags & MF_POPUP)
        item.popup = reinterpret_cast<HMENU>(idOrPopup);
    if (flags & MF_OWNERDRAW)
        item.data = reinterpret_cast<ULONG_PTR>(text);
    else if (flags & MF_BITMAP)
        item.picture = reinterpret_cast<HBITMAP>(const_cast<char*>(text));
    else if (!(flags & MF_SEPARATOR) && text)
        item.text = text;
    return item;
}

void Change(MenuItem& item, const MENUITEMINFO& info) {
    if (info.fMask & MIIM_FTYPE)
        item.type = info.fType;
    // MIIM_TYPE sets type and content in one go: here dwTypeData is a bitmap handle or a string
    // according to fType, while MIIM_FTYPE above leaves the content alone.
    if (info.fMask & MIIM_TYPE) {
        item.type = info.fType;
        if (info.fType & MFT_BITMAP)
            item.picture = reinterpret_cast<HBITMAP>(info.dwTypeData);
        else if (!(info.fType & (MFT_SEPARATOR | MFT_OWNERDRAW)))
            item.text = info.dwTypeData ? info.dwTypeData : "";
    }
    if (info.fMask & MIIM_STRING)
        item.text = info.dwTypeData ? info.dwTypeData : "";
    if (info.fMask & MIIM_STATE)
        item.state = info.fState;
    if (info.fMask & MIIM_ID)
        item.id = info.wID;
    if (info.fMask & MIIM_DATA)
        item.data = info.dwItemData;
    if (info.fMask & MIIM_BITMAP)
        item.picture = info.hbmpItem;
    if (info.fMask & MIIM_CHECKMARKS) {
        item.checked = info.hbmpChecked;
        item.unchecked = info.hbmpUnchecked;
    }
    // A submenu that is replaced is destroyed with everything under it; setting the same handle
    // again must not do that, hence the comparison.
    if (info.fMask & MIIM_SUBMENU && item.popup != info.hSubMenu) {
        if (item.popup)
            DestroyMenu(item.popup);
        item.popup = info.hSubMenu;
    }
}

void Insert(const Place& place, MenuItem item) {
    auto& items = place.menu->items;
    // Clamped to the end, so a position of -1, which arrives as 0xFFFFFFFF, appends.
    const size_t at = min(place.index, items.size());
    items.insert(items.begin() + static_cast<ptrdiff_t>(at), std::move(item));
}

// Gives back the earlier bits under mask, or -1 when there is no such entry. Bits of flags outside
// the mask, such as MF_BYPOSITION, do not reach the state, and open menus are repainted only if
// the masked bits changed.
DWORD SetState(HMENU menu, UINT at, UINT flags, UINT mask) {
    MenuItem* item = Locate(menu, at, flags & MF_BYPOSITION).Item();
    if (!item)
        return static_cast<DWORD>(-1);
    const UINT before = item->state & mask;
    item->state = (item->state & ~mask) | (flags & mask);
    if (before != (flags & mask))
        RepaintOpenMenus();
    return before;
}

}  // namespace

MenuData* FindMenu(HMENU menu) {
    std::lock_guard guard(g_lock);
    const auto found = Menus().find(menu);
    // The record sits in its own allocation, so the pointer survives other menus being added or
    // erased after the lock is released.
    return found == Menus().end() ? nullptr : found->second.get();
}

MenuItem* FindItem(HMENU menu, int position) {
    return Locate(menu, static_cast<UINT>(position), true).Item();
}

std::string LabelOf(const MenuItem& item) {
    return item.text.substr(0, item.text.find('\t'));
}

std::string ShortcutOf(const MenuItem& item) {
    const size_t tab = item.text.find('\t');
    return tab == std::string::npos ? "" : item.text.substr(tab + 1);
}

char AccessKey(const std::string& text) {
    for (const char* at = text.c_str(); *at; at = text::NextChar(at)) {
        if (*at != '&')
            continue;
        // "&&" stands for a plain ampersand, and both are passed over: "A&&B&C" gives 'C'.
        if (at[1] != '&')
            return text::UpperAscii(at[1]);
        ++at;
    }
    return 0;
}

}  // namespace user

using user::FindMenu;
using user::Locate;
using user::MenuItem;

HMENU CreateMenu() {
    return user::NewMenu();
}
HMENU CreatePopupMenu() {
    return user::NewMenu();
}

BOOL DestroyMenu(HMENU handle) {
    std::unique_ptr<user::MenuData> menu;
    {
        // The record leaves the map under the lock, and the submenus go after it is released,
        // because each DestroyMenu takes the lock again. Being out of the map first also ends the
        // recursion if a menu contains itself.
        std::lock_guard guard(user::g_lock);
        const auto found = user::Menus().find(handle);
        if (found == user::Menus().end())
            return FALSE;
        menu = std::move(found->second);
        user::Menus().erase(found);
    }
    for (const MenuItem& item : menu->items) {
        if (item.popup)
            DestroyMenu(item.popup);
    }
    return TRUE;
}

BOOL IsMenu(HMENU menu) {
    return FindMenu(menu) != nullptr;
}

HMENU CreateMenuFromTable(const MenuEntry* items, bool popup) {
    const HMENU menu = popup ? CreatePopupMenu() : CreateMenu();
    // The table ends at an entry with null text. An entry with items of its own becomes a submenu
    // and its id is unused; its flags need MF_POPUP, or Make would store the handle as a mere id.
    for (const MenuEntry* item = items; item && item->text; ++item) {
        const UINT_PTR target =
            item->items ? reinterpret_cast<UINT_PTR>(CreateMenuFromTable(item->items, true)) : UINT_PTR(item->id);
        AppendMenu(menu, item->flags, target, item->text);
    }
    return menu;
}

HMENU LoadMenu(HINSTANCE module, LPCSTR name) {
    // Only numbered resources are looked up here; a name given as a string yields null.
    if (!IS_INTRESOURCE(name))
        return nullptr;
    const MenuEntry* items = FindMenuTable(module, static_cast<int>(reinterpret_cast<uintptr_t>(name)));
    return items ? CreateMenuFromTable(items, false) : nullptr;
}

BOOL AppendMenu(HMENU handle, UINT flags, UINT_PTR idOrPopup, LPCSTR text) {
    user::MenuData* menu = FindMenu(handle);
    if (!menu)
        return FALSE;
    menu->items.push_back(user::Make(flags, idOrPopup, text));
    return TRUE;
}

BOOL InsertMenu(HMENU handle, UINT at, UINT flags, UINT_PTR idOrPopup, LPCSTR text) {
    // An unknown command still leaves a menu to insert into, so the entry is appended; a command
    // found in a submenu inserts there.
    const user::Place place = Locate(handle, at, flags & MF_BYPOSITION);
    if (!place.menu)
        return FALSE;
    user::Insert(place, user::Make(flags & ~MF_BYPOSITION, idOrPopup, text));
    return TRUE;
}

BOOL ModifyMenu(HMENU menu, UINT at, UINT flags, UINT_PTR idOrPopup, LPCSTR text) {
    MenuItem* item = Locate(menu, at, flags & MF_BYPOSITION).Item();
    if (!item)
        return FALSE;
    // The entry is built anew, so its checkmark bitmaps and state start over rather than carry on
    // from the old one.
    MenuItem changed = user::Make(flags, idOrPopup, text);
    // The old submenu must go before the assignment overwrites its handle, unless the new entry
    // keeps it.
    if (item->popup && item->popup != changed.popup)
        DestroyMenu(item->popup);
    *item = std::move(changed);
    user::RepaintOpenMenus();
    return TRUE;
}

// The submenu lives on.
BOOL RemoveMenu(HMENU menu, UINT at, UINT flags) {
    const user::Place place = Locate(menu, at, flags & MF_BYPOSITION);
    if (!place.Item())
        return FALSE;
    place.menu->items.erase(place.menu->items.begin() + static_cast<ptrdiff_t>(place.index));
    return TRUE;
}

BOOL DeleteMenu(HMENU menu, UINT at, UINT flags) {
    // Read before RemoveMenu, whose erase makes item invalid.
    const MenuItem* item = Locate(menu, at, flags & MF_BYPOSITION).Item();
    const HMENU popup = item ? item->popup : nullptr;
    const BOOL removed = RemoveMenu(menu, at, flags);
    if (popup)
        DestroyMenu(popup);
    return removed;
}

BOOL InsertMenuItem(HMENU menu, UINT at, BOOL byPosition, const MENUITEMINFO* info) {
    const user::Place place = Locate(menu, at, byPosition);
    if (!place.menu)
        return FALSE;
    MenuItem item;
    user::Change(item, *info);
    user::Insert(place, std::move(item));
    return TRUE;
}

BOOL GetMenuItemInfo(HMENU menu, UINT at, BOOL byPosition, MENUITEMINFO* info) {
    const MenuItem* item = Locate(menu, at, byPosition).Item();
    if (!item)
        return FALSE;
    if (info->fMask & (MIIM_TYPE | MIIM_FTYPE))
        info->fType = item->type;
    if (info->fMask & MIIM_STATE)
        info->fState = item->state;
    if (info->fMask & MIIM_ID)
        info->wID = item->id;
    if (info->fMask & MIIM_SUBMENU)
        info->hSubMenu = item->popup;
    if (info->fMask & MIIM_DATA)
        info->dwItemData = item->data;
    if (info->fMask & MIIM_BITMAP)
        info->hbmpItem = item->picture;
    if (info->fMask & MIIM_CHECKMARKS) {
        info->hbmpChecked = item->checked;
        info->hbmpUnchecked = item->unchecked;
    }
    // With a buffer, cch becomes the length written; without one it becomes the full length less
    // the terminator, so a caller can ask first and then pass a buffer one larger.
    if (info->fMask & (MIIM_STRING | MIIM_TYPE)) {
        if (info->dwTypeData && info->cch) {
            text::Copy(info->dwTypeData, info->cch, item->text);
            info->cch = static_cast<UINT>(strlen(info->dwTypeData));
        } else {
            info->cch = static_cast<UINT>(item->text.size());
        }
    }
    return TRUE;
}

BOOL SetMenuItemInfo(HMENU menu, UINT at, BOOL byPosition, const MENUITEMINFO* info) {
    MenuItem* item = Locate(menu, at, byPosition).Item();
    if (!item)
        return FALSE;
    const MenuItem before = *item;
    user::Change(*item, *info);
    if (!(*item == before))
        user::RepaintOpenMenus();
    return TRUE;
}

BOOL GetMenuInfo(HMENU handle, MENUINFO* info) {
    const user::MenuData* menu = FindMenu(handle);
    if (!menu)
        return FALSE;
    // Saved because the copy below overwrites the caller's mask; the fields are handed out
    // whatever it asks for.
    const DWORD mask = info->fMask;
    *info = menu->info;
    info->fMask = mask;
    return TRUE;
}

BOOL SetMenuInfo(HMENU handle, const MENUINFO* info) {
    user::MenuData* menu = FindMenu(handle);
    if (!menu)
        return FALSE;
    if (info->fMask & MIM_BACKGROUND)
        menu->info.hbrBack = info->hbrBack;
    if (info->fMask & MIM_MENUDATA)
        menu->info.dwMenuData = info->dwMenuData;
    if (info->fMask & MIM_MAXHEIGHT)
        menu->info.cyMax = info->cyMax;
    if (info->fMask & MIM_STYLE)
        menu->info.dwStyle = info->dwStyle;
    return TRUE;
}

int GetMenuItemCount(HMENU handle) {
    const user::MenuData* menu = FindMenu(handle);
    return menu ? static_cast<int>(menu->items.size()) : -1;
}

UINT GetMenuItemID(HMENU menu, int position) {
    const MenuItem* item = user::FindItem(menu, position);
    return item && !item->popup ? item->id : static_cast<UINT>(-1);
}

HMENU GetSubMenu(HMENU menu, int position) {
    const MenuItem* item = user::FindItem(menu, position);
    return item ? item->popup : nullptr;
}

UINT GetMenuState(HMENU menu, UINT at, UINT flags) {
    const MenuItem* item = Locate(menu, at, flags & MF_BYPOSITION).Item();
    if (!item)
        return static_cast<UINT>(-1);
    // A submenu reports its entry count above the low byte: 5 entries and no other flags give
    // 0x510, MF_POPUP being 0x10.
    if (item->popup)
        return static_cast<UINT>(GetMenuItemCount(item->popup)) << 8 | ((item->state | item->type | MF_POPUP) & 0xFF);
    // The selection comes from SelectedMenuItem rather than from state and is reported as
    // MF_HILITE. Pointers are compared because a command may have led to an entry in a submenu.
    const int selected = user::SelectedMenuItem(menu);
    return item->type | item->state | (selected >= 0 && item == Locate(menu, selected, true).Item() ? MF_HILITE : 0);
}

int GetMenuString(HMENU menu, UINT at, LPSTR text, int size, UINT flags) {
    const MenuItem* item = Locate(menu, at, flags & MF_BYPOSITION).Item();
    if (!item)
        return 0;
    if (!text || size <= 0)
        return static_cast<int>(item->text.size());
    text::Copy(text, static_cast<size_t>(size), item->text);
    return static_cast<int>(strlen(text));
}

DWORD CheckMenuItem(HMENU menu, UINT at, UINT flags) {
    return user::SetState(menu, at, flags, MFS_CHECKED);
}

int EnableMenuItem(HMENU menu, UINT at, UINT flags) {
    // Both bits are in the mask, so MF_ENABLED, which is zero, clears both.
    return static_cast<int>(user::SetState(menu, at, flags, MF_GRAYED | MF_DISABLED));
}

BOOL HiliteMenuItem(HWND, HMENU menu, UINT at, UINT flags) {
    return user::SetState(menu, at, flags, MFS_HILITE) != static_cast<DWORD>(-1);
}

BOOL CheckMenuRadioItem(HMENU menu, UINT first, UINT last, UINT at, UINT flags) {
    user::RepaintOpenMenus();
    for (UINT id = first; id <= last; ++id) {
        if (MenuItem* item = Locate(menu, id, flags & MF_BYPOSITION).Item()) {
            item->type |= MFT_RADIOCHECK;
            // With 10 to 12 and at 11, entry 11 is checked and 10 and 12 are cleared; ids without
            // an entry are passed over.
            item->state = id == at ? item->state | MFS_CHECKED : item->state & ~MFS_CHECKED;
        }
    }
    return TRUE;
}

BOOL SetMenuDefaultItem(HMENU handle, UINT at, UINT byPosition) {
    user::MenuData* menu = FindMenu(handle);
    if (!menu)
        return FALSE;
    // Cleared first, so this list holds at most one default afterwards, and none when the lookup
    // below fails.
    for (MenuItem& item : menu->items)
        item.state &= ~MFS_DEFAULT;
    MenuItem* item = Locate(handle, at, byPosition).Item();
    if (item)
        item->state |= MFS_DEFAULT;
    return item != nullptr;
}

UINT GetMenuDefaultItem(HMENU handle, UINT byPosition, UINT) {
    const user::MenuData* menu = FindMenu(handle);
    for (size_t i = 0; menu && i < menu->items.size(); ++i) {
        if (menu->items[i].state & MFS_DEFAULT)
            return byPosition ? static_cast<UINT>(i) : menu->items[i].id;
    }
    return static_cast<UINT>(-1);
}

BOOL SetMenuItemBitmaps(HMENU menu, UINT at, UINT flags, HBITMAP unchecked, HBITMAP checked) {
    MenuItem* item = Locate(menu, at, flags & MF_BYPOSITION).Item();
    if (!item)
        return FALSE;
    item->checked = checked;
    item->unchecked = unchecked;
    return TRUE;
}
