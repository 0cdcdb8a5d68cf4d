#pragma once

#include "bars/menu/MenuBar.h"
#include "bars/toolbar/DlgToolBarEx.h"
#include "helpers/window/BizDialog.h"

// Carries the tool bar that hides by itself.
class CToolBarPopup : public CDialog {
    afx_msg void OnShowWindow(BOOL show, UINT reason);
    DECLARE_MESSAGE_MAP()
};

// The strip at the top of the main window, window entity "WndMenuFrame": the menu bar, and below it the tool bar. That
// may be hidden, or hide by itself: then it hangs in a pop-up while the pointer is over one of the two.
class CDlgMenuFrame : public CQXBizDialog {
public:
    CDlgMenuFrame();
    ~CDlgMenuFrame() override;

    CDlgMenuBar* GetMenuBar() { return m_menuBar.GetSafeHwnd() ? &m_menuBar : nullptr; }
    static CDlgMenuFrame* GetLive();        // null when there is none
    static void PostAutoToolBar(int mode);  // SW_SHOW: the pointer came; SW_HIDE: it left
    static void HideAutoToolBar();          // wherever the pointer is: the window goes or moves

    bool HasToolBar() const { return m_toolBar.GetSafeHwnd() != nullptr; }
    bool IsToolBarShown() const { return m_isShown; }
    bool IsAutoHide() const { return m_isAutoHide; }
    void ApplyToolBarState(int mode);  // SW_SHOW, SW_HIDE
    void ToggleAutoHide();

    BOOL OnBizInit() override;
    BOOL OnLinkageMsg(CLinkageParam* bag) override;

protected:
    BOOL OnInitDialog() override;
    afx_msg void OnSize(UINT kind, int width, int height);
    afx_msg LRESULT OnAutoToolBar(WPARAM, LPARAM mode);
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    int MenuHeight() const { return m_noMenu ? 0 : CDlgMenuBar::c_height; }
    void Arrange();
    void AskForHeight();

    CDlgMenuBar m_menuBar;
    CToolBarPopup m_popup;
    CDlgToolBarEx m_toolBar{false};
    bool m_noMenu;
    bool m_isShown = true, m_isAutoHide = false;
    bool m_sized = false;
};
