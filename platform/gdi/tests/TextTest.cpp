#include <gtest/gtest.h>

#include <cstring>
#include <thread>

#include "platform/gdi/Printing.h"
#include "platform/gdi/tests/Board.h"

namespace {

// A negative height is that of the characters themselves. The escapement is in tenths of a degree,
// counter-clockwise, and turns the letters along with the line.
HFONT Song(int height, int escapement = 0) {
    return CreateFont(height, 0, escapement, escapement, FW_NORMAL, 0, 0, 0, GB2312_CHARSET, 0, 0, 0, 0, "宋体");
}

// The rectangle that holds all that is not white.
RECT Inked(HDC dc, int width, int height) {
    // Starts inside out, so the first pixel found sets all four sides. With nothing drawn it stays
    // that way and the width is negative. Right and bottom are one past the last pixel.
    RECT box{width, height, 0, 0};
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            if (GetPixel(dc, x, y) != RGB(255, 255, 255))
                box = {min<LONG>(box.left, x), min<LONG>(box.top, y), max<LONG>(box.right, x + 1),
                       max<LONG>(box.bottom, y + 1)};
        }
    }
    return box;
}

int Width(HDC dc, const char* text) {
    SIZE size{};
    GetTextExtentPoint32(dc, text, static_cast<int>(std::strlen(text)), &size);
    return size.cx;
}

class Texts : public testing::Test {
protected:
    void SetUp() override {
        SetBkMode(board, TRANSPARENT);
        m_old = SelectObject(board, m_font);
    }
    void TearDown() override {
        // The font has to be out of the context before it is deleted.
        SelectObject(board, m_old);
        DeleteObject(m_font);
    }
    Board board{200, 100};

private:
    const HFONT m_font = Song(-12);
    HGDIOBJ m_old = nullptr;
};

TEST_F(Texts, AreAsWideAsTheirCharactersTogether) {
    EXPECT_EQ(Width(board, "成交量"), 36);
    EXPECT_EQ(Width(board, "1234.56"), Width(board, "1234") + Width(board, ".56"));
    EXPECT_EQ(Width(board, "運A"), Width(board, "運") + Width(board, "A")) << "its second byte is a backslash";
    TEXTMETRIC metrics;
    GetTextMetrics(board, &metrics);
    EXPECT_EQ(metrics.tmHeight, 12);
    int fit = 0;
    SIZE size;
    // Of 12, 24 and 36 only the first two stay within 30. The answer counts bytes, hence 4 for two
    // characters.
    GetTextExtentExPoint(board, "成交量", 6, 30, &fit, nullptr, &size);
    EXPECT_EQ(fit, 4);
}

TEST_F(Texts, StandWhereTheFormatSays) {
    struct Place {
        UINT format;
        RECT within;
    };
    // Centred, the cell is at (200 - 12) / 2 = 94 across and 44 down; the boxes leave a pixel or
    // two around it. The last case shows that DT_VCENTER does nothing without DT_SINGLELINE.
    const Place places[] = {
        {DT_SINGLELINE, {0, 0, 14, 13}},
        {DT_SINGLELINE | DT_VCENTER | DT_CENTER, {92, 43, 108, 57}},
        {DT_SINGLELINE | DT_BOTTOM | DT_RIGHT, {186, 87, 200, 100}},
        {DT_VCENTER, {0, 0, 14, 13}},
    };
    for (const Place& place : places) {
        PatBlt(board, 0, 0, 200, 100, WHITENESS);
        RECT rect{0, 0, 200, 100};
        DrawText(board, "国", -1, &rect, place.format);
        const RECT inked = Inked(board, 200, 100);
        RECT both;
        // The union equals the box only if the ink lies within it.
        UnionRect(&both, &inked, &place.within);
        EXPECT_TRUE(EqualRect(&both, &place.within)) << place.format << ": " << inked.left << "," << inked.top;
        // A blank board would pass the check above, since an empty rectangle adds nothing to a
        // union. This one catches it.
        EXPECT_GE(inked.right - inked.left, 9);
    }
}

struct WrapCase {
    const char* text;
    int width;
    UINT format;
    int lines;
    int widest;  // -1: whatever
};

