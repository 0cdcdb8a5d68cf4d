// One indicator over the whole area below the prices, entered and left by a double click. It is shown by panes of its
// own, which are kept for the next time; those of the chart wait behind them.
#include "charts/kline/TechKLineMgr.h"

PanePtr CTechKLineMgr::FindTrendVolume() {
    for (const PanePtr& pane : GetPaneList()) {
        if (pane->IsVisible() && pane->IsTrendVolume())
            return pane;
    }
    return nullptr;
}

// Of an intraday chart the volume stays in sight as well.
int CTechKLineMgr::GetIndicatorAreaTop() {
    // The price pane must exist; LayoutMaximisedPanes checks that first. With prices ending at 300
    // and the intraday volume reaching from 300 to 380, the area starts at 380. A volume pane that
    // does not begin right at 300 is ignored, and the area starts there.
    const int top = GetMainPane()->GetRect().bottom;
    const PanePtr volume = m_nTechType == CHART_FENSHI ? FindTrendVolume() : PanePtr();
    return volume && volume->GetRect().top == top ? int(volume->GetRect().bottom) : top;
}

// Returns 0 for a point on the prices or on the intraday volume, and when that volume is not
// directly below the prices. Other points give 1, even where nothing changes.
int CTechKLineMgr::ToggleMaximisedPane(CPoint point) {
    const std::lock_guard lock(m_mtxData);
    const bool kline = m_nTechType == CHART_KLINE;
    const auto isAt = [point](const PanePtr& pane) {
        return pane->IsVisible() && pane->GetPlotColumnRect().PtInRect(point);
    };
    const PanePtr main = GetMainPane();
    if (!main || isAt(main))
        return 0;
    if (!kline) {
        const PanePtr volume = FindTrendVolume();
        if (!volume || isAt(volume) || volume->GetRect().top != main->GetRect().bottom)
            return 0;
    }
    if (IsPaneMaximised()) {
        const PaneList shown = GetSavedPanes();
        if (std::any_of(shown.begin(), shown.end(), isAt))
            RestoreMaximisedPanes();
        InvalidateRect({});
        return 1;
    }

    const int areas = m_pPaneLayout ? m_pPaneLayout->GetSplitterCount() + 1 : 0;
    PaneList below, clicked;
    for (const PanePtr& pane : GetPaneList()) {
        // A pane with the rectangle of the price pane is drawn over the prices and is not part of
        // the area below. Several panes can share one rectangle there too, which is why clicked is
        // a list.
        if (!pane->IsVisible() || !pane->IsIndicatorPane() || pane->GetRect() == main->GetRect())
            continue;
        below.push_back(pane);
        if (isAt(pane))
            clicked.push_back(pane);
    }
    // Bars need at least three areas, the prices and two below; intraday charts need four, as the
    // volume stays. With fewer there is just one indicator area, which has nothing to gain.
    if (areas <= (kline ? 2 : 3) || clicked.empty())
        return 1;

    PaneList& views = kline ? m_listSavedKLinePanes : m_listSavedFenshiPanes;
    // The kept views grow to the number needed and are not cut back. With two kept and one pane
    // clicked, the second stays hidden as RestoreMaximisedPanes left it. If creation fails, no
    // pane of the chart has been touched yet.
    while (views.size() < clicked.size()) {
        PanePtr view = CreateViewPane();
        if (!view)
            return 1;
        views.push_back(std::move(view));
    }
    // Taken after the loop above, since push_back can invalidate iterators.
    auto view = views.begin();
    for (const PanePtr& pane : clicked) {
        SetSelectedPane(*view);
        (*view)->ClearLines();
        (*view)->SetVisible(TRUE);
        (*view)->SetIndicatorName(pane->GetIndicatorName());
        (*view)->SetIndexProperty(pane->GetIndexProperty());
        (*view)->SetOverlay(pane->IsOverlay());
        (*view)->SetOverlayOrder(pane->GetOverlayOrder());
        if (kline)
            (*view)->SetBarWidth(pane->GetBarWidth());
        else
            (*view)->SetBarCount(pane->GetBarCapacity());
        ++view;
    }
    // Made inactive but left visible: RestoreMaximisedPanes finds the panes to wake by that
    // visibility.
    for (const PanePtr& pane : below)
        pane->SetActive(FALSE);
    (kline ? m_bZoomKLine : m_bZoomFenshi) = true;
    // Comes after the flag, because the layout does nothing unless IsPaneMaximised holds.
    LayoutMaximisedPanes();
    if (m_ptCursor.x >= 0)
        MoveCursorToPoint(m_ptCursor.x, m_ptCursor.y, -1);  // the value there is another one
    StartFormulaUpdate(GetSavedPanes());
    InvalidateRect({});
    return 1;
}

void CTechKLineMgr::RestoreMaximisedPanes() {
    // ToggleMaximisedPane calls this with the lock already held, so m_mtxData has to allow its
    // owner to lock it again.
    const std::lock_guard lock(m_mtxData);
    if (!IsPaneMaximised())
        return;
    for (const PanePtr& pane : GetSavedPanes())
        pane->SetVisible(FALSE);
    (m_nTechType == CHART_KLINE ? m_bZoomKLine : m_bZoomFenshi) = false;
    // The selection may still point at one of the views just hidden.
    SetSelectedPane(nullptr);
    for (const PanePtr& pane : GetPaneList()) {
        if (pane->IsVisible())
            pane->SetActive(TRUE);
    }
}

void CTechKLineMgr::LayoutMaximisedPanes() {
    const std::lock_guard lock(m_mtxData);
    if (!IsPaneMaximised() || !GetMainPane())
        return;
    const CRect area(m_rect.left, GetIndicatorAreaTop(), m_rect.right, GetPaneArea().bottom);
    for (const PanePtr& pane : GetSavedPanes()) {
        if (pane->IsVisible())
            pane->SetRect(area);
    }
}

PanePtr CTechKLineMgr::CreateViewPane() {
    PanePtr pane = MakePane("", false);
    if (pane)
        pane->SetAdded(TRUE);
    return pane;
}

PaneList CTechKLineMgr::GetDrawToolPanes() {
    PaneList panes;
    // While an indicator is maximised, the panes waiting below are inactive and drop out here. The
    // price pane stays, and the visible views are added after it.
    for (const PanePtr& pane : GetPaneList()) {
        if (pane->IsVisible() && pane->IsActive())
            panes.push_back(pane);
    }
    if (!IsPaneMaximised())
        return panes;
    for (const PanePtr& pane : GetSavedPanes()) {
        if (pane->IsVisible())
            panes.push_back(pane);
    }
    return panes;
}
