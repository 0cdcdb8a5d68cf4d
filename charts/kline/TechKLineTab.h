#pragma once

#include <set>
#include <vector>

#include "config/KLineTab.h"
#include "diagram/foundation/DiagramTab.h"

class CTechKLineMgr;

// The strip at the lower edge of the chart. Its first two tabs choose what the others are: single indicators, or
// templates, which arrange the panes anew. What is on the screen is highlighted.
class CTechKLineTab : public CDiagramTab, public IDiagramTabNotify {
public:
    enum Group { noGroup = -1, indicators = 0, templetes = 1 };

    explicit CTechKLineTab(CTechKLineMgr* owner);

    int GetHeight() const;
    void ReLoadCfg();  // the tabs of the owner's kind of chart, from the settings
    void ShowGroup(int group);
    void LayoutItems();
    void DrawTabs(CDC* dc);
    int OnLButtonDown(UINT flags, CPoint point) override;
    // Of the owner's kind of chart; the first one is the default.
    const std::vector<TechTemplete>& GetTempletes() const { return m_ayTemplete; }
    const TechTemplete* FindTemplete(const CString& name) const;

    void OnActiveTabChange(CDiagramTabItem* item, CDiagramTabItem* previous) override;
    void OnTabSettingClick(int, CPoint) override {}

private:
    static constexpr int c_groups = 2;  // tabs

    bool LeadsNowhere(const CString& caption) const;
    const TechIndex* FindTechIndex(const CString& caption) const;
    std::set<CString> ShownNames() const;
    bool IsHighlighted(size_t position, const std::set<CString>& shown) const;

    CTechKLineMgr* m_pMgr;
    int m_nGroup = noGroup;
    std::vector<TechIndex> m_ayTechIndex;
    std::vector<TechTemplete> m_ayTemplete;
};
