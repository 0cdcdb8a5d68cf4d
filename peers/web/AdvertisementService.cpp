#include "peers/web/AdvertisementService.h"

#include <set>

#include "peers/web/Picture.h"

namespace peers {
namespace {

constexpr char c_picture[] = "2", c_text[] = "3";  // the kinds, as the record of a read notice names them

// This platform has a reply of its own.
WebReply Answer(const Json::Value& body) {
    Json::Value reply;
    reply["success"] = true;
    reply["body"] = body;
    return {WriteJson(reply)};
}

Json::Value Notice(const std::string& kind, const std::string& prefix, const std::string& image,
                   const std::string& link) {
    Json::Value notice;
    notice["serialNo"] = "20240620" + kind;
    notice[prefix + "Title"] = u8"投资者教育讲座";
    notice[prefix + "Img"] = image;
    notice["jumpType"] = 1;
    notice["jumpUrl"] = link;
    return notice;
}

}  // namespace

void AddAdvertisementService(WebServer& server, const std::string& base, Control& control) {
    const auto unread = std::make_shared<std::set<std::string>>();
    const std::string host = "http://127.0.0.1:" + std::to_string(server.Port());
    const std::string operations = base + "/MessageReferenceApi/", picture = base + "/picture.png";
    server.Add(operations + "appAllTypeDialog", [=](const WebRequest&) {
        Json::Value body(Json::objectValue);
        if (unread->contains(c_picture))
            body["imgDialog"] = Notice(c_picture, "imgDialog", host + picture, host + "/page/guide");
        if (unread->contains(c_text))
            body["textDialog"] =
                Notice(c_text, "textDialog", u8"今晚八点，老师讲解怎样看懂财报。", host + "/page/guide");
        return Answer(body);
    });
    server.Add(operations + "insertDialogRecord", [=](const WebRequest& request) {
        const Json::Value record = request.Json();
        const bool isKnown = record.isObject() && record["dialogType"].isString();
        return Answer(isKnown && unread->erase(record["dialogType"].asString()) > 0);
    });
    server.Add(picture, [](const WebRequest&) -> WebReply { return {CodePicture("advertisement"), "image/png"}; });
    control.AddCommand("advertise", [unread](const std::string& on) {
        unread->clear();
        if (on != "0")
            *unread = {c_picture, c_text};
        return std::string("ok");
    });
}

}  // namespace peers
