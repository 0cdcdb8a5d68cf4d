#pragma once

#include "outside/journa/QXLoggerWrapper.h"
#include "platform/mfc/App.h"

class ICalcoraMng;
class IMainWnd;
class IQXInterfaceMng;
class IQxColor;
class IQxFont;
class IQxKeyboardCfg;
class IQxPyjcMgr;

extern CQXLoggerWrapper g_keyboardLog;

// The plug-in's application object: the services that the wizard needs, fetched on first use.
class CKeyboardApp : public CWinApp {
public:
    static CKeyboardApp& Get();

    int InitInterface();  // 0 when something is missing; the next user tries again

    IQxKeyboardCfg* GetKeyboardCfg() { return InitInterface() ? m_keyboardCfg : nullptr; }
    IQxPyjcMgr* GetPyjcMgr() { return InitInterface() ? m_pinyin : nullptr; }
    ICalcoraMng* GetFormulas() { return InitInterface() ? m_formulas : nullptr; }

private:
    IMainWnd* m_mainWnd = nullptr;
    IQXInterfaceMng* m_settings = nullptr;
    ICalcoraMng* m_formulas = nullptr;
    IQxKeyboardCfg* m_keyboardCfg = nullptr;
    IQxPyjcMgr* m_pinyin = nullptr;
    IQxColor* m_colors = nullptr;
    IQxFont* m_fonts = nullptr;
    bool m_initialised = false;
};
