// Where an indicator goes that the user chose, and what becomes of it when its formula changes.
#include <algorithm>

#include "charts/kline/PaneSet.h"

namespace {

// Decides which pane a chosen indicator goes to and keeps the panes in step when a formula is
// renamed, restyled or deleted. SwitchIndicator sorts by type and flags: over the prices, below
// them, or, for a trading system or colouring, as a name on the price pane itself. StackBelow
// rebuilds the lower part from a list of names and serves both a fresh choice and FollowPlace.
// They all work on m_panes together with m_layout, so a pane that is taken out has to leave both.
void ShowIndicator(CTechKLineImp& pane, const ExpPropery& index) {
    pane.SetIndicatorName(index.name);
    pane.SetIndexProperty(index.flags);
}

}  // namespace

CPaneSet::Placed CPaneSet::SwitchIndicator(const ExpPropery& index, bool allowRemove) {
    if (m_panes.empty())
        return nothingPlaced;
    // Set before the outcome is known, so a choice that ends in nothingPlaced counts as a change
    // too.
    m_bChanged = true;
    if (index.indexType & INDEX_TECHNICAL && index.flags & PROPERTY_MAIN_CHART)
        return SwitchMainIndicator(index, allowRemove);
    // A technical indicator without PROPERTY_MAIN_CHART also arrives here and goes below the
    // prices.
    if (!(index.indexType & (INDEX_TRADING | INDEX_COLOR_KLINE)))
        return SwitchSubIndicator(index);
    if (IsBars())
        SwitchPriceFormula(index);
    // Also the answer after a price formula was switched, since no pane was created, replaced or
    // removed.
    return nothingPlaced;
}

// Over the prices there is one indicator; chosen again, it goes.
CPaneSet::Placed CPaneSet::SwitchMainIndicator(const ExpPropery& index, bool allowRemove) {
    const PaneList over = GetOverPrices();
    const PanePtr pane = over.empty() ? Make(index.name, true) : over.front();
    if (!pane)
        return nothingPlaced;
    if (over.empty()) {
        pane->SetIndexProperty(index.flags);
        AddOverMain(pane);
        return overlayCreated;
    }
    // Read before the next line clears the menu flag. Otherwise choosing a hidden indicator again
    // would remove it instead of bringing it back.
    const bool wasHidden = pane->IsHiddenByMenu() || !pane->IsVisible();
    pane->SetHiddenByMenu(FALSE);
    if (pane->GetIndicatorName() != index.name) {
        ShowIndicator(*pane, index);
        return overlayReplaced;
    }
    if (!allowRemove || pane->IsBottomPane() || wasHidden)
        return nothingPlaced;
    m_layout.RemovePane(pane);
    m_panes.remove(pane);
    return overlayRemoved;
}

// A trading system or a colouring of the bars: chosen again, it is switched off.
void CPaneSet::SwitchPriceFormula(const ExpPropery& index) {
    const PanePtr main = GetMain();
    // Case does not matter here: with "abc" in use, choosing "ABC" gives the empty name and so
    // switches it off. A different name replaces the current one.
    const auto next = [&index](const CString& current) {
        return current.CompareNoCase(index.name) == 0 ? CString() : index.name;
    };
    if (index.indexType & INDEX_TRADING)
        main->SetTradeFormula(next(main->GetTradeFormula()));
    else
        main->SetColorFormula(next(main->GetColorFormula()));
}

// Below the prices it takes the place of the indicator that was pressed last, else of the lowest one.
CPaneSet::Placed CPaneSet::SwitchSubIndicator(const ExpPropery& index) {
    // Only the views change; the panes waiting behind them are not touched here. A view that is an
    // overlay keeps its indicator unless it is the chosen one.
    if (m_bMaximised) {
        for (const PanePtr& view : m_views) {
            if (view->IsVisible() && (!view->IsOverlay() || view == m_pChosenView))
                ShowIndicator(*view, index);
        }
        return subPaneReplaced;
    }
    const PanePtr target = m_pPressed && !m_pPressed->IsPricePane() ? m_pPressed : GetBottom();
    if (!target)
        return nothingPlaced;
    // The target is the price pane when nothing stands below it. Then, or when the target has no
    // indicator name, there is nothing to replace and the lower part is built anew.
    if (!target->IsPricePane() && !target->GetIndicatorName().IsEmpty()) {
        ShowIndicator(*target, index);
        return subPaneReplaced;
    }
    std::vector<CString> items = {index.name};
    // StackBelow takes the volume pane away with the others, so it has to be listed again: "MACD"
    // becomes "VOL", "MACD".
    if (!IsBars())
        items.insert(items.begin(), "VOL");
    StackBelow(0.6f, items);
    return subPanesCreated;
}

