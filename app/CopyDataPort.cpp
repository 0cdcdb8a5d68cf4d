/*
 * Receives datagrams from other processes of the same user on a Unix socket. A thread of its own
 * blocks in Receive() and posts each accepted text to the mailbox, for take to be called with it.
 * The flag m_isOpen ends that thread, and the destructor waits for it before closing the socket.
 */
#include "app/CopyDataPort.h"

#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <cstdlib>
#include <cstring>
#include <optional>

#include "app/Log.h"
#include "platform/system/Sync.h"
#include "platform/system/Thread.h"

namespace {

int Open() {
    const char* const folder = getenv("XDG_RUNTIME_DIR");
    const std::string path =
        std::string(folder && *folder ? folder : "/tmp") + "/velmora-" + std::to_string(getuid()) + ".copydata";
    sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
    // One byte must stay free for the terminating zero, which the cleared sun_path supplies.
    if (path.size() >= sizeof address.sun_path)
        return -1;
    path.copy(address.sun_path, path.size());
    const int port = socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const int on = 1;
    unlink(path.c_str());  // of a client that has ended
    // Credentials are asked for before bind() gives the socket its name, so no datagram can be
    // queued without them.
    if (setsockopt(port, SOL_SOCKET, SO_PASSCRED, &on, sizeof on) == 0 &&
        bind(port, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0)
        return port;
    close(port);
    return -1;
}

// Nothing: it was not for us, or the port closes.
std::optional<std::string> Receive(int port) {
    std::string data(4096, '\0');
    alignas(cmsghdr) char control[CMSG_SPACE(sizeof(ucred))];
    iovec part{data.data(), data.size()};
    msghdr message{};
    message.msg_iov = &part;
    message.msg_iovlen = 1;
    message.msg_control = control;
    message.msg_controllen = sizeof control;
    const ssize_t size = recvmsg(port, &message, MSG_CMSG_CLOEXEC);
    // A text over 4096 bytes arrives cut and is dropped as a whole; one of exactly 4096 passes. An
    // empty datagram is dropped too.
    const cmsghdr* about = size > 0 && !(message.msg_flags & MSG_TRUNC) ? CMSG_FIRSTHDR(&message) : nullptr;
    if (!about || about->cmsg_level != SOL_SOCKET || about->cmsg_type != SCM_CREDENTIALS)
        return std::nullopt;
    ucred sender;
    std::memcpy(&sender, CMSG_DATA(about), sizeof sender);
    if (sender.uid != getuid())
        return std::nullopt;
    data.resize(size);
    return data;
}

}  // namespace

CCopyDataPort::CCopyDataPort(std::function<void(std::string)> take) : m_socket(Open()), m_isOpen(m_socket >= 0) {
    if (!m_isOpen) {
        valtriLog.Info("no socket for what other programs hand over");
        return;
    }
    m_thread = StartThread("COPYDATA", [this, take = std::move(take)] {
        while (m_isOpen) {
            if (const auto data = Receive(m_socket))
                m_mailbox.Post([take, data = *data] { take(data); });
        }
    });
}

CCopyDataPort::~CCopyDataPort() {
    // Cleared before shutdown(): recvmsg() then returns at once, and with the flag still set the
    // thread would spin.
    if (!m_isOpen.exchange(false))
        return;
    shutdown(m_socket, SHUT_RDWR);  // wakes the thread
    // The thread must be gone before close(), or it could read from a descriptor number that has
    // been given out again.
    WaitForSingleObject(m_thread, INFINITE);
    CloseHandle(m_thread);
    close(m_socket);
}
