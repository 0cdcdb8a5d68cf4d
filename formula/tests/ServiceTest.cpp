/*
 * Tests the formula service through its interface and through SendIndexNotify, by which edits are
 * announced. A notification changes the service's lists and is passed on to the charts that hold a
 * calculator. The tests cover renaming at start, listing and describing formulas, and an edit that
 * reaches a chart. Each needs its installation in place before the core is created.
 */
#include <gtest/gtest.h>

#include <thread>

#include "config/FindSettings.h"
#include "config/KLinePosition.h"
#include "config/QuoteSys.h"
#include "formula/service/FormulaCore.h"
#include "formula/tests/FormulaFixture.h"
#include "platform/system/Files.h"
#include "platform/testing/Hand.h"
#include "platform/testing/TemporaryInstallation.h"

namespace {

// The service as other modules see it, with its notification window.
class Service : public testing::Test {
protected:
    Service() : service(*GetFormulaCore()) {}
    ~Service() override { DeleteFormulaCore(); }

    // Gives a compiled main chart formula that the service does not know until it is announced
    // with NOTIFY_ADDED.
    std::shared_ptr<CIndexFormula> Formula(const CString& name, const CString& source) {
        auto formula = std::make_shared<CIndexFormula>();
        formula->SetName(name);
        formula->SetContent(source);
        formula->ModifyStyle(STYLE_MAIN_CHART, 0);
        CompileFormula(*formula);
        return formula;
    }

