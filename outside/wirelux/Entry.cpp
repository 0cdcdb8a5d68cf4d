#include <string_view>

#include "outside/wirelux/ChannelManager.h"
#include "outside/wirelux/HttpManager.h"

namespace {

// Never freed: threads of other modules may still hold it at the end, and then find every line closed.
CChannelManager* g_channels = nullptr;
CHttpManager* g_downloads = nullptr;

}  // namespace

#define WIRELUX_ENTRY extern "C" __attribute__((visibility("default")))

WIRELUX_ENTRY int InitEntity() {
    if (!g_channels)
        g_channels = new CChannelManager;
    if (!g_downloads)
        g_downloads = new CHttpManager;
    return 1;
}

WIRELUX_ENTRY int UninitEntity() {
    if (g_channels)
        g_channels->End();
    if (g_downloads)
        g_downloads->End();
    return 1;
}

WIRELUX_ENTRY void* GetServiceObject(const char* name, void*) {
    const std::string_view service = name ? name : "";
    if (service == "ChannelManager")
        return static_cast<IChannelManager*>(g_channels);
    if (service == "Channels")
        return static_cast<IChannels*>(g_channels);
    if (service == "HttpManager")
        return static_cast<IHttpManager*>(g_downloads);
    return nullptr;
}
