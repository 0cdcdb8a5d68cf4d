// A formula in use is edited: all that names or calls it follows at once.
#include <gtest/gtest.h>

#include "config/FindSettings.h"
#include "config/KLineDrawToolGraph.h"
#include "config/KLinePosition.h"
#include "config/QuoteSys.h"
#include "diagram/foundation/TechLineData.h"
#include "formula/service/FormulaCore.h"
#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"

namespace {

// Notes the notices one after the other, so a test sees their number and order as well as the
// names.
struct Chart : IIndexNotify {
    void OnIndexChanged(const CString& oldName, int, const CString& newName, DWORD) override {
        told += oldName + ">" + newName + " ";
    }
    CString told;
};

class Changes : public testing::Test {
protected:
    Changes() {
        owner.CreateEx(0, nullptr, "owner", WS_OVERLAPPEDWINDOW | WS_VISIBLE, CRect(0, 0, 900, 700), nullptr, 0);
    }
    ~Changes() override {
        hand::Settle();
        owner.DestroyWindow();
        DeleteFormulaCore();
    }

    static CIndexFormula* Find(const char* name) { return GetFormulaCore()->GetStore().Lookup(name, INDEX_TECHNICAL); }
    static void Add(const char* name, const char* source) {
        auto formula = std::make_shared<CIndexFormula>();
        formula->SetName(name);
        // Both parameters have the default 5, but M has the value 7, as if the user had chosen it.
        // The test of new defaults relies on this difference.
        formula->GetParams().Add("N", std::make_shared<CIndexParam>(CIndexParam{"N", 1, 100, 5, 5, 1}));
        formula->GetParams().Add("M", std::make_shared<CIndexParam>(CIndexParam{"M", 1, 100, 5, 7, 1}));
        formula->SetContent(source);
        CompileFormula(*formula);
        // NOTIFY_ADDED gets the address of the shared_ptr, whereas the NOTIFY_DELETED further down
        // gets the plain formula pointer. The formula is complete and compiled before the notice
        // goes out.
        SendIndexNotify(NOTIFY_ADDED, &formula);
    }
    // 公式编辑器, where `change` is done.
    void Edit(const char* name, const std::function<void(HWND editor)>& change) {
        constexpr int c_edit = 3;
        // This is set going before OpenIndexDialog, as it has to act while the dialog is open: it
        // waits for the editor's text, finds the top window, makes the change and posts OK.
        hand::Meanwhile([&] {
            const HWND editor = GetAncestor(hand::WaitForText("公式测试", 20000), GA_ROOT);
            change(editor);
            PostMessage(editor, WM_COMMAND, IDOK, 0);
        });
        GetFormulaCore()->OpenIndexDialog(name, INDEX_TECHNICAL, c_edit, &owner);
        hand::Settle();
    }

