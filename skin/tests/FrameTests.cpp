/*
 * Checks skinned windows as a user meets them: frames, captions, menus, menu bars, layouts,
 * shadows and subclassing. The tests send mouse and keyboard input to real windows and then
 * compare pixels, rectangles or the messages the dialog recorded. An open menu runs a loop of its
 * own, so what is to happen inside it is handed to hand::Meanwhile before the call that opens the
 * menu, and has to end by closing it. Negative y coordinates lie above the client area, in the
 * caption or in the menu bar.
 */
#include <algorithm>
#include <atomic>
#include <thread>

#include "platform/system/Files.h"
#include "platform/testing/TemporaryInstallation.h"
#include "platform/user/MenuSigns.h"
#include "skin/tests/Fixture.h"

using namespace skin;

namespace {

constexpr int c_captionMiddle = -16;  // in the client area's coordinates

// Left and top are zero, so right and bottom serve as width and height.
RECT ClientOf(HWND window) {
    RECT client{};
    GetClientRect(window, &client);
    return client;
}

// Removing the skin must not change the room the program laid its controls out in. The client area
// therefore stays equal while the outer height changes: 33 pixels more than the client area under
// the skin, another amount with the system's frame.
TEST_F(Skinned, TheFrameKeepsTheClientAreaBothWays) {
    EXPECT_EQ(Pixel(m_dialog, 150, c_captionMiddle), c_raised);
    const RECT skinned = ClientOf(m_dialog);
    EXPECT_EQ(HeightOf(WholeRect(m_dialog)), skinned.bottom + 33);
    ASSERT_TRUE(Facette_UnsubclassWindow(m_dialog));
    const RECT plain = ClientOf(m_dialog);
    EXPECT_TRUE(EqualRect(&plain, &skinned));
    EXPECT_TRUE(IsFramePainted(m_dialog));
    EXPECT_NE(HeightOf(WholeRect(m_dialog)), skinned.bottom + 33);
}

TEST_F(Skinned, AFrameKeepsATitleOfItsOwn) {
    ASSERT_TRUE(Facette_SetFrameTitleText(m_dialog, "自己的标题"));
    SetWindowText(m_dialog, "窗口");
    const gdi::PixelsPtr own = hand::Picture(m_dialog);
    // Row 16 of the window's picture runs through the caption, and its first 120 pixels cross the
    // title. Comparing them shows which text was drawn without having to read it.
    const auto caption = [](const gdi::PixelsPtr& picture) {
        return std::vector<uint32_t>(picture->Row(16), picture->Row(16) + 120);
    };
    ASSERT_TRUE(Facette_SetFrameTitleText(m_dialog, ""));
    SetWindowText(m_dialog, "自己的标题");
    EXPECT_EQ(caption(hand::Picture(m_dialog)), caption(own));
    SetWindowText(m_dialog, "窗口");
    // Proves that the comparison can fail: another window text has to give other pixels.
    EXPECT_NE(caption(hand::Picture(m_dialog)), caption(own));
}

// Drags each edge and corner by 10 in both directions. The eight grips leave out the middle of the
// window, which is not part of the frame.
TEST_F(Skinned, TheFrameMovesAndSizesFromEveryEdge) {
    const RECT start = RectIn(m_dialog, nullptr);
    struct Grip {
        int x, y;  // 0 at the first edge, 1 in the middle, 2 at the last
    };
    for (const auto [x, y] : {Grip{0, 0}, {1, 0}, {2, 0}, {0, 1}, {2, 1}, {0, 2}, {1, 2}, {2, 2}}) {
        // Puts the window back first, so that each grip is measured from the same rectangle.
        MoveWindow(m_dialog, start.left, start.top, WidthOf(start), HeightOf(start), TRUE);
        const RECT whole = RectIn(m_dialog, m_dialog);
        // The window's rectangle is taken in its own client coordinates, so left and top are
        // negative. The last position is one pixel inside: for a width of 401 the three places are
        // 0, 200 and 400 from the left.
        const POINT at{whole.left + x * (WidthOf(whole) - 1) / 2, whole.top + y * (HeightOf(whole) - 1) / 2};
        hand::Drag(m_dialog, at, {at.x + 10, at.y + 10}, 1);
        const RECT now = RectIn(m_dialog, nullptr);
        // A left grip moved right by 10 makes the window 10 narrower, a middle one changes nothing
        // and a right one makes it 10 wider: 10 * (0 - 1), 10 * (1 - 1) and 10 * (2 - 1).
        EXPECT_EQ(WidthOf(now) - WidthOf(start), 10 * (x - 1)) << x << y;
        EXPECT_EQ(HeightOf(now) - HeightOf(start), 10 * (y - 1)) << x << y;
        // The caption must also be painted anew in the part near the right edge after the size has
        // changed.
        EXPECT_EQ(Pixel(m_dialog, ClientOf(m_dialog).right - 100, c_captionMiddle), c_raised) << x << y;
    }
    // No reset is needed here: the last grip was the lower right corner, which leaves the left
    // edge at its start.
    hand::Drag(m_dialog, {150, c_captionMiddle}, {170, c_captionMiddle}, 1);
    EXPECT_EQ(RectIn(m_dialog, nullptr).left, start.left + 20);
}

TEST_F(Skinned, CaptionButtonsActOnAReleaseOverThem) {
    // Middle of a caption button, counted from the right: 0 closes, 1 maximizes, 2 minimizes. In a
    // client area 400 wide these are 381, 353 and 325. It is worked out anew at each call because
    // maximizing moves the buttons.
    const auto button = [&](int fromRight) {
        return POINT{ClientOf(m_dialog).right - 19 - 28 * fromRight, c_captionMiddle};
    };
    hand::MoveTo(m_dialog, button(0));
    EXPECT_EQ(Pixel(m_dialog, button(0).x - 10, c_captionMiddle), RGB(0xE0, 0x47, 0x42));
    // Pressed on the close button but released in the client area, which has to count as a change
    // of mind.
    hand::Drag(m_dialog, button(0), {50, 50});
    EXPECT_TRUE(Heard(WM_CLOSE).empty());
    hand::Click(m_dialog, button(1));
    EXPECT_TRUE(IsZoomed(m_dialog));
    hand::DoubleClick(m_dialog, {150, c_captionMiddle});
    EXPECT_FALSE(IsZoomed(m_dialog));
    // The dialog survives this: Hear only records WM_CLOSE, and the default dialog procedure does
    // not destroy the window on it.
    hand::Click(m_dialog, button(0));
    EXPECT_EQ(Heard(WM_CLOSE).size(), 1u);
    // Comes last, since a minimized window leaves no client area from which to find the buttons.
    hand::Click(m_dialog, button(2));
    EXPECT_TRUE(IsIconic(m_dialog));
}

// With this look a drag in the body moves the window, and a double click there switches between
// the work area and the former place.
TEST_F(Skinned, AFrameWithoutCaptionIsDraggedAnywhereAndFillsTheWorkArea) {
    ASSERT_TRUE(Facette_SubclassFrameEx(m_dialog, "window"));
    const RECT start = RectIn(m_dialog, nullptr);
    hand::Drag(m_dialog, {50, 200}, {70, 200}, 1);
    const RECT moved = RectIn(m_dialog, nullptr);
    EXPECT_EQ(moved.left, start.left + 20);
    RECT work;
    SystemParametersInfo(SPI_GETWORKAREA, 0, &work, 0);
    // The first double click fills the work area and two pixels beyond it on each side, which puts
    // the edge of the frame out of sight. The second has to bring back the rectangle the drag
    // left, not the one the window opened with.
    for (const RECT& wanted : {Inset(work, -2, -2), moved}) {
        hand::DoubleClick(m_dialog, {50, 50});
        const RECT now = RectIn(m_dialog, nullptr);
        EXPECT_TRUE(EqualRect(&now, &wanted)) << wanted.left;
    }
}

// A frame of this style takes its size and its transparency from the picture: the window becomes
// 12 wide, and the top byte of a pixel keeps the picture's alpha of 0xE6. Changing to the usual
// look must end both, so the window can be sized again and shows the plain face colour.
TEST_F(Skinned, APngFrameIsItsPictureWithItsAlphaUntilItLeaves) {
    const TemporaryInstallation installation;
    files::Write("more/a.xml", R"(<theme><constrol><item class="window" id="glass">
        <background picFile="qr.cover" frameStyle="framepng"/></item></constrol></theme>)");
    ASSERT_TRUE(Facette_LoadSkinResourceFromFolder("more"));
    UnstallFacette();
    SetWindowLong(m_dialog, GWL_STYLE, WS_POPUP | WS_VISIBLE);
    Facette_SubclassWindow(m_dialog, "glass");
    hand::Settle();
    EXPECT_EQ(WholeRect(m_dialog).right, 12);
    EXPECT_EQ(hand::Picture(m_dialog)->Row(5)[5] >> 24, 0xE6u);
    Facette_SubclassWindow(m_dialog, "window");
    MoveWindow(m_dialog, 100, 100, 300, 200, TRUE);
    EXPECT_EQ(Pixel(m_dialog, 50, 50), c_face);
}

// The empty entry ends the table. With nothing selected yet, the up key goes to the last entry,
// which is why the tests below expect 12.
constexpr MenuEntry c_popup[] = {{"打开", 11}, MenuSeparator, {"退出", 12}, {}};

TEST_F(Skinned, MenusWearItOnlyWhileItIsSwitchedOn) {
    const HMENU menu = CreateMenuFromTable(c_popup, true);
    for (const bool on : {true, false}) {
        Facette_Menu_EnableSkin(on);
        // Has to be set up before TrackPopupMenu, which returns only once the menu is closed; the
        // return key does that. "#32768" is the system's window class for menus.
        hand::Meanwhile([&] {
            EXPECT_EQ(hand::PixelAt(FindWindow("#32768", nullptr), {5, 10}) == c_raised, on);
            hand::Key(VK_UP);
            hand::Key(VK_RETURN);
        });
        EXPECT_EQ(TrackPopupMenu(menu, TPM_RETURNCMD, 700, 500, 0, m_dialog, nullptr), 12);
        hand::Settle();
    }
    DestroyMenu(menu);
}

// Here the general switch stays untouched and the open menu's window is skinned by itself. The
// second round opens the same menu without asking, so a look that outlived the first menu would
// show.
TEST_F(Skinned, AnOpenMenuTakesItByItsTypeCodeUntilItCloses) {
    const HMENU menu = CreateMenuFromTable(c_popup, true);
    for (const bool asks : {true, false}) {
        hand::Meanwhile([&] {
            const HWND window = FindWindow("#32768", nullptr);
            EXPECT_TRUE(!asks || Facette_SubclassWindowEx(window, 1026, nullptr));
            hand::Key(VK_UP);
            EXPECT_EQ(hand::PixelAt(window, {5, 10}) == c_raised, asks);
            hand::Key(VK_ESCAPE);
        });
        TrackPopupMenu(menu, 0, 700, 500, 0, m_dialog, nullptr);
        hand::Settle();
    }
    DestroyMenu(menu);
}

// Pixels of a colour in a part of what the window shows, its frame included.
int CountInk(HWND window, const RECT& part, COLORREF color) {
    const gdi::PixelsPtr picture = hand::Picture(window);
    int count = 0;
    for (int y = part.top; y < part.bottom; ++y)
        count += std::count(picture->Row(y) + part.left, picture->Row(y) + part.right, gdi::PixelFromColor(color));
    return count;
}

TEST_F(Skinned, AMenuWithoutPicturesAndFontHasItsArrowAndABoldDefault) {
    AddLooks(R"x(<item class="menu" id="bare"><attribute itemTextNormalColor="RGB(255,0,0)"/></item>)x");
    static constexpr MenuEntry c_bare[] = {{"Open", 11}, {"Open", 12}, {"更多", c_popup}, {}};
    const HMENU menu = CreateMenuFromTable(c_bare, true);
    // FALSE means that 12 is a command and not a position.
    SetMenuDefaultItem(menu, 12, FALSE);
    ASSERT_TRUE(Facette_Menu_SetCurrentSkin("bare"));
    Facette_Menu_EnableSkin(TRUE);
    hand::Meanwhile([&] {
        const HWND window = FindWindow("#32768", nullptr);
        const int width = WholeRect(window).right, height = GetSystemMetrics(SM_CYMENU);
        // Counts the text colour in one entry from a given column to the right edge. Entries begin
        // 5 pixels below the top, so with a height of 20 the third one takes rows 45 to 64.
        const auto ink = [&](int item, int left) {
            return CountInk(window, {left, 5 + item * height, width, 5 + (item + 1) * height}, c_red);
        };
        // Both entries read "Open", so more ink in the second can only come from bolder letters.
        EXPECT_GT(ink(1, 0), ink(0, 0));
        // The last 15 columns belong to the arrow: empty for a plain command, inked for the entry
        // with a submenu.
        EXPECT_EQ(ink(1, width - 15), 0);
        EXPECT_GT(ink(2, width - 15), 0);
        hand::Key(VK_ESCAPE);
    });
    TrackPopupMenu(menu, 0, 700, 500, 0, m_dialog, nullptr);
    hand::Settle();
    // Neither setting belongs to a window, so closing the dialog would not undo them for the tests
    // that follow.
    Facette_Menu_EnableSkin(FALSE);
    Facette_Menu_SetCurrentSkin("menu");
    DestroyMenu(menu);
}

TEST_F(Skinned, OnlyTheOpenMenuOfABarIsLit) {
    static constexpr MenuEntry c_bar[] = {{"文件", c_popup}, {"帮助", c_popup}, {}};
    SetMenu(m_dialog, CreateMenuFromTable(c_bar, false));
    constexpr POINT c_first{6, -12}, c_second{50, -12};
    // Taken before any menu is open. It serves as the unlit colour for both entries.
    const COLORREF idle = Pixel(m_dialog, c_first.x, c_first.y);
    hand::Meanwhile([&] {
        hand::MoveTo(m_dialog, c_second);
        // The change to the second menu comes through the menu's own loop, so it is waited for;
        // only then does the colour of the first entry mean anything.
        EXPECT_TRUE(hand::WaitUntil([&] { return hand::PixelAt(m_dialog, c_second) != idle; }));
        EXPECT_EQ(hand::PixelAt(m_dialog, c_first), idle);
        hand::Key(VK_ESCAPE);
    });
    hand::Press(m_dialog, c_first);
    hand::Release(m_dialog, c_first);
}

// Left and right first serve the open menu, for its submenus and columns, and only otherwise lead
// to a neighbour on the bar. There they pass over "刷新", which has no popup, and "停用", which is
// greyed, and go round at the ends.
TEST_F(Skinned, ArrowsLeadAlongAMenuBarWhereItsOpenMenuHasNoUseForThem) {
    static constexpr MenuEntry c_file[] = {{"最近", c_popup}, {"关闭", 21}, {"全部关闭", 22, MF_MENUBREAK}, {}};
    static constexpr MenuEntry c_help[] = {{"关于", 23}, {}};
    static constexpr MenuEntry c_bar[] = {
        {"文件", c_file}, {"刷新", 31}, {"停用", c_popup, MF_GRAYED}, {"帮助", c_help}, {}};
    SetMenu(m_dialog, CreateMenuFromTable(c_bar, false));
    struct Case {
        std::vector<int> keys;
        WPARAM command;
    };
    // Each case starts with the first menu open and nothing selected. Right leads to the help
    // menu, and so does left, round the end. Right twice comes back to the first menu. In the
    // fourth case right opens the submenu and left closes it again, so down goes on to 21. In the
    // fifth, right goes from 21 to 22 in the second column; in the sixth, another right finds no
    // further column and leaves for the help menu.
    for (const Case& one : {Case{{VK_RIGHT, VK_DOWN, VK_RETURN}, 23},
                            {{VK_LEFT, VK_DOWN, VK_RETURN}, 23},
                            {{VK_RIGHT, VK_RIGHT, VK_DOWN, VK_DOWN, VK_RETURN}, 21},
                            {{VK_DOWN, VK_RIGHT, VK_LEFT, VK_DOWN, VK_RETURN}, 21},
                            {{VK_DOWN, VK_DOWN, VK_RIGHT, VK_RETURN}, 22},
                            {{VK_DOWN, VK_DOWN, VK_RIGHT, VK_RIGHT, VK_DOWN, VK_RETURN}, 23}}) {
        // Each round counts its own commands, so those of the round before have to go.
        s_heard.clear();
        hand::Meanwhile([&] {
            for (const int key : one.keys)
                hand::Key(key);
            // Ends the menu's loop even if the keys did not, so that a failing case cannot hang
            // the run.
            PostMessage(m_dialog, WM_CANCELMODE, 0, 0);
        });
        hand::Press(m_dialog, {6, -12});
        hand::Release(m_dialog, {6, -12});
        ASSERT_EQ(Heard(WM_COMMAND).size(), 1u) << one.command;
        EXPECT_EQ(Heard(WM_COMMAND)[0].wParam, one.command);
    }
}

TEST_F(Skinned, AMenuBarTakesItsRowAndOpensItsPopups) {
    static constexpr MenuEntry c_bar[] = {{"文件(&F)", c_popup}, {}};
    const int before = ClientOf(m_dialog).bottom;
    SetMenu(m_dialog, CreateMenuFromTable(c_bar, false));
    // The window keeps its outer size, so the bar's row of 24 pixels comes out of the client area.
    EXPECT_EQ(ClientOf(m_dialog).bottom, before - 24);
    // One stroke of the mouse: pressed on the bar, moved down into the popup and released over its
    // first entry, which gives 11. The release therefore belongs in here and not after the press.
    hand::Meanwhile([&] {
        hand::MoveTo(m_dialog, {30, 14});
        hand::Release(m_dialog, {30, 14});
    });
    hand::Press(m_dialog, {20, -12});
    ASSERT_EQ(Heard(WM_COMMAND).size(), 1u);
    EXPECT_EQ(Heard(WM_COMMAND)[0].wParam, 11u);
}

// An entry without a popup acts like a button. The press alone gives nothing, neither does a
// release in the client area nor a click on the greyed entry; only press and release on the same
// enabled entry give its command, and give it once.
TEST_F(Skinned, AMenuBarsCommandComesWhenItsItemIsLetGo) {
    static constexpr MenuEntry c_bar[] = {{"刷新", 31}, {"停用", 32}, {}};
    SetMenu(m_dialog, CreateMenuFromTable(c_bar, false));
    EnableMenuItem(GetMenu(m_dialog), 32, MF_BYCOMMAND | MF_GRAYED);
    hand::Press(m_dialog, {20, -12});
    EXPECT_TRUE(Heard(WM_COMMAND).empty());
    hand::Release(m_dialog, {100, 60});
    EXPECT_TRUE(Heard(WM_COMMAND).empty());
    hand::Click(m_dialog, {60, -12});
    EXPECT_TRUE(Heard(WM_COMMAND).empty());
    hand::Click(m_dialog, {20, -12});
    ASSERT_EQ(Heard(WM_COMMAND).size(), 1u);
    EXPECT_EQ(Heard(WM_COMMAND)[0].wParam, 31u);
}

TEST_F(Skinned, AltAloneGivesNoCommandOfAMenuBar) {
    static constexpr MenuEntry c_bar[] = {{"前一日", 41}, {"后一日", 42}, {}};
    SetMenu(m_dialog, CreateMenuFromTable(c_bar, false));
    // Both keys on their own lead to the menu bar. Its entries are plain commands here, so merely
    // arriving at the first one must not run it.
    for (const int key : {VK_MENU, VK_F10})
        hand::Key(key);
    EXPECT_TRUE(Heard(WM_COMMAND).empty());
}

// Each entry is 64 pixels wide.
constexpr MenuEntry c_long[] = {
    {"一二三四", c_popup}, {"一二三四", c_popup}, {"一二三四", c_popup}, {"一二三四", c_popup},
    {"一二三四", c_popup}, {"一二三四", 36},      {"一二三四", c_popup}, {}};

// A width of 270 leaves room for four entries of 64 pixels, so the fifth to the seventh stand in a
// second row. The way from an entry of the first row to its popup crosses that row, and the popup
// must not change at once to what the pointer passes over.
TEST_F(Skinned, AnOpenMenuStaysOnTheWayDownThroughASecondRow) {
    MoveWindow(m_dialog, 100, 100, 270, 300, TRUE);
    SetMenu(m_dialog, CreateMenuFromTable(c_long, false));
    // The first two are in the upper row. Below the first lies the fifth entry, and the last place
    // is on the seventh: column 134 / 64 = 2, counted from 0, in the lower row.
    constexpr POINT c_first{6, -36}, c_second{70, -36}, c_below{6, -12}, c_aside{134, -12};
    const COLORREF idle = Pixel(m_dialog, c_first.x, c_first.y);
    const auto isLit = [&](POINT at) { return hand::PixelAt(m_dialog, at) != idle; };
    hand::Meanwhile([&] {
        hand::MoveTo(m_dialog, c_aside);
        // The timers are held and moved on by 100 only, and the first entry is still lit.
        // Released, they let the waiting end, and the menu then follows the pointer to an entry
        // beside it and to one in the lower row.
        hand::StepTimers(100);
        EXPECT_TRUE(isLit(c_first));
        hand::ReleaseTimers();
        for (const POINT next : {c_second, c_below}) {
            hand::MoveTo(m_dialog, next);
            EXPECT_TRUE(hand::WaitUntil([&] { return isLit(next); })) << next.y;
        }
        hand::Key(VK_ESCAPE);
    });
    hand::Press(m_dialog, c_first);
    hand::Release(m_dialog, c_first);
}

// Seven entries need 7 * 64 = 448 pixels, more than the 400 of the client area, so they cannot
// share one row of the caption. The click has to reach the sixth, the only one with a command of
// its own.
TEST_F(Skinned, ABarInTheCaptionKeepsAllItsEntries) {
    MoveWindow(m_dialog, 100, 100, 402, 300, TRUE);
    SetMenu(m_dialog, CreateMenuFromTable(c_long, false));
    ASSERT_TRUE(Facette_EnableTitleMenuBar(m_dialog, TRUE));
    hand::Settle();
    hand::Click(m_dialog, {90, -9});
    ASSERT_EQ(Heard(WM_COMMAND).size(), 1u);
    EXPECT_EQ(Heard(WM_COMMAND)[0].wParam, 36u);
}

TEST_F(Skinned, AChildThatFillsItsFrameHasItsIconAndButtonsInTheBar) {
    static constexpr MenuEntry c_bar[] = {{"", c_popup}, {"文件", c_popup}, {"", SC_CLOSE, MF_RIGHTJUSTIFY}, {}};
    const HWND child = Add("Static", 0);
    SendMessage(child, WM_SETICON, ICON_SMALL, reinterpret_cast<LPARAM>(LoadIcon(nullptr, IDI_WARNING)));
    const HMENU menu = CreateMenuFromTable(c_bar, false);
    // The mask says which fields count. The data is needed for the first entry only: with
    // HBMMENU_SYSTEM it names the window whose icon is shown, here the child's warning sign.
    MENUITEMINFO icon{sizeof(icon), MIIM_BITMAP | MIIM_DATA}, close{sizeof(close), MIIM_BITMAP};
    icon.hbmpItem = HBMMENU_SYSTEM;
    icon.dwItemData = reinterpret_cast<ULONG_PTR>(child);
    close.hbmpItem = HBMMENU_MBAR_CLOSE;
    // TRUE means positions, which the first entry needs because it has no command to be found by.
    SetMenuItemInfo(menu, 0, TRUE, &icon);
    SetMenuItemInfo(menu, 2, TRUE, &close);
    SetMenu(m_dialog, menu);
    // A stretch of the bar without entries. The icon and the close button are found by differing
    // from it.
    const COLORREF ground = Pixel(m_dialog, 200, -12);
    EXPECT_NE(Pixel(m_dialog, 18, -12), ground);
    const POINT button{ClientOf(m_dialog).right - 13, -12};
    EXPECT_NE(Pixel(m_dialog, button.x, button.y), ground);
    hand::Click(m_dialog, button);
    ASSERT_EQ(Heard(WM_COMMAND).size(), 1u);
    // The click arrives as WM_COMMAND with the entry's own number, although SC_CLOSE is usually
    // met in WM_SYSCOMMAND.
    EXPECT_EQ(Heard(WM_COMMAND)[0].wParam, SC_CLOSE);
}

TEST_F(Skinned, TheSystemMenuHasItsSigns) {
    hand::Meanwhile([&] {
        const HWND window = FindWindow("#32768", nullptr);
        // Looks at the column of signs beside one entry, 20 pixels wide and 24 high. It is bare if
        // all 480 pixels have the ground colour.
        const auto isBare = [&](int top) { return CountInk(window, {4, top, 24, top + 24}, c_raised) == 20 * 24; };
        // Entries are 24 high and start at 4, so 28 and 52 are the second and third, move and
        // size, which have no sign. Minimize and maximize follow at 76 and 100; close is at 133,
        // as a separator of 9 comes between.
        for (const int plain : {28, 52})
            EXPECT_TRUE(isBare(plain)) << plain;
        for (const int marked : {76, 100, 133})
            EXPECT_FALSE(isBare(marked)) << marked;
        hand::Key(VK_ESCAPE);
    });
    hand::Key(VK_SPACE, hand::c_alt);
    hand::Settle();
}

TEST_F(Skinned, TheProgramHearsOfAPaintedFrame) {
    // Opening the dialog has painted its frame before, and those notices would be counted too.
    s_heard.clear();
    SendMessage(m_dialog, WM_NCPAINT, 1, 0);
    ASSERT_EQ(Heard(WM_SKIN_NCPAINTED).size(), 1u);
    EXPECT_EQ(Heard(WM_SKIN_NCPAINTED)[0].wParam, 1u);
}

// The frame's picture is that of the usual one, without its edge; black shows where it is not.
TEST_F(Skinned, WindowsStandOnTheFramesPictureAsOpaqueAsTheyWish) {
    const TemporaryInstallation installation;
    files::Write("more/a.xml", R"x(<theme><constrol><item class="window" id="stretched"><background
        picFile="window.active" drawStyle="stretchBlt" borderOffset="(1,1,1,1)" captionHeight="31"
        backgroundColor="RGB(0,0,0)"/></item></constrol></theme>)x");
    ASSERT_TRUE(Facette_LoadSkinResourceFromFolder("more"));
    UnstallFacette();
    ASSERT_TRUE(Facette_SubclassWindow(m_dialog, "stretched"));
    EXPECT_EQ(Pixel(m_dialog, 0, 0), c_face);
    WNDCLASS plain{};
    plain.lpfnWndProc = DefWindowProc;
    // White, so that a child which still paints its own background is told apart from one that
    // shows the frame's picture.
    plain.hbrBackground = static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH));
    plain.lpszClassName = "Plain";
    RegisterClass(&plain);
    for (const int code : {1034, 1035}) {
        const HWND child =
            CreateWindowEx(0, "Plain", "", WS_CHILD | WS_VISIBLE, 20, 20, 50, 50, m_dialog, nullptr, nullptr, nullptr);
        ASSERT_TRUE(Facette_SubclassWindowEx(child, code, ""));
        EXPECT_EQ(Pixel(child, 10, 10), c_face) << code;
        const HDC dc = GetDC(child);
        Facette_UI_DrawBack(child, dc, 0, 0, 50, 50, 128);
        // The picture is laid at 128 of 255 over black: the red part 0xEE is 238, and half of it
        // is 119. The tolerance of 2 leaves room for rounding.
        EXPECT_NEAR(GetRValue(GetPixel(dc, 10, 10)), GetRValue(c_face) / 2, 2);
        ReleaseDC(child, dc);
        DestroyWindow(child);
    }
}

