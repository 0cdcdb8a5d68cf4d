// Scrolling a drawn table of 40 rows and 25 columns on screen.
#include <benchmark/benchmark.h>

#include "diagram/foundation/DrawTableBase.h"
#include "platform/display/Application.h"
#include "platform/mfc/Dc.h"

namespace {

// A table with one fixed row of headings, three fixed columns and the given number of data rows.
// The constructor sets up the columns, then the cells, then the texts, and last the visible
// rectangle.
class Report : public CDrawTableBase {
public:
    explicit Report(int rows) {
        SetRowHeight(24);
        SetColCount(25);
        SetFixRowCount(1);
        SetFixColCount(3);
        SetRowCount(1);
        for (int column = 0; column < 25; ++column) {
            // 25 columns of 72 give the 1800 of the rectangle below.
            const ColInfoStruct info{72, column};
            SetColInfo(column, &info);
            CreateCell("涨幅", 2, 10, ITEM_RIGHT, CELL_LINE_BOTTOM, 0, -1);
        }
        // One more than the data rows, since row 0 holds the headings; the loop therefore starts
        // at 1. Row 7, column 3 reads "7.03".
        CreateRowCell(rows + 1);
        for (int row = 1; row <= rows; ++row) {
            for (int column = 0; column < 25; ++column) {
                CString text;
                text.Format("%d.%02d", row, column);
                SetCellText(CPoint(column, row), 0, text, 8, 2, 0, 0, 0);
            }
        }
        // 41 rows of 24 pixels: the headings and 40 data rows.
        SetRect(CRect(0, 0, 1800, 41 * 24));
    }
};

void ScrollTable(benchmark::State& state) {
    // The argument is the number of data rows. As 100 and 10000 rows show the same visible part,
    // the two results tell whether drawing depends on the table's length.
    Report report(static_cast<int>(state.range(0)));
    CDC dc;
    dc.CreateCompatibleDC(nullptr);
    CBitmap picture;
    // A new memory DC holds a bitmap of a single pixel, so one of the table's size has to be
    // selected before drawing.
    picture.CreateBitmap(1800, 41 * 24, 1, 32, nullptr);
    dc.SelectObject(&picture);
    int position = 0;
    for (auto _ : state) {
        // Moves on by three and wraps round at the end: with a range of 100, 99 is followed by 2.
        report.IScrollNotify_SetPosition(position = (position + 3) % report.GetScrollRange(1), 1, 0);
        report.Draw(&dc);
    }
}
BENCHMARK(ScrollTable)->Arg(100)->Arg(10000)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    return display::RunApplication(argc, argv, [&] {
        benchmark::Initialize(&argc, argv);
        benchmark::RunSpecifiedBenchmarks();
        return 0;
    });
}
