#pragma once

#include <json/value.h>

#include <string>

#include "common/Result.h"

// Posts JSON to one of the account services. A reply {"code": 0, "msg", "data"} is a success; another code fails with
// its message, which may be shown to the user. Bodies and replies hold secrets and are never logged.
common::Result AskAccountService(const std::string& address, const Json::Value& body, Json::Value& data);
