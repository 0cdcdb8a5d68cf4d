/*
 * Checks the fonts made from flags and the way of a picture from an image list through a bitmap to
 * a stretched copy, using real GDI objects and reading back what they hold.
 */
#include "helpers/text/Drawing.h"

#include <gtest/gtest.h>

#include <memory>

#include "platform/mfc/GdiObjects.h"
#include "platform/testing/PrintGbk.h"

TEST(Drawing, WithoutAFaceTheFontIsPlain) {
    const std::unique_ptr<CFont> plain(CreateFontByFlags(nullptr, 12, 2));
    LOGFONT font{};
    ASSERT_TRUE(plain && plain->GetLogFont(&font));
    // Without a face, 12 gives a height of 16 and flag 2 leaves the weight normal. With a face, 12
    // is the height itself.
    EXPECT_EQ(font.lfHeight, -16);
    EXPECT_EQ(font.lfWeight, 400);
    EXPECT_EQ(CString(font.lfFaceName), "宋体");

    const std::unique_ptr<CFont> bold(CreateFontByFlags("微软雅黑", 12, 2 | 8));
    ASSERT_TRUE(bold && bold->GetLogFont(&font));
    EXPECT_EQ(font.lfHeight, -12);
    EXPECT_EQ(font.lfWeight, 700);
    EXPECT_TRUE(font.lfUnderline);
}

TEST(Drawing, TakesPicturesOutOfListsAndStretchesThem) {
    const DWORD red[] = {0xFFFF0000, 0xFFFF0000, 0xFFFF0000, 0xFFFF0000};
    CBitmap image;
    ASSERT_TRUE(image.CreateBitmap(2, 2, 1, 32, red));
    CImageList list;
    ASSERT_TRUE(list.Create(2, 2, ILC_COLOR32, 1, 1));
    ASSERT_EQ(ImageList_Add(list.m_hImageList, image, nullptr), 0);

    CBitmap single, large;
    ImageListToBitmap(&list, single, 0);
    ImageListToBitmap(&list, single, 0);  // the list kept its pictures
    StretchBitmap(single, large, 8, 6);
    BITMAP size{};
    ASSERT_TRUE(large.GetBitmap(&size));
    EXPECT_EQ(size.bmWidth, 8);
    EXPECT_EQ(size.bmHeight, 6);
    DWORD pixels[48] = {};
    EXPECT_EQ(large.GetBitmapBits(sizeof pixels, pixels), sizeof pixels);
    // Pixel 20 lies in row 2, column 4 of the 8 by 6 picture. The mask drops the alpha byte, which
    // is not compared.
    EXPECT_EQ(pixels[20] & 0xFFFFFF, 0xFF0000u);
}
