#pragma once

#include <string>
#include <thread>

#include "peers/Peers.h"
#include "platform/testing/TemporaryInstallation.h"

// A private copy of the installation, with the profit monitor switched on, and all its servers on free ports in this
// process. Their clock begins on a trading day at 10:00. Throws when they cannot start.
class CPlayedServers {
public:
    CPlayedServers();
    ~CPlayedServers();

    std::string Command(const std::string& line) { return m_peers.Command(line); }  // "broker lose 1"
    const peers::Ports& Ports() const { return m_peers.TakenPorts(); }
    const std::string& Folder() const { return m_installation.Folder(); }

private:
    TemporaryInstallation m_installation;
    peers::Peers m_peers;
    std::thread m_thread;
};
