/*
 * Works a report control as a user would and compares pixels, clipboard text, files and
 * notifications with what is expected. The fixture puts a control with three columns into a parent
 * that records its messages; tests then change it through its own calls or simulated input.
 * Helpers that look at the screen settle the window first, so that a change is laid out and
 * painted before it is measured. Expected row positions derive from the header height, measured
 * when the fixture is built.
 */
#include <algorithm>
#include <cmath>

#include "controls/ReportCharts.h"
#include "controls/VadevOvavur.h"
#include "controls/report/Painter.h"
#include "controls/small/Common.h"
#include "controls/tests/Host.h"
#include "platform/mfc/PrintDialog.h"
#include "platform/system/Files.h"

namespace {

constexpr COLORREF c_red = RGB(255, 0, 0), c_green = RGB(0, 255, 0), c_blue = RGB(0, 0, 255), c_black = 0;
constexpr char c_longText[] = "较长的备注在选中的一行里换行，完整地显示出来";

// Turns the two notifications into one text, so that tests check their order and number along with
// their content. A double click on row 1 of the first subform of control 7 adds "dbl7:0,1,grid ";
// a null lParam leaves just "sel7 ".
struct Listener : CWnd {
    LRESULT WindowProc(UINT message, WPARAM id, LPARAM lParam) override {
        if (message != WM_ZR_SELCHANGED && message != WM_ZR_ROWDBLCLK)
            return CWnd::WindowProc(message, id, lParam);
        heard.AppendFormat("%s%d", message == WM_ZR_SELCHANGED ? "sel" : "dbl", id);
        if (const auto* info = reinterpret_cast<SELECTED_INFO*>(lParam))
            heard.AppendFormat(":%d,%d,%s", info->nSubFormIndex, info->nRowIndex, info->pDataGrid ? "grid" : "null");
        heard += ' ';
        return 0;
    }
    CString heard;
};

using Picture = std::vector<COLORREF>;

struct Report : Host {
    Report() {
        parent.Create(AfxRegisterWndClass(0), "", c_child, CRect(0, 0, 700, 400), &window, 1);
        report.CreateControl(7, &parent, CRect(0, 0, 600, 390));
        GRID_COLUMN columns[] = {{"名称"}, {"盈亏"}, {"备注"}};
        columns[1].pfnLessThan = _NumberLessThan;
        columns[2].nLayoutType = COLUMN_PROPORTIONAL, columns[2].nScale = 25;
        report.InitColumns(columns, 3);
        hand::Settle();
        // The inner view starts right below the header, so its top is the header's height. The
        // layout must be settled before this is read, since click points and expected edges are
        // computed from it.
        headerHeight = controls::RectInParent(View()).top;
        rowHeight = headerHeight - 1;
    }
    ~Report() override { files::Delete(file); }

