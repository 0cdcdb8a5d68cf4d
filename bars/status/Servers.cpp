#include "bars/status/Servers.h"

#include "common/Server.h"
#include "marketdata/IConnectServer.h"
#include "marketdata/IQuoteLine.h"

static std::map<int, std::shared_ptr<IServer>> CurrentServers() {
    std::map<int, std::shared_ptr<IServer>> servers;
    IConnectServer::instance()->getConnectServerList(servers, common::ServerLabel_All);
    return servers;
}

CString GetServerKindName(int kind) {
    constexpr const char* c_names[] = {"行情服务器", "板块行情服务", "" /* 趋势转折行情服务 */, "消息服务器",
                                       "市场分析服务器"};
    return kind >= 0 && kind < std::ssize(c_names) ? c_names[kind] : "";
}

// Only kinds that the user can look up: one that is asked by HTTP has no line, and would always count as connected.
Connection CheckServers() {
    int total = 0, connected = 0;
    for (const auto& [kind, server] : CurrentServers()) {
        if (GetServerKindName(kind).IsEmpty())
            continue;
        ++total;
        connected += server->isConnect();
    }
    // A server can take the connection and stay silent.
    const bool all = connected == total && !IQuoteLine::instance()->get().broken;
    return connected == 0 ? Connection::None : all ? Connection::All : Connection::Some;
}

CString DescribeServers() {
    CString text;
    for (const auto& [kind, server] : CurrentServers()) {
        if (const CString name = GetServerKindName(kind); !name.IsEmpty())
            text.AppendFormat("%s-%s: %s\r\n", name, server->isConnect() ? "已连接" : "已断开",
                              server->getServerInfo().name);
    }
    return text;
}
