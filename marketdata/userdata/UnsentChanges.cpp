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

std::vector<UnsentChange> loadUnsentChanges(const std::string& user) {
    const Json::Value all = readAll();
    std::vector<UnsentChange> changes;
    for (const Json::Value& item : JsonMember(all, user.c_str())) {
        UnsentChange change{JsonText(item, "path"), JsonMember(item, "body")};
        if (change.path.starts_with("group/") && change.body.isObject())
            changes.push_back(std::move(change));
    }
    return changes;
}

void saveUnsentChanges(const std::string& user, const std::vector<UnsentChange>& changes) {
    Json::Value all = readAll();
    all.removeMember(user);
    for (const UnsentChange& change : changes) {
        Json::Value& item = all[user].append(Json::objectValue);
        item["path"] = change.path;
        item["body"] = change.body;
    }
    files::Save(c_file, WriteJson(all));
}
