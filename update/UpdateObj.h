#pragma once

#include "platform/system/Clock.h"
#include "platform/text/CString.h"

#ifdef RENEWKIT_EXPORTS
#define RENEWKIT_API __attribute__((visibility("default")))
#else
#define RENEWKIT_API
#endif

enum EUpdateType {
    UPDATE_TYPE_NONE = 0,
    UPDATE_TYPE_SILENT = 1,
    UPDATE_TYPE_ASK = 2,
    UPDATE_TYPE_FORCE = 3,
};

// Bits that say how far the steps are; none is ever cleared.
enum EUpdateState {
    UPDATE_STATE_CHECKING = 0x01,
    UPDATE_STATE_CHECKED = 0x02,
    UPDATE_STATE_LOG_LOADING = 0x04,
    UPDATE_STATE_LOG_LOADED = 0x08,
    UPDATE_STATE_LIST_LOADING = 0x10,
    UPDATE_STATE_LIST_LOADED = 0x20,
    UPDATE_STATE_FILES_LOADING = 0x40,
    UPDATE_STATE_FILES_LOADED = 0x80,
};

// The update service. Long steps run on threads of their own: begin one, then ask for its state bit.
class RENEWKIT_API IUpdateObj {
public:
    static IUpdateObj* Create();

    virtual void Release() = 0;
    virtual int GetUpdateState() = 0;
    virtual void CheckVersion() = 0;
    virtual void LoadLog() = 0;
    virtual EUpdateType CheckVersionResult() = 0;
    virtual BOOL AskUserUpdate(HWND owner, int unused) = 0;
    virtual void DownloadList() = 0;
    virtual BOOL DownloadListResult() = 0;
    virtual void DownloadFiles(HWND progress) = 0;
    virtual void DownloadFilesTerminate() = 0;
    virtual BOOL DownloadFilesResult() = 0;
    virtual void UpdateConfig() = 0;
    virtual BOOL IsUpdateConfigFinished() = 0;
    virtual int GetUpdateConfigCount() = 0;
    virtual CTime GetSilentUpdateTime() = 0;
    virtual BOOL IsUseConfigUpdate() = 0;
    virtual void SetUpdateType(EUpdateType type) = 0;
    virtual void SetUpdateText(const CString& version, const CString& text) = 0;
    virtual void SetUpdateServerAddress(const CString& address, int port) = 0;
    virtual const CString& GetServerVersion() = 0;
    virtual void CheckVersionImpl(int retried) = 0;  // at once, on the calling thread

protected:
    ~IUpdateObj() = default;
};
