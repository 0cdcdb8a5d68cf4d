/*
 * Draws a list of colour bands in a real window and reads the pixels back. Ten lines are compared
 * under the first scale and then under the cool one, after a repaint. Two clicks then move the
 * selection, to see that the frame follows it.
 */
#include "charts/analysis/QXListBox.h"

#include <gtest/gtest.h>

#include "platform/testing/Hand.h"

namespace {

class Host : public CWnd {};

TEST(ColourBands, FillTheirLinesAndFrameTheSelectedOne) {
    Host host;
    ASSERT_TRUE(
        host.CreateEx(0, AfxRegisterWndClass(0), "host", WS_POPUP | WS_VISIBLE, CRect(0, 0, 200, 300), nullptr, 0));
    CQXListBox list;
    const DWORD style = WS_CHILD | WS_VISIBLE | LBS_OWNERDRAWVARIABLE | LBS_HASSTRINGS | LBS_NOTIFY;
    ASSERT_TRUE(list.Create(style, CRect(0, 0, 200, 300), &host, 1));
    for (int i = 0; i < 10; ++i)
        list.AddString(" ");
    // The default of 100 reads inside the band, while 0 reads the left edge, where the frame is
    // drawn.
    const auto colorOf = [&](int line, int x = 100) {
        CRect rect;
        list.GetItemRect(line, &rect);
        return hand::PixelAt(list, {x, rect.CenterPoint().y});
    };
    hand::Settle();
    EXPECT_EQ(colorOf(0), RGB(255, 0, 0));
    EXPECT_EQ(colorOf(5), RGB(255, 140, 0));
    EXPECT_EQ(colorOf(9), RGB(255, 255, 0));
    list.m_nScale = CQXListBox::cool;
    list.Invalidate();
    hand::Settle();
    EXPECT_EQ(colorOf(0), RGB(0, 28, 227));
    EXPECT_EQ(colorOf(9), RGB(0, 255, 0));

    for (const int line : {2, 4}) {
        CRect rect;
        list.GetItemRect(line, &rect);
        hand::Click(list, rect.CenterPoint());
    }
    EXPECT_EQ(colorOf(4, 0), RGB(0, 0, 0));
    // Without the frame the edge shows the band again: two lines down from (0, 28, 227), green is
    // 56 higher and blue 56 lower.
    EXPECT_EQ(colorOf(2, 0), RGB(0, 84, 171)) << "the frame went with the selection";
    host.DestroyWindow();
}

}  // namespace
