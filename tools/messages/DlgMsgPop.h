#pragma once

#include "common/Messages.h"
#include "platform/mfc/Buttons.h"
#include "platform/mfc/Dialog.h"
#include "platform/mfc/GdiObjects.h"

// Announces one message for some seconds, in the main window's lower right corner or above those that stand there. They
// take the lower half of the window; the next ones wait until there is room. It frees itself with its window.
class CDlgMsgPop : public CDialog {
public:
    static constexpr int c_close = IDCANCEL, c_title = 32780, c_text = 32781, c_link = 10112, c_exchangeCode = 10501;

    static void Show(const common::MessageItem& item);
    ~CDlgMsgPop() override;

protected:
    BOOL OnInitDialog() override;
    void PostNcDestroy() override;
    afx_msg void OnShowWindow(BOOL show, UINT status);
    afx_msg void OnTimer(UINT_PTR id);
    afx_msg void OnLButtonDown(UINT keys, CPoint point);
    afx_msg HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    afx_msg void OnBnClickedPopupLink() { OpenTarget("CDlgMsgPop::OnBnClickedPopupLink"); }
    afx_msg void OnBnClickedExchangeCode() { OpenTarget("CDlgMsgPop::OnBnClickedExchangeCode"); }
    afx_msg void OnDismiss();
    void OnOK() override { OnDismiss(); }
    void OnCancel() override { OnDismiss(); }
    DECLARE_MESSAGE_MAP()

private:
    explicit CDlgMsgPop(const common::MessageItem& item) : m_item(item) {}
    static void ShowWaiting();
    void MoveToPlace();
    void ShowMessageItem();
    bool HasPage() const;
    void OpenTarget(const char* handler);
    bool OpenLink(const char* handler);
    bool OpenSecurity(const char* handler);

    const common::MessageItem m_item;
    bool m_ownsItself = false;
    CBrush m_brush;
    CFont m_titleFont, m_textFont;
    CMFCLinkCtrl m_link;
};
