/*
 * Drives the main window through its own calls and through simulated mouse and keys, then checks
 * text, place and visibility of the windows. The module's windows write what they last heard into
 * their text: "layout 1 1" is the notice NOTICE_ACTIVE with value 1, and "linkage WndOne 7" is a
 * message with its sender and value. Most steps need hand::Settle before a check, so that pending
 * work is done. Where a call blocks in a dialog or menu, hand::Meanwhile is given beforehand what
 * shall happen during it.
 */
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <filesystem>
#include <thread>

#include "app/BizWindowContext.h"
#include "app/HotKeyManager.h"
#include "app/ObjectManager.h"
#include "app/PanelHost.h"
#include "app/RestartDue.h"
#include "app/SystemDocuments.h"
#include "app/WaitingAd.h"
#include "app/tests/FrameFixture.h"
#include "outside/sharedon/LinkageParam.h"
#include "outside/sharedon/TimeLimits.h"
#include "outside/sharedon/XmlHelper.h"
#include "platform/display/Requests.h"
#include "platform/mfc/DockablePane.h"
#include "platform/system/Paths.h"

using testing::HasSubstr;

// A window that hears messages without a layout of its own.
struct Stranger : IBizWindow {
    // Borrowed from a module window, whose text then shows what this listener was sent.
    HWND window = nullptr;
    HWND GetHwnd() override { return window; }
    int Init(IMainWnd*, ILayoutPanel*, IQXParam*) override { return 1; }
    ILayoutPanel* GetLayoutPanel() override { return nullptr; }
};

// The heights and widths come from the fixture: "top" is 31 high, so the page starts at 31, and
// the left cell of "Split" is 120 wide.
TEST_F(FrameTest, APageShowsItsLayoutAndItsWindowsTalk) {
    Open("top");
    Open("page");
    EXPECT_EQ(Place("top").Height(), 31);
    EXPECT_EQ(Place("page").top, 31);
    const HWND page = frame->FindWindowByName("page")->m_hWnd;
    const HWND first = Find(page, "layout 1 1");  // the last thing that the opening says
    ASSERT_TRUE(first);
    EXPECT_EQ(Place(first).Width(), 120);

    hand::Click(first, {10, 40});
    // The click makes the window send a linkage message. The sender hears it too, and so does a
    // window in another panel.
    EXPECT_EQ(Says(first), "linkage WndOne 7");
    EXPECT_TRUE(Find(frame->FindWindowByName("top")->m_hWnd, "linkage WndOne 7"));

    // Behind the second tab stands the third window.
    hand::Click(page, {180, 12});
    // The window whose tab is now in front was told 1, and the one it covers was told 0.
    EXPECT_TRUE(Find(page, "layout 1 1"));
    EXPECT_TRUE(Find(page, "layout 1 0"));
}

TEST_F(FrameTest, AHiddenPageComesBackAsItWas) {
    Open("page");
    const HWND first = Find(frame->FindWindowByName("page")->m_hWnd, "layout 1 1");
    Open("other");
    EXPECT_TRUE(frame->IsPanelActive("other", ""));
    EXPECT_FALSE(frame->IsPanelActive("page", ""));
    // Mode 3 hides a panel. With "other" gone, the page shown before it must take its place.
    EXPECT_EQ(frame->ShowPanel("other", 3, ""), 1);
    hand::Settle();
    EXPECT_TRUE(frame->IsPanelActive("page", ""));
    EXPECT_FALSE(frame->IsPanelVisible("other", ""));
    EXPECT_EQ(frame->ShowPanel("page", 3, ""), 1);
    Open("page");
    // The same window handle as before: hiding keeps the windows of a page, and opening it again
    // does not build new ones.
    EXPECT_TRUE(::IsWindowVisible(first));

    // Closing, unlike hiding, destroys the windows. A second close finds nothing and answers
    // false.
    EXPECT_TRUE(frame->ClosePanel("page", ""));
    hand::Settle();
    EXPECT_FALSE(::IsWindow(first));
    EXPECT_FALSE(frame->IsPanelCreated("page", ""));
    EXPECT_FALSE(frame->ClosePanel("page", ""));
    EXPECT_EQ(frame->ShowPanel("page", 3, ""), 0) << "nothing is built only to be hidden";
    EXPECT_FALSE(frame->IsPanelCreated("page", ""));
}

TEST_F(FrameTest, AfterTheWebSitesThePageBeforeComesBack) {
    // The last panel is opened twice on purpose. If the repeat were noted as its own predecessor,
    // hiding it would not lead back to "quote_diagram".
    for (const char* panel : {"other", "quote_diagram", "quote_site_browse", "quote_site_browse"})
        Open(panel);
    EXPECT_FALSE(frame->IsPanelVisible("quote_diagram", ""));
    frame->ShowPanel("quote_site_browse", 3, "");
    hand::Settle();
    EXPECT_TRUE(frame->IsPanelActive("quote_diagram", ""));
    // Find answers null if no window says this, and the text of a null window is empty, so the
    // comparison then fails.
    EXPECT_EQ(Says(Find(frame->FindWindowByName("quote_diagram")->m_hWnd, "layout 1 1")), "layout 1 1");
    // One step further back: the chain was "other", "quote_diagram", "quote_site_browse".
    frame->ShowPanel("quote_diagram", 3, "");
    EXPECT_TRUE(frame->IsPanelActive("other", ""));
}

