/*
 * Declares a dialog around one diagram view. It overrides its base's hooks for set-up, activation,
 * focus, linkage messages and the keyboard, and callers reach the view through GetView.
 * CDiagramLayerNode shows the order of use: construct, Create, show, then Init with the
 * parameters.
 */
#pragma once

#include "helpers/window/BizDialog.h"

class CDiagramViewBase;

// The window that a layout of the main program holds: it shows one view, chosen by the window's parameters.
class CDlgPanelox : public CQXBizDialog {
public:
    // Pass 0 when something else owns the object, as the unique_ptr of CDiagramLayerNode does.
    explicit CDlgPanelox(CWnd* parent = nullptr, int autoDelete = 1);
    BOOL Create(CWnd* parent);

    BOOL PreTranslateMessage(MSG* message) override;
    int SendLinkageMsg(int message, CLinkageParam* bag) override;
    int PostLinkageMsg(int message, CLinkageParam* bag) override;
    BOOL OnIdentify() override;
    BOOL OnBizInit() override;
    void OnBizActivate(BOOL active) override;
    void OnBizSetFocus() override;
    BOOL OnLinkageMsg(CLinkageParam* bag) override;
    void OnKeyboardStock(LPARAM value) override;
    BOOL OnKeyboardCommand(WPARAM kind, LPARAM value) override;
    BOOL GetKeyboardContext(KeyboardAttachInfo* info) override;

    // Null as long as no view has been made, so callers check it.
    CDiagramViewBase* GetView() const { return m_view; }

private:
    void CreateHostedView();
    bool IsPageMissing() const;
    void AddOrigin(CLinkageParam* bag);

    afx_msg void OnSize(UINT type, int cx, int cy);
    // TRUE tells Windows that the background is dealt with, so it is not painted first.
    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    afx_msg void OnSetFocus(CWnd* lost);
    afx_msg void OnDestroy();
    afx_msg LRESULT OnViewFocus(WPARAM gained, LPARAM);
    afx_msg LRESULT OnUnusedKey(WPARAM key, LPARAM flags);
    DECLARE_MESSAGE_MAP()

    CDiagramViewBase* m_view = nullptr;  // deletes itself with its window
    CString m_viewClassName;
};
