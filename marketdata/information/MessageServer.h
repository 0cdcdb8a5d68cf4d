#pragma once

#include <optional>

#include "common/Messages.h"
#include "marketdata/information/InfoSession.h"

// The session with the message server: what it pushes goes into the program's message bus.
class CMessageServer : public InfoSession {
public:
    using InfoSession::InfoSession;
    common::ServerLabel getServerLabel() const override { return common::ServerLabel_Message; }

private:
    void onPackage(int message, uint64_t requestId, const Json::Value& body) override;
};

// Nothing for a message without a column, and for one that poses as a notice of the client itself.
std::optional<common::MessageItem> readPushedMessage(const Json::Value& body);
