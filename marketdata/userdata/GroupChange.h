#pragma once

#include <json/value.h>

#include <string>

#include "marketdata/reference/ServiceRequest.h"

// Has the user's server make one change of his groups. What other machines have changed there meanwhile stays: an order
// ("moved" beside "codes"; all when it is missing) is applied to the group as the server has it, and of securities that
// do not all fit any more, the first ones come in.
ServiceReply sendGroupChange(const std::string& path, const std::string& user, const Json::Value& body);

// Makes such a change in the server's list, which does not have it yet.
void makeGroupChange(Json::Value& groups, const std::string& path, const Json::Value& body);
