/*
 * Exports the plug-in's entry points and looks up the services that the wizard depends on. One
 * application object keeps the service pointers, and the one wizard is built when it is first
 * asked for. It goes down in two steps: the closing frame destroys its window, UninitEntity the
 * object itself.
 */
#include "keyboard/KeyboardApp.h"

#include <cstring>
#include <memory>

#include "config/QuoteConfig.h"
#include "keyboard/KeyboardWizardImpl.h"
#include "outside/hostora/FindService.h"
#include "outside/sharedon/PerformanceTesting.h"

#define KEYBOARD_EXPORT extern "C" __attribute__((visibility("default")))

CQXLoggerWrapper g_keyboardLog("KeyBoard");

namespace {

CKeyboardApp g_app;
std::unique_ptr<CKeyboardWizardImpl> g_wizard;

template <class Service>
bool Fetch(Service*& service, const char* name, const char* failure) {
    service = FindService<Service>(name);
    if (!service)
        g_keyboardLog.Error("%s", failure);
    return service != nullptr;
}

}  // namespace

CKeyboardApp& CKeyboardApp::Get() {
    return g_app;
}

int CKeyboardApp::InitInterface() {
    if (m_initialised)
        return 1;
    if (!Fetch(m_settings, "Settara.QuoteConfig", "Keyboard.dll加载IQXInterfaceMng失败！"))
        return 0;
    // The main window and the formulas may be missing: that is logged, and without formulas the
    // indicator search finds nothing.
    Fetch(m_mainWnd, "IMainWnd", "Keyboard.dll加载IMainWnd失败！");
    Fetch(m_formulas, "Calcora.CalcoraMng", "Keyboard.dll加载ICalcoraMng失败！");
    m_keyboardCfg = m_settings->GetKeyboardCfg();
    m_pinyin = m_settings->GetPyjcMgr();
    m_colors = m_settings->GetColor();
    m_fonts = m_settings->GetFont();
    if (!m_keyboardCfg || !m_pinyin) {
        // When both are missing, the message names the keyboard settings.
        g_keyboardLog.Error(
            "%s", m_keyboardCfg ? "Keyboard.dll加载IQxPyjcMgr失败！" : "Keyboard.dll加载IQxKeyboardCfg失败！");
        return 0;
    }
    if (!m_colors)
        g_keyboardLog.Error("Keyboard.dll加载IQxColor失败！");
    if (!m_fonts)
        g_keyboardLog.Error("Keyboard.dll加载IQxFont失败！");
    // Set only once the required services are there; until then each getter runs the whole lookup
    // again.
    m_initialised = true;
    return 1;
}

KEYBOARD_EXPORT int InitEntity() {
    g_app.InitInterface();
    return 1;
}

KEYBOARD_EXPORT int UninitEntity() {
    g_wizard.reset();
    return 1;
}

KEYBOARD_EXPORT void* GetServiceObject(const char* name, void*) {
    CPerformanceTesting timing("IKeyboard::GetServiceObject");
    if (!name || std::strcmp(name, "KeyBoard") != 0)
        return nullptr;
    if (!g_wizard) {
        g_wizard = std::make_unique<CKeyboardWizardImpl>();
        g_wizard->Create();
    }
    return static_cast<IKeyboard*>(g_wizard.get());
}

KEYBOARD_EXPORT int OnFrameNotify(int code) {
    constexpr int c_frameClosing = 1;
    // The object outlives its window here, so pointers handed out by GetServiceObject stay valid
    // until UninitEntity.
    if (code == c_frameClosing && g_wizard)
        g_wizard->Destroy();
    return 1;
}

KEYBOARD_EXPORT BOOL DLLPreTranslateMsg(MSG* message) {
    return g_app.PreTranslateMessage(message);
}
