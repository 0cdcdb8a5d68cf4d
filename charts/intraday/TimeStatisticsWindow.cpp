/*
 * Shows the figures of a marked interval and lets its user move the ends. The chart hands over an
 * interval with SetTimeRange and its figures with FillValues; a changed picker instead goes
 * through SetInterval, Recalculate and LimitPickers, and Recalculate passes new figures to
 * FillValues and the new range back to the chart. If older bars are needed first, m_awaitsBars
 * stays set until TakeBars tries again. The turnover follows later, because the shares in
 * circulation come from a service.
 */
#include "charts/intraday/TimeStatisticsWindow.h"

#include "charts/data/Texts.h"
#include "charts/drawtools/DrawToolMgr.h"
#include "charts/kline/TechKLineMgr.h"
#include "helpers/text/Dates.h"
#include "helpers/text/ValueFormat.h"
#include "marketdata/ICodePropertyMng.h"
#include "platform/user/Resources.h"

namespace {

using Dlg = CTimeStatisticsWindow;
// One text for each id from c_firstValueId, 4049, to 4060. The loops count these ids up, so the
// ids must stay without gaps and the texts in FillValues in the same order.
constexpr int c_values = 12;
constexpr int c_turnoverPause = 60000;  // between two tries to get it

constexpr DialogItem c_items[] = {
    {DATETIMEPICK_CLASS, "", Dlg::c_startId, 7, 7, 96, 14, WS_TABSTOP},
    {"Static", "— —", -1, 105, 10, 28, 9, SS_CENTER},
    {DATETIMEPICK_CLASS, "", Dlg::c_endId, 135, 7, 96, 14, WS_TABSTOP},
    {"Button", "数据", -1, 7, 25, 224, 90, BS_GROUPBOX},
    item::Label("开盘：", 14, 38, 38),
    {"Static", "", 4049, 54, 38, 58, 9},
    item::Label("最高：", 14, 50, 38),
    {"Static", "", 4050, 54, 50, 58, 9},
    item::Label("最低：", 14, 62, 38),
    {"Static", "", 4051, 54, 62, 58, 9},
    item::Label("收盘：", 14, 74, 38),
    {"Static", "", 4052, 54, 74, 58, 9},
    item::Label("成交量：", 14, 86, 38),
    {"Static", "", 4053, 54, 86, 58, 9},
    {"Static", "成交额：", Dlg::c_amountLabelId, 14, 98, 38, 9},
    {"Static", "", 4054, 54, 98, 58, 9},
    item::Label("涨跌幅：", 122, 38, 46),
    {"Static", "", 4055, 170, 38, 56, 9},
    item::Label("振幅：", 122, 50, 46),
    {"Static", "", 4056, 170, 50, 56, 9},
    item::Label("涨跌：", 122, 62, 46),
    {"Static", "", 4057, 170, 62, 56, 9},
    item::Label("均价：", 122, 74, 46),
    {"Static", "", 4058, 170, 74, 56, 9},
    item::Label("加权均价：", 122, 86, 46),
    {"Static", "", 4059, 170, 86, 56, 9},
    {"Static", "换手率：", Dlg::c_turnoverLabelId, 122, 98, 46, 9},
    {"Static", "", 4060, 170, 98, 56, 9},
    {"Static", "", Dlg::c_countId, 7, 123, 120, 9},
    item::Button("关闭", IDCANCEL, 181, 120),
};
constexpr DialogTemplate c_template{"时段统计", 0, 0, 238, 140, WS_POPUP | WS_CAPTION | WS_SYSMENU, c_items};
const DialogResource c_resource(ThisModule(), Dlg::IDD, c_template);

// Takes a fraction, not a percentage: 0.0123 becomes "1.23%".
CString Percent(double fraction) {
    return FixedText(fraction * 100, 2) + "%";
}

}  // namespace

BEGIN_MESSAGE_MAP(CTimeStatisticsWindow, CPlainDialog)
ON_NOTIFY(DTN_DATETIMECHANGE, c_startId, OnStartChanged)
ON_NOTIFY(DTN_DATETIMECHANGE, c_endId, OnEndChanged)
ON_WM_CTLCOLOR()
END_MESSAGE_MAP()

CTimeStatisticsWindow::~CTimeStatisticsWindow() {
    // Destroyed here, while the pickers and this class's handlers still exist; the destructors of
    // the base classes run too late for that. A dialog that was never created has no handle to
    // destroy.
    if (GetSafeHwnd())
        DestroyWindow();
}

// The pickers get their windows here, so the dialog has to be created before SetTimeRange uses
// them.
void CTimeStatisticsWindow::DoDataExchange(CDataExchange* dx) {
    DDX_Control(dx, c_startId, m_startPicker);
    DDX_Control(dx, c_endId, m_endPicker);
}

