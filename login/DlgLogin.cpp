#include "login/DlgLogin.h"

#include <algorithm>

#include "app/MainWnd.h"
#include "config/Communication.h"
#include "login/LoginLook.h"
#include "login/Services.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/text/Language.h"
#include "skin/Facette.h"

// The window and its panels. What the user sets going: DlgLoginActions.cpp.
namespace {

using Dlg = CDlgLogin;
constexpr DWORD EDIT = ES_AUTOHSCROLL | WS_TABSTOP, LABEL = SS_NOTIFY | SS_CENTERIMAGE, CENTERED = LABEL | SS_CENTER;

// Their places are those of the panel that is shown.
constexpr DialogItem c_items[] = {
    {"Edit", "", Dlg::c_accountId, 0, 0, 9, 9, EDIT},
    {"Edit", "", Dlg::c_passwordId, 0, 0, 9, 9, EDIT | ES_PASSWORD},
    {"Edit", "", Dlg::c_codePhoneId, 0, 0, 9, 9, EDIT | ES_NUMBER},
    {"Edit", "", Dlg::c_codeId, 0, 0, 9, 9, EDIT},
    {"Button", "阅读并接受", Dlg::c_acceptId, 0, 0, 9, 9, BS_AUTOCHECKBOX | WS_TABSTOP},
    {"Static", "Velmora 《隐私协议》", Dlg::c_agreementId, 0, 0, 9, 9, LABEL},
    {"Button", look::c_loginText, Dlg::c_loginId, 0, 0, 9, 9, BS_PUSHBUTTON | WS_TABSTOP},
    {"Button", "记住密码", Dlg::c_rememberId, 0, 0, 9, 9, BS_AUTOCHECKBOX | WS_TABSTOP},
    {"Static", "忘记密码？", Dlg::c_findPasswordId, 0, 0, 9, 9, LABEL | SS_RIGHT},
    {"Static", "忘记密码？", Dlg::c_findPasswordTooId, 0, 0, 9, 9, LABEL | SS_RIGHT, 0, true},
    {"Static", "忘记账号？", Dlg::c_findAccountId, 0, 0, 9, 9, LABEL | SS_RIGHT, 0, true},
    {"Static", "忘记账号？", Dlg::c_findAccountTooId, 0, 0, 9, 9, LABEL | SS_RIGHT, 0, true},
    {"Button", "注册", Dlg::c_registerId, 0, 0, 9, 9, BS_PUSHBUTTON, 0, true},
    {"Static", "获取验证码", Dlg::c_askCodeId, 0, 0, 9, 9, CENTERED},
    {"Static", "重新获取(30s)", Dlg::c_countdownId, 0, 0, 9, 9, SS_CENTER | SS_CENTERIMAGE, 0, true},
    {"Static", "账号登录", Dlg::c_passwordTabId, 0, 0, 9, 9, CENTERED},
    {"Static", "验证码登录", Dlg::c_codeTabId, 0, 0, 9, 9, CENTERED},
    {"Static", "扫一扫登录", Dlg::c_scanTabId, 0, 0, 9, 9, CENTERED},
    {"Static", "账号登录", Dlg::c_passwordTabShownId, 0, 0, 9, 9, CENTERED},
    {"Static", "验证码登录", Dlg::c_codeTabShownId, 0, 0, 9, 9, CENTERED},
    {"Static", "扫一扫登录", Dlg::c_scanTabShownId, 0, 0, 9, 9, CENTERED},
    {"Static", "", Dlg::c_tabLineId, 0, 0, 9, 9, SS_LEFT},
    {"Static", "", Dlg::c_scanHintId, 0, 0, 9, 9, SS_CENTER | SS_CENTERIMAGE},
    {"Button", "", Dlg::c_scanCoverId, 0, 0, 9, 9, BS_PUSHBUTTON | BS_MULTILINE, 0, true},
    {"Static", "", Dlg::c_versionId, 0, 0, 9, 9, SS_RIGHT | SS_CENTERIMAGE},
    {"Button", "×", IDCANCEL, 0, 0, 9, 9, BS_PUSHBUTTON},
};
constexpr DialogTemplate c_login{"", 0, 0, 352, 214, WS_POPUP | WS_CLIPCHILDREN, c_items, WS_EX_APPWINDOW};
const DialogResource c_resource(ThisModule(), Dlg::IDD, c_login);

constexpr int c_links[] = {Dlg::c_findPasswordId,   Dlg::c_findPasswordTooId, Dlg::c_findAccountId,
                           Dlg::c_findAccountTooId, Dlg::c_askCodeId,         Dlg::c_agreementId,
                           Dlg::c_passwordTabId,    Dlg::c_codeTabId,         Dlg::c_scanTabId,
                           Dlg::c_loginId,          Dlg::c_scanCoverId,       IDCANCEL};
constexpr int c_inFields[] = {Dlg::c_accountId, Dlg::c_passwordId, Dlg::c_codePhoneId,
                              Dlg::c_codeId,    Dlg::c_askCodeId,  Dlg::c_countdownId};
constexpr int c_dragHeight = 160;

struct Named {
    int id;
    const char* text;
};
constexpr Named c_hints[] = {{Dlg::c_accountId, "请输入账号"},
                             {Dlg::c_passwordId, "请输入密码"},
                             {Dlg::c_codePhoneId, "请输入账号"},
                             {Dlg::c_codeId, "请输入验证码"}};
constexpr Named c_skinItems[] = {
    {IDCANCEL, "login.btn.close"},
    {Dlg::c_loginId, "login.btn.login"},
    {Dlg::c_registerId, "login.btn.register"},
    {Dlg::c_rememberId, "checkbutton"},
    {Dlg::c_acceptId, "checkbutton"},
    {Dlg::c_agreementId, "static5"},
    {Dlg::c_findPasswordId, "static2"},
    {Dlg::c_findAccountId, "static2"},
    {Dlg::c_findPasswordTooId, "static3"},
    {Dlg::c_findAccountTooId, "static3"},
    {Dlg::c_versionId, "static7"},
    {Dlg::c_scanHintId, "static9"},
    {Dlg::c_askCodeId, "login.btn.bg"},
    {Dlg::c_passwordTabId, "static2"},
    {Dlg::c_codeTabId, "static2"},
    {Dlg::c_scanTabId, "static2"},
    {Dlg::c_passwordTabShownId, "static8"},
    {Dlg::c_codeTabShownId, "static8"},
    {Dlg::c_scanTabShownId, "static8"},
    {Dlg::c_countdownId, "login.btn.timebg"},
    {Dlg::c_tabLineId, "login.linebg"},
};

}  // namespace

