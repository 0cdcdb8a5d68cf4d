// Where the parts of a region stand, and its separator: how it looks and what the mouse does with it.
#include <algorithm>
#include <cstdio>

#include "config/Color.h"
#include "diagram/foundation/DragLoop.h"
#include "diagram/foundation/DrawGraph.h"
#include "diagram/foundation/SkinPicture.h"
#include "diagram/holder/DiagramLayer.h"
#include "diagram/holder/DiagramViewBase.h"
#include "diagram/holder/RegionNode.h"
#include "platform/system/UserStore.h"

void CRegionNode::LayoutNode(const CRect& rect) {
    // A rectangle turned inside out becomes an empty one: left 300 and right 280 give right 300.
    // The children then never get a negative extent.
    SetNodeRect(CRect(rect.left, rect.top, max(rect.left, rect.right), max(rect.top, rect.bottom)));
    UpdateClickHide();
    if (IsDivided())
        LayoutChildren();
}

// Stores the region's rectangle and cuts the strip of tabs off it; what is left goes to the
// diagrams. With tabs 24 high at the top of a region from 0 to 400, the strip takes 0 to 24 and
// the content 24 to 400.
void CRegionNode::SetNodeRect(const CRect& rect) {
    {
        // Held for the assignment alone, so no lock is held while tabs and diagrams are called
        // below.
        std::lock_guard guard(m_rectLock);
        m_rect = rect;
    }
    CRect content = rect;
    CRect strip;
    if (HasTabs() && !rect.IsRectEmpty()) {
        const int thickness = m_tabs.GetRegionSize();
        strip = rect;
        // The side is in the low four bits of the style; the other bits are masked out.
        switch (m_tabs.GetStyle() & 15) {
            case TAB_TOP:
                strip.bottom = content.top = rect.top + thickness;
                break;
            case TAB_BOTTOM:
                strip.top = content.bottom = rect.bottom - thickness;
                break;
            case TAB_LEFT:
                strip.right = content.left = rect.left + thickness;
                break;
            case TAB_RIGHT:
                strip.left = content.right = rect.right - thickness;
                break;
        }
    }
    // Without tabs, or in an empty region, the strip is empty, so HitTest finds no tab there.
    m_tabs.SetRect(strip);
    m_tabs.ReCalTabItemSize();
    for (const auto& info : m_diagrams) {
        // While one diagram is maximised the others keep their old rectangle.
        if (info->diagram && (!m_maximised || m_maximised == info.get()))
            info->diagram->SetRect(content);
    }
    FollowFolding();
}

// Divides the region into first child, separator and second child, without gaps, and lays both
// out, which goes on down the tree.
void CRegionNode::LayoutChildren() {
    const int total = IsStacked() ? m_rect.Height() : m_rect.Width();
    // In a region smaller than its bar the bar gets what there is.
    const int bar = min(BarThickness(), total);
    // A collapsed side keeps its bar only if it has an arrow, because a click on that arrow opens
    // the side again.
    const int collapsedBar = HasArrow() ? bar : 0;
    int first;
    int separator;
    if (m_first->m_maximised || m_collapsed == SideOf(true)) {
        separator = collapsedBar;
        // The first child gets all but the bar and the outer region that stays open. With 1000 in
        // total, a bar of 8 and 200 kept open it is 792 wide, and the second child stands from 800
        // to 1000.
        first = max(total - separator - OuterRegionKeptOpen(), 0);
    } else if (m_second->m_maximised || m_collapsed == SideOf(false)) {
        separator = collapsedBar;
        first = 0;
    } else {
        separator = bar;
        first = DivideExtent(total, m_first->m_size, m_second->m_size);
        const auto [least, most] = SeparatorLimits(total, bar);  // it may come from a larger screen
        // Only the child with a size of its own gives way: a sized first child is cut down so the
        // second keeps its minimum; otherwise the second is the sized one, and the first gets at
        // least its own minimum.
        first = m_first->m_size.size != 0 ? min(first, most) : max(first, least);
    }
    const int second = min(first + separator, total);

    const auto stretch = [this](int from, int to) {
        return IsStacked() ? CRect(m_rect.left, m_rect.top + from, m_rect.right, m_rect.top + to)
                           : CRect(m_rect.left + from, m_rect.top, m_rect.left + to, m_rect.bottom);
    };
    m_separator = stretch(first, second);
    m_first->LayoutNode(stretch(0, first));
    m_second->LayoutNode(stretch(second, total));
}

