/*
 * Manages the panes of one chart: loading, storing, placing, finding, adding, removing and moving
 * them. The list m_panes holds the chart's panes, m_views those of the maximised view, and the
 * layout works out the rectangles. Removing or dropping a pane first ends the special views, then
 * changes flags, layout and list, and brings back the lone price pane at the end. A count per
 * kind, shared by all sets, lets a set notice that another one has stored its panes since it
 * loaded, and Renew then loads them anew.
 */
#include "charts/kline/PaneSet.h"

#include <algorithm>
#include <utility>

#include "charts/panes/DrawTechLinePLMR.h"

namespace {

int g_stored[CHART_KLINE + 1] = {};  // how often the panes of each kind were stored

// The first match in list order, or an empty pointer.
template <class Accepts>
PanePtr FindPane(const PaneList& panes, Accepts accepts) {
    const auto found = std::find_if(panes.begin(), panes.end(), accepts);
    return found == panes.end() ? PanePtr() : *found;
}

}  // namespace

CPaneSet::CPaneSet(CManagerBase* host, short kind) : m_host(host), m_kind(kind), m_layout(host, this) {}

// Does nothing while there are panes, so loading again needs Clear first.
void CPaneSet::Load(bool useDefault, float scale) {
    if (!m_panes.empty())
        return;
    m_layout.Load(m_kind, m_panes, useDefault, scale);
    m_stored = g_stored[m_kind];
}

// Two sets of a kind load at count 3. When one saves, the count and its own mark become 4; the
// other still has 3 and is outdated. Unsaved changes count as outdated, too, and an empty set
// never does.
bool CPaneSet::IsOutdated() const {
    return !m_panes.empty() && (m_bChanged || m_stored != g_stored[m_kind]);
}

// Securities over the prices, hidden indicators and the maximised view are no part of the settings.
void CPaneSet::Renew(float scale) {
    const PaneList before = m_panes;  // their formulas stay with the calculator until the new ones have them
    // Name and area are noted down before Clear, which ends the maximised view and replaces the
    // layout.
    const CString maximised = m_bMaximised ? m_pChosenView->GetIndicatorName() : CString();
    const CRect area = m_layout.GetArea();
    Clear();
    Load(false, scale);
    for (const PanePtr& pane : before) {
        if (pane->GetPaneKind() == PANE_OVERLAY_STOCK) {
            // These panes are carried over as they are, but the price pane is a new one, so they
            // have to be tied to it again.
            pane->SetChartStyle(GetMain()->GetChartStyle());
            m_layout.Accompany(GetMain().get(), pane.get());
            // Of an indicator only the hidden state is carried over, found by name; one that is no
            // longer in the settings is dropped.
            m_panes.push_back(pane);
        } else if (const PanePtr same = FindIndicator(pane->GetIndicatorName())) {
            same->SetHiddenByMenu(pane->IsHiddenByMenu());
        }
    }
    if (area.IsRectEmpty())
        return;
    SetArea(area);
    // The view is chosen by a point in the pane, so the panes need their rectangles from SetArea
    // first.
    if (const PanePtr pane = maximised.IsEmpty() ? PanePtr() : FindIndicator(maximised))
        ToggleMaximised(pane->GetPlotColumnRect().CenterPoint());
}

void CPaneSet::Clear() {
    Restore();
    m_layout = CTechKLineLayout(m_host, this);
    m_pPressed.reset();
    m_panes.clear();
    m_strTemplete.Empty();
    m_bChanged = false;
}

void CPaneSet::SaveIfChanged() {
    // Reads and clears the mark in one step, so a second call stores nothing.
    if (!std::exchange(m_bChanged, false))
        return;
    m_layout.Save(m_kind);
    // Takes over the raised count at once; otherwise the set would look outdated through its own
    // saving.
    m_stored = ++g_stored[m_kind];
}

void CPaneSet::SetArea(const CRect& area) {
    if (!m_layout.SetArea(area))
        m_layout.LayoutPanes(area);
    PlaceViews();
}

// After panes came or went: the dividing lines follow from where the panes stand.
void CPaneSet::Rearrange() {
    // Without an area yet there is nothing to arrange; SetArea will do it later.
    if (m_layout.GetArea().IsRectEmpty())
        return;
    m_layout.Rebuild();
    PlaceViews();
}

// The scale means a bar width on bar charts and a number of points on the others. SetScale reads
// it the same way, so a value is only good for a set of the same sort.
float CPaneSet::GetScale() const {
    return IsBars() ? GetMain()->GetBarWidth() : static_cast<float>(GetMain()->GetBarCapacity());
}