// Closing only hides the window, so the same object can be shown again. OnOK ends here too, and
// AskForTurnover gives up once it finds the window hidden.
void CTimeStatisticsWindow::OnCancel() {
    m_chart.ClearMoveTip();
    ShowWindow(SW_HIDE);
}

void CTimeStatisticsWindow::SetTimeRange(const CTime& start, const CTime& end) {
    // Decided before SetInterval, which rounds by it. Minute bars from 09:30 to 10:00 of one day
    // show times; an interval over two days, or one whose start equals its end, shows dates.
    m_showsDates = m_chart.ShowsBars() && (TimeToDateInt(start) != TimeToDateInt(end) || start == end);
    SetInterval(start, end);
    const CString format =
        m_showsDates ? "yyyy" + ChartText(c_yearText) + "MM" + ChartText(c_monthText) + "dd" + ChartText(c_dayText)
                     : CString("HH:mm:ss");
    m_startPicker.SetFormat(format);
    m_endPicker.SetFormat(format);
    // A new interval ends the wait for bars of the previous one.
    m_awaitsBars = false;
    // The limits come before the times: those left from an earlier interval may not include the
    // new ones.
    LimitPickers();
    m_startPicker.SetTime(&m_start);
    m_endPicker.SetTime(&m_end);
}

// Who sees and picks dates means whole days.
void CTimeStatisticsWindow::SetInterval(const CTime& start, const CTime& end) {
    // With dates, the end at 23:59:59 takes in the minute bars of the last day, which midnight
    // would leave out. With times, both ends stay as given.
    m_start = m_showsDates ? CTime(start.GetYear(), start.GetMonth(), start.GetDay(), 0, 0, 0) : start;
    m_end = m_showsDates ? CTime(end.GetYear(), end.GetMonth(), end.GetDay(), 23, 59, 59) : end;
}

// No chart has bars of any time. A security that was long not traded may have older ones than others.
void CTimeStatisticsWindow::LimitPickers() {
    CDrawToolMgr* bars = m_chart.GetDrawTools();
    // The date is a number such as 20240305, taken apart below into 2024, 3 and 5. It is 0 without
    // drawing tools, and then the start has no lower limit.
    const long date = bars ? bars->OldestDateInReach() : 0;
    CTime oldest = m_chart.GetTimeByIndex(0);
    // Bars the chart already has may be older than that date, and they must remain open to choice.
    if (date)
        oldest = min(oldest, CTime(date / 10000, date / 100 % 100, date % 100, 0, 0, 0));
    // Each picker is bounded by the other's end, which is why both are limited anew after every
    // change.
    m_startPicker.SetRange(date ? &oldest : nullptr, &m_end);
    m_endPicker.SetRange(&m_start, nullptr);
}

void CTimeStatisticsWindow::OnStartChanged(NMHDR*, LRESULT*) {
    CTime time;
    // Without a valid time the picker goes back to the last start, and the figures stay.
    if (m_startPicker.GetTime(time) != GDT_VALID) {
        m_startPicker.SetTime(&m_start);
        return;
    }
    // The interval is stored first, since Recalculate and LimitPickers both read it from the
    // members.
    SetInterval(time, m_end);
    Recalculate();
    LimitPickers();
}

void CTimeStatisticsWindow::OnEndChanged(NMHDR*, LRESULT*) {
    CTime time;
    if (m_endPicker.GetTime(time) != GDT_VALID) {
        m_endPicker.SetTime(&m_end);
        return;
    }
    // The start passes through the rounding a second time, which leaves it as it was.
    SetInterval(m_start, time);
    Recalculate();
    LimitPickers();
}

void CTimeStatisticsWindow::TakeBars() {
    // Other bars do not change figures already shown; only an interval still waiting is
    // calculated. Recalculate decides afresh whether to go on waiting, so this may take several
    // rounds.
    if (m_awaitsBars)
        Recalculate();
}

