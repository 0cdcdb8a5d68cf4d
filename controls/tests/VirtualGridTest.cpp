/*
 * Works a virtual grid, which stores no cell text itself but asks its owner for it by
 * notification. The owner answers from a map, takes edited text back into it and records clicks,
 * so tests can tell what was stored and what was merely shown. The fixture's grid has a million
 * rows and a column for each way of editing; tests drive it by keys, mouse and direct calls, then
 * check text, cursor and geometry.
 */
#include <algorithm>
#include <map>

#include "controls/VirtualGridCtrl.h"
#include "controls/small/Common.h"
#include "controls/tests/Host.h"
#include "platform/testing/PrintGbk.h"

namespace {

using Cell = CVirtualGridCell;

struct Owner : CWnd {
    BOOL OnNotify(WPARAM, LPARAM record, LRESULT*) override {
        auto& [header, item] = *reinterpret_cast<VG_DISPINFO*>(record);
        // Looks before it reads, because operator[] would create an entry for a cell that was
        // merely displayed, and tests count the entries to find out how many cells were edited.
        if (header.code == VGN_GETDISPINFO && item.mask == vgrid::WantText)
            item.text = texts.contains({item.col, item.row}) ? texts[{item.col, item.row}] : CString("old");
        else if (header.code == VGN_SETDISPINFO)
            texts[{item.col, item.row}] = item.text.Trim();
        else if (header.code == VGN_ACCEPTCURSOR && item.row == closedRow)
            item.allow = FALSE;
        for (const UINT code : {VGN_CHECKCLICK, VGN_EDITBUTTON, VGN_HEADERCLICKING, VGN_HEADERCLICK, VGN_DBLCLICK}) {
            if (header.code == code)
                heard.push_back(code);
        }
        return TRUE;
    }

    std::map<std::pair<int, int>, CString> texts;
    std::vector<UINT> heard;
    int closedRow = -1;
};

// Columns of 80: fixed, check box, text and list under one title, ellipsis.
struct VirtualGrid : Host {
    VirtualGrid() {
        owner.Create(nullptr, "", c_child, CRect(0, 0, 700, 400), &window, 1);
        grid.Create(CRect(0, 0, 500, 300), &owner, 2);
        for (int i = 0; i < 5; ++i)
            grid.AddColumn("", 80);
        grid.GetColumn(1)->SetCheckKind(GridCheckKind::CheckBox);
        grid.GetColumn(1)->SetReadOnly(true);
        CStringArray list;
        list.Add("buy"), list.Add("sell");
        grid.GetColumn(3)->SetPickList(list);
        grid.GetColumn(3)->SetEditStyle(VGridEditStyle::PickList);
        grid.GetColumn(4)->SetEditStyle(VGridEditStyle::Ellipsis);
        // Describes four columns: two single titles, then one title with two sections below it.
        // The fifth column still gets a title of its own, as high as both header lines.
        CVGridHeaderSections titles;
        titles.Add(), titles.Add();
        CVGridHeaderSection* both = titles.Add();
        both->Add(), both->Add();
        grid.GetHeader()->SetSections(titles);
        grid.SetFixedCount(1);
        grid.SetCheckBoxes(true);
        grid.SetAllowEdit(true);
        grid.SetRowCount(1000000);
        grid.SetFocus();
        hand::Settle();
    }
    CPoint Middle(int col, int row) { return grid.GetCellRect({col, row}).CenterPoint(); }
    // 32 to the right of the middle is x = 72 in a column of 80, where the editor has its button.
    // It does not fit a column that has been made much wider.
    CPoint ButtonOf(int col, int row) { return Middle(col, row) + CPoint(32, 0); }
    CString Text(int col, int row) { return grid.GetCell(col, row); }
    int Width(int col) { return grid.GetColumn(col)->GetWidth(); }

