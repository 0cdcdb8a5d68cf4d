/*
 * Carries a small chart from its creation to its painting: it builds and lays out the panes,
 * follows a security and asks for its data. RequestData turns the needs of the panes into a wish
 * for m_series, whose callback merely invalidates the window or region. Draw then takes the latest
 * snapshot, so the panes change their data while painting and not when it arrives. Until Create
 * has run, m_panes is empty and m_pBottom null.
 */
#include "charts/light/LightChart.h"

#include <algorithm>

#include "diagram/foundation/DiagramVerbs.h"
#include "diagram/foundation/Paper.h"
#include "marketdata/ICodePropertyMng.h"
#include "platform/user/User.h"

void PostOpenPageOfButton(IRegionNode* node, const common::CodeID& code, const CString& button) {
    const char* page = button == "fenshi" ? "FenShiChart"
                       : button == "tech" ? "TechAnalysis"
                       : button == "f10"  ? "F10Info"
                                          : nullptr;
    // A button of another name leaves page null and opens nothing.
    if (page)
        OpenSecurity(node, code, page, false);
}

CLightChart::CLightChart(Mode mode, std::shared_ptr<IQuoteWrapper> quotes, const std::string& thread)
    : m_mode(mode),
      m_series(
          std::move(quotes), [this] { Repaint(); }, thread) {
    m_bVisible = TRUE;
    SetCallAuctionShown(false);
}

// A menu may still hold a pane: it gives its formula back now.
CLightChart::~CLightChart() {
    // The series calls back into this chart, so it is stopped before the panes are touched.
    m_series.Stop();
    for (const auto& pane : m_panes)
        pane->SetIndicatorName({});
}

int CLightChart::Create(IDrawBaseParam* param) {
    CDrawBaseParam none;
    IDrawBaseParam& params = param ? *param : none;
    UpdateParam(&params);
    // A second Create only updates the parameters and keeps the panes.
    if (!m_panes.empty())
        return 1;
    // The bottom bar must exist first, because CreatePanes sets its period label.
    m_pBottom = std::make_unique<CDrawBottom>(this, m_pRegionNode);
    CreatePanes(&params);
    for (const auto& pane : m_panes)
        pane->SetVisible(TRUE);
    m_panes.back()->SetBottomPane(TRUE);

    // The two parameters count in opposite ways. A single chart needs display_drawbox other than 0
    // to get past the first branch, and then, like a normal chart, gets the box if DrawBoxVisible
    // is 0. A cell gets none.
    if (m_mode == single && params.GetInt("display_drawbox", 0) == 0) {
        SuppressCrossCursor(true);
    } else if (m_mode != cell && params.GetInt("DrawBoxVisible", 0) == 0) {  // 1 means none
        m_pDrawBox = std::make_unique<CDrawBox>(this);
        m_pDrawBox->SetMode(GetChartType());
        m_pDrawBox->m_bShown = true;
    }
    return 1;
}

int CLightChart::UpdateParam(IDrawBaseParam* param) {
    if (param)
        m_bIsBlock = param->GetInt("IsBlock", 0) != 0;
    return 1;
}

void CLightChart::SetRegionNode(IRegionNode* node) {
    for (const auto& pane : m_panes)
        pane->SetRegionNode(node);
    if (m_pBottom)
        m_pBottom->SetRegionNode(node);
    CDrawBase::SetRegionNode(node);
}

BOOL CLightChart::SetRect(CRect rect) {
    CDrawBase::SetRect(rect);
    if (rect.IsRectEmpty() || m_panes.empty())
        return TRUE;
    if (m_pBottom->IsVisible()) {
        // In a chart lower than the axis the maximum keeps the bottom from rising above the top.
        rect.bottom = std::max<int>(rect.top, rect.bottom - CDrawBottom::c_height);
        m_pBottom->SetRect({rect.left, rect.bottom, rect.right, m_rect.bottom});
    }
    // With top 0 and 300 pixels left above the axis the split is at 200. Every pane but the bottom
    // one gets the same upper rectangle, which lays the overlay exactly over the prices.
    const int split = rect.top + rect.Height() * 2 / 3;
    for (const auto& pane : m_panes) {
        pane->SetRect(pane->IsBottomPane() ? CRect(rect.left, split, rect.right, rect.bottom)
                                           : CRect(rect.left, rect.top, rect.right, split));
    }
    if (const CRect margins = Main().GetDrawRect(); m_pDrawBox)
        m_pDrawBox->SetPosition({rect.left + margins.left + 6, rect.top + margins.top + 8}, m_rect.bottom);
    if (GetChartType() == CHART_KLINE)
        m_view.Fit(GetPaneBarCapacity());
    return TRUE;
}

