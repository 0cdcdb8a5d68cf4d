/*
 * Keeps the drawings of one chart in step with a shared store, the bars and scales of the chart,
 * and the tool palette. Each Draw first reloads figures if the security or the store has changed,
 * fits them to their panes, and then tries the typed dates. A new figure waits in m_pPending until
 * Commit moves it to m_figures; Commit and Delete write to the store and ask for a repaint.
 * Dropped figures are detached, which is how code returning from a drag, menu or dialog learns
 * that its figure is gone.
 */
#include "charts/drawtools/DrawToolMgr.h"

#include <algorithm>
#include <utility>

#include "charts/data/Texts.h"
#include "charts/drawtools/DrawToolHost.h"
#include "charts/drawtools/GraphConfig.h"
#include "charts/drawtools/dialogs/DialogDrawTool.h"
#include "charts/drawtools/dialogs/StringEdit.h"
#include "charts/drawtools/figures/GraphBase.h"
#include "charts/panes/TechKLineImp.h"
#include "config/FindSettings.h"
#include "helpers/text/Dates.h"
#include "outside/sharedon/ChinaTime.h"
#include "outside/sharedon/TradeCalendar.h"
#include "platform/text/Language.h"

namespace {

// At most, in a day of trading.
double BarsPerDay(short period, const CustomPeriod& custom) {
    // Long periods give fractions, so a week counts as 1/5 bar a day. A five-minute period gives
    // POINTS_PER_DAY / 5, and a custom count below 1 is taken as 1 to avoid dividing by zero.
    switch (period) {
        case PERIOD_WEEK:
            return 1.0 / 5;
        case PERIOD_MONTH:
            return 1.0 / 21;
        case PERIOD_QUARTER:
            return 1.0 / 64;
        case PERIOD_YEAR:
            return 1.0 / 256;
        case PERIOD_CUSTOM:
            return (custom.unit == CustomPeriod::days ? 1.0 : POINTS_PER_DAY) / max(custom.count, 1);
        default:
            return IsMinutePeriod(period) ? POINTS_PER_DAY * 60000.0 / GetPeriodMilliseconds(period) : 1;
    }
}

}  // namespace

CDrawToolMgr::CDrawToolMgr(IDrawToolHost* chart) : m_pChart(chart) {}

// The chart is half gone: nothing may be asked of it.
CDrawToolMgr::~CDrawToolMgr() {
    // First of all, so that no notice from the store reaches an object that is being destroyed.
    if (m_pStore)
        m_pStore->Unwatch(this);
    // EndEditing would ask the chart for a repaint, so the text goes straight to the store, with
    // the bar count remembered in the figure's own area.
    if (m_pEdited && !m_pEdit->GetValue().IsEmpty()) {
        m_pEdited->m_drawing.text = m_pEdit->GetValue();
        m_pStore->Put(m_pEdited->m_drawing, m_pEdited->GetArea().barCount);
    }
    if (m_pPending)
        m_pPending->Detach();
    for (const Figure& figure : m_figures)
        figure->Detach();
}

CGraphConfig& CDrawToolMgr::Store() {
    if (!m_pStore) {
        m_pStore = CGraphConfig::Shared(FindSettings(&IQXInterfaceMng::GetKLineDrawToolGraph));
        // The notice only marks the figures as stale; they are read again at the next placing, not
        // in the middle of whatever changed the store.
        m_pStore->Watch(this, [this] {
            m_bStale = true;
            m_pChart->InvalidateRect({});
        });
    }
    return *m_pStore;
}

