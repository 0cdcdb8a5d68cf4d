/*
 * Shows two counts per trading day as lines over a range of dates. The base class runs the
 * requests and the drawing; here the range gets a second date picker for its start. Replies fill
 * m_days, and ShowDays derives the series, the labels, the Y axis and the dates in the pickers
 * from it, so a change to m_days has to be followed by ShowDays.
 */
#include "charts/analysis/market/DrawMarketAnalysis.h"

#include <algorithm>
#include <chrono>

#include "charts/Log.h"
#include "outside/sharedon/LastTradingDay.h"
#include "outside/sharedon/TimeHelper.h"

namespace {

// The top of the Y axis is a multiple of this: a maximum of 130 gives 200.
constexpr int c_yStep = 100;

// A day that the month before does not have runs on into the next: 31 March gives 3 March.
int MonthBefore(int date) {
    using namespace std::chrono;
    // Taking a month off a year_month passes the turn of the year: from January 2024 it gives
    // December 2023.
    const year_month before = year(date / 10000) / month(date / 100 % 100) - months(1);
    const year_month_day found(sys_days(before / 1) + days(date % 100 - 1));
    return int(found.year()) * 10000 + unsigned(found.month()) * 100 + unsigned(found.day());
}

}  // namespace

// The cancel function must match the request made in Request. False asks for an axis of points,
// not slots. ShowDays fills the two series by their index here.
CDrawMarketAnalysis::CDrawMarketAnalysis(Wrapper wrapper)
    : CDrawMarketAnalysisBase(std::move(wrapper), &IMarketAnalysisWrapper::cancelStrengthAnalysis, false) {
    m_series = {{"3日涨停数", c_red}, {"3日跌停数", c_green}};
}

int CDrawMarketAnalysis::Create(IDrawBaseParam* param) {
    // The base adds the picker of the last day first, so that one is number 0 at the right edge
    // and the start is number 1 to its left.
    CDrawMarketAnalysisBase::Create(param);
    m_start = MonthAgo();
    m_startPicker = &AddPicker(m_start);
    return 1;
}

int CDrawMarketAnalysis::MonthAgo() {
    const int date = MonthBefore(TimeHelper::getServerDate()), tradingDay = LastTradingDay(date);
    // Without a trading day found, shown by 0, the calendar day itself is the start.
    return tradingDay ? tradingDay : date;
}

// The range moves on as a whole, unless the user has picked its start.
void CDrawMarketAnalysis::ShowNewestDay(int date) {
    if (!m_isStartPicked)
        m_start = MonthAgo();
    CDrawMarketAnalysisBase::ShowNewestDay(date);
}

void CDrawMarketAnalysis::OnDateChanged(CDatePickerCtrl* picker, int date) {
    const bool isStart = picker == m_startPicker;
    // The start has to lie before the end. A pick that breaks this is dropped, and ShowDates puts
    // the pickers back to the dates in force.
    if (isStart ? date >= WantedDay() : date <= m_start)
        return ShowDates();
    if (!isStart)
        return CDrawMarketAnalysisBase::OnDateChanged(picker, date);
    // Set before ClearData, which ends in ShowDates and writes m_start into the picker.
    m_start = date;
    m_isStartPicked = true;
    ClearData();
    RequestData();
}

common::Result CDrawMarketAnalysis::Request(int id, IMarketAnalysisWrapper::CallBacker relay) {
    // A reversed range is not sent; the failed result makes RequestData give up the request id.
    if (WantedDay() < m_start)
        return {false};
    return m_wrapper->requestStrengthAnalysis(id, m_start * china::DATE_UNIT, WantedDay() * china::DATE_UNIT,
                                              std::move(relay));
}

void CDrawMarketAnalysis::ClearData() {
    m_days.clear();
    ShowDays();
}

