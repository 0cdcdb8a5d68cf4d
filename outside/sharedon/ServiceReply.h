#pragma once

#include <json/value.h>

#include "common/Result.h"
#include "outside/sharedon/JsonReader.h"

// What a web service said. A reply is {"code": 0, "msg": "", "data": ...}.
struct ServiceReply {
    common::Result result;
    bool answered = false;  // the service itself spoke, be it to refuse; an error of a gateway before it has no code
    Json::Value reply;

    const Json::Value& data() const { return JsonMember(reply, "data"); }
    std::string message() const { return TextMember(reply, "msg"); }
};

// `success` is the code with which this service grants a request. A reply without a code counts as -1.
ServiceReply readServiceReply(const CString& text, int success = 0);
