/*
 * Declares the small bar chart, whose overrides are steps that CLightChart calls: CreatePanes from
 * Create, CompleteWish from MakeWish, DrawAxesAndMarks from Draw and Zoom from the arrow keys.
 * News of a changed formula and choices from the indicator buttons come in through the two notify
 * interfaces and end in ShowIndicator or ShowTradeFormula.
 */
#pragma once

#include "charts/light/LightChart.h"
#include "diagram/foundation/ButtonInfo.h"
#include "formula/Calcora.h"

// The bars of one period with one indicator over them and one below.
class CDrawTechKLine : public CLightChart, public IIndexNotify, public COnEnvent {
public:
    explicit CDrawTechKLine(Mode mode, std::shared_ptr<IQuoteWrapper> quotes = IQuoteWrapper::create());
    ~CDrawTechKLine() override;

    int SwitchIndicator(const CString& name, int indexType);                                   // 0: no pane changed
    void TakeIndicators(const CDrawTechKLine& from);                                           // both after Create
    void SetPeriodLabel(CDrawBottom::PeriodLabel label) { m_pBottom->SetPeriodLabel(label); }  // after Create

    void RequestData(bool again) override;
    short GetChartType() override { return CHART_KLINE; }
    short GetPeriodType() override { return m_nPeriod; }
    // The bottom bar holds the custom period once it exists; before Create the stored multi-day
    // line answers instead.
    CustomPeriod GetCustomPeriod() override { return m_pBottom ? m_pBottom->GetCustomPeriod() : GetMultiDayLine(); }
    BOOL IsMinuteBased() override;
    // Main() takes the front of m_panes, so the empty list before Create has to be answered here.
    int GetMainPaneType() override { return m_panes.empty() ? 0 : Main().GetShownStyle(); }
    void DrawTitle(CGraphics* graphics) override;
    BOOL ScrollByPixels(int dx) override;
    int ChangePeriod(short period, BOOL force) override;  // asks for its bars while it is shown

    void OnIndexChanged(const CString& oldName, int indexType, const CString& newName, DWORD changeFlags) override;
    void OnButtonEvent(ButtonInfo* button, int index) override;

private:
    void CreatePanes(IDrawBaseParam* param) override;
    void CompleteWish(ChartWish& wish) override;
    void DrawAxesAndMarks(CDC* dc) override;
    void Zoom(bool in) override;
    void ReloadSettings() override;
    std::vector<CString> KnownIndicators(const CString& list, const char* fallback);
    void AddIndicatorPane(const std::vector<CString>& names, const char* button, bool overlay);
    void ShowIndicator(CTechKLineImp& pane, const CString& name);
    void ShowTradeFormula(const CString& name);

    // Set only by ChangePeriod; a new chart starts with days.
    short m_nPeriod = PERIOD_DAY;
};
