#include "tools/brokers/InstallerDialog.h"

#include <sys/stat.h>

#include <mutex>
#include <random>
#include <utility>

#include "helpers/text/Paths.h"
#include "outside/hostora/FindService.h"
#include "outside/sharedon/ProgramEnd.h"
#include "outside/wirelux/DownloadFailure.h"
#include "outside/wirelux/Wirelux.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/system/Process.h"
#include "platform/system/Sync.h"
#include "platform/text/Language.h"
#include "tools/core/Services.h"
#include "tools/core/UtilaneObj.h"

namespace {

constexpr UINT c_news = WM_USER + 21;
constexpr DWORD c_lookForProgramEnd = 200;

// The newest word of the download's thread, which touches no window.
struct News {
    HWND window = nullptr;
    int percent = 0;
    double bytes = 0;
    int failure = DownloadFailure_None;
};
std::mutex g_newsLock;
News g_news;

void SetNews(const News& news) {
    const std::lock_guard lock(g_newsLock);
    g_news = news;
}

News GetNews() {
    const std::lock_guard lock(g_newsLock);
    return g_news;
}

void OnProgress(int percent, double bytes, int failed) {
    const HWND window = GetNews().window;
    SetNews({window, percent, bytes, failed});
    PostMessage(window, c_news, 0, 0);
}

const char* TextOfFailure(int failure) {
    switch (failure) {
        case DownloadFailure_Untrusted:
            return "安装程序未通过安全校验，已拒绝安装!";
        case DownloadFailure_Disk:
            return "安装程序无法保存，请检查磁盘空间后重试!";
        default:
            return "网络超时，请检查网络后重试!";
    }
}

// Nobody can lay a file in wait under a name that nobody knows.
CString FreshInstallerPath() {
    CString name;
    name.Format("temp%08x.exe", std::random_device()());
    return GetFolderByKind(FOLDER_SETTING) + name;
}

}  // namespace

void RunInstaller(const CString& file) {
    chmod(paths::Native(file.Str()).c_str(), S_IRWXU);
    if (const HANDLE installer = process::Start(file.Str(), {})) {
        while (WaitForSingleObject(installer, c_lookForProgramEnd) == WAIT_TIMEOUT && !ProgramEnd::HasBegun()) {
        }
        CloseHandle(installer);
    }
    files::Delete(file.Str());
}

BEGIN_MESSAGE_MAP(CInstallerDialog, CPlainDialog)
ON_MESSAGE(c_news, OnNews)
ON_WM_DESTROY()
END_MESSAGE_MAP()

void CInstallerDialog::StartDownload(const CStringArray& addresses) {
    m_installer = FreshInstallerPath();
    m_http = FindService<IHttpManager>("Wirelux.HttpManager");
    m_task = m_http ? m_http->CreateTask() : -1;
    SetNews({m_hWnd});
    if (m_http)
        m_http->Download(m_task, addresses, m_installer, OnProgress);
    else
        OnProgress(0, 0, DownloadFailure_Network);
}

LRESULT CInstallerDialog::OnNews(WPARAM, LPARAM) {
    const News news = GetNews();
    if (!IsDownloading() || m_isPaused)
        return 0;
    if (news.failure) {
        CancelDownload();
        tools::Tell(TextOfFailure(news.failure));
        if (m_hWnd)
            OnDownloadFailed();
        return 0;
    }
    OnDownloadProgress(news.percent, news.bytes);
    if (news.percent == 100) {
        ReleaseTask();
        OnDownloadDone(m_installer);
    }
    return 0;
}

bool CInstallerDialog::AskToStop(const char* question) {
    m_isPaused = true;
    const bool stops =
        CUtilaneObj::Get().MsgBox(text::InUsersCharacters(question), "提示", MB_OKCANCEL | MB_ICONQUESTION) == IDOK;
    m_isPaused = false;
    if (stops)
        CancelDownload();
    else
        ::PostMessage(m_hWnd, c_news, 0, 0);
    return stops && m_hWnd;
}

void CInstallerDialog::ReleaseTask() {
    const int task = std::exchange(m_task, 0);
    if (m_http)
        m_http->ReleaseTask(task);
}

void CInstallerDialog::CancelDownload() {
    if (!IsDownloading())
        return;
    ReleaseTask();
    files::Delete(m_installer.Str());
}

void CInstallerDialog::OnDestroy() {
    CancelDownload();
    CPlainDialog::OnDestroy();
}