// Cannot be mistaken for a colour on the screen, because RGB leaves the top byte zero.
constexpr COLORREF c_cut = CLR_INVALID;

// What the window shows at a place that counts from its corner.
COLORREF SeenAt(HWND window, POINT at) {
    // GetWindowRgn copies into a region that must exist already. It answers ERROR for a window
    // without a shape, and then nothing counts as cut away.
    const HRGN shape = CreateRectRgn(0, 0, 0, 0);
    const bool isCut = GetWindowRgn(window, shape) != ERROR && !PtInRegion(shape, at.x, at.y);
    DeleteObject(shape);
    return isCut ? c_cut : gdi::ColorFromPixel(hand::Picture(window)->Row(at.y)[at.x]);
}

TEST_F(Skinned, APictureOfAFrameLiesWhereItsPartsBelong) {
    struct Case {
        const char* background;
        DWORD style;
        std::vector<std::pair<POINT, COLORREF>> seen;
    };
    // The strip is red in columns 0 to 7 and blue in 8 to 15. With edges of 2 its middle is
    // columns 2 to 13, repeated every 12 pixels: 8 shows column 8, blue; 14 shows column 2 again,
    // red; 20 is blue once more. Without side edges all 16 columns repeat, so 16 is the
    // see-through column 0, and 17 is red. In the last case the edges, 10 and 14, add up to more
    // than the picture's 16.
    const Case cases[] = {
        {R"x(borderWidth="(2,2,2,2)")x", WS_BORDER, {{{8, 0}, c_blue}, {{14, 0}, c_red}, {{20, 0}, c_blue}}},
        {R"x(borderWidth="(0,1,0,0)" frameStyle="framebitmaprgn")x",
         WS_BORDER,
         {{{0, 0}, c_cut}, {{16, 0}, c_cut}, {{17, 0}, c_red}}},
        {R"x(borderWidth="(0,1,0,0)" borderOffset="(0,1,0,0)" frameStyle="framebitmapround")x",
         WS_BORDER,
         {{{16, 0}, c_face}, {{17, 0}, c_red}}},
        {R"x(borderWidth="(8,0,0,0)" drawStyle="draw9grid")x", 0, {{{0, 0}, c_blue}, {{50, 50}, c_blue}}},
        {R"x(captionHeight="1" drawStyle="stretchBlt")x", 0, {{{0, 0}, c_red}}},
        {R"x(borderWidth="(10,1,14,1)")x", WS_BORDER, {{{9, 0}, c_blue}, {{50, 0}, c_red}}},
    };
    for (const Case& one : cases) {
        // Each round loads its look under the same id, so the newest one has to take the place of
        // the one before.
        AddLooks(std::string(R"(<item class="window" id="other"><background picFile="strip" )") + one.background +
                 "/></item>");
        SetWindowLong(m_dialog, GWL_STYLE, WS_POPUP | WS_VISIBLE | one.style);
        ASSERT_TRUE(Facette_SubclassWindowEx(m_dialog, 1000, "other"));
        for (const auto& [at, color] : one.seen)
            EXPECT_EQ(SeenAt(m_dialog, at), color) << one.background << ": " << at.x << ", " << at.y;
    }
}

