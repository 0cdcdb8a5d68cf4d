#include <gmock/gmock.h>

#include <cstdlib>
#include <filesystem>

#include "BuildFolders.h"
#include "app/QXParam.h"
#include "app/tests/StandInMainWnd.h"
#include "bars/ToolBar.h"
#include "bars/left/DlgUserInfo.h"
#include "bars/menu/MenuFrame.h"
#include "bars/menu/Services.h"
#include "bars/toolbar/DlgToolBar.h"
#include "config/MenuBar.h"
#include "config/Miscellany.h"
#include "config/QuoteConfig.h"
#include "config/QuoteSys.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/tests/StandIn.h"
#include "platform/system/Files.h"
#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"

extern "C" IBizWindow* GetEntityInstance(const char* name, HWND parent);
extern "C" void* GetServiceObject(const char* name, void*);
extern "C" void OnMenuMessage(const char* name, const char* parameter);

namespace {

// The raw string needs its own delimiter, because the captions contain a closing bracket followed
// by a quote, which would end a plain one. Of the five entries in the tools menu the tests expect
// three to be left: the status bar, the greyed one and the sub-menu.
constexpr char c_menus[] = R"xml(<root><MainMenu>
    <Menu caption="报价(&amp;Q)">
      <Item caption="沪深A股" action="Panelox.Sort" extra="61"/>
      <Item caption="独立交易" action="Utilane.dynamic"/></Menu>
    <Menu caption="工具(&amp;O)">
      <Item caption="状态栏" action="Navrail.StatusBar"/>
      <Item caption="没有的页面" action="Panelox.FakeToolBar" extra="pricebook"/>
      <Item caption="灰" action="Panelox.Grey" enable="false"/>
      <Item caption="别的版本" action="Panelox.Other" grant="OTHER"/>
      <Item caption="更多"><Item caption="记事" action="Utilane.Memo" extra="x"/></Item></Menu>
    <Menu caption="网页(&amp;W)"><Item caption="首页" action="openQuoteBrowser.home"/></Menu>
  </MainMenu><MenuButtons><Item id="4" caption="工具栏" img="menu_bar_item_normal.png"
    imgOver="menu_bar_item_over.png" imgDown="menu_bar_item_down.png"/><Item id="7" caption="资讯"
    img="menu_bar_item_normal.png" imgOver="menu_bar_item_over.png" imgDown="menu_bar_item_down.png"/>
  </MenuButtons></root>)xml";

enum { QUOTES, TOOLS, PAGES };
constexpr int c_width = 700;
constexpr int c_buttonWidth = 28;
constexpr CPoint c_empty(350, 15);  // neither menu nor button

// The bar in a frame of its own, with the real settings. One installation for the process: modules keep what they read.
class MenuBar : public testing::Test {
protected:
    static void SetUpTestSuite() {
        static TemporaryInstallation& installation = *new TemporaryInstallation;
        std::atexit([] { installation.~TemporaryInstallation(); });
        setenv("VELMORA_BIN", VELMORA_INSTALLATION "/bin", 1);
        setenv("XDG_CONFIG_HOME", installation.Folder().c_str(), 1);
        std::filesystem::create_symlink(VELMORA_SOURCE_DIR "/install/skin", installation.Folder() + "/skin");
        files::Write("system/lmrconfig/MenuBar.xml", c_menus);
        // The server has to run before Url.xml is written, since its address goes into that file
        // as Base. Both have to be there before the first fixture loads the settings, which are
        // not read anew for later tests.
        s_server = new StandInWebServer(Answer);
        files::Write("system/lmrconfig/Url.xml", "<Url><API><Base url='" + s_server->Address("") +
                                                     "'/><LoginUrl url='{Base}/login'/><USERINFOURL url='{Base}/info'/>"
                                                     "</API></Url>");
        files::Write("public/layout/diagram/DiagramLayout_TESMIR.xml",
                     "<root><default><Public><QuoteBrowser><DiagramLayout/></QuoteBrowser></Public></default></root>");
    }

