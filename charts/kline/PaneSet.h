#pragma once

#include <memory>
#include <vector>

#include "charts/kline/TechKLineLayout.h"
#include "formula/Calcora.h"

class CDrawTechLinePLMR;

// The panes of one kind of chart: their order and places, which indicator stands where, and the maximised view. It
// neither asks for data nor paints: its host makes a new wish after a change.
class CPaneSet {
public:
    enum Placed {
        nothingPlaced = 0,
        overlayRemoved = 1,
        overlayCreated = 0x10,
        subPanesCreated = 0x20,
        overlayReplaced = 0x100,
        subPaneReplaced = 0x200
    };

    CPaneSet(CManagerBase* host, short kind);

    // PaneSet.cpp: which panes there are, and where. Those in the settings are of all charts of the kind. Scale: the
    // bar width, or the number of points.
    void Load(bool useDefault, float scale);  // nothing when it has panes
    bool IsOutdated() const;  // another chart has stored its panes since, or this one has changed out of sight
    void Renew(float scale);  // from the settings; what belongs to this chart alone stays
    void Clear();
    void SaveIfChanged();
    void SetArea(const CRect& area);
    void SetScale(float scale);
    void ShowMainAlone(bool alone);  // the others keep their places for later
    void AddToWish(ChartWish& wish) const;
    CTechKLineLayout& GetLayout() { return m_layout; }

    PaneList& GetPanes() { return m_panes; }              // from the top; the first is the price pane
    const PaneList& GetViews() const { return m_views; }  // of the maximised view
    PaneList GetShown() const;                            // on the screen now
    PaneList GetEvery() const;
    PanePtr GetMain() const { return m_panes.empty() ? PanePtr() : m_panes.front(); }
    PanePtr GetBottom() const;
    PanePtr OwnPaneAt(CPoint point) const;
    PanePtr FindIndicator(const CString& name) const;
    // The visible panes that are drawn over `reference` and are of the kinds in `mask` (PaneKind).
    PaneList Collect(int mask, const CTechKLineImp* reference = nullptr, bool skipOrdered = false) const;
    PaneList GetOverPrices() const;  // the price pane's own indicator, also while single trades hide it
    PaneList GetOrderedOver(const CTechKLineImp* pane) const;  // those with a scale of their own

    void AddOverMain(const PanePtr& pane);
    void Remove(PanePtr pane);
    void Drop(const PanePtr& pane, CPoint point);  // onto another pane, or out of one to a place of its own
    void ShowAdvisory(bool show);                  // it belongs to no layout
    CDrawTechLinePLMR* GetAdvisory() const { return m_advisory.get(); }

    // PaneSetIndicators.cpp
    Placed SwitchIndicator(const ExpPropery& index, bool allowRemove);
    void StackBelow(float mainShare, const std::vector<CString>& items);  // such as "MACD,1"
    std::vector<CString> GetItems() const;                                // the same, of all panes: a template's
    bool FollowFormula(const CString& oldName, int indexType, const CString& newName, DWORD changeFlags);

    // PaneSetMaximised.cpp
    bool IsMaximised() const { return m_bMaximised; }
    bool ToggleMaximised(CPoint point);  // false: the point is not for it
    void Restore();

    bool m_bChanged = false;                  // since the settings have it
    PanePtr m_pPressed;                       // last, by the user
    CString m_strTemplete;                    // in use
    std::shared_ptr<const ChartData> m_held;  // what it showed before the other kind had its turn

private:
    bool IsBars() const { return m_kind == CHART_KLINE; }
    float GetScale() const;
    PanePtr Make(const CString& name, bool overlay);
    void Rearrange();
    Placed SwitchMainIndicator(const ExpPropery& index, bool allowRemove);
    Placed SwitchSubIndicator(const ExpPropery& index);
    void SwitchPriceFormula(const ExpPropery& index);
    void FollowPlace(const PanePtr& pane, DWORD property);  // of its formula
    PanePtr FindVolumeBelowMain() const;
    void PlaceViews();

    CManagerBase* const m_host;
    const short m_kind;
    PaneList m_panes, m_views;
    CTechKLineLayout m_layout;
    int m_stored = 0;  // how often any chart had stored such panes when this one stored or loaded its own
    bool m_bMaximised = false;
    PanePtr m_pChosenView;
    std::shared_ptr<CDrawTechLinePLMR> m_advisory;
};
