/*
 * Checks font settings across restarts of a test installation: the scale, the user's marquee font
 * and the life of fonts already handed out. Heights are read back through GDI records, where a
 * negative lfHeight is a character height.
 */
#include "config/Font.h"

#include "config/tests/TestInstallation.h"
#include "platform/mfc/GdiObjects.h"

namespace {

class Fonts : public TestInstallation {
protected:
    Fonts() {
        // The weight appears in lower case, in upper case and not at all; reading must cope with
        // the three forms.
        Default(3022,
                "<ClassicalFont><Group name=''><ID2004 name='代码' FontName='微软雅黑' FontHeight='13' "
                "FontWeight='font_bold'/><ID2018 name='标题' FontName='宋体' FontHeight='12' FontWeight='FONT_NORMAL'/>"
                "<ID2034 name='跑马灯' FontName='宋体' FontHeight='12'/></Group></ClassicalFont>");
    }
    IQxFont& Font() { return *Settings().GetFont(); }
    static LOGFONT Of(CFont* font) {
        LOGFONT record{};
        font->GetLogFont(&record);
        return record;
    }
};

TEST_F(Fonts, TheScaleIsFoundAgainAndChangesOnlySomeFonts) {
    EXPECT_EQ(Of(Font().GetReportCodeFont(TRUE)).lfHeight, -13);
    EXPECT_EQ(Of(Font().GetReportCodeFont(TRUE)).lfWeight, FW_BOLD);
    CFont* kept = Font().GetReportCodeFont(TRUE);
    Font().SetScaleMode(1);
    // The font handed out earlier changes in place: 13 * 1.5 = 19.5, cut to 19.
    EXPECT_EQ(Of(kept).lfHeight, -19);
    EXPECT_EQ(Font().Save(), 1);
    NextStart();
    EXPECT_EQ(Font().GetScaleFactor(), 1.5);
    EXPECT_EQ(Of(Font().GetReportCodeFont(TRUE)).lfHeight, -19);
    EXPECT_EQ(Of(Font().GetReportCodeFont(FALSE)).lfHeight, -13);
    // TRUE does not scale this font; 12 would have become 18.
    EXPECT_EQ(Of(Font().GetTipTitleFont(TRUE)).lfHeight, -12);
    EXPECT_NE(Font().GetTabFont(FALSE), nullptr);  // in no file
}

TEST_F(Fonts, TheMarqueeFontIsFoundAgain) {
    LOGFONT wanted{};
    wanted.lfHeight = -22;
    wanted.lfWeight = FW_BOLD;
    strcpy(wanted.lfFaceName, "楷体");
    CFont font;
    font.CreateFontIndirect(&wanted);
    EXPECT_EQ(Font().SetMarqueeFont(&font), 1);
    NextStart();
    const LOGFONT found = Of(Font().GetMarqueeFont(FALSE));
    EXPECT_EQ(found.lfHeight, -22);
    EXPECT_EQ(found.lfWeight, FW_BOLD);
    EXPECT_EQ(Gbk(found.lfFaceName), "楷体");
}

TEST_F(Fonts, FontsInUseOutliveAClearedCache) {
    // The old object must stay alive after the clearing, since its holder may still use it.
    CFont* used = Font().GetTipTitleFont(FALSE);
    Font().ClearCache();
    EXPECT_NE(Font().GetTipTitleFont(FALSE), used);
    EXPECT_EQ(Of(used).lfHeight, -12);
}

}  // namespace
