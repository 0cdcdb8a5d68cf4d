/*
 * Draws one shape at a time on a small white board and compares every pixel with a picture made of
 * letters. The table holds a name, a drawing function and the expected rows for each case, and a
 * single parameterized test runs them all, each on a new board. Arcs and pies are checked at
 * chosen points instead. Together they pin down which edge pixels belong to a shape, which is
 * where a change to the drawing code shows first.
 */
#include <gtest/gtest.h>

#include <functional>

#include "platform/gdi/tests/Board.h"

namespace {

// The rows are 8 lines of 10 letters: a dot for white, # for black, r, g and b for the pure
// colours and ? for a mixture.
struct ShapeCase {
    const char* name;
    std::function<void(HDC)> draw;
    const char* rows;
};
// Found by the test library through the namespace of ShapeCase, so it must stay in the same one.
// Failures then show the name.
void PrintTo(const ShapeCase& shape, std::ostream* out) {
    *out << shape.name;
}

// Takes over the object: it is deleted at the end, after the old one is back, because an object
// must not be deleted while it is selected. Stock objects are selected without this.
void With(HDC dc, HGDIOBJ object, const std::function<void()>& draw) {
    const HGDIOBJ old = SelectObject(dc, object);
    draw();
    SelectObject(dc, old);
    DeleteObject(object);
}

class Shapes : public testing::TestWithParam<ShapeCase> {};

TEST_P(Shapes, CoverExactlyTheirPixels) {
    Board board(10, 8);
    GetParam().draw(board);
    EXPECT_EQ(board.Rows(), GetParam().rows);
}

const ShapeCase c_shapes[] = {
    {"LineWithoutLastPoint",
     [](HDC dc) {
         MoveToEx(dc, 1, 1, nullptr);
         // A line leaves out its end point. The next one starts there and fills it in, so the
         // corner (5, 1) is set but (5, 4) is not.
         LineTo(dc, 5, 1);
         LineTo(dc, 5, 4);
         MoveToEx(dc, 8, 6, nullptr);
         LineTo(dc, 4, 6);
     },
     "..........\n.#####....\n.....#....\n.....#....\n..........\n..........\n.....####.\n..........\n"},
    {"SlopesCoverTheSamePixelsBothWays",
     [](HDC dc) {
         // Black leaves out (9, 3) and red on the way back leaves out (0, 0). If both ways took
         // different pixels, more black than the first one would remain.
         MoveToEx(dc, 0, 0, nullptr);
         LineTo(dc, 9, 3);
         With(dc, CreatePen(PS_SOLID, 1, RGB(255, 0, 0)), [dc] {
             MoveToEx(dc, 9, 3, nullptr);
             LineTo(dc, 0, 0);
         });
     },
     "#r........\n..rrr.....\n.....rrr..\n........rr\n..........\n..........\n..........\n..........\n"},
    {"RectangleWithoutRightAndBottomEdge",
     [](HDC dc) { With(dc, CreateSolidBrush(RGB(0, 255, 0)), [dc] { Rectangle(dc, 1, 1, 6, 5); }); },
     "..........\n.#####....\n.#ggg#....\n.#ggg#....\n.#####....\n..........\n..........\n..........\n"},
    {"RectangleWithoutPenIsSmaller",
     [](HDC dc) {
         // Without a pen the area also loses a column and a row: x from 1 to 4 and y from 1 to 3.
         SelectObject(dc, GetStockObject(NULL_PEN));
         SelectObject(dc, GetStockObject(BLACK_BRUSH));
         Rectangle(dc, 1, 1, 6, 5);
     },
     "..........\n.####.....\n.####.....\n.####.....\n..........\n..........\n..........\n..........\n"},
    {"HollowRectangle",
     [](HDC dc) {
         PatBlt(dc, 0, 0, 10, 8, WHITENESS);
         // The red pixel lies inside and must survive, as the empty brush paints nothing.
         SetPixel(dc, 3, 2, RGB(255, 0, 0));
         SelectObject(dc, GetStockObject(NULL_BRUSH));
         Rectangle(dc, 1, 1, 6, 5);
     },
     "..........\n.#####....\n.#.r.#....\n.#...#....\n.#####....\n..........\n..........\n..........\n"},
    {"WidePen",
     [](HDC dc) {
         // Two pixels around y = 2 are rows 1 and 2. The ends reach out by half the width too, so
         // x runs from 1 to 7.
         With(dc, CreatePen(PS_SOLID, 2, RGB(0, 0, 255)), [dc] {
             MoveToEx(dc, 2, 2, nullptr);
             LineTo(dc, 7, 2);
         });
     },
     "..........\n.bbbbbbb..\n.bbbbbbb..\n..........\n..........\n..........\n..........\n..........\n"},
    {"DotsLeaveGapsWhenTransparent",
     [](HDC dc) {
         SetBkMode(dc, TRANSPARENT);
         // Three pixels are drawn and three left out, starting with the first point.
         With(dc, CreatePen(PS_DOT, 1, RGB(255, 0, 0)), [dc] {
             MoveToEx(dc, 0, 0, nullptr);
             LineTo(dc, 10, 0);
         });
     },
     "rrr...rrr.\n..........\n..........\n..........\n..........\n..........\n..........\n..........\n"},
    {"XorTwiceLeavesNothing",
     [](HDC dc) {
         // R2_NOT inverts what is there and ignores the pen colour, so the same line again
         // restores it.
         SetROP2(dc, R2_NOT);
         for (int i = 0; i < 2; ++i) {
             MoveToEx(dc, 0, 0, nullptr);
             LineTo(dc, 9, 7);
         }
         // Drawn once, it shows that the mode draws at all.
         MoveToEx(dc, 0, 7, nullptr);
         LineTo(dc, 4, 7);
     },
     "..........\n..........\n..........\n..........\n..........\n..........\n..........\n####......\n"},
    {"FocusRectangleTwiceLeavesNothing",
     [](HDC dc) {
         // Drawn by inverting every other pixel, here those where x + y is even: (1, 1) is set,
         // (1, 2) is not.
         const RECT once{1, 1, 6, 4}, twice{0, 0, 10, 8};
         DrawFocusRect(dc, &twice);
         DrawFocusRect(dc, &twice);
         DrawFocusRect(dc, &once);
     },
     "..........\n.#.#.#....\n..........\n.#.#.#....\n..........\n..........\n..........\n..........\n"},
    {"PolygonFillsAndOutlines",
     [](HDC dc) {
         // Unlike a rectangle, a polygon includes its far corners: (7, 6) is drawn.
         const POINT corners[] = {{1, 1}, {7, 1}, {7, 6}};
         With(dc, CreateSolidBrush(RGB(0, 255, 0)), [&] { Polygon(dc, corners, 3); });
     },
     "..........\n.#######..\n..#gggg#..\n...##gg#..\n.....#g#..\n......##..\n.......#..\n..........\n"},
    {"Ellipse", [](HDC dc) { With(dc, CreateSolidBrush(RGB(0, 255, 0)), [dc] { Ellipse(dc, 1, 0, 9, 8); }); },
     "...####...\n..#gggg#..\n.#gggggg#.\n.#gggggg#.\n.#gggggg#.\n.#gggggg#.\n..#gggg#..\n...####...\n"},
    {"FrameAndInvert",
     [](HDC dc) {
         const RECT frame{0, 0, 5, 4}, part{3, 2, 8, 5};
         FrameRect(dc, &frame, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
         // Where both overlap, the black frame turns white, as at (4, 2); the white around it
         // turns black.
         InvertRect(dc, &part);
     },
     "#####.....\n#...#.....\n#..#.###..\n###..###..\n...#####..\n..........\n..........\n..........\n"},
    {"GradientReachesBothColours",
     [](HDC dc) {
         // Colours have 16 bits, so 0xFF00 is a full 255. The right end, 10, is one past the last
         // column, yet that column must be pure blue.
         TRIVERTEX ends[2] = {{0, 0, 0xFF00, 0, 0, 0}, {10, 2, 0, 0, 0xFF00, 0}};
         GRADIENT_RECT mesh{0, 1};
         GradientFill(dc, ends, 2, &mesh, 1, GRADIENT_FILL_RECT_H);
     },
     "r????????b\nr????????b\n..........\n..........\n..........\n..........\n..........\n..........\n"},
    {"MovedOrigin",
     [](HDC dc) {
         // Window origin is subtracted: (12, 11) lands on (2, 1). The viewport origin is then
         // added, which moves the second pixel to (5, 1).
         SetWindowOrgEx(dc, 10, 10, nullptr);
         SetPixel(dc, 12, 11, RGB(0, 0, 0));
         SetViewportOrgEx(dc, 3, 0, nullptr);
         SetPixel(dc, 12, 11, RGB(255, 0, 0));
     },
     "..........\n..#..r....\n..........\n..........\n..........\n..........\n..........\n..........\n"},
    {"FarAwayLinesEndQuickly",
     [](HDC dc) {
         // Four million units for ten visible pixels: the part outside has to be skipped, for thin
         // and for wide pens.
         MoveToEx(dc, -2000000, 3, nullptr);
         LineTo(dc, 2000000, 3);
         With(dc, CreatePen(PS_SOLID, 2, RGB(255, 0, 0)), [dc] {
             MoveToEx(dc, 5, -2000000, nullptr);
             LineTo(dc, 5, 2000000);
         });
     },
     "....rr....\n....rr....\n....rr....\n####rr####\n....rr....\n....rr....\n....rr....\n....rr....\n"},
};
// The names become part of the test names, so they must be unique and hold letters and digits
// only.
INSTANTIATE_TEST_SUITE_P(, Shapes, testing::ValuesIn(c_shapes), [](const auto& info) { return info.param.name; });

TEST(Arcs, RunCounterClockwiseAndCloseWhenBothEndsAreOne) {
    Board board(11, 11);
    // From the right end to the left one over the top, so the lowest pixel stays white.
    Arc(board, 0, 0, 11, 11, 10, 5, 0, 5);
    EXPECT_EQ(GetPixel(board, 5, 0), RGB(0, 0, 0));
    EXPECT_EQ(GetPixel(board, 5, 10), RGB(255, 255, 255));
    // The points only give a direction from the centre and may lie outside. Two equal ones mean
    // the whole ellipse.
    Arc(board, 0, 0, 11, 11, 5, 11, 5, 11);
    EXPECT_EQ(GetPixel(board, 5, 10), RGB(0, 0, 0));
}

TEST(Pies, FillOnlyTheirSector) {
    Board board(21, 21);
    SelectObject(board, GetStockObject(GRAY_BRUSH));
    Pie(board, 0, 0, 21, 21, 20, 10, 10, 0);  // the upper right quarter
    EXPECT_EQ(GetPixel(board, 13, 7), RGB(128, 128, 128));
    EXPECT_EQ(GetPixel(board, 7, 7), RGB(255, 255, 255));
    EXPECT_EQ(GetPixel(board, 13, 13), RGB(255, 255, 255));
    // On the straight side from the centre (10, 10) upwards, which the pen draws.
    EXPECT_EQ(GetPixel(board, 10, 5), RGB(0, 0, 0));
}

}  // namespace
