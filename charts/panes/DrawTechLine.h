#pragma once

#include <mutex>

#include "charts/panes/TechKLineImp.h"

class ButtonInfo;
class COnEnvent;

// An indicator below the price pane or over it. Its lines come from the host's calculator.
class CDrawTechLine : public CTechKLineImp, public std::enable_shared_from_this<CDrawTechLine> {
public:
    // With a bar count the bars keep their places: the minutes of intraday charts.
    CDrawTechLine(CManagerBase* host, IRegionNode* region, float barWidth, int fixedBars = 0);
    ~CDrawTechLine() override;

    BOOL SetRect(CRect rect) override;
    int Draw(CDC* dc) override;
    int GetPaneKind() override { return PANE_INDICATOR; }
    BOOL IsPricePane() override { return FALSE; }
    BOOL IsIndicatorPane() override { return TRUE; }
    BOOL IsDDIndicator() override;
    int CalcFormulaLines(TechLines& lines, TechLines& colorLines) override;
    void UpdateData() override;
    void SetIndicatorName(const CString& name) override;
    CString GetIndicatorName() override { return GetName(); }
    void SetIndexProperty(DWORD flags) override { m_nIndexFlags = flags; }
    DWORD GetIndexProperty() override { return m_nIndexFlags; }
    void GetValueRange(double* max, double* min, double* base) override;
    void SetOverlay(int overlay) override;
    int GetTitleItems(TitleItems& items, int cursor) override;

protected:
    void DrawEmpty(CDC* dc) override;

    bool m_bFixedBars;
    DWORD m_nIndexFlags = 0;
    bool m_bShowClose = true;
    CString m_strTitle;  // such as MACD(12,26,9)
};
