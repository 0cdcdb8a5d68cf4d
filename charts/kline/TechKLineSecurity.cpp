// Another security in the same diagram.
#include <cmath>

#include "charts/kline/TechKLineMgr.h"

// Setting the same security again still resets the zoom, widths and minute data and repaints, but
// keeps the bars and the requests under way. A null or empty code changes nothing.
void CTechKLineMgr::SetCodeProperty(const common::CodeProperty* code) {
    if (!code || code->code.code.empty())
        return;
    const bool changed = code->code != m_codeProperty.code;
    // Read before the base class takes the new code; ApplyCodeKind needs to know which market was
    // left.
    const bool wasExtended = m_codeProperty.code.market == common::MARKET_EX;
    if (changed) {
        SaveLayoutIfChanged();  // the next one may bring panes of its own
        // Must come before ClearData: with the ids gone, a task that gets the data lock later
        // can't put the old security's bars back.
        CancelAllRequests();
    }
    {
        const std::lock_guard lock(m_mtxData);
        m_kline.ResetZoom();
        for (const PanePtr& pane : m_listKLinePanes) {
            if (pane->IsVisible())
                pane->SetBarWidth(m_kline.GetBarWidth());
        }
        // Asked after the widths are set, so that the number of bars requested goes with the zoom
        // just reset.
        if (const PanePtr main = GetMainPane())
            m_nRequestCount = main->GetMaxBarCount();
        if (changed)
            ClearData();
        CDrawBase::SetCodeProperty(code);
        // An empty list of days still counts as one day.
        m_fenshi.InitData(m_codeProperty, 0, false, max<int>(m_vecHisDays.size(), 1));

        // An index has no single trades.
        if (m_nTechType == CHART_KLINE && m_nPeriod == PERIOD_TICK && code->code.type == common::TYPE_INDEX) {
            ShowTicksAlone(false);
            m_nPeriod = PERIOD_DAY;
            if (m_pBottom)
                m_pBottom->SetPeriod(m_nPeriod);
        }
    }
    if (changed) {
        ClearMoveTip();
        m_timeStatistics.Hide();
        m_hisTrend.Hide();
        RefreshLinkedPanes(*code);
        ApplyOverlaySettings();
        ApplyCodeKind(wasExtended);
        ISelfBlockManager::instance()->updateStockDingPanData(code->code);
    }
    m_dwLastClickTick = GetTickCount();
    UpdateToolBar();
    RecalcLayout();
    InvalidateRect({});
}

// An index of the extended market has panes of its own, without tabs to change them. After it the user's come back.
void CTechKLineMgr::ApplyCodeKind(bool wasExtended) {
    const bool extended = m_codeProperty.code.market == common::MARKET_EX;
    if (m_pTab)
        m_nTabHeight = extended ? 0 : m_pTab->GetHeight();
    // Leaving the extended market drops its panes and gives the K-line an empty layout. That
    // layout is the active one if the K-line is shown, else the hidden one. ReCreate builds the
    // panes anew after the lock is released.
    if (wasExtended && !extended) {
        {
            const std::lock_guard lock(m_mtxData);
            RestoreMaximisedPanes();
            m_bLayoutDirty = false;
            m_pDragPane.reset();
            m_listKLinePanes.clear();
            (m_nTechType == CHART_KLINE ? m_pPaneLayout : m_pHiddenLayout) =
                std::make_unique<CTechKLineLayout>(this, m_pRegionNode);
        }
        ReCreate(nullptr);
    }
    ICalcoraMng* formulas = GetFormulaMng();
    if (!extended || m_nTechType != CHART_KLINE || !formulas)
        return;
    // If the formulas don't know the indicator, its name is empty and nothing is switched.
    if (const ExpPropery line = formulas->GetIndexProperty("生命线", INDEX_TECHNICAL); !line.name.IsEmpty())
        SwitchIndicator(line, false);
    const TechTemplete volume{"二图", "成交量(VOL),1", 0.6, 0};
    ApplyTemplate(&volume, true);
}

void CTechKLineMgr::ClearData() {
    // SetCodeProperty calls this while it holds the same mutex, so m_mtxData has to be recursive.
    const std::lock_guard lock(m_mtxData);
    SetVisibleRange(0, 0, 0);
    m_bAtLastBar = true;
    // The saved panes are cleared as well; otherwise they could come back with lines of the former
    // security. The lists are copied here, but their pointers lead to the same panes.
    for (const PaneList& panes : {m_listKLinePanes, m_listFenshiPanes, m_listSavedKLinePanes, m_listSavedFenshiPanes}) {
        for (const PanePtr& pane : panes)
            pane->ClearLines();
    }
    m_fenshi.FreeData();
    m_kline.Clear();
    m_mapAttachIndex.clear();
    ResetCursor();
}

// Texts that are no numbers are left out, the others still count.
std::vector<PriceLine> CTechKLineMgr::BuildPriceLines() {
    constexpr COLORREF c_above = 0x27279F, c_below = 0x3D691D;
    std::vector<PriceLine> lines;
    DingPanData watch;
    if (CountBars() == 0 || !ISelfBlockManager::instance()->getStockDingPanData(m_codeProperty.code, watch).ok)
        return lines;
    const double preClose = m_codeProperty.preClose;
    const auto add = [&](const std::string& text, COLORREF color, int style, double factor, double offset) {
        char* end = nullptr;
        const double number = std::strtod(text.c_str(), &end);
        // The whole text has to be a number: an empty text or \"12.5x\" is left out, and so are
        // infinity and NaN, which strtod accepts.
        if (end != text.c_str() && *end == 0 && std::isfinite(number))
            lines.push_back({color, style, 1, number * factor + offset});
    };
    // Prices are drawn in thousandths: \"12.5\" becomes 12500.
    add(watch.upPrice, c_above, PS_DASH, 1000, 0);
    add(watch.downPrice, c_below, PS_DASH, 1000, 0);
    // Ranges are percentages of the previous close. With 10000 and \"5\" the upper line is 5 * 100
    // + 10000 = 10500 and the lower one 9500. Without a close both would fall on 0, so they are
    // left out.
    if (preClose > 0) {
        add(watch.upRange, c_above, PS_SOLID, preClose / 100, preClose);
        add(watch.downRange, c_below, PS_SOLID, -preClose / 100, preClose);
    }
    return lines;
}
