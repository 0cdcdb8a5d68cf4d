#include <atomic>

#include "marketdata/IMessages.h"
#include "marketdata/LocalMessageServer.h"
#include "marketdata/connection/Settings.h"
#include "marketdata/reference/ServiceRequest.h"
#include "outside/sharedon/JsonReader.h"
#include "platform/text/Language.h"

namespace {

ServiceReply post(CString (IQxQuoteSys::*base)(), const char* path, const Json::Value& body) {
    IQxQuoteSys* settings = quoteSettings();
    return postToService(settings ? (settings->*base)().Str() : std::string(), path, body);
}

ServiceReply postOfSurvey(const char* path) {
    constexpr int c_paper = 21;
    Json::Value body;
    body["paperId"] = c_paper;
    return post(&IQxQuoteSys::GetBaseUrl, path, body);
}

class Messages : public IMessages {
public:
    int generateRequestID() override { return ++m_lastId; }

    common::Result subscribeMessage(int id, common::MessageType,
                                    std::shared_ptr<common::IMessageCallbacker> who) override {
        return CLocalMessageServer::instance()->subscribe(id, std::move(who));
    }

    common::Result unsubscribeMessage(int id) override {
        CLocalMessageServer::instance()->unsubscribe(id);
        return {};
    }

    common::Result getQuestionnaire(bool* present, std::string* address, bool* closable) override {
        const ServiceReply answer = postOfSurvey("/bussuser/vipActivity/survey/frame");
        const Json::Value& data = answer.result.ok ? answer.data() : Json::Value::nullSingleton();
        *present = JsonInt(data, "isFrameState") == 1;
        *address = JsonText(data, "frameUrlPC");
        *closable = JsonInt(data, "frameCloseable") == 1;
        return answer.result;
    }

    common::Result postCloseQuestionnaireSyncToServer() override {
        return postOfSurvey("/bussuser/vipActivity/survey/frameClose").result;
    }

    AgreementFrameData getAgreementFrame() override {
        const ServiceReply answer =
            post(&IQxQuoteSys::GetBussUserUrl, "/vipActivity/agreementFrame", Json::objectValue);
        AgreementFrameData frame;
        if (!answer.result.ok)
            return frame;
        for (const Json::Value& order : JsonMember(answer.data(), "orderInfoUnsignedDTOList")) {
            if (const std::string number = JsonText(order, "orderNo"); !number.empty())
                frame.orders[number] = {JsonText(order, "skuName"), JsonInt(order, "serviceDuration"),
                                        JsonText(order, "payTime")};
        }
        for (const Json::Value& document : JsonMember(answer.data(), "agreementList"))
            frame.documents.push_back(
                {JsonInt(document, "id"), JsonText(document, "title"), JsonText(document, "content")});
        return frame;
    }

    common::Result postAgreementSubmit(const std::string& orderNo) override {
        if (orderNo.empty())
            return {false, "参数错误"};
        Json::Value body;
        body["orderNo"] = JsonFromGbk(orderNo);
        ServiceReply answer = post(&IQxQuoteSys::GetBussUserUrl, "/vipActivity/agreementSubmit", body);
        if (!answer.answered)
            answer.result.message = text::InUsersCharacters("提交失败，请检查网络后重试。").Str();
        else if (const std::string reason = JsonText(answer.reply, "msg"); !answer.result.ok && !reason.empty())
            answer.result.message = reason;
        return answer.result;
    }

private:
    std::atomic<int> m_lastId = 0;
};

}  // namespace

IMessages* IMessages::instance() {
    static Messages& messages = *new Messages;
    return &messages;
}
