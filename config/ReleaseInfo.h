#pragma once

#include "platform/text/CString.h"

// The installed version as the updater recorded it.
class IQxReleaseInfo {
public:
    virtual CString GetSysVersion() = 0;
    virtual CString GetSysDate() = 0;

protected:
    ~IQxReleaseInfo() = default;
};
