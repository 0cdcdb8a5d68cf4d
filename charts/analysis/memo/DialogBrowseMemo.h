/*
 * Lets the user go through the stored memos, either by security or by day. A change of mode
 * refills everything through ShowAll, while choosing another day only refills the memo list
 * through ShowMemos. The dialog keeps no memos of its own: its rows stand for places in the one
 * CMemoStore.
 */
#pragma once

#include <optional>

#include "charts/analysis/memo/DialogMemo.h"
#include "helpers/window/PlainDialog.h"

// All memos, by security or by day.
class CDialogBrowseMemo : public CPlainDialog {
public:
    // Unnumbered ids go on from the one before: c_addId is 4001, c_statusId 4004, c_byCodeId 4007
    // and c_calendarId 4010.
    enum {
        IDD = 4003,
        c_memosId = 4000,
        c_addId,
        c_editId,
        c_deleteId,
        c_statusId,
        c_byDayId = 4006,
        c_byCodeId,
        c_securitiesId = 4009,
        c_calendarId
    };

    CDialogBrowseMemo(const MemoChart& chart, CWnd* parent) : CPlainDialog(IDD, parent), m_chart(chart) {}

private:
    bool IsByDay() const { return IsDlgButtonChecked(c_byDayId); }
    CTime ChosenDay() const;
    void ShowAll();
    void ShowSecurities();
    void ShowMemos();
    void ShowBoldDays();
    void Follow(size_t place);
    void Select(ptrdiff_t row, int top);
    static void FillDayStates(const SYSTEMTIME& first, int months, MONTHDAYSTATE* states);
    std::optional<size_t> SelectedMemo() const;

    void DoDataExchange(CDataExchange* dx) override;
    void Fill() override;
    BOOL OnInitDialog() override;
    // Enter arrives as IDOK; doing nothing here keeps it from closing the dialog.
    void OnOK() override {}
    afx_msg void OnModeChanged(UINT) { ShowAll(); }
    afx_msg void OnSecurityChanged(NMHDR*, LRESULT*);
    afx_msg void OnDayChanged(NMHDR*, LRESULT*) { ShowMemos(); }
    afx_msg void OnGetDayState(NMHDR* header, LRESULT*);
    afx_msg void OnCustomDraw(NMHDR* header, LRESULT* result);
    afx_msg void OnDoubleClick(NMHDR* header, LRESULT*);
    afx_msg void OnAdd();
    afx_msg void OnEdit();
    afx_msg void OnDelete();
    DECLARE_MESSAGE_MAP()

    const MemoChart m_chart;
    CMemoStore& m_store = CMemoStore::Get();
    std::vector<common::CodeID> m_securities;  // from the second line on
    std::optional<common::CodeID> m_security;  // none: all
    // A removal moves the later memos down by one, so these places hold only until the store
    // changes.
    std::vector<size_t> m_shown;               // places in the store
    std::vector<MONTHDAYSTATE> m_dayStates;
    CImageList m_securityIcons, m_memoIcons;
    CListCtrl m_securityList, m_memoList;
    CMonthCalCtrl m_calendar;
};
