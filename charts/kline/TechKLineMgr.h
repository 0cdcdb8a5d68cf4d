#pragma once

#include <functional>
#include <memory>

#include "charts/analysis/CostDistributionNotify.h"
#include "charts/analysis/memo/MemoMarks.h"
#include "charts/drawtools/DrawToolHost.h"
#include "charts/drawtools/DrawToolMgr.h"
#include "charts/intraday/DialogHisTrend.h"
#include "charts/intraday/IntervalStatistics.h"
#include "charts/kline/ChartKind.h"
#include "charts/kline/DrawBottom.h"
#include "charts/kline/DrawBox.h"
#include "charts/kline/PaneSet.h"
#include "charts/kline/TechKLineTab.h"
#include "charts/panes/OverlaidSecurity.h"
#include "charts/series/ChartSeries.h"
#include "marketdata/ISelfBlockManager.h"
#include "platform/gdi/Picture.h"

class CChartToolBar;

// A watched price, drawn across the price pane. Prices as in the bars.
struct PriceLine {
    COLORREF color = 0;
    int penStyle = PS_SOLID;
    int width = 1;
    double price = 0;
};

// The page of the K-line diagram: one security as bars with its indicators, or as the minutes of a day. It lives on its
// window's thread alone and has no lock. It tells its series what it wants, and takes the newest snapshot at the start
// of each paint. A paint may come while a menu, a dialog or a drag runs: keep no bar and no index across these.
// What the user can choose stands in charts/commands.
class CTechKLineMgr : public CDrawBase,
                      public CManagerBase,
                      public IDrawTipNotify,
                      public IDrawToolHost,
                      public IIndexNotify,
                      public ISelfBlockCallBacker {
public:
    enum Variant { normal, simple, historyRecall, dova };
    using enum CPaneSet::Placed;

    explicit CTechKLineMgr(Variant variant, std::shared_ptr<IQuoteWrapper> quotes = IQuoteWrapper::create());
    ~CTechKLineMgr() override;

    // TechKLineMgr.cpp: life of the diagram
    int Create(IDrawBaseParam* param) override;
    int UpdateParam(IDrawBaseParam* param) override;
    void SetRegionNode(IRegionNode* node) override;
    int Release() override;
    void ReCreate(IDrawBaseParam* param);
    // After any change: the series, the settings, the tool bar and the picture follow what the page is now.
    void Changed();
    void ReloadSettings();
    void SetVisible(BOOL visible) override;
    void Leave();  // its page is left
    int CollapseToolBar(bool collapse);
    int OnKey(UINT key, UINT repeat, UINT flags) override;
    int OnMessage(UINT message, LPARAM value) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;
    void onSelfBlockChanged() override;

    Variant GetVariant() const { return m_variant; }
    bool IsBlockPage() const { return m_bIsBlock; }
    bool ShowsBars() const { return m_nTechType == CHART_KLINE; }
    const IChartKind& Kind() const { return IChartKind::Of(m_nTechType); }
    short GetTechType() const { return Kind().Code(m_nPeriod); }
    CPaneSet& Panes() { return ShowsBars() ? m_barPanes : m_minutePanes; }
    PaneList& GetPaneList() { return Panes().GetPanes(); }
    PanePtr GetMainPane() { return Panes().GetMain(); }
    CDrawToolMgr* GetDrawTools() { return ShowsBars() ? &m_drawTools : nullptr; }
    CMemoMarks& Memos() { return m_memos; }
    CPoint GetLastMousePoint() const { return m_ptLastMouse; }
    CDrawBottom* GetBottomBar() { return m_pBottom.get(); }  // null before Create

    // TechKLineData.cpp: the security, and the wish for its data
    void SetCodeProperty(const common::CodeProperty* code) override;
    int GetRequestData(IRequestCollector* collector, const common::CodeProperty* code, BOOL force) override;
    bool requestData(bool force);  // false: they are on their way already, or were refused
    void TakeSnapshot();           // Draw does; so does whoever looks at the chart without painting it
    void RenewProperties();
    void ClearData();
    void ShowNothing();
    void SetAdjustMode(int adjust);  // of prices: 0 none, 1 forward, 2 backward
    void LoadMoreHistory();
    bool LoadBars(int count) override;
    void Recalculate(const FormulaKey& formula) { m_series.Recalculate(formula); }

    // TechKLinePeriods.cpp: periods, days and kinds of chart
    int ChangePeriod(short period, BOOL force) override;
    void SwitchPeriod(short period);  // that the user chose
    void FollowChartKind(int techType);
    void NotifyPeriodChange(int) override;  // its page shows the other kind of chart
    void PostChartKind(short kind);         // what its page shows: a chart kind, with a period in the upper bits
    void PostOpenLayout(const CString& layout, int value);
    void ChangeDayCount(bool more);
    void ToggleSectionView();
    void ShowDayOfHistory(int date, int time);
    int ShowHistoryFenshi();
    bool HasCallAuction();  // the chart could show it
    void ApplyAuctionSetting();

    // TechKLineDrawing.cpp: layout and drawing passes
    BOOL SetRect(CRect rect) override;
    int Draw(CDC* dc) override;
    int DrawPrint(CDC* dc) override { return Draw(dc); }
    int DrawOverlay(CDC* dc) override;
    void RecalcLayout();
    virtual std::vector<PriceLine> BuildPriceLines();

    // TechKLineHost.cpp: what the panes ask
    const common::CodeProperty* GetCodeProperty() override { return CDrawBase::GetCodeProperty(); }
    IRegionNode* GetRegionNode() override { return CDrawBase::GetRegionNode(); }
    HWND GetHWnd() override;
    CRect GetTrendPaneRect() override { return GetMainPane() ? GetMainPane()->GetHoverRect() : CRect(); }
    short GetChartType() override { return m_nTechType; }
    int GetPreClose() override;
    short GetPeriodType() override { return ShowsBars() ? m_nPeriod : short(PERIOD_MINUTE1); }
    CustomPeriod GetCustomPeriod() override;
    int ConvertCustomPeriod(int count, int* unit) override;
    void UpdateCustomPeriodText() override { Changed(); }
    BOOL IsMinuteBased() override;
    void GetMainValueRange(double* max, double* min, double* base) override;
    void GetValueRange(double* max, double* min, double* base) override;
    double GetMaxChangeRatio() override;
    int GetMainPaneType() override;
    void DrawTitle(CGraphics* graphics) override;
    int GetBarX(int position) override;
    int GetPaneBarCapacity() override;
    void InvalidateRect(CRect rect) override;
    BOOL IsShiftMode() override { return m_bShiftMode; }
    int GetCursorBar() override { return m_view.cursor; }
    int GetCursorIndex() override { return m_bCursorShown ? m_nCursorIndex : -1; }
    int GetDateMarkText(int first, CString* text, short period) override;
    CString GetTipText(int index, short period, int x) override;
    CTime GetTimeByIndex(int index) override { return Kind().TimeOf(*this, index); }
    int TimeToIndex(const CTime& time) override { return Kind().TimeToIndex(*this, time); }
    int TimeToPointIndex(int date, int time) override;  // YYYYMMDD, HHMMSS: in the newest day
    BOOL IsInLastDay(int index) override;
    const CKLineData::Bars& GetBars() override { return m_kline.GetBars(); }
    std::vector<DrawToolPane> GetDrawToolPanes() override;
    CPoint GetPaletteCorner() override;
    void IDrawTipNotify_Invalidate(CRect rect) override { InvalidateRect(rect); }
    HWND IDrawTipNotify_GetHandle() override { return GetHWnd(); }

    // TechKLineCursor.cpp: the cross cursor, scrolling and zooming
    BOOL MoveCursorToPoint(int x, int y, int bar) override;
    int MoveCursor(bool forward, bool keepAtEnd);
    void MoveCursorToEdge(bool newest);
    void ResetCursor();
    void HideCrossCursor();
    void HideTips() override;
    CString GetCursorText();  // the value that it shows on the axis
    BOOL ScrollByPixels(int dx) override;
    void Zoom(bool in);
    void ZoomToBar(int last);

    // TechKLineMouse.cpp
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseUp(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseMove(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseHover(UINT, CPoint, qxRefMouseMsg*) override { return 0; }
    virtual bool IsJustChanged() const;  // a click may still be meant for the security before
    int ToggleMaximisedPane(CPoint point);
    void SetCostDistribution(ICostDistributionNotify* costs);  // null when it ends

    // TechKLineDrags.cpp
    void ToggleShiftMode();

    // TechKLineSelection.cpp: the right button, and a marked interval of bars
    int RButtonDown(UINT flags, CPoint point, HWND view, qxRefMouseMsg*) override;
    int RButtonUp(UINT flags, CPoint point, HWND view, qxRefMouseMsg*) override;
    int BarIndexAtPoint(CPoint point);
    std::pair<int, int> GetSelectedInterval();
    std::pair<int, int> GetVisibleInterval();
    CRect GetIntervalRect(int first, int last);
    void SetIntervalRange(int first, int last);
    void ClearMoveTip();
    void ShowStatisticsOf(int first, int last);
    bool CalcIntervalStatistics(int first, int last, IntervalStatistics& out);  // false outside the data
    void ExportIntervalData();
    void WriteInterval(IDataToFileMng* file);

    // TechKLineIndicators.cpp: indicators and templates that the user chose
    int SwitchIndicator(const ExpPropery& index, bool allowRemove);  // CPaneSet::Placed
    CString SelectIndicator(int filter);                             // lets the user choose; empty when he does not
    void AddIndicatorPane(const CString& name, int indexType, bool append);
    void OnIndexChanged(const CString& oldName, int indexType, const CString& newName, DWORD changeFlags) override;
    void ChooseTemplate(const CString& name);
    int ApplyTemplate(const TechTemplete* templete, bool keepName);
    void SaveTemplate();
    CString GetTemplateName();
    void CreateSubPanes(float mainShare, const std::vector<CString>& items);  // such as "MACD,1"
    void RemovePane(PanePtr pane);
    void RemovePaneLater(std::shared_ptr<CTechKLineImp> pane) override;
    void LogAction(const CString& event, const CString& what);
    void LogIndicators();  // all that the chart has now

    // TechKLineOverlays.cpp: further securities over the prices. `why` one was refused is for the user who chose it.
    int AddOverlayCode(const common::CodeID& code, bool toggle, int mode, CString* why = nullptr);  // -1: refused
    void AddOverlay(const common::CodeProperty& code, int mode, CString* why = nullptr);            // OverlayMode
    void OverlayRelatedIndex(bool toggle, CString* why = nullptr);
    void RemoveAllOverlays();
    PanePtr FindOverlay(int mode);
    void ApplyOverlaySettings(CString* why = nullptr);
    bool RefuseOverlays();  // true, and the user was told why: single trades have none

private:
    bool IsOutdated();  // the settings have other panes for what is shown
    void LoadPanes();
    ChartWish MakeWish();
    void KeepTemplateName(const CString& name);
    void ApplyCodeKind(bool wasExtended);
    void SetPeriod(short period);
    void FitPanesToPeriod();
    void ShowOtherKind();
    void SetLayerParam();
    void FitVisibleRange();
    void KeepRightEdge(int edge);
    void ShowMinutes();  // all that are held; of a history recall up to its time

    bool IsTooLow() const;
    CRect GetPaneArea() const;
    void DrawParts(CDC* dc);
    void DrawCrossCursor(CDC* dc);
    void DrawWarningLines(CDC* dc);
    void DrawIntervalSelection(CDC* dc);
    void AddTrendTitle(TitleItems& items, CTechKLineImp* pane);

    BOOL SetCursorBar(const PanePtr& pane, int position, int y);
    void SelectPaneOfCursor(const PanePtr& pane);
    void FollowCursorBar();
    void ZoomStep(bool in);
    bool IsDrawBoxShown() const;
    PanePtr PaneAtPoint(CPoint point);
    bool PressDividingLine(CPoint point);
    int PressPanes(UINT flags, CPoint point);
    int DragPane(CPoint point);
    int PanDrag(CPoint start, const PanePtr& pane);
    void NotifyMouseTime(CPoint point);
    void InvalidateSelection();
    static void OnRemovalTimer(HWND window, UINT message, UINT_PTR id, DWORD time);

    const Variant m_variant;
    short m_nTechType = CHART_FENSHI;
    short m_nPeriod = PERIOD_DAY;
    bool m_bIsBlock = false;
    int m_nRequestCount = 0;                   // of bars that can be shown
    bool m_bOverlaysDue = false;               // their settings were not applied to single trades
    std::vector<int> m_vecHisDays;             // of a chart of several days, the newest first; empty: one day
    int m_nReviewDate = 0, m_nReviewTime = 0;  // of a history recall: YYYYMMDD, HHMMSS

    CPaneSet m_barPanes{this, CHART_KLINE}, m_minutePanes{this, CHART_FENSHI};
    PaneList m_removals;  // panes whose own click closes them
    std::unique_ptr<CTechKLineTab> m_pTab;
    std::unique_ptr<CDrawBottom> m_pBottom;
    std::unique_ptr<CChartToolBar> m_pToolBar;
    CQXDrawTip m_drawTip{this};
    CMemoMarks m_memos{this};
    int m_nToolBarHeight = 0, m_nTabHeight = 0;
    CBitmap m_bmp;  // it is drawn here first
    CSize m_bmpSize;

    int m_nCursorIndex = -1;                    // among the points of the call auction
    std::weak_ptr<CTechKLineImp> m_cursorPane;  // whose value the cross cursor reads
    bool m_bShiftMode = false, m_bShifted = false;
    int m_nShiftPixels = 0;
    DWORD m_dwLastClickTick = 0;  // of the last change of the security
    CPoint m_ptLastMouse{-1, -1};
    CRect m_rcSelect;  // dragged by the right button, or around the marked interval
    CDrawBox m_drawBox{this};
    enum { pressedOther, pressedTab, pressedToPan } m_pressed = pressedOther;  // by the last press
    CDrawToolMgr m_drawTools{this};
    CDialogHisTrend m_hisTrend{this};
    CDialogTimeStatistics m_timeStatistics{this};
    ICostDistributionNotify* m_pCostNotify = nullptr;

    CChartSeries m_series;
};