void CLightChart::SetVisible(BOOL visible) {
    CDrawBase::SetVisible(visible);
    m_isJustShown = visible;
    if (visible)
        RequestData(false);
    else
        CancelData();
}

void CLightChart::SetCodeProperty(const common::CodeProperty* code) {
    // A single chart ignores the security of its page; it gets its own through FollowLinkedCode.
    if (m_mode != single && code && !code->code.code.empty())
        SetCode(*code);
}

void CLightChart::SetCode(const common::CodeProperty& code) {
    // The same security again changes nothing, so its data and cursor stay.
    if (code.code == m_codeProperty.code)
        return;
    m_codeProperty = code;
    // MouseMove measures the pause after a change from this tick.
    m_dwCodeTick = GetTickCount();
    ClearData();
}

void CLightChart::ClearData() {
    CancelData();
    ForgetData();
    ResetCursor();
    Repaint();
}

// A page shows its diagrams and then has them ask, as if they had not done so.
int CLightChart::GetRequestData(IRequestCollector*, const common::CodeProperty* code, BOOL force) {
    SetCodeProperty(code);
    // SetVisible has already asked, so until the first Draw clears m_isJustShown a forced request
    // goes out as an ordinary one.
    RequestData(force && !m_isJustShown);
    return HasCode();
}

ChartWish CLightChart::MakeWish() {
    ChartWish wish = BeginWish();
    for (const auto& pane : m_panes)
        pane->AddToWish(wish);
    // Comes after the panes, so a derived chart has the last word, as with the number of bars.
    CompleteWish(wish);
    return wish;
}

void CLightChart::RequestData(bool again) {
    if (HasCode() && !m_panes.empty())
        m_series.Ask(MakeWish(), again);
}

void CLightChart::TakeSnapshot() {
    TakeData(m_series.Latest());
    if (const auto known = PropertyOf(m_codeProperty.code))  // it may have a new name since yesterday
        m_codeProperty = *known;
    // Must come last: the line above may replace the whole property, and with it the previous
    // close that belongs to the minutes shown.
    if (GetChartType() == CHART_FENSHI)
        m_codeProperty.preClose = m_fenshi.GetCode().preClose;
}

void CLightChart::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    // m_bIsBlock decides which of the two notices is followed; the other is ignored.
    if (id == (m_bIsBlock ? LAYOUT_BLOCK_CHOSEN : LAYOUT_LINKED_STOCK) && m_mode == single && param) {
        FollowLinkedCode(param);
    } else if (id == LAYOUT_PAGE_LEFT) {
        ShowCrossCursor(false);
        ResetCursor();
    } else if (id == LAYOUT_SETTINGS_CHANGED) {
        ReloadSettings();
    }
}

// Behind another tab it only notes the security, and asks when it is shown.
void CLightChart::FollowLinkedCode(IDrawBaseParam* param) {
    common::CodeID code;
    param->GetCodeID(code);
    // No selection, or the block 000000, becomes an empty property that clears the chart. A code
    // without a known property returns below and leaves the old security in place.
    const bool none = code.code.empty() || (code.code == "000000" && code.type == common::TYPE_BLOCK);
    const auto known = none ? std::make_shared<common::CodeProperty>() : PropertyOf(code);
    if (!known)
        return;
    SetCode(*known);
    if (m_bVisible)
        RequestData(false);
}

void CLightChart::ReloadSettings() {
    ReloadColorFontIfModified();
    const bool lead = RefreshLeadSetting();
    LoadSettings();
    SetCallAuctionShown(false);
    // The rectangle is the same, but the panes are laid out again with the reloaded settings.
    SetRect(m_rect);
    if (lead && m_bVisible)
        RequestData(true);
    Repaint();
}

