/*
 * Lists a day's trades in narrow columns side by side, with a line where a new minute begins.
 * Trades come one at a time through AddTrade, which compares them with the last one kept to choose
 * between a new cell and rewriting the last. ShowTaken brings the row count and the title up to
 * date, and Draw adds the separators between columns on top of the base table.
 */
#include "reports/panels/TrendDetail.h"

#include "config/DatcCacheCfg.h"
#include "helpers/text/StringTableRef.h"
#include "platform/mfc/Dc.h"
#include "reports/table/CellText.h"

namespace {

constexpr int c_emptyTitle = 10338, c_countingTitle = 10339;
constexpr WORD c_figureFont = 2, c_timeFont = 4, c_gridColor = 512;

}  // namespace

CDrawTrendDetail::CDrawTrendDetail() {
    SetStyle(TABLE_SNAKE);
    SetRowHeight(22);
    SetColCount(1);
    CreateVerScroll(CDrawScrollBar::AT_END | 33);
    CreateTitle(1)->AddTextItem(QuoteText(c_emptyTitle), 0x40, 0, 1.0);
}

int CDrawTrendDetail::GetRequestData(IRequestCollector* collector, const common::CodeProperty* security, BOOL force) {
    // A security whose property is not known yet asks for nothing and returns 0.
    return security && PropertyOf(security->code) ? CTradeTable::GetRequestData(collector, security, force) : 0;
}

void CDrawTrendDetail::Forget() {
    CTradeTable::Forget();
    SetupColumn();
    m_pVerScroll->ModifyStyle(CDrawScrollBar::AT_END, 0);
    ShowTaken();
}

void CDrawTrendDetail::SetupColumn() {
    // The index test comes first, so a Shenzhen index gets 190 and not the 210 of cells with a
    // trade count.
    const auto [key, standard] = Code().type == common::TYPE_INDEX    ? std::pair("index", 190)
                                 : Code().market == common::MARKET_SZ ? std::pair("sz", 210)
                                                                      : std::pair("sh", 180);
    IQXDatcCacheCfg* sizes = FindSettings(&IQXInterfaceMng::GetDatcCacheCfg);
    const ColInfoStruct column{sizes ? sizes->GetCellWidth(key, standard) : standard, 0};
    SetColInfo(0, &column);
}

void CDrawTrendDetail::RemoveTrades() {
    RemoveAllCell();
    m_last.reset();
}

// A trade with the time of the one before is a newer state of it.
void CDrawTrendDetail::AddTrade(const common::DealTick& trade) {
    // After a trade at 10:09:59.000, another with that same time overwrites its row, while one at
    // 10:09:59.001 opens a new row.
    if (!m_last || m_last->time != trade.time) {
        const bool withCount = Code().market == common::MARKET_SZ && Code().type != common::TYPE_INDEX;
        const bool beginsMinute = m_last && MinuteOf(*m_last) != MinuteOf(trade);
        CreateTradeCell({{0.3, COLOR_HEADER, c_timeFont, ITEM_CENTER},
                         {withCount ? 0.3 : 0.36, COLOR_LEVEL, c_figureFont, ITEM_RIGHT},
                         {0.25, COLOR_LEVEL, c_figureFont, ITEM_RIGHT},
                         {0.15, COLOR_LEVEL, c_figureFont, ITEM_RIGHT}},
                        withCount, CELL_DOTTED_HORIZONTAL | (beginsMinute ? CELL_LINE_TOP : 0u), -1);
    }
    const int row = GetCellCount() - 1;
    Write(row, TIME, TimeText(trade));
    WriteFigures(row, trade);
    m_last = trade;
}

void CDrawTrendDetail::ShowTaken() {
    const int rows = GetCellCount();
    SetRowCount(rows);
    m_pTitle->ModifySItem(
        rows ? FillIn(QuoteText(c_countingTitle), std::to_string(rows).c_str()) : QuoteText(c_emptyTitle), 0);
}

int CDrawTrendDetail::Draw(CDC* dc) {
    if (!CTradeTable::Draw(dc))
        return 0;
    const ColInfoStruct* column = GetColInfo(0);
    // A width of 0 would keep x from moving and the loop below from ending.
    if (!column || column->width <= 0 || GetRowCount() == 0)
        return 1;
    const CRect table = GetTableRect();
    // From 0 to 600 with columns of 180, lines fall at 180 and 360; at 540 no full column follows.
    for (int x = table.left + column->width; x + column->width <= table.right; x += column->width)
        dc->FillSolidRect(x, table.top, 1, table.Height(), DrawTool::GetColor(c_gridColor));
    return 1;
}
