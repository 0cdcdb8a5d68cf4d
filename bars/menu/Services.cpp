#include "bars/menu/Services.h"

#include "app/MainWnd.h"
#include "outside/hostora/ModulePluginMgr.h"

void* services::Find(const char* name) {
    return IModulePluginMgr::getInstance()->GetServiceObject(name, nullptr);
}

IMainWnd* services::MainWnd() {
    return static_cast<IMainWnd*>(Find("IMainWnd"));
}

IQXInterfaceMng* services::Settings() {
    return static_cast<IQXInterfaceMng*>(Find("Settara.QuoteConfig"));
}
