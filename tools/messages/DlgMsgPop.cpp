#include "tools/messages/DlgMsgPop.h"

#include <algorithm>
#include <deque>
#include <memory>
#include <vector>

#include "outside/identra/LoginAccount.h"
#include "platform/mfc/Dc.h"
#include "platform/user/Resources.h"
#include "skin/Facette.h"
#include "tools/core/Log.h"
#include "tools/core/Services.h"
#include "tools/messages/CodeText.h"

namespace {

constexpr int c_templateId = 32779, c_confirm = 32783, c_cancel = 32784;
constexpr UINT_PTR c_lifeTimer = 1;
constexpr int c_shortLife = 3000, c_usualLife = 10000, c_dragHeight = 160, c_gap = 4;
constexpr size_t c_mostWaiting = 100;  // news grow old
constexpr COLORREF c_ground = RGB(34, 34, 34), c_ink = RGB(190, 190, 190), c_linkInk = RGB(90, 160, 255);

constexpr DialogItem c_items[] = {
    {"Button", "", CDlgMsgPop::c_close, 143, 5, 12, 12, BS_PUSHBUTTON},
    {"Static", "通知消息", CDlgMsgPop::c_title, 8, 5, 132, 12, SS_LEFT | SS_NOPREFIX | SS_CENTERIMAGE | SS_ENDELLIPSIS},
    {"Static", "文字内容", CDlgMsgPop::c_text, 8, 22, 144, 48, SS_LEFT | SS_NOPREFIX},
    {"Button", "", c_cancel, 8, 100, 40, 14, BS_PUSHBUTTON},
    {"Button", "", c_confirm, 60, 100, 40, 14, BS_PUSHBUTTON},
    {"Button", "点击查看更多", CDlgMsgPop::c_link, 96, 73, 56, 12, BS_PUSHBUTTON | WS_TABSTOP},
    {"Button", "", CDlgMsgPop::c_exchangeCode, 96, 72, 56, 13, BS_PUSHBUTTON | WS_TABSTOP, 0, true},
};
constexpr DialogTemplate c_popup{"", 0, 0, 160, 90, WS_POPUP, c_items, WS_EX_TOOLWINDOW, "Microsoft Sans Serif", 10};
const DialogResource c_resource(ThisModule(), c_templateId, c_popup);

// Without the kind of security.
std::string ShownCode(const std::string& code) {
    const size_t market = code.find('.');
    return market == std::string::npos ? code : code.substr(0, code.find('.', market + 1));
}

std::vector<CDlgMsgPop*> g_shown;
std::deque<common::MessageItem> g_waiting;

CRect FrameOfMainWindow() {
    CRect frame(0, 0, GetSystemMetrics(SM_CXFULLSCREEN), GetSystemMetrics(SM_CYFULLSCREEN));
    if (IMainWnd* mainWnd = MainWnd())
        ::GetWindowRect(mainWnd->GetMainHwnd(), &frame);
    return frame;
}

// In the corner of the frame, above what stands there already. Without room it reaches beyond the frame's top.
CRect PlaceFor(const CRect& frame, CSize size) {
    CRect place(frame.BottomRight() - size, size);
    // The keyboard wizard stands in the same corner, before all other windows: both can be read when this is above it.
    const HWND there = ::GetAncestor(::WindowFromPoint(CPoint(place.right - 10, place.top + 10)), GA_ROOT);
    if (CRect wizard; ::GetWindowLong(there, GWL_EXSTYLE) & WS_EX_TOPMOST && ::GetWindowRect(there, &wizard))
        place.OffsetRect(0, wizard.top - place.bottom);
    const auto isInTheWay = [&](const CDlgMsgPop* popup) {
        CRect taken, common;
        popup->GetWindowRect(&taken);
        if (!common.IntersectRect(&place, &taken))
            return false;
        place.OffsetRect(0, taken.top - c_gap - place.bottom);
        return true;
    };
    while (std::ranges::any_of(g_shown, isInTheWay)) {
    }
    return place;
}

// The upper half of the window shows what one trades by.
bool HasRoom() {
    if (g_shown.empty())
        return true;
    CRect one;
    g_shown.front()->GetWindowRect(&one);
    const CRect frame = FrameOfMainWindow();
    return PlaceFor(frame, one.Size()).top >= frame.CenterPoint().y;
}

// What the client says of something just done.
bool IsOwnNotice(const common::MessageItem& item) {
    return item.type == common::MessageColumn_SelfGroups || item.type == common::MessageColumn_Reminder;
}

void RestoreMainWindow() {
    IMainWnd* mainWnd = MainWnd();
    if (mainWnd && ::IsIconic(mainWnd->GetMainHwnd()))
        ::SendMessage(mainWnd->GetMainHwnd(), WM_SYSCOMMAND, SC_RESTORE, 0);
}

}  // namespace

