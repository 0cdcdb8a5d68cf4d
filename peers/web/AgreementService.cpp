/*
 * Keeps what a simulated user still has to do, a questionnaire state and a set of order numbers,
 * and answers a web client's questions about it. The two control commands fill that state, the
 * frame handlers only read it, and closing the questionnaire or submitting an agreement takes from
 * it. Handlers and commands share one Due through a shared_ptr, so it lives as long as one of them
 * does.
 */
#include "peers/web/AgreementService.h"

#include <set>

namespace peers {
namespace {

struct Due {
    // 0 is none, 1 is one that can be closed, and another number is one without a close box.
    int questionnaire = 0;
    std::set<std::string> orders;
};

Json::Value AgreementFrame(const Due& due) {
    Json::Value data;
    // Set first, so that without orders the client gets an empty array and not a missing member.
    data["orderInfoUnsignedDTOList"] = Json::arrayValue;
    for (const std::string& number : due.orders) {
        Json::Value& order = data["orderInfoUnsignedDTOList"].append(Json::objectValue);
        order["orderNo"] = number;
        order["skuName"] = "TavikVIP";
        order["serviceDuration"] = 365;
        order["payTime"] = "2024-06-18 20:00:00";
    }
    for (const char* title : {u8"业务风险揭示书", u8"投顾服务协议", u8"金融产品或服务不适当警示函"}) {
        Json::Value& document = data["agreementList"].append(Json::objectValue);
        document["title"] = title;
        document["content"] = std::string("<h2>") + title + u8"</h2><p>演示文本，正式内容由服务商提供。</p>";
    }
    return data;
}

}  // namespace

void AddAgreementService(WebServer& server, Control& control) {
    const auto due = std::make_shared<Due>();
    const std::string base = "/bussuser/vipActivity/";
    server.Add(base + "survey/frame", [due, port = server.Port()](const WebRequest&) {
        Json::Value data;
        data["isFrameState"] = due->questionnaire ? 1 : 0;
        data["frameUrlPC"] = "http://127.0.0.1:" + std::to_string(port) + "/page/questionnaire?paperId=21";
        data["frameCloseable"] = due->questionnaire == 1 ? 1 : 0;
        return Success(data);
    });
    server.Add(base + "survey/frameClose", [due](const WebRequest&) {
        due->questionnaire = 0;
        return Success();
    });
    server.Add(base + "agreementFrame", [due](const WebRequest&) { return Success(AgreementFrame(*due)); });
    server.Add(base + "agreementSubmit", [due](const WebRequest& request) {
        const Json::Value body = request.Json();
        // The type checks come first, so a body of another shape is refused. The erase tells how
        // many orders went, so the same order submitted twice gets a 404 the second time.
        const bool isDue =
            body.isObject() && body["orderNo"].isString() && due->orders.erase(body["orderNo"].asString());
        return isDue ? Success() : Refusal(404, u8"订单不存在");
    });
    control.AddCommand("questionnaire", [due](const std::string& kind) {
        due->questionnaire = std::atoi(kind.c_str());
        return std::string("ok");
    });
    control.AddCommand("orders", [due](const std::string& count) {
        due->orders.clear();
        // A count of 2 adds numbers ending in 2 and 1; zero, a negative count or text without
        // digits leaves nothing due.
        for (int i = std::atoi(count.c_str()); i > 0; --i)
            due->orders.insert("20240618000" + std::to_string(i));
        return std::string("ok");
    });
}

}  // namespace peers
