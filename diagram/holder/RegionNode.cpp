/*
 * Builds a page's regions from XML, starts the diagrams in them and passes calls between those
 * diagrams and the page. The tab strip's style is read before the diagrams, since AddDiagram adds
 * a tab only when a strip exists. m_active indexes both the tabs and m_diagrams; it decides which
 * diagram is shown, asked for data and sent ordinary notifications. ShowDiagrams records the page
 * and fold state on which FollowFolding and SwitchDiagrams then rely. What diagrams ask of their
 * region goes on to the layer, its view or its host dialog.
 */
#include "diagram/holder/RegionNode.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "config/Miscellany.h"
#include "diagram/holder/DiagramFactory.h"
#include "diagram/holder/DiagramLayer.h"
#include "diagram/holder/DiagramRegistry.h"
#include "diagram/holder/DiagramViewBase.h"
#include "diagram/holder/LayoutDocuments.h"
#include "diagram/holder/RequestCollector.h"
#include "diagram/holder/Services.h"
#include "helpers/window/BizDialog.h"
#include "outside/sharedon/LinkageParam.h"
#include "outside/sharedon/PerformanceTesting.h"

namespace {

// A missing attribute and text that is no number both give 0, so callers can't tell either from a
// written 0.
double NumberOf(const TiXmlElement* element, const char* name) {
    const char* text = element->Attribute(name);
    return text ? std::atof(text) : 0;
}

const char* TextOf(const TiXmlElement* element, const char* name) {
    const char* text = element->Attribute(name);
    return text ? text : "";
}

// Empty without settings or a key; SetClickHide and UpdateClickHide take an empty result to mean
// that nothing was stored.
CString StoredState(const CString& key) {
    auto* settings = FindSettings(&IQXInterfaceMng::GetMiscellany);
    return settings && !key.IsEmpty() ? settings->GetClickHideButtonStatus(key) : CString();
}

CLinkageParam BagOf(IDrawBaseParam* params) {
    CLinkageParam bag;
    if (!params)
        return bag;
    CString key, value;
    for (POSITION position = params->GetStartPosition(); position;) {
        params->GetNextAssoc(position, key, value);
        bag.AddParam(key, value);
    }
    return bag;
}

void OpenPanel(const CString& panel, const CString& owner, BOOL open) {
    IMainWnd* main = panel.IsEmpty() ? nullptr : MainWnd();
    if (main)
        main->ShowPanel(panel, open ? PanelMode_Open : PanelMode_Hide, owner);
}

}  // namespace

// An unknown or missing position gives 0, which HasTabs reads as no strip, whatever tab_bar_style
// says.
DWORD ReadTabStyle(const TiXmlElement* element) {
    static constexpr const char* positions[] = {"T", "B", "L", "R", "t", "b", "l", "r"};
    const char* position = TextOf(element, "tab_bar_pos");
    const auto* found =
        std::find_if(std::begin(positions), std::end(positions), [&](auto* name) { return !strcmp(name, position); });
    if (found == std::end(positions))
        return 0;
    const CString length = TextOf(element, "tab_bar_style");
    // The small letters follow the capitals in the same order, so the index modulo 4 drops the
    // case: "b" is at 5, 5 % 4 is 1, and the position is TAB_TOP + 1, as for "B". This needs the
    // four position constants to be consecutive.
    return ((found - positions) % 4 + TAB_TOP) | (length == "adaptive"  ? TAB_ADAPTIVE_LENGTH
                                                  : length == "compact" ? TAB_COMPACT_LENGTH
                                                  : length == "minsize" ? TAB_MINIMUM_LENGTH
                                                                        : TAB_DEFAULT_LENGTH);
}

CRegionNode::CRegionNode(CDiagramLayer* layer, CRegionNode* parent) : m_layer(layer), m_parent(parent) {
    m_tabs.SetNotify(this);
}

CRegionNode::~CRegionNode() {
    for (const auto& info : m_diagrams) {
        if (!info->diagram)
            continue;
        // Another page may go on showing a shared diagram.
        if (info->diagram->GetRegionNode() == this)
            info->diagram->SetRegionNode(nullptr);
        UnregisterDiagram(info->diagram);
        CDiagramFactory::Get().ReleaseDiagram(info->diagram);
    }
}