BEGIN_MESSAGE_MAP(CDlgMsgPop, CDialog)
ON_WM_SHOWWINDOW()
ON_WM_TIMER()
ON_WM_LBUTTONDOWN()
ON_WM_CTLCOLOR()
ON_BN_CLICKED(c_link, OnBnClickedPopupLink)
ON_BN_CLICKED(c_exchangeCode, OnBnClickedExchangeCode)
ON_BN_CLICKED(c_confirm, OnDismiss)
ON_BN_CLICKED(c_cancel, OnDismiss)
END_MESSAGE_MAP()

void CDlgMsgPop::Show(const common::MessageItem& item) {
    const auto findNews = [] { return std::ranges::find_if_not(g_waiting, IsOwnNotice); };
    g_waiting.insert(IsOwnNotice(item) ? findNews() : g_waiting.end(), item);
    if (g_waiting.size() > c_mostWaiting)
        g_waiting.erase(findNews() == g_waiting.end() ? g_waiting.begin() : findNews());
    ShowWaiting();
}

void CDlgMsgPop::ShowWaiting() {
    while (!g_waiting.empty() && HasRoom()) {
        std::unique_ptr<CDlgMsgPop> popup(new CDlgMsgPop(g_waiting.front()));
        g_waiting.pop_front();
        if (!popup->Create(c_templateId, tools::ParentOrMain(nullptr)))
            return;
        popup->m_ownsItself = true;
        g_shown.push_back(popup.get());
        popup.release()->ShowWindow(SW_SHOWNOACTIVATE);  // the user may be typing
    }
}

CDlgMsgPop::~CDlgMsgPop() {
    std::erase(g_shown, this);
}

void CDlgMsgPop::PostNcDestroy() {
    if (m_ownsItself)
        delete this;
}

BOOL CDlgMsgPop::OnInitDialog() {
    CDialog::OnInitDialog();
    m_brush.CreateSolidBrush(c_ground);
    m_titleFont.CreatePointFont(110, "微软雅黑");
    m_textFont.CreatePointFont(100, "微软雅黑");
    GetDlgItem(c_title)->SetFont(&m_titleFont);
    GetDlgItem(c_text)->SetFont(&m_textFont);
    m_link.SubclassDlgItem(c_link, this);
    m_link.SetTextColor(c_linkInk);
    m_link.m_bDrawFocus = FALSE;
    Facette_SubclassWindow(::GetDlgItem(m_hWnd, c_close), "ad.btn.close");
    Facette_SubclassWindow(::GetDlgItem(m_hWnd, c_confirm), "ad.btn.confirm");
    Facette_SubclassWindow(::GetDlgItem(m_hWnd, c_cancel), "ad.btn.cancel");
    Facette_SubclassWindow(::GetDlgItem(m_hWnd, c_exchangeCode), "ad.btn.exchangecode");
    MoveToPlace();
    ShowMessageItem();
    return FALSE;
}

void CDlgMsgPop::MoveToPlace() {
    CRect client;
    GetClientRect(&client);
    const CRect frame = FrameOfMainWindow(), place = PlaceFor(frame, client.Size());
    MoveWindow(place.left, max(place.top, frame.top), place.Width(), place.Height());
}

// What leads elsewhere than to a web page counts as none.
bool CDlgMsgPop::HasPage() const {
    return !m_item.url.empty() && IsWebPage(m_item.url);
}

