#pragma once

#include "login/DoLogin.h"

class CDoLogin : public IDoLogin {
public:
    int DoLogin(int edition, int mode, LoginResult* out) override;

private:
    static bool ShowAnnouncement();
};
