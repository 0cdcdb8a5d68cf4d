#include "app/ObjectManager.h"

#include <cstring>

#include "app/MainFrame.h"
#include "outside/hostora/ModulePluginMgr.h"
#include "outside/sharedon/PerformanceTesting.h"

CObjectManager& CObjectManager::Get() {
    static CObjectManager& manager = *new CObjectManager;
    return manager;
}

void* CObjectManager::Find(const char* name, void* parameter) {
    if (!name)
        return nullptr;
    CPerformanceTesting measured(name);
    if (strcmp(name, "IMainWnd") == 0)
        return static_cast<IMainWnd*>(CMainFrame::Get());
    const auto found = m_objects.find(name);
    if (found != m_objects.end())
        return found->second.get();
    return IModulePluginMgr::getInstance()->GetServiceObject(name, parameter);
}

void CObjectManager::Add(const char* name, std::unique_ptr<CObject> object) {
    m_objects[name] = std::move(object);
}

void CObjectManager::Clear() {
    m_objects.clear();
}

void* QxwGetObject(const char* name, void* parameter) {
    return CObjectManager::Get().Find(name, parameter);
}

HMODULE QxwGetModuleHandle(const char* file) {
    return IModulePluginMgr::getInstance()->GetModuleHandle(file);
}
