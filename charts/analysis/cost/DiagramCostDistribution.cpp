/*
 * Keeps the cost distribution pane in step with the K-line chart and the server. The pane asks to
 * be bound by a layout notification; the period and the scale then come in by notification or
 * direct call. UpdateDistribution copies the chart's bars up to the one under the mouse, Request
 * asks the server about the last of them, and onHistoryCostDistribution stores the answer for
 * drawing. m_asked describes the current question, so that the same one is not sent again;
 * emptying it allows a repeat.
 */
#include "charts/analysis/cost/DiagramCostDistribution.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "charts/analysis/Resources.h"
#include "charts/analysis/cost/DialogCostSet.h"
#include "charts/data/KLineData.h"
#include "config/FindSettings.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/LastTradingDay.h"
#include "outside/sharedon/TimeHelper.h"

namespace {

// Three modes and, as the last spot, the settings. The step leaves two pixels between icons 16
// wide.
constexpr int c_hotSpots = 4, c_settingsSpot = 3, c_spotStep = 18;

int ServerPeriod(short period) {
    // The position in this array is the number sent to the server, so the order must not change: a
    // minute is 0 and a day is 5. Other periods give -1.
    constexpr short c_periods[] = {PERIOD_MINUTE1, PERIOD_MINUTE5, PERIOD_MINUTE15, PERIOD_MINUTE30, PERIOD_MINUTE60,
                                   PERIOD_DAY,     PERIOD_WEEK,    PERIOD_MONTH,    PERIOD_YEAR,     PERIOD_MINUTE120};
    const auto found = std::ranges::find(c_periods, period);
    return found == std::end(c_periods) ? -1 : static_cast<int>(found - c_periods);
}

int DateOf(const common::KlineBar& bar) {
    return static_cast<int>(bar.time / china::DATE_UNIT);
}

// The last trading day of the bar before this one, or today.
int LastDayBefore(const common::KlineBar* next) {
    const long end = next ? TimeHelper::getDayBeforeServerTime(DateOf(*next), 1) : TimeHelper::getServerDate();
    return LastTradingDay(static_cast<int>(end));
}

}  // namespace

// A settings object that is passed in takes precedence over the one looked up. The feed gets this
// pane as the receiver of its answers.
CDiagramCostDistribution::CDiagramCostDistribution(std::shared_ptr<IQuoteWrapper> quotes, IQXCostData* stored)
    : m_stored(stored ? stored : FindSettings(&IQXInterfaceMng::GetCostData)),
      m_feed(*this, nullptr, std::move(quotes)) {
    // The image size matches the rectangles of HotSpot, so a click hits what is drawn.
    LoadImageStrip(m_icons, 3058, {16, 17}, 0x808000);
}

BOOL CDiagramCostDistribution::SetRect(CRect rect) {
    m_rect = rect;
    return TRUE;
}

void CDiagramCostDistribution::SetCodeProperty(const common::CodeProperty* code) {
    // The same code again keeps the bars and the reply, so repeated calls do not make the pane
    // flicker. For a new one the request is given up first, as its answer would belong to the
    // former code.
    if (!code || code->code.code.empty() || code->code == m_codeProperty.code)
        return;
    m_codeProperty = *code;
    CancelRequest();
    m_reply = {};
    m_bars.clear();
    Redraw();
}

// The chart may not have been there when the diagram was first shown.
int CDiagramCostDistribution::GetRequestData(IRequestCollector*, const common::CodeProperty* code, BOOL) {
    SetCodeProperty(code);
    BindToChart();
    return 0;
}

// Leaving the page tells this alone.
void CDiagramCostDistribution::SetVisible(BOOL visible) {
    CDrawBase::SetVisible(visible);
    // This also empties m_asked, so the question is put again once the pane is shown.
    if (!visible)
        CancelRequest();
}

