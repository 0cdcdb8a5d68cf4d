#include "tools/messages/DlgMsgPop.h"
#include "tools/tests/Fixture.h"

static HWND PopUp(CUtilaneObj& service, int column, const char* page) {
    common::MessageItem message{
        .columnName = "盘中快讯", .type = column, .url = page, .stockExchangeCode = "000001.SZ", .noSound = 1};
    service.PushSystemMessage(&message);
    return GetAncestor(hand::WaitForText("盘中快讯"), GA_ROOT);
}

// It stays before all others, and the user goes on typing there.
TEST_F(Tools, AMessageStandsAboveTheOpenKeyboardWizard) {
    CRect frame, message;
    ::GetWindowRect(program.window, &frame);
    CWnd wizard;
    wizard.CreateEx(WS_EX_TOPMOST, AfxRegisterWndClass(0), "wizard", WS_POPUP | WS_VISIBLE,
                    CRect(frame.BottomRight() - CSize(100, 50), frame.BottomRight()), nullptr, 0);
    const HWND popup = PopUp(service, 16, "news7And24");
    ::GetWindowRect(popup, &message);
    EXPECT_EQ(message.BottomRight(), frame.BottomRight() - CSize(0, 50));
    DestroyWindow(popup);
    wizard.DestroyWindow();
}

TEST_F(Tools, AMessageLeadsToWebPagesOnly) {
    const std::pair<const char*, bool> pages[] = {{"news7And24", true},
                                                  {"https://example.org/a?b=c:d", true},
                                                  {"file:///etc/passwd", false},
                                                  {"javascript:/*://*/document.title", false},
                                                  {"chrome://quit", false}};
    for (const auto& [page, opens] : pages) {
        const HWND popup = PopUp(service, 16, page);
        EXPECT_EQ(!!IsWindowVisible(hand::FindChild(popup, CDlgMsgPop::c_link)), opens) << page;
        DestroyWindow(popup);
    }
    const HWND popup = PopUp(service, 29, "file:///etc/passwd");
    program.TakeNotes();
    hand::Click(hand::FindChild(popup, CDlgMsgPop::c_exchangeCode));
    EXPECT_THAT(program.TakeNotes(), testing::HasSubstr("code=000001.SZ.stock"));
    DestroyWindow(popup);
}
