/*
 * Fits the shared login dialog to account names: the password tab takes text that is not empty,
 * while the code tab also wants a valid phone. Checks stop at the first refusal, so the agreement
 * is looked at last.
 */
#include "login/DlgLoginSorvane.h"

#include "outside/sharedon/VersionDefine.h"
#include "platform/text/Language.h"
#include "skin/Facette.h"

CString CDlgLoginSorvane::ClientType() {
    return std::to_string(IVersionDefine::instance()->GetClientType());
}

int CDlgLoginSorvane::FindPasswordClientType() const {
    return IVersionDefine::instance()->GetClientType();
}

BOOL CDlgLoginSorvane::OnInitDialog() {
    const BOOL result = CDlgLogin::OnInitDialog();
    for (int id : {c_askCodeId, c_countdownId, c_passwordTabShownId, c_codeTabShownId, c_scanTabShownId})
        Facette_SubclassWindow(::GetDlgItem(m_hWnd, id), "static10");
    // "%s" becomes the app name, so the label names the running product.
    SetDlgItemText(c_agreementId, text::InUsersCharacters("%s 《隐私协议》", IVersionDefine::instance()->GetAppName()));
    return result;
}

bool CDlgLoginSorvane::CheckInput() {
    if (m_mode == BY_PASSWORD) {
        if (m_phone.IsEmpty())
            return Refuse("请输入账号！", c_accountId, MB_OK);
        // No phone check here: "name" passes, though the code tab refuses it.
        return m_password.IsEmpty() ? Refuse("请输入密码！", c_passwordId, MB_OK) : CheckAgreement();
    }
    if (m_codePhone.IsEmpty())
        return Refuse("请输入账号！", c_codePhoneId, MB_OK);
    if (m_code.IsEmpty())
        return Refuse("请输入验证码！", c_codeId, MB_OK);
    return IsValidPhone(m_codePhone) ? CheckAgreement() : Refuse("手机号不合法！", c_codePhoneId);
}
