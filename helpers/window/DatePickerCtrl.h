#pragma once

#include <atomic>

#include "platform/mfc/CommonControls.h"
#include "platform/mfc/Dialog.h"

class CDatePickerCtrl;

class IDateChangeNotify {
public:
    virtual void OnDateChanged(CDatePickerCtrl* picker, int date) = 0;  // it holds the date; SetDate takes it back
    virtual void OnDatePickerClicked(CDatePickerCtrl* picker) = 0;

protected:
    ~IDateChangeNotify() = default;
};

// A small box that shows a date, YYYYMMDD, and drops a calendar. Days in the future cannot be chosen.
// The owner calls Create(c_template, parent) and places it.
class CDatePickerCtrl : public CDialogEx {
public:
    static constexpr UINT c_template = 8;
    static constexpr UINT c_hideCalendar = WM_USER + 1;
    static constexpr UINT c_placeCalendar = WM_USER + 2;  // wParam its right edge, lParam its top, in its host

    struct Options {
        CWnd* calendarHost = nullptr;  // null: the picker's parent
        int calendarOffset = 30;       // below the top that c_placeCalendar names
        bool tradingDaysOnly = false;
        CString title;  // of the message that refuses another day
    };

    CDatePickerCtrl(int date, IDateChangeNotify* owner, const Options& options);  // a date below 1: today

    void SetDate(int date);  // from any thread; what is no date is ignored
    int GetDate() const { return m_date; }

protected:
    void DoDataExchange(CDataExchange* dx) override;
    BOOL OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override {}
    afx_msg void OnDestroy();
    afx_msg void OnPaint();
    afx_msg void OnLButtonDown(UINT flags, CPoint point);
    afx_msg void OnKillFocus(CWnd* next);

    afx_msg LRESULT OnHideCalendar(WPARAM, LPARAM);
    afx_msg LRESULT OnPlaceCalendar(WPARAM right, LPARAM top);
    DECLARE_MESSAGE_MAP()

private:
    // In its host the calendar would tell that window of a choice, not the picker.
    class Calendar : public CMonthCalCtrl {
    public:
        explicit Calendar(CDatePickerCtrl& picker) : m_picker(picker) {}
        void Open();
        void Close();

    protected:
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
        BOOL PreTranslateMessage(MSG* message) override;
        BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

    private:
        CDatePickerCtrl& m_picker;
    };

    void OnDateChosen();

    std::atomic<int> m_date;
    IDateChangeNotify* m_owner;
    Options m_options;
    Calendar m_calendar{*this};
};
