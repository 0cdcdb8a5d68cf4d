#pragma once

#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "update/UpdateObj.h"
#include "update/transfer/UpdateList.h"

class CServerTester;
class TiXmlElement;

constexpr UINT WM_UPDATE_PERCENT = 2025;  // posted; wParam is the percentage

class RENEWKIT_API CUpdateObj final : public IUpdateObj {
public:
    CUpdateObj();
    ~CUpdateObj();  // breaks the transfers off and waits for the workers

    void Release() override { delete this; }
    int GetUpdateState() override { return m_state; }
    void CheckVersion() override;
    void LoadLog() override;
    EUpdateType CheckVersionResult() override { return m_type; }
    BOOL AskUserUpdate(HWND owner, int unused) override;
    void DownloadList() override;
    BOOL DownloadListResult() override { return m_hasList; }
    void DownloadFiles(HWND progress) override;
    void DownloadFilesTerminate() override;
    BOOL DownloadFilesResult() override { return m_hasFiles && !m_isCancelled; }
    void UpdateConfig() override;
    BOOL IsUpdateConfigFinished() override { return m_isConfigFinished; }
    int GetUpdateConfigCount() override { return m_configCount; }
    CTime GetSilentUpdateTime() override { return m_silentTime.load(); }
    BOOL IsUseConfigUpdate() override { return m_usesConfigUpdate; }
    void SetUpdateType(EUpdateType type) override { m_type = m_wantedType = type; }
    void SetUpdateText(const CString& version, const CString& text) override;
    void SetUpdateServerAddress(const CString& address, int port) override;
    const CString& GetServerVersion() override { return m_serverVersion; }  // not while a check runs
    void CheckVersionImpl(int retried) override;

    void Init();  // reads the proxy and probes the servers known so far
    void AddUpdateState(EUpdateState bits) { m_state |= bits; }
    void EnableAskUserDialog(int enable) { m_asksUser = enable != 0; }
    BOOL AskUserUpdateResult() const { return m_answer; }
    CString getLastError();
    const CString& GetObstacle() const { return m_programList.GetObstacle(); }  // after a failed step
    // For a caller whom nobody has told the kind of update.
    void TakeTypeFromServer() { m_takesServersType = true; }

    void LoadProxyInfo();
    void LoadServerConfig();
    static int SaveServerConfig(const std::vector<UP_SERVER_CFG>& servers);
    static int IsServerListUpdated(const std::vector<UP_SERVER_CFG>& old, const std::vector<UP_SERVER_CFG>& fresh);
    void LoadFTPServerConfig();
    void GetFTPServerConfig(CString& address, CString& port, CString& user, CString& password);

    static CString GetFileVersion(const char* path);
    static CString GetDisplayVersion() { return update::InstalledVersion(); }
    // `now` moved by the delay, and out of the flag file's forbidden times; all in local time.
    static CTime SilentTime(const TiXmlElement& flag, CTime now, int delayMinutes);

private:
    void Start(std::function<void()> step);
    EUpdateType Check();
    EUpdateType TypeFor(const TiXmlElement& flag);
    void TakeServerList(const TiXmlElement& flag, const std::string& flagText, CConnection& connection);
    void LoadLogImpl();
    void DownloadListImpl();
    void DownloadFilesImpl(HWND progress);
    void UpdateConfigImpl();
    void AddServer(const UP_SERVER_CFG& server);
    std::vector<UP_SERVER_CFG> Servers();
    UP_SERVER_CFG BestServer();
    UP_SERVER_CFG BestOrFirstServer();
    UpdateProxy Proxy();

    std::atomic<int> m_state = 0, m_configCount = 0;
    std::atomic<EUpdateType> m_type = UPDATE_TYPE_NONE, m_wantedType = UPDATE_TYPE_NONE;
    std::atomic<bool> m_hasList = false, m_hasFiles = false, m_isConfigFinished = true, m_usesConfigUpdate = false;
    std::atomic<bool> m_isCancelled = false, m_isEnding = false;
    std::atomic<int64_t> m_silentTime;
    bool m_asksUser = true, m_answer = false, m_takesServersType = false;

    std::mutex m_oneCheck;
    CString m_serverVersion;
    std::mutex m_oneDownload;
    CUpdateList m_programList{CUpdateList::c_program};

    std::mutex m_lock;  // for all below; never held during a transfer
    std::vector<UP_SERVER_CFG> m_servers;
    std::shared_ptr<CServerTester> m_prober;
    UpdateProxy m_proxy;
    CString m_ftpAddress, m_ftpPort, m_ftpUser, m_ftpPassword;
    update::Version m_installed{}, m_offered{};
    std::vector<LOGITEM> m_log;
    CString m_lastError;
    std::vector<std::jthread> m_workers;  // last: they end before all else
};
