/*
 * Drives lists, trees, calendars, combo boxes, a tool bar and other controls as a user would,
 * inside a ControlHost, and checks what they show, choose and tell their parent. Where the
 * parent's answer matters, On turns a function for one WM_NOTIFY code into the answer of the host.
 * AddTable and DragThumbToEnd serve the list view and scroll bar tests. Clicks are points inside
 * the control and rest on the sizes given to Add, so changing a place may mean changing the clicks
 * too.
 */
#include <gmock/gmock.h>

#include "platform/user/BarControls.h"
#include "platform/user/ComboBoxInfo.h"
#include "platform/user/FieldControls.h"
#include "platform/user/RichEdit.h"
#include "platform/user/controls/tests/ControlHost.h"

namespace {

// Hands one kind of notice to a function, whose result is the answer.
template <class Record, class Function>
TestWindow::Answer On(UINT code, Function function) {
    // Captures by value, since the answer is called after On has returned. Record must be the
    // structure that the control sends with this code, as the cast is unchecked; other messages
    // give false and leave result alone.
    return [=](UINT message, WPARAM, LPARAM lParam, LRESULT& result) {
        if (message != WM_NOTIFY || reinterpret_cast<NMHDR*>(lParam)->code != code)
            return false;
        result = function(*reinterpret_cast<Record*>(lParam));
        return true;
    };
}

// The columns are 100 wide, so they meet at x 100 and 200, which the drags and clicks of the tests
// rely on.
HWND AddTable(ControlHost& host, DWORD style, DWORD extended) {
    const HWND list = host.Add(WC_LISTVIEW, "", {0, 0, 350, 200}, LVS_REPORT | style);
    Tell(list, LVM_SETEXTENDEDLISTVIEWSTYLE, 0, extended);
    const LVCOLUMN column{LVCF_WIDTH, 0, 100, nullptr, 0, 0, 0, 0};
    const LVITEM item{};
    for (int i = 0; i < 3; ++i) {
        Tell(list, LVM_INSERTCOLUMN, i, Address(&column));
        Tell(list, LVM_INSERTITEM, 0, Address(&item));
    }
    return list;
}

void DragThumbToEnd(HWND control) {
    SCROLLBARINFO bar{sizeof(SCROLLBARINFO), {}, 0, 0, 0, 0, {}};
    hand::Settle();
    GetScrollBarInfo(control, OBJID_VSCROLL, &bar);
    POINT thumb{bar.rcScrollBar.left + 5, bar.rcScrollBar.top + bar.xyThumbTop + 2};
    ScreenToClient(control, &thumb);
    // Arranged before the press because a scroll bar follows its thumb in a message loop of its
    // own, so Press may not return until the button is released. 199 is the last pixel row of a
    // control 200 high.
    hand::Meanwhile([=] {
        hand::MoveTo(control, {thumb.x, 199});
        hand::Release(control, {thumb.x, 199});
    });
    hand::Press(control, thumb);
}

TEST(LongLists, ShowTheirLastRowsUnderAThumbAtTheEnd) {
    // More than 65535, the most that the 16 bits of position in WM_VSCROLL can hold, so a control
    // that relied on them would miss the end.
    constexpr int c_rows = 100000;
    ControlHost host;
    const HWND list = host.Add("ListBox", "", {0, 0, 100, 200}, WS_VSCROLL | LBS_NOINTEGRALHEIGHT);
    const HWND tree = host.Add(WC_TREEVIEW, "", {200, 0, 300, 200}, TVS_NOHSCROLL);
    Tell(list, LB_SETCOUNT, c_rows);
    TVINSERTSTRUCT insert{TVI_ROOT, TVI_LAST, {}};
    LRESULT last = 0;
    for (int i = 0; i < c_rows; ++i)
        last = Tell(tree, TVM_INSERTITEM, 0, Address(&insert));
    DragThumbToEnd(list);
    // The last page holds the rows that fit whole: if they were 16 high, 200 / 16 would be 12 and
    // the top index 99988.
    EXPECT_EQ(Tell(list, LB_GETTOPINDEX), c_rows - 200 / Tell(list, LB_GETITEMHEIGHT));
    DragThumbToEnd(tree);
    TVHITTESTINFO hit{
        {30, static_cast<LONG>(Tell(tree, TVM_GETVISIBLECOUNT) * Tell(tree, TVM_GETITEMHEIGHT)) - 1}, 0, nullptr};
    EXPECT_EQ(Tell(tree, TVM_HITTEST, 0, Address(&hit)), last);
}

TEST(Tree, FindsTypedChineseAndOpensOnADoubleClick) {
    ControlHost host;
    const HWND tree = host.Add(WC_TREEVIEW, "", {0, 0, 200, 200});
    const auto add = [&](const char* text, LRESULT parent) {
        TVINSERTSTRUCT insert{reinterpret_cast<HTREEITEM>(parent), TVI_LAST, {}};
        insert.item.mask = TVIF_TEXT;
        insert.item.pszText = const_cast<char*>(text);
        return Tell(tree, TVM_INSERTITEM, 0, Address(&insert));
    };
    const LRESULT first = add("趋势", 0), second = add("能量", 0);
    add("MA", first);
    hand::DoubleClick(tree, {10, 5});
    EXPECT_TRUE(Tell(tree, TVM_GETITEMSTATE, first, TVIS_EXPANDED));
    hand::Type("能");
    EXPECT_EQ(Tell(tree, TVM_GETNEXTITEM, TVGN_CARET), second);
}

TEST(ListView, LetsItsParentCorrectWhereAColumnIsDropped) {
    // The third column, dropped at x 30, would come first; the parent adds 1 to its order, so it
    // lands second: 0, 2, 1. FALSE lets the drop go ahead.
    ControlHost host(On<NMHEADER>(HDN_ENDDRAG, [](NMHEADER& notice) { return notice.pitem->iOrder += 1, FALSE; }));
    const HWND list = AddTable(host, 0, LVS_EX_HEADERDRAGDROP);
    hand::Drag(reinterpret_cast<HWND>(Tell(list, LVM_GETHEADER)), {250, 8}, {30, 8});
    int order[3] = {};
    Tell(list, LVM_GETCOLUMNORDERARRAY, 3, Address(order));
    EXPECT_THAT(order, testing::ElementsAre(0, 2, 1));
}

TEST(ListView, KeepsSeveralChosenRowsForADrag) {
    ControlHost host;
    const HWND list = AddTable(host, 0, LVS_EX_FULLROWSELECT);
    const LVITEM all{0, 0, 0, LVIS_SELECTED, LVIS_SELECTED, nullptr, 0, 0, 0, 0};
    Tell(list, LVM_SETITEMSTATE, static_cast<WPARAM>(-1), Address(&all));
    // A press on a chosen row may not reduce the choice at once, for it may begin a drag of the
    // three rows. The click without movement below does reduce it to one.
    hand::Drag(list, {50, 32}, {50, 120});
    EXPECT_EQ(Tell(list, LVM_GETSELECTEDCOUNT), 3);
    hand::Click(list, {150, 32});
    EXPECT_EQ(Tell(list, LVM_GETSELECTEDCOUNT), 1);
}

TEST(ListView, WithoutDataAsksItsParentForTypedLetters) {
    // With LVS_OWNERDATA the list holds no texts to search, so the parent names the row: 7 for x,
    // -1 for none.
    ControlHost host(
        On<NMLVFINDITEM>(LVN_ODFINDITEM, [](NMLVFINDITEM& ask) { return ask.lvfi.psz[0] == 'x' ? 7 : -1; }));
    const HWND list = AddTable(host, LVS_OWNERDATA, 0);
    Tell(list, LVM_SETITEMCOUNT, 10);
    SetFocus(list);
    hand::Type("x");
    EXPECT_EQ(Tell(list, LVM_GETNEXTITEM, static_cast<WPARAM>(-1), LVNI_SELECTED), 7);
}

TEST(ListBox, LetsItsParentAnswerKeys) {
    ControlHost host([](UINT message, WPARAM key, LPARAM, LRESULT& result) {
        // An index is the row to choose, -2 says that the parent has dealt with the key and -1
        // asks for the usual handling. So F3 goes to row 2, Home changes nothing and Down leads to
        // 3.
        result = LOWORD(key) == VK_F3 ? 2 : LOWORD(key) == VK_HOME ? -2 : -1;
        return message == WM_VKEYTOITEM;
    });
    const HWND list = host.Add("ListBox", "", {0, 0, 100, 100}, LBS_WANTKEYBOARDINPUT);
    Tell(list, LB_SETCOUNT, 5);
    SetFocus(list);
    for (const int key : {VK_F3, VK_HOME, VK_DOWN})
        hand::Key(key);
    EXPECT_EQ(Tell(list, LB_GETCURSEL), 3);
}

TEST(Arrows, StepTheirEditByKeysAndMoveTabsThatDoNotFit) {
    ControlHost host;
    const HWND edit = host.Add("Edit", "5", {0, 0, 80, 20}),
               arrows = host.Add(UPDOWN_CLASS, "", {}, UDS_ARROWKEYS | UDS_SETBUDDYINT);
    Tell(arrows, UDM_SETBUDDY, Address(edit));
    // Lower end 0 and upper end 9 make up mean more; with the range the arrows begin with, 5 would
    // become 4.
    Tell(arrows, UDM_SETRANGE32, 0, 9);
    SetFocus(edit);
    hand::Key(VK_UP);
    EXPECT_EQ(TextOf(edit), "6");

    const HWND tabs = host.Add(WC_TABCONTROL, "", {0, 50, 150, 150});
    const TCITEM item{TCIF_TEXT, 0, 0, const_cast<char*>("沪深A股"), 0, 0, 0};
    for (int i = 0; i < 4; ++i)
        Tell(tabs, TCM_INSERTITEM, 0, Address(&item));
    // Four tabs do not fit into a width of 150, so the tab control has arrows of its own; a click
    // on the right one moves the first tab past the left edge.
    hand::Click(FindWindowEx(tabs, nullptr, UPDOWN_CLASS, nullptr), {28, 8});
    RECT first{};
    Tell(tabs, TCM_GETITEMRECT, 0, Address(&first));
    EXPECT_LT(first.left, 0);
}

TEST(Calendar, AsksForTheBoldDaysOfEachMonthItShows) {
    std::vector<int> months;
    ControlHost host(
        On<NMDAYSTATE>(MCN_GETDAYSTATE, [&](NMDAYSTATE& ask) { return months.push_back(ask.stStart.wMonth), 0; }));
    const HWND calendar = host.Add(MONTHCAL_CLASS, "", {0, 0, 200, 180}, MCS_DAYSTATE);
    const SYSTEMTIME day{2020, 1, 0, 15, 0, 0, 0, 0};
    // Drops the months asked for when the control was made. January 2020 begins on a Wednesday, so
    // its page starts in December; the page of February, one notch on, starts in January: 12, then
    // 1.
    months.clear();
    Tell(calendar, MCM_SETCURSEL, 0, Address(&day));
    hand::Settle();
    SetFocus(calendar);
    hand::Wheel(calendar, {50, 50}, -WHEEL_DELTA);
    EXPECT_THAT(months, testing::ElementsAre(12, 1));
}

TEST(Wheel, PartsOfANotchAddUp) {
    ControlHost host;
    const HWND text = host.Add("Edit", "1\r\n2\r\n3\r\n4\r\n5\r\n6\r\n7\r\n8", {0, 0, 100, 40}, ES_MULTILINE);
    const HWND box = host.Add("ComboBox", "", {0, 50, 100, 200}, CBS_DROPDOWNLIST);
    for (const char* entry : {"1", "2", "3", "4", "5"})
        Tell(box, CB_ADDSTRING, 0, Address(entry));
    Tell(box, CB_SETCURSEL, 0);
    const HWND date = host.Add(DATETIMEPICK_CLASS, "", {0, 80, 150, 100});
    const SYSTEMTIME start{2024, 5, 0, 10, 0, 0, 0, 0};
    Tell(date, DTM_SETSYSTEMTIME, GDT_VALID, Address(&start));
    const struct {
        HWND window;
        std::function<int()> place;
        int parts, perNotch;  // of the text, a third of a notch is a line
    } cases[] = {{text, [&] { return static_cast<int>(Tell(text, EM_GETFIRSTVISIBLELINE)); }, 3, 3},
                 {box, [&] { return static_cast<int>(Tell(box, CB_GETCURSEL)); }, 0, 1},
                 {date,
                  [&] {
                      SYSTEMTIME now{};
                      Tell(date, DTM_GETSYSTEMTIME, 0, Address(&now));
                      return 2024 - now.wYear;
                  },
                  0, 1}};
    for (const auto& [window, place, parts, perNotch] : cases) {
        SetFocus(window);
        const int before = place();
        // Eleven parts of 10 make 110 of the 120 in a notch. The text moves a line for 40 and so
        // has gone 2 of its 3 lines; the other two wait at 0 until the twelfth part completes the
        // notch.
        for (int i = 0; i < 11; ++i)
            hand::Wheel(window, {10, 10}, -10);
        EXPECT_EQ(place() - before, parts ? perNotch - 1 : 0) << TextOf(window);
        hand::Wheel(window, {10, 10}, -10);
        EXPECT_EQ(place() - before, perNotch) << TextOf(window);
    }
}

TEST(Wheel, TurnsWhatIsUnderTheMouseWhereverTheFocusIs) {
    ControlHost host;
    const HWND list = host.Add("ListBox", "", {0, 0, 100, 60}, WS_VSCROLL);
    const HWND chosen = host.Add("ComboBox", "", {0, 80, 100, 200}, CBS_DROPDOWNLIST);
    const HWND typed = host.Add("ComboBox", "", {0, 120, 100, 240}, CBS_DROPDOWN);
    const HWND date = host.Add(DATETIMEPICK_CLASS, "", {0, 160, 150, 180});
    for (int i = 0; i < 40; ++i) {
        Tell(list, LB_ADDSTRING, 0, Address("1"));
        for (const HWND box : {chosen, typed})
            Tell(box, CB_ADDSTRING, 0, Address(i % 2 ? "<=" : ">="));
    }
    const std::string day = TextOf(date);
    const auto fields = [&] { return std::tuple(Tell(chosen, CB_GETCURSEL), Tell(typed, CB_GETCURSEL), TextOf(date)); };
    Tell(chosen, CB_SETCURSEL, 1);
    SetFocus(chosen);
    hand::Wheel(list, {10, 10}, -WHEEL_DELTA);
    EXPECT_EQ(Tell(list, LB_GETTOPINDEX), 3);
    EXPECT_EQ(fields(), std::tuple(1, CB_ERR, day));

    SetFocus(list);
    for (const HWND field : {chosen, typed, date})
        hand::Wheel(field, {10, 10}, -WHEEL_DELTA);
    EXPECT_EQ(fields(), std::tuple(1, CB_ERR, day)) << "a field without the focus only comes by";
    // The three turns over the fields went on to the parent; the earlier one did not, as the list
    // used it itself.
    EXPECT_EQ(host.Count(WM_MOUSEWHEEL), 3) << "while its page is turned";

    hand::Click(chosen);
    hand::Wheel(list, {10, 10}, -WHEEL_DELTA);
    EXPECT_EQ(Tell(list, LB_GETTOPINDEX), 3) << "an open list has the mouse";
    hand::Key(VK_ESCAPE);
    EXPECT_EQ(fields(), std::tuple(1, CB_ERR, day));
}

TEST(Calendar, InAWideOneTheMiddleDaysStandInTheMiddle) {
    ControlHost host;
    const HWND calendar = host.Add(MONTHCAL_CLASS, "", {0, 0, 400, 180});
    hand::Click(calendar, {200, 70});
    SYSTEMTIME day{};
    Tell(calendar, MCM_GETCURSEL, 0, Address(&day));
    // Sunday is 0, so 4 is Thursday, the middle of a week that begins on Monday.
    EXPECT_EQ(day.wDayOfWeek, 4);
}

TEST(RichEdit, TellsWhatItsMaskAsksAndLetsProtectedTextBeKept) {
    ControlHost host(On<SELCHANGE>(EN_PROTECTED, [](SELCHANGE&) { return 1; }));
    const HWND edit = host.Add(RICHEDIT_CLASS, "", {0, 0, 200, 60}, ES_MULTILINE | WS_VSCROLL);
    SetFocus(edit);
    hand::Type("a");
    EXPECT_THAT(host.Commands({EN_CHANGE}), testing::IsEmpty());
    // The bar is hidden while one line fits, although WS_VSCROLL was asked for; six lines in a
    // height of 60 bring it back below.
    EXPECT_FALSE(GetWindowLong(edit, GWL_STYLE) & WS_VSCROLL);
    const CHARFORMAT format{sizeof(CHARFORMAT), CFM_PROTECTED, CFE_PROTECTED, 0, 0, ""};
    Tell(edit, EM_SETCHARFORMAT, 0, Address(&format));
    Tell(edit, EM_SETEVENTMASK, 0, ENM_CHANGE | ENM_PROTECTED);
    SetWindowText(edit, "1\n2\n3\n4\n5\n6");
    hand::Type("b");
    EXPECT_EQ(TextOf(edit), "1\n2\n3\n4\n5\n6");
    // SetWindowText accounts for the one change; the b was refused by the parent's 1 and tells
    // nothing.
    EXPECT_EQ(host.Commands({EN_CHANGE}).size(), 1u);
    EXPECT_TRUE(GetWindowLong(edit, GWL_STYLE) & WS_VSCROLL);
}

TEST(IpAddress, GoesOnAfterAPointOrThreeDigits) {
    ControlHost host;
    const HWND field = host.Add(WC_IPADDRESS, "", {0, 0, 160, 20});
    SetFocus(field);
    hand::Type("192.9991.20");
    DWORD address = 0;
    EXPECT_EQ(Tell(field, IPM_GETADDRESS, 0, Address(&address)), 4);
    // This is 192.255.1.20. After three digits the input moves on by itself, so the point that
    // follows 192 must not skip another field, and 999 is held to 255.
    EXPECT_EQ(address, 0xC0FF0114);
}

TEST(PictureCombo, TellsAChoiceInItsOwnName) {
    ControlHost host;
    const HWND combo = host.Add(WC_COMBOBOXEX, "", {0, 0, 100, 150}, CBS_DROPDOWNLIST, 77);
    const COMBOBOXEXITEM item{CBEIF_IMAGE, -1, nullptr, 0, 0};
    for (int i = 0; i < 3; ++i)
        Tell(combo, CBEM_INSERTITEM, 0, Address(&item));
    hand::Click(combo);
    COMBOBOXINFO info{};
    ASSERT_TRUE(GetComboBoxInfo(combo, &info));
    EXPECT_EQ(info.stateButton, STATE_SYSTEM_PRESSED);
    hand::Click(info.hwndList);
    EXPECT_EQ(Tell(combo, CB_GETCURSEL), 1);
    // 77 is the id of the outer window; the notice of the combo box inside it has to reach the
    // parent under that id.
    EXPECT_THAT(host.Parameters(WM_COMMAND), testing::Contains(MAKEWPARAM(77, CBN_SELCHANGE)));
}

TEST(ToolBar, SendsTheCommandsOfEnabledButtons) {
    ControlHost host;
    const HWND bar = host.Add(TOOLBARCLASSNAME, "", {0, 0, 200, 24});
    const TBBUTTON buttons[] = {{-1, 11, 0, BTNS_BUTTON, 0, Address("甲")},
                                {-1, 12, TBSTATE_ENABLED, BTNS_CHECK, 0, Address("乙")}};
    Tell(bar, TB_ADDBUTTONS, 2, Address(buttons));
    hand::Click(bar, {10, 10});
    hand::Click(bar, {30, 10});
    TBBUTTON second{};
    Tell(bar, TB_GETBUTTON, 1, Address(&second));
    // Button 11 lacks TBSTATE_ENABLED, so its click sends nothing; the click on 12 sends one
    // command and adds the checked state without losing the enabled one.
    EXPECT_THAT(host.Parameters(WM_COMMAND), testing::ElementsAre(12u));
    EXPECT_EQ(second.fsState, TBSTATE_ENABLED | TBSTATE_CHECKED);
}

}  // namespace
