#pragma once

#include <atomic>
#include <deque>
#include <memory>
#include <mutex>
#include <optional>

#include "common/Messages.h"
#include "platform/Types.h"
#include "tools/MessageCenter.h"

class IUtilane;

// Hears the data center's message bus on any thread, and acts on the user-interface thread. Held by a shared_ptr.
class CMessageCenter final : public common::IMessageCallbacker,
                             public IMessageCenter,
                             public std::enable_shared_from_this<CMessageCenter> {
public:
    ~CMessageCenter() { Stop(); }

    void SetUtilane(IUtilane* tools) { m_tools = tools; }
    void Start(CWnd* owner) override;
    void Stop() override;
    void OnMessage(const common::MessageItem& item) override;

    void handle_msg();  // all that waits, in the order of arrival

private:
    std::optional<common::MessageItem> TakeOldest();

    std::atomic<HWND> m_owner{nullptr};
    IUtilane* m_tools = nullptr;
    std::mutex m_mutex;
    std::deque<common::MessageItem> m_queue;
    int m_subscription = -1;
};