void CPaneSet::SetScale(float scale) {
    // Also reaches hidden panes, those of the maximised view and the advisory one, so they stay in
    // step with the price pane.
    for (const PanePtr& pane : GetEvery()) {
        if (IsBars())
            pane->SetBarWidth(scale);
        else
            pane->SetBarCount(static_cast<int>(scale));
    }
}

void CPaneSet::ShowMainAlone(bool alone) {
    if (m_panes.empty() || alone == m_layout.IsMainPaneAlone())
        return;
    Restore();
    // Going back makes every pane visible, and going alone leaves only the price pane.
    for (const PanePtr& pane : m_panes)
        pane->SetVisible(!alone || pane == GetMain());
    GetMain()->SetTopRatio(0);  // what was laid over it fixed its range
    GetMain()->SetBottomRatio(0);
    // The layout must know the state before it shares out the room.
    m_layout.SetMainPaneAlone(alone);
    m_layout.LayoutPanes(m_layout.GetArea());
}

// Also the panes that wait behind the maximised view: they have their lines at once when they come back.
void CPaneSet::AddToWish(ChartWish& wish) const {
    for (const PaneList* panes : {&m_panes, &m_views}) {
        for (const PanePtr& pane : *panes) {
            if (pane->IsVisible())
                pane->AddToWish(wish);
        }
    }
}

PaneList CPaneSet::GetShown() const {
    PaneList shown = m_panes;
    shown.insert(shown.end(), m_views.begin(), m_views.end());
    shown.remove_if([](const PanePtr& pane) { return !pane->IsVisible() || !pane->IsActive(); });
    return shown;
}

PaneList CPaneSet::GetEvery() const {
    PaneList every = m_panes;
    every.insert(every.end(), m_views.begin(), m_views.end());
    if (m_advisory)
        every.push_back(m_advisory);
    return every;
}

PanePtr CPaneSet::GetBottom() const {
    return FindPane(m_panes, [](const PanePtr& pane) { return pane->IsBottomPane(); });
}

PanePtr CPaneSet::OwnPaneAt(CPoint point) const {
    // An overlay stands in the rectangle of another pane, so it is skipped to find the pane that
    // owns the place.
    return FindPane(m_panes, [point](const PanePtr& pane) {
        return pane->IsVisible() && !pane->IsOverlay() && pane->GetPaneRect().PtInRect(point);
    });
}

PanePtr CPaneSet::FindIndicator(const CString& name) const {
    return FindPane(m_panes,
                    [&name](const PanePtr& pane) { return name.CompareNoCase(pane->GetIndicatorName()) == 0; });
}

PanePtr CPaneSet::FindVolumeBelowMain() const {
    return FindPane(m_panes, [this](const PanePtr& pane) {
        // The two must touch: a volume pane further down does not count.
        return pane->IsVisible() && pane->IsTrendVolume() && pane->GetRect().top == GetMain()->GetRect().bottom;
    });
}

PaneList CPaneSet::Collect(int mask, const CTechKLineImp* reference, bool skipOrdered) const {
    // In the maximised view a reference other than the price pane is looked for among the views,
    // since that is where it stands. On charts without bars neither the rectangle nor the order is
    // compared, and without a reference the overlays of all panes are collected.
    const bool ofView = IsBars() && m_bMaximised && reference && reference != GetMain().get();
    PaneList found;
    for (const PanePtr& pane : ofView ? m_views : m_panes) {
        if (!pane->IsVisible() || !pane->IsOverlay() || !(pane->GetPaneKind() & mask))
            continue;
        if (IsBars() && ((skipOrdered && pane->GetOverlayOrder()) ||
                         (reference && pane->GetPaneRect() != reference->GetPaneRect())))
            continue;
        found.push_back(pane);
    }
    return found;
}

PaneList CPaneSet::GetOverPrices() const {
    // Collect would find nothing while the price pane is alone, because it passes over hidden
    // panes.
    if (!m_layout.IsMainPaneAlone())
        return Collect(PANE_INDICATOR, GetMain().get(), true);
    PaneList waiting = m_panes;  // their places are those of the bars
    waiting.remove_if([](const PanePtr& pane) {
        return !pane->IsOverlay() || pane->GetOverlayOrder() || !(pane->GetPaneKind() & PANE_INDICATOR);
    });
    return waiting;
}

