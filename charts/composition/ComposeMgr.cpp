/*
 * Runs several small charts as one diagram. A derived class says which cells exist, which are
 * shown and where they lie; this base places them, hands them input and draws them. The active
 * cell is kept as an index into the shown cells, so whoever changes that list must call Arrange,
 * which sets places, highlight and visibility anew. Keys, pointer moves and double clicks go to
 * the active cell, a click to the cell under the pointer.
 */
#include "charts/composition/ComposeMgr.h"

#include <algorithm>

#include "diagram/foundation/Paper.h"
#include "keyboard/Searchers.h"

CLightChart* CComposeMgr::GetActiveCell() const {
    const Cells cells = GetShownCells();
    return m_nActive < static_cast<int>(cells.size()) ? cells[m_nActive] : nullptr;
}

void CComposeMgr::SetRegionNode(IRegionNode* node) {
    CDrawBase::SetRegionNode(node);
    for (CLightChart* cell : GetAllCells())
        cell->SetRegionNode(node);
}

BOOL CComposeMgr::SetRect(CRect rect) {
    CDrawBase::SetRect(rect);
    const Cells cells = GetShownCells();
    // An empty rectangle leaves the cells where they were.
    for (int i = 0; !rect.IsRectEmpty() && i < static_cast<int>(cells.size()); ++i)
        cells[i]->SetRect(GetCellRect(i));
    return TRUE;
}

// A page that comes back may get another security only now: what it had is not asked for in vain.
void CComposeMgr::SetVisible(BOOL visible) {
    CDrawBase::SetVisible(visible);
    // Showing is put off through the mailbox so that a new security can arrive first; hiding takes
    // effect at once.
    if (visible)
        m_mailbox.Post([this] { ShowCells(); });
    else
        ShowCells();
}

void CComposeMgr::ShowCells() {
    const Cells shown = GetShownCells();
    // The visibility is read when this runs, not when it was posted. If the grid is hidden again
    // in between, the cells stay hidden.
    for (CLightChart* cell : GetAllCells())
        cell->SetVisible(m_bVisible && std::ranges::count(shown, cell));
}

void CComposeMgr::Arrange() {
    SetRect(m_rect);
    // The active place is kept if it still exists among the shown cells, else the first takes
    // over.
    Activate(GetActiveCell() ? m_nActive : 0);
    ShowCells();
    InvalidateRegion(nullptr, FALSE);
}

void CComposeMgr::Activate(int index) {
    m_nActive = index;
    const CLightChart* active = GetActiveCell();
    // Goes through the hidden cells too, so that one that was swapped out loses its highlight.
    for (CLightChart* cell : GetAllCells()) {
        if (cell->IsSelected() != (cell == active))
            cell->SetSelected(cell == active);
    }
}

void CComposeMgr::RequestAllData(bool again) {
    for (CLightChart* cell : GetShownCells())
        cell->RequestData(again);
}

// The collector gets nothing from here, as the cells ask for their data themselves.
int CComposeMgr::GetRequestData(IRequestCollector*, const common::CodeProperty*, BOOL force) {
    RequestAllData(force != 0);
    return 0;
}

void CComposeMgr::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    // Of the page's messages these two alone are passed on, and hidden cells get them as well.
    if (id != LAYOUT_SETTINGS_CHANGED && id != LAYOUT_PAGE_LEFT)
        return;
    for (CLightChart* cell : GetAllCells())
        cell->OnLayoutNotify(id, param);
}

void CComposeMgr::SwitchIndicator(CDrawTechKLine& cell, LPARAM entry) {
    if (const auto* chosen = reinterpret_cast<const IndicatorEntry*>(entry))
        cell.SwitchIndicator(chosen->name, chosen->indexType);
}

int CComposeMgr::MouseDown(UINT flags, CPoint point, qxRefMouseMsg* extra) {
    const Cells cells = GetShownCells();
    for (int i = 0; i < static_cast<int>(cells.size()); ++i) {
        if (!cells[i]->GetRect().PtInRect(point))
            continue;
        if (i == m_nActive)
            return cells[i]->MouseDown(flags, point, extra);
        // The newly clicked cell handles the click before it becomes active. Its own answer is
        // dropped and 1 is returned, as the highlight has moved.
        cells[i]->MouseDown(flags, point, extra);
        Activate(i);
        return 1;
    }
    return 0;
}

int CComposeMgr::MouseDBDown(UINT, CPoint point, qxRefMouseMsg*) {
    CLightChart* cell = GetActiveCell();
    // A double click counts only on the panes of the active cell; elsewhere 0 is returned.
    return cell && cell->HitTestPanes(point) ? cell->OpenFullChart() : 0;
}

int CComposeMgr::MouseMove(UINT flags, CPoint point, qxRefMouseMsg* extra) {
    CLightChart* cell = GetActiveCell();
    return cell ? cell->MouseMove(flags, point, extra) : 0;
}

int CComposeMgr::OnKey(UINT key, UINT repeat, UINT flags) {
    CLightChart* cell = GetActiveCell();
    if (!cell)
        return 0;
    return key == VK_RETURN ? cell->OpenFullChart() : cell->OnKey(key, repeat, flags);
}

// A push asks for its own cell alone; the others are left as they are.
int CComposeMgr::Draw(CDC* dc) {
    if (!dc || m_rect.IsRectEmpty())
        return 0;
    dc->FillSolidRect(&m_rect, PaperOf(*dc, ChartColor(CHART_BACKGROUND).color));
    for (CLightChart* cell : GetShownCells()) {
        const CRect rect = cell->GetRect();
        // The test for visibility saves work on the screen and is skipped in print.
        if (!dc->IsPrinting() && !dc->RectVisible(&rect))
            continue;
        cell->Draw(dc);
        if (cell->IsSelected())
            cell->DrawOverlay(dc);
    }
    // The lines come last, so that no cell paints over them.
    std::vector<int> xs, ys;
    GetSeparators(xs, ys);
    for (const int x : xs)
        dc->FillSolidRect(x, m_rect.top, 1, m_rect.Height(), ChartColor(CHART_TREND_GRID_V).color);
    for (const int y : ys)
        dc->FillSolidRect(m_rect.left, y, m_rect.Width(), 1, ChartColor(CHART_TREND_GRID_H).color);
    return 0;
}
