#pragma once

#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "outside/wirelux/Wirelux.h"
#include "platform/Types.h"

class IQxCommunication;

// Where the lines of each kind go. The settings belong to the thread that makes this: each of its calls takes a fresh
// copy, and other threads work with the last one.
class CSiteBook {
public:
    CSiteBook();

    std::vector<ConnectInfo> Sites(int kind);                                   // the selected one first
    std::vector<ConnectInfo> SitesToTry(int kind, const std::string& address);  // empty: any site of the kind
    int Heartbeat(int kind);                                                    // milliseconds
    bool Redirect(int kind, const std::string& address);

private:
    struct Service {
        std::vector<ConnectInfo> sites;
        int heartbeat = 0;
    };

    static Service Read(IQxCommunication& settings, int kind);
    Service Find(int kind);

    const DWORD m_settingsThread;
    std::mutex m_lock;
    std::map<int, Service> m_services;
    std::map<int, ConnectInfo> m_redirected;
};
