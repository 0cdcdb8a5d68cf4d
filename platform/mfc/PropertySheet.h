#pragma once

#include <vector>

#include "platform/mfc/Dialog.h"

constexpr DWORD PSP_USEHICON = 0x2, PSH_NOAPPLYNOW = 0x80, PSH_MODELESS = 0x400;

// The sheet's own functions send these to its window, and its DefWindowProc carries them out: a derived class that
// handles one sees every change and calls Default().
constexpr UINT PSM_SETCURSEL = WM_USER + 101,  // wParam: index
    PSM_REMOVEPAGE = WM_USER + 102,            // wParam: index
    PSM_ADDPAGE = WM_USER + 103,               // lParam: CPropertyPage*
    PSM_PRESSBUTTON = WM_USER + 113,           // wParam: PSBTN_
    PSM_SETCURSELID = WM_USER + 114,           // lParam: number of the page's template
    PSM_GETTABCONTROL = WM_USER + 116,         // answers its window
    PSM_ISDIALOGMESSAGE = WM_USER + 117,       // lParam: MSG*
    PSM_GETCURRENTPAGEHWND = WM_USER + 118;
constexpr int PSBTN_OK = 3, PSBTN_APPLYNOW = 4, PSBTN_CANCEL = 5;
constexpr int AFX_IDC_TAB_CONTROL = 0x3020, ID_APPLY_NOW = 0x3021;

// To a page by WM_NOTIFY. An answer other than 0 refuses.
constexpr UINT PSN_SETACTIVE = -200u, PSN_KILLACTIVE = -201u, PSN_APPLY = -202u, PSN_RESET = -203u;
struct PSHNOTIFY {
    NMHDR hdr;
    LPARAM lParam;
};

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

protected:
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;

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
    void RemovePage(CPropertyPage* page) { RemovePage(GetPageIndex(page)); }
    int GetPageCount() const { return static_cast<int>(m_pages.size()); }
    CPropertyPage* GetPage(int index) const;
    int GetPageIndex(const CPropertyPage* page) const;
    int GetActiveIndex() const { return m_active; }
    CPropertyPage* GetActivePage() const { return GetPage(m_active); }
    BOOL SetActivePage(int index);
    BOOL SetActivePage(CPropertyPage* page) { return SetActivePage(GetPageIndex(page)); }
    CTabCtrl* GetTabControl() const;
    void SetTitle(LPCSTR text);

    void EnableStackedTabs(BOOL stacked) { m_isStacked = stacked; }  // before the window is made
    void PressButton(int button) { SendMessage(PSM_PRESSBUTTON, button); }

    INT_PTR DoModal() override;
    // A sheet that does not block; OK and cancel destroy its window. Style -1: a visible dialog.
    using CDialog::Create;
    virtual BOOL Create(CWnd* parent = nullptr, DWORD style = 0xFFFFFFFF, DWORD exStyle = 0);
    BOOL OnInitDialog() override;
    BOOL PreTranslateMessage(MSG* message) override;
    LRESULT DefWindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

protected:
    void OnOK() override;
    void OnCancel() override;
    afx_msg void OnSelChange(NMHDR* header, LRESULT* result);
    afx_msg void OnApplyNow();
    DECLARE_MESSAGE_MAP()

private:
    friend class CPropertyPage;

    INT_PTR Open(DWORD style, DWORD exStyle);
    void Close(int result);
    BOOL ApplyAll();
    void ShowWhetherModified();
    void Append(CPropertyPage& page);
    void Remove(int index);
    BOOL Activate(int index);
    BOOL TakeKey(MSG* message);
    bool Agrees(CPropertyPage& page, UINT notice);
    void InsertTab(int index);
    void FitTabRows();
    void Place(CPropertyPage& page);
    BOOL CreatePage(CPropertyPage& page);

    std::vector<CPropertyPage*> m_pages;
    CString m_caption;
    CImageList m_icons;
    int m_active = -1;
    int m_tabRows = 1;  // that the window has room for
    int m_first;
    BOOL m_isStacked = TRUE;
};
