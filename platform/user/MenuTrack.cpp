/*
 * Runs menus modally: it opens a pop-up window for a menu, turns mouse, wheel, key and timer
 * messages into selections and sub-menus, and yields the id of the chosen item. RunMenu puts a
 * Tracker on the stack, whose Run takes the capture, loops over messages and closes what is open.
 * While it runs, t_tracker points to it; the window procedure, the painting and the public queries
 * reach the open levels through that pointer, so they answer for the calling thread. Selecting
 * just marks rectangles as invalid, and WM_PAINT draws them later through the painter, which the
 * threads share.
 */
#include "platform/user/MenuTrack.h"

#include "platform/gdi/Gdi.h"
#include "platform/gdi/Surface.h"
#include "platform/text/Gbk.h"
#include "platform/user/Looks.h"
#include "platform/user/MenuArrows.h"
#include "platform/user/MenuColumns.h"
#include "platform/user/System.h"
#include "platform/user/WheelSteps.h"

namespace user {
namespace {

constexpr int c_textIndent = 28;  // room for ticks and pictures
constexpr int c_tremble = 10;     // less than to the middle of the nearest entry
// Both timers are set on the window of a level; WM_TIMER tells them apart by these numbers.
constexpr UINT_PTR c_scrollTimer = 1, c_restTimer = 2;
// In milliseconds: between two steps of scrolling, and how long the pointer must stay on another
// entry before the open sub-menu gives way.
constexpr UINT c_scrollPace = 200, c_rest = 300;

// One open pop-up window.
struct Level {
    HWND window = nullptr;
    HMENU menu = nullptr;
    // -1 while nothing is selected, as in a sub-menu the mouse has just opened.
    int selected = -1;
    int heading = -1;  // its entry in the menu before
    // The layout, in client coordinates of the window; whoever needs places on the screen has to
    // map them.
    MenuColumns columns;
};

class Tracker;
// The innermost run of this thread, or null. It points to an object on the stack of RunMenu, so it
// holds only while Run is at work.
thread_local Tracker* t_tracker = nullptr;
// Null stands for the plain painter. Atomic, since one thread may exchange it while another
// paints.
std::atomic<MenuPainter*> g_painter{nullptr};

// Reads the pointer once: a second read after the test could find null if another thread exchanged
// it in between.
MenuPainter& Painter() {
    MenuPainter* painter = g_painter;
    return painter ? *painter : *PlainMenuPainter();
}

// One run of a menu, from opening to choice. The open pop-ups form a stack in m_levels: 0 is the
// first, the last is the deepest and gets the keys. Code that sends messages in between must
// expect the owner to have destroyed windows or ended the menu.
class Tracker {
public:
    explicit Tracker(const MenuRun& run) : m_run(run), m_barSelected(run.first) {}

    // Keeps the tracker and menu owner found at the start and puts them back at the end, so a menu
    // opened from a handler of another one (TPM_RECURSE) returns to the outer run intact. The
    // result is 0 when nothing was chosen.
    UINT Run() {
        Tracker* const before = t_tracker;
        t_tracker = this;
        ThreadQueue& queue = ThisQueue();
        const HWND ownerBefore = queue.menuOwner;
        queue.menuOwner = m_run.owner;
        Notify(WM_ENTERMENULOOP, m_run.bar == nullptr, 0);
        Notify(WM_INITMENU, reinterpret_cast<WPARAM>(m_run.menu), 0);
        // Brings mouse messages from outside the pop-ups here too. Loop gives up as soon as the
        // owner lacks the capture, so this must come first.
        SetCapture(m_run.owner);
        // A button still down means that a click is just opening the menu; its release must not
        // choose what happens to appear under the pointer.
        if (GetKeyState(VK_LBUTTON) < 0 || GetKeyState(VK_RBUTTON) < 0)
            m_openingPress = queue.messagePoint;
        // Entered by keys without a first item, the bar opens no pop-up yet: byKeys with first =
        // -1 makes the second argument false.
        if (m_run.bar)
            SelectBar(m_run.first, !m_run.byKeys || m_run.first >= 0);
        else
            Open(m_run.menu, 0, m_run.place, m_run.exclude, m_run.flags);
        Loop();
        // Pop-ups go before the bar entry loses its mark. The handlers called on the way may have
        // destroyed the bar, hence the test after it.
        CloseFrom(0);
        if (m_run.bar && IsWindow(m_run.bar))
            DrawBarItem(m_barSelected, false);
        // Somebody else may hold the capture by now, and that one must keep it.
        if (GetCapture() == m_run.owner)
            ReleaseCapture();
        // Flags of 0xFFFF with no menu handle are the agreed sign that the menu has closed.
        Notify(WM_MENUSELECT, MAKEWPARAM(0, 0xFFFF), 0);
        Notify(WM_EXITMENULOOP, m_run.bar == nullptr, 0);
        queue.lastPress = {};  // its window did not see it: no later press makes a double click of it
        queue.menuOwner = ownerBefore;
        t_tracker = before;
        return m_result;
    }

