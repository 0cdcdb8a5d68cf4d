#pragma once

#include <map>

#include "diagram/foundation/DrawBase.h"
#include "web/dialogs/DlgCEF.h"

// A diagram that draws nothing: a browser window lies over its rectangle.
class CBrowserDiagram : public CDrawBase {
public:
    BOOL SetRect(CRect rect) override;
    void SetVisible(BOOL visible) override;
    int DrawPrint(CDC* dc) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;

protected:
    std::unique_ptr<CDlgCEF> MakeBrowser();  // null when it fails
    bool HasBrowser() const { return m_mainBrowser && m_mainBrowser->GetSafeHwnd(); }
    void ShowBrowser(bool show);

    CDlgCEF* m_mainBrowser = nullptr;  // the one that is seen; the derived class owns it
};

// "QuoteBrowser": the page for whatever the services publish, and for the information about a company.
class CDrawQuoteBrowser : public CBrowserDiagram {
public:
    CDrawQuoteBrowser();
    ~CDrawQuoteBrowser() override;
    static void CloseAllBrowsers();  // the main window ends

    int Create(IDrawBaseParam* param) override;
    void SetVisible(BOOL visible) override;
    int GetRequestData(IRequestCollector* collector, const common::CodeProperty* code, BOOL force) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;

private:
    void AddBrowser(const CString& module, const CString& path);
    void OpenPage(const CString& module, const CString& option);
    void OpenCompany(const common::CodeID& code);
    void Bring(CDlgCEF& browser);

    std::map<CString, std::unique_ptr<CDlgCEF>> m_browsers;  // by module
    common::CodeID m_company;                                // whose information is shown, if any
};

// "QuoteBrowserEx": one page in a cell, the news around the clock.
class CDrawQuoteBrowserEx : public CBrowserDiagram {
public:
    int Create(IDrawBaseParam* param) override;
    BOOL SetRect(CRect rect) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;

private:
    std::unique_ptr<CDlgCEF> m_browser;
};

// The code under which the information service knows a security.
CString F10CodeOf(const common::CodeID& code);
