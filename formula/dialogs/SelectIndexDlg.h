#pragma once

#include <span>

#include "formula/dialogs/FormulaTreeCtrl.h"
#include "formula/dialogs/ParamEditWnd.h"

class CFormulaCore;

// Lets the user pick a formula, or a field of the finance report or the quote.
class CSelectIndexDlg : public CFormulaDialog {
public:
    // Mode 2 asks for a line of the formula too.
    CSelectIndexDlg(CFormulaCore& core, DWORD viewFlags, int mode, CWnd* parent);
    const ExpPropery& GetResult() const { return m_result; }

protected:
    DECLARE_MESSAGE_MAP()

private:
    void Fill() override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    void OnEnable(BOOL) { m_params.ShowValues(); }
    void OnSelectionChanged(NMHDR*, LRESULT*);
    void OnDoubleClick(NMHDR*, LRESULT*);
    void OnUsage();
    void FillPeriods();
    void FillLines(const CIndexFormula& formula);

    CFormulaCore& m_core;
    DWORD m_viewFlags;
    bool m_withLine;
    CFormulaTreeCtrl m_tree;
    CParamEditWnd m_params;
    CComboBox m_periods, m_lines, m_financeFields, m_quoteFields;
    ExpPropery m_result;
};

// Shows how a formula is used.
class CIndexUsageDlg : public CFormulaDialog {
public:
    CIndexUsageDlg(const CIndexFormula& formula, CWnd* parent);

private:
    void Fill() override;

    const CIndexFormula& m_formula;
    CCompilerEditCtrl m_text;
};