    void End() { m_done = true; }
    HWND Owner() const { return m_run.owner; }
    int SelectedIn(HWND bar) const { return bar == m_run.bar ? m_barSelected : -1; }
    // Without erasing, as the painting covers the whole client area itself.
    void Repaint() const {
        for (const Level& level : m_levels)
            InvalidateRect(level.window, nullptr, FALSE);
    }
    // Tells whether an arrow key would go on to the neighbour in the bar, in step with what Key
    // does. To the right, an entry without a sub-menu leads out from whatever depth; to the left,
    // or with nothing selected, only the first level does. So step -1 in a second level gives
    // false: it merely closes that level.
    bool LeadsOut(int step) const {
        if (m_levels.empty() || HasMenuColumnBeside(m_levels.back().menu, step))
            return false;
        const MenuItem* item = FindItem(m_levels.back().menu, m_levels.back().selected);
        return step > 0 && item ? !item->popup : m_levels.size() == 1;
    }
    // The pointer rests on a strip.
    void ScrollOn(HWND window) {
        // The timer may fire after the pointer has left, so its place is asked anew. On the strip
        // of this window the timer goes on and scrolls step by step; elsewhere it is stopped.
        POINT pointer;
        GetCursorPos(&pointer);
        const int depth = DepthAt(pointer);
        const Level* level = depth >= 0 ? &m_levels[static_cast<size_t>(depth)] : nullptr;
        const int side = level && level->window == window ? StripAt(*level, pointer) : 0;
        if (side)
            Scroll(static_cast<size_t>(depth), side);
        else
            KillTimer(window, c_scrollTimer);
    }
    // The pointer has rested on an entry beside the heading of the open sub-menu.
    void FollowRest(HWND window) {
        // Timers repeat; stopping it first makes this one fire once for each rest.
        KillTimer(window, c_restTimer);
        POINT pointer;
        GetCursorPos(&pointer);
        const int depth = DepthAt(pointer);
        if (depth >= 0 && m_levels[static_cast<size_t>(depth)].window == window)
            OpenUnderMouse(static_cast<size_t>(depth));
    }
    // The result points into m_levels and must not be kept across a call that opens or closes a
    // level. Null means that the window is not of this run.
    Level* Find(HWND window) {
        for (Level& level : m_levels) {
            if (level.window == window)
                return &level;
        }
        return nullptr;
    }
    Level* Find(HMENU menu) {
        for (Level& level : m_levels) {
            if (level.menu == menu)
                return &level;
        }
        return nullptr;
    }

private:
    // The owner is tested at each call, because the handler of an earlier message may have
    // destroyed it. TPM_NONOTIFY silences what goes through here, but not the requests to measure
    // and draw items, which are sent directly.
    void Notify(UINT message, WPARAM wParam, LPARAM lParam) const {
        if (!(m_run.flags & TPM_NONOTIFY) && IsWindow(m_run.owner))
            SendMessage(m_run.owner, message, wParam, lParam);
    }

    // --- Windows ---

