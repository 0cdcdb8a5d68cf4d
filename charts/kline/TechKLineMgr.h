#pragma once

#include <array>
#include <atomic>
#include <functional>
#include <map>
#include <mutex>
#include <set>

#include "charts/analysis/CostDistributionNotify.h"
#include "charts/drawtools/DrawToolMgr.h"
#include "charts/intraday/DialogHisTrend.h"
#include "charts/intraday/IntervalStatistics.h"
#include "charts/kline/ChartTasks.h"
#include "charts/kline/DrawBottom.h"
#include "charts/kline/DrawBox.h"
#include "charts/kline/TechKLineLayout.h"
#include "charts/kline/TechKLineTab.h"
#include "charts/kline/ToolBarItems.h"
#include "charts/panes/OverlaidSecurity.h"
#include "config/KLineTab.h"
#include "diagram/foundation/QXToolBar.h"
#include "formula/Calcora.h"
#include "helpers/quotes/QuoteDataRelay.h"
#include "helpers/quotes/QuoteWrapper.h"
#include "marketdata/ISelfBlockManager.h"
#include "platform/gdi/Picture.h"

class CDrawTechLinePLMR;
class IDataToFileMng;

// A watched price, drawn across the price pane. Prices as in the bars.
struct PriceLine {
    COLORREF color = 0;
    int penStyle = PS_SOLID;
    int width = 1;
    double price = 0;
};

