// The tools plug-in: its entry points.
#include <cstring>
#include <memory>

#include "platform/mfc/App.h"
#include "platform/user/User.h"
#include "skin/Facette.h"
#include "tools/core/Services.h"
#include "tools/core/UtilaneObj.h"
#include "tools/messages/AutoPushInfoCenterImpl.h"
#include "tools/messages/MessageCenterImpl.h"

#define UTILANE_EXPORT extern "C" __attribute__((visibility("default")))

namespace {

constexpr int c_frameEnds = 1;

class CUtilaneApp : public CWinApp {
public:
    BOOL InitInstance() override {
        Facette_LoadSkinResourceFromFolder("skin\\KZRSkins");
        m_messages = std::make_shared<CMessageCenter>();
        m_pushedInfo = std::make_unique<CAutoPushInfoCenter>();
        return TRUE;
    }
    int ExitInstance() override {
        if (m_messages)
            m_messages->Stop();  // or the bus would keep it beyond this module
        m_messages.reset();
        m_pushedInfo.reset();
        UnstallFacette();
        return CWinApp::ExitInstance();
    }

    std::shared_ptr<CMessageCenter> m_messages;
    std::unique_ptr<CAutoPushInfoCenter> m_pushedInfo;
};

CUtilaneApp g_app;

// F12 in the main window, as the menu names it beside the default trading program.
bool IsTradeKey(const MSG* message) {
    constexpr LPARAM c_repeated = 1 << 30;
    if (!message || message->message != WM_KEYDOWN || message->wParam != VK_F12 || (message->lParam & c_repeated))
        return false;
    IMainWnd* mainWnd = MainWnd();
    return mainWnd && GetActiveWindow() == mainWnd->GetMainHwnd();
}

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
    if (!name)
        return nullptr;
    if (std::strcmp(name, "MainInterface") == 0)
        return static_cast<IUtilane*>(&CUtilaneObj::Get());
    if (std::strcmp(name, "MessageCenter") == 0 && g_app.m_messages) {
        g_app.m_messages->SetUtilane(&CUtilaneObj::Get());
        return static_cast<IMessageCenter*>(g_app.m_messages.get());
    }
    if (std::strcmp(name, "AutoPushInfoCenter") == 0 && g_app.m_pushedInfo) {
        if (IMainWnd* mainWnd = MainWnd())
            g_app.m_pushedInfo->AttachOnce(mainWnd->GetMainHwnd());
        return static_cast<IAutoPushInfoCenter*>(g_app.m_pushedInfo.get());
    }
    return nullptr;
}

// Any message will do as a wake-up: the loop of a menu may have eaten the one that was posted.
UTILANE_EXPORT BOOL DLLPreTranslateMsg(MSG* message) {
    if (g_app.m_messages)
        g_app.m_messages->handle_msg();
    if (!IsTradeKey(message))
        return FALSE;
    CUtilaneObj::Get().RunMenuCommand("Utilane.OpenDefaultTrade", "");
    return TRUE;
}

UTILANE_EXPORT void OnMenuMessage(const char* command, const char* parameter) {
    if (command)
        CUtilaneObj::Get().RunMenuCommand(command, parameter ? parameter : "");
}
