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

constexpr DWORD EDIT = ES_AUTOHSCROLL | WS_TABSTOP, LABEL = SS_NOTIFY | SS_CENTERIMAGE, CENTERED = LABEL | SS_CENTER;

// Their places are those of the panel that is shown.
constexpr DialogItem c_items[] = {
    {"Edit", "", 6110, 0, 0, 9, 9, EDIT},
    {"Edit", "", 6118, 0, 0, 9, 9, EDIT | ES_PASSWORD},
    {"Edit", "", 6153, 0, 0, 9, 9, EDIT | ES_NUMBER},
    {"Edit", "", 6154, 0, 0, 9, 9, EDIT},
    {"Button", "阅读并接受", 6135, 0, 0, 9, 9, BS_AUTOCHECKBOX | WS_TABSTOP},
    {"Static", "Velmora 《隐私协议》", 6136, 0, 0, 9, 9, LABEL},
    {"Button", look::c_loginText, 6121, 0, 0, 9, 9, BS_PUSHBUTTON | WS_TABSTOP},
    {"Button", "记住密码", 6119, 0, 0, 9, 9, BS_AUTOCHECKBOX | WS_TABSTOP},
    {"Static", "忘记密码？", 6120, 0, 0, 9, 9, LABEL | SS_RIGHT},
    {"Static", "忘记密码？", 6122, 0, 0, 9, 9, LABEL | SS_RIGHT, 0, true},
    {"Static", "忘记账号？", 6130, 0, 0, 9, 9, LABEL | SS_RIGHT, 0, true},
    {"Static", "忘记账号？", 6131, 0, 0, 9, 9, LABEL | SS_RIGHT, 0, true},
    {"Button", "注册", 6101, 0, 0, 9, 9, BS_PUSHBUTTON, 0, true},
    {"Static", "获取验证码", 6132, 0, 0, 9, 9, CENTERED},
    {"Static", "重新获取(30s)", 6134, 0, 0, 9, 9, SS_CENTER | SS_CENTERIMAGE, 0, true},
    {"Static", "账号登录", 6139, 0, 0, 9, 9, CENTERED},
    {"Static", "验证码登录", 6140, 0, 0, 9, 9, CENTERED},
    {"Static", "扫一扫登录", 6141, 0, 0, 9, 9, CENTERED},
    {"Static", "账号登录", 6142, 0, 0, 9, 9, CENTERED},
    {"Static", "验证码登录", 6143, 0, 0, 9, 9, CENTERED},
    {"Static", "扫一扫登录", 6144, 0, 0, 9, 9, CENTERED},
    {"Static", "", 6151, 0, 0, 9, 9, SS_LEFT},
    {"Static", "", 6145, 0, 0, 9, 9, SS_CENTER | SS_CENTERIMAGE},
    {"Button", "", 6148, 0, 0, 9, 9, BS_PUSHBUTTON | BS_MULTILINE, 0, true},
    {"Static", "", 6104, 0, 0, 9, 9, SS_RIGHT | SS_CENTERIMAGE},
    {"Button", "×", IDCANCEL, 0, 0, 9, 9, BS_PUSHBUTTON},
};
constexpr DialogTemplate c_login{"", 0, 0, 352, 214, WS_POPUP | WS_CLIPCHILDREN, c_items, WS_EX_APPWINDOW};
const DialogResource c_res6156(ThisModule(), 6156, c_login);

constexpr int c_links[] = {6120, 6122, 6130, 6131, 6132, 6136, 6139, 6140, 6141, 6121, 6148, IDCANCEL};
constexpr int c_inFields[] = {6110, 6118, 6153, 6154, 6132, 6134};
constexpr int c_dragHeight = 160;

struct Named {
    int id;
    const char* text;
};
constexpr Named c_hints[] = {{6110, "请输入账号"}, {6118, "请输入密码"}, {6153, "请输入账号"}, {6154, "请输入验证码"}};
constexpr Named c_skinItems[] = {
    {IDCANCEL, "login.btn.close"},
    {6121, "login.btn.login"},
    {6101, "login.btn.register"},
    {6119, "checkbutton"},
    {6135, "checkbutton"},
    {6136, "static5"},
    {6120, "static2"},
    {6130, "static2"},
    {6122, "static3"},
    {6131, "static3"},
    {6104, "static7"},
    {6145, "static9"},
    {6132, "login.btn.bg"},
    {6139, "static2"},
    {6140, "static2"},
    {6141, "static2"},
    {6142, "static8"},
    {6143, "static8"},
    {6144, "static8"},
    {6134, "login.btn.timebg"},
    {6151, "login.linebg"},
};

}  // namespace

