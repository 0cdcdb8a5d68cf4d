#pragma once

#include "platform/text/CString.h"

// Which activities are open to the user; 1 is "炒股大赛". None of this waits for the service.
class IActivityMgr {
public:
    static IActivityMgr* instance();
    virtual void RefreshActivity() = 0;
    virtual bool IsAwaited() { return false; }  // nothing is known yet since the login
    virtual bool IsActivityOpen(int id) = 0;
    virtual bool IsActivityJoined(int id) = 0;
    virtual CString GetActivityUrl(int id) = 0;

protected:
    ~IActivityMgr() = default;
};
