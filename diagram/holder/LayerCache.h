#pragma once

#include <map>
#include <memory>
#include <utility>

#include "common/CodeID.h"
#include "platform/text/CString.h"

class CDiagramLayer;
class CDiagramViewBase;

// The pages that a view has shown: going back to one does not build it again.
class CLayerCache {
public:
    explicit CLayerCache(CDiagramViewBase* view) : m_view(view) {}

    // Null when there is no such page or one of its diagrams cannot start.
    std::shared_ptr<CDiagramLayer> GetLayer(const CString& view, const common::CodeID& code);
    std::shared_ptr<CDiagramLayer> GetSingleDiagramLayer(const CString& diagram);  // not kept
    void Clear() { m_layers.clear(); }

private:
    std::shared_ptr<CDiagramLayer> Load(const CString& name, const CString& path);

    CDiagramViewBase* m_view;
    std::map<std::pair<CString, CString>, std::shared_ptr<CDiagramLayer>> m_layers;  // by path and view name
};
