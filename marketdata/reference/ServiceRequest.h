#pragma once

#include <string>
#include <utility>
#include <vector>

#include "common/CodeID.h"
#include "outside/sharedon/ServiceReply.h"

// Asks the reference service: GET, with the code as its query when there is one. An answer without data is a failure.
// `unreachable` is the message when no answer came.
ServiceReply askReference(const std::string& path, const common::CodeID* code = nullptr,
                          const char* unreachable = "发送HTTP请求失败！");

// Asks the service of the user's own data: POST, with the user's id in the body. Texts of the body are UTF-8.
ServiceReply askUserData(const std::string& path, const std::string& userId, Json::Value body);

using ServiceQuery = std::vector<std::pair<const char*, std::string>>;

// Ask any other service. An empty base fails without a request.
ServiceReply getFromService(const std::string& base, const std::string& path, const ServiceQuery& query = {});
ServiceReply postToService(const std::string& base, const std::string& path, const Json::Value& body);

std::string withQuery(const std::string& address, const ServiceQuery& query);

// For tests: the addresses of both services instead of those of the settings; empty texts end it.
void replaceServiceAddresses(const std::string& reference, const std::string& userData);
