// Mouse, keys and the cross cursor of a small chart.
#include <algorithm>

#include "charts/drawing/Marks.h"
#include "charts/light/LightChart.h"
#include "platform/user/User.h"

void CLightChart::SetSelected(bool selected) {
    m_bSelected = selected;
    if (!selected) {
        ShowCrossCursor(false);
        ResetCursor();
    }
    Repaint();
}

bool CLightChart::HitTestPanes(CPoint point) const {
    // The margin left of the plot does not count: a pane starting at 100 with a margin of 50 is
    // hit from 150 on.
    return std::ranges::any_of(m_panes, [point](const auto& pane) {
        CRect rect = pane->GetPaneRect();
        rect.left += pane->GetDrawRect().left;
        return rect.PtInRect(point) != 0;
    });
}

// A drag or a menu runs inside the press, and the chart may be gone after it.
int CLightChart::MouseDown(UINT flags, CPoint point, qxRefMouseMsg* extra) {
    if (!m_rect.PtInRect(point) || m_panes.empty())
        return 0;
    m_ptLastMouse = point;
    // The first press on an unselected cell only places the cursor; the panes, their buttons and
    // the box do not see it.
    if (m_mode == cell && !m_bSelected) {
        MoveCursorToPoint(point.x, point.y, -1);
        return 1;
    }
    if (m_pDrawBox && m_pDrawBox->MouseDown(point, m_rect, IsDrawBoxShown()))
        return 1;
    if (GetChartType() == CHART_KLINE && m_pBottom->GetRect().PtInRect(point)) {
        m_pBottom->MouseDown(flags, point, extra);
        return 1;
    }
    const IDrawBase* self = this;
    // Worked out before the panes get the press, since afterwards the chart may no longer be there
    // to ask.
    const bool onButton = std::ranges::any_of(m_panes, [point](const auto& pane) {
        return pane->GetMoreButtonRect().PtInRect(point) || pane->GetExtraRect().PtInRect(point);
    });
    // The loop runs over a copy, whose shared pointers keep the panes alive even if the chart is
    // destroyed during the press. After that self serves only to ask whether the chart still
    // lives, and no member may be touched before the answer.
    for (const auto& pane : std::vector(m_panes)) {
        pane->MouseDown(flags, point, extra);
        if (!IsLiveDiagram(self))
            return 1;
    }
    if (onButton)
        return 1;
    ShowCrossCursor(true);
    MoveCursorToPoint(point.x, point.y, -1);
    // A plain press on the chart places the cursor but returns 0, unlike one that the box, the
    // bottom bar or a button has taken.
    return 0;
}

int CLightChart::MouseDBDown(UINT, CPoint point, qxRefMouseMsg*) {
    if (m_pDrawBox && m_pDrawBox->MouseDBDown(point, m_rect, IsDrawBoxShown()))
        return 1;
    return m_rect.PtInRect(point) ? OpenFullChart() : 0;
}

int CLightChart::MouseMove(UINT flags, CPoint point, qxRefMouseMsg* extra) {
    constexpr DWORD c_calmAfterChange = 500;
    if (m_panes.empty())
        return 0;
    if (GetChartType() == CHART_KLINE)
        m_pBottom->HitTest(point);
    for (const auto& pane : m_panes) {
        if (pane->IsIndicatorPane())
            pane->MouseMove(flags, point, extra);
    }
    // For half a second after a change of security the bar chart does not let the mouse move its
    // cursor. The unsigned difference also holds when the tick count wraps: from 0xFFFFFF00 to
    // 0x100 it is 512.
    const bool calm = GetChartType() == CHART_FENSHI || GetTickCount() - m_dwCodeTick > c_calmAfterChange;
    // A move message can come without any movement, and must not pull back a cursor that the keys
    // have placed.
    if ((flags & MK_LBUTTON || DoesCursorFollow()) && calm && point != m_ptLastMouse)
        MoveCursorToPoint(point.x, point.y, -1);
    m_ptLastMouse = point;
    return 0;
}

int CLightChart::OnKey(UINT key, UINT, UINT) {
    if (m_panes.empty())
        return 0;
    switch (key) {
        case VK_RETURN:
            return OpenFullChart();
        case VK_ESCAPE: {
            const bool seen = m_bCursorShown && m_ptCursor.x >= 0;
            ShowCrossCursor(false);
            ResetCursor();
            // Escape counts as handled only if it took away a visible cursor.
            if (!seen)
                return 0;
            break;
        }
        case VK_HOME:
        case VK_END:
            MoveCursorToEdge(key == VK_END);
            break;
        case VK_LEFT:
        case VK_RIGHT:
            StepCursor(key == VK_RIGHT);
            break;
        case VK_UP:
        case VK_DOWN:
            Zoom(key == VK_UP);
            break;
        default:
            return 0;
    }
    Repaint();
    return 1;
}