    CWnd& View() { return *CWnd::FromHandle(FindWindowEx(report, nullptr, nullptr, "Inner Grid")); }
    CSize ViewSize() { return hand::Settle(), controls::ClientRectOf(View()).Size(); }
    // Rows are counted on the unscrolled screen and run on into a subform whose title is hidden:
    // with one main row, At(2) is row 1 of the first subform. The default x lies in the first
    // column, 150 in the second.
    CPoint At(int row, int x = 50) { return {x, row * rowHeight + 3}; }
    COLORREF Pixel(CPoint point) { return hand::Settle(), hand::PixelAt(View(), point); }
    // The settings are handed over as a whole, so a change starts from a copy of the current ones
    // and leaves the other fields as they were.
    void Set(const std::function<void(REPORT_GLOBALINFO&)>& change) {
        REPORT_GLOBALINFO info = report.GetGlobalInfo();
        change(info);
        report.SetGlobalInfo(&info);
        hand::Settle();
    }
    void Add(std::initializer_list<const char*> numbers, int sub = c_mainGrid) {
        for (const char* number : numbers) {
            CDataGridRow row;
            row.InsertCell(1, number);
            report.PushRow(row, sub);
        }
        hand::Settle();
    }
    std::string Numbers(int sub = c_mainGrid) {
        std::string texts;
        for (int row = 0; row < report.GetRowCount(sub); ++row)
            texts += report.GetRow(row, sub)->GetCell("盈亏")->GetText().Str() + " ";
        return texts;
    }
    static Picture Shown(CWnd& of) {
        hand::Settle();
        const gdi::PixelsPtr pixels = hand::Picture(of);
        Picture picture;
        for (int y = 0; y < pixels->Height(); ++y)
            std::transform(pixels->Row(y), pixels->Row(y) + pixels->Width(), std::back_inserter(picture),
                           gdi::ColorFromPixel);
        return picture;
    }
    int Count(COLORREF color) { return static_cast<int>(std::ranges::count(Shown(View()), color)); }
    // Relies on Shown listing pixels row by row, so that entry i lies at (i % width, i / width).
    // Right and bottom are one past the last match: a lone pixel at (3, 4) gives (3, 4, 4, 5). A
    // colour that does not occur leaves the rectangle empty.
    CRect BoundsOf(COLORREF color) {
        const Picture picture = Shown(View());
        const int width = ViewSize().cx;
        CRect bounds;
        for (int i = 0; i < std::ssize(picture); ++i) {
            if (picture[i] == color)
                bounds |= CRect(CPoint(i % width, i / width), CSize(1, 1));
        }
        return bounds;
    }
    // The report holds a clone, so a later change to the form shows only after another push, or
    // when made on the report's own object from GetSubForm.
    void ShowOnly(CSubForm& form) {
        form.EnableTitleVisible(FALSE);
        report.ClearSubForms();
        report.PushSubForm(form);
    }
    // Gathers what is awkward to draw or store: markup characters, a line break, a cell at index 7
    // beside three columns, negative values and a black series on the second axis. The colour,
    // file and printing tests share it.
    void AddEveryKind() {
        CDataGrid grid;
        const char* texts[] = {"联通", "<\"a'&#x", "x\r\ny"};
        grid.PushRows(texts, 1, 3);
        grid.GetRow(0)->GetCell(0)->SetFontColor(c_red), grid.GetRow(0)->GetCell(1)->SetBgColor(c_blue);
        grid.GetRow(0)->InsertCell(7, "beyond");
        grid.SetBgColor(c_green, c_green), grid.SetTitleLineColor(c_red);
        CBarChart3D bars;
        bars.SetViewDeep(5), bars.SetMaxMinValue(5, -5), bars.PushBar("a", 3), bars.PushBar("b", -2);
        CCurveChart curve;
        curve.SetCurveMode(CURVE_MODE_MAX_AREA), curve.EnableAverageLine(TRUE), curve.InsertComment(50, "c");
        curve.InsertPoint(10, 80), curve.InsertPoint(90, 0.5);
        CComplexCurveChart series;
        series.Enable2CoorMode(TRUE), series.SetAxisName("v", "w", ""), series.SetGridSection(2, 2);
        series.AddCurve({CURVE_TYPE_BARS, "d", {{20, 70}, {60, -30}}});
        series.AddCurve({CURVE_TYPE_LINE, "e", {{0, 0}, {100, -900}}}, TRUE, TRUE, c_black);
        report.PushSubForm(grid);
        for (CSubChart* chart : std::initializer_list<CSubChart*>{&bars, &curve, &series}) {
            chart->SetChartSize(400, 95), chart->EnableTitleVisible(FALSE);
            report.PushSubForm(*chart);
        }
    }

