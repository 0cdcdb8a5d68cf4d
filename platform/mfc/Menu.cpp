#include "platform/mfc/Menu.h"

#include <map>
#include <memory>
#include <utility>

#include "platform/mfc/GdiObjects.h"
#include "platform/mfc/Wnd.h"

IMPLEMENT_DYNCREATE(CMenu, CObject)

BOOL CMenu::Attach(HMENU menu) {
    // Unlike the GDI wrappers, a CMenu that holds a menu refuses another one instead of destroying
    // the first.
    if (!menu || m_hMenu)
        return FALSE;
    m_hMenu = menu;
    return TRUE;
}

HMENU CMenu::Detach() {
    return std::exchange(m_hMenu, nullptr);
}

BOOL CMenu::DestroyMenu() {
    // Detach clears the member before the menu goes, so no dead handle stays behind.
    return m_hMenu ? ::DestroyMenu(Detach()) : FALSE;
}

CMenu* CMenu::FromHandle(HMENU menu) {
    struct Release {
        void operator()(CMenu* object) const {
            object->m_hMenu = nullptr;  // it only pointed there
            delete object;
        }
    };
    thread_local std::map<HMENU, std::unique_ptr<CMenu, Release>> standIns;
    if (!menu)
        return nullptr;
    auto found = standIns.find(menu);
    if (found == standIns.end()) {
        std::erase_if(standIns, [](const auto& entry) { return !IsMenu(entry.first); });
        found = standIns.emplace(menu, new CMenu).first;
        found->second->m_hMenu = menu;
    }
    return found->second.get();
}

int CMenu::GetMenuString(UINT at, CString& text, UINT flags) const {
    // The first call only measures, and one more byte holds the closing zero: for "Open" it
    // returns 4, so the buffer gets 5.
    std::string buffer(static_cast<size_t>(::GetMenuString(m_hMenu, at, nullptr, 0, flags)) + 1, '\0');
    const int length = ::GetMenuString(m_hMenu, at, buffer.data(), static_cast<int>(buffer.size()), flags);
    // Cuts off the closing zero; a negative result counts as empty text.
    buffer.resize(static_cast<size_t>(max(length, 0)));
    text = buffer;
    return text.GetLength();
}

// A null bitmap stands for none. The menu does not take ownership, so the bitmaps must outlive
// their use in it.
BOOL CMenu::SetMenuItemBitmaps(UINT at, UINT flags, const CBitmap* unchecked, const CBitmap* checked) {
    const auto handle = [](const CBitmap* bitmap) { return bitmap ? static_cast<HBITMAP>(*bitmap) : nullptr; };
    return ::SetMenuItemBitmaps(m_hMenu, at, flags, handle(unchecked), handle(checked));
}

BOOL CMenu::TrackPopupMenu(UINT flags, int x, int y, CWnd* owner, const RECT* ignored) {
    return ::TrackPopupMenu(m_hMenu, flags, x, y, 0, owner ? owner->m_hWnd : nullptr, ignored);
}