TEST_F(FrameTest, APanelMovesWithItsLivingWindows) {
    Open("page");
    // This handle is kept through all the moves below. It stays valid only if the panel takes its
    // windows along instead of making them anew.
    const HWND first = Find(frame->FindWindowByName("page")->m_hWnd, "layout 1 1");
    ASSERT_TRUE(first);

    // Mode 2 docks the panel by its OtherPosition "L", whose size is 200,100, hence the width of
    // 200.
    EXPECT_EQ(frame->ShowPanel("page", 2, ""), 1);
    hand::Settle();
    EXPECT_EQ(frame->GetPanelKind("page"), PanelKind::Docking);
    EXPECT_EQ(Place("page").Width(), 200);
    EXPECT_TRUE(::IsWindowVisible(first));

    // Mode 5 makes it a pop-up by its OtherPosition "P" with the size 500,300.
    EXPECT_EQ(frame->ShowPanel("page", 5, ""), 1);
    hand::Settle();
    EXPECT_TRUE(frame->IsPanelPopup("page", ""));
    CRect popup;
    frame->FindWindowByName("page")->GetWindowRect(&popup);
    EXPECT_EQ(popup.Size(), CSize(500, 300));
    // NOTICE_MOVED is 6 and PLACE_POPUP is 3.
    EXPECT_EQ(Says(first), "layout 6 3");
    hand::Click(frame->m_hWnd, {5, 5});
    // GW_HWNDNEXT is the next window down in the stacking order, so the pop-up lies directly above
    // the frame even after a click into the frame.
    EXPECT_EQ(::GetWindow(frame->FindWindowByName("page")->m_hWnd, GW_HWNDNEXT), frame->m_hWnd) << "it stays above";

    // The user closes or minimises the pop-up: hidden, not gone.
    for (const WPARAM command : {SC_CLOSE, SC_MINIMIZE}) {
        frame->FindWindowByName("page")->SendMessage(WM_SYSCOMMAND, command);
        EXPECT_FALSE(::IsWindowVisible(first));
        // Minimising the pop-up must not take the main window with it.
        EXPECT_FALSE(frame->IsIconic());
        Open("page");
        EXPECT_TRUE(::IsWindowVisible(first));
    }

    // Modes 5 and 4 follow each other without a pause. Afterwards the first window must still be
    // the same one, visible and able to send.
    EXPECT_EQ(frame->ShowPanel("page", 5, ""), 1);
    EXPECT_EQ(frame->ShowPanel("page", 4, ""), 1);
    hand::Settle();
    EXPECT_TRUE(frame->IsPanelShown("page", ""));
    EXPECT_TRUE(::IsWindowVisible(first));
    hand::Click(first, {10, 40});
    EXPECT_EQ(Says(first), "linkage WndOne 7");
}

TEST_F(FrameTest, ABarIsShownWithoutTakingTheKeyboard) {
    Open("page");
    const HWND typedInto = Find(frame->FindWindowByName("page")->m_hWnd, "layout 1 1");
    ::SetFocus(typedInto);
    Open("top");
    EXPECT_EQ(::GetFocus(), typedInto);
    // The second round takes the other path: the bar already exists and is merely shown again.
    // Neither path may move the focus.
    frame->ShowPanel("top", 3, "");
    Open("top");
    EXPECT_EQ(::GetFocus(), typedInto);
}

TEST_F(FrameTest, PanesShareASideAndAWideOneGetsTheWholeEdge) {
    Open("page");
    // Both panels name the side "L", so they end up as tabs of one shared pane.
    Open("left");
    Open("left2");
    auto* left = DYNAMIC_DOWNCAST(CDockablePane, frame->FindWindowByName("left"));
    auto* left2 = DYNAMIC_DOWNCAST(CDockablePane, frame->FindWindowByName("left2"));
    ASSERT_TRUE(left && left2);
    EXPECT_TRUE(left->IsTabbed());
    EXPECT_EQ(left->GetParentTabbedPane(), left2->GetParentTabbedPane());
    CRect area;
    frame->GetClientRect(&area);
    Open("wide");
    // "BX" spans the whole client width, below the panes at the sides too. Its height of 100 is
    // from the configuration.
    EXPECT_EQ(Place("wide").Width(), area.Width());
    EXPECT_EQ(Place("wide").Height(), 100);
    EXPECT_TRUE(left2->IsWindowVisible());
    // The side pane has to give way and end where the wide one starts.
    EXPECT_LE(Place("left2").bottom, Place("wide").top);

    if (const char* folder = getenv("PICTURES"))
        hand::SavePicture(frame->m_hWnd, std::string(folder) + "/tabs.png");

    // By their caption the user takes both out of the frame.
    const CRect tabs = Place(left->GetParentTabbedPane()->m_hWnd);
    // The drag starts inside the caption of the shared pane, so the pane leaves the frame as a
    // whole, with both tabs.
    hand::Drag(frame->m_hWnd, {tabs.left + 40, tabs.top + 8}, {500, 250}, 12);
    EXPECT_TRUE(left->GetParentTabbedPane()->IsFloating());
    EXPECT_TRUE(left2->IsWindowVisible());

    // Hiding one tab of a floating pair must leave the other one visible.
    frame->ShowPanel("left2", 3, "");
    hand::Settle();
    EXPECT_FALSE(frame->IsPanelVisible("left2", ""));
    EXPECT_TRUE(frame->IsPanelVisible("left", ""));
}

