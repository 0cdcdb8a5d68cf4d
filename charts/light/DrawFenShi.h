/*
 * Declares the minute chart, which fixes its type and period and supplies the panes and axis that
 * CLightChart asks for in Create and Draw.
 */
#pragma once

#include "charts/light/LightChart.h"

// The minutes of one day over their volumes, under a title with the latest price.
class CDrawFenShi : public CLightChart {
public:
    explicit CDrawFenShi(Mode mode, std::shared_ptr<IQuoteWrapper> quotes = IQuoteWrapper::create())
        : CLightChart(mode, std::move(quotes), "FENSHI") {}

    short GetChartType() override { return CHART_FENSHI; }
    short GetPeriodType() override { return PERIOD_MINUTE1; }
    BOOL IsMinuteBased() override { return TRUE; }
    int GetPreClose() override { return m_fenshi.GetPreClose(0); }
    void DrawTitle(CGraphics* graphics) override;

    virtual TitleItems GetTitleItems();

protected:
    void CreatePanes(IDrawBaseParam* param) override;
    void DrawAxesAndMarks(CDC* dc) override;
    CToptextType TitleItem(const CString& text, ChartColorId color) const;
};

// Exactly 0 is flat, and so is a value that is not a number, since both comparisons fail for it.
ChartColorId ColorOfChange(double change);
