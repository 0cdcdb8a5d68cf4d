/*
 * Draws shapes that reach a billion units past a board of a few pixels, feeds the picture reader a
 * small file that unpacks to a huge one, and checks enlarged and bold text. Most tests draw on a
 * Board and compare its Rows, one letter for a pixel and one line for a row. The far shapes have
 * to end quickly as well as correctly, so a test that hangs or runs out of memory has failed too.
 */
#include <gtest/gtest.h>

#include "platform/gdi/Picture.h"
#include "platform/gdi/tests/Board.h"

namespace {

constexpr int c_far = 1'000'000'000;

// Worked out whole, each of these needs more memory than there is.
TEST(FarShapes, CostWhatIsSeenOfThem) {
    Board board(4, 3), source(2, 1);
    SelectObject(board, GetStockObject(BLACK_BRUSH));
    // The left end of the ellipse is at x = 2 and its middle row near y = 0, so on three rows the
    // edge looks straight.
    Ellipse(board, 2, -c_far, c_far, c_far);
    EXPECT_EQ(board.Rows(), "..##\n..##\n..##\n");
    // Pie and Arc only have to come to an end here: the picture stretched below covers all they
    // leave.
    Pie(board, -c_far, -c_far, c_far, c_far, 5, 0, 5, 0);
    Arc(board, -c_far, -c_far, c_far, c_far, 5, 0, 0, 5);
    SetPixel(source, 0, 0, RGB(255, 0, 0));
    SetPixel(source, 1, 0, RGB(0, 0, 255));
    // Each of the two source pixels becomes a billion wide. The seam is at 2 - c_far + c_far = 2,
    // so columns 0 and 1 are red. The width of 2,000,000,000 still fits an int.
    StretchBlt(board, 2 - c_far, -c_far, 2 * c_far, 2 * c_far, source, 0, 0, 2, 1, SRCCOPY);
    EXPECT_EQ(board.Rows(), "rrbb\nrrbb\nrrbb\n");
}

TEST(FarShapes, DotsKeepTheirPlaces) {
    Board board(8, 2);
    const HPEN pen = CreatePen(PS_DOT, 2, RGB(0, 0, 0));
    const HGDIOBJ before = SelectObject(board, pen);
    // Dots and gaps are two pixels each, a period of 4. Counted from -16,000,002 a dot begins at x
    // = 2, as 16,000,004 is a multiple of 4.
    MoveToEx(board, -16'000'002, 1, nullptr);
    LineTo(board, c_far, 1);
    DeleteObject(SelectObject(board, before));
    EXPECT_EQ(board.Rows(), "..##..##\n..##..##\n");
}

TEST(SmallFiles, AreRefusedWhenTheirFramesWouldFillTheMemory) {
    const auto animation = [](int frames) {
        // The length is given because the text holds zero bytes, which would end it early.
        std::string file("GIF89a\xA0\x0F\xA0\x0F\x80\0\0\0\0\0\xFF\xFF\xFF", 19);  // 4000 x 4000
        for (int i = 0; i < frames; ++i)
            file.append(",\0\0\0\0\1\0\1\0\0\2\2\x44\1\0", 15);
        file += ';';
        return CxImage(reinterpret_cast<const BYTE*>(file.data()), static_cast<DWORD>(file.size()), 0).IsValid();
    };
    EXPECT_TRUE(animation(1));
    // Fifty frames take 19 + 50 * 15 + 1 = 770 bytes in the file but 800 million pixels once
    // unpacked.
    EXPECT_FALSE(animation(50));
}

TEST(StretchedContext, EnlargesShapesPensAndLetters) {
    Board board(200, 60);
    SetMapMode(board, MM_ANISOTROPIC);
    SetWindowExtEx(board, 10, 10, nullptr);
    SetViewportExtEx(board, 40, 30, nullptr);
    RECT box;
    GetClipBox(board, &box);
    // One unit is 4 pixels across and 3 down, so 200 x 60 pixels are 50 x 20 units.
    EXPECT_EQ(CRect(box), CRect(0, 0, 50, 20));
    SelectObject(board, GetStockObject(DEFAULT_GUI_FONT));
    SetBkColor(board, RGB(0, 0, 255));
    TextOut(board, 1, 1, "国", -1);
    MoveToEx(board, 40, 0, nullptr);
    LineTo(board, 40, 20);
    SetMapMode(board, MM_TEXT);
    const std::string rows = board.Rows();
    // A row takes 201 characters with its line break. The text begins at y = 1 * 3, so row 3 is
    // its first.
    const std::string top = rows.substr(3 * 201, 200), middle = rows.substr(20 * 201, 200);
    EXPECT_EQ(top.find_first_not_of('.'), 4u);
    // The blue background shows the cell: it starts at 1 * 4 and is 12 * 4 wide, up to 52.
    EXPECT_EQ(top.find('.', 4), 4u + 4 * 12);
    EXPECT_GT(middle.find_last_of('#', 100), 40u) << "the right stroke of the character";
    EXPECT_LT(middle.find_last_of('#', 100), 52u);
    // The pen grows to 4 pixels around x = 40 * 4 = 160, which gives 158 to 161.
    EXPECT_EQ(middle.substr(157, 6), ".####.");
}

TEST(BoldFace, DoublesLettersButNotSmallChinese) {
    const auto drawn = [](const char* face, int weight, const char* text) {
        Board board(16, 16);
        const HGDIOBJ before = SelectObject(board, CreateFont(-12, 0, 0, 0, weight, 0, 0, 0, 0, 0, 0, 0, 0, face));
        TextOut(board, 0, 0, text, -1);
        DeleteObject(SelectObject(board, before));
        return board.Rows();
    };
    EXPECT_NE(drawn("微软雅黑 Bold", FW_NORMAL, "8"), drawn("微软雅黑", FW_NORMAL, "8"));
    EXPECT_EQ(drawn("宋体", FW_BOLD, "量"), drawn("宋体", FW_NORMAL, "量"));
}

}  // namespace
