/*
 * Holds a layout as a binary tree of cells, creates its windows and finds or notifies them. Walk
 * carries these tasks: it visits a cell before its two halves and stops when a visitor returns
 * false. CreateWindows depends on that order, because splitting a cell gives its halves the panels
 * they need when the walk reaches them.
 */
#include "app/LayoutContext.h"

#include <algorithm>

#include "app/LayoutView.h"
#include "app/ValtriView.h"
#include "app/WindowNotice.h"

// --- The parts -------------------------------------------------------------------------------------------------------

void CNodeWndDescription::SetWindow(IBizWindow* window) {
    m_window = window;
    m_hwnd = window ? window->GetHwnd() : nullptr;
}

IBizWindow* CNodeWndDescription::GetWindow() const {
    // The handle tells whether the window still exists, so m_window is not handed out after its
    // window was destroyed.
    return IsWindow(m_hwnd) ? m_window : nullptr;
}

HWND CNodeWndDescription::GetHwnd() const {
    return IsWindow(m_hwnd) ? m_hwnd : nullptr;
}

CLayoutNode::Split CLayoutNode::GetSplitDirection() const {
    // The side of the first cell alone decides: T or B stacks the two, L or R puts them side by
    // side.
    if (!first || !second)
        return NoSplit;
    switch (first->side) {
        case 'T':
        case 't':
        case 'B':
        case 'b':
            return Stacked;
        case 'R':
        case 'r':
        case 'L':
        case 'l':
            return SideBySide;
        default:
            return NoSplit;
    }
}

// --- The tree --------------------------------------------------------------------------------------------------------

bool CLayoutContext::Walk(CLayoutNode& node, const Visit& visit) {
    return visit(node) && (!node.first || Walk(*node.first, visit)) && (!node.second || Walk(*node.second, visit));
}

bool CLayoutContext::CreateWindows(CLayoutView* rootView) {
    m_root.panel = rootView;
    return Walk([this](CLayoutNode& node) { return CreateCell(node); });
}

bool CLayoutContext::CreateCell(CLayoutNode& node) {
    // The split comes first, as it sets the panels of both halves. A false result here ends the
    // whole walk and becomes the result of CreateWindows.
    if (!node.IsLeaf() && !node.panel->Split(node))
        return false;
    if (!node.panel->BuildCell())
        return false;
    ChooseFocus(node);
    return true;
}

void CLayoutContext::ChooseFocus(const CLayoutNode& node) {
    for (const auto& window : node.windows) {
        const bool wanted = m_focusName.IsEmpty() || window->caption == m_focusName;
        // The first existing window wins, or the first with the wanted caption if the layout names
        // one. A child layout has no IBizWindow and is passed over.
        if (!m_focus && wanted && window->GetWindow())
            m_focus = window.get();
    }
}

void CLayoutContext::FocusWindow() const {
    if (m_focus && m_focus->GetHwnd())
        SendMessage(m_focus->GetHwnd(), WM_LAYOUT_NOTIFY, NOTICE_FOCUS, 0);
}

void CLayoutContext::Broadcast(WPARAM wParam, LPARAM lParam, bool post) const {
    Walk([&](CLayoutNode& node) {
        const size_t shown = node.panel ? static_cast<size_t>(node.panel->GetActiveTab()) : 0;
        for (size_t i = 0; i < node.windows.size(); i++) {
            const HWND window = node.windows[i]->GetHwnd();
            // NOTICE_ACTIVE ignores the caller's lParam. With tab 1 shown out of three, the
            // windows get 0, 1 and 0.
            const LPARAM value = wParam == NOTICE_ACTIVE ? i == shown : lParam;
            if (window && post)
                PostMessage(window, WM_LAYOUT_NOTIFY, wParam, value);
            else if (window)
                SendMessage(window, WM_LAYOUT_NOTIFY, wParam, value);
        }
        return true;
    });
}

CLayoutNode* CLayoutContext::FindNodeByPanel(const CLayoutView* view) {
    CLayoutNode* found = nullptr;
    Walk([&](CLayoutNode& node) {
        if (node.panel == view)
            found = &node;
        return !found;
    });
    return found;
}

bool CLayoutContext::ContainsWindow(const IBizWindow* window) const {
    // Walk returns false when a visitor stopped it, which here means that the window was found.
    return window && !Walk([&](CLayoutNode& node) {
               return std::ranges::none_of(node.windows,
                                           [&](const auto& entry) { return entry->GetWindow() == window; });
           });
}

ILayoutWindow* CLayoutContext::FindLayoutWindow(const CString& caption) const {
    if (caption.IsEmpty())
        return m_owner;
    ILayoutWindow* found = nullptr;
    Walk([&](CLayoutNode& node) {
        const auto window = std::ranges::find(node.windows, caption, [](const auto& entry) { return entry->caption; });
        if (window == node.windows.end())
            return true;
        found = (*window)->childLayout;
        return false;
    });
    return found;
}

bool CLayoutContext::IsHollow() const {
    bool expectsWindows = false;
    const bool noneExists = Walk([&](CLayoutNode& node) {
        expectsWindows |= !node.windows.empty();
        // One living window or child layout ends the walk, and the layout is not hollow. A layout
        // that lists no windows is not hollow either.
        return std::ranges::none_of(node.windows,
                                    [](const auto& entry) { return entry->GetHwnd() || entry->childLayout; });
    });
    return expectsWindows && noneExists;
}
