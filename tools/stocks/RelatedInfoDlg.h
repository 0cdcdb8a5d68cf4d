#pragma once

#include "helpers/window/PlainDialog.h"
#include "tools/core/RowList.h"
#include "tools/pages/HtmlDialogs.h"

struct RelatedItem {
    CString kind, date, title;
    CString address;  // empty unless it is one of the web
};

// False when the reply is none of the news service, or a refusal.
bool ReadRelatedItems(const CString& reply, const CString& kind, std::vector<RelatedItem>& out);

// News, announcements and reports of one security, newest first; below them the page of the chosen one.
class CRelatedInfoDlg : public CPlainDialog {
public:
    enum { IDD = 7105, c_listId = 101, c_stateId, c_pageId };

    static void Run(const common::CodeProperty& security, CWnd* parent);

private:
    CRelatedInfoDlg(const common::CodeProperty& security, CWnd* parent)
        : CPlainDialog(IDD, parent), m_security(security) {}

    void Fill() override;
    void Request(int type, const CString& kind);
    void ShowItems();
    void ShowPage(const CString& address);

    void OnOK() override {}
    afx_msg void OnItemChanged(NMHDR*, LRESULT*);
    DECLARE_MESSAGE_MAP()

    const common::CodeProperty m_security;
    std::vector<RelatedItem> m_items;
    int m_pending = 0;
    CString m_missing, m_shown;
    CRowList m_list;
    CShowHtmlDlg m_page;
};
