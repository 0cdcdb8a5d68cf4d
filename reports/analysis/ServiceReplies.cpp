/*
 * Finds the service's address in the settings and turns its replies into a result or into plain
 * data, with readServiceReply doing the parsing for both.
 */
#include "reports/analysis/ServiceReplies.h"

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
    const ServiceReply answer = readServiceReply(reply);
    // Filled before the checks, so the caller gets the parsed reply even with a failure.
    value = answer.reply;
    if (value.isObject() && !JsonMember(value, "code").isInt())
        return {false, "解析返回码code失败！"};
    // The text of code 300 goes out as it stands; code 5 with "T" is wrapped in a sentence that
    // names both.
    if (answer.result.ok || answer.result.code == toldInWords)
        return {answer.result.ok, answer.message()};
    if (!answer.answered)
        return answer.result;
    return {false,
            text::FormatText("服务器返回失败，错误代码[%d]，错误信息[%s]。", {answer.result.code, answer.message()})};
}

// Callers test for an object, which covers failure and a missing "data" alike.
Json::Value DataOfReply(const CString& reply, const char* parser) {
    const ServiceReply answer = readServiceReply(reply);
    if (!answer.result.ok)
        g_logger.FormatLog(40000, "%d>%s ", "%s", __LINE__, parser, answer.result.message);
    return answer.result.ok ? answer.data() : Json::Value();
}