TEST_F(FrameTest, AWindowSizesItsPane) {
    Open("top");
    const HWND window = Find(frame->FindWindowByName("top")->m_hWnd, "layout 1 1");
    // A right click makes the module's window ask for another height: the pane grows from 31 to 60
    // and the window fills it.
    hand::Click(window, {5, 5}, MK_RBUTTON);
    EXPECT_EQ(Place("top").Height(), 60);
    EXPECT_EQ(Place(window).Height(), 60);
}

TEST_F(FrameTest, WhatCannotBeOpenedStaysClosedAndInNobodysWay) {
    Open("other");
    // The layouts of these two hold a window that cannot be had. The answer is 0, and no half-made
    // panel may remain.
    EXPECT_EQ(frame->ShowPanel("missing", 1, ""), 0);
    EXPECT_EQ(frame->ShowPanel("refusing", 1, ""), 0);
    // "trade" has the position "D" and no layout. The call answers 1, yet "other" stays the active
    // page.
    EXPECT_EQ(frame->ShowPanel("trade", 1, ""), 1);
    hand::Settle();
    EXPECT_FALSE(frame->IsPanelCreated("missing", ""));
    EXPECT_FALSE(frame->IsPanelCreated("refusing", ""));
    EXPECT_TRUE(frame->IsPanelActive("other", ""));

    // Neither 0 nor 1, so the 0 expected below must come from the call.
    int answer = -1;
    // Must be set up before ShowPanel, which for an unknown name blocks in a message box until
    // Return is pressed.
    hand::Meanwhile([] {
        hand::WaitForText("命令执行失败.\n错误:找不到面板描述信息(nobody).");
        hand::Key(VK_RETURN);
    });
    answer = frame->ShowPanel("nobody", 1, "");
    hand::Settle();
    EXPECT_EQ(answer, 0);
}

TEST_F(FrameTest, TheUserHearsThatHisSettingsWereDamaged) {
    files::Write("system/lmrconfig/ServerUser.xml", "<root");
    // Answers the name under which the damaged file is kept; the message must show that name to
    // the user.
    const std::string aside = files::SetAside("system/lmrconfig/ServerUser.xml");
    bool told = false;
    hand::Meanwhile([&] {
        told = hand::WaitForText("部分设置文件已损坏，程序已恢复默认设置。原文件保留为：\r\n" + aside) != nullptr;
        hand::Key(VK_RETURN);
    });
    // Sent directly instead of waiting for the timer. The call returns after the box is closed, so
    // told is settled by the next line.
    frame->SendMessage(WM_TIMER, 1);
    EXPECT_TRUE(told);
}

TEST_F(FrameTest, TheUserHearsThatASettingWasNotSaved) {
    // A folder that is not empty stands where the file should go, so saving must fail, even for
    // root.
    files::MakeFolders("blocked.xml/inner");
    ASSERT_FALSE(files::Save("blocked.xml", "x"));
    const std::string file = paths::InstallationFolder() + "blocked.xml";
    bool told = false;
    hand::Meanwhile([&] {
        told = hand::WaitForText("部分设置无法保存，请检查磁盘空间和文件夹的写入权限：\r\n" + file) != nullptr;
        hand::Key(VK_RETURN);
    });
    frame->SendMessage(WM_TIMER, 1);
    EXPECT_TRUE(told);
}

TEST_F(FrameTest, DamagedSystemDocumentsGiveWayToTheBuiltInOnes) {
    // Two kinds of damage: XML that breaks off, and an empty file.
    files::Write("system/lmrconfig/sysconfig.xml", "<root");
    files::Write("public/layout/sys_layout.xml", "");
    TiXmlDocument config, layouts;
    ASSERT_TRUE(ReadSystemConfig(config) && ReadSystemLayouts(layouts));
    // The fixture's layouts have no such element, so finding it shows that the built-in document
    // was read.
    EXPECT_NE(layouts.RootElement()->FirstChildElement("QuoteDiagram"), nullptr);
}

