/*
 * Holds what tables with one trade in a cell share: asking for a day's trades, taking the answer
 * and the live pushes, and writing the figures. An answer replaces the rows through RemoveTrades
 * and TakeHistory, while a push goes straight to AddTrade; the derived table decides what becomes
 * of a row. Two flags, reset by Forget, tell Draw whether to put up a notice.
 */
#include "reports/panels/TradeTable.h"

#include "helpers/text/ValueFormat.h"
#include "outside/sharedon/ChinaTime.h"
#include "platform/mfc/Dc.h"
#include "reports/table/CellText.h"

void CTradeTable::Forget() {
    m_shared = PropertyOf(Code());
    m_hasTrades = m_isAnswered = false;
    RemoveTrades();
}

void CTradeTable::subscribeData() {
    // A negative id means the request was refused. No answer will follow, so it counts as answered
    // and the notice can show.
    m_isAnswered = m_feed.RequestTrades(Code(), m_date) < 0;
}

// It comes again after every break of the line.
void CTradeTable::onHistoryDealTick(int, const common::Result& result, std::vector<common::DealTick>& trades) {
    // Set before the result is checked, so that a failure also ends the wait; the rows already
    // there stay.
    m_isAnswered = true;
    if (!result.ok)
        return;
    m_hasTrades = !trades.empty();
    // Without this a repeated answer would add the whole day below itself.
    RemoveTrades();
    TakeHistory(trades);
}

void CTradeTable::TakeHistory(const std::vector<common::DealTick>& trades) {
    for (const common::DealTick& trade : trades)
        AddTrade(trade);
}

void CTradeTable::onRealTimeDealTick(int, const common::Result& result, const common::DealTick& trade) {
    if (!result.ok)
        return;
    m_hasTrades = true;
    AddTrade(trade);
}

void CTradeTable::CreateTradeCell(std::initializer_list<ItemStyle> styles, bool withCount, DWORD cellFlags, int row) {
    CArray<ItemConstructionStruct, const ItemConstructionStruct&> items;
    for (const ItemStyle& style : styles) {
        // The count is the fourth item, so without it the list stops after time, price and volume.
        if (withCount || items.GetSize() < COUNT)
            items.Add({"", style.color, style.font, style.flags, style.share, 0});
    }
    CreateCell(items, cellFlags, row);
}

void CTradeTable::Write(int row, Item item, const std::string& text, WORD color, DWORD add, DWORD remove) {
    SetCellText(row, item, text.c_str(), color, 0, add, remove, FALSE);
}

void CTradeTable::WriteFigures(int row, const common::DealTick& trade) {
    const common::CodeProperty& security = Security();
    const WORD side = trade.direction == 0 ? COLOR_RISE : trade.direction == 1 ? COLOR_FALL : COLOR_LEVEL;
    Write(row, PRICE, NumberText(trade.price, security.priceUnit, security.decimals, 0),
          ColorAgainst(trade.price, security.preClose));
    Write(row, VOLUME, NumberText(trade.volume, security.lotSize, 0, VF_ZERO_DASH | VF_INT64), side);
    Write(row, COUNT, std::to_string(trade.tradeCount), COLOR_LEVEL);
}

std::string CTradeTable::TimeText(const common::DealTick& trade) {
    // A tail of 93057500 below the date becomes 93057, then 9, 30 and 57, printed as 09:30:57.
    const int time = static_cast<int>(trade.time % china::DATE_UNIT / 1000);
    CString text;
    text.Format("%02d:%02d:%02d", time / 10000, time / 100 % 100, time % 100);
    return text.Str();
}

int CTradeTable::Draw(CDC* dc) {
    if (!CDrawTableBase::Draw(dc))
        return 0;
    if (m_hasTrades || !m_isAnswered)
        return 1;
    DrawNotice(dc, m_date ? "只提供当日的分时成交" : "暂无数据", 1, COLOR_HEADER);
    return 1;
}