BOOL CRegionNode::LoadFromXml(const TiXmlElement* element) {
    if (!element)
        return FALSE;
    const char* location = TextOf(element, "location");
    m_location = *location ? *location : 'N';
    m_size = m_given = {NumberOf(element, "size"), NumberOf(element, "min_size"), NumberOf(element, "max_size")};
    m_fixed = NumberOf(element, "fix") != 0;
    if (element->Attribute("click_hide"))
        SetClickHide(TextOf(element, "click_hide"), TextOf(element, "click_hide_id"));
    if (*TextOf(element, "tab_bar_pos")) {
        m_tabs.SetStyle(ReadTabStyle(element));
        if (!strcmp(TextOf(element, "setting"), "1"))
            m_tabs.SetIsSetting(true, 5);
        // The index can't be checked yet, as no diagram has been added. AddDiagram compares
        // m_firstActive with each new entry to find the tab that may start maximised.
        m_active = m_firstActive = std::atoi(TextOf(element, "active_index"));
        m_tabs.SetActiveIndex(m_active);
    }
    const char* const diagram = "Diagram";
    for (auto* child = element->FirstChildElement(diagram); child; child = child->NextSiblingElement(diagram)) {
        if (!AddDiagram(child))
            return FALSE;
    }
    // An active_index of 5 with three diagrams falls back to 0. With no diagrams m_active is 0
    // too, and ActiveDiagram then gives null because 0 is not below the size.
    if (m_active < 0 || m_active >= static_cast<int>(m_diagrams.size())) {
        m_active = 0;
        if (HasTabs())
            m_tabs.SetActiveIndex(0);
    }
    return TRUE;
}

// Returns false only when a newly created diagram cannot start. If the factory gives no diagram,
// the entry is added all the same, so loops over m_diagrams must skip null ones.
bool CRegionNode::AddDiagram(const TiXmlElement* element) {
    CPerformanceTesting timing("CRegionNode::AddDiagram");
    auto info = std::make_unique<CDiagramInfo>();
    info->caption = ShownCaption(TextOf(element, "caption"));
    info->location = TextOf(element, "location");
    info->maximised = NumberOf(element, "merger") != 0;
    for (auto* param = element->FirstChildElement("Param"); param; param = param->NextSiblingElement("Param")) {
        const CString name = TextOf(param, "name");
        const bool isShown = name == "title" || name == "othersInfo" || name == "titleBlock" || name == "titleCode";
        info->params.SetString(name, isShown ? ShownCaption(TextOf(param, "value")) : CString(TextOf(param, "value")));
    }
    if (m_layer->IsComposition())
        info->params.SetString("Composition", m_layer->GetName());

    int created = 0;
    IDrawBase* diagram =
        CDiagramFactory::Get().CreateDiagram(info->location, NumberOf(element, "union") != 0, &created);
    if (diagram) {
        diagram->SetName(info->caption + ":" + info->location);
        diagram->SetRegionNode(this);
        // Only a new diagram is started. One that the factory hands out again was created before,
        // so it just takes the new parameters, and its region becomes this one.
        if (created && !diagram->Create(&info->params)) {
            theLog.Error("%s does not start", info->location);
            // It is neither registered nor stored in `info` yet, so the destructor will not see it
            // and it must be released here.
            CDiagramFactory::Get().ReleaseDiagram(diagram);
            return false;
        }
        if (!created)
            diagram->UpdateParam(&info->params);
        RegisterDiagram(diagram);
        info->diagram = diagram;
    }

    // The tab's index is the place in m_diagrams that the entry is about to take.
    // OnActiveTabChange looks diagrams up by it, so tabs and entries must be added in step.
    const int index = static_cast<int>(m_diagrams.size());
    if (HasTabs()) {
        m_tabs.AddTabItem(info->caption, index, "", 0);
        // Only the tab that opens first may start maximised. The raw pointer stays valid after the
        // move below, because the vector holds the object by pointer and does not relocate it.
        if (info->maximised && index == m_firstActive)
            m_maximised = info.get();
    }
    m_diagrams.push_back(std::move(info));
    return true;
}

// Any location other than top or left goes second. A further child for the same place replaces,
// and destroys, the earlier one.
void CRegionNode::AddChild(std::unique_ptr<CRegionNode> child) {
    const bool isFirst =
        child->m_location == 'T' || child->m_location == 't' || child->m_location == 'L' || child->m_location == 'l';
    (isFirst ? m_first : m_second) = std::move(child);
}

IDrawBase* CRegionNode::ActiveDiagram() const {
    return !IsSplit() && m_active < static_cast<int>(m_diagrams.size()) ? m_diagrams[m_active]->diagram : nullptr;
}

// The first letter is the kind of bar, the second the collapsed side, each 'N' when absent: "T"
// gives m_barKind 'T' and m_collapsed 'N'.
void CRegionNode::SetClickHide(const CString& state, const CString& key) {
    const CString stored = StoredState(key);
    const CString& used = stored.IsEmpty() ? state : stored;
    m_barKind = used.IsEmpty() ? 'N' : used[0];
    m_collapsed = used.GetLength() > 1 ? used[1] : 'N';
    m_collapseKey = key;
    // Nothing is stored yet, so the state that was passed in is saved as the starting value under
    // this key.
    if (stored.IsEmpty())
        StoreCollapsed();
}

