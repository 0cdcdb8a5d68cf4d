/*
 * Tries out edit boxes, combo boxes, tips, lists, menus and property sheets by typing and clicking
 * in them. Each test builds its control in the fixture's window, feeds it input and compares the
 * visible text or window state with the value the control hands out. Moving the focus is part of
 * several tests, because controls finish or rearrange their content at that moment.
 */
#include "controls/ControlListWnd.h"
#include "controls/InfoTip.h"
#include "controls/KeyboardDlg.h"
#include "controls/MenuEvent.h"
#include "controls/QXNumEdit.h"
#include "controls/SecureEdit.h"
#include "controls/TreePropSheet.h"
#include "controls/small/Common.h"
#include "controls/tests/Host.h"
#include "platform/user/ComboBoxInfo.h"

using controls::TextOf;
using SmallControls = Host;

TEST_F(SmallControls, NumericEditRefusesWhatIsNoNumberInRange) {
    CQXNumEdit edit;
    edit.Create(c_child, CRect(0, 0, 100, 20), &window, 1);
    edit.SetMin(-10), edit.SetMax(100), edit.SetDecimal(2);
    const std::pair<const char*, const char*> cases[] = {
        {"1a.2.55", "1.25"}, {"105", "10.00"}, {"-50", "-10.00"}, {"007", "7.00"}, {"", ""}};
    // Typing drops characters that cannot continue a number in range: "1a.2.55" loses the letter,
    // the second point and the third decimal, and "105" stops at 10. A value below the minimum can
    // be typed and becomes -10.00 when the focus leaves, which is also when the decimals are
    // filled up. An empty box stays empty.
    for (const auto& [typed, shown] : cases) {
        edit.SetWindowText("");
        edit.SetFocus();
        hand::Type(typed);
        window.SetFocus();
        EXPECT_EQ(TextOf(edit), shown) << typed;
    }
    edit.SetFocus();
    hand::Type("101");
    EXPECT_TRUE(IsWindowVisible(FindWindow(TOOLTIPS_CLASS, nullptr))) << "a refused digit says why";
    hand::Key(VK_BACK);
    EXPECT_FALSE(FindWindow(TOOLTIPS_CLASS, nullptr));
    // Selecting the whole text first makes the paste a replacement. A full-width digit is turned
    // into a plain one; "1,000" is refused as a whole, leaving the earlier 1.5 and showing the
    // tip.
    for (const auto& [copied, shown, isRefused] : {std::tuple("１.5", "1.5", false), {"1,000", "1.5", true}}) {
        controls::SetClipboardText(window, copied);
        hand::Key('A', MK_CONTROL);
        hand::Key('V', MK_CONTROL);
        EXPECT_EQ(TextOf(edit), shown);
        EXPECT_EQ(!!FindWindow(TOOLTIPS_CLASS, nullptr), isRefused);
    }
}

TEST_F(SmallControls, ATipThatIsHiddenBeforeItCameStaysAway) {
    // The tip appears after a delay, so Hide has to cancel a Show that is still waiting. Stepping
    // the timers by 600 ms makes this repeatable, and they are released again in each round.
    for (const bool isHidden : {false, true}) {
        CInfoTip tip;
        tip.Create(&window, CInfoTip::c_corner, 0, 0);
        hand::MoveTo(window, {10, 10});
        tip.Show("title", "text");
        if (isHidden)
            tip.Hide();
        hand::StepTimers(600);
        EXPECT_NE(!!tip.IsWindowVisible(), isHidden);
        hand::ReleaseTimers();
        tip.DestroyWindow();
    }
}

TEST_F(SmallControls, ClickedPasswordReachesOnlyTheRealText) {
    CSecureEdit edit;
    edit.Create(c_child, CRect(0, 0, 100, 20), &window, 1);
    edit.SetCharFilter(3), edit.SetShowCount(2);
    edit.SetFocus();
    // A typed star is a character like the others, and Back must remove it and not a digit. The
    // on-screen keyboard then adds "#", giving six characters: four are masked and the last two
    // shown.
    hand::Type("11111*");
    hand::Key(VK_BACK);
    CKeyboardDlg keyboard;
    ASSERT_TRUE(keyboard.Create(&window));
    keyboard.SetWnd(&edit);
    keyboard.ShowWindow(SW_SHOW);
    hand::Click(*keyboard.GetDlgItem(6093));
    hand::Click(hand::FindText("#"));
    EXPECT_EQ(edit.GetRealText(), "11111#");
    EXPECT_EQ(TextOf(edit), "****1#");
}

