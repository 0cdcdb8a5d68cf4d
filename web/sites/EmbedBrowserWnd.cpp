/*
 * Fills a panel with one page that follows the panel's size and reloads on the toolbar's refresh
 * button.
 */
#include "web/sites/EmbedBrowserWnd.h"

#include "app/Linkage.h"
#include "outside/sharedon/LinkageParam.h"

// The page covers the whole panel, so erasing the background would just flicker.
BEGIN_MESSAGE_MAP(CEmbedBrowserWnd, CQXBizDialog)
ON_WM_SIZE()
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

BOOL CEmbedBrowserWnd::OnInitDialog() {
    CQXBizDialog::OnInitDialog();
    CRect client;
    GetClientRect(&client);
    // If creation fails, the panel still opens, without a page.
    if (m_page.Create(this))
        m_page.SetWindowPos(nullptr, 0, 0, client.Width(), client.Height(), SWP_NOZORDER | SWP_SHOWWINDOW);
    return TRUE;
}

BOOL CEmbedBrowserWnd::OnBizInit() {
    RegisterLinkage(LINKAGE_TOOL_BUTTON);
    return CQXBizDialog::OnBizInit();
}

BOOL CEmbedBrowserWnd::OnLinkageMsg(CLinkageParam* bag) {
    if (bag->m_nMsgId == LINKAGE_TOOL_BUTTON && bag->GetString("toolbar_id") == "refresh")
        m_page.Refresh();
    return FALSE;
}

void CEmbedBrowserWnd::OnSize(UINT type, int cx, int cy) {
    CQXBizDialog::OnSize(type, cx, cy);
    // The first WM_SIZE may come before OnInitDialog has made the page.
    if (m_page.GetSafeHwnd())
        m_page.MoveWindow(0, 0, cx, cy);
}