// Of both regions something stays: 15 %, or what the page gives them if that is less.
std::pair<int, int> CRegionNode::SeparatorLimits(int total, int thickness) const {
    const int margin = max(static_cast<int>(0.15 * total), 1);
    const int given = DivideExtent(total, m_first->m_given, m_second->m_given);
    // The first number is the least and the second the greatest start of the bar. With 1000 in
    // total, a bar of 8 and 500 given, the margin is 150 and the limits are 150 and 842. If the
    // page gives the first child just 100, the lower limit drops to 100.
    return {min(margin, given), max(total - margin - thickness, given)};
}

bool CRegionNode::IsFoldedAway() const {
    const CRegionNode* inner = nullptr;
    // Climbs to the root, because a region is hidden as soon as one ancestor has collapsed the
    // side it lies in. `inner` trails one level behind and tells through which child of `side` the
    // climb came.
    for (const CRegionNode* side = this; side->m_parent; inner = side, side = side->m_parent) {
        const CRegionNode& around = *side->m_parent;
        const bool isSecond = side == around.m_second.get();
        if (!around.IsDivided() || around.m_collapsed != around.SideOf(isSecond))
            continue;
        // The exception is the outer region kept open: it is the second child of a collapsed
        // second side. The climb then goes on, since an ancestor further up may still hide it.
        if (!isSecond || inner != side->m_second.get() || around.OuterRegionKeptOpen() == 0)
            return true;
    }
    return false;
}

// Gives the letters that m_collapsed and m_barKind use, so that a side can be compared with them;
// 'N' in m_collapsed stands for nothing collapsed.
char CRegionNode::SideOf(bool second) const {
    return IsStacked() ? (second ? 'B' : 'T') : (second ? 'R' : 'L');
}

// Beside a chart the outermost region at the right stays open when all between is collapsed.
int CRegionNode::OuterRegionKeptOpen() const {
    const CRegionNode* outermost = m_second->m_second.get();
    // LayoutChildren and IsFoldedAway both ask here, so that what is laid out and what counts as
    // visible agree.
    if (!m_layer->IsChartPage() || IsStacked() || !HasArrow() || !outermost || outermost->m_location != 'R')
        return 0;
    return static_cast<int>(outermost->m_size.size);
}

std::shared_ptr<CxImage> CRegionNode::BarPicture() const {
    // Gives names such as "horBackground.png" for a bar with an arrow and "verSeparator.png" for a
    // plain one.
    CString name = IsStacked() ? "Diagram\\Separator\\hor" : "Diagram\\Separator\\ver";
    name += HasArrow() ? "Background.png" : "Separator.png";
    return GetSkinPicture(name);
}

int CRegionNode::BarThickness() const {
    if (m_barKind == 'X')
        return 0;
    // The picture sets the thickness, so a different skin also changes the layout.
    return IsStacked() ? BarPicture()->GetHeight() : BarPicture()->GetWidth();
}

void CRegionNode::DrawSeparator(CDC* dc) {
    if (!IsDivided() || m_separator.IsRectEmpty())
        return;
    CRect rect = m_separator;
    CDrawGraph::DrawExtrudeBitmap(dc, BarPicture().get(), rect, CRect(0, 0, 0, 0));
    // Kinds other than T, B and L also give "Right", but the value is used only for a bar with an
    // arrow.
    const char* direction = m_barKind == 'T' ? "Up" : m_barKind == 'B' ? "Down" : m_barKind == 'L' ? "Left" : "Right";
    if (!HasArrow())
        return;
    const auto arrow = GetSkinPicture(CString("Diagram\\Separator\\arrow") + direction + ".png");
    arrow->Draw(*dc, m_separator.left + (m_separator.Width() - arrow->GetWidth()) / 2,
                m_separator.top + (m_separator.Height() - arrow->GetHeight()) / 2);
}

