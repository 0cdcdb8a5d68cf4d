#include "tools/messages/DlgMsgPop.h"
#include "tools/tests/Fixture.h"

static HWND PopUp(CUtilaneObj& service, int column, const char* page) {
    common::MessageItem message{
        .columnName = "盘中快讯", .type = column, .url = page, .stockExchangeCode = "000001.SZ", .noSound = 1};
    service.PushSystemMessage(&message);
    return GetAncestor(hand::WaitForText("盘中快讯"), GA_ROOT);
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