TEST_F(SmallControls, AccountBoxHandsOutTheAccountItMasks) {
    CSecretComBox box;
    box.Create(c_child | CBS_DROPDOWN, CRect(0, 0, 150, 100), &window, 1);
    box.AddString("A-12345678"), box.AddString("B-87654321");
    box.SetHide(1);
    box.SetCurSel(0);
    box.SetFocus();
    // The first key moves from entry 0 to entry 1, the second stays there, as it is the last. The
    // box hands out the text after "A-" or "B-" and masks it except for the last two characters.
    hand::Key(VK_DOWN), hand::Key(VK_DOWN);
    EXPECT_EQ(box.GetEditText(), "87654321");
    EXPECT_EQ(TextOf(box), "******21");
}

TEST_F(SmallControls, AccountBoxTakesOverAChosenEntryByItself) {
    // The parent is a bare system window that does not pass the list's notifications back to the
    // box, so the box has to notice the choice itself.
    const HWND plain = CreateWindowEx(0, "Static", "", c_child, 0, 0, 300, 200, window, nullptr, nullptr, nullptr);
    CSecretComBox box;
    box.Create(c_child | CBS_DROPDOWN, CRect(0, 0, 150, 100), CWnd::FromHandle(plain), 1);
    box.AddString("A-12345678"), box.AddString("B-87654321");
    box.SetHide(1);
    COMBOBOXINFO info{sizeof(info)};
    GetComboBoxInfo(box, &info);
    hand::Click(box, CRect(info.rcButton).CenterPoint());
    hand::Click(info.hwndList, {10, static_cast<int>(SendMessage(info.hwndList, LB_GETITEMHEIGHT, 0, 0)) + 5});
    EXPECT_EQ(box.GetEditText(), "87654321");
    EXPECT_EQ(TextOf(box), "******21");
}

TEST_F(SmallControls, AccountBoxKeepsACorrectedAccount) {
    CSecretComBox box;
    box.Create(c_child | CBS_DROPDOWN, CRect(0, 0, 150, 100), &window, 1);
    box.AddString("A-12345678"), box.AddString("B-87654321");
    box.SetCurSel(0);
    box.SetFocus();
    hand::Key(VK_END), hand::Key(VK_BACK);
    CKeyboardDlg keyboard;
    ASSERT_TRUE(keyboard.Create(&window));
    keyboard.SetWnd(&box);
    keyboard.ShowWindow(SW_SHOW);
    hand::Click(hand::FindText("3"));
    EXPECT_EQ(box.GetEditText(), "12345673");
    // Masking and unmasking must keep the corrected number and not fall back to the entry it was
    // made from. Eight characters show as six stars and the last two.
    for (const auto& [hide, shown] : {std::pair(1, "******73"), {0, "12345673"}}) {
        box.SetHide(hide);
        EXPECT_EQ(box.GetEditText(), "12345673") << hide;
        EXPECT_EQ(TextOf(box), shown);
    }
}

TEST_F(SmallControls, AControlListTakesAClickOnAnEntryThatIsCutOff) {
    CControlListWnd list;
    list.Create(nullptr, "", c_child, CRect(0, 0, 100, 70), &window, 1);
    for (const char* text : {"上海", "深圳", "北京", "广州", "成都"})
        list.AddItem(text, 0);
    const HWND cut = hand::FindText("广州");
    // The entry is partly below the edge at 70. Were it scrolled into sight on the press, it would
    // move away from under the mouse before the release, and the click would be lost.
    hand::Click(list, {30, 65});
    EXPECT_EQ(SendMessage(cut, BM_GETCHECK, 0, 0), BST_CHECKED);
    ::SetFocus(hand::FindText("成都"));
    EXPECT_EQ(list.GetScrollPos(SB_VERT), 2) << "the focus brings an entry into sight that no press is on";

    ::SetFocus(hand::FindText("深圳"));
    list.RemoveItem(1);
    EXPECT_EQ(::GetWindow(hand::FindText("上海"), GW_HWNDNEXT), hand::FindText("北京"));
}