    // Declared first, so that it exists before the next member calls GetFormulaCore, and goes
    // last, after the destructor has deleted the core.
    TemporaryInstallation installation;
    ICalcoraMng* started = GetFormulaCore();
    CWnd owner;
};

TEST_F(Changes, ANewNameIsKnownWhereverTheOldOneStood) {
    constexpr int c_name = 1007;
    Add("甲", "A:MA(C,N);");
    Add("乙", "B:\"甲.A#WEEK\";");
    Add("丙", "\"乙.B\";");
    IQxQuoteSys& settings = *FindSettings(&IQXInterfaceMng::GetQuoteSys);
    AlterItem warning;
    warning.conditions.Add("10305,10393,5,甲,A,0");
    CPtrArray warnings;
    warnings.Add(&warning);
    settings.SetAlterItems(warnings);
    CStringArray panes;
    panes.Add("甲");
    IQXKLinePosition& position = *FindSettings(&IQXInterfaceMng::GetKLinePosition);
    position.SetPaneNames(2, &panes, TRUE, FALSE);
    IQXKLineDrawToolGraph& drawings = *FindSettings(&IQXInterfaceMng::GetKLineDrawToolGraph);
    CStringArray names, values;
    names.Add("KLineImp_name"), values.Add("甲");
    // The same text in two roles: KLineImp_name names a formula and must follow, Tool_text is
    // plain text and must stay. Hence the expected 丁甲.
    names.Add("Tool_text"), values.Add("甲");
    drawings.AddGraph("线段", "", "6001", &names, &values);
    Chart chart;
    IFormulaCalc* calc = started->CreateFormulaCalc(&chart);
    calc->AddIndex("丙", INDEX_TECHNICAL, {});

    Edit("甲", [](HWND editor) { SetDlgItemText(editor, c_name, "丁"); });
    EXPECT_EQ(Find("乙")->GetContent(), "B:\"丁.A#WEEK\";");
    // 丙 reaches 甲 through 乙, so the chart is told of 丙 although its own name stays the same, and
    // told just once.
    EXPECT_EQ(chart.told, "丙>丙 ");
    // The array still holds the address of the local warning. Once it is emptied, its first entry
    // is what the settings return.
    warnings.RemoveAll();
    settings.GetAlterItems(&warnings);
    EXPECT_EQ(static_cast<AlterItem*>(warnings[0])->conditions[0], "10305,10393,5,丁,A,0");
    panes.RemoveAll();
    position.GetPaneNames(2, &panes, TRUE);
    EXPECT_EQ(panes[0], "丁");
    values.RemoveAll();
    drawings.GetGraphParams("6001", &names, &values);
    EXPECT_EQ(values[0] + values[1], "丁甲");
    EXPECT_TRUE(hand::WaitUntil([&] { return !drawings.IsModified(); }, 5000));
    EXPECT_FALSE(settings.IsModified() || position.IsModified()) << "the program may be killed under 公式管理器";
    // Released while chart, whose address the calculator was given, still exists.
    started->ReleaseFormulaCalc(calc);
}

TEST_F(Changes, ANewDefaultHoldsUnlessTheUserHasChosenAValue) {
    Add("甲", "A:MA(C,N)+M;");
    Edit("甲", [](HWND editor) {
        constexpr int c_grid = 1025;
        for (const int row : {0, 1}) {
            hand::Click(GetDlgItem(editor, c_grid), {20, 34 + 18 * row});
            // The default stands four cells to the right of the one clicked. Rows are 18 pixels
            // apart, so the clicks fall at 34 and 52.
            for (int cell = 0; cell < 4; ++cell)
                hand::Key(VK_RIGHT);
            hand::Key(VK_F2);
            hand::Type("9");
            hand::Key(VK_RETURN);
        }
    });
    // N's value equalled its old default 5 and takes the new 9; M's 7 differed from its default
    // and stays.
    EXPECT_EQ(Find("甲")->GetTitle(), "甲(9,7)");
}

// Warnings end by this.
TEST_F(Changes, ALineGoesWithTheFormulaThatItLivesFrom) {
    constexpr int c_name = 1007;
    Add("甲", "A:C;");
    Add("乙", "B:\"甲.A\";P:C;");
    // D lives from 乙.B and so from 甲.A, and F lives from D. E takes 乙.P, which needs just C, and G
    // takes E. Once the first formula is deleted, E and G remain.
    Add("丙", "D:=\"乙.B\";E:\"乙.P\";F:MA(D,N);G:E;");
    const auto lines = [&] {
        IFormulaCalc* calc = started->CreateFormulaCalc(nullptr);
        calc->AddIndex("丙", INDEX_TECHNICAL, {});
        CTechLineData lines[4];
        std::vector<CTechLineData*> records = {&lines[0], &lines[1], &lines[2], &lines[3]};
        calc->GetLineInfo("丙", INDEX_TECHNICAL, &records);
        started->ReleaseFormulaCalc(calc);
        // A record that gets no line adds an empty name, so fewer lines give a shorter text.
        return lines[0].name + lines[1].name + lines[2].name + lines[3].name;
    };
    Edit("甲", [](HWND editor) { SetDlgItemText(editor, c_name, "丁"); });
    EXPECT_EQ(lines(), "DEFG");
    SendIndexNotify(NOTIFY_DELETED, Find("丁"));
    EXPECT_EQ(lines(), "EG");
}

}  // namespace
