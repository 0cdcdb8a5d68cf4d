/*
 * Declares the node that owns one diagram window and the factory that owns the nodes. Other
 * modules see both through the interfaces of Panelox.h.
 */
#pragma once

#include <map>
#include <memory>

#include "app/QXParam.h"
#include "diagram/holder/Panelox.h"

class CDlgPanelox;

class CDiagramLayerNode : public IDiagramLayer {
public:
    CDiagramLayerNode(HWND parent, const char* name);
    /* Defined where CDlgPanelox is complete, which the unique_ptr needs to delete it. */
    ~CDiagramLayerNode();

    void MoveLayer(const RECT* rect) override;
    void SetStock(const common::CodeProperty* stock) override;
    LRESULT SendCommand(WPARAM bag) override;

private:
    bool HasWindow() const;

    /* Declared before m_window and so destroyed after it, because Init receives its address. */
    CQXParam m_params;
    std::unique_ptr<CDlgPanelox> m_window;
};

class CDiagramLayerFactory : public IDiagramLayerFactory {
public:
    static CDiagramLayerFactory& Get();

    IDiagramLayer* CreateLayer(HWND parent, const char* name) override;
    BOOL ReleaseLayer(IDiagramLayer* layer) override;
    void Close() { m_layers.clear(); }

private:
    std::map<IDiagramLayer*, std::unique_ptr<CDiagramLayerNode>> m_layers;
};
