#pragma once

#include <vector>

#include "platform/mfc/Wnd.h"
#include "platform/user/WheelSteps.h"

// Sent to the parent: wParam the tab, lParam the control. CHANGING: any answer but 0 keeps the old tab.
extern const UINT AFX_WM_CHANGE_ACTIVE_TAB;
extern const UINT AFX_WM_CHANGING_ACTIVE_TAB;
// The user pulls a detachable tab out of the strip: wParam the tab, lParam the control.
extern const UINT AFX_WM_ON_TAB_PULLED;

// Windows behind tabs; the active one fills the rest of the control.
class CMFCBaseTabCtrl : public CWnd {
    DECLARE_DYNAMIC(CMFCBaseTabCtrl)

public:
    enum Location { LOCATION_BOTTOM, LOCATION_TOP };

    // The window becomes a child of the control. A tab that is detachable can be dragged out.
    virtual void AddTab(CWnd* window, LPCSTR label, UINT image = static_cast<UINT>(-1), BOOL detachable = TRUE) {
        InsertTab(window, label, -1, image, detachable);
    }
    virtual void InsertTab(CWnd* window, LPCSTR label, int at, UINT image = static_cast<UINT>(-1),
                           BOOL detachable = TRUE);
    virtual BOOL RemoveTab(int tab, BOOL recalcLayout = TRUE);  // the window stays, hidden
    virtual void RemoveAllTabs();
    virtual BOOL ShowTab(int tab, BOOL show = TRUE, BOOL recalcLayout = TRUE, BOOL activate = TRUE);
    BOOL IsTabVisible(int tab) const;

    int GetTabsNum() const { return static_cast<int>(m_tabs.size()); }
    int GetVisibleTabsNum() const;
    int GetActiveTab() const { return m_active; }  // -1: none
    virtual BOOL SetActiveTab(int tab);
    CWnd* GetTabWnd(int tab) const;
    CWnd* GetActiveWnd() const { return GetTabWnd(m_active); }
    int GetTabFromHwnd(HWND window) const;
    int GetTabFromPoint(CPoint point) const;
    BOOL GetTabLabel(int tab, CString& label) const;
    BOOL SetTabLabel(int tab, const CString& label);
    COLORREF GetTabBkColor(int tab) const;  // -1: none of its own
    void SetTabBkColor(int tab, COLORREF color);
    UINT GetTabIcon(int tab) const;
    BOOL SetImageList(HIMAGELIST images);
    CImageList* GetImageList() const;
    BOOL GetTabRect(int tab, CRect& rect) const;

    int GetHighlightedTab() const { return m_highlighted; }  // under the mouse
    Location GetLocation() const { return m_location; }
    void HideSingleTab(BOOL hide = TRUE);  // one tab needs no strip

    virtual void RecalcLayout() = 0;
    virtual void GetTabsRect(CRect& rect) const = 0;  // where tabs are seen
    virtual int GetTabsHeight() const = 0;

protected:
    void ActivateNear(int tab);

    struct Tab {
        CWnd* window;
        CString label;
        UINT image;
        BOOL detachable;
        BOOL visible = TRUE;
        COLORREF color = static_cast<COLORREF>(-1);
        CRect rect;
    };

    std::vector<Tab> m_tabs;
    int m_active = -1;
    int m_highlighted = -1;
    Location m_location = LOCATION_TOP;
    BOOL m_hideSingleTab = FALSE;
    HIMAGELIST m_images = nullptr;
};

// The tab control of panes and layout cells. Tabs that do not fit are reached by two arrows or the wheel.
class CMFCTabCtrl : public CMFCBaseTabCtrl {
    DECLARE_DYNCREATE(CMFCTabCtrl)

public:
    // The window ends before the members that its messages use.
    ~CMFCTabCtrl() override { CMFCTabCtrl::DestroyWindow(); }

    enum Style { STYLE_3D, STYLE_FLAT, STYLE_3D_SCROLLED, STYLE_3D_ONENOTE, STYLE_3D_VS2005 };

    using CWnd::Create;
    BOOL Create(Style style, const RECT& rect, CWnd* parent, UINT id, Location location = LOCATION_BOTTOM,
                BOOL closeButton = FALSE);

    BOOL IsOneNoteStyle() const { return m_style == STYLE_3D_ONENOTE; }
    void RecalcLayout() override;
    void GetTabsRect(CRect& rect) const override;
    int GetTabsHeight() const override;
    void EnsureVisible(int tab);

protected:
    afx_msg void OnPaint();
    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnSetFocus(CWnd* old);
    afx_msg void OnLButtonDown(UINT keys, CPoint point);
    afx_msg void OnLButtonUp(UINT keys, CPoint point);
    afx_msg void OnMouseMove(UINT keys, CPoint point);
    afx_msg void OnMouseLeave();
    afx_msg BOOL OnMouseWheel(UINT keys, short delta, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    void Scroll(int pixels);
    void RedrawStrip();
    CRect ArrowRect(int direction) const;

    Style m_style = STYLE_3D;
    int m_offset = 0;  // pixels that are scrolled out to the left
    int m_tabsWidth = 0;
    int m_held = -1;  // the tab under the pressed button
    CWheelSteps m_wheel;
};
