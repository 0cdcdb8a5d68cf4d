/*
 * Lays out the price pane and keeps its settings, its style and the places of its title. SetRect
 * turns a rectangle and the bar width into the slots that drawing and hit tests use; SetBarWidth
 * and SetBarCount change the width and run it again on the last rectangle. The style is held in
 * m_dwStyle and handed to m_scale, so changes should go through ModifyStyle. Title items are first
 * listed by GetTitleItems, and their rectangles come back in through SetTitleItemRect for
 * GetFormulaAt to search.
 */
#include "charts/panes/TechKLineImp.h"

#include <algorithm>
#include <cmath>

#include "config/KLineTab.h"
#include "formula/Calcora.h"
#include "platform/mfc/Wnd.h"

// The host must exist, because LoadSettings asks it for the axis side at once.
CTechKLineImp::CTechKLineImp(CManagerBase* host, IRegionNode* region, float barWidth)
    : m_pManager(host), m_fBarWidth(barWidth), m_pTip(std::make_unique<CQXDrawTip>(this)) {
    m_bVisible = TRUE;
    m_pRegionNode = region;
    m_dwStyle = GS_DAY_BAND | GS_TOP_MARGIN;
    m_fBodyWidth = barWidth * 0.75f;
    // The width of the screen in bars plus 90, up to c_maxBars: 1920 pixels at 8 per bar give 330.
    // A width of 0 must not become the divisor.
    m_nMaxBars = barWidth > 0 ? min(static_cast<int>(GetSystemMetrics(SM_CXSCREEN) / barWidth) + 90, c_maxBars) : 0;
    m_pTip->AddData(0, {}, {});
    LoadSettings();
}

void CTechKLineImp::LoadSettings() {
    constexpr DWORD c_left = GS_LEFT_MARGIN | GS_LEFT_TEXTS, c_right = GS_AXIS_RIGHT | GS_RIGHT_MARGIN | GS_RIGHT_TEXTS;
    const bool left = m_pManager->IsYAxisLeft();
    // The styles of one side are added and those of the other removed in one call, so that the
    // axis never stands on both sides. Without a tab the gap settings below stay as they are.
    ModifyStyle(left ? c_left : c_right, left ? c_right : c_left);
    if (IQxKLineTab* tab = m_pManager->GetKLineTab()) {
        for (int gap = 0; gap < 3; ++gap)
            m_bShowGap[gap] = tab->GetGapDisplay(gap);
    }
}

CTechKLineImp::~CTechKLineImp() = default;

void CTechKLineImp::IDrawTipNotify_Invalidate(CRect rect) {
    m_pManager->InvalidateRect(rect);
}

HWND CTechKLineImp::IDrawTipNotify_GetHandle() {
    return m_pManager->GetHWnd();
}

DWORD CTechKLineImp::ModifyStyle(DWORD add, DWORD remove) {
    // Removal comes last, so a bit given in both arguments ends up cleared. Margins are not
    // measured here; SetRect and LayoutPoints do that.
    m_dwStyle = (m_dwStyle | add) & ~remove;
    m_scale.SetStyle(m_dwStyle);
    return m_dwStyle;
}

void CTechKLineImp::UpdateMargins() {
    CClientDC dc(CWnd::FromHandle(m_pManager->GetHWnd()));
    m_scale.CalcMargins(&dc);
}

BOOL CTechKLineImp::SetRect(CRect rect) {
    if (rect.IsRectEmpty() && m_fBarWidth < 0.0001f)
        return FALSE;
    // Kept even when the layout fails below, so that a later change of the bar width can try the
    // same rectangle again. The slots are emptied for the same case.
    m_rect = rect;
    m_rcPane = rect;
    m_slots.clear();
    UpdateMargins();
    m_scale.SetRect(rect);
    const CRect& plot = m_scale.GetPlot();
    if (m_fBarWidth <= 0 || plot.Width() < m_fBarWidth / 2) {
        m_rcPane = {};
        return FALSE;
    }
    // Half a bar is kept free: a plot of 400 with bars of 8 gives (400 - 4) / 8 = 49.5, so 49
    // bars.
    m_nBarCapacity = min(static_cast<int>((plot.Width() - m_fBarWidth / 2) / m_fBarWidth), c_maxBars);
    // One slot more than the capacity, because GetBarX also accepts the place after the last bar.
    // Slot 0 stands a full bar width from the plot's left edge.
    m_slots.resize(m_nBarCapacity + 1);
    for (int i = 0; i <= m_nBarCapacity; ++i)
        m_slots[i] = {plot.left + (i + 1) * m_fBarWidth, i};
    return TRUE;
}

void CTechKLineImp::SetBarWidth(float width) {
    if (width <= 0)
        return;
    m_fBarWidth = width;
    m_fBodyWidth = width * 0.75f < 1 ? 0 : width * 0.75f;
    MONITORINFO monitor{};
    monitor.cbSize = sizeof monitor;
    const HWND window = m_pManager->GetHWnd();
    // The window may be on another monitor than the primary one, which is the one SM_CXSCREEN
    // measures and only the fallback here.
    const bool known = window && GetMonitorInfo(MonitorFromWindow(window, MONITOR_DEFAULTTONEAREST), &monitor);
    const int screen = known ? CRect(monitor.rcMonitor).Width() : GetSystemMetrics(SM_CXSCREEN);
    m_nMaxBars = min(static_cast<int>(screen / width), c_maxBars);
    SetRect(m_rect);
}

