#pragma once

#include "web/dialogs/CefDlgBase.h"

// What the two pop-ups share: a page in a window of its own.
class CPagePopup : public CCefDlgBase {
public:
    BOOL PreTranslateMessage(MSG* message) override;
    void ClosePage() override;  // by the page itself: when the user has read what it tells
    void SetBrowserClosed() override;
    bool IsClosing() const { return m_isClosing; }

protected:
    CPagePopup(UINT id, CWnd* parent);
    virtual void Place() = 0;

    bool m_isClosing = false;  // by its page, once the user has read all

    BOOL OnInitDialog() override;
    afx_msg void OnGetMinMaxInfo(MINMAXINFO* info);
    DECLARE_MESSAGE_MAP()
};

// Of a fixed size: the page that watches a security, the questionnaire.
class CDlgCefDpPop : public CPagePopup {
public:
    explicit CDlgCefDpPop(CWnd* parent = nullptr);
    void SetQuestionnaire(const std::string& address, bool closable);

private:
    std::unique_ptr<CCefDlgBase> MakePopup() override;
    void Place() override;
    void OnCancel() override;

    bool m_noticeOnClose = false;
};

// Sized by the user: any page, and without blocking the live video in the main window's corner.
class CDlgCefPop : public CPagePopup {
public:
    explicit CDlgCefPop(CWnd* parent = nullptr, bool modeless = false);
    void MaxOrMinWindow(int kind) override;
    void ReturnToQuote(const std::string& option) override { OpenQuoteBrowserPage(option); }

private:
    std::unique_ptr<CCefDlgBase> MakePopup() override;
    void Place() override;
    void OnCancel() override;
    bool MayClose();
    void LogViewing();

    const bool m_modeless;
};
