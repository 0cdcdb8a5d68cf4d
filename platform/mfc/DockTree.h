#pragma once

#include <functional>
#include <memory>
#include <string>

#include "platform/mfc/Pane.h"

class CDockablePane;
class CPaneDivider;

// A place in the docking layout: a pane, the client area in the middle, or two places beside each other. Of two the one
// away from the middle keeps its size, the other one takes the rest.
struct DockNode {
    DockNode* parent = nullptr;
    CDockablePane* pane = nullptr;
    std::unique_ptr<DockNode> first, second;  // left and right, or upper and lower
    bool isSideBySide = false;
    bool isFirstSized = false;  // who keeps its size
    int size = 0;
    CRect rect;     // as arranged last
    CRect divider;  // between the two; empty: none
    CPaneDivider* bar = nullptr;

    bool IsSplit() const { return first != nullptr; }
    bool IsMiddle() const { return !pane && !first; }
};

// Where the panes of a frame stand. Knows no windows: whoever arranges it tells which panes are there to be seen.
class DockTree {
public:
    DockTree() : m_root(std::make_unique<DockNode>()) {}

    DockNode* Root() { return m_root.get(); }
    void SetRoot(std::unique_ptr<DockNode> root) { m_root = std::move(root); }  // with the middle in it
    DockNode* Find(const CDockablePane* pane) const;
    int* SizeOf(const CDockablePane* pane) const;  // null: it has the rest of its split, or all
    DockNode& Middle() const;
    DockNode& At(CPoint point) const;  // the pane or middle under a point of the last arrangement
    DockNode& InsideBars() const;      // all that is left between the outer panes that cannot be moved

    // Cuts a strip for the pane from one side (CBRS_ALIGN_...) of a place.
    void Insert(CDockablePane* pane, DockNode& place, DWORD side, int size);
    // The bars of splits that end are handed over first.
    void Remove(DockNode& leaf, const std::function<void(DockNode&)>& onSplitEnds);

    struct Rules {
        std::function<bool(const CDockablePane&)> isShown;
        std::function<bool(const CDockablePane&)> canBeResized;
        int dividerWidth;
    };
    void Arrange(const CRect& area, const Rules& rules);
    // All places from the outside in, after Arrange.
    void ForEach(const std::function<void(DockNode&)>& visit);

private:
    std::unique_ptr<DockNode>& Slot(DockNode& node);
    static bool HasShown(const DockNode& node, const Rules& rules);
    static bool CanResize(const DockNode& node, const Rules& rules);
    static void Place(DockNode& node, const CRect& area, const Rules& rules);

    std::unique_ptr<DockNode> m_root;
};
