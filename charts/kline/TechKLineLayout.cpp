/*
 * Turns a chart's dividing lines into pane rectangles, and rectangles back into lines. Each line
 * is kept as a share of the height with bare pointers to the panes on either side; the panes come
 * from the pane set, so one that goes away must leave the lines as well. SetArea and LayoutPanes
 * go from shares to pixels, while MovePane shifts pixels first and then has Rebuild derive the
 * lines. While the main pane stands alone, the lines are kept but neither rebuilt nor offered to
 * the mouse.
 */
#include "charts/kline/TechKLineLayout.h"

#include <algorithm>

#include "charts/kline/PaneSet.h"
#include "diagram/foundation/DragLoop.h"
#include "platform/user/User.h"

// Goes in before the first line with a larger ratio, which keeps the list in order from the top;
// PlacePane relies on that. The reference outlives later insertions, as a std::list does not move
// its elements.
CTechKLineSplitter& CTechKLineLayout::AddSplitter(float ratio) {
    const auto after = std::find_if(m_splitters.begin(), m_splitters.end(),
                                    [ratio](const CTechKLineSplitter& splitter) { return splitter.m_fRatio > ratio; });
    return *m_splitters.emplace(after, ratio, m_rcArea.top, m_rcArea.Height());
}

bool CTechKLineLayout::SetArea(const CRect& area) {
    if (area == m_rcArea)
        return false;
    m_rcArea = area;
    // Each line has its own copy of the area's top and height, which must be renewed whenever
    // m_rcArea changes.
    for (CTechKLineSplitter& splitter : m_splitters) {
        splitter.m_nAreaTop = area.top;
        splitter.m_nAreaHeight = area.Height();
    }
    LayoutPanes(area);
    return true;
}

// Works on the rectangle it is given and leaves m_rcArea alone. The result counts the panes that
// got a place.
int CTechKLineLayout::LayoutPanes(const CRect& area) {
    // If there is no main pane to stand alone, the ordinary division is used.
    if (const PanePtr main = m_bMainAlone ? m_pSet->GetMain() : PanePtr()) {
        main->SetRect(area);
        return 1;
    }
    int placed = 0;
    for (const PanePtr& pane : m_pSet->GetPanes())
        placed += pane->IsVisible() && PlacePane(pane.get(), area);
    return placed;
}

// From the last splitter that has the pane below it to the next one that has it above.
bool CTechKLineLayout::PlacePane(CTechKLineImp* pane, const CRect& area) {
    CRect rect = area;
    // Without lines the whole area belongs to every pane, and each one that is no overlay is a
    // bottom pane.
    bool known = m_splitters.empty();
    if (known && !pane->IsOverlay())
        pane->SetBottomPane(TRUE);
    for (const CTechKLineSplitter& splitter : m_splitters) {
        // Adding 0.5 rounds to the nearest pixel: a height of 601, a ratio of 0.5 and a top of 20
        // give 321.
        const int y = static_cast<int>(area.Height() * splitter.m_fRatio + 0.5f + area.top);
        if (splitter.Has(pane, false)) {
            rect.top = y;
            known = true;
        }
        if (splitter.Has(pane, true)) {
            rect.bottom = y;
            known = true;
            // The lines run from the top, so the first one with the pane above it is its lower
            // edge. A pane without such a line reaches down to the end of the area.
            break;
        }
    }
    // A pane that no line knows keeps its old rectangle and is not counted as placed.
    if (known)
        pane->SetRect(rect);
    return known;
}

void CTechKLineLayout::Rebuild() {
    // The main pane's rectangle then covers the whole area and says nothing about the division, so
    // rebuilding would lose the lines that are kept for later.
    if (m_bMainAlone)
        return;
    ClearSplitters();
    for (const PanePtr& pane : m_pSet->GetPanes()) {
        if (pane->IsVisible())
            AddPane(pane.get());
    }
}

