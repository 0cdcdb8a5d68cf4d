#include <regex>

#include "config/Communication.h"
#include "config/QuoteSys.h"
#include "helpers/window/Background.h"
#include "login/DlgLogin.h"
#include "login/LoginLook.h"
#include "login/LoginPages.h"
#include "login/Services.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/ImageHelper.h"
#include "platform/text/Language.h"
#include "platform/text/Typed.h"
#include "skin/Facette.h"

// What the user sets going in a login dialog. Every request runs in the background.
namespace {

using Dlg = CDlgLogin;
constexpr const char* TITLE = "提示";
constexpr const char* QR_FILE = "skin\\KZRSkins\\Login\\qr.png";
constexpr int ACCOUNT_MUST_BE_CORRECTED = 700, ACCOUNT_INSTEAD_OF_PHONE = 701;
constexpr int CODE_PAUSE = 30;     // seconds
constexpr UINT SLOW_AFTER = 3000;  // milliseconds
constexpr int c_loginControls[] = {Dlg::c_accountId, Dlg::c_passwordId, Dlg::c_codePhoneId, Dlg::c_codeId,
                                   Dlg::c_loginId};

}  // namespace

void CDlgLogin::OnTimer(UINT_PTR id) {
    switch (id) {
        case TIMER_SCAN_STATE:
            PollQRCodeState();
            break;
        case TIMER_END:
            KillTimer(id);
            EndDialog(IDOK);
            break;
        case TIMER_COUNTDOWN:
            --m_secondsToWait;
            ShowCountdown();
            break;
        case TIMER_BUSY:
            ShowText(c_loginId, "服务器响应较慢，请稍候...");
            break;
        default:
            CDialog::OnTimer(id);
    }
}

// --- Login -----------------------------------------------------------------------------------------------------------

void CDlgLogin::ShowText(int id, const char* literal) {
    SetDlgItemText(id, text::InUsersCharacters(literal));
}

bool CDlgLogin::Refuse(const char* text, int focusId, UINT flags) {
    ShowText(c_loginId, look::c_loginText);
    MessageBox(text::InUsersCharacters(text), TITLE, flags);
    if (m_hWnd)  // the program may end meanwhile
        GotoDlgCtrl(GetDlgItem(focusId));
    return false;
}

bool CDlgLogin::CheckAgreement() {
    return IsDlgButtonChecked(c_acceptId) || Refuse("请勾选隐私协议！", c_acceptId);
}

bool CDlgLogin::IsValidPhone(const CString& phone) {
    static const std::regex pattern("1([0-9]{10})");
    return std::regex_match(phone.Str(), pattern);
}

// Enter where no control takes it.
void CDlgLogin::OnOK() {
    if (m_mode != BY_QR_CODE)
        OnLogin();
}

// An account or a code is often pasted with a blank, or typed in the wide digits of an input method.
void CDlgLogin::TidyInput() {
    for (const int id : {c_accountId, c_codeId}) {
        CString typed;
        GetDlgItemText(id, typed);
        if (const CString meant = CString(text::PlainSigns(typed.Str())).Trim(); meant != typed)
            SetDlgItemText(id, meant);
    }
}

void CDlgLogin::OnLogin() {
    if (!m_isBusy)
        TidyInput();
    UpdateData();
    if (m_isBusy || m_hasLoggedIn || !CheckInput())
        return;
    if (m_mode == BY_CODE)
        LogIn(BY_CODE, m_codePhone, m_code);
    else
        LogIn(m_mode, m_phone, m_password);
}

void CDlgLogin::LogIn(int kind, const CString& account, const CString& secret) {
    SetBusy(true);
    InBackground(m_mailbox.GetAddress(), [=, this] {
        LoginAccountInfo info;
        const common::Result result = ILoginAccount::instance()->Login(account, secret, &kind, &info);
        return [=, this] { OnLoginAnswer(kind, result); };
    });
}

void CDlgLogin::OnLoginAnswer(int kind, const common::Result& result) {
    if (result.ok && HasUsableAccount()) {
        m_hasLoggedIn = true;
        ShowText(c_loginId, look::c_loginText);
        SetTimer(TIMER_END, 200);
        return;
    }
    if (m_hWnd)
        SetBusy(false);
    if (!result.ok)
        MessageBox(result.message.c_str(), TITLE);
    if (!m_hWnd)  // the program ended while a message was shown
        return;
    if (kind == BY_QR_CODE)
        GetQRCode();
    else
        GotoDlgCtrl(GetDlgItem(kind == BY_CODE ? c_codeId : c_passwordId));  // selects what was refused
}

