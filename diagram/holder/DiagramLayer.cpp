#include "diagram/holder/DiagramLayer.h"

#include <cstdlib>
#include <tuple>

#include "app/Verbs.h"
#include "diagram/holder/DiagramFactory.h"
#include "diagram/holder/DiagramRegistry.h"
#include "diagram/holder/DiagramViewBase.h"
#include "diagram/holder/LayoutDocuments.h"
#include "diagram/holder/Services.h"
#include "helpers/window/BizDialog.h"
#include "outside/sharedon/LinkageParam.h"
#include "outside/sharedon/PerformanceTesting.h"
#include "platform/text/Gbk.h"

// They lead from security to security and from page to page, whatever lists stand beside the chart.
static bool IsKeyOfChartPage(UINT key) {
    return key == VK_RETURN || key == VK_PRIOR || key == VK_NEXT || (key >= VK_F1 && key <= VK_F6) || key == VK_F9 ||
           key == VK_F10;
}

CDiagramLayer::CDiagramLayer(const CString& name, const CString& path)
    : m_name(name), m_path(path), m_root(std::make_unique<CRegionNode>(this, nullptr)) {}

CDiagramLayer::~CDiagramLayer() = default;

// The other tabs of the user's groups are looked up like charts, but show a table with a chosen row.
bool CDiagramLayer::HasSelection() const {
    return IsListLayout(m_name) || IsComposition() || m_name == "SelfEx" || m_name == "SelfFinance" ||
           m_name == "SelfSetting";
}

bool CDiagramLayer::Walk(CRegionNode& node, const Visit& visit) {
    if (visit(node))
        return true;
    return (node.First() && Walk(*node.First(), visit)) || (node.Second() && Walk(*node.Second(), visit));
}

bool CDiagramLayer::LoadLayout(CDiagramViewBase* view, const TiXmlDocument& document) {
    CPerformanceTesting timing("CDiagramLayer::LoadLayout");
    m_view = view;
    m_host = view->GetHost();
    m_window = view->GetSafeHwnd();
    m_hostWindow = m_host ? m_host->GetSafeHwnd() : nullptr;

    const TiXmlElement* root = document.RootElement();
    const TiXmlElement* layout = root ? root->FirstChildElement("DiagramLayout") : nullptr;
    const TiXmlElement* first = layout ? layout->FirstChildElement("Node") : nullptr;
    m_caption = ShownCaption(root ? root->Attribute("caption") : nullptr);
    if (!first || !LoadTabs(root->FirstChildElement("Tab")))
        return false;

    const char* location = first->Attribute("location");
    const bool isWhole = !location || !*location;
    if (!(isWhole ? m_root->LoadFromXml(first) : BuildChildren(*m_root, first)))
        return false;
    if (const TiXmlElement* settings = layout->FirstChildElement("rootNode")) {
        int fixed = 0;
        settings->QueryIntAttribute("fix", &fixed);
        m_root->SetFixed(fixed != 0);
        const char* state = settings->Attribute("click_hide");
        const char* key = settings->Attribute("click_hide_id");
        if (state && CString(key) != "BlockList")
            m_root->SetClickHide(state, key);
    }
    m_root->RestoreAsLeft();
    return true;
}

bool CDiagramLayer::LoadTabs(const TiXmlElement* tabs) {
    if (!tabs)
        return true;
    m_tabs = std::make_unique<CDiagramTab>();
    m_tabs->SetNotify(this);
    m_tabs->SetStyle(ReadTabStyle(tabs));
    int active = 0;
    tabs->QueryIntAttribute("active_index", &active);
    m_tabs->SetActiveIndex(active);
    for (auto* tab = tabs->FirstChildElement("Node"); tab; tab = tab->NextSiblingElement("Node")) {
        const char* page = tab->Attribute("layout");
        const CString caption = ShownCaption(tab->Attribute("caption"));
        const int index = static_cast<int>(m_pages.size());
        if (index == active)
            m_caption = caption;
        m_tabs->AddTabItem(caption, index, "", 0);
        m_pages.push_back(page);
    }
    return true;
}

void CDiagramLayer::SetLayerParam(const CString& key, const CString& value) {
    m_params[key] = value;
    if (key == "Caption")
        m_caption = value;
    if (m_tabs && m_pages.empty() && (key == "Tabs" || key == "ActiveTab"))
        ShowTabsOfDiagram();
}

void CDiagramLayer::ShowTabsOfDiagram() {
    m_tabs->RemoveAllTabItem();
    int index = 0;
    for (const std::string& caption : text::Split(GetLayerParam("Tabs").Str(), "\n"))
        m_tabs->AddTabItem(caption, index++, "", 0);
    m_tabs->SetActiveIndex(-1);
    m_tabs->SetActiveItem(GetLayerParam("ActiveTab"));
    m_tabs->ReCalTabItemSize();
    const CRect strip = m_tabs->GetRect();
    Invalidate(&strip, TRUE);
}

