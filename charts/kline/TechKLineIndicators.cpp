// Indicators and templates that the user chooses, and panes that he closes.
#include <utility>

#include "charts/data/SpecialIndicators.h"
#include "charts/kline/TechKLineMgr.h"
#include "outside/hostora/FindService.h"
#include "outside/identra/UserLog.h"
#include "platform/mfc/Wnd.h"
#include "platform/text/Gbk.h"
#include "platform/user/User.h"
#include "tools/Utilane.h"

namespace {

// Changes which panes the diagram has and what they show. A single indicator goes through
// SwitchIndicator, while added panes and templates collect a list of items and restack the lower
// panes with CreateSubPanes. These paths end in Changed. Functions that open a dialog check
// IsLiveDiagram before they touch members again. RemovePaneLater queues a pane in m_removals, and
// a timer later passes it to RemovePane.
constexpr UINT_PTR c_firstRemovalTimer = 0x4B000000;  // and the number of the diagram

}  // namespace

void CTechKLineMgr::LogAction(const CString& event, const CString& what) {
    const common::CodeID& code = m_codeProperty.code;
    // Without a code there is nothing to tie the action to, so it is not logged.
    if (!code.code.empty())
        IUserLog::instance()->LogAction(event, {what, code.toString(), m_codeProperty.name}, 1, "");
}

void CTechKLineMgr::LogIndicators() {
    for (const PanePtr& pane : GetPaneList()) {
        if (const CString name = pane->GetIndicatorName(); !name.IsEmpty())
            LogAction("指标切换", name);
    }
}

CString CTechKLineMgr::SelectIndicator(int filter) {
    ICalcoraMng* formulas = GetFormulaMng();
    if (!formulas)
        return {};
    const ExpPropery chosen = formulas->SelectIndex(filter, 1, CWnd::FromHandle(GetHWnd()));
    // The diagram may be gone when the dialog closes. The return value comes from a local copy and
    // needs no member.
    if (!chosen.name.IsEmpty() && IsLiveDiagram(this))
        SwitchIndicator(chosen, true);
    return chosen.name;
}

int CTechKLineMgr::SwitchIndicator(const ExpPropery& index, bool allowRemove) {
    const CPaneSet::Placed placed = Panes().SwitchIndicator(index, allowRemove);
    // Only a choice that put something on the chart is logged; Changed below runs in either case.
    if (placed != nothingPlaced && placed != overlayRemoved)
        LogAction("指标切换", index.name);
    if (placed == subPanesCreated)
        ResetCursor();  // it may have stood in a pane that is gone
    Changed();
    return placed;
}

// Below the prices all panes become equally high; `append` puts it last, else first. Beyond a number of panes the
// selected one shows it instead.
void CTechKLineMgr::AddIndicatorPane(const CString& name, int indexType, bool append) {
    constexpr size_t c_mostPanes = 6;
    ICalcoraMng* formulas = GetFormulaMng();
    if (!formulas)
        return;
    ExpPropery index = formulas->GetIndexProperty(name, indexType);
    // The lookup can come back with an empty name, as ApplyTemplate also expects, so the requested
    // one is set again for SwitchIndicator.
    index.name = name;
    const bool overPrices = index.indexType & INDEX_TECHNICAL && index.flags & PROPERTY_MAIN_CHART;
    if (overPrices || (append && GetPaneList().size() > c_mostPanes)) {
        SwitchIndicator(index, true);
        return;
    }
    std::vector<CString> items;
    for (const PanePtr& pane : GetPaneList()) {
        if (pane->IsPricePane() || pane->IsOverlay())
            continue;
        const CString shown = pane->GetIndicatorName();  // the volumes of minutes have no formula
        // An intraday volume pane thus becomes "VOL,1"; with the empty name it would be lost in
        // the restacking.
        items.push_back((shown.IsEmpty() ? CString("VOL") : shown) + ",1");
    }
    items.insert(append ? items.end() : items.begin(), name + ",1");
    CreateSubPanes(2.f / (items.size() + 2), items);
}

void CTechKLineMgr::OnIndexChanged(const CString& oldName, int indexType, const CString& newName, DWORD changeFlags) {
    const bool ofBars = m_barPanes.FollowFormula(oldName, indexType, newName, changeFlags);
    // Both sets must follow the formula, even the one not on screen. The first result is stored
    // beforehand so that short-circuiting cannot skip the second call.
    if (!m_minutePanes.FollowFormula(oldName, indexType, newName, changeFlags) && !ofBars)
        return;
    Changed();
    // Calculates under the new name, which the panes have followed by now.
    m_series.Recalculate({indexType, newName});
}

void CTechKLineMgr::ChooseTemplate(const CString& name) {
    // The name is kept even when no template is found for it.
    KeepTemplateName(name);
    if (const TechTemplete* templete = m_pTab ? m_pTab->FindTemplete(name) : nullptr)
        ApplyTemplate(templete, false);
}

// It is there again after a start and on the other charts, as the panes are.
void CTechKLineMgr::KeepTemplateName(const CString& name) {
    Panes().m_strTemplete = name;
    Panes().m_bChanged = true;
    if (IQxKLineTab* tab = GetKLineTab()) {
        tab->SetTempleteMenuDisplay(m_nTechType, name);
        tab->Save();
    }
}