BEGIN_MESSAGE_MAP(CDlgLogin, CDialog)
ON_WM_ERASEBKGND()
ON_WM_CTLCOLOR()
ON_WM_SETCURSOR()
ON_WM_LBUTTONDOWN()
ON_WM_TIMER()
ON_WM_DESTROY()
ON_BN_CLICKED(c_loginId, OnLogin)
ON_EN_CHANGE(c_accountId, OnAccountChanged)
ON_BN_CLICKED(c_rememberId, OnRememberPassword)
ON_BN_CLICKED(c_registerId, OnRegister)
ON_BN_CLICKED(c_scanCoverId, OnRefreshQRCode)
ON_STN_CLICKED(c_passwordTabId, ShowAccountPanel)
ON_STN_CLICKED(c_codeTabId, ShowCodePanel)
ON_STN_CLICKED(c_scanTabId, ShowScanPanel)
ON_STN_CLICKED(c_askCodeId, RequestVerifyCode)
ON_STN_CLICKED(c_agreementId, OnAgreement)
ON_STN_CLICKED(c_findPasswordId, OnFindPassword)
ON_STN_CLICKED(c_findPasswordTooId, OnFindPassword)
ON_STN_CLICKED(c_findAccountId, OnFindAccount)
ON_STN_CLICKED(c_findAccountTooId, OnFindAccount)
END_MESSAGE_MAP()

CDlgLogin::CDlgLogin() : CDialog(IDD), m_field(look::c_field) {}

void CDlgLogin::DoDataExchange(CDataExchange* dx) {
    CDialog::DoDataExchange(dx);
    DDX_Text(dx, c_accountId, m_phone);
    DDV_MaxChars(dx, m_phone, 11);
    DDX_Text(dx, c_passwordId, m_password);
    DDV_MaxChars(dx, m_password, 20);
    DDX_Text(dx, c_codePhoneId, m_codePhone);
    DDV_MaxChars(dx, m_codePhone, 11);
    DDX_Text(dx, c_codeId, m_code);
    DDV_MaxChars(dx, m_code, 20);
}

