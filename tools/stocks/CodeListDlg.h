#pragma once

#include "helpers/window/PlainDialog.h"
#include "tools/core/RowList.h"

// Securities that have to do with another one. A double click opens one and ends the dialog.
class CCodeListDlg : public CPlainDialog {
public:
    enum { IDD = 7104, c_listId = 101 };

    static void ShowBlocksOf(const common::CodeID& code, CWnd* parent);
    static void ShowIndustryOf(const common::CodeID& code, CWnd* parent);  // the block, then its members

private:
    static void Run(const CString& caption, const std::vector<common::CodeID>& codes, CWnd* parent);
    explicit CCodeListDlg(CWnd* parent) : CPlainDialog(IDD, parent) {}

    void Fill() override;
    void OnOK() override;
    afx_msg void OnDoubleClick(NMHDR*, LRESULT*) { OnOK(); }
    DECLARE_MESSAGE_MAP()

    CString m_caption;
    tools::Securities m_securities;
    common::CodeID m_chosen;
    CRowList m_list;
};
