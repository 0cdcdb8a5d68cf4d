#pragma once

#include <vector>

#include "platform/mfc/Dialog.h"

constexpr DWORD PSP_USEHICON = 0x2, PSH_NOAPPLYNOW = 0x80;

struct PROPSHEETPAGE {
    DWORD dwFlags = 0;
    HICON hIcon = nullptr;  // with PSP_USEHICON: beside the tab's text
};
struct PROPSHEETHEADER {
    DWORD dwFlags = 0;
};

class CPropertySheet;
class CTabCtrl;

// One page of a property sheet: a dialog whose title is the tab's text.
class CPropertyPage : public CDialog {
    DECLARE_DYNAMIC(CPropertyPage)

public:
    explicit CPropertyPage(UINT id, LPCSTR caption = nullptr, HINSTANCE module = ThisModule());

    PROPSHEETPAGE m_psp;

    void SetModified(BOOL changed = TRUE);  // there is something to apply
    CPropertySheet* GetParentSheet() const { return m_sheet; }
    const CString& GetCaption() const { return m_caption; }

    virtual BOOL OnSetActive() { return TRUE; }           // FALSE: the page cannot be shown now
    virtual BOOL OnKillActive() { return UpdateData(); }  // FALSE: it cannot be left yet
    virtual BOOL OnApply() { return OnOK(), TRUE; }       // FALSE: the sheet stays open
    virtual void OnReset() { OnCancel(); }                // the sheet is cancelled
    void OnOK() override {}
    void OnCancel() override {}
    BOOL PreTranslateMessage(MSG* message) override { return CWnd::PreTranslateMessage(message); }  // keys: the sheet's

private:
    friend class CPropertySheet;

    CString m_caption;
    CPropertySheet* m_sheet = nullptr;
    BOOL m_isModified = FALSE;
};

// Pages behind tabs with the buttons OK, cancel and apply. The pages stay the caller's.
class CPropertySheet : public CDialog {
    DECLARE_DYNAMIC(CPropertySheet)

public:
    explicit CPropertySheet(LPCSTR caption = nullptr, CWnd* parent = nullptr, UINT firstPage = 0);

    PROPSHEETHEADER m_psh;

    void AddPage(CPropertyPage* page);
    void RemovePage(int index);
    int GetPageCount() const { return static_cast<int>(m_pages.size()); }
    CPropertyPage* GetPage(int index) const;
    int GetPageIndex(const CPropertyPage* page) const;
    int GetActiveIndex() const { return m_active; }
    CPropertyPage* GetActivePage() const { return GetPage(m_active); }
    BOOL SetActivePage(int index);
    BOOL SetActivePage(CPropertyPage* page) { return SetActivePage(GetPageIndex(page)); }
    CTabCtrl* GetTabControl() const;
    void SetTitle(LPCSTR text);

    INT_PTR DoModal() override;
    BOOL OnInitDialog() override;

protected:
    void OnOK() override;
    void OnCancel() override;
    afx_msg void OnSelChange(NMHDR* header, LRESULT* result);
    afx_msg void OnApplyNow();
    DECLARE_MESSAGE_MAP()

private:
    friend class CPropertyPage;

    BOOL ApplyAll();
    void ShowWhetherModified();
    void InsertTab(int index);
    BOOL CreatePage(CPropertyPage& page);

    std::vector<CPropertyPage*> m_pages;
    CString m_caption;
    int m_active = -1;
    int m_first;
};
