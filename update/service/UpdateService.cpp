#include "update/service/UpdateService.h"

#include <cstring>

#include "platform/system/Files.h"
#include "platform/system/Machine.h"
#include "platform/text/Language.h"
#include "platform/user/User.h"
#include "update/dialogs/AskUserDlg.h"
#include "update/files/Places.h"
#include "update/files/UpdateHelper.h"

using namespace update;

extern "C" RENEWKIT_API int InitEntity() {
    return 1;
}

extern "C" RENEWKIT_API int UninitEntity() {
    return 1;
}

extern "C" RENEWKIT_API void* GetServiceObject(const char* name, void*) {
    return name && strcmp(name, "UpdateObj") == 0 ? static_cast<IUpdateObj*>(new CUpdateObj) : nullptr;
}

IUpdateObj* IUpdateObj::Create() {
    auto* service = new CUpdateObj;
    service->Init();
    return service;
}

CUpdateObj::CUpdateObj() : m_silentTime(CTime::GetCurrentTime().GetTime()) {}

CUpdateObj::~CUpdateObj() {
    m_isEnding = m_isCancelled = true;
}

void CUpdateObj::Start(std::function<void()> step) {
    const std::lock_guard lock(m_lock);
    m_workers.emplace_back(std::move(step));
}

void CUpdateObj::CheckVersion() {
    AddUpdateState(UPDATE_STATE_CHECKING);
    Start([this] { CheckVersionImpl(0); });
}

void CUpdateObj::LoadLog() {
    AddUpdateState(UPDATE_STATE_LOG_LOADING);
    Start([this] { LoadLogImpl(); });
}

void CUpdateObj::DownloadList() {
    AddUpdateState(UPDATE_STATE_LIST_LOADING);
    Start([this] { DownloadListImpl(); });
}

void CUpdateObj::DownloadFiles(HWND progress) {
    AddUpdateState(UPDATE_STATE_FILES_LOADING);
    Start([this, progress] { DownloadFilesImpl(progress); });
}

void CUpdateObj::DownloadFilesTerminate() {
    m_isCancelled = true;
    AddUpdateState(UPDATE_STATE_FILES_LOADED);
}

void CUpdateObj::UpdateConfig() {
    if (m_isConfigFinished.exchange(false))
        Start([this] { UpdateConfigImpl(); });
}

void CUpdateObj::SetUpdateText(const CString& version, const CString& text) {
    const std::lock_guard lock(m_lock);
    m_log.push_back({LooseVersion(version), text});
}

CString CUpdateObj::getLastError() {
    const std::lock_guard lock(m_lock);
    return m_lastError;
}

CString CUpdateObj::GetFileVersion(const char* path) {
    VersionRecord record;
    return path && ReadVersionRecord(path, record) ? record.version : "";
}

BOOL CUpdateObj::AskUserUpdate(HWND owner, int) {
    const EUpdateType type = m_type;
    if (!m_asksUser || (type != UPDATE_TYPE_ASK && type != UPDATE_TYPE_FORCE))
        return m_answer = !m_asksUser || type == UPDATE_TYPE_SILENT;
    std::unique_lock lock(m_lock);
    const CString log = LogBetween(m_log, m_installed, m_offered);
    const CString versions =
        text::InUsersCharacters("当前版本:%s  即将升级至%s", VersionText(m_installed), VersionText(m_offered));
    const bool isRepair = m_offered == m_installed;
    lock.unlock();
    CWnd* const parent = owner ? CWnd::FromHandle(owner) : nullptr;
    if (type == UPDATE_TYPE_ASK)
        return m_answer = CAskUserNewDlg(log, versions, parent).DoModal() == IDYES;
    const CString demand =
        text::InUsersCharacters(isRepair ? "当前版本的安装不完整，需要重新安装。"
                                         : "由于新版本有较大更新，当前版本将不能正常使用，必须进行升级。") +
        versions;
    return m_answer = CAskUserDlg(log, demand, parent).DoModal() == IDYES;
}

void CUpdateObj::LoadLogImpl() {
    constexpr int c_seconds = 10;
    const UP_SERVER_CFG server = BestOrFirstServer();
    if (!server.address.IsEmpty()) {
        const auto text = CConnection(Proxy(), m_isEnding).Download(server, "/update_log.txt", c_seconds);
        const std::vector<LOGITEM> items = ParseLog(text.value_or(""));
        const std::lock_guard lock(m_lock);
        m_log.insert(m_log.end(), items.begin(), items.end());
    }
    AddUpdateState(UPDATE_STATE_LOG_LOADED);
}

void CUpdateObj::DownloadListImpl() {
    const std::lock_guard alone(m_oneDownload);
    LoadServerConfig();
    CConnection connection(Proxy(), m_isCancelled);
    m_hasList = m_programList.LoadList(connection, BestOrFirstServer());
    AddUpdateState(UPDATE_STATE_LIST_LOADED);
}

// The progress is posted: the window's thread may be waiting for this one to end.
void CUpdateObj::DownloadFilesImpl(HWND progress) {
    const std::lock_guard alone(m_oneDownload);
    CConnection connection(Proxy(), m_isCancelled);
    m_hasFiles = m_programList.DownloadFiles(connection, [progress](int percent) {
        if (progress)
            ::PostMessage(progress, WM_UPDATE_PERCENT, percent, 0);
    });
    const std::lock_guard lock(m_lock);
    m_lastError = m_programList.GetError();
    AddUpdateState(UPDATE_STATE_FILES_LOADED);
}

void CUpdateObj::UpdateConfigImpl() {
    m_configCount = 0;
    CUpdateHelper::RemoveDir(c_configWorkFolder);
    CConnection connection(Proxy(), m_isEnding);
    CUpdateList list(CUpdateList::c_configuration);
    if (list.LoadList(connection, BestOrFirstServer())) {
        const std::vector<FileEntry> changed = list.GetDownloadFiles();
        if (list.DownloadFiles(connection)) {
            for (const FileEntry& entry : changed)
                m_configCount += files::Move(c_configWorkFolder + entry.path, entry.path);
        }
    }
    CUpdateHelper::RemoveDir(c_configWorkFolder);
    m_isConfigFinished = true;
}
