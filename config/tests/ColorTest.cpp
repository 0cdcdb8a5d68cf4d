/*
 * Checks colour schemes against one small built-in scheme that the fixture supplies as document
 * 3017. Changes go through Colors(), and NextStart then stands for a new program run, so what is
 * read after it must have come from the user's file. Of and Current shorten the two questions that
 * the tests ask again and again.
 */
#include "config/Color.h"

#include <thread>

#include "config/tests/TestInstallation.h"

namespace {

class Color : public TestInstallation {
protected:
    Color() {
        Default(3017,
                "<ColorTemplet name='经典风格'/><ColorScheme name='经典风格'>"
                "<ID3 name='背景' PenStyle='-1' PenWidth='0' ColorValue='RGB(18,18,18)'/>"
                "<ID10 name='期权综合屏正股标题分隔线' PenStyle='PS_DASH' PenWidth='2' ColorValue='RGB(215, 10, 30)'/>"
                "<ID11 name='坏' ColorValue='rot'/>"
                "<ID1203 name='缺省指标线1' PenStyle='PS_SOLID' PenWidth='1' ColorValue='RGB(230,  230,  230)'/>"
                "</ColorScheme>");
    }
    IQxColor& Colors() { return *Settings().GetColor(); }
    // A missing item gives 0xFFFFFFFF, which no RGB value can equal because a COLORREF keeps its
    // top byte zero.
    COLORREF Of(int id, const char* scheme = "") {
        const ColorProperty* item = Colors().GetColorItem(id, scheme);
        return item ? item->color : 0xFFFFFFFF;
    }
    CString Current() {
        CString name;
        Colors().GetCurrentSchemeName(&name);
        return name;
    }
};

TEST_F(Color, ReadsItems) {
    const ColorProperty* item = Colors().GetColorItem(10, "没有的");
    ASSERT_NE(item, nullptr);
    // A COLORREF holds red in the lowest byte: RGB(215, 10, 30) is D7, 0A, 1E and so reads
    // 0x1E0AD7. The unknown scheme name did not prevent the answer.
    EXPECT_EQ(+item->color, 0x1E0AD7u);
    EXPECT_EQ(+item->penStyle, 1);
    EXPECT_EQ(+item->penWidth, 2);
    // The view has a fixed length because the name fills all 20 bytes: ten of its twelve
    // characters, at two bytes each in GBK.
    EXPECT_EQ(Gbk(std::string_view(item->name, 20)), "期权综合屏正股标题分");
    EXPECT_EQ(Colors().GetColorItem(11, ""), nullptr);
    EXPECT_EQ(Colors().GetColor(1), 0xE6E6E6u);
    EXPECT_EQ(Colors().GetColor(0), 0xFFFFFFu);
    EXPECT_EQ(Colors().ToHtmlColor(0x1E0AD7), "#d70a1e");
}

// For the thread checker.
TEST_F(Color, ACalculatedLineGetsItsColourWhileTheWindowDraws) {
    IQxColor& colors = Colors();
    COLORREF line = 0;
    std::thread series([&] { line = colors.GetColor(1); });
    EXPECT_EQ(colors.GetColorItem(3, "")->color, 0x121212u);
    series.join();
    EXPECT_EQ(line, 0xE6E6E6u);
}

TEST_F(Color, AChangedColourIsFoundAgainAndCanBeReset) {
    const COLORREF red = 0x0000FF;
    EXPECT_NE(Colors().SetColor(10, &red), 0);
    EXPECT_NE(Colors().IsModified(), 0);
    NextStart();
    EXPECT_EQ(Of(10), red);
    EXPECT_EQ(Of(3), 0x121212u);
    const std::string own = Unpacked("system/lmrconfig/ColorFont/KZRColorUser.xml");
    EXPECT_NE(own.find("期权综合屏正股标题分隔线"), std::string::npos);
    // Only the changed item is written. The others keep coming from the built-in scheme.
    EXPECT_EQ(own.find("ID3 "), std::string::npos);

    CUIntArray ids;
    ids.Add(10);
    EXPECT_TRUE(Colors().ResetScheme("经典风格", ids));
    EXPECT_EQ(Of(10), 0x1E0AD7u);
    // The first reset removed the user's colour, so a second one finds nothing to do and says so.
    EXPECT_FALSE(Colors().ResetScheme("经典风格", ids));
}

TEST_F(Color, ACopiedSchemeHasTheSourcesColours) {
    const COLORREF red = 0x0000FF;
    Colors().SetColor(10, &red);
    // The quote in the name has to survive being written as an XML attribute. The copy is made
    // after item 10 was changed and must include that change.
    Colors().CopyScheme("我的\"", "经典风格");
    Colors().SetCurrentScheme("我的\"");
    Colors().SetSchemeColor("我的\"", 3, red);
    NextStart();
    EXPECT_EQ(Current(), "我的\"");
    EXPECT_EQ(Of(10), red);
    EXPECT_EQ(Of(3), red);
    EXPECT_EQ(Of(3, "经典风格"), 0x121212u);
    EXPECT_EQ(Colors().GetBuiltInSchemeCount(), 1);

    Colors().DeleteScheme("我的\"");
    EXPECT_EQ(Current(), "经典风格");
    NextStart();
    EXPECT_EQ(Current(), "经典风格");
    EXPECT_EQ(Texts([&](auto* out) { Colors().GetSchemeNames(out); }), "经典风格");
}

TEST_F(Color, ReloadForgetsWhatWasNotSaved) {
    const COLORREF red = 0x0000FF;
    Colors().SetColor(10, &red);
    Colors().Reload();
    EXPECT_EQ(Of(10), 0x1E0AD7u);
}

}  // namespace
