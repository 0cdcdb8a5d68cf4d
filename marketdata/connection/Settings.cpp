#include "marketdata/connection/Settings.h"

#include "config/QuoteConfig.h"
#include "outside/hostora/ModulePluginMgr.h"

IQxQuoteSys* quoteSettings() {
    auto* settings = static_cast<IQXInterfaceMng*>(
        IModulePluginMgr::getInstance()->GetServiceObject("Settara.QuoteConfig", nullptr));
    return settings ? settings->GetQuoteSys() : nullptr;
}
