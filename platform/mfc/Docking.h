#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "platform/mfc/Pane.h"
#include "platform/mfc/TabCtrl.h"

class CDockablePane;
class CDockingManager;
class CMDIChildWndEx;
class CPaneFrameWnd;
class CTabbedPane;
struct CCreateContext;

// How a pane came to a place.
enum AFX_DOCK_METHOD { DM_UNKNOWN, DM_MOUSE, DM_DBL_CLICK, DM_SHOW, DM_RECT, DM_STANDARD };
// How docking looks while a pane is dragged.
enum AFX_DOCK_TYPE { DT_UNDEFINED = 0, DT_IMMEDIATE = 1, DT_STANDARD = 2, DT_SMART = 0x80 };

// A window that the user docks at the sides of a frame, joins with others behind tabs, or lets float.
class CDockablePane : public CBasePane {
    DECLARE_DYNCREATE(CDockablePane)

public:
    CDockablePane() = default;
    ~CDockablePane() override;

    using CWnd::Create;
    // The gripper is the caption by which the user takes it. The style names the side.
    virtual BOOL Create(LPCSTR caption, CWnd* parent, const RECT& rect, BOOL hasGripper, UINT id, DWORD style,
                        DWORD tabbedStyle = AFX_CBRS_REGULAR_TABS,
                        DWORD controlBarStyle = AFX_DEFAULT_DOCKING_PANE_STYLE, CCreateContext* context = nullptr);

    void EnableGripper(BOOL enable);
    BOOL HasGripper() const { return m_hasGripper; }
    // The height of the caption, 0 without one. The client area begins below it.
    int GetCaptionHeight() const;

    // Joins the other pane behind tabs. The tabbed pane that holds both, null when it is not possible.
    virtual CDockablePane* AttachToTabWnd(CDockablePane* other, AFX_DOCK_METHOD method, BOOL activate = TRUE,
                                          CDockablePane** tabbedPane = nullptr);
    virtual CTabbedPane* CreateTabbedPane();
    CTabbedPane* GetParentTabbedPane() const { return m_tabbedPane; }
    BOOL IsTabbed() const { return m_tabbedPane != nullptr; }

    // In a window of its own at this screen rectangle; an empty one: where it floated last.
    virtual BOOL FloatPane(const CRect& rect, AFX_DOCK_METHOD method = DM_UNKNOWN, bool show = true);
    BOOL IsFloating() const { return GetParentMiniFrame() != nullptr; }
    BOOL IsDocked() const;
    CPaneFrameWnd* GetParentMiniFrame() const;

    // As a page of the MDI frame, and back: CMDIFrameWndEx::TabbedDocumentToControlBar.
    virtual void ConvertToTabbedDocument(BOOL activeTabOnly = TRUE);
    BOOL IsMDITabbed() const { return m_page != nullptr; }
    CMDIChildWndEx* GetMDIPage() const { return m_page; }

    void ShowPane(BOOL show, BOOL delay, BOOL activate) override;
    BOOL IsVisible() const override;

    // The user closes it: hidden, not destroyed.
    virtual void OnPressCloseButton() { ShowPane(FALSE, FALSE, FALSE); }

protected:
    afx_msg int OnCreate(CREATESTRUCT* create);
    afx_msg void OnDestroy();
    afx_msg void OnClose();
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnNcCalcSize(BOOL calcValid, NCCALCSIZE_PARAMS* params);
    afx_msg void OnNcPaint();
    afx_msg LRESULT OnNcHitTest(CPoint point);
    afx_msg void OnNcLButtonDown(UINT hitTest, CPoint point);
    afx_msg void OnNcLButtonDblClk(UINT hitTest, CPoint point);
    afx_msg BOOL OnEraseBkgnd(CDC* dc);
    DECLARE_MESSAGE_MAP()

private:
    friend class CDockingManager;
    friend class CMDIFrameWndEx;
    friend class CPaneFrameWnd;
    friend class CTabbedPane;

    BOOL m_hasGripper = FALSE;
    BOOL m_isShown = FALSE;  // as asked for; behind a tab it need not be seen
    CTabbedPane* m_tabbedPane = nullptr;
    CMDIChildWndEx* m_page = nullptr;
    CRect m_floatRect;  // where it floated last
};

