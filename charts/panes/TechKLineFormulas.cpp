// The trading system and the colouring of bars that a price pane shows.
#include "charts/panes/TechKLineImp.h"
#include "formula/Calcora.h"

void CTechKLineImp::ClearLines() {
    m_lines.clear();
    m_colorLines.clear();
}

void CTechKLineImp::SetLines(TechLines lines, TechLines colorLines) {
    m_lines = std::move(lines);
    m_colorLines = std::move(colorLines);
}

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

int CTechKLineImp::CalcFormulaLines(TechLines& lines, TechLines& colorLines) {
    lines.clear();
    colorLines.clear();
    if (m_pManager->GetChartType() != CHART_KLINE || !IsPricePane())
        return 0;
    CalcLinesOf(m_strTradeFormula, INDEX_TRADING, lines);
    CalcLinesOf(m_strColorFormula, INDEX_COLOR_KLINE, colorLines);
    return static_cast<int>(lines.size() + colorLines.size());
}

void CTechKLineImp::CalcLinesOf(const CString& name, int indexType, TechLines& lines) {
    IFormulaCalc* calc = m_pManager->GetFormulaCalc();
    const int bars = m_pManager->CountBars();
    if (!calc || name.IsEmpty() || bars == 0)
        return;
    for (int i = calc->GetLineCount(name, indexType); i > 0; --i)
        lines.emplace_back(std::make_unique<CTechLineData>())->AllocValues(bars);
    std::vector<CTechLineData*> pointers = Pointers(lines);
    if (!pointers.empty())
        calc->GetDrawData(name, indexType, &pointers);
}

std::vector<int> CTechKLineImp::GetBarColors() const {
    for (const auto& line : m_lines) {
        if (line->flags & TECHLINE_KLINE_COLORS)
            return line->colors;
    }
    return {};
}