// Takes over the state now stored under the key. SetClickHide reads it again and prefers it to the
// empty state passed here; without a stored one the region stays as it is.
void CRegionNode::UpdateClickHide() {
    if (!StoredState(m_collapseKey).IsEmpty())
        SetClickHide("", m_collapseKey);
}

void CRegionNode::StoreCollapsed() {
    auto* settings = FindSettings(&IQXInterfaceMng::GetMiscellany);
    if (settings && !m_collapseKey.IsEmpty())
        settings->SetClickHideButtonStatus(m_collapseKey, CString(m_barKind) + m_collapsed);
}

CDiagramViewBase* CRegionNode::View() const {
    return m_layer->GetView();
}

CString CRegionNode::GetLayerName() {
    return m_layer->GetName();
}

HWND CRegionNode::GetHWnd() {
    return m_layer->GetWindow();
}

int CRegionNode::SetDiagramMaximize(IDrawBase* diagram, BOOL maximise) {
    for (const auto& info : m_diagrams) {
        if (info->diagram != diagram)
            continue;
        info->maximised = maximise;
        SetMaximised(maximise ? info.get() : nullptr, true);
        m_layer->LayoutAgain();
        return 1;
    }
    return 0;
}

void CRegionNode::SetMaximised(CDiagramInfo* info, bool wholePage) {
    CDiagramInfo* const before = m_maximised;
    m_maximised = info;
    // The regions above know a diagram only when it covers the whole page.
    for (CRegionNode* above = m_parent; above; above = above->m_parent) {
        // When a tab change replaces maximised A with an ordinary B, `info` is null and only the
        // regions above that held A are cleared; one that holds another diagram keeps it. With
        // `before` null and wholePage false, none above changes.
        if (wholePage || (before && above->m_maximised == before))
            above->m_maximised = info;
    }
}

BOOL CRegionNode::Invalidate(const RECT* rect, BOOL erase) {
    CRect own;
    {
        // The rectangle is copied under the lock, and the lock is let go before the layer is
        // called, so the layer never runs while this thread holds it here.
        std::lock_guard guard(m_rectLock);
        own = m_rect;
    }
    return m_layer->Invalidate(rect ? rect : &own, erase);
}

BOOL CRegionNode::SetCursor(UINT id) {
    if (id == 0)
        return FALSE;
    const auto hand = static_cast<UINT>(reinterpret_cast<UINT_PTR>(IDC_HAND));
    static const HCURSOR ownHand =
        ::LoadCursor(IModulePluginMgr::getInstance()->GetModuleHandle("Lexicana.dll"), MAKEINTRESOURCE(106));
    ::SetCursor(id == hand && ownHand ? ownHand : ::LoadCursor(nullptr, MAKEINTRESOURCE(id)));
    return TRUE;
}

BOOL CRegionNode::SetLayerParam(const CString& key, const CString& value) {
    m_layer->SetLayerParam(key, value);
    return TRUE;
}

IRequestCollector* CRegionNode::CreateRequestCollector() {
    return new CRequestCollector;
}

void CRegionNode::SendLayoutNotify(UINT id, IDrawBaseParam* params) {
    m_layer->SendLayoutNotify(id, params, "");
}

void CRegionNode::SendDiagramMsg(UINT id, IDrawBaseParam* params, const CString& panel, const CString&,
                                 const CString& owner, BOOL open) {
    if (!m_layer->GetHost())
        return;
    OpenPanel(panel, owner, open);
    CLinkageParam bag = BagOf(params);
    m_layer->GetHost()->SendLinkageMsg(id, &bag);
}

void CRegionNode::PostDiagramMsg(UINT id, IDrawBaseParam* params, const CString& panel, const CString&,
                                 const CString& owner, BOOL open) {
    if (!m_layer->GetHost())
        return;
    OpenPanel(panel, owner, open);
    CLinkageParam bag = BagOf(params);
    m_layer->GetHost()->PostLinkageMsg(id, &bag);
}

void* CRegionNode::GetHostObject() {
    CQXBizDialog* host = m_layer->GetHost();
    ILayoutPanel* panel = host ? host->GetLayoutPanel() : nullptr;
    return panel ? panel->GetLayoutWindow() : nullptr;
}

void CRegionNode::SetStockList(const CCodePropertyArray& list) {
    View()->SetStockList(list);
}

int CRegionNode::GetStockList(CCodePropertyArray& list) {
    return View()->GetStockList(list);
}

int CRegionNode::SetCurStockIndex(int index, BOOL request) {
    return View()->SetCurStockIndex(index, request);
}

