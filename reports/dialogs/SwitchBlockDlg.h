#pragma once

#include <functional>

#include "marketdata/ISelfBlockManager.h"
#include "reports/dialogs/DialogParts.h"

// Lets the user choose one of his groups, make a new one or delete one. Follows changes made elsewhere.
class CSwitchBlockDlg : public CPlainDialog, private ISelfBlockCallBacker {
public:
    explicit CSwitchBlockDlg(CWnd* parent);
    const CString& GetChosen() const { return m_chosen; }  // empty: none

protected:
    void DoDataExchange(CDataExchange* dx) override;
    void Fill() override;
    void OnOK() override;
    afx_msg void OnNewGroup();
    afx_msg void OnDeleteGroup();
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    void onSelfBlockChanged() override;
    CString SelectedGroup() const;
    void FillList(const CString& selected);
    void Change(const std::function<common::Result()>& ask, const std::function<void(const common::Result&)>& show);
    void SelectFirst();

    CListCtrl m_list;
    CString m_chosen;
};

// Asks for the name of a new group.
class CInputNewBlockNameDlg : public CPlainDialog {
public:
    explicit CInputNewBlockNameDlg(CWnd* parent);
    const CString& GetName() const { return m_name; }

protected:
    void DoDataExchange(CDataExchange* dx) override;
    void OnOK() override;
    afx_msg void OnNameChanged();
    DECLARE_MESSAGE_MAP()

private:
    CEdit m_edit;
    CString m_name;
};
