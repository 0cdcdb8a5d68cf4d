#pragma once

#include "charts/panes/TechKLineImp.h"

// The minutes of one to ten days as a line, on a scale that reaches as far above the previous close as below it.
class CDrawTStockTrend : public CTechKLineImp {
public:
    CDrawTStockTrend(CManagerBase* host, IRegionNode* region);

    BOOL SetRect(CRect rect) override;
    void SetBarCount(int count) override;  // the points of all days
    bool HasRoom() const override;
    int Draw(CDC* dc) override;
    int MouseDown(UINT, CPoint, qxRefMouseMsg*) override { return 0; }
    int MouseDBDown(UINT, CPoint, qxRefMouseMsg*) override { return 0; }
    int MouseMove(UINT, CPoint, qxRefMouseMsg*) override { return 0; }

    void LoadLimitRuler();  // whether the scale reaches to the day's price limits
    bool IsLimitRuler() const { return m_bLimitRuler; }
    void GetValueRange(double* max, double* min, double* base) override;
    int GetBarX(int position, int auxIndex) override;
    int GetCloseY(int position, int auxIndex) override;

protected:
    virtual int GetSectionCount(int height) const;
    // The range around the previous close, no wider than needed; m_fTopRatio widens it.
    void CentreRange(double reach, double preClose, double* max, double* min, double* base);
    VisibleBars GetAuctionPoints() const;
    // The points of all days that are on the screen.
    VisibleBars GetPoints(size_t dataCount) const { return GetVisibleBars(static_cast<int>(dataCount)); }

private:
    double GetReach(double preClose);
    double FindFirstPrice() const;

    bool m_bLimitRuler = false;
};
