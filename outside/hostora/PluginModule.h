#pragma once

#include <atomic>
#include <string>

#include "outside/hostora/ModulePluginMgr.h"

// One module and its entry points, every one of which may be missing.
class PluginModule {
public:
    enum State { Loading, Ready, Ended, Unusable };

    PluginModule(std::string name, bool global) : name(std::move(name)), isGlobal(global) {}

    bool Load();
    void FindEntries(HMODULE module);  // also while a static object of the module already asks for it
    bool Start();                      // application object, then InitEntity
    void End();

    const std::string name;
    const bool isGlobal;
    std::atomic<State> state{Loading};
    ModuleRecord record;

    int (*InitEntity)() = nullptr;
    int (*UninitEntity)() = nullptr;
    void* (*GetServiceObject)(const char* name, void* parameter) = nullptr;
    int (*OnFrameNotify)(int code) = nullptr;
    void (*OnMenuMessage)(const char* command, const char* parameter) = nullptr;
    int (*DLLPreTranslateMsg)(MSG* message) = nullptr;

private:
    template <class Function>
    void Find(const char* entry, Function*& function);

    const void* m_inside = nullptr;  // any of its entry points
};
