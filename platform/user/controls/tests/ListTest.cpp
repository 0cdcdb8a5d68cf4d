/*
 * Creates one control per test in a ControlHost, fills it by messages, works it with mouse and
 * keys through the hand functions, and reads its state back by messages. What the control tells
 * its parent is checked either in the host's log of commands or by a callback that the host calls
 * with the messages it gets. The helpers above the tests build the structures that the insert
 * messages take. The tests share nothing but the constant names, so they can run in any order.
 */
#include "platform/user/controls/tests/ControlHost.h"

namespace {

// Fill adds these in order, so a place in the array is also the index of the row, and the expected
// indexes below depend on it. Only the last name begins with 中, which the search for a prefix
// relies on.
constexpr const char* c_names[] = {"上证指数", "深证成指", "创业板指", "沪深300", "中证500"};

// The message picks the kind of control, LB_ADDSTRING or CB_ADDSTRING; both take the text in
// lParam. None of the lists filled here has a sort style, so the rows keep the order of the array.
void Fill(HWND list, UINT message) {
    for (const char* const name : c_names)
        Tell(list, message, 0, Address(name));
}

TEST(ListBoxes, ChooseByMouseAndKeys) {
    ControlHost host;
    // Without LBS_NOTIFY the parent would not hear of LBN_SELCHANGE.
    const HWND list = host.Add("ListBox", "", {10, 10, 150, 150}, LBS_NOTIFY | LBS_NOINTEGRALHEIGHT);
    Fill(list, LB_ADDSTRING);
    RECT third;
    Tell(list, LB_GETITEMRECT, 2, Address(&third));
    hand::Click(list, {20, third.top + 3});
    EXPECT_EQ(Tell(list, LB_GETCURSEL), 2);
    EXPECT_EQ(host.Commands({LBN_SELCHANGE}).size(), 1u);
    // The click has given the list the focus, so the key moves the selection from 2 to 3.
    hand::Key(VK_DOWN);
    EXPECT_EQ(Tell(list, LB_GETCURSEL), 3);
    // A start of -1 searches from the top, and a prefix is enough to match.
    EXPECT_EQ(Tell(list, LB_FINDSTRING, static_cast<WPARAM>(-1), Address("中")), 4);
    // The answer is the number of rows left, 5 - 1 = 4. The selected row stays selected but moves
    // up, so its index goes from 3 to 2.
    EXPECT_EQ(Tell(list, LB_DELETESTRING, 0), 4);
    EXPECT_EQ(Tell(list, LB_GETCURSEL), 2);
    EXPECT_EQ(Tell(list, LB_GETITEMDATA, 99), LB_ERR);
}

TEST(ListBoxes, AskForTheHeightOfEachItem) {
    std::vector<UINT> measured, drawn;
    // The callback writes the height straight into the structure and returns false, which claims
    // no answer of its own.
    ControlHost host([&](UINT message, WPARAM, LPARAM lParam, LRESULT&) {
        if (message == WM_MEASUREITEM) {
            auto& item = *reinterpret_cast<MEASUREITEMSTRUCT*>(lParam);
            measured.push_back(item.itemID);
            // The heights are 20, 30, 40, 50 and 60, so the rows begin at 0, 20, 50, 90 and 140.
            // The list is 70 high: row 2 is partly seen and row 3 is not, hence three drawn rows.
            item.itemHeight = 20 + item.itemID * 10;
        }
        if (message == WM_DRAWITEM)
            drawn.push_back(reinterpret_cast<DRAWITEMSTRUCT*>(lParam)->itemID);
        return false;
    });
    const HWND list = host.Add("ListBox", "", {10, 10, 150, 80}, LBS_OWNERDRAWVARIABLE | LBS_HASSTRINGS);
    // Forget what was asked while the list was being created, so that only the five insertions
    // count.
    measured.clear();
    Fill(list, LB_ADDSTRING);
    // Painting waits for the messages to be handled; by then all five rows are in, and each
    // visible one is drawn once.
    hand::Settle();
    EXPECT_EQ(measured, (std::vector<UINT>{0, 1, 2, 3, 4}));
    EXPECT_EQ(drawn, (std::vector<UINT>{0, 1, 2}));
}

TEST(ComboBoxes, DropChooseAndLeave) {
    ControlHost host;
    const HWND combo = host.Add("ComboBox", "", {10, 10, 150, 200}, CBS_DROPDOWNLIST | WS_VSCROLL);
    Fill(combo, CB_ADDSTRING);
    Tell(combo, CB_SETCURSEL, 1);
    // Drop what was logged during the setup, so that the comparison starts with the click.
    host.log.clear();
    const std::vector<UINT> codes{CBN_DROPDOWN, CBN_SELENDOK, CBN_SELENDCANCEL, CBN_CLOSEUP, CBN_SELCHANGE};
    hand::Click(combo);
    EXPECT_TRUE(Tell(combo, CB_GETDROPPEDSTATE));
    hand::Key(VK_DOWN);
    hand::Key(VK_RETURN);
    EXPECT_EQ(Tell(combo, CB_GETCURSEL), 2);
    EXPECT_EQ(host.Commands(codes), (std::vector<UINT>{CBN_DROPDOWN, CBN_SELENDOK, CBN_CLOSEUP, CBN_SELCHANGE}));
    hand::Click(combo);
    hand::Key(VK_DOWN);
    // Down has moved the open list on to row 3, but leaving it this way cancels: selection and
    // text go back to row 2. The codes expected afterwards are only those since the previous
    // comparison.
    hand::Click(host, {300, 250});  // anywhere else
    EXPECT_FALSE(Tell(combo, CB_GETDROPPEDSTATE));
    EXPECT_EQ(Tell(combo, CB_GETCURSEL), 2);
    EXPECT_EQ(host.Commands(codes), (std::vector<UINT>{CBN_DROPDOWN, CBN_SELENDCANCEL, CBN_CLOSEUP}));
    EXPECT_EQ(TextOf(combo), c_names[2]);
    // The list is open when its combo box is destroyed. It must give up the mouse capture on the
    // way, or later clicks would go to a window that is gone.
    hand::Click(combo);
    DestroyWindow(combo);
    EXPECT_EQ(GetCapture(), nullptr);
}

TEST(ComboBoxes, HandTheirEditsKeysToTheList) {
    ControlHost host;
    const HWND combo = host.Add("ComboBox", "", {10, 10, 150, 200}, CBS_DROPDOWN);
    Fill(combo, CB_ADDSTRING);
    SetFocus(combo);
    // Nothing is selected yet, so Down chooses the first row. Its text is selected as a whole in
    // the edit, which is why the typed letter replaces it instead of being added.
    hand::Key(VK_DOWN);
    EXPECT_EQ(TextOf(combo), c_names[0]);
    hand::Type("x");
    EXPECT_EQ(TextOf(combo), "x");
    EXPECT_EQ(host.Commands({CBN_EDITCHANGE}).back(), CBN_EDITCHANGE);
}

void InsertRow(HWND list, int row, const char* text, LPARAM data = 0) {
    LVITEM item{};
    // Only the fields named in the mask are read, so the data would be lost without LVIF_PARAM.
    item.mask = LVIF_TEXT | LVIF_PARAM;
    item.iItem = row;
    // The structure has no const pointer, though inserting only reads the text.
    item.pszText = const_cast<char*>(text);
    item.lParam = data;
    Tell(list, LVM_INSERTITEM, 0, Address(&item));
}

HWND AddListView(ControlHost& host, DWORD style) {
    const HWND list = host.Add(WC_LISTVIEW, "", {10, 10, 310, 200}, LVS_REPORT | style);
    for (int i = 0; i < 2; ++i) {
        LVCOLUMN column{};
        column.mask = LVCF_TEXT | LVCF_WIDTH;
        column.pszText = const_cast<char*>("列");
        column.cx = 100;
        Tell(list, LVM_INSERTCOLUMN, static_cast<WPARAM>(i), Address(&column));
    }
    return list;
}

POINT MiddleOf(HWND list, int row) {
    // The message reads from the left member which part of the row is wanted, and then overwrites
    // the whole rectangle.
    RECT rect{LVIR_BOUNDS, 0, 0, 0};
    Tell(list, LVM_GETITEMRECT, static_cast<WPARAM>(row), Address(&rect));
    // 40 pixels in is still the first column, which is 100 wide, and is clear of the check box at
    // the left edge.
    return {rect.left + 40, (rect.top + rect.bottom) / 2};
}

TEST(ListViews, SelectSortAndCheck) {
    ControlHost host;
    const HWND list = AddListView(host, 0);
    // Sorting by these values puts the former rows 1, 2 and 0 in that order.
    const int data[] = {3, 1, 2};
    for (int i = 0; i < 3; ++i)
        InsertRow(list, i, c_names[i], data[i]);
    hand::Click(list, MiddleOf(list, 0));
    // With Control held, the second click adds row 2 and keeps row 0.
    hand::KeyDown(VK_CONTROL);
    hand::Click(list, MiddleOf(list, 2));
    hand::KeyUp(VK_CONTROL);
    EXPECT_EQ(Tell(list, LVM_GETSELECTEDCOUNT), 2);
    // The search begins after row 0, so it skips the unselected row 1 and finds 2.
    EXPECT_EQ(Tell(list, LVM_GETNEXTITEM, 0, LVNI_SELECTED), 2);
    // LVM_SORTITEMS passes the data of two rows, not their indexes. A lambda without captures
    // converts to the plain function pointer that it needs.
    const PFNLVCOMPARE byData = [](LPARAM a, LPARAM b, LPARAM) { return static_cast<int>(a - b); };
    Tell(list, LVM_SORTITEMS, 0, reinterpret_cast<LPARAM>(byData));
    LVITEM item{};
    item.mask = LVIF_PARAM;
    Tell(list, LVM_GETITEM, 0, Address(&item));
    EXPECT_EQ(item.lParam, 1);
    // The selected rows had the data 3 and 2 and now stand at 2 and 1, so row 0 must be
    // unselected.
    EXPECT_FALSE(Tell(list, LVM_GETITEMSTATE, 0, LVIS_SELECTED)) << "the selection stays with its rows";
    Tell(list, LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_CHECKBOXES);
    hand::Click(list, {9, MiddleOf(list, 1).y});
    // State image 1 is an empty check box and 2 a checked one.
    EXPECT_EQ(Tell(list, LVM_GETITEMSTATE, 1, LVIS_STATEIMAGEMASK), static_cast<LRESULT>(INDEXTOSTATEIMAGEMASK(2)));
}

TEST(ListViews, AskOnlyForTheRowsTheyShow) {
    int asked = 0, last = 0;
    ControlHost host([&](UINT message, WPARAM, LPARAM lParam, LRESULT&) {
        if (message == WM_NOTIFY && reinterpret_cast<NMHDR*>(lParam)->code == LVN_GETDISPINFO) {
            const auto& item = reinterpret_cast<NMLVDISPINFO*>(lParam)->item;
            ++asked;
            last = max(last, item.iItem);
        }
        return false;
    });
    const HWND list = AddListView(host, LVS_OWNERDATA);
    // The list holds no rows of its own, only their number, and asks for texts with
    // LVN_GETDISPINFO. Under 190 pixels of rows with two columns need some dozens of questions,
    // not a million.
    Tell(list, LVM_SETITEMCOUNT, 1000000);
    hand::Settle();
    EXPECT_GT(asked, 10);
    EXPECT_LT(asked, 100);
    Tell(list, LVM_ENSUREVISIBLE, 999999);
    hand::Settle();
    EXPECT_EQ(last, 999999);
}

HTREEITEM InsertNode(HWND tree, HTREEITEM parent, const char* text) {
    TVINSERTSTRUCT insert{};
    insert.hParent = parent;
    insert.hInsertAfter = TVI_LAST;
    insert.item.mask = TVIF_TEXT;
    insert.item.pszText = const_cast<char*>(text);
    return reinterpret_cast<HTREEITEM>(Tell(tree, TVM_INSERTITEM, 0, Address(&insert)));
}

TEST(Trees, MoveTheSelectionOutOfWhatCloses) {
    ControlHost host;
    const HWND tree = host.Add(WC_TREEVIEW, "", {10, 10, 210, 200}, TVS_HASBUTTONS | TVS_LINESATROOT);
    const HTREEITEM root = InsertNode(tree, TVI_ROOT, c_names[0]);
    const HTREEITEM child = InsertNode(tree, root, c_names[1]);
    const HTREEITEM grandchild = InsertNode(tree, child, c_names[2]);
    const auto selected = [&] { return reinterpret_cast<HTREEITEM>(Tell(tree, TVM_GETNEXTITEM, TVGN_CARET)); };
    // Selecting a node opens the parents above it, so the root is open when its button is clicked.
    Tell(tree, TVM_SELECTITEM, TVGN_CARET, Address(grandchild));
    EXPECT_EQ(selected(), grandchild);
    hand::Click(tree, {9, 9});  // the button of the root
    EXPECT_EQ(selected(), root);
    EXPECT_FALSE(Tell(tree, TVM_GETITEMSTATE, reinterpret_cast<WPARAM>(root), TVIS_EXPANDED));
    // Deleting a node takes its children along: of three nodes only the root is left, and the
    // handle of the grandchild is stale.
    Tell(tree, TVM_DELETEITEM, 0, Address(child));
    EXPECT_EQ(Tell(tree, TVM_GETCOUNT), 1);
    EXPECT_FALSE(Tell(tree, TVM_SELECTITEM, TVGN_CARET, Address(grandchild))) << "a stale handle is harmless";
}

TEST(TabControls, TellBeforeAndAfterAndMayRefuse) {
    bool refuse = false;
    std::vector<UINT> told;
    ControlHost host([&](UINT message, WPARAM, LPARAM lParam, LRESULT& result) {
        if (message != WM_NOTIFY)
            return false;
        const UINT code = reinterpret_cast<NMHDR*>(lParam)->code;
        if (code != TCN_SELCHANGING && code != TCN_SELCHANGE)
            return false;
        told.push_back(code);
        // A true answer to TCN_SELCHANGING refuses the change; for TCN_SELCHANGE the answer has no
        // effect. The variable is captured by reference, so the test can change its mind between
        // clicks.
        result = refuse;
        return true;
    });
    const HWND tabs = host.Add(WC_TABCONTROL, "", {10, 10, 310, 200});
    for (int i = 0; i < 3; ++i) {
        TCITEM item{};
        item.mask = TCIF_TEXT;
        item.pszText = const_cast<char*>(c_names[i]);
        Tell(tabs, TCM_INSERTITEM, static_cast<WPARAM>(i), Address(&item));
    }
    const auto click = [&](int index) {
        RECT rect;
        Tell(tabs, TCM_GETITEMRECT, static_cast<WPARAM>(index), Address(&rect));
        hand::Click(tabs, {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2});
    };
    // The first tab is selected from the start. This click is announced before and after; the next
    // one is refused, so it is announced only before and the selection stays at 2.
    click(2);
    refuse = true;
    click(1);
    EXPECT_EQ(Tell(tabs, TCM_GETCURSEL), 2);
    EXPECT_EQ(told, (std::vector<UINT>{TCN_SELCHANGING, TCN_SELCHANGE, TCN_SELCHANGING}));
    RECT page{0, 0, 300, 190};
    // FALSE turns the rectangle of the control into the area below the tabs, and TRUE goes the
    // other way. Doing both must give back 0 and 190.
    Tell(tabs, TCM_ADJUSTRECT, FALSE, Address(&page));
    const RECT inside = page;
    Tell(tabs, TCM_ADJUSTRECT, TRUE, Address(&page));
    EXPECT_GT(inside.top, 15);
    EXPECT_EQ(page.top, 0);
    EXPECT_EQ(page.bottom, 190);
}

}  // namespace
