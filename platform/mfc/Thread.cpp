/*
 * Runs message loops with idle work and starts threads that have an object of their own. Each
 * thread finds its object through a thread-local pointer, which Enter sets and RunHere clears. Run
 * alternates between OnIdle and PumpMessage; a message passes through PreTranslateMessage before
 * it is dispatched. CreateThread holds the new thread back until the object is filled in, because
 * with automatic deletion the object ends with its thread.
 */
#include "platform/system/Thread.h"

#include <latch>
#include <memory>

#include "platform/mfc/App.h"
#include "platform/mfc/Pane.h"
#include "platform/mfc/Wnd.h"
#include "platform/system/Sync.h"

IMPLEMENT_DYNCREATE(CWinThread, CCmdTarget)

static thread_local CWinThread* t_thread = nullptr;

CWinThread* AfxGetThread() {
    return t_thread;
}

CWinThread::~CWinThread() {
    // Closing the handle does not stop a thread that is still running.
    if (m_hThread)
        CloseHandle(m_hThread);
}

// --- The loop --------------------------------------------------------------------------------------------------------

// Moves without motion, paints and the caret's blinking change nothing that idle work would look at.
static bool WakesIdleWork(const MSG& message) {
    static thread_local POINT s_last{-1, -1};
    if (message.message == WM_MOUSEMOVE || message.message == WM_NCMOUSEMOVE) {
        const bool moved = message.pt.x != s_last.x || message.pt.y != s_last.y;
        s_last = message.pt;
        return moved;
    }
    return message.message != WM_PAINT && message.message != WM_SYSTIMER;
}

int CWinThread::Run() {
    bool hasIdleWork = true;
    LONG idleCount = 0;
    for (;;) {
        MSG next;
        // Idle work goes on with a rising count until OnIdle has nothing more to do or a message
        // waits. After that PumpMessage blocks until the next message.
        while (hasIdleWork && !PeekMessage(&next, nullptr, 0, 0, PM_NOREMOVE))
            hasIdleWork = OnIdle(idleCount++) != FALSE;
        if (!PumpMessage())
            return ExitInstance();
        if (WakesIdleWork(m_msgCur)) {
            hasIdleWork = true;
            idleCount = 0;
        }
    }
}

// FALSE: WM_QUIT.
static BOOL Pump(MSG& message) {
    const BOOL taken = GetMessage(&message, nullptr, 0, 0);
    if (taken == 0)
        return FALSE;
    // GetMessage answers -1 on an error. Then there is nothing to dispatch, but the loop goes on,
    // as just 0 means WM_QUIT.
    if (taken > 0 && !AfxPreTranslateMessage(&message)) {
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
    return TRUE;
}

BOOL CWinThread::PumpMessage() {
    MSG message;  // a handler may pump too
    const BOOL goesOn = Pump(message);
    // Written after the dispatch, so a nested pump in a handler does not leave its own message
    // here. Run and ExitInstance rely on this.
    m_msgCur = message;
    return goesOn;
}

int CWinThread::ExitInstance() {
    return m_msgCur.message == WM_QUIT ? static_cast<int>(m_msgCur.wParam) : 0;
}
CWnd* CWinThread::GetMainWnd() {
    return m_pMainWnd;
}

BOOL CWinThread::OnIdle(LONG count) {
    // Once per idle round: Run starts again at 0 after a message that wakes idle work.
    if (count == 0 && m_pMainWnd && m_pMainWnd->m_hWnd)
        m_pMainWnd->SendMessageToDescendants(WM_IDLEUPDATECMDUI, TRUE);
    return FALSE;
}

BOOL CWinThread::PreTranslateMessage(MSG* message) {
    // Messages posted to the thread itself have no window to ask.
    if (!message->hwnd)
        return FALSE;
    CWnd* main = GetMainWnd();
    if (CWnd::WalkPreTranslateTree(main ? main->m_hWnd : nullptr, message))
        return TRUE;
    // Windows outside the main one leave their keys to it too.
    if (main && CWnd::FromHandle(message->hwnd)->GetTopLevelParent() != main)
        return main->PreTranslateMessage(message);
    return FALSE;
}

BOOL AfxPreTranslateMessage(MSG* message) {
    // Threads without an object have no main window, so the walk gets no end point.
    return t_thread ? t_thread->PreTranslateMessage(message) : CWnd::WalkPreTranslateTree(nullptr, message);
}

BOOL AfxPumpMessage() {
    if (t_thread)
        return t_thread->PumpMessage();
    MSG message;
    return Pump(message);
}

// --- Threads of their own --------------------------------------------------------------------------------------------

void CWinThread::Enter() {
    t_thread = this;
    m_nThreadID = GetCurrentThreadId();
}

void CWinThread::RunHere() {
    Enter();
    // A procedure takes the place of InitInstance and the loop.
    if (m_procedure)
        m_procedure(m_param);
    else if (InitInstance())
        Run();
    else
        ExitInstance();
    t_thread = nullptr;
    // The last use of the object. Without automatic deletion whoever started the thread has to
    // delete it.
    if (m_bAutoDelete)
        delete this;
}

BOOL CWinThread::CreateThread() {
    // The thread may end, and with it this object, before StartThread returns: it waits until all is written down.
    const auto started = std::make_shared<std::latch>(1);
    // The latches are shared, since either side may finish first. The new thread waits on this one
    // until m_hThread is written.
    const auto complete = std::make_shared<std::latch>(1);
    m_hThread = StartThread(GetRuntimeClass()->m_lpszClassName, [=, this] {
        m_nThreadID = GetCurrentThreadId();
        MSG message;
        PeekMessage(&message, nullptr, 0, 0, PM_NOREMOVE);  // makes the queue: posting to the thread works from now on
        started->count_down();
        complete->wait();
        RunHere();
    });
    if (!m_hThread)
        return FALSE;
    started->wait();
    // From here on the thread may delete the object, so no member is touched any more.
    complete->count_down();
    return TRUE;
}

static CWinThread* Begin(CWinThread* thread) {
    if (thread->CreateThread())
        return thread;
    // The thread did not start, so nobody else will delete the object, whatever m_bAutoDelete
    // says.
    delete thread;
    return nullptr;
}

CWinThread* AfxBeginThread(CWinThread::Procedure procedure, LPVOID param, BOOL autoDelete) {
    auto* thread = new CWinThread;
    thread->m_procedure = procedure;
    thread->m_param = param;
    thread->m_bAutoDelete = autoDelete;
    return Begin(thread);
}

CWinThread* AfxBeginThread(const CRuntimeClass* threadClass) {
    // The class must derive from CWinThread; the cast does not check it.
    return Begin(static_cast<CWinThread*>(threadClass->CreateObject()));
}
