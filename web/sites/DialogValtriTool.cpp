/*
 * Shows a list of topics on the left and the chosen topic on the right. OnBizInit makes both views
 * and loads the list; once that is loaded, its script function getIndex names the first topic.
 * Later choices arrive as new windows requested by the list, which ShowTopic sends to the right
 * view. Title and history of the right view flow back to the bar, whose buttons steer that view
 * alone.
 */
#include "web/sites/DialogValtriTool.h"

#include "config/QuoteSys.h"
#include "skin/Facette.h"
#include "web/plugin/Services.h"
#include "web/sites/NavigationBar.h"

using namespace navigation;

namespace {

constexpr int c_title = 4005, c_listWidth = 160;
constexpr DialogItem c_items[] = {Button("←", ID_BACK),
                                  Button("→", ID_FORWARD),
                                  Button("○", ID_REFRESH),
                                  Button("×", ID_CLOSE),
                                  {"Static", "", c_title, 0, 0, 100, 15, SS_CENTER | SS_CENTERIMAGE | SS_NOPREFIX}};
constexpr DialogTemplate c_assistant{"", 0, 0, 400, 240, WS_CHILD | WS_CLIPCHILDREN, c_items};
const DialogResource c_res4003(ThisModule(), 4003, c_assistant);

}  // namespace

// --- The pages -------------------------------------------------------------------------------------------------------

CHtmlViewLeft::CHtmlViewLeft(CDialogValtriTool& owner) : m_owner(owner) {
    // Set before the view is created, so that links meant for a new window come to OnNewWindow.
    m_pageSettings.tellNewWindows = true;
}

void CHtmlViewLeft::CallJScript(const CString& function, std::function<void(const CString&)> then) {
    // For getIndex this runs "typeof getIndex == 'function' ? String(getIndex()) : null". A
    // missing function thus gives null instead of a script error, and String() makes any answer a
    // text.
    GetPage()->RunScript("typeof " + function + " == 'function' ? String(" + function + "()) : null",
                         [then](const web::Value& result) {
                             if (std::holds_alternative<CString>(result))
                                 then(result.Text());
                             else
                                 g_webLog.Error("HtmlView GetIDsOfNames Error");
                         });
}

void CHtmlViewLeft::OnLoaded() {
    m_owner.ShowIndex();
}

void CHtmlViewLeft::OnNewWindow(const CString& address) {
    m_owner.ShowTopic(address);
}

CHtmlViewRight::CHtmlViewRight(CDialogValtriTool& owner) : m_owner(owner) {
    m_pageSettings.tellNewWindows = true;
}

void CHtmlViewRight::OnTitleChanged(const CString& title) {
    m_owner.ShowTitle(title);
}

void CHtmlViewRight::OnHistoryChanged(bool canGoBack, bool canGoForward) {
    // The buttons belong to the owner's window, not to this view.
    EnableButtons(m_owner.m_hWnd, canGoBack, canGoForward);
}

// --- The window ------------------------------------------------------------------------------------------------------

BEGIN_MESSAGE_MAP(CDialogValtriTool, CQXBizDialog)
ON_WM_SIZE()
ON_CONTROL_RANGE(BN_CLICKED, ID_BACK, ID_CLOSE, OnButton)
END_MESSAGE_MAP()

BOOL CDialogValtriTool::OnInitDialog() {
    CQXBizDialog::OnInitDialog();
    Facette_Init(m_hWnd, FALSE);
    SkinButtons(m_hWnd);
    Facette_SubclassWindow(::GetDlgItem(m_hWnd, c_title), "bigfontstatic");
    // Nothing can be gone back to until the right view reports a history.
    EnableButtons(m_hWnd, false, false);
    return TRUE;
}

BOOL CDialogValtriTool::OnBizInit() {
    constexpr DWORD c_style = WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN | WS_BORDER;
    if (!m_leftView.Create(nullptr, nullptr, c_style, CRect(0, 0, 0, 0), this, 100)) {
        g_webLog.Error("Valtri助手 左侧网页创建失败");
        return FALSE;
    }
    if (!m_rightView.Create(nullptr, nullptr, c_style, CRect(0, 0, 0, 0), this, 101)) {
        g_webLog.Error("Valtri助手 右侧网页创建失败");
        return FALSE;
    }
    // Sizes that came before both views existed were ignored by Arrange, so it is repeated here.
    Arrange();
    // Without settings the list stays empty, but the window still opens.
    if (IQxQuoteSys* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys))
        m_leftView.Navigate(ResolveAddress(settings->GetValtriAssistant()));
    return CQXBizDialog::OnBizInit();
}

// Or the keys would go on steering the page behind.
void CDialogValtriTool::OnBizSetFocus() {
    SetFocus();
}

BOOL CDialogValtriTool::PreTranslateMessage(MSG* message) {
    // Escape is caught before the base class sees it, and hides the panel whichever child has the
    // focus.
    if (message->message != WM_KEYDOWN || message->wParam != VK_ESCAPE)
        return CQXBizDialog::PreTranslateMessage(message);
    OnCancel();
    return TRUE;
}

void CDialogValtriTool::ShowIndex() {
    // The list may load again, and the topic being read should then stay.
    if (m_indexLoaded)
        return;
    m_leftView.CallJScript("getIndex", [this](const CString& address) {
        // Set in the answer, not at the call: if the page has no getIndex, the next load tries
        // again.
        m_indexLoaded = true;
        ShowTopic(address);
    });
}

void CDialogValtriTool::ShowTopic(const CString& address) {
    m_rightView.Navigate(address);
}

void CDialogValtriTool::ShowTitle(CString title) {
    title.Replace('?', ' ');  // what has no GBK character
    SetDlgItemText(c_title, title);
}

void CDialogValtriTool::OnSize(UINT type, int cx, int cy) {
    CQXBizDialog::OnSize(type, cx, cy);
    Arrange();
}

void CDialogValtriTool::Arrange() {
    if (!m_leftView.GetSafeHwnd() || !m_rightView.GetSafeHwnd())
        return;
    CRect client;
    GetClientRect(&client);
    // In a width of 1000 the title runs from 90 to 970, the list takes 160 and the topic the other
    // 840; both views start below the bar.
    const int width = client.Width(), height = client.Height() - c_height;
    PlaceButtons(m_hWnd, width);
    ::MoveWindow(::GetDlgItem(m_hWnd, c_title), 90, 0, width - 120, c_height, TRUE);
    m_leftView.MoveWindow(0, c_height, c_listWidth, height);
    m_rightView.MoveWindow(c_listWidth, c_height, width - c_listWidth, height);
}

// The range in the message map includes ID_CLOSE, which falls to the last branch.
void CDialogValtriTool::OnButton(UINT id) {
    if (id == ID_BACK)
        m_rightView.GoBack();
    else if (id == ID_FORWARD)
        m_rightView.GoForward();
    else if (id == ID_REFRESH)
        m_rightView.Refresh();
    else
        OnCancel();
}

void CDialogValtriTool::OnCancel() {
    HidePanel("quote_valtri_tool");
}