TEST_F(Texts, WrapBetweenWordsAndChineseCharacters) {
    // With a width of 30 two characters make a line of 24 and the third moves down. A return, a
    // line feed or both together break once, which gives four lines. A word that is too long stays
    // whole unless DT_EDITCONTROL allows a cut.
    const WrapCase cases[] = {
        {"涨跌幅", 30, DT_WORDBREAK, 2, 24},
        {"涨跌幅", 30, 0, 1, 36},
        {"a\rb\r\nc\nd", 99, 0, 4, -1},
        {"one two", 26, DT_WORDBREAK, 2, -1},
        {"uninterrupted", 20, DT_WORDBREAK, 1, -1},
        {"a\nb", 99, DT_SINGLELINE, 1, -1},
        {"uninterrupted", 30, DT_WORDBREAK | DT_EDITCONTROL, 3, -1},
        {"", 40, DT_WORDBREAK, 0, 0},
    };
    for (const WrapCase& wrap : cases) {
        RECT rect{0, 0, wrap.width, 0};
        // DT_CALCRECT draws nothing: it returns the height and sets the right and bottom of the
        // rectangle.
        EXPECT_EQ(DrawText(board, wrap.text, -1, &rect, wrap.format | DT_CALCRECT), wrap.lines * 12) << wrap.text;
        EXPECT_EQ(rect.bottom, wrap.lines * 12);
        if (wrap.widest >= 0) {
            EXPECT_EQ(rect.right, wrap.widest) << wrap.text;
        }
    }
}

TEST_F(Texts, UnderlineTheLetterAfterTheSign) {
    // Plain measuring takes the sign as a character like others; only DrawText reads it as a mark.
    EXPECT_EQ(Width(board, "&F"), Width(board, "&") + Width(board, "F"));
    RECT plain{}, prefixed{}, doubled{}, kept{};
    DrawText(board, "F", -1, &plain, DT_CALCRECT);
    DrawText(board, "&F", -1, &prefixed, DT_CALCRECT);
    DrawText(board, "&&", -1, &doubled, DT_CALCRECT);
    DrawText(board, "&F", -1, &kept, DT_CALCRECT | DT_NOPREFIX);
    EXPECT_EQ(prefixed.right, plain.right);
    EXPECT_EQ(doubled.right, Width(board, "&"));
    EXPECT_EQ(kept.right, Width(board, "&F"));
    RECT rect{0, 0, 50, 20};
    DrawText(board, "F", -1, &rect, 0);
    const int without = Inked(board, 200, 100).bottom;
    DrawText(board, "&F", -1, &rect, 0);
    // The same F is drawn over the first, so only the line below it can move the lower edge.
    EXPECT_GT(Inked(board, 200, 100).bottom, without);
}

TEST_F(Texts, AreCutWithDotsAndStayInside) {
    RECT rect{0, 0, 60, 12};
    // Eight characters need 96 pixels and have 60.
    DrawText(board, "上证综合指数日线", -1, &rect, DT_SINGLELINE | DT_END_ELLIPSIS);
    EXPECT_LE(Inked(board, 200, 100).right, 60);
    PatBlt(board, 0, 0, 200, 100, WHITENESS);
    DrawText(board, "上证综合指数日线", -1, &rect, DT_SINGLELINE);
    EXPECT_LE(Inked(board, 200, 100).right, 60);
    // Drawn over the clipped text without wiping, as only the right edge matters and it can only
    // move outwards.
    DrawText(board, "上证综合指数日线", -1, &rect, DT_SINGLELINE | DT_NOCLIP);
    EXPECT_GT(Inked(board, 200, 100).right, 80);
}

