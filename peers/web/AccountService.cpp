#include "peers/web/AccountService.h"

#include <random>

#include "peers/web/Picture.h"

namespace peers {

// The account of this machine's servers.
constexpr char c_phone[] = "13800000000", c_account[] = "velmora", c_password[] = "velmora", c_code[] = "123456";
constexpr char c_userId[] = "80000001", c_ucId[] = "90000001";

static std::string NewToken() {
    static std::random_device random;
    std::string token;
    while (token.size() < 32)
        token += "0123456789abcdef"[random() % 16];
    return token;
}

AccountService::AccountService(WebServer& server, const std::string& address) : m_address(address) {
    server.Add("/user/login", [this](const WebRequest& request) {
        const Json::Value body = request.Json();
        const std::string account = body["account"].asString();
        return LogIn((account == c_phone || account == c_account) && body["password"].asString() == c_password,
                     u8"账号或密码错误");
    });
    server.Add("/user/loginByCode", [this](const WebRequest& request) {
        const Json::Value body = request.Json();
        return LogIn(body["phone"].asString() == c_phone && body["code"].asString() == c_code, u8"手机号或验证码错误");
    });
    server.Add("/user/authority", [this](const WebRequest& request) {
        const Json::Value body = request.Json();
        if (!m_tokens.contains(body["token"].asString()) || body["ucId"].asString() != c_ucId)
            return Refusal(401, u8"登录已失效，请重新登录");
        return Success(AccountOf(body["token"].asString()));
    });
    server.Add("/user/quoteToken", [this](const WebRequest& request) {
        if (!m_tokens.contains(request.Json()["token"].asString()))
            return Refusal(401, u8"登录已失效，请重新登录");
        Json::Value data;
        data["quoteToken"] = NewToken();
        return Success(data);
    });
    server.Add("/user/sendCode", [](const WebRequest& request) {
        return request.Json()["phone"].asString() == c_phone ? Success() : Refusal(500, u8"该手机号未注册");
    });
    server.Add("/user/qrCode", [this](const WebRequest&) { return CreatePicture(); });
    server.Add("/user/qrCode.png", [this](const WebRequest&) {
        return WebReply{CodePicture(m_pictureId), "image/png"};
    });
    server.Add("/user/qrCodeState", [this](const WebRequest& request) { return TellPictureState(request); });
    server.Add("/user/activities", [](const WebRequest&) {
        Json::Value contest;
        contest["id"] = 1;
        contest["open"] = 1;
        contest["joined"] = 0;
        Json::Value data(Json::arrayValue);
        data.append(contest);
        return Success(data);
    });
    server.Add("/user/info", [](const WebRequest&) {
        Json::Value user;
        user["mphone"] = "13800000000";
        user["nickName"] = u8"演示用户";
        user["headPic"] = "";
        return Success(user);
    });
    server.Add("/bussMacd/report-analyze/checkResearcherRankingIsRemind", [](const WebRequest&) {
        Json::Value data;
        data["hasNewReport"] = 1;
        return Success(data);
    });
    server.Add("/bussMacd/hlzz/getZlzzState", [isNew = true](const WebRequest& request) mutable {
        const auto seen = request.query.find("zlzzState");
        isNew = isNew && (seen == request.query.end() || seen->second != "1");
        return Success(isNew ? 1 : 0);
    });
    server.Add("/user/log", [](const WebRequest&) { return Success(); });
    server.Add("/bussuser/version/getVersionInfoNew", [](const WebRequest&) {
        Json::Value data;
        data["announcement"] = data["downloadUrl"] = data["versionName"] = "";
        data["isGrayOpen"] = data["releaseState"] = data["updateType"] = 0;
        return Success(data);
    });
    server.Add("/announce/page", [this](const WebRequest&) {
        Json::Value data;
        data["isDistributing"] = isAnnounced ? 1 : 0;
        data["canClose"] = 1;
        data["pcImgUrl"] = m_address + "/announce/page.png";
        return Success(data);
    });
    server.Add("/announce/page.png", [](const WebRequest&) {
        return WebReply{CodePicture("announcement"), "image/png"};
    });
}

Json::Value AccountService::AccountOf(const std::string& token) const {
    Json::Value data;
    data["token"] = token;
    data["userId"] = c_userId;
    data["ucId"] = c_ucId;
    data["account"] = data["accountName"] = c_account;
    data["phone"] = c_phone;
    data["nickName"] = u8"演示用户";
    data["status"] = accountStatus;
    data["isNewUser"] = data["guide"] = isNewUser ? 1 : 0;
    data["newUserUrl"] = data["logoUrl"] = data["privilegeIndex"] = data["privilegeModel"] = "";
    return data;
}

WebReply AccountService::LogIn(bool right, const char* refusal) {
    if (!right)
        return Refusal(1001, refusal);
    const std::string token = NewToken();
    m_tokens.insert(token);
    return Success(AccountOf(token));
}

WebReply AccountService::CreatePicture() {
    m_pictureId = NewToken();
    m_pictureState = "NOSCAN";
    Json::Value data;
    data["uuid"] = m_pictureId;
    data["image"] = m_address + "/user/qrCode.png?uuid=" + m_pictureId;
    return Success(data);
}

bool AccountService::SetPictureState(const std::string& state) {
    if (m_pictureId.empty() || (state != "NOSCAN" && state != "SCAN" && state != "LOGIN" && state != "EXPIRE"))
        return false;
    m_pictureState = state;
    return true;
}

WebReply AccountService::TellPictureState(const WebRequest& request) {
    const std::string id = request.Json()["uuid"].asString();
    Json::Value data;
    data["uuid"] = id;
    data["state"] = id == m_pictureId && !id.empty() ? m_pictureState : "EXPIRE";
    data["deviceToken"] = "";
    if (data["state"] != "LOGIN")
        return Success(data);
    Json::Value& user = data["userResponse"];
    user["code"] = user["errorCode"] = 0;
    user["msg"] = "";
    user["token"] = *m_tokens.insert(NewToken()).first;
    user["userid"] = c_userId;
    user["ucId"] = c_ucId;
    user["mobile"] = c_phone;
    user["loginType"] = "3";
    user["isInterest"] = "0";
    m_pictureState = "EXPIRE";  // a code logs in once
    return Success(data);
}

}  // namespace peers