TEST_F(FrameTest, ThePanesAndTheWindowComeBackWhereTheyWere) {
    frame->StartAfterLogin();
    Open("page");
    Open("left");
    // The pane is 150 wide with its divider beside it. Dragging that from x = 151 to 251 adds 100,
    // which gives 250.
    hand::Drag(frame->m_hWnd, {151, 300}, {251, 300});
    const CRect left = Place("left");
    EXPECT_EQ(left.Width(), 250);
    frame->SetWindowPos(nullptr, 120, 70, 900, 500, SWP_NOZORDER);
    // The next frame is a new object in the same installation, so it must find the places that
    // this one left behind.
    EndFrame();

    MakeFrame();
    // MakeFrame has already shown the window. It is hidden again so that the restoring happens
    // before the first showing, as at a start.
    frame->ShowWindow(SW_HIDE);
    Open("page");
    frame->RestorePanes();
    frame->RestorePlacement();
    frame->ShowFirstTime();
    hand::Settle();
    CRect rect;
    frame->GetWindowRect(&rect);
    // Left 120 + width 900 = 1020, and top 70 + height 500 = 570.
    EXPECT_EQ(rect, CRect(120, 70, 1020, 570));
    EXPECT_EQ(Place("left").Width(), 250);

    frame->StartAfterLogin();
    CDockablePane* pane = DYNAMIC_DOWNCAST(CDockablePane, frame->FindWindowByName("left"));
    pane->FloatPane(CRect(300, 200, 520, 400));
    EndFrame();
    MakeFrame();
    frame->RestorePanes();
    pane = DYNAMIC_DOWNCAST(CDockablePane, frame->FindWindowByName("left"));
    ASSERT_TRUE(pane && pane->IsFloating());
    // A floating pane sits in a mini frame, and that frame carries the place on the screen.
    pane->GetParentMiniFrame()->GetWindowRect(&rect);
    EXPECT_EQ(rect, CRect(300, 200, 520, 400));
}

TEST_F(FrameTest, TheEndIsInOrderUnderAnOpenDialogToo) {
    Open("page");
    // The request arrives while the About box runs its modal loop inside ExecuteMenuCommand.
    hand::Meanwhile([this] {
        const HWND about = hand::WaitForText("关于本系统");
        if (const char* folder = getenv("PICTURES"))
            hand::SavePicture(about, std::string(folder) + "/about.png");
        CMainFrame::RequestClose();
    });
    frame->ExecuteMenuCommand("Valtri", "About", "");
    // The pointer may dangle by now, so the static Get is asked. TearDown relies on the same
    // check.
    EXPECT_TRUE(hand::WaitUntil([] { return CMainFrame::Get() == nullptr; }));
}

// After two weeks: never over an open dialog, nor just after the user's last key or the computer's waking.
TEST_F(FrameTest, ADueRestartWaitsUntilNobodyIsThere) {
    files::Write("Reboot.exe", "#!/bin/sh\n: >\"$(dirname \"$0\")/restarted\"\n");
    std::filesystem::permissions(paths::Native("Reboot.exe"), std::filesystem::perms(0700));
    // Moves the clock in steps of 5 seconds and lets the frame look after each: 29 minutes are 348
    // looks. Steps this short count as time awake.
    const auto isRestartedAfter = [this](int minutes) {
        constexpr int c_lookSeconds = 5;
        for (int seconds = 0; seconds < minutes * 60; seconds += c_lookSeconds) {
            SteadyClock::Advance(c_lookSeconds * 1000);
            ::SendMessage(frame->m_hWnd, WM_RESTART_DUE, 0, 0);
        }
        // The script runs as a process of its own, so its file may appear a little later.
        return hand::WaitUntil([] { return files::Exists("restarted"); }, 500);
    };
    EXPECT_FALSE(isRestartedAfter(29));
    // Half an hour in a single jump, with no look in between, counts as sleep. Although 29 + 30 +
    // 1 minutes have passed on the clock, no restart may follow.
    SteadyClock::Advance(30 * 60000);
    EXPECT_FALSE(isRestartedAfter(1)) << "it was asleep";
    // Starts as true, so the test fails if the steps below never run.
    bool isWrittenOver = true;
    hand::Meanwhile([&] {
        const HWND about = hand::WaitForText("关于本系统");
        isWrittenOver = isRestartedAfter(31);
        ::PostMessage(about, WM_CLOSE, 0, 0);
    });
    frame->ExecuteMenuCommand("Valtri", "About", "");
    EXPECT_FALSE(isWrittenOver);
    // The key starts the waiting anew: 29 minutes are too few, and 2 more make 31, which is
    // enough.
    hand::Key(VK_SHIFT);
    EXPECT_FALSE(isRestartedAfter(29)) << "somebody types";
    EXPECT_TRUE(isRestartedAfter(2));
}

TEST_F(FrameTest, TheEndWaitsUntilAMenuHasReturned) {
    Open("page");
    const HMENU menu = CreatePopupMenu();
    AppendMenu(menu, MF_STRING, 1, "删除");
    // TrackPopupMenu runs a message loop of its own, and the request to close comes in during it.
    hand::Meanwhile([] { CMainFrame::RequestClose(); });
    TrackPopupMenu(menu, TPM_RETURNCMD, 200, 200, 0, frame->m_hWnd, nullptr);
    // The code that opened the menu still uses the frame when the call returns, so the end has to
    // come after that.
    EXPECT_EQ(CMainFrame::Get(), frame);
    EXPECT_TRUE(hand::WaitUntil([] { return CMainFrame::Get() == nullptr; }));
    DestroyMenu(menu);
}