void CDrawMarketAnalysis::ShowDays() {
    const size_t count = m_days.size(), third = count / 3;
    std::vector<chartlet::AxisLabel> labels(count);
    m_series[0].values.clear();
    m_series[1].values.clear();
    for (size_t i = 0; i < count; ++i) {
        const uint64_t date = m_days[i].time / china::DATE_UNIT;
        // At most four dates are written out, or they would run into each other: of 22 days
        // numbers 0, 7, 14 and 21. Hidden labels keep their text, as the tip under the cursor
        // shows it.
        const bool isNamed = i == 0 || i == third || i == 2 * third || i == count - 1;
        labels[i].kind = isNamed ? chartlet::AxisLabel::shown : chartlet::AxisLabel::hidden;
        labels[i].value = static_cast<double>(m_days[i].time);
        labels[i].text.Format("%04lld-%02lld-%02lld", date / 10000, date / 100 % 100, date % 100);
        m_series[0].values.push_back(m_days[i].threeDayLimitUpCount);
        m_series[1].values.push_back(m_days[i].threeDayLimitDownCount);
    }
    m_axis.SetXAsixByLabels(std::move(labels));
    FitYAxis(std::max<double>(m_series[0].GetMaxValue(), m_series[1].GetMaxValue()), c_yStep);
    ShowDates();
    Redraw();
}

// Of the days that are there. Today alone, after a failed history, is no range.
void CDrawMarketAnalysis::ShowDates() {
    const auto dateOf = [](const common::StrengthAnalysis& day) {
        return static_cast<int>(day.time / china::DATE_UNIT);
    };
    if (m_startPicker)
        m_startPicker->SetDate(m_days.size() > 1 ? dateOf(m_days.front()) : m_start);
    // Also moves m_date to the last day held, against which real-time points are judged as
    // expired.
    SetDate(m_days.empty() ? m_date : dateOf(m_days.back()));
}

void CDrawMarketAnalysis::onHistoryStrengthAnalysis(int id, const common::Result&,
                                                    const std::vector<common::StrengthAnalysis>& points) {
    g_logger.Debug("onHistoryStrengthAnalysis:id[%d],size[%lld]", id, points.size());
    // An empty reply leaves the days that are on show.
    if (points.empty())
        return;
    m_days = points;
    ShowDays();
}

void CDrawMarketAnalysis::onRealTimeStrengthAnalysis(int id, const common::Result&,
                                                     const common::StrengthAnalysis& point) {
    g_logger.Debug("onRealTimeStrengthAnalysis:id[%d],time[%lld]", id, point.time);
    const common::StrengthAnalysis last = m_days.empty() ? common::StrengthAnalysis() : m_days.back();
    // A repeated point is dropped here, which saves rebuilding the series and redrawing.
    if (point.time == last.time && point.threeDayLimitUpCount == last.threeDayLimitUpCount &&
        point.threeDayLimitDownCount == last.threeDayLimitDownCount) {
        g_logger.Debug("onRealTimeStrengthAnalysis：same data");
        return;
    }
    if (static_cast<int>(point.time / china::DATE_UNIT) < m_date) {
        g_logger.Debug("onRealTimeStrengthAnalysis:expired data,last data time[%lld]", m_date);
        return;
    }
    // A point of the last day replaces it, one of a later day is added: after 22 days up to
    // 20240329, another for 20240329 keeps the count at 22 and one for 20240401 makes it 23.
    if (!m_days.empty() && point.time / china::DATE_UNIT == last.time / china::DATE_UNIT)
        m_days.pop_back();
    m_days.push_back(point);
    ShowDays();
}

void CDrawMarketAnalysis::DrawLegend(CDC* dc) {
    CDrawMarketAnalysisBase::DrawLegend(dc);
    // Box 1 is the left one, so the gap runs from its right edge to the left edge of box 0.
    CRect between(PickerBox(1).right, PickerBox(1).top, PickerBox(0).left, PickerBox(0).bottom);
    dc->DrawText("至", &between, DT_CENTER | DT_VCENTER | DT_SINGLELINE);
}
