#pragma once

#include "diagram/foundation/DrawBaseParam.h"

class IDrawBase;

// One diagram of a region, as its page describes it.
struct CDiagramInfo {
    CString caption;
    CString location;              // "Candora.DiagramFenshi"
    BOOL maximised = FALSE;        // while it is shown it hides the region beside its own
    IDrawBase* diagram = nullptr;  // null: its module has no such diagram
    CDrawBaseParam params;
};
