#pragma once

#include "charts/data/ManagerBase.h"
#include "charts/panes/Linear.h"
#include "charts/series/ChartData.h"
#include "diagram/foundation/DrawBase.h"
#include "diagram/foundation/QXDrawTip.h"

// A hole between two neighbouring bars that later prices have not filled. Prices as in the bars.
struct GapMark {
    double upper = 0;
    double lower = 0;
    int upperBar = 0;
    int lowerBar = 0;
    bool IsValid() const { return lower < upper; }
    bool operator==(const GapMark&) const = default;
};

// The holes of the bars from `first` on, the newest first.
std::vector<GapMark> FindGaps(const CKLineData::Bars& bars, int first, int last, size_t count);

// One pane of a chart: itself the pane of the candles, and the base of all others. It asks its host for bars and range
// and keeps neither. Slots of bars are computed at SetRect, so that drawing and hit tests only look them up.
class CTechKLineImp : public CDrawBase, public IDrawTipNotify, public IScaleOwner {
public:
    static constexpr int c_maxBars = 10000;

    CTechKLineImp(CManagerBase* host, IRegionNode* region, float barWidth);
    ~CTechKLineImp() override;

    BOOL SetRect(CRect rect) override;
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseUp(UINT, CPoint, qxRefMouseMsg*) override { return 0; }
    int MouseMove(UINT flags, CPoint point, qxRefMouseMsg*) override;
    void ClearHover() { MouseMove(0, {-1, -1}, nullptr); }
    int RButtonDown(UINT, CPoint, HWND, qxRefMouseMsg*) override { return 0; }
    int RButtonUp(UINT, CPoint, HWND, qxRefMouseMsg*) override { return 0; }
    int MouseHover(UINT, CPoint, qxRefMouseMsg*) override { return 0; }
    int Draw(CDC* dc) override;
    int DrawOverlay(CDC* dc) override;
    void DrawPriceMarks(CDC* dc);  // of bars, after the other panes
    void IDrawTipNotify_Invalidate(CRect rect) override;
    HWND IDrawTipNotify_GetHandle() override;

    // Kind.
    CManagerBase* GetManager() override { return m_pManager; }
    int GetPaneKind() override { return PANE_PRICE; }
    BOOL IsPricePane() override { return TRUE; }
    virtual BOOL IsIndicatorPane() { return FALSE; }
    virtual BOOL IsTrendVolume() { return FALSE; }  // the volume below an intraday chart
    BOOL IsTimeShare() override { return m_bTimeShare; }
    void SetTimeShare(BOOL timeShare) { m_bTimeShare = timeShare; }

    // Formulas: the pane names them in its host's wish, and finds their lines in its host's snapshot.
    virtual void AddToWish(ChartWish& wish);
    virtual const TechLines& GetLines() const;  // of the indicator, or of the trading system
    virtual void SetIndicatorName(const CString&) {}
    virtual CString GetIndicatorName() { return {}; }
    virtual void SetIndexProperty(DWORD) {}  // FormulaPropertyFlag
    virtual DWORD GetIndexProperty() { return 0; }
    virtual BOOL IsDDIndicator() { return TRUE; }
    void SetTradeFormula(const CString& name);
    void SetColorFormula(const CString& name);
    const CString& GetTradeFormula() const { return m_strTradeFormula; }
    const CString& GetColorFormula() const { return m_strColorFormula; }
    int GetFormulaAt(CPoint point) const;  // whose name in the title it is: an index type, or 0

    // Values.
    virtual void GetValueRange(double* max, double* min, double* base);
    BOOL IsRiseBar(int bar) override;
    virtual float GetUpRatio();  // how far the range goes from its base, as a fraction
    float GetDownRatio() const { return m_fDownRatio; }
    void SetTopRatio(float ratio) { m_fTopRatio = ratio; }  // fixes the range; 0 lets it go
    void SetBottomRatio(float ratio) { m_fBottomRatio = ratio; }
    BOOL GetStyleFlag();  // takes part in the common range of its area
    void SetStyleFlag(BOOL flag) { m_bStyleFlag = flag; }
    bool CalcShiftValue(double max, double min, const CRect& rect, double* out);
    void SetDecimals(int decimals, bool enable) { m_nDecimals = enable ? decimals : -1; }

    // Bars.
    void SetBarWidth(float width);
    float GetBarWidth() const { return m_fBarWidth; }
    virtual void SetBarCount(int count);
    int GetBarCapacity() const { return m_nBarCapacity; }  // that fit
    int GetMaxBarCount() const { return m_nMaxBars; }      // that would fit on the whole screen
    // Positions count from the first visible bar; auxIndex is one of the call auction's points, or -1.
    virtual int GetBarX(int position, int auxIndex);
    virtual int GetCloseY(int position, int auxIndex = -1);
    int ClampY(int y) const;
    int ValueToY(double value) const;  // -1 outside the range, and without room
    int HitTestBar(CPoint point, int preferred);
    int HitTestAuxBar(CPoint point);
    int FindBarAtX(int x, int y, bool* inAux, int from);
    CPoint SnapToBar(CPoint point);
    virtual int FindSignalBar(CPoint) { return -1; }
    void SelectLine(int line) { m_scale.m_nSelectedLine = line; }
    bool FormatValueAtY(CString& text, int y) const;
    void HideTip();

