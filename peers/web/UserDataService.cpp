#include "peers/web/UserDataService.h"

#include <algorithm>
#include <cstdio>
#include <fstream>

namespace peers {

constexpr unsigned c_limit = 200;  // codes of a group
constexpr char c_noGroup[] = u8"找不到指定分组！", c_fullGroup[] = u8"当前已经达到自选股最大数量";

static Json::Value* FindGroup(Json::Value& groups, const Json::Value& name) {
    for (Json::Value& group : groups) {
        if (group["name"] == name)
            return &group;
    }
    return nullptr;
}

static bool Contains(const Json::Value& codes, const Json::Value& code) {
    return std::ranges::any_of(codes, [&code](const Json::Value& one) { return one == code; });
}

static void Remove(Json::Value& from, const Json::Value& codes) {
    Json::Value left(Json::arrayValue);
    for (const Json::Value& one : from) {
        if (!Contains(codes, one))
            left.append(one);
    }
    from = left;
}

// Each code once, new ones at the end. False, and nothing changed: there are too many.
static bool Append(Json::Value& to, const Json::Value& codes) {
    Json::Value all = to;
    for (const Json::Value& code : codes) {
        if (!Contains(all, code))
            all.append(code.asString());
    }
    if (all.size() > c_limit)
        return false;
    to = all;
    return true;
}

Json::Value& UserDataService::GroupsOf(const Json::Value& body) {
    Json::Value& groups = m_users[body["userId"].asString()]["groups"];
    if (groups.empty()) {
        Json::Value first;
        first["name"] = u8"默认分组";
        first["codes"] = Json::arrayValue;
        for (const char* code :
             {"600000.SH.stock", "000001.SZ.stock", "300750.SZ.stock", "688981.SH.stock", "000001.SH.index"})
            first["codes"].append(code);
        groups.append(first);
    }
    return groups;
}

std::set<std::string> UserDataService::OwnCodes() const {
    std::set<std::string> codes;
    for (const Json::Value& user : m_users) {
        for (const Json::Value& group : user["groups"]) {
            for (const Json::Value& code : group["codes"])
                codes.insert(code.asString().substr(0, code.asString().rfind('.')));
        }
    }
    return codes;
}

void UserDataService::Keep() const {
    if (m_file.empty())
        return;
    const std::string next = m_file + ".new";
    std::ofstream file(next, std::ios::binary);
    file << WriteJson(m_users);
    file.close();
    if (!file || std::rename(next.c_str(), m_file.c_str()) != 0)
        fprintf(stderr, "peers: cannot write %s\n", m_file.c_str());
}

UserDataService::UserDataService(WebServer& server, const std::string& base, const Securities& securities,
                                 std::string file)
    : m_file(std::move(file)), m_users(Json::objectValue) {
    std::ifstream kept(m_file, std::ios::binary);
    if (!m_file.empty() && kept)
        Json::parseFromStream(Json::CharReaderBuilder(), kept, &m_users, nullptr);
    if (!m_users.isObject())
        m_users = Json::objectValue;

    server.Add(base + "/group/list", [this](const WebRequest& request) {
        Json::Value data;
        data["limit"] = c_limit;
        data["groups"] = GroupsOf(request.Json());
        return Success(data);
    });
    // A change names a group, which must exist.
    const auto change = [this, &server, &base](const char* path, auto&& apply) {
        server.Add(base + path, [this, apply](const WebRequest& request) {
            const Json::Value body = request.Json();
            Json::Value& groups = GroupsOf(body);
            const char* refusal = apply(groups, body);
            if (refusal)
                return Refusal(1, refusal);
            Keep();
            return Success();
        });
    };
    change("/group/add", [](Json::Value& groups, const Json::Value& body) -> const char* {
        if (body["name"].asString().empty() || FindGroup(groups, body["name"]))
            return u8"该自选板块名称已存在，请重新输入。";
        Json::Value group;
        group["name"] = body["name"];
        group["codes"] = Json::arrayValue;
        groups.append(group);
        return nullptr;
    });
    change("/group/delete", [](Json::Value& groups, const Json::Value& body) -> const char* {
        if (groups.size() == 1)
            return u8"当前自选股只剩最后一个，无法再删除！";
        for (Json::ArrayIndex i = 0; i < groups.size(); ++i) {
            if (groups[i]["name"] == body["name"]) {
                groups.removeIndex(i, nullptr);
                return nullptr;
            }
        }
        return c_noGroup;
    });
    change("/group/addStocks", [](Json::Value& groups, const Json::Value& body) -> const char* {
        Json::Value* group = FindGroup(groups, body["group"]);
        if (!group)
            return c_noGroup;
        return Append((*group)["codes"], body["codes"]) ? nullptr : c_fullGroup;
    });
    change("/group/deleteStocks", [](Json::Value& groups, const Json::Value& body) -> const char* {
        Json::Value* group = FindGroup(groups, body["group"]);
        if (!group)
            return c_noGroup;
        Remove((*group)["codes"], body["codes"]);
        return nullptr;
    });
    change("/group/setStocks", [](Json::Value& groups, const Json::Value& body) -> const char* {
        Json::Value* group = FindGroup(groups, body["group"]);
        if (!group)
            return c_noGroup;
        Json::Value codes(Json::arrayValue);
        if (!Append(codes, body["codes"]))
            return c_fullGroup;
        (*group)["codes"] = codes;
        return nullptr;
    });
    change("/group/moveStocks", [](Json::Value& groups, const Json::Value& body) -> const char* {
        Json::Value *from = FindGroup(groups, body["from"]), *to = FindGroup(groups, body["to"]);
        if (!from || !to)
            return c_noGroup;
        if (!Append((*to)["codes"], body["codes"]))
            return c_fullGroup;
        Remove((*from)["codes"], body["codes"]);
        return nullptr;
    });

    server.Add(base + "/watch/list", [this](const WebRequest& request) {
        Json::Value data(Json::arrayValue);
        for (const Json::Value& one : m_users[request.Json()["userId"].asString()]["watch"])
            data.append(one);
        return Success(data);
    });
    server.Add(base + "/watch/get", [this](const WebRequest& request) {
        const Json::Value body = request.Json();
        return Success(m_users[body["userId"].asString()]["watch"].get(body["code"].asString(), Json::nullValue));
    });
    server.Add(base + "/watch/delete", [this](const WebRequest& request) {
        const Json::Value body = request.Json();
        m_users[body["userId"].asString()]["watch"].removeMember(body["code"].asString());
        Keep();
        return Success();
    });
    server.Add(base + "/contest/check", [&securities](const WebRequest& request) {
        const int security = securities.Find(request.Json()["code"].asString());
        return Success(security >= 0 && securities[security].kind == Kind::Stock && !securities[security].suspended);
    });
}

}  // namespace peers
