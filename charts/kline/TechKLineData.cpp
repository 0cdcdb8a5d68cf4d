// The security of the page, what it wishes of its series, and what it takes from it.
#include <algorithm>

#include "app/Verbs.h"
#include "charts/kline/MinuteGuide.h"
#include "charts/kline/TechKLineMgr.h"
#include "charts/panes/DrawTechLinePLMR.h"
#include "marketdata/ICodePropertyMng.h"
#include "outside/sharedon/TradeCalendar.h"

void CTechKLineMgr::SetCodeProperty(const common::CodeProperty* code) {
    if (!code || code->code.code.empty())
        return;
    const bool changed = code->code != m_codeProperty.code;
    const bool wasExtended = m_codeProperty.code.market == common::MARKET_EX;
    const int edge = m_view.last;
    CDrawBase::SetCodeProperty(code);
    m_kline.ResetZoom();
    m_barPanes.SetScale(m_kline.GetBarWidth());
    if (const PanePtr main = m_barPanes.GetMain())  // the same one stays where it was dragged to
        m_nRequestCount = max(changed ? 0 : m_nRequestCount, main->GetMaxBarCount());
    if (changed) {
        m_drawTools.SelectTool(TOOL_NONE);
        if (m_nPeriod == PERIOD_TICK && code->code.type == common::TYPE_INDEX)  // an index has no single trades
            SetPeriod(PERIOD_DAY);
        ClearData();
        m_timeStatistics.Hide();
        m_hisTrend.Hide();
        ApplyCodeKind(wasExtended);
        LogIndicators();
        ApplyOverlaySettings();
        ISelfBlockManager::instance()->updateStockDingPanData(code->code);
    }
    m_dwLastClickTick = GetTickCount();
    RecalcLayout();
    KeepRightEdge(edge);
    Changed();
}

// An index of the extended market has panes of its own, without tabs to change them. After it the user's come back.
void CTechKLineMgr::ApplyCodeKind(bool wasExtended) {
    const bool extended = m_codeProperty.code.market == common::MARKET_EX;
    if (m_pTab)
        m_nTabHeight = extended ? 0 : m_pTab->GetHeight();
    if (wasExtended && !extended) {
        m_barPanes.Clear();
        ReCreate(nullptr);
    }
    ICalcoraMng* formulas = GetFormulaMng();
    if (!extended || !ShowsBars() || !formulas)
        return;
    if (const ExpPropery line = formulas->GetIndexProperty("生命线", INDEX_TECHNICAL); !line.name.IsEmpty())
        Panes().SwitchIndicator(line, false);
    const TechTemplete volume{"二图", "成交量(VOL),1", 0.6, 0};
    ApplyTemplate(&volume, true);
}

// Of both kinds.
void CTechKLineMgr::ClearData() {
    m_drawTools.Abandon();
    ClearMoveTip();
    ForgetData();
    m_kline.Clear();
    m_fenshi.InitData(m_codeProperty, 0, true, GetDayCount());
    m_barPanes.m_held = m_minutePanes.m_held = nullptr;
    ResetCursor();
}

// A simple diagram whose list has no security selected.
void CTechKLineMgr::ShowNothing() {
    m_codeProperty = {};
    ClearData();
    Changed();
}

ChartWish CTechKLineMgr::MakeWish() {
    ChartWish wish = BeginWish();
    Panes().AddToWish(wish);
    if (ShowsBars()) {
        const int seen = m_view.count - m_view.first;  // more may have come than were asked for
        wish.data.bars = std::max({m_nRequestCount, seen, m_drawTools.CountNeededBars()});
    } else if (m_variant == historyRecall) {
        wish.data.days = {m_nReviewDate};
    } else {
        wish.data.days = m_vecHisDays;
        wish.data.callAuction = m_codeProperty.code.type == common::TYPE_STOCK && m_vecHisDays.empty();
        wish.data.limits = true;
    }
    if (m_variant == historyRecall)
        wish.overlays.clear();
    return wish;
}

