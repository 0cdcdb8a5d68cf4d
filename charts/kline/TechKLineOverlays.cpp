// Further securities over the prices: the index of the market, that of the industry, and stocks that the user picks.
#include <algorithm>
#include <set>

#include "charts/data/Texts.h"
#include "charts/kline/TechKLineMgr.h"
#include "charts/panes/DrawTStockTrendAdd.h"
#include "charts/panes/DrawTechLinePLMR.h"
#include "charts/panes/TechKLineImpAdd.h"
#include "marketdata/ICodePropertyMng.h"
#include "platform/user/User.h"

namespace {

constexpr int c_mostOverlays = 8;

IOverlaidSecurity* OverlayOf(const PanePtr& pane) {
    return dynamic_cast<IOverlaidSecurity*>(pane.get());
}

bool FindCode(const common::CodeID& code, common::CodeProperty& out) {
    std::shared_ptr<common::CodeProperty> found;
    if (code.code.empty() || !ICodePropertyMng::instance()->getCodeProperty(code, found).ok || !found)
        return false;
    out = *found;
    return true;
}

// The indexes have colours of their own, unless a stock has taken one already.
int FreeColor(const PaneList& overlays, int mode) {
    std::set<int> used;
    for (const PanePtr& pane : overlays)
        used.insert(OverlayOf(pane)->m_nColor);
    int color = mode == OVERLAY_STOCK ? 0 : mode;
    for (int i = 0; i < c_mostOverlays && used.count(color); ++i)
        color = i;
    return color;
}

}  // namespace

void CTechKLineMgr::PostPaneWork(std::weak_ptr<CTechKLineImp> pane, std::function<void(CTechKLineImp&)> work) {
    m_tasks->Post([this, pane = std::move(pane), work = std::move(work)] {
        {
            const std::lock_guard lock(m_mtxData);
            PanePtr held = pane.lock();
            if (!held)
                return;
            work(*held);
            m_calculated.insert(std::move(held));
        }
        InvalidateRect({});
    });
}

PanePtr CTechKLineMgr::FindOverlay(int mode) {
    PaneList overlays;
    CollectPanes(overlays, PANE_OVERLAY_STOCK, nullptr, false);
    const auto found = std::find_if(overlays.begin(), overlays.end(),
                                    [mode](const PanePtr& pane) { return OverlayOf(pane)->m_nMode == mode; });
    return found == overlays.end() ? PanePtr() : *found;
}

// The STAR and ChiNext boards have indexes of their own.
common::CodeID CTechKLineMgr::MarketIndexOf(const common::CodeProperty& stock) {
    constexpr int c_chiNext = 216003, c_star = 216011;
    common::CodeID index{common::TYPE_INDEX, stock.code.market, ""};
    if (stock.code.code.empty())
        return index;
    if (stock.code.market == common::MARKET_SH)
        index.code = stock.boardCode == c_star ? "000688" : "000001";
    else if (stock.code.market == common::MARKET_SZ)
        index.code = stock.boardCode == c_chiNext ? "399006" : "399001";
    return index;
}

bool CTechKLineMgr::GetMarketIndexCode(const common::CodeProperty& stock, common::CodeProperty& out) {
    return FindCode(MarketIndexOf(stock), out);
}

PanePtr CTechKLineMgr::MakeOverlayPane(const common::CodeProperty& code, int mode) {
    const PanePtr main = GetMainPane();
    if (!main)
        return nullptr;
    PanePtr pane;
    if (m_nTechType == CHART_KLINE) {
        pane = std::make_shared<CTechKLineImpAdd>(this, GetRegionNode(), main->GetBarWidth());
    } else {
        pane = std::make_shared<CDrawTStockTrendAdd>(this, GetRegionNode());
        pane->SetBarCount(main->GetBarCapacity());
    }
    OverlayOf(pane)->SetOverlayCode(code);
    OverlayOf(pane)->m_nMode = mode;
    pane->SetOverlay(1);
    pane->SetRect(main->GetRect());
    return pane;
}

