#pragma once

#include <json/value.h>

#include <optional>
#include <string>

#include "marketdata/reference/ServiceRequest.h"

// A change of a user's groups, as his server is asked for it. An order has "moved" beside "codes"; all when that is
// missing.
struct GroupChange {
    enum Kind { AddGroup, DeleteGroup, AddStocks, DeleteStocks, OrderStocks, MoveStocks };

    Kind kind;
    Json::Value body;
};

// The kind as the server calls it, and as it is kept on disk.
const char* pathOf(GroupChange::Kind kind);
std::optional<GroupChange::Kind> groupChangeOf(const std::string& path);

// Has the user's server make the change. What other machines have changed there meanwhile stays: an order is applied to
// the group as the server has it, and of securities that do not all fit any more, the first ones come in.
ServiceReply sendGroupChange(const GroupChange& change, const std::string& user);

// Makes it in the server's list, which does not have it yet.
void makeGroupChange(Json::Value& groups, const GroupChange& change);