TEST_F(Skinned, TheEdgesOfAFieldsPictureAreRepeated) {
    AddLooks(R"(<item class="edit" id="striped"><attribute bmpFrameNormal="strip"/></item>)");
    const HWND edit = Add("Edit", WS_BORDER, 100, {20, 20, 200, 140}, "striped");
    // The look names no edges, yet the places and colours are those of edges 2 wide: columns 2 to
    // 13 repeat, so 14 is red again.
    for (const auto& [x, color] : {std::pair(8, c_blue), {14, c_red}, {20, c_blue}})
        EXPECT_EQ(SeenAt(edit, {x, 0}), color) << x;
}

TEST_F(Skinned, AThickBorderSizesInAllItsWidth) {
    AddLooks(R"x(<item class="window" id="thick"><background borderWidth="(20,20,20,20)"/></item>)x");
    ASSERT_TRUE(Facette_SubclassWindow(m_dialog, "thick"));
    struct Grip {
        int fromRight, fromBottom, wider, higher;
    };
    // Places counted from the lower right corner, with the growth expected from a drag by 10 both
    // ways. 18 from an edge is still within the border of 20. 60 from the corner sizes one way
    // only, while 38 already belongs to the corner and sizes both ways, so a corner reaches
    // further along the edge than the border is wide.
    for (const auto [fromRight, fromBottom, wider, higher] :
         {Grip{18, 60, 10, 0}, {60, 18, 0, 10}, {18, 38, 10, 10}, {38, 18, 10, 10}}) {
        const RECT before = RectIn(m_dialog, nullptr), whole = RectIn(m_dialog, m_dialog);
        const POINT at{whole.right - fromRight, whole.bottom - fromBottom};
        hand::Drag(m_dialog, at, {at.x + 10, at.y + 10}, 1);
        const RECT now = RectIn(m_dialog, nullptr);
        EXPECT_EQ(WidthOf(now) - WidthOf(before), wider) << fromRight;
        EXPECT_EQ(HeightOf(now) - HeightOf(before), higher) << fromRight;
    }
}