bool CDiagramLayer::BuildChildren(CRegionNode& parent, const TiXmlElement* element) {
    for (; element; element = element->NextSiblingElement()) {
        auto node = std::make_unique<CRegionNode>(this, &parent);
        if (!node->LoadFromXml(element))
            return false;
        const TiXmlElement* inside = element->FirstChildElement("Node");
        if (inside && !BuildChildren(*node, inside))
            return false;
        parent.AddChild(std::move(node));
    }
    return true;
}

BOOL CDiagramLayer::Invalidate(const RECT* rect, BOOL erase) const {
    if (!::IsWindow(m_window) || !::IsWindowVisible(m_hostWindow))
        return FALSE;
    return ::InvalidateRect(m_window, rect, erase);
}

void CDiagramLayer::BindDiagrams() {
    Walk([](CRegionNode& node) {
        for (const auto& info : node.Diagrams()) {
            if (info->diagram && !node.IsSplit())
                info->diagram->SetRegionNode(&node);
        }
        return false;
    });
}

void CDiagramLayer::RebindDiagrams() {
    Walk([](CRegionNode& node) {
        for (const auto& info : node.Diagrams()) {
            if (!info->diagram || node.IsSplit() || info->diagram->GetRegionNode() == &node)
                continue;
            info->diagram->SetRegionNode(&node);
            info->diagram->UpdateParam(&info->params);
        }
        return false;
    });
}

void CDiagramLayer::SetLayerVisible(BOOL visible) {
    if (!visible) {
        OnMouseLeft();
        m_hot = nullptr;  // the mouse may be elsewhere when the page comes back
    }
    Walk([visible](CRegionNode& node) {
        node.ShowDiagrams(visible);
        return false;
    });
}

void CDiagramLayer::SetLayerRect(const CRect& rect) {
    m_rect = rect;
    if (!m_tabs) {
        m_root->LayoutNode(rect);
        return;
    }
    // One pixel stays free between the tabs and the page, only not at the left.
    const int thickness = m_tabs->GetRegionSize();
    CRect strip = rect;
    CRect page = rect;
    switch (m_tabs->GetStyle() & 15) {
        case TAB_TOP:
            strip.bottom = rect.top + thickness;
            page.top = strip.bottom + 1;
            break;
        case TAB_BOTTOM:
            strip.top = rect.bottom - thickness;
            page.bottom = strip.top - 1;
            break;
        case TAB_LEFT:
            page.left = strip.right = rect.left + thickness;
            break;
        case TAB_RIGHT:
            strip.left = rect.right - thickness;
            page.right = strip.left - 1;
            break;
        default:
            return;
    }
    m_tabs->SetRect(strip);
    m_tabs->ReCalTabItemSize();
    m_root->LayoutNode(page);
}

void CDiagramLayer::LayoutAgain() {
    SetLayerRect(m_rect);
    ::InvalidateRect(m_window, nullptr, TRUE);
}

void CDiagramLayer::DrawLayer(CDC* dc) {
    if (m_tabs)
        m_tabs->Draw(dc);
    Walk([dc](CRegionNode& node) {
        if (node.IsSplit()) {
            node.DrawSeparator(dc);
            return false;
        }
        if (node.Rect().IsRectEmpty() || !dc->RectVisible(&node.Rect()))
            return false;
        if (IDrawBase* diagram = node.ActiveDiagram())
            diagram->Draw(dc);
        if (node.Tabs())
            node.Tabs()->Draw(dc);
        return false;
    });
}

void CDiagramLayer::DrawLayerOverlay(CDC* dc) {
    Walk([&](CRegionNode& node) {
        if (IDrawBase* diagram = ShowsOverlay(node) ? node.ActiveDiagram() : nullptr)
            diagram->DrawOverlay(dc);
        return false;
    });
}

bool CDiagramLayer::ShowsOverlay(const CRegionNode& node) const {
    const CRegionNode* hot = HotRegion();
    return &node == hot || &node == m_keyed || (!hot && !m_keyed && &node == m_root.get());
}

void CDiagramLayer::DrawLayerPrint(CDC* dc) {
    if (m_tabs)
        m_tabs->DrawPrint(dc);
    Walk([dc](CRegionNode& node) {
        if (node.IsSplit()) {
            dc->FillSolidRect(&node.SeparatorRect(), RGB(80, 80, 80));
            return false;
        }
        if (IDrawBase* diagram = node.ActiveDiagram())
            diagram->DrawPrint(dc);
        if (node.Tabs())
            node.Tabs()->DrawPrint(dc);
        return false;
    });
}

