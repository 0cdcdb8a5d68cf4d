/*
 * Checks the formula library across restarts, in either language, and through the handling of
 * change notices. A test typically loads a store, saves, renames or deletes through m_file, then
 * loads again and compares, so that what counts is what reached the disk. Other tests write the
 * user's file by hand first, to see how damaged, older or clashing entries are read. The locale in
 * force at a load decides which language the built-in names are in, so it has to be set before
 * Load().
 */
#include "diagram/foundation/TechLineData.h"
#include "formula/library/FormulaIndexFile.h"
#include "formula/library/FunHelper.h"
#include "formula/library/SpecialNames.h"
#include "formula/service/FormulaChanges.h"
#include "formula/tests/FormulaFixture.h"
#include "helpers/text/Programs.h"
#include "platform/system/Files.h"
#include "platform/testing/TemporaryInstallation.h"

namespace {

constexpr char USER_FILE[] = "system\\lmrsetting\\FormulaIndexUser.xml";

// Builds a user's formula in memory only; nothing is stored. The first argument of ModifyStyle is
// the bits to add, unlike CWnd::ModifyStyle: KeepsTheUsersFormulasOverAStart expects
// STYLE_SUB_CHART back. The result of compiling is ignored, because some tests need a source that
// does not compile.
std::shared_ptr<CIndexFormula> MakeFormula(const CString& name, const CString& source, int group = 0) {
    auto formula = std::make_shared<CIndexFormula>();
    formula->SetName(name);
    formula->SetFormulaType(group);
    formula->SetContent(source);
    formula->ModifyStyle(STYLE_SUB_CHART, 0);
    CompileFormula(*formula);
    return formula;
}

class Library : public FormulaFixture {
protected:
    // What a start of the program finds.
    std::shared_ptr<CFormulaStore> Load() {
        // Constructing the index file is what fills the store. m_file then belongs to the newest
        // load, and later saves go through it.
        auto store = std::make_shared<CFormulaStore>();
        m_file = std::make_unique<CFormulaIndexFile>(*store);
        return store;
    }

