#include "charts/composition/MultiStockComposeMgr.h"

#include <algorithm>

CComposeMgr::Cells CMultiStockComposeMgr::CellsOf(short kind) const {
    Cells cells;
    for (size_t i = 0; i < (kind == CHART_KLINE ? m_barCells.size() : m_minuteCells.size()); ++i)
        cells.push_back(kind == CHART_KLINE ? static_cast<CLightChart*>(m_barCells[i].get()) : m_minuteCells[i].get());
    return cells;
}

CComposeMgr::Cells CMultiStockComposeMgr::GetAllCells() const {
    Cells cells = CellsOf(CHART_FENSHI);
    for (const auto& cell : m_barCells)
        cells.push_back(cell.get());
    return cells;
}

int CMultiStockComposeMgr::Create(IDrawBaseParam* param) {
    ResizeGrid(param);
    Arrange();
    return 1;
}

void CMultiStockComposeMgr::ResizeGrid(IDrawBaseParam* param) {
    const size_t count = m_nSize * m_nSize;
    m_minuteCells.resize(std::min(m_minuteCells.size(), count));
    m_barCells.resize(std::min(m_barCells.size(), count));
    while (m_nKind == CHART_FENSHI && m_minuteCells.size() < count)
        m_minuteCells.push_back(MakeCell<CDrawFenShi>(param));
    while (m_nKind == CHART_KLINE && m_barCells.size() < count) {
        m_barCells.push_back(MakeCell<CDrawTechKLine>(param));
        m_barCells.back()->SetPeriodLabel(CDrawBottom::withoutMenu);
        m_barCells.back()->ChangePeriod(m_nPeriod, FALSE);
        m_barCells.back()->TakeIndicators(*m_barCells.front());
    }
}

// The last column and the last row take the spare pixels.
CRect CMultiStockComposeMgr::GetCellRect(int index) const {
    const int width = m_rect.Width() / m_nSize, height = m_rect.Height() / m_nSize;
    const int column = index % m_nSize, row = index / m_nSize;
    const int left = m_rect.left + column * width, top = m_rect.top + row * height;
    return {left, top, column == m_nSize - 1 ? int(m_rect.right) : left + width,
            row == m_nSize - 1 ? int(m_rect.bottom) : top + height};
}

void CMultiStockComposeMgr::GetSeparators(std::vector<int>& xs, std::vector<int>& ys) const {
    for (int k = 1; k < m_nSize; ++k) {
        xs.push_back(GetCellRect(k).left);
        ys.push_back(GetCellRect(k * m_nSize).top);
    }
}

// A security that is not in the list leaves the grid as it is, unless that would leave it empty.
void CMultiStockComposeMgr::SetCodeProperty(const common::CodeProperty* code) {
    if (!code || code->code.code.empty())
        return;
    CDrawBase::SetCodeProperty(code);
    CCodePropertyArray list;
    if (m_pRegionNode)
        m_pRegionNode->GetStockList(list);
    std::vector<common::CodeProperty> stocks;
    for (int i = 0; i < list.GetSize(); ++i)
        stocks.push_back(list[i]);
    auto found = std::ranges::find(stocks, m_codeProperty.code, &common::CodeProperty::code);
    if (found == stocks.end() && !m_stocks.empty())
        return;
    if (found == stocks.end())
        found = stocks.insert(stocks.begin(), m_codeProperty);
    m_nFirst = static_cast<int>(found - stocks.begin());
    m_stocks = std::move(stocks);
    FillFromList();
    Activate(0);  // that is where commands act
}

void CMultiStockComposeMgr::FillFromList(size_t firstCell) {
    const Cells cells = GetShownCells();
    for (size_t i = firstCell; i < cells.size(); ++i)
        cells[i]->SetCode(i < m_stocks.size() ? m_stocks[(m_nFirst + i) % m_stocks.size()] : common::CodeProperty());
}

int CMultiStockComposeMgr::OnMouseWheel(UINT, short delta, CPoint) {
    if (const int steps = m_wheel.Turn(delta))
        TurnPage(steps < 0);
    return 1;
}

void CMultiStockComposeMgr::TurnPage(bool forward) {
    const int length = static_cast<int>(m_stocks.size()), page = m_nSize * m_nSize;
    if (length < page)
        return;
    m_nFirst = (m_nFirst + (forward ? page : length - page)) % length;
    CDrawBase::SetCodeProperty(&m_stocks[m_nFirst]);
    FillFromList();
}

void CMultiStockComposeMgr::ApplyGridSize(int size) {
    size = size >= 2 && size <= 4 ? size : 2;
    if (size == m_nSize)
        return;
    m_nSize = size;
    const size_t kept = GetShownCells().size();  // with what was typed into them
    ResizeGrid(nullptr);
    FillFromList(kept);
    Arrange();
}

// The other kind takes over cell by cell: a security that was typed into one stays there.
void CMultiStockComposeMgr::SetKind(short kind, short period) {
    const Cells before = GetShownCells();
    m_nKind = kind;
    if (kind == CHART_KLINE) {
        m_nPeriod = period;
        for (const auto& cell : m_barCells)
            cell->ChangePeriod(period, period == PERIOD_CUSTOM);
    }
    ResizeGrid(nullptr);
    const Cells now = GetShownCells();
    for (size_t i = 0; i < std::min(before.size(), now.size()); ++i)
        now[i]->SetCode(*before[i]->GetCodeProperty());
    Arrange();
}

int CMultiStockComposeMgr::OnKey(UINT key, UINT repeat, UINT flags) {
    if (key != VK_F5)
        return CComposeMgr::OnKey(key, repeat, flags);
    SetKind(m_nKind == CHART_KLINE ? CHART_FENSHI : CHART_KLINE, PERIOD_DAY);
    return 1;
}

int CMultiStockComposeMgr::OnMessage(UINT message, LPARAM value) {
    if (message == DIAGRAM_SHOW_INDICATOR) {
        if (m_nKind != CHART_KLINE)  // small minutes have none
            SetKind(CHART_KLINE, m_nPeriod);
        for (const auto& cell : m_barCells)
            SwitchIndicator(*cell, value);
        return 1;
    }
    if (message != DIAGRAM_SHOW_CODE)
        return 0;
    if (CLightChart* cell = GetActiveCell())
        cell->GetRequestData(nullptr, reinterpret_cast<const common::CodeProperty*>(value), FALSE);
    return 1;
}

void CMultiStockComposeMgr::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    if (id != LAYOUT_COMPOSITION || !param)
        return CComposeMgr::OnLayoutNotify(id, param);
    const int word = param->GetInt("int", 0), asked = word & 0xF;
    const short kind = asked == CHART_FENSHI || asked == CHART_KLINE ? static_cast<short>(asked) : m_nKind;
    SetKind(kind, word & 0xF0 ? TechTypeToPeriod(word & 0xF0) : m_nPeriod);
}

bool CMultiStockComposeMgr::GetActiveCode(common::CodeProperty& out) const {
    CLightChart* cell = GetActiveCell();
    if (!cell || !cell->HasCode())
        return false;
    out = *cell->GetCodeProperty();
    return true;
}
