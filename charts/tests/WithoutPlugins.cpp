#include <thread>

#include "outside/hostora/ModulePluginMgr.h"

namespace {

// Which plug-ins are built must not matter here. One thread alone loads them: one that is over.
const bool c_withoutPlugins = [] {
    std::thread([] { IModulePluginMgr::getInstance()->GetServiceObject("None.Service", nullptr); }).join();
    return true;
}();

}  // namespace
