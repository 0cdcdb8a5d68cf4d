/*
 * Drives a report grid inside an owner window with simulated mouse and key input, then checks cell
 * texts, row order, focus and what the owner was told. The tests on the fixture's grid start from
 * five rows: the names A, B, C, D, BE beside the values 11, 10, 9, 8, 7. Owner logs how each label
 * edit ended and can veto the start of one. hand::Key and hand::Type name no window, so a click,
 * SetFocus or an opened editor has to come first.
 */
#include <gtest/gtest.h>

#include "formula/grid/GridColumnTraitEdit.h"
#include "formula/grid/GridListCtrlEx.h"
#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"

namespace {

struct Owner : CWnd {
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override {
        const BOOL handled = CWnd::OnNotify(wParam, lParam, result);
        // Notification structures begin with an NMHDR, so hdr.code can be read for other messages
        // too; item is touched only for LVN_ENDLABELEDIT, which does carry an NMLVDISPINFO.
        const auto& record = *reinterpret_cast<NMLVDISPINFO*>(lParam);
        if (record.hdr.code == LVN_ENDLABELEDIT)
            ended.push_back(record.item.mask & LVIF_TEXT ? record.item.pszText : "-");
        // A non-zero result for LVN_BEGINLABELEDIT cancels the edit, whatever the base class
        // answered before.
        if (record.hdr.code != LVN_BEGINLABELEDIT || !refuses)
            return handled;
        *result = 1;
        return TRUE;
    }

    bool refuses = false;
    std::vector<std::string> ended;
};

// Columns: a plain one, names, numbers.
class Grid : public testing::Test {
protected:
    Grid() {
        owner.CreateEx(0, nullptr, "owner", WS_OVERLAPPEDWINDOW | WS_VISIBLE, CRect(0, 0, 600, 500), nullptr, 0);
        grid.Create(WS_CHILD | WS_VISIBLE | LVS_REPORT, CRect(0, 0, 400, 300), &owner, 1);
        grid.InsertColumn(0, "No", LVCFMT_LEFT, 50);
        grid.InsertColumnWithTrait(1, "Name", LVCFMT_LEFT, 100, 1, std::make_unique<CGridColumnTraitEdit>());
        auto numbers = std::make_unique<CGridColumnTraitEdit>();
        numbers->SetNumeric(true, 10, 100, 2);
        numbers->SetNumericSort(true);
        grid.InsertColumnWithTrait(2, "Value", LVCFMT_RIGHT, 80, 2, std::move(numbers));
        for (const char* name : {"A", "B", "C", "D", "BE"}) {
            const int row = grid.InsertItem(grid.GetItemCount(), "");
            grid.SetItemText(row, 1, name);
            grid.SetItemText(row, 2, std::to_string(11 - row).c_str());
        }
    }
    ~Grid() override {
        hand::Settle();
        // The grid's window is a child and goes with its owner's, before either C++ object is
        // destroyed.
        owner.DestroyWindow();
    }

    CPoint MiddleOf(int row, int col, int part = LVIR_LABEL) {
        CRect cell;
        grid.GetCellRect(row, col, part, cell);
        return cell.CenterPoint();
    }
    void Click(int row, int col) { hand::Click(grid.m_hWnd, MiddleOf(row, col)); }
    // The editor is a child of the grid. When the grid itself has the focus, the parent is the
    // owner and this is false.
    bool IsEditing() { return GetParent(GetFocus()) == grid.m_hWnd; }
    // As the loop of a dialog offers it.
    static void KeyInEditor(int key) {
        MSG message{GetFocus(), WM_KEYDOWN, static_cast<WPARAM>(key)};
        EXPECT_TRUE(CWnd::GetFocus()->PreTranslateMessage(&message));
    }
    CString Names() {
        CString names;
        for (int row = 0; row < grid.GetItemCount(); ++row)
            names += grid.GetItemText(row, 1);
        return names;
    }
    CString Copied() {
        CString text;
        grid.ReadSelectionText(text, true);
        return text;
    }
    std::vector<int> Order() {
        std::vector<int> order(grid.ColumnTraitCount());
        grid.GetColumnOrderArray(order.data());
        return order;
    }