int CTechKLineMgr::ApplyTemplate(const TechTemplete* templete, bool keepName) {
    if (!templete)
        return 0;
    ICalcoraMng* formulas = GetFormulaMng();
    const auto propertyOf = [formulas](const CString& name) {
        return formulas ? formulas->GetIndexProperty(name, INDEX_TECHNICAL) : ExpPropery();
    };
    std::vector<CString> below;
    ExpPropery over;
    // The items are separated by colons, and each may carry a share after its name, as in "VOL,1";
    // IndicatorOfItem gives the name alone.
    for (const std::string& part : text::Split(templete->m_szDefaultIndex, ":")) {
        const CString item = part.c_str();
        if (!ShowsBars() && IndicatorOfItem(item) == "VOL") {  // no formula
            below.push_back(item);
            continue;
        }
        const ExpPropery index = propertyOf(IndicatorOfItem(item));
        // An unknown formula drops the item, except for special indicators, which have an id
        // instead. Without the formula manager nothing is judged gone.
        const bool isGone = formulas && index.name.IsEmpty() && !SpecialIndicatorId(IndicatorOfItem(item));
        // Only the first indicator over the prices is used; later ones are dropped and do not end
        // up below.
        if (index.indexType & INDEX_TECHNICAL && index.flags & PROPERTY_MAIN_CHART)
            over = over.name.IsEmpty() ? index : over;
        else if (!item.IsEmpty() && !isGone)
            below.push_back(item);
    }
    // The first template of the intraday chart is the plain one: prices and volume.
    const bool isPlain = !ShowsBars() && m_pTab && !m_pTab->GetTempletes().empty() &&
                         CString(m_pTab->GetTempletes().front().m_szName) == templete->m_szName;
    if (isPlain)
        below.push_back("VOL,1");
    // One that the user saved brings back his panes: with no indicator over the prices when there was none.
    if (over.name.IsEmpty() && (isPlain || templete->m_bMyUnion)) {
        for (const PanePtr& pane : Panes().GetOverPrices())
            Panes().Remove(pane);
    }

    // With nothing below, the prices take the full height and the template's ratio is ignored.
    CreateSubPanes(below.empty() ? 1.f : static_cast<float>(templete->m_dRaito), below);
    if (!keepName)
        Panes().m_strTemplete = templete->m_szName;
    // Comes after the panes below are stacked. It passes false for allowRemove, whereas a choice
    // by the user passes true.
    if (!over.name.IsEmpty())
        SwitchIndicator(over, false);
    return 0;
}

void CTechKLineMgr::SaveTemplate() {
    const std::vector<CString> items = Panes().GetItems();
    auto* tools = FindService<IUtilane>("Utilane.MainInterface");
    if (!tools)
        return;
    // Without lower panes there is no splitter to ask, so the share is 0.
    const double share = items.empty() ? 0 : Panes().GetLayout().GetFirstSplitterRatio();
    const bool saved = tools->ShowTechUnionSaveAs(m_nTechType, items, share);
    if (!IsLiveDiagram(this) || !m_pTab)
        return;
    // Reloading has to come first: the name is then read from the end of the list, where the saved
    // template stands.
    m_pTab->ReLoadCfg();
    if (saved && !m_pTab->GetTempletes().empty())
        KeepTemplateName(m_pTab->GetTempletes().back().m_szName);
    Changed();
}

CString CTechKLineMgr::GetTemplateName() {
    // A reference to the stored name, so the strip of tabs writes straight into it when the name
    // is empty or no longer known.
    CString& name = Panes().m_strTemplete;
    const bool isKnown = !name.IsEmpty() && (!m_pTab || m_pTab->FindTemplete(name));  // or it was renamed
    if (IQxKLineTab* tab = isKnown ? nullptr : GetKLineTab())
        tab->GetTempleteMenuDisplay(&name, m_nTechType);
    const bool isDefault = name.IsEmpty() && m_pTab && !m_pTab->GetTempletes().empty();
    // The first template is only reported as the default; the stored name stays empty.
    return isDefault ? CString(m_pTab->GetTempletes().front().m_szName) : name;
}

void CTechKLineMgr::CreateSubPanes(float mainShare, const std::vector<CString>& items) {
    Panes().StackBelow(mainShare, items);
    ResetCursor();  // it may have stood in a pane that is gone
    Changed();
}

// Taken by value, so the pane lives on while both sets let go of it.
void CTechKLineMgr::RemovePane(PanePtr pane) {
    if (!pane)
        return;
    m_barPanes.Remove(pane);
    m_minutePanes.Remove(pane);
    // Percent scale compares securities; when the last overlaid one goes, the plain scale returns.
    if (ShowsBars() && GetScaleMode() == SCALE_PERCENT && Panes().Collect(PANE_OVERLAY_STOCK).empty())
        SetScaleMode(SCALE_PLAIN);
    ResetCursor();
    Changed();
}

void CTechKLineMgr::RemovePaneLater(std::shared_ptr<CTechKLineImp> pane) {
    constexpr UINT c_delay = 100;
    m_removals.push_back(std::move(pane));
    // Setting a timer with the same id restarts it, so several panes queued within 100 ms go
    // together. Without a window they stay queued until a later call.
    if (const HWND window = GetHWnd())
        SetTimer(window, c_firstRemovalTimer + GetDiagramId(), c_delay, &CTechKLineMgr::OnRemovalTimer);
}

void CTechKLineMgr::OnRemovalTimer(HWND window, UINT, UINT_PTR id, DWORD) {
    // Windows timers repeat, so this one is stopped at its first tick.
    KillTimer(window, id);
    // Subtracting the base gives back the number: 0x4B000003 is diagram 3. If that diagram is
    // gone, the loop below gets an empty list and never uses the null pointer.
    auto* diagram = dynamic_cast<CTechKLineMgr*>(FindDiagram(static_cast<int>(id - c_firstRemovalTimer)));
    // The queue is emptied before the loop, so a removal that is queued meanwhile waits for its
    // own timer and does not disturb the iteration.
    for (const PanePtr& pane : diagram ? std::exchange(diagram->m_removals, {}) : PaneList())
        diagram->RemovePane(pane);
}