    void Open(HMENU menu, int position, POINT place, const RECT& exclude, UINT flags) {
        // The owner may fill or change the menu in answer to this, so counting and measuring must
        // wait until it returns.
        Notify(WM_INITMENUPOPUP, reinterpret_cast<WPARAM>(menu), MAKELPARAM(position, m_run.systemMenu));
        // An empty or invalid menu opens nothing and adds no level. Callers therefore look at
        // m_levels before they select in the new one.
        if (!GetMenuItemCount(menu) || GetMenuItemCount(menu) < 0 || !IsWindow(m_run.owner))
            return;
        Level level;
        level.menu = menu;
        level.heading = position;
        level.columns = Measure(menu);
        const RECT screen = ScreenAt(place);
        // May change the layout, so the window size is read after it and the corner is worked out
        // from that size.
        KeepBeside(level.columns, place, exclude, screen, flags);
        const SIZE size = level.columns.WindowSize();
        const POINT corner = Fit(place, exclude, size, screen, flags);
        level.window = CreateWindowEx(WS_EX_TOOLWINDOW | WS_EX_TOPMOST | WS_EX_NOACTIVATE, "#32768", "", WS_POPUP,
                                      corner.x, corner.y, size.cx, size.cy, m_run.owner, nullptr, nullptr, nullptr);
        if (!level.window)
            return;
        // Before the window is shown: UpdateWindow paints at once, and the painting looks up the
        // level by its window. Without the entry it would draw nothing.
        m_levels.push_back(level);
        SetWindowPos(level.window, HWND_TOPMOST, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
        Painter().Showing(level.window, menu);
        // The painter has had the window in its hands and may have got rid of it.
        if (IsWindow(level.window)) {
            // Without activation, so the owner's window stays active and keeps the focus.
            ShowWindow(level.window, SW_SHOWNOACTIVATE);
            UpdateWindow(level.window);
        }
    }

    MenuColumns Measure(HMENU menu) const {
        const RECT border = Painter().Border(menu);  // a painter takes this for the beginning
        std::vector<MenuEntrySize> entries;
        // A memory context, since there is no window yet when the text is measured.
        const HDC context = CreateCompatibleDC(nullptr);
        for (int i = 0; i < GetMenuItemCount(menu); ++i) {
            int shortcut = 0;
            const SIZE size = MeasureOne(Painter(), context, menu, i, shortcut);
            const bool breaks = FindItem(menu, i)->type & (MFT_MENUBREAK | MFT_MENUBARBREAK);
            entries.push_back({size, shortcut, breaks});
        }
        DeleteDC(context);
        return {std::move(entries), border};
    }

    SIZE MeasureOne(MenuPainter& painter, HDC context, HMENU menu, int position, int& shortcut) const {
        const MenuItem* item = FindItem(menu, position);
        // The shortcut width of an owner-drawn entry stays at the caller's 0, as the owner reports
        // just one width.
        if (!item->IsOwnerDrawn())
            return painter.MeasureItem(context, menu, position, shortcut);
        MEASUREITEMSTRUCT measure{ODT_MENU, 0, item->id, 0, 0, item->data};
        SendMessage(m_run.owner, WM_MEASUREITEM, 0, reinterpret_cast<LPARAM>(&measure));
        // The owner's width does not include the check mark: an answer of 100 with a check mark 15
        // wide gives 115.
        return {static_cast<LONG>(measure.itemWidth) + GetSystemMetrics(SM_CXMENUCHECK),
                static_cast<LONG>(measure.itemHeight)};
    }

    // To the other side of the point, when it fits only there.
    static LONG Turned(LONG start, LONG length, LONG point, LONG low, LONG high) {
        // With a range of 0 to 1000, a start and point of 900 and a length of 200, the end would
        // be 1100; 900 - 200 = 700 is within the range, so 700 is returned.
        if (start + length > high && point - length >= low)
            return point - length;
        // The same for one aligned to end at the point: start -150, point 50 and length 200 turn
        // to 50. If neither side has room, the start stays and Fit pushes it in.
        return start < low && point + length <= high ? point : start;
    }

    // The work area, without the taskbar, of the monitor nearest to the place; a point beyond the
    // screens still gets one.
    static RECT ScreenAt(POINT place) {
        MONITORINFO monitor{sizeof(monitor), {}, {}, 0};
        GetMonitorInfo(MonitorFromPoint(place, MONITOR_DEFAULTTONEAREST), &monitor);
        return monitor.rcWork;
    }

    // One that is too large must not lie under the mouse: a click on what opened it would choose something.
    static void KeepBeside(MenuColumns& columns, POINT place, const RECT& exclude, const RECT& screen, UINT flags) {
        SIZE room{screen.right - screen.left, screen.bottom - screen.top};
        const LONG height = room.cy;
        // Without a rectangle to spare, the menu lies above or below the point, so the larger part
        // counts: on a screen from 0 to 1000 a point at 300 leaves 700.
        if (IsRectEmpty(&exclude))
            room.cy = max(screen.bottom - place.y, place.y - screen.top);
        else if (flags & TPM_VERTICAL)
            room.cy = max(screen.bottom - place.y, exclude.top - screen.top);
        else
            room.cx = max(screen.right - place.x, exclude.left - screen.left);
        // The height is compared with the whole screen, not with the room. With 700 of room on a
        // screen of 1000, a menu 800 high keeps its layout and Fit shifts it; one 1100 high is
        // laid out anew for 700.
        if (const SIZE size = columns.WindowSize(); size.cx > room.cx || size.cy > height)
            columns.FitInto(room);
    }

    // Beside or below its place, turned round where the screen ends.
    static POINT Fit(POINT place, const RECT& exclude, const SIZE& size, const RECT& screen, UINT flags) {
        POINT corner = place;
        // The alignment flags say which edge or middle of the window lies at the place; without
        // them it is the left and upper edge.
        corner.x -= flags & TPM_RIGHTALIGN ? size.cx : flags & TPM_CENTERALIGN ? size.cx / 2 : 0;
        corner.y -= flags & TPM_BOTTOMALIGN ? size.cy : flags & TPM_VCENTERALIGN ? size.cy / 2 : 0;
        const bool sideways = !(flags & TPM_VERTICAL);
        if (!IsRectEmpty(&exclude)) {
            // Sideways it turns to the other side of the rectangle even if room is short there,
            // and the limits below pull it back. Vertically it turns only if it fits above.
            if (sideways && corner.x + size.cx > screen.right)
                corner.x = exclude.left - size.cx;
            if (!sideways && corner.y + size.cy > screen.bottom && exclude.top - size.cy >= screen.top)
                corner.y = exclude.top - size.cy;
        } else {
            corner.x = Turned(corner.x, size.cx, place.x, screen.left, screen.right);
            corner.y = Turned(corner.y, size.cy, place.y, screen.top, screen.bottom);
        }
        // The outer max wins, so the upper left corner stays visible in a window larger than the
        // screen: 1200 wide on 0 to 1000, min gives -200 and max makes it 0.
        corner.x = max(screen.left, min(corner.x, screen.right - size.cx));
        corner.y = max(screen.top, min(corner.y, screen.bottom - size.cy));
        return corner;
    }

    // Closes the deepest level first and keeps those before the given depth; a depth equal to
    // their number closes nothing.
    void CloseFrom(size_t depth) {
        while (m_levels.size() > depth) {
            // Copied and taken off the list before painter, window and owner hear of it: code they
            // run in answer no longer finds the closing level.
            const Level level = m_levels.back();
            m_levels.pop_back();
            Painter().Closing(level.window, level.menu);
            if (IsWindow(level.window))
                DestroyWindow(level.window);
            Notify(WM_UNINITMENUPOPUP, reinterpret_cast<WPARAM>(level.menu), 0);
        }
    }

    // Needs at least one open level, or the subtraction would wrap round. The owner last heard of
    // an entry in the closed menu, so the entry that led there is announced again.
    void CloseLast() {
        CloseFrom(m_levels.size() - 1);
        if (!m_levels.empty())
            TellSelected(m_levels.size() - 1);  // whose sub-menu it was
    }

    // --- Selection ---

    void Select(size_t depth, int position) {
        // Mouse moves repeat the same entry many times; returning here spares the owner a message
        // for each. Position -1 clears the selection.
        if (depth >= m_levels.size() || m_levels[depth].selected == position)
            return;
        Level& level = m_levels[depth];
        const int before = level.selected;
        level.selected = position;
        // When showing the entry shifts the columns, the old rectangles no longer tell what has
        // changed, so the whole window is repainted.
        if (position >= 0 && level.columns.Show(position))
            InvalidateRect(level.window, nullptr, FALSE);
        for (const int changed : {before, position}) {
            if (changed >= 0)
                InvalidateRect(level.window, &level.columns.At(changed), FALSE);
        }
        TellSelected(depth);
    }

    void TellSelected(size_t depth) const {
        const HMENU menu = m_levels[depth].menu;
        const int position = m_levels[depth].selected;
        const MenuItem* item = position >= 0 ? FindItem(menu, position) : nullptr;
        if (!item)
            return;
        // Keeps the low twelve bits of type and state and adds what holds for the moment.
        const UINT flags = ((item->type | item->state) & 0xFFF) | (item->popup ? MF_POPUP : 0) | MF_HILITE |
                           (m_run.systemMenu ? MF_SYSMENU : 0);
        // An entry with a sub-menu is named by its position, another by its id: the fourth entry
        // sends 3 if it leads on, or 101 if that is its id.
        Notify(WM_MENUSELECT, MAKEWPARAM(item->popup ? static_cast<UINT>(position) : item->id, flags),
               reinterpret_cast<LPARAM>(menu));
    }

    void OpenSelected(size_t depth, bool selectFirst) {
        // A copy, because Open adds to m_levels, which may move its elements and leave a reference
        // dangling.
        const Level level = m_levels[depth];
        const MenuItem* item = FindItem(level.menu, level.selected);
        if (!item || !item->popup || !item->IsEnabled())
            return;
        // Already open: closing and opening it again would flicker and lose its selection.
        if (m_levels.size() > depth + 1 && m_levels[depth + 1].menu == item->popup)
            return;
        CloseFrom(depth + 1);
        RECT around = level.columns.At(level.selected);
        MapWindowPoints(level.window, nullptr, reinterpret_cast<POINT*>(&around), 2);
        // Overlaps the entry by 3 pixels: with right = 200 and top = 50 the place is 197, 47. The
        // entry is the rectangle to spare, so Fit turns to its left side if the right has no room.
        Open(item->popup, level.selected, {around.right - 3, around.top - 3}, around, 0);
        // Open may have added nothing, for instance when the sub-menu is empty.
        if (selectFirst && m_levels.size() > depth + 1)
            Select(depth + 1, NextItem(m_levels[depth + 1], -1, 1));
    }

    // Goes round the ends and passes over separators, but stops at disabled entries. With nothing
    // but separators, or no entries, it returns where it began.
    static int NextItem(const Level& level, int from, int step) {
        const int count = level.columns.Count();
        for (int i = 0, at = from; i < count; ++i) {
            // From -1 forwards gives 0. Backwards needs its own case: with 5 entries the formula
            // would give (-1 - 1 + 5) % 5 = 3 instead of the last, 4.
            at = at < 0 && step < 0 ? count - 1 : (at + step + count) % count;
            const MenuItem* item = FindItem(level.menu, at);
            if (item && !item->IsSeparator())
                return at;
        }
        return from;
    }

    // An entry with a sub-menu opens it with its first entry selected; another gives its id and
    // ends the loop. A disabled one does nothing, and the menu stays open.
    void Choose(size_t depth) {
        const Level& level = m_levels[depth];
        const MenuItem* item = FindItem(level.menu, level.selected);
        if (!item || !item->IsEnabled())
            return;
        if (item->popup) {
            OpenSelected(depth, true);
            return;
        }
        m_result = item->id;
        m_done = true;
    }

    // --- Menu bar ---

    void DrawBarItem(int position, bool selected) const {
        // Position -1, with nothing selected, draws nothing, so callers pass the old and new
        // position untested.
        if (Window* window = Own(m_run.bar); window && position >= 0)
            DrawMenuBarItem(*window, position, selected);
    }

    // Closes the pop-ups of the old entry before the mark moves on. With open false the entry is
    // only marked.
    void SelectBar(int position, bool open) {
        CloseFrom(0);
        DrawBarItem(m_barSelected, false);
        m_barSelected = position;
        DrawBarItem(position, true);
        Window* window = Own(m_run.bar);
        const MenuItem* item = FindItem(m_run.menu, position);
        if (!open || !window || !item)
            return;
        if (!item->popup) {
            // While the left button is held, an entry without a sub-menu is just marked; Released
            // chooses it if the button comes up there.
            if (!m_run.byKeys && item->IsEnabled() && GetKeyState(VK_LBUTTON) >= 0) {
                m_result = item->id;
                m_done = true;
            }
            return;
        }
        const auto items = MenuBarItems(*window);
        RECT around = items[static_cast<size_t>(position)];
        const POINT corner = CornerOnScreen(*window);
        // The bar's rectangles count from the corner of its window; pop-ups are placed on the
        // screen.
        OffsetRect(&around, corner.x, corner.y);
        // The bar entry itself is spared and TPM_VERTICAL set, so the pop-up goes below it, or
        // above where there is no room below.
        Open(item->popup, position, {around.left, around.bottom}, around, TPM_VERTICAL);
        if (m_run.byKeys && !m_levels.empty())
            Select(0, NextItem(m_levels[0], -1, 1));
    }

    int BarItemAt(POINT screen) const {
        const Window* window = Own(m_run.bar);
        if (!window)
            return -1;
        const POINT corner = CornerOnScreen(*window);
        const auto items = MenuBarItems(*window);
        for (size_t i = 0; i < items.size(); ++i) {
            if (PtInRect(&items[i], {screen.x - corner.x, screen.y - corner.y}))
                return static_cast<int>(i);
        }
        return -1;
    }

    void StepBar(int step) {
        const int count = GetMenuItemCount(m_run.menu);
        // From here on the arrow keys lead, so the pop-up that SelectBar opens gets its first
        // entry selected.
        m_run.byKeys = true;
        // Adding the count keeps the remainder from being negative: from 0 with step -1 among 4
        // entries, (0 - 1 + 4) % 4 = 3.
        SelectBar((m_barSelected + step + count) % count, true);
    }

    // --- Input ---

    int DepthAt(POINT screen) const {
        // From the deepest back, because a sub-menu overlaps the menu before it and lies on top.
        // The result is -1 outside the pop-ups.
        for (size_t depth = m_levels.size(); depth-- > 0;) {
            RECT rect;
            if (GetWindowRect(m_levels[depth].window, &rect) && PtInRect(&rect, screen))
                return static_cast<int>(depth);
        }
        return -1;
    }

    int ItemAt(size_t depth, POINT screen) const {
        const Level& level = m_levels[depth];
        ScreenToClient(level.window, &screen);
        return level.columns.Find(screen);
    }

    // --- Scrolling ---

    // -1 and 1: the pointer is on a strip that leads on to other columns.
    static int StripAt(const Level& level, POINT screen) {
        ScreenToClient(level.window, &screen);
        for (const int side : {-1, 1}) {
            if (const RECT strip = level.columns.Strip(side); PtInRect(&strip, screen))
                return side;
        }
        return 0;
    }

    // Negative counts go back, positive ones on. If the layout does not move, open sub-menus stay;
    // if it does, they close, since the entry they hang on has shifted.
    void Scroll(size_t depth, int columns) {
        if (!m_levels[depth].columns.Scroll(columns))
            return;
        CloseFrom(depth + 1);
        InvalidateRect(m_levels[depth].window, nullptr, FALSE);
    }

    void Wheel(const MSG& message) {
        const int depth = DepthAt(message.pt);
        // The cast keeps the sign: a turn of -120 would otherwise read as 65416.
        const int steps = m_wheel.Turn(static_cast<short>(HIWORD(message.wParam)));
        if (depth < 0 || steps == 0 || !m_levels[static_cast<size_t>(depth)].columns.Scrolls())
            return;
        // The signs are opposite: a step of -1, towards the user, scrolls on by 1.
        Scroll(static_cast<size_t>(depth), -steps);
        // Other entries now lie under a pointer that has not moved, so the selection is brought up
        // to date by hand.
        MouseMoved(message.pt);
    }

    // Over a pop-up it selects the entry and opens or closes what hangs on it; outside, the bar
    // may switch to another entry.
    void MouseMoved(POINT screen) {
        const int depth = DepthAt(screen);
        if (depth < 0) {
            // Leaving the pop-ups clears the selection of the last one, but not before the mouse
            // has been in one: a selection made by keys outlives a pointer that lies elsewhere.
            if (!m_levels.empty() && m_levels.back().selected >= 0 && m_moved)
                Select(m_levels.size() - 1, -1);
            const int bar = BarItemAt(screen);
            if (bar >= 0 && bar != m_barSelected)
                SelectBar(bar, true);
            return;
        }
        m_moved = true;
        const auto at = static_cast<size_t>(depth);
        const HWND window = m_levels[at].window;
        if (StripAt(m_levels[at], screen))
            SetTimer(window, c_scrollTimer, c_scrollPace, nullptr);
        MarkHeadings(at);
        const int item = ItemAt(at, screen);
        // Has to be found out before Select, which makes the two equal.
        const bool isNew = item != m_levels[at].selected;
        Select(at, item);
        if (m_levels.size() == at + 1) {
            if (isNew)
                OpenUnderMouse(at);
        } else if (item != m_levels[at + 1].heading) {  // perhaps only on the way into the open sub-menu
            // Setting the timer again starts its time afresh, so the sub-menu gives way only after
            // the pointer has stood still for c_rest, not while it crosses entries on a slanting
            // path.
            SetTimer(window, c_restTimer, c_rest, nullptr);
        } else {
            // Back on the entry that the sub-menu belongs to: it stays open.
            KillTimer(window, c_restTimer);
        }
    }

    // For an entry without a sub-menu the deeper levels close. What the mouse opens begins with no
    // selection, a case Key knows for VK_RIGHT.
    void OpenUnderMouse(size_t depth) {
        const MenuItem* item = FindItem(m_levels[depth].menu, m_levels[depth].selected);
        if (item && item->popup)
            OpenSelected(depth, false);
        else
            CloseFrom(depth + 1);
    }

    // Of the menus before this one: the mouse may have passed other entries on its way.
    void MarkHeadings(size_t depth) {
        bool passed = false;
        for (size_t before = 0; before < depth; ++before) {
            // Noted before Select puts the mark back on the heading and removes the difference.
            passed = passed || m_levels[before].selected != m_levels[before + 1].heading;
            Select(before, m_levels[before + 1].heading);
        }
        // The calls above have told the owner about headings; this makes the menu under the mouse
        // the last it hears of.
        if (passed)
            TellSelected(depth);
    }

    void Pressed(POINT screen) {
        if (const int depth = DepthAt(screen); depth >= 0) {
            // A press in a pop-up only scrolls, and by 0 off the strips; choosing waits for the
            // release.
            Scroll(static_cast<size_t>(depth), StripAt(m_levels[static_cast<size_t>(depth)], screen));
            return;
        }
        const int bar = BarItemAt(screen);
        // A press outside, or on the bar entry whose menu is being shown, ends the run.
        if (bar < 0 || bar == m_barSelected) {
            m_done = true;
            return;
        }
        // This press opens another pop-up, so its release is treated like that of the click that
        // began the run.
        m_openingPress = screen;
        SelectBar(bar, true);
    }

    void Released(POINT screen) {
        const int depth = DepthAt(screen);
        if (depth < 0) {
            // With the button released outside the pop-ups, only an enabled bar entry without a
            // sub-menu counts.
            const MenuItem* item = m_run.bar ? FindItem(m_run.menu, BarItemAt(screen)) : nullptr;
            if (item && !item->popup && item->IsEnabled()) {
                m_result = item->id;
                m_done = true;
            }
            return;
        }
        const int item = ItemAt(static_cast<size_t>(depth), screen);
        // Border or strip: the menu stays open.
        if (item < 0)
            return;
        Select(static_cast<size_t>(depth), item);
        Choose(static_cast<size_t>(depth));
    }

    void Key(WPARAM key) {
        if (m_levels.empty()) {
            BarKey(key);
            return;
        }
        const size_t depth = m_levels.size() - 1;
        Level& level = m_levels[depth];
        switch (key) {
            case VK_DOWN:
                // With nothing selected it begins at the first entry in view: if that is 5, the
                // search starts from 4 and finds 5.
                Select(depth, NextItem(level, level.selected < 0 ? level.columns.FirstShown() - 1 : level.selected, 1));
                break;
            case VK_UP:
                Select(depth, NextItem(level, level.selected, -1));
                break;
            case VK_HOME:
                Select(depth, NextItem(level, -1, 1));
                break;
            case VK_END:
                Select(depth, NextItem(level, -1, -1));
                break;
            case VK_PRIOR:
                SelectBeside(depth, -1);
                break;
            case VK_NEXT:
                SelectBeside(depth, 1);
                break;
            // In this order: open the sub-menu, enter one that has no selection yet, go to the
            // next column, move along the bar.
            case VK_RIGHT: {
                const MenuItem* item = FindItem(level.menu, level.selected);
                if (item && item->popup)
                    OpenSelected(depth, true);
                else if (!item && depth > 0)  // the mouse has opened it
                    Select(depth, NextItem(level, level.columns.FirstShown() - 1, 1));
                else if (HasMenuColumnBeside(level.menu, 1))
                    SelectBeside(depth, 1);
                else if (m_run.bar)
                    StepBar(1);
                break;
            }
            case VK_LEFT:
                // The reverse way: the previous column first, then back to the menu before, and
                // from the first level along the bar.
                if (HasMenuColumnBeside(level.menu, -1))
                    SelectBeside(depth, -1);
                else if (depth > 0)
                    CloseLast();
                else if (m_run.bar)
                    StepBar(-1);
                break;
            case VK_RETURN:
                Choose(depth);
                break;
            case VK_ESCAPE:
                CloseLast();
                // Escape closes one level at a time. After the last one a bar stays active without
                // a pop-up; a menu of its own is finished.
                m_done = depth == 0 && !m_run.bar;
                break;
            case VK_MENU:
            case VK_F10:
                m_done = true;
                break;
            default:
                break;
        }
    }

    void SelectBeside(size_t depth, int step) {
        const Level& level = m_levels[depth];
        // With nothing selected, -1 gives way to the first entry in view as the starting point.
        const int item = level.columns.Beside(max(level.selected, level.columns.FirstShown()), step);
        // Starting one before lets the search land on the entry itself: for 7 it starts from 6. A
        // separator there is passed over.
        Select(depth, NextItem(level, item - 1, 1));
    }

    // The bar is active with no pop-up open. Down, Up and Enter open the marked entry; Escape,
    // once the last pop-up is closed, ends the run here.
    void BarKey(WPARAM key) {
        switch (key) {
            case VK_RIGHT:
                StepBar(1);
                break;
            case VK_LEFT:
                StepBar(-1);
                break;
            case VK_DOWN:
            case VK_UP:
            case VK_RETURN:
                SelectBar(m_barSelected, true);
                break;
            default:
                m_done = true;
                break;
        }
    }

    void Letter(char letter) {
        const HMENU menu = m_levels.empty() ? m_run.menu : m_levels.back().menu;
        letter = text::UpperAscii(letter);
        for (int i = 0; i < GetMenuItemCount(menu); ++i) {
            const MenuItem* item = FindItem(menu, i);
            // The first match decides, even when it is disabled: then nothing happens and the
            // owner is not asked.
            if (AccessKey(item->text) != letter)
                continue;
            if (m_levels.empty()) {
                SelectBar(i, true);
            } else {
                Select(m_levels.size() - 1, i);
                Choose(m_levels.size() - 1);
            }
            return;
        }
        // No entry has this letter, so the owner may decide. The high word of the answer says what
        // to do, the low word gives the position of the entry.
        const LRESULT answer =
            SendMessage(m_run.owner, WM_MENUCHAR, MAKEWPARAM(letter, MF_POPUP), reinterpret_cast<LPARAM>(menu));
        if (HIWORD(answer) == MNC_CLOSE)
            m_done = true;
        if (m_levels.empty() || (HIWORD(answer) != MNC_EXECUTE && HIWORD(answer) != MNC_SELECT))
            return;
        Select(m_levels.size() - 1, LOWORD(answer));
        if (HIWORD(answer) == MNC_EXECUTE)
            Choose(m_levels.size() - 1);
    }

    // The click that opened the menu chooses nothing unless the mouse has moved since.
    bool IsOfOpeningClick(const MSG& message) {
        if (!m_openingPress || message.message < WM_MOUSEFIRST || message.message > WM_MOUSELAST)
            return false;
        // Up to 10 pixels each way count as rest: after a press at 100, 100 the point 108, 95
        // still rests, while 111, 100 has moved.
        const bool rests = std::abs(message.pt.x - m_openingPress->x) <= c_tremble &&
                           std::abs(message.pt.y - m_openingPress->y) <= c_tremble;
        // Small moves leave the press in force; a larger one or another mouse message spends it.
        // So at most one release is swallowed for a press.
        if (!rests || message.message != WM_MOUSEMOVE)
            m_openingPress.reset();
        // A release outside the pop-ups is passed on, so that Released can deal with the bar.
        return rests && DepthAt(message.pt) >= 0 &&
               (message.message == WM_LBUTTONUP || message.message == WM_RBUTTONUP);
    }

    void Loop() {
        MSG message;
        // A menu of its own ends with its last level; a bar goes on without one. The owner is
        // tested because a dispatched message may have destroyed it.
        while (!m_done && (m_run.bar || !m_levels.empty()) && IsWindow(m_run.owner)) {
            if (GetCapture() != m_run.owner)
                return;  // somebody else took the mouse
            if (!GetMessage(&message, nullptr, 0, 0)) {
                // WM_QUIT is not for the menu: it is posted again, with its exit code, for the
                // loop outside.
                PostQuitMessage(static_cast<int>(message.wParam));
                return;
            }
            // Message hooks see the message first and may keep it from the menu.
            if (CallMsgFilter(&message, MSGF_MENU))
                continue;
            if (IsOfOpeningClick(message))
                continue;
            switch (message.message) {
                case WM_MOUSEMOVE:
                case WM_NCMOUSEMOVE:
                    MouseMoved(message.pt);
                    break;
                case WM_LBUTTONDOWN:
                case WM_LBUTTONDBLCLK:
                case WM_RBUTTONDOWN:
                case WM_RBUTTONDBLCLK:
                    Pressed(message.pt);
                    break;
                case WM_LBUTTONUP:
                    Released(message.pt);
                    break;
                case WM_RBUTTONUP:
                    if (m_run.flags & TPM_RIGHTBUTTON)
                        Released(message.pt);
                    break;
                case WM_MOUSEWHEEL:
                    Wheel(message);
                    break;
                case WM_KEYDOWN:
                case WM_SYSKEYDOWN:
                    Key(message.wParam);
                    // Translating makes the WM_CHAR that Letter works with.
                    if (!m_done)  // the key that ends the menu would be typed into the window below
                        TranslateMessage(&message);
                    break;
                case WM_CHAR:
                case WM_SYSCHAR:
                    // Enter, Escape and the like also arrive as characters, but Key has already
                    // handled them.
                    if (message.wParam > ' ')
                        Letter(static_cast<char>(message.wParam));
                    break;
                case WM_KEYUP:
                // Dropped, so that the window with the focus does not see releases of keys whose
                // presses it missed.
                case WM_SYSKEYUP:
                    break;
                default:
                    // Paint and timer messages of the pop-ups get to MenuWindowProc this way.
                    DispatchMessage(&message);
                    break;
            }
        }
    }

    // A copy, as StepBar changes byKeys in it.
    MenuRun m_run;
    // In order of opening: the heading of one level is the position of its entry in the level
    // before.
    std::vector<Level> m_levels;
    int m_barSelected;
    UINT m_result = 0;
    // Only a request: Loop sees it after the message in hand, and Run then closes the levels.
    bool m_done = false;
    // The mouse has been over a pop-up at least once in this run.
    bool m_moved = false;
    // Where the click that opened a pop-up went down; empty once it no longer matters.
    std::optional<POINT> m_openingPress;
    CWheelSteps m_wheel;
};

// Relies on t_tracker being set, which PaintPopup has made sure of by finding the level.
void DrawOwned(const Level& level, HDC context, int position, const MenuItem& item) {
    DRAWITEMSTRUCT draw{};
    draw.CtlType = ODT_MENU;
    draw.itemID = item.id;
    draw.itemAction = ODA_DRAWENTIRE;
    draw.itemState = (level.selected == position ? ODS_SELECTED : 0) | (item.state & MFS_GRAYED ? ODS_GRAYED : 0) |
                     (item.state & MFS_CHECKED ? ODS_CHECKED : 0) | (item.state & MFS_DEFAULT ? ODS_DEFAULT : 0);
    // For menus this field carries the menu handle, not a window.
    draw.hwndItem = reinterpret_cast<HWND>(level.menu);
    draw.hDC = context;
    draw.rcItem = level.columns.At(position);
    draw.itemData = item.data;
    SendMessage(t_tracker->Owner(), WM_DRAWITEM, 0, reinterpret_cast<LPARAM>(&draw));
}

// An arrow where more follows.
void PaintStrip(HDC context, const MenuColumns& columns, int side) {
    if (!columns.LeadsOn(side))
        return;
    const RECT strip = columns.Strip(side);
    const int x = (strip.left + strip.right) / 2, y = (strip.top + strip.bottom) / 2;
    const HBRUSH brush = CreateSolidBrush(GetFieldColors().accent);
    // Six upright lines, 1 to 11 pixels high. For side 1 they run from the tip at x + 3 back to x
    // - 2; for side -1 from x - 3 to x + 2, pointing left.
    for (int i = 0; i < 6; ++i) {
        const int left = x + side * (3 - i);
        const RECT line{left, y - i, left + 1, y + i + 1};
        FillRect(context, &line, brush);
    }
    DeleteObject(brush);
}

void PaintPopup(HWND window) {
    PAINTSTRUCT paint;
    const HDC context = BeginPaint(window, &paint);
    // A window without a level is still put through BeginPaint and EndPaint: otherwise it would
    // stay invalid and WM_PAINT would keep coming.
    const Level* level = t_tracker ? t_tracker->Find(window) : nullptr;
    if (context && level) {
        MenuPainter& painter = Painter();
        RECT client;
        GetClientRect(window, &client);
        painter.PaintFrame(window, context, level->menu, client);
        if (level->columns.Scrolls()) {
            PaintStrip(context, level->columns, -1);
            PaintStrip(context, level->columns, 1);
        }
        for (int i = 0; i < level->columns.Count(); ++i) {
            const MenuItem* item = FindItem(level->menu, i);
            const RECT& place = level->columns.At(i);
            // An empty rectangle leaves nothing to draw for the entry.
            if (!item || IsRectEmpty(&place))
                continue;
            const bool isOwned = item->IsOwnerDrawn(), hasArrow = item->popup;
            if (isOwned)
                DrawOwned(*level, context, i, *item);
            if (!isOwned || hasArrow)  // which is the painter's
                painter.PaintItem(window, context,
                                  {level->menu, i, place, level->selected == i, place.left + c_textIndent,
                                   level->columns.ShortcutsOf(i)});
        }
    }
    EndPaint(window, &paint);
}

}  // namespace

LRESULT MenuWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
        case WM_PAINT:
            PaintPopup(window);
            return 0;
        case WM_TIMER:
            if (t_tracker && wParam == c_restTimer)
                t_tracker->FollowRest(window);
            else if (t_tracker)
                t_tracker->ScrollOn(window);
            return 0;
        case WM_ERASEBKGND:
            // Claims the background as done; the painter's frame gets the whole client area, and
            // erasing before it would flicker.
            return TRUE;
        case WM_MOUSEACTIVATE:
            // A click in the menu must not take the activation from the owner's window.
            return MA_NOACTIVATE;
        // Lets others learn which menu a pop-up window shows; 0 if it is not open in the present
        // run.
        case MN_GETHMENU: {
            const Level* level = t_tracker ? t_tracker->Find(window) : nullptr;
            return level ? reinterpret_cast<LRESULT>(level->menu) : 0;
        }
        default:
            return DefWindowProc(window, message, wParam, lParam);
    }
}

