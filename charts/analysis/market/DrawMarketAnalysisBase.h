#pragma once

#include "charts/analysis/market/Chartlet.h"
#include "charts/data/MarketAnalysisWrapper.h"
#include "diagram/foundation/DrawBase.h"
#include "helpers/window/DatePickerCtrl.h"
#include "helpers/window/Mailbox.h"
#include "helpers/window/Ticker.h"
#include "outside/sharedon/ChinaTime.h"

// The frame of the three views of the whole market: title, help, legend, date, hover tip and one request at a time.
// Replies are brought to the window's thread, and only those of the open request, so nothing here needs a lock.
class CDrawMarketAnalysisBase : public CDrawBase, public IDateChangeNotify, public common::MarketAnalysisCallBacker {
public:
    using Wrapper = std::shared_ptr<IMarketAnalysisWrapper>;

    ~CDrawMarketAnalysisBase() override;

    int Create(IDrawBaseParam* param) override;
    BOOL SetRect(CRect rect) override;
    void SetVisible(BOOL visible) override;
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseMove(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int Draw(CDC* dc) override;
    int DrawPrint(CDC* dc) override { return Draw(dc); }
    int GetRequestData(IRequestCollector*, const common::CodeProperty*, BOOL) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;

    void OnDateChanged(CDatePickerCtrl* picker, int date) override;
    void OnDatePickerClicked(CDatePickerCtrl* picker) override;

    // Every few seconds: goes on to a new trading day, and asks anew for what a break or a refusal has left incomplete.
    void KeepUp();

    CString GetTroubleText() const;  // empty while all is well
    const chartlet::CAxis& GetAxis() const { return m_axis; }
    const std::vector<chartlet::Series>& GetSeries() const { return m_series; }
    std::vector<CString> GetTipLines() const;  // none while the pointer is elsewhere

protected:
    using Cancel = common::Result (IMarketAnalysisWrapper::*)(int);
    static constexpr COLORREF c_red = RGB(255, 0, 0), c_green = RGB(0, 255, 0), c_grey = RGB(200, 200, 200);
    static constexpr int c_margin = 5, c_pickerWidth = 80, c_pickerGap = 25;

    CDrawMarketAnalysisBase(Wrapper wrapper, Cancel cancel, bool hasColumns);

    virtual common::Result Request(int id, IMarketAnalysisWrapper::CallBacker relay) = 0;
    virtual void ShowNewestDay(int date) { ShowDay(date); }
    virtual void ClearData();  // what is shown is of other days than those chosen now
    virtual void DrawSeries(CDC* dc);
    virtual void DrawLegend(CDC* dc);

    void RequestData();
    void ShowDay(int date);
    int WantedDay() const { return m_pickedDay ? m_pickedDay : m_newestDay; }
    CDatePickerCtrl& AddPicker(int date);  // each stands left of the one before
    CRect PickerBox(size_t index) const;
    void SetDate(int date);
    uint64_t RequestTime() const;  // of the wanted day; of today the present moment, so that its past comes too
    void FitYAxis(double most, double step);
    void Redraw() { InvalidateRegion(&m_rect, FALSE); }
    CRect LegendRow() const;

    const Wrapper m_wrapper;
    chartlet::CAxis m_axis;
    std::vector<chartlet::Series> m_series;
    // YYYYMMDD, the newest that is shown; 0: none yet. Until the server has a record of the wanted day, an earlier one.
    int m_date = 0;

private:
    class Relay;
    using Trouble = IMarketAnalysisWrapper::Trouble;
    static constexpr int c_keepUpPause = 3000;

    static int NewestTradingDay();
    bool FollowNewestDay();
    void ShowTrouble(Trouble trouble);
    void CancelRequest();
    void CloseCalendars(const CDatePickerCtrl* except = nullptr);
    void TellClicked();
    void OpenHelp();
    void DrawTitle(CDC* dc);
    void DrawTip(CDC* dc);

    const Cancel m_cancel;
    int m_requestId = -1;
    int m_newestDay = 0;  // as it was last seen
    int m_pickedDay = 0;  // by the user; 0: the newest, whichever it is
    Trouble m_trouble = Trouble::none;
    CString m_title;
    CRect m_helpBox;  // known after the first drawing
    int m_hoverIndex = -1, m_hoverY = -1;
    CFont m_labelFont, m_titleFont;
    std::vector<std::unique_ptr<CDatePickerCtrl>> m_pickers;
    CMailbox m_mailbox;
    CTicker m_ticker{c_keepUpPause, [this] { KeepUp(); }};
};
