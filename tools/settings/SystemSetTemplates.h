/*
 * Declares a property page that edits copies of two template lists and keeps a changed mark for
 * each until it has been written.
 */
#pragma once

#include "tools/core/RowList.h"
#include "tools/settings/SettingsPage.h"
#include "tools/settings/Templates.h"

// The templates of both charts. Only the user's own can be changed.
class CSystemSetTemplates : public CSettingsPage {
public:
    enum { IDD = 7112, c_chartId = 101, c_listId, c_renameId, c_deleteId, c_upId, c_downId };

    explicit CSystemSetTemplates(IQxKLineTab& settings) : CSettingsPage(IDD), m_settings(settings) {}

private:
    struct Chart {
        int kind;
        templates::List list = {};
        // Name of the template in use; OnRename keeps it in step with the list.
        CString inUse = {};
        // Set by Changed, cleared when Apply has written the list.
        bool isChanged = false;
    };

    void Fill() override;
    bool Apply() override;
    Chart& Shown();
    bool IsOwn(int row);
    void ShowList(int selected);
    void Changed(int selected);

    afx_msg void OnChartChanged() { ShowList(0); }
    afx_msg void OnSelection(NMHDR*, LRESULT*);
    afx_msg void OnRename();
    afx_msg void OnDelete();
    afx_msg void OnReorder(UINT id);
    DECLARE_MESSAGE_MAP()

    IQxKLineTab& m_settings;
    // Shown indexes this by combo entry: entry 0 is kind 2, entry 1 is kind 1.
    Chart m_charts[2] = {{2}, {1}};  // in the order of the combo box
    CRowList m_list;
};