void CDlgMsgPop::ShowMessageItem() {
    SetDlgItemText(c_title, (m_item.type == common::MessageColumn_Watch ? m_item.title : m_item.columnName).c_str());
    SetDlgItemText(c_text,
                   (m_item.type == common::MessageColumn_Report ? m_item.title + "。" : m_item.content).c_str());
    SetDlgItemText(c_exchangeCode, ShownCode(m_item.stockExchangeCode).c_str());
    const bool hasButton =
        m_item.type == common::MessageColumn_Security || m_item.type == common::MessageColumn_Warning;
    GetDlgItem(c_exchangeCode)->ShowWindow(hasButton ? SW_SHOW : SW_HIDE);
    m_link.ShowWindow(hasButton || IsOwnNotice(m_item) || !HasPage() ? SW_HIDE : SW_SHOW);
}

void CDlgMsgPop::OnShowWindow(BOOL show, UINT status) {
    CDialog::OnShowWindow(show, status);
    if (show)
        SetTimer(c_lifeTimer, IsOwnNotice(m_item) ? c_shortLife : c_usualLife);
}

void CDlgMsgPop::OnTimer(UINT_PTR id) {
    if (id != c_lifeTimer)
        return CDialog::OnTimer(id);
    KillTimer(c_lifeTimer);
    DestroyWindow();
    ShowWaiting();
}

// It hides at once, and makes room as soon as the click is through: its own controls are at work yet.
void CDlgMsgPop::OnDismiss() {
    EndDialog(0);
    SetTimer(c_lifeTimer, 0);
}

void CDlgMsgPop::OnLButtonDown(UINT keys, CPoint point) {
    if (point.y <= c_dragHeight) {
        CPoint onScreen = point;
        ClientToScreen(&onScreen);
        PostMessage(WM_NCLBUTTONDOWN, HTCAPTION, MAKELPARAM(onScreen.x, onScreen.y));
    }
    CDialog::OnLButtonDown(keys, point);
}

HBRUSH CDlgMsgPop::OnCtlColor(CDC* dc, CWnd*, UINT) {
    dc->SetTextColor(c_ink);
    dc->SetBkMode(TRANSPARENT);
    return m_brush;
}

void CDlgMsgPop::OpenTarget(const char* handler) {
    const HWND window = m_hWnd;
    KillTimer(c_lifeTimer);  // opening a page may serve messages, and the timer would end this object
    const bool opened = HasPage() ? OpenLink(handler) : OpenSecurity(handler);
    if (!::IsWindow(window))
        return;
    SetTimer(c_lifeTimer, c_shortLife);
    if (opened)
        OnDismiss();
}

bool CDlgMsgPop::OpenLink(const char* handler) {
    IMainWnd* mainWnd = MainWnd();
    LoginAccountInfo account;
    if (!mainWnd || !ILoginAccount::instance()->GetAccountInfo(account).ok) {
        theLog.FormatLog(40000, "%d>%s ", "invalid param", __LINE__, handler);
        return false;
    }
    RestoreMainWindow();
    OpenInBrowser(m_item.url);
    return true;
}

bool CDlgMsgPop::OpenSecurity(const char* handler) {
    std::vector<std::string> pieces;
    SplitStdString(m_item.stockExchangeCode, ".", pieces);
    if (pieces.empty()) {
        theLog.FormatLog(40000, "%d>%s ", "vstrInfo.size() = %d", __LINE__, handler, 0);
        return false;
    }
    common::CodeID code;
    if (!code.fromString(m_item.stockExchangeCode) || code.code.empty()) {
        theLog.FormatLog(40000, "%d>%s ", "传递的参数有误 %s %d", __LINE__, handler, code.code, code.market);
        return false;
    }
    RestoreMainWindow();
    if (pieces.size() > 2) {  // of the client's own messages, which tell the kind of security
        ::OpenSecurity(code);
        return true;
    }
    const bool isExchange = code.market == common::MARKET_SZ || code.market == common::MARKET_BJ;
    ::OpenSecurity({common::TYPE_STOCK, isExchange ? code.market : common::MARKET_SH, code.code.substr(0, 6)});
    return true;
}
