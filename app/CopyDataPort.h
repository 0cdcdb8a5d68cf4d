#pragma once

#include <atomic>
#include <functional>
#include <string>

#include "helpers/window/Mailbox.h"
#include "platform/Types.h"

// WM_COPYDATA reaches windows of the same process only. Another program of the same user sends its data as one datagram
// to the socket velmora-USERID.copydata in $XDG_RUNTIME_DIR, or in /tmp where there is none. What comes from anybody
// else is dropped. Of several clients the one that was started last has the socket.
class CCopyDataPort {
public:
    // `take` runs on the thread that made the port.
    explicit CCopyDataPort(std::function<void(std::string data)> take);
    ~CCopyDataPort();

private:
    CMailbox m_mailbox;
    const int m_socket;
    std::atomic<bool> m_isOpen;
    HANDLE m_thread = nullptr;
};
