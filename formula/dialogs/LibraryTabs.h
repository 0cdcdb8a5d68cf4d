/*
 * Provides the base of dialogs that browse the formula library in three tabbed trees. A derived
 * class calls BuildTrees once its own controls are ready, because that call already ends in
 * ShowNode; later changes of tab or selection arrive there too.
 */
#pragma once

#include <array>

#include "formula/dialogs/FormulaTreeCtrl.h"

class CFormulaCore;

// A dialog that shows the library under three tabs: built-in, all, and the user's formulas.
class CLibraryTabsDlg : public CFormulaDialog {
public:
    enum { c_tabs = 1015, c_systemTree, c_allTree, c_userTree };
    static constexpr int c_allTab = 1;

protected:
    CLibraryTabsDlg(UINT id, CFormulaCore& core, CWnd* parent) : CFormulaDialog(id, parent), m_core(core) {}

    void BuildTrees(DWORD moreFlags = 0);  // FormulaViewFlag
    CFormulaTreeCtrl& GetCurrentTree() { return m_trees[m_current]; }
    void ShowTree(int tab);
    virtual void ShowNode(const CRootInfo& node) = 0;
    DECLARE_MESSAGE_MAP()

    CFormulaCore& m_core;
    std::array<CFormulaTreeCtrl, 3> m_trees;

private:
    void ShowCurrentTree(NMHDR* = nullptr, LRESULT* = nullptr);
    // Asks the current tree, whichever tree sent the notice.
    void OnSelectionChanged(NMHDR*, LRESULT*) { ShowNode(GetCurrentTree().GetSelectedNode()); }

    CTabCtrl m_tabs;
    int m_current = c_allTab;
};
