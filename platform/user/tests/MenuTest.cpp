/*
 * Opens popup menus, a menu bar, the system menu and very long menus, works them with keys, mouse
 * and wheel, and checks the chosen command, the messages the owner gets and where the entries lie.
 * The Menus fixture holds an owner window and a menu, and its Track hands over the steps and then
 * blocks until they choose an entry or close the menu. The steps find entries through PlaceOf,
 * which also waits for the menu to appear. LongMenus adds a submenu of 900 entries.
 */
#include <gmock/gmock.h>

#include <atomic>

#include "platform/user/tests/TestWindow.h"

using testing::ElementsAre;
using testing::IsSupersetOf;

namespace {

constexpr MenuEntry c_more[] = {{"日线(&D)", 201}, {"周线(&W)", 202}, {}};
// An empty entry ends a table. Separators count as positions, so 101 is at 0, 102 at 2, 103 at 3
// and the submenu at 4; the tests rely on these numbers.
constexpr MenuEntry c_edit[] = {{"撤消(&U)\tCtrl+Z", 101},    MenuSeparator,    {"复制(&C)\tCtrl+C", 102, MF_CHECKED},
                                {"粘贴(&P)", 103, MF_GRAYED}, {"更多", c_more}, {}};
constexpr MenuEntry c_bar[] = {{"编辑(&E)", c_edit}, {"周期(&T)", c_more}, {}};

// A menu is known to the thread that shows it.
CRect PlaceOf(HMENU menu, UINT position, HWND owner) {
    CRect rect;
    // The lookup fails until the menu is on the screen, so repeating it is also how the steps wait
    // for a menu to open.
    const auto look = [&] {
        BOOL found = FALSE;
        CallOnThreadOf(owner, [&] { found = GetMenuItemRect(owner, menu, position, rect); });
        return found != FALSE;
    };
    EXPECT_TRUE(hand::WaitUntil(look));
    return rect;
}

// In screen coordinates, so it suits hand::ClickScreen as it is, but must be converted for
// hand::MoveTo.
POINT MiddleOf(HMENU menu, UINT position, HWND owner) {
    return PlaceOf(menu, position, owner).CenterPoint();
}

// "#32768" is the system's class name for menu windows. FindWindow returns the topmost, which is
// the submenu if one is open.
HWND PopupWindow() {
    return FindWindow("#32768", nullptr);
}

void Save(HWND window, const char* name) {
    if (const char* folder = getenv("PICTURES"))
        hand::SavePicture(window, std::string(folder) + "/" + name);
}

}  // namespace

class Menus : public testing::Test {
protected:
    // TPM_RETURNCMD makes the call return the chosen id, or 0 if the menu closed without a choice,
    // and keeps WM_COMMAND from being sent.
    int Track(std::function<void()> steps) {
        hand::Meanwhile(std::move(steps));
        const int chosen = TrackPopupMenu(menu, TPM_RETURNCMD, 200, 200, 0, owner, nullptr);
        hand::Settle();
        return chosen;
    }

    TestWindow owner{WS_OVERLAPPEDWINDOW | WS_VISIBLE, {100, 100, 500, 400}};
    // Its submenus are destroyed along with it.
    HMENU menu = CreateMenuFromTable(c_edit, true);
    ~Menus() override {
        owner.answer = nullptr;  // it looks at variables of the test
        DestroyMenu(menu);
    }
};

TEST_F(Menus, KeysPassSeparatorsAndOpenSubmenus) {
    EXPECT_EQ(Track([] {
                  // The four downs stop at 101, 102, 103 and the submenu's heading: the separator
                  // is passed over, the grey entry is not. Right enters the submenu at 201, and
                  // the next down reaches 202.
                  for (const int key : {VK_DOWN, VK_DOWN, VK_DOWN, VK_DOWN, VK_RIGHT, VK_DOWN, VK_RETURN})
                      hand::Key(key);
              }),
              202);
    // One WM_INITMENUPOPUP comes for the menu and one for its submenu.
    EXPECT_THAT(owner.Only({WM_ENTERMENULOOP, WM_INITMENUPOPUP, WM_EXITMENULOOP, WM_COMMAND}),
                ElementsAre(WM_ENTERMENULOOP, WM_INITMENUPOPUP, WM_INITMENUPOPUP, WM_EXITMENULOOP));
    EXPECT_FALSE(PopupWindow());
}

