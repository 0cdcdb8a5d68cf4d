/*
 * Runs the formula dialogs as a user would, with clicks, keys and window messages, and checks what
 * the library and the saved files hold afterwards. The dialogs are modal, so a test first hands
 * its steps to hand::Meanwhile and then makes the call that blocks; the steps wait for the window,
 * work in it and close it. A step that leaves a window open keeps that call from returning.
 * DeleteFormulaCore followed by a new lookup stands for a restart, since the next core has to load
 * what was saved.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "formula/dialogs/FormulaCommands.h"
#include "formula/dialogs/FormulaEditerDlg.h"
#include "formula/dialogs/InOutPutIndexDlg.h"
#include "formula/dialogs/InterfaceSetDlg.h"
#include "formula/dialogs/LibraryTabs.h"
#include "formula/library/Password.h"
#include "formula/service/FormulaCore.h"
#include "platform/codeedit/CodeEdit.h"
#include "platform/display/Display.h"
#include "platform/mfc/FileDialog.h"
#include "platform/system/Files.h"
#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"
#include "platform/testing/TemporaryInstallation.h"

namespace {

// The numbers have to agree with the dialog resources. c_password names the field in the editor
// and also the one in the password question.
constexpr int c_name = 1007, c_description = 1008, c_protect = 1011, c_password = 1012, c_source = 1024, c_grid = 1025;

// Gives each test a temporary installation, a running core and a visible owner window. The order
// of the members counts: the installation has to stand before GetFormulaCore runs, and it is
// destroyed last.
class Dialogs : public testing::Test {
protected:
    Dialogs() {
        owner.CreateEx(0, nullptr, "owner", WS_OVERLAPPEDWINDOW | WS_VISIBLE, CRect(0, 0, 900, 700), nullptr, 0);
    }
    // This body runs before the members are destroyed, so the core is deleted while its temporary
    // installation still exists.
    ~Dialogs() override {
        hand::Settle();
        owner.DestroyWindow();
        DeleteFormulaCore();
    }

    // Fetched anew at each call, because a test may delete the core in between. A formula found
    // before DeleteFormulaCore has to be looked up again afterwards.
    static CFormulaCore& Core() { return *GetFormulaCore(); }
    static CIndexFormula* Find(const char* name) { return Core().GetStore().Lookup(name, INDEX_TECHNICAL); }
    // The returned pointer is used after the local shared pointer is gone, so it relies on the
    // library keeping the formula.
    static CIndexFormula* Add(const char* name, const char* source) {
        auto formula = std::make_shared<CIndexFormula>();
        formula->SetName(name);
        formula->SetContent(source);
        CompileFormula(*formula);
        return AddToLibrary(formula);
    }
    // Posted and not sent: the command may open another modal window, and a sent message would
    // return only after that window was closed, too late for the steps that have to answer it.
    static void Press(HWND dialog, int id) { PostMessage(dialog, WM_COMMAND, id, 0); }
    // The text may stand on a child such as a button, so the search climbs to the top-level window
    // around it.
    static HWND WaitFor(const char* text) { return GetAncestor(hand::WaitForText(text, 20000), GA_ROOT); }

    TemporaryInstallation installation;
    ICalcoraMng* started = GetFormulaCore();
    CWnd owner;
};

// The selection moves on to the next one, which the second click must not take.
TEST_F(Dialogs, ADoubleClickDeletesOneFormula) {
    constexpr int c_delete = 1021;
    const std::vector<const char*> names = {"甲", "乙", "丙"};
    for (const char* name : names)
        Add(name, "C");
    const auto left = [&] { return std::ranges::count_if(names, [](const char* name) { return Find(name); }); };
    hand::Meanwhile([&] {
        const HWND manager = WaitFor("界面设置"), tabs = GetDlgItem(manager, CLibraryTabsDlg::c_tabs);
        RECT own{};
        SendMessage(tabs, TCM_GETITEMRECT, 2, reinterpret_cast<LPARAM>(&own));
        hand::Click(tabs, {own.left + 5, own.top + 5});
        const HWND tree = GetDlgItem(manager, CLibraryTabsDlg::c_userTree);
        const auto next = [&](int way, LPARAM item) { return SendMessage(tree, TVM_GETNEXTITEM, way, item); };
        LPARAM item = next(TVGN_CHILD, next(TVGN_ROOT, 0));  // the first group; the formulas follow behind the last
        // Moves on while two more items follow and so stops at the last but one. With three
        // formulas at the end that is the middle one, and a neighbour is ready to take the
        // selection after the deletion.
        while (next(TVGN_NEXT, next(TVGN_NEXT, item)))
            item = next(TVGN_NEXT, item);
        SendMessage(tree, TVM_SELECTITEM, TVGN_CARET, item);
        hand::DoubleClick(GetDlgItem(manager, c_delete), {20, 10});
        // Of three formulas the double click may take one and the later single click another, so
        // one remains. A double click that took two would leave none at the end.
        EXPECT_TRUE(hand::WaitUntil([&] { return left() < 3; }));
        hand::Click(GetDlgItem(manager, c_delete));
        hand::WaitUntil([&] { return left() < 2; });
        Press(manager, IDOK);
    });
    Core().ShowFormulaManager(&owner);
    EXPECT_EQ(left(), 1);
}

// Who presses 删除 next means it.
TEST_F(Dialogs, WhatWasMadeOrMovedIsSelected) {
    constexpr int c_new = 1019, c_modify = 1020, c_delete = 1021, c_groups = 1009;
    Add("甲", "C;");
    hand::Meanwhile([&] {
        const HWND manager = WaitFor("界面设置");
        // The manager is disabled as long as the modal editor is open, so being enabled again
        // means that the editor has closed.
        const auto isBack = [manager] { return IsWindowEnabled(manager); };
        Press(manager, c_new);
        HWND editor = WaitFor("公式测试");
        SetDlgItemText(editor, c_name, "乙");
        SendDlgItemMessage(editor, c_source, codeedit::SetText, 0, LPARAM("C;"));
        Press(editor, IDOK);
        EXPECT_TRUE(hand::WaitUntil(isBack));
        // Nothing is selected by hand. Modify has to open 乙, which was just made, and delete has
        // to take it after its move to another group; a selection on 甲 would remove the wrong
        // formula.
        hand::Click(GetDlgItem(manager, c_modify));
        editor = WaitFor("公式测试");
        SendDlgItemMessage(editor, c_groups, CB_SETCURSEL, 1, 0);
        Press(editor, IDOK);
        EXPECT_TRUE(hand::WaitUntil(isBack));
        hand::Click(GetDlgItem(manager, c_delete));
        EXPECT_TRUE(hand::WaitUntil([] { return !Find("乙"); }));
        Press(manager, IDOK);
    });
    Core().ShowFormulaManager(&owner);
    EXPECT_TRUE(Find("甲"));
}

TEST_F(Dialogs, AFormulaOfTheSystemCannotBeDeleted) {
    constexpr int c_delete = 1021;
    hand::Meanwhile([&] {
        const HWND manager = WaitFor("界面设置"), tree = GetDlgItem(manager, CLibraryTabsDlg::c_systemTree);
        hand::Click(GetDlgItem(manager, CLibraryTabsDlg::c_tabs), {10, 10});
        LRESULT item = SendMessage(tree, TVM_GETNEXTITEM, TVGN_ROOT, 0);
        // Follows the first child down to an item without children, which is a formula and not a
        // group.
        while (const LRESULT child = SendMessage(tree, TVM_GETNEXTITEM, TVGN_CHILD, item))
            item = child;
        SendMessage(tree, TVM_SELECTITEM, TVGN_CARET, item);
        const LRESULT before = SendMessage(tree, TVM_GETCOUNT, 0, 0);
        hand::Click(GetDlgItem(manager, c_delete));
        if (hand::WaitUntil([&] { return !IsWindowEnabled(manager); }))
            hand::Key(VK_RETURN);  // the user is told
        EXPECT_EQ(SendMessage(tree, TVM_GETCOUNT, 0, 0), before);
        Press(manager, IDOK);
    });
    Core().ShowFormulaManager(&owner);
}

TEST_F(Dialogs, ANewFormulaIsThereAfterARestart) {
    hand::Meanwhile([] {
        const HWND editor = WaitFor("公式测试");
        SetDlgItemText(editor, c_name, "my区间");
        // The click lands before the first cell to fill, so each round first steps right. The
        // cells take the name, the two bounds and the number that the title shows as (26).
        hand::Click(GetDlgItem(editor, c_grid), {20, 34});
        for (const char* cell : {"n", "10", "100", "26"}) {
            hand::Key(VK_RIGHT);
            hand::Key(VK_F2);
            hand::Type(cell);
            hand::Key(VK_RETURN);
        }
        SendDlgItemMessage(editor, c_source, codeedit::SetText, 0, LPARAM("均线:MA(C,N);"));
        Press(editor, IDOK);
    });
    ASSERT_TRUE(WriteNewFormula(Core(), INDEX_TECHNICAL, 0, &owner));
    // From here on the formula comes from what was saved. It was typed as my区间 and is kept as
    // MY区间; the parameter typed as n serves the N in the source.
    DeleteFormulaCore();
    ASSERT_TRUE(Find("MY区间"));
    EXPECT_EQ(Find("MY区间")->GetTitle(), "MY区间(26)");
    EXPECT_EQ(Find("MY区间")->GetContent(), "均线:MA(C,N);");
    EXPECT_TRUE(Find("MY区间")->GetCompiled());
}

TEST_F(Dialogs, AllThatIsChangedInTheEditorIsThereAfterARestart) {
    constexpr int c_tabs = 1003, c_groups = 1009, c_draw = 1010, c_pane = 1049;
    constexpr std::pair<int, const char*> c_texts[] = {{c_name, "量价"}, {c_description, "量在价先"}};
    constexpr std::pair<int, const char*> c_pages[] = {{1, "参数的说明"}, {2, "用法"}};
    const auto showPage = [](HWND editor, int page) {
        const HWND tabs = GetDlgItem(editor, c_tabs);
        RECT place{};
        SendMessage(tabs, TCM_GETITEMRECT, page, reinterpret_cast<LPARAM>(&place));
        hand::Click(tabs, {place.left + 5, place.top + 5});
    };
    hand::Meanwhile([&] {
        const HWND editor = WaitFor("公式测试");
        for (const auto& [id, text] : c_texts)
            SetDlgItemText(editor, id, text);
        for (const int list : {c_groups, c_draw})
            SendDlgItemMessage(editor, list, CB_SETCURSEL, 1, 0);
        // The pages share one text field, so a page has to be shown before its text is set or
        // read.
        for (const auto& [page, text] : c_pages) {
            showPage(editor, page);
            SetDlgItemText(editor, c_pane, text);
        }
        Press(editor, IDOK);
    });
    CIndexFormula& formula = *Add("OWN", "C;");
    // The title is built from the fifth entry, 7, and not from the 5 before it. Editing and saving
    // must leave that value alone.
    formula.GetParams().Add("N", std::make_shared<CIndexParam>(CIndexParam{"N", 1, 100, 5, 7, 1}));
    ASSERT_TRUE(EditFormula(Core(), formula, &owner));
    hand::Settle();
    DeleteFormulaCore();

    ASSERT_TRUE(Find("量价"));
    EXPECT_EQ(Find("量价")->GetTitle(), "量价(7)") << "the value that the user gave the parameter";
    hand::Meanwhile([&] {
        const HWND editor = WaitFor("公式测试");
        const auto textOf = [editor](int id) {
            char text[100] = "";
            GetDlgItemText(editor, id, text, sizeof text);
            return std::string(text);
        };
        for (const auto& [id, text] : c_texts)
            EXPECT_EQ(textOf(id), text);
        for (const int list : {c_groups, c_draw})
            EXPECT_EQ(SendDlgItemMessage(editor, list, CB_GETCURSEL, 0, 0), 1) << list;
        for (const auto& [page, text] : c_pages) {
            showPage(editor, page);
            EXPECT_EQ(textOf(c_pane), text);
        }
        Press(editor, IDCANCEL);
    });
    EXPECT_FALSE(EditFormula(Core(), *Find("量价"), &owner));
}

TEST_F(Dialogs, ACharacterThatNoFormulaCanKeepIsRefusedByName) {
    hand::Meanwhile([] {
        const HWND editor = WaitFor("公式测试"), description = GetDlgItem(editor, c_description);
        // The text is UTF-8, where 量 takes three bytes, so copied[3] begins the second character.
        // 0xF0 opens a four-byte sequence, which U+20BB7 needs; 价 takes three bytes and brings no
        // hint.
        for (const char* copied : {u8"量\U00020BB7", u8"量价"}) {
            display::CopyText(copied);
            PostMessage(description, WM_PASTE, 0, 0);
            if (const HWND hint = copied[3] == '\xF0' ? WaitFor("公式不能保存字符U+20BB7，没有粘贴。") : nullptr)
                Press(hint, IDOK);
        }
        EXPECT_TRUE(hand::WaitUntil([&] { return GetWindowTextLength(description) > 0; }));
        CString text;
        CWnd::FromHandle(description)->GetWindowText(text);
        // The refused paste leaves nothing behind, not even its first character; otherwise 量量价
        // would stand here.
        EXPECT_EQ(text, "量价");
        Press(editor, IDCANCEL);
    });
    WriteNewFormula(Core(), INDEX_TECHNICAL, 0, &owner);
}

TEST_F(Dialogs, AWrongSourceOrNameChangesNothing) {
    CIndexFormula& formula = *Add("OWN", "C;");
    // One wrong thing at a time: an open bracket, the name of another formula, a name that begins
    // with a digit, one with a space, a line that the servers calculate, a line that MACD lacks,
    // and a text in double quotes.
    const std::pair<const char*, const char*> cases[] = {{"OWN", "MA(C"},
                                                         {"MACD", "O;"},
                                                         {"1A", "O;"},
                                                         {"A B", "O;"},
                                                         {"OWN", "\"压力支撑.阻力\";"},
                                                         {"OWN", "\"MACD.DIFF\";"},
                                                         {"OWN", "DRAWTEXT(C>O,L,\"up\");"}};
    for (const auto& one : cases) {
        hand::Meanwhile([one] {
            const HWND editor = WaitFor("公式测试");
            SetDlgItemText(editor, c_name, one.first);
            SendDlgItemMessage(editor, c_source, codeedit::SetText, 0, LPARAM(one.second));
            // Sent this time, so the refusal is over before Cancel is clicked. A click on the
            // button itself drops the changed source without a question, whereas the posted
            // IDCANCEL in EscapeAsksBeforeAChangedSourceIsLost brings one up.
            SendMessage(editor, WM_COMMAND, IDOK, 0);
            hand::Click(GetDlgItem(editor, IDCANCEL));
        });
        EXPECT_FALSE(EditFormula(Core(), formula, &owner)) << one.first;
        hand::Settle();
        EXPECT_EQ(formula.GetContent(), "C;");
    }
}

TEST_F(Dialogs, APasswordIsKeptAsASaltedHashAndAskedFor) {
    CIndexFormula& formula = *Add("OWN", "C;");
    hand::Meanwhile([] {
        const HWND editor = WaitFor("公式测试");
        CheckDlgButton(editor, c_protect, TRUE);
        SetDlgItemText(editor, c_password, "secret");
        Press(editor, IDOK);
        // Setting a password leads straight to the question for it, which has to be answered
        // before EditFormula returns.
        const HWND question = WaitFor("密码保护—请输入密码");
        SetDlgItemText(question, c_password, "secret");
        Press(question, IDOK);
    });
    ASSERT_TRUE(EditFormula(Core(), formula, &owner));
    hand::Settle();
    EXPECT_TRUE(PasswordMatches(formula.GetPassword(), "secret"));
    EXPECT_FALSE(PasswordMatches(formula.GetPassword(), "Secret"));
    EXPECT_EQ(formula.GetPassword().Find("secret"), -1);
    // Two hashes of one password differ because of the salt. Comparing them as strings cannot tell
    // whether a password is right; PasswordMatches has to do it.
    EXPECT_NE(formula.GetPassword(), HashPassword("secret"));

    // Once protected, the formula asks before it can be edited, and giving up there counts as no
    // edit.
    hand::Meanwhile([] { Press(WaitFor("密码保护—请输入密码"), IDCANCEL); });
    EXPECT_FALSE(EditFormula(Core(), formula, &owner));
}

TEST_F(Dialogs, TheSourceIsColouredAndCountedInBytes) {
    CScintillaEdit edit;
    edit.Create(codeedit::c_className, nullptr, WS_CHILD | WS_VISIBLE, CRect(0, 0, 400, 300), &owner, 1);
    edit.ApplySettings(Core());
    edit.SetText("{注\r\n释}线:MA(C,5);ma");
    edit.SendMessage(codeedit::Colourise, 0, -1);
    // Positions are bytes: the brace is 0, 注 takes 1 and 2, the line break 3 and 4, so 释 begins at
    // 5 and 线 at 8. MA stands at 11 and 12. Position 5 shows that the comment goes on over the
    // line break, and 19 that ma in small letters is plain text and not a function.
    const std::pair<int, int> styles[] = {{5, codeedit::StyleComment},   {8, codeedit::StyleText},
                                          {10, codeedit::StyleOperator}, {11, codeedit::StyleFunction},
                                          {16, codeedit::StyleNumber},   {19, codeedit::StyleText}};
    for (const auto& [position, style] : styles)
        EXPECT_EQ(edit.SendMessage(codeedit::GetStyleAt, position), style) << position;
    edit.SetSel(11, 13);
    edit.ReplaceSel("re");
    EXPECT_EQ(edit.GetText(), "{注\r\n释}线:re(C,5);ma");
    // Called directly, as if the e had just been typed behind the r, which has to open the list of
    // completions.
    edit.OnCharAdded('e');
    EXPECT_TRUE(edit.SendMessage(codeedit::AutoCActive));
    edit.DestroyWindow();
}

TEST_F(Dialogs, CommandsTypeNothingIntoTheSource) {
    CScintillaEdit edit;
    edit.Create(codeedit::c_className, nullptr, WS_CHILD | WS_VISIBLE, CRect(0, 0, 400, 300), &owner, 1);
    hand::Settle();
    hand::Click(edit);
    hand::Type("a");
    // With Alt or Ctrl held, the 1 and the minus sign must not reach the text. The letters a and b
    // around them prove that typing works before and after.
    for (const int held : {VK_MENU, VK_CONTROL}) {
        hand::KeyDown(held);
        hand::Type("1-");
        hand::KeyUp(held);
    }
    hand::Type("b");
    EXPECT_EQ(edit.GetText(), "ab");
    edit.DestroyWindow();
}

TEST_F(Dialogs, AParameterIsInForceAtOnceButOnlyInsideItsRange) {
    const CIndexFormula* macd = Find("MACD");
    hand::Meanwhile([macd] {
        const HWND dialog = WaitFor("指标参数调整");
        // The edit lies three windows deep: the pane 1038, in it the child 0 for the first
        // parameter, and in that the field 100.
        const HWND field = GetDlgItem(GetDlgItem(GetDlgItem(dialog, 1038), 0), 100);
        // An empty field leaves the last value in force. The 10 counts at once, without OK, and it
        // outlasts IDCANCEL, as the check after the restart shows.
        SetWindowText(field, "");
        EXPECT_EQ(macd->GetTitle(), "MACD(12,26,9)");
        SetWindowText(field, "10");
        EXPECT_EQ(macd->GetTitle(), "MACD(10,26,9)");
        // A further 9 would make a number of three digits outside the range, so it is refused and
        // a tooltip appears.
        SendMessage(field, WM_CHAR, '9', 0);
        EXPECT_TRUE(IsWindowVisible(FindWindow(TOOLTIPS_CLASS, nullptr))) << "a refused digit says why";
        Press(dialog, IDCANCEL);
    });
    Core().OpenIndexDialog("MACD", INDEX_TECHNICAL, 2, &owner);
    DeleteFormulaCore();
    EXPECT_EQ(Find("MACD")->GetTitle(), "MACD(10,26,9)");
}

TEST_F(Dialogs, KeysLeadThroughTheParametersToTheButtonsAndRound) {
    const CIndexFormula* macd = Find("MACD");
    hand::Meanwhile([macd] {
        const HWND dialog = WaitFor("指标参数调整");
        // The first field has the focus from the start, and typing replaces its old value. The way
        // round is three fields, the button for the defaults, one more button and the first field
        // again. From the second field two Tabs reach the defaults, and two more lead back to the
        // start.
        hand::Type("8");
        hand::Key(VK_TAB);
        hand::Type("9");
        EXPECT_EQ(macd->GetTitle(), "MACD(8,9,9)");
        hand::Key(VK_TAB);
        hand::Key(VK_TAB);
        hand::Key(VK_SPACE);
        EXPECT_EQ(macd->GetTitle(), "MACD(12,26,9)") << "the defaults are back";
        hand::Key(VK_TAB);
        hand::Key(VK_TAB);
        hand::Type("7");
        EXPECT_EQ(macd->GetTitle(), "MACD(7,26,9)");
        Press(dialog, IDCANCEL);
    });
    Core().OpenIndexDialog("MACD", INDEX_TECHNICAL, 2, &owner);
    hand::Settle();
}

TEST_F(Dialogs, TheNameOfAParameterStandsInTheRowOfItsField) {
    hand::Meanwhile([] {
        const HWND dialog = WaitFor("指标参数调整"), fields = GetDlgItem(dialog, 1038);
        CRect first, fourth;  // each begins a row
        // Three parameters share a row, so number 3, counted from 0, begins the second row: lower
        // down, with the same left edge as number 0.
        GetWindowRect(GetDlgItem(fields, 0), &first);
        GetWindowRect(GetDlgItem(fields, 3), &fourth);
        EXPECT_GT(fourth.top, first.top);
        EXPECT_EQ(fourth.left, first.left);
        Press(dialog, IDCANCEL);
    });
    Core().OpenIndexDialog("MA", INDEX_TECHNICAL, 2, &owner);
    hand::Settle();
}

TEST_F(Dialogs, AParameterThatTheKeysReachIsSeen) {
    CIndexFormula* formula = Add("OWN", "C;");
    // Twelve parameters are more than the pane shows at once. The letters C, H, L and O are not
    // among them, being names of the language already.
    for (const char* name : {"A", "B", "D", "E", "F", "G", "I", "J", "K", "M", "N", "P"})
        formula->GetParams().Add(name, std::make_shared<CIndexParam>(CIndexParam{name, 1, 100, 5, 5, 1}));
    hand::Meanwhile([] {
        const HWND dialog = WaitFor("指标参数调整"), fields = GetDlgItem(dialog, 1038);
        const auto isSeen = [&](int index) {
            RECT window, field, common;
            GetWindowRect(fields, &window);
            GetWindowRect(GetDlgItem(fields, index), &field);
            // A field counts as seen when its part inside the pane is the whole field; one cut off
            // at the edge does not.
            return IntersectRect(&common, &window, &field) && EqualRect(&common, &field);
        };
        EXPECT_FALSE(isSeen(11));
        // Backwards from the first field come the two buttons and then the last field, number 11,
        // which has to be scrolled into sight.
        for (int i = 0; i < 3; ++i)
            hand::Key(VK_TAB, MK_SHIFT);
        EXPECT_TRUE(isSeen(11));
        hand::Key(VK_RETURN);
        EXPECT_TRUE(isSeen(0));
        Press(dialog, IDCANCEL);
    });
    Core().OpenIndexDialog("OWN", INDEX_TECHNICAL, 2, &owner);
    hand::Settle();
}

TEST_F(Dialogs, TheChooserAnswersWithTheSelectedFormula) {
    Add("OWN", "A:=C;B:A;");
    hand::Meanwhile([] { Press(WaitFor("选择指标"), IDOK); });
    // The steps press OK without selecting anything, so the chooser's own first choice is taken. A
    // is written with := and has index 0; the line that is offered is B with index 1.
    const ExpPropery chosen = Core().SelectIndex(int(INDEX_TECHNICAL) | VIEW_USER, 2, &owner);
    EXPECT_EQ(chosen.name, "OWN");
    EXPECT_EQ(chosen.reserved, 1u) << "the statement's index";
}

TEST_F(Dialogs, TheChooserSurvivesThatItsFormulaIsDeleted) {
    constexpr int c_usage = 1058;
    Add("OWN", "C;")->GetParams().Add("N", std::make_shared<CIndexParam>(CIndexParam{"N", 1, 100, 5, 5, 1}));
    hand::Meanwhile([] {
        const HWND chooser = WaitFor("选择指标");
        // The formula leaves the library while the chooser still shows it. Its field and its usage
        // have to go on working, and the new value must not bring the formula back into what is
        // saved.
        SendIndexNotify(NOTIFY_DELETED, Find("OWN"));
        SetWindowText(GetDlgItem(GetDlgItem(GetDlgItem(chooser, 1037), 0), 100), "7.00");
        Press(chooser, c_usage);
        Press(WaitFor("[OWN]指标用法"), IDCANCEL);
        Press(chooser, IDCANCEL);
    });
    Core().SelectIndex(int(INDEX_TECHNICAL) | VIEW_USER, 2, &owner);
    DeleteFormulaCore();
    EXPECT_FALSE(Find("OWN")) << "after a start";
}

// 预警 stands beside the chart and chooses formulas, too. Values that are given there are in force at once.
TEST_F(Dialogs, AValueGivenInAnotherWindowStays) {
    constexpr int c_showParameters = 2, c_edit = 3;
    struct : CWnd {
        // The handler opens the chooser from within the message loop of a dialog that is already
        // open, so two modal windows of one thread lie on top of each other.
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
            if (message == WM_APP)
                Core().SelectIndex(int(INDEX_TECHNICAL) | VIEW_USER, 1, this);
            return CWnd::WindowProc(message, wParam, lParam);
        }
    } beside;
    beside.CreateEx(0, nullptr, "beside", WS_POPUP | WS_VISIBLE, CRect(600, 0, 700, 50), &owner, 0);
    const auto fieldIn = [](HWND dialog, int fields) {
        return GetDlgItem(GetDlgItem(GetDlgItem(dialog, fields), 0), 100);
    };
    CIndexFormula* formula = Add("OWN", "C;");
    formula->GetParams().Add("N", std::make_shared<CIndexParam>(CIndexParam{"N", 1, 100, 5, 5, 1}));
    for (const auto& [mode, caption, value] :
         {std::tuple(c_showParameters, "指标参数调整", "7.00"), std::tuple(c_edit, "公式测试", "8.00")}) {
        hand::Meanwhile([&, mode, caption, value] {
            const HWND dialog = WaitFor(caption);
            PostMessage(beside, WM_APP, 0, 0);
            const HWND chooser = WaitFor("选择指标");
            // The chooser belongs to another owner, yet the dialog beneath has to be disabled as
            // well.
            EXPECT_FALSE(IsWindowEnabled(dialog));
            SetWindowText(fieldIn(chooser, 1037), value);
            Press(chooser, IDCANCEL);
            EXPECT_TRUE(hand::WaitUntil([dialog] { return IsWindowEnabled(dialog); }));
            char shown[10] = "";
            // The parameter dialog has to show the value given in the chooser; for the editor no
            // field is read, so shown stays empty. The OK that follows must not write back the
            // value from the time the dialog was opened.
            if (mode == c_showParameters)
                GetWindowText(fieldIn(dialog, 1038), shown, sizeof shown);
            EXPECT_STREQ(shown, mode == c_showParameters ? value : "");
            Press(dialog, IDOK);
        });
        Core().OpenIndexDialog("OWN", INDEX_TECHNICAL, mode, &owner);
        hand::Settle();
        EXPECT_EQ(Find("OWN")->GetTitle(), mode == c_showParameters ? "OWN(7)" : "OWN(8)");
    }
    beside.DestroyWindow();
}

// The edit gives the formula other parameters than those that the chooser has read.
TEST_F(Dialogs, TheChooserChangesAFormulaThatWasEditedMeanwhile) {
    CIndexFormula* formula = Add("OWN", "C;");
    for (const char* name : {"N", "M"})
        formula->GetParams().Add(name, std::make_shared<CIndexParam>(CIndexParam{name, 1, 100, 5, 5, 1}));
    hand::Meanwhile([formula] {
        const HWND chooser = WaitFor("选择指标"), second = GetDlgItem(GetDlgItem(chooser, 1037), 1);
        // The clone sets the first value to 8 and leaves the second at 5, while the chooser,
        // opened before, still knows 5 and 5. Its second field must reach the formula as it is now
        // and change that value alone: OWN(8,9), not OWN(5,9).
        const std::shared_ptr<CIndexFormula> edited = formula->Clone();
        edited->SetParamValues({8});
        EXPECT_TRUE(ChangeInLibrary(Core(), *formula, *edited));
        SetWindowText(GetDlgItem(second, 100), "9.00");
        Press(chooser, IDCANCEL);
    });
    Core().SelectIndex(int(INDEX_TECHNICAL) | VIEW_USER, 1, &owner);
    EXPECT_EQ(formula->GetTitle(), "OWN(8,9)");
}

TEST_F(Dialogs, WhatTheServersCalculateIsListedButNotForUsesThatNeedASource) {
    CIndexFormula* formula = Find("压力支撑");
    ASSERT_TRUE(formula);
    // Adding VIEW_CALCULATED removes the formula that the servers calculate from the tree;
    // VIEW_LIBRARY alone lists it.
    for (const auto& [flags, listed] :
         {std::pair<DWORD, bool>{VIEW_LIBRARY, true}, {VIEW_LIBRARY | VIEW_CALCULATED, false}}) {
        CFormulaTreeCtrl tree;
        tree.Create(WS_CHILD, CRect(0, 0, 100, 100), &owner, 1);
        tree.Rebuild(Core().GetIndexTypes(), Core().GetStore(), flags);
        EXPECT_EQ(tree.FindItem(formula) != nullptr, listed);
        tree.DestroyWindow();
    }
    hand::Meanwhile([] { Press(WaitFor("压力支撑由服务器计算，没有可以修改的公式。"), IDOK); });
    EXPECT_FALSE(EditFormula(Core(), *formula, &owner));
}

TEST_F(Dialogs, ExportedFormulasAreImportedAndADamagedFileIsLeftAlone) {
    files::TakeSetAside();  // of other tests
    // The process number keeps test runs side by side from writing the same file.
    const std::string path = testing::TempDir() + "formulas" + std::to_string(getpid()) + ".xml";
    files::Write(path, "<root><Index");
    EXPECT_FALSE(CImportIndexDlg(Core(), &owner).ReadFile(path.c_str()));
    EXPECT_TRUE(files::Exists(path));

    CIndexFormula* own = Add("OWN", "线:C;");
    hand::Meanwhile([] {
        const HWND dialog = WaitFor("全部选中");
        Press(dialog, 1040);
        Press(dialog, IDOK);
        // The dialog is disabled when a message opens above it, and Return answers that message.
        hand::WaitUntil([dialog] { return !IsWindowEnabled(dialog); }, 20000);
        hand::Settle();
        hand::Key(VK_RETURN);
        Press(dialog, IDCANCEL);  // if nothing was exported
    });
    ASSERT_EQ(CExportIndexDlg(Core(), path.c_str(), &owner).DoModal(), IDOK) << "over the damaged file";
    hand::Settle();
    EXPECT_TRUE(files::TakeSetAside().empty()) << "an alarm about settings";
    // With OWN taken out again, the import finds one formula that is missing. The built-in ones
    // were exported too, but they are still in the library and are not chosen.
    SendIndexNotify(NOTIFY_DELETED, own);

    CImportIndexDlg import(Core(), &owner);
    ASSERT_TRUE(import.ReadFile(path.c_str()));
    hand::Meanwhile([] {
        const HWND dialog = WaitFor("全部选中");
        for (const int id : {1040, int(IDOK)})
            Press(dialog, id);
    });
    ASSERT_EQ(import.DoModal(), IDOK);
    ASSERT_EQ(import.GetChosen().size(), 1u) << "the built-in ones are there already";
    EXPECT_EQ(import.GetChosen()[0]->GetContent(), "线:C;");
    std::remove(path.c_str());
}

TEST_F(Dialogs, SpaceOnAGroupChoosesItsFormulas) {
    const std::string path = testing::TempDir() + "group" + std::to_string(getpid()) + ".xml";
    Add("OWN", "C;");
    hand::Meanwhile([] {
        const HWND dialog = WaitFor("全部选中");
        // Home goes to the first row, a group, and Space has to tick the formulas under it. With
        // nothing ticked the dialog would be left by IDCANCEL, and DoModal would not return IDOK.
        hand::Key(VK_HOME);
        hand::Key(VK_SPACE);
        Press(dialog, IDOK);
        hand::WaitUntil([dialog] { return !IsWindowEnabled(dialog); }, 20000);
        hand::Settle();
        hand::Key(VK_RETURN);
        Press(dialog, IDCANCEL);  // if nothing was exported
    });
    EXPECT_EQ(CExportIndexDlg(Core(), path.c_str(), &owner).DoModal(), IDOK);
    std::remove(path.c_str());
}

TEST_F(Dialogs, AnImportedFormulaTakesThePlaceOfItsNamesakeWhenTheUserWantsIt) {
    constexpr int c_import = 1022, c_all = 1040, c_overwrite = 1044;
    const std::string path = testing::TempDir() + "namesake" + std::to_string(getpid()) + ".xml";
    // The same name as in the library but O in place of C, so the content tells which of the two
    // is there.
    files::Write(path,
                 "<?xml version=\"1.0\" encoding=\"GB2312\"?><root><IndexType type=\"1\" name=\"技术指标\">"
                 "<IndexItem name=\"OWN\"><Content info=\"线:O;\"/></IndexItem></IndexType></root>");
    Add("OWN", "线:C;");
    hand::Meanwhile([&] {
        const HWND manager = WaitFor("界面设置");
        Press(manager, c_import);
        const HWND file = WaitFor("文件名");
        SetDlgItemText(file, CFileDialog::c_nameId, path.c_str());
        Press(file, IDOK);
        const HWND import = WaitFor("全部选中");
        hand::Click(GetDlgItem(import, c_overwrite));
        Press(import, c_all);
        Press(import, IDOK);
        const HWND question = WaitFor("覆盖，是否继续？ OWN"), hint = GetDlgItem(import, 1046);
        EXPECT_EQ(hint, hand::WaitForText("正在处理......"));
        Press(question, IDNO);
        // No leads back to the import dialog: it is enabled again, the label is hidden and the old
        // formula stands. The choice is kept, so a second OK asks again and can be answered with
        // Yes.
        EXPECT_TRUE(hand::WaitUntil([=] { return IsWindowEnabled(import) && !IsWindowVisible(hint); }));
        EXPECT_EQ(Find("OWN")->GetContent(), "线:C;");
        Press(import, IDOK);
        Press(WaitFor("覆盖，是否继续？ OWN"), IDYES);
        hand::WaitUntil([manager] { return IsWindowEnabled(manager); });
        Press(manager, IDOK);
    });
    Core().ShowFormulaManager(&owner);
    hand::Settle();
    EXPECT_EQ(Find("OWN")->GetContent(), "线:O;");
    std::remove(path.c_str());
}

TEST_F(Dialogs, WhoExportsIntoAFileHearsThatItsFormulasStay) {
    constexpr int c_export = 1023;
    const std::string path = testing::TempDir() + "kept" + std::to_string(getpid()) + ".xml";
    files::Write(path,
                 "<?xml version=\"1.0\" encoding=\"GB2312\"?><root><IndexType type=\"1\" name=\"技术指标\">"
                 "<IndexItem name=\"OLD\"><Content info=\"线:O;\"/></IndexItem></IndexType></root>");
    hand::Meanwhile([&] {
        const HWND manager = WaitFor("界面设置");
        Press(manager, c_export);
        // No leads back to the choice of a file, so the name is given twice; Yes goes on to the
        // list of formulas. The file holds one formula, OLD, and the question states that number.
        for (const int answer : {IDNO, IDYES}) {
            const HWND file = WaitFor("文件名");
            SetDlgItemText(file, CFileDialog::c_nameId, path.c_str());
            Press(file, IDOK);
            Press(WaitFor("已存在，其中有1个公式。"), answer);
        }
        Press(WaitFor("全部选中"), IDCANCEL);
        Press(manager, IDOK);
    });
    Core().ShowFormulaManager(&owner);
    std::remove(path.c_str());
}

TEST_F(Dialogs, EscapeAsksBeforeAChangedSourceIsLost) {
    CIndexFormula& formula = *Add("OWN", "C;");
    hand::Meanwhile([] {
        const HWND editor = WaitFor("公式测试");
        SendDlgItemMessage(editor, c_source, codeedit::SetText, 0, LPARAM("O;"));
        // The changed source brings up the question. No leaves the editor open with O; still in
        // it, so the OK that follows saves it.
        Press(editor, IDCANCEL);
        Press(WaitFor("公式内容已修改，是否放弃修改？"), IDNO);
        hand::WaitUntil([editor] { return IsWindowEnabled(editor); }, 20000);
        Press(editor, IDOK);
    });
    EXPECT_TRUE(EditFormula(Core(), formula, &owner));
    EXPECT_EQ(formula.GetContent(), "O;");
}

TEST_F(Dialogs, WhatWasBeingWrittenWhenTheProgramEndedIsThereAgain) {
    constexpr int c_end = 0;
    CIndexFormula& formula = *Add("OWN", "C;");
    // Unsaved text outlives a run that is cut off by c_end. Run 1 shows C; and is cut off with O;.
    // Run 2 shows that O;, types H; and cancels, which drops the draft, so run 3 shows C; again.
    // It is cut off with L;, which run 4 shows and saves by OK, and run 5 finds it as the
    // formula's own content.
    const struct {
        const char *shown, *typed;
        int button;
    } cases[] = {{"C;", "O;", c_end}, {"O;", "H;", IDCANCEL}, {"C;", "L;", c_end}, {"L;", "", IDOK}, {"L;", "", IDOK}};
    for (const auto& [shown, typed, button] : cases) {
        hand::Meanwhile([&] {
            const HWND editor = WaitFor("公式测试");
            char source[20] = "";
            SendDlgItemMessage(editor, c_source, codeedit::GetText, sizeof source, LPARAM(source));
            EXPECT_STREQ(source, shown);
            if (*typed)
                SendDlgItemMessage(editor, c_source, codeedit::SetText, 0, LPARAM(typed));
            if (button == c_end)
                CallOnThreadOf(editor, [editor] { EndDialog(editor, IDCANCEL); });
            else
                hand::Click(GetDlgItem(editor, button));
        });
        EditFormula(Core(), formula, &owner);
        hand::Settle();
    }
    EXPECT_EQ(formula.GetContent(), "L;");
}

TEST_F(Dialogs, AFormulaIsWrittenTestedAndSavedByKeys) {
    CIndexFormula& formula = *Add("OWN", "C;");
    hand::Meanwhile([] {
        const HWND source = GetDlgItem(WaitFor("公式测试"), c_source);
        const auto hasFocus = [source] {
            GUITHREADINFO info{};
            info.cbSize = sizeof info;
            return GetGUIThreadInfo(0, &info) && info.hwndFocus == source;
        };
        hand::Click(source);
        hand::Type("O;");
        // Tab alone goes into the source as a character and keeps the focus there; with Shift,
        // Ctrl or both it moves the focus and types nothing.
        hand::Key(VK_TAB);
        EXPECT_TRUE(hasFocus());
        for (const int held : {MK_SHIFT, MK_CONTROL, MK_SHIFT | MK_CONTROL}) {
            hand::Click(source);
            hand::Key(VK_TAB, held);
            EXPECT_FALSE(hasFocus()) << held;
        }
        hand::Click(source);
        hand::Type("X;");
        hand::Key(VK_TAB, MK_SHIFT);
        hand::Key('T', hand::c_alt);
        hand::WaitForText("错误句 : X", 20000);
        // The test has selected the faulty X and put the focus back into the source, so H and a
        // space replace it. The semicolon typed behind X stays, which gives the H ; at the end of
        // the content.
        hand::Type("H ");  // in place of the fault
        hand::Key('T', hand::c_alt);
        hand::WaitForText("公式测试通过", 20000);
        hand::Key('O', hand::c_alt);
    });
    EXPECT_TRUE(EditFormula(Core(), formula, &owner));
    EXPECT_EQ(formula.GetContent(), "C;O;\tH ;");
}

TEST_F(Dialogs, AMissingSignIsTypedWhereItIsMissing) {
    CIndexFormula& formula = *Add("OWN", "C;");
    // A missing sign is added without replacing anything, before the place where the compiler
    // stumbles. In the first case that is B on the next line, so the semicolon lands in front of B
    // and not behind the bracket. In the second it is the semicolon, and the bracket goes before
    // it.
    const struct {
        const char *source, *sign, *mended;
    } cases[] = {{"A:=MA(C,5)\r\nB:=A+1;\r\nX:B;", ";", "A:=MA(C,5)\r\n;B:=A+1;\r\nX:B;"},
                 {"X:MA(C,5;\r\nY:O;", ")", "X:MA(C,5);\r\nY:O;"}};
    for (const auto& one : cases) {
        hand::Meanwhile([&one] {
            const HWND editor = WaitFor("公式测试");
            SendDlgItemMessage(editor, c_source, codeedit::SetText, 0, LPARAM(one.source));
            hand::Key('T', hand::c_alt);
            hand::WaitForText("错误句 : ", 20000);
            hand::Type(one.sign);
            hand::Key('O', hand::c_alt);
        });
        EXPECT_TRUE(EditFormula(Core(), formula, &owner));
        hand::Settle();
        EXPECT_EQ(formula.GetContent(), one.mended);
    }
}

TEST_F(Dialogs, EnterPutsNoFunctionInThePlaceOfTheFormulasOwnNames) {
    CIndexFormula& formula = *Add("OWN", "C;");
    formula.GetParams().Add("N", std::make_shared<CIndexParam>(CIndexParam{"N", 1, 100, 5, 5, 1}));
    // Return may complete a name to a function, here D to DATE, but not when the formula itself
    // has a name written so; then it just breaks the line. A statement counts in small letters
    // too, and with a comment before its colon, as does the parameter N. D: inside a comment or a
    // quoted text names nothing. In the last case D is a name but DA is not, so DATE is put in.
    const struct {
        const char *source, *typed, *found;
    } cases[] = {{"K:C;\r\nD:O;\r\nJ:3*K-2*", "D", "K:C;\r\nD:O;\r\nJ:3*K-2*D\r\n"},
                 {"d{open} :O;J:2*", "D", "d{open} :O;J:2*D\r\n"},
                 {"J:2*", "N", "J:2*N\r\n"},
                 {"DA:O;J:2*", "DA", "DA:O;J:2*DA\r\n"},  // the list of D is open
                 {"{D:}J:'D:'*", "D", "{D:}J:'D:'*DATE"},
                 {"D:O;J:", "DA", "D:O;J:DATE"}};
    for (const auto& one : cases) {
        hand::Meanwhile([&one] {
            const HWND editor = WaitFor("公式测试"), source = GetDlgItem(editor, c_source);
            hand::Click(source);
            SendMessage(source, codeedit::SetText, 0, LPARAM(one.source));
            SendMessage(source, codeedit::SetSel, 1000, 1000);
            for (const char* key = one.typed; *key; ++key) {
                hand::Type(std::string(1, *key));
                // Lets the list of completions follow each letter before the next key arrives.
                hand::Settle();
            }
            hand::Key(VK_RETURN);
            char text[100] = "";
            SendMessage(source, codeedit::GetText, sizeof text, LPARAM(text));
            EXPECT_STREQ(text, one.found);
            CallOnThreadOf(editor, [editor] { EndDialog(editor, IDCANCEL); });
        });
        EditFormula(Core(), formula, &owner);
        hand::Settle();
    }
}

TEST_F(Dialogs, TheTestKnowsTheLinesThatAreCalled) {
    constexpr int c_pane = 1049;
    CIndexFormula& formula = *Add("OWN", "C;");
    Add("甲", "ma5:C;C;");
    const char passed[] = "公式测试通过";
    // The chart shows a line of MA under the value of its parameter. MA5 belongs to the fifth,
    // which is 60, hence the note; the arguments (1,2,3,4,5) make it 5, so name and display agree
    // and no note comes. With (7) the first line becomes MA7. Calling MA5 twice, once with #DAY,
    // gives one note. 甲.2 calls a nameless statement by its position.
    const std::pair<const char*, std::string> cases[] = {
        {"\"MA.MA5\";", std::string(passed) + "\r\nMA.MA5 在图中显示为 MA60"},
        {"X:=COUNT(C>\"ma.ma1#week\"(7),5);\"MA.MA5\"+\"MA.MA5#DAY\"+\"MACD.DIF\";",
         std::string(passed) + "\r\nMA.MA1 在图中显示为 MA7\r\nMA.MA5 在图中显示为 MA60"},
        {"\"MA.MA5\"(1,2,3,4,5)+\"KDJ.RSV\"+\"甲.MA5\"+\"甲.2\";", passed},
        {"\"MACD.DIFF\";", "错误句 : \"MACD.DIFF\""},
        {"\"MACD.DIF#MIN5\";", "错误句 : \"MACD.DIF#MIN5\""}};
    for (const auto& [source, result] : cases) {
        hand::Meanwhile([&] {
            const HWND editor = WaitFor("公式测试");
            SendDlgItemMessage(editor, c_source, codeedit::SetText, 0, LPARAM(source));
            hand::Key('T', hand::c_alt);
            hand::Settle();
            char text[200] = "";
            GetDlgItemText(editor, c_pane, text, sizeof text);
            // Of an error just the beginning is compared, as more text may follow. A passed test
            // is compared whole, so an unexpected note fails.
            EXPECT_EQ(std::string(text).substr(0, result.find("错误句") == 0 ? result.size() : std::string::npos),
                      result);
            CallOnThreadOf(editor, [editor] { EndDialog(editor, IDCANCEL); });
        });
        EditFormula(Core(), formula, &owner);
        hand::Settle();
    }
}

TEST_F(Dialogs, ARefusedChangeLeavesTheFormulaAsItWas) {
    CIndexFormula& formula = *Add("OWN", "C;");
    // The copy changes name and content together. MACD is taken, so the change is refused, and the
    // new content must not slip into the formula either.
    const std::shared_ptr<CIndexFormula> edited = formula.Clone();
    edited->SetName("MACD");
    edited->SetContent("O;");
    hand::Meanwhile([] { Press(WaitFor("公式保存失败：MACD"), IDOK); });
    EXPECT_FALSE(ChangeInLibrary(Core(), formula, *edited));
    EXPECT_EQ(Find("OWN"), &formula);
    EXPECT_EQ(formula.GetContent(), "C;");
}

TEST_F(Dialogs, TheLookOfTheEditorIsThereAfterARestart) {
    constexpr int c_habits[] = {1050, 1051}, c_colors = 1052, c_fore = 1053;
    // Asks for the settings at each use, so the second one works on the new core after
    // DeleteFormulaCore.
    const auto use = [&](std::function<void(CInterfaceSetDlg&)> steps) {
        CInterfaceSetDlg dialog(Core().GetSettings(), &owner);
        hand::Meanwhile([&] {
            steps(dialog);
            hand::Click(GetDlgItem(dialog, IDOK));
        });
        dialog.DoModal();
        hand::Settle();
    };
    const auto show = [=](CInterfaceSetDlg& dialog, int item) -> CMFCColorButton& {
        const HWND list = GetDlgItem(dialog, c_colors);
        // CB_SETCURSEL does not notify the parent, so CBN_SELCHANGE is sent by hand; without it
        // the colour button would stay with the item shown before.
        SendMessage(list, CB_SETCURSEL, item, 0);
        SendMessage(dialog, WM_COMMAND, MAKEWPARAM(c_colors, CBN_SELCHANGE), reinterpret_cast<LPARAM>(list));
        return *static_cast<CMFCColorButton*>(dialog.GetDlgItem(c_fore));
    };
    std::vector<UINT> habits;
    use([&](CInterfaceSetDlg& dialog) {
        for (const int habit : c_habits) {
            hand::Click(GetDlgItem(dialog, habit));
            // Noted after the click, so the test does not depend on how the boxes were set at
            // first.
            habits.push_back(dialog.IsDlgButtonChecked(habit));
        }
        for (const int item : {1, 3})
            CallOnThreadOf(dialog, [&] { show(dialog, item).SetColor(RGB(1, 2, item)); });
    });
    DeleteFormulaCore();
    use([&](CInterfaceSetDlg& dialog) {
        // Read in the opposite order, with a different colour for each item, so a colour kept for
        // the wrong item shows up.
        for (const int item : {3, 1})
            EXPECT_EQ(show(dialog, item).GetColor(), RGB(1, 2, item));
        for (const int i : {0, 1})
            EXPECT_EQ(dialog.IsDlgButtonChecked(c_habits[i]), habits[i]);
    });
}

TEST_F(Dialogs, EditorSettingsAreWrittenAtOnce) {
    // The second round starts from Get and has to keep the colour that the first one set.
    for (const int item : {1, 5}) {
        EditorSettings settings = Core().GetSettings().Get();
        settings.displayLineNum = false;
        settings.colors[item].fore = RGB(1, 2, item);
        Core().GetSettings().Set(settings);
    }
    // A second object, made while the core is still running, sees what has been written so far.
    // The defaults stay apart: setting colour 1 leaves its default at RGB(255, 0, 255).
    CFormulaCfg next;
    EXPECT_FALSE(next.Get().displayLineNum);
    EXPECT_EQ(next.Get().colors[1].fore, RGB(1, 2, 1));
    EXPECT_EQ(next.Get().colors[5].fore, RGB(1, 2, 5));
    EXPECT_EQ(next.GetDefaults().colors[1].fore, RGB(255, 0, 255));
}

}  // namespace
