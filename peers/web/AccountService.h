#pragma once

#include <map>

#include "peers/web/WebServer.h"

namespace peers {

// Logins by password, code sent to a phone, and picture code; quote tokens, activities, the user log; the version
// check and the announcement of the start. Addresses are those of Url.xml.
class AccountService {
public:
    AccountService(WebServer& server, const std::string& address);

    // What the phone app does with the newest picture code: "SCAN", then "LOGIN", or "EXPIRE".
    bool SetPictureState(const std::string& state);
    void EndLogins() { m_tokens.clear(); }
    int accountStatus = 0;     // of the next logins: 700 correct the account, 701 log in by account
    bool isAnnounced = false;  // the start shows the announcement instead of the login
    bool isNewUser = false;    // so the next logins say, and that the guides are needed

private:
    struct Account;
    static const Account c_accounts[2];  // of this machine's servers

    static const Account* Find(const std::string& name);
    WebReply LogIn(const Account* account, const char* refusal);
    Json::Value AccountOf(const std::string& token) const;
    WebReply CreatePicture();
    WebReply TellPictureState(const WebRequest& request);

    std::string m_address;
    std::map<std::string, const Account*> m_tokens;
    std::string m_pictureId, m_pictureState;
};

}  // namespace peers
