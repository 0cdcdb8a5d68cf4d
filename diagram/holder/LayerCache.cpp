/*
 * Turns a view's name and a security into a page, building it from the layout documents once and
 * then handing out the kept one. Single diagrams take the same way through Load but are built for
 * each call.
 */
#include "diagram/holder/LayerCache.h"

#include "diagram/holder/DiagramLayer.h"
#include "diagram/holder/LayoutDocuments.h"

std::shared_ptr<CDiagramLayer> CLayerCache::GetLayer(const CString& view, const common::CodeID& code) {
    if (view.IsEmpty())
        return nullptr;
    // Both names share the page "Composition"; the view's name in the key still keeps their layers
    // apart.
    const bool isComposition = view == "multistock" || view == "multiperiod";
    const CString path = BuildLayoutPath(isComposition ? "Composition" : view, code);
    const auto known = m_layers.find({path, view});
    if (known != m_layers.end()) {
        // A kept layer has its diagrams bound again before it is handed out.
        known->second->RebindDiagrams();
        return known->second;
    }
    auto layer = Load(view, path);
    // A failure is not kept, so the next request tries again.
    if (layer)
        m_layers[{path, view}] = layer;
    return layer;
}

std::shared_ptr<CDiagramLayer> CLayerCache::GetSingleDiagramLayer(const CString& diagram) {
    return Load(diagram, "SingleDiagram/" + diagram);
}

std::shared_ptr<CDiagramLayer> CLayerCache::Load(const CString& name, const CString& path) {
    TiXmlDocument document;
    if (!BuildLayoutDocument(path, document))
        return nullptr;
    auto layer = std::make_shared<CDiagramLayer>(name, path);
    return layer->LoadLayout(m_view, document) ? layer : nullptr;
}
