/*
 * Checks code texts and message windows from outside: messages or calls go in, and the windows
 * that appear are looked up by text or class and then clicked, typed at or measured. A modal box
 * blocks its test, so hand::Meanwhile gets the input before DoModal begins. Windows with a
 * lifetime are brought to their end by stepping the timers.
 */
#include <gtest/gtest.h>

#include "marketdata/LocalMessageServer.h"
#include "platform/testing/Hand.h"
#include "tools/core/UtilaneObj.h"
#include "tools/messages/AutoPushInfoCenterImpl.h"
#include "tools/messages/CodeText.h"
#include "tools/messages/DlgMsgPop.h"
#include "tools/messages/MessageCenterImpl.h"
#include "tools/messages/MsgBox.h"

namespace {

HWND WindowWithText(const char* text) {
    hand::Settle();
    const HWND control = hand::FindText(text);
    return control ? GetParent(control) : nullptr;
}

}  // namespace

TEST(CodeText, TellsTheTypeByMarketAndCode) {
    // The type starts at 7 and the second argument is 0x1102, which tells two outcomes apart: a
    // text without a market takes 0x1102, while .OF keeps the 7. The code is the first six
    // characters, also for 6000001.SH.x.
    const std::pair<const char*, int> cases[] = {{"000001.SH", 0x1100},   {"688001.SH", 0x1106}, {"600000.SH", 0x1101},
                                                 {"000001.SZ", 0x1201},   {"300750.SZ", 0x120D}, {"399001.SZ", 0x1200},
                                                 {"200002.SZ", 0x1202},   {"600000", 0x1102},    {"110022.OF", 7},
                                                 {"6000001.SH.x", 0x1102}};
    for (const auto& [text, type] : cases) {
        CodeInfo info{7};
        EXPECT_TRUE(info.FromCodeMarket(text, 0x1102));
        EXPECT_EQ(info.type, type) << text;
        EXPECT_EQ(info.ToText(), std::string(text, 6));
    }
    EXPECT_FALSE(CodeInfo().FromCodeMarket("..", 0));
}

TEST(MsgBox, EndsByAButtonOrEscapeButNotByEnter) {
    hand::Meanwhile([] {
        const HWND box = hand::WaitForText("问题", 20000);
        // Enter comes first: a box that gave way to it would be gone before the click that brings
        // IDNO.
        hand::Key(VK_RETURN);
        hand::Click(hand::FindChild(box, 1011));
    });
    EXPECT_EQ(CMsgBox("删除？", "问题", MB_YESNO | MB_ICONQUESTION, nullptr).DoModal(), IDNO);
    hand::Settle();

    hand::Meanwhile([] {
        RECT client;
        GetClientRect(hand::WaitForText("长", 20000), &client);
        // Two hundred characters have to be broken into lines, which leaves the client area 451 to
        // 500 pixels wide.
        EXPECT_GT(client.right, 450);
        EXPECT_LE(client.right, 500);
        hand::Key(VK_ESCAPE);
    });
    CString text;
    for (int i = 0; i < 200; ++i)
        text += "字";
    EXPECT_EQ(CMsgBox(text, "长", MB_OK, nullptr).DoModal(), IDCANCEL);
    hand::Settle();
}

TEST(MessageCenter, OneWakeUpShowsAllThatWaitsAndPopUpsGoByThemselves) {
    CWnd owner;
    ASSERT_TRUE(owner.CreateEx(0, "Static", "", WS_POPUP, 0, 0, 10, 10, nullptr, nullptr));
    CUtilaneObj::Get().Open();
    const auto center = std::make_shared<CMessageCenter>();
    center->SetUtilane(&CUtilaneObj::Get());
    center->Start(&owner);
    hand::StepTimers(0);
    CLocalMessageServer& bus = *CLocalMessageServer::instance();
    bus.pushMsg({.content = "没有保存", .type = -2, .url = "x", .noSound = 1});
    bus.pushMsg({.title = "策略", .type = 59, .url = "x", .noSound = 1});
    bus.pushMsg({.content = "拉升", .type = 29, .url = "x", .stockExchangeCode = "000001.SZ", .noSound = 1});
    bus.pushMsg({.content = "重置", .type = -5});
    // What was pushed before Stop still has to appear by the single handle_msg call; the message
    // pushed after it must not.
    center->Stop();
    bus.pushMsg({.content = "太迟", .noSound = 1});
    center->handle_msg();

    const HWND notice = WindowWithText("没有保存"), report = WindowWithText("策略。"), move = WindowWithText("拉升");
    ASSERT_TRUE(notice && report && move);
    EXPECT_FALSE(WindowWithText("重置") || WindowWithText("太迟"));
    EXPECT_EQ(WindowWithText("自选股"), notice);
    EXPECT_TRUE(hand::FindChild(report, CDlgMsgPop::c_link) && hand::FindChild(move, CDlgMsgPop::c_exchangeCode));
    EXPECT_FALSE(hand::FindChild(notice, CDlgMsgPop::c_link) || hand::FindChild(move, CDlgMsgPop::c_link));
    // The notice is gone after 3000 ms, the other two after 10000 in all.
    hand::StepTimers(3000);
    EXPECT_TRUE(!IsWindow(notice) && IsWindow(report));
    hand::StepTimers(7000);
    EXPECT_FALSE(IsWindow(report) || IsWindow(move));
    hand::ReleaseTimers();
}

TEST(AutoPushInfoCenter, ShowsOneWindowAtATimeAndNoneForAnAddress) {
    // Gives 0 when there is no window, so one number tells both presence and size.
    const auto height = [] {
        hand::Settle();
        RECT client{};
        if (const HWND window = FindWindow("XInfoWnd", nullptr))
            GetClientRect(window, &client);
        return client.bottom;
    };
    CAutoPushInfoCenter center;
    center.ShowInfoWnd({.title = "甲"});
    EXPECT_EQ(height(), 180);
    // A message with an address shows no window here, and the earlier one goes too: the height
    // falls from 180 to 0.
    center.ShowMessage(R"({"url":"page"})", 0);
    EXPECT_EQ(height(), 0);
    center.ShowMessage(R"({"title":"t","param":"999"})", IAutoPushInfoCenter::c_tallStyle);
    EXPECT_EQ(height(), 500);
    hand::Click(FindWindow("XInfoWnd", nullptr));
    EXPECT_EQ(height(), 0);
}
