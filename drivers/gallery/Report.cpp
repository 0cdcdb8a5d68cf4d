/*
 * Builds a sample report from computed figures, with four buttons beneath it to switch its
 * colours, print, save and open it. The page attaches itself to the window it is given, creates
 * the report control in it, and Fill then pushes the columns, rows, a nested grid and the charts.
 * The figures come from Gain, a wave on a rising line, so the contents do not change from run to
 * run. Button clicks come back through OnCommand and act on that same report control.
 */
#include "drivers/gallery/Report.h"

#include <cmath>

#include "controls/ReportCharts.h"
#include "controls/VadevOvavur.h"
#include "platform/mfc/FileDialog.h"

namespace {

constexpr UINT c_twoColors = 100, c_print = 101, c_save = 102, c_open = 103;

// For days 0 to 40 the result stays between about -11.4 and 61.7, inside the -25 to 75 that Bars
// and Curve set for their axis. Day 6 gives 30 * sin(1.5) + 6, about 35.9.
double Gain(int day) {
    return 30 * std::sin(day / 4.0) + day;
}

void AddColumns(CVadevOvavur& report) {
    GRID_COLUMN columns[] = {{"代码"}, {"名称"}, {"盈亏"}, {"备注"}};
    columns[2].nCellAlign = columns[2].nHeaderAlign = ALIGN_RIGHT;
    columns[2].pfnLessThan = _NumberLessThan;
    columns[3].nLayoutType = COLUMN_PROPORTIONAL;
    report.InitColumns(columns, std::size(columns));
}

// Red marks a gain and green a loss, told by the first character of the formatted text. Number 4
// takes Gain(20) * 9, which is "-78.91" and green, and since 4 % 3 is 1 it also gets the long
// note.
CDataGridRow Holding(int number) {
    CString code, name, gain;
    code.Format("6000%02d", number), name.Format("示例%d", number), gain.Format("%.2f", Gain(number * 5) * 9);
    CDataGridRow row;
    row.InsertCell(0, code), row.InsertCell(1, name), row.InsertCell(2, gain);
    row.GetCell(2)->SetFontColor(gain[0] == '-' ? RGB(0, 128, 0) : RGB(200, 0, 0));
    if (number % 3 == 1)
        row.InsertCell(3, "分三次买入，持有期间派息一次。选中这一行，较长的备注就会换行，完整地显示出来。");
    return row;
}

CBarChart3D Bars() {
    CBarChart3D chart;
    chart.SetTitle("每月盈亏"), chart.SetAxisName("月份", "盈亏"), chart.SetAxisUnit("", "万元");
    chart.SetMaxMinValue(75, -25);
    int month = 0;
    for (const char* name : {"一月", "二月", "三月", "四月", "五月"})
        chart.PushBar(name, Gain(++month * 6));
    return chart;
}

CCurveChart Curve(const char* title, eCurveMode mode) {
    CCurveChart chart;
    chart.SetTitle(title), chart.SetAxisName("交易日", "收益"), chart.SetAxisUnit("天", "%");
    chart.SetCurveMode(mode), chart.EnableAverageLine(mode == CURVE_MODE_POINTS);
    chart.SetMaxMinValue(40, 0, 75, -25), chart.SetPrecision(0, 2), chart.SetChartSize(520, 220);
    for (int day = 0; day <= 40; ++day)
        chart.InsertPoint(day, Gain(day));
    return chart;
}

CComplexCurveChart Series() {
    SINGLE_CURVE turnover{CURVE_TYPE_BARS, "成交额"}, own{CURVE_TYPE_LINE, "组合"}, index{CURVE_TYPE_LINE, "指数"};
    for (int day = 5; day < 100; day += 5) {
        turnover.points.push_back({1.0 * day, Gain(day) / 3 - 10});
        // day / 2 is an integer division: day 5 uses Gain(2) and day 15 uses Gain(7).
        own.points.push_back({1.0 * day, Gain(day / 2) * 6 - 200});
        index.points.push_back({1.0 * day, day * 8 - 700.0});
    }
    CComplexCurveChart chart;
    chart.SetTitle("组合与指数"), chart.SetAxisName("金额", "点数", "交易日"), chart.SetPrecision(0, 0, 0);
    chart.Enable2CoorMode(TRUE);
    chart.AddCurve(turnover), chart.AddCurve(own, TRUE), chart.AddCurve(index, TRUE, TRUE, RGB(0, 0, 0));
    return chart;
}

void Fill(CVadevOvavur& report) {
    AddColumns(report);
    CDataGrid closed;
    closed.SetTitle("已清仓");
    // Numbers 1 to 5 become rows of the report itself, 6 to 8 rows of the nested grid.
    for (int number = 1; number <= 8; ++number)
        number <= 5 ? report.PushRow(Holding(number)) : closed.PushRow(Holding(number));
    report.PushSubForm(closed);
    report.PushSubForm(Bars());
    report.PushSubForm(Curve("净值", CURVE_MODE_LINE));
    report.PushSubForm(Curve("盈亏区间", CURVE_MODE_SIGNED_AREA));
    report.PushSubForm(Curve("回撤", CURVE_MODE_MAX_AREA));
    report.PushSubForm(Curve("每笔交易", CURVE_MODE_POINTS));
    report.PushSubForm(Series());
}

// Lives as long as the page that it is put upon.
class CReportPage : public CWnd {
public:
    explicit CReportPage(HWND page) {
        SubclassWindow(page);
        CRect client;
        GetClientRect(&client);
        const int buttonTop = client.bottom - 30;
        m_report.CreateControl(1, this, CRect(5, 5, client.right - 5, buttonTop - 5));
        Fill(m_report);
        int index = 0;
        for (const char* text : {"双色", "打印", "保存", "打开"}) {
            CButton& button = m_buttons[index];
            // The identifier is c_twoColors plus the index, so the texts must stand in the order
            // of the constants.
            button.Create(text, WS_CHILD | WS_VISIBLE | WS_TABSTOP,
                          CRect(CPoint(5 + 100 * index, buttonTop), CSize(90, 24)), this, c_twoColors + index);
            button.SetFont(CFont::FromHandle(static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT))));
            ++index;
        }
    }

private:
    void PostNcDestroy() override { delete this; }

    // The whole WPARAM is compared. Its high word is the notification code, and BN_CLICKED is 0,
    // so a plain click equals the bare identifier.
    BOOL OnCommand(WPARAM id, LPARAM) override {
        if (id == c_twoColors)
            SwitchColors();
        else if (id == c_print)
            m_report.Print();
        else if (id == c_save || id == c_open)
            UseFile(id == c_open);
        return TRUE;
    }

    void SwitchColors() {
        // The settings are read, changed in one flag and written back, so the others keep their
        // values.
        REPORT_GLOBALINFO info = m_report.GetGlobalInfo();
        info.b2ColorMode = !info.b2ColorMode;
        m_report.SetGlobalInfo(&info);
    }

    void UseFile(bool open) {
        CFileDialog dialog(open, "xml", "report.xml", OFN_OVERWRITEPROMPT, "报表 (*.xml)|*.xml||", this);
        if (dialog.DoModal() != IDOK)
            return;
        if (!(open ? m_report.ImportXml(dialog.GetPathName()) : m_report.ExportXml(dialog.GetPathName())))
            MessageBox(open ? "无法打开报表。" : "无法保存报表。");
    }

    CVadevOvavur m_report;
    CButton m_buttons[4];
};

}  // namespace

void ReportPage(HWND page) {
    new CReportPage(page);
}