// A figure that is still in the store stays the same object, with its selection.
void CDrawToolMgr::LoadFigures() {
    const common::CodeID& code = m_pChart->GetCodeProperty()->code;
    // The flag is cleared before the store is read, and also when the security has changed, so one
    // reading answers both.
    if (!std::exchange(m_bStale, false) && code == m_code)
        return;
    m_code = code;
    std::vector<Figure> before = std::exchange(m_figures, {});
    for (const Drawing& drawing : Store().DrawingsOf(code)) {
        const auto found = std::ranges::find_if(before, [&](const Figure& figure) {
            return figure->m_drawing.id == drawing.id && figure->m_drawing.type == drawing.type;
        });
        if (found == before.end()) {
            m_figures.push_back(CGraphBase::CreateGraph(drawing, m_pChart));
            continue;
        }
        (*found)->m_drawing = drawing;
        m_figures.push_back(*found);
        before.erase(found);
    }
    // What was not matched has left the store or belongs to the former security.
    for (const Figure& gone : before)
        gone->Detach();
}

void CDrawToolMgr::PlaceObjects() {
    LoadFigures();
    const std::vector<DrawToolPane> panes = m_pChart->GetDrawToolPanes();
    const short period = m_pChart->GetPeriodType();
    // A figure shows only in its own period and in a pane of the same name that has room;
    // otherwise it is hidden but stays loaded.
    const auto place = [&](CGraphBase& figure) {
        const Drawing& drawing = figure.m_drawing;
        const auto pane = std::ranges::find(panes, drawing.pane, &DrawToolPane::name);
        if (drawing.period == period && pane != panes.end() && !pane->area.plot.IsRectEmpty())
            figure.SyncAnchors(pane->area);
        else
            figure.Hide();
    };
    for (const Figure& figure : m_figures) {
        place(*figure);
        // A drag may pass through the reversed state, so a dragged figure stays visible.
        if (figure->IsReversed() && !figure->IsDragged())  // in a longer period both ends may share a bar
            figure->Hide();
    }
    if (m_pPending)
        place(*m_pPending);
}

void CDrawToolMgr::Draw(CDC* dc) {
    // The order counts: typed dates go only to visible figures, and the palette asks for a visible
    // line to draw a parallel to.
    PlaceObjects();
    PlaceTypedDates();
    RefreshPalette();
    if (m_figures.empty() && !m_pPending)
        return;
    CQXBaseDC paper(dc);
    const CFontScope font(&paper, ChartFont(FONT_PANE_TEXT));
    CRect clipped;
    int saved = paper.SaveDC();
    const auto draw = [&](const Figure& figure) {
        if (!figure || !figure->IsVisible() || figure == m_pEdited)
            return;
        // Neighbours in the same plot share one clip. For another plot the old state must come
        // back first, because IntersectClipRect can only narrow. RestoreDC also uses up the saved
        // level and undoes the background mode, so both are set anew.
        if (const CRect& plot = figure->GetArea().plot; plot != clipped) {
            paper.RestoreDC(saved);
            saved = paper.SaveDC();
            // The clip leaves out its right and bottom edges, hence the extra pixel.
            paper.IntersectClipRect(plot.left, plot.top, plot.right + 1, plot.bottom + 1);
            paper.SetBkMode(TRANSPARENT);
            clipped = plot;
        }
        figure->Draw(paper);
    };
    std::ranges::for_each(m_figures, draw);
    draw(m_pPending);
    paper.RestoreDC(saved);
}

void CDrawToolMgr::Abandon() {
    // Must come first: typed text is committed only while its figure is attached.
    EndEditing();
    if (m_pPending)
        std::exchange(m_pPending, nullptr)->Detach();
    for (const Figure& figure : std::exchange(m_figures, {}))
        figure->Detach();
    // Makes the next placing read the store even if the security is the same.
    m_bStale = true;
}

void CDrawToolMgr::FollowSettings() {
    if (m_pStore)
        m_pStore->FollowSettings();
}

// At most.
double CDrawToolMgr::BarsSince(long date) const {
    // Five of seven days count as trading days, with two days and two bars to spare. For daily
    // bars a date 14 days back gives 10 + 2 days and so 14 bars; a future date counts as today.
    constexpr double c_spare = 2;
    const long days = china::DaysFromDate(TimeToDateInt(CurrentServerTime())) - china::DaysFromDate(date);
    return (std::max(days, 0L) * 5.0 / 7 + c_spare) *
               BarsPerDay(m_pChart->GetPeriodType(), m_pChart->GetCustomPeriod()) +
           c_spare;
}

