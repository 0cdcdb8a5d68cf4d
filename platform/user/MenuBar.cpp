/*
 * Lays out, paints and runs the menu bar and the system menu of a window. The layout is not
 * stored: Arrange measures the items anew each time, and MenuBarHeight and MenuBarItems agree as
 * long as they use the same width. Painting works on the rectangles from MenuBarItems, which count
 * from the window's corner. Clicks and keys both end in a MenuRun that is handed to RunMenu.
 */
#include "platform/gdi/Gdi.h"
#include "platform/gdi/Surface.h"
#include "platform/user/Answers.h"
#include "platform/user/MenuSigns.h"
#include "platform/user/MenuTrack.h"
#include "platform/user/System.h"

// The menu bar and the system menu of a window.
namespace user {
namespace {

constexpr int c_margin = 8;
constexpr COLORREF c_selected = RGB(0xD3, 0xE5, 0xF7);

// Makes a new font on each call; the caller deletes it after selecting the former one back.
HFONT MenuBarFont() {
    NONCLIENTMETRICS metrics{};
    metrics.cbSize = sizeof(metrics);
    SystemParametersInfo(SPI_GETNONCLIENTMETRICS, sizeof(metrics), &metrics, 0);
    return CreateFontIndirect(&metrics.lfMenuFont);
}

// Items side by side, in as many rows as the width asks for, counted from the bar's corner.
std::vector<RECT> Arrange(HMENU menu, int width) {
    std::vector<RECT> items;
    const HDC context = CreateCompatibleDC(nullptr);
    const HFONT font = MenuBarFont();
    const HGDIOBJ before = SelectObject(context, font);
    const int row = GetSystemMetrics(SM_CYMENU);
    int x = 0, y = 0;
    for (int i = 0; i < GetMenuItemCount(menu); ++i) {
        RECT text{0, 0, 0, 0};
        DrawText(context, LabelOf(*FindItem(menu, i)).c_str(), -1, &text, DT_SINGLELINE | DT_CALCRECT);
        const int wide = text.right + 2 * c_margin;
        // An item too wide for the bar still gets a row, as x > 0 prevents an empty row before it.
        // With width 200 and items of 90, 90 and 60, the first two end at 180 and the third starts
        // the second row.
        if (x > 0 && x + wide > width) {
            x = 0;
            y += row;
        }
        items.push_back({x, y, x + wide, y + row});
        x += wide;
    }
    SelectObject(context, before);
    DeleteObject(font);
    DeleteDC(context);
    return items;
}

// A menu without items counts as no bar, which lets the callers use items.back() without a check.
bool HasMenuBar(const Window& window) {
    return window.menu && window.IsTop() && GetMenuItemCount(window.menu) > 0;
}

void DrawItem(const Window& window, HDC context, int position, RECT rect, bool selected) {
    const MenuItem& item = *FindItem(window.menu, position);
    // The whole rectangle is filled first, so drawing an item unselected also wipes out its
    // highlight.
    const HBRUSH brush = CreateSolidBrush(selected ? c_selected : GetSysColor(COLOR_MENUBAR));
    FillRect(context, &rect, brush);
    DeleteObject(brush);
    const HFONT font = MenuBarFont();
    const HGDIOBJ before = SelectObject(context, font);
    SetBkMode(context, TRANSPARENT);
    SetTextColor(context, GetSysColor(item.IsEnabled() ? COLOR_MENUTEXT : COLOR_GRAYTEXT));
    DrawText(context, LabelOf(item).c_str(), -1, &rect, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
    SelectObject(context, before);
    DeleteObject(font);
}

// For a maximised window with both boxes and a sizing border, restoring and minimising are
// enabled, while moving, sizing and maximising are greyed.
void EnableSystemItems(const Window& window, HMENU menu) {
    const bool zoomed = window.style & WS_MAXIMIZE, iconic = window.style & WS_MINIMIZE;
    const auto enable = [&](UINT command, bool on) { EnableMenuItem(menu, command, on ? MF_ENABLED : MF_GRAYED); };
    enable(SC_RESTORE, zoomed || iconic);
    enable(SC_MOVE, !zoomed && !iconic);
    enable(SC_SIZE, !zoomed && !iconic && window.style & WS_THICKFRAME);
    enable(SC_MINIMIZE, window.style & WS_MINIMIZEBOX && !iconic);
    enable(SC_MAXIMIZE, window.style & WS_MAXIMIZEBOX && !zoomed);
}

HMENU MakeSystemMenu() {
    static constexpr MenuEntry c_items[] = {
        {"还原(&R)", SC_RESTORE},    {"移动(&M)", SC_MOVE}, {"大小(&S)", SC_SIZE},          {"最小化(&N)", SC_MINIMIZE},
        {"最大化(&X)", SC_MAXIMIZE}, MenuSeparator,         {"关闭(&C)\tAlt+F4", SC_CLOSE}, {}};
    const HMENU menu = CreateMenuFromTable(c_items, true);
    // Positions count the separator at 5, which puts closing at 6. They must change together with
    // the table above.
    for (const auto& [position, sign] : {std::pair(0, HBMMENU_POPUP_RESTORE),
                                         {3, HBMMENU_POPUP_MINIMIZE},
                                         {4, HBMMENU_POPUP_MAXIMIZE},
                                         {6, HBMMENU_POPUP_CLOSE}})
        FindItem(menu, position)->picture = sign;
    return menu;
}

// Moves and resizes nothing; SWP_FRAMECHANGED has the client area calculated again, which a bar
// that came, went or grew needs.
void FrameChanged(HWND window) {
    SetWindowPos(window, nullptr, 0, 0, 0, 0,
                 SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

}  // namespace

int MenuBarHeight(const Window& window, int width) {
    if (!HasMenuBar(window))
        return 0;
    const auto items = Arrange(window.menu, width);
    return items.back().bottom;
}

std::vector<RECT> MenuBarItems(const Window& window) {
    if (!HasMenuBar(window))
        return {};
    const int width = window.client.right - window.client.left;
    auto items = Arrange(window.menu, width);
    // The bar ends where the client begins: with client.top at 50 and two rows of 20, it starts at
    // 10.
    const int top = window.client.top - items.back().bottom;
    for (RECT& item : items)
        OffsetRect(&item, window.client.left, top);
    return items;
}

void PaintMenuBar(Window& window, HDC context) {
    const auto items = MenuBarItems(window);
    // Needs a window that has a bar, since front() requires at least one item.
    const RECT bar{window.client.left, items.front().top, window.client.right, window.client.top};
    FillRect(context, &bar, GetSysColorBrush(COLOR_MENUBAR));
    for (size_t i = 0; i < items.size(); ++i)
        DrawItem(window, context, static_cast<int>(i), items[i], static_cast<int>(i) == SelectedBarItem(window.handle));
}

void DrawMenuBarItem(Window& window, int position, bool selected) {
    const auto items = MenuBarItems(window);
    // Also catches a position of -1 and a window without a bar, whose list is empty.
    if (position < 0 || static_cast<size_t>(position) >= items.size())
        return;
    const HDC context = Trampoline_GetWindowDC(window.handle);
    DrawItem(window, context, position, items[static_cast<size_t>(position)], selected);
    gdi::CloseContext(context);
}

void TrackMenuBar(Window& window, POINT screen) {
    const int item = MenuItemFromPoint(window.handle, window.menu, screen);
    if (item < 0)
        return;
    MenuRun run{window.handle, window.menu};
    run.bar = window.handle;
    run.first = item;
    RunMenu(run);
}

// Space opens the system menu, 0 starts at the first item, and any other key must match an access
// key or nothing opens.
void MenuKey(Window& window, WPARAM key) {
    if (key == ' ' && window.style & WS_SYSMENU) {
        TrackSystemMenu(window, CornerOnScreen(window));
        return;
    }
    if (!HasMenuBar(window))
        return;
    MenuRun run{window.handle, window.menu};
    run.bar = window.handle;
    run.byKeys = true;
    run.first = key ? -1 : 0;
    for (int i = 0; key && i < GetMenuItemCount(window.menu); ++i) {
        // Lower-case letters are raised before comparing: 'f' is 102 and becomes 70, 'F'. If two
        // items share a key, the later one wins.
        if (AccessKey(FindItem(window.menu, i)->text) ==
            (key >= 'a' && key <= 'z' ? static_cast<char>(key - 32) : static_cast<char>(key)))
            run.first = i;
    }
    if (run.first >= 0)
        RunMenu(run);
}

void TrackSystemMenu(Window& window, POINT screen) {
    if (!(window.style & WS_SYSMENU))
        return;
    const HMENU menu = GetSystemMenu(window.handle, FALSE);
    // The menu is kept between openings, so its states are set afresh from the current style each
    // time.
    EnableSystemItems(window, menu);
    MenuRun run{window.handle, menu, TPM_RIGHTBUTTON, screen};
    run.systemMenu = true;
    ThisQueue().systemMenuMode = true;
    RunMenu(run);
    ThisQueue().systemMenuMode = false;
}

}  // namespace user

HMENU GetMenu(HWND handle) {
    return user::ReadWindow(handle, HMENU(), [](const user::Window& window) { return window.menu; });
}

// Only top-level windows take a menu. The former one is not destroyed and remains the caller's to
// deal with.
BOOL SetMenu(HWND handle, HMENU menu) {
    return user::ChangeWindow(handle, FALSE, [&](user::Window& window) {
        if (!window.IsTop())
            return FALSE;
        {
            std::lock_guard guard(user::TreeLock());
            window.menu = menu;
        }
        // Done after the lock is released, because SetWindowPos can send messages.
        user::FrameChanged(handle);
        return TRUE;
    });
}

BOOL DrawMenuBar(HWND window) {
    user::FrameChanged(window);
    return IsWindow(window);
}

// The menu is made on first demand and then kept; Finish destroys it with the window. Reverting
// destroys a changed menu and answers null, and the next call makes a fresh one.
HMENU GetSystemMenu(HWND handle, BOOL revert) {
    return user::ChangeWindow(handle, HMENU(), [&](user::Window& window) -> HMENU {
        if (revert && window.systemMenu) {
            DestroyMenu(window.systemMenu);
            window.systemMenu = nullptr;
            return nullptr;
        }
        if (!window.systemMenu && window.style & WS_SYSMENU)
            window.systemMenu = user::MakeSystemMenu();
        return window.systemMenu;
    });
}
