#include "peers/web/AccountService.h"

#include <algorithm>
#include <random>

#include "peers/web/Picture.h"

namespace peers {

struct AccountService::Account {
    const char *phone, *name, *nickName, *userId, *ucId;
};
const AccountService::Account AccountService::c_accounts[] = {
    {"13800000000", "velmora", u8"演示用户", "80000001", "90000001"},
    {"13900000000", "second", u8"第二用户", "80000002", "90000002"}};
constexpr char c_password[] = "velmora", c_code[] = "123456";
constexpr int c_loginEnded = -2;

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
        const bool isRight = body["password"].asString() == c_password;
        return LogIn(isRight ? Find(body["account"].asString()) : nullptr, u8"账号或密码错误");
    });
    server.Add("/user/loginByCode", [this](const WebRequest& request) {
        const Json::Value body = request.Json();
        const bool isRight = body["code"].asString() == c_code;
        return LogIn(isRight ? Find(body["phone"].asString()) : nullptr, u8"手机号或验证码错误");
    });
    server.Add("/user/authority", [this](const WebRequest& request) {
        const Json::Value body = request.Json();
        const auto login = m_tokens.find(body["token"].asString());
        if (login == m_tokens.end() || body["ucId"].asString() != login->second->ucId)
            return Refusal(c_loginEnded, u8"登录已失效，请重新登录");
        return Success(AccountOf(body["token"].asString()));
    });
    server.Add("/user/quoteToken", [this](const WebRequest& request) {
        if (!m_tokens.contains(request.Json()["token"].asString()))
            return Refusal(c_loginEnded, u8"登录已失效，请重新登录");
        Json::Value data;
        data["quoteToken"] = NewToken();
        return Success(data);
    });
    server.Add("/user/sendCode", [](const WebRequest& request) {
        return Find(request.Json()["phone"].asString()) ? Success() : Refusal(500, u8"该手机号未注册");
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

const AccountService::Account* AccountService::Find(const std::string& name) {
    const auto* found =
        std::ranges::find_if(c_accounts, [&](const Account& one) { return name == one.phone || name == one.name; });
    return found == std::end(c_accounts) ? nullptr : found;
}

Json::Value AccountService::AccountOf(const std::string& token) const {
    const Account& account = *m_tokens.at(token);
    Json::Value data;
    data["token"] = token;
    data["userId"] = account.userId;
    data["ucId"] = account.ucId;
    data["account"] = data["accountName"] = account.name;
    data["phone"] = account.phone;
    data["nickName"] = account.nickName;
    data["status"] = accountStatus;
    data["isNewUser"] = data["guide"] = isNewUser ? 1 : 0;
    data["newUserUrl"] = data["logoUrl"] = data["privilegeIndex"] = data["privilegeModel"] = "";
    return data;
}

WebReply AccountService::LogIn(const Account* account, const char* refusal) {
    if (!account)
        return Refusal(1001, refusal);
    const std::string token = NewToken();
    m_tokens[token] = account;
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
    const Account& account = c_accounts[0];
    const std::string token = NewToken();
    m_tokens[token] = &account;
    user["token"] = token;
    user["userid"] = account.userId;
    user["ucId"] = account.ucId;
    user["mobile"] = account.phone;
    user["loginType"] = "3";
    user["isInterest"] = "0";
    m_pictureState = "EXPIRE";  // a code logs in once
    return Success(data);
}

}  // namespace peers