    // The user "red" has a red picture, the others have none.
    static StandInWebServer::Answer Answer(WebRequest request) {
        // The login body decides the user, and the token handed out is the same word, so /info can
        // tell the account by its token header alone.
        if (request.path == "/login") {
            const std::string user = request.body.find("red") == std::string::npos ? "other" : "red";
            return {R"({"code":0,"data":{"userId":")" + user + R"(","token":")" + user + R"("}})"};
        }
        if (request.path == "/info") {
            const bool hasPicture = s_hasPicture && request.headers["token"] == "red";
            return {R"({"code":0,"data":{"headPic":")" + (hasPicture ? s_server->Address("/red.png") : "") + R"("}})"};
        }
        const gdi::PixelsPtr red = gdi::MakePixels(8, 8);
        for (int at = 0; at < 64; ++at)
            red->Row(at / 8)[at % 8] = 0xFFFF0000;
        std::string picture;
        CxImage::FromPixels(red, true).Encode(picture, CXIMAGE_FORMAT_PNG);
        return {picture};
    }

    MenuBar() {
        frame.CreateEx(0, AfxRegisterWndClass(CS_DBLCLKS), "frame", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN,
                       CRect(CPoint(100, 100), CSize(c_width, 300)), nullptr, 0);
        program.window = frame;
        IModulePluginMgr::getInstance()->SetMainWnd(&program);
        IBizWindow* strip = GetEntityInstance("WndMenuFrame", frame);
        ::MoveWindow(strip->GetHwnd(), 0, 0, c_width, CDlgMenuBar::c_height, TRUE);
        strip->Init(&program, &program, &params);
        bar = CDlgMenuFrame::GetLive()->GetMenuBar()->m_hWnd;
        CPtrArray tops;
        services::Settings()->GetMenuBar()->GetMainMenu(&tops);
        for (int i = 0; i < tops.GetSize(); ++i)
            menus.push_back(static_cast<CMenuTopButton*>(tops[i])->menu);
        // Notes from start-up are thrown away, so a test sees just what it causes itself.
        hand::Settle();
        program.TakeNotes();
    }
    ~MenuBar() override {
        if (const char* folder = getenv("PICTURES"); folder && IsWindow(bar))
            hand::SavePicture(frame, std::string(folder) + "/" +
                                         testing::UnitTest::GetInstance()->current_test_info()->name() + ".png");
        // The menu frame must be gone with its parent window, or the next fixture would find the
        // old one through GetLive. The main window is unregistered because program dies with this
        // fixture.
        frame.DestroyWindow();
        hand::Settle();
        EXPECT_EQ(CDlgMenuFrame::GetLive(), nullptr);
        IModulePluginMgr::getInstance()->SetMainWnd(nullptr);
    }

    // Opens a menu by its letter; what the steps choose.
    std::string ByKeys(int letter, std::function<void()> steps) {
        // Meanwhile is arranged before the key is sent, because Alt and the letter start a menu
        // loop that lasts until the menu closes. Alt is released first, so that the steps' keys
        // count as plain ones. For example 'Q' with Down and Return gives "Panelox.Sort 61; ",
        // while steps that end with Escape and choose nothing give an empty text.
        hand::Meanwhile([this, steps = std::move(steps)] {
            hand::KeyUp(VK_MENU);
            steps();
            ::PostMessage(bar, WM_CANCELMODE, 0, 0);  // or a failed test would hang
        });
        hand::Key(letter, hand::c_alt);
        hand::Settle();
        return program.TakeNotes();
    }
    static void Press(std::initializer_list<int> keys) {
        for (int key : keys)
            hand::Key(key);
    }
    // Of an open menu's item, on the screen; empty while it is closed.
    CRect Place(HMENU menu, int item) const {
        CRect rect;
        CallOnThreadOf(bar, [&] { GetMenuItemRect(bar, menu, item, &rect); });
        return rect;
    }
    // Judged by the first entry, so the menu must have at least one.
    bool IsOpen(int menu) const { return !Place(menus[menu], 0).IsRectEmpty(); }
    bool Opens(int menu) const {
        return hand::WaitUntil([&] { return IsOpen(menu); });
    }
    // Where the caption stands, learnt from its open menu.
    CPoint Caption(int menu, int letter) {
        // The popup's left edge is taken as the caption's: with the first item at x 40 in the
        // frame the result is (55, 15). The strip starts at the frame's corner, so the tests use
        // the point for bar as well.
        CRect item;
        ByKeys(letter, [&] {
            EXPECT_TRUE(Opens(menu));
            item = Place(menus[menu], 0);
            Press({VK_ESCAPE});
        });
        frame.ScreenToClient(&item);
        return CPoint(item.left + 15, 15);
    }
    // Counts from the right edge: 0 is centred at 700 - 8 - 14 = 678, 1 at 650, 2 at 622 and 3 at
    // 594. The tests use 0 to close, 1 to maximise or restore and 2 to minimise.
    static CPoint WindowButton(int fromRight) {
        return CPoint(c_width - 8 - c_buttonWidth / 2 - fromRight * c_buttonWidth, 15);
    }