    Owner owner;
    CGridListCtrlEx grid;
};

TEST_F(Grid, AClickOnTheFocusCellEditsItAndOnlyEnterKeepsTheText) {
    Click(1, 1);
    EXPECT_FALSE(IsEditing());
    // Up keeps the column, so the focus moves to (0, 1) and the next click hits the focus cell.
    hand::Key(VK_UP);
    Click(0, 1);
    ASSERT_TRUE(IsEditing());
    hand::Type("x");
    KeyInEditor(VK_ESCAPE);
    // Enter with nothing typed is reported like Escape, as an end without text; y replaces the
    // whole of A and arrives as Y.
    for (const char* typed : {"", "y"}) {
        hand::Key(VK_F2);
        hand::Type(typed);
        KeyInEditor(VK_RETURN);
    }
    EXPECT_EQ(grid.GetItemText(0, 1), "Y");
    EXPECT_EQ(owner.ended, (std::vector<std::string>{"-", "-", "Y"}));

    owner.refuses = true;
    EXPECT_FALSE(grid.BeginCellEdit(0, 1));
    hand::Settle();
    EXPECT_EQ(owner.ended.size(), 3u);
    EXPECT_FALSE(grid.BeginCellEdit(0, 0));
}

TEST_F(Grid, NumbersAreFilteredAndTidied) {
    // Decimals past the second are cut, not rounded. In -0a17 the sign, the leading zero and the
    // letter go; a trailing point goes as well; the third 9 of 999 would pass the limit of 100;
    // full-width digits become plain ones.
    const std::pair<const char*, const char*> cases[] = {{"26", "26"},  {"12.345", "12.34"}, {"-0a17", "17"},
                                                         {"15.", "15"}, {"999", "99"},       {"１８", "18"}};
    for (const auto& [typed, kept] : cases) {
        grid.BeginCellEdit(0, 2);
        hand::Type(typed);
        grid.CommitCellEdit();
        EXPECT_EQ(grid.GetItemText(0, 2), kept) << typed;
    }
}

TEST_F(Grid, HiddenColumnsAreSkippedAndComeBackWhereTheyWere) {
    grid.ColumnTraitAt(2)->GetColumnState().minWidth = 30;
    grid.SetColumnShown(2, false);
    grid.SetColumnShown(0, false);
    EXPECT_EQ(grid.GetColumnWidth(2), 0);
    EXPECT_FALSE(grid.SetColumnWidth(2, 40));
    Click(0, 1);
    // With columns 0 and 2 hidden, Right has nowhere to go from 1, and Left leaves the cells
    // altogether, which reads as -1.
    for (const auto& [key, col] : {std::pair<int, int>{VK_RIGHT, 1}, {VK_LEFT, -1}, {VK_LEFT, -1}, {VK_RIGHT, 1}}) {
        hand::Key(key);
        EXPECT_EQ(grid.GetFocusColumn(), col);
    }
    // Shown in the order they were hidden, not the reverse, so the places must not depend on
    // undoing the steps backwards.
    grid.SetColumnShown(2, true);
    grid.SetColumnShown(0, true);
    EXPECT_EQ(Order(), (std::vector{0, 1, 2}));
    EXPECT_EQ(grid.GetColumnWidth(2), 80);
    grid.SetColumnWidth(2, 5);
    EXPECT_EQ(grid.GetColumnWidth(2), 30);
}

TEST_F(Grid, AHeaderClickSortsUnlessTheColumnForbidsIt) {
    const HWND header = grid.GetHeaderCtrl()->m_hWnd;
    // The columns begin at x = 0, 50 and 150, so 190 hits Value and 100 hits Name. As text, 10 and
    // 11 would come before 7.
    hand::Click(header, {190, 8});
    EXPECT_EQ(Names(), "BEDCBA") << "9 before 10";
    hand::Click(header, {100, 8});
    EXPECT_EQ(Names(), "ABBECD");
    grid.ColumnTraitAt(2)->GetColumnState().sortable = false;
    hand::Click(header, {190, 8});
    EXPECT_EQ(Names(), "ABBECD");
}

TEST_F(Grid, ALetterStepsThroughItsRowsAndTheSelectionIsCopied) {
    Click(0, 1);
    // The first b finds B in row 1, the second moves on to BE in row 4. A single selected row
    // yields just its focused cell; two yield a table with headings.
    hand::Type("bb");
    EXPECT_EQ(Copied(), "BE");
    grid.SetItemState(0, LVIS_SELECTED, LVIS_SELECTED);
    EXPECT_EQ(Copied(), "No\tName\tValue\r\n\tA\t11\r\n\tBE\t7");
}

TEST_F(Grid, DraggedRowsLandBesideTheDropRow) {
    // Dragged down, a row lands below the drop row; dragged up, above it.
    hand::Drag(grid.m_hWnd, MiddleOf(1, 1), MiddleOf(3, 1));
    EXPECT_EQ(Names(), "ACDBBE");
    EXPECT_EQ(grid.GetFocusRow(), 3);
    hand::Drag(grid.m_hWnd, MiddleOf(2, 1), MiddleOf(0, 1));
    EXPECT_EQ(Names(), "DACBBE");
    EXPECT_FALSE(grid.MoveSelectedRowsTo(0));
    grid.SetItemState(2, LVIS_SELECTED, LVIS_SELECTED);
    // D in row 0 and C in row 2 are selected. They land together below A, in their old order; -1
    // then sends them to the end.
    grid.MoveSelectedRowsTo(1);
    EXPECT_EQ(Names(), "ADCBBE");
    grid.MoveSelectedRowsTo(-1);
    EXPECT_EQ(Names(), "ABBEDC");
}

TEST_F(Grid, AClickOnAPictureTurnsItInAllSelectedRows) {
    CImageList images;
    images.Create(16, 16, ILC_COLOR32, 2, 1);
    grid.SetImageList(&images, LVSIL_SMALL);
    auto trait = std::make_unique<CGridColumnTraitImage>();
    trait->AddImage(0, "off");
    trait->AddImage(1, "on");
    trait->SetApplyToSelection(true);
    grid.InsertColumnWithTrait(3, "Switch", LVCFMT_LEFT, 80, 3, std::move(trait));
    for (int row = 0; row < 3; ++row) {
        const LVITEM item{
            LVIF_IMAGE | LVIF_STATE, row, 3, row < 2 ? LVIS_SELECTED : 0, LVIS_SELECTED, nullptr, 0, 0, 0, 0};
        grid.SetItem(&item);
    }
    hand::Click(grid.m_hWnd, MiddleOf(0, 3, LVIR_ICON));
    EXPECT_EQ(grid.GetCellImage(1, 3), 1);
    EXPECT_EQ(grid.GetItemText(1, 3), "on");
    EXPECT_EQ(grid.GetCellImage(2, 3), 0);
    // The image list is local to this test while the grid outlives it, so it is detached first.
    grid.SetImageList(nullptr, LVSIL_SMALL);
}

TEST_F(Grid, RowsThatTheOwnerKeepsAreFoundAndChecked) {
    struct Kept : CGridListCtrlEx {
        bool GetOwnerDataText(int row, int, CString& text) override {
            text = row == 1 ? "b" : "a";
            return true;
        }
        bool IsOwnerDataRowChecked(int row) override { return checked[row]; }
        void SetOwnerDataRowChecked(int row, bool on) override { checked[row] = on; }
        bool checked[3] = {};
    } kept;
    kept.Create(WS_CHILD | WS_VISIBLE | LVS_REPORT | LVS_OWNERDATA, CRect(0, 300, 400, 420), &owner, 2);
    kept.SetExtendedStyle(kept.GetExtendedStyle() | LVS_EX_CHECKBOXES);
    kept.InsertColumn(0, "Name", LVCFMT_LEFT, 100);
    kept.SetItemCount(3);
    kept.SetFocus();
    hand::Type("b");
    hand::Key(VK_SPACE);
    EXPECT_TRUE(kept.checked[1]);
    EXPECT_FALSE(kept.SortRowsByColumn(0, true));
    // Destroyed while kept is still whole: from a base destructor its overrides could no longer be
    // reached.
    kept.DestroyWindow();
}

}  // namespace