int CTechKLineMgr::GetRequestData(IRequestCollector*, const common::CodeProperty* code, BOOL force) {
    if (!code || code->code.code.empty())
        return 0;
    if (code->code != m_codeProperty.code)
        SetCodeProperty(code);
    requestData(force != 0);
    if (!ShowsBars())
        ShowMinuteGuideOnce();
    return 1;
}

// The days are looked up for every request: the program may run overnight.
bool CTechKLineMgr::requestData(bool force) {
    if (!m_vecHisDays.empty()) {
        const auto calendar = common::ITradeCalendar::instance();
        const std::vector<int> days = calendar->getTradingDays(calendar->getTradingDate(3), int(m_vecHisDays.size()));
        if (days.size() == m_vecHisDays.size())
            m_vecHisDays = days;
    }
    return m_series.Ask(MakeWish(), force);
}

void CTechKLineMgr::TakeSnapshot() {
    const bool isNew = TakeData(m_series.Latest());
    RenewProperties();
    if (isNew) {
        if (!ShowsBars())
            ShowMinutes();
        NotifyMouseTime(m_ptLastMouse);
        m_timeStatistics.TakeBars();
    }
    if (CDrawTechLinePLMR* advisory = Panes().GetAdvisory())
        advisory->Recalculate();
}

// The chart may stand open for days, and overnight names and previous closes change. Minutes tell the close before
// their own day.
void CTechKLineMgr::RenewProperties() {
    if (const auto known = PropertyOf(m_codeProperty.code))
        m_codeProperty = *known;
    if (!ShowsBars())
        m_codeProperty.preClose = m_fenshi.GetCode().preClose;
    for (const PanePtr& overlay : Panes().Collect(PANE_OVERLAY_STOCK)) {
        if (const auto known = PropertyOf(overlay->GetCodeProperty()->code))
            overlay->SetCodeProperty(known.get());
    }
}

// The old picture stays until the new bars are calculated.
void CTechKLineMgr::SetAdjustMode(int adjust) {
    SetBarOption(adjust);
    m_barPanes.m_bChanged = true;
    requestData(true);
    Changed();
    TellSettingsChanged();  // the small charts follow
}

// Not while more are on their way, nor when fewer came than were asked for.
void CTechKLineMgr::LoadMoreHistory() {
    if (!ShowsBars() || m_view.oldest == 0 || m_view.count - m_view.oldest < m_nRequestCount)
        return;
    m_nRequestCount = m_view.count - m_view.oldest + max(GetPaneBarCapacity(), 1);
    requestData(true);
}

bool CTechKLineMgr::LoadBars(int count) {
    if (m_data && m_data->request.bars >= count)
        return true;
    m_nRequestCount = max(m_nRequestCount, count);
    requestData(false);
    return false;
}

void CTechKLineMgr::FitVisibleRange() {
    if (ShowsBars())
        m_view.Fit(GetPaneBarCapacity());
    else
        ShowMinutes();
}

// After a change of the zoom, and before the bars are asked for that it needs.
void CTechKLineMgr::KeepRightEdge(int edge) {
    if (m_view.ReturnTo(edge))
        m_nRequestCount = max(m_nRequestCount, m_view.count - m_view.edgeThen + GetPaneBarCapacity());
}

void CTechKLineMgr::ShowMinutes() {
    const DayPart part = GetDayPart();
    const int points = max(GetDayCount(), 1) * part.count;
    if (GetPaneBarCapacity() != points)
        m_minutePanes.SetScale(static_cast<float>(points));
    int shown = m_fenshi.GetPointCount();
    if (m_variant == historyRecall && m_nReviewTime > 0)
        shown = min(shown, ClockToOffset(m_nReviewTime, false) + 1);
    SetVisibleRange(min(part.first, shown), shown, m_fenshi.GetPointCount());
}