TEST_F(FrameTest, MaximisedItLeavesTheTaskBarFreeUnlessAskedForMore) {
    frame->ToggleFrameMaximize();
    hand::Settle();
    EXPECT_TRUE(frame->IsZoomed());
    EXPECT_TRUE(frame->IsFrameMaximized());
    CRect rect, workArea;
    frame->GetClientRect(&rect);
    SystemParametersInfo(SPI_GETWORKAREA, 0, &workArea, 0);
    EXPECT_EQ(rect.Size(), workArea.Size());
    frame->ToggleFrameMaximize();
    hand::Settle();
    EXPECT_FALSE(frame->IsZoomed());
    frame->GetWindowRect(&rect);
    // Back to the size that MakeFrame gave it.
    EXPECT_EQ(rect.Size(), CSize(1000, 600));
    // 100 x 100 is below the WindowMinSize of the configuration, so the window becomes 640 x 400.
    frame->SetWindowPos(nullptr, 0, 0, 100, 100, SWP_NOMOVE | SWP_NOZORDER);
    frame->GetWindowRect(&rect);
    EXPECT_EQ(rect.Size(), CSize(640, 400));
}

TEST_F(FrameTest, MaximisedItFillsTheScreenWhenTheDesktopWantsIt) {
    const CRect besidePanel(0, 32, 1920, 1080), screen(0, 0, 1920, 1080);
    // Acts as if a desktop panel took the top 32 pixels, so that work area and screen differ.
    display::NoteWorkArea(besidePanel);
    frame->ShowWindow(SW_SHOWMAXIMIZED);
    hand::Settle();
    // Plays the desktop's part: a report that the window was placed over the whole screen instead
    // of the work area. The frame has to accept this.
    display::Input placed;
    placed.kind = display::Input::Placed;
    placed.window = reinterpret_cast<display::WindowId>(frame->m_hWnd);
    placed.before = besidePanel;
    placed.place = screen;
    display::SendInput(placed);
    hand::Settle();
    CRect rect;
    frame->GetWindowRect(&rect);
    EXPECT_EQ(rect, screen);
    frame->ShowWindow(SW_MINIMIZE);
    frame->ShowWindow(SW_RESTORE);
    hand::Settle();
    frame->GetWindowRect(&rect);
    EXPECT_EQ(rect, screen) << "back from the task bar";
    frame->SendMessage(WM_NCLBUTTONDOWN, HTCAPTION, MAKELPARAM(500, 10));  // which moves nothing now
    // From the whole screen the toggle leads back to the work area, not to the normal size.
    frame->ToggleFrameMaximize();
    hand::Settle();
    frame->GetWindowRect(&rect);
    EXPECT_EQ(rect, besidePanel);
    // The work area does not belong to the frame and would outlast it, so it is set back for the
    // tests that follow.
    display::NoteWorkArea(screen);
}

TEST_F(FrameTest, AnotherProgramHandsOverACode) {
    Open("page");
    Stranger listener;
    listener.window = Find(frame->FindWindowByName("page")->m_hWnd, "layout 1 1");
    frame->RegisterLinkage(10003, &listener);
    char text[] = {'6', '0', '0', '0', '0', '0', 'X', 'Y'};  // no zero after it
    // The length is 6, so the last two characters are not part of the message and must not be
    // read.
    COPYDATASTRUCT data{0, 6, text};
    frame->SendMessage(WM_COPYDATA, 0, reinterpret_cast<LPARAM>(&data));
    // Nothing stands between the two spaces because the message names no sender; its value is 0.
    EXPECT_EQ(Says(listener.window), "linkage  0");
    // The frame was given the address of a local object, so that has to be taken back before the
    // test ends.
    frame->UnregisterLinkage(10003, &listener);
    // A number that had a listener answers 0 even when none is left; one that was not registered
    // here answers -1.
    EXPECT_EQ(frame->SendLinkageMsg(10003, nullptr, 0, 0), 0);
    EXPECT_EQ(frame->SendLinkageMsg(4711, nullptr, 0, 0), -1);
}

TEST_F(FrameTest, AProgramOfTheSameUserHandsOverACode) {
    Open("page");
    Stranger listener;
    listener.window = Find(frame->FindWindowByName("page")->m_hWnd, "layout 1 1");
    frame->RegisterLinkage(10003, &listener);

    // The socket lies in XDG_RUNTIME_DIR, which the fixture points to the installation folder, and
    // has the user's number in its name. The copy leaves the last byte of sun_path zero.
    sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
    (installation.Folder() + "/velmora-" + std::to_string(getuid()) + ".copydata")
        .copy(address.sun_path, sizeof address.sun_path - 1);
    const int port = socket(AF_UNIX, SOCK_DGRAM, 0);
    const auto send = [&](std::string code, uid_t user) {
        // Room for one set of credentials, aligned as the control header requires.
        alignas(cmsghdr) char control[CMSG_SPACE(sizeof(ucred))] = {};
        iovec part{code.data(), code.size()};
        msghdr message{&address, sizeof address, &part, 1, control, sizeof control, 0};
        cmsghdr* about = CMSG_FIRSTHDR(&message);
        *about = {CMSG_LEN(sizeof(ucred)), SOL_SOCKET, SCM_CREDENTIALS};
        // The kernel checks these values: without privileges a process can name only its own ids,
        // so the receiver can rely on them.
        const ucred sender{getpid(), user, getgid()};
        memcpy(CMSG_DATA(about), &sender, sizeof sender);
        EXPECT_EQ(sendmsg(port, &message, 0), ssize_t(code.size()));
    };
    const auto isHeard = [&] { return Says(listener.window) == "linkage  0"; };
    // An empty message comes first. The receiver has to go on listening after it, or the code sent
    // below would not be heard.
    send("", getuid());
    if (getuid() == 0) {  // only root can speak for another user
        send("600000", 65534);
        // Waits a while for something that must not happen: a code sent under another user's
        // number is ignored.
        EXPECT_FALSE(hand::WaitUntil(isHeard, 200));
    }
    send("600000", getuid());
    EXPECT_TRUE(hand::WaitUntil(isHeard));
    close(port);
    frame->UnregisterLinkage(10003, &listener);
}

