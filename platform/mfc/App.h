#pragma once

#include "platform/mfc/Command.h"
#include "platform/text/CString.h"
#include "platform/user/Dialog.h"
#include "platform/user/Message.h"
#include "platform/user/Resources.h"

class CWnd;

// A thread with windows: its message loop and what every message passes first.
class CWinThread : public CCmdTarget {
    DECLARE_DYNCREATE(CWinThread)

public:
    using Procedure = UINT (*)(LPVOID param);

    CWinThread() = default;
    ~CWinThread() override;

    CWnd* m_pMainWnd = nullptr;  // the thread's loop ends with it
    BOOL m_bAutoDelete = TRUE;   // the object goes when the thread ends
    HANDLE m_hThread = nullptr;  // can be waited for; closed with the object
    DWORD m_nThreadID = 0;

    virtual BOOL InitInstance() { return FALSE; }  // FALSE: no loop is run
    virtual int ExitInstance();                    // the exit code
    virtual int Run();                             // the loop, until WM_QUIT
    virtual BOOL PreTranslateMessage(MSG* message);
    virtual BOOL OnIdle(LONG count);  // nothing waits: called with 0, 1, 2 ... until it answers FALSE
    virtual CWnd* GetMainWnd();

    BOOL PumpMessage();  // takes, pre-translates and dispatches one message; FALSE: WM_QUIT
    BOOL PostThreadMessage(UINT message, WPARAM wParam, LPARAM lParam) {
        return ::PostThreadMessage(m_nThreadID, message, wParam, lParam);
    }
    BOOL CreateThread();

protected:
    void Enter();  // from here on it is the calling thread's

    MSG m_msgCur{};  // the last one taken

private:
    friend CWinThread* AfxBeginThread(Procedure procedure, LPVOID param, BOOL autoDelete);
    void RunHere();

    Procedure m_procedure = nullptr;
    LPVOID m_param = nullptr;
};

// The application object of a program or a plug-in: one static object in its module.
class CWinApp : public CWinThread {
    DECLARE_DYNAMIC(CWinApp)

public:
    explicit CWinApp(LPCSTR name = nullptr, HINSTANCE module = ThisModule());
    ~CWinApp() override;

    const HINSTANCE m_hInstance;
    LPCSTR m_pszAppName;
    int m_nCmdShow = SW_SHOWNORMAL;

    BOOL InitInstance() override { return TRUE; }
    HCURSOR LoadCursor(UINT id) const;  // from this object's module
    HCURSOR LoadStandardCursor(LPCSTR name) const;
    HICON LoadIcon(UINT id) const;

    // A plug-in's object leaves the windows to the program's: each window hears of a message once.
    BOOL PreTranslateMessage(MSG* message) override;

private:
    friend int AfxWinMain();
    friend BOOL AfxStartModule(const void*);
    friend void AfxStopModule(const void*);

    int RunProgram();

    BOOL m_isStarted = FALSE;
};

// Shows pop-up menus for windows that only name them.
class CContextMenuManager {
public:
    // Commands go to the owner. The menu stays the caller's.
    BOOL ShowPopupMenu(HMENU menu, int x, int y, CWnd* owner);
};

// The application object of a program with docking panes.
class CWinAppEx : public CWinApp {
    DECLARE_DYNAMIC(CWinAppEx)

public:
    explicit CWinAppEx(HINSTANCE module = ThisModule()) : CWinApp(nullptr, module) {}

    CContextMenuManager* GetContextMenuManager() { return &m_contextMenus; }

private:
    CContextMenuManager m_contextMenus;
};

// A program's life on the calling thread: InitInstance, Run and ExitInstance of its application object. The exit code.
//   int main(int argc, char** argv) { return display::RunApplication(argc, argv, AfxWinMain); }
int AfxWinMain();

// For the plug-in manager: runs InitInstance and ExitInstance of a module's application object, each once. TRUE also
// when the module has none. Any address inside the module names it, such as one of its entry points.
BOOL AfxStartModule(const void* addressInside);
void AfxStopModule(const void* addressInside);

CWinApp* AfxFindApp(HINSTANCE module);  // the module's, else the program's
CWinThread* AfxGetThread();             // of the calling thread; null when it is none of ours
CWnd* AfxGetMainWnd();                  // of the calling thread, else of the program

// The application object and resources of the module whose code asks.
__attribute__((always_inline)) inline CWinApp* AfxGetApp() {
    return AfxFindApp(ThisModule());
}
__attribute__((always_inline)) inline HINSTANCE AfxGetInstanceHandle() {
    return ThisModule();
}
__attribute__((always_inline)) inline HINSTANCE AfxGetResourceHandle() {
    return ThisModule();
}

// Nothing to switch at a module's entry points: code knows its own module.
#define AFX_MANAGE_STATE(state) static_cast<void>(0)

// For a dialog that names no owner: the dialog in front, else the main window. A pop-up or a floating pane would take
// it along when it goes.
HWND AfxGetDialogOwner();
// The caption is the program's name.
int AfxMessageBox(LPCSTR text, UINT type = MB_OK);

// Null when there is no room for another thread. Without autoDelete the object is the caller's, who waits for
// m_hThread.
CWinThread* AfxBeginThread(CWinThread::Procedure procedure, LPVOID param, BOOL autoDelete = TRUE);
CWinThread* AfxBeginThread(const CRuntimeClass* threadClass);

// For loops of one's own: TRUE when the message was taken before its window got it; FALSE at WM_QUIT.
BOOL AfxPreTranslateMessage(MSG* message);
BOOL AfxPumpMessage();
