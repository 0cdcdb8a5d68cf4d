#include <gtest/gtest.h>

#include "outside/hostora/ModulePluginMgr.h"

namespace {

// In the program's order: at the end of the process one may already miss what another offers.
struct EndOfPlugins : testing::Environment {
    void TearDown() override { IModulePluginMgr::getInstance()->UnloadAllModules(); }
};
const testing::Environment* const c_end = testing::AddGlobalTestEnvironment(new EndOfPlugins);

}  // namespace
