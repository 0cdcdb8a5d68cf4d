#pragma once

#include <cstdint>

#include "platform/text/CString.h"

struct ShareProxy {
    char user_name[64];
    char user_pswd[64];
    char ip[128];
    int32_t port;
    int32_t type;
    int32_t enable;
    int32_t use_channel;
};
static_assert(sizeof(ShareProxy) == 272);

// Service "Settara.ShareSetting": every request gives a new object, which the caller releases.
class IShareSetting {
public:
    virtual ~IShareSetting() = default;
    virtual void Release() = 0;
    virtual int Load(const CString& path) = 0;
    virtual int GetProxy(ShareProxy* out) = 0;
};