TEST_F(FrameTest, ModulesHearTheClock) {
    struct Listener : IVQNotify, ITimerCallback {
        std::vector<LPARAM> ticks;
        int fired = 0, closed = 0;
        void OnVQNotify(int, LPARAM value) override { ticks.push_back(value); }
        void OnTimer(int) override { fired++; }
        void OnSchedulerClosed() override { closed++; }
    } listener;
    frame->AddTickListener(&listener, 0);
    const int timer = frame->AddIntervalTimer(&listener, 400);
    // Timer numbers start at 1000. The hour 24 is refused with -1 and uses up no number, so the
    // next timer gets 1001.
    EXPECT_EQ(timer, 1000);
    EXPECT_EQ(frame->AddClockTimer(&listener, 24, 0, 0), -1);
    EXPECT_EQ(frame->AddClockTimer(&listener, 23, 59, 59), 1001);
    hand::StepTimers(1000);
    ASSERT_FALSE(listener.ticks.empty());
    EXPECT_EQ(listener.ticks[0], 0);
    // At 400 ms per round the timer fires at 400 and 800 within the 1000 ms.
    EXPECT_EQ(listener.fired, 2);
    EXPECT_TRUE(frame->RemoveTimer(timer));
    frame->RemoveTickListener(&listener);
    hand::ReleaseTimers();
    // Ended here rather than in TearDown, because the listener is a local object and must still
    // live when it is told of the end.
    EndFrame();
    // The clock timer was still registered; the interval timer and the tick listener had been
    // removed.
    EXPECT_EQ(listener.closed, 1);
}

TEST_F(FrameTest, TheFiveLevelWindowShowsFiguresOverTheRightEdge) {
    Open("page");
    // Without the panel having been opened, this must show nothing.
    frame->ShowFiveQuoteWnd();
    EXPECT_EQ(hand::FindText("盘口信息"), nullptr);
    // The fixture configures no such panel, and still the answer is 1.
    EXPECT_EQ(frame->ShowPanel("new_five_quote", 1, ""), 1);
    frame->SetFiveQuoteParam(10000);
    // The figures are set from another thread, as the calls must allow. The join makes sure they
    // are set before the test goes on.
    std::thread([this] {
        frame->SetFiveQuoteFieldText(10004, "10.50");
        frame->SetFiveQuoteFieldText(10003, "9.80");
        // A field number that the window does not know must do no harm.
        frame->SetFiveQuoteFieldText(4711, "x");
    }).join();
    // With flag 0 for the current view the window stays away; the same call to show it works once
    // the flag is 1.
    frame->SetFiveQuoteViewFlag("TechAnalysis", 0);
    frame->SetFiveQuoteViewName("TechAnalysis");
    frame->ShowFiveQuoteWnd();
    EXPECT_EQ(hand::WaitForText("10.50", 100), nullptr);
    frame->SetFiveQuoteViewFlag("TechAnalysis", 1);
    frame->ShowFiveQuoteWnd();
    ASSERT_TRUE(hand::WaitForText("10.50"));
    const HWND window = ::GetParent(hand::FindText("盘口信息"));
    EXPECT_EQ(Place(window).Size(), CSize(297, 254));

    // Looks for one pixel of exactly this colour in the value's window, since text is mostly
    // background.
    const auto shows = [&](const char* text, COLORREF color) {
        const HWND value = hand::FindText(text);
        CRect area;
        ::GetClientRect(value, &area);
        for (int y = 0; y < area.bottom; y++)
            for (int x = 0; x < area.right; x++)
                if (hand::PixelAt(value, {x, y}) == color)
                    return true;
        return false;
    };
    // Colours are 0x00BBGGRR: here red is E8, so the figure is red. In the next one green is B2
    // and the strongest.
    EXPECT_TRUE(shows("10.50", 0x3336E8));
    EXPECT_TRUE(shows("9.80", 0x4FB26F));
    if (const char* folder = getenv("PICTURES"))
        hand::SavePicture(frame->m_hWnd, std::string(folder) + "/five.png");

    // The other tab takes the place of the figures.
    hand::Click(hand::FindText("深度数据"));
    EXPECT_EQ(hand::FindText("10.50"), nullptr);
    frame->CloseFiveQuoteWnd();
    // Once closed, the window must not return by a mere call to show it.
    frame->ShowFiveQuoteWnd();
    EXPECT_EQ(hand::FindText("盘口信息"), nullptr);
}