void CDiagramLayer::GetRequestData(const common::CodeProperty& stock, bool isNew, BOOL force) {
    theLog.Debug("request data for <%s> begin.", m_name);
    Walk([&](CRegionNode& node) {
        if (IDrawBase* diagram = node.ActiveDiagram()) {
            diagram->SetLayoutName(m_originLayout);
            if (isNew)
                diagram->SetCodeProperty(&stock);
            if (!node.IsFoldedAway())
                RequestDiagramData(diagram, &stock, force);
        }
        return false;
    });
    theLog.Debug("request data for <%s> end.", m_name);
}

void CDiagramLayer::DispatchMouse(MouseEvent event, UINT flags, CPoint point) {
    const bool isOnTabs = m_tabs && m_tabs->GetRect().PtInRect(point);
    CRegionNode* hit = nullptr;
    Walk([&](CRegionNode& node) {
        hit = isOnTabs || node.HitTest(point) == CRegionNode::PART_NONE ? nullptr : &node;
        return hit != nullptr;
    });
    const bool isOnDiagram = hit && hit->HitTest(point) == CRegionNode::PART_CONTENT;
    if (event == MOUSE_MOVE)
        PointAt(isOnDiagram ? hit : nullptr, flags);
    if (isOnTabs) {
        if (event == MOUSE_DOWN)
            m_tabs->OnLButtonDown(flags, point);
        return;
    }
    if (event == MOUSE_UP)
        ::SetCursor(::LoadCursor(nullptr, IDC_ARROW));
    if (!hit)
        return;
    if (event == MOUSE_MOVE) {
        m_isMouseHere = true;
        if (hit != m_hot && isOnDiagram) {
            m_hot = hit;
            m_keyed = nullptr;
            ::InvalidateRect(m_window, nullptr, FALSE);  // the region that was left still shows its overlay
        }
        hit->HandleMouseMove(flags, point);
        return;
    }
    if (!hit->IsSplit())
        m_used = hit;
    if (event == MOUSE_DOWN) {
        if (hit->HandleButtonDown(flags, point) && ::IsWindow(m_window))
            LayoutAgain();
        return;
    }
    IDrawBase* diagram = hit->ActiveDiagram();
    if (!diagram)
        return;
    switch (event) {
        case MOUSE_UP:
            diagram->MouseUp(flags, point, nullptr);
            break;
        case MOUSE_DOUBLE:
            diagram->MouseDBDown(flags, point, nullptr);
            break;
        default:
            diagram->RButtonDown(flags, point, m_window, nullptr);
            break;
    }
}

// The one that the mouse leaves has it far outside, so that tips and what else follows it end.
void CDiagramLayer::PointAt(CRegionNode* region, UINT flags) {
    const CRegionNode* left = std::exchange(m_pointed, region);
    IDrawBase* diagram = left && left != region ? left->ActiveDiagram() : nullptr;
    if (diagram)
        diagram->MouseMove(flags, CPoint(-1, -1), nullptr);
}

void CDiagramLayer::OnMouseLeft() {
    m_isMouseHere = false;
    PointAt(nullptr, 0);
}

// A region that was collapsed under the mouse gets no more input.
CRegionNode* CDiagramLayer::HotRegion() const {
    return m_hot && !m_hot->Rect().IsRectEmpty() ? m_hot : nullptr;
}

CRegionNode* CDiagramLayer::FirstForKeys() {
    CRegionNode* first = m_isMouseHere ? HotRegion() : m_used;
    if (first && !first->Rect().IsRectEmpty())
        return first;
    Walk([&](CRegionNode& node) {
        first = node.ActiveDiagram() ? &node : nullptr;
        return first != nullptr;
    });
    return first;
}

BOOL CDiagramLayer::DispatchKey(UINT key, UINT repeat, UINT flags) {
    if (key == VK_F10 && ::GetKeyState(VK_SHIFT) < 0)
        key = VK_APPS;
    const bool takesAway = key == VK_ESCAPE && (HotRegion() || m_keyed);  // only what is seen
    const auto offer = [&](CRegionNode& node) {
        IDrawBase* diagram = node.ActiveDiagram();
        if (!diagram || (takesAway && !ShowsOverlay(node)))
            return false;
        const auto before = std::pair(std::exchange(m_keyed, &node), std::exchange(m_used, &node));
        if (diagram->OnKey(key, repeat, flags))  // it may close the page
            return true;
        std::tie(m_keyed, m_used) = before;
        return false;
    };
    CRegionNode* first = FirstForKeys();
    if (first && offer(*first))
        return TRUE;
    if (IsChartPage() && IsKeyOfChartPage(key))
        return FALSE;
    if (Walk([&](CRegionNode& node) { return &node != first && offer(node); }))
        return TRUE;
    if (key == VK_TAB && !IsChartPage())
        m_used = RegionBehind(first);
    return FALSE;
}

