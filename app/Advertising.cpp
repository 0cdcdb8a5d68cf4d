/*
 * Shows a web page in a modeless dialog of 800 by 600 pixels, which closes when its element
 * ButtonOK or ButtonCancel is clicked.
 */
#include "app/Advertising.h"

static constexpr DialogTemplate c_advertising{"广告", 0, 0, 316, 183, 0x80C808C8};
static const DialogResource c_res334(ThisModule(), 334, c_advertising);

BOOL CDlgAdvertising::Show(const CString& address, CWnd* owner) {
    // Stored before Create(), because OnInitDialog() runs inside it and navigates there.
    m_address = address;
    if (!Create(334, owner))
        return FALSE;
    SetWindowPos(nullptr, 0, 0, 800, 600, SWP_NOMOVE | SWP_NOZORDER);
    ShowWindow(SW_SHOW);
    CenterWindow();
    return TRUE;
}

BOOL CDlgAdvertising::OnInitDialog() {
    CDHtmlDialog::OnInitDialog();
    if (!m_address.IsEmpty())
        Navigate(m_address);
    return TRUE;
}

void CDlgAdvertising::OnElementClick(const CString& id) {
    if (id == "ButtonOK" || id == "ButtonCancel")
        PostMessage(WM_CLOSE);
}
