#pragma once

#include "helpers/window/BizDialog.h"
#include "web/sites/HtmlDialogChild.h"

// One page that fills a panel. The object outlives its window, like the site browser.
class CEmbedBrowserWnd : public CQXBizDialog {
public:
    CEmbedBrowserWnd() : CQXBizDialog(4002, nullptr, 0) {}
    void Navigate(const CString& address) { m_page.Navigate(address); }

private:
    BOOL OnInitDialog() override;
    BOOL OnBizInit() override;
    void OnBizSetFocus() override { m_page.FocusPage(); }
    BOOL OnLinkageMsg(CLinkageParam* bag) override;
    afx_msg void OnSize(UINT type, int cx, int cy);
    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    DECLARE_MESSAGE_MAP()

    CHtmlDialogChild m_page{"embed_browser"};
};
