#pragma once

#include "outside/journa/QXLoggerWrapper.h"

class IQxCommunication;
class IQxQuoteSys;

extern CQXLoggerWrapper g_loginLog;

// What the login needs of the other modules. Each answers null while its owner is not there.
namespace services {
IQxQuoteSys* QuoteSys();
IQxCommunication* Communication();
}  // namespace services
