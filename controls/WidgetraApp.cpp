#include "outside/journa/QXLoggerWrapper.h"
#include "platform/mfc/App.h"
#include "skin/Facette.h"

namespace {

class CWidgetraApp : public CWinApp {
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

[[maybe_unused]] constexpr CQXLoggerWrapper c_logger("Widgetra");
CWidgetraApp g_app;

}  // namespace