void RepaintOpenMenus() {
    if (t_tracker)
        t_tracker->Repaint();
}

int SelectedBarItem(HWND window) {
    return t_tracker ? t_tracker->SelectedIn(window) : -1;
}

// Gives 0 without running when menu or owner cannot be found, and likewise when the user chooses
// nothing.
UINT RunMenu(const MenuRun& run) {
    if (!FindMenu(run.menu) || !Own(run.owner))
        return 0;
    const UINT chosen = Tracker(run).Run();
    // Posted, not sent: the owner gets the command after Run has closed the windows and sent its
    // last notices. With TPM_RETURNCMD the caller gets the id instead.
    if (chosen && !(run.flags & TPM_RETURNCMD))
        PostMessage(run.owner, run.systemMenu ? WM_SYSCOMMAND : WM_COMMAND, chosen, 0);
    return chosen;
}

}  // namespace user

// Null brings back the plain painter. The one in force before is returned, so the caller can
// restore it.
MenuPainter* SetMenuPainter(MenuPainter* painter) {
    MenuPainter* before = user::g_painter.exchange(painter);
    return before ? before : PlainMenuPainter();
}

BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int, HWND owner, const RECT*) {
    return static_cast<BOOL>(TrackPopupMenuEx(menu, flags, x, y, owner, nullptr));
}