// The K-line diagram: one security as bars with its indicators, or as the minutes of a day. Each of the two kinds keeps
// its own panes.
//
// Quote replies come on the data center's threads and become tasks of the one thread "KLINE", which changes bars and
// lines under m_mtxData and calculates indicators without it. A task first looks whether its request still counts.
// Painting never waits: while the lock is taken it shows the last picture. m_mtxData is recursive; never hold it across
// a menu, a dialog, or a call that waits for the relay or for tasks.
//
// The files of this class are named after their topic.
class CTechKLineMgr : public CDrawBase,
                      public CManagerBase,
                      public IDrawTipNotify,
                      public IIndexNotify,
                      public ISelfBlockCallBacker,
                      public common::QuoteDataCallBacker {
public:
    enum Variant { normal, simple, historyRecall, dova };
    explicit CTechKLineMgr(Variant variant, std::shared_ptr<IQuoteWrapper> quotes = IQuoteWrapper::create());
    ~CTechKLineMgr() override;

    // TechKLineMgr.cpp: life of the diagram
    int Create(IDrawBaseParam* param) override;
    int UpdateParam(IDrawBaseParam* param) override;
    void SetRegionNode(IRegionNode* node) override;
    int MouseHover(UINT, CPoint, qxRefMouseMsg*) override { return 0; }
    int Release() override;
    void ReCreate(IDrawBaseParam* param);
    void SaveLayoutIfChanged();

    // TechKLineSecurity.cpp: another security
    void SetCodeProperty(const common::CodeProperty* code) override;
    void ClearData();
    void ApplyCodeKind(bool wasExtended);

    // TechKLineDrawing.cpp: layout and drawing passes
    BOOL SetRect(CRect rect) override;
    int Draw(CDC* dc) override;
    int DrawPrint(CDC* dc) override { return Draw(dc); }
    int DrawOverlay(CDC* dc) override;
    void RecalcLayout();

    // TechKLineHost.cpp: what the panes ask
    const common::CodeProperty* GetCodeProperty() override { return CDrawBase::GetCodeProperty(); }
    IRegionNode* GetRegionNode() override { return CDrawBase::GetRegionNode(); }
    HWND GetHWnd() override;
    short GetChartType() override { return m_nTechType; }
    int GetPreClose() override;
    short GetPeriodType() override { return m_nTechType == CHART_FENSHI ? short(PERIOD_MINUTE1) : m_nPeriod; }
    CustomPeriod GetCustomPeriod() override;
    BOOL IsMinuteBased() override;
    void GetMainValueRange(double* max, double* min, double* base) override;
    void GetValueRange(double* max, double* min, double* base) override;
    int GetMainPaneType() override;
    void DrawTitle(CGraphics* graphics) override;
    int GetDateMarkText(int first, CString* text, short period) override;
    CString GetTipText(int index, short period, int x) override;
    int GetBarX(int position) override;
    int GetPaneBarCapacity() override;
    BOOL ScrollByPixels(int dx) override;
    void InvalidateRect(CRect rect) override;
    BOOL IsShiftMode() override { return m_bShiftMode; }
    int GetCursorBar() override { return m_nCursorBar; }
    int GetCursorIndex() override { return m_nCursorIndex; }
    CTime GetTimeByIndex(int index) override;

    int CountBars() override;
    int ChangePeriod(short period, BOOL force) override;
    virtual std::vector<PriceLine> BuildPriceLines();

    // TechKLinePanes.cpp: which panes there are
    PaneList& GetPaneList() { return m_nTechType == CHART_KLINE ? m_listKLinePanes : m_listFenshiPanes; }
    PaneList GetSavedPanes();  // of the maximised view
    PaneList GetAllPanes();    // with those of the maximised view
    bool IsPaneMaximised() const { return m_nTechType == CHART_KLINE ? m_bZoomKLine : m_bZoomFenshi; }
    PanePtr GetMainPane();
    PanePtr GetBottomPane();
    PanePtr OwnPaneAtPoint(CPoint point);
    // Appends the visible panes that are drawn over `reference` and are of the kinds in `mask` (PaneKind).
    int CollectPanes(PaneList& out, int mask, const CTechKLineImp* reference, bool skipOrdered);
    PaneList GetOverlaidPanes(const CTechKLineImp* pane);
    PanePtr TakePaneFromList(PaneList& panes, const PanePtr& pane);
    void ForEachPane(const std::function<void(const PanePtr&)>& action);
    void FitVisibleRange();

    // TechKLineCursor.cpp: moving the cross cursor
    BOOL MoveCursorToPoint(int x, int y, int bar) override;
    BOOL SetCursorBar(const PanePtr& pane, int position, int x, int y);
    int MoveCursor(bool forward, bool keepAtEnd);
    void ResetCursor();
    void HideTips();
    void FollowCursorBar();
    CString GetCursorText();  // the value that it shows on the axis
    void LoadMoreHistory();

    // TechKLineRequests.cpp: asking for bars, and the replies
    int GetRequestData(IRequestCollector* collector, const common::CodeProperty* code, BOOL force) override;
    int requestData(const common::CodeProperty& code, bool force);
    int RequestFenshiData(bool force);
    int RequestAuctionData(bool force);
    void CancelAllRequests();
    int GetIntradayDate() const;  // of a chart of one day
    const std::vector<int>& GetShownDays() const { return m_vecHisDays; }
    common::TermInfo PeriodToTermType(short period);
    void onHistoryKline(int id, const common::Result& result, std::vector<common::KlineBar>& bars,
                        IndicatorMap& attached) override;
    void onHistoryTimeShare(int id, const common::Result& result, std::vector<common::TimeSharePoint>& points,
                            IndicatorMap& attached) override;
    void onHistoryCallaction(int id, const common::Result& result,
                             std::vector<common::CallAuctionItem>& items) override;
    void doHistoryData(int id, CKLineData::Bars bars, IndicatorMap attached);

    // TechKLineTicks.cpp
    int RequestTicks(const common::CodeProperty& code, bool force);
    void onHistoryDealTick(int id, const common::Result& result, std::vector<common::DealTick>& trades) override;
    void onRealTimeDealTick(int id, const common::Result& result, const common::DealTick& trade) override;

    // TechKLineLive.cpp: pushes, and the indicators behind them
    void onRealTimeKline(int id, const common::Result& result, const common::KlineBar& bar,
                         const RealTimeIndicatorMap& attached) override;
    void onRealTimeTimeShare(int id, const common::Result& result, const common::TimeSharePoint& point,
                             const RealTimeIndicatorMap& attached) override;
    void onRealTimeCallAuction(int id, const common::Result& result, const common::CallAuctionItem& item) override;
    void doRealTimeQuote(int id, const common::KlineBar& bar, const RealTimeIndicatorMap& attached);
    void StartFormulaUpdate(const PaneList& panes);
    void StartPaneFormulaUpdate(const PanePtr& pane) { StartFormulaUpdate({pane}); }
    void doUpdateFormula(const PaneList& panes);
    void MirrorSignalsToMainPane();

    // TechKLineTime.cpp
    int TimeToIndex(const CTime& time) override;        // of the bar or point at or after that time
    int TimeToPointIndex(int date, int time) override;  // YYYYMMDD, HHMMSS: in the newest day
    BOOL IsInLastDay(int index) override;
    int ConvertCustomPeriod(int count, int* unit) override;
    double GetMaxChangeRatio() override;

    // TechKLineIntervals.cpp: a range of bars, highlighted, and what it amounts to
    void ClearMoveTip();
    void ShowIntervalStatistics();
    void ShowStatisticsOf(int first, int last);
    void SetIntervalRange(int first, int last);
    bool CalcIntervalStatistics(int first, int last, IntervalStatistics& out);  // false outside the data
    CRect GetIntervalRect(int first, int last);
    CRect GetVisibleRangeRect();

    // TechKLinePanning.cpp
    int PanDrag(CPoint start, const PanePtr& pane);

    // TechKLineMaximised.cpp: one indicator over the whole area below the prices
    int ToggleMaximisedPane(CPoint point);
    void RestoreMaximisedPanes();
    void LayoutMaximisedPanes();
    PanePtr CreateViewPane();
    void SetSelectedPane(const PanePtr& pane) { SelectedPane() = pane; }
    PaneList GetDrawToolPanes();  // that take drawings

    // TechKLineMouse.cpp
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseUp(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseMove(UINT flags, CPoint point, qxRefMouseMsg*) override;
    virtual bool IsJustChanged() const;  // a click may still be meant for the security before
    PanePtr PaneAtPoint(CPoint point);
    void SetCostDistribution(ICostDistributionNotify* costs) { m_pCostNotify = costs; }  // null when it ends
    void NotifyMouseTime(CPoint point);
    void NotifyCostPeriod();

    // TechKLineSelection.cpp: dragging the right button over the chart
    int RButtonDown(UINT flags, CPoint point, HWND view, qxRefMouseMsg*) override;
    void DrawIntervalSelection(CDC* dc);
    void TrackIntervalMenu();
    int BarIndexAtPoint(CPoint point);

    // TechKLineContextMenu.cpp
    int RButtonUp(UINT flags, CPoint point, HWND view, qxRefMouseMsg*) override;
    void EditMark(int type);  // 0 a text, 1 to 10 pictures, -1 none

    // TechKLineKeys.cpp
    int OnKey(UINT key, UINT repeat, UINT flags) override;
    int OnMessage(UINT message, LPARAM value) override;
    void NotifyPeriodChange(int) override;  // the page shows the other kind of chart
    void Zoom(bool in);
    void ChangeDayCount(bool more);
    int ShowHistoryFenshi();

    // TechKLinePaneDrag.cpp
    int DragPane(UINT flags, CPoint point);

    // TechKLineExport.cpp
    void ExportIntervalData();
    void WriteInterval(IDataToFileMng* file);

    // TechKLineIndicators.cpp: an indicator that the user chose
    enum Placed {
        nothingPlaced = 0,
        overlayRemoved = 1,
        overlayCreated = 0x10,
        subPanesCreated = 0x20,
        overlayReplaced = 0x100,
        subPaneReplaced = 0x200
    };
    int SwitchIndicator(const ExpPropery& index, bool allowRemove);
    virtual bool HasIndicatorChooser() const;
    CString SelectIndicator(int filter);  // lets the user choose; empty when he does not
    void LogAction(const CString& event, const CString& what);
    void OnIndexChanged(const CString& oldName, int indexType, const CString& newName, DWORD changeFlags) override;

    // TechKLineTemplates.cpp: the panes below the prices
    void ChooseTemplate(int listOf, const CString& name);  // one of that kind of chart
    int ApplyTemplate(const TechTemplete* templete, bool keepName);
    void SaveTemplate();
    int CreateSubPanes(float mainShare, const std::vector<CString>& items);  // such as "MACD,1"
    void RemovePane(PanePtr pane);
    void RemovePaneLater(std::shared_ptr<CTechKLineImp> pane) override;
    const CString& GetTemplateName() const {
        return m_nTechType == CHART_FENSHI ? m_strFenshiTemplete : m_strKLineTemplete;
    }

    // TechKLineIndicatorMenu.cpp
    int ShowIndicatorMenu();
    void AddIndicatorPane(const CString& name, int indexType, bool append);
    PanePtr FindPaneByIndicator(const CString& name);
    void ChangePeriodFromMenu(short period);

    // TechKLineOverlays.cpp: further securities over the prices
    int AddOverlayCode(const common::CodeID& code, bool toggle, int mode);  // OverlayMode; -1 refused
    void AddOverlayStock(const common::CodeProperty& code) { AddOverlay(code, OVERLAY_STOCK); }
    void AddOverlay(const common::CodeProperty& code, int mode);
    void OverlayRelatedIndex(bool toggle);
    void RemoveAllOverlays();
    PanePtr FindOverlay(int mode);
    static common::CodeID MarketIndexOf(const common::CodeProperty& stock);  // an empty code: none
    static bool GetMarketIndexCode(const common::CodeProperty& stock, common::CodeProperty& out);
    void ApplyOverlaySettings();
    int RequestOverlayData(const common::CodeProperty& code);
    void RefreshLinkedPanes(const common::CodeProperty& code);
    void AlignOverlays();
    std::shared_ptr<IQuoteWrapper> GetQuotes() const { return m_pQuoteWrapper; }
    int GetRequestCount() const { return m_nRequestCount; }
    // On the task thread, under the lock of the data; not when the pane is gone by then.
    void PostPaneWork(std::weak_ptr<CTechKLineImp> pane, std::function<void(CTechKLineImp&)> work);

    // TechKLineAdjustment.cpp
    void SetAdjustMode(int command);
    int ResetIntradayRange(const common::CodeProperty* code);
    void SetPanesDataCount(int count, bool recalculate);

    // TechKLineAdvice.cpp: days with a signal of the advisory service
    void ShowAdvisoryPane(bool show);
    bool IsAdvisoryPaneShown() const { return m_pAdvisoryPane != nullptr; }

    // TechKLineToolBar.cpp: the title tool bar as it is built
    void BuildToolBar();
    int CollapseToolBar(bool collapse);

    // TechKLineToolItems.cpp: what it shows. Items are known by their ToolItemKey; those that are not there do nothing.
    void ApplyToolBarDisplay(IDrawBaseParam* param);  // what the page allows
    void UpdateToolBar();                             // all of it, after another security, period or kind of chart
    void SetToolItemVisible(int item, bool visible);
    void SelectToolItem(int item, bool selected);
    void SelectToolSubItem(int item, int command);
    void SyncPeriodItem();
    void UpdateCustomPeriodText() override;
    void RebuildTemplateMenu();
    void SyncTemplateSelection();
    void UpdateOverlayItems();
    void UpdateSelfBlockItems();
    void UpdateAuctionItems();

    // TechKLineCommands.cpp
    void OnToolBarCommand(const MenuListStruct* entry);
    bool HasCallAuction();  // the chart could show it
    void ApplyAuctionSetting();

    // TechKLineSelfBlock.cpp: the user's own groups
    void AddToSelfBlock(const common::CodeProperty& code);
    void AddToSelfBlockWithDialog();
    void RemoveFromSelfBlock();
    void SendMessageFrom();  // tells the other diagrams that the groups changed
    void onSelfBlockChanged() override;

    // TechKLineWebLinks.cpp: pages about the security
    int OpenStockNote();
    int OpenStockDiagnosis();
    int OpenContestTrade();

    // TechKLinePeriods.cpp: periods and kinds of chart
    void SwitchPeriod(short period, int flag = 0);  // that the user chose
    int SwitchTechType();                           // 0: there was nothing to show before
    void PostChartKind(short kind);  // what the page shows: a chart kind, with a period in the upper bits
    void PostOpenLayout(const CString& layout, int value);
    void ShowDrawToolPalette() { m_drawTools.ShowPalette(); }

    // TechKLineDays.cpp
    void LoadMoreFenshiDays();
    void ToggleSectionView();

    // TechKLineMessages.cpp: what the page and its other diagrams say
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;

    void IDrawTipNotify_Invalidate(CRect rect) override { InvalidateRect(rect); }
    HWND IDrawTipNotify_GetHandle() override { return GetHWnd(); }

    // The indicators and the price pane's share of the first template of the settings.
    void GetDefaultTemplateIndicators(int kind, std::vector<CString>& items, double& mainShare);

private:
    void CreateToolBar();
    std::vector<short> GetMenuPeriods();  // that the settings enable, in the order of their menu
    CMenuListArray GetPeriodEntries();
    CMenuListArray GetTemplateEntries();
    void ApplyTemplateEntry(const MenuListStruct& entry);
    void ToggleShiftMode();
    void ToggleLimitRuler();
    void ShowCallAuction(bool show);
    void ShowTicksAlone(bool alone);
    void ShowOtherKind();
    void FollowChartKind(int techType);
    void ReloadSettings();
    void OpenExpression(IDrawBaseParam& param);
    void ShowDayOfHistory(int date, int time);
    bool FindShownDays(int count);
    void ShowMinutes();  // all that are held; of a history recall up to its time
    void ShowNothing();
    bool IsTooLow() const;
    PanePtr& SelectedPane() { return m_nTechType == CHART_FENSHI ? m_pSelFenshiPane : m_pSelKLinePane; }
    PanePtr FindTrendVolume();
    int GetIndicatorAreaTop();
    PanePtr MakePane(const CString& name, bool overlay);
    void LayoutChangedPanes();
    int SwitchMainIndicator(const ExpPropery& index, bool allowRemove);
    int SwitchSubIndicator(const ExpPropery& index);
    void SwitchPriceFormula(const ExpPropery& index);
    void ShowIndicator(const PanePtr& pane, const ExpPropery& index);
    void RemovePendingPanes();
    void TakeFromHiddenChart(const PanePtr& pane);
    static void OnRemovalTimer(HWND window, UINT message, UINT_PTR id, DWORD time);
    PanePtr MakeOverlayPane(const common::CodeProperty& code, int mode);
    CRect GetPaneArea() const;
    void DrawParts(CDC* dc);
    void DrawCrossCursor(CDC* dc);
    void DrawWarningLines(CDC* dc);
    void ShareRatios(const PaneList& panes, bool bothSides);
    void AddTrendTitle(TitleItems& items, CTechKLineImp* pane);
    void SetLayerParam();

    // Where a context menu was opened: the chart itself, or a title on it.
    struct MenuPlace {
        PanePtr pane;
        CString indicator;
        int indexType = 0;
    };
    MenuPlace FindMenuPlace(CPoint point);
    UINT GetMenuState(int command);
    void RunMenuCommand(int command, const MenuPlace& place);
    void RemoveChosen(const MenuPlace& place);
    void ToggleOverlayIndex(int mode);
    void HighlightInterval(int first, int last);
    void SumBars(int first, int last, IntervalStatistics& out);
    void SumMinutes(int first, int last, IntervalStatistics& out);
    std::pair<int, int> GetSelectedInterval();
    std::pair<int, int> GetVisibleInterval();
    void ZoomToSelection();
    void SetKLineBarWidth(float width);
    void InvalidateSelection();
    void AddBarRows(IDataToFileMng* file, int first, int last);
    void AddMinuteRows(IDataToFileMng* file, int first, int last);
    void SelectPaneOfCursor(const PanePtr& pane);
    void FillDrawBox();
    bool IsDrawBoxShown() const;
    int PressPanes(UINT flags, CPoint point);
    void DropPane(const PanePtr& pane, CPoint point);
    void HideCrossCursor();
    void CyclePeriod(bool forward);
    void MoveCursorToEdge(bool newest);
    int OnControlKey(UINT key);
    void RunShortcutCommand(int command);

    bool Outstanding(const std::set<int>& ids, int id);
    using Cancel = common::Result (IQuoteWrapper::*)(int);
    void Forget(std::set<int>& ids, Cancel cancel);
    // Sends a request in place of the outstanding ones. -1: there was one and `force` is off, or it failed.
    int Ask(std::set<int>& ids, bool force, Cancel cancel, const std::function<common::Result(int)>& request);
    void KeepVisibleBars(const CKLineData::Bars& bars);
    void ShowNewestBars();
    void RequestCalculation(bool reset);
    void MergeAttached(const RealTimeIndicatorMap& attached);
    TechLines LinesOfServer(int id, const CString& name);

    const Variant m_variant;
    short m_nTechType = CHART_FENSHI;
    short m_nPeriod = PERIOD_DAY;
    bool m_bIsBlock = false;
    int m_nRequestCount = 0;
    int m_nReviewDate = 0, m_nReviewTime = 0;  // of a history recall: YYYYMMDD, HHMMSS
    std::vector<int> m_vecHisDays;             // of a chart of several days, the newest first; empty: one day

    PaneList m_listKLinePanes, m_listFenshiPanes;            // from the top; the first is the price pane
    PaneList m_listSavedKLinePanes, m_listSavedFenshiPanes;  // of the maximised views
    std::set<PanePtr> m_calculated;                          // the task thread must not be the last to hold a pane
    bool m_bZoomKLine = false, m_bZoomFenshi = false;
    PanePtr m_pSelKLinePane, m_pSelFenshiPane;  // of the maximised views
    PanePtr m_pDragPane;                        // that the user pressed last
    PaneList m_removals;                        // panes whose own click closes them
    std::shared_ptr<CDrawTechLinePLMR> m_pAdvisoryPane;
    CString m_strFenshiTemplete, m_strKLineTemplete;  // the template in use
    std::unique_ptr<CTechKLineTab> m_pTab;
    std::unique_ptr<CTechKLineLayout> m_pPaneLayout;
    std::unique_ptr<CTechKLineLayout> m_pHiddenLayout;  // of the kind of chart that is not on the screen
    bool m_bLayoutDirty = false;
    std::unique_ptr<CDrawBottom> m_pBottom;
    std::unique_ptr<CToolBarNotify> m_pToolBarNotify;
    std::unique_ptr<CQXToolBar> m_pToolBar;
    std::map<int, ToolItem> m_mapToolButtons;
    std::atomic<bool> m_bSelfBlocksChanged = false;
    std::unique_ptr<CQXDrawTip> m_pDrawTip;
    int m_nToolBarHeight = 0;  // of the title tool bar, once it is built
    int m_nTabHeight = 0;      // of the templates' tab bar

    bool m_bAtLastBar = true;  // new bars scroll into view
    int m_nCursorBar = 0;
    int m_nCursorIndex = -1;
    std::weak_ptr<CTechKLineImp> m_cursorPane;  // whose value the cross cursor reads
    bool m_bShiftMode = false, m_bShifted = false;
    int m_nShiftPixels = 0;
    DWORD m_dwLastClickTick = 0;  // of the last change of the security
    CPoint m_ptLastMouse{-1, -1};
    CRect m_rcSelect;            // dragged by the right button, or around the highlighted interval
    bool m_bKeepSelect = false;  // an interval is highlighted
    int m_nSelectStart = 0, m_nSelectEnd = 0;
    CDrawBox m_drawBox{this};
    CDrawToolMgr m_drawTools{this};
    CDialogHisTrend m_hisTrend{this};
    CDialogTimeStatistics m_timeStatistics{this};
    ICostDistributionNotify* m_pCostNotify = nullptr;

    std::recursive_mutex m_mtxData;                                // bars, panes and their lines
    std::mutex m_mtxRequest;                                       // taken inside m_mtxData, never the other way round
    std::set<int> m_setKLineReq, m_setFenshiReq, m_setAuctionReq;  // a reply leaves its id: pushes follow
    IndicatorMap m_mapAttachIndex;                                 // indicators that the server computed, with the bars
    std::vector<COLORREF> m_lineColors;                            // for those of them that bring none
    std::shared_ptr<IQuoteWrapper> m_pQuoteWrapper;
    std::shared_ptr<common::QuoteDataRelay> m_pRelay;
    std::shared_ptr<CChartTasks> m_tasks;

    CBitmap m_bmp;  // the last picture
    CSize m_bmpSize;
};
