// The left button and the pointer: every part of the diagram is asked in turn.
#include <algorithm>

#include "charts/commands/ChartToolBar.h"
#include "charts/kline/Cursors.h"
#include "charts/kline/TechKLineMgr.h"

// Many parts run menus and drags of their own; the diagram may be gone after them.

bool CTechKLineMgr::IsJustChanged() const {
    // A second press within half a second of m_dwLastClickTick counts as part of the same change.
    // The subtraction is unsigned, so it stays right when the tick counter wraps: from 0xFFFFFF00
    // to 0x00000064 it gives 356, which is still within the guard.
    constexpr DWORD c_guard = 500;
    return GetTickCount() - m_dwLastClickTick <= c_guard;
}

// A negative coordinate in m_ptCursor means that the cursor has no place, so the box needs both
// coordinates besides the flags.
bool CTechKLineMgr::IsDrawBoxShown() const {
    return m_drawBox.m_bShown && m_bCursorShown && !m_bCursorSuppressed && m_ptCursor.x >= 0 && m_ptCursor.y >= 0;
}

// True means that the press was used, even if the diagram went away during the drag. The callers
// return at once on true and touch no member afterwards.
bool CTechKLineMgr::PressDividingLine(CPoint point) {
    if (Panes().IsMaximised() || !Panes().GetLayout().BeginDrag(point))
        return false;
    if (IsLiveDiagram(this))
        Changed();
    return true;
}

// The order of the questions is the priority: what floats above the chart comes first, then the
// tool bar, the tab, the dividing lines and the bottom part, and the panes last. Only a press that
// nobody claims reaches the cross cursor at the end.
int CTechKLineMgr::MouseDown(UINT flags, CPoint point, qxRefMouseMsg* extra) {
    // This is set before the guard can return, so that a press which the guard drops also replaces
    // an earlier pressedTab. MouseDBDown relies on it to tell whether the first press really
    // reached the tab.
    m_pressed = pressedOther;
    m_drawBox.ForgetPress();
    if (IsJustChanged())
        return 0;
    if (m_drawTip.MouseDown(flags, point) || m_drawBox.MouseDown(point, GetPaneArea(), IsDrawBoxShown()))
        return 1;
    if (m_pToolBar && m_pToolBar->MouseDown(flags, point))
        return 1;
    if (m_pTab && m_pTab->GetRect().PtInRect(point)) {
        m_pressed = pressedTab;
        m_pTab->OnLButtonDown(flags, point);
        // The tab may have replaced or closed the diagram, so m_pTab may be read again only if the
        // diagram still lives.
        if (IsLiveDiagram(this))
            InvalidateRect(m_pTab->GetRect());
        return 0;
    }
    if (!m_bCursorShown && m_ptCursor.x >= 0) {  // its tips would stay behind in a drag; a click places it again
        SetCursor({-1, -1});
        InvalidateRect({});
    }
    if (PressDividingLine(point))
        return 1;
    if (m_pBottom && m_pBottom->IsVisible() && m_pBottom->GetRect().PtInRect(point)) {
        m_pBottom->MouseDown(flags, point, extra);
        return 1;
    }
    if (ShowsBars() && m_drawTools.OnMouseDown(flags, point))
        return 1;
    // A press that hits no bar leaves m_pPressed as it was.
    if (const PanePtr pressed = PaneAtPoint(point))
        Panes().m_pPressed = pressed;
    // The old selection goes before the panes are asked, since a pane may select one of its lines
    // while it handles the press.
    for (const PanePtr& pane : Panes().GetEvery())
        pane->SelectLine(-1);
    // This is worked out before the panes get the press, because their list may no longer exist
    // afterwards. A press on such a rectangle must not switch the cross.
    const bool onHelp = std::ranges::any_of(
        Panes().GetShown(), [point](const PanePtr& pane) { return pane->GetExtraRect().PtInRect(point); });
    const int taken = PressPanes(flags, point);
    // The test for a live diagram stands before the members are read, and the order must stay so.
    // DragPane comes last because it runs a whole drag; it gives 0 when the pointer did not move,
    // and the press then goes on as a plain click.
    if (onHelp || !IsLiveDiagram(this) || m_pressed == pressedToPan ||
        (!Panes().IsMaximised() && m_variant != simple && DragPane(point)))
        return 1;
    // The drag in the condition above may itself have ended the diagram and still have given 0,
    // hence a second test.
    if (!IsLiveDiagram(this))
        return 1;
    // A click switches the cross on or off. A cross that appears is placed at the click; one that
    // goes away still moves there if the cursor follows the pointer.
    const bool wasShown = m_bCursorShown;
    if (wasShown)
        HideCrossCursor();
    else
        ShowCrossCursor(true);
    if (!wasShown || DoesCursorFollow())
        MoveCursorToPoint(point.x, point.y, -1);
    m_ptLastMouse = point;
    InvalidateRect({});
    return taken;
}

