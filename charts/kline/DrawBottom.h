#pragma once

#include "charts/data/ManagerBase.h"
#include "diagram/foundation/DrawBase.h"
#include "platform/mfc/Menu.h"

// The strip below the panes: dates under the bars, the period with its menu, the date at the cross cursor. Dragging it
// scrolls the chart.
class CDrawBottom : public CDrawBase {
public:
    static constexpr int c_height = 20;
    enum PeriodLabel { noLabel = 0, withMenu = 1, withoutMenu = -1 };

    CDrawBottom(CManagerBase* host, IRegionNode* region);

    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int Draw(CDC* dc) override;
    int DrawOverlay(CDC* dc) override;
    void DrawFenshiAxis(CDC* dc);  // instead of Draw, on intraday charts
    int HitTest(CPoint point);     // only changes the pointer

    void SetPeriod(short period);
    short GetPeriod() const { return m_nPeriod; }
    CString GetCustomPeriodText(bool withAccelerator) const;
    const CustomPeriod& GetCustomPeriod() const { return m_custom; }
    void SetCursorBar(int bar, int x);  // what the tip shows
    void ClearTip() { m_strTip.Empty(); }
    void SetPeriodLabel(PeriodLabel label) { m_nPeriodLabel = label; }
    bool ChooseCustomPeriod(bool switchToIt);
    bool ReloadCustomPeriod();  // true when the settings have another one
    void TrimPeriodMenu();      // for hosts without intraday charts and custom periods

private:
    void BuildPeriodMenu();
    void UpdateCustomPeriodMenu();
    CRect LabelRect();
    int TrackPeriodMenu(CPoint point);
    void RunCommand(int command);
    void DragTimeAxis(CPoint point);
    void DrawPeriodLabel(CDC* dc);
    void DrawFenshiTime(CDC* dc, int point, int x);

    CManagerBase* m_pOwner;
    short m_nPeriod = PERIOD_DAY;
    CString m_strPeriodText;
    CustomPeriod m_custom{CustomPeriod::days, 10};
    PeriodLabel m_nPeriodLabel = withMenu;
    int m_nTipX = 0;
    CString m_strTip;
    CMenu m_menu;
    int m_nCustomMenuPos = -1;
};

short CommandToPeriod(int command, short absent = PERIOD_DAY);
