#pragma once

#include <json/value.h>

#include <string>

#include "platform/text/CString.h"

// Reads replies of the web services: parse the UTF-8 reply whole, then take texts in GBK. Nothing here throws.

// False, and null, for what is no JSON.
bool ParseJson(const CString& reply, Json::Value& value);

// A member of an object; null when it is missing or `object` is none.
const Json::Value& JsonMember(const Json::Value& object, const char* name);

// Texts as GBK; numbers as their text; "" for null and missing members.
std::string JsonText(const Json::Value& value);
std::string JsonText(const Json::Value& object, const char* name);

// Numbers, also those that are sent as text.
int JsonInt(const Json::Value& value, int absent = 0);
int JsonInt(const Json::Value& object, const char* name, int absent = 0);
long long JsonInt64(const Json::Value& object, const char* name, long long absent = 0);
double JsonDouble(const Json::Value& object, const char* name, double absent = 0);

// Members of another type do not count.
std::string TextMember(const Json::Value& object, const char* name);
double NumberMember(const Json::Value& object, const char* name);

// Compact JSON in UTF-8 from values whose texts are UTF-8; and a GBK text as such a value.
std::string WriteJson(const Json::Value& value);
Json::Value JsonFromGbk(const std::string& text);