    // Declared before m_file and therefore destroyed after it.
    TemporaryInstallation m_installation;
    std::unique_ptr<CFormulaIndexFile> m_file;
};

// 0 stands for no line, also where the user's file is of a time when 1 was the least.
TEST_F(Library, TheAveragesMayBeFewer) {
    auto store = Load();
    const std::shared_ptr<CIndexFormula> older = store->Lookup("MA", INDEX_TECHNICAL)->Clone();
    // Gives the saved entry the old least value of 1. After the next load the limit must come from
    // the library, 0, and only the value 250 from the user's file.
    for (int i = 0; i < 6; ++i)
        older->GetParams().GetAt(i)->min = 1;
    older->SetParamValues({5, 10, 20, 30, 60, 250});
    m_file->SaveIndexItem(*older);
    store = Load();
    const CIndexParam& last = *store->Lookup("MA", INDEX_TECHNICAL)->GetParams().GetAt(5);
    EXPECT_EQ(std::pair(last.min, last.value), std::pair(0., 250.));

    m_services.store = store;
    m_services.specialNames = [](const CString& name, int type) { return CSpecialNames().Find(name, type); };
    CFormulaCalc& calc = Calculator(BarsOf(std::vector<double>(30, 5)));
    // The name of the third line is made from its parameter, 20, hence MA20. A parameter of 0
    // leaves its line without a name and with INVALID_VALUE in the last of the 30 places.
    calc.AddIndex("MA", INDEX_TECHNICAL, {5, 10, 20, 0, 0, 0});
    // Sized once and not grown afterwards, since records keeps pointers to the elements.
    std::vector<CTechLineData> lines(6);
    std::vector<CTechLineData*> records;
    for (CTechLineData& line : lines) {
        line.AllocValues(30);
        records.push_back(&line);
    }
    calc.GetDrawData("MA", INDEX_TECHNICAL, &records);
    EXPECT_EQ(lines[2].name, "MA20");
    EXPECT_EQ(lines[3].name, "");
    EXPECT_EQ(lines[3].values[29].value, INVALID_VALUE);
}

TEST_F(Library, KeepsTheUsersFormulasOverAStart) {
    Load();
    // Quotes, &, < and > must be escaped in XML, and a bare line break inside an attribute would
    // be read back as a space. The source has all of these and must return unchanged.
    const auto formula = MakeFormula("我的", "均价:(H+L)/2;\r\n\"x\"&<y>:1", 3);
    formula->GetParams().Add("N", std::make_shared<CIndexParam>(CIndexParam{"N", 1, 100, 5, 7.25, 1}));
    formula->SetUsage("第一行\r\n第二行");
    m_file->SaveIndexItem(*formula);
    auto store = Load();
    const CIndexFormula* found = store->Lookup("我的", INDEX_TECHNICAL);
    ASSERT_NE(found, nullptr);
    EXPECT_EQ(found->GetContent(), formula->GetContent());
    EXPECT_EQ(found->GetUsage(), formula->GetUsage());
    EXPECT_EQ(found->GetFormulaType(), 3);
    EXPECT_EQ(found->GetStyle(), STYLE_SUB_CHART);
    EXPECT_TRUE(SameParams(found->GetParams(), formula->GetParams()));
    EXPECT_EQ(found->GetCompiled(), nullptr) << "it does not compile, but the user must see and repair it";

    // The old name tells which entry to replace; the new formula brings its own name and the group
    // -1.
    m_file->UpdateIndexItem("我的", *MakeFormula("你的", "C", -1));
    store = Load();
    EXPECT_EQ(store->Lookup("我的", INDEX_TECHNICAL), nullptr);
    ASSERT_NE(store->Lookup("你的", INDEX_TECHNICAL), nullptr);
    EXPECT_NE(store->Lookup("你的", INDEX_TECHNICAL)->GetCompiled(), nullptr);

    // A fresh object with the group 0 removes the entry saved with -1, so the name decides and not
    // the group.
    m_file->DeleteIndexItem(*MakeFormula("你的", "C"));
    EXPECT_EQ(Load()->Lookup("你的", INDEX_TECHNICAL), nullptr);
}

TEST_F(Library, KeepsOnlyParametersOfBuiltInFormulas) {
    const std::shared_ptr<CFormulaStore> before = Load();
    CIndexFormula& macd = *before->Lookup("MACD", INDEX_TECHNICAL);
    // Two values for three parameters: the third keeps its 9, which gives the title MACD(5,34,9).
    macd.SetParamValues({5, 34});
    macd.SetContent("DIF:C");
    m_file->SaveIndexItem(macd);
    const std::shared_ptr<CFormulaStore> after = Load();
    const CIndexFormula& again = *after->Lookup("MACD", INDEX_TECHNICAL);
    EXPECT_EQ(again.GetTitle(), "MACD(5,34,9)");
    EXPECT_NE(again.GetContent(), "DIF:C");
    EXPECT_TRUE(again.IsSystem());
}

// An entry of another version of the library may lack parameters or name them otherwise.
TEST_F(Library, BuiltInFormulasSurviveStrangeEntries) {
    // The first entry has a parameter MACD does not know, the second has none, the third has no
    // name. The standard values must remain.
    files::Write(USER_FILE,
                 "<?xml version=\"1.0\" encoding=\"GB2312\"?><root><IndexType type=\"1\"><FormulaType type=\"2\">"
                 "<IndexItem name=\"MACD\"><Param><Item name=\"OLD\" value=\"3\"/></Param></IndexItem>"
                 "<IndexItem name=\"MACD\"/><IndexItem name=\"\"/></FormulaType></IndexType></root>");
    EXPECT_EQ(Load()->Lookup("MACD", INDEX_TECHNICAL)->GetTitle(), "MACD(12,26,9)");
}

// The client has a formula of that name by now.
TEST_F(Library, AUsersFormulaWhoseNameIsTakenGetsAnother) {
    files::Write(
        USER_FILE,
        "<?xml version=\"1.0\" encoding=\"GB2312\"?><root><IndexType type=\"1\"><FormulaType type=\"3\">"
        "<IndexItem name=\"压力支撑\"><Content info=\"A:H;\"/></IndexItem>"
        "<IndexItem name=\"压力支撑2\"><Content info=\"B:L;\"/></IndexItem>"
        "<IndexItem name=\"甲\"><Content info=\"{'}'压力支撑.A';&quot;压力支撑.a#DAY&quot;+&quot;压力支撑2.B&quot;;\"/>"
        "</IndexItem></FormulaType></IndexType></root>");
    const auto sourceOf = [](const CFormulaStore& store, const char* name) {
        const CIndexFormula* formula = store.Lookup(name, INDEX_TECHNICAL);
        return formula ? formula->GetContent() : "none";
    };
    // The first load renames one formula and stores the result, so the second finds nothing left
    // to rename. The suffix 2 is already in use by the user, which is why the new name ends in 3.
    for (const size_t renamed : {1, 0}) {
        const std::shared_ptr<CFormulaStore> store = Load();
        EXPECT_EQ(m_file->GetRenamed().size(), renamed);
        EXPECT_TRUE(store->Lookup("压力支撑", INDEX_TECHNICAL)->IsSystem());
        EXPECT_EQ(sourceOf(*store, "压力支撑2"), "B:L;");
        EXPECT_EQ(sourceOf(*store, "压力支撑3"), "A:H;");
        // Only the reference in double quotes follows the new name. The apostrophe in the braces
        // is part of a comment and opens no string, the text in single quotes stays, and so does
        // the longer name ending in 2. The spelling of .a and #DAY is kept.
        EXPECT_EQ(sourceOf(*store, "甲"), "{'}'压力支撑.A';\"压力支撑3.a#DAY\"+\"压力支撑2.B\";");
    }
}

// There and back through simplified characters, 群裡線 would become 羣裏線, and 后線 and 後線 one formula.
TEST_F(Library, TheUsersTextsStayAsHeWroteThemInEitherLanguage) {
    constexpr const char* c_names[] = {"群裡線", "后線", "後線"};
    // The process id keeps test processes running side by side from sharing the file.
    const std::string exchanged = testing::TempDir() + "words" + std::to_string(getpid()) + ".xml";
    for (const bool written : {false, true}) {
        SetHongKongLocale(written);
        Load();
        CConfigBase file;
        file.LoadExchanged(exchanged.c_str());
        for (const char* name : c_names) {
            const auto formula = MakeFormula(name, "DRAWTEXT(C>0,C,'為群 台股');");
            formula->SetDescription("为群");
            formula->SetUsage(name);
            m_file->SaveIndexItem(*formula);
            EXPECT_TRUE(CFormulaDocument(file, m_file->GetTypes()).Write(*formula, true));
        }
        ASSERT_TRUE(file.StoreExchanged(exchanged.c_str()));
        // The second load in the same language shows that the first did not alter what is stored;
        // the third changes the language.
        for (const bool read : {written, written, !written}) {
            SetHongKongLocale(read);
            const std::shared_ptr<CFormulaStore> store = Load();
            CConfigBase given;
            given.LoadExchanged(exchanged.c_str());
            for (const std::shared_ptr<CIndexFormula>& formula : CFormulaDocument::ReadFormulas(given, userLayer))
                EXPECT_TRUE(store->Lookup(formula->GetName(), INDEX_TECHNICAL)) << formula->GetName();
            for (const char* name : c_names) {
                const CIndexFormula* found = store->Lookup(name, INDEX_TECHNICAL);
                ASSERT_TRUE(found) << name;
                EXPECT_EQ(found->GetContent(), "DRAWTEXT(C>0,C,'為群 台股');");
                EXPECT_EQ(found->GetDescription(), "为群");
                EXPECT_EQ(found->GetUsage(), name);
            }
        }
        // Deleting one of the two similar names must leave the other, although the language is now
        // not the one they were written in.
        m_file->DeleteIndexItem(*MakeFormula("後線", "C"));
        EXPECT_TRUE(Load()->Lookup("后線", INDEX_TECHNICAL));
    }
    std::remove(exchanged.c_str());
    SetHongKongLocale(false);
}

TEST_F(Library, FormulasOfAnOlderFileThatDifferInTheirCharactersOnlyAreBothKept) {
    files::Write(USER_FILE,
                 "<?xml version=\"1.0\" encoding=\"GB2312\"?><root><IndexType type=\"1\">"
                 "<IndexItem name=\"後線\"><Content info=\"H;\"/></IndexItem>"
                 "<IndexItem name=\"后线\"><Content info=\"L;\"/></IndexItem></IndexType></root>");
    SetHongKongLocale(true);
    EXPECT_EQ(Load()->Lookup("後線", INDEX_TECHNICAL)->GetContent(), "H;");
    // In this locale the simplified name in the file could be taken for the same formula. The save
    // must replace H; by C; and leave the entry with L; alone.
    m_file->SaveIndexItem(*MakeFormula("後線", "C;"));
    const std::shared_ptr<CFormulaStore> store = Load();
    SetHongKongLocale(false);
    EXPECT_EQ(store->Lookup("後線", INDEX_TECHNICAL)->GetContent(), "C;");
    ASSERT_TRUE(store->Lookup("后线", INDEX_TECHNICAL));
    EXPECT_EQ(store->Lookup("后线", INDEX_TECHNICAL)->GetContent(), "L;");
}

TEST_F(Library, BuiltInFormulasFollowTheLanguageAndAreFoundByEitherName) {
    const std::shared_ptr<CFormulaStore> simplified = Load();
    SetHongKongLocale(true);
    files::Write(USER_FILE,
                 "<?xml version=\"1.0\" encoding=\"GB2312\"?><root><IndexType type=\"1\"><IndexItem "
                 "name=\"群线\"><Content info=\"C;\"/></IndexItem></IndexType></root>");
    const std::shared_ptr<CFormulaStore> traditional = Load();
    EXPECT_TRUE(traditional->Lookup("羣線", INDEX_TECHNICAL)) << "a user's formula of an older file, as before";
    // Looks up the built-in names of one language in the store of the other, for four types. The
    // user's own formula is passed over, as it is in just one of the stores.
    const auto expectIn = [](const CFormulaStore& store, const CFormulaStore& other) {
        for (const int type : {INDEX_TECHNICAL, INDEX_CONDITION, INDEX_TRADING, INDEX_COLOR_KLINE}) {
            for (int i = 0; i < other.GetFormulaCount(type); ++i) {
                const CIndexFormula& formula = *other.GetFormulaAt(type, i);
                EXPECT_TRUE(!formula.IsSystem() || store.FindReferred(formula.GetName(), type)) << formula.GetName();
            }
        }
    };
    expectIn(*traditional, *simplified);
    SetHongKongLocale(false);
    expectIn(*simplified, *traditional);
    // m_file still belongs to the traditional load, so the language is set back to match before
    // saving. The value 33 must then turn up under the simplified name.
    SetHongKongLocale(true);
    CIndexFormula& line = *traditional->Lookup("生命線", INDEX_TECHNICAL);
    line.SetParamValues({33});
    m_file->SaveIndexItem(line);
    SetHongKongLocale(false);
    EXPECT_EQ(Load()->Lookup("生命线", INDEX_TECHNICAL)->GetParams().GetAt(0)->value, 33);
}

TEST_F(Library, SetsAFileAsideThatItCannotRead) {
    files::Write(USER_FILE, "<root><IndexType");
    EXPECT_NE(Load()->Lookup("MACD", INDEX_TECHNICAL), nullptr);
    // The save creates a new user file; the damaged one must still be there beside it, hence at
    // least two matches.
    m_file->SaveIndexItem(*MakeFormula("A", "C"));
    EXPECT_GE(files::Find("system\\lmrsetting\\FormulaIndexUser*").size(), 2u);
}

TEST_F(Library, LinesShowTheirParameter) {
    const CSpecialNameIndex names = CSpecialNames().Find("MA", INDEX_TECHNICAL);
    ASSERT_TRUE(names.contains("MA1"));
    EXPECT_EQ(names.at("MA1").specialName, "MA");
    EXPECT_EQ(names.at("MA1").parameter, "M1");
}

struct Listener : IIndexNotify {
    void OnIndexChanged(const CString& oldName, int, const CString& newName, DWORD flags) override {
        told.AppendFormat("%s>%s %x;", oldName, newName, flags);
    }
    CString told;
};

TEST_F(Library, ChangesReachStoreFileListenersAndTheProgram) {
    const std::shared_ptr<CFormulaStore> store = Load();
    CString announced;
    CFormulaChanges changes(*store, *m_file, [&announced](const CIndexChangeInfo& change) {
        announced.AppendFormat("%d %s>%s;", change.kind, change.name, change.property.name);
    });
    Listener listener;
    Listener other;
    // Each kind of notice has its own argument type: a CIndexListenParam here, a pointer to the
    // shared_ptr for NOTIFY_ADDED, a CIndexModifyParam for NOTIFY_MODIFIED and the bare formula
    // for NOTIFY_DELETED.
    const auto listen = [&](int kind, const char* name, IIndexNotify* who) {
        CIndexListenParam param{name, INDEX_TECHNICAL, who};
        return changes.Handle(kind, &param);
    };
    std::shared_ptr<CIndexFormula> formula = MakeFormula("ABC", "C");
    EXPECT_EQ(changes.Handle(NOTIFY_ADDED, &formula), 1);
    EXPECT_EQ(changes.Handle(NOTIFY_ADDED, &formula), 0) << "the name is taken";
    listen(NOTIFY_LISTEN, "ABC", &listener);
    listen(NOTIFY_LISTEN, "ABC", &other);
    // Withdraws the listener with an empty formula name; other must hear nothing of the changes
    // that follow.
    listen(NOTIFY_LISTENER_GONE, "", &other);

    const std::shared_ptr<CIndexFormula> edited = formula->Clone();
    edited->SetName("ABD");
    // UpdateFrom changes the formula itself and returns flags for what differed. By the time of
    // the notice it is called ABD already, so the old name has to be passed along.
    CIndexModifyParam rename{formula.get(), "ABC", 0, formula->UpdateFrom(*edited)};
    EXPECT_EQ(changes.Handle(NOTIFY_MODIFIED, &rename), 1);
    CIndexModifyParam values{formula.get(), "ABD", 0, CHANGE_PARAMS};
    changes.Handle(NOTIFY_MODIFIED, &values);
    CIndexModifyParam description{formula.get(), "ABD", 0, CHANGE_DESCRIPTION};
    changes.Handle(NOTIFY_MODIFIED, &description);
    // Read into a separate store and file object, because Load() would replace the m_file that
    // changes was built on.
    CFormulaStore nextStart;
    const CFormulaIndexFile nextFile(nextStart);
    EXPECT_NE(nextStart.Lookup("ABD", INDEX_TECHNICAL), nullptr);

    changes.Handle(NOTIFY_DELETED, formula.get());
    EXPECT_EQ(store->Lookup("ABD", INDEX_TECHNICAL), nullptr);
    // Registered for ABC, the listener stays with the formula after the rename. It hears of all
    // three modifications, but not of the deletion.
    EXPECT_EQ(listener.told, "ABC>ABD 1;ABD>ABD 200;ABD>ABD 400;");
    EXPECT_EQ(other.told, "");
    // The refused second addition is not announced, and of the two modifications after the rename
    // only one is.
    EXPECT_EQ(announced, "0 ABC>ABC;2 ABC>ABD;2 ABD>ABD;1 ABD>ABD;");
}

TEST(Help, GivesTips) {
    const CFunHelper help;
    CString tip;
    EXPECT_TRUE(help.GetFunctionTip("OPEN", tip));
    EXPECT_EQ(tip, "开盘价\r\n用法:OPEN");
    // Function names are matched with regard to case.
    EXPECT_FALSE(help.GetFunctionTip("open", tip));
    EXPECT_EQ(help.GetTypeCount(), 14);
    const CFunTypeItem& all = *help.FindType(0);
    EXPECT_EQ(all.entries.GetCount(), 193);
    for (int i = 0; i < all.entries.GetCount(); ++i)
        EXPECT_TRUE(help.GetFunctionTip(all.entries.GetAt(i)->name, tip)) << all.entries.GetAt(i)->name;
}

}  // namespace
