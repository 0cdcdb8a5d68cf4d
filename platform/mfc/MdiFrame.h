#pragma once

#include "platform/mfc/Frame.h"

class CMDIChildWndEx;

// The main window of a program with pages: MDI children in its client area, docking panes around it. Its menu is kept
// for a menu bar of the class library; none is shown without one.
class CMDIFrameWndEx : public CFrameWndEx {
    DECLARE_DYNCREATE(CMDIFrameWndEx)

public:
    CMDIFrameWndEx() = default;
    ~CMDIFrameWndEx() override;

    HWND m_hWndMDIClient = nullptr;
    HMENU m_hMenuDefault = nullptr;

    BOOL LoadFrame(UINT id, DWORD style = WS_OVERLAPPEDWINDOW | FWS_ADDTOTITLE, CWnd* parent = nullptr,
                   CCreateContext* context = nullptr) override;

    CFrameWnd* GetActiveFrame() override;
    CMDIChildWndEx* MDIGetActive(BOOL* maximized = nullptr) const;
    void MDIActivate(CWnd* page) { SendToClient(WM_MDIACTIVATE, page); }
    void MDIMaximize(CWnd* page) { SendToClient(WM_MDIMAXIMIZE, page); }
    void MDIRestore(CWnd* page) { SendToClient(WM_MDIRESTORE, page); }
    void MDINext() { SendToClient(WM_MDINEXT, nullptr); }

    // Whether panes may become pages of the MDI client.
    BOOL m_bCanConvertControlBarToMDIChild = FALSE;
    virtual BOOL CanConvertControlBarToMDIChild() { return m_bCanConvertControlBarToMDIChild; }
    // Moves the pane with its contents into a page of its own, and back to the place where it was docked.
    virtual CMDIChildWndEx* ControlBarToTabbedDocument(CDockablePane* pane);
    virtual BOOL TabbedDocumentToControlBar(CMDIChildWndEx* page);

    BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* info) override;

protected:
    afx_msg void OnSetFocus(CWnd* old);
    DECLARE_MESSAGE_MAP()
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    BOOL OnCreateClient(CREATESTRUCT* create, CCreateContext* context) override;

private:
    void SendToClient(UINT message, CWnd* page) {
        ::SendMessage(m_hWndMDIClient, message, reinterpret_cast<WPARAM>(page ? page->m_hWnd : nullptr), 0);
    }
};

// One page of the main window.
class CMDIChildWndEx : public CFrameWnd {
    DECLARE_DYNCREATE(CMDIChildWndEx)

public:
    using CFrameWnd::Create;
    virtual BOOL Create(LPCSTR className, LPCSTR text, DWORD style = WS_CHILD | WS_VISIBLE | WS_OVERLAPPEDWINDOW,
                        const RECT& rect = RECT{}, CMDIFrameWndEx* parent = nullptr, CCreateContext* context = nullptr);

    CMDIFrameWndEx* GetMDIFrame() const;
    void MDIActivate() { GetMDIFrame()->MDIActivate(this); }
    void MDIMaximize() { GetMDIFrame()->MDIMaximize(this); }
    void MDIRestore() { GetMDIFrame()->MDIRestore(this); }
    void ActivateFrame(int showCommand = -1) override;
    void RecalcLayout(BOOL notify = TRUE) override;
    // The page became the active one or left: a place to change the frame's menu.
    virtual void OnUpdateFrameMenu(BOOL activate, CWnd* activated, HMENU menu) {
        (void)activate, (void)activated, (void)menu;
    }

    CDockablePane* GetTabbedPane() const { return m_pTabbedControlBar; }  // the pane that was made a page
    BOOL IsTabbedPane() const { return m_pTabbedControlBar != nullptr; }

protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    afx_msg void OnMDIActivate(BOOL activate, CWnd* activated, CWnd* deactivated);
    afx_msg int OnMouseActivate(CWnd* top, UINT hitTest, UINT message);
    afx_msg void OnShowWindow(BOOL show, UINT status);
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    friend class CMDIFrameWndEx;

    CDockablePane* m_pTabbedControlBar = nullptr;
};
