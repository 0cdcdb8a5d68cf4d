#pragma once

#include "app/PanelHost.h"
#include "platform/mfc/MdiFrame.h"

inline constexpr UINT WM_PAGE_CLOSING = WM_USER + 1;  // to the main frame: wParam is the page

// A panel as a page of the main window.
class CChildFrame : public CMDIChildWndEx, public CPanelHost {
    DECLARE_DYNCREATE(CChildFrame)

public:
    explicit CChildFrame(CValtriView* view = nullptr) : CPanelHost(view) {}

    BOOL ShowFrame(int showCommand);
    void ActivateFrame(int showCommand = -1) override;
    void OnUpdateFrameMenu(BOOL, CWnd*, HMENU) override {}
    void RecalcLayout(BOOL notify = TRUE) override;

protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    afx_msg int OnCreate(CREATESTRUCT* create);
    afx_msg void OnClose();
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnChar(UINT key, UINT repeat, UINT flags);
    DECLARE_MESSAGE_MAP()
};
