/*
 * Opens the dialog for the user's own settings, after checking that there is a display and that
 * the tools load, and after giving the groups time to arrive.
 */
#include <cstdlib>
#include <stdexcept>

#include "drivers/trade/Command.h"
#include "drivers/trade/Console.h"
#include "marketdata/ISelfBlockManager.h"
#include "outside/hostora/FindService.h"
#include "tools/Utilane.h"

namespace {

void UserData(Session&, const Words&) {
    if (!std::getenv("DISPLAY"))
        throw std::runtime_error("the dialog needs a display");
    auto* tools = FindService<IUtilane>("Utilane.MainInterface");
    if (!tools)
        throw std::runtime_error("the tools cannot be loaded");
    // The client has long fetched the groups; here the first question begins it.
    constexpr int c_patience = 5000;
    std::vector<std::string> names;
    // Only the asking matters here: the names are not used, and the dialog opens even if none have
    // come after 5 s.
    console::WaitUntil([&] { return ISelfBlockManager::instance()->getGroupNames(names).ok; }, c_patience);
    tools->ShowUserDefinedInfoMgr();
}

const Commands commands{
    {"userdata", "", "the dialog that uploads and downloads colours, code marks and groups", UserData},
};

}  // namespace
