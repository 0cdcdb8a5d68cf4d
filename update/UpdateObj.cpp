/*
 * Supplies an update service that offers no update. A step that would take time is over when its
 * call returns: it sets its begun bit and its done bit together, so a caller that polls
 * GetUpdateState() goes on at once and finds nothing to install. Objects come from Create() and
 * end with Release().
 */
#include "update/UpdateObj.h"

namespace {

// Knows no server, so it finds no update.
class NoUpdate : public IUpdateObj {
public:
    // The interface's destructor is protected, so its holders can't delete the object themselves.
    void Release() override { delete this; }
    int GetUpdateState() override { return m_state; }
    // The bits add up: after this the state is 0x03, and after LoadLog() as well it is 0x0F.
    void CheckVersion() override { m_state |= UPDATE_STATE_CHECKING | UPDATE_STATE_CHECKED; }
    void LoadLog() override { m_state |= UPDATE_STATE_LOG_LOADING | UPDATE_STATE_LOG_LOADED; }
    EUpdateType CheckVersionResult() override { return UPDATE_TYPE_NONE; }
    BOOL AskUserUpdate(HWND, int) override { return FALSE; }
    void DownloadList() override { m_state |= UPDATE_STATE_LIST_LOADING | UPDATE_STATE_LIST_LOADED; }
    BOOL DownloadListResult() override { return FALSE; }
    void DownloadFiles(HWND) override { m_state |= UPDATE_STATE_FILES_LOADING | UPDATE_STATE_FILES_LOADED; }
    void DownloadFilesTerminate() override {}
    BOOL DownloadFilesResult() override { return FALSE; }
    void UpdateConfig() override {}
    BOOL IsUpdateConfigFinished() override { return TRUE; }
    int GetUpdateConfigCount() override { return 0; }
    CTime GetSilentUpdateTime() override { return CTime::GetCurrentTime(); }
    BOOL IsUseConfigUpdate() override { return FALSE; }
    void SetUpdateType(EUpdateType) override {}
    void SetUpdateText(const CString&, const CString&) override {}
    void SetUpdateServerAddress(const CString&, int) override {}
    const CString& GetServerVersion() override { return m_serverVersion; }
    void CheckVersionImpl(int) override { CheckVersion(); }

private:
    int m_state = 0;
    const CString m_serverVersion;
};

}  // namespace

IUpdateObj* IUpdateObj::Create() {
    return new NoUpdate;
}