// A day without trading begins the interval with the bar after it, and ends it with the bar before. Until the chart has
// all bars there are no figures: they would be those of a shorter interval.
void CTimeStatisticsWindow::Recalculate() {
    CDrawToolMgr* bars = m_chart.GetDrawTools();
    const ChartData* data = m_chart.GetChartData();
    const bool hasOldestOfAll = data && data->first == 0;
    // HasBarsSince comes last and is asked only if the interval begins before the first bar at
    // hand and older ones may exist. A reversed interval does not wait: it is cleared below.
    m_awaitsBars = bars && !hasOldestOfAll && m_start <= m_end && m_start < m_chart.GetTimeByIndex(0) &&
                   !bars->HasBarsSince(m_start);
    if (m_awaitsBars) {
        ClearValues();
        // ClearValues has just written that there are no data, which is not yet known here, so the
        // text is removed after it.
        SetDlgItemText(c_countId, "");
        return;
    }
    // Without points this is -1, which also holds first and last below 0.
    const int newest = m_chart.Kind().CountPoints(m_chart) - 1;
    const int first = min(m_chart.TimeToIndex(m_start), newest);
    int last = min(m_chart.TimeToIndex(m_end), newest);
    // TimeToIndex finds the bar at or after a time, which for the end may be one too far. With
    // bars on Friday, 1 March, and Monday, 4 March, an end on Sunday finds Monday's and steps back
    // to Friday's.
    while (m_chart.ShowsBars() && last >= 0 && m_chart.GetTimeByIndex(last) > m_end)
        --last;
    IntervalStatistics values;
    if (m_end < m_start || !m_chart.CalcIntervalStatistics(first, last, values))
        return ClearValues();
    FillValues(values);
    m_chart.SetIntervalRange(first, last);
}

void CTimeStatisticsWindow::ClearValues() {
    // The turnover belongs to the volume of figures that are no longer shown.
    m_turnover.Stop();
    for (int i = 0; i < c_values; ++i)
        SetDlgItemText(c_firstValueId + i, "");
    SetDlgItemText(c_countId, ChartText(c_noDataText));
    m_chart.ClearMoveTip();
}

void CTimeStatisticsWindow::FillValues(const IntervalStatistics& values) {
    const common::CodeProperty& code = *m_chart.GetCodeProperty();
    const bool indexMinutes = !m_chart.ShowsBars() && code.code.type == common::TYPE_INDEX;
    const auto price = [&](double value) { return FixedText(value, code.decimals); };
    // Sum sets no averages for adjusted prices; a value not above 0 appears as a dash.
    const auto average = [&](double value) { return indexMinutes || value <= 0 ? CString("-") : price(value); };
    // Set before the texts, because a changed text may repaint its control at once and OnCtlColor
    // then reads the direction.
    m_nDirection = values.change > 0 ? 1 : values.change < 0 ? -1 : 0;
    const CString texts[c_values] = {price(values.open),
                                     price(values.high),
                                     price(values.low),
                                     price(values.close),
                                     FormatLots(values.volume, code.lotSize),
                                     FormatBigNumber(values.amount),
                                     Percent(values.changeRatio),
                                     Percent(values.amplitude),
                                     price(values.change),
                                     average(values.meanOfBars),
                                     average(values.average),
                                     CString("-")};
    for (int i = 0; i < c_values; ++i)
        SetDlgItemText(c_firstValueId + i, texts[i]);
    for (const int id : {c_amountLabelId, c_amountId, c_turnoverLabelId, c_turnoverId})
        GetDlgItem(id)->ShowWindow(indexMinutes ? SW_HIDE : SW_SHOW);
    CString count = ChartText(c_countOfRowsText);
    count.Replace("%d", std::to_string(values.bars).c_str());
    SetDlgItemText(c_countId, count);
    // Stored before the refresher starts, since the turnover is this volume divided by the shares.
    m_volume = values.volume;
    m_turnover.Stop();
    m_turnover.Start(0, c_turnoverPause);
}

// How many shares are in circulation is known to a service: the other figures do not wait for it.
void CTimeStatisticsWindow::AskForTurnover() {
    if (!IsWindowVisible())
        return m_turnover.Stop();
    // The outer function only asks the service, with its own copy of the code; the one it returns
    // writes to the window. Without an answer or a number of shares it returns nothing: the dash
    // remains, and the refresher tries again after the pause.
    m_turnover.Run([this, code = m_chart.GetCodeProperty()->code]() -> CRefresher::Show {
        common::DepthData depth;
        if (!ICodePropertyMng::instance()->getDepthData(code, depth).ok || depth.float_shares <= 0)
            return {};
        return [this, shares = depth.float_shares] {
            // A volume of 1,500,000 with 300,000,000 shares gives 0.005, shown as "0.50%". Only
            // this success ends the tries.
            SetDlgItemText(c_turnoverId, Percent(m_volume / shares));
            m_turnover.Stop();
        };
    });
}

// The chart's colour for no change is meant for its dark ground: here it is that of any text.
HBRUSH CTimeStatisticsWindow::OnCtlColor(CDC* dc, CWnd* control, UINT kind) {
    // The base class comes first, as it sets the default colours; the text colour set afterwards
    // prevails.
    const HBRUSH brush = CDialog::OnCtlColor(dc, control, kind);
    if (m_nDirection && control && control->GetDlgCtrlID() == c_changeRatioId)
        dc->SetTextColor(ChartColor(m_nDirection > 0 ? CHART_RISE : CHART_FALL).color);
    return brush;
}
