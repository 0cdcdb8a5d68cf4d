#include "skin/engine/FrameMenuBar.h"

#include <utility>

#include "platform/text/Gbk.h"
#include "platform/user/MenuData.h"
#include "skin/engine/Drawing.h"
#include "skin/engine/Menus.h"

namespace skin {
namespace {

constexpr UINT_PTR c_followTimer = 26150;
constexpr int c_itemMargin = 8;

thread_local CSkinMenuBarSB* t_tracking = nullptr;

}  // namespace

HMENU CSkinMenuBarSB::Menu() const {
    return StyleOf(m_window) & WS_CHILD ? nullptr : GetMenu(m_window);
}

HFONT CSkinMenuBarSB::Font() const {
    return m_element.Font() ? m_element.Font() : static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT));
}

int CSkinMenuBarSB::Arrange(const RECT& room, bool isInCaption) {
    m_items.clear();
    m_rect = {};
    m_isInCaption = isInCaption;
    if (!Menu() || GetMenuItemCount(Menu()) <= 0)
        return 0;
    const int height = m_element.Number("menubarHeight", 18);
    const int left = room.left + m_element.Number("borderOffsetLeft", 2);
    const int right = room.right - m_element.Number("borderOffsetRight", 2);
    const HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, Font());
    POINT at{left, isInCaption ? room.top + (HeightOf(room) - height) / 2 : room.top};
    for (int i = 0; i < GetMenuItemCount(Menu()); ++i) {
        const int width = TextSize(dc, user::LabelOf(*user::FindItem(Menu(), i))).cx + 2 * c_itemMargin;
        if (!isInCaption && at.x > left && at.x + width > right)
            at = {left, at.y + height};
        m_items.push_back({at.x, at.y, at.x + width, at.y + height});
        at.x += width;
    }
    DeleteDC(dc);
    const int shift = isInCaption ? max(right - at.x, 0) : 0;
    for (RECT& item : m_items)
        OffsetRect(&item, shift, 0);
    m_rect = {room.left + shift, m_items.front().top, room.right, m_items.back().bottom};
    return HeightOf(m_rect);
}

void CSkinMenuBarSB::Draw(HDC dc) const {
    const RECT edges = m_element.Rect("border9grid", 2);
    if (!m_isInCaption) {
        Fill(dc, m_rect, m_element.Shade("backgroundColor", GetSysColor(COLOR_BTNFACE)));
        m_element.Image("imageBackground").Draw9Grid(dc, m_rect, edges);
    }
    const SavedDC saved(dc, m_rect);
    SelectObject(dc, Font());
    for (int i = 0; i < static_cast<int>(m_items.size()); ++i) {
        const user::MenuItem* item = user::FindItem(Menu(), i);
        if (!item)
            break;
        const std::string state = !item->IsEnabled() ? "Normal" : i == m_open ? "Down" : i == m_hot ? "Over" : "Normal";
        m_element.Image("item" + state + "Image").Draw9Grid(dc, Inset(m_items[i], 1, 1), edges);
        Write(dc, user::LabelOf(*item), m_items[i], c_oneLine | DT_CENTER,
              item->IsEnabled() ? m_element.Color("text" + state + "Color")
                                : m_element.Color("textDisableColor", GetSysColor(COLOR_GRAYTEXT)));
    }
}

int CSkinMenuBarSB::ItemAt(POINT at) const {
    for (int i = 0; i < static_cast<int>(m_items.size()); ++i) {
        if (Contains(m_items[i], at))
            return i;
    }
    return -1;
}

int CSkinMenuBarSB::ItemOfKey(char key) const {
    for (int i = 0; i < static_cast<int>(m_items.size()); ++i) {
        const user::MenuItem* item = user::FindItem(Menu(), i);
        if (item && (!key || user::AccessKey(item->text) == text::UpperAscii(key)))
            return i;
    }
    return -1;
}

bool CSkinMenuBarSB::SetHot(int item) {
    return std::exchange(m_hot, item) != item;
}

bool CSkinMenuBarSB::Press(int position) {
    const user::MenuItem* item = user::FindItem(Menu(), position);
    if (!item || !item->IsEnabled() || item->popup)
        return false;
    m_open = position;
    return true;
}

void CSkinMenuBarSB::Release(int position) {
    if (const int pressed = std::exchange(m_open, -1); pressed >= 0 && pressed == position)
        PostMessage(m_window, WM_COMMAND, GetMenuItemID(Menu(), position), 0);
}

void CSkinMenuBarSB::Open(int position) {
    const SkinnedMenus skinned;
    for (m_next = position; m_next >= 0 && m_next < static_cast<int>(m_items.size());) {
        const user::MenuItem* item = user::FindItem(Menu(), m_next);
        if (!item || !item->IsEnabled())
            break;
        if (!item->popup) {
            PostMessage(m_window, WM_COMMAND, item->id, 0);
            break;
        }
        m_open = m_hot = std::exchange(m_next, -1);
        SendMessage(m_window, WM_NCPAINT, 1, 0);
        const RECT window = RectIn(m_window, nullptr), place = m_items[m_open];
        t_tracking = this;
        SetTimer(m_window, c_followTimer, 10, FollowPointer);
        TrackPopupMenu(item->popup, 0, window.left + place.left, window.top + place.bottom, 0, m_window, nullptr);
        KillTimer(m_window, c_followTimer);
        t_tracking = nullptr;
    }
    m_open = m_hot = -1;
    SendMessage(m_window, WM_NCPAINT, 1, 0);
}

void CSkinMenuBarSB::FollowPointer(HWND window, UINT, UINT_PTR, DWORD) {
    POINT at;
    GetCursorPos(&at);
    if (!t_tracking || WindowFromPoint(at) != window)  // a pop-up may lie over a second row
        return;
    const RECT whole = RectIn(window, nullptr);
    const int under = t_tracking->ItemAt({at.x - whole.left, at.y - whole.top});
    if (under < 0 || under == t_tracking->m_open || !GetSubMenu(t_tracking->Menu(), under))
        return;
    t_tracking->m_next = under;
    EndMenu();
}

}  // namespace skin