BOOL TrackPopupMenuEx(HMENU menu, UINT flags, int x, int y, HWND owner, TPMPARAMS* params) {
    // While this thread tracks a menu, another may open only if the caller asks for it with
    // TPM_RECURSE.
    if (user::t_tracker && !(flags & TPM_RECURSE))
        return FALSE;
    user::MenuRun run{owner, menu, flags, {x, y}};
    if (params)
        run.exclude = params->rcExclude;
    const UINT chosen = user::RunMenu(run);
    // Without TPM_RETURNCMD the answer does not tell whether something was chosen.
    return flags & TPM_RETURNCMD ? static_cast<BOOL>(chosen) : TRUE;
}

int user::SelectedMenuItem(HMENU menu) {
    const Level* level = t_tracker ? t_tracker->Find(menu) : nullptr;
    return level ? level->selected : -1;
}

// Sets a flag and returns at once; the pop-ups are still open until control is back in Loop.
BOOL EndMenu() {
    if (!user::t_tracker)
        return FALSE;
    user::t_tracker->End();
    return TRUE;
}

// In screen coordinates. An open pop-up showing this menu is looked for first, and the window
// matters only if there is none: then the menu must be that window's bar.
BOOL GetMenuItemRect(HWND window, HMENU menu, UINT position, RECT* rect) {
    if (user::Level* level = user::t_tracker ? user::t_tracker->Find(menu) : nullptr) {
        if (position >= static_cast<UINT>(level->columns.Count()))
            return FALSE;
        *rect = level->columns.At(static_cast<int>(position));
        MapWindowPoints(level->window, nullptr, reinterpret_cast<POINT*>(rect), 2);
        return TRUE;
    }
    const user::Window* bar = user::Own(window);
    if (!bar || bar->menu != menu)
        return FALSE;
    const auto items = user::MenuBarItems(*bar);
    if (position >= items.size())
        return FALSE;
    const POINT corner = user::CornerOnScreen(*bar);
    *rect = items[position];
    OffsetRect(rect, corner.x, corner.y);
    return TRUE;
}

BOOL HasMenuColumnBeside(HMENU menu, int step) {
    const user::Level* level = user::t_tracker ? user::t_tracker->Find(menu) : nullptr;
    // Beside gives back the same entry when there is no column on that side; without a selection
    // the answer is no.
    return level && level->selected >= 0 && level->columns.Beside(level->selected, step) != level->selected;
}

BOOL LeadsOutOfMenus(int step) {
    return user::t_tracker && user::t_tracker->LeadsOut(step);
}

int MenuItemFromPoint(HWND window, HMENU menu, POINT screen) {
    // Works for pop-ups and bars alike, as GetMenuItemRect covers both. An invalid menu counts -1
    // entries, so the loop is skipped and the result is -1.
    for (int i = 0; i < GetMenuItemCount(menu); ++i) {
        RECT rect;
        if (GetMenuItemRect(window, menu, static_cast<UINT>(i), &rect) && PtInRect(&rect, screen))
            return i;
    }
    return -1;
}
