/*
 * Parses the reply of a web service and turns its code into a result with a message.
 */
#include "outside/sharedon/ServiceReply.h"

#include <climits>

#include "platform/text/Convert.h"
#include "platform/text/Format.h"
#include "platform/text/Gbk.h"

constexpr size_t c_shownReply = 200;

ServiceReply readServiceReply(const CString& text, int success) {
    ServiceReply answer;
    if (!ParseJson(text, answer.reply) || !answer.reply.isObject()) {
        // Cut before the conversion, so a long error page is not converted whole.
        const std::string shown = text::Utf8ToGbk(text.Str().substr(0, c_shownReply));
        answer.result = {false, "json解析失败！\r\n respond----" + std::string(text::Cut(shown, c_shownReply))};
        return answer;
    }
    // Stands for a missing code: with success 0, {"msg":"x"} leaves answered false and fails with
    // code -1.
    constexpr int c_none = INT_MIN;
    const int given = JsonInt(answer.reply, "code", c_none);
    answer.answered = given != c_none;
    const int code = answer.answered ? given : -1;
    if (code != success) {
        answer.result = {false, text::FormatText("服务器返回代码[%d]，错误信息[%s]。", {code, answer.message()}), code};
    }
    return answer;
}
