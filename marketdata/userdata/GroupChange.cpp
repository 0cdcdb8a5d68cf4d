#include "marketdata/userdata/GroupChange.h"

#include <vector>

#include "marketdata/userdata/StockOrder.h"
#include "outside/sharedon/JsonReader.h"

using Codes = std::vector<Json::Value>;  // as the server writes them: it may know kinds that we do not

static Codes codesOf(const Json::Value& object, const char* name = "codes") {
    const Json::Value& codes = JsonMember(object, name);
    return codes.isArray() ? Codes(codes.begin(), codes.end()) : Codes();
}

static Json::Value withCodes(const Json::Value& body, const Codes& codes) {
    Json::Value changed;
    changed["group"] = JsonMember(body, "group");
    changed["codes"] = Json::arrayValue;
    for (const Json::Value& code : codes)
        changed["codes"].append(code);
    return changed;
}

static const Json::Value* findGroup(const ServiceReply& list, const Json::Value& name) {
    for (const Json::Value& group : JsonMember(list.data(), "groups")) {
        if (JsonMember(group, "name") == name)
            return &group;
    }
    return nullptr;
}

static ServiceReply sendOrder(const std::string& path, const std::string& user, const Json::Value& body) {
    ServiceReply list = askUserData("group/list", user, Json::objectValue);
    if (!list.result.ok)
        return list;
    const Json::Value* group = findGroup(list, JsonMember(body, "group"));
    if (!group) {
        list.result = {false, "找不到指定分组！"};
        list.reply["msg"] = JsonFromGbk(list.result.message);
        return list;
    }
    const Codes present = codesOf(*group);
    Codes ordered = present;
    moveMembers(ordered, codesOf(body), codesOf(body, body.isMember("moved") ? "moved" : "codes"));
    return ordered == present ? list : askUserData(path, user, withCodes(body, ordered));
}

// The server takes all or none.
static ServiceReply sendNew(const std::string& path, const std::string& user, const Json::Value& body) {
    const ServiceReply reply = askUserData(path, user, body);
    Codes codes = codesOf(body);
    if (reply.result.ok || !reply.answered || codes.size() < 2)
        return reply;
    const ServiceReply list = askUserData("group/list", user, Json::objectValue);
    const Json::Value* group = findGroup(list, JsonMember(body, "group"));
    if (!group)
        return list.answered ? reply : list;
    const Codes present = codesOf(*group);
    std::erase_if(codes, [&](const Json::Value& code) { return std::ranges::find(present, code) != present.end(); });
    const size_t limit = std::max(0, JsonInt(list.data(), "limit"));
    const size_t room = limit - std::min(limit, present.size());
    if (room == 0 || room >= codes.size())
        return reply;
    codes.resize(room);
    const ServiceReply part = askUserData(path, user, withCodes(body, codes));
    return part.answered ? reply : part;
}

ServiceReply sendGroupChange(const std::string& path, const std::string& user, const Json::Value& body) {
    if (path == "group/setStocks")
        return sendOrder(path, user, body);
    if (path == "group/addStocks")
        return sendNew(path, user, body);
    return askUserData(path, user, body);
}
