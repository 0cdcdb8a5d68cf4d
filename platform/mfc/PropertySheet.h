#pragma once

#include <vector>

#include "platform/mfc/Dialog.h"

constexpr DWORD PSP_USEHICON = 0x2, PSP_USETITLE = 0x8, PSH_NOAPPLYNOW = 0x80, PSH_NOCONTEXTHELP = 0x02000000;

struct PROPSHEETPAGE {
    DWORD dwFlags = 0;
    HICON hIcon = nullptr;  // with PSP_USEHICON: beside the tab's text
};
struct PROPSHEETHEADER {
    DWORD dwFlags = 0;
};

class CPropertySheet;

// One page of a property sheet: a dialog whose title is the tab's text.
class CPropertyPage : public CDialog {
    DECLARE_DYNAMIC(CPropertyPage)

public:
    CPropertyPage() = default;
    explicit CPropertyPage(UINT id, LPCSTR caption = nullptr, HINSTANCE module = ThisModule());

    PROPSHEETPAGE m_psp;

    void SetModified(BOOL changed = TRUE);  // enables "apply"
    CPropertySheet* GetParentSheet() const { return m_sheet; }
    const CString& GetCaption() const { return m_caption; }

    virtual BOOL OnSetActive();   // FALSE: the page cannot be shown now
    virtual BOOL OnKillActive();  // FALSE: it cannot be left; checks the data
    virtual BOOL OnApply();       // FALSE: the sheet stays open
    virtual void OnReset() {}     // the sheet is cancelled
    void OnOK() override {}
    void OnCancel() override {}

private:
    friend class CPropertySheet;

    CString m_caption;
    CPropertySheet* m_sheet = nullptr;
    BOOL m_isModified = FALSE;
};

// Pages behind tabs with OK, cancel and apply.
class CPropertySheet : public CDialog {
    DECLARE_DYNAMIC(CPropertySheet)

public:
    explicit CPropertySheet(LPCSTR caption = nullptr, CWnd* parent = nullptr, UINT firstPage = 0);
    ~CPropertySheet() override;

    PROPSHEETHEADER m_psh;

    void AddPage(CPropertyPage* page);
    void RemovePage(CPropertyPage* page);
    int GetPageCount() const { return static_cast<int>(m_pages.size()); }
    CPropertyPage* GetPage(int index) const;
    int GetPageIndex(const CPropertyPage* page) const;
    int GetActiveIndex() const { return m_active; }
    CPropertyPage* GetActivePage() const { return GetPage(m_active); }
    BOOL SetActivePage(int index);
    BOOL SetActivePage(CPropertyPage* page) { return SetActivePage(GetPageIndex(page)); }
    class CTabCtrl* GetTabControl() const;
    void SetTitle(LPCSTR text) { m_caption = text; }

    INT_PTR DoModal() override;
    BOOL Create(CWnd* parent = nullptr);
    BOOL OnInitDialog() override;

protected:
    void OnOK() override;
    void OnCancel() override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    afx_msg void OnApplyNow();
    afx_msg LRESULT OnChanged(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

    std::vector<CPropertyPage*> m_pages;

private:
    BOOL ApplyAll();

    CString m_caption;
    int m_active = -1;
    int m_first = 0;
    CRect m_pageRect;
};
