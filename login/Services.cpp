/*
 * Both lookups hand FindSettings the getter to call, so the search itself stays there.
 */
#include "login/Services.h"

#include "config/FindSettings.h"

CQXLoggerWrapper g_loginLog("Login");

IQxQuoteSys* services::QuoteSys() {
    return FindSettings(&IQXInterfaceMng::GetQuoteSys);
}

IQxCommunication* services::Communication() {
    return FindSettings(&IQXInterfaceMng::GetCommunication);
}