// Owns a menu and draws its entries, blue.
LRESULT DrawEntries(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_MEASUREITEM)
        reinterpret_cast<MEASUREITEMSTRUCT*>(lParam)->itemHeight = 20;
    if (message == WM_DRAWITEM)
        Fill(reinterpret_cast<DRAWITEMSTRUCT*>(lParam)->hDC, reinterpret_cast<DRAWITEMSTRUCT*>(lParam)->rcItem, c_blue);
    return DefWindowProc(window, message, wParam, lParam);
}

TEST_F(Skinned, AMenuHasTheShapeAndEdgesOfItsPictureAndArrowsOnWhatItsOwnerDraws) {
    AddLooks(R"x(<item class="menu" id="cut"><attribute imageBackground="strip" borderWidth="(2,2,2,2)"
        borderOffset="(4,2,4,2)" itemTextNormalColor="RGB(255,0,0)"/></item>)x");
    WNDCLASS owner{};
    owner.lpfnWndProc = DrawEntries;
    owner.lpszClassName = "DrawsEntries";
    RegisterClass(&owner);
    const HWND window =
        CreateWindow("DrawsEntries", "", WS_POPUP | WS_VISIBLE, 0, 0, 50, 50, nullptr, nullptr, nullptr, nullptr);
    const HMENU menu = CreateMenuFromTable(c_popup, true);
    // The last entry is drawn by the owner and has a submenu, so its arrow can only come from the
    // skin.
    AppendMenu(menu, MF_POPUP | MF_OWNERDRAW, reinterpret_cast<UINT_PTR>(CreateMenuFromTable(c_popup, true)), nullptr);
    ASSERT_TRUE(Facette_Menu_SetCurrentSkin("cut"));
    Facette_Menu_EnableSkin(TRUE);
    hand::Meanwhile([&] {
        const HWND popup = FindWindow("#32768", nullptr);
        hand::Key(VK_UP);
        const RECT whole = WholeRect(popup);
        struct Case {
            POINT at;
            COLORREF color;
        };
        // The upper left corner is the see-through pixel of the strip and is cut out of the menu's
        // window. The last two places lie in the bottom entry: the owner's blue, and the arrow in
        // the text colour on top of it.
        for (const auto& [at, color] : {Case{{0, 0}, c_cut},
                                        {{1, 0}, c_red},
                                        {{9, 0}, c_blue},
                                        {{13, 0}, c_red},
                                        {{whole.right - 14, whole.bottom - 15}, c_blue},
                                        {{whole.right - 9, whole.bottom - 15}, c_red}})
            EXPECT_EQ(SeenAt(popup, at), color) << at.x;
        hand::Key(VK_ESCAPE);
    });
    // The owner is the window made above and not the dialog, because the messages to measure and
    // draw go to the owner.
    TrackPopupMenu(menu, 0, 300, 300, 0, window, nullptr);
    hand::Settle();
    Facette_Menu_EnableSkin(FALSE);
    Facette_Menu_SetCurrentSkin("menu");
    // Takes the submenu appended above with it.
    DestroyMenu(menu);
    DestroyWindow(window);
}

