#pragma once

#include <vector>

#include "platform/text/CString.h"

// What the user did, for the operator. Only queues.
class IUserLog {
public:
    static IUserLog* instance();
    virtual void LogAction(const CString& event, const std::vector<CString>& values, int flag,
                           const CString& extra) = 0;

protected:
    ~IUserLog() = default;
};