BOOL CDlgLogin::OnInitDialog() {
    FillInLastLogin();
    CDialog::OnInitDialog();
    CheckDlgButton(c_acceptId, BST_CHECKED);
    CheckDlgButton(c_rememberId, m_isRemembering);
    for (const Named& item : c_skinItems)
        Facette_SubclassWindow(::GetDlgItem(m_hWnd, item.id), item.text);
    if (IVersionDefine::instance()->GetEdition() <= 3) {
        Facette_SubclassWindow(::GetDlgItem(m_hWnd, c_accountId), "edit");
        Facette_SubclassWindow(::GetDlgItem(m_hWnd, c_passwordId), "edit");
    }
    SetFonts();
    TakeOverFrameLook();
    for (const Named& hint : c_hints)
        SendDlgItemMessage(hint.id, EM_SETCUEBANNER, TRUE, LPARAM(text::InUsersCharacters(hint.text).GetString()));
    SetDlgItemText(c_versionId, "V" + IVersionDefine::instance()->GetVersion());
    SetDlgItemText(c_scanHintId,
                   text::InUsersCharacters("%sApp - 我的 - 扫一扫", IVersionDefine::instance()->GetAppName()));
    SetWindowPos(nullptr, 0, 0, look::c_window.cx, look::c_window.cy, SWP_NOMOVE | SWP_NOZORDER);
    CenterWindow();
    ShowAccountPanel();
    SetForegroundWindow();
    const int first = GetDlgItem(c_accountId)->GetWindowTextLength() ? c_passwordId : c_accountId;
    GotoDlgCtrl(GetDlgItem(first));  // selects a remembered password
    return FALSE;
}

void CDlgLogin::FillInLastLogin() {
    IQxCommunication* settings = services::Communication();
    if (!settings) {
        g_loginLog.Error("加载IQxCommunication失败！");
        return;
    }
    settings->GetLastLoginAccount(m_phone);
    settings->GetLastCodeLoginName(m_codePhone);
    m_isRemembering = settings->GetSavePwd() == 1;
    settings->GetRegisterAccount(&m_accounts);
    m_password = m_filledIn = RememberedPassword(m_phone);
}

CString CDlgLogin::RememberedPassword(const CString& account) const {
    constexpr int FIELDS = 4;
    for (int i = 0; m_isRemembering && i + 1 < m_accounts.GetSize(); i += FIELDS) {
        if (m_accounts[i] == account)
            return m_accounts[i + 1];
    }
    return "";
}

void CDlgLogin::TakeOverFrameLook() {
    IMainWnd* main = MainWnd();
    if (!main)
        return;
    CString title;
    CWnd::FromHandle(main->GetMainHwnd())->GetWindowText(title);
    SetWindowText(title);
    SetIcon(main->GetAppIcon(), TRUE);
    SetIcon(main->GetAppIcon(), FALSE);
}

void CDlgLogin::SetFonts() {
    const auto make = [](CFont& font, int height) {
        font.CreateFont(-height, 0, 0, 0, FW_NORMAL, 0, 0, 0, GB2312_CHARSET, 0, 0, 0, 0, "微软雅黑");
    };
    make(m_font, 14);
    make(m_tabFont, 15);
    m_smallFont.CreatePointFont(80, "微软雅黑");
    for (int id : {c_accountId, c_passwordId, c_codePhoneId, c_codeId, c_askCodeId, c_countdownId, c_scanHintId})
        GetDlgItem(id)->SetFont(&m_font);
    for (int id : {c_passwordTabId, c_codeTabId, c_scanTabId, c_passwordTabShownId, c_codeTabShownId, c_scanTabShownId})
        GetDlgItem(id)->SetFont(&m_tabFont);
    for (int id : {c_versionId, c_rememberId, c_acceptId, c_agreementId})
        GetDlgItem(id)->SetFont(&m_smallFont);
    for (int id : {c_findPasswordId, c_findAccountId})  // they share their look with the tabs
        Facette_Static_SetFontEx(::GetDlgItem(m_hWnd, id), m_smallFont, FALSE);
}

// --- Panels ----------------------------------------------------------------------------------------------------------