TEST_F(Skinned, ChildrenWithALayoutFollowTheFrame) {
    const HWND child = Add("Static", SS_GRAYRECT);
    // Negative numbers count from the far edge, and so does zero for right and bottom. The window
    // of 402 x 333 has a client area of 400 x 300: 400 - 100 = 300 on the left, 400 on the right
    // and 300 - 10 = 290 below.
    Facette_SetLayoutWindowPos(child, -100, 10, 0, -10);
    SetWindowPos(m_dialog, nullptr, 0, 0, 402, 333, SWP_NOMOVE | SWP_NOZORDER);
    const RECT place = RectIn(child, m_dialog), wanted{300, 10, 400, 290};
    EXPECT_TRUE(EqualRect(&place, &wanted));
}

TEST_F(Skinned, AChildWithALayoutOfZerosFillsTheFrame) {
    const HWND child = Add("Static", SS_GRAYRECT);
    Facette_SetLayoutWindowPos(child, 0, 0, 0, 0);
    // Two widths, so that a child filled just once, when its layout was set, does not pass.
    for (const int width : {402, 502}) {
        SetWindowPos(m_dialog, nullptr, 0, 0, width, 333, SWP_NOMOVE | SWP_NOZORDER);
        const RECT place = RectIn(child, m_dialog), wanted = ClientOf(m_dialog);
        EXPECT_TRUE(EqualRect(&place, &wanted)) << width;
    }
}

