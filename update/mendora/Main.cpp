#include <signal.h>

#include "platform/display/Application.h"
#include "platform/system/Paths.h"
#include "platform/system/Sync.h"
#include "platform/text/Language.h"
#include "skin/Facette.h"
#include "update/files/Places.h"
#include "update/files/UpdateHelper.h"
#include "update/mendora/MendoraDlg.h"

// Installs a downloaded version and starts it, or else the old one. "-p ID": after that process has ended;
// "-r PROGRAM": starts that one.
class CMendoraApp : public CWinAppEx {
public:
    BOOL InitInstance() override;

    std::vector<CString> m_arguments;  // with the program's name

private:
    void ReadArguments();
    void Install();

    CString m_owner, m_program;
};

static CMendoraApp theApp;

template <class... Values>
static void Log(const char* pattern, const Values&... values) {
    CUpdateHelper::FormatLog(c_logFile, pattern, values...);
}

BOOL CMendoraApp::InitInstance() {
    m_pszAppName = "自动升级";
    Facette_LoadSkinResourceFromFolder("skin\\KZRSkins");
    Log("begin");
    Log("param count is %d", static_cast<int>(m_arguments.size()));
    if (CPatchInstaller::HasWork()) {
        ReadArguments();
        Install();
        Log("end");
    } else {
        AfxMessageBox(text::InUsersCharacters("升级文件未下载完全，无法进行安装。"));
    }
    UnstallFacette();
    return FALSE;
}

void CMendoraApp::ReadArguments() {
    Log("Mendora get run param");
    for (size_t i = 1; i < m_arguments.size(); ++i) {
        Log("param is %s", m_arguments[i]);
        if (m_arguments[i - 1] == "-p")
            m_owner = m_arguments[i];
        else if (m_arguments[i - 1] == "-r")
            m_program = m_arguments[i];
    }
}

void CMendoraApp::Install() {
    Log("Mendora check run");
    const CMutex running(TRUE, "KORDANE-VRTQ-UPDATE-PATCH" + m_owner);
    Log("Mendora wait owner close");
    while (atoi(m_owner) > 0 && kill(atoi(m_owner), 0) == 0)
        Sleep(100);
    update::NamedLock lock;
    while (!lock.TryTake(update::NamedLock::OfUpdate()))
        Sleep(100);
    if (!CPatchInstaller::HasWork())  // another installer has done it
        return;
    Log("Mendora begin update");
    CMendoraDlg dialog;
    HANDLE started = nullptr;
    if (dialog.DoModal() == IDOK) {
        Log("Mendora end update");
        Log("Mendora begin autorun");
        started = update::StartInstalled(m_program.IsEmpty() ? dialog.GetAutorun() : m_program.Str());
    }
    // Without a new version the client runs as it is, even beside an exchange that could not be undone.
    CloseHandle(started ? started : update::StartInstalled(update::c_client, {"resume=false"}));
}

int main(int argc, char** argv) {
    for (int i = 0; i < argc; ++i)
        theApp.m_arguments.emplace_back(paths::FromNative(argv[i]));
    return display::RunApplication(argc, argv, AfxWinMain);
}
