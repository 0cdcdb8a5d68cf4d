#pragma once

#include "controls/QXNumEdit.h"
#include "helpers/window/BizDialog.h"
#include "helpers/window/DateField.h"
#include "platform/system/Clock.h"

// Leads the history recall: a day and a time that the user picks, steps through or lets run.
class CDialogHisToolBar : public CQXBizDialog {
public:
    CDialogHisToolBar();
    BOOL Create(CWnd* parent);

    void OnBizActivate(BOOL active) override;

protected:
    BOOL OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    void OnCancel() override;

private:
    void MoveTo(const CTime& position);  // shows and announces it
    void ShowPosition();
    void Announce();
    void SetPlaying(bool playing);
    void StepBy(int seconds) { MoveTo(m_position + CTimeSpan(seconds)); }

    afx_msg void OnDateChange(NMHDR* header, LRESULT* result);
    afx_msg void OnTimeChange(NMHDR* header, LRESULT* result);
    afx_msg void OnMinuteBack() { StepBy(-60); }
    afx_msg void OnSecondBack() { StepBy(-1); }
    afx_msg void OnSecondOn() { StepBy(1); }
    afx_msg void OnMinuteOn() { StepBy(60); }
    afx_msg void OnPlay() { SetPlaying(true); }
    afx_msg void OnStop() { SetPlaying(false); }
    afx_msg void OnSpeedChange();
    afx_msg void OnTimer(UINT_PTR id);
    DECLARE_MESSAGE_MAP()

    CTime m_position;
    CDateField m_date;
    CDateField m_time;
    CSpinButtonCtrl m_speedSpin;
    CQXNumEdit m_speedEdit;
    UINT_PTR m_timer = 0;
    double m_pending = 0;  // seconds that have passed and not been stepped yet
    int m_speed = 10;      // seconds of the recall in a real one
};
