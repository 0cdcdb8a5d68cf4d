#include "trade/logic/futures/FuturesHoldValuer.h"

#include <algorithm>

#include "trade/FuturesBiz.h"
#include "trade/TradeData.h"

CFuturesHoldValuer::CFuturesHoldValuer(ITradeDataCore& data)
    : m_data(data),
      m_subscription(
          nullptr, [this](const QuoteReplyRecord& record) { OnQuote(record); }, [this] { SubscribeHoldQuotes(); }) {}

const FutuQuoteData* CFuturesHoldValuer::FindQuote(CString code) const {
    const auto found = m_quotes.find(code.MakeUpper());
    return found == m_quotes.end() ? nullptr : &found->second;
}

void CFuturesHoldValuer::SetContracts(IFuturesContractInfoList* contracts) {
    m_contracts = Share(contracts);
    Revalue("");
}

void CFuturesHoldValuer::SubscribeHoldQuotes() {
    const IFuturesHoldList* holds = m_data.GetFuturesHoldList();
    std::vector<CodeInfo> keys;
    for (int i = 0; holds && i < holds->GetCount(); ++i) {
        const IFuturesHoldItem* hold = holds->GetAt(i);
        if (StockUserInfo info;
            hold && m_subscription.LookupQuoteRecord(hold->GetContractCode(), c_futuresMarket, info))
            keys.push_back(info.key);
    }
    // A quote that is no longer followed must not price an order later.
    std::erase_if(m_quotes, [&](const auto& quote) { return std::ranges::count(keys, quote.second.info.key) == 0; });
    m_subscription.Subscribe(std::move(keys));
    Revalue("");
}

void CFuturesHoldValuer::OnQuote(const QuoteReplyRecord& record) {
    StockUserInfo info;
    if (!record.IsFutures() || !m_subscription.LookupQuoteRecord(record.key, info) || info.priceScale <= 0)
        return;
    const CString code = CString(FormatCodeKey(record.key)).MakeUpper();
    m_quotes[code] = {info, record.Futures()};
    Revalue(code);
}

void CFuturesHoldValuer::Revalue(const CString& code) {
    const Held<IFuturesHoldList> holds = Share(m_data.GetFuturesHoldList());
    for (int i = 0; holds && i < holds->GetCount(); ++i) {
        IFuturesHoldItem* hold = holds->GetAt(i);
        if (hold && (code.IsEmpty() || !hold->GetContractCode().CompareNoCase(code)) && MarkToMarket(*hold))
            m_data.NotifyItem(hold, 1, TradeData_FuturesHold);
    }
}

// The broker's profit holds for the row's last price. The two only ever move together, or the step between is lost.
bool CFuturesHoldValuer::MarkToMarket(IFuturesHoldItem& hold) const {
    const FutuQuoteData* quote = FindQuote(hold.GetContractCode());
    const IFuturesContractInfoItem* contract =
        m_contracts ? m_contracts->FindContract(hold.GetContractCode()) : nullptr;
    if (!quote || !contract || quote->body.last <= 0)
        return false;
    if (quote->body.preSettlement > 0)
        hold.SetFutuPrejisuanPrice(quote->Price(quote->body.preSettlement));
    const double last = quote->Price(quote->body.last);
    const double base = hold.GetFutuLastPrice() > 0 ? hold.GetFutuLastPrice() : hold.GetFutuPrejisuanPrice();
    const double rise = base > 0 ? last - base : 0;
    const double profit =
        (hold.GetEntrustBs() == FuturesSide_Sell ? -rise : rise) * hold.GetRealAmount() * contract->GetAmountPerHand();
    hold.SetHoldProfit(hold.GetHoldProfit() + profit);
    hold.SetHoldProfitFloat(hold.GetHoldProfitFloat() + profit);
    hold.SetFutuLastPrice(last);
    return true;
}
