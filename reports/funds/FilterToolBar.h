/*
 * Declares a strip of controls that passes each chosen span of days to the callback given at
 * construction. Its owner calls FinishProgress when the answer has come, which completes the bar
 * of a custom span.
 */
#pragma once

#include <functional>
#include <memory>

#include "controls/InfoTip.h"
#include "helpers/window/DatePickerCtrl.h"
#include "reports/funds/FundFlowRequest.h"

// The strip above the fund monitor in which the user picks the span of days.
class CQXFilterToolBar : public CDialog, public IDateChangeNotify {
public:
    static constexpr int c_template = 7036, c_height = 40;
    // Counted on from 7185, so c_tenDays is 7187 and c_fiveDays 7188: the ids do not follow the
    // length of the span.
    enum Control { c_today = 7185, c_threeDays, c_tenDays, c_fiveDays, c_custom, c_calculate = 7194, c_until };

    explicit CQXFilterToolBar(std::function<void(const FundSpan&)> apply);
    // The window goes while the members still exist, since handlers such as OnShowWindow use them.
    ~CQXFilterToolBar() override { DestroyWindow(); }

    void FinishProgress();
    void OnDateChanged(CDatePickerCtrl* picker, int date) override;
    void OnDatePickerClicked(CDatePickerCtrl* picker) override;

protected:
    BOOL OnInitDialog() override;
    // Empty, so that Enter and Escape do not close the strip.
    void OnOK() override {}
    void OnCancel() override {}
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    afx_msg void OnPaint();
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    afx_msg void OnTimer(UINT_PTR id);
    afx_msg void OnShowWindow(BOOL show, UINT status);
    afx_msg void OnMouseLeave() { m_tip.Hide(); }
    afx_msg void OnMouseMove(UINT keys, CPoint point);
    afx_msg void OnKillFocus(CWnd* next);
    DECLARE_MESSAGE_MAP()

private:
    std::unique_ptr<CDatePickerCtrl> MakePicker(int date);
    void PlaceCustomControls();
    void PlaceProgress();
    void ShowCustomRange(bool on);
    void CloseCalendars(const CDatePickerCtrl* except = nullptr);
    void Calculate();
    void Notify();
    CRect RectOf(int control);

    std::function<void(const FundSpan&)> m_apply;
    // Matches the button that OnInitDialog checks.
    int m_dateType = FUND_TODAY;
    int m_begin = 0, m_end = 0;  // YYYYMMDD
    std::unique_ptr<CDatePickerCtrl> m_beginPicker, m_endPicker;
    CProgressCtrl m_progress;
    CBrush m_ground;
    bool m_isWaiting = false;  // for the answer to a custom span
    CInfoTip m_tip;
    // Empty unless the custom controls are shown.
    CRect m_tipArea;
};
