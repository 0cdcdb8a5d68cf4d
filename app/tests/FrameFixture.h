/*
 * Gives each test a real main window in a temporary installation with a small configuration. SetUp
 * writes the documents, reads the configuration into the application and then makes the frame, in
 * that order, because the panels come from these documents. Tests open panels by name, look up
 * module windows by their text and measure them in the frame's client coordinates. A test may end
 * the frame and make another one in the same installation.
 */
#pragma once

#include <gmock/gmock.h>

#include <cstdlib>

#include "BuildFolders.h"
#include "app/MainFrame.h"
#include "app/SystemDocuments.h"
#include "app/ValtriApp.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "platform/system/Files.h"
#include "platform/testing/Hand.h"
#include "platform/testing/TemporaryInstallation.h"

// The main window in a small installation of its own, with the windows of the module Shapes.
class FrameTest : public testing::Test {
protected:
    // Set once for the whole suite, before the first frame exists.
    static void SetUpTestSuite() { setenv("VELMORA_BIN", VELMORA_INSTALLATION "/../tests/modules", 1); }

    void SetUp() override {
        // Settings and sockets go into the temporary folder, so a test neither reads nor changes
        // those of the user who runs it.
        setenv("XDG_CONFIG_HOME", installation.Folder().c_str(), 1);
        setenv("XDG_RUNTIME_DIR", installation.Folder().c_str(), 1);  // a running client keeps its socket
        // Tests rely on these numbers: for example, "page" is 200 wide when docked and 500 x 300
        // as a pop-up.
        files::Write("system/lmrconfig/sysconfig.xml", R"(<SysConfig>
            <WindowMinSize width="640" height="400"/>
            <Modules><Module name="Shapes"/></Modules>
            <Panels>
              <Panel name="top" position="TF" size="0,31" layout="One"/>
              <Panel name="page" caption="页" position="M" layout="Split">
                <OtherPosition position="L" size="200,100"/><OtherPosition position="P" size="500,300"/></Panel>
              <Panel name="other" position="M" layout="One"/>
              <Panel name="quote_diagram" position="M" layout="One"/>
              <Panel name="quote_site_browse" position="M" layout="One"/>
              <Panel name="left" caption="左" position="L" size="150,100" layout="One"/>
              <Panel name="left2" caption="左二" position="L" size="150,100" layout="One"/>
              <Panel name="wide" position="BX" size="0,100" layout="One"/>
              <Panel name="missing" position="M" layout="Missing"/>
              <Panel name="refusing" position="M" layout="Refusing"/>
              <Panel name="trade" position="D"/>
            </Panels></SysConfig>)");
        // "Split" has a left cell 120 wide with one window, and a right cell whose two windows
        // share it as tabs. "Missing" and "Refusing" are there to fail.
        files::Write("public/layout/sys_layout.xml", R"(<SysLayout>
            <One><Node><Window caption="a" location="WndOne"/></Node></One>
            <Missing><Node><Window caption="a" location="WndNobody"/></Node></Missing>
            <Refusing><Node><Window caption="a" location="WndRefusing"/></Node></Refusing>
            <Split focus_window="二"><Node location="L" size="120">
                <Window caption="一" location="WndOne">payload<Param name="text" value="x"/></Window></Node>
              <Node location="R"><Window caption="二" location="WndSecond"/><Window caption="三" location="WndThird"/></Node>
            </Split></SysLayout>)");
        ASSERT_TRUE(ReadSystemConfig(CValtriApp::Get().GetSysConfig()));
        MakeFrame();
    }
    void TearDown() override { EndFrame(); }

    // The frame deletes itself when its window is destroyed, as MFC frames do, so nothing here
    // deletes it.
    void MakeFrame() {
        frame = new CMainFrame;
        ASSERT_TRUE(frame->LoadFrame(128));
        IModulePluginMgr::getInstance()->SetMainWnd(frame);
        IModulePluginMgr::getInstance()->SetSysConfigDoc(&CValtriApp::Get().GetSysConfig());
        // A fixed place and size: expected rectangles and mouse points in the tests build on 1000
        // x 600 at (50, 40).
        frame->SetWindowPos(nullptr, 50, 40, 1000, 600, SWP_NOZORDER);
        frame->ShowWindow(SW_SHOWNORMAL);
    }
    void EndFrame() {
        // With PICTURES set to a folder, the last state of each test is saved there under the
        // test's name.
        if (const char* folder = getenv("PICTURES"); folder && CMainFrame::Get()) {
            hand::Settle();
            hand::SavePicture(
                frame->m_hWnd,
                std::string(folder) + "/" + testing::UnitTest::GetInstance()->current_test_info()->name() + ".png");
        }
        // A test may have closed the frame already, and then the pointer dangles. The static Get
        // tells this without touching it, which also makes a second call of EndFrame harmless.
        if (CMainFrame::Get())
            frame->DestroyWindow();
        hand::Settle();
        EXPECT_EQ(CMainFrame::Get(), nullptr);
    }

    void Open(const char* panel) {
        EXPECT_EQ(frame->ShowPanel(panel, 1, "public_owner"), 1) << panel;
        hand::Settle();
    }
    // A window of the module below, by its name or else by what it says.
    HWND Find(HWND parent, const std::string& text) {
        // Depth first: a child is compared before the windows inside it, and the parent itself is
        // not compared. The first match wins when several windows say the same.
        for (HWND child = ::GetWindow(parent, GW_CHILD); child; child = ::GetWindow(child, GW_HWNDNEXT)) {
            if (Says(child) == text)
                return child;
            if (const HWND below = Find(child, text))
                return below;
        }
        return nullptr;
    }
    static std::string Says(HWND window) {
        // Stays empty if the call fails, as for a null window. Longer texts are cut to 199
        // characters.
        char text[200] = "";
        ::GetWindowText(window, text, sizeof text);
        return text;
    }
    CRect Place(HWND window) {
        CRect rect;
        ::GetWindowRect(window, &rect);
        // For a CRect this converts both corners, so width and height are kept.
        frame->ScreenToClient(&rect);
        return rect;
    }
    // The panel must have been created, since the result of the lookup is used unchecked.
    CRect Place(const char* panel) { return Place(frame->FindWindowByName(panel)->m_hWnd); }

    // Outlives the frame: TearDown runs before the members of the fixture are destroyed.
    TemporaryInstallation installation;
    CMainFrame* frame = nullptr;
};
