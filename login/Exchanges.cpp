/*
 * Turns each question to a web service into one blocking JSON post and copies the wanted members
 * of the reply into plain structs. Ask does the transport and the parsing, the two Take overloads
 * do the copying with a type check. Texts from the dialogs are converted from GBK on their way
 * into the body.
 */
#include "login/Exchanges.h"

#include "helpers/text/Programs.h"
#include "outside/sharedon/HttpHelper.h"
#include "outside/sharedon/JsonReader.h"

namespace {

// True needs three successes in a row: an address, a completed post and a reply that parses. An
// empty address ends it before anything is sent.
bool Ask(const CString& url, const Json::Value& body, Json::Value& answer) {
    CString reply;
    return !url.IsEmpty() && HttpHelper::getInstance()->post(url, WriteJson(body), reply) && ParseJson(reply, answer);
}

// Writes only when the member is an integer, so the caller's initial value is the default:
// "isDistributing":"1" is a string and leaves the value alone.
void Take(const Json::Value& object, const char* name, int& value) {
    if (const Json::Value& member = JsonMember(object, name); member.isInt())
        value = member.asInt();
}

// Serves both std::string and CString targets. An int argument goes to the overload above, because
// a plain function wins over an equally good template.
template <class Text>
void Take(const Json::Value& object, const char* name, Text& value) {
    if (const Json::Value& member = JsonMember(object, name); member.isString())
        value = JsonText(member);
}

}  // namespace

common::AnnouncePage exchanges::AskAnnouncement(const CString& url, int clientType) {
    common::AnnouncePage page;
    Json::Value body, answer;
    body["clientType"] = std::to_string(clientType);
    body["systemType"] = "pc";
    if (!Ask(url, body, answer))
        return page;
    const Json::Value& data = JsonMember(answer, "data");
    Take(data, "isDistributing", page.isDistributing);
    Take(data, "canClose", page.canClose);
    Take(data, "pcImgUrl", page.pcImgUrl);
    return page;
}

bool exchanges::RequestVerifyCode(const CString& url, const CString& phone, const CString& type,
                                  VerifyCodeReply& reply) {
    Json::Value body, answer;
    body["phone"] = JsonFromGbk(phone.Str());
    body["type"] = JsonFromGbk(type.Str());
    if (!Ask(url, body, answer))
        return false;
    // The order matters, since the later pair overwrites this one: {"code":200,"status":503} first
    // gives 200 and ends as 503.
    Take(answer, "code", reply.code);
    Take(answer, "msg", reply.message);
    // Errors of the gateway in front of the service.
    Take(answer, "status", reply.code);
    Take(answer, "message", reply.message);
    return true;
}

bool exchanges::CreateQRCode(const CString& url, const CString& loginType, QRCode& code) {
    Json::Value body, answer;
    body["deviceToken"] = GetMacAddress().Str();
    if (!loginType.IsEmpty())
        body["loginType"] = loginType.Str();
    if (!Ask(url, body, answer))
        return false;
    const Json::Value& data = JsonMember(answer, "data");
    Take(data, "image", code.imageUrl);
    Take(data, "uuid", code.uuid);
    // Without a uuid the state of the code could not be asked for, so a reply with nothing but an
    // image counts as failed.
    return !code.uuid.IsEmpty();
}

bool exchanges::AskQRCodeState(const CString& url, const CString& uuid, QRCodeState& state) {
    Json::Value body, answer;
    body["uuid"] = JsonFromGbk(uuid.Str());
    if (!Ask(url, body, answer))
        return false;
    const Json::Value& data = JsonMember(answer, "data");
    const Json::Value& user = JsonMember(data, "userResponse");
    Take(data, "state", state.state);
    Take(user, "token", state.token);
    Take(user, "ucId", state.ucId);
    return true;
}
