// Where an indicator goes that the user chose, and what becomes of it when its formula changes.
#include <algorithm>

#include "charts/Log.h"
#include "charts/kline/Commands.h"
#include "charts/kline/TechKLineMgr.h"
#include "charts/panes/DrawTechLinePLMR.h"
#include "outside/identra/UserLog.h"
#include "platform/mfc/Wnd.h"

void CTechKLineMgr::LogAction(const CString& event, const CString& what) {
    const common::CodeID& code = m_codeProperty.code;
    if (!code.code.empty())
        IUserLog::instance()->LogAction(event, {what, code.toString(), m_codeProperty.name}, 1, "");
}

bool CTechKLineMgr::HasIndicatorChooser() const {
    constexpr int c_chooser = 32886;
    return IsCommandReady(c_chooser);
}

CString CTechKLineMgr::SelectIndicator(int filter) {
    ICalcoraMng* formulas = GetFormulaMng();
    if (!formulas)
        return {};
    const ExpPropery chosen = formulas->SelectIndex(filter, 1, CWnd::FromHandle(GetHWnd()));
    if (!chosen.name.IsEmpty() && IsLiveDiagram(this))
        SwitchIndicator(chosen, true);
    return chosen.name;
}

// A pane of the present kind of chart, in step with the price pane. An empty name: for an indicator still to come.
PanePtr CTechKLineMgr::MakePane(const CString& name, bool overlay) {
    const PanePtr main = GetMainPane();
    if (!main || !m_pPaneLayout)
        return nullptr;
    const bool kline = m_nTechType == CHART_KLINE;
    const CString kind = !kline && name == "VOL" ? CString("VOLUMN") : name;
    return m_pPaneLayout->CreatePane(m_nTechType, kind, kline ? main->GetBarWidth() : float(main->GetBarCapacity()),
                                     overlay, false);
}

void CTechKLineMgr::ShowIndicator(const PanePtr& pane, const ExpPropery& index) {
    pane->ClearLines();
    pane->SetIndicatorName(index.name);
    pane->SetIndexProperty(index.flags);
    StartPaneFormulaUpdate(pane);
}

int CTechKLineMgr::SwitchIndicator(const ExpPropery& index, bool allowRemove) {
    const std::lock_guard lock(m_mtxData);
    int placed = nothingPlaced;
    if (index.indexType & INDEX_TECHNICAL && index.flags & PROPERTY_MAIN_CHART)
        placed = SwitchMainIndicator(index, allowRemove);
    else if (index.indexType & (INDEX_TRADING | INDEX_COLOR_KLINE))
        SwitchPriceFormula(index);
    else
        placed = SwitchSubIndicator(index);
    if (placed != nothingPlaced && placed != overlayRemoved)
        LogAction("指标切换", index.name);
    if (placed == overlayRemoved || placed == overlayCreated)
        LayoutChangedPanes();
    LayoutMaximisedPanes();
    m_bLayoutDirty = true;
    InvalidateRect({});
    return placed;
}

// Over the prices there is one indicator; chosen again, it goes.
int CTechKLineMgr::SwitchMainIndicator(const ExpPropery& index, bool allowRemove) {
    const PanePtr main = GetMainPane();
    if (!main)
        return nothingPlaced;
    PaneList over;
    CollectPanes(over, PANE_INDICATOR, main.get(), true);
    int placed = nothingPlaced;
    if (over.empty()) {
        const PanePtr pane = MakePane(index.name, true);
        if (!pane)
            return nothingPlaced;
        pane->SetIndexProperty(index.flags);
        pane->SetRect(main->GetRect());
        GetPaneList().push_back(pane);
        StartPaneFormulaUpdate(pane);
        placed = overlayCreated;
    } else if (over.front()->GetIndicatorName() != index.name) {
        ShowIndicator(over.front(), index);
        over.front()->SetHiddenByMenu(FALSE);
        placed = overlayReplaced;
    } else if (allowRemove && !over.front()->IsBottomPane() && !over.front()->IsHiddenByMenu()) {
        TakePaneFromList(GetPaneList(), over.front());
        MirrorSignalsToMainPane();
        placed = overlayRemoved;
    } else {
        over.front()->SetHiddenByMenu(FALSE);
    }
    if (m_pAdvisoryPane)
        m_pAdvisoryPane->Recalculate();
    return placed;
}

