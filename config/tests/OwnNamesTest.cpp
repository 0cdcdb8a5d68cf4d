/*
 * Checks that names given by the user keep their exact characters while shipped names follow the
 * system language. Add puts one name into five lists (colour schemes, column groups, comment
 * phrases, templates and tabs), and All turns these lists into one text for comparison. The main
 * test runs once for simplified and once for traditional characters, restarts in both languages
 * and then deletes one of two look-alike names. A last test reads a name from a file in the older,
 * simplified form. The locale outlives a test, so it must be set back.
 */
#include "config/Color.h"
#include "config/KLineTab.h"
#include "config/MemoData.h"
#include "config/ReportColumn.h"
#include "config/tests/TestInstallation.h"
#include "helpers/text/Programs.h"
#include "platform/text/Gbk.h"

namespace {

// Names that the user gives, by the language of his system. There and back through the simplified characters each of
// them would become another, and the last two the same.
class OwnNames : public TestInstallation, public testing::WithParamInterface<bool> {
protected:
    static constexpr const char* c_names[] = {"群裡線", "为群 台股", "后線", "後線"};

    OwnNames() {
        SetHongKongLocale(GetParam());
        Default(3017,
                "<ColorTemplet name='经典风格'/><ColorScheme name='经典风格'><ID3 name='背景' "
                "ColorValue='RGB(18,18,18)'/></ColorScheme>");
        Default(3024, "<ColumnProperty/>");
        Default(3025, "<DispColumn name='default'><ColumnGroup name='行情'/></DispColumn>");
        Default(3095,
                "<Index><Tech_Index name='指标' value='0'><Item name='生命线' index_name='生命线'/></Tech_Index>"
                "</Index><Templete><Tech_Templete name='模板' value='0'><Item name='二图' myunion='0'/>"
                "</Tech_Templete></Templete><MemoData><CommentList><Comment name='机构买入'/></CommentList>"
                "</MemoData>");
    }
    // The locale is not part of the installation, so without this the next test could start in
    // traditional characters.
    ~OwnNames() override { SetHongKongLocale(false); }

    CArray<TechTemplete*> Templetes() {
        CArray<TechTemplete*> records;
        Settings().GetKLineTab()->GetTemplete(0, 2, &records);
        return records;
    }
    CArray<TechIndex*> Tabs() {
        CArray<TechIndex*> records;
        Settings().GetKLineTab()->GetIndexInfo(0, 2, &records);
        return records;
    }

    void Add(const char* name) {
        const CUIntArray columns;
        CStringArray schemes;
        Settings().GetColor()->GetSchemeNames(&schemes);
        // A new scheme needs one to copy from; the first in the list serves.
        Settings().GetColor()->CopyScheme(name, schemes[0]);
        Settings().GetColumnProperty()->AddDispColumnGroup("default", name, &columns);
        Settings().GetMemoData()->ModifyComment(name, TRUE);
        TechTemplete own{};
        text::Copy(own.m_szName, name);
        own.m_bMyUnion = 1;
        // SaveTempletes takes the complete list, so the present templates are read first and the
        // new one is added; saving it alone would drop the others. The tabs below work the same
        // way.
        CArray<TechTemplete*> templetes = Templetes();
        templetes.Add(&own);
        Settings().GetKLineTab()->SaveTempletes(0, 2, &templetes);
        TechIndex tab{};
        text::Copy(tab.m_szName, name);
        text::Copy(tab.m_szIndexName, name);
        CArray<TechIndex*> tabs = Tabs();
        tabs.Add(&tab);
        Settings().GetKLineTab()->SaveIndexGroup(0, 2, &tabs);
    }

    // Each list in a line, its shipped name first.
    CString All() {
        // Texts puts no space after the last entry, but the loops below do, which is why the
        // expected text has a space at the end of its last two lines.
        CString all = Texts([&](auto* out) { Settings().GetColor()->GetSchemeNames(out); }) + "\n" +
                      Texts([&](auto* out) { Settings().GetColumnProperty()->GetDispColumnGroups("default", out); }) +
                      "\n" + Texts([&](auto* out) { Settings().GetMemoData()->GetCommentList(out); }) + "\n";
        for (const TechTemplete* templete : Templetes())
            all += CString(templete->m_szName) + " ";
        all += "\n";
        for (const TechIndex* tab : Tabs())
            all += CString(tab->m_szIndexName) + " ";
        return all;
    }
};

TEST_P(OwnNames, StayAsTheyWereWrittenAndThoseOfTheClientFollowTheLanguage) {
    for (const char* name : c_names)
        Add(name);
    Settings().GetColor()->SetCurrentScheme("后線");
    const auto expected = [](const char* scheme, const char* columns, const char* phrase, const char* templete,
                             const char* tab) {
        const CString own = " 群裡線 为群 台股 后線 後線";
        return scheme + own + "\n" + columns + own + "\n" + phrase + own + "\n" + templete + own + " \n" + tab + own +
               " ";
    };
    const CString simplified = expected("经典风格", "行情", "机构买入", "二图", "生命线");
    const CString traditional = expected("經典風格", "行情", "機構買入", "二圖", "生命線");
    // Two starts in the test's language and one in the other. For simplified this is false, false,
    // true, so the names must survive both a rewrite in the same language and a change of
    // language.
    for (const bool language : {GetParam(), GetParam(), !GetParam()}) {
        // Set before the restart, so that the new objects load under it.
        SetHongKongLocale(language);
        NextStart();
        EXPECT_EQ(All(), language ? traditional : simplified);
        CString current;
        Settings().GetColor()->GetCurrentSchemeName(&current);
        EXPECT_EQ(current, "后線");
        Settings().GetColor()->SetSchemeColor("後線", 3, RGB(1, 2, language));  // written anew
    }
    // This name differs from 后線 in one character, and just the exact match may go.
    Settings().GetColor()->DeleteScheme("後線");
    Settings().GetColumnProperty()->RemoveDispColumnGroup("default", "後線");
    Settings().GetMemoData()->ModifyComment("後線", FALSE);
    NextStart();
    const CString left = All();
    // Find gives the first match, and the template line is the first with 二. If the pair is first
    // found after it, it is gone from the three lines before.
    EXPECT_GT(left.Find("后線 後線"), left.Find("二")) << left;  // only templates and tabs were left alone
}

INSTANTIATE_TEST_SUITE_P(, OwnNames, testing::Bool(),
                         [](const auto& info) { return info.param ? "Traditional" : "Simplified"; });

// Until now his names were stored in simplified characters too.
TEST_F(TestInstallation, NamesOfAnOlderFileAreShownAsBefore) {
    Default(3095, "<MemoData><CommentList/></MemoData>");
    files::Write("system/lmrconfig/TechKLineUser.xml",
                 Document("<MemoData><CommentList><Comment name='群里线'/></CommentList></MemoData>"));
    SetHongKongLocale(true);
    // Adding a name stores the list again. The old simplified name must still be converted on the
    // next start, while the new one is shown as written.
    Settings().GetMemoData()->ModifyComment("群裡線", TRUE);
    NextStart();
    EXPECT_EQ(Texts([&](auto* out) { Settings().GetMemoData()->GetCommentList(out); }), "羣裏線 群裡線");
    // This test does not use the OwnNames fixture, whose destructor sets the locale back.
    SetHongKongLocale(false);
}

}  // namespace