CRegionNode::Part CRegionNode::HitTest(CPoint point) const {
    // A region that is not split answers for its tabs and content. A split one answers for its
    // separator alone, as the rest of its area belongs to its children.
    if (!IsSplit())
        return m_tabs.GetRect().PtInRect(point) ? PART_TABS : m_rect.PtInRect(point) ? PART_CONTENT : PART_NONE;
    // A fixed bar without an arrow can be neither moved nor clicked, so the mouse passes over it.
    if (!IsDivided() || (m_fixed && !HasArrow()) || !m_separator.PtInRect(point))
        return PART_NONE;
    return IsStacked() ? PART_HORIZONTAL_BAR : PART_VERTICAL_BAR;
}

void CRegionNode::SetBarCursor() const {
    ::SetCursor(::LoadCursor(nullptr, HasArrow() ? IDC_HAND : IsStacked() ? IDC_SIZENS : IDC_SIZEWE));
}

BOOL CRegionNode::HandleMouseMove(UINT flags, CPoint point) {
    if (HitTest(point) == PART_NONE)
        return FALSE;
    if (IsSplit()) {
        SetBarCursor();
        return TRUE;
    }
    ::SetCursor(::LoadCursor(nullptr, IDC_ARROW));
    if (IDrawBase* diagram = ActiveDiagram())
        diagram->MouseMove(flags, point, nullptr);
    return TRUE;
}

BOOL CRegionNode::HandleButtonDown(UINT flags, CPoint point) {
    const Part part = HitTest(point);
    // Fetched before the drag, because the handle is needed afterwards to learn whether this
    // region still exists.
    const HWND window = m_layer->GetWindow();
    if (part == PART_TABS) {
        m_tabs.OnLButtonDown(flags, point);
        ::InvalidateRect(window, nullptr, TRUE);
        // Tabs and content give FALSE although they were served; TRUE is for a press on the
        // separator.
        return FALSE;
    }
    if (part == PART_CONTENT) {
        if (IDrawBase* diagram = ActiveDiagram())
            diagram->MouseDown(flags, point, nullptr);
        return FALSE;
    }
    if (part == PART_NONE)
        return FALSE;

    SetBarCursor();
    // A fixed bar or one with a collapsed side does not follow the mouse. Its offset stays 0, so
    // releasing the button counts as a click.
    const bool canMove = !m_fixed && m_collapsed == 'N';
    int offset = 0;
    const DragEnd end = RunDrag(window, point, [&](CPoint at) {
        if (!canMove)
            return;
        offset = IsStacked() ? at.y - point.y : at.x - point.x;
        CRect line = m_separator;
        line.OffsetRect(IsStacked() ? CPoint(0, offset) : CPoint(offset, 0));
        // During the drag just a line moves; the regions keep their places until the button is
        // released.
        if (IsStacked())
            View()->ShowDragLine({line.left, line.bottom}, {line.right, line.bottom});
        else
            View()->ShowDragLine({line.left, line.top}, {line.left, line.bottom});
    });
    // The window can be destroyed while RunDrag runs, so no member may be touched before this
    // test.
    if (!::IsWindow(window))
        return TRUE;  // the page went with its window
    View()->HideDragLine();
    // A drop away from the start resizes; one without offset, even after moving there and back, is
    // a click for the arrow. A drag that ends otherwise changes nothing.
    if (end == DragEnd::dropped && offset != 0)
        Resize(offset);
    else if (end == DragEnd::dropped)
        ToggleCollapsed();
    return TRUE;
}