    Owner owner;
    CVirtualGridCtrl grid;
};

TEST_F(VirtualGrid, AMillionRowsAreWorkedByKeysAlone) {
    EXPECT_EQ(grid.GetCellFocused(), Cell(1, 0));
    hand::Key(VK_SPACE);
    EXPECT_EQ(owner.heard, std::vector{VGN_CHECKCLICK});
    EXPECT_FALSE(grid.GetEditing());
    hand::Key(VK_RIGHT), hand::Type("運a "), hand::Key(VK_RETURN);
    hand::Key(VK_DOWN), hand::Type("kept"), hand::Key(VK_DOWN);
    // Escape gives up the typed text, so "lost" reaches no cell. With the choice made in the last
    // row, the owner ends up with exactly three stored texts.
    hand::Key(VK_DOWN), hand::Type("lost"), hand::Key(VK_ESCAPE);
    EXPECT_EQ(Text(2, 0) + "," + Text(2, 1) + "," + Text(2, 2), "運a,kept,old");
    hand::Key(VK_RIGHT, hand::c_alt);
    EXPECT_EQ(Width(2), 88);

    hand::Key(VK_END, MK_CONTROL);
    EXPECT_EQ(grid.GetCellFocused(), Cell(4, 999999));
    EXPECT_TRUE(grid.IsCellVisible({4, 999999}, false));
    hand::Key(VK_LEFT), hand::Key(VK_DOWN, hand::c_alt);
    // In the last row there is no room below the cell, so the list has to be placed where it does
    // not reach past the grid.
    EXPECT_LE(grid.GetEdit()->GetActiveList()->m_place.bottom, grid.GetGridRect().bottom);
    hand::Key(VK_DOWN), hand::Key(VK_RETURN);
    EXPECT_EQ(Text(3, 999999), "sell");
    EXPECT_EQ(owner.texts.size(), 3u);
}

TEST_F(VirtualGrid, AMillionRowsAreWorkedByMouseAlone) {
    hand::Click(grid, grid.GetCheckRect({1, 2}).CenterPoint());
    hand::DoubleClick(grid, Middle(3, 1));
    ASSERT_TRUE(grid.GetEditing());
    hand::Click(grid, ButtonOf(3, 1));
    ASSERT_TRUE(grid.GetEdit()->GetDroppedDown());
    CVGridListBox& list = *grid.GetEdit()->GetActiveList();
    EXPECT_EQ(list.m_place.Height(), 2 * list.GetItemHeight(0) + 6);
    hand::Click(list, {10, list.GetItemHeight(0) + 4});
    // Starting to edit another cell ends the edit in the list column, and that is what stores
    // "sell".
    hand::DoubleClick(grid, Middle(4, 5));
    EXPECT_EQ(Text(3, 1), "sell");
    hand::Click(grid, ButtonOf(4, 5));
    EXPECT_EQ(owner.heard, (std::vector{VGN_CHECKCLICK, VGN_EDITBUTTON}));

    // The pointer moves from 319 to 349, so 30 pixels are added to the last column under the
    // title: 80 becomes 110.
    hand::Drag(grid, {319, 5}, {349, 5});  // the title over two columns moves the last one
    EXPECT_EQ(Width(3), 110);
    grid.GetColumn(2)->SetMinWidth(60);
    hand::Drag(grid, {239, 25}, {100, 25});
    EXPECT_EQ(Width(2), 60);
    owner.texts[{2, 3}] = "a text wider than its column";
    // The column starts at 160 and is now 60 wide, so its edge is at 220 and 219 is just inside.
    // The double click fits the width to the longest text.
    hand::DoubleClick(grid, {219, 25});
    EXPECT_EQ(Width(2), grid.GetCellTextBounds({2, 3}).Width() + 1);

    hand::Wheel(grid, Middle(1, 1), -360);
    EXPECT_EQ(grid.GetTopRow(), 1);
    const int page = grid.GetVisibleRowCount() - 1;
    // A page is one row less than what is visible, so one row stays in sight as an overlap.
    grid.SendMessage(WM_VSCROLL, SB_PAGEDOWN);
    EXPECT_EQ(grid.GetTopRow(), 1 + page);
    EXPECT_TRUE(grid.GetCellAt(100, 5).IsEmpty());
}

TEST_F(VirtualGrid, TheParentHearsOfTheEllipsisAlsoWhereAnotherWindowIsNotified) {
    Owner other;
    other.Create(nullptr, "", c_child, CRect(0, 0, 10, 10), &window, 3);
    grid.SetNotifiedWindow(other);
    // Although another window takes the notifications, the click on the ellipsis button still has
    // to reach the parent.
    hand::DoubleClick(grid, Middle(4, 5));
    hand::Click(grid, ButtonOf(4, 5));
    EXPECT_EQ(owner.heard, std::vector{VGN_EDITBUTTON});
    EXPECT_TRUE(other.heard.empty());
}

TEST_F(VirtualGrid, TheHeaderIsATreeThatFollowsTheColumns) {
    EXPECT_EQ(grid.GetHeaderSection(2, 0)->GetBoundsRect(), CRect(160, 0, 320, 17));
    EXPECT_EQ(grid.GetHeaderSection(3, -1)->GetBoundsRect(), CRect(240, 17, 320, 34));
    EXPECT_EQ(grid.GetColumn(4)->GetTitle()->GetBoundsRect(), CRect(320, 0, 400, 34));
    // At 900 the columns no longer fit the grid, so it can scroll to column 2. The fixed column
    // stays in place: x = 10 still finds column 0, while x = 90 finds column 2 right after it.
    // Column 4 is wider than the view, so it is aligned with the fixed column's edge at 80.
    grid.GetColumn(4)->SetWidth(900);
    grid.SetLeftCol(2);
    EXPECT_EQ(grid.GetLeftCol(), 2);
    EXPECT_EQ(grid.GetSectionAt(10, 20)->GetColumnIndex(), 0);
    EXPECT_EQ(grid.GetSectionAt(90, 20)->GetColumnIndex(), 2);
    grid.SetCol(4);
    EXPECT_EQ(grid.GetCellRect({4, 0}).left, 80);
    // Removed from the back, so that the remaining indexes stay valid. With the shared title gone,
    // one header line of 17 is left, and the cursor moves to the last column.
    for (int col = 4; col >= 2; --col)
        grid.GetColumns()->RemoveAt(col);
    EXPECT_EQ(grid.GetHeaderSections()->GetSize(), 2);
    EXPECT_EQ(grid.GetHeaderHeight(), 17);
    EXPECT_EQ(grid.GetCol(), 1);
}

TEST_F(VirtualGrid, GivenHeadingsShowAndChangedOnesStay) {
    CVirtualGridCtrl table;
    table.Create(CRect(0, 0, 300, 100), &owner, 3);
    table.AddColumn("代码", 80);
    table.GetHeaderSection(0, -1)->SetCaption("Code");
    table.AddColumn("现价", 90, vgrid::AlignRight);
    EXPECT_EQ(table.GetHeaderSection(0, -1)->GetCaption(), "Code");
    EXPECT_EQ(table.GetHeaderSection(1, -1)->GetCaption(), "现价");
    EXPECT_EQ(table.GetHeaderSection(1, -1)->GetAlignment(), vgrid::AlignRight);
    EXPECT_EQ(table.GetHeaderSection(1, -1)->GetBoundsRect().Width(), 90);
}

TEST_F(VirtualGrid, AFlatHeaderClicksAtOnceARaisedOneAtTheRelease) {
    hand::Click(grid, {120, 10});
    EXPECT_EQ(std::exchange(owner.heard, {}), std::vector{VGN_HEADERCLICK});
    // A raised header reports the press first and the click at the release. A title with sections
    // below it, or a release away from the header, gives the press alone; the last click gives
    // both.
    grid.GetHeader()->SetFlat(false);
    hand::Click(grid, {200, 8});  // has sections below it
    hand::Drag(grid, {120, 10}, {120, 100});
    hand::Click(grid, {360, 10});
    EXPECT_EQ(owner.heard, (std::vector{VGN_HEADERCLICKING, VGN_HEADERCLICKING, VGN_HEADERCLICKING, VGN_HEADERCLICK}));
}

TEST_F(VirtualGrid, TheCursorSkipsWhatRefusesIt) {
    using enum GridCursorOffset;
    owner.closedRow = 1;
    grid.GetColumn(2)->SetVisible(false);
    grid.GetColumn(4)->SetTabStop(false);
    grid.SetRowCount(4);
    // Column 0 is fixed, 2 hidden, 4 no tab stop, and the owner refuses row 1. So Next from (3, 0)
    // finds no further column, goes on to the following row, skips it and lands on (1, 2). A move
    // with no cell to go to, such as Left from (1, 0), stays where it is.
    const std::tuple<Cell, GridCursorOffset, Cell> cases[] = {
        {{1, 0}, Right, {3, 0}},  {{1, 0}, Left, {1, 0}},     {{1, 0}, Down, {1, 2}},    {{1, 0}, End, {3, 0}},
        {{3, 0}, Next, {1, 2}},   {{1, 2}, Prev, {3, 0}},     {{1, 0}, GridEnd, {3, 3}}, {{3, 3}, GridHome, {1, 0}},
        {{4, 2}, Select, {3, 2}}, {{3, 0}, PageDown, {3, 3}}, {{3, 3}, First, {1, 0}}};
    for (const auto& [from, move, to] : cases)
        EXPECT_EQ(grid.GetCursorCell(from, move), to) << static_cast<int>(move);
    grid.SetRowCount(-5);
    grid.SetRowCount(INT_MAX);
    // The limit keeps pixel positions within 32 bits: rows are 17 high, and two rows' worth is
    // left for the header, which gives 126322565 rows. A cursor set beyond that ends up in the
    // last row.
    EXPECT_EQ(grid.GetRowCount(), 2147483645 / 17 - 2);
    grid.SetCellFocused({3, INT_MAX});
    EXPECT_TRUE(grid.IsCellVisible({3, grid.GetRowCount() - 1}, false));
}

TEST_F(VirtualGrid, TypedTextGoesToItsOwnCellOrNowhere) {
    grid.SetCellFocused({2, 7});
    hand::Type("left");
    owner.SetFocus(), hand::Settle();
    EXPECT_FALSE(grid.GetEditing());
    EXPECT_EQ(Text(2, 7), "left");

    // The row being edited is cut off by the new row count, so its text has to be dropped and not
    // stored in another row. Column 1 is read-only and ignores the typing.
    grid.SetFocus(), hand::Type("gone");
    grid.SetRowCount(3);
    grid.SetCellFocused({1, 0});
    hand::Type("refused"), hand::Key(VK_RETURN);
    EXPECT_EQ(Text(2, 7), "left");
    EXPECT_EQ(owner.texts.size(), 1u);

    grid.SetCellFocused({2, 0});
    grid.SetAlwaysEdit(true);
    hand::Type("first");
    hand::Click(grid, Middle(2, 1));
    // With permanent editing, Escape brings back the cell's text but leaves the editor open.
    // "first" was stored when the click moved to the next cell.
    hand::Type("second"), hand::Key(VK_ESCAPE);
    EXPECT_TRUE(grid.GetEditing());
    EXPECT_EQ(Text(2, 0) + controls::TextOf(*grid.GetEdit()), "firstold");
}

TEST_F(VirtualGrid, ATipLetsTheWheelThroughAndGoesWithTheFocus) {
    owner.texts[{2, 3}] = "a text wider than its column";
    const auto showTip = [&] {
        // Coming from a neighbouring cell makes the second move enter the cell whose text is too
        // long, which is what brings up the tip.
        hand::MoveTo(grid, Middle(1, 3));
        hand::MoveTo(grid, Middle(2, 3));
        const HWND tip = FindWindow("ZTitleTip", nullptr);
        ASSERT_TRUE(tip && IsWindowVisible(tip));
    };
    showTip();
    hand::Wheel(grid, Middle(2, 3), -360);
    EXPECT_EQ(grid.GetTopRow(), 1);
    EXPECT_FALSE(IsWindowVisible(FindWindow("ZTitleTip", nullptr)));
    grid.SetTopRow(0);
    showTip();
    SetFocus(nullptr);
    // The tip does not have to vanish within the SetFocus call, so the test waits for it.
    EXPECT_TRUE(hand::WaitUntil([] { return !IsWindowVisible(FindWindow("ZTitleTip", nullptr)); }));
}

TEST_F(VirtualGrid, ThePictureIsTheSameWithAndWithoutABuffer) {
    hand::Click(grid, Middle(2, 1));
    EXPECT_EQ(hand::PixelAt(grid, ButtonOf(2, 1)), GetSysColor(COLOR_HIGHLIGHT));
    EXPECT_EQ(hand::PixelAt(grid, {239, Middle(2, 3).y}), GetSysColor(COLOR_ACTIVEBORDER));
    const auto picture = [&] {
        hand::Settle();
        std::vector<COLORREF> dots;
        CClientDC dc(&grid);
        for (int i = 0; i < 450 * 120; ++i)
            dots.push_back(dc.GetPixel(i % 450, i / 450));
        return dots;
    };
    grid.SetRowCount(3);
    for (const UINT style : {0x03, 0x23, 0x13, 0x01, 0x00}) {
        grid.SetGridStyle(style);
        grid.SetDoubleBuffered(true);
        // The buffered picture is the reference for two other ways of painting: redrawing two
        // single cells, and drawing straight to the screen. Differences would show as flicker or
        // leftovers, for instance at shared grid lines.
        const auto buffered = picture();
        grid.InvalidateCell({3, 1});
        grid.InvalidateCell({2, 1});
        EXPECT_TRUE(picture() == buffered) << style;
        grid.SetDoubleBuffered(false);
        EXPECT_TRUE(picture() == buffered) << style;
    }
}

}  // namespace
