#pragma once

#include "platform/Types.h"

namespace common {
struct CodeProperty;
}
class IDrawBase;

// Which diagrams the pages hold. Only these are asked for data; after the main frame is gone nobody is.
BOOL RegisterDiagram(IDrawBase* diagram);  // once for each region that holds it; FALSE: it was known already
void UnregisterDiagram(IDrawBase* diagram);
BOOL RequestDiagramData(IDrawBase* diagram, const common::CodeProperty* stock, BOOL force);
void ClearDiagramRegistry();
