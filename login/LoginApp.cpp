// The login's plug-in: application object, entry points and its service.
#include <cstring>
#include <memory>

#include "login/CDoLogin.h"
#include "login/Services.h"
#include "outside/journa/LogScope.h"
#include "platform/mfc/App.h"
#include "skin/Facette.h"

#define LOGIN_EXPORT extern "C" __attribute__((visibility("default")))

namespace {

// The skin lives as long as the application object: loaded after the base class has started,
// removed before the base class ends.
class CLoginApp : public CWinApp {
public:
    BOOL InitInstance() override {
        LogScope scope(g_loginLog, "InitInstance");
        CWinApp::InitInstance();
        Facette_LoadSkinResourceFromFolder("skin\\KZRSkins");
        return TRUE;
    }
    int ExitInstance() override {
        LogScope scope(g_loginLog, "ExitInstance");
        UnstallFacette();
        return CWinApp::ExitInstance();
    }
};

CLoginApp g_app;
// Built at the first request and owned here. UninitEntity destroys it, which ends the life of the
// pointers handed out before; a later request builds a new one.
std::unique_ptr<CDoLogin> g_login;

}  // namespace

LOGIN_EXPORT int InitEntity() {
    LogScope scope(g_loginLog, "InitEntity");
    return 1;
}

LOGIN_EXPORT int UninitEntity() {
    LogScope scope(g_loginLog, "UninitEntity");
    g_login.reset();
    return 1;
}

LOGIN_EXPORT void* GetServiceObject(const char* name, void*) {
    // The comparison is exact and case-sensitive, so "loginobj" gets null.
    if (!name || std::strcmp(name, "LoginObj") != 0)
        return nullptr;
    if (!g_login) {
        LogScope scope(g_loginLog, "InitLoginObj");
        g_login = std::make_unique<CDoLogin>();
    }
    // The cast must come before the conversion to void*: the caller sees an IDoLogin, whose
    // address inside CDoLogin may differ from that of the whole object.
    return static_cast<IDoLogin*>(g_login.get());
}

LOGIN_EXPORT void OnMenuMessage(const char*, const char*) {}

LOGIN_EXPORT int OnFrameNotify(int code) {
    LogScope scope(g_loginLog, "OnFrameNotify", "%d", code);
    return 1;
}
