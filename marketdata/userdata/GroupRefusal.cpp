/*
 * Builds the sentence that tells the user which change of his groups was refused and why.
 * refusalOf names the securities through nameOf, puts them and the group into a pattern chosen by
 * the kind of change, and ends with the server's msg or, without one, a general phrase.
 */
#include "marketdata/userdata/GroupRefusal.h"

#include <algorithm>
#include <memory>

#include "marketdata/connection/CodeTable.h"
#include "outside/sharedon/JsonReader.h"
#include "platform/text/Language.h"

using common::CodeID;

static std::string nameOf(const std::string& fullCode) {
    CodeID code;
    std::shared_ptr<common::CodeProperty> property;
    // Falls back to the code as text when it cannot be read, is not in the table or has no name,
    // so the sentence has no gap.
    const bool isKnown = code.fromString(fullCode) && codeTable().getCodeProperty(code, property).ok && property;
    return isKnown && !property->name.empty() ? property->name : fullCode;
}

std::string refusalOf(const GroupChange& change, const ServiceReply& reply) {
    constexpr Json::ArrayIndex c_mostNamed = 2;
    const Json::Value& body = change.body;
    const Json::Value& codes = JsonMember(body, "codes");
    std::string stocks;
    // Five codes give two names, 等5只证券 and 全部; two give both names and 全部; one gives just its
    // name.
    for (Json::ArrayIndex i = 0; i < std::min(codes.size(), c_mostNamed); ++i)
        stocks += (i > 0 ? "、" : "") + nameOf(JsonText(codes[i]));
    if (codes.size() > c_mostNamed)
        stocks += text::InUsersCharacters("等%u只证券", codes.size()).Str();
    if (codes.size() > 1)
        stocks += "全部";  // the first ones may have found room
    const auto told = [&](const char* pattern, const std::string& first, const std::string& second = "") {
        // Both arguments are passed each time; a pattern with one %s has no use for the second.
        return text::InUsersCharacters(pattern, first, second).Str();
    };
    const std::string group = JsonText(body, "group");
    const std::string reason = JsonText(reply.reply, "msg");
    const std::string end = reason.empty() ? text::InUsersCharacters("，服务器拒绝了这次修改。").Str() : "：" + reason;
    switch (change.kind) {
        case GroupChange::AddGroup:
            return told("未能新建“%s”", JsonText(body, "name")) + end;
        case GroupChange::DeleteGroup:
            return told("未能删除“%s”", JsonText(body, "name")) + end;
        case GroupChange::AddStocks:
            return told("未能将%s加入“%s”", stocks, group) + end;
        case GroupChange::DeleteStocks:
            return told("未能将%s移出“%s”", stocks, group) + end;
        case GroupChange::OrderStocks:
            return told("未能保存“%s”的新顺序", group) + end;
        case GroupChange::MoveStocks:
            return told("未能将%s移到“%s”", stocks, JsonText(body, "to")) + end;
    }
    return end;
}
