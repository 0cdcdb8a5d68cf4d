/*
 * Drives two real dialogs with window messages to show how a name or text that cannot be stored is
 * refused and then corrected. DoModal blocks the test, so the user's part is handed to
 * hand::Meanwhile first and plays out while the dialog is open. That part ends by pressing OK, and
 * the test then checks what the dialog has kept.
 */
#include <gtest/gtest.h>

#include "formula/dialogs/FormulaEditerDlg.h"
#include "formula/dialogs/InOutPutIndexDlg.h"
#include "formula/service/FormulaCore.h"
#include "platform/codeedit/CodeEdit.h"
#include "platform/display/Display.h"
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
    // The body runs before the members are destroyed, so the window and the core go while the
    // installation still exists.
    ~Refusals() override {
        hand::Settle();
        owner.DestroyWindow();
        DeleteFormulaCore();
    }
    // The text may belong to a child control, so the search climbs to its top-level window.
    static HWND WaitFor(const char* text) { return GetAncestor(hand::WaitForText(text, 20000), GA_ROOT); }
    // Posted, not sent: OK can open a message box, and a sent command would not return until that
    // box was closed.
    static void Press(HWND dialog, int id) { PostMessage(dialog, WM_COMMAND, id, 0); }

    // Declared first, so that it exists before GetFormulaCore() runs for the next member.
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
        // A modal message box disables its owner. The dialog being disabled thus means that the
        // refusal is up, and being enabled again that it has closed.
        hand::WaitUntil([dialog] { return !IsWindowEnabled(dialog); }, 20000);
        hand::Settle();
        const HWND refusal = hand::FindText("以下公式的名称不能使用，请再次点击名称更改： A&B,1:KDJ");
        hand::Key(VK_RETURN);
        // Without the expected refusal the dialog is cancelled, so that DoModal returns and the
        // test fails instead of waiting.
        if (!refusal)
            return Press(dialog, IDCANCEL);
        hand::WaitUntil([dialog] { return IsWindowEnabled(dialog); }, 20000);
        const auto rename = [tree](const char* name) {
            // Follows the first child down from the root until there is none, which ends at the
            // imported formula.
            HTREEITEM item = reinterpret_cast<HTREEITEM>(SendMessage(tree, TVM_GETNEXTITEM, TVGN_ROOT, 0));
            while (const LRESULT child = SendMessage(tree, TVM_GETNEXTITEM, TVGN_CHILD, reinterpret_cast<LPARAM>(item)))
                item = reinterpret_cast<HTREEITEM>(child);
            const HWND edit =
                reinterpret_cast<HWND>(SendMessage(tree, TVM_EDITLABEL, 0, reinterpret_cast<LPARAM>(item)));
            SetWindowText(edit, name);
            // FALSE keeps the typed text, TRUE would cancel the edit. It is posted because a bad
            // name brings up another message box.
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

// The editor can show it, a formula cannot keep it.
TEST_F(Refusals, ACharacterOutsideTheCodePageIsPointedAt) {
    constexpr int c_name = 1007, c_source = 1024;
    CIndexFormula empty;
    empty.SetFormulaType(0);
    CFormulaEditerDlg dialog(*GetFormulaCore(), empty, &owner);
    hand::Meanwhile([] {
        const HWND editor = WaitFor("公式测试"), source = GetDlgItem(editor, c_source);
        SetDlgItemText(editor, c_name, "A");
        // In GBK bytes the brace is 0, the first character 1 and 2, and the genuine question mark
        // 3.
        SendMessage(source, codeedit::SetText, 0, reinterpret_cast<LPARAM>("{高?} C;"));
        SendMessage(source, codeedit::SetSel, 3, 3);
        display::CopyText(u8"𠮷");
        hand::Click(source, {400, 100});
        // The click may have moved the caret, so it is put back in front of the question mark.
        SendMessage(source, codeedit::SetSel, 3, 3);
        hand::Key('V', MK_CONTROL);
        // The text had 8 bytes; the pasted character counts as one more.
        hand::WaitUntil([source] { return SendMessage(source, codeedit::GetLength, 0, 0) == 9; }, 20000);
        Press(editor, IDOK);
        EXPECT_TRUE(
            hand::WaitForText("错误句 : ?\r\n详细信息 : 公式不能保存选中的字符\r\n错误起始位置 : 3 ; 长度 : 1"));
        // The refused character is selected from 3 to 4, so ReplaceSel swaps just that one and
        // leaves the genuine question mark after it.
        EXPECT_EQ(SendMessage(source, codeedit::GetCurrentPos, 0, 0), 4);
        SendMessage(source, codeedit::ReplaceSel, 0, reinterpret_cast<LPARAM>("吉"));
        Press(editor, IDOK);
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(dialog.GetFormula()->GetContent(), "{高吉?} C;");
}

}  // namespace
