#pragma once

#include <memory>

#include "app/MainWnd.h"
#include "config/QuoteConfig.h"
#include "marketdata/ICodePropertyMng.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "outside/journa/QXLoggerWrapper.h"

inline constinit CQXLoggerWrapper theLog("Panelox");

// Services of other modules, asked for at each use: null while their module is missing.
template <class Service>
Service* FindService(const char* name) {
    return static_cast<Service*>(IModulePluginMgr::getInstance()->GetServiceObject(name, nullptr));
}

inline IMainWnd* MainWnd() {
    return FindService<IMainWnd>("IMainWnd");
}

template <class Settings>
Settings* FindSettings(Settings* (IQXInterfaceMng::*get)()) {
    auto* all = FindService<IQXInterfaceMng>("Settara.QuoteConfig");
    return all ? (all->*get)() : nullptr;
}

// Null when the code tables do not know the security.
inline std::shared_ptr<common::CodeProperty> FindCode(const common::CodeID& code) {
    std::shared_ptr<common::CodeProperty> found;
    if (!code.code.empty() && !ICodePropertyMng::instance()->getCodeProperty(code, found).ok)
        found = nullptr;
    return found;
}