BEGIN_MESSAGE_MAP(CDlgLogin, CDialog)
ON_WM_ERASEBKGND()
ON_WM_CTLCOLOR()
ON_WM_SETCURSOR()
ON_WM_LBUTTONDOWN()
ON_WM_TIMER()
ON_WM_DESTROY()
ON_BN_CLICKED(6121, OnLogin)
ON_EN_CHANGE(6110, OnAccountChanged)
ON_BN_CLICKED(6119, OnRememberPassword)
ON_BN_CLICKED(6101, OnRegister)
ON_BN_CLICKED(6148, OnRefreshQRCode)
ON_STN_CLICKED(6139, ShowAccountPanel)
ON_STN_CLICKED(6140, ShowCodePanel)
ON_STN_CLICKED(6141, ShowScanPanel)
ON_STN_CLICKED(6132, RequestVerifyCode)
ON_STN_CLICKED(6136, OnAgreement)
ON_STN_CLICKED(6120, OnFindPassword)
ON_STN_CLICKED(6122, OnFindPassword)
ON_STN_CLICKED(6130, OnFindAccount)
ON_STN_CLICKED(6131, OnFindAccount)
END_MESSAGE_MAP()

CDlgLogin::CDlgLogin() : CDialog(6156), m_field(look::c_field) {}

void CDlgLogin::DoDataExchange(CDataExchange* dx) {
    CDialog::DoDataExchange(dx);
    DDX_Text(dx, 6110, m_phone);
    DDV_MaxChars(dx, m_phone, 11);
    DDX_Text(dx, 6118, m_password);
    DDV_MaxChars(dx, m_password, 20);
    DDX_Text(dx, 6153, m_codePhone);
    DDV_MaxChars(dx, m_codePhone, 11);
    DDX_Text(dx, 6154, m_code);
    DDV_MaxChars(dx, m_code, 20);
}

BOOL CDlgLogin::OnInitDialog() {
    FillInLastLogin();
    CDialog::OnInitDialog();
    CheckDlgButton(6135, BST_CHECKED);
    CheckDlgButton(6119, m_isRemembering);
    for (const Named& item : c_skinItems)
        Facette_SubclassWindow(::GetDlgItem(m_hWnd, item.id), item.text);
    if (IVersionDefine::instance()->GetEdition() <= 3) {
        Facette_SubclassWindow(::GetDlgItem(m_hWnd, 6110), "edit");
        Facette_SubclassWindow(::GetDlgItem(m_hWnd, 6118), "edit");
    }
    SetFonts();
    TakeOverFrameLook();
    for (const Named& hint : c_hints)
        SendDlgItemMessage(hint.id, EM_SETCUEBANNER, TRUE, LPARAM(text::InUsersCharacters(hint.text).c_str()));
    SetDlgItemText(6104, "V" + IVersionDefine::instance()->GetVersion());
    SetDlgItemText(6145, IVersionDefine::instance()->GetAppName() + "App - 我的 - 扫一扫");
    SetWindowPos(nullptr, 0, 0, look::c_window.cx, look::c_window.cy, SWP_NOMOVE | SWP_NOZORDER);
    CenterWindow();
    ShowAccountPanel();
    SetForegroundWindow();
    GotoDlgCtrl(GetDlgItem(GetDlgItem(6110)->GetWindowTextLength() ? 6118 : 6110));  // selects a remembered password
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
    for (int id : {6110, 6118, 6153, 6154, 6132, 6134, 6145})
        GetDlgItem(id)->SetFont(&m_font);
    for (int id : {6139, 6140, 6141, 6142, 6143, 6144})
        GetDlgItem(id)->SetFont(&m_tabFont);
    for (int id : {6104, 6119, 6135, 6136})
        GetDlgItem(id)->SetFont(&m_smallFont);
    for (int id : {6120, 6130})  // they share their look with the tabs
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
        {6139, 365, 64, 72, 24, CODE | SCAN},
        {6142, 365, 64, 72, 24, PASSWORD},
        {6140, code, 64, 80, 24, PASSWORD | SCAN},
        {6143, code, 64, 80, 24, CODE},
        {6141, scan, 64, 80, 24, scanTab},
        {6144, scan, 64, 80, 24, SCAN},
        {6151, m_mode == BY_PASSWORD ? 387 : TabLeft(m_mode) + 25, 95, 29, 3, PASSWORD | CODE | SCAN},
        {6110, 370, 138, 260, 20, PASSWORD},
        {6118, 370, 193, 260, 20, PASSWORD},
        {6153, 370, 138, 260, 20, CODE},
        {6154, 370, 193, 145, 20, CODE},
        {6132, 520, 192, 115, 22, m_secondsToWait > 0 ? 0u : CODE},
        {6134, 520, 192, 115, 22, m_secondsToWait > 0 ? CODE : 0u},
        {6135, 361, 241, 80, 24, PASSWORD | CODE},
        {6136, 441, 241, 179, 24, PASSWORD | CODE},
        {6121, 360, 300, 280, 48, PASSWORD | CODE},
        {6119, 361, 357, 85, 24, PASSWORD},
        {6120, 556, 357, 84, 24, PASSWORD},
        {6104, 560, 400, 110, 17, PASSWORD | CODE | SCAN},
        {6145, 360, 340, 258, 22, SCAN},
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
    const int first = mode == BY_PASSWORD ? 6110 : 6153;
    const int second = mode == BY_PASSWORD ? 6118 : 6154;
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
        if (id == 6110 || id == 6153) {
            NextDlgCtrl();
            return TRUE;
        }
        if (id == 6118 || id == 6154) {
            OnEnterInSecret();
            return TRUE;
        }
    }
    return CDialog::PreTranslateMessage(message);
}
