/*
 * Puts a Qt line edit into a Win32 child window and checks that it follows the window's place,
 * takes keys while that window has the focus and cannot be reached once the window is destroyed.
 * The helpers get at the widget through AskEmbedded, which hands it over as void*, so their casts
 * hold only for the QLineEdit created here.
 */
#include <QLineEdit>

#include <gmock/gmock.h>

#include "platform/user/Embed.h"
#include "platform/user/tests/TestWindow.h"

namespace {

std::string TextIn(HWND host) {
    std::string text;
    EXPECT_TRUE(AskEmbedded(host, [&](void* widget) { text = static_cast<QLineEdit*>(widget)->text().toStdString(); }));
    return text;
}

CRect PlaceIn(HWND host) {
    CRect place;
    EXPECT_TRUE(AskEmbedded(host, [&](void* widget) {
        const QRect rect = static_cast<QWidget*>(widget)->geometry();
        place = CRect(rect.x(), rect.y(), rect.x() + rect.width(), rect.y() + rect.height());
    }));
    return place;
}

// A window manager activates a window in its own time.
bool IsActive(HWND host) {
    bool active = false;
    AskEmbedded(host, [&](void* widget) { active = static_cast<QWidget*>(widget)->isActiveWindow(); });
    return active;
}

}  // namespace

TEST(Embedding, WidgetFollowsItsWindowAndTakesKeys) {
    TestWindow top(WS_POPUP | WS_VISIBLE, {100, 100, 500, 400});
    TestWindow panel(WS_CHILD | WS_VISIBLE, {50, 50, 350, 250}, top);
    TestWindow host(WS_CHILD | WS_VISIBLE, {10, 10, 210, 40}, panel);
    ASSERT_TRUE(EmbedWidget(host, [] { return new QLineEdit; }));
    hand::Settle();
    // Relative to the top window: 50 of the panel plus 10 of the host make 60, and the size stays
    // 200 by 30.
    EXPECT_EQ(PlaceIn(host), CRect(60, 60, 260, 90));
    MoveWindow(panel, 0, 0, 300, 200, TRUE);
    hand::Settle();
    EXPECT_EQ(PlaceIn(host), CRect(10, 10, 210, 40));

    ASSERT_TRUE(hand::WaitUntil([&] { return IsActive(host); }));
    hand::Click(host);
    EXPECT_EQ(GetFocus(), host.handle);
    hand::Type("ab");
    EXPECT_EQ(TextIn(host), "ab");
    hand::Key(VK_F5);  // the field has no use for it
    EXPECT_THAT(host.Parameters(WM_KEYDOWN), testing::ElementsAre(VK_F5));

    // With the focus elsewhere, the c must reach the top window and leave the field's text alone.
    SetFocus(top);
    hand::Settle();
    hand::Type("c");
    EXPECT_EQ(TextIn(host), "ab");
    EXPECT_EQ(top.Parameters(WM_CHAR).back(), WPARAM('c'));
    DestroyWindow(host);
    EXPECT_FALSE(CallEmbedded(host, [](void*) {}));
}