void CLightChart::PostOpenChart(short techType) {
    OpenSecurity(m_pRegionNode, m_codeProperty.code, "", m_mode == cell, techType);
}

int CLightChart::OpenFullChart() {
    if (!HasCode())
        return 0;
    // The code passed on is made from the period type alone, so the definition of a custom period
    // is stored beforehand.
    if (GetPeriodType() == PERIOD_CUSTOM)
        SetMultiDayLine(GetCustomPeriod());
    PostOpenChart(Kind().Code(GetPeriodType()));
    return 1;
}

void CLightChart::Repaint() {
    // Read once into a local, since another thread may change m_window between the test and the
    // call.
    if (const HWND window = m_window)
        ::InvalidateRect(window, nullptr, FALSE);
    else
        InvalidateRegion(nullptr, FALSE);
}

void CLightChart::InvalidateRect(CRect) {
    Repaint();
}

int CLightChart::GetDateMarkText(int first, CString* text, short period) {
    return Kind().DateMark(*this, first, text, period);
}

void CLightChart::GetValueRange(double* max, double* min, double* base) {
    *max = *min = *base = 0;
    if (m_panes.empty())
        return;
    Main().GetValueRange(max, min, base);
    for (const auto& pane : m_panes) {
        double high = 0, low = 0, ignored = 0;
        if (pane->IsOverlay() && pane->GetStyleFlag())
            pane->GetValueRange(&high, &low, &ignored);
        // High and low both 0 mean that the overlay has no range; taking them would pull the
        // minimum down to 0. Prices from 10 to 12 with an overlay from 9.5 to 12.5 give 9.5 to
        // 12.5, while base stays that of the price pane.
        if (high == 0 && low == 0)
            continue;
        *max = std::max(*max, high);
        *min = std::min(*min, low);
    }
}

// Clipped, or a long title would run into the neighbour.
int CLightChart::Draw(CDC* dc) {
    m_isJustShown = false;
    if (!dc || m_rect.IsRectEmpty() || m_rect.Height() < CDrawBottom::c_height)
        return -1;
    TakeSnapshot();
    // Painted before the early return, so a chart without panes and an empty cell still get their
    // background.
    dc->FillSolidRect(&m_rect, PaperOf(*dc, ChartColor(CHART_BACKGROUND).color));
    if (m_panes.empty() || (m_mode == cell && !HasCode() && !m_bSelected))
        return 0;
    // No return lies between here and RestoreDC, or the clipping would stay on the caller's
    // context.
    const int saved = dc->SaveDC();
    dc->IntersectClipRect(&m_rect);
    if (m_bSelected) {
        const CRect strip(m_rect.left + 1, m_rect.top + 1, m_rect.right - 1, m_rect.top + Main().GetDrawRect().top - 1);
        dc->FillSolidRect(&strip, PaperOf(*dc, ChartColor(CHART_QUOTE_HIGHLIGHT).color));
    }
    if (m_mode != cell || HasCode()) {
        for (const auto& pane : m_panes)
            pane->Draw(dc);
        DrawAxesAndMarks(dc);
        DrawWhyEmpty(dc, Main().GetRect());
    }
    dc->RestoreDC(saved);
    return 0;
}

int CLightChart::DrawOverlay(CDC* dc) {
    // Has to run before the test, because it can take the cursor away when its bar has left the
    // visible range.
    FollowCursorBar();
    if (!dc || !m_bCursorShown || m_ptCursor.x < 0)
        return 0;
    DrawCrossCursor(dc);
    m_pBottom->SetCursorBar(m_view.cursor, m_ptCursor.x);
    m_pBottom->DrawOverlay(dc);
    if (IsDrawBoxShown()) {
        const int saved = dc->SaveDC();
        dc->IntersectClipRect(&m_rect);
        Kind().FillBox(*this, *m_pDrawBox);
        m_pDrawBox->Draw(dc);
        dc->RestoreDC(saved);
    }
    return 0;
}
