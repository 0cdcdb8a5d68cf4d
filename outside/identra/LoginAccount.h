#pragma once

#include <cstdint>
#include <string>

#include "common/Result.h"
#include "platform/text/CString.h"

struct LoginAccountInfo {
    int32_t loginKind = 0;
    CString account;
    CString phone;
    CString nickName;
    CString ucId;
    CString userId;
    CString token;
    CString spare[9];
    int32_t status = 0;  // 700: correct the account; 701: log in by account, not phone
    CString spareText;
    CString accountName;
    uint8_t isNewUser = 0;
    uint8_t spareFlags[2] = {};
    CString newUserUrl;
    CString spareText2;
};

// The user's account: login, its record and its tokens.
class ILoginAccount {
public:
    static ILoginAccount* instance();

    // Kinds: 1 account or phone and password, 2 phone and code, 3 after a QR login (both texts mean nothing). Blocks.
    virtual common::Result Login(const CString& account, const CString& secret, const int* kind,
                                 LoginAccountInfo* info) = 0;
    virtual common::Result GetAccountInfo(LoginAccountInfo& info) = 0;  // "用户未登录" and emptied when nobody is
    virtual common::Result SaveLoginInput(const CString& account, const CString& codePhone, const CString& password,
                                          bool remember) = 0;
    virtual std::string GetQuoteToken(bool refresh) = 0;   // 32 characters or ""
    virtual void GetAccountKey(std::string& key) = 0;      // the user id, "" when nobody is logged in
    virtual CString GetValue(const CString& address) = 0;  // the address to load for an address
    virtual CString GetUserPrivilegeIndex() = 0;
    virtual CString GetUserPrivilegeModel() = 0;
    virtual CString GetLogoUrl() = 0;
    virtual bool IsGuideNeeded() = 0;  // the same answer all through a run
    virtual void SetGray(bool gray) = 0;
    virtual bool IsGray() = 0;

protected:
    ~ILoginAccount() = default;
};
