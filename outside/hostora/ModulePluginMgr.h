#pragma once

#include "platform/Types.h"

class IBizWindow;
class IMainWnd;
class TiXmlDocument;

// A loaded module. Borrowed: it lives as long as the process.
struct ModuleRecord {
    HMODULE module = nullptr;
    IBizWindow* (*GetEntityInstance)(const char* name, HWND parent) = nullptr;  // null when the module has none
};

// Loads the plug-ins, finds their services by "Module.Object", makes their windows and passes events on.
// Modules are named "Panelox.dll"; folder and letter case do not matter.
class IModulePluginMgr {
public:
    static IModulePluginMgr* getInstance();  // never freed

    virtual ~IModulePluginMgr() = default;
    virtual void SetMainWnd(IMainWnd* mainWnd) = 0;
    virtual ModuleRecord* LoadModule(const char* file) = 0;
    virtual void UnloadAllModules() = 0;
    virtual HMODULE LoadGlobalModule(const char* file) = 0;  // gets no events, messages or requests for windows
    virtual HMODULE GetModuleHandle(const char* file) = 0;   // carries no reference: never freed
    virtual void SetSysConfigDoc(TiXmlDocument* sysconfig) = 0;
    virtual IBizWindow* CreateEntity(const char* id, HWND parent) = 0;
    virtual void* GetServiceObject(const char* name, void* parameter) = 0;  // parameter is null
    virtual void DispatchMenuMessage(const char* module, const char* command, const char* parameter) = 0;
    // 1 frame destroyed or start abandoned, 2 start completed, 3 activated without a click, 5 activated by a click
    virtual void NotifyFrame(int code) = 0;
    virtual void Reserved11() = 0;
    virtual BOOL PreTranslateMessage(MSG* message) = 0;
    virtual void OnIdle(LONG count) = 0;
};
