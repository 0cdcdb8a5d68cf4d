#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "common/Messages.h"
#include "common/Result.h"
#include "common/Server.h"
#include "marketdata/Quovault.h"

// The message bus inside the program: who pushes a message here reaches every subscriber, on the pushing thread and
// without a lock. Notices about the user's groups that find nobody wait for the first subscriber.
class QUOVAULT_API CLocalMessageServer : public IServer {
public:
    CLocalMessageServer();
    static CLocalMessageServer* instance();
    void pushMsg(const common::MessageItem& item);
    common::Result subscribe(int id, std::shared_ptr<common::IMessageCallbacker> callback);  // "参数错误": id in use
    void unsubscribe(int id);
    common::Result release() override;  // ends all subscriptions

    // A server that is always there, and has no states to tell.
    const common::QuoteServerInfo& getServerInfo() override { return m_info; }
    common::ServerLabel getServerLabel() const override { return common::ServerLabel_Message; }
    void registerStatusCallBacker(std::shared_ptr<common::StatusCallBacker>) override {}
    void unregisterStatusCallBacker(std::shared_ptr<common::StatusCallBacker>) override {}
    common::Result init() override { return {}; }
    common::Result connect() override { return {}; }
    common::Result disconnect() override { return {}; }
    bool isConnect() override { return true; }

private:
    common::QuoteServerInfo m_info;
    std::mutex m_mutex;
    std::map<int, std::shared_ptr<common::IMessageCallbacker>> m_subscribers;
    std::vector<common::MessageItem> m_unheard;
};
