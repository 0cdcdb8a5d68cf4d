// One indicator over the whole area below the prices, entered and left by a double click. It is shown by panes of its
// own, which are kept for the next time; those of the chart wait behind them. Of the minutes the volume stays in sight.
#include <algorithm>

#include "charts/kline/PaneSet.h"

bool CPaneSet::ToggleMaximised(CPoint point) {
    const auto isAt = [point](const PanePtr& pane) {
        return pane->IsVisible() && pane->GetPlotColumnRect().PtInRect(point);
    };
    const PanePtr main = GetMain(), volume = FindVolumeBelowMain();
    if (!main || isAt(main) || (!IsBars() && (!volume || isAt(volume))))
        return false;
    if (m_bMaximised) {
        if (std::ranges::any_of(m_views, isAt))
            Restore();
        return true;
    }

    PaneList below = m_panes;
    below.remove_if([&main](const PanePtr& pane) {
        return !pane->IsVisible() || !pane->IsIndicatorPane() || pane->GetRect() == main->GetRect();
    });
    const size_t clicked = std::ranges::count_if(below, isAt);
    if (m_layout.GetSplitterCount() <= (volume ? 2 : 1) || clicked == 0)
        return true;
    while (m_views.size() < clicked)
        m_views.emplace_back(Make("", false))->SetAdded(TRUE);
    auto view = m_views.begin();
    for (const PanePtr& pane : below) {
        pane->SetActive(FALSE);
        if (!isAt(pane))
            continue;
        m_pChosenView = *view++;
        m_pChosenView->SetVisible(TRUE);
        m_pChosenView->SetIndicatorName(pane->GetIndicatorName());
        m_pChosenView->SetIndexProperty(pane->GetIndexProperty());
        m_pChosenView->SetOverlay(pane->IsOverlay());
        m_pChosenView->SetOverlayOrder(pane->GetOverlayOrder());
    }
    m_bMaximised = true;
    PlaceViews();
    return true;
}

void CPaneSet::Restore() {
    m_bMaximised = false;
    m_pChosenView.reset();
    for (const PanePtr& view : m_views)
        view->SetVisible(FALSE);
    for (const PanePtr& pane : m_panes)
        pane->SetActive(TRUE);
}

void CPaneSet::PlaceViews() {
    if (!m_bMaximised)
        return;
    const PanePtr volume = FindVolumeBelowMain();
    CRect area = m_layout.GetArea();
    area.top = (volume ? volume : GetMain())->GetRect().bottom;
    for (const PanePtr& view : m_views)
        view->SetRect(area);
}
