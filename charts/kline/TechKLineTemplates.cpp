// The panes below the prices: as a template names them, and how single ones go.
#include <algorithm>

#include "charts/kline/TechKLineMgr.h"
#include "charts/panes/DrawTechLinePLMR.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "platform/text/Gbk.h"
#include "platform/user/User.h"
#include "tools/Utilane.h"

namespace {

// The id is this base plus the diagram number: diagram 7 gets 0x4B000007. OnRemovalTimer subtracts
// the base again, since the id is all that tells its static callback which chart is meant.
constexpr UINT_PTR c_firstRemovalTimer = 0x4B000000;  // and the number of the diagram

// Items of a template carry a setting after a comma: "VOL,1" gives "VOL", while an item without a
// comma comes back whole.
CString NameOf(const CString& item) {
    const int comma = item.Find(',');
    return comma < 0 ? item : item.Left(comma);
}

}  // namespace

// The name is there again after a start, as the panes are.
void CTechKLineMgr::ChooseTemplate(int listOf, const CString& name) {
    // The choice is saved before the template is looked up, so it is kept even when the tab does
    // not find that name or there is no tab.
    if (IQxKLineTab* tab = GetKLineTab()) {
        tab->SetTempleteMenuDisplay(m_nTechType, name);
        tab->Save();
    }
    if (const TechTemplete* templete = m_pTab ? m_pTab->FindTemplete(listOf, name) : nullptr)
        ApplyTemplate(templete, false);
}

// Sorts the items of the template into one indicator over the prices and a list for
// CreateSubPanes, then remembers the name for the kind of chart shown. A null template changes
// nothing.
int CTechKLineMgr::ApplyTemplate(const TechTemplete* templete, bool keepName) {
    if (!templete)
        return 0;
    // CreateSubPanes locks the same mutex again on this thread, so m_mtxData has to be a recursive
    // one.
    const std::lock_guard lock(m_mtxData);
    ICalcoraMng* formulas = GetFormulaMng();
    const auto propertyOf = [formulas](const CString& name) {
        return formulas ? formulas->GetIndexProperty(name, INDEX_TECHNICAL) : ExpPropery();
    };
    std::vector<CString> below;
    ExpPropery over;
    // A text such as "A,1:VOL,1" falls apart into "A,1" and "VOL,1". The part after the comma
    // stays on the item here; only the lookup of the property needs the bare name.
    for (const std::string& part : text::Split(templete->m_szDefaultIndex, ":")) {
        const CString item = part.c_str();
        const ExpPropery index = propertyOf(NameOf(item));
        // The first indicator meant for the main chart wins. A second one is dropped: it enters
        // this branch, so it does not end up below either.
        if (index.indexType & INDEX_TECHNICAL && index.flags & PROPERTY_MAIN_CHART)
            over = over.name.IsEmpty() ? index : over;
        else if (!item.IsEmpty())
            below.push_back(item);
    }
    // The first template of the intraday chart is the plain one: prices and volume.
    const TechTemplete* plain = m_pTab ? m_pTab->GetDefaultTemplete() : nullptr;
    // The names are compared, not the pointers, so a copy of the default template counts as the
    // plain one too.
    if (m_nTechType == CHART_FENSHI && plain && CString(plain->m_szName) == templete->m_szName) {
        PaneList shown;
        if (CollectPanes(shown, PANE_INDICATOR, GetMainPane().get(), true) > 0)
            SwitchIndicator(propertyOf(shown.front()->GetIndicatorName()), true);
        below.push_back("VOL,1");
    }

    // Maximised panes are put back before CreateSubPanes throws away the ones below the prices and
    // stacks new ones.
    RestoreMaximisedPanes();
    // With nothing to put below, the prices get the whole height (1); otherwise the template gives
    // their share.
    CreateSubPanes(below.empty() ? 1.f : static_cast<float>(templete->m_dRaito), below);
    // With keepName the remembered name and the tick in the tool bar menu stay as they were,
    // though the panes change.
    if (!keepName) {
        (m_nTechType == CHART_FENSHI ? m_strFenshiTemplete : m_strKLineTemplete) = templete->m_szName;
        SyncTemplateSelection();
    }
    // This has to follow CreateSubPanes, which also removes overlays with a non-zero order and
    // could sweep away an indicator switched on earlier.
    if (!over.name.IsEmpty())
        SwitchIndicator(over, false);
    return 0;
}

