#pragma once

#include "helpers/window/PlainDialog.h"
#include "tools/core/RowList.h"
#include "tools/warnings/IndicatorRound.h"
#include "tools/warnings/WarningCondition.h"
#include "tools/warnings/WarningStore.h"

// Makes or changes one warning. OK stores it: what is new in it starts, with other conditions all of it.
class CWarningEditDlg : public CPlainDialog {
public:
    enum {
        IDD = 7120,
        c_nameId = 101,
        c_securitiesId,
        c_addSecurityId,
        c_removeSecurityId,
        c_conditionsId,
        c_fieldId,
        c_operatorId,
        c_valueId,
        c_unitId,
        c_addConditionId,
        c_removeConditionId,
        c_indicatorId,
        c_lineId,
        c_soundId,
        c_soundFileId,
        c_popUpId
    };

    // The name that it has then; empty when nothing was stored.
    static CString RunForNew(const tools::Securities& securities, CWnd* parent);
    static CString RunFor(const CString& name, CWnd* parent);

private:
    explicit CWarningEditDlg(CWnd* parent) : CPlainDialog(IDD, parent) {}

    void Fill() override;
    void ShowConditions();
    int Field() const;
    bool AddTypedCondition();
    CString Refusal(const CString& name) const;
    void Store();

    void OnOK() override;
    void OnCancel() override;
    afx_msg void OnAddSecurity();
    afx_msg void OnRemoveSecurity();
    afx_msg void OnFieldChanged();
    afx_msg void OnChooseIndicator();
    afx_msg void OnAddCondition() { AddTypedCondition(); }
    afx_msg void OnRemoveCondition();
    afx_msg void OnChooseSound();
    void ShowSound();
    DECLARE_MESSAGE_MAP()

    CString m_oldName;    // empty for a new one
    AlterItem m_warning;  // what its items have in common
    tools::Securities m_securities;
    size_t m_oldCount = 0;  // of the securities
    std::vector<WarningCondition> m_conditions, m_oldConditions;
    CString m_formula;
    std::vector<IndicatorLine> m_lines;
    CRowList m_securityList, m_conditionList;
};
