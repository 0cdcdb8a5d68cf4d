// Intraday charts of several days, and of a part of one.
#include "charts/kline/TechKLineMgr.h"
#include "outside/sharedon/TradeCalendar.h"

// Looked up for every request: the program may run overnight.
bool CTechKLineMgr::FindShownDays(int count) {
    const auto calendar = common::ITradeCalendar::instance();
    std::vector<int> days = calendar->getTradingDays(calendar->getTradingDate(3), count);
    if (static_cast<int>(days.size()) != count)
        return false;
    const std::lock_guard lock(m_mtxData);
    m_vecHisDays.swap(days);
    m_fenshi.SetDates(m_vecHisDays);
    return true;
}

// The chart has room for its days already; asks for them when some have not come.
void CTechKLineMgr::LoadMoreFenshiDays() {
    const int wanted = GetDayCount();
    if (m_variant == historyRecall || wanted <= 1 || wanted <= m_fenshi.GetLoadedDays())
        return;
    if (!FindShownDays(wanted))
        return;
    {
        const std::lock_guard lock(m_mtxData);
        SetPanesDataCount(m_fenshi.GetTotalPoints(), false);
        SetVisibleRange(0, m_fenshi.GetPointCount(), m_fenshi.GetPointCount());
    }
    RequestFenshiData(true);
    InvalidateRect({});
}

// The session that the newest minute lies in, over the whole width; and back to the day.
void CTechKLineMgr::ToggleSectionView() {
    SetSectionMode(!GetSectionMode());
    {
        const std::lock_guard lock(m_mtxData);
        ResetCursor();
        ShowMinutes();
    }
    UpdateAuctionItems();
    InvalidateRect({});
}

void CTechKLineMgr::ShowMinutes() {
    const std::lock_guard lock(m_mtxData);
    const DayPart part = GetDayPart();
    const int points = max(GetDayCount(), 1) * part.count;
    if (const PanePtr main = GetMainPane(); main && m_nTechType == CHART_FENSHI && main->GetBarCapacity() != points)
        SetPanesDataCount(points, false);
    int shown = m_fenshi.GetPointCount();
    if (m_variant == historyRecall && m_nReviewTime > 0)
        shown = min(shown, ClockToOffset(m_nReviewTime, false) + 1);
    SetVisibleRange(min(part.first, shown), shown, m_fenshi.GetPointCount());
}
