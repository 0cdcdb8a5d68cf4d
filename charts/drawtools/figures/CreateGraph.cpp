/*
 * Turns a stored drawing into the figure object that can show and move it. The type picks the
 * class, then the drawing is copied in and the host and pen style are set. The result has no bars
 * or points yet and stays invisible until SyncAnchors places it.
 */
#include "charts/drawing/ChartColors.h"
#include "charts/drawtools/figures/Lines.h"
#include "charts/drawtools/figures/Ratios.h"
#include "charts/drawtools/figures/Regressions.h"
#include "charts/drawtools/figures/Shapes.h"

namespace {

CGraphBase* NewGraph(ToolType type) {
    switch (type) {
        case TOOL_LEVEL:
            return new CLevelLine;
        case TOOL_SPEED_RESISTANCE:
            return new CSpeedResistanceLine;
        case TOOL_GANN:
            return new CGannLine;
        case TOOL_STRAIGHT:
            return new CStraightLine;
        case TOOL_GOLDEN:
            return new CGoldenLine;
        case TOOL_BAND:
            return new CBandLine;
        case TOOL_PERCENT:
            return new CPercentLine;
        case TOOL_REGRESSION:
            return new CLinearRegression;
        case TOOL_REGRESSION_BAND:
            return new CLinearRegressionWith;
        case TOOL_REGRESSION_CHANNEL:
            return new CRegressionChannel;
        case TOOL_CYCLE:
            return new CCycleLine;
        case TOOL_FIBONACCI:
            return new CFeibolaqiLine;
        case TOOL_TEXT:
            return new CTextTool;
        case TOOL_RECTANGLE:
            return new CRectangle;
        case TOOL_ELLIPSE_ARC:
            return new CEllipseArc;
        case TOOL_CIRCLE_ARC:
            return new CCircleArc;
        case TOOL_CIRCLE:
            return new CDrawCircle;
        case TOOL_UP_ARROW:
            return new CUpArrow;
        case TOOL_DOWN_ARROW:
            return new CDownArrow;
        case TOOL_ARROW:
            return new CArrow;
        // A type without a case of its own becomes a plain segment, without any error, so a new
        // tool needs a case here.
        default:
            return new CSegment;
    }
}

}  // namespace

std::shared_ptr<CGraphBase> CGraphBase::CreateGraph(const Drawing& drawing, IDrawToolHost* host) {
    // Takes ownership of the bare pointer at once; the virtual destructor lets it be deleted as a
    // CGraphBase.
    std::shared_ptr<CGraphBase> graph(NewGraph(drawing.type));
    graph->m_drawing = drawing;
    // Kept as a plain pointer and not owned: Detach has to clear it before the host goes.
    graph->m_pHost = host;
    // The style comes from the shared line colour entry, while the colour and width come from the
    // drawing itself.
    graph->m_nPenStyle = GetLineColor(c_colorOfDrawings).penStyle;
    return graph;
}
