#pragma once

#include "reports/Services.h"
#include "reports/dialogs/DialogParts.h"

class CDrawQuoteReportSelfBlock;

// Does one thing with all the securities of a group that the user ticks.
class CBulkOperationDlg : public CPlainDialog {
public:
    CBulkOperationDlg(CDrawQuoteReportSelfBlock& report, const CString& group);

protected:
    void DoDataExchange(CDataExchange* dx) override;
    void Fill() override;
    afx_msg void OnTick(UINT button);
    afx_msg void OnDelete();
    afx_msg void OnAdd();
    afx_msg void OnMark();
    afx_msg void OnSwitchGroup();
    DECLARE_MESSAGE_MAP()

private:
    CodeList TickedOrHint(const char* hint);

    CDrawQuoteReportSelfBlock& m_report;
    CString m_group;
    CodeList m_rowCodes;
    CListCtrl m_list;
};