bool CDrawToolMgr::HasBarsSince(const CTime& date) {
    // A real bar before the one for this date proves that the history reaches back far enough.
    // Otherwise LoadBars is asked, and its answer may be false for now.
    const int bar = m_pChart->TimeToIndex(date);
    return (bar > 0 && IsRealBar(m_pChart->GetBars()[bar - 1])) ||
           m_pChart->LoadBars(static_cast<int>(BarsSince(TimeToDateInt(date))));
}

// What is older needs more bars than a chart opens with. Single trades are those of one day.
long CDrawToolMgr::OldestDateInReach() const {
    const short period = m_pChart->GetPeriodType();
    // The limit on bars is turned into trading days: a weekly bar takes five of them. An empty
    // calendar gives 0, which callers must read as unknown.
    const double days = CTechKLineImp::c_maxBars / BarsPerDay(period, m_pChart->GetCustomPeriod()) + 1;
    const std::vector<int> reached = common::ITradeCalendar::instance()->getTradingDays(
        static_cast<int>(TimeToDateInt(CurrentServerTime())), period == PERIOD_TICK ? 1 : static_cast<int>(days));
    return reached.empty() ? 0 : reached.back();
}

// Gives the bars to load so that the figures of this period get the anchors they need, or 0 if
// none asks for more.
int CDrawToolMgr::CountNeededBars() {
    LoadFigures();
    double needed = 0;
    for (const Figure& figure : m_figures) {
        if (!figure->CountNeededAnchors() || figure->m_drawing.period != m_pChart->GetPeriodType())
            continue;
        int inReach = 0;
        double oldest = 0;
        for (int i = 0; i < figure->CountAnchors(); ++i) {
            const long date = static_cast<long>(figure->m_drawing.anchors[i].time / china::DATE_UNIT);
            const double bars = china::IsDate(date) ? BarsSince(date) : 0;
            // BarsSince estimates high, so a date beyond the limit gets a second chance by the
            // trading calendar.
            if (bars > 0 && (bars <= CTechKLineImp::c_maxBars || date >= OldestDateInReach())) {
                oldest = std::max(oldest, bars);
                ++inReach;
            }
        }
        // A figure with too few anchors in reach could not be placed anyway, so it does not make
        // the chart load more.
        if (inReach >= figure->CountNeededAnchors())
            needed = std::max(needed, oldest);
    }
    return static_cast<int>(std::min<double>(needed, CTechKLineImp::c_maxBars));
}

// After every change of a figure.
void CDrawToolMgr::Commit(const Figure& figure) {
    // Pass a copy, not m_pPending itself: the reference would turn null two lines on. The move
    // into the list comes first so that Delete can also remove a new figure.
    if (figure == m_pPending) {
        m_figures.push_back(figure);
        m_pPending = nullptr;
    }
    if (figure->IsReversed())
        return Delete({figure});
    Store().Put(figure->m_drawing, figure->GetArea().barCount);
    m_pChart->InvalidateRect({});
}

void CDrawToolMgr::Delete(const std::vector<Figure>& figures) {
    // Copied up front because DeleteDrawings passes m_figures itself, which the erasing below
    // empties before the store is told.
    std::vector<Drawing> drawings;
    for (const Figure& figure : figures) {
        drawings.push_back(figure->m_drawing);
        figure->Detach();
    }
    std::erase_if(m_figures, [](const Figure& figure) { return !figure->IsAttached(); });
    Store().Remove(drawings);
    m_pChart->InvalidateRect({});
}

