/*
 * Puts a window with one diagram inside a window of another module. CreateLayer builds a node,
 * which makes a CDlgPanelox under the given parent and passes it the name in its parameters. The
 * caller gets a bare pointer while the factory's map keeps ownership until ReleaseLayer or Close.
 * Without a living window the node's calls do nothing.
 */
#include "diagram/holder/LayerFactory.h"

#include "diagram/holder/DiagramViewBase.h"
#include "diagram/holder/DlgPanelox.h"
#include "diagram/holder/Services.h"

CDiagramLayerNode::CDiagramLayerNode(HWND parent, const char* name) {
    m_params.SetString("LayoutName", name);
    m_params.SetString("ViewClassName", "DiagramSingleView");
    CWnd* parentWindow = CWnd::FromHandle(parent);
    // The 0 turns off self-deletion, since the unique_ptr deletes the object.
    m_window = std::make_unique<CDlgPanelox>(parentWindow, 0);
    // The node exists even after a failure; HasWindow then stays false.
    if (!m_window->Create(parentWindow))
        return;
    m_window->ShowWindow(SW_SHOW);
    m_window->Init(MainWnd(), nullptr, &m_params);
}

CDiagramLayerNode::~CDiagramLayerNode() {
    if (HasWindow())
        m_window->DestroyWindow();
}

// The parent may have ended it.
bool CDiagramLayerNode::HasWindow() const {
    return ::IsWindow(m_window->GetSafeHwnd());
}

void CDiagramLayerNode::MoveLayer(const RECT* rect) {
    if (HasWindow())
        m_window->MoveWindow(rect);
}

void CDiagramLayerNode::SetStock(const common::CodeProperty* stock) {
    CDiagramViewBase* view = HasWindow() ? m_window->GetView() : nullptr;
    if (!view || !stock)
        return;
    view->LoadStockList(*stock, TRUE);
    view->RequestStockData(*stock, TRUE);
}

LRESULT CDiagramLayerNode::SendCommand(WPARAM bag) {
    return HasWindow() ? m_window->SendMessage(WM_LINKAGE_NOTIFY, bag, 0) : 0;
}

CDiagramLayerFactory& CDiagramLayerFactory::Get() {
    // Never deleted, so no destructor runs at program exit; Close empties the map earlier instead.
    static CDiagramLayerFactory& factory = *new CDiagramLayerFactory;
    return factory;
}

IDiagramLayer* CDiagramLayerFactory::CreateLayer(HWND parent, const char* name) {
    auto layer = std::make_unique<CDiagramLayerNode>(parent, name);
    IDiagramLayer* handle = layer.get();
    m_layers[handle] = std::move(layer);
    return handle;
}

BOOL CDiagramLayerFactory::ReleaseLayer(IDiagramLayer* layer) {
    // The pointer is a key and is not followed, so null or an unknown one gives FALSE.
    return m_layers.erase(layer) > 0;
}
