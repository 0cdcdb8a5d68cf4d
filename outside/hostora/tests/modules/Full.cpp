#include <cstring>

#include "outside/hostora/ModulePluginMgr.h"
#include "outside/hostora/tests/modules/Notes.h"
#include "platform/mfc/App.h"

#define EXPORT extern "C" __attribute__((visibility("default")))

namespace {

void Note(const char* what) {
    Notes() += std::string(MODULE) + "." + what + " ";
}

const char* Ask(const char* service) {
    const void* answer = IModulePluginMgr::getInstance()->GetServiceObject(service, nullptr);
    return answer ? static_cast<const char*>(answer) : "none";
}

class App : public CWinApp {
public:
    BOOL InitInstance() override {
        Note("InitInstance");
        return TRUE;
    }
    int ExitInstance() override {
        Note("ExitInstance");
        return 0;
    }
} app;

}  // namespace

EXPORT int InitEntity() {
    Note("InitEntity");
    if (strcmp(MODULE, "First") == 0)  // needs the other one, which asks back while we start
        Note(Ask("Second.Name"));
    else
        Note(Ask("First.Name"));
    return 1;
}

EXPORT int UninitEntity() {
    Note("UninitEntity");
    Note(Ask("First.Name"));
    Note(Ask("Second.Name"));
    return 1;
}

EXPORT void* GetServiceObject(const char* name, void*) {
    return strcmp(name, "Name") == 0 ? const_cast<char*>("I-am-" MODULE) : nullptr;
}

EXPORT IBizWindow* GetEntityInstance(const char* name, HWND) {
    Note(name);
    return strcmp(name, MODULE) == 0 ? reinterpret_cast<IBizWindow*>(&app) : nullptr;
}

EXPORT int OnFrameNotify(int code) {
    Note(std::to_string(code).c_str());
    return 1;
}

EXPORT void OnMenuMessage(const char* command, const char* parameter) {
    Note((std::string(command) + "(" + parameter + ")").c_str());
}

EXPORT int DLLPreTranslateMsg(MSG* message) {
    Note("message");
    return strcmp(MODULE, "Second") == 0 && message->message == 2034;
}
