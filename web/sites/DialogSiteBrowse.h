/*
 * Declares the tabbed site window, whose state is the tab control and a list of pages in the same
 * order. Buttons, menu and page messages lead to a tab index, and PageAt turns that into a page.
 * An index that fits no page gives null, so a late message about a closed tab has no effect.
 */
#pragma once

#include "helpers/window/BizDialog.h"
#include "web/sites/HtmlDialogChild.h"

// Web sites in tabs. The object outlives its window: the plug-in makes that again for the next request.
class CDialogSiteBrowse : public CQXBizDialog {
public:
    CDialogSiteBrowse() : CQXBizDialog(4001, nullptr, 0) {}
    // An address that already has a tab is selected there, not loaded again.
    void OpenAddress(const CString& address);

    BOOL PreTranslateMessage(MSG* message) override;

private:
    int Count() const { return static_cast<int>(m_openPages.size()); }
    CHtmlDialogChild* PageAt(int tab) const { return tab >= 0 && tab < Count() ? m_openPages[tab].get() : nullptr; }
    int TabOf(LPARAM pageWindow) const;  // -1: closed since
    void OpenTab(const CString& title, const CString& address);
    void CloseTab(int tab);
    void ShowTitles();
    void ShowSelected();
    void NamePage();
    void Arrange();
    void RunOnTab(int tab, UINT button);

    BOOL OnBizInit() override;
    void OnBizSetFocus() override;
    BOOL OnLinkageMsg(CLinkageParam* bag) override;
    BOOL GetKeyboardContext(KeyboardAttachInfo* info) override;
    BOOL OnInitDialog() override;
    // Cancelling hides the panel; the tabs stay open.
    void OnCancel() override { OnCloseButton(); }
    afx_msg void OnSize(UINT type, int cx, int cy);
    // The bar acts on the selected tab, the tab menu on the one under the cursor.
    afx_msg void OnButton(UINT id) { RunOnTab(m_tabs.GetCurSel(), id); }
    afx_msg void OnCloseButton();
    afx_msg void OnTabChosen(NMHDR*, LRESULT*) { ShowSelected(); }
    afx_msg void OnTabMenu(NMHDR*, LRESULT*);
    afx_msg LRESULT OnNewWindow(WPARAM, LPARAM page);
    afx_msg LRESULT OnTitleChanged(WPARAM, LPARAM page);
    afx_msg LRESULT OnHistoryChanged(WPARAM, LPARAM page);
    afx_msg LRESULT OnMayClose(WPARAM, LPARAM page);
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

    CTabCtrl m_tabs;
    // Its tools carry the tab index plus one as id.
    CToolTipCtrl m_tips;
    std::vector<std::unique_ptr<CHtmlDialogChild>> m_openPages;  // in the order of the tabs
};

CString TabTextOf(const CString& title);  // its first eight characters
