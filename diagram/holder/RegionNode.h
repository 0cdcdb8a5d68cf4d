#pragma once

#include <tinyxml.h>

#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "diagram/foundation/DiagramTab.h"
#include "diagram/foundation/DrawBase.h"
#include "diagram/holder/DiagramInfo.h"
#include "diagram/holder/RegionSize.h"

class CDiagramLayer;
class CDiagramViewBase;
class CxImage;

DWORD ReadTabStyle(const TiXmlElement* element);  // 0: no strip of tabs

// A region of a page. It is divided into two, with a separator between them, or holds diagrams of which one is shown.
// It is the owner that its diagrams see.
class CRegionNode : public IRegionNode, public IDiagramTabNotify {
public:
    enum Part { PART_NONE, PART_HORIZONTAL_BAR, PART_VERTICAL_BAR, PART_CONTENT, PART_TABS };

    CRegionNode(CDiagramLayer* layer, CRegionNode* parent);
    ~CRegionNode();
    CRegionNode(const CRegionNode&) = delete;
    CRegionNode& operator=(const CRegionNode&) = delete;

    // Building. LoadFromXml is FALSE when a diagram cannot start: such a page is not used.
    BOOL LoadFromXml(const TiXmlElement* element);
    void AddChild(std::unique_ptr<CRegionNode> child);
    void SetFixed(bool fixed) { m_fixed = fixed; }
    // Kind of separator ('T', 'B', 'L', 'R': a bar with an arrow; 'X': none; else plain) and the collapsed side. What
    // the user chose under the key comes first.
    void SetClickHide(const CString& state, const CString& key);

    bool IsSplit() const { return m_first && m_second; }
    CRegionNode* First() const { return m_first.get(); }
    CRegionNode* Second() const { return m_second.get(); }
    IDrawBase* ActiveDiagram() const;  // of an undivided region; null when it has none
    const std::vector<std::unique_ptr<CDiagramInfo>>& Diagrams() const { return m_diagrams; }
    char GetLocation() const { return m_location; }
    const CRect& Rect() const { return m_rect; }
    const CRect& SeparatorRect() const { return m_separator; }
    CDiagramTab* Tabs() { return HasTabs() ? &m_tabs : nullptr; }

    void LayoutNode(const CRect& rect);   // with all below it
    void RestoreAsLeft();                 // the sizes and tabs that the user chose, with all below it
    bool IsFoldedAway() const;            // it lies in a collapsed side
    void ShowDiagrams(bool pageIsShown);  // the active one, unless it is folded away
    void DrawSeparator(CDC* dc);
    Part HitTest(CPoint point) const;
    BOOL HandleMouseMove(UINT flags, CPoint point);
    BOOL HandleButtonDown(UINT flags, CPoint point);  // TRUE: a separator was pressed. The view may be gone afterwards
    void DispatchLayoutNotify(UINT id, IDrawBaseParam* params);

    // IRegionNode
    CString GetLayerName() override;
    HWND GetHWnd() override;
    int Reserved2(CString) override { return 1; }
    int SetDiagramMaximize(IDrawBase* diagram, BOOL maximise) override;
    BOOL Invalidate(const RECT* rect, BOOL erase) override;
    BOOL SetCursor(UINT id) override;
    BOOL SetLayerParam(const CString& key, const CString& value) override;
    IRequestCollector* CreateRequestCollector() override;
    BOOL Reserved8(void* first, void* second, int) override { return first && second; }
    void SendLayoutNotify(UINT id, IDrawBaseParam* params) override;
    void SendDiagramMsg(UINT id, IDrawBaseParam* params, const CString& panel, const CString& ignored,
                        const CString& owner, BOOL open) override;
    void PostDiagramMsg(UINT id, IDrawBaseParam* params, const CString& panel, const CString& ignored,
                        const CString& owner, BOOL open) override;
    void* GetHostObject() override;
    void SetStockList(const CCodePropertyArray& list) override;
    int GetStockList(CCodePropertyArray& list) override;
    int SetCurStockIndex(int index, BOOL request) override;
    int SetCurStock(const common::CodeProperty* stock, BOOL request) override;
    void SetWindowCapture(ICaptureSink* sink) override;
    void ReleaseWindowCapture() override;
    void UpdateClickHide() override;

    // IDiagramTabNotify
    void OnActiveTabChange(CDiagramTabItem* item, CDiagramTabItem* previous) override;
    void OnTabSettingClick(int active, CPoint point) override;

private:
    // The direction in which a divided region is cut.
    bool IsStacked() const { return m_first && m_first->m_location == 'T'; }
    bool IsDivided() const { return IsSplit() && (m_first->m_location == 'T' || m_first->m_location == 'L'); }
    char SideOf(bool second) const;  // as the collapse state names it
    bool HasArrow() const { return m_barKind != 'N' && m_barKind != 'X'; }
    bool HasTabs() const { return (m_tabs.GetStyle() & 15) != 0; }

    bool AddDiagram(const TiXmlElement* element);
    void FollowFolding();
    void SwitchDiagrams();
    void SetNodeRect(const CRect& rect);
    void LayoutChildren();
    int OuterRegionKeptOpen() const;
    std::shared_ptr<CxImage> BarPicture() const;
    int BarThickness() const;
    void SetBarCursor() const;
    std::pair<int, int> SeparatorLimits(int total, int thickness) const;
    void Resize(int offset);
    void StoreCollapsed();
    void StoreActiveTab() const;
    void RestoreActiveTab();
    void ToggleCollapsed();
    void SetMaximised(CDiagramInfo* info, bool wholePage);
    CString SizeKey() const;
    CDiagramViewBase* View() const;

    CDiagramLayer* const m_layer;
    CRegionNode* const m_parent;
    std::unique_ptr<CRegionNode> m_first;  // top or left
    std::unique_ptr<CRegionNode> m_second;

    char m_location = 'N';
    RegionSize m_size, m_given;  // as the user divided the page, and as it came
    bool m_fixed = false;
    char m_barKind = 'N';
    char m_collapsed = 'N';
    CString m_collapseKey;

    std::mutex m_rectLock;  // diagrams invalidate from their own threads
    CRect m_rect;
    CRect m_separator;

    CDiagramTab m_tabs;
    std::vector<std::unique_ptr<CDiagramInfo>> m_diagrams;
    int m_active = 0;
    int m_firstActive = 0;
    bool m_pageIsShown = false;
    bool m_wasFolded = false;
    CDiagramInfo* m_maximised = nullptr;  // covers this region and hides the one beside it
};
