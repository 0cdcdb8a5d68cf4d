#pragma once

#include "reports/dialogs/ColumnList.h"
#include "reports/dialogs/DialogParts.h"

class IQxReportColProp;

// Edits the column sets of one kind of report.
class CQuoteColumnSetting : public CPlainDialog {
public:
    CQuoteColumnSetting(const CString& kind, const CString& set, CWnd* parent);
    INT_PTR DoModal() override { return m_settings ? CPlainDialog::DoModal() : IDCANCEL; }

    // For the caller, after OK and Cancel alike.
    bool m_bSaved = false;  // the stored sets have changed
    CString m_strCurSet;

protected:
    void DoDataExchange(CDataExchange* dx) override;
    void Fill() override;
    void OnOK() override;
    void OnCancel() override;
    afx_msg void OnCategoryChanged();
    afx_msg void OnSetChanged();
    afx_msg void OnAdd();
    afx_msg void OnAddAll();
    afx_msg void OnRemove();
    afx_msg void OnRemoveByDoubleClick(NMHDR*, LRESULT*) { OnRemove(); }
    afx_msg void OnRemoveAll();
    afx_msg void OnMoveUp() { MoveSelected(-1); }
    afx_msg void OnMoveDown() { MoveSelected(1); }
    afx_msg void OnSave() { SaveColumnSet(); }
    afx_msg void OnNewSet();
    afx_msg void OnDeleteSet();
    DECLARE_MESSAGE_MAP()

private:
    int FindSet(const CString& name) const;  // -1: none
    bool LeaveSet();                         // false: its changes could not be saved
    void LoadSet(int index);
    bool SaveColumnSet();
    int AddColumnToList(int id);
    void MoveSelected(int step);
    void ShowColumns(int selected);
    void ShowChange(int selected);
    bool Confirm(const CString& question);

    IQxReportColProp* m_settings;
    CString m_strKind;
    CColumnList m_columns;
    bool m_bModified = false;
    CComboBox m_categories, m_sets;
    CListBox m_available;
    CListCtrl m_list;
};

// Asks for the name of a new set.
class CQuoteNewTabGroupDlg : public CPlainDialog {
public:
    explicit CQuoteNewTabGroupDlg(CWnd* parent);

    CString m_strName;

protected:
    void OnOK() override;
};
