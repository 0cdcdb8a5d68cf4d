/*
 * Writes market prices into the rows of held stocks and works out their profit. OnNewHoldings
 * finds a quote key for the rows, drops prices of what is no longer held, subscribes, and puts the
 * remembered prices on the rows again. After that OnQuote turns ticks into prices, remembers them,
 * and has Revalue update and announce the matching rows.
 */
#include "trade/logic/stock/StockHoldValuer.h"

#include "marketdata/IQuoteLine.h"
#include "marketdata/SecurityKind.h"
#include "trade/TradeData.h"
#include "trade/model/ExchangeType.h"
#include "trade/model/StockLists.h"

namespace {

// The same digits name a stock in Shenzhen and an index in Shanghai.
bool IsQuoteOf(const CodeInfo& key, const IStockHoldItem& row) {
    // The low four bits of the type are zero for an index: 0x1101 leaves 1 and passes, 0x1100
    // leaves 0 and is refused.
    const bool index = (key.type & 0xF) == 0;
    return !index && row.GetStockCode().Str() == FormatCodeKey(key) &&
           row.GetExchangeType() == ExchangeTypeOfMarket(key.type);
}

}  // namespace

CStockHoldValuer::CStockHoldValuer(ITradeDataCore& data)
    : m_data(data),
      m_quotes(
          nullptr, [this](const QuoteReplyRecord& record) { OnQuote(record); },
          [this] {
              // Cleared first, or OnNewHoldings would put the old prices back on the rows.
              m_prices.clear();
              OnNewHoldings();
          }) {}

bool CStockHoldValuer::FindKey(const IStockHoldItem& row, CodeInfo& key) const {
    // Stock, B share, bond and fund of Shanghai and of Shenzhen. The code alone may find the other exchange's.
    for (const uint16_t type : {0x1101, 0x1201, 0x1102, 0x1202, 0x1103, 0x1203, 0x1104, 0x1204}) {
        StockUserInfo info;
        key = CodeInfo::FromText(type, row.GetStockCode());
        if (IsQuoteOf(key, row) && m_quotes.LookupQuoteRecord(key, info)) {
            // The record's own key can differ from the one asked for, so the row is compared with
            // it once more.
            key = info.key;
            return IsQuoteOf(key, row) && !IsRepo(CodeIDFromCodeInfo(key));  // a rate is no price for what is held
        }
    }
    return false;
}

void CStockHoldValuer::OnNewHoldings() {
    if (IQuoteLine::instance()->get().broken)  // the broker's prices are the newer ones
        m_prices.clear();
    const IStockHoldList* holds = m_data.GetStockHoldList();
    std::vector<CodeInfo> keys;
    for (int i = 0; holds && i < holds->GetCount(); ++i) {
        if (CodeInfo key; holds->GetAt(i) && FindKey(*holds->GetAt(i), key))
            keys.push_back(key);
    }
    std::erase_if(m_prices, [&](const auto& price) { return std::ranges::find(keys, price.first) == keys.end(); });
    m_quotes.Subscribe(std::move(keys));
    // Walks a copy: Revalue notifies, and a listener that leads back here could change m_prices
    // during the loop.
    for (const auto& [key, price] : decltype(m_prices)(m_prices))
        Revalue(key, price);
}

void CStockHoldValuer::OnQuote(const QuoteReplyRecord& record) {
    StockUserInfo info;
    const int last = record.IsStock() ? record.Stock().block.last : 0;
    if (last <= 0 || !m_quotes.LookupQuoteRecord(record.key, info) || info.priceScale <= 0)
        return;
    // Quotes are whole numbers: 12340 with a scale of 1000 is 12.34. The test above keeps a scale
    // of 0 out of the division.
    const double price = static_cast<double>(last) / info.priceScale;
    m_prices[record.key] = price;
    Revalue(record.key, price);
}

void CStockHoldValuer::Revalue(const CodeInfo& key, double price) {
    const Held<IStockHoldList> holds = Share(m_data.GetStockHoldList());
    for (int i = 0; holds && i < holds->GetCount(); ++i) {
        IStockHoldItem* row = holds->GetAt(i);
        if (!row || !IsQuoteOf(key, *row))
            continue;
        row->SetLastPrice(price);
        // Bought at 10.00, now 10.50, 200 held: the profit is 100.00.
        row->SetIncomeBalance((row->GetLastPrice() - row->GetCostPrice()) * row->GetCurrentAmount());
        m_data.NotifyItem(row, 1, TradeData_StockHold);
    }
}
