#pragma once

#include "marketdata/Quovault.h"

// Records for how many seconds of a day the program was in use.
class QUOVAULT_API IUpdateUseTimeServer {
public:
    static IUpdateUseTimeServer* instance();
    virtual ~IUpdateUseTimeServer() = default;
    virtual void start() = 0;
    virtual void stop() = 0;  // harmless when called again, or without start
};
