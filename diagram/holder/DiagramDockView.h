#pragma once

#include "diagram/holder/DiagramViewBase.h"

class CDiagramDockView;

// The small tool bar above a docked page.
class CQuoteWorkspaceToolBar : public CMFCToolBar {
public:
    void AdjustLayout() override;
    // The buttons belong to the docked view, not to the frame.
    void OnUpdateCmdUI(CFrameWnd*, BOOL disableIfNoHandler) override {
        CMFCToolBar::OnUpdateCmdUI(nullptr, disableIfNoHandler);
    }
};

// A page docked beside the main window. Docked views of one activation group follow each other's security.
class CDiagramDockView : public CDiagramViewBase {
public:
    BOOL CreateView(CQXBizDialog* host, UINT id, const CString& layout, const common::CodeID& code) override;
    void InitView() override;
    void SetStockList(const CCodePropertyArray& list) override;
    void LoadStockList(const common::CodeProperty& stock, BOOL reload) override;
    common::CodeProperty SelectStockAt(int index) override;
    BOOL SetCurStockIndex(int index, BOOL request) override;
    BOOL SetCurStock(const common::CodeProperty& stock, BOOL request) override;
    void OnLinkageMsg(CLinkageParam* event) override;

    void ArrangeDockView();

protected:
    CRect PageRect() override;  // below the tool bar

private:
    void CreateToolBar(UINT id);
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnKeyDown(UINT key, UINT repeat, UINT flags);
    afx_msg void OnSysKeyDown(UINT key, UINT repeat, UINT flags);
    afx_msg BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    afx_msg void OnGroupChosen();
    DECLARE_MESSAGE_MAP()

    CQuoteWorkspaceToolBar m_toolBar;
    CString m_panel;  // under which the group is kept
};
