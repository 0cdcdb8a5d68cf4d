#pragma once

#include "platform/Types.h"

class CWnd;

inline constexpr UINT WM_MODULE_WAKE_UP = 2034;  // to the owner: something waits in a module, as a notice

// Watches for messages of the service while the program runs: service "Utilane.MessageCenter".
class IMessageCenter {
public:
    virtual void Start(CWnd* owner) = 0;
    virtual void Stop() = 0;

protected:
    ~IMessageCenter() = default;
};
