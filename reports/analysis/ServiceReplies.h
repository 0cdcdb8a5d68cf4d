#pragma once

#include <string>

#include "common/CodeID.h"
#include "config/QuoteSys.h"
#include "outside/sharedon/ServiceReply.h"

// What the pages share that ask the advisory service over HTTP.

std::string ServiceBase(CString (IQxQuoteSys::*address)());  // empty without settings
bool IsOfShanghaiOrShenzhen(const common::CodeID& code);

// The reply of the news and the fund-flow service: its "code" decides.
common::Result checkJsonResponse(const CString& reply, Json::Value& value);
// The "data" of a reply of the reference service; null, and logged, for every other reply.
Json::Value DataOfReply(const CString& reply, const char* parser);