void CRegionNode::Resize(int offset) {
    const int total = IsStacked() ? m_rect.Height() : m_rect.Width();
    const int thickness = IsStacked() ? m_separator.Height() : m_separator.Width();
    const int before = IsStacked() ? m_separator.top - m_rect.top : m_separator.left - m_rect.left;
    const auto [least, most] = SeparatorLimits(total, thickness);
    // The limits are widened to take in the present position, so a bar that already stands outside
    // them does not jump. With limits 150 and 842, a bar at 400 moved by -300 stops at 150, but a
    // bar at 100 moved by -50 stays at 100.
    const int first = max(min(before + offset, max(most, before)), min(least, before));
    // Keeps the kind of size: a value between 0 and 1 is a share, others are pixels. For 450
    // pixels out of 1000, a size of 0.3 becomes 0.45 and a size of 300 becomes 450.
    const auto keep = [total](double& size, int pixels) {
        size = size > 0 && size < 1 ? static_cast<double>(pixels) / total : pixels;
    };
    // Size 0 marks a child without a size of its own. It must stay 0, so only the sized child is
    // rewritten.
    if (m_first->m_size.size != 0)
        keep(m_first->m_size.size, first);
    else
        keep(m_second->m_size.size, total - first);

    char sizes[64];
    // Seventeen digits bring a double back exactly when RestoreAsLeft reads it. Two such numbers,
    // the space and the end fit into 64 characters.
    std::snprintf(sizes, sizeof sizes, "%.17g %.17g", m_first->m_size.size, m_second->m_size.size);
    userstore::SetString("Velmora\\Separators", SizeKey().Str(), sizes);
}

CString CRegionNode::SizeKey() const {
    // The key is the page's path followed by the way down the tree: the second child of the first
    // child of a page gets the path and "/1/2". If a page's regions are rearranged, stored values
    // meet other regions, which is why the readers below check them.
    return m_parent ? m_parent->SizeKey() + "/" + (this == m_parent->m_first.get() ? "1" : "2") : m_layer->GetPath();
}

void CRegionNode::StoreActiveTab() const {
    userstore::SetString("Velmora\\Tabs", SizeKey().Str(), std::to_string(m_active));
}

void CRegionNode::RestoreActiveTab() {
    const std::string stored = HasTabs() ? userstore::GetString("Velmora\\Tabs", SizeKey().Str()) : "";
    int active = 0;
    // Text that is no number, or an index beyond the tabs that the page has now, leaves the active
    // tab as it is.
    if (std::sscanf(stored.c_str(), "%d", &active) != 1 || active < 0 || active >= std::ssize(m_diagrams))
        return;
    m_active = active;
    m_tabs.SetActiveIndex(active);
    // Index, tab strip and maximised diagram have to change together, or the layout would size a
    // diagram other than the one whose tab is active.
    m_maximised = m_diagrams[active]->maximised ? m_diagrams[active].get() : nullptr;
}

void CRegionNode::RestoreAsLeft() {
    if (!IsSplit())
        return RestoreActiveTab();
    const std::string sizes = userstore::GetString("Velmora\\Separators", SizeKey().Str());
    double first, second;
    // Both sizes are taken or neither, so half a record cannot mix with the page's own sizes.
    // Values too large for the present window are cut in LayoutChildren.
    if (std::sscanf(sizes.c_str(), "%lf %lf", &first, &second) == 2 && first >= 0 && second >= 0) {
        m_first->m_size.size = first;
        m_second->m_size.size = second;
    }
    m_first->RestoreAsLeft();
    m_second->RestoreAsLeft();
}

// A click turns the arrow and collapses the side that it pointed to, or opens it again.
void CRegionNode::ToggleCollapsed() {
    if (!HasArrow())
        return;
    const bool isVertical = m_barKind == 'T' || m_barKind == 'B';
    const char near = isVertical ? 'T' : 'L';
    // The opposite direction: L and R change places, and so do T and B.
    const char turned = m_barKind == near ? (isVertical ? 'B' : 'R') : near;
    // With the arrow at 'L' and nothing collapsed, a click collapses 'L' and turns the arrow to
    // 'R'. The next click finds the turned direction 'L' equal to the collapsed side, opens it and
    // turns the arrow back to 'L'.
    if (m_collapsed == 'N')
        m_collapsed = m_barKind;
    else if (m_collapsed == turned)
        m_collapsed = 'N';
    m_barKind = turned;
    // Stored last, when both the collapsed side and the arrow have their new values.
    StoreCollapsed();
}
