#pragma once

#include "platform/mfc/Docking.h"
#include "platform/mfc/View.h"
#include "platform/mfc/Wnd.h"

// Styles of frames.
inline constexpr DWORD FWS_ADDTOTITLE = 0x8000, FWS_PREFIXTITLE = 0x4000, FWS_SNAPTOBARS = 0x2000;

// A top-level window around a view, with a menu.
class CFrameWnd : public CWnd {
    DECLARE_DYNCREATE(CFrameWnd)

public:
    ~CFrameWnd() override;

    using CWnd::Create;
    virtual BOOL Create(LPCSTR className, LPCSTR text, DWORD style = WS_OVERLAPPEDWINDOW,
                        const RECT& rect = RECT{0, 0, 0, 0}, CWnd* parent = nullptr, const MenuEntry* menu = nullptr,
                        DWORD exStyle = 0, CCreateContext* context = nullptr);
    // With the menu that has this number in the module that calls.
    virtual BOOL LoadFrame(UINT id, DWORD style = WS_OVERLAPPEDWINDOW | FWS_ADDTOTITLE, CWnd* parent = nullptr,
                           CCreateContext* context = nullptr);

    virtual CFrameWnd* GetActiveFrame() { return this; }  // of an MDI frame: the active page
    CView* GetActiveView() const { return m_pViewActive; }
    void SetActiveView(CView* view, BOOL notify = TRUE);
    virtual void ActivateFrame(int showCommand = -1);
    virtual void RecalcLayout(BOOL notify = TRUE);
    virtual void OnUpdateFrameTitle(BOOL addToTitle);
    void SetTitle(LPCSTR title) { m_strTitle = title; }
    CString GetTitle() const { return m_strTitle; }

    BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* info) override;

protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    void PostNcDestroy() override { delete this; }
    virtual BOOL OnCreateClient(CREATESTRUCT* create, CCreateContext* context);
    afx_msg int OnCreate(CREATESTRUCT* create);
    afx_msg void OnDestroy();
    afx_msg void OnClose();
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnSetFocus(CWnd* old);
    afx_msg void OnActivate(UINT state, CWnd* other, BOOL minimized);
    afx_msg BOOL OnEraseBkgnd(CDC* dc);
    afx_msg void OnInitMenuPopup(CMenu* menu, UINT index, BOOL system);
    DECLARE_MESSAGE_MAP()

    CView* m_pViewActive = nullptr;
    CString m_strTitle;
};

// A frame with docking panes around its client area.
class CFrameWndEx : public CFrameWnd {
    DECLARE_DYNCREATE(CFrameWndEx)

public:
    CFrameWndEx() : m_dockManager(*this) {}

    CDockingManager* GetDockingManager() { return &m_dockManager; }

    BOOL EnableDocking(DWORD sides) { return m_dockManager.EnableDocking(sides); }
    void DockPane(CBasePane* pane, UINT barId = 0, const RECT* rect = nullptr) {
        (void)barId, m_dockManager.DockPane(pane, rect);
    }
    void ShowPane(CBasePane* pane, BOOL show, BOOL delay, BOOL activate) { pane->ShowPane(show, delay, activate); }
    CBasePane* GetPane(UINT id) { return m_dockManager.FindPaneByID(id); }
    void RemovePaneFromDockManager(CBasePane* pane, BOOL destroy, BOOL adjustLayout, BOOL autoHide = FALSE,
                                   CBasePane* replacement = nullptr);
    void RecalcLayout(BOOL notify = TRUE) override;

protected:
    CDockingManager m_dockManager;
};

class CMDIChildWndEx;

// The main window of a program with pages: MDI children in its client area, docking panes around it.
class CMDIFrameWndEx : public CFrameWndEx {
    DECLARE_DYNCREATE(CMDIFrameWndEx)

public:
    HWND m_hWndMDIClient = nullptr;

    CFrameWnd* GetActiveFrame() override;
    CMDIChildWndEx* MDIGetActive(BOOL* maximized = nullptr) const;
    void MDIActivate(CWnd* child) { ::SendMessage(m_hWndMDIClient, WM_MDIACTIVATE, WPARAM(child->m_hWnd), 0); }
    void MDIMaximize(CWnd* child) { ::SendMessage(m_hWndMDIClient, WM_MDIMAXIMIZE, WPARAM(child->m_hWnd), 0); }
    void MDIRestore(CWnd* child) { ::SendMessage(m_hWndMDIClient, WM_MDIRESTORE, WPARAM(child->m_hWnd), 0); }
    void MDINext() { ::SendMessage(m_hWndMDIClient, WM_MDINEXT, 0, 0); }

    // A strip with a tab for each page.
    void EnableMDITabs(BOOL enable = TRUE);
    // Whether a docking pane may become a page of the MDI client.
    BOOL m_bCanConvertControlBarToMDIChild = FALSE;
    virtual BOOL CanConvertControlBarToMDIChild() { return m_bCanConvertControlBarToMDIChild; }
    // Moves the pane with its contents into a page of its own, and back to where it was docked.
    virtual CMDIChildWndEx* ControlBarToTabbedDocument(CDockablePane* pane);
    virtual BOOL TabbedDocumentToControlBar(CMDIChildWndEx* page);

    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* info) override;

protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    BOOL OnCreateClient(CREATESTRUCT* create, CCreateContext* context) override;
    LRESULT DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    BOOL CreateClient(CREATESTRUCT* create, CMenu* windowMenu);
    DECLARE_MESSAGE_MAP()
};

// One page of the main window.
class CMDIChildWndEx : public CFrameWnd {
    DECLARE_DYNCREATE(CMDIChildWndEx)

public:
    using CFrameWnd::Create;
    virtual BOOL Create(LPCSTR className, LPCSTR text, DWORD style = WS_CHILD | WS_VISIBLE | WS_OVERLAPPEDWINDOW,
                        const RECT& rect = RECT{0, 0, 0, 0}, CMDIFrameWndEx* parent = nullptr,
                        CCreateContext* context = nullptr);
    BOOL DestroyWindow() override;

    CMDIFrameWndEx* GetMDIFrame() const;
    void MDIActivate() { GetMDIFrame()->MDIActivate(this); }
    void MDIMaximize() { GetMDIFrame()->MDIMaximize(this); }
    void MDIRestore() { GetMDIFrame()->MDIRestore(this); }
    void ActivateFrame(int showCommand = -1) override;
    virtual void OnUpdateFrameMenu(BOOL, CWnd*, HMENU) {}

    // The pane that was made a page, null for an ordinary one.
    CDockablePane* GetTabbedPane() const { return m_pTabbedControlBar; }
    BOOL IsTabbedPane() const { return m_pTabbedControlBar != nullptr; }

protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    LRESULT DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    afx_msg void OnMDIActivate(BOOL activate, CWnd* activated, CWnd* deactivated);
    afx_msg int OnMouseActivate(CWnd* desktop, UINT hitTest, UINT message);
    afx_msg void OnSize(UINT type, int cx, int cy);
    DECLARE_MESSAGE_MAP()

private:
    friend class CMDIFrameWndEx;

    CDockablePane* m_pTabbedControlBar = nullptr;
};
