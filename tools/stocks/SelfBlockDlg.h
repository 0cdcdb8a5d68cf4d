#pragma once

#include <set>

#include "helpers/window/PlainDialog.h"
#include "tools/core/RowList.h"

// Asks into which of the user's groups some securities go. For a single one the ticks show where it is, and taking a
// tick away removes it there.
class CSelfBlockDlg : public CPlainDialog {
public:
    enum { IDD = 7101, c_groupsId = 101, c_newId, c_subjectId };

    static bool Run(const tools::Securities& securities, CWnd* parent);  // true: confirmed

private:
    CSelfBlockDlg(const tools::Securities& securities, CWnd* parent)
        : CPlainDialog(IDD, parent), m_securities(securities) {}

    void Fill() override;
    void ShowGroups(const std::set<CString>& ticked);
    std::set<CString> Ticked() const;

    void OnOK() override;
    afx_msg void OnNew();
    DECLARE_MESSAGE_MAP()

    const tools::Securities m_securities;
    CRowList m_list;
    std::vector<CString> m_groups;
    std::set<CString> m_tickedAtFirst;
};
