// The three exports of the push library. They are looked up by name, and called on the thread that loads modules.

#include <algorithm>
#include <memory>

#include "outside/hostora/FindService.h"
#include "outside/kzrpush/PushLine.h"
#include "outside/sharedon/JsonReader.h"
#include "platform/system/Sync.h"
#include "platform/system/Thread.h"

namespace {

constexpr int c_leastPause = 5;  // seconds

std::shared_ptr<CPushLine> g_line;

std::string Greeting(const char* user, const char* terminal) {
    Json::Value greeting;
    greeting["user"] = JsonFromGbk(user ? user : "");
    greeting["terminal"] = JsonFromGbk(terminal ? terminal : "");
    return WriteJson(greeting);
}

}  // namespace

#define KZRPUSH_ENTRY extern "C" __attribute__((visibility("default")))

KZRPUSH_ENTRY void CloseConnect() {
    if (g_line)
        g_line->Close();
    g_line.reset();
}

// Host and port are those of a site of the push service.
KZRPUSH_ENTRY void SetConnectInfo(const char* host, const char* port, const char* user, const char* terminal,
                                  int pauseSeconds) {
    CloseConnect();
    auto* manager = FindService<IChannelManager>("Wirelux.ChannelManager");
    auto* channels = FindService<IChannels>("Wirelux.Channels");
    if (!manager || !channels || !host || !port)
        return;
    g_line = std::make_shared<CPushLine>(*manager, *channels);
    CloseHandle(StartThread(
        "PUSH", [line = g_line, address = std::string(host) + ":" + port, greeting = Greeting(user, terminal),
                 pauseSeconds] { line->Run(address, greeting, std::max(pauseSeconds, c_leastPause)); }));
}

// 0: done. Without a buffer it tells the length of the oldest message, 0 for none; with one it hands that over.
KZRPUSH_ENTRY int ReadPushInfo(char* buffer, int* length) {
    return g_line && length ? g_line->Read(buffer, *length) : -1;
}
