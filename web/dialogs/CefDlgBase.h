#pragma once

#include <string>
#include <utility>

#include "platform/mfc/Dialog.h"
#include "web/bridge/SimpleClientEx.h"

class IRegionNode;
namespace common {
struct CodeID;
}

// A dialog that is filled by one page, with everything that a page may ask of the client. What makes sense for one
// kind of window only does nothing here.
class CCefDlgBase : public CDialog {
public:
    CCefDlgBase(UINT id, CWnd* parent, IRegionNode* regionNode, COLORREF background);

    virtual int OpenCodeByType(const std::string& code, int typeWord);  // -1: not opened
    virtual int OpenCodeByMarket(const std::string& code, int type, int market);
    virtual void OpenSelfStockLayout();
    virtual int OpenSelfStockReport();
    virtual int OpenStockAndInfo();
    virtual void ShowDetailPage(const std::string& address) { OpenPopupSoon(address, "详情页"); }
    virtual void OpenQuoteBrowserPage(const std::string& option);
    virtual void OpenVideo(const std::string&) {}
    virtual BOOL OpenLiveWindow(std::string /*caption*/, std::string /*address*/) { return TRUE; }
    virtual void ClosePage() {}
    virtual void OpenQuestionnaire() {}
    virtual void CloseAndOpenQuoteBrowser(const std::string& option);
    virtual void MaxOrMinWindow(int) {}
    virtual void ReturnToQuote(const std::string&) {}
    virtual void ReturnHome() {}
    virtual void UpdateSignStatus() {}
    virtual void OpenPagePopup(const std::string& /*address*/, const std::string& /*caption*/) {}
    virtual void FocusPage() { m_pageClient.Focus(); }
    virtual void SetBrowserClosed() {}  // the page's script closed its window
    virtual std::string GetUrl() { return m_url; }
    virtual void SetUrl(const std::string& address);
    virtual std::string GetCaption() { return m_caption; }
    virtual void SetCaption(const std::string& caption) { m_caption = caption; }
    virtual void SetSize(const std::pair<int, int>& size) { m_size = CSize(size.first, size.second); }
    virtual void SetNoSystemMenu(const int& value) { m_noSystemMenu = value; }
    virtual void SetModuleName(const std::string& name) { m_moduleName = name; }
    virtual void SetPolicyContent(const std::string& text);
    virtual void OpenCode(const std::string& code, const std::string& list, int techType);
    virtual void ShowSystemMenu(BOOL show);

    web::Page* GetBrowser() const { return m_pageClient.GetBrowser(); }

protected:
    // Of several requests within half a second the last one opens.
    void OpenPopupSoon(const std::string& address, const std::string& caption);
    virtual std::unique_ptr<CCefDlgBase> MakePopup() = 0;

    void OnOK() override {}  // Enter belongs to the page
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg void OnShowWindow(BOOL show, UINT status);
    afx_msg void OnSetFocus(CWnd* before);
    afx_msg void OnTimer(UINT_PTR id);
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

    CSimpleClientEx m_pageClient;
    std::string m_url, m_caption;
    CSize m_size{0, 0};
    int m_noSystemMenu = 0;
    std::string m_startTime;
    // Of the page, for the next security that it opens.
    std::string m_moduleName, m_policyContent;

private:
    bool IsSupported(const common::CodeID& code);
    int Open(const common::CodeID& code);

    IRegionNode* const m_regionNode;
    std::string m_popupUrl, m_popupCaption;
    bool m_isAsking = false;  // a box or a pop-up is open on the page's behalf
};
