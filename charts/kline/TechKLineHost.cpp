// What the panes ask of the diagram: values, bars and texts.
#include <algorithm>
#include <cmath>

#include "charts/data/Texts.h"
#include "charts/drawtools/PaneArea.h"
#include "charts/kline/TechKLineMgr.h"
#include "charts/panes/DrawTechLinePLMR.h"

namespace {

// Answers what panes and drawing tools ask of the diagram. Simple questions go to the main pane,
// with a neutral result such as 0, -1 or null when there is none. GetValueRange does the most: it
// evens out the ratios of overlaid securities, merges the ranges of the panes that share the axis,
// and then applies symmetry and the vertical shift. DrawTitle gathers title items from the pane
// and those drawn with it into one list.
constexpr int c_exchangeFund = 10014;

// Securities over each other show how far each went from its own base: all reach as far as the widest one.
void ShareRatios(const PaneList& panes, bool bothSides) {
    // Both start at 0, so a negative ratio never narrows the result. Up ratios of 0.03 and 0.05
    // give every pane 0.05.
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

}  // namespace

HWND CTechKLineMgr::GetHWnd() {
    return m_pRegionNode ? m_pRegionNode->GetHWnd() : nullptr;
}

void CTechKLineMgr::InvalidateRect(CRect rect) {
    // An empty rectangle is passed on as null, not as an empty area. A caller that means "nothing"
    // has to return earlier, as InvalidateSelection does.
    InvalidateRegion(rect.IsRectEmpty() ? nullptr : &rect, FALSE);
}

int CTechKLineMgr::GetPreClose() {
    return m_fenshi.GetPreClose(0);
}

CustomPeriod CTechKLineMgr::GetCustomPeriod() {
    return m_pBottom ? m_pBottom->GetCustomPeriod() : GetMultiDayLine();
}

// How many bars of the custom length `count` of the basic ones make, and that length.
int CTechKLineMgr::ConvertCustomPeriod(int count, int* unit) {
    // Here *unit stays unwritten, so the caller must check for 0 before using it.
    if (!m_pBottom)
        return 0;
    const CustomPeriod custom = m_pBottom->GetCustomPeriod();
    const int length = max(custom.count, 1);
    int divisor = length;
    if (custom.unit == CustomPeriod::minutes) {
        // Takes the largest basic length that divides the custom one: 90 minutes is not a multiple
        // of 60 but is of 30, so three 30-minute bars make one. For 7 minutes nothing fits and the
        // divisor stays 7.
        for (const int minutes : {60, 30, 15, 5}) {
            if (length % minutes == 0) {
                divisor = length / minutes;
                break;
            }
        }
    }
    *unit = length;
    // Rounds up so that an incomplete last bar counts: 10 basic bars at 3 each make (10 + 2) / 3 =
    // 4.
    return (count + divisor - 1) / divisor;
}

BOOL CTechKLineMgr::IsMinuteBased() {
    // The intraday chart counts as minute based whatever m_nPeriod says.
    return !ShowsBars() || IsMinutePeriod(m_nPeriod) ||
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
    // Without a main pane the outputs keep what the caller put in them.
    if (const PanePtr main = GetMainPane())
        main->GetValueRange(max, min, base);
}

void CTechKLineMgr::GetValueRange(double* max, double* min, double* base) {
    *max = *min = *base = 0;
    const PanePtr main = GetMainPane();
    if (!main)
        return;
    const bool intraday = !ShowsBars(), percent = !intraday && GetScaleMode() == SCALE_PERCENT;
    // Percent scale evens out both directions, the intraday chart only the upper one.
    if (PaneList securities = Panes().Collect(PANE_OVERLAY_STOCK); (intraday || percent) && !securities.empty()) {
        securities.push_front(main);
        ShareRatios(securities, percent);
    }
    PaneList panes = Panes().Collect(PANE_INDICATOR, main.get());
    panes.push_front(main);
    // These are bare pointers; the list in panes keeps its members alive until the function ends.
    std::vector<CTechKLineImp*> sharing;
    for (const PanePtr& pane : panes)
        sharing.push_back(pane.get());
    if (Panes().GetAdvisory() && !percent)
        sharing.push_back(Panes().GetAdvisory());

    bool any = false;
    for (CTechKLineImp* pane : sharing) {
        if (!pane->GetStyleFlag())
            continue;
        // The shift is switched off while the pane is asked and put back afterwards. Otherwise it
        // would enter the merged range here and again at the end.
        const BOOL shift = pane->IsShift();
        double high = 0, low = 0, reference = 0;
        pane->SetShift(FALSE);
        pane->GetValueRange(&high, &low, &reference);
        pane->SetShift(shift);
        // Taken before the check for an empty range, so the base is known even when the main pane
        // has no values yet.
        if (pane == main.get())
            *base = reference;
        // Both at 0 means that the pane has nothing to show; merging it would drag the minimum
        // down to 0.
        if (high == 0 && low == 0)
            continue;
        *max = any ? std::max(*max, high) : high;
        *min = any ? std::min(*min, low) : low;
        any = true;
    }
    // Puts the base in the middle once other panes share the axis: base 10 with 9.8 to 10.5 has a
    // reach of 0.5 and becomes 9.5 to 10.5.
    if (intraday && *base > 0 && panes.size() > 1) {
        const double reach = std::max(std::fabs(*max - *base), std::fabs(*base - *min));
        *max = *base + reach;
        *min = *base - reach;
    }
    // Both ends move by the same amount, so the height of the range and the scale stay as they
    // were. The scale has to be worked out before either end changes.
    if (m_bShifted && m_bShiftMode && !intraday) {
        const double perPixel = CalcAxisScale(main->GetPaneRect().Height(), *max, *min).unitPerPixel;
        *max += m_nShiftPixels * perPixel;
        *min += m_nShiftPixels * perPixel;
    }
}

// The ratio from the previous close to the upper limit: 10 and 11 give 0.1. That is also the
// result when either price is missing or the limit is so large that it stands for none.
double CTechKLineMgr::GetMaxChangeRatio() {
    constexpr double c_noLimit = 999999990;
    const double preClose = m_codeProperty.preClose;
    const double limit = m_data && m_data->limitUp > 0 ? m_data->limitUp : double(m_codeProperty.limitUpPrice);
    return preClose > 0 && limit > 0 && limit < c_noLimit ? (limit - preClose) / preClose : 0.1;
}

// The price pane names everything drawn over it.
void CTechKLineMgr::DrawTitle(CGraphics* graphics) {
    constexpr int c_anyPane = PANE_PRICE | PANE_INDICATOR | PANE_OVERLAY_STOCK;
    auto* pane = dynamic_cast<CTechKLineImp*>(graphics->GetOwner());
    const int cursor = GetTitleBar();
    TitleItems items;
    // The intraday price pane does not supply its own items; the diagram composes them from its
    // mode and code.
    if (!ShowsBars() && pane->IsPricePane())
        AddTrendTitle(items, pane);
    else
        pane->GetTitleItems(items, cursor);
    PaneList others;
    // Intraday panes other than the price pane name only themselves.
    if (ShowsBars() || pane->IsPricePane())
        others = Panes().Collect(c_anyPane, pane, pane->IsPricePane());
    if (ShowsBars() && pane->IsPricePane())
        others.splice(others.end(), Panes().GetOrderedOver(pane));
    for (const PanePtr& other : others)
        other->GetTitleItems(items, cursor);
    graphics->DrawTitleItems(items);
}

void CTechKLineMgr::AddTrendTitle(TitleItems& items, CTechKLineImp* pane) {
    const auto add = [&](const CString& text, ChartColorId color) {
        items.push_back(MakeTitleTextItem(text, ChartColor(color).color, pane));
    };
    add(m_codeProperty.name, CHART_HEAD_NAME);
    // The last minute is first + count - 1: a part that begins at point 120 and has 60 points ends
    // at 179.
    if (GetSectionMode()) {
        const DayPart part = GetDayPart();
        CString from, to;
        GetTimeText(part.first, &from, TIME_CLOCK);
        GetTimeText(part.first + part.count - 1, &to, TIME_CLOCK);
        add(ChartText(c_sectionText) + from + "--" + to, CHART_TREND_PRICE);
    }
    CString days = ChartText(c_intradayOfDaysText), count;
    count.Format("%d", GetDayCount());
    days.Replace("%d", count);
    add(GetDayCount() > 1 ? days : ChartText(c_intradayText), CHART_TREND_PRICE);
    // The lead line takes the place of the average in the title. A block without a lead line gets
    // neither name.
    if (IsLeadCode(nullptr, false))
        add(ChartText(c_leadText), CHART_TREND_AVERAGE);
    else if (!m_bIsBlock)
        add(ChartText(c_averageLineText), CHART_TREND_AVERAGE);
    add(ChartText(c_volumeText), CHART_VOLUME_AXIS_TEXT);
    if (m_codeProperty.code.type == common::TYPE_FUND && m_codeProperty.fundInvestType == c_exchangeFund)
        add(ChartText(c_iopvText), CHART_IOPV);
}

int CTechKLineMgr::GetDateMarkText(int first, CString* text, short period) {
    return Kind().DateMark(*this, first, text, period);
}

// Of the call auction also while no cross is seen.
CString CTechKLineMgr::GetTipText(int index, short period, int x) {
    return m_nCursorIndex >= 0 ? GetCallAuctionText(m_nCursorIndex) : Kind().TipText(*this, index, period, x);
}

int CTechKLineMgr::TimeToPointIndex(int, int time) {
    // Bars have no clock position, hence -1.
    return ShowsBars() ? -1 : ClockToOffset(time, false);
}

BOOL CTechKLineMgr::IsInLastDay(int index) {
    return index >= m_fenshi.GetNewestStart() && index <= m_view.last;
}

std::vector<DrawToolPane> CTechKLineMgr::GetDrawToolPanes() {
    std::vector<DrawToolPane> panes;
    // Drawing tools get no panes on the intraday chart, so callers must cope with an empty list.
    if (!ShowsBars())
        return panes;
    for (const PanePtr& pane : Panes().GetShown()) {
        if (!pane->IsOverlay() && !pane->IsHiddenByMenu() && pane->HasRoom())
            panes.push_back({pane->GetName(), pane->IsPricePane() != FALSE, AreaOfPane(*pane)});
    }
    return panes;
}

CPoint CTechKLineMgr::GetPaletteCorner() {
    // Without a main pane the corner comes from the whole diagram.
    const PanePtr main = GetMainPane();
    return {GetRect().left, (main ? main->GetRect() : GetRect()).top + 2};
}
