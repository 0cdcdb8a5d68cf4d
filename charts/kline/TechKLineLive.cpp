// Pushed bars, and the indicators that follow them.
#include "charts/Log.h"
#include "charts/data/SpecialIndicators.h"
#include "charts/kline/TechKLineMgr.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "outside/sharedon/VersionDefine.h"

// The bar and the attached values are captured by copy, because the task runs after the caller's
// references may be gone. A failed result, or an id that is no longer outstanding, is dropped
// before anything is posted.
void CTechKLineMgr::onRealTimeKline(int id, const common::Result& result, const common::KlineBar& bar,
                                    const RealTimeIndicatorMap& attached) {
    if (result.ok && Outstanding(m_setKLineReq, id))
        m_tasks->Post([this, id, bar, attached] { doRealTimeQuote(id, bar, attached); });
}

void CTechKLineMgr::doRealTimeQuote(int id, const common::KlineBar& bar, const RealTimeIndicatorMap& attached) {
    const CPerformanceTesting testing("CTechKLineMgr::doRealTimeQuote");
    {
        const std::lock_guard lock(m_mtxData);
        // The request can be cancelled between the post and this task, so its id is looked up
        // again under the lock. A bar that UpdateRealTimeBar turns down ends the task without
        // recalculation or repaint.
        if (!Outstanding(m_setKLineReq, id) || !m_kline.UpdateRealTimeBar(bar))
            return;
        // The bar goes in first because it may be a new one: the point count and the resize in
        // MergeAttached both read the length that m_kline has after it.
        m_nPointCount = m_kline.GetCount();
        AlignOverlays();
        MergeAttached(attached);
        if (m_bAtLastBar)
            ShowNewestBars();
        RequestCalculation(false);
    }
    StartFormulaUpdate(GetAllPanes());
    InvalidateRect({});
}

// A pushed value belongs to the newest bar.
void CTechKLineMgr::MergeAttached(const RealTimeIndicatorMap& attached) {
    for (const auto& [id, value] : attached) {
        const auto series = m_mapAttachIndex.find(id);
        // A push does not start a series: an id without an entry in m_mapAttachIndex is skipped.
        if (series == m_mapAttachIndex.end())
            continue;
        // With 240 values held and 241 bars, this appends one empty value and the pushed one lands
        // at index 240. Another push for the same bar finds the size right and overwrites that
        // entry.
        series->second.bars.resize(m_kline.GetCount());
        if (!series->second.bars.empty())
            series->second.bars.back() = value;
    }
}

void CTechKLineMgr::onRealTimeTimeShare(int id, const common::Result& result, const common::TimeSharePoint& point,
                                        const RealTimeIndicatorMap&) {
    if (!result.ok || !Outstanding(m_setFenshiReq, id))
        return;
    // Same path as for a pushed bar, except that the attached indicator values are not used for
    // minutes.
    m_tasks->Post([this, id, point] {
        {
            const std::lock_guard lock(m_mtxData);
            if (!Outstanding(m_setFenshiReq, id) || !m_fenshi.UpdateMinuteData(point))
                return;
            m_codeProperty.preClose = m_fenshi.GetCode().preClose;
            ShowMinutes();
            RequestCalculation(false);
        }
        StartFormulaUpdate(GetAllPanes());
        InvalidateRect({});
    });
}

void CTechKLineMgr::onRealTimeCallAuction(int id, const common::Result& result, const common::CallAuctionItem& item) {
    if (!result.ok || !Outstanding(m_setAuctionReq, id))
        return;
    // The id is tested again inside the task, but the repaint is asked for either way. No formula
    // run follows an auction item.
    m_tasks->Post([this, id, item] {
        const std::lock_guard lock(m_mtxData);
        if (Outstanding(m_setAuctionReq, id)) {
            m_fenshi.ApplyCallAuctionRecord(item);
            ShowMinutes();  // the first one of a day empties the chart
        }
        InvalidateRect({});
    });
}

// Waiting tasks hold no pane: a closed one must end on the thread of its window.
void CTechKLineMgr::StartFormulaUpdate(const PaneList& panes) {
    const std::vector<std::weak_ptr<CTechKLineImp>> wanted(panes.begin(), panes.end());
    m_tasks->Post([this, wanted] {
        PaneList held;
        for (const auto& weak : wanted) {
            if (PanePtr pane = weak.lock())
                held.push_back(std::move(pane));
        }
        doUpdateFormula(held);
        const std::lock_guard lock(m_mtxData);
        // The panes pass to m_calculated before held lets go of them, so this task does not drop
        // the last reference to a pane that was closed meanwhile.
        m_calculated.insert(held.begin(), held.end());
        held.clear();
    });
}

// Works in two passes. The first calculates into results without holding the lock across the
// panes; the second hands all lines over under one lock, so whoever holds it sees either the old
// lines of all these panes or the new ones.
void CTechKLineMgr::doUpdateFormula(const PaneList& panes) {
    struct Lines {
        TechLines own, colors;
    };
    std::vector<Lines> results;
    g_logger.Debug("指标计算开始：%d", panes.size());
    for (const PanePtr& pane : panes) {
        // Leaving here discards the results of the panes already calculated; none of them has been
        // handed over yet.
        if (m_tasks->IsDetached())
            return;
        Lines& lines = results.emplace_back();
        const CString name = pane->GetIndicatorName();
        if (const int id = SpecialIndicatorId(name))
            lines.own = LinesOfServer(id, name);
        else
            pane->CalcFormulaLines(lines.own, lines.colors);
        pane->UpdateData();
    }
    {
        const std::lock_guard lock(m_mtxData);
        // Each pane has added exactly one entry, in the order of the list, so both can be walked
        // in step.
        auto result = results.begin();
        for (const PanePtr& pane : panes) {
            pane->SetLines(std::move(result->own), std::move(result->colors));
            ++result;
        }
        MirrorSignalsToMainPane();
    }
    g_logger.Debug("指标计算结束：%d", panes.size());
    InvalidateRect({});
}

// Two editions get one of the indicators under a number of their own.
TechLines CTechKLineMgr::LinesOfServer(int id, const CString& name) {
    constexpr int c_strengthPlus = 18;
    const int edition = IVersionDefine::instance()->GetEdition();
    // Number 18 is looked up as 15 in edition 9 and as 8 in edition 5, and stays 18 elsewhere. The
    // name is left alone, so the style is still parsed under the name of the pane.
    if (id == c_strengthPlus && (edition == 9 || edition == 5))
        id = edition == 9 ? 15 : 8;
    IndicatorSeries series;
    std::vector<COLORREF> colors;
    {
        const std::lock_guard lock(m_mtxData);
        const auto held = m_mapAttachIndex.find(id);
        if (held == m_mapAttachIndex.end())
            return {};
        // Copied under the lock so that the parsing below can run without it.
        series = held->second;
        colors = m_lineColors;
    }
    return ParseSpecialIndexStyle(name, series, colors);
}

void CTechKLineMgr::MirrorSignalsToMainPane() {
    const PanePtr main = m_listKLinePanes.empty() ? PanePtr() : m_listKLinePanes.front();
    if (!main)
        return;
    std::vector<int> colors;
    const CString name = SpecialIndicatorName(c_mirroredIndicator);
    // Needs the lock of its caller and must follow SetLines, as it reads the colours of the bars.
    // If several visible panes match, the last one wins; if none does, the price pane gets an
    // empty list.
    for (const PanePtr& pane : m_listKLinePanes) {
        if (pane->IsVisible() && pane->GetIndicatorName() == name)
            colors = pane->GetBarColors();
    }
    main->SetSignalColors(std::move(colors));
}
