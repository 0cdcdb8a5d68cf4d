/*
 * A modal box that works on its own copy of the settings, which the caller reads back after IDOK.
 */
#pragma once

#include "charts/analysis/QXListBox.h"
#include "charts/analysis/cost/CostSettings.h"
#include "controls/QXNumEdit.h"
#include "helpers/window/PlainDialog.h"
#include "platform/mfc/CommonControls.h"

// Edits a copy of the settings of the cost diagram.
class CDialogCostSet : public CPlainDialog {
public:
    // The two radio buttons need neighbouring numbers, as CheckRadioButton takes them as a range:
    // 4033 and 4034.
    enum {
        IDD = 4006,
        c_addId = 4001,
        c_deleteId = 4003,
        c_evenId = 4033,
        c_triangleId,
        c_tabsId,
        c_decayId,
        c_thresholdId,
        c_listId = 4040,
        c_daysId
    };

    CDialogCostSet(const CostSettings& settings, CWnd* parent) : CPlainDialog(IDD, parent), m_settings(settings) {}

    // The day lists change here at once, before OK, so after a cancel the contents are not to be
    // taken over.
    CostSettings m_settings;

private:
    CostMode ShownMode() const { return m_tabs.GetCurSel() == 1 ? COST_ACTIVITY : COST_FLAME; }
    void ShowDays();

    void DoDataExchange(CDataExchange* dx) override;
    void Fill() override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    afx_msg void OnTabChanged(NMHDR*, LRESULT*) { ShowDays(); }
    afx_msg void OnAdd();
    afx_msg void OnDelete();
    DECLARE_MESSAGE_MAP()

    CTabCtrl m_tabs;
    CQXListBox m_list;
    CQXNumEdit m_days;
};
