// What the panes ask of the diagram: values, bars and texts.
#include <algorithm>
#include <cmath>

#include "charts/data/Texts.h"
#include "charts/kline/TechKLineMgr.h"
#include "charts/panes/DrawTechLinePLMR.h"
#include "helpers/text/Dates.h"

namespace {

constexpr uint64_t c_dateUnit = 1000000000;
constexpr int c_exchangeFund = 10014;

int DateOf(const common::KlineBar& bar) {
    return static_cast<int>(bar.time / c_dateUnit);
}

}  // namespace

HWND CTechKLineMgr::GetHWnd() {
    return m_pRegionNode ? m_pRegionNode->GetHWnd() : nullptr;
}

void CTechKLineMgr::InvalidateRect(CRect rect) {
    InvalidateRegion(rect.IsRectEmpty() ? nullptr : &rect, FALSE);
}

int CTechKLineMgr::CountBars() {
    const std::lock_guard lock(m_mtxData);
    return GetBarData()->GetCount();
}

int CTechKLineMgr::GetPreClose() {
    return m_fenshi.GetPreClose(0);
}

CustomPeriod CTechKLineMgr::GetCustomPeriod() {
    return m_pBottom ? m_pBottom->GetCustomPeriod() : GetMultiDayLine();
}

BOOL CTechKLineMgr::IsMinuteBased() {
    return m_nTechType == CHART_FENSHI || IsMinutePeriod(m_nPeriod) ||
           (m_nPeriod == PERIOD_CUSTOM && GetCustomPeriod().unit == CustomPeriod::minutes);
}

int CTechKLineMgr::GetMainPaneType() {
    const PanePtr main = GetMainPane();
    return main ? main->GetShownStyle() : 0;
}

int CTechKLineMgr::GetBarX(int position) {
    const PanePtr main = GetMainPane();
    return main ? main->GetBarX(position, -1) : -1;
}

int CTechKLineMgr::GetPaneBarCapacity() {
    const PanePtr main = GetMainPane();
    return main ? main->GetBarCapacity() : -1;
}

void CTechKLineMgr::GetMainValueRange(double* max, double* min, double* base) {
    if (const PanePtr main = GetMainPane())
        main->GetValueRange(max, min, base);
}

// Securities over each other show how far each went from its own base: all reach as far as the widest one.
void CTechKLineMgr::ShareRatios(const PaneList& panes, bool bothSides) {
    float up = 0, down = 0;
    for (const PanePtr& pane : panes) {
        up = std::max(up, pane->GetUpRatio());
        down = std::max(down, pane->GetDownRatio());
    }
    for (const PanePtr& pane : panes) {
        pane->SetTopRatio(up);
        if (bothSides)
            pane->SetBottomRatio(down);
    }
}

void CTechKLineMgr::GetValueRange(double* max, double* min, double* base) {
    *max = *min = *base = 0;
    const PanePtr main = GetMainPane();
    if (!main)
        return;
    const bool intraday = m_nTechType == CHART_FENSHI, percent = !intraday && GetScaleMode() == SCALE_PERCENT;
    PaneList panes = {main};
    if (intraday || percent) {
        CollectPanes(panes, PANE_OVERLAY_STOCK, nullptr, false);
        if (panes.size() > 1)
            ShareRatios(panes, percent);
        panes = {main};
        CollectPanes(panes, PANE_INDICATOR, percent ? main.get() : nullptr, false);
    } else {
        CollectPanes(panes, PANE_PRICE | PANE_INDICATOR, main.get(), false);
        if (m_pAdvisoryPane)
            panes.push_back(m_pAdvisoryPane);
    }

    bool any = false;
    for (const PanePtr& pane : panes) {
        if (!pane->GetStyleFlag())
            continue;
        const BOOL shift = pane->IsShift();
        double high = 0, low = 0, reference = 0;
        pane->SetShift(FALSE);
        pane->GetValueRange(&high, &low, &reference);
        pane->SetShift(shift);
        if (pane == main)
            *base = reference;
        if (high == 0 && low == 0)
            continue;
        *max = any ? std::max(*max, high) : high;
        *min = any ? std::min(*min, low) : low;
        any = true;
    }
    if (intraday && *base > 0 && panes.size() > 1) {
        const double reach = std::max(std::fabs(*max - *base), std::fabs(*base - *min));
        *max = *base + reach;
        *min = *base - reach;
    }
    if (m_bShifted && m_bShiftMode && !intraday) {
        const double perPixel = CalcAxisScale(main->GetPaneRect().Height(), *max, *min).unitPerPixel;
        *max += m_nShiftPixels * perPixel;
        *min += m_nShiftPixels * perPixel;
    }
}