// It also gives 1 when the diagram is gone, so the caller has to test for that itself before it
// uses a member.
int CTechKLineMgr::PressPanes(UINT flags, CPoint point) {
    for (const PanePtr& pane : Panes().GetShown()) {
        const bool taken = pane->MouseDown(flags, point, nullptr);
        if (!IsLiveDiagram(this))
            return 1;
        // In shift mode the pan starts even if the pane has taken the press, and it is skipped
        // only outside the pane's rectangle.
        const bool pans = m_bShiftMode && ShowsBars() && pane->GetPaneRect().PtInRect(point);
        if ((pans && PanDrag(point, pane)) || taken)
            return 1;
    }
    return 0;
}

// On the minutes this does more than look: m_nCursorIndex is overwritten by each pane that is
// asked and keeps the answer of the last one.
PanePtr CTechKLineMgr::PaneAtPoint(CPoint point) {
    for (const PanePtr& pane : Panes().GetShown()) {
        if (!ShowsBars())
            m_nCursorIndex = pane->HitTestAuxBar(point);
        if ((!ShowsBars() && m_nCursorIndex >= 0) || pane->HitTestBar(point, -1) >= 0)
            return pane;
    }
    return nullptr;
}

// What lies on the chart takes the second press as it took the first. On a tab that would undo the first one.
int CTechKLineMgr::MouseDBDown(UINT flags, CPoint point, qxRefMouseMsg* extra) {
    // If the first press was dropped by the guard or fell elsewhere, the second one is the first
    // that the tab sees, so it is handled as a normal press.
    if (m_pTab && m_pTab->GetRect().PtInRect(point))
        return m_pressed == pressedTab ? 0 : MouseDown(flags, point, extra);
    if (m_drawBox.MouseDBDown(point, GetPaneArea(), IsDrawBoxShown()))
        return 1;
    // In the review of a past day a double click ends here, so it can neither enlarge a pane nor
    // change the kind of chart.
    if (m_variant == historyRecall)
        return 0;
    if ((m_pToolBar && m_pToolBar->MouseDBDown(flags, point)) || PressDividingLine(point))
        return 1;
    const PanePtr main = GetMainPane();
    if (ShowsBars() && m_drawTools.OnDoubleClick(flags, point))
        return 1;
    // ShowHistoryFenshi takes its date from the bar under the cursor, so the cursor must be shown
    // and moved first. If there are no minutes to show, the double click goes on to the panes
    // below.
    if (ShowsBars() && m_nPeriod == PERIOD_DAY && main && main->MouseDBDown(flags, point, extra)) {
        ShowCrossCursor(true);  // the first click may have taken it away
        MoveCursorToPoint(point.x, point.y, -1);
        if (ShowHistoryFenshi())
            return 1;
    }
    if (ToggleMaximisedPane(point))
        return 1;
    m_ptLastMouse = point;
    // A double click that nothing else wanted switches between bars and minutes.
    NotifyPeriodChange(0);
    return 0;
}

int CTechKLineMgr::MouseUp(UINT flags, CPoint point, qxRefMouseMsg*) {
    m_ptLastMouse = point;
    return m_pToolBar && m_pToolBar->MouseUp(flags, point);
}

