/*
 * Decides whether the main window may close, clears away what is open, and starts the restart
 * program or the updater. WM_CLOSE goes through MayClose, which may ask the user; the custom
 * notification skips the question and calls OnClose directly. OnClose gives way while a dialog,
 * menu or drag is open, and a timer calls it again. An ended login is reported on the request's
 * thread and crosses to the window's by a posted message, whereas a restart that is merely due
 * waits until the user is at rest.
 */
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <utility>

#include "app/Log.h"
#include "app/MainFrame.h"
#include "app/ObjectManager.h"
#include "app/VersionCheck.h"
#include "config/QuoteSys.h"
#include "helpers/text/StringTableRef.h"
#include "marketdata/IUpdateUseTimeServer.h"
#include "outside/sharedon/FilePath.h"
#include "outside/sharedon/TimeLimits.h"
#include "platform/display/Application.h"
#include "platform/text/Language.h"
#include "update/files/Places.h"
#include "web/Webpane.h"

namespace {

constexpr int c_confirmCaptionText = 10063, c_reallyExitText = 10101, c_loginExpiredText = 10138;

}  // namespace

// How the main window ends, or makes way for the updater and the restart.

// The outside window that asks in edition layout 3: service "Framora.FrameWidget".
class IFrameWidget {
public:
    virtual int Show(const char* widget, int mode) = 0;  // 1: go on
    virtual void Close(int reserved) = 0;

protected:
    // Protected, so nobody can delete the service through this interface.
    ~IFrameWidget() = default;
};

// --- Closing ---------------------------------------------------------------------------------------------------------

LRESULT CMainFrame::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_CLOSE && !MayClose(wParam))
        return 0;
    return CMDIFrameWndEx::WindowProc(message, wParam, lParam);
}

bool CMainFrame::MayClose(WPARAM how) {
    constexpr WPARAM WITHOUT_QUESTION = 1;
    IQxQuoteSys* settings = GetQuoteSys();
    // The order matters: the prompt comes last and appears only if nothing before it settles the
    // matter. Without settings the window closes unasked.
    if (!m_isClosing && how != WITHOUT_QUESTION && settings && settings->GetExitNotify() && !ShowExitPrompt())
        return false;
    IUpdateUseTimeServer::instance()->stop();
    return true;
}

bool CMainFrame::ShowExitPrompt() {
    const int layout = GetEditionLayout();
    if (layout <= 0 || layout > 3)
        return true;
    // Only layout 3 looks for the widget; if the service is not found, the message box below asks
    // instead.
    auto* widget = layout == 3 ? CObjectManager::Get().Find<IFrameWidget>("Framora.FrameWidget") : nullptr;
    if (widget) {
        const bool goOn = widget->Show("msg_ewm", 2) == 1;
        widget->Close(1);
        return goOn;
    }
    const CString text = SystemText(c_reallyExitText);
    const CString caption = SystemText(c_confirmCaptionText);
    if (MessageBox(text, caption, MB_ICONQUESTION | MB_YESNO) != IDYES)
        return false;
    m_isClosing = true;
    return true;
}

void CMainFrame::OnClose() {
    if (EndWhatIsOpen())
        return;
    auto* browser = m_isClosing ? CObjectManager::Get().Find<IWebpane>("Webpane.MainInterface") : nullptr;
    if (browser)
        browser->CloseF10Window();
    CMDIFrameWndEx::OnClose();
}

LRESULT CMainFrame::OnSetClosing(WPARAM, LPARAM) {
    m_isClosing = true;
    return 0;
}

// An open dialog, menu or drag would return to windows that are gone. So it ends first. A dialog may ask back; in the
// end it is not asked any more.
bool CMainFrame::EndWhatIsOpen() {
    constexpr int MOST_QUESTIONS = 40, MOST_TRIES = 2 * MOST_QUESTIONS;
    const HWND dialog = ::GetModalDialog();
    const bool isHeld = ::GetCapture() != nullptr;
    // The count rises only while something is open. Tries 1 to 40 post WM_CLOSE to a dialog, 41 to
    // 80 end it by force, and the next one lets the window close regardless. At 50 ms each, that
    // takes about 4 seconds.
    if ((!dialog && !isHeld) || m_closeTries++ >= MOST_TRIES)
        return false;
    if (isHeld) {
        ::EndMenu();
        ::ReleaseCapture();
        PostMessage(WM_NULL);  // wakes the loop
    } else if (m_closeTries <= MOST_QUESTIONS) {
        ::PostMessage(dialog, WM_CLOSE, 0, 0);
    } else {
        ::EndDialog(dialog, IDCANCEL);
    }
    SetTimer(TIMER_CLOSE, 50);
    return true;
}

LRESULT CMainFrame::OnCustomNotify(WPARAM what, LPARAM) {
    if (what != 1)
        return 0;
    IUpdateUseTimeServer::instance()->stop();
    OnClose();
    return 0;
}

void CMainFrame::SaveAtOnce() {
    if (CMainFrame* frame = Get())
        CallOnThreadOf(frame->GetMainHwnd(), [frame] { frame->SaveArrangement(); });
}