PaneList CPaneSet::GetOrderedOver(const CTechKLineImp* pane) const {
    PaneList found;
    for (const PanePtr& other : m_panes) {
        if (other->IsVisible() && other->IsOverlay() && other->GetOverlayOrder() &&
            other->GetPaneRect() == pane->GetPaneRect())
            found.push_back(other);
    }
    return found;
}

// In step with the price pane. An empty name: for an indicator still to come.
PanePtr CPaneSet::Make(const CString& name, bool overlay) {
    // Charts without bars have their volume indicator under another name, so the common one is
    // exchanged here.
    return m_layout.CreatePane(m_kind, !IsBars() && name == "VOL" ? CString("VOLUMN") : name, GetScale(), overlay,
                               false);
}

void CPaneSet::AddOverMain(const PanePtr& pane) {
    pane->SetOverlay(1);
    // Added while the price pane is alone, it waits hidden until the others come back.
    pane->SetVisible(!m_layout.IsMainPaneAlone());
    pane->SetRect(GetMain()->GetRect());
    m_layout.Accompany(GetMain().get(), pane.get());
    m_panes.push_back(pane);
    Rearrange();
}

// Taken by value: the pane stays alive to the end even if the caller's pointer is the list entry
// erased here.
void CPaneSet::Remove(PanePtr pane) {
    // Looked up before Restore ends the maximised view.
    const bool isOwn = std::ranges::count(m_panes, pane) != 0;
    if (!isOwn && !(std::ranges::count(m_views, pane) && pane->IsVisible()))
        return;
    Restore();
    if (!isOwn)  // chosen in the maximised view: the chart has another indicator there
        return Rearrange();
    if (m_pPressed == pane)
        m_pPressed.reset();
    // Securities laid over the prices are not stored, so removing one does not mark the settings
    // as changed.
    m_bChanged |= pane->GetPaneKind() != PANE_OVERLAY_STOCK;
    const bool alone = m_layout.IsMainPaneAlone();
    ShowMainAlone(false);  // those that wait behind it share the room
    // When a pane with numbered indicators goes, the first of them takes over as the pane's own
    // one. This happens before RemovePane, so the layout already sees the new owner.
    if (const PaneList over = GetOrderedOver(pane.get()); !over.empty() && !pane->IsOverlay()) {
        over.front()->SetOverlay(0);  // it keeps the place
        over.front()->SetOverlayOrder(0);
    }
    m_layout.RemovePane(pane);
    m_panes.remove(pane);
    Rearrange();
    ShowMainAlone(alone);
    // With the last laid-over security gone, the price pane no longer needs the margins.
    if (const PanePtr main = GetMain(); main && Collect(PANE_OVERLAY_STOCK).empty()) {
        main->SetTopRatio(0);
        main->SetBottomRatio(0);
    }
}

// Further indicators of a pane are numbered; the price pane's own one has no number.
void CPaneSet::Drop(const PanePtr& pane, CPoint point) {
    const bool wasOverlay = pane->IsOverlay();
    const PanePtr target = OwnPaneAt(point);
    // Dropped outside all panes, a pane that already stands alone and carries no indicators has
    // nowhere else to go.
    if (!target && !wasOverlay && Collect(PANE_INDICATOR, pane.get()).empty())
        return;
    int order = 0;
    if (target) {
        // On an ordinary pane with one overlay the new one gets number 2. On the price pane only
        // unnumbered overlays count here: if there is none and the style flag is set, the number
        // stays 0; otherwise it follows the numbered ones, so after two of them it is 3.
        const int own = static_cast<int>(Collect(PANE_INDICATOR, target.get(), target->IsPricePane()).size());
        if (!target->IsPricePane())
            order = own + 1;
        else if (own > 0 || !pane->GetStyleFlag())
            order = static_cast<int>(GetOrderedOver(target.get()).size()) + 1;
    }
    pane->SetOverlayOrder(order);
    pane->SetOverlay(target != nullptr);
    const bool alone = m_layout.IsMainPaneAlone();
    ShowMainAlone(false);
    // The flags already describe the new state, so the former one is passed along separately.
    m_layout.MovePane(m_kind, pane, target, m_panes, wasOverlay);
    ShowMainAlone(alone);
    m_bChanged = true;
}

// Kept outside m_panes, so it takes no part in the layout or the searches; GetEvery includes it
// for the scale. It needs a price pane, from which GetScale reads.
void CPaneSet::ShowAdvisory(bool show) {
    if (!show)
        m_advisory.reset();
    else if (!m_advisory && GetMain())
        m_advisory = std::make_shared<CDrawTechLinePLMR>(m_host, m_host->GetRegionNode(), GetScale());
}
