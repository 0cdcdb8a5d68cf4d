#pragma once

#include <tinyxml.h>

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "diagram/foundation/DiagramTab.h"
#include "diagram/holder/RegionNode.h"
#include "diagram/holder/StockList.h"

class CDiagramViewBase;
class CQXBizDialog;

// One page: its regions with their diagrams, and the tabs that lead from it to other pages.
class CDiagramLayer : public IDiagramTabNotify {
public:
    // The name is that of the view it was asked for ("multistock"), the path that of its description.
    CDiagramLayer(const CString& name, const CString& path);
    ~CDiagramLayer();

    bool LoadLayout(CDiagramViewBase* view, const TiXmlDocument& document);

    const CString& GetName() const { return m_name; }
    const CString& GetPath() const { return m_path; }
    const CString& GetCaption() const { return m_caption; }  // as the user knows the page; empty: it has none
    bool IsComposition() const { return m_name == "Composition" || m_name == "multistock" || m_name == "multiperiod"; }
    static bool IsChartPage(const CString& name) { return name == "FenShiChart" || name == "TechAnalysis"; }
    bool IsChartPage() const { return IsChartPage(m_name); }
    bool HasSelection() const;  // a list or many charts: what is chosen there becomes the view's security
    CDiagramViewBase* GetView() const { return m_view; }
    CQXBizDialog* GetHost() const { return m_host; }
    HWND GetWindow() const { return m_window; }
    BOOL Invalidate(const RECT* rect, BOOL erase) const;  // from any thread; only while it can be seen

    void BindDiagrams();    // shared diagrams move to this page
    void RebindDiagrams();  // those that were on another page get their parameters again
    void SetLayerVisible(BOOL visible);
    void SetLayerRect(const CRect& rect);
    void LayoutAgain();

    void DrawLayer(CDC* dc);
    void DrawLayerOverlay(CDC* dc);
    void DrawLayerPrint(CDC* dc);

    // Of the active diagram of each region. One that is not told of a new security stays as the user left it: with its
    // zoom, its rows and the codes that he typed into it.
    void GetRequestData(const common::CodeProperty& stock, bool isNew, BOOL force);
    void SetOriginLayoutName(const CString& name) { m_originLayout = name; }
    // What the page last showed, or was left with: the view has it again when the user goes back.
    const std::optional<StockList>& GetStocks() const { return m_stocks; }
    void SetStocks(const std::optional<StockList>& stocks) { m_stocks = stocks; }

    enum MouseEvent { MOUSE_MOVE, MOUSE_DOWN, MOUSE_UP, MOUSE_DOUBLE, MOUSE_RIGHT_DOWN };
    void DispatchMouse(MouseEvent event, UINT flags, CPoint point);
    void OnMouseLeft();
    // The region under the mouse comes first, without a mouse the one last used; then the others, until one takes it.
    BOOL DispatchKey(UINT key, UINT repeat, UINT flags);
    BOOL DispatchMouseWheel(UINT flags, short delta, CPoint point);
    BOOL DispatchDiagramMessage(UINT message, LPARAM value);

    // The selected security and the list it stands in: of the region last used, else of the first one that has them.
    // Without a security: there are lists, but nothing is selected.
    bool GetLayerStockList(common::CodeProperty& current, CCodePropertyArray& list);
    bool GetLayerStockListOfKind4(common::CodeProperty& current, CCodePropertyArray& list);  // a block is selected

    void SendLayoutNotify(UINT id, IDrawBaseParam* params, const CString& sender);
    CString GetLayerParam(const CString& key) const;
    // "Tabs", one a line, and "ActiveTab" name those of a page whose description leaves them to its diagram.
    void SetLayerParam(const CString& key, const CString& value);

    void OnActiveTabChange(CDiagramTabItem* item, CDiagramTabItem* previous) override;
    void OnTabSettingClick(int, CPoint) override {}

private:
    // Each region before those inside it, top or left first, until one answers true.
    using Visit = std::function<bool(CRegionNode&)>;
    static bool Walk(CRegionNode& node, const Visit& visit);
    bool Walk(const Visit& visit) { return Walk(*m_root, visit); }

    void PointAt(CRegionNode* region, UINT flags);  // null: at none
    CRegionNode* HotRegion() const;
    CRegionNode* FirstForKeys();
    CRegionNode* RegionBehind(const CRegionNode* region);  // null behind the last one
    bool ShowsOverlay(const CRegionNode& node) const;
    bool LoadTabs(const TiXmlElement* tabs);
    void ShowTabsOfDiagram();
    bool BuildChildren(CRegionNode& parent, const TiXmlElement* element);

    const CString m_name;
    const CString m_path;
    CString m_caption;
    CDiagramViewBase* m_view = nullptr;
    CQXBizDialog* m_host = nullptr;
    HWND m_window = nullptr;  // the view's and the host's, for the threads of the diagrams
    HWND m_hostWindow = nullptr;
    CRect m_rect;
    std::unique_ptr<CRegionNode> m_root;
    CRegionNode* m_hot = nullptr;      // the region that the mouse last moved over
    CRegionNode* m_pointed = nullptr;  // whose diagram it is on now
    bool m_isMouseHere = false;        // and not on another window since
    CRegionNode* m_used = nullptr;     // the region that was last pressed, or took a key
    CRegionNode* m_keyed = nullptr;    // the one that took a key since the mouse came to m_hot: its overlay is seen too
    std::unique_ptr<CDiagramTab> m_tabs;
    std::vector<CString> m_pages;  // where each tab leads
    std::map<CString, CString> m_params;
    CString m_originLayout;
    std::optional<StockList> m_stocks;
};
