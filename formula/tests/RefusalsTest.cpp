#include <gtest/gtest.h>

#include "formula/dialogs/InOutPutIndexDlg.h"
#include "formula/service/FormulaCore.h"
#include "platform/system/Files.h"
#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"

namespace {

// What a formula's file or a template could not hold.
class Refusals : public testing::Test {
protected:
    Refusals() {
        owner.CreateEx(0, nullptr, "owner", WS_OVERLAPPEDWINDOW | WS_VISIBLE, CRect(0, 0, 900, 700), nullptr, 0);
    }
    ~Refusals() override {
        hand::Settle();
        owner.DestroyWindow();
        DeleteFormulaCore();
    }
    static HWND WaitFor(const char* text) { return GetAncestor(hand::WaitForText(text, 20000), GA_ROOT); }
    static void Press(HWND dialog, int id) { PostMessage(dialog, WM_COMMAND, id, 0); }

    TemporaryInstallation installation;
    ICalcoraMng* started = GetFormulaCore();
    CWnd owner;
};

TEST_F(Refusals, AnImportedFormulaNeedsANameThatTheEditorTakes) {
    const std::string path = testing::TempDir() + "names" + std::to_string(getpid()) + ".xml";
    files::Write(path,
                 "<?xml version=\"1.0\" encoding=\"GB2312\"?><root><IndexType type=\"1\" name=\"技术指标\">"
                 "<IndexItem name=\"A&amp;B,1:KDJ\"><Content info=\"C;\"/></IndexItem></IndexType></root>");
    CImportIndexDlg import(*GetFormulaCore(), &owner);
    ASSERT_TRUE(import.ReadFile(path.c_str()));
    hand::Meanwhile([] {
        const HWND dialog = WaitFor("全部选中"), tree = GetDlgItem(dialog, 1017);
        Press(dialog, 1040);
        Press(dialog, IDOK);
        Press(WaitFor("以下公式的名称不能使用，请再次点击名称更改： A&B,1:KDJ"), IDOK);
        hand::WaitUntil([dialog] { return IsWindowEnabled(dialog); }, 20000);
        const auto rename = [tree](const char* name) {
            HTREEITEM item = reinterpret_cast<HTREEITEM>(SendMessage(tree, TVM_GETNEXTITEM, TVGN_ROOT, 0));
            while (const LRESULT child = SendMessage(tree, TVM_GETNEXTITEM, TVGN_CHILD, reinterpret_cast<LPARAM>(item)))
                item = reinterpret_cast<HTREEITEM>(child);
            const HWND edit =
                reinterpret_cast<HWND>(SendMessage(tree, TVM_EDITLABEL, 0, reinterpret_cast<LPARAM>(item)));
            SetWindowText(edit, name);
            PostMessage(tree, TVM_ENDEDITLABELNOW, FALSE, 0);
        };
        rename("A,B");
        Press(WaitFor("公式名称不正确,不能包含字母、数字、下划线和汉字以外的字符"), IDOK);
        hand::WaitUntil([dialog] { return IsWindowEnabled(dialog); }, 20000);
        rename("ab");
        hand::Settle();
        Press(dialog, IDOK);
    });
    ASSERT_EQ(import.DoModal(), IDOK);
    ASSERT_EQ(import.GetChosen().size(), 1u);
    EXPECT_EQ(import.GetChosen()[0]->GetName(), "AB");
    std::remove(path.c_str());
}

}  // namespace
