// Intraday charts of several days, and of a part of one.
#include "charts/kline/TechKLineMgr.h"
#include "outside/sharedon/TradeCalendar.h"

// The chart has room for its days already; asks for them when some have not come.
void CTechKLineMgr::LoadMoreFenshiDays() {
    const int wanted = GetDayCount();
    if (m_variant == historyRecall || wanted <= 1 || wanted <= m_fenshi.GetLoadedDays())
        return;
    const auto calendar = common::ITradeCalendar::instance();
    const std::vector<int> days = calendar->getTradingDays(calendar->getTradingDate(3), wanted);
    if (static_cast<int>(days.size()) != wanted)
        return;
    {
        const std::lock_guard lock(m_mtxData);
        SetPanesDataCount(m_fenshi.GetTotalPoints(), false);
        SetVisibleRange(0, m_fenshi.GetPointCount(), m_fenshi.GetPointCount());
        m_vecHisDays = days;
    }
    RequestFenshiData(true);
    InvalidateRect({});
}

// The session that the newest minute lies in, over the whole width; and back to the day.
void CTechKLineMgr::ToggleSectionView() {
    const std::lock_guard lock(m_mtxData);
    const bool whole = GetSectionMode() != 0;
    SetSectionMode(!whole);
    int first = 0, last = GetTradeMinutes();
    if (!whole && GetSectionMode()) {
        int end = 0;
        for (const auto& session : GetSessionInfo().sessions) {
            end += session.Length();
            if (session.Length() == 0 || end >= m_nEndPos - 1)
                break;
            first = end + 1;
        }
        last = end;
    }
    m_nStartPos = first;
    SetPanesDataCount(last - first + 1, false);
    UpdateAuctionItems();
    InvalidateRect({});
}
