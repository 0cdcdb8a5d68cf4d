#pragma once

#include "common/Messages.h"

// Shows one message at a time in the screen's lower right corner: service "Utilane.AutoPushInfoCenter". For the
// user-interface thread. A JSON message can restart the client: hand in only what a logged-in session has sent.
class IAutoPushInfoCenter {
public:
    static constexpr int c_tallStyle = 10007;

    virtual void ShowInfoWnd(common::MessageItem item) = 0;
    virtual void ShowMessage(const char* json, int style) = 0;  // UTF-8: {"title", "content", "param", "url"}
    virtual ~IAutoPushInfoCenter() = default;
};
