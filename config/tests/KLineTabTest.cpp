/*
 * Checks how indicator tabs and chart templates are read from a small default document, changed by
 * the user and found again after a restart. The lists hold pointers to the object's records, so a
 * saving call may be given the very records it is about to replace. A separate test covers the
 * upload body built from templates, which takes the user's own and leaves out the built-in.
 */
#include "config/KLineTab.h"

#include "config/objects/TempleteUpload.h"
#include "config/tests/TestInstallation.h"
#include "outside/sharedon/JsonReader.h"
#include "platform/text/Gbk.h"

namespace {

class KLineTab : public TestInstallation {
protected:
    KLineTab() {
        // The second item has an empty show_name, for which ReadsGroups expects the plain name
        // instead.
        Default(
            3095,
            "<Index count='2'><Tech_Index name='指标' value='0'><Item name='均线' index_name='MA' show_name='MA线' "
            "color='0xFF' index_type='1' line_type='2'/><Item name='量' index_name='VOL' show_name=''/></Tech_Index>"
            "<Tech_Index name='其他' value='1'><Item name='乙'/></Tech_Index></Index>"
            "<Templete count='2'><Tech_Templete name='模板' value='0'><Item name='二图' Default_Index='VOL,1' "
            "raito='0.35' myunion='0'/></Tech_Templete></Templete>");
    }
    IQxKLineTab& Tab() { return *Settings().GetKLineTab(); }
    CArray<TechIndex*> Indexes(int group) {
        CArray<TechIndex*> list;
        Tab().GetIndexInfo(group, 2, &list);
        return list;
    }
};

TEST_F(KLineTab, ReadsGroups) {
    const auto list = Indexes(0);
    ASSERT_EQ(list.GetSize(), 2);
    EXPECT_EQ(Gbk(list[0]->m_szShowName), "MA线");
    // The colour is written in hexadecimal: 0xFF is 255.
    EXPECT_EQ(list[0]->m_nColor, 255);
    EXPECT_EQ(Gbk(list[1]->m_szShowName), "量");
    // Asking twice gives the same record, not a new copy.
    EXPECT_EQ(Indexes(0)[0], list[0]);
    EXPECT_EQ(Indexes(5).GetSize(), 0);
    CArray<TechTemplete*> templetes;
    EXPECT_EQ(Tab().GetTemplete(0, 2, &templetes), 1);
    // The limit is ten above the number of shipped templates: 1 + 10 for type 2, 0 + 10 for type
    // 0.
    EXPECT_EQ(Tab().GetTypeLimit(2), 11);
    EXPECT_EQ(Tab().GetTypeLimit(0), 10);
}

TEST_F(KLineTab, ASavedGroupKeepsEverythingAndTheOthersStay) {
    auto list = Indexes(0);
    TechIndex added{};
    text::Copy(added.m_szName, "新");
    text::Copy(added.m_szShowName, "新显示");
    added.m_nColor = 77;
    CArray<TechIndex*> wanted;  // the object's own records in another order
    wanted.Add(list[1]);
    wanted.Add(&added);
    wanted.Add(list[0]);
    EXPECT_EQ(Tab().SaveIndexGroup(0, 2, &wanted), 3);
    Tab().Save();
    NextStart();
    list = Indexes(0);
    ASSERT_EQ(list.GetSize(), 3);
    EXPECT_EQ(Gbk(list[0]->m_szName), "量");
    EXPECT_EQ(Gbk(list[1]->m_szShowName), "新显示");
    EXPECT_EQ(list[1]->m_nColor, 77);
    EXPECT_EQ(Gbk(list[2]->m_szShowName), "MA线");
    // Group 1 was not passed to the save, so its single entry must still be there.
    EXPECT_EQ(Indexes(1).GetSize(), 1);
    EXPECT_EQ(Tab().GetIndexCount(2), 2);
}

TEST_F(KLineTab, TempletesOfAChartWithoutAnyCanBeSaved) {
    TechTemplete own{};
    text::Copy(own.m_szName, "我的");
    text::Copy(own.m_szDefaultIndex, "VOL,1:MACD,1");
    own.m_dRaito = 0.35;
    own.m_bMyUnion = 1;
    CArray<TechTemplete*> wanted;
    wanted.Add(&own);
    EXPECT_EQ(Tab().SaveTempletes(0, 1, &wanted), 1);
    // Type 0 is refused with 0, while type 1, which has no templates by default, takes the list.
    EXPECT_EQ(Tab().SaveTempletes(0, 0, &wanted), 0);
    NextStart();
    CArray<TechTemplete*> read;
    ASSERT_EQ(Tab().GetTemplete(0, 1, &read), 1);
    EXPECT_STREQ(read[0]->m_szDefaultIndex, "VOL,1:MACD,1");
    // An exact comparison, so the ratio must survive its way through the file without rounding.
    EXPECT_EQ(read[0]->m_dRaito, 0.35);
    EXPECT_TRUE(read[0]->m_bMyUnion) << "his own, which he can rename and delete";
}

TEST(TempleteUpload, SendsTheUsersOwnInUtf8) {
    TechTemplete builtIn{}, own{};
    text::Copy(own.m_szName, "我的");
    text::Copy(own.m_szDefaultIndex, "成交量(VOL),1");
    own.m_bMyUnion = 1;
    CArray<TechTemplete*> templetes;
    templetes.Add(&builtIn);
    // With nothing of the user's own in the list, the body is an empty string and not JSON with an
    // empty list.
    EXPECT_EQ(TempleteUploadBody(2, templetes), "");
    templetes.Add(&own);
    Json::Value body;
    ASSERT_TRUE(ParseJson(TempleteUploadBody(2, templetes), body));
    EXPECT_EQ(body["tempInfoFlag"].asInt(), 1);
    // Two templates went in, but the built-in one is skipped.
    ASSERT_EQ(body["indexTempInfo"].size(), 1u);
    EXPECT_EQ(body["indexTempInfo"][0]["id"].asString(), "20012");
    EXPECT_EQ(JsonText(body["indexTempInfo"][0]["name"]), "我的");
}

}  // namespace
