/*
 * Fits the shared login dialog to phone numbers: both tabs demand a valid one, and the agreement
 * is checked after the fields have passed.
 */
#include "login/DlgLoginTESMIR.h"

#include "outside/sharedon/VersionDefine.h"

bool CDlgLoginTESMIR::OffersScan() const {
    constexpr int EDITION_WITHOUT_SCAN = 5;
    // Decided at run time: edition 5 gets no scan tab, another edition does.
    return IVersionDefine::instance()->GetEdition() != EDITION_WITHOUT_SCAN;
}

bool CDlgLoginTESMIR::CheckInput() {
    if (m_mode == BY_PASSWORD) {
        if (m_phone.IsEmpty())
            return Refuse("请输入手机号！", c_accountId);
        if (m_password.IsEmpty())
            return Refuse("请输入密码！", c_passwordId);
        // "1380000000a" is filled in, yet stops here and puts the focus back on the account.
        return IsValidPhone(m_phone) ? CheckAgreement() : Refuse("手机号不合法！", c_accountId);
    }
    if (m_codePhone.IsEmpty())
        return Refuse("请输入手机号！", c_codePhoneId, MB_OK);
    if (m_code.IsEmpty())
        return Refuse("请输入验证码！", c_codeId, MB_OK);
    return IsValidPhone(m_codePhone) ? CheckAgreement() : Refuse("手机号不合法！", c_codePhoneId);
}

void CDlgLoginTESMIR::OnEnterInSecret() {
    ShowText(c_loginId, "开始...");
    OnLogin();
}