TEST_F(FrameTest, GuidePicturesTurnByClicksAndLeave) {
    const CString picture = VELMORA_SOURCE_DIR "/install/img/1.png";
    // The first file does not exist and must be passed over, so two pictures remain and the second
    // click ends the guide.
    frame->ShowGuideImages({"nowhere.png", picture, picture});
    hand::Settle();
    const HWND guide = ::GetForegroundWindow();
    CRect over, around;
    ::GetWindowRect(guide, &over);
    frame->GetWindowRect(&around);
    EXPECT_NE(guide, frame->m_hWnd);
    EXPECT_EQ(over, around);
    // Compares the whole colour as a number, in which the blue byte weighs most; a dark pixel
    // stays below.
    EXPECT_LT(hand::PixelAt(guide, {300, 590}), 0x808080u);
    hand::Click(guide);
    EXPECT_TRUE(::IsWindowVisible(guide));
    hand::Click(guide);
    EXPECT_FALSE(::IsWindowVisible(guide));
}

TEST_F(FrameTest, TheWaitingWindowPaintsWhileTheProgramIsBusy) {
    // The window looks for its pictures in the img folder of the installation.
    files::Copy(VELMORA_SOURCE_DIR "/install/img/1.png", "img/1.png");
    HWND window = nullptr;
    {
        WaitingWindow waiting;
        for (int i = 0; i < 500 && !::IsWindowVisible(window); i++) {  // serves nothing meanwhile
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            // "#32770" is the class name that Windows gives to dialogs.
            window = ::FindWindow("#32770", nullptr);
        }
        ASSERT_TRUE(::IsWindowVisible(window));
        // Visible does not yet mean painted, so the other thread gets a moment.
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        CRect rect;
        ::GetWindowRect(window, &rect);
        EXPECT_EQ(rect.Size(), CSize(700, 428));
        EXPECT_LT(hand::PixelAt(window, {5, 5}), 0x808080u);
    }
    // The destructor has waited for the thread, so the window must be gone at once, without
    // settling.
    EXPECT_FALSE(::IsWindow(window));
}

TEST_F(FrameTest, ABagWithATargetReachesOnlyThatLayout) {
    Open("page");
    Open("other");
    const HWND other = Find(frame->FindWindowByName("other")->m_hWnd, "layout 1 1");
    CLinkageParam bag(5000);
    bag.AddParam("from", "x");
    // The target is the owner in brackets, as Open passes it, and then the name of the layout, not
    // of the panel.
    bag.SetTarget("[public_owner]Split");
    EXPECT_EQ(frame->SendLinkageMsg(5000, &bag, 3, 0), 0);
    // Still the text from its opening: the message went past this window.
    EXPECT_EQ(Says(other), "layout 1 1");
    EXPECT_TRUE(Find(frame->FindWindowByName("page")->m_hWnd, "linkage x 3"));

    // Whoever is gone without a word is forgotten.
    frame->ClosePanel("page", "");
    hand::Settle();
    EXPECT_EQ(frame->SendLinkageMsg(5000, &bag, 3, 1), 0);
}

TEST_F(FrameTest, AWindowIsToldWhenItsTimeHasPassed) {
    Open("other");
    Stranger listener;
    listener.window = Find(frame->FindWindowByName("other")->m_hWnd, "layout 1 1");
    CHotKeyManager& keys = CHotKeyManager::Get();
    // With the first number 0, the third is a limit of time. Of the two limits, the 10 must count
    // although the 30 was there first.
    keys.Register(0, 0, 30, &listener);
    keys.Register(0, 0, 10, &listener);
    keys.Register(1, 2, 3, &listener);
    keys.Tick(10);
    EXPECT_EQ(Says(listener.window), "layout 1 1");
    // At exactly 10 nothing was said; the limit has to be exceeded. NOTICE_IDLE is 7.
    keys.Tick(11);
    EXPECT_EQ(Says(listener.window), "layout 7 0");
    keys.Unregister(2, 3, &listener);
    ::SetWindowText(listener.window, "");
    // The text was emptied before, so a second notice would show. The window is told once, not at
    // each tick.
    keys.Tick(12);
    EXPECT_EQ(Says(listener.window), "");
    EXPECT_EQ(keys.ReplaceHost(nullptr, nullptr), 0);
    // The key was unregistered above; doing it again must have no effect.
    keys.Unregister(2, 3, &listener);
}

