#pragma once

#include "platform/mfc/Docking.h"
#include "platform/mfc/View.h"
#include "platform/mfc/Wnd.h"

inline constexpr DWORD FWS_ADDTOTITLE = 0x8000;

// A window around a view. It deletes itself with its window.
class CFrameWnd : public CWnd {
    DECLARE_DYNCREATE(CFrameWnd)

public:
    using CWnd::Create;
    // An empty rectangle: the system chooses.
    virtual BOOL Create(LPCSTR className, LPCSTR text, DWORD style = WS_OVERLAPPEDWINDOW, const RECT& rect = RECT{},
                        CWnd* parent = nullptr, HMENU menu = nullptr, DWORD exStyle = 0,
                        CCreateContext* context = nullptr);
    // With the program's menu of this number.
    virtual BOOL LoadFrame(UINT id, DWORD style = WS_OVERLAPPEDWINDOW | FWS_ADDTOTITLE, CWnd* parent = nullptr,
                           CCreateContext* context = nullptr);

    virtual CFrameWnd* GetActiveFrame() { return this; }  // of an MDI frame: its active page
    CView* GetActiveView() const { return m_pViewActive; }
    void SetActiveView(CView* view, BOOL notify = TRUE);
    virtual void ActivateFrame(int showCommand = -1);
    virtual void RecalcLayout(BOOL notify = TRUE);

    // Commands go to the active view, the frame and the application object.
    BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* info) override;

protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    void PostNcDestroy() override { delete this; }
    virtual BOOL OnCreateClient(CREATESTRUCT* create, CCreateContext* context);

    afx_msg int OnCreate(CREATESTRUCT* create);
    afx_msg void OnClose();
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnSetFocus(CWnd* old);
    afx_msg void OnActivate(UINT state, CWnd* other, BOOL minimized);
    afx_msg BOOL OnEraseBkgnd(CDC* dc);
    afx_msg void OnInitMenuPopup(CMenu* menu, UINT index, BOOL system);
    DECLARE_MESSAGE_MAP()

    CView* m_pViewActive = nullptr;

private:
    HWND m_focusBefore = nullptr;  // what had the focus when another window became active
};

// A frame with docking panes around its client area.
class CFrameWndEx : public CFrameWnd {
    DECLARE_DYNCREATE(CFrameWndEx)

public:
    CFrameWndEx() : m_dockManager(*this) {}

    CDockingManager* GetDockingManager() { return &m_dockManager; }

    BOOL EnableDocking(DWORD sides) { return m_dockManager.EnableDocking(sides); }
    void DockPane(CDockablePane* pane, UINT = 0, const RECT* rect = nullptr) { m_dockManager.DockPane(pane, rect); }
    void ShowPane(CBasePane* pane, BOOL show, BOOL delay, BOOL activate) { pane->ShowPane(show, delay, activate); }
    CDockablePane* GetPane(UINT id) { return m_dockManager.FindPaneByID(id); }
    void RemovePaneFromDockManager(CDockablePane* pane, BOOL destroy, BOOL adjustLayout, BOOL = FALSE,
                                   CDockablePane* = nullptr) {
        m_dockManager.RemovePane(pane, destroy, adjustLayout);
    }
    void AdjustDockingLayout() { m_dockManager.AdjustDockingLayout(); }
    void RecalcLayout(BOOL notify = TRUE) override;

protected:
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

    CDockingManager m_dockManager;
};
