#include "controls/GridCells.h"
#include "controls/QXGridTable.h"
#include "controls/small/Common.h"
#include "controls/tests/Host.h"
#include "platform/system/Files.h"

namespace {

struct Grid : Host {
    void Show(CGridCtrl& grid, int left = 0) {
        grid.Create(CRect(left, 0, left + 340, 300), &window, 10 + left);
        hand::Settle();
    }
    static CPoint Middle(CGridCtrl& grid, int row, int col) {
        CRect rect;
        grid.GetCellRect(row, col, &rect);
        return rect.CenterPoint();
    }
    static void Fill(CGridCtrl& grid, std::initializer_list<const char*> texts) {
        int row = 1;
        for (const char* text : texts)
            grid.SetItemText(row++, 0, text);
    }
    static std::string Shown(CGridCtrl& grid) {
        std::string texts;
        for (int row = 1; row < grid.GetRowCount(); ++row)
            texts += grid.GetRowHeight(row) ? grid.GetItemText(row, 0).Str() + ";" : "";
        return texts;
    }
};

TEST_F(Grid, EachKindOfCellIsEditedInPlace) {
    CGridCtrl grid(5, 3, 1, 0);
    grid.SetCellType(2, 0, RUNTIME_CLASS(CGridCellNumeric));
    grid.SetCellType(3, 0, RUNTIME_CLASS(CGridCellCombo));
    grid.SetCellType(1, 1, RUNTIME_CLASS(CGridCellCheck));
    grid.SetCellType(1, 2, RUNTIME_CLASS(CGridCellDateTime));
    CStringArray options;
    options.Add("buy");
    static_cast<CGridCellCombo*>(grid.GetCell(3, 0))->SetOptions(options);
    Show(grid);
    hand::Click(grid, Middle(grid, 1, 0));
    hand::Type("運a"), hand::Key(VK_DOWN);
    hand::Type("4x2"), hand::Key(VK_DOWN);
    hand::Key(VK_DOWN), hand::Key(VK_RETURN);
    hand::Key(VK_DOWN), hand::Type("lost"), hand::Key(VK_ESCAPE);
    EXPECT_EQ(Shown(grid), "運a;42;buy;;");
    hand::Click(grid, CPoint(grid.GetColumnWidth(0) + 6, Middle(grid, 1, 1).y));
    EXPECT_TRUE(grid.GetItemState(1, 1) & GVIS_CHECKED);
    hand::Key(VK_RIGHT), hand::Key(VK_F2), hand::Key(VK_RETURN);
    EXPECT_FALSE(grid.GetItemText(1, 2).IsEmpty());
}

TEST_F(Grid, VirtualRowsSortScrollSelectAndGo) {
    CGridCtrl grid;
    grid.SetVirtualMode(TRUE);
    grid.SetCallbackFunc(
        [](tagGV_DISPINFO* request, LPARAM) { return request->item.text.Format("%d", request->item.row), 1; }, 0);
    grid.SetVirtualCompare([](int a, int b) { return a < b; });
    grid.SetColumnCount(2), grid.SetRowCount(100001), grid.SetFixedRowCount(1);
    Show(grid);
    grid.SortItems(0, FALSE);
    grid.DeleteRow(2);
    EXPECT_EQ(grid.GetItemText(1, 0), "99999");
    EXPECT_EQ(grid.GetItemText(2, 0), "99998");
    hand::Click(grid, Middle(grid, 1, 0));
    hand::Key(VK_END, MK_CONTROL);
    EXPECT_TRUE(grid.IsCellVisible(99999, 0));
    EXPECT_FALSE(grid.IsCellSelected(99999 - 65536, 0));
    hand::Key('C', MK_CONTROL);
    EXPECT_EQ(controls::ClipboardText(window), "1");
}

// Keeps what is written under the numbers of its own rows.
struct KeepingGrid : CGridCtrl {
    KeepingGrid() {
        SetVirtualMode(TRUE), SetEditable(TRUE), SetHeaderSort(TRUE), AllowReorderColumn();
        SetColumnCount(4), SetRowCount(100001), SetFixedRowCount(1);
        SetVirtualCompare([](int a, int b) { return a > b; });
        SetCallbackFunc(
            [](tagGV_DISPINFO* request, LPARAM self) {
                auto& grid = *reinterpret_cast<KeepingGrid*>(self);
                const CGridCellBase* kinds[] = {&grid.check, &grid.combo, &grid.number, &grid.date};
                request->kind = request->item.row ? kinds[request->item.col] : nullptr;
                return 1;
            },
            reinterpret_cast<LPARAM>(this));
    }
    BOOL SetItemText(int row, int col, const char* text) override {
        return written.AppendFormat("%d,%d=%s;", GetDataCell(row, col).row, GetDataCell(row, col).col, text), TRUE;
    }
    void StoreVirtualCheck(int row, int col, bool checked) override { SetItemText(row, col, checked ? "on" : "off"); }

