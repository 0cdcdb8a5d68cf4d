/*
 * Drives the drawn table through its public calls and through simulated mouse input on a host
 * window, then reads back positions, selections and single pixels. Each table has one header row,
 * row 0, with data rows from 1 on; columns are 100 wide and rows 20 high, so test points can be
 * worked out by hand. The Table class records the notifications it overrides in public fields.
 * Tests with a host must show the table before sending it input, and must let painting settle
 * before reading a pixel.
 */
#include "diagram/foundation/DrawTableBase.h"

#include <gtest/gtest.h>

#include "diagram/foundation/tests/HostWindow.h"
#include "platform/testing/Hand.h"
#include "platform/testing/PrintGbk.h"

namespace {

constexpr int c_rowHeight = 20;

class Table : public CDrawTableBase {
public:
    Table(int columns, int rows, DWORD style, DWORD headerFlags = 0) {
        SetStyle(style);
        SetRowHeight(c_rowHeight);
        SetColCount(columns);
        SetFixRowCount(1);
        SetRowCount(1);
        for (int column = 0; column < columns; ++column) {
            const ColInfoStruct info{100, column};
            SetColInfo(column, &info);
            // Header cells come before the data rows, because new rows copy their look from them.
            CreateCell("列", 2, 10, ITEM_CENTER, headerFlags, 0, -1);
        }
        // The count includes the header row.
        CreateRowCell(rows + 1);
        for (int row = 1; row <= rows; ++row) {
            CString text;
            text.Format("%d", row);
            SetCellText(CPoint(0, row), 0, text, 0, 0, 0, 0, 0);
        }
    }
    void OnFixedRowClick() override { ++headerClicks; }
    void ReSize(int column, int width) override {
        resized = CPoint(column, width);
        // The base call keeps the resize real, so later drags meet the new column borders.
        CDrawTableBase::ReSize(column, width);
    }
    BOOL RemoveAllActiveRow() override {
        ++cleared;
        return CDrawTableBase::RemoveAllActiveRow();
    }
    BOOL MoveRow(int from, int to) override {
        // Only recorded: the base is not called, so the rows stay where they are. The second
        // number is the row to insert before, so 4 means after the last of three.
        moved = CPoint(from, to);
        return TRUE;
    }
    int headerClicks = 0, cleared = 0;
    CPoint resized, moved;
};

CPoint At(int column, int row) {
    // The centre of a cell in a table without a title: column 1, row 2 is (150, 50).
    return CPoint(column * 100 + 50, row * c_rowHeight + 10);
}

TEST(DrawTable, ScrollsNoFurtherThanItsRows) {
    Table table(3, 5000, TABLE_SELECT_ONE);
    table.SetRect(CRect(0, 0, 400, 32 * c_rowHeight));
    EXPECT_EQ(table.GetShowRowCount(), 32);
    // 5001 rows with the header, less the 32 that fit, leave 4969. Asking for 9999 stops there,
    // and asking again returns FALSE because nothing moves.
    EXPECT_EQ(table.GetScrollRange(1), 4969);
    EXPECT_TRUE(table.IScrollNotify_SetPosition(9999, 1, 0));
    EXPECT_EQ(table.GetMove().y, 4969);
    EXPECT_FALSE(table.IScrollNotify_SetPosition(9999, 1, 0));
    table.IScrollNotify_SetPosition(0, 1, 0);
    // At position 0 the header and rows 1 to 31 fill the view, so moving down to row 32 must
    // scroll by one.
    table.SetActiveRow(31);
    EXPECT_EQ(table.OnKey(VK_DOWN, 1, 0), 1);
    EXPECT_EQ(table.GetLastActiveRow(), 32);
    EXPECT_EQ(table.GetMove().y, 1);
}

TEST(DrawTable, FollowsItsEndUnlessTheReaderWentAway) {
    Table table(1, 100, 0);
    table.CreateVerScroll(0x221);
    table.SetRect(CRect(0, 0, 100, 11 * c_rowHeight));
    const auto positionWith = [&](int rows) {
        table.CreateRowCell(rows + 1);
        return table.GetMove().y;
    };
    // Ten data rows fit below the header, so 110 rows end at position 100. The view follows the
    // end here, stays at 50 once scrolled away, and follows again after it is put back at the end,
    // 110 of 120 rows.
    EXPECT_EQ(positionWith(110), 100);
    table.IScrollNotify_SetPosition(50, 1, 0);
    EXPECT_EQ(positionWith(120), 50);
    table.IScrollNotify_SetPosition(110, 1, 0);
    EXPECT_EQ(positionWith(130), 120);
}

TEST(DrawTable, AnswersOnlyForDataCells) {
    Table table(2, 3, TABLE_SELECT_ONE);
    table.CreateTitle(1)->AddTextItem("标题", 0x40, 1, 1);
    HostWindow host(CSize(300, 200));
    host.Show(&table);
    // The title pushes the rows down, so its height is added to each cell point.
    const CPoint below(0, CQXTitle::c_height);
    hand::Click(host, CPoint(10, 5));
    EXPECT_EQ(host.lastResult, 0);
    hand::Click(host, At(0, 0) + below);
    // The header click is counted by the table but still answered with 0.
    EXPECT_EQ(host.lastResult, 0);
    EXPECT_EQ(table.headerClicks, 1);
    hand::Click(host, At(1, 2) + below);
    EXPECT_EQ(host.lastResult, 1);
    EXPECT_EQ(table.GetNowCellID(), table.PointToIndex(1, 2));
    EXPECT_EQ(table.GetLastActiveRow(), 2);
    // Below the last row, so no cell is current afterwards.
    hand::Click(host, CPoint(150, 180));
    EXPECT_EQ(host.lastResult, 0);
    EXPECT_EQ(table.GetNowCellID(), -1);
    EXPECT_EQ(table.cleared, 0) << "one selected row is replaced, not cleared";
}

TEST(DrawTable, ASelectedRowIsFilledToTheEdgeAndEmptiedWhole) {
    Table table(1, 3, TABLE_SELECT_ONE);
    table.CreateVerScroll(0x21);
    HostWindow host(CSize(300, 200));
    host.Show(&table);
    const auto edge = [&](int row) {
        hand::Settle();
        // The only column ends at 100, so a pixel at 298 shows whether the fill runs on past the
        // cells.
        return CClientDC(&host).GetPixel(298, row * c_rowHeight + 10);
    };
    const COLORREF plain = edge(1);
    hand::Click(host, At(0, 1));
    const COLORREF filled = edge(1);
    EXPECT_NE(filled, plain);
    hand::Click(host, At(0, 2));
    // The old row must be repainted over its full width, not just in its cell.
    EXPECT_EQ(edge(1), plain);
    EXPECT_EQ(edge(2), filled);
}

TEST(DrawTable, ATipGoesWithWhatStoodUnderTheRestingPointer) {
    struct Noted : Table {
        Noted() : Table(1, 3, TABLE_SELECT_ONE) { SetCellType(PointToIndex(0, 1), CELL_TIP, 0); }
        CString GetTipText(CPoint, int) override { return note; }
        CString note = "留意";
    } table;
    HostWindow host(CSize(300, 200));
    host.Show(&table);
    const auto belowTheCell = [&] {
        table.InValidate(nullptr, FALSE);
        hand::Settle();
        // y is 45, five pixels into row 2 and just under the cell that has the tip, so a tip shown
        // there changes this pixel.
        return CClientDC(&host).GetPixel(2, 2 * c_rowHeight + 5);
    };
    const COLORREF plain = belowTheCell();
    hand::MoveTo(host, At(0, 1));
    EXPECT_NE(belowTheCell(), plain);
    table.note = "";  // another row has come there
    // The pointer has not moved since; the repaint alone must ask for the tip's text again.
    EXPECT_EQ(belowTheCell(), plain);
}

TEST(DrawTable, DragsBordersColumnsAndRows) {
    Table table(3, 3, TABLE_SELECT_ONE, CELL_SIZES_COLUMN | CELL_MOVES_COLUMN);
    for (int row = 1; row <= 3; ++row)
        table.SetCellType(table.PointToIndex(0, row), CELL_MOVES_ROW, 0);
    table.SetCellText(CPoint(2, 0), 0, "尾", 0, 0, 0, 0, 0);
    HostWindow host(CSize(500, 200));
    host.Show(&table);
    hand::Drag(host, CPoint(100, 10), CPoint(140, 10));
    // The border at 100 is dropped at 140, which makes column 0 that wide. The same press must not
    // count as a header click.
    EXPECT_EQ(table.resized, CPoint(0, 140));
    EXPECT_EQ(table.headerClicks, 0);
    // Ends at y 79, in the lower half of row 3 (60 to 80), so the row goes in before row 4.
    hand::Drag(host, At(0, 1), At(0, 3) + CPoint(0, 9));
    EXPECT_EQ(table.moved, CPoint(1, 4));
    // After the resize the columns start at 0, 140 and 240, so 290 is the middle of the last one.
    // Dropped at 50, in the left half of column 0, it becomes the first.
    hand::Drag(host, CPoint(290, 10), CPoint(50, 10));
    CString text;
    table.GetCellText(table.PointToIndex(0, 0), 0, text);
    EXPECT_EQ(text, "尾");
}

TEST(DrawTable, AClickMayTrembleAndADragMayBeShort) {
    Table table(3, 3, TABLE_SELECT_ONE, CELL_SIZES_COLUMN | CELL_MOVES_COLUMN);
    HostWindow host(CSize(500, 200));
    host.Show(&table);
    // Two pixels each way still make a click, and two leave a border alone; three pixels are a
    // drag and give a width of 103.
    hand::Drag(host, CPoint(50, 10), CPoint(52, 8));
    EXPECT_EQ(table.headerClicks, 1);
    hand::Drag(host, CPoint(100, 10), CPoint(102, 12));
    EXPECT_EQ(table.resized, CPoint());
    hand::Drag(host, CPoint(100, 10), CPoint(103, 10));
    EXPECT_EQ(table.resized, CPoint(0, 103));
}

TEST(DrawTable, ARowLetGoOutsideTheTableStays) {
    Table table(3, 3, TABLE_SELECT_ONE);
    table.SetCellType(table.PointToIndex(0, 2), CELL_MOVES_ROW, 0);
    HostWindow host(CSize(500, 200));
    host.Show(&table);
    // One point just beyond each side of the 500 by 200 window; a drop there moves nothing.
    for (const CPoint& place : {CPoint(50, -5), {50, 205}, {-5, 75}, {505, 75}}) {
        hand::Drag(host, At(0, 2), place);
        EXPECT_EQ(table.moved, CPoint()) << place.x << ' ' << place.y;
    }
    // Still inside the window though the rows end at 80, so this drop counts as after the last
    // row.
    hand::Drag(host, At(0, 2), CPoint(50, 195));
    EXPECT_EQ(table.moved, CPoint(2, 4)) << "below the last row";
}

TEST(DrawTable, KeepsTextKindAndCutsBetweenCharacters) {
    Table table(1, 1, 0);
    const int cell = table.PointToIndex(0, 1);
    table.SetCellText(cell, 0, "1", 0, 0, ITEM_SELECTABLE, 0, 0);
    // A new alignment replaces the old one, here the header's centring, but the selectable mark
    // set before is kept.
    table.SetCellText(cell, 0, "2", 0, 0, ITEM_RIGHT, 0, 0);
    EXPECT_EQ(table.GetItem(cell, 0)->flags & (ITEM_RIGHT | ITEM_SELECTABLE | ITEM_CENTER),
              ITEM_RIGHT | ITEM_SELECTABLE);
    std::string longText;
    for (int i = 0; i < 150; ++i)
        longText += "字";
    table.SetCellText(cell, 0, longText.c_str(), 0, 0, 0, 0, 0);
    // Each character takes two bytes in GBK, 300 in all. 254 bytes are 127 whole characters; one
    // byte more would split the next.
    EXPECT_EQ(table.GetItem(cell, 0)->text.size(), 254u);
}

TEST(DrawTable, CellsTakeTheLookOfTheirHeaderButNotItsText) {
    Table table(2, 5000, 0, CELL_LINE_BOTTOM);
    // Set on the header after the rows exist, and must not reach them.
    table.SetItemExtent(table.PointToIndex(1, 0), 0, 7);
    const int last = table.PointToIndex(1, 5000);
    ASSERT_TRUE(table.GetItem(last, 0));
    EXPECT_EQ(table.GetItem(last, 0)->text, "");
    EXPECT_EQ(table.GetItem(last, 0)->flags, ITEM_CENTER);
    EXPECT_EQ(table.GetItemExtent(last, 0), 0);
    EXPECT_EQ(table.GetCell(last)->flags, CELL_LINE_BOTTOM);
    // The cell before it is the last one, so the next index has none.
    EXPECT_FALSE(table.GetCell(last + 1));
}

TEST(DrawTable, RowsComeAndGoUnderTheMouse) {
    Table table(4, 10, TABLE_SELECT_ONE);
    table.CreateVerScroll(33);
    HostWindow host(CSize(420, 300));
    host.Show(&table);
    // The counts run 1, 78, 155 and so on up to 540, then drop to 117, so rows that were just hit
    // or scrolled to vanish before the next click and wheel turn. The table must not hold on to
    // them.
    for (int i = 0, rows = 1; i < 100; ++i, rows = rows % 500 + 77) {
        table.CreateRowCell(rows + 1);
        for (int row = 1; row <= rows; ++row)
            table.SetCellText(CPoint(1, row), 0, "12.34", 8, 2, ITEM_RIGHT, 0, 1);
        hand::Click(host, CPoint(30, 40 + i * 2));
        hand::Wheel(host, CPoint(30, 40), i % 2 ? WHEEL_DELTA : -WHEEL_DELTA);
    }
    EXPECT_GT(host.invalidated, 0);
}

}  // namespace
