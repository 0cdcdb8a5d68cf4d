#pragma once

#include "charts/intraday/IntervalStatistics.h"
#include "helpers/window/DateField.h"
#include "helpers/window/PlainDialog.h"
#include "helpers/window/Refresher.h"
#include "platform/mfc/CommonControls.h"

// The figures of a marked interval. Its two pickers move the mark on the chart.
class CTimeStatisticsWindow : public CPlainDialog {
public:
    enum {
        IDD = 4007,
        c_startId = 4046,
        c_endId,
        c_countId,
        c_firstValueId,  // twelve, from the opening to the turnover
        c_amountId = 4054,
        c_changeRatioId,
        c_turnoverId = 4060,
        c_amountLabelId = 4069,
        c_turnoverLabelId = 4072
    };

    explicit CTimeStatisticsWindow(CTechKLineMgr& chart) : m_chart(chart) {}
    ~CTimeStatisticsWindow() override;

    void SetTimeRange(const CTime& start, const CTime& end);
    void FillValues(const IntervalStatistics& values);
    void TakeBars();  // the chart has others

private:
    void SetInterval(const CTime& start, const CTime& end);
    void Recalculate();
    void LimitPickers();
    void ClearValues();
    void AskForTurnover();

    void DoDataExchange(CDataExchange* dx) override;
    void OnOK() override { OnCancel(); }
    void OnCancel() override;
    afx_msg void OnStartChanged(NMHDR*, LRESULT*);
    afx_msg void OnEndChanged(NMHDR*, LRESULT*);
    afx_msg HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    DECLARE_MESSAGE_MAP()

    CTechKLineMgr& m_chart;
    CDateField m_startPicker, m_endPicker;
    CTime m_start, m_end;
    bool m_showsDates = false;  // else times
    bool m_awaitsBars = false;  // older ones than the chart had
    int m_nDirection = 0;       // of the change: 1, 0 or -1
    double m_volume = 0;
    CRefresher m_turnover{[this] { AskForTurnover(); }};
};