    CGridCellCheck check;
    CGridCellCombo combo;
    CGridCellNumeric number;
    CGridCellDateTime date;
    CString written;
};

TEST_F(Grid, VirtualCellsOfEachKindAreEditedByKeysAfterSortAndMove) {
    KeepingGrid grid;
    CStringArray options;
    options.Add("buy");
    grid.combo.SetOptions(options);
    grid.date.SetTime(CTime(2020, 2, 3, 0, 0, 0));
    Show(grid);
    grid.SetFocus();
    hand::Key(VK_DOWN), hand::Key(VK_UP, hand::c_alt), hand::Type(" ");
    hand::Key(VK_RIGHT, MK_CONTROL | MK_SHIFT), hand::Key(VK_LEFT);
    hand::Key(VK_F2), hand::Key(VK_DOWN), hand::Key(VK_RETURN);
    hand::Key(VK_END), hand::Key(VK_F2), hand::Key(VK_RETURN);
    hand::Key(VK_LEFT), hand::Type("4x2"), hand::Key(VK_RETURN);
    EXPECT_EQ(grid.written, "100000,0=on;100000,1=buy;100000,3=2020-02-03;100000,2=42;");
}

TEST_F(Grid, TableIsSortedRearrangedAndLeftByKeys) {
    CQXGridTable table(4, 2, 1, 0), next;
    Show(table), Show(next, 350);
    Fill(table, {"2", "3", "1"});
    table.SetHeaderSort(TRUE), table.EnableDragAndDrop(TRUE), table.SetFocus();
    hand::Key(VK_DOWN), hand::Key(VK_UP, hand::c_alt);
    EXPECT_EQ(Shown(table), "1;2;3;");
    for (int step = 0; step < 3; ++step)
        hand::Key(VK_DOWN, MK_CONTROL | MK_SHIFT);
    EXPECT_EQ(Shown(table), "2;3;1;");
    hand::Key(VK_RIGHT, MK_CONTROL | MK_SHIFT);
    EXPECT_EQ(table.GetFocusCell(), CCellID(3, 1));
    EXPECT_EQ(table.GetItemText(3, 1), "1");
    hand::Key(VK_TAB, MK_CONTROL);
    EXPECT_EQ(::GetFocus(), next.m_hWnd);
}

TEST_F(Grid, AClickOnTheHeaderSortsFiguresByValueWhateverStandsAmongThem) {
    CQXGridTable table(11, 1, 1, 0);
    Show(table);
    Fill(table, {"10", " -", "9", "", "1.2万", "-3.5", "停牌", "9,800.00", " -", "100%"});
    table.SetHeaderSort(TRUE);
    hand::Click(table, Middle(table, 0, 0));
    EXPECT_EQ(Shown(table), "; -; -;停牌;-3.5;9;10;100%;9,800.00;1.2万;");
    hand::Click(table, Middle(table, 0, 0));
    EXPECT_EQ(Shown(table), "1.2万;9,800.00;100%;10;9;-3.5;停牌; -; -;;");
}

TEST_F(Grid, UprightTextStandsWholeInItsCell) {
    for (const int escapement : {900, -900}) {
        CGridCtrl grid(2, 1, 1, 0);
        Show(grid);
        grid.SetRowHeight(1, 60);
        LOGFONT upright = *grid.GetItemFont(1, 0);
        upright.lfEscapement = upright.lfOrientation = escapement;
        grid.SetItemFont(1, 0, &upright);
        grid.SetItemText(1, 0, "国国国国");
        grid.Invalidate();
        CRect cell;
        grid.GetCellRect(1, 0, &cell);
        int top = cell.bottom, bottom = cell.top;
        cell.DeflateRect(4, 4);
        const gdi::PixelsPtr picture = hand::Picture(grid);
        const uint32_t ground = picture->Row(cell.top)[cell.right - 1];
        for (int y = cell.top; y < cell.bottom; ++y) {
            const uint32_t* row = picture->Row(y);
            if (std::count(row + cell.left, row + cell.right, ground) < cell.Width()) {
                top = min(top, y);
                bottom = y;
            }
        }
        EXPECT_GE(bottom - top, 40) << escapement;
    }
}

TEST_F(Grid, MovedTextLeavesOnlyTheCellsThatArrived) {
    CGridCtrl from(3, 1, 1, 0), to(2, 2, 1, 0);
    Show(from), Show(to, 350);
    Fill(from, {"1,234", "stays"});
    from.EnableDragAndDrop(TRUE), to.EnableDragAndDrop(TRUE);
    from.SetSelectedRange(1, 0, 2, 0);
    hand::Drag(from, Middle(from, 1, 0), Middle(to, 1, 0) + CSize(350, 0));
    EXPECT_EQ(Shown(to), "1,234;");
    EXPECT_EQ(Shown(from), ";stays;");
}

TEST_F(Grid, FileComesBackIntoANarrowerGridAndPrints) {
    const std::string file = testing::TempDir() + "grid" + std::to_string(getpid());
    ASSERT_TRUE(files::Write(file, "a|b|c\r\n億|2|3\r\n"));
    CGridCtrl grid(2, 2, 1, 0);
    Show(grid);
    ASSERT_TRUE(grid.Load(file.c_str(), '|'));
    ASSERT_TRUE(grid.Save(file.c_str(), ';'));
    EXPECT_EQ(files::Read(file), "a;b;c\r\n億;2;3\r\n");
    grid.SetColumnWidth(0, 600);
    CPrintDialog printer;
    printer.m_choice.file = file;
    ASSERT_TRUE(printer.GetDefaults());
    grid.Print(&printer);
    DeleteDC(printer.GetPrinterDC());
    EXPECT_TRUE(files::Read(file).starts_with("%PDF"));
    files::Delete(file);
}

TEST_F(Grid, FilterFollowsItsRowsThroughSortAndMove) {
    CQXGridTable table(5, 2, 1, 0);
    Show(table);
    Fill(table, {" 1000.00", " 9.95", "+9.10", "-3"});
    EXPECT_EQ(table.FilterCol(0, 2, "9.5", -1, "", 1), 2);
    table.SortItems(0, TRUE);
    EXPECT_EQ(Shown(table), " 9.95; 1000.00;");
    table.MoveRowTo(1, -1);
    table.OnCancelColFilter();
    EXPECT_EQ(Shown(table), "+9.10; 9.95; 1000.00;-3;");
    EXPECT_TRUE(CQXGridTable::IsStringMatch("工商银行", "*银?*"));
    EXPECT_FALSE(CQXGridTable::IsStringMatch("abcd", "abc"));
    table.EnableDragAndDrop(TRUE);
    hand::Drag(table, Middle(table, 0, 0), Middle(table, 0, 1) + CSize(10, 0));
    EXPECT_EQ(table.GetItemText(1, 1), "+9.10");
}

TEST_F(Grid, ASignIsTypedInTheFilterDialog) {
    CQXGridTable table(4, 1, 1, 0);
    Show(table);
    Fill(table, {"8", "9", "10"});
    hand::Click(table, Middle(table, 1, 0));
    hand::Meanwhile([] {
        hand::Key(VK_DOWN), hand::Key(VK_RETURN);
        hand::Type(">"), hand::Key(VK_TAB), hand::Type("8.5"), hand::Key(VK_RETURN);
    });
    hand::Key(VK_APPS);
    EXPECT_EQ(Shown(table), "9;10;");
}

TEST_F(Grid, ALinkOpensWithItsScheme) {
    CGridCtrl grid(2, 1, 1, 0);
    grid.SetCellType(1, 0, RUNTIME_CLASS(CGridURLCell));
    Show(grid);
    grid.SetColumnWidth(0, 300);
    for (const auto& [word, address] :
         {std::pair("www.a.cn", "http://www.a.cn"), {"ftp.a.cn", "ftp://ftp.a.cn"}, {"https://a.cn", "https://a.cn"}}) {
        grid.SetItemText(1, 0, CString("go to ") + word);
        hand::Settle();
        auto* cell = static_cast<CGridURLCell*>(grid.GetCell(1, 0));
        CString url;
        EXPECT_FALSE(cell->GetUrlAtPoint({5, 5}, url));
        EXPECT_TRUE(cell->GetUrlAtPoint({cell->GetTextExtent(cell->GetText()).cx - 5, 5}, url));
        EXPECT_EQ(url, address);
    }
}

TEST_F(Grid, ADoubleClickFitsWhatIsSeenBesideTheHidden) {
    for (const int side : {-1, 1}) {
        CGridCtrl grid(4, 4, 1, 1);
        Show(grid);
        const int width = grid.GetColumnWidth(1), height = grid.GetRowHeight(1);
        grid.SetColumnWidth(1, 2 * width), grid.SetRowHeight(1, 2 * height);
        grid.SetColumnWidth(2, 0), grid.SetRowHeight(2, 0);
        hand::DoubleClick(grid, {3 * width + side, 5});
        hand::DoubleClick(grid, {5, 3 * height + side});
        EXPECT_LT(grid.GetColumnWidth(1), 2 * width) << side;
        EXPECT_LT(grid.GetRowHeight(1), 2 * height) << side;
        EXPECT_EQ(grid.GetColumnWidth(2) + grid.GetRowHeight(2), 0) << side;
    }
}

TEST_F(Grid, QuoteNumbersAreWrittenOnce) {
    CQXGridCtrl grid(2, 1, 1, 0);
    EXPECT_EQ(grid.UpdateCellText(1, 0, -50, 0, 100, 2, 0x600 << 16), 0);
    EXPECT_EQ(grid.GetItemText(1, 0), "-0.50%");
    EXPECT_EQ(grid.UpdateCellText(1, 0, -50, 0, 100, 2, 0x600 << 16), -2);
}

}  // namespace