    // Place.
    CRect GetPaneRect() const { return m_rcPane; }
    virtual bool HasRoom() const;                          // for more than its title
    const CGraphics& GetScale() const { return m_scale; }  // its values are those of the last paint
    CRect GetDrawRect(DWORD margin = 0) const;             // 0: the four margins; else that strip
    CRect GetMargins() const;                              // what the strips would take
    CRect GetPlotColumnRect() const;
    virtual void SetOverlay(int overlay) { m_bOverlay = overlay; }
    int IsOverlay() const { return m_bOverlay; }
    void SetOverlayOrder(int order) { m_nOverlayOrder = order; }
    int GetOverlayOrder() const { return m_nOverlayOrder; }
    void SetBottomPane(BOOL bottom) { m_bBottomPane = bottom; }
    BOOL IsBottomPane() const { return m_bBottomPane; }
    DWORD ModifyStyle(DWORD add, DWORD remove);
    void SetShift(BOOL shift) { m_bShift = shift; }
    BOOL IsShift() const { return m_bShift; }
    void SetShiftPixels(int pixels) { m_nShiftPixels = pixels; }
    int GetShiftPixels() const { return m_nShiftPixels; }
    CRect GetAuxRect() const { return m_rcAux; }
    CRect GetHoverRect() const { return m_rcHover; }

    // Title.
    virtual int GetTitleItems(TitleItems& items, int cursor);
    void SetTitleItemRect(const CRect& rect, bool continues) override;
    CRect GetTitleRect() const { return m_rcTitle; }
    void SetExtraRect(const CRect& rect) override { m_rcExtra = rect; }
    CRect GetExtraRect() const { return m_rcExtra; }
    virtual CRect GetMoreButtonRect() { return {}; }

    // How bars are drawn: KLineStyle, "1" to "6" in the settings.
    static int TypeCodeFromText(const CString& text);
    static CString TypeCodeToText(int style);
    void SetChartStyle(int style) { m_nChartStyle = style; }
    int GetChartStyle() const { return m_nChartStyle; }
    int GetShownStyle() const { return m_pManager->GetPeriodType() == PERIOD_TICK ? int(KLINE_CLOSE) : m_nChartStyle; }

    void LoadSettings();  // of the charts of bars

    // Said by the host.
    void SetActive(BOOL active) { m_bActive = active; }
    BOOL IsActive() const { return m_bActive; }
    void SetAdded(BOOL added) { m_bAdded = added; }
    BOOL IsAdded() const { return m_bAdded; }
    void SetHiddenByMenu(BOOL hidden) {
        m_bHiddenByMenu = hidden;
        m_rcExtra = {};
    }
    BOOL IsHiddenByMenu() const { return m_bHiddenByMenu; }
    void SetOverlayIndexDisplay(int type, BOOL show);  // 0 the market's index, 1 the industry's
    void SetGapDisplay(int which, BOOL show) { m_bShowGap[which] = show; }
    BOOL IsGapShown(int which) const { return m_bShowGap[which]; }

protected:
    struct SignalIcon {
        CRect rect;
        int kind;  // 1 buy, 2 sell, 3 sell short, 4 buy back
    };

    virtual void DrawEmpty(CDC* dc);
    virtual void SetTipAt(CPoint point);  // what the tip says there
    void UpdateMargins();
    bool LayoutPoints(const CRect& rect);  // of intraday charts: m_nBarCapacity minutes over the whole width
    VisibleBars GetVisibleBars(int dataCount) const;

    CManagerBase* m_pManager;
    CQXLinear m_scale{this};
    CRect m_rcPane;
    DWORD m_dwStyle = 0;
    float m_fBarWidth;
    float m_fBodyWidth = 0;
    int m_nBarCapacity = 0;
    int m_nMaxBars = 0;
    std::vector<BarSlot> m_slots;
    CRect m_rcAux;  // of the call auction's points
    std::vector<BarSlot> m_auxSlots;
    CRect m_rcHover;  // of the days before the newest one
    BOOL m_bTimeShare = FALSE;
    BOOL m_bOverlay = FALSE;
    BOOL m_bBottomPane = FALSE;
    int m_nOverlayOrder = 0;
    float m_fTopRatio = 0, m_fBottomRatio = 0;
    float m_fUpRatio = 0, m_fDownRatio = 0;
    int m_nDecimals = -1;
    std::unique_ptr<CQXDrawTip> m_pTip;
    CPoint m_ptTip{-1, -1};  // where the pointer rests

private:
    KLineColors GetBarColors() const;
    void DrawGapMarks();
    void DrawTradeSignals(const VisibleBars& place);
    void ShowBarTip(int bar, const CRect& rect);
    CRect GetBarRect(int position, const common::KlineBar& bar) const;
    int FindBarAt(CPoint point, CRect* rect);
    void SwitchFormula(CString& current, const CString& name, int indexType);

    int m_nChartStyle = KLINE_CANDLE;
    CString m_strTradeFormula, m_strColorFormula;
    bool m_bTradeSelected = false;
    CRect m_rcTitle, m_rcExtra, m_rcTradeTitle, m_rcColorTitle;
    std::vector<SignalIcon> m_signalIcons;
    std::vector<GapMark> m_gaps;
    BOOL m_bShowGap[3] = {};
    int m_nLowIndex = -1, m_nHighIndex = -1;
    double m_dLow = -1, m_dHigh = -1;
    BOOL m_bStyleFlag = TRUE;
    BOOL m_bShift = FALSE;
    int m_nShiftPixels = 0;
    BOOL m_bActive = TRUE;
    BOOL m_bAdded = FALSE;
    BOOL m_bHiddenByMenu = FALSE;
};