TEST_F(SmallControls, MenuStaysOpenForCheckMarks) {
    struct : ICheckNotify {
        BOOL OnCheckMenu(CMenuEvent*, UINT) override { return ++calls; }
        int calls = 0;
    } owner;
    CMenuEvent menu;
    menu.CreatePopupMenu();
    menu.AppendMenu(MF_STRING, 5, "mark");
    menu.AddCheckMenuID(5), menu.SetCheckNotify(&owner);
    // Arranged beforehand, since TrackPopupMenuEvent returns only when the menu closes. The click
    // and Return both go to the check item and call its owner, leaving the menu open; Escape ends
    // it without a command, hence the 0.
    hand::Meanwhile([] { hand::ClickScreen({120, 110}), hand::Key(VK_RETURN), hand::Key(VK_ESCAPE); });
    EXPECT_EQ(menu.TrackPopupMenuEvent(TPM_RETURNCMD, 100, 100, &window), 0);
    hand::Settle();
    EXPECT_EQ(owner.calls, 2);
}

TEST_F(SmallControls, TreeSheetShowsThePageOfItsItemAndNoneForAFolder) {
    static constexpr DialogTemplate c_page{"", 0, 0, 100, 60, WS_CHILD};
    const DialogResource resource(ThisModule(), 1, c_page);
    // "::" separates a folder from its page, while a backslash before it makes it part of the
    // name. The second page is therefore "A::B" in a folder of its own.
    CPropertyPage general(1, "General"), colours(1, "運::A\\::B");
    TreePropSheet::CTreePropSheet sheet;
    sheet.AddPage(&general), sheet.AddPage(&colours);
    ASSERT_TRUE(sheet.Create(&window));
    CTreeCtrl& tree = *sheet.GetPageTreeControl();
    const HTREEITEM folder = tree.GetNextSiblingItem(tree.GetRootItem());
    tree.SelectItem(folder);
    EXPECT_FALSE(general.IsWindowVisible());
    tree.SelectItem(tree.GetChildItem(folder));
    EXPECT_EQ(tree.GetItemText(tree.GetSelectedItem()), "A::B");
    EXPECT_TRUE(colours.IsWindowVisible());
}

TEST_F(SmallControls, SheetsGiveEachPageItsHeightHoweverManyThereAre) {
    static constexpr DialogTemplate c_page{"", 0, 0, 100, 60, WS_CHILD};
    const DialogResource resource(ThisModule(), 1, c_page);
    for (const bool isTree : {false, true}) {
        int first = 0;
        for (const int count : {1, 14}) {
            // Declared before the sheet, so that the pages outlive it. The height found with one
            // page is the measure for 14, separately for tabs and tree, and OK must stay below the
            // page and inside the sheet.
            std::vector<std::unique_ptr<CPropertyPage>> pages;
            TreePropSheet::CTreePropSheet sheet;
            sheet.SetTreeViewMode(isTree);
            for (int i = 0; i < count; ++i)
                sheet.AddPage(pages.emplace_back(std::make_unique<CPropertyPage>(1, "一页设置")).get());
            ASSERT_TRUE(sheet.Create(&window));
            const CRect page = controls::RectInParent(*sheet.GetActivePage());
            first = first ? first : page.Height();
            EXPECT_EQ(page.Height(), first) << isTree;
            EXPECT_GT(controls::RectInParent(*sheet.GetDlgItem(IDOK)).top, page.bottom) << isTree;
            EXPECT_LT(controls::RectInParent(*sheet.GetDlgItem(IDOK)).bottom, controls::ClientRectOf(sheet).bottom);
            sheet.DestroyWindow();
        }
    }
}