int CRegionNode::SetCurStock(const common::CodeProperty* stock, BOOL request) {
    return stock && View()->SetCurStock(*stock, request);
}

void CRegionNode::SetWindowCapture(ICaptureSink* sink) {
    View()->SetWindowCapture(sink);
}

void CRegionNode::ReleaseWindowCapture() {
    View()->ReleaseWindowCapture();
}

void CRegionNode::OnActiveTabChange(CDiagramTabItem* item, CDiagramTabItem*) {
    if (!item || item->m_nIndex < 0 || item->m_nIndex >= static_cast<int>(m_diagrams.size()))
        return;
    m_active = item->m_nIndex;
    StoreActiveTab();
    CDiagramInfo* const shown = m_diagrams[m_active].get();
    const bool hadAll = m_maximised != nullptr;
    SetMaximised(shown->maximised ? shown : nullptr, false);
    // Going from one maximised tab to another needs no new layout; only a change between maximised
    // and not maximised does.
    if (hadAll != (m_maximised != nullptr))
        m_layer->LayoutAgain();
    SwitchDiagrams();
}

void CRegionNode::ShowDiagrams(bool pageIsShown) {
    if (IsSplit())
        return;
    m_pageIsShown = pageIsShown;
    m_wasFolded = IsFoldedAway();
    for (const auto& info : m_diagrams) {
        if (info->diagram)
            info->diagram->SetVisible(pageIsShown && !m_wasFolded && info->diagram == ActiveDiagram());
    }
}

void CRegionNode::FollowFolding() {
    if (IsSplit() || !m_pageIsShown || m_wasFolded == IsFoldedAway())
        return;
    m_wasFolded = !m_wasFolded;
    SwitchDiagrams();
}

// The diagram that can be seen now gets the page's security and asks for its data; all others rest.
void CRegionNode::SwitchDiagrams() {
    const common::CodeProperty current = View()->GetCurStock();
    for (const auto& info : m_diagrams) {
        IDrawBase* diagram = info->diagram;
        if (!diagram)
            continue;
        const BOOL isShown = !m_wasFolded && diagram == ActiveDiagram();
        if (isShown) {
            // A page without a security leaves the diagram its own. `stock` is a copy, so
            // SetCodeProperty cannot alter what the request then uses.
            const common::CodeProperty stock = current.code.code.empty() ? *diagram->GetCodeProperty() : current;
            diagram->SetCodeProperty(&stock);
            RequestDiagramData(diagram, &stock, FALSE);
            theLog.Debug("request data for '%s' has done.", diagram->GetName());
        }
        diagram->SetVisible(isShown);
        diagram->OnVisibleChanged(isShown);
    }
    Invalidate(nullptr, TRUE);
}

void CRegionNode::OnTabSettingClick(int active, CPoint point) {
    if (active >= 0 && active < static_cast<int>(m_diagrams.size()) && m_diagrams[active]->diagram)
        m_diagrams[active]->diagram->OnTabSettingClick(point);
}

void CRegionNode::DispatchLayoutNotify(UINT id, IDrawBaseParam* params) {
    if (IsSplit())
        return;
    // These two go to hidden diagrams as well; other notifications, except the block monitor,
    // reach the active one alone.
    if (id == LAYOUT_BLOCK_CHOSEN || id == LAYOUT_LINKED_STOCK) {
        for (const auto& info : m_diagrams) {
            if (info->diagram)
                info->diagram->OnLayoutNotify(id, params);
        }
        return;
    }
    if (id != LAYOUT_BLOCK_MONITOR) {
        if (IDrawBase* diagram = ActiveDiagram())
            diagram->OnLayoutNotify(id, params);
        return;
    }
    // The block monitor names the tab to show. Its page was opened without a security, so nobody has asked for data.
    if (HasTabs() && params) {
        // AddDiagram put the captions through ShownCaption, so the block's name needs the same
        // treatment to match a tab.
        m_tabs.SetActiveItem(ShownCaption(params->GetString("block_name", "")));
        // A negative index becomes 0, as ActiveDiagram checks only the upper bound.
        m_active = std::max(0, m_tabs.GetActiveIndex());
    }
    for (const auto& info : m_diagrams) {
        if (!info->diagram)
            continue;
        const BOOL isShown = info->diagram == ActiveDiagram();
        info->diagram->SetVisible(isShown);
        if (isShown) {
            // The notification goes first, so that the diagram can take in the block before it is
            // asked for data. The request uses the diagram's own security, not the page's.
            info->diagram->OnLayoutNotify(id, params);
            RequestDiagramData(info->diagram, info->diagram->GetCodeProperty(), FALSE);
        }
        info->diagram->OnVisibleChanged(isShown);
    }
    Invalidate(nullptr, TRUE);
}