TEST_F(FrameTest, ASplitterKeepsTheSizesOfItsFile) {
    CQXSplitterWnd splitter;
    ASSERT_TRUE(splitter.CreateSplit(true, frame, RUNTIME_CLASS(CLayoutView)));
    // The second width is 0 when the right column does not exist or is hidden.
    const auto widths = [&] {
        return std::pair(Place(splitter.GetPane(0, 0)->m_hWnd).Width(),
                         splitter.GetColumnCount() > 1 ? Place(splitter.GetPane(0, 1)->m_hWnd).Width() : 0);
    };
    struct SplitCase {
        int first, second;
        std::pair<int, int> widths;  // a pixel is the bar's
    };
    const CRect area(0, 0, 800, 400);
    // In a width of 800 the first size wins if given: 200 + 1 + 599. A second size of 300 includes
    // the bar, which leaves 299. Without sizes the halves are 400 and 399. A first size of 900 is
    // cut to 799, and nothing is left for the second.
    for (const SplitCase& sample :
         {SplitCase{200, 0, {200, 599}}, SplitCase{0, 300, {500, 299}}, SplitCase{0, 0, {400, 399}},
          SplitCase{900, 0, {799, 0}}, SplitCase{200, 300, {200, 599}}}) {
        splitter.SizeSplit(area, sample.first, sample.second);
        EXPECT_EQ(widths(), sample.widths) << sample.first << " and " << sample.second;
    }
    // The splitter shares the frame with other windows and must lie on top to get the mouse.
    splitter.BringWindowToTop();
    hand::Settle();
    hand::Drag(splitter.m_hWnd, {200, 100}, {300, 100});
    EXPECT_NEAR(widths().first, 300, 1);
    // Sizing anew overrules what the user dragged.
    splitter.SizeSplit(area, 200, 0);
    EXPECT_EQ(widths().first, 200);

    const HWND left = splitter.GetPane(0, 0)->m_hWnd, right = splitter.GetPane(0, 1)->m_hWnd;
    splitter.ToggleColumn(0);
    // With the left column hidden, the right one is the last and refuses to go; it takes the full
    // 800.
    splitter.ToggleColumn(1);
    EXPECT_FALSE(::IsWindowVisible(left));
    EXPECT_EQ(Place(right).Width(), 800);
    // A new size while a column is hidden must not bring it back.
    splitter.SizeSplit(CRect(0, 0, 700, 400), 200, 0);
    EXPECT_EQ(Place(right).Width(), 700);
    splitter.ToggleColumn(0);
    EXPECT_TRUE(::IsWindowVisible(left));
    EXPECT_EQ(splitter.GetPane(0, 0)->m_hWnd, left);
    // The left column returns with the same window and its 200, and 200 + 1 + 499 makes 700.
    EXPECT_EQ(widths(), std::pair(200, 499));

    splitter.SetDraggable(false);
    hand::Drag(splitter.m_hWnd, {200, 100}, {300, 100});
    EXPECT_EQ(widths().first, 200);
}

// --- Layouts that the user makes -------------------------------------------------------------------------------------

TEST_F(FrameTest, TheUserMakesALayoutOfHisOwn) {
    TiXmlDocument windows;
    // The list of windows that the menus of the layout offer; it has a single entry.
    XmlHelper::Parse("<SysConfig><BizWindows><Window caption='甲' location='WndOne'/></BizWindows></SysConfig>",
                     windows);
    CObjectManager::Get().Add("CBizWindowContext", std::make_unique<CBizWindowContext>(windows));
    frame->ExecuteMenuCommand("Valtri", "NewPage", "");
    hand::Settle();
    const HWND page = frame->FindWindowByName("new_inline_page_name")->m_hWnd;
    // Opens the menu at a point of the page, goes down the given number of items and presses
    // Return. What follows in a dialog is passed as the last argument, since the click may not
    // return before the dialog is closed.
    const auto choose = [&](
                            POINT point, int item, const std::function<void()>& then = [] {}) {
        hand::Meanwhile([=] {
            // "#32768" is the class name of Windows menus. Keys pressed before the menu is visible
            // would go elsewhere.
            hand::WaitUntil([] { return ::IsWindowVisible(::FindWindow("#32768", nullptr)); });
            for (int i = 0; i < item; i++)
                hand::Key(VK_DOWN);
            hand::Key(VK_RETURN);
            then();
        });
        hand::Click(page, point, MK_RBUTTON);
        hand::Settle();
    };
    choose({300, 300}, 1);  // side by side
    choose({800, 300}, 2);  // the right cell in two rows
    choose({100, 300}, 3);  // a window into the left cell
    const HWND window = Find(page, "layout 1 1");
    ASSERT_TRUE(window);
    // About half of the frame's 1000, as the page was split down the middle.
    EXPECT_NEAR(Place(window).Width(), 496, 2);

    choose({10, 10}, 2, [] {  // on the tab: save
        hand::WaitForText("布局名称");
        // The name becomes a file name, so one with path characters must be refused and asked for
        // again.
        hand::Type("../x");
        hand::Key(VK_RETURN);
        hand::WaitForText("布局名称不能包含 \\ / 等字符!");
        hand::Key(VK_RETURN);
        // Deletes the four characters of the refused name.
        for (int i = 0; i < 4; i++)
            hand::Key(VK_BACK);
        hand::Type("我的布局");
        hand::Key(VK_RETURN);
    });
    EXPECT_TRUE(frame->IsPanelCreated("我的布局", ""));
    // The layout is stored under the name the user typed, and the page has taken that name as
    // well.
    const std::string file = files::Read("public/layout/self/我的布局.xml");
    EXPECT_THAT(file, HasSubstr("<Window caption=\"甲\" location=\"WndOne\" />"));

    auto* view = dynamic_cast<CPanelHost*>(frame->FindWindowByName("我的布局"))->GetView();
    // Opens the saved layout in the view that already shows it. The old window must not stay
    // visible beside the new ones.
    EXPECT_EQ(view->OpenLayout(".", "我的布局", "again", 1, 0), 1);
    hand::Settle();
    EXPECT_FALSE(::IsWindowVisible(window));
}
