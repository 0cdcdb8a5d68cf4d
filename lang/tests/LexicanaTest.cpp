/*
 * Tests the library through its entry points and its service class: lookup by name, precedence of
 * the user's texts, both languages, documents, and the shape of menus and pictures. Each test runs
 * on its own fixture, and those that need a CLexicana build one themselves. The locale is switched
 * inside a test and has to be put back, because the other expectations are written for simplified
 * texts.
 */
#include <gtest/gtest.h>

#include "helpers/text/Programs.h"
#include "lang/CLexicana.h"
#include "lang/Entry.h"
#include "outside/sharedon/PackedText.h"
#include "outside/sharedon/XmlHelper.h"
#include "platform/gdi/Gdi.h"
#include "platform/system/Files.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"
#include "platform/user/User.h"

namespace {

class Language : public testing::Test {
protected:
    // Call it before building a CLexicana, whose constructor reads the file once. The reader
    // spells the same path with backslashes.
    void UserTexts(const char* xml) { files::Write("system/lmrconfig/LangString.xml", xml); }

    TemporaryInstallation m_installation;
};

TEST_F(Language, ServiceIsFoundByItsExactName) {
    EXPECT_TRUE(GetServiceObject("CLexicana", nullptr));
    // Near misses: wrong case, a trailing space, and the part before the dot in
    // "Lexicana.CLexicana".
    for (const char* other : {"clexicana", "CLexicana ", "Lexicana"})
        EXPECT_FALSE(GetServiceObject(other, nullptr)) << other;
    EXPECT_FALSE(GetServiceObject(nullptr, nullptr));
}

TEST_F(Language, UsersTextsComeFirst) {
    // Covers a table that is not directly under the root, a repeated id, an item without str and a
    // second table.
    UserTexts(
        "<Any><x><StringTable><Item id='4022' str='deeper'/></StringTable></x><StringTable>"
        "<Item id='4021' str='a'/><Item id='4021' str='b'/><Item id='4050'/></StringTable>"
        "<StringTable><Item id='4051' str='second table'/></StringTable></Any>");
    CLexicana language;
    EXPECT_EQ(language.GetString(4021), "b");
    // The empty user text wins over the built-in one.
    EXPECT_EQ(language.GetString(4050), "");
    // The deeper table and the second table are not read, so these two fall back to built-in
    // texts.
    EXPECT_EQ(language.GetString(4022), "连接行情服务器失败！");
    EXPECT_EQ(language.GetString(4051), "连接失败");
    // The From form passes over the user's text "b" for the same number.
    EXPECT_EQ(language.GetStringFrom(ThisModule(), 4021), "正在连接行情服务器...");
    EXPECT_EQ(language.GetString(4890), "");
}

TEST_F(Language, EveryTextComesInBothLanguages) {
    CLexicana language;
    int texts = 0;
    // Spans the whole range including its gaps; 615 of the 889 numbers have a text. A number must
    // be filled in both languages or in neither.
    for (UINT id = 4001; id <= 4889; ++id) {
        const CString simplified = language.GetString(id);
        SetHongKongLocale(true);
        EXPECT_EQ(language.GetString(id).IsEmpty(), simplified.IsEmpty()) << id;
        // Switched back at once, since the next round reads the simplified text first.
        SetHongKongLocale(false);
        texts += !simplified.IsEmpty();
    }
    EXPECT_EQ(texts, 615);
    EXPECT_EQ(language.GetString(4456).GetLength(), 262);  // longer than any other, and whole
    SetHongKongLocale(true);
    EXPECT_EQ(language.GetString(4022), "連接行情服務器失敗！");
    EXPECT_EQ(language.GetString(4860), "添加到自選板塊\tAlt+Z");
    // The test uses only EXPECT, so this line is reached even after a failed comparison.
    SetHongKongLocale(false);
}

TEST_F(Language, DocumentsAreGbkAndWellFormed) {
    CLexicana language;
    for (int id : {3017, 3022, 3023, 3024, 3025, 3026, 3027, 3042, 3061, 3095, 3150, 3154, 3159, 3162, 3163, 3164,
                   3166, 3169, 3171, 3172, 3173, 3174, 3175, 3176, 3177, 3178, 3179, 3180, 3181, 3182, 3183, 3184}) {
        int length = 0;
        char* buffer = language.LoadXmlWithLen(id, &length);
        ASSERT_TRUE(buffer) << id;
        // The length leaves out the zero, so the zero stands exactly at that index.
        EXPECT_EQ(buffer[length], '\0') << id;
        std::string text(buffer, length);
        language.FreeBuffer(buffer, TRUE);
        // Unpacks in place, so the parser below gets plain text for 3164 too. For the other
        // numbers it must report that nothing was packed.
        EXPECT_EQ(packed::Unpack(text, text), id == 3164) << id;
        TiXmlDocument document;
        ASSERT_TRUE(XmlHelper::Parse(text, document)) << id;
        EXPECT_EQ(document.RootElement()->ValueStr(), "root") << id;
    }
    // An arbitrary start value, which shows that a failed load does not write the length.
    int length = 7;
    EXPECT_FALSE(language.LoadXmlWithLen(9999, &length));
    EXPECT_EQ(length, 7);
    language.FreeBuffer(nullptr, TRUE);
}

// The chart takes these apart by position and width.
TEST_F(Language, MenusAndPicturesHaveTheirShape) {
    // Must come before LoadImage and LoadCursor below, as it registers the source they draw from.
    InitEntity();
    CLexicana language;
    const HMENU menu = language.LoadMenu(3041);
    ASSERT_EQ(GetMenuItemCount(menu), 4);
    // The submenu of marks is at position 15 in CHART and at 13 here, because the overlay submenu
    // and one separator before it are left out.
    EXPECT_EQ(GetMenuItemID(GetSubMenu(GetSubMenu(menu, 2), 13), 0), 32891u);
    EXPECT_EQ(GetMenuItemID(GetSubMenu(menu, 3), 0), 32884u);
    DestroyMenu(menu);
    // 3042 is the number of a document, not of a menu.
    EXPECT_FALSE(language.LoadMenu(3042));

    struct Shape {
        int id, width, height;
    };
    for (const Shape& shape :
         {Shape{3032, 80, 16}, Shape{3034, 38, 6}, Shape{3035, 256, 16}, Shape{3036, 48, 16}, Shape{3037, 48, 16},
          Shape{3050, 478, 17}, Shape{3053, 644, 23}, Shape{3054, 32, 32}, Shape{3055, 16, 16}, Shape{3056, 32, 36},
          Shape{3057, 32, 32}, Shape{3058, 64, 17}, Shape{3151, 480, 16}, Shape{3153, 172, 146}, Shape{3155, 240, 16},
          Shape{3156, 176, 16}, Shape{3161, 1689, 17}}) {
        BITMAP record{};
        const HANDLE bitmap = language.LoadImage(shape.id, IMAGE_BITMAP, 0, 0, 0);
        EXPECT_TRUE(GetObject(bitmap, sizeof(record), &record)) << shape.id;
        // Joins both sizes into one number, so 80 by 16 becomes 80016. This stays unambiguous
        // while heights are below 1000.
        EXPECT_EQ(record.bmWidth * 1000 + record.bmHeight, shape.width * 1000 + shape.height) << shape.id;
        DeleteObject(bitmap);
    }
    // Cursors are numbered apart from documents, so 3061 can be both.
    for (int id : {106, 3045, 3046, 3047, 3048, 3049, 3060, 3061, 3065, 3152})
        EXPECT_TRUE(::LoadCursor(ThisModule(), MAKEINTRESOURCE(id))) << id;
}

}  // namespace
