#pragma once

#include "platform/Types.h"

// The push library and its entry points, each of which may be missing. Loaded once and never freed.
class CInfoPushCore {
public:
    static CInfoPushCore& Instance();
    bool Load();  // false: it is not there

    void (*SetConnectInfo)(const char* host, const char* port, const char* user, const char* terminal, int) = nullptr;
    void (*CloseConnect)() = nullptr;
    int (*ReadPushInfo)(char* buffer, int* length) = nullptr;

private:
    HMODULE m_library = nullptr;
};