    TemporaryInstallation installation;
    ICalcoraMng& service;
};

// Does without the fixture, because the user's formulas and the settings must be written before
// the core first starts.
TEST(ServiceStart, WhatNamesAFormulaFollowsItsNewName) {
    const TemporaryInstallation installation;
    files::Write("system/lmrsetting/FormulaIndexUser.xml",
                 "<?xml version=\"1.0\" encoding=\"GB2312\"?><root><IndexType type=\"1\">"
                 "<IndexItem name=\"压力支撑\"><Content info=\"A:H;\"/></IndexItem></IndexType></root>");
    IQxQuoteSys& settings = *FindSettings(&IQXInterfaceMng::GetQuoteSys);
    AlterItem warning;
    // The fourth field names a formula. Only the first condition has the renamed one; the second
    // names none and the third another, so both must come back unchanged.
    for (const char* condition : {"10305,10393,5,压力支撑,A,0", "10398,10393,12.5", "10305,10393,5,MA,A,0"})
        warning.conditions.Add(condition);
    CPtrArray warnings;
    warnings.Add(&warning);
    settings.SetAlterItems(warnings);
    IQXKLinePosition& position = *FindSettings(&IQXInterfaceMng::GetKLinePosition);
    CStringArray panes;
    panes.Add("压力支撑");
    position.SetPaneNames(2, &panes, TRUE, FALSE);

    // Starting the core is enough to rename the formula and carry the new name into the settings,
    // which are read back after it has gone.
    GetFormulaCore();
    DeleteFormulaCore();
    warnings.RemoveAll();
    settings.GetAlterItems(&warnings);
    const CStringArray& conditions = static_cast<AlterItem*>(warnings[0])->conditions;
    EXPECT_EQ(conditions[0], "10305,10393,5,压力支撑2,A,0");
    EXPECT_EQ(conditions[1], "10398,10393,12.5");
    EXPECT_EQ(conditions[2], "10305,10393,5,MA,A,0");
    panes.RemoveAll();
    position.GetPaneNames(2, &panes, TRUE);
    EXPECT_EQ(panes[0], "压力支撑2");
}

// Logs each notification as "old>new ", so comparing the whole string also shows that there was
// exactly one.
struct Chart : IIndexNotify {
    void OnIndexChanged(const CString& oldName, int, const CString& newName, DWORD) override {
        told += oldName + ">" + newName + " ";
    }
    CString told;
};

TEST_F(Service, ListsAndDescribesFormulas) {
    std::shared_ptr<CIndexFormula> own = Formula("我的线", "C");
    EXPECT_EQ(SendIndexNotify(NOTIFY_ADDED, &own), 1);
    CArray<ExpPropery, const ExpPropery&> list;
    // 0x0F lacks both 0x20, with which the built-in formulas are listed, and 0x40, with which the
    // user's own are.
    EXPECT_EQ(service.GetAllIndexProperty(&list, 0x0F), 0) << "neither built-in nor the user's own";
    const int builtIn = service.GetAllIndexProperty(&list, 0x21);
    EXPECT_GT(builtIn, 0);
    EXPECT_EQ(service.GetAllIndexProperty(&list, 0x41), builtIn + 1);
    // The own formula stands behind the built-in ones, whose indices end at builtIn - 1.
    EXPECT_EQ(list[builtIn].name, "我的线");
    EXPECT_EQ(list[builtIn].flags, PROPERTY_MAIN_CHART);

    EXPECT_EQ(service.GetIndexTitle("MACD", INDEX_TECHNICAL), "MACD(12,26,9)");
    // An unknown name comes back as its own title, without parameters.
    EXPECT_EQ(service.GetIndexTitle("没有", INDEX_TECHNICAL), "没有");
    EXPECT_EQ(service.GetIndexProperty("MACD", INDEX_TECHNICAL).flags, PROPERTY_SUB_CHART | PROPERTY_SYSTEM);
    // Names are matched by case, and an unknown one gives an empty property.
    EXPECT_TRUE(service.GetIndexProperty("macd", INDEX_TECHNICAL).name.IsEmpty());
    const std::set<std::string> names = {"MACD", CString("我的线").Str()};
    EXPECT_EQ(service.FilterIndexNames(names, 5, true).size(), 1u);
    EXPECT_EQ(service.FilterIndexNames(names, 0, true).size(), 0u);
    EXPECT_FALSE(service.GetIndexChange(1, nullptr));
}

// Charts take formulas into use on their task thread, and hear of edits on the window's.
TEST_F(Service, TellsTheChartsOfAnEditedFormula) {
    std::shared_ptr<CIndexFormula> formula = Formula("线", "A:C");
    SendIndexNotify(NOTIFY_ADDED, &formula);
    Chart chart;
    IFormulaCalc* calc = service.CreateFormulaCalc(&chart);
    std::atomic<bool> done{false};
    // The thread uses locals by reference, so it must be joined before they go out of scope.
    std::thread task([&] {
        calc->SetRequest({}, 16, BarsOf({1000, 2000}), 0);
        calc->AddIndex("线", INDEX_TECHNICAL, {});
        done = true;
    });
    EXPECT_TRUE(hand::WaitUntil([&] { return done.load(); }));
    task.join();

    const std::shared_ptr<CIndexFormula> edited = Formula("新线", "A:C*2");
    // The old name travels along because the formula itself has already taken the new one when the
    // charts are told.
    CIndexModifyParam change{formula.get(), "线", -1, formula->UpdateFrom(*edited)};
    EXPECT_EQ(SendIndexNotify(NOTIFY_MODIFIED, &change), 1);
    EXPECT_EQ(chart.told, "线>新线 ");
    calc->Calc("新线", INDEX_TECHNICAL);
    CCalcSeries values;
    calc->GetLineData("新线", "A", &values);
    // A raw price of 1000 is a close of 1, so C*2 turns 1000 and 2000 into 2 and 4. The old source
    // would have given 1 and 2.
    ExpectValues(values, {2, 4}, "新线");

    service.ReleaseFormulaCalc(calc);
    // What the pointer means depends on the notification: a shared_ptr when adding, a
    // CIndexModifyParam when modifying, the bare formula when deleting. The released calculator's
    // chart hears nothing of this one.
    SendIndexNotify(NOTIFY_DELETED, formula.get());
    EXPECT_EQ(chart.told, "线>新线 ");
    // After Release() notifications are turned away with 0, yet formulas can still be described.
    FindFormulaCore()->Release();
    EXPECT_EQ(SendIndexNotify(NOTIFY_ADDED, &formula), 0) << "the frame has closed";
    EXPECT_EQ(service.GetIndexTitle("MACD", INDEX_TECHNICAL), "MACD(12,26,9)");
}

}  // namespace
