/*
 * Declares the window that recalls one trading day, with its chart, its table of figures and the
 * feed for the daily bar. The owner supplies the step callback and answers it by calling SetDate;
 * Hide stops the requests but keeps the window for later use.
 */
#pragma once

#include <functional>
#include <optional>

#include "charts/intraday/HisTrendRTable.h"
#include "charts/light/DrawFenShi.h"
#include "helpers/quotes/WindowFeed.h"
#include "helpers/window/PlainDialog.h"
#include "platform/mfc/Menu.h"

// The minutes and the figures of one day. Closing only hides it.
class CHisTrendWindow : public CPlainDialog, private common::QuoteDataCallBacker {
public:
    enum { IDD = 4000, c_previousDayId = 32771, c_nextDayId };

    explicit CHisTrendWindow(std::function<void(bool forward)> step,
                             std::shared_ptr<IQuoteWrapper> quotes = IQuoteWrapper::create());
    ~CHisTrendWindow() override;

    void SetDate(const common::CodeProperty& code, int date);
    void Hide();
    // Refills the table from the current state and returns the member itself, so the next call
    // overwrites what the reference shows.
    const CDrawHisTrendRTable& UpdateTable();

private:
    class DayChart;

    void RequestDayBar();
    void TakeBar(const common::KlineBar& bar);
    void onHistoryKline(int id, const common::Result& result, std::vector<common::KlineBar>& bars,
                        IndicatorMap&) override;
    void onRealTimeKline(int id, const common::Result& result, const common::KlineBar& bar,
                         const RealTimeIndicatorMap&) override;

    void Fill() override;
    BOOL PreTranslateMessage(MSG* message) override;
    // Enter would otherwise close the dialog.
    void OnOK() override {}
    void OnCancel() override { Hide(); }
    afx_msg void OnPaint();
    afx_msg void OnPreviousDay() { m_step(false); }
    afx_msg void OnNextDay() { m_step(true); }
    void DrawHeader(CDC* dc, CRect band);
    DECLARE_MESSAGE_MAP()

    const std::function<void(bool)> m_step;
    // DayChart is incomplete in this header, so the destructor has to be defined where the class
    // is.
    std::unique_ptr<DayChart> m_chart;
    CDrawHisTrendRTable m_table;
    CMenu m_menu;
    int m_date = 0;
    // Empty until a bar dated m_date arrives.
    std::optional<common::KlineBar> m_bar;
    // Declared last and therefore destroyed first, before the members that its callbacks write to.
    CWindowFeed m_feed;
};