TEST_F(Menus, KeyThatEndsItIsNotTypedBelow) {
    // Gives the owner the keyboard, so that a stray character from Enter would show up in its log.
    SetFocus(owner);
    EXPECT_NE(Track([] { hand::Key(VK_DOWN), hand::Key(VK_RETURN); }), 0);
    hand::Settle();
    EXPECT_THAT(owner.Parameters(WM_CHAR), ElementsAre());
}

TEST_F(Menus, LettersAndEscape) {
    EXPECT_EQ(Track([] { hand::Type("c"); }), 102);
    EXPECT_EQ(Track([] { hand::Key(VK_ESCAPE); }), 0);
    EXPECT_EQ(Track([] {  // a grey item stays
                  hand::Type("p");
                  hand::Key(VK_ESCAPE);
              }),
              0);
}

TEST_F(Menus, MouseChoosesAndOutsideCloses) {
    EXPECT_EQ(Track([&] {
                  const POINT more = MiddleOf(menu, 4, owner);
                  hand::ClickScreen(more);
                  // The click has only asked for the submenu; looking up its entry waits until it
                  // is open.
                  const POINT week = MiddleOf(GetSubMenu(menu, 4), 1, owner);
                  Save(PopupWindow(), "submenu.png");
                  Save(FindWindowEx(nullptr, PopupWindow(), "#32768", nullptr), "menu.png");
                  hand::ClickScreen(week);
              }),
              202);
    EXPECT_EQ(Track([] { hand::ClickScreen({1500, 900}); }), 0);
}

TEST_F(Menus, TheMouseMayCrossOtherEntriesOnItsWayIntoTheOpenSubMenu) {
    constexpr MenuEntry c_beside[] = {{"概念一", 301}, {"概念二", 302}, {}};
    const HMENU industries = GetSubMenu(menu, 4), concepts = CreateMenuFromTable(c_beside, true);
    // Puts the heading at position 5, right below the one at 4. From here on the new submenu
    // belongs to menu and is destroyed with it.
    AppendMenu(menu, MF_POPUP, reinterpret_cast<UINT_PTR>(concepts), "概念");
    const auto moveTo = [&](HMENU in, UINT position) {
        POINT place = MiddleOf(in, position, owner);
        ScreenToClient(owner, &place);
        hand::MoveTo(owner, place);
    };
    // Looks once and does not wait, unlike PlaceOf, so it can also show that a submenu is closed.
    const auto isOpen = [&](HMENU popup) {
        RECT rect;
        BOOL found = FALSE;
        CallOnThreadOf(owner, [&] { found = GetMenuItemRect(owner, popup, 0, &rect); });
        return found != FALSE;
    };
    // The pointer only brushes the entry at 5 on its way, so the submenu opened from 4 must stay
    // until the click.
    EXPECT_EQ(Track([&] {
                  moveTo(menu, 4);
                  const CPoint week = MiddleOf(industries, 1, owner);
                  moveTo(menu, 5);
                  EXPECT_FALSE(isOpen(concepts));
                  hand::ClickScreen(week);
              }),
              202);
    // Here the pointer stays on the entry at 5, so after a while the submenu changes.
    EXPECT_EQ(Track([&] {
                  moveTo(menu, 4);
                  PlaceOf(industries, 0, owner);
                  moveTo(menu, 5);
                  EXPECT_TRUE(hand::WaitUntil([&] { return isOpen(concepts); })) << "it rests there";
                  EXPECT_FALSE(isOpen(industries));
                  hand::ClickScreen(MiddleOf(concepts, 0, owner));
              }),
              301);
}

