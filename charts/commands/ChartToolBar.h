#pragma once

#include <atomic>
#include <vector>

#include "diagram/foundation/QXToolBar.h"

class CTechKLineMgr;

// The title tool bar of a K-line chart. Nobody keeps it in step: it is set from what the chart shows, before it is
// painted. A button whose command cannot be chosen is not there.
class CChartToolBar : public CQXToolBar, private IToolBarNotify {
public:
    explicit CChartToolBar(CTechKLineMgr& chart) : m_chart(chart) {}

    int Build();                           // once; its height
    void SetDisplay(const CString& mask);  // what the page allows: its "tool_bar_display"
    void MarkStale() { m_stale = true; }   // any thread
    void Update();

private:
    struct Button {
        int command;
        int side, index;
        int displayBit;  // 0: no page hides it
    };

    void OnItemClick(MenuListStruct* entry, CDrawToolBarItem* previous, CDrawToolBarItem* item) override;
    int OnHideChanged(int hidden) override;
    CMenuListArray GetPeriodEntries();
    CMenuListArray GetTemplateEntries(int& chosen);
    void UpdateMenus();
    void ChooseTemplate(const CString& name);

    CTechKLineMgr& m_chart;
    std::vector<Button> m_buttons;
    int m_display = -1;
    std::atomic<bool> m_stale = true;
};
