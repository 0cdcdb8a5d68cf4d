#pragma once

#include <map>
#include <memory>
#include <vector>

#include "charts/data/AxisScale.h"
#include "charts/data/FenshiData.h"
#include "charts/data/KLineData.h"
#include "charts/data/TradingSession.h"
#include "charts/data/VisiblePart.h"
#include "charts/series/ChartData.h"
#include "platform/Types.h"
#include "platform/system/Clock.h"
#include "platform/text/CString.h"

class CDC;
class CGraphics;
class CTechKLineImp;
class ICalcoraMng;
class IFormulaCalc;
class IRegionNode;
class IQXInterfaceMng;
class IQXKLinePosition;
class IQxKLineTab;
class IQxMiscellany;

enum TimeTextFormat {
    TIME_MONTH_TO_MINUTE = 0,  // 01050930
    TIME_DATE_CLOCK = 1,       // 01/05-09:30
    TIME_CLOCK = 3,            // 09:30
    TIME_CLOCK_AT_CLOSE = 4,   // the same, the last ten minutes read as the close
    TIME_CLOCK_OF_DAY = 5,     // of a point of any day
};

// The data behind a chart, and all that its panes may ask of the diagram they stand in. Without a service or a window
// it works with its defaults, so that a pane can be drawn into a picture.
// Bar and point indexes are absolute everywhere here; only GetBarX takes a position counted from the first visible bar.
class CManagerBase {
public:
    CManagerBase();
    virtual ~CManagerBase();
    CManagerBase(const CManagerBase&) = delete;
    CManagerBase& operator=(const CManagerBase&) = delete;

    // What every diagram says of itself.
    virtual const common::CodeProperty* GetCodeProperty() = 0;
    virtual short GetChartType() = 0;  // ChartType
    virtual void GetValueRange(double* max, double* min, double* base) = 0;
    virtual void GetMainValueRange(double* max, double* min, double* base) { GetValueRange(max, min, base); }
    virtual void DrawTitle(CGraphics* graphics) = 0;
    virtual int GetMainPaneType() { return 0; }  // how bars are drawn, KLineStyle; 0 for other charts

    // Where it stands.
    virtual HWND GetHWnd() { return nullptr; }
    virtual IRegionNode* GetRegionNode() { return nullptr; }
    virtual void InvalidateRect(CRect /*rect*/) {}  // empty: all; from any thread
    virtual CRect GetTrendPaneRect() { return {}; }
    virtual CRect GetMainPaneRect() { return {}; }

    // Data.
    virtual CKLineData* GetBarData() { return GetChartType() == CHART_FENSHI ? &m_fenshi.m_bars : &m_kline; }
    virtual int CountBars() { return GetBarData()->GetCount(); }
    CKLineData* GetKLineData() { return &m_kline; }
    CFenshiData* GetFenshiData() { return &m_fenshi; }
    virtual int GetPreClose();
    virtual short GetPeriodType() { return PERIOD_DAY; }
    virtual CustomPeriod GetCustomPeriod() { return GetMultiDayLine(); }
    virtual BOOL IsMinuteBased() { return FALSE; }
    virtual ICalcoraMng* GetFormulaMng();          // null without the formula service
    virtual IQxKLineTab* GetKLineTab();            // null without the settings library
    virtual IQXKLinePosition* GetKLinePosition();  // the same
    IFormulaCalc* GetFormulaCalc() const { return m_pFormulaCalc; }
    DWORD GetIndexInfo(const CString& name, int indexType);  // FormulaPropertyFlag
    // The calculator holds an indicator once, however many panes show it.
    void RefIndicator(const CString& name, bool add);

    // Of the snapshot on the screen; empty while it has none. They hold until the next paint.
    const ChartData* GetChartData() const { return m_data.get(); }
    const FormulaLines& GetFormulaLines(const FormulaKey& formula) const;
    Overlaid GetOverlaid(const common::CodeID& code) const;

    // The visible part: `last` is one past the end.
    void GetVisibleRange(int* first, int* last) const { *first = m_view.first, *last = m_view.last; }
    void SetVisibleRange(int first, int last, int count) {
        m_view.first = first, m_view.last = last, m_view.count = count;
    }
    int GetPointCount() const { return m_view.count; }
    virtual int GetPaneBarCapacity() { return -1; }
    virtual int GetBarX(int /*position*/) { return 0; }  // -1: the width of the price axis
    virtual BOOL ScrollByPixels(int /*dx*/) { return FALSE; }
    void HoldBars(bool held) { m_view.isHeld = held; }
    int GetScaleMode() const { return m_nScaleMode; }
    void SetScaleMode(int mode) { m_nScaleMode = mode; }
    virtual BOOL IsShiftMode() { return FALSE; }
    virtual double GetMaxChangeRatio() { return 0.1; }

    // Periods.
    virtual void NotifyPeriodChange(int) {}
    virtual int ChangePeriod(short /*period*/, BOOL /*force*/) { return 0; }
    virtual int ConvertCustomPeriod(int /*count*/, int* /*unit*/) { return 0; }
    virtual void UpdateCustomPeriodText() {}
    CustomPeriod GetMultiDayLine();  // the stored custom period
    int GetMultiDayLineMax(int unit);
    void SetMultiDayLine(const CustomPeriod& period);
    int GetMultiSetFirst();  // 1: the dialog was not answered yet
    void SetMultiSetFirst(int value);

