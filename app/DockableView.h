#pragma once

#include "app/PanelHost.h"
#include "platform/mfc/DockablePane.h"

// A panel as a docking pane of the main window.
class CDockableView : public CDockablePane, public CPanelHost {
    DECLARE_DYNAMIC(CDockableView)

public:
    CDockableView(const CString& panel, CValtriView* view) : CPanelHost(view), m_panel(panel) {}

    CString GetLayoutName() const override { return m_panel; }
    void AdjustLayout() override;
    CTabbedPane* CreateTabbedPane() override;

protected:
    void PostNcDestroy() override { delete this; }
    afx_msg int OnCreate(CREATESTRUCT* create);
    afx_msg void OnSetFocus(CWnd* old);
    afx_msg void OnContextMenu(CWnd*, CPoint) {}  // panes have no menu of their own
    DECLARE_MESSAGE_MAP()

private:
    const CString m_panel;
};
