#include "login/DlgLoginTESMIR.h"

#include "outside/sharedon/VersionDefine.h"

bool CDlgLoginTESMIR::OffersScan() const {
    constexpr int EDITION_WITHOUT_SCAN = 5;
    return IVersionDefine::instance()->GetEdition() != EDITION_WITHOUT_SCAN;
}

bool CDlgLoginTESMIR::CheckInput() {
    if (m_mode == BY_PASSWORD) {
        if (m_phone.IsEmpty())
            return Refuse("请输入手机号！", 6110);
        if (m_password.IsEmpty())
            return Refuse("请输入密码！", 6118);
        return IsValidPhone(m_phone) ? CheckAgreement() : Refuse("手机号不合法！", 6110);
    }
    if (m_codePhone.IsEmpty())
        return Refuse("请输入手机号！", 6153, MB_OK);
    if (m_code.IsEmpty())
        return Refuse("请输入验证码！", 6154, MB_OK);
    return IsValidPhone(m_codePhone) ? CheckAgreement() : Refuse("手机号不合法！", 6153);
}

void CDlgLoginTESMIR::OnEnterInSecret() {
    SetDlgItemText(6121, "开始...");
    OnLogin();
}
