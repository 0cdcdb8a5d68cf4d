#include <string_view>

#include "outside/hostora/FindService.h"
#include "trade/feedora/Engine.h"

namespace {

// Never freed: sinks of other modules may still take their leave after the end.
CQXDSEngine* g_engine = nullptr;

}  // namespace

#define FEEDORA_ENTRY extern "C" __attribute__((visibility("default")))

FEEDORA_ENTRY int InitEntity() {
    if (!g_engine)
        g_engine = new CQXDSEngine(FindService<IChannels>("Wirelux.Channels"));
    return 1;
}

FEEDORA_ENTRY int UninitEntity() {
    if (g_engine)
        g_engine->Stop();
    return 1;
}

FEEDORA_ENTRY void* GetServiceObject(const char* name, void*) {
    return name && std::string_view(name) == "QXDSEngine" ? static_cast<IQXDSEngine*>(g_engine) : nullptr;
}