    static inline StandInWebServer* s_server;
    static inline std::atomic<bool> s_hasPicture = true;
    // Declared before frame so that it is destroyed after it.
    StandInMainWnd program;
    CQXParam params;
    CWnd frame;
    HWND bar = nullptr;
    std::vector<HMENU> menus;
};

TEST_F(MenuBar, KeysOpenWalkAndChoose) {
    EXPECT_EQ(ByKeys('Q', [] { Press({VK_DOWN, VK_RETURN}); }), "Panelox.Sort 61; ");
    EXPECT_EQ(ByKeys('Q',
                     [] {
                         Press({VK_RIGHT, VK_RIGHT, VK_RIGHT, VK_DOWN, VK_RETURN});
                     }),
              "Panelox.Sort 61; ")
        << "round to the first menu";
    EXPECT_EQ(ByKeys('Q',
                     [] {
                         Press({VK_LEFT, VK_DOWN, VK_RETURN});
                     }),
              "openQuoteBrowser.home ; ")
        << "back to the last one";
    EXPECT_EQ(ByKeys('O',
                     [] {
                         // Up with nothing selected lands on the last entry, the sub-menu. Right
                         // enters it, Left leaves it, and the second Right enters it again with
                         // its only entry ready for Return.
                         Press({VK_UP, VK_RIGHT, VK_LEFT, VK_RIGHT, VK_RETURN});
                     }),
              "Utilane.Memo x; ")
        << "in and out of a sub-menu";
    EXPECT_EQ(ByKeys('O',
                     [this] {
                         // The second Down stops on the greyed entry, which takes the selection
                         // but not the Return, so the menu stays open until Escape.
                         Press({VK_DOWN, VK_DOWN, VK_RETURN});
                         EXPECT_TRUE(IsOpen(TOOLS)) << "a greyed entry does nothing";
                         Press({VK_ESCAPE});
                         EXPECT_FALSE(IsOpen(TOOLS));
                     }),
              "");
    hand::Key('Q', hand::c_alt | MK_SHIFT);
    hand::Key('Q');
    EXPECT_FALSE(IsOpen(QUOTES));
}

TEST_F(MenuBar, MouseOpensWalksAndChooses) {
    const CPoint quotes = Caption(QUOTES, 'Q'), tools = Caption(TOOLS, 'O');
    hand::Meanwhile([&] {
        EXPECT_TRUE(Opens(QUOTES));
        hand::MoveTo(bar, tools);
        EXPECT_TRUE(Opens(TOOLS));
        EXPECT_FALSE(IsOpen(QUOTES));
        hand::MoveTo(bar, quotes);
        EXPECT_TRUE(Opens(QUOTES));
        hand::ClickScreen(Place(menus[QUOTES], 0).CenterPoint());
    });
    hand::Click(bar, quotes);
    EXPECT_EQ(program.TakeNotes(), "panel quote_f10_browse 3; Panelox.Sort 61; ");

    hand::Meanwhile([&] {
        EXPECT_TRUE(Opens(QUOTES));
        Press({VK_LEFT, VK_DOWN, VK_RETURN});
    });
    hand::Click(bar, quotes);
    EXPECT_EQ(program.TakeNotes(), "post 1004 toolbar_id=openQuoteBrowser toolbar_option=home; ");

    hand::Meanwhile([&] {
        EXPECT_TRUE(Opens(TOOLS));
        hand::Click(bar, c_empty);
    });
    hand::Click(bar, tools);
    EXPECT_FALSE(IsOpen(TOOLS));
    EXPECT_EQ(program.TakeNotes(), "");
}

