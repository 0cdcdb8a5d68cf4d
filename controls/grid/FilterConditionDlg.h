#pragma once

#include "platform/mfc/Dialog.h"

// Asks for one or two conditions on a column. Operators: 0 "<", 1 "=", 2 ">"; negative: no condition.
class CFilterConditionDlg : public CDialog {
public:
    explicit CFilterConditionDlg(CWnd* parent);

    int GetFirstOperator() const { return m_firstOperator; }
    int GetSecondOperator() const { return m_secondChoice - 1; }
    CString GetFirstValue() const { return m_firstValue; }
    CString GetSecondValue() const { return m_secondValue; }
    int GetOrFlag() const { return m_isOr; }

protected:
    BOOL OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;

private:
    int m_firstOperator = 0, m_secondChoice = 0, m_isOr = 1;
    CString m_firstValue, m_secondValue;
};
