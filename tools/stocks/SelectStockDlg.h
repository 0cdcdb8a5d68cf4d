#pragma once

#include <map>
#include <set>

#include "helpers/window/PlainDialog.h"
#include "tools/core/RowList.h"
#include "tools/stocks/TypedSearch.h"

// Lets the user collect securities from the code tables, the blocks and his own groups, or by typing a code, a name or
// its initials.
class CSelectStockDlg : public CPlainDialog {
public:
    enum { IDD = 1008, c_treeId = 101, c_membersId, c_chosenId, c_inputId, c_addId, c_removeId, c_removeAllId };

    static tools::Securities Run(CWnd* parent);  // in the order chosen; none when cancelled

private:
    using Members = std::function<tools::Securities()>;

    explicit CSelectStockDlg(CWnd* parent) : CPlainDialog(IDD, parent) {}

    void Fill() override;
    void ShowMembers(tools::Securities members);
    void AddBranch(const CString& name, HTREEITEM parent, Members members);
    tools::Securities Selected() const;  // of the members
    void Choose(const tools::Securities& securities);
    bool ChooseTyped();

    void OnOK() override;
    void OnCancel() override;
    afx_msg void OnBranchChanged(NMHDR*, LRESULT*);
    afx_msg void OnTyped();
    afx_msg void OnMemberMarked(NMHDR* header, LRESULT*);
    afx_msg void OnMemberDoubleClick(NMHDR*, LRESULT*) { Choose(Selected()); }
    afx_msg void OnChosenDoubleClick(NMHDR*, LRESULT*) { OnRemove(); }
    afx_msg void OnAdd();
    afx_msg void OnRemove();
    afx_msg void OnRemoveAll();
    DECLARE_MESSAGE_MAP()

    CTreeCtrl m_tree;
    CRowList m_memberList, m_chosenList;
    std::map<HTREEITEM, Members> m_branches;
    CTypedSearch m_search;
    tools::Securities m_members, m_chosen;
    std::set<common::CodeID> m_removed;  // from the chosen ones, and not marked since
};
