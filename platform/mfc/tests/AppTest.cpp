/*
 * Tests how module, message box and thread objects start, act and end, with real windows,
 * simulated input and running threads. CModuleApp writes its steps to g_life, which the test
 * clears before each round. CWindowThread reports through static atomics and an event, because it
 * runs beside the test that watches it.
 */
#include <gmock/gmock.h>

#include <atomic>

#include "platform/mfc/App.h"
#include "platform/mfc/Wnd.h"
#include "platform/system/Sync.h"
#include "platform/testing/Hand.h"

namespace {

using testing::ElementsAre;

std::vector<CString> g_life;

// Like a plug-in's: one static object in the module.
class CModuleApp : public CWinApp {
public:
    BOOL InitInstance() override {
        g_life.push_back("init");
        return starts;
    }
    int ExitInstance() override {
        g_life.push_back("exit");
        return 0;
    }
    BOOL starts = TRUE;
};

TEST(App, AModulesObjectStartsAndEndsOnce) {
    g_life.clear();
    CModuleApp app;
    EXPECT_EQ(AfxGetApp(), &app);
    // The address of g_life stands for the module, so start and stop must get the same one. The
    // second start succeeds without another "init", and the second stop adds no "exit".
    EXPECT_TRUE(AfxStartModule(&g_life));
    EXPECT_TRUE(AfxStartModule(&g_life));
    AfxStopModule(&g_life);
    AfxStopModule(&g_life);
    EXPECT_THAT(g_life, ElementsAre("init", "exit"));

    g_life.clear();
    // A refused start must still be followed by exactly one ExitInstance; the check does not tell
    // which of the two calls ran it.
    app.starts = FALSE;
    EXPECT_FALSE(AfxStartModule(&g_life));
    AfxStopModule(&g_life);
    EXPECT_THAT(g_life, ElementsAre("init", "exit"));
}

TEST(App, ADialogBelongsToNothingThatGoesByItself) {
    CModuleApp app;
    CWnd main;
    ASSERT_TRUE(main.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 500, 400), nullptr, 0));
    app.m_pMainWnd = &main;
    struct Case {
        const char* what;
        DWORD style, exStyle;
        bool isOwner;
    };
    for (const Case& one : {Case{"notice", WS_POPUP, WS_EX_TOOLWINDOW, false},
                            {"floating pane", WS_POPUP | WS_CAPTION, WS_EX_TOOLWINDOW, false},
                            {"dialog", WS_POPUP | WS_CAPTION, 0, true}}) {
        CWnd over;
        ASSERT_TRUE(over.CreateEx(one.exStyle, nullptr, "", one.style | WS_VISIBLE, CRect(600, 0, 800, 200), &main, 0));
        // The click brings this window to the front, which makes it the nearest candidate for
        // owning the message box.
        hand::Click(over.m_hWnd);
        HWND owner = nullptr;
        // Has to be arranged beforehand, since AfxMessageBox does not return until the Return key
        // closes the box.
        hand::Meanwhile([&owner] {
            owner = GetWindow(GetForegroundWindow(), GW_OWNER);
            hand::Key(VK_RETURN);
        });
        AfxMessageBox("已保存");
        hand::Settle();
        EXPECT_EQ(owner, one.isOwner ? over.m_hWnd : main.m_hWnd) << one.what;
    }
}

// A thread with a window of its own: its loop ends with the window.
class CWindowThread : public CWinThread {
    DECLARE_DYNCREATE(CWindowThread)
public:
    static inline std::atomic<int> idles{0}, filtered{0};
    static inline std::atomic<HWND> window{nullptr};
    static inline CEvent ready{FALSE, TRUE};

    BOOL InitInstance() override {
        auto* main = new CWnd;
        m_pMainWnd = main;
        main->CreateEx(0, nullptr, "", WS_POPUP, CRect(0, 0, 10, 10), nullptr, 0);
        window = main->m_hWnd;
        m_main.reset(main);
        // Signalled only after the handle is stored, so the test never posts to an empty one.
        ready.SetEvent();
        return TRUE;
    }
    BOOL OnIdle(LONG count) override {
        idles++;
        // Asks for one more call after count 0 and stops at count 1, so a single idle spell brings
        // idles to 2.
        return count == 0;
    }
    BOOL PreTranslateMessage(MSG* message) override {
        if (message->message == WM_APP)
            filtered++;
        return CWinThread::PreTranslateMessage(message);
    }

private:
    std::unique_ptr<CWnd> m_main;
};
IMPLEMENT_DYNCREATE(CWindowThread, CWinThread)

TEST(App, AThreadsLoopEndsWithItsWindow) {
    CWinThread* thread = AfxBeginThread(RUNTIME_CLASS(CWindowThread));
    ASSERT_TRUE(thread);
    ASSERT_TRUE(CWindowThread::ready.Lock(5000));
    const HANDLE running = thread->m_hThread;
    EXPECT_TRUE(hand::WaitUntil([] { return CWindowThread::idles == 2; }));
    // Posted messages keep their order, so the filter sees WM_APP before WM_CLOSE ends the window
    // and the loop.
    PostMessage(CWindowThread::window, WM_APP, 0, 0);
    PostMessage(CWindowThread::window, WM_CLOSE, 0, 0);
    WaitForSingleObject(running, 5000);
    EXPECT_EQ(CWindowThread::filtered, 1);
    EXPECT_FALSE(IsWindow(CWindowThread::window));
}

UINT AddUp(LPVOID param) {
    ++*static_cast<std::atomic<int>*>(param);
    return 0;
}

TEST(App, AWorkerKeepsItsObjectWhenAsked) {
    std::atomic<int> runs{0};
    // With FALSE the thread object is left to the caller, so its handle can still be waited on
    // after the function has returned.
    std::unique_ptr<CWinThread> worker(AfxBeginThread(AddUp, &runs, FALSE));
    EXPECT_EQ(WaitForSingleObject(worker->m_hThread, 5000), WAIT_OBJECT_0);
    EXPECT_EQ(runs, 1);
}

}  // namespace
