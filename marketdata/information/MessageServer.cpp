#include "marketdata/information/MessageServer.h"

#include <climits>

#include "marketdata/LocalMessageServer.h"
#include "marketdata/Log.h"
#include "outside/sharedon/JsonReader.h"

constexpr int c_pushedMessage = 1000;

static bool isSilent(const Json::Value& extension) {
    Json::Value object = extension;
    if (extension.isString())
        ParseJson(extension.asString(), object);
    return JsonInt(object, "soundSwitch", 1) == 0;
}

std::optional<common::MessageItem> readPushedMessage(const Json::Value& body) {
    common::MessageItem item;
    item.type = JsonInt(body, "columnId", INT_MIN);
    if (item.type < common::MessageColumn_ForcedQuit)
        return {};
    item.columnName = JsonText(body, "columnName");
    item.title = JsonText(body, "title");
    item.content = JsonText(body, "content");
    item.url = JsonText(body, "url");
    item.stockExchangeCode = JsonText(body, "stockExchangeCode");
    item.titleType = JsonInt(body, "titleType");
    item.noSound = isSilent(JsonMember(body, "extendJson"));
    return item;
}

void CMessageServer::onPackage(int message, uint64_t, const Json::Value& body) {
    if (message != c_pushedMessage)
        return;
    if (const auto item = readPushedMessage(body))
        CLocalMessageServer::instance()->pushMsg(*item);
    else
        theLog.Error("消息已丢弃：columnId[%s]", JsonText(body, "columnId"));
}
