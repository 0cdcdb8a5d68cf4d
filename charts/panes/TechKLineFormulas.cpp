// The trading system and the colouring of bars that a price pane shows.
#include "charts/data/SpecialIndicators.h"
#include "charts/panes/TechKLineImp.h"
#include "formula/Calcora.h"

void CTechKLineImp::SwitchFormula(CString& current, const CString& name, int indexType) {
    IFormulaCalc* calc = m_pManager->GetFormulaCalc();
    if (calc && current != name) {
        if (!current.IsEmpty())
            calc->RemoveIndex(current, indexType);
        if (!name.IsEmpty())
            calc->AddIndex(name, indexType, {});
    }
    current = name;
}

void CTechKLineImp::SetTradeFormula(const CString& name) {
    SwitchFormula(m_strTradeFormula, name, INDEX_TRADING);
}

void CTechKLineImp::SetColorFormula(const CString& name) {
    SwitchFormula(m_strColorFormula, name, INDEX_COLOR_KLINE);
}

void CTechKLineImp::AddToWish(ChartWish& wish) {
    if (!m_strTradeFormula.IsEmpty())
        wish.formulas.push_back({INDEX_TRADING, m_strTradeFormula});
    if (!m_strColorFormula.IsEmpty())
        wish.formulas.push_back({INDEX_COLOR_KLINE, m_strColorFormula});
}

const TechLines& CTechKLineImp::GetLines() const {
    return *m_pManager->GetFormulaLines({INDEX_TRADING, m_strTradeFormula}).lines;
}

// A formula may colour the bars wherever it is shown: over them, below them or as their colouring, which is asked last
// and wins. Of the servers' indicators one does.
KLineColors CTechKLineImp::GetBarColors() const {
    KLineColors colors;
    if (!m_strColorFormula.IsEmpty())
        colors.lines = m_pManager->GetFormulaLines({INDEX_COLOR_KLINE, m_strColorFormula}).lines.get();
    const ChartData* data = m_pManager->GetChartData();
    if (!data)
        return colors;
    for (const auto& [formula, held] : data->formulas) {
        const int special = formula.type == INDEX_TECHNICAL ? SpecialIndicatorId(formula.name) : 0;
        for (const auto& line : *held.lines) {
            if (line->flags & TECHLINE_KLINE_COLORS && (!special || special == c_mirroredIndicator))
                colors.perBar = &line->colors;
        }
    }
    return colors;
}