// Several panes in one place, behind tabs. It ends when one is left.
class CTabbedPane : public CDockablePane {
    DECLARE_DYNCREATE(CTabbedPane)

public:
    CMFCTabCtrl* GetUnderlyingWindow() { return &m_tabs; }
    BOOL AddTab(CWnd* pane, BOOL visible = TRUE, BOOL activate = TRUE, BOOL detachable = TRUE);
    BOOL DetachPane(CWnd* pane);
    int GetTabsNum() const { return m_tabs.GetTabsNum(); }
    CWnd* FindPaneByID(UINT id) const;
    BOOL IsVisible() const override;

protected:
    void PostNcDestroy() override { delete this; }
    afx_msg int OnCreate(CREATESTRUCT* create);
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg LRESULT OnChangeActiveTab(WPARAM tab, LPARAM control);
    DECLARE_MESSAGE_MAP()

private:
    CMFCTabCtrl m_tabs;
};

// The window around a floating pane.
class CPaneFrameWnd : public CWnd {
    DECLARE_DYNCREATE(CPaneFrameWnd)

public:
    BOOL Create(CDockablePane* pane, const CRect& rect, CFrameWndEx* frame);
    CDockablePane* GetPane() const { return m_pane; }

protected:
    void PostNcDestroy() override { delete this; }
    afx_msg void OnClose();
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnNcLButtonDown(UINT hitTest, CPoint point);
    afx_msg void OnNcLButtonDblClk(UINT hitTest, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    friend class CDockingManager;

    CDockablePane* m_pane = nullptr;
    CFrameWndEx* m_frame = nullptr;
};

// The bar between two docked panes; dragged, it gives to the one what it takes from the other.
class CPaneDivider : public CWnd {
    DECLARE_DYNAMIC(CPaneDivider)

public:
    static int m_nDefaultWidth;  // pixels

protected:
    void PostNcDestroy() override { delete this; }
    afx_msg void OnPaint();
    afx_msg BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    afx_msg void OnLButtonDown(UINT keys, CPoint point);
    afx_msg void OnMouseMove(UINT keys, CPoint point);
    afx_msg void OnLButtonUp(UINT keys, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    friend class CDockingManager;

    CDockingManager* m_manager = nullptr;
    struct DockNode* m_node = nullptr;
    int m_grip = 0;  // from the bar's edge to the mouse
};

// The panes of a frame. Each pane that is docked cuts its strip from what the earlier ones left, so the first one has
// the whole side; what remains in the middle is the frame's client window.
class CDockingManager {
public:
    explicit CDockingManager(CFrameWndEx& frame);
    ~CDockingManager();
    CDockingManager(const CDockingManager&) = delete;
    CDockingManager& operator=(const CDockingManager&) = delete;

    static void SetDockingMode(AFX_DOCK_TYPE mode);
    static AFX_DOCK_TYPE GetDockingMode();

    BOOL EnableDocking(DWORD sides);
    BOOL AddPane(CBasePane* pane);
    // At the side of its alignment, as wide or high as the rectangle (without one: as it is).
    void DockPane(CBasePane* pane, const RECT* rect = nullptr);
    // Beside another pane.
    void DockPaneBeside(CDockablePane* pane, CDockablePane* other, DWORD side, int size);
    void RemovePane(CBasePane* pane, BOOL destroy, BOOL adjustLayout);
    CBasePane* FindPaneByID(UINT id) const;
    std::vector<CBasePane*> GetPaneList() const { return m_panes; }
    void AdjustDockingLayout();

    // Where everything stands, by pane id, as text; panes that do not exist are left out when it is put back.
    CString SaveLayout() const;
    BOOL RestoreLayout(const CString& layout);

    // The user moves a pane: it floats with the mouse until it is dropped at a marked place or anywhere else.
    void DragPane(CDockablePane* pane, CPoint screenPoint);

private:
    friend class CDockablePane;
    friend class CPaneDivider;
    struct Impl;

    CFrameWndEx& m_frame;
    DWORD m_sides = 0;
    std::vector<CBasePane*> m_panes;
    std::unique_ptr<Impl> m_impl;
};
