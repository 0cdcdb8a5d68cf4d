#pragma once

#include <memory>
#include <set>

#include "helpers/window/PlainDialog.h"
#include "tools/core/RowList.h"
#include "tools/warnings/WarningWatcher.h"

// The warnings above, their alerts below. They are watched as long as this window exists, shown or not.
class CWarningWnd : public CPlainDialog {
public:
    enum { IDD = 7121, c_warningsId = 101, c_alertsId, c_addId, c_changeId, c_deleteId, c_startId, c_stopId };

    CWarningWnd() : CPlainDialog(IDD) {}
    ~CWarningWnd() override { DestroyWindow(); }

    void Watch(CWnd* owner);  // what is stored now, without showing anything
    void AddWarning(const tools::Securities& securities, CWnd* parent);

private:
    void Fill() override;
    void ShowLists();
    void Changed();
    void TakeEdited(const CString& name);
    void Select(const CString& name);
    std::set<warnings::Key> SelectedWarnings() const;

    void OpenSelected(const CRowList& list);

    void OnOK() override;
    void OnCancel() override { ShowWindow(SW_HIDE); }
    afx_msg LRESULT OnFigures(WPARAM, LPARAM);
    afx_msg void OnTimer(UINT_PTR);
    afx_msg void OnShowWindow(BOOL show, UINT status);
    afx_msg void OnAdd() { AddWarning({}, this); }
    afx_msg void OnChange();
    afx_msg void OnDelete();
    afx_msg void OnStartOrStop(UINT id);
    afx_msg void OnDoubleClick(UINT id, NMHDR*, LRESULT*);
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

    std::shared_ptr<CWarningWatcher> m_watcher;
    CRowList m_warningList, m_alertList;
    warnings::Items m_items;                // the rows of the one
    std::vector<warnings::Alert> m_alerts;  // and of the other
    int m_renewals = 0;                     // of the names, when the lists were last shown
};
