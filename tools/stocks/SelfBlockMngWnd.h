#pragma once

#include <atomic>

#include "helpers/window/PlainDialog.h"
#include "marketdata/ISelfBlockManager.h"
#include "tools/core/RowList.h"

// The manager of the user's groups. It does not block, and follows changes made elsewhere.
class CSelfBlockMngWnd : public CPlainDialog, private ISelfBlockCallBacker {
public:
    enum {
        IDD = 7103,
        c_groupsId = 101,
        c_stocksId,
        c_newId,
        c_deleteId,
        c_addId,
        c_removeId,
        c_topId,
        c_upId,
        c_downId,
        c_importId,
        c_exportId
    };

    CSelfBlockMngWnd() : CPlainDialog(IDD) {}
    ~CSelfBlockMngWnd() override { DestroyWindow(); }

    void Show(CWnd* owner);

private:
    void Fill() override;
    void Refresh();
    void ShowStocks(const tools::Securities& selected);
    tools::Securities SelectedStocks() const;
    void onSelfBlockChanged() override;

    void OnOK() override {}
    void OnCancel() override { ShowWindow(SW_HIDE); }
    afx_msg LRESULT OnGroupsChanged(WPARAM, LPARAM);
    afx_msg void OnGroupSelected(NMHDR*, LRESULT*);
    afx_msg void OnStockDoubleClick(NMHDR*, LRESULT*);
    afx_msg void OnNew();
    afx_msg void OnDelete();
    afx_msg void OnAdd();
    afx_msg void OnRemove();
    afx_msg void OnReorder(UINT id);
    afx_msg void OnImport();
    afx_msg void OnExport();
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

    CRowList m_groupList, m_stockList;
    std::vector<CString> m_groups;
    CString m_group;
    tools::Securities m_stocks;
    HWND m_listening = nullptr;  // for the store's thread
    std::atomic<bool> m_isStale{false};
};
