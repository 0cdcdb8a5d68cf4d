/*
 * Declares the page window that lies over a diagram's rectangle. The public methods up to
 * CloseBrowser are for the diagram, while the overrides after them answer requests of the page.
 * Create uses the parent given to the constructor, so the object can exist before its window does.
 * The two pop-ups are owned here and end with the object.
 */
#pragma once

#include "web/dialogs/Popups.h"

// A page inside the main window, over the rectangle of a diagram.
class CDlgCEF : public CCefDlgBase {
public:
    CDlgCEF(CWnd* parent, IRegionNode* regionNode);
    BOOL Create() { return CDialog::Create(4009, m_pParentWnd); }

    void NavigateTo(const CString& address);
    void ShowFullPage();  // loads the page anew, with the parts that an embedded one leaves out
    bool IsFullPage() const;
    void AskForMissingPage();
    void ReloadHome();
    void StopVideo();
    void SetHomeUrl(const CString& address) { m_homeUrl = address.Str(); }
    void SetReloadOnShow() { m_pageClient.m_reloadOnShow = true; }
    void CloseBrowser() { m_pageClient.Close(); }

    void OpenPagePopup(const std::string& address, const std::string& caption) override;
    BOOL OpenLiveWindow(std::string caption, std::string address) override;
    void ClosePage() override;
    void OpenQuestionnaire() override;
    void CloseAndOpenQuoteBrowser(const std::string& option) override;
    void ReturnHome() override;
    void UpdateSignStatus() override;
    // As long as no address is stored, the home address stands in.
    std::string GetUrl() override { return m_url.empty() ? m_homeUrl : m_url; }

    BOOL PreTranslateMessage(MSG* message) override;

private:
    std::unique_ptr<CCefDlgBase> MakePopup() override;
    void ShowQuestionnaire(const std::string& address, bool closable);

    void OnCancel() override;
    // Closes the browser only; the inherited handler is not called and the window stays.
    afx_msg void OnClose() { CloseBrowser(); }
    afx_msg BOOL OnEraseBkgnd(CDC* dc);
    afx_msg LRESULT OnKeyboardNotify(WPARAM kind, LPARAM value);
    DECLARE_MESSAGE_MAP()

    std::string m_homeUrl;
    std::unique_ptr<CDlgCefPop> m_livePopup;
    std::unique_ptr<CDlgCefDpPop> m_questionnairePopup;
};
