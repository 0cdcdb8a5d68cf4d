#include "diagram/holder/DiagramFactory.h"

#include <set>

#include "diagram/foundation/DrawBase.h"
#include "diagram/holder/Services.h"
#include "platform/system/Files.h"
#include "platform/system/Module.h"
#include "platform/system/Paths.h"

CDiagramFactory& CDiagramFactory::Get() {
    static CDiagramFactory& factory = *new CDiagramFactory;
    return factory;
}

CDiagramFactory::DiagramModuleEntry& CDiagramFactory::FindModule(const CString& name) {
    const auto [place, isNew] = m_modules.try_emplace(name);
    DiagramModuleEntry& entry = place->second;
    const HMODULE module = isNew ? IModulePluginMgr::getInstance()->GetModuleHandle(name + ".dll") : nullptr;
    if (!module)
        return entry;
    entry.uninit = GetProcAddress<int()>(module, "UninitEntity");
    entry.getDiagram = GetProcAddress<IDrawBase*(const char*)>(module, "GetDiagramInstance");
    if (auto* init = GetProcAddress<int()>(module, "InitEntity"))
        init();
    return entry;
}

bool CDiagramFactory::IsInstalled(const CString& location) {
    const int dot = location.Find('.');
    const std::string module = location.Left(max(dot, 0)).Str() + ".dll";
    return dot > 0 && files::Exists(paths::BinFolder() + module);
}

IDrawBase* CDiagramFactory::CreateDiagram(CString location, BOOL shared, int* created) {
    const int dot = location.Find('.');
    const CString module = location.Left(max(dot, 0));
    const CString name = location.Mid(dot + 1);
    if (shared) {
        const auto known = m_shared.find(name);
        if (known != m_shared.end()) {
            ++m_holders[known->second];
            *created = 0;
            return known->second;
        }
    }
    const DiagramModuleEntry& entry = FindModule(module);
    IDrawBase* diagram = entry.getDiagram ? entry.getDiagram(name) : nullptr;
    if (!diagram) {
        theLog.Error("no diagram %s", location);
        return nullptr;
    }
    diagram->SetExclusive(!shared);
    if (shared)
        m_shared[name] = diagram;
    ++m_holders[diagram];
    *created = 1;
    return diagram;
}

int CDiagramFactory::ReleaseDiagram(IDrawBase* diagram) {
    if (!diagram)
        return 0;
    const auto held = m_holders.find(diagram);
    if (held == m_holders.end() || --held->second > 0)
        return 1;
    m_holders.erase(held);
    std::erase_if(m_shared, [&](const auto& known) { return known.second == diagram; });
    diagram->SetRegionNode(nullptr);
    diagram->Release();
    return 1;
}

std::vector<IDrawBase*> CDiagramFactory::CollectDiagrams() const {
    std::vector<IDrawBase*> all;
    for (const auto& [diagram, holders] : m_holders)
        all.push_back(diagram);
    return all;
}

void CDiagramFactory::Close() {
    // These three end when the plug-in manager says so: their windows may outlive the pages.
    static const std::set<CString> endLater{"Webpane", "Navrail", "Gridora"};
    for (const auto& [name, entry] : m_modules) {
        if (entry.uninit && !endLater.contains(name))
            entry.uninit();
    }
    m_modules.clear();
}