void CDlgLogin::PlaceControls() {
    enum Panel { PASSWORD = 1, CODE = 2, SCAN = 4 };
    struct Place {
        int id;
        int x, y, width, height;
        unsigned panels;
    };
    const int code = TabLeft(BY_CODE), scan = TabLeft(BY_QR_CODE);
    const unsigned scanTab = OffersScan() ? PASSWORD | CODE : 0;
    const Place places[] = {
        {c_passwordTabId, 365, 64, 72, 24, CODE | SCAN},
        {c_passwordTabShownId, 365, 64, 72, 24, PASSWORD},
        {c_codeTabId, code, 64, 80, 24, PASSWORD | SCAN},
        {c_codeTabShownId, code, 64, 80, 24, CODE},
        {c_scanTabId, scan, 64, 80, 24, scanTab},
        {c_scanTabShownId, scan, 64, 80, 24, SCAN},
        {c_tabLineId, m_mode == BY_PASSWORD ? 387 : TabLeft(m_mode) + 25, 95, 29, 3, PASSWORD | CODE | SCAN},
        {c_accountId, 370, 138, 260, 20, PASSWORD},
        {c_passwordId, 370, 193, 260, 20, PASSWORD},
        {c_codePhoneId, 370, 138, 260, 20, CODE},
        {c_codeId, 370, 193, 145, 20, CODE},
        {c_askCodeId, 520, 192, 115, 22, m_secondsToWait > 0 ? 0u : CODE},
        {c_countdownId, 520, 192, 115, 22, m_secondsToWait > 0 ? CODE : 0u},
        {c_acceptId, 361, 241, 80, 24, PASSWORD | CODE},
        {c_agreementId, 441, 241, 179, 24, PASSWORD | CODE},
        {c_loginId, 360, 300, 280, 48, PASSWORD | CODE},
        {c_rememberId, 361, 357, 85, 24, PASSWORD},
        {c_findPasswordId, 556, 357, 84, 24, PASSWORD},
        {c_versionId, 560, 400, 110, 17, PASSWORD | CODE | SCAN},
        {c_scanHintId, 360, 340, 258, 22, SCAN},
        {IDCANCEL, 665, 13, 24, 24, PASSWORD | CODE | SCAN},
    };
    const unsigned panel = 1u << (m_mode - 1);
    for (const Place& place : places) {
        const UINT show = place.panels & panel ? SWP_SHOWWINDOW : SWP_HIDEWINDOW;
        GetDlgItem(place.id)->SetWindowPos(nullptr, place.x, place.y, place.width, place.height,
                                           SWP_NOZORDER | SWP_NOACTIVATE | show);
    }
}

void CDlgLogin::ShowPanel(Mode mode) {
    if (m_isBusy)
        return;
    UpdateData();
    m_mode = mode;
    Facette_SubclassWindow(m_hWnd, mode == BY_QR_CODE ? "loginMain" : "loginMain2");
    PlaceControls();
    SetScanState(m_scanState);
    const int first = mode == BY_PASSWORD ? c_accountId : c_codePhoneId;
    const int second = mode == BY_PASSWORD ? c_passwordId : c_codeId;
    if (mode == BY_QR_CODE)
        SetFocus();
    else
        GotoDlgCtrl(GetDlgItem(GetDlgItem(first)->GetWindowTextLength() ? second : first));
    Invalidate();
    UpdateWindow();
}

void CDlgLogin::ShowScanPanel() {
    ShowPanel(BY_QR_CODE);
    if (m_mode != BY_QR_CODE || m_isScanOpened)
        return;
    m_isScanOpened = true;
    GetQRCode();
    SetTimer(TIMER_SCAN_STATE, 1000);
}

// --- Look ------------------------------------------------------------------------------------------------------------

BOOL CDlgLogin::OnEraseBkgnd(CDC* dc) {
    look::DrawWindow(*dc, {GetIcon(TRUE), IVersionDefine::instance()->GetAppName()}, m_mode != BY_QR_CODE);
    if (m_mode == BY_QR_CODE)
        look::DrawQRCode(*dc, m_qrPicture, "正在加载二维码...");
    return TRUE;
}

HBRUSH CDlgLogin::OnCtlColor(CDC* dc, CWnd* control, UINT kind) {
    const HBRUSH usual = CDialog::OnCtlColor(dc, control, kind);
    if (!std::ranges::count(c_inFields, control->GetDlgCtrlID()))
        return usual;
    dc->SetBkColor(look::c_field);
    return m_field;
}

BOOL CDlgLogin::OnSetCursor(CWnd* window, UINT hitTest, UINT message) {
    for (int id : c_links) {
        if (window && window->GetParent() == this && window->GetDlgCtrlID() == id) {
            ::SetCursor(::LoadCursor(nullptr, IDC_HAND));
            return TRUE;
        }
    }
    return CDialog::OnSetCursor(window, hitTest, message);
}

// The upper part moves the window as a caption does.
void CDlgLogin::OnLButtonDown(UINT flags, CPoint point) {
    CDialog::OnLButtonDown(flags, point);
    if (point.y > c_dragHeight)
        return;
    ClientToScreen(&point);
    PostMessage(WM_NCLBUTTONDOWN, HTCAPTION, MAKELPARAM(point.x, point.y));
}

BOOL CDlgLogin::PreTranslateMessage(MSG* message) {
    if (message->message == WM_KEYDOWN && message->wParam == VK_RETURN && ::GetParent(message->hwnd) == m_hWnd) {
        const int id = ::GetDlgCtrlID(message->hwnd);
        if (id == c_accountId || id == c_codePhoneId) {
            NextDlgCtrl();
            return TRUE;
        }
        if (id == c_passwordId || id == c_codeId) {
            OnEnterInSecret();
            return TRUE;
        }
    }
    return CDialog::PreTranslateMessage(message);
}
