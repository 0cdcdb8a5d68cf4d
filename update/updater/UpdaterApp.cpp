#include "platform/system/Files.h"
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
    static bool Download();
    static void EndDemand(CUpdateObj& service);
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
    if (CCheckVerDlg(service).DoModal() == IDYES && CUpdaterDlg(service).DoModal() == IDOK)
        return true;
    if (!files::Exists(update::c_installedManifest))
        EndDemand(service);
    return false;
}

// The user has demanded an update in the client's menu, which deletes the manifest, and none is made. He hears why,
// and a manifest comes back: without one every later offer would be mandatory.
void CUpdaterApp::EndDemand(CUpdateObj& service) {
    files::Write(update::c_installedManifest, "<files version=\"" + service.GetDisplayVersion().Str() + "\" />");
    if (service.CheckVersionResult() != UPDATE_TYPE_NONE)
        return;
    AfxMessageBox(service.GetServerVersion().IsEmpty() ? "无法连接升级服务器，请稍后再试。" : "当前已是最新版本。");
}
