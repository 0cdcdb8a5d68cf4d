#include "login/DlgCefPop.h"

#include "helpers/window/OwnPages.h"
#include "skin/Facette.h"

namespace {

constexpr DialogTemplate c_page{"Dialog", 0, 0, 316, 183, WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_CLIPCHILDREN};
const DialogResource c_res6023(ThisModule(), 6023, c_page);

}  // namespace

BEGIN_MESSAGE_MAP(CDlgCefPop, CDialog)
ON_WM_SIZE()
ON_WM_DESTROY()
END_MESSAGE_MAP()

BOOL CDlgCefPop::OnInitDialog() {
    CDialog::OnInitDialog();
    Facette_SubclassWindow(m_hWnd, "modelset");
    SetWindowText(m_caption);
    SetWindowPos(nullptr, 0, 0, GetSystemMetrics(SM_CXSCREEN) * 60 / 100, GetSystemMetrics(SM_CYSCREEN) * 80 / 100,
                 SWP_NOZORDER);
    CenterWindow();
    CRect client;
    GetClientRect(&client);
    m_page = web::Page::Create(m_hWnd, client, m_client, OwnPageSettings({CSimpleClient::CHANGE_CODE}));
    if (!m_page)
        return TRUE;
    m_page->Load(m_url);
    ::SetFocus(m_page->Window());
    return FALSE;
}

void CDlgCefPop::OnSize(UINT type, int cx, int cy) {
    CDialog::OnSize(type, cx, cy);
    if (m_page)
        ::MoveWindow(m_page->Window(), 0, 0, cx, cy, TRUE);
}

void CDlgCefPop::OnDestroy() {
    m_page.reset();
    Facette_UnsubclassWindow(m_hWnd);
    CDialog::OnDestroy();
}