    const REPORT_GLOBALINFO usual;
    const CString file = testing::TempDir() + "report" + std::to_string(getpid());
    // Members are destroyed in reverse order, so the report goes before the parent window it lives
    // in.
    Listener parent;
    CVadevOvavur report;
    int headerHeight, rowHeight;
};

TEST_F(Report, ClicksSelectTellTheParentAndCopy) {
    CDataGrid grid;
    grid.EnableTitleVisible(FALSE);
    report.PushSubForm(grid);
    Add({"1"}), Add({"2", "3"}, 0);
    EXPECT_EQ(Pixel(At(1)), usual.clrCellBg) << "stripes start anew in each grid";
    EXPECT_EQ(Pixel(At(2)), usual.clrCellBgEx);

    // A message comes when the selection changes. The second click hits another cell of the row
    // already selected and adds nothing; the double click first selects, then reports itself.
    // At(9) lies below the rows and clears the selection, which is told with a null pointer;
    // At(11) finds nothing left to clear.
    hand::Click(View(), At(0));
    hand::Click(View(), At(0, 150));
    hand::DoubleClick(View(), At(2));
    EXPECT_EQ(Pixel(At(2)), usual.clrSelectedBgColor);
    EXPECT_EQ(Pixel(At(0)), usual.clrCellBg);
    hand::Click(View(), At(9));
    hand::Click(View(), At(11));
    EXPECT_EQ(parent.heard, "sel7:-1,0,null sel7:0,1,grid dbl7:0,1,grid sel7 ");

    // The key is arranged before the right click, because an open menu takes the input until it
    // closes. R copies the row, with its empty first and third cells around the bars; C copies the
    // clicked cell.
    for (const auto& [key, copied] : {std::pair('R', " | 2 | "), std::pair('C', "2")}) {
        hand::Meanwhile([key = key] { hand::Key(key); });
        hand::Click(View(), At(1, 150), MK_RBUTTON);
        hand::Settle();
        EXPECT_EQ(controls::ClipboardText(window), copied);
    }
}

// The first click sorts both grids downwards, the second turns the order round. Numbers are
// compared, not texts, so 10 ranks above 9, and "nan" takes the place between 9 and -1 that a zero
// would have. Sorting also drops the selection.
TEST_F(Report, HeaderSortsEveryGridDescendingFirst) {
    report.PushSubForm(CDataGrid());
    Add({"9", "nan", "10", "-1"}), Add({"1", "2"}, 0);
    report.SelectRow(1);
    hand::Click(report, {150, 8});
    EXPECT_EQ(Numbers() + Numbers(0), "10 9 nan -1 2 1 ");
    EXPECT_EQ(report.GetSelectedInfo().pRow, nullptr);
    EXPECT_EQ(hand::PixelAt(report, {190, headerHeight - 3}), usual.clrHeaderBgDark);
    hand::Click(report, {170, 8});
    EXPECT_EQ(Numbers(), "-1 nan 9 10 ");
    EXPECT_EQ(hand::PixelAt(report, {190, headerHeight - 2}), usual.clrHeaderBgDark);

    // With 99 on top, the column is no longer in ascending order, so the sort mark has to
    // disappear from the header.
    report.GetRow(0)->GetCell(1)->SetText("99");
    hand::Settle();
    EXPECT_EQ(hand::PixelAt(report, {190, headerHeight - 2}), usual.clrHeaderBgNormal);
}

// With automatic clearing off, index 1 stays selected when an insertion at -5 turns two rows into
// three. Two pops leave a single row, and the selection falls back to 0, the last index there is.
TEST_F(Report, SelectionThatStaysIsShownAtItsIndex) {
    Set([](auto& info) { info.bAutoClearSelected = FALSE; });
    Add({"1", "2"});
    report.SelectRow(1);
    hand::Settle();
    report.InsertRow(-5, *report.GetRow(0));
    EXPECT_EQ(Pixel(At(1)), usual.clrSelectedBgColor);
    EXPECT_EQ(Pixel(At(2)), usual.clrCellBg);
    report.PopRow(), report.PopRow();
    EXPECT_EQ(Pixel(At(0)), usual.clrSelectedBgColor);
    EXPECT_EQ(report.GetSelectedInfo().nRowIndex, 0);
}

// The selected row wraps its text, so the height of its coloured area shows whether a new text was
// measured. The lowest pixel line of a row is not coloured, hence rowHeight - 1.
TEST_F(Report, ChangedTextIsMeasuredAtOnce) {
    Add({"1"});
    report.SelectRow(0);
    EXPECT_EQ(BoundsOf(usual.clrSelectedBgColor).bottom, rowHeight - 1);
    report.GetRow(0)->InsertCell(0, c_longText);
    EXPECT_GT(BoundsOf(usual.clrSelectedBgColor).bottom, 2 * rowHeight);
    report.GetRow(0)->GetCell(0)->SetText("a");
    EXPECT_EQ(BoundsOf(usual.clrSelectedBgColor).bottom, rowHeight - 1);
}

TEST_F(Report, CopiesKnowNoReport) {
    Add({"1"});
    CDataGridRow copy = *report.GetRow(0), removed;
    EXPECT_EQ(report.GetRow(0)->GetCell(1)->GetHostReport(), &report);
    EXPECT_EQ(copy.GetCell(1)->GetHostReport(), nullptr);
    copy.InsertCell(1, "a\tb");
    EXPECT_EQ(copy.GetCellText(1), "a b");
    report.PushSubForm(CBarChart3D());
    report.PushRow(copy, 0);
    // Both removals must fail: subform 0 is a chart and has no rows, and the main grid has one
    // row, so index 1 is out of range. The pop still returns "1", so the push into the chart did
    // not end up in the main grid.
    EXPECT_FALSE(report.RemoveRow(0, 0, &removed) || report.RemoveRow(1, c_mainGrid, &removed));
    EXPECT_TRUE(report.PopRow(c_mainGrid, &removed));
    EXPECT_EQ(removed.GetCellText(1), "1");
    EXPECT_EQ(removed.GetDataGrid(), nullptr);
}

TEST_F(Report, DragOfAnEdgeGoesOnOutsideTheWindow) {
    Add({"1"});
    report.GetRow(0)->InsertCell(2, "x");
    report.GetRow(0)->GetCell(2)->SetBgColor(c_red);
    EXPECT_EQ(BoundsOf(c_red).right, 299);
    // The release at y = 395 lies below the control, which is 390 high, so the drag needs the
    // mouse capture and has to give it back. The edge follows the pointer to 400.
    hand::Drag(report, {301, 8}, {400, 395});
    EXPECT_EQ(GetCapture(), nullptr);
    EXPECT_EQ(BoundsOf(c_red).right, 399);
    report.MoveWindow(0, 0, 500, 300);
    EXPECT_EQ(BoundsOf(c_red).right, 399) << "it is fixed now";
    // The pointer leaves on the left, yet the first column keeps a minimum width: the red cell
    // starts at 150, that is 50 plus the 100 of the second column.
    hand::Drag(report, {99, 8}, {-20, 8});
    EXPECT_EQ(BoundsOf(c_red).left, 150);
}

TEST_F(Report, BarsComeWhenNeededAndReachTheEnd) {
    const CSize whole = ViewSize();
    CBarChart3D chart;
    chart.SetChartSize(whole.cx, whole.cy);
    ShowOnly(chart);
    EXPECT_EQ(ViewSize(), whole);
    // One pixel too much in width brings the horizontal bar. That bar takes height from the view,
    // the chart no longer fits there either, and the vertical bar follows.
    static_cast<CSubChart*>(report.GetSubForm(0))->SetChartSize(whole.cx + 1, whole.cy);
    EXPECT_LT(ViewSize().cy, whole.cy);
    EXPECT_LT(ViewSize().cx, whole.cx) << "the one bar calls for the other";
    report.ClearSubForms();
    EXPECT_EQ(ViewSize(), whole);

    for (int row = 0; row < 40; ++row)
        Add({"1"});
    hand::Click(View(), At(0));
    // One notch scrolls by 60 pixels, so the click at y = 1 hits pixel 61 of the content.
    hand::Wheel(View(), At(0), -120);
    hand::Click(View(), {20, 1});
    EXPECT_EQ(report.GetSelectedInfo().nRowIndex, 61 / rowHeight);
    report.SelectRow(39);
    EXPECT_EQ(BoundsOf(usual.clrSelectedBgColor).top, whole.cy - rowHeight);
    hand::Click(report, {595, 60});  // in the bar, above its thumb
    hand::Click(View(), {20, 1});
    // The view stood at the end, 40 rows less one view height. The click above the thumb goes back
    // by another view height, and the 1 is again the y of the click.
    EXPECT_EQ(report.GetSelectedInfo().nRowIndex, (40 * rowHeight - 2 * whole.cy + 1) / rowHeight);
}

TEST_F(Report, TwoColorsLeaveNothingElseAndNoTrace) {
    AddEveryKind();
    const Picture colored = Shown(report);
    for (const COLORREF front : {c_green, c_blue}) {
        Set([&](auto& info) { info.b2ColorMode = TRUE, info.clr2ColorModeFront = front, info.clr2COlorModeBg = 0; });
        // The background is 0, so a pixel may hold nothing but bits of the front colour; with
        // green in front, a trace of red or blue counts as a miss. Black series are expected in
        // the tint of a dark grey, as they would vanish on this background.
        EXPECT_EQ(std::ranges::count_if(Shown(report), [&](COLORREF color) { return color & ~front; }), 0);
        EXPECT_GT(Count(TintColor(RGB(64, 64, 64), front, 0)), 100) << "the black series";
    }
    Set([](auto& info) { info.b2ColorMode = FALSE; });
    EXPECT_TRUE(Shown(report) == colored);
}

TEST_F(Report, FileComesBackAsTheSameReport) {
    Add({"1"});
    AddEveryKind();
    const Picture shown = Shown(report);
    ASSERT_TRUE(report.ExportXml(file));
    const std::string written = files::Read(file);
    EXPECT_TRUE(written.starts_with("<VadevOvavur b2ColorMode=\"0\" bAutoClearSelected=\"1\" "));
    EXPECT_NE(written.find("\r\n            <Item lfXVal=\"90.0000000000\" lfYVal=\"0.5000000000\" />\r\n"),
              std::string::npos);

    report.ShowWindow(SW_HIDE);
    CVadevOvavur second;
    ASSERT_TRUE(second.ImportXml(file));
    // The window is created after the import, so reading a file must work without one. The first
    // report is hidden because the second takes the same place in the parent.
    second.CreateControl(8, &parent, CRect(0, 0, 600, 390));
    EXPECT_TRUE(Shown(second) == shown);
    EXPECT_EQ(second.GetRow(0, 0)->GetCellText(1), "<\"a'&#x");
    ASSERT_TRUE(second.ExportXml(file));
    EXPECT_TRUE(files::Read(file) == written);
    EXPECT_FALSE(second.ExportXml(file + "/below"));
}

TEST_F(Report, BadFilesChangeNothingAndBadValuesAreNotTaken) {
    Add({"1"});
    for (const char* bad : {"", "<R><MainGrid/></R>", "<R><ColumnSet/><MainGrid><Row>"}) {
        files::Write(file, bad);
        EXPECT_FALSE(report.ImportXml(file)) << bad;
        EXPECT_EQ(Numbers(), "1 ");
    }
    // With TRUE a file without a column set is accepted, and its rows replace those of the main
    // grid. The index "1x" is read as 1, and a DataGrid inside MainGrid does not become a subform.
    files::Write(file, "<R><MainGrid><Row><Cell Index='1x' m_strText='联通'/></Row><DataGrid/></MainGrid></R>");
    ASSERT_TRUE(report.ImportXml(file, TRUE));
    EXPECT_EQ(Numbers(), "联通 ");
    EXPECT_EQ(report.GetSubFormCount(), 0);

    // Gives the same attributes to a column and to three kinds of chart, imports that and returns
    // what an export makes of it. A result equal to the one for no attributes shows that the bad
    // values left the defaults in place.
    const auto reread = [&](const std::string& attributes) {
        std::string text = "<R><ColumnSet><Column " + attributes + "/></ColumnSet>";
        for (const char* chart : {"<BarChart3D ", "<CurveChart ", "<ComplexCurveChart "})
            text += chart + attributes + "/>";
        files::Write(file, text + "</R>");
        EXPECT_TRUE(report.ImportXml(file) && report.ExportXml(file));
        return files::Read(file);
    };
    EXPECT_EQ(reread("nWidth='2000000000' m_nChartWidth='900000' m_nChartHeight='0' m_nGridSection='0' "
                     "m_nVGridSection='99999999999' m_nPrecision='5000' m_nHPrecision='-1' m_nViewDeep='-1' "
                     "m_lfMaxValue='-7' m_lfHMinValue='nan' m_lfVMaxValueEx='inf' m_nDefColorIndex='6'"),
              reread(""));
}

TEST_F(Report, ShortFileDoesNotUnfoldToGigabytes) {
    const auto repeated = [](const char* element, int count) {
        std::string text;
        while (count-- > 0)
            text += element;
        return text;
    };
    // 70000 columns of 32767 pixels add up to 2,293,690,000, which is more than a 32-bit int
    // holds, though the file itself stays below two megabytes.
    files::Write(file, "<R><ColumnSet>" + repeated("<Column nWidth='32767'/>", 70000) + "</ColumnSet></R>");
    EXPECT_FALSE(report.ImportXml(file));

    // A clone copies the reference, so the 50 charts held by the report count into the same
    // variable.
    struct Counted : CCurveChart {
        explicit Counted(int& drawn) : drawn(drawn) {}
        CSubForm* Clone() const override { return new Counted(*this); }
        void DrawCacheBmp(HDC) override { ++drawn; }
        int& drawn;
    };
    int drawn = 0;
    for (int chart = 0; chart < 50; ++chart)
        report.PushSubForm(Counted(drawn));
    hand::Settle();
    EXPECT_EQ(drawn, 2) << "only those in view";
}

TEST_F(Report, ThumbAtItsEndShowsTheLastRowWhole) {
    Add({"1", "2", "3", "4", "5", "6", "7", "8", "9", "10", "11", "12", "13", "14", "15", "16", "17", "18"});
    CWnd& bar = *CWnd::FromHandle(FindWindowEx(report, nullptr, "ScrollBar", nullptr));
    // The row count goes from 19 to 26, so the content ends at varying distances from the view's
    // edge. The thumb gets no further than nMax + 1 - nPage; if a page down from there still moved
    // the picture, the end would be out of the thumb's reach.
    for (int more = 0; more < 8; ++more) {
        Add({"0"});
        SCROLLINFO info{sizeof info, SIF_ALL};
        ::GetScrollInfo(bar, SB_CTL, &info);
        report.SendMessage(WM_VSCROLL, MAKEWPARAM(SB_THUMBTRACK, info.nMax + 1 - info.nPage), LPARAM(bar.m_hWnd));
        const Picture atThumb = Shown(View());
        report.SendMessage(WM_VSCROLL, SB_PAGEDOWN, LPARAM(bar.m_hWnd));
        EXPECT_TRUE(Shown(View()) == atThumb) << more;
    }
}

TEST_F(Report, PrintsPagesAndLooksAsBefore) {
    for (int row = 0; row < 60; ++row)
        report.GetRowCount() ? report.PushRow(*report.GetRow(0)) : Add({"1"});
    AddEveryKind();
    report.SelectRow(30);
    const Picture shown = Shown(View());
    CPrintDialog printer;
    printer.m_choice.file = file.Str();
    // Supplies a printer context without showing a dialog; the caller has to delete it after
    // printing. The output is a PDF, whose page tree names the number of pages as "/Count 2".
    ASSERT_TRUE(printer.GetDefaults());
    EXPECT_TRUE(report.Print(&printer));
    DeleteDC(printer.GetPrinterDC());
    EXPECT_NE(files::Read(file).find("/Count 2"), std::string::npos);
    EXPECT_TRUE(Shown(View()) == shown);
}

TEST_F(Report, BarsStandOnZeroOrOnTheEndNearestToIt) {
    const int bottom = 300 - (headerHeight - 12) - 35, height = bottom - 30;
    // Turns a share of the plot's height into a pixel row, with 0 at the bottom and 1 at the top.
    // On a scale from -50 to 50, the value 20 reaches (20 + 50) / 100 = .7 and stands on zero at
    // .5. From -100 to 0 zero is the upper end, so -40 hangs from 1 down to .6.
    const auto row = [&](double part) { return bottom - 1 - part * height; };
    const struct {
        double maximum, minimum, value, top, foot;
    } cases[] = {{100, 0, 25, .25, 0},
                 {100, 50, 75, .5, 0},
                 {50, -50, 20, .7, .5},
                 {50, -50, -20, .5, .3},
                 {0, -100, -40, 1, .6}};
    CBarChart3D chart;
    chart.SetViewDeep(0), chart.SetGreenColor(0, c_green, 0, c_green), chart.SetRedColor(0, c_red, 0, c_red);
    for (const auto& [maximum, minimum, value, top, foot] : cases) {
        chart.SetMaxMinValue(maximum, minimum), chart.ClearBars(), chart.PushBar("", value);
        chart.PushBar("", maximum + 1), chart.PushBar("", NAN);
        ShowOnly(chart);
        const CRect bar = BoundsOf(value < 0 ? c_red : c_green);
        EXPECT_NEAR(bar.top, row(top), 1.5) << value;
        EXPECT_NEAR(bar.bottom - 1, row(foot), 1.5) << value;
        EXPECT_LT(bar.right, 200) << "the others are off the scale";
    }
}

TEST_F(Report, AreasSplitAtZeroAndStayInThePlot) {
    CCurveChart chart;
    chart.SetBgColor(c_blue), chart.SetAreaColor(c_green), chart.SetSignedAreaColor(c_red);
    chart.SetHistoryMaxColor(c_red), chart.SetMaxMinValue(4, 0, 4, -4), chart.SetCurveMode(CURVE_MODE_SIGNED_AREA);
    // The points come out of order. The line from (1, 2) to (3, -2) crosses zero at x = 2, the
    // middle of both scales, so green ends and red begins there; the NaN must not interrupt it.
    chart.InsertPoint(3, -2), chart.InsertPoint(1, 2), chart.InsertPoint(2, NAN);
    ShowOnly(chart);
    const CRect plot = BoundsOf(c_blue);
    const CPoint middle = plot.CenterPoint();
    EXPECT_NEAR(BoundsOf(c_green).right, middle.x, 5);
    EXPECT_NEAR(BoundsOf(c_green).bottom, middle.y, 2);
    EXPECT_NEAR(BoundsOf(c_red).left, middle.x, 5);
    EXPECT_NEAR(BoundsOf(c_red).top, middle.y, 2);

    chart.SetCurveMode(CURVE_MODE_MAX_AREA);
    ShowOnly(chart);
    // Red lies between the curve and its highest value so far: the triangle (1, 2), (3, 2), (3,
    // -2) covers 4 of the 4 * 8 units, one eighth of the plot.
    EXPECT_NEAR(Count(c_red) * 8.0 / (plot.Width() * plot.Height()), 1, 0.05);

    chart.InsertPoint(1e300, 1e300);
    ShowOnly(chart);
    EXPECT_NEAR(BoundsOf(c_green).right, plot.right, 1);
}

TEST_F(Report, SecondSeriesShowWithTheirAxisAndOnItsScale) {
    CComplexCurveChart plain;
    plain.SetGridColor(c_blue, c_black);
    ShowOnly(plain);
    auto& chart = *static_cast<CComplexCurveChart*>(report.GetSubForm(0));
    // The series belongs to the second axis, so nothing red shows until that axis is switched on.
    // Its points arrive as 70, 30 and are kept sorted by x.
    chart.AddCurve({CURVE_TYPE_BARS, "", {{70, -500}, {30, -250}}}, TRUE, TRUE, c_red);
    EXPECT_EQ(Count(c_red), 0);
    chart.Enable2CoorMode(TRUE);
    const CRect plot = BoundsOf(c_blue);
    EXPECT_NEAR(BoundsOf(c_red).bottom, plot.top + plot.Height() * 2 / 3, 2);
    SINGLE_CURVE copy;
    ASSERT_TRUE(chart.GetCurveCopy(copy, 0, TRUE));
    EXPECT_EQ(copy.points[0].x, 30);
    EXPECT_FALSE(chart.RemoveCurve(0) || chart.UpdateCurve(copy, 1, TRUE));
    chart.SetGridSection(0, 0);
    EXPECT_EQ(Count(c_blue), 0);
}

TEST_F(Report, HeightsGoByTextNotByLength) {
    CClientDC dc(&window);
    const report::Painter withFont(dc);
    CTextRangeCalcer calcer;
    const auto height = [&](const char* text, int width) {
        return calcer.CalcTextHeight(dc, text, CRect(0, 0, width, 0),
                                     BuildDrawTextFormat(DT_CALCRECT, ALIGN_LEFT, TEXT_MODE_WRAPPED));
    };
    const int one = height("abcd", 100);
    EXPECT_GE(height("a\n\nb", 100), 3 * one);
    EXPECT_GT(height(c_longText, 100), height(c_longText, 200));
    std::vector<CString> pieces;
    // Empty pieces are dropped and the tab separates too, which leaves a, 億 and b. In GBK the
    // second byte of 億 equals the code of '|', so the split must go by characters, not by bytes.
    EXPECT_EQ(SplitByChar("|a||億\tb", pieces, '|'), 3);
    EXPECT_EQ(pieces[1], "億");
}

// An eleventh pen removes nothing by itself; Trim does. Asking for pen 0 again does not renew it,
// so it goes as the oldest by creation while pen 1 stays. The cache owns its pens, so a handle
// obtained before a Trim may be dead after it.
TEST(ReportDrawing, CacheKeepsTheTenNewest) {
    CGdiObjCache cache;
    std::vector<HPEN> pens;
    for (COLORREF color = 0; color < 11; ++color)
        pens.push_back(cache.GetPen(color, PS_SOLID, 1));
    EXPECT_EQ(cache.GetPen(0, PS_SOLID, 1), pens[0]);
    cache.Trim();
    EXPECT_EQ(GetObjectType(pens[0]), 0u);
    EXPECT_EQ(cache.GetPen(1, PS_SOLID, 1), pens[1]);
}

}  // namespace