// Writes the panes in the form that ApplyTemplate reads: a pane showing VOL becomes "VOL,1". Panes
// without an indicator name are left out.
void CTechKLineMgr::SaveTemplate() {
    std::vector<CString> items;
    for (const PanePtr& pane : GetPaneList()) {
        if (const CString name = pane->GetIndicatorName(); !name.IsEmpty())
            items.push_back(name + ",1");
    }
    // On the intraday chart a second pane without an indicator name stands for the volume, which
    // would otherwise be missing from the saved template.
    if (items.empty() && m_nTechType == CHART_FENSHI && GetPaneList().size() > 1)
        items.push_back("VOL,1");
    auto* tools =
        static_cast<IUtilane*>(IModulePluginMgr::getInstance()->GetServiceObject("Utilane.MainInterface", nullptr));
    if (!tools)
        return;
    // Without items or a layout there is no dividing line to measure, and the share is 0.
    const double share = items.empty() || !m_pPaneLayout ? 0 : m_pPaneLayout->GetFirstSplitterRatio();
    tools->ShowTechUnionSaveAs(m_nTechType, items, share);
    // The chart may have been destroyed while the call above ran, so it has to be known as live
    // before a member is touched.
    if (IsLiveDiagram(this) && m_pTab)
        m_pTab->ReLoadCfg();
}

// What is drawn over the prices stays; everything below them is made anew.
int CTechKLineMgr::CreateSubPanes(float mainShare, const std::vector<CString>& items) {
    const std::lock_guard lock(m_mtxData);
    PaneList& panes = GetPaneList();
    // What survives is a price pane or an overlay of order 0. An overlay with any other order goes
    // together with the panes below.
    panes.remove_if(
        [](const PanePtr& pane) { return !pane->IsPricePane() && (!pane->IsOverlay() || pane->GetOverlayOrder()); });
    m_pDragPane.reset();
    // A removal still waiting must not reach RemovePane now: a pane missing from the list would be
    // taken for one of the hidden chart.
    m_removals.clear();
    m_bLayoutDirty = true;
    if (!GetMainPane() || !m_pPaneLayout)
        return 0;

    // A copy, because `add` appends to `panes` itself; the layout needs the kept panes and the new
    // ones apart.
    const PaneList top = panes;
    PaneList below;
    const auto add = [&](const CString& name) {
        PanePtr pane = name.IsEmpty() ? PanePtr() : MakePane(name, false);
        // A name for which no pane can be made is passed over, and the rest are still stacked.
        if (!pane)
            return;
        below.push_back(pane);
        panes.push_back(std::move(pane));
    };
    for (const CString& item : items)
        add(NameOf(item));
    if (items.empty() && m_nTechType == CHART_FENSHI)
        add("VOL");
    // The stack fixes the order and shares, and the panes get their places from it. Only then can
    // LayoutChangedPanes derive the dividing lines.
    m_pPaneLayout->Stack(top, below, mainShare);
    m_pPaneLayout->LayoutPanes(GetPaneArea());
    LayoutChangedPanes();
    LayoutMaximisedPanes();
    // Only the new panes need their formulas started; those kept on top are not in this list.
    StartFormulaUpdate(below);
    InvalidateRect({});
    return 0;
}

// After panes came or went: the dividing lines follow from where the panes stand.
void CTechKLineMgr::LayoutChangedPanes() {
    ResetCursor();  // it may have stood in one that is gone
    if (IsTooLow() || !m_pPaneLayout)
        return;
    m_pPaneLayout->Rebuild();
    m_pPaneLayout->SetArea(GetPaneArea());
    // The advisory pane lies exactly over the main one, so it has to follow each change of the
    // main pane's rectangle.
    if (m_pAdvisoryPane && m_nTechType == CHART_KLINE && GetMainPane())
        m_pAdvisoryPane->SetRect(GetMainPane()->GetRect());
}