BOOL CLightChart::MoveCursorToPoint(int x, int y, int position) {
    const CPoint point(x, y), before = m_ptCursor;
    for (const auto& pane : m_panes) {
        // The first pane whose bar is hit decides, and its ClampY limits the height; without a hit
        // the cursor stays where it is.
        const int hit = pane->GetPlotColumnRect().PtInRect(point) ? pane->HitTestBar(point, position) : -1;
        if (hit < 0)
            continue;
        PlaceCursor(hit, pane->ClampY(y));
        break;
    }
    if (m_ptCursor == before)
        return FALSE;
    Repaint();
    return TRUE;
}

void CLightChart::PlaceCursor(int position, int y) {
    // A position outside the visible bars leaves the cursor as it was. Otherwise it counts from
    // the first visible one: with first 100, position 5 is bar 105.
    if (position < 0 || position >= m_view.Size())
        return;
    m_view.cursor = m_view.first + position;
    m_ptCursor = {GetBarX(position), y};
}

void CLightChart::ResetCursor() {
    m_ptCursor = {-1, -1};
    m_view.cursor = 0;
}

void CLightChart::MoveCursorToEdge(bool newest) {
    if (m_view.Size() <= 0)
        return;
    const int position = newest ? m_view.Size() - 1 : 0;
    ShowCrossCursor(true);
    PlaceCursor(position, Main().GetCloseY(position));
}

// At an edge bars scroll; minutes are all on the screen.
void CLightChart::StepCursor(bool forward) {
    if (m_view.Size() <= 0)
        return;
    // Without a cursor the first key starts at the far edge: left at the newest bar, right at the
    // oldest visible one. A suppressed cursor is not shown but still counts as present, so it
    // steps on.
    if (m_ptCursor.x < 0 || (!m_bCursorShown && !m_bCursorSuppressed))
        return MoveCursorToEdge(!forward);
    const int step = forward ? 1 : -1, wanted = m_view.cursor + step;
    if (wanted < m_view.oldest || wanted >= m_view.count)
        return;
    // The range excludes last. With 100 to 150 visible and the cursor on 149, a step forward wants
    // 150, moves the range to 101 to 151 and lands at position 49.
    if (wanted < m_view.first || wanted >= m_view.last)
        m_view.first += step, m_view.last += step;
    const int position = wanted - m_view.first;
    PlaceCursor(position, Main().GetCloseY(position));
}

// Bars that came or another size moved the bar under the cursor.
void CLightChart::FollowCursorBar() {
    if (m_ptCursor.x < 0)
        return;
    if (m_view.cursor < m_view.first || m_view.cursor >= m_view.last)
        return ResetCursor();
    // Only x follows the bar; the height stays where the user put it.
    m_ptCursor.x = GetBarX(m_view.cursor - m_view.first);
}

void CLightChart::DrawCrossCursor(CDC* dc) {
    // These rectangles hold margins, not places: left and top are added, right and bottom
    // subtracted. The cross thus reaches from the top of the price plot to the foot of the lowest
    // pane.
    const CRect upper = Main().GetDrawRect(), lower = m_panes.back()->GetDrawRect();
    const CRect cross(m_rect.left + upper.left + 1, m_rect.top + upper.top + 1, m_rect.right - lower.right,
                      m_panes.back()->GetRect().bottom - lower.bottom);
    // Also guards the clamp below, which needs its lower limit not to exceed its upper one.
    if (cross.IsRectEmpty())
        return;
    const int x = m_ptCursor.x, y = std::clamp<int>(m_ptCursor.y, cross.top, cross.bottom - 1);
    CQXBaseDC paper(dc);
    const CPenScope pen(&paper, ChartColor(CHART_CURSOR_LINE));
    // The x and y of m_cursorGap are the upper and lower end of a piece left out of the vertical
    // line. With a cross from 20 to 300 and a gap from 200 to 215, it is drawn from 20 to 200 and
    // from 215 to 300.
    const bool gap = m_cursorGap.x >= cross.top && m_cursorGap.x <= cross.bottom;
    DrawLine(&paper, x, cross.top, x, gap ? m_cursorGap.x : cross.bottom);
    if (gap && m_cursorGap.y < cross.bottom)
        DrawLine(&paper, x, m_cursorGap.y, x, cross.bottom);
    DrawLine(&paper, cross.left, y, cross.right, y);
    // A gap holds for one drawing only and has to be set again before the next.
    m_cursorGap = {-1, -1};
}
