/*
 * Wraps a platform menu handle in an object. Most methods hand m_hMenu straight to the platform
 * function of the same name, while creating and loading go through Attach, so the handle enters
 * the object at one place. The destructor ends in DestroyMenu, so a handle meant to outlive its
 * object has to be taken out with Detach first.
 */
#pragma once

#include "platform/mfc/Object.h"
#include "platform/text/CString.h"
#include "platform/user/Menu.h"
#include "platform/user/Resources.h"
#include "platform/user/Window.h"

class CBitmap;
class CWnd;

// Owns a menu and destroys it at its end. Those that FromHandle gives only point to one, like sub-menus.
class CMenu : public CObject {
    DECLARE_DYNCREATE(CMenu)

public:
    CMenu() = default;
    ~CMenu() override { DestroyMenu(); }
    // Two objects with one handle would both destroy it, so copying is ruled out.
    CMenu(const CMenu&) = delete;
    CMenu& operator=(const CMenu&) = delete;

    // Null until a menu is attached. Writing it directly bypasses Attach and Detach.
    HMENU m_hMenu = nullptr;

    operator HMENU() const { return m_hMenu; }
    HMENU GetSafeHmenu() const { return m_hMenu; }
    BOOL Attach(HMENU menu);
    HMENU Detach();
    static CMenu* FromHandle(HMENU menu);

    // The new handle goes to Attach unchecked, so a failed creation arrives there as null and
    // Attach's answer is the result.
    BOOL CreateMenu() { return Attach(::CreateMenu()); }
    BOOL CreatePopupMenu() { return Attach(::CreatePopupMenu()); }
    // The table with this number in the module that calls.
    BOOL LoadMenu(UINT id, HINSTANCE module = ThisModule()) { return Attach(::LoadMenu(module, MAKEINTRESOURCE(id))); }
    BOOL DestroyMenu();

    // `at` is a command id or, with MF_BYPOSITION, a place.
    BOOL AppendMenu(UINT flags, UINT_PTR idOrPopup = 0, LPCSTR text = nullptr) {
        return ::AppendMenu(m_hMenu, flags, idOrPopup, text);
    }
    BOOL InsertMenu(UINT at, UINT flags, UINT_PTR idOrPopup = 0, LPCSTR text = nullptr) {
        return ::InsertMenu(m_hMenu, at, flags, idOrPopup, text);
    }
    BOOL ModifyMenu(UINT at, UINT flags, UINT_PTR idOrPopup = 0, LPCSTR text = nullptr) {
        return ::ModifyMenu(m_hMenu, at, flags, idOrPopup, text);
    }
    // RemoveMenu leaves an item's sub-menu alive for further use; DeleteMenu destroys it too.
    BOOL RemoveMenu(UINT at, UINT flags) { return ::RemoveMenu(m_hMenu, at, flags); }
    BOOL DeleteMenu(UINT at, UINT flags) { return ::DeleteMenu(m_hMenu, at, flags); }
    // byPosition comes last here so that it can default to FALSE, which makes `at` a command id;
    // the platform function takes it before info.
    BOOL InsertMenuItem(UINT at, MENUITEMINFO* info, BOOL byPosition = FALSE) {
        return ::InsertMenuItem(m_hMenu, at, byPosition, info);
    }
    // info is read as well as filled: its fMask must say beforehand which fields are wanted.
    BOOL GetMenuItemInfo(UINT at, MENUITEMINFO* info, BOOL byPosition = FALSE) const {
        return ::GetMenuItemInfo(m_hMenu, at, byPosition, info);
    }
    BOOL SetMenuItemInfo(UINT at, MENUITEMINFO* info, BOOL byPosition = FALSE) {
        return ::SetMenuItemInfo(m_hMenu, at, byPosition, info);
    }
    UINT GetMenuItemCount() const { return static_cast<UINT>(::GetMenuItemCount(m_hMenu)); }
    UINT GetMenuItemID(int position) const { return ::GetMenuItemID(m_hMenu, position); }
    CMenu* GetSubMenu(int position) const { return FromHandle(::GetSubMenu(m_hMenu, position)); }
    UINT GetMenuState(UINT at, UINT flags) const { return ::GetMenuState(m_hMenu, at, flags); }
    int GetMenuString(UINT at, CString& text, UINT flags) const;
    // size counts the closing zero as well, so 16 leaves room for 15 characters.
    int GetMenuString(UINT at, LPSTR text, int size, UINT flags) const {
        return ::GetMenuString(m_hMenu, at, text, size, flags);
    }
    UINT CheckMenuItem(UINT at, UINT flags) { return ::CheckMenuItem(m_hMenu, at, flags); }
    // Checks `at` and clears the rest of the group: with 10, 12 and 11, item 11 gets the mark and
    // 10 and 12 lose theirs.
    BOOL CheckMenuRadioItem(UINT first, UINT last, UINT at, UINT flags) {
        return ::CheckMenuRadioItem(m_hMenu, first, last, at, flags);
    }
    // The platform's -1 for an item that does not exist comes out as 0xFFFFFFFF, so compare with
    // that and not with below zero.
    UINT EnableMenuItem(UINT at, UINT flags) { return static_cast<UINT>(::EnableMenuItem(m_hMenu, at, flags)); }
    BOOL SetDefaultItem(UINT at, BOOL byPosition = FALSE) { return ::SetMenuDefaultItem(m_hMenu, at, byPosition); }
    BOOL SetMenuItemBitmaps(UINT at, UINT flags, const CBitmap* unchecked, const CBitmap* checked);

    // With TPM_RETURNCMD the chosen command is the answer and no message is sent.
    BOOL TrackPopupMenu(UINT flags, int x, int y, CWnd* owner, const RECT* ignored = nullptr);
};