// False: the user was told what to do with the account first.
bool CDlgLogin::HasUsableAccount() {
    LoginAccountInfo info;
    ILoginAccount::instance()->GetAccountInfo(info);
    if (info.status == ACCOUNT_MUST_BE_CORRECTED)
        pages::CorrectAccount(info.accountName);
    else if (info.status == ACCOUNT_INSTEAD_OF_PHONE)
        MessageBox(text::InUsersCharacters("为了您的信息安全，请用账号（非手机号）登录，谢谢！"), TITLE);
    else
        return true;
    return false;
}

void CDlgLogin::SetBusy(bool busy) {
    m_isBusy = busy;
    for (int id : c_loginControls)
        GetDlgItem(id)->EnableWindow(!busy);
    ShowText(c_loginId, busy ? "正在登录..." : look::c_loginText);
    if (busy)
        SetTimer(TIMER_BUSY, SLOW_AFTER);
    else
        KillTimer(TIMER_BUSY);
}

void CDlgLogin::OnDestroy() {
    CString account, codePhone, password;
    GetDlgItemText(c_accountId, account);
    GetDlgItemText(c_codePhoneId, codePhone);
    if (m_isRemembering)
        GetDlgItemText(c_passwordId, password);
    ILoginAccount::instance()->SaveLoginInput(account, codePhone, password, m_isRemembering);
    m_mailbox.Renew();
    CDialog::OnDestroy();
}

// The password of one account never stands beside another. What the user typed stays while he corrects the account.
void CDlgLogin::OnAccountChanged() {
    CString account, password;
    GetDlgItemText(c_accountId, account);
    GetDlgItemText(c_passwordId, password);
    if (!password.IsEmpty() && (m_filledIn.IsEmpty() || password.Find(m_filledIn) != 0))
        return;
    m_filledIn = RememberedPassword(account);
    SetDlgItemText(c_passwordId, m_filledIn);
}

void CDlgLogin::OnRememberPassword() {
    m_isRemembering = IsDlgButtonChecked(c_rememberId) != 0;
    if (IQxCommunication* settings = services::Communication()) {
        settings->SetSavePwd(m_isRemembering);
        settings->Save();
    }
}

// --- Code by SMS -----------------------------------------------------------------------------------------------------

void CDlgLogin::RequestVerifyCode() {
    UpdateData();
    if (m_isAskingCode || m_isBusy)
        return;
    if (!IsValidPhone(m_codePhone)) {
        Refuse(m_codePhone.IsEmpty() ? "请输入手机号！" : "手机号不合法！", c_codePhoneId);
        return;
    }
    IQxQuoteSys* settings = services::QuoteSys();
    const CString url = settings ? settings->GetYZMUrl() : CString();
    m_isAskingCode = true;
    ShowText(c_askCodeId, "正在获取...");
    InBackground(m_mailbox.GetAddress(), [=, this, phone = m_codePhone, type = CodeType()] {
        exchanges::VerifyCodeReply reply;
        const bool arrived = exchanges::RequestVerifyCode(url, phone, type, reply);
        return [=, this] { OnVerifyCodeAnswer(arrived, reply); };
    });
}

void CDlgLogin::OnVerifyCodeAnswer(bool arrived, const exchanges::VerifyCodeReply& reply) {
    m_isAskingCode = false;
    ShowText(c_askCodeId, "获取验证码");
    if (!arrived || IsCodeRefused(reply.code)) {
        MessageBox(arrived ? reply.message : text::InUsersCharacters("验证码获取失败，请检查网络后重试"), TITLE);
        return;
    }
    m_secondsToWait = CODE_PAUSE;
    SetTimer(TIMER_COUNTDOWN, 1000);
    ShowCountdown();
    if (m_mode == BY_CODE)
        GetDlgItem(c_codeId)->SetFocus();
}