std::vector<CString> CPaneSet::GetItems() const {
    std::vector<CString> items;
    for (const PanePtr& pane : m_panes) {
        const CString name = pane->IsTrendVolume() ? CString("VOL") : pane->GetIndicatorName();
        if (!name.IsEmpty())
            items.push_back(name + ",1");
    }
    return items;
}

// What is drawn over the prices stays; everything below them is made anew.
void CPaneSet::StackBelow(float mainShare, const std::vector<CString>& items) {
    if (m_panes.empty())
        return;
    Restore();
    m_layout.ClearSplitters();
    // Overlays with an order, that is with a scale of their own, go as well; only the price pane
    // and plain overlays stay.
    m_panes.remove_if(
        [](const PanePtr& pane) { return !pane->IsPricePane() && (!pane->IsOverlay() || pane->GetOverlayOrder()); });
    // The pressed pane may be one of those just removed, and SwitchSubIndicator would go on
    // writing into it.
    m_pPressed.reset();
    m_bChanged = true;

    PaneList below;
    // With no items the minutes still get their volume, while a bar chart is left with the prices
    // alone.
    for (const CString& item : items.empty() && !IsBars() ? std::vector<CString>{"VOL"} : items) {
        const CString name = IndicatorOfItem(item);
        if (PanePtr pane = name.IsEmpty() ? PanePtr() : Make(name, false)) {
            pane->SetVisible(!m_layout.IsMainPaneAlone());
            below.push_back(std::move(pane));
        }
    }
    // Stack needs the old and the new panes as separate lists, so it comes before splice, which
    // empties `below`.
    m_layout.Stack(m_panes, below, mainShare);
    m_panes.splice(m_panes.end(), below);
    m_layout.LayoutPanes(m_layout.GetArea());
    Rearrange();
}

// An indicator that belongs over the prices no more goes below them. Where the user has put others, they stay.
void CPaneSet::FollowPlace(const PanePtr& pane, DWORD property) {
    // Taken before the new property is set, because the move depends on the style flag having been
    // there before and being gone after.
    const bool wasOverPrices = pane->IsOverlay() && !pane->GetOverlayOrder() && pane->GetStyleFlag();
    pane->SetIndexProperty(property);
    if (!wasOverPrices || pane->GetStyleFlag() || !std::ranges::count(m_panes, pane))
        return;
    if (IsBars())
        return Drop(pane, {-1, -1});
    std::vector<CString> below;
    for (const PanePtr& other : m_panes) {
        if (!other->IsPricePane() && !other->IsOverlay())
            below.push_back(other->IsTrendVolume() ? CString("VOL") : other->GetIndicatorName());
    }
    below.push_back(pane->GetIndicatorName());
    // The pane is still a plain overlay, which StackBelow would keep, so without this it would
    // stand both over and below the prices.
    Remove(pane);
    // The prices count as two parts and each lower pane as one: with three names below, the prices
    // get 2 / 5 = 0.4 of the height.
    StackBelow(2.f / (below.size() + 2), below);
}

// The name may stand in several panes. False: in none.
bool CPaneSet::FollowFormula(const CString& oldName, int indexType, const CString& newName, DWORD changeFlags) {
    const bool deleted = changeFlags & CHANGE_DELETED;
    const CString name = deleted ? CString() : newName;
    bool found = false;
    // GetEvery returns a list of its own, so removing a pane inside the loop does not disturb the
    // iteration.
    for (const PanePtr& pane : GetEvery()) {
        if (indexType == INDEX_COLOR_KLINE && pane->GetColorFormula() == oldName) {
            pane->SetColorFormula(name);
        } else if (indexType == INDEX_TRADING && pane->GetTradeFormula() == oldName) {
            pane->SetTradeFormula(name);
        } else if (indexType == INDEX_TECHNICAL && pane->GetIndicatorName() == oldName) {
            pane->SetIndicatorName(name);
            if (deleted)
                Remove(pane);
            else if (changeFlags & CHANGE_STYLE)
                FollowPlace(pane, m_host->GetIndexInfo(name, indexType));
        } else {
            continue;
        }
        found = true;
    }
    // A formula edited under the same name returns true but is no change by itself; an earlier
    // change stays noted.
    m_bChanged |= found && name != oldName;
    return found;
}