// Two kinds of place are told apart. The one that came with a look goes when the look changes, so
// the button stays where the program moved it, at 70. One set by the program outlasts the change
// and is applied again with the next look, which takes the button back to 10.
TEST_F(Skinned, AControlLeavesThePlaceOfItsLookWithThatLook) {
    AddLooks(R"(<item class="button" id="placed" left="30" top="40" width="50" height="20"/>
        <item class="button" id="free"/>)");
    const HWND button = Add("Button", 0, 100, {20, 20, 200, 140}, "placed");
    const auto left = [&] { return RectIn(button, m_dialog).left; };
    EXPECT_EQ(left(), 30);
    MoveWindow(button, 70, 70, 50, 20, TRUE);
    Facette_SubclassWindow(button, "free");
    EXPECT_EQ(left(), 70);
    Facette_SetLayoutWindowPos(button, 10, 10, 0, 0);
    MoveWindow(button, 70, 70, 50, 20, TRUE);
    Facette_SubclassWindow(button, "button");
    EXPECT_EQ(left(), 10);
}

TEST_F(Skinned, AShadowFollowsItsFrameAndGoesWithIt) {
    // Counted before the shadow exists, so that the last line can tell whether its window is gone.
    const int before = hand::CountObjects().windows;
    ASSERT_TRUE(Facette_EnableAero(m_dialog, TRUE));
    MoveWindow(m_dialog, 300, 200, 400, 300, TRUE);
    // The shadow is a top-level window of class "Static", which reaches 8 pixels beyond the frame
    // on each side: 300 - 8 = 292 on the left and 300 + 400 + 8 = 708 on the right.
    const RECT place = RectIn(FindWindow("Static", nullptr), nullptr), wanted{292, 192, 708, 508};
    EXPECT_TRUE(EqualRect(&place, &wanted));
    Facette_UnsubclassWindow(m_dialog);
    EXPECT_EQ(hand::CountObjects().windows, before);
}

