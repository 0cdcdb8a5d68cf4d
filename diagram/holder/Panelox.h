#pragma once

#include "platform/Types.h"
#include "platform/text/CString.h"

namespace common {
struct CodeProperty;
}
class IDrawBase;

// Makes every diagram of the program by its location, "Candora.DiagramFenshi": service "Panelox.DiagramFactory".
class IDiagramFactory {
public:
    // A shared diagram is one for all who ask for its name. `created` tells whether it wants Create or UpdateParam; it
    // stays as it is when the answer is null.
    virtual IDrawBase* CreateDiagram(CString location, BOOL shared, int* created) = 0;
    // Once for each CreateDiagram; the last one releases the diagram. 0 for null.
    virtual int ReleaseDiagram(IDrawBase* diagram) = 0;

protected:
    ~IDiagramFactory() = default;
};

// A window with one diagram inside a window of another module.
class IDiagramLayer {
public:
    virtual void MoveLayer(const RECT* rect) = 0;
    virtual void SetStock(const common::CodeProperty* stock) = 0;
    virtual LRESULT SendCommand(WPARAM bag) = 0;  // a CLinkageParam*, which stays the caller's

protected:
    ~IDiagramLayer() = default;
};

// Service "Panelox.DiagramLayerFactory".
class IDiagramLayerFactory {
public:
    virtual IDiagramLayer* CreateLayer(HWND parent, const char* name) = 0;
    virtual BOOL ReleaseLayer(IDiagramLayer* layer) = 0;

protected:
    ~IDiagramLayerFactory() = default;
};
