/*
 * Hosts one web page as a child dialog and stands between it and the window around it. What the
 * page reports, be it a new window, a title or a change of its history, is first stored in a field
 * and then posted to the parent, which can read the field when the message arrives. Calls from the
 * page's script come in by name through OnCall, which passes some on to the client's window
 * functions and handles others here, such as fetching a PDF in the background.
 */
#include "web/sites/HtmlDialogChild.h"

#include "config/UrlMng.h"
#include "helpers/text/Paths.h"
#include "helpers/window/Background.h"
#include "helpers/window/OwnPages.h"
#include "outside/sharedon/CustomServiceHelper.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/text/Convert.h"
#include "platform/text/Gbk.h"
#include "platform/text/Language.h"
#include "web/bridge/WindowFunctions.h"
#include "web/dialogs/PageKeys.h"
#include "web/plugin/Services.h"

namespace {

constexpr DialogTemplate c_child{"", 0, 0, 316, 183, WS_CHILD | WS_CLIPCHILDREN | WS_CLIPSIBLINGS};
const DialogResource c_res4002(ThisModule(), 4002, c_child);

constexpr char c_external[] = "external.";

void TellUser(const char* text) {
    ::MessageBox(MainFrame()->GetSafeHwnd(), text::InUsersCharacters(text), "提示", MB_OK);
}

}  // namespace

CHtmlDialogChild::CHtmlDialogChild(const char* panel) : CPageDialog(4002), m_panel(panel) {
    // Each name is registered with the prefix that OnCall cuts off again, so the two must stay in
    // step.
    for (const char* name : {"ChangeCode", "OpenMyself", "OpenVideo", "OpenPDF", "ShutMyself2", "GetCurIEVersion",
                             "DoOpenKeyboard", "ShowAlert", "OpenMyFavorShare", "OpenQuotes", "showhtml"})
        m_pageSettings.functions.push_back(CString(c_external) + name);
    m_pageSettings.tellNewWindows = true;
    m_pageSettings.contextMenu = false;
}

void CHtmlDialogChild::GoBack() {
    if (GetPage())
        GetPage()->Back();
}

void CHtmlDialogChild::GoForward() {
    if (GetPage())
        GetPage()->Forward();
}

void CHtmlDialogChild::Refresh() {
    if (GetPage())
        GetPage()->Refresh();
}

// Posts and does not send, so the page's callback returns before the parent acts. The field
// therefore has to be set before this is called.
void CHtmlDialogChild::Tell(UINT message) {
    ::PostMessage(::GetParent(m_hWnd), message, 0, reinterpret_cast<LPARAM>(m_hWnd));
}

void CHtmlDialogChild::OnNewWindow(const CString& address) {
    m_newWindowAddress = address;
    Tell(WM_NEW_WINDOW);
}

void CHtmlDialogChild::OnTitleChanged(const CString& title) {
    m_title = title;
    Tell(WM_TITLE_CHANGED);
}

void CHtmlDialogChild::OnHistoryChanged(bool canGoBack, bool canGoForward) {
    m_canGoBack = canGoBack;
    m_canGoForward = canGoForward;
    Tell(WM_HISTORY_CHANGED);
}

// Typed keys that the page did not use belong to the window around it, which hands codes to the keyboard wizard. The
// others lead nowhere else: the arrows stay with the page.
BOOL CHtmlDialogChild::PreTranslateMessage(MSG* message) {
    if (LeadOnByKey(message))
        return TRUE;
    // Virtual keys from '0' (0x30) upwards include the digits and letters, while the arrows,
    // Return and Escape lie below. For a typed key the dialog's own handling is skipped and FALSE
    // lets the message go on.
    const bool isTyped = message->message == WM_CHAR || (message->message == WM_KEYDOWN && message->wParam >= '0');
    return !isTyped && CPageDialog::PreTranslateMessage(message);
}

void CHtmlDialogChild::OnCancel() {
    HidePanel(m_panel);
}

web::Value CHtmlDialogChild::OnCall(const CString& function, const web::Values& arguments) {
    // The size counts the closing zero, so less one it is the 9 characters of the prefix:
    // external.OpenPDF becomes OpenPDF.
    const CString name = function.Mid(sizeof c_external - 1);
    if (name == "ChangeCode" || name == "OpenMyself" || name == "OpenQuotes" || name == "OpenMyFavorShare")
        return CallWindowFunction(name, arguments);
    if (name == "GetCurIEVersion" || name == "DoOpenKeyboard")
        return 0;
    if (name == "OpenVideo")
        CustomServiceHelper::Launch(ArgumentAt(arguments, 0).Text());
    else if (name == "OpenPDF")
        OpenPDF(ArgumentAt(arguments, 0).Text());
    else if (name == "ShutMyself2")
        EndDialog(ArgumentAt(arguments, 0).Int());
    return {};
}

// The page chooses the name only; the file comes from the installation's server.
void CHtmlDialogChild::OpenPDF(const CString& address) {
    // Without a slash ReverseFind gives -1 and the whole text becomes the name; the search for '/'
    // below then turns it away.
    const std::string name = address.Mid(address.ReverseFind('/') + 1).Str();
    if (address.Find('/') < 0 || !paths::IsPlainName(name) || text::Lower(paths::Extension(name)) != ".pdf")
        return TellUser("路径解析出错！");
    const std::string file = GetModulePath().Str() + "pdf/" + name;
    if (files::Exists(file))
        return;
    IUrlMng* addresses = FindSettings(&IQXInterfaceMng::GetUrlMng);
    const std::string folder = addresses ? addresses->GetWebUrlText("PdfUrl") : "";
    if (!IsOwnSafeAddress(folder))
        return TellUser("远程文件目录设置失败！");
    // Captures copies, because the transfer can outlast this call.
    InBackground([=]() -> std::function<void()> {
        const HttpReply reply = Transfer({.address = folder + "/" + CUrlOperator::encode(text::GbkToUtf8(name))});
        if (reply.complete && reply.status == 200 && files::Write(file, reply.body))
            return nullptr;
        return [] { TellUser("文件下载失败！"); };
    });
}
