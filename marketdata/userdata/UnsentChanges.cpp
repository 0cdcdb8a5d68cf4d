#include "marketdata/userdata/UnsentChanges.h"

#include "outside/sharedon/JsonReader.h"
#include "platform/system/Files.h"

constexpr char c_file[] = "system\\lmrsetting\\UnsentGroups.json";

// By user.
static Json::Value readAll() {
    Json::Value all;
    const bool readable = ParseJson(files::Read(c_file), all) && all.isObject();
    return readable ? all : Json::Value(Json::objectValue);
}

std::vector<GroupChange> loadUnsentChanges(const std::string& user) {
    const Json::Value all = readAll();
    std::vector<GroupChange> changes;
    for (const Json::Value& item : JsonMember(all, user.c_str())) {
        const auto kind = groupChangeOf(JsonText(item, "path"));
        const Json::Value& body = JsonMember(item, "body");
        if (kind && body.isObject())
            changes.push_back({*kind, body});
    }
    return changes;
}

void saveUnsentChanges(const std::string& user, const std::vector<GroupChange>& changes) {
    Json::Value all = readAll();
    all.removeMember(user);
    for (const GroupChange& change : changes) {
        Json::Value& item = all[user].append(Json::objectValue);
        item["path"] = pathOf(change.kind);
        item["body"] = change.body;
    }
    files::Save(c_file, WriteJson(all));
}