void CDlgLogin::ShowCountdown() {
    CString text;
    text.Format("重新获取(%ds)", m_secondsToWait);
    ShowText(c_countdownId, text);
    if (m_secondsToWait <= 0)
        KillTimer(TIMER_COUNTDOWN);
    if (m_secondsToWait <= 0 || m_secondsToWait == CODE_PAUSE)
        PlaceControls();
}

// --- QR code ---------------------------------------------------------------------------------------------------------

void CDlgLogin::GetQRCode() {
    SetScanState("");
    m_qrCode = {};
    m_qrPicture.Destroy();
    IQxQuoteSys* settings = services::QuoteSys();
    const CString url = settings ? settings->GetQRCodeUrl() : CString();
    InBackground(m_mailbox.GetAddress(), [=, this, type = QRLoginType()] {
        exchanges::QRCode code;
        const bool loaded =
            exchanges::CreateQRCode(url, type, code) && CImageHelper::LoadImageFromUrl(code.imageUrl.Str(), QR_FILE);
        return [=, this] { OnQRCode(loaded, code); };
    });
}

void CDlgLogin::OnQRCode(bool loaded, const exchanges::QRCode& code) {
    if (!loaded || !m_qrPicture.Load(QR_FILE, CXIMAGE_FORMAT_PNG)) {
        SetScanState(FAILED);
        return;
    }
    g_loginLog.FormatLog(0, "", "下载二维码成功");
    m_qrCode = code;
    SetScanState("NOSCAN");
}

void CDlgLogin::PollQRCodeState() {
    if (m_mode != BY_QR_CODE || m_isAskingScanState || m_isBusy || m_hasLoggedIn || m_qrCode.uuid.IsEmpty())
        return;
    IQxQuoteSys* settings = services::QuoteSys();
    const CString url = settings ? settings->GetQRCodeStateUrl() : CString();
    m_isAskingScanState = true;
    InBackground(m_mailbox.GetAddress(), [=, this, uuid = m_qrCode.uuid] {
        exchanges::QRCodeState state;
        exchanges::AskQRCodeState(url, uuid, state);
        return [=, this] {
            m_isAskingScanState = false;
            if (uuid == m_qrCode.uuid)  // not of a code that was replaced since
                OnQRCodeState(state);
        };
    });
}

void CDlgLogin::OnQRCodeState(const exchanges::QRCodeState& state) {
    if (state.state == "LOGIN") {
        m_qrCode.uuid.Empty();
        HttpHelper::setUserInfo(state.token, state.ucId);
        LogIn(BY_QR_CODE, m_phone, m_password);
    } else if (state.state == "EXPIRE" || state.state == "SCAN" || state.state == "NOSCAN") {
        if (state.state == "EXPIRE")
            m_qrCode.uuid.Empty();
        SetScanState(state.state);
    }
}

// The cover over the picture says what has become of the code; a click on it gets a new one.
void CDlgLogin::SetScanState(const CString& state) {
    const bool canRefresh = state == "EXPIRE" || state == FAILED;
    const bool isCovered = m_mode == BY_QR_CODE && (canRefresh || state == "SCAN");
    const CRect& place = look::c_qrPlace;
    CWnd* cover = GetDlgItem(c_scanCoverId);
    Facette_SubclassWindow(*cover, canRefresh ? "login.btn.expirqr" : "login.btn.scanqr");
    ShowText(c_scanCoverId, state == "EXPIRE" ? "二维码已失效\n点击刷新"
                            : canRefresh      ? "二维码加载失败\n点击刷新"
                                              : "扫描成功\n请在手机上确认登录");
    cover->EnableWindow(canRefresh);
    cover->SetWindowPos(nullptr, place.left, place.top, place.Width(), place.Height(),
                        SWP_NOZORDER | SWP_NOACTIVATE | (isCovered ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
    if (m_scanState != state)
        InvalidateRect(&place);
    m_scanState = state;
    cover->Invalidate();
}

// --- Pages -----------------------------------------------------------------------------------------------------------

void CDlgLogin::OnAgreement() {
    pages::ShowAgreement();
}
void CDlgLogin::OnFindPassword() {
    pages::FindPassword(FindPasswordClientType());
}
void CDlgLogin::OnFindAccount() {
    pages::FindAccount();
}
void CDlgLogin::OnRegister() {
    pages::Register();
}
