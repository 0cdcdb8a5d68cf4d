#pragma once

#include "platform/mfc/Pane.h"
#include "platform/mfc/TabCtrl.h"

class CMDIChildWndEx;
class CPaneFrameWnd;
class CTabbedPane;
struct CCreateContext;

// How a pane came to a place.
enum AFX_DOCK_METHOD { DM_UNKNOWN, DM_MOUSE, DM_DBL_CLICK, DM_SHOW, DM_RECT, DM_STANDARD };

// A window that docks at the sides of a frame, shares a place with others behind tabs, floats, or is a page.
class CDockablePane : public CBasePane {
    DECLARE_DYNCREATE(CDockablePane)

public:
    using CWnd::Create;
    // The style names the side (CBRS_LEFT ...). The gripper is the caption by which the user takes the pane.
    virtual BOOL Create(LPCSTR caption, CWnd* parent, const RECT& rect, BOOL hasGripper, UINT id, DWORD style,
                        DWORD tabbedStyle = AFX_CBRS_REGULAR_TABS,
                        DWORD controlBarStyle = AFX_DEFAULT_DOCKING_PANE_STYLE, CCreateContext* context = nullptr);

    void EnableGripper(BOOL enable);
    BOOL HasGripper() const { return m_hasGripper; }

    // Joins another pane behind tabs. Answers the pane that holds both, null when there can be none.
    virtual CDockablePane* AttachToTabWnd(CDockablePane* other, AFX_DOCK_METHOD method, BOOL activate = TRUE,
                                          CDockablePane** tabbedPane = nullptr);
    // Makes the pane that will hold this one and others.
    virtual CTabbedPane* CreateTabbedPane();
    CTabbedPane* GetParentTabbedPane() const { return m_tabbedPane; }
    BOOL IsTabbed() const { return m_tabbedPane != nullptr; }

    // Into a window of its own at this place on the screen; an empty one: where it floated last.
    virtual BOOL FloatPane(const CRect& rect, AFX_DOCK_METHOD method = DM_UNKNOWN, bool show = true);
    CPaneFrameWnd* GetParentMiniFrame() const;
    BOOL IsFloating() const { return GetParentMiniFrame() != nullptr; }

    // As a page of the MDI frame; back by CMDIFrameWndEx::TabbedDocumentToControlBar.
    void ConvertToTabbedDocument();
    BOOL IsMDITabbed() const { return m_page != nullptr; }
    CMDIChildWndEx* GetMDIPage() const { return m_page; }

    // What a saved layout knows it by: its id, unless the program has a better name.
    virtual CString GetLayoutName() const;

    void ShowPane(BOOL show, BOOL delay, BOOL activate) override;
    BOOL IsVisible() const override;
    // The user closes it: hidden, not destroyed.
    virtual void OnPressCloseButton() { ShowPane(FALSE, FALSE, FALSE); }

protected:
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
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
    friend class CMDIChildWndEx;
    friend class CMDIFrameWndEx;
    friend class CTabbedPane;

    int CaptionHeight() const;  // 0: none is shown
    CRect CloseButton(const CRect& window) const;
    void FrameChanged();

    BOOL m_hasGripper = FALSE;
    BOOL m_isShown = FALSE;  // as asked for, wherever it stands
    CTabbedPane* m_tabbedPane = nullptr;
    CMDIChildWndEx* m_page = nullptr;
    CRect m_floatRect;
};

// Several panes in one place, behind tabs. It ends by itself when one is left.
class CTabbedPane : public CDockablePane {
    DECLARE_DYNCREATE(CTabbedPane)

public:
    CMFCTabCtrl* GetUnderlyingWindow() { return &m_tabs; }
    void AddPane(CDockablePane* pane, BOOL activate);
    void ShowPaneTab(CDockablePane* pane, BOOL show, BOOL activate);
    void DetachPane(CDockablePane* pane);
    BOOL IsVisible() const override { return m_tabs.GetVisibleTabsNum() > 0; }
    void OnPressCloseButton() override;  // closes the pane that is seen

protected:
    void PostNcDestroy() override { delete this; }
    afx_msg int OnCreate(CREATESTRUCT* create);
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg LRESULT OnChangeActiveTab(WPARAM tab, LPARAM control);
    afx_msg LRESULT OnTabPulled(WPARAM tab, LPARAM control);
    afx_msg LRESULT OnTabLeft(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    CMFCTabCtrl m_tabs;
};

// The window around a floating pane.
class CPaneFrameWnd : public CWnd {
    DECLARE_DYNCREATE(CPaneFrameWnd)

public:
    BOOL Create(CDockablePane* pane, const CRect& rect);
    CDockablePane* GetPane() const;  // null: it has left
    void EndIfEmpty();

protected:
    void PostNcDestroy() override { delete this; }
    afx_msg void OnActivate(UINT state, CWnd* other, BOOL minimized);
    afx_msg void OnClose();
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnNcLButtonDown(UINT hitTest, CPoint point);
    afx_msg void OnNcLButtonDblClk(UINT hitTest, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    HWND m_focusBefore = nullptr;  // what had the focus when another window became active
};