// On another part of the page it is far outside. The cost distribution and the cross then stay at the bar that it was
// on.
int CTechKLineMgr::MouseMove(UINT flags, CPoint point, qxRefMouseMsg* extra) {
    const CPoint elsewhere(-1, -1);  // ends the tip of a pane
    const bool isHere = m_rect.PtInRect(point);
    const bool isOnPlot = std::ranges::any_of(
        Panes().GetShown(), [point](const PanePtr& pane) { return pane->GetPlotColumnRect().PtInRect(point); });
    // A position without a shown cross is what the axis tips hang on. A cross that is shown is
    // left alone, so it survives when the pointer leaves the plot.
    const auto endAxisTips = [this] {
        if (m_bCursorShown || m_ptCursor.x < 0)
            return;
        ResetCursor();
        InvalidateRect({});
    };
    if (!isOnPlot)
        endAxisTips();
    // The panes get a point outside themselves, or their tips would stay open beneath the tool
    // bar.
    if (m_pToolBar && m_pToolBar->MouseMove(flags, point)) {
        for (const PanePtr& pane : Panes().GetShown())
            pane->MouseMove(flags, elsewhere, extra);
        return 1;
    }
    // The tip is told of moves outside too, but there it cannot keep the move from the other
    // parts.
    if (!ShowsBars() && m_drawTip.MouseMove(flags, point) && isHere)
        return 1;
    if (m_bShiftMode && ShowsBars() && Panes().OwnPaneAt(point))
        ShowChartCursor(CURSOR_MOVE);
    if (!Panes().IsMaximised() && Panes().GetLayout().UpdateCursor(point)) {
        endAxisTips();
        return 1;
    }
    if (ShowsBars() && m_drawTools.UpdateCursor(point))
        return 1;
    if (m_pBottom && m_pBottom->IsVisible())
        m_pBottom->HitTest(point);
    if (isHere) {
        // Windows can send a move although the pointer rests; the comparison with the last point
        // keeps that from placing the cursor again. MouseDown stores its point for the same
        // reason.
        if ((flags & MK_LBUTTON || DoesCursorFollow()) && !IsJustChanged() && point != m_ptLastMouse)
            MoveCursorToPoint(point.x, point.y, -1);
        m_ptLastMouse = point;
        NotifyMouseTime(point);
    }
    m_memos.MouseMove(flags, point);

    bool isTaken = false;
    // The first pane that takes the move has it alone; those after it get the outside point, so
    // two tips do not compete.
    for (const PanePtr& pane : Panes().GetShown())
        isTaken |= pane->MouseMove(flags, isTaken ? elsewhere : point, extra) != 0;
    return 0;
}

int CTechKLineMgr::ToggleMaximisedPane(CPoint point) {
    if (!Panes().ToggleMaximised(point))
        return 0;
    if (m_ptCursor.x >= 0)
        MoveCursorToPoint(m_ptCursor.x, m_ptCursor.y, -1);  // the value there is another one
    Changed();
    return 1;
}

// Only the pointer is kept, so the object must live until another one or null is set. The last
// mouse position is sent at once, so the distribution need not wait for a move.
void CTechKLineMgr::SetCostDistribution(ICostDistributionNotify* costs) {
    m_pCostNotify = costs;
    if (!costs)
        return;
    costs->SetBarData(&m_kline);
    costs->SetPeriodType(m_nPeriod);
    NotifyMouseTime(m_ptLastMouse);
}

void CTechKLineMgr::NotifyMouseTime(CPoint point) {
    const PanePtr main = GetMainPane();
    if (!m_pCostNotify || !ShowsBars() || !main || m_kline.GetCount() == 0)
        return;
    // The margin above the plot does not belong to the price scale, so it is added to the top.
    const int top = main->GetPaneRect().top + main->GetDrawRect().top, bottom = main->GetPaneRect().bottom;
    double maximum = 0, minimum = 0, base = 0;
    GetValueRange(&maximum, &minimum, &base);
    const double perPixel = CalcAxisScale(bottom - top, maximum, minimum).unitPerPixel;
    // The price is held between the two ends of the axis. With bottom at 400, a minimum of 10 and
    // 0.02 per pixel, y = 250 gives 150 * 0.02 + 10 = 13, and y = 400 or more gives 10.
    const double price = point.y >= bottom ? minimum
                         : point.y < top   ? maximum
                                           : (bottom - point.y) * perPixel + minimum;
    m_pCostNotify->SetPriceScale(bottom, static_cast<float>(minimum), static_cast<float>(maximum),
                                 static_cast<float>(perPixel));
    // The time comes from the bar of the titles, not from the x of the point; only the price
    // follows the pointer.
    m_pCostNotify->SetMousePosition(GetBarTime(GetTitleBar()), price);
    m_pCostNotify->UpdateDistribution();
}
