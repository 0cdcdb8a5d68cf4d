#include "outside/hostora/PluginModule.h"

#include "platform/mfc/App.h"
#include "platform/system/Module.h"

template <class Function>
void PluginModule::Find(const char* entry, Function*& function) {
    function = GetProcAddress<Function>(record.module, entry);
    if (function)
        m_inside = std::bit_cast<const void*>(function);
}

bool PluginModule::Load() {
    FindEntries(LoadLibrary((name + ".dll").c_str()));
    return record.module != nullptr;
}

void PluginModule::FindEntries(HMODULE module) {
    record.module = module;
    if (!module)
        return;
    Find("InitEntity", InitEntity);
    Find("UninitEntity", UninitEntity);
    Find("GetServiceObject", GetServiceObject);
    Find("GetEntityInstance", record.GetEntityInstance);
    Find("OnFrameNotify", OnFrameNotify);
    Find("OnMenuMessage", OnMenuMessage);
    Find("DLLPreTranslateMsg", DLLPreTranslateMsg);
}

bool PluginModule::Start() {
    if (m_inside && !AfxStartModule(m_inside))
        return false;
    if (InitEntity)
        InitEntity();
    return true;
}

void PluginModule::End() {
    if (UninitEntity)
        UninitEntity();
    if (m_inside)
        AfxStopModule(m_inside);
}
