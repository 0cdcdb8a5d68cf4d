#include "skin/engine/FrameMenuBar.h"

#include <array>
#include <utility>

#include "platform/system/Thread.h"
#include "platform/text/Gbk.h"
#include "platform/user/MenuArrows.h"
#include "platform/user/MenuSigns.h"
#include "skin/engine/Drawing.h"
#include "skin/engine/Menus.h"

namespace skin {
namespace {

using user::MenuItem;

constexpr UINT_PTR c_followTimer = 26150;
constexpr int c_itemMargin = 8, c_iconSize = 16;

thread_local CSkinMenuBarSB* t_tracking = nullptr;

}  // namespace

HMENU CSkinMenuBarSB::Menu() const {
    return StyleOf(m_window) & WS_CHILD ? nullptr : GetMenu(m_window);
}

HFONT CSkinMenuBarSB::Font() const {
    return m_element.Font() ? m_element.Font() : static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT));
}

// A child that fills the frame has its buttons here: three states side by side.
Picture CSkinMenuBarSB::ChildButton(const MenuItem& item) const {
    return item.picture == HBMMENU_MBAR_RESTORE    ? m_element.Image("imageBtnRestore")
           : item.picture == HBMMENU_MBAR_MINIMIZE ? m_element.Image("imageBtnMin")
           : item.picture == HBMMENU_MBAR_CLOSE    ? m_element.Image("imageBtnClose")
                                                   : Picture();
}

int CSkinMenuBarSB::WidthOfItem(HDC dc, const MenuItem& item) const {
    if (const Picture button = ChildButton(item))
        return button.Width() / 3;
    return 2 * c_itemMargin + (item.picture == HBMMENU_SYSTEM ? c_iconSize : TextSize(dc, user::LabelOf(item)).cx);
}

int CSkinMenuBarSB::Arrange(const RECT& room, bool isInCaption) {
    m_items.clear();
    m_rect = {};
    m_isInCaption = isInCaption;
    const int count = Menu() ? GetMenuItemCount(Menu()) : 0;
    if (count <= 0)
        return 0;
    const int left = room.left + m_element.Number("borderOffsetLeft", 2);
    const int right = room.right - m_element.Number("borderOffsetRight", 2);
    const HDC dc = CreateCompatibleDC(nullptr);
    SelectObject(dc, Font());
    int x = left, rows = 1, justified = count;
    for (int i = 0; i < count; ++i) {
        const MenuItem& item = *user::FindItem(Menu(), i);
        const int width = WidthOfItem(dc, item);
        if (x > left && x + width > right) {
            x = left;
            ++rows;
        }
        if (item.type & MFT_RIGHTJUSTIFY)
            justified = min(justified, i);
        m_items.push_back({x, rows - 1, x + width, rows});
        x += width;
    }
    DeleteDC(dc);
    int height = m_element.Number("menubarHeight", 18), top = room.top;
    if (isInCaption) {
        height = min(height, HeightOf(room) / rows);
        top += (HeightOf(room) - rows * height) / 2;
        justified = rows == 1 ? 0 : count;
    }
    const int shift = max(right - x, 0);
    for (int i = 0; i < count; ++i) {
        RECT& item = m_items[i];
        if (i >= justified && item.bottom == rows)
            OffsetRect(&item, shift, 0);
        item.top = top + item.top * height;
        item.bottom = item.top + height;
    }
    m_rect = {isInCaption && rows == 1 ? room.left + shift : room.left, top, room.right, top + rows * height};
    return HeightOf(m_rect);
}

void CSkinMenuBarSB::DrawItem(HDC dc, int position, const MenuItem& item) const {
    const RECT& place = m_items[position];
    const int state = !item.IsEnabled() ? 0 : position == m_open ? 2 : position == m_hot ? 1 : 0;
    if (const Picture button = ChildButton(item)) {
        const int width = button.Width() / 3;
        button.CopyPart(dc, place.left, place.top, {state * width, 0, (state + 1) * width, button.Height()});
        return;
    }
    const std::string name = std::array{"Normal", "Over", "Down"}[state];
    m_element.Image("item" + name + "Image").Draw9Grid(dc, Inset(place, 1, 1), m_element.Rect("border9grid", 2));
    if (item.picture == HBMMENU_SYSTEM) {
        if (const HICON icon = SmallIconOf(reinterpret_cast<HWND>(item.data)))
            DrawIconEx(dc, place.left + c_itemMargin, (place.top + place.bottom - c_iconSize) / 2, icon, c_iconSize,
                       c_iconSize, 0, nullptr, DI_NORMAL);
        return;
    }
    Write(dc, user::LabelOf(item), place, c_oneLine | DT_CENTER,
          item.IsEnabled() ? m_element.Color("text" + name + "Color")
                           : m_element.Color("textDisableColor", GetSysColor(COLOR_GRAYTEXT)));
}

