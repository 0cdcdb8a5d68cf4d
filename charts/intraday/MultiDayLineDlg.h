#pragma once

#include "charts/data/ManagerBase.h"
#include "controls/QXNumEdit.h"
#include "helpers/window/PlainDialog.h"

// Asks for the length of the custom period, in days or in minutes, and stores it through the chart.
class CMultiDayLineDlg : public CPlainDialog {
public:
    enum { IDD = 4011, c_countId = 4036, c_helpId, c_minutesId = 4070, c_unitId, c_hintId = 4098 };

    CMultiDayLineDlg(CManagerBase& owner, const CustomPeriod& current);

    CustomPeriod m_period;  // after OK: what the user chose

private:
    int GetMost(int unit) const;
    int GetStoredCount(int unit) const;
    void ShowUnit(int unit);

    void DoDataExchange(CDataExchange* dx) override { DDX_Control(dx, c_countId, m_count); }
    void Fill() override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    afx_msg void OnUnitClicked();
    DECLARE_MESSAGE_MAP()

    CManagerBase& m_owner;
    CQXNumEdit m_count;
};