TEST_F(Menus, ArrowsEnterASubMenuThatTheMouseHasOpened) {
    EXPECT_EQ(Track([&] {
                  POINT more = MiddleOf(menu, 4, owner);
                  ScreenToClient(owner, &more);
                  hand::MoveTo(owner, more);
                  PlaceOf(GetSubMenu(menu, 4), 0, owner);
                  // Right steps into the open submenu at 201 and does not go past it, so one down
                  // is enough for 202.
                  for (const int key : {VK_RIGHT, VK_DOWN, VK_RETURN})
                      hand::Key(key);
              }),
              202);
}

// The first press only closes the menu. The second must then reach the owner as a plain press and
// not as WM_LBUTTONDBLCLK.
TEST_F(Menus, ThePressThatEndsItIsNotTheFirstOfADoubleClick) {
    Track([&] { hand::DoubleClick(owner, {20, 20}); });
    EXPECT_THAT(owner.Only({WM_LBUTTONDOWN, WM_LBUTTONDBLCLK}), ElementsAre(WM_LBUTTONDOWN));
}

// The owner's timers must go on while the menu blocks its caller, and WM_CANCELMODE must close the
// menu without a choice.
TEST_F(Menus, TimersTickAndCancelModeCloses) {
    std::atomic<int> ticks{0};
    owner.answer = [&](UINT message, WPARAM, LPARAM, LRESULT&) {
        ticks += message == WM_TIMER;
        return false;
    };
    SetTimer(owner, 7, 10, nullptr);
    EXPECT_EQ(Track([&] {
                  EXPECT_TRUE(hand::WaitUntil([&] { return ticks > 1; }));
                  PostMessage(owner, WM_CANCELMODE, 0, 0);
              }),
              0);
}

TEST_F(Menus, OwnerMeasuresAndDrawsItsItems) {
    // For an owner-drawn item the last argument is no text but a value that comes back as itemData
    // when the item is drawn.
    AppendMenu(menu, MF_OWNERDRAW, 300, reinterpret_cast<LPCSTR>(0x1234));
    ULONG_PTR drawn = 0;
    owner.answer = [&](UINT message, WPARAM, LPARAM lParam, LRESULT&) {
        // The height given here decides the layout, which is read back as the height of the entry
        // at position 5.
        if (message == WM_MEASUREITEM)
            reinterpret_cast<MEASUREITEMSTRUCT*>(lParam)->itemHeight = 50;
        if (message == WM_DRAWITEM)
            drawn = reinterpret_cast<DRAWITEMSTRUCT*>(lParam)->itemData;
        return message == WM_MEASUREITEM || message == WM_DRAWITEM;
    };
    int height = 0;
    Track([&] {
        height = PlaceOf(menu, 5, owner).Height();
        hand::Key(VK_ESCAPE);
    });
    EXPECT_EQ(height, 50);
    EXPECT_EQ(drawn, 0x1234u);
}

TEST_F(Menus, BreaksBeginColumns) {
    // The break starts a second column with 301 at position 5, and 302 follows below it at 6.
    AppendMenu(menu, MF_MENUBREAK, 301, "下一列");
    AppendMenu(menu, 0, 302, "其下");
    CRect first, last, next, below;
    EXPECT_EQ(Track([&] {
                  first = PlaceOf(menu, 0, owner);
                  last = PlaceOf(menu, 4, owner);
                  next = PlaceOf(menu, 5, owner);
                  below = PlaceOf(menu, 6, owner);
                  Save(PopupWindow(), "columns.png");
                  hand::ClickScreen(below.CenterPoint());
              }),
              302);
    EXPECT_EQ(Track([] {
                  for (const int key : {VK_DOWN, VK_RIGHT, VK_RIGHT, VK_LEFT, VK_LEFT, VK_RIGHT, VK_RETURN})
                      hand::Key(key);
              }),
              301)
        << "arrows lead from column to column";
    EXPECT_EQ(next.TopLeft(), CPoint(first.right, first.top));
    EXPECT_EQ(below.TopLeft(), CPoint(next.left, next.bottom));
    EXPECT_LT(below.bottom, last.bottom);
}

