#include "diagram/holder/DiagramRegistry.h"

#include <map>

#include "diagram/foundation/DrawBase.h"
#include "diagram/holder/RequestCollector.h"

namespace {

std::map<IDrawBase*, int>& Regions() {
    static std::map<IDrawBase*, int>& regions = *new std::map<IDrawBase*, int>;
    return regions;
}

}  // namespace

BOOL RegisterDiagram(IDrawBase* diagram) {
    return ++Regions()[diagram] == 1;
}

void UnregisterDiagram(IDrawBase* diagram) {
    const auto known = Regions().find(diagram);
    if (known != Regions().end() && --known->second == 0)
        Regions().erase(known);
}

BOOL RequestDiagramData(IDrawBase* diagram, const common::CodeProperty* stock, BOOL force) {
    if (!diagram || !Regions().contains(diagram))
        return FALSE;
    const BOOL reallyForce = force || !diagram->IsDataRequested();
    CRequestCollector collector;
    diagram->GetRequestData(&collector, stock, reallyForce);
    if (reallyForce && !diagram->IsDataRequested())
        diagram->SetDataRequested(TRUE);
    return TRUE;
}

void ClearDiagramRegistry() {
    Regions().clear();
}
