// Another period, other days, and the other kind of chart.
#include <utility>

#include "charts/kline/TechKLineMgr.h"
#include "diagram/foundation/DiagramVerbs.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/TradeCalendar.h"

namespace {

CString PeriodName(short period) {
    switch (period) {
        case PERIOD_TICK:
            return "Tick线";
        case PERIOD_MINUTE1:
            return "1分";
        case PERIOD_MINUTE5:
            return "5分";
        case PERIOD_MINUTE15:
            return "15分";
        case PERIOD_MINUTE30:
            return "30分";
        case PERIOD_MINUTE60:
            return "60分";
        case PERIOD_MINUTE120:
            return "120分";
        case PERIOD_DAY:
            return "日K";
        case PERIOD_WEEK:
            return "周K";
        case PERIOD_MONTH:
            return "月K";
        case PERIOD_QUARTER:
            return "季K";
        case PERIOD_YEAR:
            return "年K";
        case PERIOD_CUSTOM:
            return "多日线";
        default:
            return "K线图";
    }
}

}  // namespace

void CTechKLineMgr::PostChartKind(short kind) {
    CDrawBaseParam param;
    param.SetInt("diagram_msg_id", LAYOUT_CHART_KIND);
    param.SetInt("tech_type", kind);
    PostToHost(m_pRegionNode, LINKAGE_OPEN_LAYOUT, &param);
}

void CTechKLineMgr::PostOpenLayout(const CString& layout, int value) {
    OpenSecurity(m_pRegionNode, m_codeProperty.code, layout, true, value);
}

// From minutes the page goes to bars of that period, and its other diagrams with it.
void CTechKLineMgr::SwitchPeriod(short period) {
    LogAction("分时K线", !ShowsBars() ? CString("分时") : PeriodName(period));
    if (period == PERIOD_CUSTOM && m_pBottom && !m_pBottom->ChooseCustomPeriod(false))
        return;
    if (!ShowsBars())
        PostChartKind(IChartKind::Bars().Code(period));
    else
        ChangePeriod(period, period == PERIOD_CUSTOM);
}

void CTechKLineMgr::NotifyPeriodChange(int) {
    PostChartKind(IChartKind::Of(ShowsBars() ? CHART_FENSHI : CHART_KLINE).Code(m_nPeriod));
}

// Single trades are a line of plain prices alone. Indicators and overlaid securities wait for the bars to come back.
void CTechKLineMgr::FitPanesToPeriod() {
    m_barPanes.ShowMainAlone(m_nPeriod == PERIOD_TICK);
    SetScaleMode(m_barPanes.Collect(PANE_OVERLAY_STOCK).empty() ? SCALE_PLAIN : SCALE_PERCENT);
}

void CTechKLineMgr::SetPeriod(short period) {
    m_nPeriod = period;
    m_hisTrend.Hide();
    m_timeStatistics.Hide();
    FitPanesToPeriod();
    if (m_pBottom)
        m_pBottom->SetPeriod(period);
    if (m_pCostNotify)
        m_pCostNotify->SetPeriodType(period);
    SetLayerParam();
}

int CTechKLineMgr::ChangePeriod(short period, BOOL force) {
    if (!force && period == m_nPeriod)
        return -1;
    SetPeriod(period);
    ClearData();
    if (period != PERIOD_TICK && m_bOverlaysDue)
        ApplyOverlaySettings();
    requestData(true);
    Changed();
    return 0;
}

// The kind comes first: only bars have a period.
void CTechKLineMgr::FollowChartKind(int techType) {
    const int kind = techType & 15;
    const bool other = kind == CHART_FENSHI || kind == CHART_KLINE ? kind != m_nTechType : techType != 0;
    short period = m_nPeriod;
    if (kind == CHART_KLINE && techType & ~15)
        period = TechTypeToPeriod(techType & ~15);
    if (period == PERIOD_TICK && m_codeProperty.code.type == common::TYPE_INDEX)
        period = PERIOD_DAY;
    if (other)
        ShowOtherKind();
    if (period == PERIOD_CUSTOM && m_pBottom)
        m_pBottom->ReloadCustomPeriod();
    if (ChangePeriod(period, FALSE) != 0 && other)
        requestData(true);
}

// Each kind keeps its panes and their places. What it held is on the screen at once, until its data come anew.
void CTechKLineMgr::ShowOtherKind() {
    ClearMoveTip();
    m_hisTrend.Hide();
    m_timeStatistics.Hide();
    Panes().m_pPressed.reset();
    Panes().m_held = m_data;
    m_nTechType = ShowsBars() ? CHART_FENSHI : CHART_KLINE;
    ForgetData();
    ResetCursor();
    SetLayerParam();
    const bool isNew = GetPaneList().empty();
    ReCreate(nullptr);
    if (isNew)
        LogIndicators();
    if (auto held = std::exchange(Panes().m_held, nullptr))
        ShowData(std::move(held));
    FitVisibleRange();
}

// The days that it has stay on the screen until all have come anew.
void CTechKLineMgr::ChangeDayCount(bool more) {
    const int count = GetDayCount() + (more ? 1 : -1);
    if (count < 1 || count > CFenshiData::c_maxDays || m_variant == historyRecall)
        return;
    const auto calendar = common::ITradeCalendar::instance();
    const std::vector<int> days = calendar->getTradingDays(calendar->getTradingDate(3), count);
    if (count > 1 && static_cast<int>(days.size()) != count)
        return;
    m_vecHisDays = count > 1 ? days : std::vector<int>();
    CFenshiData held = m_fenshi;
    held.SetDayCount(count);
    held.SetDates(days);
    ClearMoveTip();
    ForgetData();
    m_fenshi = std::move(held);
    ResetCursor();
    ShowMinutes();
    requestData(true);
    Changed();
}

// The session that the newest minute lies in, over the whole width; and back to the day.
void CTechKLineMgr::ToggleSectionView() {
    SetSectionMode(!GetSectionMode());
    ResetCursor();
    ShowMinutes();
    Changed();
}

// Another day, or the same one up to another minute.
void CTechKLineMgr::ShowDayOfHistory(int date, int time) {
    if (date != m_nReviewDate) {
        m_nReviewDate = date;
        ClearData();
        requestData(true);
    }
    m_nReviewTime = time;
    FitVisibleRange();
    InvalidateRect({});
}

// The minutes of the day under the cross cursor; only day bars have them.
int CTechKLineMgr::ShowHistoryFenshi() {
    if (!ShowsBars() || m_nPeriod != PERIOD_DAY)
        return 0;
    if (!m_bCursorShown || m_ptCursor.x < 0)
        MoveCursorToEdge(true);  // the day that the titles show
    const int date = static_cast<int>(GetBarTime(m_view.cursor) / china::DATE_UNIT);
    return date > 0 && m_hisTrend.ShowDate(m_codeProperty, date);
}

bool CTechKLineMgr::HasCallAuction() {
    return !ShowsBars() && m_variant != historyRecall && GetDayCount() <= 1 && !GetSectionMode() &&
           m_codeProperty.code.type == common::TYPE_STOCK && !m_codeProperty.code.code.empty();
}

// Its points take room from those of the day.
void CTechKLineMgr::ApplyAuctionSetting() {
    RecalcLayout();
    Changed();
}
