#include "platform/system/Sync.h"
#include "skin/Facette.h"
#include "update/files/Places.h"
#include "update/files/UpdateHelper.h"
#include "update/service/UpdateService.h"
#include "update/updater/UpdaterDialogs.h"

// Downloads a new version and hands it to the installer.
class CUpdaterApp : public CWinAppEx {
public:
    BOOL InitInstance() override;

private:
    static void RemoveBackups();
    bool Download();
};

static CUpdaterApp theApp;

BOOL CUpdaterApp::InitInstance() {
    m_pszAppName = "自动升级";
    update::NamedLock lock;
    if (!lock.TryTake(update::NamedLock::OfUpdate()) || update::ResumeInstallation())
        return FALSE;
    Facette_LoadSkinResourceFromFolder("skin\\KZRSkins");
    RemoveBackups();
    if (Download())
        CloseHandle(update::StartInstalled("Mendora.exe"));
    UnstallFacette();
    return FALSE;
}

// The work folder stays: the download knows whether its files are still of use.
void CUpdaterApp::RemoveBackups() {
    constexpr int c_rounds = 20;
    for (int round = 1; CUpdateHelper::DelTree(update::c_backupFolder) != 0; ++round) {
        if (round == c_rounds) {
            AfxMessageBox("清理临时文件目录失败！");
            return;
        }
        Sleep(5000);
    }
}

bool CUpdaterApp::Download() {
    CUpdateObj service;
    service.LoadServerConfig();
    service.TakeTypeFromServer();
    return CCheckVerDlg(service).DoModal() == IDYES && CUpdaterDlg(service).DoModal() == IDOK;
}
