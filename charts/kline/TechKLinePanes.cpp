// Which panes the diagram has, and where.
#include <algorithm>

#include "charts/kline/TechKLineMgr.h"

PaneList CTechKLineMgr::GetSavedPanes() {
    return m_nTechType == CHART_KLINE ? m_listSavedKLinePanes : m_listSavedFenshiPanes;
}

// The main pane is the first of the list, so the order of the list has a meaning and must be kept.
// It is null while there are no panes.
PanePtr CTechKLineMgr::GetMainPane() {
    const PaneList& panes = GetPaneList();
    return panes.empty() ? PanePtr() : panes.front();
}

PanePtr CTechKLineMgr::GetBottomPane() {
    const PaneList& panes = GetPaneList();
    const auto found =
        std::find_if(panes.begin(), panes.end(), [](const PanePtr& pane) { return pane->IsBottomPane(); });
    return found == panes.end() ? PanePtr() : *found;
}

// Overlays share the rectangle of the pane they lie on, so they are passed over and the pane
// beneath is found.
PanePtr CTechKLineMgr::OwnPaneAtPoint(CPoint point) {
    for (const PanePtr& pane : GetPaneList()) {
        if (pane->IsVisible() && !pane->IsOverlay() && pane->GetPaneRect().PtInRect(point))
            return pane;
    }
    return nullptr;
}

// The panes are appended and the result is the size of the whole list, so it is a count of matches
// only if the list came in empty.
int CTechKLineMgr::CollectPanes(PaneList& out, int mask, const CTechKLineImp* reference, bool skipOrdered) {
    const bool kline = m_nTechType == CHART_KLINE;
    // With an indicator as reference while the chart is zoomed, the panes are looked for in the
    // saved list.
    const bool maximised = kline && m_bZoomKLine && reference && !const_cast<CTechKLineImp*>(reference)->IsPricePane();
    for (const PanePtr& pane : maximised ? m_listSavedKLinePanes : GetPaneList()) {
        if (!pane->IsVisible() || !pane->IsOverlay() || !(pane->GetPaneKind() & mask))
            continue;
        // Equal rectangles mean the same place. On the minutes neither the order nor the reference
        // narrows the search.
        if (kline && ((skipOrdered && pane->GetOverlayOrder()) ||
                      (reference && pane->GetPaneRect() != reference->GetPaneRect())))
            continue;
        out.push_back(pane);
    }
    return static_cast<int>(out.size());
}

// Order 0 marks an overlay without a number, so it does not count here.
PaneList CTechKLineMgr::GetOverlaidPanes(const CTechKLineImp* pane) {
    PaneList panes;
    for (const PanePtr& other : m_listKLinePanes) {
        if (other->IsVisible() && other->IsOverlay() && other->GetOverlayOrder() &&
            other->GetPaneRect() == pane->GetPaneRect())
            panes.push_back(other);
    }
    return panes;
}

PanePtr CTechKLineMgr::TakePaneFromList(PaneList& panes, const PanePtr& pane) {
    const std::lock_guard lock(m_mtxData);
    const PanePtr kept = pane;  // may be the list's own
    panes.remove(kept);
    return kept;
}

PaneList CTechKLineMgr::GetAllPanes() {
    const std::lock_guard lock(m_mtxData);
    PaneList panes = GetPaneList();
    // While a pane is maximised, the others are in the saved list. GetSavedPanes returns a copy,
    // so splicing leaves the member whole.
    if (IsPaneMaximised())
        panes.splice(panes.end(), GetSavedPanes());
    return panes;
}

void CTechKLineMgr::ForEachPane(const std::function<void(const PanePtr&)>& action) {
    // The action runs on a copy and after the lock is released, so it may change the lists itself.
    for (const PanePtr& pane : GetAllPanes())
        action(pane);
}

void CTechKLineMgr::FitVisibleRange() {
    const std::lock_guard lock(m_mtxData);
    const PanePtr main = GetMainPane();
    const int room = main ? main->GetBarCapacity() : 0;
    if (room <= 0)
        return;
    // With room for 100 of 250 bars, an end of 300 becomes 250 and the start 150. An end of 60
    // would start at -40, so the range becomes 0 to 100. With only 30 bars it is 0 to 30.
    m_nEndPos = min(m_nEndPos, m_nPointCount);
    m_nStartPos = m_nEndPos - room;
    if (m_nStartPos < 0) {
        m_nStartPos = 0;
        m_nEndPos = min(room, m_nPointCount);
    }
    m_bAtLastBar = m_nEndPos == m_nPointCount;
}
