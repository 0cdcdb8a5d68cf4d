#pragma once

#include <cstdint>
#include <string>

namespace common {

// The columns of messages that are treated in a way of their own. Those below -1 are the client's: from a server they are
// dropped.
enum MessageColumn : int32_t {
    MessageColumn_Warning = -6,
    MessageColumn_QuoteReset = -5,
    MessageColumn_Reminder = -4,
    MessageColumn_SelfGroups = -2,
    MessageColumn_ForcedQuit = -1,
    MessageColumn_Watch = 15,
    MessageColumn_Security = 29,
    MessageColumn_Report = 59
};

// One pushed or local message, on its way to the message centre.
struct MessageItem {
    std::string columnName;
    std::string title;
    std::string content;
    int32_t type = 0;  // MessageColumn, or another of the server's
    std::string url;
    std::string stockExchangeCode;
    int32_t titleType = 0;
    int32_t id = -1;  // of a local message: 1005 timed quote reset, 1014 daily start
    uint8_t noSound = 0;
};

// The kind that a subscriber of the message bus names.
enum MessageType : int32_t {};

struct __attribute__((visibility("default"))) IMessageCallbacker {
    virtual void OnMessage(const MessageItem& item) = 0;

protected:
    ~IMessageCallbacker() = default;
};

// A page that the operator shows to all users.
struct AnnouncePage {
    int32_t isDistributing = 0;
    int32_t canClose = 1;
    std::string pcImgUrl;
};

}  // namespace common