// Chosen again, it goes.
int CTechKLineMgr::AddOverlayCode(const common::CodeID& code, bool toggle, int mode) {
    constexpr int c_done = 16, c_refused = -1;
    PaneList overlays;
    CollectPanes(overlays, PANE_OVERLAY_STOCK, nullptr, false);
    for (const PanePtr& pane : overlays) {
        if (!toggle || pane->GetCodeProperty()->code != code)
            continue;
        if (OverlayOf(pane)->m_nMode == mode)
            RemovePane(pane);
        else if (mode != OVERLAY_STOCK)
            OverlayOf(pane)->m_nMode = mode;
        return c_done;
    }
    if (code == m_codeProperty.code || overlays.size() >= c_mostOverlays)
        return c_refused;
    if (m_nTechType == CHART_KLINE && m_nPeriod == PERIOD_TICK) {
        MessageBox(GetHWnd(), ChartText(4849, "分笔图中不支持代码或指数代码的叠加！"), ChartText(10064, "提示"),
                   MB_OK | MB_ICONINFORMATION);
        return c_refused;
    }
    common::CodeProperty property;
    if (!FindCode(code, property)) {
        property.code = code;
        property.name = code.code;
    }
    const PanePtr pane = MakeOverlayPane(property, mode);
    if (!pane)
        return 0;
    OverlayOf(pane)->m_nColor = FreeColor(overlays, mode);
    {
        const std::lock_guard lock(m_mtxData);
        if (m_nTechType == CHART_KLINE)
            SetScaleMode(SCALE_PERCENT);
        GetPaneList().push_back(pane);
        LayoutChangedPanes();
        LayoutMaximisedPanes();
        OverlayOf(pane)->RequestData();
    }
    return c_done;
}

void CTechKLineMgr::AddOverlay(const common::CodeProperty& code, int mode) {
    if (code.code.code.empty())
        return;
    if (const PanePtr main = GetMainPane())
        main->SetChartStyle(KLINE_CANDLE);
    if (AddOverlayCode(code.code, true, mode) > 0)
        InvalidateRect({});
}

void CTechKLineMgr::OverlayRelatedIndex(bool toggle) {
    common::CodeProperty index;
    if (!IsLeadCode(nullptr, false) && GetMarketIndexCode(m_codeProperty, index) &&
        AddOverlayCode(index.code, toggle, OVERLAY_MARKET) > 0)
        InvalidateRect({});
}

void CTechKLineMgr::RemoveAllOverlays() {
    PaneList overlays;
    CollectPanes(overlays, PANE_OVERLAY_STOCK, nullptr, false);
    for (const PanePtr& pane : overlays)
        RemovePane(pane);
    InvalidateRect({});
}

// The indexes that the settings ask for, of stocks only.
void CTechKLineMgr::ApplyOverlaySettings() {
    IQxKLineTab* tab = GetKLineTab();
    if (!GetMainPane() || (m_nTechType == CHART_KLINE && m_nPeriod == PERIOD_TICK))
        return;
    const bool stock = m_codeProperty.code.type == common::TYPE_STOCK && !m_codeProperty.code.code.empty();
    for (const int mode : {OVERLAY_MARKET, OVERLAY_INDUSTRY}) {
        const PanePtr pane = FindOverlay(mode);
        const bool wanted = stock && tab && tab->GetMarketIndustryDisplay(mode);
        common::CodeProperty industry;
        if (!wanted)
            RemovePane(pane);
        else if (pane)
            RefreshLinkedPanes(m_codeProperty);
        else if (mode == OVERLAY_MARKET)
            OverlayRelatedIndex(true);
        else if (FindCode(m_codeProperty.industryBlock, industry))
            AddOverlay(industry, OVERLAY_INDUSTRY);
    }
}

int CTechKLineMgr::RequestOverlayData(const common::CodeProperty& code) {
    if (code.code.code.empty() || m_variant == historyRecall)
        return 0;
    const std::lock_guard lock(m_mtxData);  // their quotes never wait for it
    PaneList overlays;
    CollectPanes(overlays, PANE_OVERLAY_STOCK, nullptr, false);
    for (const PanePtr& pane : overlays)
        OverlayOf(pane)->RequestData();
    return 1;
}

void CTechKLineMgr::RefreshLinkedPanes(const common::CodeProperty& code) {
    const std::lock_guard lock(m_mtxData);
    common::CodeProperty index;
    if (const PanePtr market = FindOverlay(OVERLAY_MARKET); market && GetMarketIndexCode(code, index))
        OverlayOf(market)->SetOverlayCode(index);
    if (const PanePtr industry = FindOverlay(OVERLAY_INDUSTRY); industry && FindCode(code.industryBlock, index))
        OverlayOf(industry)->SetOverlayCode(index);
}

// Under m_mtxData, after the chart's own bars changed.
void CTechKLineMgr::AlignOverlays() {
    for (const PanePtr& pane : m_listKLinePanes) {
        if (IOverlaidSecurity* overlay = OverlayOf(pane))
            overlay->AlignToChart();
    }
    if (m_pAdvisoryPane)
        m_pAdvisoryPane->Recalculate();
}
