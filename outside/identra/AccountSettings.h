#pragma once

#include <string>
#include <vector>

#include "platform/text/CString.h"

// What the account service needs of the program's settings. All is empty while the settings are not there.
class AccountSettings {
public:
    struct Addresses {
        std::string login;
        std::string codeLogin;
        std::string authority;
        std::string quoteToken;
        std::string product;
        std::string events;
        std::string actionLog;
        std::string contest;
    };
    struct StoredLogin {
        CString name;
        CString password;
        CString passwordHash;
        CString nickName;
    };
    struct StoredLogins {
        std::vector<StoredLogin> accounts;  // the last one used is the first
        CString lastAccount;
        CString lastPhone;
        bool rememberPassword = false;
    };

    virtual ~AccountSettings() = default;
    virtual Addresses GetAddresses() = 0;
    virtual StoredLogins Load() = 0;
    virtual void Save(const StoredLogins& logins) = 0;

    static AccountSettings& Get();
    static void Replace(AccountSettings* settings);  // by tests; null: the program's again
};