// A splitter stands wherever a pane ends above the end of the area.
void CTechKLineLayout::AddPane(CTechKLineImp* pane) {
    const CRect rect = pane->GetRect();
    // Edges are matched to the exact pixel: a pane that starts one pixel beside a line does not
    // join it.
    const auto at = [this](int y) {
        return std::find_if(m_splitters.begin(), m_splitters.end(),
                            [y](const CTechKLineSplitter& splitter) { return splitter.GetY() == y; });
    };
    const auto top = at(rect.top);
    if (top != m_splitters.end())
        top->AddPane(pane, false);
    if (rect.bottom == m_rcArea.bottom) {
        pane->SetBottomPane(!pane->IsOverlay());
        return;
    }
    const auto bottom = at(rect.bottom);
    if (bottom != m_splitters.end()) {
        bottom->AddPane(pane, true);
        return;
    }
    // Edges outside the area make no line. Passing this test also means that the area has a height
    // to divide by.
    if (rect.bottom <= m_rcArea.top || rect.bottom >= m_rcArea.bottom)
        return;
    // In an area from 100 to 500, a pane that ends at 320 gives 220 / 400 = 0.55.
    CTechKLineSplitter& splitter = AddSplitter(static_cast<float>(rect.bottom - m_rcArea.top) / m_rcArea.Height());
    splitter.AddPane(pane, true);
    // Panes visited before this line existed could not find it at their top, so they are joined to
    // it now.
    for (const PanePtr& other : m_pSet->GetPanes()) {
        if (other->IsVisible() && other->GetRect().top == rect.bottom)
            splitter.AddPane(other.get(), false);
    }
}

void CTechKLineLayout::Stack(const PaneList& top, const PaneList& below, float topShare) {
    ClearSplitters();
    // What the top leaves is shared equally: a share of 0.55 with three panes gives steps of 0.15
    // and lines at 0.55, 0.70 and 0.85. Only lines and flags are set here; the rectangles follow
    // with the next layout.
    const float step = below.empty() ? 0 : (1 - topShare) / below.size();
    float ratio = topShare;
    PaneList above = top;
    for (const PanePtr& pane : below) {
        CTechKLineSplitter& splitter = AddSplitter(ratio);
        for (const PanePtr& upper : above) {
            splitter.AddPane(upper.get(), true);
            upper->SetBottomPane(FALSE);
        }
        splitter.AddPane(pane.get(), false);
        // The pane just placed below this line is the one above the next.
        above = {pane};
        ratio += step;
    }
    if (!above.empty())
        above.front()->SetBottomPane(TRUE);
}

bool CTechKLineLayout::UpdateCursor(CPoint point) {
    if (m_bMainAlone)
        return false;
    for (const CTechKLineSplitter& splitter : m_splitters) {
        if (!splitter.GetBand().PtInRect(point))
            continue;
        SetCursor(LoadCursor(nullptr, IDC_SIZENS));
        return true;
    }
    return false;
}

// The panes follow the pointer at once; a cancelled drag puts them back. Panes may come and go meanwhile, and the lines
// are made anew then: the one that is held is known by its place, and without it the drag moves nothing more.
bool CTechKLineLayout::BeginDrag(CPoint point) {
    const auto pressed = std::find_if(m_splitters.begin(), m_splitters.end(), [point](const CTechKLineSplitter& each) {
        return each.GetBand().PtInRect(point);
    });
    // Kept in a local because the layout may be destroyed during the drag; the checks below must
    // not reach it through `this`.
    CManagerBase* owner = m_pOwner;
    if (pressed == m_splitters.end() || m_bMainAlone || !owner->GetHWnd())
        return false;
    const int start = pressed->GetY();
    int held = start;
    const auto alive = [diagram = dynamic_cast<CDrawBase*>(owner)] { return CDrawBase::IsLiveDiagram(diagram); };
    const auto move = [&](int y, bool back) {
        // The live test has to come first, as even m_bMainAlone belongs to an object that may be
        // gone.
        if (!alive() || m_bMainAlone)
            return;
        // Looked up anew at every move, since a rebuild replaces the list elements and an iterator
        // from the press would dangle.
        const auto splitter = std::ranges::find(m_splitters, held, &CTechKLineSplitter::GetY);
        if (splitter == m_splitters.end())
            return;
        int top = 0, bottom = 0;
        splitter->GetLimits(top, bottom);
        // When the limits cross there is no room to move, and std::clamp must not be called with
        // them. The way back skips the limits, as the line stood at that place before.
        if ((top > bottom && !back) || !splitter->MoveTo(back ? y : std::clamp(y, top, bottom)))
            return;
        held = splitter->GetY();
        owner->InvalidateRect({});
    };
    const DragEnd end = RunDrag(owner->GetHWnd(), point, [&](CPoint at) {
        SetCursor(LoadCursor(nullptr, IDC_SIZENS));
        move(at.y, false);
    });
    if (end == DragEnd::cancelled)
        move(start, true);
    // `held` equals `start` again after a drag that was put back, so only a real move marks the
    // set as changed; an earlier mark stays.
    if (alive())
        m_pSet->m_bChanged |= held != start;
    return true;
}