void CDiagramCostDistribution::OnVisibleChanged(BOOL visible) {
    m_bVisible = visible;
    if (visible)
        BindToChart();
    Redraw();
}

void CDiagramCostDistribution::BindToChart() {
    CDrawBaseParam param;
    // The value under this key is the pane's own id.
    param.SetInt("mouse_time", GetDiagramId());
    if (m_pRegionNode)
        m_pRegionNode->SendLayoutNotify(LAYOUT_COST_BIND, &param);
}

void CDiagramCostDistribution::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    if (param && id == LAYOUT_COST_PERIOD)
        SetPeriodType(param->GetInt("period_type", 0));
    if (param && id == LAYOUT_COST_SCALE) {
        // A missing key reads as 0. With a unit value of 0 the scale counts as unknown, and
        // nothing is plotted or requested.
        const auto figure = [&](const char* key) { return static_cast<float>(param->GetDouble(key, 0)); };
        SetPriceScale(param->GetInt("bottom_pos", 0), figure("min_price"), figure("max_price"), figure("unit_value"));
    }
}

void CDiagramCostDistribution::SetPriceScale(int bottom, float minimum, float maximum, float perPixel) {
    const CostScale scale{bottom, minimum, maximum, perPixel};
    // Stores the new scale and compares the former one with it in a single step, so an unchanged
    // scale causes no drawing.
    if (std::exchange(m_scale, scale) != scale && m_bVisible)
        Redraw();
}

// The chart calls this after each of its drawings, so only a change may ask for another one.
void CDiagramCostDistribution::UpdateDistribution() {
    if (!m_bVisible || !m_chartBars)
        return;
    const CKLineData::Bars& bars = m_chartBars->GetBars();
    // When no bar has the mouse's time, the search ends behind the last bar and all of them are
    // taken.
    const auto chosen = std::ranges::find(bars, m_mouseTime, &common::KlineBar::time);
    // A short mark of the bars, instead of comparing them one by one. Their number changes with
    // the mouse, the last volume with trading and the first close with an adjustment of prices.
    const auto lastOf = [this] {
        return m_bars.empty()
                   ? std::tuple<size_t, double, double>()
                   : std::tuple<size_t, double, double>(m_bars.size(), m_bars.back().volume, m_bars.front().close);
    };
    const auto before = lastOf();
    // One past the chosen bar, so that it is included in the copy. The end itself must not be
    // moved on.
    const auto next = chosen == bars.end() ? chosen : chosen + 1;
    m_bars.assign(bars.begin(), next);
    m_lastDay = LastDayBefore(next == bars.end() ? nullptr : &*next);
    if (lastOf() != before)
        Redraw();
    m_adjustment = m_chartBars->m_nAdjust;
    Request();
}

void CDiagramCostDistribution::KeepUp() {
    if (!m_bVisible || m_bars.empty())
        return;
    // The question does not contain the volume, so it would look the same after new trades.
    // Emptying it lets the request go out again; UpdateDistribution does not do this, and so
    // drawing the chart does not send one for each trade.
    if (m_bars.back().volume != m_askedVolume)
        m_asked.Empty();
    Request();
}

