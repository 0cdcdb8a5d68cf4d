/*
 * Draws the frame and items of pop-up menus with the visual manager, while borders and item sizes
 * still come from the plain painter, so the layout stays and only the look changes. A VisualMenus
 * object puts one shared painter in place when it is made and sets the former one again when it
 * ends. Objects that overlap therefore have to end in the reverse order of their making.
 */
#include "platform/mfc/VisualMenus.h"

#include "platform/mfc/Menu.h"
#include "platform/mfc/VisualManager.h"

class VisualMenuPainter : public MenuPainter {
public:
    RECT Border(HMENU menu) override { return PlainMenuPainter()->Border(menu); }
    SIZE MeasureItem(HDC context, HMENU menu, int position, int& shortcut) override {
        return PlainMenuPainter()->MeasureItem(context, menu, position, shortcut);
    }

    void PaintFrame(HWND, HDC context, HMENU, const RECT& rect) override {
        CDC* dc = CDC::FromHandle(context);
        CMFCVisualManager* look = CMFCVisualManager::GetInstance();
        look->OnFillBarBackground(dc, nullptr, rect, rect);
        look->OnDrawMenuBorder(dc, nullptr, rect);
    }

    void PaintItem(HWND window, HDC context, const Item& place) override {
        MENUITEMINFO info{sizeof(info), MIIM_FTYPE};
        ::GetMenuItemInfo(place.menu, static_cast<UINT>(place.position), TRUE, &info);
        if (info.fType & MFT_OWNERDRAW)
            return PlainMenuPainter()->PaintItem(window, context, place);
        CDC* dc = CDC::FromHandle(context);
        CMFCVisualManager* look = CMFCVisualManager::GetInstance();
        const UINT state = GetMenuState(place.menu, static_cast<UINT>(place.position), MF_BYPOSITION);
        // For an item with a submenu GetMenuState puts the number of entries into the high byte: 8
        // entries give 0x0800, which is MF_SEPARATOR. So a separator counts only without a popup.
        const HMENU popup = ::GetSubMenu(place.menu, place.position);
        if (!popup && state & MF_SEPARATOR)
            return look->OnDrawSeparator(dc, nullptr, place.rect, FALSE);

        CString text;
        CMenu::FromHandle(place.menu)->GetMenuString(static_cast<UINT>(place.position), text, MF_BYPOSITION);
        // A temporary button stands for the item, as the visual manager's calls for color and
        // highlight take one.
        CMFCToolBarMenuButton button(::GetMenuItemID(place.menu, place.position), popup, -1, text);
        button.m_isInPopupMenu = TRUE;
        const bool isDisabled = (state & (MF_GRAYED | MF_DISABLED)) != 0;
        COLORREF color = look->GetMenuItemTextColor(&button, place.selected, isDisabled);
        if (place.selected && !isDisabled)
            look->OnHighlightMenuItem(dc, &button, place.rect, color);

        CFont* before = dc->SelectObject(&afxGlobalData.fontRegular);
        dc->SetBkMode(TRANSPARENT);
        dc->SetTextColor(color);
        CRect room(place.textColumn, place.rect.top, place.rect.right, place.rect.bottom);
        const int tab = text.Find('\t');
        dc->DrawText(tab == -1 ? text : text.Left(tab), &room, DT_SINGLELINE | DT_VCENTER);
        if (tab != -1) {
            room.left = place.shortcutColumn;
            dc->DrawText(text.Mid(tab + 1), &room, DT_SINGLELINE | DT_VCENTER);
        }
        dc->SelectObject(before);

        const int middle = (place.rect.top + place.rect.bottom) / 2;
        // The check mark is eight columns, 1 wide and 2 high: their tops go from middle - 1 down
        // to middle + 1 at i = 2, then up to middle - 4 at i = 7.
        for (int i = 0; i < 8 && state & MF_CHECKED; i++)
            dc->FillSolidRect(place.rect.left + 8 + i, i < 3 ? middle - 1 + i : middle + 3 - i, 1, 2, color);
        // Columns of height 7, 5, 3 and 1 make an arrow that points right.
        for (int i = 0; i < 4 && popup; i++)
            dc->FillSolidRect(place.rect.right - 12 + i, middle - 3 + i, 1, 7 - 2 * i, color);
    }
};

VisualMenus::VisualMenus() {
    static VisualMenuPainter painter;
    m_before = SetMenuPainter(&painter);
    // Any painter other than the plain one and this one goes back at once. Finding this one means
    // that another VisualMenus lives, so it stays.
    if (m_before != PlainMenuPainter() && m_before != &painter)
        SetMenuPainter(m_before);
}

VisualMenus::~VisualMenus() {
    SetMenuPainter(m_before);
}
