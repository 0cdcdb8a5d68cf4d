#pragma once

#include <list>
#include <memory>
#include <optional>
#include <vector>

#include "helpers/window/PlainDialog.h"
#include "tools/core/Services.h"
#include "tools/history/DownLoadItem.h"

// Downloads the history of stocks to disk, some at a time. It is only ever hidden, and a run goes on meanwhile.
class CQXDownloadData : public CPlainDialog {
public:
    enum {
        IDD = 10087,
        c_addId = 10037,
        c_daysId = 10046,
        c_removeId = 10071,
        c_progressId = 10084,
        c_kindsId = 10088,
        c_hideId,
        c_listId,
        c_allId,
        c_automaticId,
        c_recentId,
        c_startId,
        c_cancelId,
        c_statusId,
        c_noteId,
    };

    CQXDownloadData() : CPlainDialog(IDD) {}

    void Show(CWnd* owner, int showCommand);
    bool IsDownloading() const { return m_isDownloading; }

private:
    struct Row {
        common::CodeID code;
        CString name, result;
        int failures = 0;
    };
    using Kinds = std::vector<const HistoryKind*>;

    void Fill() override;
    void RefreshCodeList();
    void AddStocks(const tools::Securities& securities);
    void UpdateMarketStatus();
    void EnableInputs();

    Kinds CheckedKinds() const;
    std::optional<int> ChosenDays();  // 0: automatic; nothing, and the user is told, for a wrong input
    void FillTaskQueue();
    void ShowTaskStatus(const CDownLoadItem& task);
    void StopRun();
    void FinishDownload();

    void OnOK() override {}
    void OnCancel() override;
    afx_msg void OnStart();
    afx_msg void OnHide() { ShowWindow(SW_HIDE); }
    afx_msg void OnAdd();
    afx_msg void OnRemove();
    afx_msg void OnAll();
    afx_msg void OnDaysTyped();
    afx_msg void OnTimer(UINT_PTR timer);
    afx_msg void OnDestroy();
    afx_msg LRESULT OnTaskEnded(WPARAM, LPARAM);
    afx_msg void OnGetDispInfo(NMHDR* header, LRESULT* result);
    DECLARE_MESSAGE_MAP()

    CTreeCtrl m_kindTree;
    CListCtrl m_list;
    CProgressCtrl m_progress;
    CString m_marketStatus;

    std::vector<Row> m_rows;
    Kinds m_kinds;
    int m_days = 0;
    std::list<std::shared_ptr<CDownLoadItem>> m_tasks;  // under way, in the order of their rows
    int m_nextRow = 0;
    size_t m_nextKind = 0;
    bool m_isDownloading = false;
};
