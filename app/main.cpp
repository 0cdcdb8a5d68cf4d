#include <fcntl.h>
#include <malloc.h>
#include <signal.h>
#include <unistd.h>

#include "app/CommandLine.h"
#include "app/CrashHandler.h"
#include "app/MainFrame.h"
#include "platform/display/Application.h"
#include "platform/system/Machine.h"
#include "platform/system/Sync.h"
#include "platform/system/Thread.h"

VERSION_RECORD("Velmora", "1.0.0.0");

// The system or the terminal asks us to end: the main window closes without a question. A signal handler may do next
// to nothing, so a thread waits for its byte.
static int g_endRequest[2];

static void CloseWhenAsked() {
    if (pipe2(g_endRequest, O_CLOEXEC) != 0)
        return;
    CloseHandle(StartThread("EndRequest", [] {
        char request;
        while (read(g_endRequest[0], &request, 1) == 1)
            CMainFrame::RequestClose();
    }));
    struct sigaction action {};
    action.sa_handler = [](int) {
        const ssize_t written = write(g_endRequest[1], "", 1);
        (void)written;
    };
    action.sa_flags = SA_RESTART;
    for (const int signal : {SIGTERM, SIGINT, SIGHUP}) {
        struct sigaction before {};
        sigaction(signal, nullptr, &before);
        if (before.sa_handler != SIG_IGN)  // nohup
            sigaction(signal, &action, nullptr);
    }
}

int main(int argc, char** argv) {
    mallopt(M_ARENA_MAX, 4);  // one for each of our many threads would keep the memory of each one's peak
    commandline::Read(argc, argv);
    const CString dump = commandline::Get("crash_dump");
    if (!dump.IsEmpty()) {
        return display::RunApplication(argc, argv,
                                       [&] { return crash::Report(dump, commandline::Get("crash_ask") == "1"); });
    }
    crash::Install();
    CloseWhenAsked();
    display::SetEmergencySave(CMainFrame::SaveAtOnce);
    return display::RunApplication(argc, argv, [] {
        crash::CoverThisThread();
        return AfxWinMain();
    });
}