TEST_F(Menus, BarOpensByPressAndByAlt) {
    const HMENU bar = CreateMenuFromTable(c_bar, false);
    SetMenu(owner, bar);
    CRect client, window;
    GetClientRect(owner, client);
    GetWindowRect(owner, window);
    // The bar lies outside the client area, so its height is part of this difference.
    EXPECT_EQ(window.Height() - client.Height(), 4 + 23 + 20 + 4);
    owner.log.clear();
    // The click below runs the menu's loop itself, so the steps have to be handed over before it.
    hand::Meanwhile([&] {
        Save(owner, "menubar.png");
        hand::ClickScreen(MiddleOf(GetSubMenu(bar, 0), 2, owner));
    });
    hand::ClickScreen(MiddleOf(bar, 0, owner));
    // Unlike Track, the bar reports a choice to its owner by WM_COMMAND.
    EXPECT_THAT(owner.Parameters(WM_COMMAND), ElementsAre(102));
    // Alt+E opens the first menu, right moves on to the second one at 201, and down reaches 202.
    hand::Meanwhile([] {
        hand::Key(VK_RIGHT);
        hand::Key(VK_DOWN);
        hand::Key(VK_RETURN);
    });
    hand::Key('E', hand::c_alt);
    EXPECT_THAT(owner.Parameters(WM_COMMAND), ElementsAre(102, 202));
}

TEST_F(Menus, TheContextMenuIsAskedForByKeyWhereTheFocusIs) {
    SetMenu(owner, CreateMenuFromTable(c_bar, false));
    const TestWindow child(WS_CHILD | WS_VISIBLE, {0, 0, 100, 100}, owner);
    SetFocus(child);
    hand::Key(VK_APPS);
    hand::Key(VK_F10, MK_SHIFT);
    // The focus is in the child, which does not answer the request, so it passes on to the owner
    // with the child's handle still in wParam.
    const WPARAM asked = reinterpret_cast<WPARAM>(child.handle);
    EXPECT_THAT(owner.Parameters(WM_CONTEXTMENU), ElementsAre(asked, asked));
    EXPECT_EQ(owner.Count(WM_SYSCOMMAND), 0) << "the bar stays closed";
}

// Alt+Space opens the system menu, where C stands for closing; the default handling then destroys
// the window.
TEST_F(Menus, SystemMenuCloses) {
    hand::Meanwhile([] { hand::Type("c"); });
    hand::Key(VK_SPACE, hand::c_alt);
    EXPECT_TRUE(hand::WaitUntil([&] { return !IsWindow(owner); }));
}

// Whether at is a command or a position depends on flags.
struct ItemCase {
    UINT at;
    UINT flags;
    UINT state;
};