void CDiagramCostDistribution::Request() {
    // A scale and a code may arrive after the bars. Until then nothing is asked, and a later call
    // tries again.
    if (m_bars.empty() || !m_scale.IsKnown() || m_codeProperty.code.code.empty())
        return;
    const uint64_t time = m_bars.back().time;
    const int period = ServerPeriod(m_period);
    // Bars that the server does not have are asked for as days, so by the last one.
    const int date = period < 0 ? std::max(DateOf(m_bars.back()), m_lastDay) : DateOf(m_bars.back());
    CString dateText, timeText = "-1";
    // 20240105 becomes 2024-01-05.
    dateText.Format("%d-%02d-%02d", date / 10000, date / 100 % 100, date % 100);
    // Minute periods and those unknown to the server carry hour and minute, with a leading zero as
    // in 0930. The other ones keep -1.
    if (period < 0 || !IsDayPeriod(m_period, true))
        timeText.Format("%04d", static_cast<int>(time % china::DATE_UNIT / 100000));

    common::CostDistributionRequest request;
    request.code = m_codeProperty.code;
    request.period = period;
    request.dateText = dateText.Str();
    request.timeText = timeText.Str();
    request.extraText = request.code.code;
    if (m_adjustment >= 0 && m_adjustment <= 2)
        request.adjustText = "bqh"[m_adjustment];
    // On the day of a bonus or a dividend all earlier prices are new ones, in the morning or at midnight.
    const double before = m_bars.size() > 1 ? m_bars[m_bars.size() - 2].close : 0;
    CString about;
    // The server's date makes the question a new one each day. The code is missing here, which
    // works because SetCodeProperty empties m_asked whenever it changes.
    about.Format("%d %s %s %s %d %.0f", request.period, dateText, timeText, request.adjustText.c_str(),
                 TimeHelper::getServerDate(), before);
    if (about == m_asked)
        return;
    // Has to come before the assignment, since it empties m_asked.
    CancelRequest();
    m_asked = about;
    m_askedVolume = m_bars.back().volume;
    // A negative result means that nothing was sent. Forgetting the question lets the next call
    // try again.
    if (m_feed.RequestCosts(request) < 0)
        CancelRequest();
}

void CDiagramCostDistribution::CancelRequest() {
    m_asked.Empty();
    m_feed.Cancel();
}

void CDiagramCostDistribution::onHistoryCostDistribution(int, const common::Result& result,
                                                         const common::CostDistribution& reply) {
    // When a repeated question fails, the figures already shown still belong to it and stay. A
    // failure for a new question clears them below.
    if (!result.ok && m_answered == m_asked)
        return;
    m_reply = result.ok ? reply : common::CostDistribution();  // those of another bar would be wrong
    m_answered = m_asked;
    if (IsDayPeriod(m_period, true))
        m_reply.minTime.clear();
    if (result.ok && IsMultiDayPeriod(m_period))  // asked for by its first day, told up to its last one
        m_reply.tdDate = std::to_string(m_lastDay);
    Redraw();
}

CRect CDiagramCostDistribution::HotSpot(int index) const {
    // Counted from the right edge: spot 0 starts 72 pixels from it and spot 3 starts 18.
    return {CPoint(m_rect.right - c_spotStep * (c_hotSpots - index), m_rect.top + 2), CSize(16, 17)};
}

int CDiagramCostDistribution::MouseDown(UINT, CPoint point, qxRefMouseMsg*) {
    for (int spot = 0; spot < c_hotSpots && m_bVisible; ++spot) {
        // A click on the current mode changes nothing and is reported as not handled.
        if (!HotSpot(spot).PtInRect(point) || spot == m_mode)
            continue;
        if (spot == c_settingsSpot) {
            EditSettings();
            // Leaves at once, because the pane may have been destroyed while the dialog was open.
            return 1;
        }
        m_mode = static_cast<CostMode>(spot);
        Redraw();
        return 1;
    }
    return 0;
}

void CDiagramCostDistribution::EditSettings() {
    // Copied to locals because the dialog runs its own message loop, in which the page can end.
    // After DoModal no member may be touched until FindDiagram has found the id.
    const int id = GetDiagramId();
    IQXCostData* const stored = m_stored;
    CDialogCostSet dialog(m_settings, m_pRegionNode ? CWnd::FromHandle(m_pRegionNode->GetHWnd()) : nullptr);
    if (dialog.DoModal() != IDOK)
        return;
    // Saved through the local pointer, so the user's choice is kept even when the page is gone.
    dialog.m_settings.Store(stored);
    if (!FindDiagram(id))  // the page has ended meanwhile
        return;
    m_settings = dialog.m_settings;
    Redraw();
}
