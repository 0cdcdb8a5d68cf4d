// Figures are made, grabbed and written with the mouse and the keys.
#include <optional>
#include <utility>

#include "charts/drawing/ChartColors.h"
#include "charts/drawtools/DrawToolHost.h"
#include "charts/drawtools/DrawToolMgr.h"
#include "charts/drawtools/GraphConfig.h"
#include "charts/drawtools/dialogs/StringEdit.h"
#include "charts/drawtools/figures/GraphBase.h"

namespace {

// Where the tool can draw. The regressions are about closes, so they keep to the prices.
std::optional<DrawToolPane> PaneForTool(IDrawToolHost& chart, ToolType tool, CPoint point) {
    if (tool == TOOL_NONE || chart.GetBars().empty())
        return {};
    // This relies on the regression tools standing next to each other in ToolType.
    const bool needsPrices = tool >= TOOL_REGRESSION && tool <= TOOL_REGRESSION_CHANNEL;
    for (const DrawToolPane& pane : chart.GetDrawToolPanes()) {
        if (pane.area.plot.PtInRect(point) && (pane.hasPrices || !needsPrices))
            return pane;
    }
    return {};
}

}  // namespace

// A handle wins over the wide band of a line that passes by.
CDrawToolMgr::Figure CDrawToolMgr::FigureAt(CPoint point, bool withHandles) const {
    // One pass serves both ranks: a handle returns at once, while the first body hit is only
    // remembered, as a later figure may still offer a handle.
    Figure hit;
    for (const Figure& figure : m_figures) {
        if (!figure->IsVisible() || figure->GetArea().OutCode(point))
            continue;
        if (withHandles && figure->HandleAt(point) >= 0)
            return figure;
        if (!hit && figure->HitTest(point))
            hit = figure;
    }
    return hit;
}

// A press goes first to an open text, which it merely closes, then to the chosen tool, then to the
// figure under it. 0 means that nothing here used it.
int CDrawToolMgr::OnMouseDown(UINT, CPoint point) {
    if (m_pEdited) {
        EndEditing();
        return 1;
    }
    // Hit tests work on placed anchors, so the figures must first be fitted to the present scales.
    PlaceObjects();
    if (CreateByType(point))
        return 1;
    const Figure figure = FigureAt(point, true);
    Select(figure);
    if (!figure)
        return 0;
    m_pChart->HideTips();
    if (const int anchor = figure->HandleAt(point); anchor >= 0)
        figure->BeginMovePoint(anchor, point);
    else
        figure->BeginMove(point);
    // The figure may have been dropped by the time the drag returns; a detached one must not go
    // back into the store.
    if (figure->IsAttached())
        Commit(figure);
    return 1;
}

// A new figure of the chosen tool on the pane under the point, still without anchors.
CDrawToolMgr::Figure CDrawToolMgr::BindToPane(CPoint point) {
    const std::optional<DrawToolPane> pane = PaneForTool(*m_pChart, m_nTool, point);
    const Figure source = FindParallelSource();
    if (!pane || (m_nTool == TOOL_PARALLEL && !source))
        return nullptr;
    Drawing drawing;
    // A parallel takes the type of its source, so from here on it is an ordinary segment or
    // straight line.
    drawing.type = m_nTool == TOOL_PARALLEL ? source->m_drawing.type : m_nTool;
    drawing.id = Store().AllocateID();
    drawing.color = GetLineColor(c_colorOfDrawings).color;
    drawing.code = m_code;
    drawing.period = m_pChart->GetPeriodType();
    drawing.pane = pane->name;
    const Figure figure = CGraphBase::CreateGraph(drawing, m_pChart);
    figure->SyncAnchors(pane->area);
    return figure;
}

// Each pick of a tool draws one figure. A press that draws nothing leaves the tool chosen.
bool CDrawToolMgr::CreateByType(CPoint point) {
    const Figure figure = BindToPane(point);
    if (!figure)
        return false;
    Select(nullptr);
    m_pChart->HideTips();
    // Set before the tracking starts, because PlaceObjects and Draw reach a figure outside
    // m_figures only through m_pPending.
    m_pPending = figure;
    bool drawn = true;
    if (m_nTool == TOOL_PARALLEL) {
        figure->PlaceParallel(*FindParallelSource(), point);
        figure->BeginMove(point);
    } else {
        drawn = figure->TrackCreate(point);
    }
    // Abandon has already cleared m_pPending in this case, but the press still counts as used.
    if (!figure->IsAttached())
        return true;
    if (!drawn || !figure->IsVisible()) {
        m_pPending = nullptr;
        m_pChart->InvalidateRect({});
        return true;
    }
    // This must come before BeginEditing: SelectTool ends any editing and would close the new text
    // at once.
    SelectTool(TOOL_NONE);
    // A text stays pending while it is typed; EndEditing commits it.
    if (figure->m_drawing.type == TOOL_TEXT)
        BeginEditing(figure);
    else
        Commit(figure);
    return true;
}

