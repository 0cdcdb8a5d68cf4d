#include "login/DlgBrowser.h"
#include "login/LoginPages.h"
#include "login/tests/LoginFixture.h"
#include "platform/system/Clock.h"

namespace {

class Pages : public LoginTest {
protected:
    static void Show(const char* path, const std::string& page) {
        // The content type travels in the status string, behind its line break.
        Reply(path, StandInWebServer::Answer{page, "200 OK\r\nContent-Type: text/html"});
    }
    // What the dialog answers when its page runs this script.
    static INT_PTR Answer(const std::string& script) {
        Show("/privacy", "<button id=ButtonOK><b id=inner>x</b></button><script>" + script + "</script>");
        CDlgBrowser dialog;
        dialog.m_address = s_server->Address("/privacy").c_str();
        dialog.m_caption = "隐私协议";
        const INT_PTR answer = dialog.DoModal();
        hand::Settle();
        return answer;
    }
};

TEST_F(Pages, EndTheirWindow) {
    EXPECT_EQ(Answer("external.ShutMyself(5)"), 5);
    EXPECT_EQ(Answer("inner.click()"), IDOK);
    EXPECT_EQ(Answer("window.close()"), IDCANCEL);
    // Keeps this thread asleep for 300 ms at a time, so click and close can both be waiting when
    // it wakes; the click's IDOK must win.
    const UINT_PTR busy = SetTimer(nullptr, 0, 10, [](HWND, UINT, UINT_PTR, DWORD) { Sleep(300); });
    EXPECT_EQ(Answer("inner.click(), window.close()"), IDOK) << "both come at once";
    KillTimer(nullptr, busy);
}

TEST_F(Pages, EnterSendsNoFormOfTheAgreement) {
    Show("/privacy",
         "<form action=/sent><input autofocus oninput=\""
         "value.endsWith('b') ? external.ShutMyself(5) : fetch('/typed')\"></form>");
    CDlgBrowser dialog;
    dialog.m_address = s_server->Address("/privacy").c_str();
    dialog.m_caption = "隐私协议";
    hand::Meanwhile([&] {
        // Typing repeats until the page has fetched /typed, which proves that its field has the
        // focus before Enter is pressed.
        EXPECT_TRUE(hand::WaitUntil([] { return hand::Type("a"), !Asked("/typed").empty(); }, 20000));
        const HWND window = hand::FindText("隐私协议");
        hand::Key(VK_RETURN);
        // Ends the dialog with 5, but only if Enter left the page in place.
        hand::Type("b");
        // Without this fallback a dialog that stays open would block DoModal forever.
        if (!hand::WaitUntil([&] { return !IsWindow(window); }))
            PostMessage(window, WM_CLOSE, 0, 0);
    });
    EXPECT_EQ(dialog.DoModal(), 5);
    EXPECT_EQ(Asked("/sent"), "");
}

TEST_F(Pages, OpenWithTheirAddress) {
    Show("/find?client_type=1", "<script>window.close()</script>");
    pages::FindPassword(1);
    EXPECT_NE(Asked("/find?client_type=1"), "");
    pages::Register();  // no address: no window
}

}  // namespace