TEST_F(Skinned, AShadowGoesOnWhereTheFramesCornerIsCut) {
    AddLooks(R"x(<item class="window" id="cut"><background picFile="strip" frameStyle="framebitmapround"
        borderOffset="(1,1,1,1)"/></item><item class="window" id="bare"/>)x");
    ASSERT_TRUE(Facette_SubclassWindow(m_dialog, "bare"));
    // This look has no background picture, and the shadow is refused.
    EXPECT_FALSE(Facette_EnableAero(m_dialog, TRUE));
    ASSERT_TRUE(Facette_SubclassWindow(m_dialog, "cut"));
    ASSERT_TRUE(Facette_EnableAero(m_dialog, TRUE));
    const HWND shadow = FindWindow("Static", nullptr);
    const HRGN shape = CreateRectRgn(0, 0, 0, 0);
    GetWindowRgn(shadow, shape);
    // With a margin of 8, the place (8, 8) of the shadow lies under the frame's corner pixel,
    // which is cut away. The shadow has to cover it and be painted there, while (9, 9) is under
    // the frame proper and stays out of its shape.
    EXPECT_TRUE(PtInRegion(shape, 8, 8));
    EXPECT_FALSE(PtInRegion(shape, 9, 9));
    EXPECT_GT(hand::Picture(shadow)->Row(8)[8] >> 24, 0u);
    DeleteObject(shape);
}