// A trading system or a colouring of the bars: chosen again, it is switched off.
void CTechKLineMgr::SwitchPriceFormula(const ExpPropery& index) {
    const PanePtr main = GetMainPane();
    if (!main || m_nTechType != CHART_KLINE)
        return;
    const auto next = [&index](const CString& current) {
        return current.CompareNoCase(index.name) == 0 ? CString() : index.name;
    };
    if (index.indexType & INDEX_TRADING)
        main->SetTradeFormula(next(main->GetTradeFormula()));
    else
        main->SetColorFormula(next(main->GetColorFormula()));
    StartPaneFormulaUpdate(main);
}

// Below the prices it takes the place of the indicator that was pressed last, else of the lowest one.
int CTechKLineMgr::SwitchSubIndicator(const ExpPropery& index) {
    if (IsPaneMaximised()) {
        PaneList targets;
        for (const PanePtr& pane : GetSavedPanes()) {
            if (targets.empty() && pane->IsVisible() && !pane->IsOverlay())
                targets.push_back(pane);
        }
        if (SelectedPane() && std::find(targets.begin(), targets.end(), SelectedPane()) == targets.end())
            targets.push_back(SelectedPane());
        for (const PanePtr& pane : targets)
            ShowIndicator(pane, index);
        return subPaneReplaced;
    }
    const PanePtr target = m_pDragPane && !m_pDragPane->IsPricePane() ? m_pDragPane : GetBottomPane();
    if (!target)
        return nothingPlaced;
    if (!target->IsPricePane() && !target->GetIndicatorName().IsEmpty()) {
        ShowIndicator(target, index);
        return subPaneReplaced;
    }
    std::vector<CString> items;
    if (m_nTechType == CHART_FENSHI)
        items.push_back("VOL,1");
    CString item;
    item.Format("%s,%d", index.name, index.indexType);
    items.push_back(item);
    CreateSubPanes(0.6f, items);
    return subPanesCreated;
}

// The name may stand in several panes, and in those of the other kind of chart.
void CTechKLineMgr::OnIndexChanged(const CString& oldName, int indexType, const CString& newName, DWORD changeFlags) {
    const std::lock_guard lock(m_mtxData);
    const bool deleted = changeFlags & CHANGE_DELETED;
    const CString name = deleted ? CString() : newName;
    PaneList changed, gone;
    const auto change = [&](const PanePtr& pane) {
        if (pane->IsPricePane()) {
            if (indexType == INDEX_COLOR_KLINE && pane->GetColorFormula() == oldName)
                pane->SetColorFormula(name);
            else if (indexType == INDEX_TRADING && pane->GetTradeFormula() == oldName)
                pane->SetTradeFormula(name);
            else
                return;
        } else if (pane->IsIndicatorPane() && indexType == INDEX_TECHNICAL && pane->GetIndicatorName() == oldName) {
            if (deleted) {
                gone.push_back(pane);
                return;
            }
            pane->SetIndicatorName(name);
            if (changeFlags & CHANGE_STYLE && GetFormulaMng())
                pane->SetIndexProperty(GetIndexInfo(name, indexType));
            if (changeFlags != CHANGE_NAME)
                pane->ClearLines();
        } else {
            return;
        }
        changed.push_back(pane);
    };
    for (const PaneList& panes : {m_listKLinePanes, m_listFenshiPanes, m_listSavedKLinePanes, m_listSavedFenshiPanes})
        std::for_each(panes.begin(), panes.end(), change);
    if (changed.empty() && gone.empty())
        return;
    for (const PanePtr& pane : gone)
        RemovePane(pane);
    if (changeFlags != CHANGE_NAME)
        StartFormulaUpdate(changed);
    InvalidateRect({});
}