void CTechKLineImp::SetBarCount(int count) {
    m_nBarCapacity = count;
    const CRect margins = m_scale.CalcMargins(nullptr);
    // The first and last of count points have count - 1 distances between them, so one point can't
    // define a width and keeps the old one. A pane of 1002 with margins of 100 on both sides and
    // 101 points gives 800 / 100 = 8.
    if (count > 1)
        m_fBarWidth = static_cast<float>(m_rcPane.Width() - margins.left - margins.right - 2) / (count - 1);
    SetRect(m_rect);
}

// The end of the visible range is exclusive and limited to the data: 100 to 150 with 120 values
// leaves 20 bars, with 90 values none. The count is never negative, but first may then lie beyond
// the data.
VisibleBars CTechKLineImp::GetVisibleBars(int dataCount) const {
    int first = 0, last = 0;
    m_pManager->GetVisibleRange(&first, &last);
    first = max(first, 0);
    last = min(last, dataCount);
    return {m_slots, first, max(last - first, 0), static_cast<int>(m_fBodyWidth)};
}

// The result has two meanings. With a margin it is the rectangle of that edge; without one its
// four fields are the distances from the pane's edges to the plot.
CRect CTechKLineImp::GetDrawRect(DWORD margin) const {
    if (margin)
        return m_scale.GetEdgeRect(margin);
    const CRect& plot = m_scale.GetPlot();
    const CRect& pane = m_scale.GetPane();
    return {plot.left - pane.left, plot.top - pane.top, pane.right - plot.right, pane.bottom - plot.bottom};
}

CRect CTechKLineImp::GetMargins() const {
    return m_scale.GetStripSizes();
}

CRect CTechKLineImp::GetPlotColumnRect() const {
    const CRect margins = GetDrawRect();
    // The added pixel takes in the plot's right edge, which a rectangle otherwise excludes.
    return {m_rcPane.left + margins.left, m_rcPane.top, m_rcPane.right - margins.right + 1, m_rcPane.bottom};
}

BOOL CTechKLineImp::GetStyleFlag() {
    // A price pane keeps the stored flag; for other panes it is worked out anew from the index
    // property on each call.
    if (!IsPricePane())
        m_bStyleFlag = (GetIndexProperty() & PROPERTY_MAIN_CHART) != 0;
    return m_bStyleFlag;
}

int CTechKLineImp::TypeCodeFromText(const CString& text) {
    // The digits count from 1 for the candle: "3" gives KLINE_CANDLE + 2. Any other text, also a
    // longer or empty one, gives the candle. TypeCodeToText is the reverse and writes 1 for styles
    // out of range.
    return text.GetLength() == 1 && text[0] >= '2' && text[0] <= '6' ? KLINE_CANDLE + (text[0] - '1') : KLINE_CANDLE;
}

CString CTechKLineImp::TypeCodeToText(int style) {
    CString text;
    text.Format("%d", style > KLINE_CANDLE && style <= KLINE_POINT_FIGURE ? style - KLINE_CANDLE + 1 : 1);
    return text;
}

// Rectangles must arrive in the order of GetTitleItems: name, colour formula, trading formula. The
// first call, with continues false, resets all three; each later one widens the title and fills
// the first formula rectangle still empty.
void CTechKLineImp::SetTitleItemRect(const CRect& rect, bool continues) {
    if (!continues) {
        m_rcTitle = rect;
        m_rcColorTitle = {};
        m_rcTradeTitle = {};
        return;
    }
    m_rcTitle.right = rect.right;
    if (!m_strColorFormula.IsEmpty() && m_rcColorTitle.IsRectEmpty())
        m_rcColorTitle = rect;
    else if (!m_strTradeFormula.IsEmpty() && m_rcTradeTitle.IsRectEmpty())
        m_rcTradeTitle = rect;
}

int CTechKLineImp::GetFormulaAt(CPoint point) const {
    // An empty rectangle contains no point, so a formula that isn't shown is never hit; 0 means
    // neither.
    return m_rcTradeTitle.PtInRect(point) ? INDEX_TRADING : m_rcColorTitle.PtInRect(point) ? INDEX_COLOR_KLINE : 0;
}

int CTechKLineImp::GetTitleItems(TitleItems& items, int) {
    constexpr int c_colorIcon = 7, c_tradeIcon = 8, c_selectedIcon = 10;
    const common::CodeProperty* code = m_pManager->GetCodeProperty();
    if (code->code.code.empty())
        return 0;
    const COLORREF color = ChartColor(CHART_HEAD_NAME).color;
    items.push_back(MakeTitleTextItem(code->name, color, this));
    if (!m_strColorFormula.IsEmpty())
        items.push_back(MakeTitleTextItem(m_strColorFormula, color, this, c_colorIcon));
    if (!m_strTradeFormula.IsEmpty())
        items.push_back(
            MakeTitleTextItem(m_strTradeFormula, color, this, m_bTradeSelected ? c_selectedIcon : c_tradeIcon));
    // This is the size of the whole list, including items it held before the call.
    return static_cast<int>(items.size());
}

void CTechKLineImp::SetOverlayIndexDisplay(int type, BOOL show) {
    if (IQxKLineTab* tab = m_pManager->GetKLineTab())
        tab->SetMarketIndustryDisplay(type, show);
}
