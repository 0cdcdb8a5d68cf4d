#include <cstdio>

#include "drivers/NoDisplay.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "platform/display/Application.h"
#include "platform/system/Module.h"
#include "platform/text/Convert.h"

// Loads plug-ins as the client does and asks them for services:  modules Settara.QuoteConfig Panelox.DiagramFactory
static int AskServices(int count, char** names) {
    IModulePluginMgr* manager = IModulePluginMgr::getInstance();
    int missing = 0;
    for (int i = 0; i < count; ++i) {
        const std::string name = text::Utf8ToGbk(names[i]);
        const bool loaded = manager->LoadModule(name.substr(0, name.find('.')).c_str()) != nullptr;
        const bool answers = manager->GetServiceObject(name.c_str(), nullptr) != nullptr;
        missing += !answers;
        const std::string reason = loaded ? "loaded, but has no such service" : text::GbkToUtf8(GetModuleError());
        printf("%s: %s\n", names[i], answers ? "answers" : reason.c_str());
    }
    manager->UnloadAllModules();
    return missing;
}

int main(int argc, char** argv) {
    if (argc < 2 || argv[1][0] == '-') {
        puts("usage: modules MODULE.SERVICE ...");
        return 1;
    }
    DoWithoutDisplay();
    return display::RunApplication(argc, argv, [&] { return AskServices(argc - 1, argv + 1); });
}
