#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "outside/identra/AccountSettings.h"
#include "outside/identra/LoginAccount.h"

namespace Json {
class Value;
}

// The account behind ILoginAccount. The program has one; tests make their own.
class Account : public ILoginAccount {
public:
    common::Result Login(const CString& account, const CString& secret, const int* kind,
                         LoginAccountInfo* info) override;
    common::Result GetAccountInfo(LoginAccountInfo& info) override;
    common::Result SaveLoginInput(const CString& account, const CString& codePhone, const CString& password,
                                  bool remember) override;
    std::string GetQuoteToken(bool refresh) override;
    void GetAccountKey(std::string& key) override;
    CString GetValue(const CString& address) override { return address; }
    CString GetUserPrivilegeIndex() override;
    CString GetUserPrivilegeModel() override;
    CString GetLogoUrl() override;
    bool IsGuideNeeded() override;
    void SetGray(bool gray) override { m_gray = gray; }
    bool IsGray() override { return m_gray; }

private:
    struct LoggedIn {
        LoginAccountInfo info;
        CString privilegeIndex;
        CString privilegeModel;
        CString logoUrl;
        bool guide = false;
    };
    struct Proven {
        CString account;
        CString password;
    };

    static common::Result AskLogin(int kind, const CString& account, const CString& secret, Json::Value& data);
    static LoggedIn ReadLogin(int kind, const Json::Value& data);
    void PutFirst(std::vector<AccountSettings::StoredLogin>& accounts, const CString& account, const CString& password,
                  bool remember);
    template <class Field>
    CString Read(Field field);

    std::mutex m_lock;  // of all below, never held during a request
    std::optional<LoggedIn> m_login;
    std::optional<bool> m_guideNeeded;
    Proven m_proven;  // a password that the server took in this run
    std::string m_quoteToken;
    uint64_t m_quoteTokenTime = 0;

    std::mutex m_asking;  // one request for a quote token at a time
    std::atomic<unsigned> m_asked{0};
    std::atomic<bool> m_gray{false};
};