// The procedure that was there before CountTexts. Both are globals because a window procedure has
// no object to keep them in.
WNDPROC g_below = nullptr;
int g_texts = 0;

LRESULT CountTexts(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    g_texts += message == WM_SETTEXT;
    return CallWindowProc(g_below, window, message, wParam, lParam);
}

TEST_F(Skinned, ALaterSubclassGoesUnderTheSkinAndOutlivesIt) {
    const HWND button = Add("Button", 0, IDOK);
    // Done after Add, so the skin is already in place when the program subclasses the button.
    g_below = reinterpret_cast<WNDPROC>(SetWindowLong(button, GWL_WNDPROC, reinterpret_cast<LONG_PTR>(CountTexts)));
    // The program has to read back the procedure it set, though the skin still stands above it.
    EXPECT_EQ(GetWindowLong(button, GWL_WNDPROC), reinterpret_cast<LONG_PTR>(CountTexts));
    Facette_LoadSkinResourceFromFolder(c_skinFolder);
    UnstallFacette();  // another module's end
    // Moves the pointer off the button, whose colour could otherwise be that of a hovered one.
    hand::MoveTo(m_dialog, {5, 5});
    EXPECT_EQ(Pixel(button, 10, 10), c_accent);
    // The second load is taken back first, and the skin stays; this call takes back the one from
    // SetUp, and the skin goes. TearDown's own call then finds no load left.
    UnstallFacette();
    EXPECT_NE(Pixel(button, 10, 10), c_accent);
    g_texts = 0;
    SetWindowText(button, "好");
    // The program's procedure is still in the chain and sees the text exactly once.
    EXPECT_EQ(g_texts, 1);
}

TEST_F(Skinned, TheHookSkinsWindowsAsTheyAreMade) {
    ASSERT_TRUE(Facette_EnableHookSkin(TRUE));
    EXPECT_FALSE(Facette_Init(m_dialog, TRUE));
    EXPECT_EQ(Facette_GetLastError(), 4);
    // Made directly and not with Add, which would skin it by itself and hide whether the hook did.
    const HWND button = CreateWindow("Button", "", WS_CHILD | WS_VISIBLE, 20, 20, 80, 30, m_dialog,
                                     reinterpret_cast<HMENU>(1), nullptr, nullptr);
    hand::MoveTo(m_dialog, {5, 5});
    EXPECT_EQ(Pixel(button, 10, 10), c_accent);
}

TEST_F(Skinned, AWindowOfAnotherThreadIsSkinnedAndFreedThere) {
    // Written by the owner's thread and read by this one.
    std::atomic<HWND> window{nullptr};
    std::thread owner([&] {
        window = CreateWindow("Static", "", WS_POPUP | WS_CAPTION, 0, 0, 200, 100, nullptr, nullptr, nullptr, nullptr);
        // The window's thread has to keep handling messages while this one skins it. WM_USER ends
        // the loop, and the window is then destroyed here, because only the thread that made a
        // window can destroy it.
        for (MSG message; GetMessage(&message, nullptr, 0, 0) > 0 && message.message != WM_USER;)
            DispatchMessage(&message);
        DestroyWindow(window);
    });
    hand::WaitUntil([&] { return window != nullptr; }, 20000);
    // These checks let the test go on when they fail. Leaving before the join would destroy a
    // running thread object and end the whole program.
    EXPECT_TRUE(Facette_SubclassWindowEx(window, 1000, "window"));
    EXPECT_FALSE(IsFramePainted(window));
    UnstallFacette();
    EXPECT_TRUE(IsFramePainted(window));
    PostMessage(window, WM_USER, 0, 0);
    owner.join();
}

}  // namespace
