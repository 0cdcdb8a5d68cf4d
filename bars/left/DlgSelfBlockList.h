#pragma once

#include "bars/toolbar/DlgToolBar.h"
#include "marketdata/ISelfBlockManager.h"

// The user's groups as buttons; a click makes the report beside it show that group.
class CDlgSelfBlockList : public CDialog, private COnEnvent, private ISelfBlockCallBacker {
public:
    ~CDlgSelfBlockList() override;
    BOOL Create(CWnd* parent) { return CDialog::Create(CDlgToolBar::IDD, parent); }
    void RebuildList();
    void ShowChosen(const CString& group);  // that the page shows now, whoever has chosen it

    bool m_scalesWithFont = false;

private:
    double Scale() const;
    void AddButton(CDlgToolBar& strip, CToolBarButton record, UINT format);
    void FillStrips(const std::vector<std::string>& groups);
    void LayoutBars();
    void MarkChosen();
    void SwitchReport(const CString& group);

    void OnButtonEvent(ButtonInfo* button, int index) override;
    void onSelfBlockChanged() override;

    BOOL OnInitDialog() override;
    void OnOK() override {}
    void OnCancel() override {}
    afx_msg void OnSize(UINT, int, int) { LayoutBars(); }
    afx_msg void OnShowWindow(BOOL show, UINT status);
    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    afx_msg void OnTimer(UINT_PTR id);
    afx_msg LRESULT OnGroupsChanged(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

    CDlgToolBar m_list, m_manager;
    HWND m_handle = nullptr;  // for the data center's threads
    bool m_isExpanded = true;
    CString m_currentGroup;  // empty: the first one
};
