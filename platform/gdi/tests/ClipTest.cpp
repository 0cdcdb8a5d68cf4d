/*
 * Checks regions as sets of pixels, then the clip that contexts build from them, and last a
 * context opened directly on pixels. Region arithmetic is compared with a plain grid; clips are
 * judged by what drawing leaves on a Board or by what the context reports.
 */
#include <gtest/gtest.h>

#include "platform/gdi/Region.h"
#include "platform/gdi/Surface.h"
#include "platform/gdi/tests/Board.h"

using gdi::Region;

namespace {

TEST(Regions, CombineLikeSetsOfPixels) {
    // Random rectangles against a plain grid of cells.
    constexpr int c_size = 12;
    // A fixed seed makes a failing step come back in each run.
    unsigned seed = 7;
    // Takes the upper 16 bits, since the low bits of such a generator repeat quickly; the result
    // is 0 to limit - 1.
    const auto next = [&seed](int limit) { return static_cast<int>((seed = seed * 1103515245 + 12345) >> 16) % limit; };
    Region region;
    bool cells[c_size][c_size] = {};
    for (int step = 0; step < 400; ++step) {
        // The right edge can fall at or left of the left one, as in 9 to 4. Such a rectangle holds
        // no pixel and must change nothing.
        const RECT rect{next(c_size), next(c_size), 1 + next(c_size), 1 + next(c_size)};
        const int mode = next(8);
        for (int y = 0; y < c_size; ++y) {
            for (int x = 0; x < c_size; ++x) {
                const bool inside = PtInRect(&rect, {x, y});
                bool& cell = cells[y][x];
                // Modes 0 to 3 add, 4 and 5 subtract, 6 and 7 flip; the region below must split
                // them in the same way.
                cell = mode < 4 ? cell || inside : mode < 6 ? cell && !inside : cell != inside;
            }
        }
        region = mode < 4 ? region | rect : mode < 6 ? region - rect : region ^ rect;
        for (int y = 0; y < c_size; ++y) {
            for (int x = 0; x < c_size; ++x)
                ASSERT_EQ(region.Contains(x, y), cells[y][x]) << "step " << step << " at " << x << "," << y;
        }
    }
    // Two halves that touch must equal the whole, so equality cannot depend on how a region was
    // built. Right edges are exclusive, so neighbours at x = 4 share nothing.
    EXPECT_EQ(Region(0, 0, 4, 2) | Region(0, 2, 4, 4), Region(0, 0, 4, 4));
    EXPECT_TRUE((Region(0, 0, 4, 4) & Region(4, 0, 8, 4)).IsEmpty());
}

TEST(Clip, HoldsForEveryKindOfDrawing) {
    Board board(8, 5);
    const HRGN clip = CreateRectRgn(1, 1, 7, 4);
    SelectClipRgn(board, clip);
    ExcludeClipRect(board, 3, 2, 5, 3);
    PatBlt(board, 0, 0, 8, 5, BLACKNESS);
    SetPixel(board, 0, 0, RGB(255, 0, 0));
    MoveToEx(board, 0, 2, nullptr);
    // The line crosses the hole at columns 3 and 4 of row 2, which must stay white.
    LineTo(board, 8, 2);
    // Has to come before the clip is dropped, as it is the clip that makes GetPixel fail here.
    EXPECT_EQ(GetPixel(board, 0, 0), CLR_INVALID);
    SelectClipRgn(board, nullptr);
    EXPECT_EQ(board.Rows(), "........\n.######.\n.##..##.\n.######.\n........\n");
    EXPECT_EQ(GetClipRgn(board, clip), 0);
    DeleteObject(clip);
}

TEST(Clip, PathOfARectangleLeavesItsWholeSize) {
    for (const int mode : {RGN_COPY, RGN_DIFF}) {
        Board board(12, 12);
        BeginPath(board);
        Rectangle(board, 0, 0, 10, 10);
        EndPath(board);
        EXPECT_TRUE(SelectClipPath(board, mode));
        // The path covers columns 0 to 9: pixel 9 is inside it and 10 is not, so the two modes
        // give opposite answers.
        EXPECT_EQ(PtVisible(board, 9, 9), mode == RGN_COPY);
        EXPECT_EQ(PtVisible(board, 10, 9), mode == RGN_DIFF);
    }
}

TEST(Clip, ComesBackWithRestore) {
    Board board(4, 4);
    const int saved = SaveDC(board);
    IntersectClipRect(board, 0, 0, 1, 1);
    SetTextColor(board, RGB(1, 2, 3));
    RECT box;
    EXPECT_EQ(GetClipBox(board, &box), SIMPLEREGION);
    EXPECT_EQ(box.right, 1);
    EXPECT_TRUE(RestoreDC(board, saved));
    GetClipBox(board, &box);
    EXPECT_EQ(box.right, 4);
    EXPECT_EQ(GetTextColor(board), RGB(0, 0, 0));
    // The restore above used up the only saved state, so there is none left to go back to.
    EXPECT_FALSE(RestoreDC(board, -1));
}

// What the window layer does: its pixels, its clip, its origin.
TEST(Surface, TellsWhatWasDrawnAndSurvivesAChangeOfThePicture) {
    auto pixels = gdi::MakePixels(20, 20);
    RECT drawn{};
    int calls = 0;
    const HDC dc = gdi::OpenContext({pixels, {5, 5}, Region(5, 5, 15, 15), nullptr, [&](HDC, const RECT& part) {
                                         drawn = part;
                                         ++calls;
                                     }});
    const std::weak_ptr<gdi::Pixels> watched = pixels;
    // From here on the context alone keeps the pixels alive, and the weak pointer can tell when it
    // lets go.
    pixels.reset();
    // With the origin at (5, 5) this covers columns 2 to 7 and rows 7 to 10; the clip cuts it to
    // start at column 5, which gives the rectangle expected below.
    PatBlt(dc, -3, 2, 6, 4, WHITENESS);
    EXPECT_EQ(watched.lock()->Row(7)[5], 0xFFFFFFFF);
    EXPECT_EQ(watched.lock()->Row(7)[4], 0u);
    EXPECT_TRUE(gdi::CloseContext(dc));
    EXPECT_FALSE(gdi::CloseContext(dc));
    EXPECT_EQ(calls, 1);
    const RECT expected{5, 7, 8, 11};
    EXPECT_TRUE(EqualRect(&drawn, &expected));
    EXPECT_TRUE(watched.expired());
    EXPECT_FALSE(PatBlt(dc, 0, 0, 1, 1, WHITENESS)) << "a dead handle draws";
}

}  // namespace
