#pragma once

#include <map>
#include <memory>
#include <mutex>

#include "common/Messages.h"
#include "common/Result.h"
#include "marketdata/Quovault.h"

// The message bus inside the program: who pushes a message here reaches every subscriber, on the pushing thread and
// without a lock.
class QUOVAULT_API CLocalMessageServer {
public:
    static CLocalMessageServer* instance();
    void pushMsg(common::MessageItem& item);
    common::Result subscribe(int id, std::shared_ptr<common::IMessageCallbacker> callback);  // "参数错误": id in use
    void unsubscribe(int id);
    common::Result release();  // ends all subscriptions

private:
    std::mutex m_mutex;
    std::map<int, std::shared_ptr<common::IMessageCallbacker>> m_subscribers;
};
