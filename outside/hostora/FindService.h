#pragma once

#include "outside/hostora/ModulePluginMgr.h"

// A service of another module, "Module.Object", asked for at each use: null while the module is missing.
template <class Service>
Service* FindService(const char* name) {
    return static_cast<Service*>(IModulePluginMgr::getInstance()->GetServiceObject(name, nullptr));
}
