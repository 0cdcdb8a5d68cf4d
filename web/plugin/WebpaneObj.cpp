/*
 * Carries out the plug-in's interface: modal web dialogs, one F10 window, the placing of a host
 * window, and the set-up and end of the browser. InitCef hands over the settings before any page
 * uses them, and ShutdownCef is its counterpart. The F10 calls between creation and closing do
 * nothing while that window is missing.
 */
#include "web/plugin/WebpaneObj.h"

#include "helpers/text/Paths.h"
#include "outside/identra/LoginAccount.h"
#include "outside/sharedon/FilePath.h"
#include "outside/sharedon/VersionDefine.h"
#include "platform/system/Files.h"
#include "platform/system/OwnFolder.h"
#include "web/dialogs/Popups.h"
#include "web/plugin/Services.h"

// Blocks in DoModal until the dialog closes, which is why it can live on the stack.
void CWebpaneObj::ShowWebDialog(CWnd* parent, const char* caption, const char* address) {
    const CString clientType = std::to_string(IVersionDefine::instance()->GetClientType());
    CDlgCefPop dialog(parent);
    dialog.SetUrl(WithH5Version(WithQuery(address, "client_type", clientType)).Str());
    dialog.SetCaption(caption);
    dialog.DoModal();
}

// A second call keeps the existing window and its parent. If only the window is gone, the old
// object is replaced.
void CWebpaneObj::CreateF10Window(CWnd* parent, int) {
    if (IsF10WindowCreated())
        return;
    m_f10 = std::make_unique<CDlgCEFF10>(parent);
    m_f10->Create();
}

void CWebpaneObj::MoveF10Window(int, int x, int y, int cx, int cy, UINT flags) {
    if (IsF10WindowCreated())
        m_f10->SetPosition(nullptr, x, y, cx, cy, flags);
}

void CWebpaneObj::OpenF10Code(const char* address) {
    if (IsF10WindowCreated())
        m_f10->OpenAddress(ResolveAddress(address));
}

void CWebpaneObj::ShowF10Window(BOOL show) {
    if (IsF10WindowCreated())
        m_f10->ShowWindow(show ? SW_SHOW : SW_HIDE);
}

void CWebpaneObj::RefreshF10Window() {
    if (IsF10WindowCreated())
        m_f10->Reload();
}

void CWebpaneObj::ShutdownCef() {
    // The F10 window holds a page, so it goes before the browser does.
    CloseF10Window();
    web::EndBrowser();
}

void CWebpaneObj::MoveHostWnd(int x, int y, int cx, int cy, UINT flags) {
    // nullptr stands for HWND_TOP here: without SWP_NOZORDER in flags the host also rises above
    // its siblings.
    if (::IsWindow(m_host))
        ::SetWindowPos(m_host, nullptr, x, y, cx, cy, flags);
}

// Cookies and storage belong to an account. What pages leave before the login goes with the program.
static CString FolderOfAccount() {
    std::string account;
    ILoginAccount::instance()->GetAccountKey(account);
    return account.empty() ? CString() : IFilePath::instance()->GetCachePath() + "/" + paths::FolderNameOf(account);
}

// Only says how: the browser starts with the first page.
void CWebpaneObj::InitCef() {
    // Earlier versions kept those of all accounts together: nobody can tell whose they are.
    if (const CString folder = IFilePath::instance()->GetCachePath(); files::Exists(folder.Str() + "/Cookies"))
        DeleteFolderTree(folder);
    // The folder is passed as a function, not as a result, so the account can be asked for after
    // this call, when the login may have taken place. The debugging port differs from 0 only in
    // debug mode.
    web::SetBrowserSettings({.folder = FolderOfAccount,
                             .userAgent = "Mozilla/5.0 (Windows NT 6.2; WOW64) AppleWebKit/537.36 (KHTML, like Gecko) "
                                          "Chrome/49.0.2623.110 Safari/537.36 scheme/ksv",
                             .cacheBytes = 244715200,
                             .debuggingPort = IVersionDefine::instance()->IsDebugMode() ? 9001 : 0});
}
