/*
 * Shows one security in several periods at once, in two rows. The first place belongs to a main
 * cell, which is either the minutes or bars of a chosen period; the seven others show bars of
 * fixed periods. Create makes both main cells, so SetKind merely picks one and has the grid
 * arranged anew. A new security goes to all cells, the hidden one included, and data is asked for
 * as a separate step.
 */
#include "charts/composition/MultiPeriodComposeMgr.h"

#include "diagram/foundation/DiagramVerbs.h"

int CMultiPeriodComposeMgr::Create(IDrawBaseParam* param) {
    // A second call keeps the existing cells and still reports success.
    if (m_mainMinutes)
        return 1;
    m_mainMinutes = MakeCell<CDrawFenShi>(param);
    m_mainBars = MakeCell<CDrawTechKLine>(param);
    for (const short period :
         {PERIOD_MINUTE5, PERIOD_MINUTE15, PERIOD_MINUTE30, PERIOD_MINUTE60, PERIOD_DAY, PERIOD_WEEK, PERIOD_MONTH}) {
        m_periodCells.push_back(MakeCell<CDrawTechKLine>(param));
        m_periodCells.back()->ChangePeriod(period, FALSE);
    }
    Arrange();
    return 1;
}

CComposeMgr::Cells CMultiPeriodComposeMgr::GetAllCells() const {
    if (!m_mainMinutes)
        return {};
    Cells cells{m_mainMinutes.get(), m_mainBars.get()};
    for (const auto& cell : m_periodCells)
        cells.push_back(cell.get());
    return cells;
}

CComposeMgr::Cells CMultiPeriodComposeMgr::GetShownCells() const {
    Cells cells = GetAllCells();
    // The minutes stand at 0 and the bars at 1 in the full list. Removing 1 keeps the minutes,
    // removing 0 keeps the bars, and either way the main cell ends up first.
    if (!cells.empty())
        cells.erase(cells.begin() + (m_bMainShowsMinutes ? 1 : 0));
    return cells;
}

// Spare pixels belong to no cell.
CRect CMultiPeriodComposeMgr::GetCellRect(int index) const {
    // Both divisions round down: a height of 301 gives two rows of 150 and leaves one pixel at the
    // bottom.
    const int width = m_rect.Width() / c_columns, height = m_rect.Height() / 2;
    const int left = m_rect.left + index % c_columns * width, top = m_rect.top + index / c_columns * height;
    return {left, top, left + width, top + height};
}

void CMultiPeriodComposeMgr::GetSeparators(std::vector<int>& xs, std::vector<int>& ys) const {
    for (int k = 1; k < c_columns; ++k)
        xs.push_back(m_rect.left + k * m_rect.Width() / c_columns);
    ys.push_back(m_rect.top + m_rect.Height() / 2);
}

void CMultiPeriodComposeMgr::SetCodeProperty(const common::CodeProperty* code) {
    // A null or empty code leaves the earlier security in place.
    if (!code || code->code.code.empty())
        return;
    CDrawBase::SetCodeProperty(code);
    if (code->code.type == common::TYPE_INDEX && m_mainBars && GetPeriod() == PERIOD_TICK)
        m_mainBars->ChangePeriod(PERIOD_DAY, FALSE);  // an index has no single trades
    for (CLightChart* cell : GetAllCells())
        cell->SetCode(m_codeProperty);
}

void CMultiPeriodComposeMgr::SetKind(short kind, short period) {
    m_bMainShowsMinutes = kind == CHART_FENSHI;
    // The period is ignored when the minutes are chosen, so the bars keep theirs until they
    // return.
    if (m_mainBars && !m_bMainShowsMinutes)
        m_mainBars->ChangePeriod(period, FALSE);
    Arrange();
}

// From the minutes to the bars, from any bars to the minutes.
int CMultiPeriodComposeMgr::OnKey(UINT key, UINT repeat, UINT flags) {
    if (key != VK_F5 || !m_mainBars)
        return CComposeMgr::OnKey(key, repeat, flags);
    // Any active cell other than the minutes leads to the minutes. The kind is worked out from the
    // period of the main bars, even when another cell is active.
    const bool toBars = GetActiveCell() == m_mainMinutes.get();
    const short kind = IChartKind::Of(toBars ? CHART_KLINE : CHART_FENSHI).Code(m_mainBars->GetPeriodType());
    OpenSecurity(m_pRegionNode, m_codeProperty.code, "", true, kind);
    return 1;
}

// The value carries a pointer whose type depends on the message. A new security is set before its
// data is asked for; a new indicator goes to all cells of bars, the hidden main one too, but not
// to the minutes. It needs the cells made by Create.
int CMultiPeriodComposeMgr::OnMessage(UINT message, LPARAM value) {
    if (message == DIAGRAM_SHOW_CODE) {
        SetCodeProperty(reinterpret_cast<const common::CodeProperty*>(value));
        RequestAllData(false);
    } else if (message == DIAGRAM_SHOW_INDICATOR) {
        SwitchIndicator(*m_mainBars, value);
        for (const auto& cell : m_periodCells)
            SwitchIndicator(*cell, value);
    } else {
        return 0;
    }
    return 1;
}