// Both sides of each line are copied, so the next layout gives `other` the same rectangle as
// `pane`.
void CTechKLineLayout::Accompany(const CTechKLineImp* pane, CTechKLineImp* other) {
    for (CTechKLineSplitter& splitter : m_splitters) {
        for (const bool above : {true, false}) {
            if (splitter.Has(pane, above))
                splitter.AddPane(other, above);
        }
    }
}

void CTechKLineLayout::RemovePane(const PanePtr& pane) {
    const int height = pane->GetPaneRect().Height();
    const auto below = std::find_if(m_splitters.begin(), m_splitters.end(), [&](const CTechKLineSplitter& splitter) {
        return splitter.Has(pane.get(), false);
    });
    // The height is free only if no other pane shares the place below that line. A pane at the top
    // has no such line, and nobody grows.
    if (below != m_splitters.end() && below->m_below.size() == 1 && height > 0) {
        for (auto splitter = m_splitters.begin(); splitter != std::next(below); ++splitter) {
            for (CTechKLineImp* above : splitter->m_above) {
                CRect rect = above->GetRect();
                rect.bottom += height;
                // The top group grows and the groups between move down: with panes at 0-300,
                // 300-400 and 400-500, removing the last gives 0-400 and 400-500. The ratios are
                // not touched here, so the lines agree with the rectangles only after Rebuild.
                rect.top += splitter == m_splitters.begin() ? 0 : height;
                above->SetRect(rect);
            }
        }
    }
    for (CTechKLineSplitter& splitter : m_splitters)
        splitter.RemovePane(pane.get());
}

int CTechKLineLayout::MovePane(int kind, const PanePtr& pane, const PanePtr& target, PaneList& panes, bool wasOverlay) {
    if (kind != CHART_KLINE)
        return -1;
    const CRect left = pane->GetRect();
    const auto find = [&](auto accepts) {
        const auto found = std::find_if(panes.begin(), panes.end(), [&](const PanePtr& other) {
            return other != pane && other->IsVisible() && accepts(*other);
        });
        return found == panes.end() ? PanePtr() : *found;
    };

    // Somebody else keeps the place that it leaves, or those above take it.
    const bool shared =
        wasOverlay && find([&](CTechKLineImp& other) { return !other.IsOverlay() && other.GetRect() == left; });
    // When the pane that owned the place leaves, the first overlay there with an order of its own
    // takes over as the base, with order 0.
    const PanePtr heir = wasOverlay ? PanePtr() : find([&](CTechKLineImp& other) {
        return other.GetOverlayOrder() != 0 && other.GetRect() == left;
    });
    if (heir) {
        heir->SetOverlay(0);
        heir->SetOverlayOrder(0);
    } else if (!shared) {
        for (const PanePtr& above : panes) {
            CRect rect = above->GetRect();
            // Only panes that end exactly where the old place began are stretched: with a place of
            // 300 to 400, a pane that ends at 300 now ends at 400.
            if (above == pane || !above->IsVisible() || rect.bottom != left.top)
                continue;
            rect.bottom = left.bottom;
            above->SetRect(rect);
        }
    }

    if (target) {
        pane->SetRect(target->GetRect());
        pane->SetBottomPane(FALSE);
    } else if (const PanePtr bottom =
                   find([](CTechKLineImp& other) { return other.IsBottomPane() && !other.IsOverlay(); })) {
        const CRect all = bottom->GetRect();
        // The bottom pane is halved: 400 to 500 becomes 400 to 450 for it and its overlays, and
        // 450 to 500 for the moved pane.
        const int middle = all.top + all.Height() / 2;
        PaneList moved = m_pSet->GetOrderedOver(bottom.get());
        moved.push_back(bottom);
        for (const PanePtr& upper : moved)
            upper->SetRect({all.left, all.top, all.right, middle});
        bottom->SetBottomPane(FALSE);
        pane->SetRect({all.left, middle, all.right, all.bottom});
        pane->SetBottomPane(TRUE);
    }
    // The moves above changed only rectangles; with the old lines the next layout would undo them.
    Rebuild();
    return 0;
}