void CMainFrame::RequestClose() {
    // A living frame is asked by message, as this may be another thread. If the frame is already
    // gone, nothing is done, for the program is ending anyway.
    if (CMainFrame* frame = Get())
        ::PostMessage(frame->GetMainHwnd(), WM_CUSTOM_NOTIFY, 1, 0);
    else if (!s_wasMade)
        _exit(0);  // the program only asks something: there is nothing to save yet
}

// --- Restart and update ----------------------------------------------------------------------------------------------

// On the thread that made the request.
void CMainFrame::OnHttpCallback(int code, const CString& text) {
    constexpr int LOGIN_ENDED = -2;
    if (code != LOGIN_ENDED)
        return;
    {
        // Flag and text change together under the lock, so the text of the first report is the one
        // that StartReboot shows.
        std::lock_guard guard(m_lock);
        if (m_isRestartPending)
            return;
        m_isRestartPending = true;
        m_restartText = text;
    }
    ::PostMessage(m_handle, WM_RESTART_WANTED, 0, 0);
}

LRESULT CMainFrame::OnRestartWanted(WPARAM, LPARAM) {
    // Half a second passes before StartReboot; setting the timer again would only start that wait
    // afresh.
    SetTimer(TIMER_RESTART, 500);
    return 0;
}

void CMainFrame::StartReboot() {
    CString text;
    {
        std::lock_guard guard(m_lock);
        text = m_restartText;
    }
    if (text.IsEmpty())
        text = SystemText(c_loginExpiredText);
    // The text is passed between double quotes, so one inside it would end the argument early: say
    // "hi" becomes say 'hi'.
    text.Replace("\"", "'");
    const CString program = IFilePath::instance()->GetFolderString(1) + "\\Reboot.exe";
    if (!IFilePath::instance()->StartProgram(program, "restart \"" + text + "\"", 1))
        valtriLog.Error("%s cannot be started", program);
}

// Whoever wakes the computer is there, too.
void CMainFrame::NoteUsersWork() {
    constexpr uint64_t c_asleep = 10000;
    const uint64_t now = SteadyClock::Now();
    const unsigned lastInput = display::LastInputTime();
    // OnTick looks every second, so a gap above 10 seconds means that the program stood still.
    // From 100000 to 101000 is no waking; from 101000 to 400000 is one. The exchange stores the
    // new time in either case.
    const bool isAwakened = now - std::exchange(m_lastLook, now) > c_asleep;
    if (std::exchange(m_lastInput, lastInput) != lastInput || isAwakened)
        m_restsSince = now;
}

// After a restart nothing is watched until somebody logs in.
static bool HasRunningWarning() {
    CPtrArray warnings;
    // Without settings the list stays empty, and no warning counts as running.
    if (IQxQuoteSys* settings = CMainFrame::GetQuoteSys())
        settings->GetAlterItems(&warnings);
    return std::ranges::any_of(warnings,
                               [](const void* item) { return static_cast<const AlterItem*>(item)->status == 1; });
}

// Whoever has a dialog open may be writing in it.
bool CMainFrame::IsAtRest() const {
    constexpr uint64_t c_rest = 30 * 60000;
    // Returning FALSE stops EnumWindows and makes it return 0, so one visible window of the class
    // "#32770", the standard dialog, is enough to deny rest. A longer class name is cut to 15
    // characters and cannot match.
    const auto isNoDialog = [](HWND window, LPARAM) -> BOOL {
        char name[16] = {};
        GetClassName(window, name, sizeof name);
        return !::IsWindowVisible(window) || std::strcmp(name, "#32770") != 0;
    };
    return !::GetModalDialog() && !::GetCapture() && ::EnumWindows(isNoDialog, 0) &&
           SteadyClock::Now() - m_restsSince >= c_rest && !HasRunningWarning();
}

LRESULT CMainFrame::OnRestartDue(WPARAM, LPARAM) {
    // Brings the record up to date first, since the last tick may lie before the user's latest
    // key.
    NoteUsersWork();
    if (!IsAtRest())
        return 0;
    valtriLog.Info("重启客户端");
    // The rest starts anew, so a second message within the next 30 minutes cannot start the
    // program again.
    m_restsSince = SteadyClock::Now();  // once
    IFilePath::instance()->StartProgram(IFilePath::instance()->GetFolderString(1) + "\\Reboot.exe", "restart", 1);
    return 0;
}

void CMainFrame::ForceUpdate() {
    if (const CString obstacle = update::ObstacleToUpdate(); !obstacle.IsEmpty())
        return TellWhyNotUpdated(m_hWnd, obstacle);
    if (MessageBox(text::InUsersCharacters("即将开始强制升级，点击确定将强制升级程序。"), "提示", MB_OKCANCEL) != IDOK)
        return;
    // Must come before the updater starts. If the updater cannot be started, the manifest is put
    // back, and the installation is as it was.
    update::SetManifestAside();
    if (!StartUpdater(m_hWnd, false))
        update::BringManifestBack();
}
