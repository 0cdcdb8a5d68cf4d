/*
 * Declares two dialogs in which the user picks a name or formula and the caller reads the choice
 * as a string: one offers categories and their functions in two lists, the other adds a source
 * view to the tabbed library trees. GetResult returns a reference into the dialog object, so copy
 * the string if it must outlive the dialog.
 */
#pragma once

#include "formula/dialogs/LibraryTabs.h"
#include "formula/dialogs/ScintillaEdit.h"
#include "formula/library/FunHelper.h"

// Picks a built-in function, with its help at hand.
class CInsertFunDlg : public CFormulaDialog {
public:
    CInsertFunDlg(const CFunHelper& help, CWnd* parent) : CFormulaDialog(132, parent), m_help(help) {}
    const CString& GetResult() const { return m_name; }

protected:
    DECLARE_MESSAGE_MAP()

private:
    void Fill() override;
    BOOL OnInitDialog() override;
    void OnCategoryChanged(NMHDR*, LRESULT*);
    void OnFunctionChanged(NMHDR*, LRESULT*);

    // Held by reference, so the help object must outlive the dialog.
    const CFunHelper& m_help;
    CFormulaIcons m_icons;
    CListCtrl m_categories;
    CListCtrl m_functions;
    CCompilerEditCtrl m_text;
    std::vector<const CFunHelperItem*> m_items;  // by row
    int m_category = -1;
    CString m_name;
};

// Picks a formula for its source.
class CInsertIndexDlg : public CLibraryTabsDlg {
public:
    CInsertIndexDlg(CFormulaCore& core, CWnd* parent) : CLibraryTabsDlg(135, core, parent) {}
    const CString& GetResult() const { return m_result; }

private:
    void Fill() override;
    void OnOK() override;
    void ShowNode(const CRootInfo& node) override;

    CScintillaEdit m_source;
    CString m_result;
};