void CSkinMenuBarSB::Draw(HDC dc) const {
    if (!m_isInCaption) {
        Fill(dc, m_rect, m_element.Shade("backgroundColor", GetSysColor(COLOR_BTNFACE)));
        m_element.Image("imageBackground").Draw9Grid(dc, m_rect, m_element.Rect("border9grid", 2));
    }
    const SavedDC saved(dc, m_rect);
    SelectObject(dc, Font());
    for (int i = 0; i < static_cast<int>(m_items.size()); ++i) {
        if (const MenuItem* item = user::FindItem(Menu(), i))
            DrawItem(dc, i, *item);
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
        const MenuItem* item = user::FindItem(Menu(), i);
        if (item && (key ? user::AccessKey(item->text) == text::UpperAscii(key) : item->popup != nullptr))
            return i;
    }
    return -1;
}

bool CSkinMenuBarSB::SetHot(int item) {
    return std::exchange(m_hot, item) != item;
}

bool CSkinMenuBarSB::Press(int position) {
    const MenuItem* item = user::FindItem(Menu(), position);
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
    const HHOOK keys = SetWindowsHookEx(WH_MSGFILTER, FilterKeys, nullptr, GetCurrentThreadId());
    GetCursorPos(&m_pointer);
    for (m_next = position; m_next >= 0 && m_next < static_cast<int>(m_items.size());) {
        const MenuItem* item = user::FindItem(Menu(), m_next);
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
    UnhookWindowsHookEx(keys);
    m_open = m_hot = -1;
    SendMessage(m_window, WM_NCPAINT, 1, 0);
}

// → and ← lead to the menu beside, where the open one has no use for them.
LRESULT CSkinMenuBarSB::FilterKeys(int code, WPARAM wParam, LPARAM lParam) {
    const auto& message = *reinterpret_cast<const MSG*>(lParam);
    const int step = message.wParam == VK_RIGHT ? 1 : message.wParam == VK_LEFT ? -1 : 0;
    if (code != MSGF_MENU || message.message != WM_KEYDOWN || !step || !t_tracking || !LeadsOutOfMenus(step))
        return CallNextHookEx(nullptr, code, wParam, lParam);
    t_tracking->StepFromOpen(step);
    return 1;
}

void CSkinMenuBarSB::StepFromOpen(int step) {
    const int count = static_cast<int>(m_items.size());
    for (int i = 1; i < count; ++i) {
        const int position = (m_open + (step > 0 ? i : count - i)) % count;
        const MenuItem* item = user::FindItem(Menu(), position);
        if (!item || !item->popup || !item->IsEnabled())
            continue;
        m_next = position;
        EndMenu();
        return;
    }
}

void CSkinMenuBarSB::FollowPointer(HWND window, UINT, UINT_PTR, DWORD) {
    POINT at;
    GetCursorPos(&at);
    if (!t_tracking || (at.x == t_tracking->m_pointer.x && at.y == t_tracking->m_pointer.y))
        return;
    t_tracking->m_pointer = at;
    if (WindowFromPoint(at) != window)  // a pop-up may lie over a second row
        return;
    const RECT whole = RectIn(window, nullptr);
    const int under = t_tracking->ItemAt({at.x - whole.left, at.y - whole.top});
    if (under < 0 || under == t_tracking->m_open || !GetSubMenu(t_tracking->Menu(), under))
        return;
    // On the way down to an entry of the open pop-up the pointer may cross the next row.
    const std::vector<RECT>& items = t_tracking->m_items;
    if (const auto open = static_cast<size_t>(t_tracking->m_open);
        open < items.size() && items[under].top > items[open].top && items[under].right > items[open].left)
        return;
    t_tracking->m_next = under;
    EndMenu();
}

}  // namespace skin
