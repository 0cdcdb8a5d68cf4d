/*
 * Runs a whole update in InitInstance, through modal dialogs. Update takes the lock, clears the
 * backup folder, lets Download check, ask and fetch, and then starts the installer. When that
 * chain breaks anywhere after the lock, the manifest is brought back and StartClient runs the
 * client instead.
 */
#include "update/updater/UpdaterApp.h"

#include <algorithm>

#include "platform/system/Sync.h"
#include "platform/text/Language.h"
#include "skin/Facette.h"
#include "update/files/Places.h"
#include "update/files/UpdateHelper.h"
#include "update/service/UpdateService.h"
#include "update/updater/UpdaterDialogs.h"

BOOL CUpdaterApp::InitInstance() {
    m_pszAppName = "自动升级";
    if (!Update())
        StartClient();
    // FALSE makes MFC end the program without entering its main message loop; the work is done by
    // now.
    return FALSE;
}

bool CUpdaterApp::Has(const char* argument) const {
    return std::ranges::count(m_arguments, argument) > 0;
}

// False: the user is left with the version he has.
bool CUpdaterApp::Update() {
    update::NamedLock lock;
    if (!lock.TryTake(update::NamedLock::OfUpdate()) || update::ResumeInstallation())
        return true;  // another one is at it
    Facette_LoadSkinResourceFromFolder("skin\\KZRSkins");
    // The work folder stays: the download knows whether its files are still of use.
    if (CUpdateHelper::DelTree(update::c_backupFolder) != 0)
        AfxMessageBox(text::InUsersCharacters("清理临时文件目录失败！"));
    // The installer is started only after a complete download. A refusal, a failure and a lack of
    // news all end up as false here.
    const bool isHandedOn = Download() && StartInstaller();
    UnstallFacette();
    if (!isHandedOn)
        update::BringManifestBack();
    return isHandedOn;
}

bool CUpdaterApp::StartInstaller() {
    const HANDLE installer = update::StartInstalled("Mendora.exe");
    if (!installer)
        AfxMessageBox(text::InUsersCharacters("安装程序无法启动，请重新安装。"));
    // Closing the handle does not end the installer; it only gives up this program's hold on it.
    return installer && CloseHandle(installer);
}

bool CUpdaterApp::Download() {
    const bool hasAgreed = Has("fromvaltri");
    CUpdateObj service;
    service.LoadServerConfig();
    service.TakeTypeFromServer();
    service.EnableAskUserDialog(!hasAgreed);
    const bool agrees = CCheckVerDlg(service).DoModal() == IDYES;
    // Asked after the dialog, which runs the check. With an update at hand a refusal ends quietly;
    // the messages below are for a user who asked for the check and got no update.
    if (service.CheckVersionResult() != UPDATE_TYPE_NONE)
        return agrees && CUpdaterDlg(service).DoModal() == IDOK;
    if (hasAgreed && service.GetServerVersion().IsEmpty())
        AfxMessageBox(text::InUsersCharacters("无法连接升级服务器，请稍后再试。"));
    else if (hasAgreed)
        AfxMessageBox(text::InUsersCharacters("当前已是最新版本。"), MB_ICONINFORMATION);
    return false;
}

// Not a second one beside a client that runs.
void CUpdaterApp::StartClient() const {
    constexpr int c_patience = 300;
    // With -restart it tries 300 times, 100 ms apart, about 30 seconds for the old client to end.
    // If the lock stays taken, no client is started.
    for (int tries = Has("-restart") ? c_patience : 1; tries > 0; --tries) {
        if (update::NamedLock().TryTake(update::NamedLock::OfClient())) {
            CloseHandle(update::StartInstalled(update::c_client));
            return;
        }
        Sleep(100);
    }
}
