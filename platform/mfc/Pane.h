#pragma once

#include "platform/mfc/Wnd.h"

// Styles of bars and panes: where they stand, what the user may do with them. The sides are window styles.
inline constexpr DWORD CBRS_ALIGN_LEFT = 0x1000, CBRS_ALIGN_TOP = 0x2000, CBRS_ALIGN_RIGHT = 0x4000,
                       CBRS_ALIGN_BOTTOM = 0x8000, CBRS_ALIGN_ANY = 0xF000, CBRS_BORDER_LEFT = 0x100,
                       CBRS_BORDER_TOP = 0x200, CBRS_BORDER_RIGHT = 0x400, CBRS_BORDER_BOTTOM = 0x800,
                       CBRS_BORDER_ANY = 0xF00, CBRS_TOOLTIPS = 0x10, CBRS_FLYBY = 0x20, CBRS_FLOAT_MULTI = 0x40,
                       CBRS_HIDE_INPLACE = 0x8, CBRS_SIZE_FIXED = 0x2, CBRS_SIZE_DYNAMIC = 0x4,
                       CBRS_GRIPPER = 0x00400000, CBRS_LEFT = 0x1400, CBRS_TOP = 0x2800, CBRS_RIGHT = 0x4100,
                       CBRS_BOTTOM = 0x8200;
inline constexpr DWORD AFX_CBRS_FLOAT = 0x1, AFX_CBRS_AUTOHIDE = 0x2, AFX_CBRS_RESIZE = 0x4, AFX_CBRS_CLOSE = 0x8,
                       AFX_DEFAULT_DOCKING_PANE_STYLE = 0xF, AFX_CBRS_REGULAR_TABS = 0x20;

// Sent to all windows of a frame while nothing else waits: bars ask how their buttons stand.
inline constexpr UINT WM_IDLEUPDATECMDUI = 0x0363;

class CFrameWnd;
class CFrameWndEx;

// A bar or pane of a frame.
class CBasePane : public CWnd {
    DECLARE_DYNAMIC(CBasePane)

public:
    DWORD GetPaneStyle() const { return m_dwStyle; }
    virtual void SetPaneStyle(DWORD style) {
        m_dwStyle = style;
        AdjustLayout();
    }
    // The side where it stands, or would stand when docked.
    DWORD GetCurrentAlignment() const { return GetStyle() & CBRS_ALIGN_ANY; }
    virtual void SetPaneAlignment(DWORD side);
    virtual void EnableDocking(DWORD sides) { m_dwEnabledAlignment = sides; }
    DWORD GetEnabledAlignment() const { return m_dwEnabledAlignment; }
    BOOL CanBeDocked() const { return m_dwEnabledAlignment != 0; }

    virtual BOOL CanFloat() const { return (m_dwControlBarStyle & AFX_CBRS_FLOAT) != 0; }
    virtual BOOL CanAutoHide() const { return (m_dwControlBarStyle & AFX_CBRS_AUTOHIDE) != 0; }
    virtual BOOL CanBeResized() const { return (m_dwControlBarStyle & AFX_CBRS_RESIZE) != 0; }
    virtual BOOL CanBeClosed() const { return (m_dwControlBarStyle & AFX_CBRS_CLOSE) != 0; }
    DWORD GetControlBarStyle() const { return m_dwControlBarStyle; }

    virtual void ShowPane(BOOL show, BOOL delay, BOOL activate);
    virtual BOOL IsVisible() const { return (GetStyle() & WS_VISIBLE) != 0; }
    virtual void AdjustLayout() {}
    virtual CSize CalcFixedLayout(BOOL stretch, BOOL horizontal);
    // Called while nothing else waits: buttons ask their owner how they stand.
    virtual void OnUpdateCmdUI(CFrameWnd* target, BOOL disableIfNoHandler) { (void)target, (void)disableIfNoHandler; }
    CFrameWndEx* GetDockSiteFrameWnd() const { return m_pDockSite; }

protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    afx_msg LRESULT OnIdleUpdate(WPARAM disableIfNoHandler, LPARAM);
    DECLARE_MESSAGE_MAP()

    DWORD m_dwStyle = 0;
    DWORD m_dwControlBarStyle = 0;
    DWORD m_dwEnabledAlignment = 0;
    CFrameWndEx* m_pDockSite = nullptr;
};
