#pragma once

#include "platform/text/CString.h"

// What the login asks the main program to do after its start.
struct LoginResult {
    int showAdvertisement = 0;  // 1: opens the page below
    CString advertisementUrl;
    CString text;
};

// Service "Login.LoginObj".
class IDoLogin {
public:
    static constexpr int START_LOGIN = 8;

    // 2: a user is logged in, and `out` is filled. 1: nobody is. Blocks.
    virtual int DoLogin(int edition, int mode, LoginResult* out) = 0;

protected:
    ~IDoLogin() = default;
};
