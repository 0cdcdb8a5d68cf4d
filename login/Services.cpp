#include "login/Services.h"

#include "config/QuoteConfig.h"
#include "outside/hostora/ModulePluginMgr.h"

CQXLoggerWrapper g_loginLog("Login");

namespace {

template <class Service>
Service* Find(const char* name) {
    return static_cast<Service*>(IModulePluginMgr::getInstance()->GetServiceObject(name, nullptr));
}

}  // namespace

IMainWnd* services::MainWindow() {
    return Find<IMainWnd>("IMainWnd");
}

IQxQuoteSys* services::QuoteSys() {
    auto* settings = Find<IQXInterfaceMng>("Settara.QuoteConfig");
    return settings ? settings->GetQuoteSys() : nullptr;
}

IQxCommunication* services::Communication() {
    auto* settings = Find<IQXInterfaceMng>("Settara.QuoteConfig");
    return settings ? settings->GetCommunication() : nullptr;
}