    // Time. Offsets count trading minutes.
    virtual CTime GetTimeByIndex(int index);
    virtual int TimeToIndex(const CTime&) { return 0; }
    virtual int TimeToPointIndex(int /*date*/, int /*time*/) { return -1; }
    virtual BOOL IsInLastDay(int) { return TRUE; }
    CTime GetTimeText(int index, CString* text, int format, CFenshiData* data = nullptr);
    CTime OffsetToTime(int offset, bool clampToClose, short* sessionEnd = nullptr);
    unsigned GetTradeDate(int clockMinute, int session = -1);
    int ClockToOffset(int time, bool lastDayOnly);  // HHMMSS
    BOOL HasDayData(int index);
    int GetDayCount() const { return m_fenshi.GetDayCount(); }
    int GetTradeMinutes() const { return m_session.tradeMinutes > 0 ? m_session.tradeMinutes : 240; }
    int GetPointsPerDay() const { return GetTradeMinutes() + 1; }
    TradingSessionInfo& GetSessionInfo() { return m_session; }
    void SetTradingDate(unsigned date) { m_nTradingDate = date; }
    int FindIndexByTime(uint64_t time17);  // the bar with exactly that time, or -1
    uint64_t GetBarTime(int index);

    // Texts at the bars.
    // The next bar from `first` on that begins a section of the time axis, with its date; -1 when none does.
    virtual int GetDateMarkText(int /*first*/, CString* /*text*/, short /*period*/) { return -1; }
    virtual CString GetTipText(int /*index*/, short /*period*/, int /*x*/) { return {}; }

    // The matching before the opening: shown on the chart of one day of a stock.
    int GetCallAuctionPoints();
    CString GetCallAuctionText(int index);
    void SetCallAuctionShown(bool shown) { m_bCallAuctionShown = shown; }
    bool IsCallAuctionShown() const { return m_bCallAuctionShown; }

    // The cross cursor.
    CPoint GetCursor() const { return m_ptCursor; }  // -1 when not placed
    void SetCursor(CPoint point) { m_ptCursor = point; }
    void SetCursorGap(CPoint topAndBottom) { m_cursorGap = topAndBottom; }
    bool IsCrossCursorShown() const { return m_bCursorShown; }
    void ShowCrossCursor(bool show);
    virtual void SuppressCrossCursor(bool suppress) { m_bCursorSuppressed = suppress; }
    bool DoesCursorFollow() const { return m_bCursorFollows; }
    virtual BOOL MoveCursorToPoint(int /*x*/, int /*y*/, int /*bar*/) { return FALSE; }
    virtual int GetCursorBar() { return -1; }
    // The one under a visible cross cursor, else the newest on the screen.
    int GetTitleBar() const;
    virtual int GetCursorIndex() { return -1; }  // among the points of the call auction

    // Settings.
    void LoadSettings();
    BOOL IsLeadCode(const common::CodeID* code, bool force);
    BOOL RefreshLeadSetting();  // TRUE: the chart must be built again
    bool GetShowAveragePrice() const { return m_bAveragePrice; }
    bool IsYAxisLeft();
    void SetSectionMode(int mode);  // only of a single day
    int GetSectionMode() const { return GetDayCount() <= 1 ? m_nSectionMode : 0; }
    // The points of the day that are shown: all, or in section mode those of the session that is under way.
    struct DayPart {
        int first, count;
    };
    DayPart GetDayPart() const;
    void SetBarOption(int adjust) { m_kline.m_nAdjust = adjust; }  // of prices: 0 none, 1 forward, 2 backward
    int GetBarOption() const { return m_kline.m_nAdjust; }

    // Takes a pane away in a moment, when its own click is over.
    virtual void RemovePaneLater(std::shared_ptr<CTechKLineImp>) {}

protected:
    void CreateFormulaCalc(class IIndexNotify* listener);

    // A host with a series begins each paint with TakeData(series.Latest()), and calls ForgetData before it wishes for
    // another security, kind or period, or for other days.
    ChartWish BeginWish();  // of what the host says of itself; it adds the number of bars or the days, and its formulas
    bool TakeData(std::shared_ptr<const ChartData> data);  // false: nothing new for the present wish
    void ShowData(std::shared_ptr<const ChartData> data);
    void ForgetData();
    void DrawWhyEmpty(CDC* dc, CRect area);  // nothing while there are data

    CFenshiData m_fenshi;
    CKLineData m_kline;
    std::shared_ptr<const ChartData> m_data;
    VisiblePart m_view;
    bool m_bCallAuctionShown = false;
    CPoint m_ptCursor{-1, -1};
    CPoint m_cursorGap{-1, -1};  // top and bottom of the part that the vertical line leaves out
    bool m_bCursorShown = false;
    bool m_bCursorSuppressed = false;

private:
    unsigned Today() const;
    CTime TimeOfMinute(int clockMinute, int session);

    int m_nWish = 0;
    IFormulaCalc* m_pFormulaCalc = nullptr;
    std::map<CString, int> m_indicators;
    TradingSessionInfo m_session;
    CallAuctionWindow m_auction;
    unsigned m_nTradingDate = 0;
    int m_nScaleMode = SCALE_PLAIN;
    std::vector<common::CodeID> m_leadCodes;
    bool m_bLeadShown = true;
    bool m_bAveragePrice = true;
    bool m_bCursorFollows = false;
    int m_nSectionMode = 0;
};

IQXInterfaceMng* ChartSettings();  // null without the settings library
CTime CurrentServerTime();