int CDrawToolMgr::OnDoubleClick(UINT flags, CPoint point) {
    if (m_pEdited)
        return 1;
    if (PaneForTool(*m_pChart, m_nTool, point))  // a press that follows the one before quickly
        return OnMouseDown(flags, point);
    PlaceObjects();
    // Texts are asked first, so one that lies under a line can still be opened.
    for (const Figure& figure : m_figures) {
        if (figure->IsVisible() && figure->m_drawing.type == TOOL_TEXT && figure->HitTest(point)) {
            BeginEditing(figure);
            return 1;
        }
    }
    return FigureAt(point, true) ? OnMouseDown(flags, point) : 0;
}

// Null means that the drawing tools have no wish for this point.
HCURSOR CDrawToolMgr::CursorAt(CPoint point) {
    if (m_nTool == TOOL_NONE) {
        PlaceObjects();
        const Figure figure = FigureAt(point, true);
        return figure ? LoadToolCursor(figure->HandleAt(point) >= 0 ? CURSOR_ANCHOR : CURSOR_FIGURE) : nullptr;
    }
    if (!PaneForTool(*m_pChart, m_nTool, point))
        return nullptr;
    if (m_nTool == TOOL_TEXT)
        return LoadCursor(nullptr, IDC_IBEAM);
    return LoadToolCursor(m_nTool == TOOL_UP_ARROW     ? CURSOR_UP_MARKER
                          : m_nTool == TOOL_DOWN_ARROW ? CURSOR_DOWN_MARKER
                                                       : CURSOR_PEN);
}

// The arrow is set once on leaving a figure or pane. After that m_bOwnCursor is false and the
// cursor is left alone until CursorAt names one again.
int CDrawToolMgr::UpdateCursor(CPoint point) {
    const HCURSOR cursor = CursorAt(point);
    if (cursor || m_bOwnCursor)
        ::SetCursor(cursor ? cursor : LoadCursor(nullptr, IDC_ARROW));
    m_bOwnCursor = cursor != nullptr;
    return 0;
}

int CDrawToolMgr::OnObjectKey(UINT key, UINT, UINT) {
    // FindSelected accepts visible figures only, and visibility is settled here.
    PlaceObjects();
    const Figure figure = FindSelected();
    if (figure && (key == VK_DELETE || key == VK_DECIMAL)) {
        Delete({figure});
        return 1;
    }
    if (!figure || !figure->OnKey(key))
        return 0;
    Commit(figure);
    return 1;
}

// While a text is open every key is used up here. One that reached the chart instead of the edit
// box is passed on, with its lParam put together again from repeat count and flags.
int CDrawToolMgr::OnKey(UINT key, UINT repeat, UINT flags) {
    if (!m_pEdited)
        return 0;
    if (CStringEdit::EndsEditing(key)) {
        EndEditing();
    } else if (::IsWindow(*m_pEdit)) {
        m_pEdit->SetFocus();
        m_pEdit->PostMessage(WM_KEYDOWN, key, MAKELPARAM(repeat, flags));
    }
    return 1;
}

void CDrawToolMgr::BeginEditing(const Figure& figure) {
    if (!m_pEdit)
        m_pEdit = std::make_unique<CStringEdit>([this] { EndEditing(); });
    m_pEdited = figure;
    m_pEdit->Open(m_pChart->GetHWnd(), figure->GetPoint(0), figure->m_drawing.text);
    // Draw leaves out the figure being edited, so its old text has to be painted over.
    m_pChart->InvalidateRect({});
}

void CDrawToolMgr::EndEditing() {
    // Cleared before Close, so that a nested call, such as one from the callback of the edit box,
    // finds nothing left to end.
    const Figure figure = std::exchange(m_pEdited, nullptr);
    if (!figure)
        return;
    m_pEdit->Close();
    figure->m_drawing.text = m_pEdit->GetValue();
    if (figure->IsAttached())
        Commit(figure);
}