TEST(MenuData, FindsItemsByPositionAndAnywhereByCommand) {
    const HMENU menu = CreateMenuFromTable(c_edit, true);
    EXPECT_EQ(GetMenuItemCount(menu), 5);
    // A search by command goes down into submenus and so finds 202, while a position counts in
    // this menu alone. UINT(-1) means that there is no such entry.
    for (const ItemCase& item : {ItemCase{102, MF_BYCOMMAND, MF_CHECKED},
                                 {2, MF_BYPOSITION, MF_CHECKED},
                                 {103, MF_BYCOMMAND, MF_GRAYED},
                                 {202, MF_BYCOMMAND, 0},
                                 {999, MF_BYCOMMAND, UINT(-1)},
                                 {1, MF_BYPOSITION, MF_SEPARATOR}})
        EXPECT_EQ(GetMenuState(menu, item.at, item.flags), item.state) << item.at;
    // The new entry goes in before 102 and takes its position 2, so the submenu moves from 4 to 5.
    InsertMenu(menu, 102, MF_BYCOMMAND | MF_STRING, 150, "新建");
    EXPECT_EQ(GetMenuItemID(menu, 2), 150u);
    // Removing the entry destroys its submenu too, so 202 can no longer be found.
    DeleteMenu(menu, 4 + 1, MF_BYPOSITION);
    EXPECT_EQ(GetMenuState(menu, 202, MF_BYCOMMAND), UINT(-1));
    char text[32];
    MENUITEMINFO info{};
    info.cbSize = sizeof(info);
    info.fMask = MIIM_STRING | MIIM_ID;
    info.dwTypeData = text;
    info.cch = sizeof(text);
    EXPECT_TRUE(GetMenuItemInfo(menu, 0, TRUE, &info));
    EXPECT_STREQ(text, "撤消(&U)\tCtrl+Z");
    EXPECT_EQ(info.wID, 101u);
    DestroyMenu(menu);
    EXPECT_FALSE(IsMenu(menu));
}

class LongMenus : public Menus {
protected:
    LongMenus() {
        // A column begins at 1, 26, 51 and so on, which makes 36 columns of 25. Entry i has the
        // command i and the position i - 1.
        for (UINT i = 1; i <= c_count; ++i)
            AppendMenu(blocks, i % 25 == 1 ? MF_MENUBREAK : 0, i, ("板块" + std::to_string(1000 + i)).c_str());
        // Takes the place of the submenu from the table. menu now owns blocks, so the base class
        // destroys both.
        ModifyMenu(menu, 4, MF_BYPOSITION | MF_POPUP, reinterpret_cast<UINT_PTR>(blocks), "板块");
    }
    // By a click on its heading, which it must leave free.
    void Open() {
        const CPoint heading = MiddleOf(menu, 4, owner);
        hand::ClickScreen(heading);
        // Waits for the submenu, since BlocksWindow would otherwise find the first menu.
        PlaceOf(blocks, 0, owner);
        GetWindowRect(BlocksWindow(), window);
        EXPECT_FALSE(window.PtInRect(heading));
        hand::ClickScreen(heading);
    }
    HWND BlocksWindow() const { return FindWindow("#32768", nullptr); }
    // An entry scrolled out of view still has a place, but an empty one. Entries count from 1,
    // positions from 0.
    bool IsShown(UINT entry) { return !PlaceOf(blocks, entry - 1, owner).IsRectEmpty(); }

    static constexpr UINT c_count = 900;
    const HMENU blocks = CreatePopupMenu();
    CRect window;
};

TEST_F(LongMenus, LeadToEveryEntryByKeys) {
    // End marks 900, and down from there wraps to 1. Home marks 1, so the first up wraps to 900
    // and the second reaches 899.
    for (const auto& [keys, entry] : {std::pair{std::vector{VK_END, VK_RETURN}, c_count},
                                      {{VK_END, VK_DOWN, VK_RETURN}, 1u},
                                      {{VK_HOME, VK_UP, VK_UP, VK_RETURN}, c_count - 1}})
        EXPECT_EQ(Track([&] {
                      Open();
                      for (const int key : keys)
                          hand::Key(key);
                  }),
                  static_cast<int>(entry));
}