// Turns the manager to the other kind of chart for a moment, so that m_pPaneLayout is the hidden
// layout, and then turns it back. Both steps of `turn` undo themselves when repeated; leaving
// between the two calls would keep the wrong chart on the screen.
void CTechKLineMgr::TakeFromHiddenChart(const PanePtr& pane) {
    const auto turn = [this] {
        m_nTechType = m_nTechType == CHART_KLINE ? CHART_FENSHI : CHART_KLINE;
        std::swap(m_pPaneLayout, m_pHiddenLayout);
    };
    turn();
    if (m_pPaneLayout) {
        m_pPaneLayout->RemovePane(pane);
        m_pPaneLayout->Rebuild();
    }
    turn();
}

// The pane is taken by value: this reference keeps it alive while the lists and the layouts drop
// theirs, even if the caller's pointer was an element of one of those lists.
void CTechKLineMgr::RemovePane(PanePtr pane) {
    if (!pane)
        return;
    const std::lock_guard lock(m_mtxData);
    RestoreMaximisedPanes();
    m_removals.remove(pane);
    if (m_pDragPane == pane)
        m_pDragPane.reset();
    // An overlay takes no height of its own, so only a pane with its own place makes the layout
    // dirty.
    if (!pane->IsOverlay())
        m_bLayoutDirty = true;
    PaneList& panes = GetPaneList();
    // A pane that is not in the list of the chart shown is taken to belong to the hidden one.
    if (std::find(panes.begin(), panes.end(), pane) == panes.end()) {
        TakeFromHiddenChart(pane);
    } else if (m_pPaneLayout) {
        m_pPaneLayout->RemovePane(pane);
        LayoutChangedPanes();
    }
    PaneList overlays;
    const PanePtr main = GetMainPane();
    // Once the last overlaid security is gone, nothing is left to compare: the percent scale of
    // the K-line chart becomes plain, and the main pane gives back its margins.
    if (main && CollectPanes(overlays, PANE_OVERLAY_STOCK, nullptr, false) == 0) {
        if (m_nTechType == CHART_KLINE && GetScaleMode() == SCALE_PERCENT)
            SetScaleMode(SCALE_PLAIN);
        main->SetTopRatio(0);
        main->SetBottomRatio(0);
    }
    InvalidateRect({});
}

// Queues the pane and lets the caller finish first. Another call within the 100 ms sets the same
// timer id again, which restarts the wait, and one tick then removes all that is queued. Without a
// window no timer runs and the pane just stays queued.
void CTechKLineMgr::RemovePaneLater(std::shared_ptr<CTechKLineImp> pane) {
    constexpr UINT c_delay = 100;
    m_removals.push_back(std::move(pane));
    if (const HWND window = GetHWnd())
        SetTimer(window, c_firstRemovalTimer + GetDiagramId(), c_delay, &CTechKLineMgr::OnRemovalTimer);
}

void CTechKLineMgr::OnRemovalTimer(HWND window, UINT, UINT_PTR id, DWORD) {
    // Windows timers repeat until killed, so this one is stopped first. The chart is then looked
    // up by its number instead of a kept pointer, and if no such chart is found nothing more
    // happens.
    KillTimer(window, id);
    if (auto* diagram = dynamic_cast<CTechKLineMgr*>(FindDiagram(static_cast<int>(id - c_firstRemovalTimer))))
        diagram->RemovePendingPanes();
}

void CTechKLineMgr::RemovePendingPanes() {
    // A copy is walked because RemovePane takes each pane out of m_removals, which would
    // invalidate the iterator of the loop.
    const PaneList panes = m_removals;
    for (const PanePtr& pane : panes)
        RemovePane(pane);
}
