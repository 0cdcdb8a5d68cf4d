/*
 * Pushes messages into the service and inspects the pop-up windows that come of them: where they
 * stand, how many are shown at once, in which order the waiting ones follow, and where a click on
 * them leads. Pop-ups are found by caption text or, when walking all top-level windows, by a
 * control that only they are expected to have. The tests that depend on display times step the
 * timers by hand and release them at the end.
 */
#include <set>

#include "tools/messages/DlgMsgPop.h"
#include "tools/tests/Fixture.h"

// Waits for the column name to appear as text and climbs from that control to its top-level
// window, which the caller has to destroy.
static HWND PopUp(CUtilaneObj& service, int column, const char* page) {
    common::MessageItem message{
        .columnName = "盘中快讯", .type = column, .url = page, .stockExchangeCode = "000001.SZ", .noSound = 1};
    service.PushSystemMessage(&message);
    return GetAncestor(hand::WaitForText("盘中快讯"), GA_ROOT);
}

// It stays before all others, and the user goes on typing there. Below it is the status bar.
TEST_F(Tools, AMessageStandsAboveTheOpenKeyboardWizard) {
    this->frame.MoveWindow(0, 0, 900, 1200);
    CRect frame, message;
    ::GetWindowRect(program.window, &frame);
    // With a frame of 900 by 1200 the wizard covers (630, 910) to (900, 1170), which leaves 30
    // pixels below it. The message must then end at (900, 910), right on the wizard's upper edge.
    const CRect place(frame.BottomRight() - CSize(270, 290), CSize(270, 260));
    // In the second round a message is already on the screen when the wizard opens, and the
    // warning must still find its place above the wizard.
    for (const bool isMessageFirst : {false, true}) {
        const HWND first = isMessageFirst ? PopUp(service, 16, "news7And24") : nullptr;
        CWnd wizard;
        wizard.CreateEx(WS_EX_TOPMOST, AfxRegisterWndClass(0), "wizard", WS_POPUP | WS_VISIBLE, place, nullptr, 0);
        common::MessageItem warning{.columnName = "预警",
                                    .type = common::MessageColumn_Warning,
                                    .stockExchangeCode = "000001.SZ",
                                    .noSound = 1};
        service.PushSystemMessage(&warning);
        const HWND popup = GetAncestor(hand::WaitForText("预警"), GA_ROOT);
        ::GetWindowRect(popup, &message);
        EXPECT_EQ(message.BottomRight(), CPoint(frame.right, place.top)) << isMessageFirst;
        DestroyWindow(popup);
        DestroyWindow(first);
        wizard.DestroyWindow();
    }
}

TEST_F(Tools, EachOfManyMessagesCanBeRead) {
    constexpr int c_count = 9;
    for (int i = 0; i < c_count; ++i) {
        common::MessageItem message{.columnName = "盘中快讯", .content = std::to_string(i), .type = 16, .noSound = 1};
        service.PushSystemMessage(&message);
    }
    hand::Settle();
    CRect frame;
    ::GetWindowRect(program.window, &frame);
    std::set<HWND> seen;
    // Checks the pop-ups that are visible now and adds them to seen. It returns the last one met
    // from the top, so the lowest in the Z order, or null when none is left, which ends the loop
    // at the end of the test.
    const auto look = [&] {
        std::vector<CRect> places;
        HWND top = nullptr;
        for (HWND window = GetTopWindow(nullptr); window; window = GetWindow(window, GW_HWNDNEXT)) {
            if (!IsWindowVisible(window) || !GetDlgItem(window, CDlgMsgPop::c_exchangeCode))
                continue;
            CRect place, common;
            ::GetWindowRect(window, &place);
            for (const CRect& other : places)
                EXPECT_FALSE(common.IntersectRect(&place, &other)) << "one hides the other";
            places.push_back(place);
            seen.insert(window);
            // The union equals the frame only if the pop-up lies wholly inside it.
            EXPECT_TRUE(common.UnionRect(&frame, &place) && common == frame);
            EXPECT_GE(place.top, frame.CenterPoint().y) << "there stand price and trades";
            top = window;
        }
        return top;
    };
    hand::StepTimers(0);
    const HWND one = look();
    const size_t atOnce = seen.size();
    EXPECT_GT(atOnce, 1u);
    EXPECT_LT(atOnce, size_t(c_count));
    hand::Click(GetDlgItem(one, CDlgMsgPop::c_close));
    hand::StepTimers(100);
    look();
    // Windows are counted by handle: the remaining ones are in the set already, so exactly one new
    // handle means that one waiting message moved up.
    EXPECT_EQ(seen.size(), atOnce + 1) << "who closes one makes room for the next";
    // Steps the timers on until no pop-up is left; by then all nine must have been seen.
    while (look())
        hand::StepTimers(10000);
    EXPECT_EQ(seen.size(), size_t(c_count));
    hand::ReleaseTimers();
}

TEST_F(Tools, WhatWasJustDoneIsToldBeforeTheWarningsThatWait) {
    frame.MoveWindow(0, 0, 900, 200);  // its half has no room for one
    hand::StepTimers(0);
    const auto push = [&](int column, const char* text) {
        common::MessageItem message{.content = text, .type = column, .noSound = 1};
        service.PushSystemMessage(&message);
    };
    // One warning is on the screen when the other two messages arrive behind the rest. They are
    // expected second and third, before any further warning.
    for (int i = 0; i < 150; ++i)
        push(common::MessageColumn_Warning, "到价");
    push(common::MessageColumn_SelfGroups, "分组已满");
    push(common::MessageColumn_Reminder, "请重试");
    std::string told;
    int count = 0;
    // Each round reads one pop-up and then steps the timers far enough for it to go. One that
    // outlived its step would be counted twice. The count grows only after a pop-up was found, as
    // the break comes before it.
    for (HWND popup = nullptr;; ++count) {
        hand::Settle();
        popup = GetTopWindow(nullptr);
        while (popup && !(IsWindowVisible(popup) && GetDlgItem(popup, CDlgMsgPop::c_exchangeCode)))
            popup = GetWindow(popup, GW_HWNDNEXT);
        if (!popup)
            break;
        char text[20] = "";
        GetDlgItemText(popup, CDlgMsgPop::c_text, text, sizeof text);
        if (count < 4)
            told += text + std::string(" ");
        hand::StepTimers(text == std::string("到价") ? 10000 : 3000);
    }
    EXPECT_EQ(CString(told), "到价 分组已满 请重试 到价 ");
    // 152 messages were pushed and 101 are shown, so the queue is bounded and 51 of them never
    // appear.
    EXPECT_EQ(count, 101);
    hand::ReleaseTimers();
}

TEST_F(Tools, AMessageLeadsToWebPagesOnly) {
    // A bare page name counts as a page of the program and gets a link like a web address. The
    // javascript entry contains "://", so looking for those characters alone would not tell it
    // from a web address.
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
    // In these columns a click on the code leads to the security, whatever the message carries as
    // its page.
    for (const int column : {common::MessageColumn_Security, common::MessageColumn_Warning}) {
        const HWND popup = PopUp(service, column, "file:///etc/passwd");
        // Drops what was noted before, so that the check below sees the click alone.
        program.TakeNotes();
        hand::Click(hand::FindChild(popup, CDlgMsgPop::c_exchangeCode));
        EXPECT_THAT(program.TakeNotes(), testing::HasSubstr("code=000001.SZ.stock")) << column;
        DestroyWindow(popup);
    }
}