// The price pane names everything drawn over it.
void CTechKLineMgr::DrawTitle(CGraphics* graphics) {
    auto* pane = dynamic_cast<CTechKLineImp*>(graphics->GetOwner());
    TitleItems items;
    PaneList others;
    int cursor = m_ptCursor.x < 0 ? max(m_nEndPos - 1, 0) : m_nCursorBar;
    if (m_nTechType == CHART_FENSHI) {
        if (pane->IsPricePane()) {
            AddTrendTitle(items, pane);
            CollectPanes(others, PANE_PRICE | PANE_INDICATOR | PANE_OVERLAY_STOCK, nullptr, false);
        } else {
            pane->GetTitleItems(items, cursor);
        }
    } else {
        if (cursor == 0 && m_nStartPos > 0)
            cursor = max(m_nEndPos - 1, 0);
        pane->GetTitleItems(items, cursor);
        CollectPanes(others, PANE_PRICE | PANE_INDICATOR | PANE_OVERLAY_STOCK, pane, pane->IsPricePane());
        if (pane->IsPricePane())
            others.splice(others.end(), GetOverlaidPanes(pane));
    }
    for (const PanePtr& other : others)
        other->GetTitleItems(items, cursor);
    graphics->DrawTitleItems(items);
}

void CTechKLineMgr::AddTrendTitle(TitleItems& items, CTechKLineImp* pane) {
    const auto add = [&](const CString& text, ChartColorId color) {
        items.push_back(MakeTitleTextItem(text, ChartColor(color).color, pane));
    };
    add(m_codeProperty.name, CHART_HEAD_NAME);
    if (GetSectionMode()) {
        const DayPart part = GetDayPart();
        CString from, to;
        GetTimeText(part.first, &from, TIME_CLOCK);
        GetTimeText(part.first + part.count - 1, &to, TIME_CLOCK);
        add(ChartText(4718, "区段") + from + "--" + to, CHART_TREND_PRICE);
    }
    CString days = ChartText(4590, "最近%d日分时"), count;
    count.Format("%d", GetDayCount());
    days.Replace("%d", count);
    add(GetDayCount() > 1 ? days : ChartText(4589, "分时"), CHART_TREND_PRICE);
    if (IsLeadCode(nullptr, false))
        add(ChartText(4481, "领先"), CHART_TREND_AVERAGE);
    else if (!m_bIsBlock)
        add(ChartText(4592, "均线"), CHART_TREND_AVERAGE);
    add(ChartText(4354, "成交量"), CHART_VOLUME_AXIS_TEXT);
    if (m_codeProperty.code.type == common::TYPE_FUND && m_codeProperty.fundInvestType == c_exchangeFund)
        add(ChartText(4270, "IOPV"), CHART_IOPV);
}

// Minute charts mark the days, day charts the months, longer ones the years.
int CTechKLineMgr::GetDateMarkText(int first, CString* text, short period) {
    const CKLineData::Bars& bars = m_kline.GetBars();
    if (m_nTechType == CHART_FENSHI || period == PERIOD_TICK || first < 0)
        return -1;
    const bool minutes = IsMinutePeriod(period) || (period == PERIOD_CUSTOM && IsMinuteBased());
    const bool years = IsMultiDayPeriod(period);
    const auto sectionOf = [&](int date) { return minutes ? date : years ? date / 10000 : date / 100; };
    const int before = first > 0 ? sectionOf(DateOf(bars[first - 1])) : 0;
    for (int i = first; i < static_cast<int>(bars.size()); ++i) {
        const int date = DateOf(bars[i]);
        if (!IsValidDate(date) || sectionOf(date) == before)
            continue;
        if (minutes)
            text->Format("%02d:%02d", date / 100 % 100, date % 100);
        else if (years)
            text->Format("%04d", date / 10000);
        else
            text->Format("%04d/%02d", date / 10000, date / 100 % 100);
        return i;
    }
    return -1;
}

CString CTechKLineMgr::GetTipText(int index, short period, int x) {
    CString text;
    if (m_nTechType == CHART_FENSHI) {
        if (m_nCursorIndex >= 0)
            return GetCallAuctionText(m_nCursorIndex);
        if (x >= 0)
            GetTimeText(index, &text, TIME_CLOCK_OF_DAY);
        return text;
    }
    const common::KlineBar* bar = m_kline.GetBar(index);
    const int date = bar ? DateOf(*bar) : 0;
    if (!date)
        return text;
    const int time = static_cast<int>(bar->time % c_dateUnit / 1000);  // HHMMSS
    const CString weekday = GetWeekdayText(date);
    const int year = date / 10000, month = date / 100 % 100, day = date % 100;
    if (period == PERIOD_TICK)
        text.Format("%04d/%02d/%02d %02d:%02d:%02d, %s", year, month, day, time / 10000, time / 100 % 100, time % 100,
                    weekday);
    else if (IsMinutePeriod(period) || (period == PERIOD_CUSTOM && IsMinuteBased()))
        text.Format("%04d/%02d/%02d/%02d:%02d,%s", year, month, day, time / 10000, time / 100 % 100, weekday);
    else
        text.Format("%04d/%02d/%02d,%s", year, month, day, weekday);
    return text;
}

CTime CTechKLineMgr::GetTimeByIndex(int index) {
    if (m_nTechType == CHART_FENSHI)
        return GetTimeText(index, nullptr, TIME_CLOCK);
    const common::KlineBar* bar = m_kline.GetBar(index);
    if (!bar)
        return CurrentServerTime();
    const int date = DateOf(*bar), time = static_cast<int>(bar->time % c_dateUnit / 1000);
    return CTime(date / 10000, date / 100 % 100, date % 100, time / 10000, time / 100 % 100, time % 100);
}
