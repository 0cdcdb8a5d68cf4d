#include "outside/hostora/ModulePluginMgr.h"

#include <tinyxml.h>

#include <cstring>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "outside/hostora/PluginModule.h"
#include "outside/journa/QXLoggerWrapper.h"
#include "platform/mfc/App.h"
#include "platform/system/Files.h"
#include "platform/system/Module.h"
#include "platform/system/Paths.h"
#include "platform/system/Thread.h"
#include "platform/text/Gbk.h"

namespace {

constinit CQXLoggerWrapper hostoraLog("Hostora");

enum { FRAME_DESTROYED = 1 };

// Modules load on the program's main thread only. Other threads get what is ready, or null.
class ModulePluginMgr : public IModulePluginMgr {
public:
    void SetMainWnd(IMainWnd* mainWnd) override { m_mainWnd = mainWnd; }

    ModuleRecord* LoadModule(const char* file) override { return RecordOf(Find(file, false)); }

    HMODULE LoadGlobalModule(const char* file) override { return HandleOf(Find(file, true)); }

    HMODULE GetModuleHandle(const char* file) override { return HandleOf(Find(file, false)); }

    void SetSysConfigDoc(TiXmlDocument* sysconfig) override;

    void UnloadAllModules() override;

    IBizWindow* CreateEntity(const char* id, HWND parent) override {
        for (PluginModule* module : Listening()) {
            if (!module->record.GetEntityInstance)
                continue;
            if (IBizWindow* window = module->record.GetEntityInstance(id, parent))
                return window;
        }
        return nullptr;
    }

    void* GetServiceObject(const char* name, void* parameter) override {
        if (!name)
            return nullptr;
        if (strcmp(name, "IMainWnd") == 0)
            return m_mainWnd;
        const char* dot = strchr(name, '.');
        if (!dot)
            return nullptr;
        PluginModule* module = Find(std::string(name, dot).c_str(), false);
        return module && module->GetServiceObject ? module->GetServiceObject(dot + 1, parameter) : nullptr;
    }

    void DispatchMenuMessage(const char* name, const char* command, const char* parameter) override {
        // Names that are no module arrive here too.
        if (!name || !command || !files::Exists(paths::BinFolder() + NameOf(name) + ".dll"))
            return;
        PluginModule* module = Find(name, false);
        if (module && module->OnMenuMessage)
            module->OnMenuMessage((std::string(name) + "." + command).c_str(), parameter ? parameter : "");
    }

    void NotifyFrame(int code) override {
        for (PluginModule* module : Listening()) {
            if (module->OnFrameNotify)
                module->OnFrameNotify(code);
        }
        if (code == FRAME_DESTROYED)
            m_mainWnd = nullptr;
    }

    void Reserved11() override {}

    BOOL PreTranslateMessage(MSG* message) override {
        for (PluginModule* module : Listening()) {
            if (module->DLLPreTranslateMsg && module->DLLPreTranslateMsg(message))
                return TRUE;
        }
        return FALSE;
    }

    void OnIdle(LONG) override {}

private:
    static ModuleRecord* RecordOf(PluginModule* module) { return module ? &module->record : nullptr; }
    static HMODULE HandleOf(PluginModule* module) { return module ? module->record.module : nullptr; }

    // "bin\Panelox.dll" and "Panelox" are one module.
    static std::string NameOf(const char* file) {
        const std::string name = paths::FileName(file);
        return text::EndsWith(text::Lower(name), ".dll") ? paths::Stem(name) : name;
    }

    PluginModule* Find(const char* file, bool global);
    bool IsLoader();  // under the lock
    bool Load(PluginModule& module);
    std::vector<PluginModule*> Listening();

    std::atomic<IMainWnd*> m_mainWnd{nullptr};
    std::mutex m_lock;  // of all below
    std::map<std::string, std::unique_ptr<PluginModule>> m_modules;
    std::vector<PluginModule*> m_ready;  // in the order of getting ready
    DWORD m_loader = 0;
    bool m_ending = false;
};

// Without a running application object, in tests and small programs, the first thread that asks is the one.
bool ModulePluginMgr::IsLoader() {
    const CWinApp* program = AfxFindApp(::GetModuleHandle(nullptr));
    if (program && program->m_nThreadID)
        return program->m_nThreadID == GetCurrentThreadId();
    if (m_loader == 0)
        m_loader = GetCurrentThreadId();
    return m_loader == GetCurrentThreadId();
}

PluginModule* ModulePluginMgr::Find(const char* file, bool global) {
    if (!file || !*file)
        return nullptr;
    const std::string name = NameOf(file);
    const std::string key = text::Lower(name);
    PluginModule* module;
    {
        std::lock_guard guard(m_lock);
        const bool loads = IsLoader();
        const auto found = m_modules.find(key);
        if (found != m_modules.end()) {
            module = found->second.get();
            if (module->state == PluginModule::Ready)
                return module;
            // The loading thread may ask a module that is just starting: modules need each other.
            if (!loads || module->state != PluginModule::Loading)
                return nullptr;
            if (!module->record.module)
                module->FindEntries(::GetModuleHandle((name + ".dll").c_str()));
            return module;
        }
        if (!loads || m_ending)
            return nullptr;
        module = (m_modules[key] = std::make_unique<PluginModule>(name, global)).get();
    }
    return Load(*module) ? module : nullptr;
}

bool ModulePluginMgr::Load(PluginModule& module) {
    const bool loaded = module.Load();
    if (!loaded || !module.Start()) {
        module.state = PluginModule::Unusable;
        hostoraLog.Error("%s: %s", module.name, loaded ? "InitInstance" : GetModuleError());
        return false;
    }
    std::lock_guard guard(m_lock);
    module.state = PluginModule::Ready;
    m_ready.push_back(&module);
    return true;
}

// Those that get events, messages and requests for windows.
std::vector<PluginModule*> ModulePluginMgr::Listening() {
    std::lock_guard guard(m_lock);
    std::vector<PluginModule*> listening = m_ready;
    std::erase_if(listening, [](PluginModule* module) { return module->isGlobal; });
    return listening;
}

void ModulePluginMgr::SetSysConfigDoc(TiXmlDocument* sysconfig) {
    const TiXmlHandle modules = TiXmlHandle(sysconfig).FirstChildElement("SysConfig").FirstChildElement("Modules");
    for (TiXmlElement* module = modules.FirstChildElement("Module").ToElement(); module;
         module = module->NextSiblingElement("Module"))
        Find(module->Attribute("name"), false);
}

// The code of ended modules stays mapped: the data center and the thread pool end later and may still hold callbacks.
void ModulePluginMgr::UnloadAllModules() {
    while (true) {
        PluginModule* module;
        {
            std::lock_guard guard(m_lock);
            m_ending = true;
            if (m_ready.empty())
                return;
            module = m_ready.back();
            m_ready.pop_back();
        }
        module->End();
        module->state = PluginModule::Ended;
    }
}

}  // namespace

IModulePluginMgr* IModulePluginMgr::getInstance() {
    static ModulePluginMgr& instance = *new ModulePluginMgr;
    return &instance;
}