TEST_F(MenuBar, AMenuThatLiesOverTheCaptionsHasTheMouse) {
    const CPoint quotes = Caption(QUOTES, 'Q'), tools = Caption(TOOLS, 'O');
    // With just 40 pixels of screen below the frame's top, the menu has no room under the captions
    // and comes to lie over them. The point of the tools caption then belongs to the menu, and
    // moving there must not switch.
    frame.SetWindowPos(nullptr, 100, GetSystemMetrics(SM_CYSCREEN) - 40, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    hand::Meanwhile([&] {
        EXPECT_TRUE(Opens(QUOTES));
        hand::MoveTo(bar, tools);
        hand::Settle();
        EXPECT_TRUE(IsOpen(QUOTES));
        EXPECT_FALSE(IsOpen(TOOLS));
        Press({VK_ESCAPE});
        ::PostMessage(bar, WM_CANCELMODE, 0, 0);  // or a failed test would hang
    });
    hand::Click(bar, quotes);
}

TEST_F(MenuBar, ArrowsLeaveAMenuOnlyFromItsOutermostColumns) {
    // MF_MENUBREAK starts a second column. In the first run Right and Left just move between the
    // two columns; in the second run the second Right leaves the outer column for the tools menu
    // and the third reaches the pages.
    AppendMenu(menus[QUOTES], MF_MENUBREAK, 9999, "另一列");
    EXPECT_EQ(ByKeys('Q', [] { Press({VK_DOWN, VK_RIGHT, VK_LEFT, VK_RETURN}); }), "Panelox.Sort 61; ");
    EXPECT_EQ(ByKeys('Q',
                     [] {
                         Press({VK_DOWN, VK_RIGHT, VK_RIGHT, VK_RIGHT, VK_DOWN, VK_RETURN});
                     }),
              "openQuoteBrowser.home ; ");
    // The menu comes from settings that the whole process shares, so the extra entry must go
    // before the next test.
    DeleteMenu(menus[QUOTES], 9999, MF_BYCOMMAND);
}

TEST_F(MenuBar, TicksShowTheLiveState) {
    for (bool shown : {true, false}) {
        program.panelsVisible = shown;
        ByKeys('O', [&] {
            EXPECT_TRUE(Opens(TOOLS));
            EXPECT_EQ(GetMenuState(menus[TOOLS], 0, MF_BYPOSITION) & MF_CHECKED, shown ? MF_CHECKED : 0u);
            Press({VK_ESCAPE});
        });
    }
    EXPECT_EQ(GetMenuItemCount(menus[TOOLS]), 3) << "entries of other editions are not there";
    auto* marks = static_cast<IMenuBar*>(GetServiceObject("MenuBar", nullptr));
    // Setting the mark returns 1 when it changes something and 0 when it is set already. The whole
    // state is compared afterwards, so another flag, such as greyed, would fail too.
    EXPECT_EQ(marks->SetItemState("Utilane.Memo", 1, "x"), 1);
    EXPECT_EQ(marks->SetItemState("Utilane.Memo", 1, "x"), 0);
    EXPECT_EQ(marks->GetItemState("Utilane.Memo", "x"), 1);
    EXPECT_EQ(GetMenuState(GetSubMenu(menus[TOOLS], 2), 0, MF_BYPOSITION), UINT(MF_CHECKED));
}

TEST_F(MenuBar, ItsEntryHidesTheStatusBarAndShowsItAgainAlsoForTheNextStart) {
    const CPoint tools = Caption(TOOLS, 'O');
    for (const bool isShown : {true, false}) {
        // panelsVisible decides which way the entry works: true leads to hiding, with 9 and then 3
        // in the notes, and false to showing, with 8 and then 1. The stored setting must end up
        // the opposite each time.
        program.panelsVisible = isShown;
        hand::Meanwhile([&] {
            EXPECT_TRUE(Opens(TOOLS));
            hand::ClickScreen(Place(menus[TOOLS], 0).CenterPoint());
        });
        hand::Click(bar, tools);
        OnMenuMessage("Navrail.StatusBar", "");  // as the main window does then
        EXPECT_EQ(program.TakeNotes(), isShown ? "panel quote_f10_browse 9; Navrail.StatusBar ; panel status_bar 3; "
                                               : "panel quote_f10_browse 8; Navrail.StatusBar ; panel status_bar 1; ");
        EXPECT_EQ(services::Settings()->GetQuoteSys()->GetStatusBarShow(), !isShown);
    }
    EXPECT_EQ(ByKeys('O', [] { Press({VK_DOWN, VK_RETURN}); }), "panel quote_f10_browse 8; Navrail.StatusBar ; ");
}

TEST_F(MenuBar, ListsFollowTheSettings) {
    IQxMiscellany* settings = services::Settings()->GetMiscellany();
    const auto set = [&](std::initializer_list<const char*> programs) {
        CStringArray names, paths;
        CUIntArray cells;
        for (const char* name : programs) {
            names.Add(name);
            paths.Add("p");
            cells.Add(7);
        }
        settings->SetIndependentTradeList(1, names, paths, cells);
    };
    set({"甲", "乙"});
    EXPECT_EQ(ByKeys('Q',
                     [] {
                         // No message announces the new list, so opening the menu has to bring it
                         // in. Up reaches the last entry, Right enters its sub-menu on the first
                         // program and Down takes the second.
                         Press({VK_UP, VK_RIGHT, VK_DOWN, VK_RETURN});
                     }),
              "Utilane.OpenTrade 1@@@乙@@@p@@@cellid=7; ");
    set({});
    // Here the menu stays closed, so message 1005 alone has to empty the sub-menu.
    CLinkageParam changed(1005);
    CDlgMenuFrame::GetLive()->OnLinkageMsg(&changed);
    EXPECT_EQ(GetMenuItemCount(GetSubMenu(menus[QUOTES], 1)), 0);
}

TEST_F(MenuBar, IsTheCaptionOfTheMainWindow) {
    CRect before, after;
    frame.GetWindowRect(&before);
    hand::Drag(bar, c_empty, c_empty + CPoint(40, 25));
    frame.GetWindowRect(&after);
    EXPECT_EQ(after, before + CPoint(40, 25));

    hand::DoubleClick(bar, c_empty);
    EXPECT_TRUE(frame.IsZoomed());
    hand::DoubleClick(bar, c_empty);
    EXPECT_FALSE(frame.IsZoomed());
    hand::Click(bar, WindowButton(1));
    EXPECT_TRUE(frame.IsZoomed());
    hand::Click(bar, WindowButton(1));
    EXPECT_FALSE(frame.IsZoomed());
    hand::Click(bar, WindowButton(2));
    EXPECT_TRUE(frame.IsIconic());
    frame.ShowWindow(SW_RESTORE);
    // A press and a release on different places must not count as a click. The closing click comes
    // last because it destroys bar.
    hand::Press(bar, WindowButton(0));
    hand::Release(bar, c_empty);
    EXPECT_TRUE(IsWindow(bar)) << "released beside the button";
    hand::Click(bar, WindowButton(0));
    EXPECT_FALSE(IsWindow(bar));
}

TEST_F(MenuBar, AButtonHidesAndShowsTheToolBar) {
    auto* toolBar = static_cast<IToolBar*>(GetServiceObject("ToolBar", nullptr));
    // The loop starts by hiding, so it needs a visible tool bar; its second round leaves it
    // visible for the tests that follow.
    ASSERT_TRUE(toolBar->IsToolBarShown());
    for (const bool shown : {false, true}) {
        hand::Click(bar, CPoint(WindowButton(3).x - 50, 15));
        EXPECT_EQ(toolBar->IsToolBarShown(), shown);
        EXPECT_EQ(program.TakeNotes(), shown ? "panel quote_f10_browse 6; " : "panel quote_f10_browse 7; ");
    }
}

TEST_F(MenuBar, AToolBarThatHidesByItselfGoesWithTheWindowAndWithThePointer) {
    // A tool bar that hides by itself comes out as a window of its own over the frame, so the root
    // window at a point just under the bar, near the right edge, tells whether it is there.
    const auto shown = [this] {
        CPoint below(c_width - 10, CDlgMenuBar::c_height + 20);
        frame.ClientToScreen(&below);
        return GetAncestor(::WindowFromPoint(below), GA_ROOT);
    };
    CDlgMenuFrame::GetLive()->ToggleAutoHide();
    hand::MoveTo(bar, c_empty);
    EXPECT_TRUE(hand::WaitUntil([&] { return shown() != frame.m_hWnd; }));
    const HWND toolBar = shown();
    hand::Click(bar, c_empty + CPoint(30, 0));
    EXPECT_TRUE(IsWindowVisible(toolBar)) << "nothing has moved";
    hand::Drag(bar, c_empty, c_empty + CPoint(40, 25));
    // After the move the tool bar is hidden, and the next pointer movement must bring it out at
    // the new place, which shown() checks by position.
    static_cast<IToolBar*>(GetServiceObject("ToolBar", nullptr))->RefreshButtons();  // as the main window does then
    EXPECT_FALSE(IsWindowVisible(toolBar));
    hand::MoveTo(bar, c_empty + CPoint(1, 0));
    EXPECT_TRUE(hand::WaitUntil([&] { return shown() == toolBar; })) << "it stayed behind";
    hand::Click(bar, WindowButton(2));
    frame.ShowWindow(SW_RESTORE);
    hand::Settle();
    EXPECT_FALSE(IsWindowVisible(toolBar));

    hand::MoveTo(bar, c_empty);
    EXPECT_TRUE(hand::WaitUntil([&] { return IsWindowVisible(toolBar); }));
    frame.ShowWindow(SW_MINIMIZE);  // as the desktop does
    SetCursorPos(0, 0);
    hand::Settle();
    frame.ShowWindow(SW_RESTORE);
    hand::Settle();
    EXPECT_FALSE(IsWindowVisible(toolBar)) << "the pointer is elsewhere";

    hand::MoveTo(bar, c_empty);
    EXPECT_TRUE(hand::WaitUntil([&] { return IsWindowVisible(toolBar); }));
    ByKeys('Q', [&] {
        EXPECT_TRUE(Opens(QUOTES));
        SetCursorPos(0, 0);  // nobody tells of it
        // The open menu keeps the tool bar out even though the timers run on. Once ByKeys has
        // closed the menu, the same step of 1000 hides it.
        hand::StepTimers(1000);
        EXPECT_TRUE(IsWindowVisible(toolBar)) << "under its menu";
    });
    hand::StepTimers(1000);
    EXPECT_FALSE(IsWindowVisible(toolBar));
    // The timers are let go and the hiding is switched back, since later tests share the settings.
    hand::ReleaseTimers();
    CDlgMenuFrame::GetLive()->ToggleAutoHide();
}

TEST_F(MenuBar, AnAccountSeesNobodyElsesPicture) {
    const auto sees = [this](const char* account, bool red) {
        ILoginAccount::instance()->Login(account, "x", nullptr, nullptr);
        CDlgUserInfo panel;
        panel.Create(&frame);
        panel.SetWindowPos(nullptr, 0, 100, 160, 150, SWP_NOZORDER | SWP_SHOWWINDOW);
        return hand::WaitUntil([&] { return (hand::PixelAt(panel, {79, 20}) == RGB(255, 0, 0)) == red; });
    };
    EXPECT_TRUE(sees("red", true));
    EXPECT_TRUE(sees("other", false));
    s_hasPicture = false;
    EXPECT_TRUE(sees("red", false)) << "it was taken back";
}

TEST_F(MenuBar, AButtonHidesAndShowsTheInformation) {
    for (const bool isShown : {true, false}) {
        program.panelsVisible = isShown;
        hand::Click(bar, CPoint(WindowButton(3).x - 126, 15));
        EXPECT_THAT(program.TakeNotes(),
                    testing::EndsWith(isShown ? "panel information 3; " : "panel information 1; "));
    }
}

TEST_F(MenuBar, ANumberShowsItsPageOfATooNarrowToolBar) {
    CDlgToolBar strip;
    strip.Create(&frame);
    strip.MoveWindow(0, 100, 220, 57);
    strip.ShowWindow(SW_SHOW);
    // Four buttons in four groups are too many for 220 pixels. The lower number at the right edge
    // leads to a page starting with 3, the upper one back to the page starting with 1.
    for (const int number : {1, 2, 3, 4}) {
        CToolBarButton record;
        record.caption = record.option = std::to_string(number);
        record.action = "Panelox.Sort";
        record.group = number;
        strip.AddButton(record);
    }
    strip.Relayout();
    for (const auto& [y, first] : {std::pair(38, "3"), {18, "1"}}) {
        hand::Click(strip, CPoint(210, y));
        hand::Click(strip, CPoint(20, 14));
        EXPECT_EQ(program.TakeNotes(), std::string("Panelox.Sort ") + first + "; ");
    }
    strip.DestroyWindow();
}

TEST_F(MenuBar, MainWindowClosesUnderAnOpenMenu) {
    ByKeys('O', [this] {
        // The close arrives inside the menu's own loop, which has to end before ByKeys can return.
        EXPECT_TRUE(Opens(TOOLS));
        ::PostMessage(frame, WM_CLOSE, 0, 0);
    });
    EXPECT_FALSE(IsWindow(bar));
}

}  // namespace
