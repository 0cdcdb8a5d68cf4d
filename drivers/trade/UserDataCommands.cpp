#include <cstdlib>
#include <stdexcept>

#include "drivers/trade/Command.h"
#include "outside/hostora/FindService.h"
#include "tools/Utilane.h"

namespace {

void UserData(Session&, const Words&) {
    if (!std::getenv("DISPLAY"))
        throw std::runtime_error("the dialog needs a display");
    auto* tools = FindService<IUtilane>("Utilane.MainInterface");
    if (!tools)
        throw std::runtime_error("the tools cannot be loaded");
    tools->ShowUserDefinedInfoMgr();
}

const Commands commands{
    {"userdata", "", "the dialog that uploads and downloads colours, code marks and groups", UserData},
};

}  // namespace
