#pragma once

#include <list>
#include <memory>
#include <vector>

#include "charts/panes/TechKLineImp.h"

class CPaneSet;

using PanePtr = std::shared_ptr<CTechKLineImp>;
using PaneList = std::list<PanePtr>;

CString IndicatorOfItem(const CString& item);  // of a template: "MACD,1" names MACD

// The line between panes that stand above each other. The panes belong to their set.
class CTechKLineSplitter {
public:
    CTechKLineSplitter(float ratio, int areaTop, int areaHeight);

    int GetY() const;
    CRect GetBand() const;  // where the mouse takes it; empty without panes above
    bool MoveTo(int y);
    void GetLimits(int& top, int& bottom) const;  // that leave every pane its title
    void AddPane(CTechKLineImp* pane, bool above);
    void RemovePane(CTechKLineImp* pane);
    bool Has(const CTechKLineImp* pane, bool above) const;

    float m_fRatio;  // of the area, from its top
    int m_nAreaTop;
    int m_nAreaHeight;
    std::vector<CTechKLineImp*> m_above;
    std::vector<CTechKLineImp*> m_below;
};

// Divides a chart's area among its panes: the price pane on top, indicator panes below, others drawn over one of them.
// Builds the panes from the saved layout or from the default template.
class CTechKLineLayout {
public:
    CTechKLineLayout(CManagerBase* host, CPaneSet* panes) : m_pOwner(host), m_pSet(panes) {}

    // Fills an empty list with the panes of a chart kind. Scale: the bar width, or the points of a day.
    int Load(int kind, PaneList& panes, bool useDefault, float scale);
    int CreateDefaultPanes(int kind, PaneList& panes, float scale);
    PanePtr CreatePane(int kind, const CString& name, float scale, bool overlay, bool bottomPane);
    void Save(int kind);

    bool SetArea(const CRect& area);  // true when it changed
    const CRect& GetArea() const { return m_rcArea; }
    int LayoutPanes(const CRect& area);
    void Rebuild();  // the splitters, from where the panes stand
    void ClearSplitters() { m_splitters.clear(); }
    void SetMainPaneAlone(bool alone) { m_bMainAlone = alone; }  // the others keep their places for later
    bool IsMainPaneAlone() const { return m_bMainAlone; }
    // The panes of `top` share one area, each of `below` gets one of its own; the last is the bottom pane.
    void Stack(const PaneList& top, const PaneList& below, float topShare);
    void Accompany(const CTechKLineImp* pane, CTechKLineImp* other);  // which shares its place from now on
    void RemovePane(const PanePtr& pane);                             // those above take its height
    // Lays a pane over another one, or gives it an area of its own.
    int MovePane(int kind, const PanePtr& pane, const PanePtr& target, PaneList& panes, bool wasOverlay);

    bool UpdateCursor(CPoint point);
    bool BeginDrag(CPoint point);  // runs the drag of a splitter; the chart may be gone afterwards

    int GetSplitterCount() const { return static_cast<int>(m_splitters.size()); }
    float GetFirstSplitterRatio() const { return m_splitters.empty() ? 0 : m_splitters.front().m_fRatio; }

private:
    PanePtr CreatePricePane(float scale);
    PanePtr CreateIndicatorPane(int kind, const CString& name, float scale);
    CTechKLineSplitter& AddSplitter(float ratio);
    bool PlacePane(CTechKLineImp* pane, const CRect& area);
    void AddPane(CTechKLineImp* pane);
    void CreateDefaultKLinePanes(PaneList& panes, float scale);
    static std::vector<CString> CollectNames(int kind, const std::vector<CTechKLineImp*>& panes, bool above);

    CManagerBase* m_pOwner;
    CPaneSet* m_pSet;
    std::list<CTechKLineSplitter> m_splitters;  // from the top
    CRect m_rcArea;
    bool m_bMainAlone = false;
};
