/*
 * Fills three trees with different views of one library and shows the tree whose tab is chosen.
 * Tab number, index in m_trees and control id run in parallel: tab i belongs to m_trees[i], whose
 * control is c_systemTree + i. A change of tab or selection ends in ShowNode, where the derived
 * dialog reacts to the node.
 */
#include "formula/dialogs/LibraryTabs.h"

#include "formula/dialogs/Texts.h"
#include "formula/service/FormulaCore.h"
#include "helpers/text/StringTableRef.h"

BEGIN_MESSAGE_MAP(CLibraryTabsDlg, CFormulaDialog)
ON_NOTIFY(TCN_SELCHANGE, c_tabs, ShowCurrentTree)
ON_NOTIFY(TVN_SELCHANGED, c_systemTree, OnSelectionChanged)
ON_NOTIFY(TVN_SELCHANGED, c_allTree, OnSelectionChanged)
ON_NOTIFY(TVN_SELCHANGED, c_userTree, OnSelectionChanged)
END_MESSAGE_MAP()

void CLibraryTabsDlg::BuildTrees(DWORD moreFlags) {
    // The flag that tab i leaves out of VIEW_LIBRARY: tab 0 shows no user formulas, tab 2 no
    // built-in ones.
    constexpr DWORD c_hidden[] = {VIEW_USER, VIEW_GROUPS, VIEW_SYSTEM};
    m_tabs.SubclassDlgItem(c_tabs, this);
    for (int i = 0; i < 3; ++i) {
        m_tabs.InsertItem(i, QuoteText(c_firstLibraryText + i));
        m_trees[i].SubclassDlgItem(c_systemTree + i, this);
    }
    for (int i = 0; i < 3; ++i)
        m_trees[i].Rebuild(m_core.GetIndexTypes(), m_core.GetStore(), (VIEW_LIBRARY & ~c_hidden[i]) | moreFlags);
    m_tabs.SetCurSel(m_current);
    // SetCurSel sends no TCN_SELCHANGE, so the tree has to be switched by hand.
    ShowCurrentTree();
}

void CLibraryTabsDlg::ShowTree(int tab) {
    m_tabs.SetCurSel(tab);
    ShowCurrentTree();
}

void CLibraryTabsDlg::ShowCurrentTree(NMHDR*, LRESULT*) {
    m_current = std::max(m_tabs.GetCurSel(), 0);
    for (int i = 0; i < 3; ++i)
        ShowItems({c_systemTree + i}, i == m_current);
    ShowNode(GetCurrentTree().GetSelectedNode());
}
