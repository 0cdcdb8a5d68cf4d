// The tools plug-in: its entry points.
#include <cstring>

#include "platform/mfc/App.h"
#include "skin/Facette.h"
#include "tools/core/UtilaneObj.h"

#define UTILANE_EXPORT extern "C" __attribute__((visibility("default")))

namespace {

constexpr int c_frameEnds = 1;

class CUtilaneApp : public CWinApp {
public:
    BOOL InitInstance() override {
        Facette_LoadSkinResourceFromFolder("skin\\KZRSkins");
        return TRUE;
    }
    int ExitInstance() override {
        UnstallFacette();
        return CWinApp::ExitInstance();
    }
};

CUtilaneApp g_app;

}  // namespace

UTILANE_EXPORT int InitEntity() {
    CUtilaneObj::Get().Open();
    return 1;
}

UTILANE_EXPORT int UninitEntity() {
    CUtilaneObj::Get().Close();
    return 1;
}

UTILANE_EXPORT int OnFrameNotify(int code) {
    if (code == c_frameEnds)
        CUtilaneObj::Get().Close();
    return 1;
}

UTILANE_EXPORT void* GetServiceObject(const char* name, void*) {
    if (name && std::strcmp(name, "MainInterface") == 0)
        return static_cast<IUtilane*>(&CUtilaneObj::Get());
    return nullptr;
}

UTILANE_EXPORT void OnMenuMessage(const char* command, const char* parameter) {
    if (command)
        CUtilaneObj::Get().RunMenuCommand(command, parameter ? parameter : "");
}
