#pragma once

#include "formula/dialogs/FormulaTreeCtrl.h"

class CFormulaCore;

// Formulas to tick, with the texts of the selected one.
class CInOutPutIndexDlg : public CFormulaDialog {
protected:
    CInOutPutIndexDlg(CFormulaCore& core, CWnd* parent) : CFormulaDialog(140, parent), m_core(core) {}

    void Fill() override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    virtual bool Exchange() = 0;  // imports or exports; false: the dialog stays open
    std::vector<std::shared_ptr<CIndexFormula>> GetChecked() const;
    virtual bool IsNameTaken(const CIndexFormula&) const { return false; }
    virtual void Rename(CIndexFormula&, const CString&) {}
    DECLARE_MESSAGE_MAP()

    CFormulaCore& m_core;
    CFormulaTreeCtrl m_tree;

private:
    void CheckAll(bool check);
    void OnCheckAll() { CheckAll(true); }
    void OnCheckNone() { CheckAll(false); }
    void ToggleBelow(HTREEITEM toggled);
    void OnClick(NMHDR*, LRESULT* result);
    void OnKey(NMHDR* notice, LRESULT* result);
    void OnSelectionChanged(NMHDR*, LRESULT*);
    void OnLabelEdited(NMHDR* notice, LRESULT* result);

    CCompilerEditCtrl m_usage;
    CCompilerEditCtrl m_source;
    HTREEITEM m_clickedLabel = nullptr;
};

class CImportIndexDlg : public CInOutPutIndexDlg {
public:
    CImportIndexDlg(CFormulaCore& core, CWnd* parent) : CInOutPutIndexDlg(core, parent) {}

    bool ReadFile(const CString& path);  // false: no file of formulas
    // After OK: compiled, and each either new or allowed to replace its namesake.
    const std::vector<std::shared_ptr<CIndexFormula>>& GetChosen() const { return m_chosen; }

private:
    void Fill() override;
    bool Exchange() override;
    bool IsNameTaken(const CIndexFormula& formula) const override;
    void Rename(CIndexFormula& formula, const CString& name) override;

    std::vector<CIndexTypeData> m_types;
    CFormulaStore m_store;
    std::vector<std::shared_ptr<CIndexFormula>> m_chosen;
};

class CExportIndexDlg : public CInOutPutIndexDlg {
public:
    CExportIndexDlg(CFormulaCore& core, const CString& path, CWnd* parent)
        : CInOutPutIndexDlg(core, parent), m_path(path) {}

private:
    void Fill() override;
    bool Exchange() override;
    int Write(const std::vector<std::shared_ptr<CIndexFormula>>& formulas);

    CString m_path;
};
