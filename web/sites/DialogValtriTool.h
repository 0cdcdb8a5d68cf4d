#pragma once

#include "helpers/window/BizDialog.h"
#include "platform/web/HtmlView.h"

class CDialogValtriTool;

// The assistant's list of topics.
class CHtmlViewLeft : public CHtmlView {
public:
    explicit CHtmlViewLeft(CDialogValtriTool& owner);
    // `then` is called only when the page has that function.
    void CallJScript(const CString& function, std::function<void(const CString& result)> then);

private:
    void OnLoaded() override;
    void OnNewWindow(const CString& address) override;

    CDialogValtriTool& m_owner;
};

// The topic that was chosen.
class CHtmlViewRight : public CHtmlView {
public:
    explicit CHtmlViewRight(CDialogValtriTool& owner);

private:
    void OnNewWindow(const CString& address) override { Navigate(address); }
    void OnTitleChanged(const CString& title) override;
    void OnHistoryChanged(bool canGoBack, bool canGoForward) override;

    CDialogValtriTool& m_owner;
};

// The assistant: two pages side by side below a bar. It ends with its window.
class CDialogValtriTool : public CQXBizDialog {
public:
    CDialogValtriTool() : CQXBizDialog(4003), m_leftView(*this), m_rightView(*this) {}

    void ShowIndex();  // the first topic, once
    void ShowTopic(const CString& address);
    void ShowTitle(CString title);

private:
    void Arrange();

    BOOL OnInitDialog() override;
    BOOL OnBizInit() override;
    void OnBizSetFocus() override;
    BOOL PreTranslateMessage(MSG* message) override;
    void OnCancel() override;
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnButton(UINT id);
    DECLARE_MESSAGE_MAP()

    CHtmlViewLeft m_leftView;
    CHtmlViewRight m_rightView;
    bool m_indexLoaded = false;
};
