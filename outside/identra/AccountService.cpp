#include "outside/identra/AccountService.h"

#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/JsonReader.h"
#include "platform/text/Language.h"

constexpr int c_patience = 15000;  // with the whole answer: all quote servers wait for their token

common::Result AskAccountService(const std::string& address, const Json::Value& body, Json::Value& data) {
    if (address.empty())
        return {false, text::InUsersCharacters("服务地址未配置").Str(), 0};
    CString reply;
    if (!HttpHelper::getInstance()->post(address, WriteJson(body), reply, c_patience))
        return {false, text::InUsersCharacters("连接服务器失败，请检查网络").Str(), 0};
    Json::Value answer;
    if (!ParseJson(reply, answer) || !JsonMember(answer, "code").isInt())
        return {false, text::InUsersCharacters("服务器返回的数据有误").Str(), 0};
    if (const int code = JsonInt(answer, "code")) {
        const std::string reason = JsonText(answer, "msg");
        return {false, reason.empty() ? text::InUsersCharacters("服务器拒绝了请求（%d）", code).Str() : reason, code};
    }
    data = JsonMember(answer, "data");
    return {};
}
