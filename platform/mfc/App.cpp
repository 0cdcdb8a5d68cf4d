/*
 * Keeps a list of the application objects in the process, one for a module, and finds the right
 * one for a module handle or an address. Constructors add to the list and destructors remove,
 * under a lock because modules may come and go on different threads. AfxWinMain runs the program's
 * own object on the calling thread, while plug-in objects are only started and stopped. Message
 * boxes and menus then use the object and its main window to find a caption and an owner.
 */
#include "platform/mfc/App.h"

#include <algorithm>
#include <mutex>
#include <utility>
#include <vector>

#include "platform/mfc/Menu.h"
#include "platform/mfc/VisualMenus.h"
#include "platform/mfc/Wnd.h"
#include "platform/system/Module.h"
#include "platform/system/Thread.h"

IMPLEMENT_DYNAMIC(CWinApp, CWinThread)
IMPLEMENT_DYNAMIC(CWinAppEx, CWinApp)

// --- Whose object is whose -------------------------------------------------------------------------------------------

namespace {

// Never freed: application objects are static and may end last.
struct Apps {
    std::mutex lock;
    std::vector<CWinApp*> all;
};
Apps& AllApps() {
    // Made at the first call, so it is there for static objects of whatever module is set up
    // first.
    static Apps& apps = *new Apps;
    return apps;
}

// The lock covers the search only. The pointer stays good as long as the module's object lives.
CWinApp* FindAppOf(HINSTANCE module) {
    Apps& apps = AllApps();
    std::lock_guard guard(apps.lock);
    const auto found = std::ranges::find(apps.all, module, &CWinApp::m_hInstance);
    return found == apps.all.end() ? nullptr : *found;
}

CWinApp* ProgramApp() {
    return FindAppOf(GetModuleHandle(nullptr));
}

}  // namespace

CWinApp::CWinApp(LPCSTR name, HINSTANCE module) : m_hInstance(module), m_pszAppName(name) {
    // The object is static, so the end of its thread must not delete it.
    m_bAutoDelete = FALSE;
    Apps& apps = AllApps();
    std::lock_guard guard(apps.lock);
    apps.all.push_back(this);
}

CWinApp::~CWinApp() {
    Apps& apps = AllApps();
    std::lock_guard guard(apps.lock);
    std::erase(apps.all, this);
}

CWinApp* AfxFindApp(HINSTANCE module) {
    CWinApp* app = FindAppOf(module);
    return app ? app : ProgramApp();
}

// A thread without a main window of its own gets the program's, which may belong to another
// thread.
CWnd* AfxGetMainWnd() {
    CWinThread* thread = AfxGetThread();
    if (thread && thread->GetMainWnd())
        return thread->GetMainWnd();
    CWinApp* program = ProgramApp();
    return program ? program->GetMainWnd() : nullptr;
}

// --- Life ------------------------------------------------------------------------------------------------------------

int AfxWinMain() {
    CWinApp* app = ProgramApp();
    if (!app)
        return -1;
    return app->RunProgram();
}

int CWinApp::RunProgram() {
    // Comes first, so that InitInstance already runs with this object as the one of the calling
    // thread.
    Enter();
    if (InitInstance())
        return Run();
    if (m_pMainWnd)
        m_pMainWnd->DestroyWindow();
    return ExitInstance();
}

BOOL AfxStartModule(const void* addressInside) {
    CWinApp* app = FindAppOf(ModuleOfAddress(addressInside));
    if (!app || app->m_isStarted)
        return TRUE;
    // Set before InitInstance, so a call from inside it does not start the module twice, and so
    // AfxStopModule still runs ExitInstance when the start fails.
    app->m_isStarted = TRUE;
    if (app->InitInstance())
        return TRUE;
    AfxStopModule(addressInside);
    return FALSE;
}

void AfxStopModule(const void* addressInside) {
    CWinApp* app = FindAppOf(ModuleOfAddress(addressInside));
    // The flag is cleared before ExitInstance runs; a second stop, or one from inside it, does
    // nothing.
    if (app && std::exchange(app->m_isStarted, FALSE))
        app->ExitInstance();
}

BOOL CWinApp::PreTranslateMessage(MSG* message) {
    return AfxGetThread() == this && CWinThread::PreTranslateMessage(message);
}

// --- Resources and boxes ---------------------------------------------------------------------------------------------

HCURSOR CWinApp::LoadCursor(UINT id) const {
    return ::LoadCursor(m_hInstance, MAKEINTRESOURCE(id));
}
HCURSOR CWinApp::LoadStandardCursor(LPCSTR name) const {
    return ::LoadCursor(nullptr, name);
}
HICON CWinApp::LoadIcon(UINT id) const {
    return ::LoadIcon(m_hInstance, MAKEINTRESOURCE(id));
}

HWND AfxGetDialogOwner() {
    const HWND active = ::GetActiveWindow();
    // WS_CAPTION is made of two bits, one of which is the plain border. Both must be set, or a
    // pop-up with a border would count as a dialog.
    const bool isDialog = (::GetWindowLong(active, GWL_STYLE) & WS_CAPTION) == WS_CAPTION &&
                          !(::GetWindowLong(active, GWL_EXSTYLE) & WS_EX_TOOLWINDOW);
    const CWnd* main = AfxGetMainWnd();
    const bool ownThread = main && GetWindowThreadProcessId(main->m_hWnd, nullptr) == GetCurrentThreadId();
    // The main window is taken only when it belongs to this thread, which also means that main is
    // not null here.
    return ::GetDialogOwner(isDialog || !ownThread ? active : main->m_hWnd);
}

int AfxMessageBox(LPCSTR text, UINT type) {
    const CWnd* main = AfxGetMainWnd();
    const CWinApp* program = ProgramApp();
    CString caption = program ? program->m_pszAppName : nullptr;
    if (caption.IsEmpty() && main)
        main->GetWindowText(caption);
    // Without an icon in type, a box that offers a choice, such as MB_YESNO, gets a question mark.
    // MB_OK is zero and gets the exclamation mark.
    if ((type & MB_ICONMASK) == 0)
        type |= type & MB_TYPEMASK ? MB_ICONQUESTION : MB_ICONEXCLAMATION;
    return ::MessageBox(AfxGetDialogOwner(), text, caption, type);
}

BOOL CContextMenuManager::ShowPopupMenu(HMENU menu, int x, int y, CWnd* owner) {
    // Needs a name to live until the menu is closed, as TrackPopupMenu returns only then.
    VisualMenus look;
    return ::TrackPopupMenu(menu, TPM_LEFTALIGN | TPM_RIGHTBUTTON, x, y, 0, owner ? owner->m_hWnd : nullptr, nullptr);
}