CDrawToolMgr::Figure CDrawToolMgr::FindSelected() const {
    // A selected figure that is hidden does not count, so a key cannot delete what is not seen.
    const auto found = std::ranges::find_if(
        m_figures, [](const Figure& figure) { return figure->IsVisible() && figure->m_bSelected; });
    return found != m_figures.end() ? *found : nullptr;
}

// Only a line that is shown has a slope on the screen.
CDrawToolMgr::Figure CDrawToolMgr::FindParallelSource() const {
    // Searched from the back, so the last suitable line in the list is the source.
    const auto found = std::find_if(m_figures.rbegin(), m_figures.rend(), [](const Figure& figure) {
        const ToolType type = figure->m_drawing.type;
        return figure->IsVisible() && (type == TOOL_SEGMENT || type == TOOL_STRAIGHT);
    });
    return found != m_figures.rend() ? *found : nullptr;
}

void CDrawToolMgr::Select(const Figure& figure) {
    for (const Figure& each : m_figures) {
        // The exchange yields the former state, so a repaint is asked for only on a change. A null
        // figure deselects all.
        if (std::exchange(each->m_bSelected, each == figure) != (each == figure))
            m_pChart->InvalidateRect({});
    }
}

// --- The palette -----------------------------------------------------------------------------------------------------

void CDrawToolMgr::ShowPalette() {
    const HWND window = m_pChart->GetHWnd();
    if (!window)
        return;
    if (!m_pPalette)
        m_pPalette = std::make_unique<CDialogDrawTool>(*this);
    CPoint corner = m_pChart->GetPaletteCorner();
    ClientToScreen(window, &corner);
    m_pPalette->Open(window, corner);
    RefreshPalette();
}

void CDrawToolMgr::ClosePalette() {
    SelectTool(TOOL_NONE);
    // Sent as a cancel command, so the palette closes the way it does for its own user.
    if (m_pPalette && m_pPalette->GetSafeHwnd())
        m_pPalette->SendMessage(WM_COMMAND, IDCANCEL);
}

// A hidden chart lets go of its figures; Abandon leaves them marked for reading when they are next
// placed.
void CDrawToolMgr::FollowChart(bool visible) {
    if (!visible) {
        SelectTool(TOOL_NONE);
        Abandon();
    }
    if (m_pPalette)
        m_pPalette->FollowChart(visible);
}

void CDrawToolMgr::RefreshPalette() {
    if (m_pPalette)
        m_pPalette->RefreshCells(GetPaletteState());
}

CDrawToolMgr::PaletteState CDrawToolMgr::GetPaletteState() const {
    return {FindParallelSource() != nullptr, !m_figures.empty(), m_nTool};
}

void CDrawToolMgr::SelectTool(ToolType tool) {
    // Ends the editing while the old tool is still set; a new text is opened only after this call.
    EndEditing();
    m_nTool = tool;
    RefreshPalette();
}

void CDrawToolMgr::DeleteDrawings() {
    EndEditing();
    PlaceObjects();
    // A visible selection is deleted without a question; all the others go only after a yes.
    if (const Figure selected = FindSelected())
        return Delete({selected});
    if (m_figures.empty())
        return;
    // The question handles messages, so the figures may be exchanged meanwhile. If this one is
    // detached, the yes was meant for another set and nothing is deleted.
    const Figure witness = m_figures.front();
    const CString question =  // those of other periods cannot be seen
        ChartText(c_deleteAllDrawingsText) + "\n" +
        text::InUsersCharacters("%s，所有周期共%d条", m_pChart->GetCodeProperty()->name, m_figures.size());
    const int answer =
        ::MessageBox(m_pChart->GetHWnd(), question, ChartText(c_deleteAllCaptionText), MB_YESNO | MB_ICONQUESTION);
    if (answer == IDYES && witness->IsAttached())
        Delete(m_figures);
}

void CDrawToolMgr::SaveDrawings() {
    // Text still being typed has to reach the store before it is saved.
    EndEditing();
    Store().SaveAll();  // the settings tell of a failure themselves
}
