/*
 * Makes a change of a user's groups in two places: on the server, through sendGroupChange, and in
 * a list fetched from there, through makeGroupChange. An order is first worked out on the server's
 * present list, and added stocks that were refused are tried again with as many as fit; the other
 * kinds are sent just as their body stands. Codes stay raw JSON values that are only compared, so
 * one of an unknown kind keeps its place.
 */
#include "marketdata/userdata/GroupChange.h"

#include <algorithm>
#include <iterator>
#include <vector>

#include "marketdata/userdata/StockOrder.h"
#include "outside/sharedon/JsonReader.h"

// Indexed by GroupChange::Kind in both directions: position 4, group/setStocks, is OrderStocks. A
// kind added or moved in the enum needs the same step here.
constexpr const char* c_paths[] = {"group/add",          "group/delete",    "group/addStocks",
                                   "group/deleteStocks", "group/setStocks", "group/moveStocks"};

const char* pathOf(GroupChange::Kind kind) {
    return c_paths[kind];
}

std::optional<GroupChange::Kind> groupChangeOf(const std::string& path) {
    const auto found = std::find(std::begin(c_paths), std::end(c_paths), path);
    if (found == std::end(c_paths))
        return {};
    return static_cast<GroupChange::Kind>(found - std::begin(c_paths));
}

using Codes = std::vector<Json::Value>;  // as the server writes them: it may know kinds that we do not

static Codes codesOf(const Json::Value& object, const char* name = "codes") {
    const Json::Value& codes = JsonMember(object, name);
    return codes.isArray() ? Codes(codes.begin(), codes.end()) : Codes();
}

static Json::Value toJson(const Codes& codes) {
    Json::Value list(Json::arrayValue);
    for (const Json::Value& code : codes)
        list.append(code);
    return list;
}

static Json::Value withCodes(const Json::Value& body, const Codes& codes) {
    Json::Value changed;
    changed["group"] = JsonMember(body, "group");
    changed["codes"] = toJson(codes);
    return changed;
}

static const Json::Value* findGroup(const Json::Value& groups, const Json::Value& name) {
    for (const Json::Value& group : groups) {
        if (JsonMember(group, "name") == name)
            return &group;
    }
    return nullptr;
}

static const Json::Value* findGroup(const ServiceReply& list, const Json::Value& name) {
    return findGroup(JsonMember(list.data(), "groups"), name);
}

static void order(Codes& codes, const Json::Value& body) {
    moveMembers(codes, codesOf(body), codesOf(body, body.isMember("moved") ? "moved" : "codes"));
}

static ServiceReply sendOrder(const Json::Value& body, const std::string& user) {
    ServiceReply list = askUserData("group/list", user, Json::objectValue);
    if (!list.result.ok) {
        list.answered = false;  // that was no word about the order
        return list;
    }
    const Json::Value* group = findGroup(list, JsonMember(body, "group"));
    if (!group) {
        list.result = {false, "找不到指定分组！"};
        // refusalOf reads the reason from msg, so a refusal made here gets the shape of one from
        // the server.
        list.reply["msg"] = JsonFromGbk(list.result.message);
        return list;
    }
    const Codes present = codesOf(*group);
    Codes ordered = present;
    order(ordered, body);
    // Nothing would change, so the good reply to the list stands for the answer and no request
    // goes out.
    if (ordered == present)
        return list;
    return askUserData(pathOf(GroupChange::OrderStocks), user, withCodes(body, ordered));
}

// The server takes all or none.
static ServiceReply sendNew(const Json::Value& body, const std::string& user) {
    const std::string path = pathOf(GroupChange::AddStocks);
    const ServiceReply reply = askUserData(path, user, body);
    Codes codes = codesOf(body);
    if (reply.result.ok || !reply.answered || codes.size() < 2)
        return reply;
    const ServiceReply list = askUserData("group/list", user, Json::objectValue);
    const Json::Value* group = findGroup(list, JsonMember(body, "group"));
    if (!group)
        return list.answered ? reply : list;
    const Codes present = codesOf(*group);
    // Codes already there take no room. With a limit of 100, 98 present and 5 new ones, room is 2
    // and the first two are sent. A room of 0 leaves nothing to send, and one that holds them all
    // means that space was not the reason.
    std::erase_if(codes, [&](const Json::Value& code) { return std::ranges::find(present, code) != present.end(); });
    const size_t limit = std::max(0, JsonInt(list.data(), "limit"));
    // Taking the smaller one keeps the unsigned difference from wrapping when the group is over
    // its limit: 100 and 120 give 0.
    const size_t room = limit - std::min(limit, present.size());
    if (room == 0 || room >= codes.size())
        return reply;
    codes.resize(room);
    // The first refusal stays the answer even when this part gets in, as some codes were left out.
    // Only a part without an answer is passed on as such.
    const ServiceReply part = askUserData(path, user, withCodes(body, codes));
    return part.answered ? reply : part;
}

ServiceReply sendGroupChange(const GroupChange& change, const std::string& user) {
    if (change.kind == GroupChange::OrderStocks)
        return sendOrder(change.body, user);
    if (change.kind == GroupChange::AddStocks)
        return sendNew(change.body, user);
    return askUserData(pathOf(change.kind), user, change.body);
}

void makeGroupChange(Json::Value& groups, const GroupChange& change) {
    const Json::Value& body = change.body;
    const Codes changed = codesOf(body);
    const auto isChanged = [&](const Json::Value& code) { return std::ranges::find(changed, code) != changed.end(); };
    const auto leave = [&](Codes& codes) { std::erase_if(codes, isChanged); };
    const auto join = [&](Codes& codes) {
        // The search runs over codes as it grows, so a code named twice in the change joins once.
        std::ranges::copy_if(changed, std::back_inserter(codes),
                             [&](const Json::Value& code) { return std::ranges::find(codes, code) == codes.end(); });
    };
    const auto edit = [&](const char* which, const auto& alter) {
        auto* group = const_cast<Json::Value*>(findGroup(groups, JsonMember(body, which)));
        if (!group)
            return false;
        Codes codes = codesOf(*group);
        alter(codes);
        (*group)["codes"] = toJson(codes);
        return true;
    };
    switch (change.kind) {
        case GroupChange::AddStocks:
            edit("group", join);
            break;
        case GroupChange::DeleteStocks:
            edit("group", leave);
            break;
        case GroupChange::OrderStocks:
            edit("group", [&](Codes& codes) { order(codes, body); });
            break;
        case GroupChange::MoveStocks:
            // The codes leave only after they have joined: when the target is missing from the
            // list, they stay where they were.
            if (edit("to", join))
                edit("from", leave);
            break;
        case GroupChange::AddGroup:
            // A name that is in the list already is not added a second time. A new group has no
            // codes member, which codesOf reads as an empty list.
            if (!findGroup(groups, JsonMember(body, "name")))
                groups.append(Json::objectValue)["name"] = JsonMember(body, "name");
            break;
        case GroupChange::DeleteGroup:  // its caller waits for the answer
            break;
    }
}
