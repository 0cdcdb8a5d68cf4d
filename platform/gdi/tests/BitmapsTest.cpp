/*
 * Draws a few pixels through the GDI calls and reads them back as raw bytes, as GetPixel colours
 * or as the letter rows of a Board. The tests go from bitmaps and their memory through copying,
 * stretching and blending to masks, image lists, icons and encoded pictures. A context gets its
 * old object back before the selected one is deleted, except where a test is about that very
 * order.
 */
#include <gtest/gtest.h>

#include <cstring>
#include <vector>

#include "platform/gdi/Picture.h"
#include "platform/gdi/Surface.h"
#include "platform/gdi/tests/Board.h"

namespace {

constexpr COLORREF c_red = RGB(255, 0, 0), c_green = RGB(0, 255, 0), c_blue = RGB(0, 0, 255),
                   c_white = RGB(255, 255, 255);

struct Layout {
    int depth;
    int height;  // negative: top row first
};
class DibSections : public testing::TestWithParam<Layout> {};

TEST_P(DibSections, ShareTheirMemoryWithDrawing) {
    const auto [depth, height] = GetParam();
    struct {
        BITMAPINFOHEADER header;
        RGBQUAD colors[256];
    } info{};
    info.header = {sizeof(BITMAPINFOHEADER), 3, height, 1, static_cast<WORD>(depth), BI_RGB, 0, 0, 0, 0, 0};
    // RGBQUAD runs blue, green, red, so index 1 is red and index 2 blue; the other entries stay
    // zero, which is black.
    info.colors[1] = {0, 0, 255, 0};
    info.colors[2] = {255, 0, 0, 0};
    BYTE* bits = nullptr;
    const HBITMAP bitmap = CreateDIBSection(nullptr, reinterpret_cast<BITMAPINFO*>(&info), DIB_RGB_COLORS,
                                            reinterpret_cast<void**>(&bits), nullptr, 0);
    ASSERT_TRUE(bits);
    const HDC dc = CreateCompatibleDC(nullptr);
    const HGDIOBJ old = SelectObject(dc, bitmap);
    SetPixel(dc, 1, 0, c_red);

    // Rows are padded to 4 bytes: 3 pixels of 8 bits give (24 + 31) / 32 * 4 = 4, of 24 bits (72 +
    // 31) / 32 * 4 = 12.
    const int pitch = (3 * depth + 31) / 32 * 4;
    // With a positive height the bottom row comes first in memory, so of the two rows the top one
    // starts one pitch in.
    BYTE* const top = bits + (height > 0 ? pitch : 0);
    const int bytes = depth / 8;
    if (depth == 8) {
        EXPECT_EQ(top[1], 1);
        top[2] = 2;
    } else {
        // Bytes lie as blue, green, red: offset 2 in pixel 1 is its red, and setting the first
        // byte of pixel 2 makes it blue.
        EXPECT_EQ(top[bytes + 2], 255);
        EXPECT_EQ(top[bytes], 0);
        top[2 * bytes] = 255;
    }
    // Pixel 2 was written only through the pointer, so blue here proves that GetPixel sees this
    // memory and not a copy.
    EXPECT_EQ(GetPixel(dc, 2, 0), c_blue);
    EXPECT_EQ(GetPixel(dc, 1, 0), c_red);
    EXPECT_EQ(GetPixel(dc, 1, 1), RGB(0, 0, 0));
    DIBSECTION record{};
    EXPECT_EQ(GetObject(bitmap, sizeof(record), &record), static_cast<int>(sizeof(record)));
    EXPECT_EQ(record.dsBm.bmBits, bits);
    EXPECT_EQ(record.dsBm.bmWidthBytes, pitch);
    SelectObject(dc, old);
    DeleteDC(dc);
    EXPECT_TRUE(DeleteObject(bitmap));
}
INSTANTIATE_TEST_SUITE_P(, DibSections,
                         testing::Values(Layout{8, 2}, Layout{8, -2}, Layout{24, 2}, Layout{24, -2}, Layout{32, 2},
                                         Layout{32, -2}),
                         [](const auto& info) {
                             return std::to_string(info.param.depth) + (info.param.height < 0 ? "TopDown" : "BottomUp");
                         });

TEST(Bitmaps, StayInOneContextAndOutliveIt) {
    Board board(2, 2);
    const HDC other = CreateCompatibleDC(nullptr);
    // The board's own context still holds this bitmap, and a bitmap can be in only one context at
    // a time.
    EXPECT_EQ(SelectObject(other, board.bitmap), nullptr);
    const HBITMAP mine = CreateBitmap(1, 1, 1, 32, nullptr);
    const HGDIOBJ none = SelectObject(other, mine);
    ASSERT_TRUE(none);
    EXPECT_EQ(SelectObject(other, none), mine);
    SelectObject(other, mine);
    // The bitmap is still selected here; only the context may go, and the handle stays good until
    // DeleteObject.
    DeleteDC(other);
    BITMAP record;
    EXPECT_EQ(GetObject(mine, sizeof(record), &record), static_cast<int>(sizeof(record)));
    DeleteObject(mine);
    EXPECT_EQ(GetObject(mine, sizeof(record), &record), 0);
}

TEST(Bitmaps, GoOutAndInUnchanged) {
    Board board(3, 2);
    SetPixel(board, 0, 0, c_red);
    SetPixel(board, 2, 1, c_blue);
    for (const int depth : {24, 32}) {
        BITMAPINFO info{};
        info.bmiHeader.biSize = sizeof(BITMAPINFOHEADER);
        // Without a buffer and with a zero biBitCount the call only fills in the header; the
        // wanted depth is set afterwards, for the second call.
        EXPECT_EQ(GetDIBits(board, board.bitmap, 0, 0, nullptr, &info, DIB_RGB_COLORS), 2);
        EXPECT_EQ(info.bmiHeader.biWidth, 3);
        info.bmiHeader.biBitCount = static_cast<WORD>(depth);
        std::vector<BYTE> bits(100);
        ASSERT_EQ(GetDIBits(board, board.bitmap, 0, 2, bits.data(), &info, DIB_RGB_COLORS), 2);
        const HBITMAP copy = CreateDIBitmap(board, &info.bmiHeader, CBM_INIT, bits.data(), &info, DIB_RGB_COLORS);
        Board target(3, 2);
        const HDC source = CreateCompatibleDC(board);
        const HGDIOBJ old = SelectObject(source, copy);
        BitBlt(target, 0, 0, 3, 2, source, 0, 0, SRCCOPY);
        EXPECT_EQ(target.Rows(), "r..\n..b\n") << depth;
        SelectObject(source, old);
        DeleteDC(source);
        DeleteObject(copy);
    }
}

TEST(Blits, MoveAPictureOverItself) {
    Board board(6, 2);
    for (int x = 0; x < 3; ++x)
        SetPixel(board, x, 0, x == 0 ? c_red : x == 1 ? c_green : c_blue);
    // Source and target share columns 1 to 4. Copied in place from left to right, the red of
    // column 0 would run along the whole row.
    BitBlt(board, 1, 0, 5, 2, board, 0, 0, SRCCOPY);
    EXPECT_EQ(board.Rows(), "rrgb..\n......\n");
    BitBlt(board, 0, 1, 6, 1, board, 1, 0, SRCCOPY);  // one row beyond the right end: not touched
    EXPECT_EQ(board.Rows(), "rrgb..\nrgb...\n");
    // Column 1 is shut and keeps its r and g while the rest moves left: in "rrgb.." column 2 takes
    // the b of column 3, giving "rrb...". The clip is dropped before Rows(), since GetPixel gives
    // no colour for clipped pixels.
    ExcludeClipRect(board, 1, 0, 2, 2);
    BitBlt(board, 0, 0, 5, 2, board, 1, 0, SRCCOPY);
    SelectClipRgn(board, nullptr);
    EXPECT_EQ(board.Rows(), "rrb...\ngg....\n");
}

TEST(Blits, StretchKeepsOneColourToTheLastPixel) {
    for (const int mode : {COLORONCOLOR, HALFTONE}) {
        for (const int width : {1, 2, 5}) {
            Board source(width, 2), target(9, 7);
            const RECT all{0, 0, 9, 7};
            const HBRUSH brush = CreateSolidBrush(c_green);
            FillRect(source, &all, brush);
            DeleteObject(brush);
            SetStretchBltMode(target, mode);
            // Going from 2 or 5 columns to 7, and from 2 rows to 5, gives source pixels uneven
            // shares, and averaging must not mix in anything from beyond the edge. The white
            // margin of one pixel shows any overrun.
            StretchBlt(target, 1, 1, 7, 5, source, 0, 0, width, 2, SRCCOPY);
            // A zero width must draw nothing, whatever the height.
            StretchBlt(target, 0, 0, 0, -3, source, 0, 0, width, 2, SRCCOPY);
            EXPECT_EQ(target.Rows(), ".........\n.ggggggg.\n.ggggggg.\n.ggggggg.\n.ggggggg.\n.ggggggg.\n.........\n");
        }
    }
}

TEST(Blits, LeaveOutOneColourExactly) {
    Board source(3, 1), target(6, 1);
    SetPixel(source, 0, 0, RGB(255, 0, 255));
    // One step off in red is enough to be drawn; it shows as '?', twice because 3 columns become
    // 6.
    SetPixel(source, 1, 0, RGB(254, 0, 255));
    SetPixel(source, 2, 0, c_red);
    TransparentBlt(target, 0, 0, 6, 1, source, 0, 0, 3, 1, RGB(255, 0, 255));
    EXPECT_EQ(target.Rows(), "..??rr\n");
}

TEST(Blits, BlendByConstantAndByPixel) {
    Board target(3, 1);
    auto pixels = gdi::MakePixels(3, 1);
    // Colours are already multiplied by alpha. Over white, red gives 128 + (255 - 128) = 255,
    // while green and blue give 0 + 127 = 127.
    pixels->Row(0)[0] = 0x80800000;  // half red
    pixels->Row(0)[1] = 0xFF0000FF;
    const HBITMAP bitmap = CxImage::FromPixels(pixels, true).MakeBitmap();
    const HDC source = CreateCompatibleDC(target);
    const HGDIOBJ old = SelectObject(source, bitmap);
    AlphaBlend(target, 0, 0, 3, 1, source, 0, 0, 3, 1, {AC_SRC_OVER, 0, 255, AC_SRC_ALPHA});
    EXPECT_EQ(GetPixel(target, 0, 0), RGB(255, 127, 127));
    EXPECT_EQ(GetPixel(target, 1, 0), c_blue);
    EXPECT_EQ(GetPixel(target, 2, 0), c_white);
    // Without AC_SRC_ALPHA only the constant counts: 51 / 255 is one fifth, so red and green fall
    // to 255 * 4 / 5 = 204 and blue stays 255.
    AlphaBlend(target, 2, 0, 1, 1, source, 1, 0, 1, 1, {AC_SRC_OVER, 0, 51, 0});
    EXPECT_EQ(GetPixel(target, 2, 0), RGB(204, 204, 255));
    SelectObject(source, old);
    DeleteDC(source);
    DeleteObject(bitmap);
}

TEST(Masks, ShapeAColouredPicture) {
    // The old way to draw a shaped picture: a black and white mask, then AND and OR.
    Board picture(2, 1), target(2, 1);
    SetPixel(picture, 0, 0, c_green);
    SetPixel(picture, 1, 0, c_red);
    const HDC maskDc = CreateCompatibleDC(nullptr);
    const HBITMAP mask = CreateBitmap(2, 1, 1, 1, nullptr);
    const HGDIOBJ old = SelectObject(maskDc, mask);
    // On the way to one bit a pixel, what equals the source's background colour becomes white and
    // the rest black.
    SetBkColor(picture, c_green);
    BitBlt(maskDc, 0, 0, 2, 1, picture, 0, 0, SRCCOPY);
    EXPECT_EQ(GetPixel(maskDc, 0, 0), c_white);
    EXPECT_EQ(GetPixel(maskDc, 1, 0), RGB(0, 0, 0));
    // On the way back the target's colours count: white bits take its background, black ones its
    // text colour, hence blue, then red.
    SetBkColor(target, c_blue);
    SetTextColor(target, c_red);
    BitBlt(target, 0, 0, 2, 1, maskDc, 0, 0, SRCCOPY);
    EXPECT_EQ(target.Rows(), "br\n");
    SelectObject(maskDc, old);
    DeleteObject(mask);
    DeleteDC(maskDc);
}

TEST(ImageLists, DrawThroughTheirMaskColour) {
    Board strip(4, 2), target(5, 2);
    const RECT left{0, 0, 2, 2};
    FillRect(strip, &left, static_cast<HBRUSH>(GetStockObject(BLACK_BRUSH)));
    SetPixel(strip, 3, 1, c_red);
    const HIMAGELIST list = ImageList_Create(2, 2, ILC_COLOR24 | ILC_MASK, 2, 1);
    // The strip is 4 wide and an image 2, so one call adds two images and returns the index of the
    // first.
    EXPECT_EQ(ImageList_AddMasked(list, strip.bitmap, c_white), 0);
    EXPECT_EQ(ImageList_GetImageCount(list), 2);
    ImageList_Draw(list, 0, target, 0, 0, ILD_TRANSPARENT);
    // This overlaps image 0 in column 1, but the white pixels there are left out; only the red one
    // lands, in column 1 + 1 = 2.
    ImageList_Draw(list, 1, target, 1, 0, ILD_TRANSPARENT);
    EXPECT_FALSE(ImageList_Draw(list, 2, target, 0, 0, ILD_TRANSPARENT));
    EXPECT_EQ(target.Rows(), "##...\n##r..\n");
    IMAGEINFO info;
    ASSERT_TRUE(ImageList_GetImageInfo(list, 1, &info));
    EXPECT_EQ(info.rcImage.left, 2);
    const HICON icon = ImageList_GetIcon(list, 1, ILD_NORMAL);
    DrawIconEx(target, 3, 0, icon, 0, 0, 0, nullptr, DI_NORMAL);
    EXPECT_EQ(target.Rows(), "##...\n##r.r\n");
    DestroyIcon(icon);
    ImageList_Destroy(list);
}

TEST(Icons, GiveBackWhatTheyWereMadeOf) {
    Board color(2, 2);
    SetPixel(color, 0, 0, c_red);
    const HBITMAP mask = CreateBitmap(2, 2, 1, 1, "\x40\0\xC0\0");  // only the first pixel is drawn
    ICONINFO info{FALSE, 1, 0, mask, color.bitmap};
    const HICON cursor = CreateIconIndirect(&info);
    ICONINFO back{};
    ASSERT_TRUE(GetIconInfo(cursor, &back));
    EXPECT_FALSE(back.fIcon);
    EXPECT_EQ(back.xHotspot, 1u);
    // GetIconInfo makes new bitmaps, which the caller has to delete.
    DeleteObject(back.hbmColor);
    DeleteObject(back.hbmMask);
    gdi::PointerPicture picture;
    ASSERT_TRUE(gdi::GetPointerPicture(cursor, picture));
    EXPECT_EQ(picture.pixels->Row(0)[0], 0xFFFF0000);
    EXPECT_EQ(picture.pixels->Row(0)[1], 0u);
    DestroyCursor(cursor);
    DeleteObject(mask);
    EXPECT_EQ(gdi::SystemCursorId(LoadCursor(nullptr, IDC_HAND)), 32649);
}

TEST(Objects, AreCountedAndFreed) {
    const gdi::ObjectCounts before = gdi::CountObjects();
    {
        Board board(3, 3);
        const HPEN pen = CreatePen(PS_SOLID, 1, c_red);
        const HGDIOBJ old = SelectObject(board, pen);
        DeleteObject(pen);  // still selected: keeps on drawing
        MoveToEx(board, 0, 0, nullptr);
        LineTo(board, 3, 0);
        EXPECT_EQ(board.Rows(), "rrr\n...\n...\n");
        // Taking the pen out completes its pending deletion, so the handle is dead and the second
        // DeleteObject fails.
        SelectObject(board, old);
        EXPECT_NE(gdi::CountObjects(), before);
        EXPECT_FALSE(DeleteObject(pen));
        // Deleting a stock object reports success but does nothing; the last check of the test
        // finds the pen still there.
        EXPECT_TRUE(DeleteObject(GetStockObject(BLACK_PEN)));
    }
    EXPECT_EQ(gdi::CountObjects(), before);
    EXPECT_TRUE(GetObjectType(GetStockObject(BLACK_PEN)));
}

class Pictures : public testing::TestWithParam<DWORD> {};

TEST_P(Pictures, AreReadByTheirContent) {
    auto pixels = gdi::MakePixels(8, 8);
    pixels->Fill(0xFFFFFFFF);
    pixels->Row(0)[0] = 0xFF000000;
    std::string file;
    ASSERT_TRUE(CxImage::FromPixels(pixels, false).Encode(file, GetParam()));
    // The format is given as unknown, so the type reported below has to come from the bytes.
    CxImage image(reinterpret_cast<const BYTE*>(file.data()), static_cast<DWORD>(file.size()), CXIMAGE_FORMAT_UNKNOWN);
    ASSERT_TRUE(image.IsValid());
    EXPECT_EQ(image.GetType(), GetParam());
    EXPECT_EQ(image.GetWidth(), 8);
    // JPG is lossy, so a white pixel far from the black one need only be nearly white.
    EXPECT_GT(GetGValue(image.GetPixelColor(7, 7)), 200);
    // Seven bytes are too few for a picture, and the failed decode also drops the one held before.
    EXPECT_FALSE(image.Decode(reinterpret_cast<const BYTE*>(file.data()), 7));
    EXPECT_FALSE(image.IsValid());
}
INSTANTIATE_TEST_SUITE_P(, Pictures,
                         testing::Values(CXIMAGE_FORMAT_BMP, CXIMAGE_FORMAT_JPG, CXIMAGE_FORMAT_PNG,
                                         CXIMAGE_FORMAT_ICO));

TEST(Animations, ComeFrameByFrame) {
    // Two frames of 1 x 1: red, then blue.
    constexpr unsigned char c_gif[] = {
        'G', 'I', 'F', '8', '9', 'a',  1,    0, 1, 0, 0x80, 0, 0, 255, 0, 0, 0, 0,    255,  0x21, 0xF9, 4,
        0,   5,   0,   0,   0,   0x2C, 0,    0, 0, 0, 1,    0, 1, 0,   0, 2, 2, 0x44, 1,    0,    0x21, 0xF9,
        4,   0,   5,   0,   0,   0,    0x2C, 0, 0, 0, 0,    1, 0, 1,   0, 0, 2, 2,    0x4C, 1,    0,    0x3B};
    CxImage image(c_gif, sizeof(c_gif), CXIMAGE_FORMAT_GIF);
    ASSERT_EQ(image.GetNumFrames(), 2);
    EXPECT_EQ(image.GetFrame(0)->GetPixelColor(0, 0), c_red);
    EXPECT_EQ(image.GetFrame(1)->GetPixelColor(0, 0), c_blue);
    EXPECT_EQ(image.GetFrame(2), nullptr);
    EXPECT_EQ(image.GetFrameDelay(), 50);
}

}  // namespace