CRegionNode* CDiagramLayer::RegionBehind(const CRegionNode* region) {
    CRegionNode* next = nullptr;
    bool isPast = false;
    Walk([&](CRegionNode& node) {
        if (isPast && node.ActiveDiagram() && !node.Rect().IsRectEmpty())
            next = &node;
        isPast = isPast || &node == region;
        return next != nullptr;
    });
    return next;
}

BOOL CDiagramLayer::DispatchMouseWheel(UINT flags, short delta, CPoint point) {
    const CRegionNode* hot = HotRegion();
    IDrawBase* diagram = (hot ? hot : m_root.get())->ActiveDiagram();
    return diagram && diagram->OnMouseWheel(flags, delta, point);
}

BOOL CDiagramLayer::DispatchDiagramMessage(UINT message, LPARAM value) {
    return Walk([&](CRegionNode& node) {
        IDrawBase* diagram = node.ActiveDiagram();
        return diagram && diagram->OnMessage(message, value);
    });
}

bool CDiagramLayer::GetLayerStockList(common::CodeProperty& current, CCodePropertyArray& list) {
    bool isAnswered = false;
    const auto isSelectedIn = [&](CRegionNode& node) {
        IDrawBase* diagram = node.ActiveDiagram();
        const bool answers = diagram && diagram->GetStockList(&current, list);
        isAnswered |= answers;
        return answers && !current.code.code.empty();
    };
    const bool isUsedSeen = m_used && !m_used->Rect().IsRectEmpty();
    if ((isUsedSeen && isSelectedIn(*m_used)) || Walk(isSelectedIn))
        return true;
    current = {};
    list.RemoveAll();
    return isAnswered;
}

bool CDiagramLayer::GetLayerStockListOfKind4(common::CodeProperty& current, CCodePropertyArray& list) {
    return Walk([&](CRegionNode& node) {
        IDrawBase* diagram = node.ActiveDiagram();
        return diagram && diagram->GetStockList(&current, list) && current.code.type == common::TYPE_BLOCK;
    });
}

void CDiagramLayer::SendLayoutNotify(UINT id, IDrawBaseParam* params, const CString& sender) {
    if (id == LAYOUT_PAGE_LEFT || id == LAYOUT_SETTINGS_CHANGED || id == LAYOUT_SETTINGS_SAVED) {
        CDiagramFactory& factory = CDiagramFactory::Get();
        for (IDrawBase* diagram : factory.CollectDiagrams()) {
            if (factory.Holds(diagram))
                diagram->OnLayoutNotify(id, params);
        }
        return;
    }
    CDrawBaseParam none;
    if (!params)
        params = &none;
    Walk([&](CRegionNode& node) {
        params->SetInt("Location", node.GetLocation());
        params->SetString("LayoutName", m_name);
        params->SetString("strFrom", sender);
        node.DispatchLayoutNotify(id, params);
        return false;
    });
}

CString CDiagramLayer::GetLayerParam(const CString& key) const {
    const auto found = m_params.find(key);
    return found == m_params.end() ? CString() : found->second;
}

void CDiagramLayer::OnActiveTabChange(CDiagramTabItem* item, CDiagramTabItem* previous) {
    if (!item)
        return;
    IMainWnd* main = MainWnd();
    if (m_pages.empty()) {
        CDrawBaseParam chosen;
        chosen.SetString("Page", item->GetCaption());
        SendLayoutNotify(LAYOUT_TAB_CHOSEN, &chosen, "");
    } else if (item != previous) {
        const CString page = item->m_nIndex < static_cast<int>(m_pages.size()) ? m_pages[item->m_nIndex] : CString();
        if (!page.IsEmpty() && page != m_name && m_host) {
            if (main)
                main->SetFiveQuoteViewName(page);
            CLinkageParam bag;
            bag.AddParam("diagram_layout_name", page);
            bag.AddParam("diagram_msg_id", std::to_string(LAYOUT_COMPOSITION));
            m_host->PostLinkageMsg(LINKAGE_OPEN_LAYOUT, &bag);
        }
        if (previous)
            m_tabs->SetActiveIndex(previous->m_nIndex);  // the other page has tabs of its own
    }
    if (!main)
        return;
    main->SetCurViewName(item->GetCaption());
    if (item->GetCaption() != "基本资料")
        HidePanel("quote_f10_browse");
}
