#pragma once

#include <map>
#include <vector>

#include "diagram/holder/Panelox.h"

class CDiagramFactory : public IDiagramFactory {
public:
    static CDiagramFactory& Get();

    IDrawBase* CreateDiagram(CString location, BOOL shared, int* created) override;
    int ReleaseDiagram(IDrawBase* diagram) override;

    static bool IsInstalled(const CString& location);  // its module; loads nothing

    std::vector<IDrawBase*> CollectDiagrams() const;
    bool Holds(IDrawBase* diagram) const { return m_holders.contains(diagram); }
    void Close();  // ends the diagram modules

private:
    struct DiagramModuleEntry {
        int (*uninit)() = nullptr;
        IDrawBase* (*getDiagram)(const char* name) = nullptr;
    };

    DiagramModuleEntry& FindModule(const CString& name);

    std::map<CString, DiagramModuleEntry> m_modules;  // also those that do not exist: they are asked for once
    std::map<CString, IDrawBase*> m_shared;           // by diagram name alone
    std::map<IDrawBase*, int> m_holders;              // a module may hand out one object many times
};
