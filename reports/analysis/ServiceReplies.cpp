#include "reports/analysis/ServiceReplies.h"

#include "outside/sharedon/JsonReader.h"
#include "platform/text/Convert.h"
#include "platform/text/Format.h"
#include "reports/Services.h"

std::string ServiceBase(CString (IQxQuoteSys::*address)()) {
    IQxQuoteSys* settings = FindSettings(&IQXInterfaceMng::GetQuoteSys);
    return settings ? (settings->*address)().Str() : "";
}

bool IsOfShanghaiOrShenzhen(const common::CodeID& code) {
    return !code.code.empty() && (code.market == common::MARKET_SH || code.market == common::MARKET_SZ);
}

common::Result checkJsonResponse(const CString& reply, Json::Value& value) {
    constexpr int toldInWords = 300;
    if (!ParseJson(reply, value))
        return {false, "json解析失败！\r\n respond----" + text::Utf8ToGbk(reply.Str())};
    if (!JsonMember(value, "code").isInt())
        return {false, "解析返回码code失败！"};
    const int code = JsonInt(value, "code");
    const std::string message = TextMember(value, "msg");
    if (code == 0 || code == toldInWords)
        return {code == 0, message};
    return {false, text::FormatText("服务器返回失败，错误代码[%d]，错误信息[%s]。", {code, message})};
}

Json::Value DataOfReply(const CString& reply, const char* parser) {
    Json::Value root;
    if (!ParseJson(reply, root) || !root.isObject() || !root.isMember("code") || !root.isMember("data")) {
        g_logger.FormatLog(40000, "%d>%s ", "服务器返回的内容是 %s", __LINE__, parser, text::Utf8ToGbk(reply.Str()));
        return {};
    }
    const int code = root["code"].isInt() ? root["code"].asInt() : -2;
    if (code == 0)
        return root["data"];
    g_logger.FormatLog(40000, "%d>%s ", "服务器返回的代码是 %d", __LINE__, parser, code);
    return {};
}

std::string TextMember(const Json::Value& object, const char* name) {
    return JsonMember(object, name).isString() ? JsonText(object, name) : "";
}

double NumberMember(const Json::Value& object, const char* name) {
    return JsonMember(object, name).isNumeric() ? JsonDouble(object, name) : 0;
}
