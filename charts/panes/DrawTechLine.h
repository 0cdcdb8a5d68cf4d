#pragma once

#include "charts/panes/TechKLineImp.h"

class ButtonInfo;
class COnEnvent;

// An indicator below the price pane or over it. Its lines stand in the host's snapshot.
class CDrawTechLine : public CTechKLineImp, public std::enable_shared_from_this<CDrawTechLine> {
public:
    // With a number of points they keep their places: the minutes of intraday charts.
    CDrawTechLine(CManagerBase* host, IRegionNode* region, float barWidth, int fixedBars = 0);
    ~CDrawTechLine() override;

    BOOL SetRect(CRect rect) override;
    bool HasRoom() const override;
    int Draw(CDC* dc) override;
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) override;  // at (-1, -1) it closes the pane
    int MouseMove(UINT flags, CPoint point, qxRefMouseMsg*) override;

    int GetPaneKind() override { return PANE_INDICATOR; }
    BOOL IsPricePane() override { return FALSE; }
    BOOL IsIndicatorPane() override { return TRUE; }
    BOOL IsDDIndicator() override;
    void AddToWish(ChartWish& wish) override;
    const TechLines& GetLines() const override;
    void SetIndicatorName(const CString& name) override;
    CString GetIndicatorName() override { return m_strName; }
    void SetIndexProperty(DWORD flags) override { m_nIndexFlags = flags; }
    DWORD GetIndexProperty() override { return m_nIndexFlags; }
    void GetValueRange(double* max, double* min, double* base) override;
    void SetOverlay(int overlay) override;
    int GetTitleItems(TitleItems& items, int cursor) override;
    int FindSignalBar(CPoint point) override;  // the line at the point
    void SetCloseButtonVisible(BOOL visible) { m_bShowClose = visible; }

    // Why the indicator shows nothing for this security and period; empty: it does.
    CString CheckApplicable() const;
    CString GetExplanationKey();  // of its page; empty: none
    // A drop-down with other indicators, for small charts; fewer than two names: none.
    void CreateMoreButton(const std::vector<CString>& names, const CString& name, COnEnvent* handler);
    CRect GetMoreButtonRect() override;

protected:
    void DrawEmpty(CDC* dc) override;
    void SetTipAt(CPoint point) override;

private:
    void PlaceButtons();
    void SetScaleValues();
    void DrawLines();
    void DrawCloseButton(CDC* dc);
    void OpenExplanation();
    CString ValueText(const CTechLineData& line, int bar) const;

    const int m_nFixedBars;
    DWORD m_nIndexFlags = 0;
    BOOL m_bShowClose = TRUE;
    CRect m_rcClose;
    std::unique_ptr<ButtonInfo> m_pMoreButton;
};
