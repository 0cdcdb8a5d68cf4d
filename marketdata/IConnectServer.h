#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "common/Server.h"
#include "marketdata/Quovault.h"

// The configured servers and their connections. Listeners hear of every change on the library's threads.
class QUOVAULT_API IConnectServer {
public:
    static std::shared_ptr<IConnectServer> instance();
    virtual ~IConnectServer() = default;
    virtual void registerStatusCallBacker(std::shared_ptr<common::StatusCallBacker> receiver) = 0;
    virtual void unregisterStatusCallBacker(std::shared_ptr<common::StatusCallBacker> receiver) = 0;
    virtual common::Result init() = 0;
    virtual common::Result release() = 0;
    // Appends every configured server under its kind (common::QuoteServerInfo::type).
    virtual common::Result getQuoteServerList(std::map<int, std::vector<common::QuoteServerInfo>>& out) = 0;
    // The connected sessions of one section; with ServerLabel_All those of all sections.
    virtual common::Result getConnectServerList(std::set<std::shared_ptr<IServer>>& out, common::ServerLabel label) = 0;
    // Starts to connect and returns; listeners hear the outcome as StatusType_Connect.
    virtual common::Result connect(int serverId) = 0;
    virtual common::Result reconnect() = 0;  // drops all connections; the default servers come back by themselves
    virtual common::Result reinit() = 0;     // resets the connected sessions
    virtual common::Result disconnect(int serverId) = 0;
    virtual std::shared_ptr<IServer> getServer(int serverId, common::ServerLabel label) = 0;
    // One session for each kind of server, also of those that are down: the connected one, else the default one.
    virtual common::Result getConnectServerList(std::map<int, std::shared_ptr<IServer>>& out,
                                                common::ServerLabel label) = 0;
};
