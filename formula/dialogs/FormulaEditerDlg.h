#pragma once

#include <optional>

#include "formula/dialogs/FormulaDialog.h"
#include "formula/dialogs/ParamGrid.h"
#include "formula/dialogs/ScintillaEdit.h"
#include "formula/library/IndexTypeData.h"
#include "formula/model/IndexFormula.h"

class CFormulaCore;

// Edits and tests a copy of a formula. After OK it is compiled; keeping it is the caller's.
class CFormulaEditerDlg : public CFormulaDialog {
public:
    // A formula without a name is a new one and tells index type and group.
    CFormulaEditerDlg(CFormulaCore& core, const CIndexFormula& formula, CWnd* parent);
    const std::shared_ptr<CIndexFormula>& GetFormula() const { return m_formula; }
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    DECLARE_MESSAGE_MAP()

private:
    enum Tab { TestResult, ParamTip, Usage, TabCount };

    void Fill() override;
    void InitParamGrid();
    void InitTypeLists();
    void LoadFormula();
    void BringBackUnsaved();

    void ShowTab(int tab);
    void ShowResult(const CString& text);
    void ShowFault(const CString& sentence, const CString& detail, int start = 0, int end = 0);
    void GoTo(int start, int end);  // in the source
    bool ValidateName(const CString& name);
    std::optional<CIndexParams> CollectParams();
    bool TestFormula(CIndexFormula& edited);
    bool TakePassword(CIndexFormula& edited);
    void TakePlace(CIndexFormula& edited);

    void OnOK() override;
    void OnCancel() override;
    bool HasNewText();
    void OnTest();
    void OnProtect();
    void OnInsertFunction();
    void OnInsertFormula();
    void OnTabChanged(NMHDR*, LRESULT*) { ShowTab(m_tabs.GetCurSel()); }
    void OnCharAdded(NMHDR* notice, LRESULT*);
    void OnDwellStart(NMHDR* notice, LRESULT*);
    void OnDwellEnd(NMHDR*, LRESULT*) { m_source.HideCallTip(); }
    void OnSize(UINT type, int width, int height);
    void OnDestroy();

    CFormulaCore& m_core;
    std::shared_ptr<CIndexFormula> m_formula;
    const std::string m_unsavedHead;  // the first line of the file with an unsaved source: of which formula it is
    bool m_isAnswered = false;        // the user has confirmed or given up
    CIndexTypeData m_type;
    CKeptText<CEdit> m_description;
    CComboBox m_groups;
    CComboBox m_drawMethods;
    int m_firstDrawMethod = 0;
    CParamGrid m_grid;
    CScintillaEdit m_source;
    CString m_firstSource;  // as the code editor gives it
    CCompilerEditCtrl m_pane;
    CTabCtrl m_tabs;
    CString m_tabTexts[TabCount];  // that of the shown tab is in the pane
    int m_shownTab = TestResult;
};