TEST_F(LongMenus, ScrollByWheelAndByTheStripsAtTheirSides) {
    EXPECT_EQ(Track([&] {
                  Open();
                  EXPECT_TRUE(IsShown(1) && !IsShown(c_count));
                  const CPoint middle(window.Width() / 2, window.Height() / 2);
                  // More turns than the 36 columns, so one column for each turn is enough to reach
                  // the end.
                  for (int i = 0; i < 40; ++i)
                      hand::Wheel(BlocksWindow(), middle, -WHEEL_DELTA);
                  EXPECT_TRUE(!IsShown(1) && IsShown(c_count));
                  EXPECT_TRUE(hand::WaitUntil([&] {
                      // A click on the strip at the left edge scrolls back and must not choose an
                      // entry. It is repeated until the first entry shows again.
                      hand::ClickScreen({window.left + 8, window.CenterPoint().y});
                      return IsShown(1);
                  }));
                  hand::ClickScreen(MiddleOf(blocks, 6, owner));
              }),
              7);
}

// A hand that trembles while it opens a menu must not choose from it, be the menu long or short.
TEST_F(LongMenus, ChooseNothingWhenTheOpeningPressIsLetGoAFewPixelsOn) {
    const int bottom = GetSystemMetrics(SM_CYSCREEN) - 20;
    for (const HMENU opened : {blocks, menu}) {
        POINT press{600, bottom};
        ScreenToClient(owner, &press);
        hand::Press(owner, press);
        hand::Meanwhile([&] {
            PlaceOf(opened, 0, owner);
            // TPM_BOTTOMALIGN puts the menu above the pressed point, so a release 4 pixels up and
            // to the right falls on the menu itself. It must stay open until Escape.
            hand::Release(owner, {press.x + 4, press.y - 4});
            EXPECT_TRUE(PopupWindow());
            hand::Key(VK_ESCAPE);
        });
        EXPECT_EQ(TrackPopupMenu(opened, TPM_RETURNCMD | TPM_BOTTOMALIGN, 600, bottom, 0, owner, nullptr), 0);
        hand::Settle();
    }
}

TEST_F(Menus, TurnRoundTheirPointWhereTheScreenEnds) {
    // Only 10 pixels are left below the point, so the menu has to open upwards with its lower edge
    // on it.
    const int bottom = GetSystemMetrics(SM_CYSCREEN) - 10;
    hand::Meanwhile([&] {
        CRect place;
        PlaceOf(menu, 0, owner);
        GetWindowRect(PopupWindow(), place);
        EXPECT_EQ(place.bottom, bottom);
        hand::Key(VK_ESCAPE);
    });
    TrackPopupMenu(menu, TPM_RETURNCMD, 200, bottom, 0, owner, nullptr);
    hand::Settle();
}

TEST_F(Menus, TakeNothingFromTheClickThatOpenedThem) {
    // Track opens the menu at 200, 200, so this point, 30 to the right and 12 down, lies over its
    // first entry. The release there belongs to the press that came before the menu and must not
    // choose 101; a new click then chooses 102.
    POINT under{230, 212};
    ScreenToClient(owner, &under);
    hand::Press(owner, under);
    EXPECT_EQ(Track([&] {
                  PlaceOf(menu, 0, owner);
                  hand::Release(owner, under);
                  EXPECT_TRUE(PopupWindow());
                  hand::ClickScreen(MiddleOf(menu, 2, owner));
              }),
              102);
}

TEST_F(Menus, ShowAnEntryThatChangesWhileTheyAreOpen) {
    Track([&] {
        PlaceOf(menu, 0, owner);
        // Returns a copy of the pixels, so that two states of the menu can be compared.
        const auto pixels = [] {
            const gdi::PixelsPtr picture = hand::Picture(PopupWindow());
            return std::vector(picture->Row(0), picture->Row(picture->Height() - 1));
        };
        const auto before = pixels();
        // Only the entry is changed and nothing here asks for a repaint, so the open menu has to
        // draw the check mark by itself.
        CallOnThreadOf(owner, [&] { CheckMenuItem(menu, 101, MF_CHECKED); });
        EXPECT_TRUE(hand::WaitUntil([&] { return pixels() != before; }, 20000));
        hand::Key(VK_ESCAPE);
    });
}
