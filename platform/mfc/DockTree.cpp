#include "platform/mfc/DockTree.h"

#include <utility>

#include "platform/mfc/DockablePane.h"

namespace {

constexpr int c_leastRest = 20;   // what a strip leaves of its neighbour when the frame gets small
constexpr int c_leastStrip = 50;  // of one that can be dragged: or its button would show nothing

template <class Visit>
void Walk(DockNode& node, const Visit& visit) {
    visit(node);
    if (node.IsSplit()) {
        Walk(*node.first, visit);
        Walk(*node.second, visit);
    }
}

}  // namespace

DockNode* DockTree::Find(const CDockablePane* pane) const {
    DockNode* found = nullptr;
    Walk(*m_root, [&](DockNode& node) {
        if (node.pane == pane && pane)
            found = &node;
    });
    return found;
}

int* DockTree::SizeOf(const CDockablePane* pane) const {
    const DockNode* leaf = Find(pane);
    DockNode* split = leaf ? leaf->parent : nullptr;
    return split && (split->isFirstSized ? split->first : split->second).get() == leaf ? &split->size : nullptr;
}

DockNode& DockTree::Middle() const {
    DockNode* found = nullptr;
    Walk(*m_root, [&](DockNode& node) {
        if (node.IsMiddle())
            found = &node;
    });
    return *found;
}

DockNode& DockTree::At(CPoint point) const {
    DockNode* found = &Middle();
    Walk(*m_root, [&](DockNode& node) {
        if (!node.IsSplit() && node.rect.PtInRect(point))
            found = &node;
    });
    return *found;
}

static bool HasBarsOnly(const DockNode& node) {
    if (node.IsSplit())
        return HasBarsOnly(*node.first) && HasBarsOnly(*node.second);
    return node.pane && !node.pane->CanFloat();
}

DockNode& DockTree::InsideBars() const {
    DockNode* inside = m_root.get();
    while (inside->IsSplit()) {
        const bool isFirst = HasBarsOnly(*inside->first);
        if (!isFirst && !HasBarsOnly(*inside->second))
            break;
        inside = (isFirst ? inside->second : inside->first).get();
    }
    return *inside;
}

std::unique_ptr<DockNode>& DockTree::Slot(DockNode& node) {
    if (!node.parent)
        return m_root;
    return node.parent->first.get() == &node ? node.parent->first : node.parent->second;
}

void DockTree::Insert(CDockablePane* pane, DockNode& place, DWORD side, int size) {
    auto leaf = std::make_unique<DockNode>();
    leaf->pane = pane;
    auto split = std::make_unique<DockNode>();
    split->parent = place.parent;
    split->isSideBySide = side == CBRS_ALIGN_LEFT || side == CBRS_ALIGN_RIGHT;
    split->isFirstSized = side == CBRS_ALIGN_LEFT || side == CBRS_ALIGN_TOP;
    split->size = size;

    std::unique_ptr<DockNode>& slot = Slot(place);
    std::unique_ptr<DockNode> rest = std::move(slot);
    leaf->parent = rest->parent = split.get();
    split->first = split->isFirstSized ? std::move(leaf) : std::move(rest);
    split->second = split->isFirstSized ? std::move(rest) : std::move(leaf);
    slot = std::move(split);
}

void DockTree::Remove(DockNode& leaf, const std::function<void(DockNode&)>& onSplitEnds) {
    DockNode& split = *leaf.parent;  // never null: the middle is always there too
    onSplitEnds(split);
    std::unique_ptr<DockNode> rest = std::move(split.first.get() == &leaf ? split.second : split.first);
    rest->parent = split.parent;
    Slot(split) = std::move(rest);
}

// --- Arranging -------------------------------------------------------------------------------------------------------

bool DockTree::HasShown(const DockNode& node, const Rules& rules) {
    if (node.IsSplit())
        return HasShown(*node.first, rules) || HasShown(*node.second, rules);
    return node.IsMiddle() || rules.isShown(*node.pane);
}

bool DockTree::CanResize(const DockNode& node, const Rules& rules) {
    if (node.IsSplit())
        return CanResize(*node.first, rules) || CanResize(*node.second, rules);
    return node.IsMiddle() || rules.canBeResized(*node.pane);
}

void DockTree::Place(DockNode& node, const CRect& area, const Rules& rules) {
    node.rect = area;
    node.divider.SetRectEmpty();
    if (!node.IsSplit())
        return;
    const bool hasFirst = HasShown(*node.first, rules);
    if (!hasFirst || !HasShown(*node.second, rules)) {
        Place(*node.first, hasFirst ? area : CRect(), rules);
        Place(*node.second, hasFirst ? CRect() : area, rules);
        return;
    }

    const DockNode& sized = node.isFirstSized ? *node.first : *node.second;
    const int width = CanResize(sized, rules) ? rules.dividerWidth : 0;
    const int length = node.isSideBySide ? area.Width() : area.Height();
    const int wanted = width > 0 ? max(node.size, c_leastStrip) : node.size;
    const int strip = max(0, min(wanted, length - width - c_leastRest));
    const int cut = node.isFirstSized ? strip : max(0, length - width - strip);

    CRect first = area, second = area;
    node.divider = area;
    if (node.isSideBySide) {
        first.right = node.divider.left = area.left + cut;
        second.left = node.divider.right = min<int>(first.right + width, area.right);
    } else {
        first.bottom = node.divider.top = area.top + cut;
        second.top = node.divider.bottom = min<int>(first.bottom + width, area.bottom);
    }
    Place(*node.first, first, rules);
    Place(*node.second, second, rules);
}

void DockTree::Arrange(const CRect& area, const Rules& rules) {
    Place(*m_root, area, rules);
}

void DockTree::ForEach(const std::function<void(DockNode&)>& visit) {
    Walk(*m_root, visit);
}