TEST_F(Texts, TurnAroundTheirTopLeftCorner) {
    // A quarter turn left makes the text climb from (100, 50) with its letters to the right of
    // that point; a quarter turn right makes it descend with them to the left. The limits allow
    // one pixel of difference.
    for (const int escapement : {900, -900}) {
        PatBlt(board, 0, 0, 200, 100, WHITENESS);
        const HFONT font = Song(-12, escapement);
        const HGDIOBJ old = SelectObject(board, font);
        TextOut(board, 100, 50, "国国国", 6);
        const RECT inked = Inked(board, 200, 100);
        EXPECT_LE(inked.right - inked.left, 12);
        EXPECT_GE(inked.bottom - inked.top, 30);
        if (escapement > 0) {
            EXPECT_GE(inked.left, 100);
            EXPECT_LE(inked.bottom, 51);
        } else {
            EXPECT_LE(inked.right, 101);
            EXPECT_GE(inked.top, 50);
        }
        SelectObject(board, old);
        DeleteObject(font);
    }
}

TEST_F(Texts, FillTheirBackgroundWhenOpaque) {
    SetBkColor(board, RGB(0, 0, 255));
    const RECT rect{2, 2, 6, 5};
    // The flag fills the rectangle without any text and even in transparent mode. The right edge,
    // 6, stays outside.
    ExtTextOut(board, 0, 0, ETO_OPAQUE, &rect, nullptr, 0, nullptr);
    EXPECT_EQ(GetPixel(board, 5, 4), RGB(0, 0, 255));
    EXPECT_EQ(GetPixel(board, 6, 4), RGB(255, 255, 255));
    SetBkMode(board, OPAQUE);
    // Spaces have no ink, so a blue pixel here can only come from the background.
    TextOut(board, 20, 20, "  ", 2);
    EXPECT_EQ(GetPixel(board, 21, 25), RGB(0, 0, 255));
}

TEST(Fonts, GiveEqualWidthsOnEveryThread) {
    constexpr const char* c_text = "上证指数 3012.45 +1.23% 换手率 ABCxyz";
    const auto measure = [&](const char* face) {
        Board board(1, 1);
        const HFONT font = CreateFont(-14, 0, 0, 0, FW_BOLD, 0, 0, 0, 1, 0, 0, 0, 0, face);
        const HGDIOBJ old = SelectObject(board, font);
        const int width = Width(board, c_text);
        SelectObject(board, old);
        DeleteObject(font);
        return width;
    };
    int widths[4] = {};
    {
        // The inner block ends with the threads joined, so all widths are written before they are
        // compared. Each thread writes its own element and needs no lock.
        std::vector<std::jthread> threads;
        // Two widths go into one number: 400 and 390 would give 400390. The second face does not
        // exist, so its replacement must be the same on every thread as well.
        for (int& width : widths)
            threads.emplace_back([&] { width = measure("微软雅黑") * 1000 + measure("no such face"); });
    }
    for (const int width : widths)
        EXPECT_EQ(width, widths[0]);
    EXPECT_GT(widths[0], 150000);
}

TEST(Printing, GoesToAFileAndCanBeToldApart) {
    const std::string file = testing::TempDir() + "velmora-print.pdf";
    const HDC dc = gdi::OpenPrinter({"", file, true, true, 1});
    ASSERT_TRUE(dc);
    EXPECT_EQ(GetDeviceCaps(dc, TECHNOLOGY), DT_RASPRINTER);
    EXPECT_GT(GetDeviceCaps(dc, HORZRES), GetDeviceCaps(dc, VERTRES));
    const DOCINFO document{sizeof(DOCINFO), "日线", nullptr, nullptr, 0};
    EXPECT_GT(StartDoc(dc, &document), 0);
    for (int page = 0; page < 2; ++page) {
        EXPECT_GT(StartPage(dc), 0);
        // Holds for the second page too, after the first had text at this place.
        EXPECT_EQ(GetPixel(dc, 100, 100), RGB(255, 255, 255));
        TextOut(dc, 100, 100, "日线", 4);
        EXPECT_GT(EndPage(dc), 0);
    }
    EXPECT_GT(EndDoc(dc), 0);
    DeleteDC(dc);
    FILE* const written = std::fopen(file.c_str(), "rb");
    ASSERT_TRUE(written);
    char head[4] = {};
    EXPECT_EQ(std::fread(head, 1, 4, written), 4u);
    EXPECT_EQ(std::memcmp(head, "%PDF", 4), 0);
    std::fclose(written);
    std::remove(file.c_str());
}

}  // namespace
