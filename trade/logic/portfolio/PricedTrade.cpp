/*
 * Runs the lines of one basket or combination trade: it takes in holdings and quotes, derives each
 * line's price and amount from them, and tells the listeners. Quotes arrive in OnDataArrive and
 * are kept by security, so that a change of the pricing rule can be worked out at once from the
 * last one. Before sending, amounts follow the holdings and, for trades by value, the prices,
 * unless the user has typed one. Afterwards only NoteOrder and TakeBack move amounts here, while
 * prices go on following the quotes.
 */
#include "trade/logic/portfolio/PricedTrade.h"

#include <algorithm>
#include <cmath>

#include "trade/Account.h"
#include "trade/StockBiz.h"
#include "trade/logic/portfolio/Neighbours.h"
#include "trade/logic/portfolio/Pricing.h"
#include "trade/model/ExchangeType.h"
#include "trade/model/StockLists.h"

namespace {

constexpr int c_codeLength = 6;

// An amount other than the one last reckoned was typed, and stays. That is noted, for what is typed later may equal it.
bool HasTypedAmount(CTradeLine& line) {
    // Reckoned 1000 and typed 800, the two differ and the flag is set; typed back to 1000 they
    // agree, yet the flag holds. SetAmount clears it.
    line.SetKeepsAmount(line.GetKeepsAmount() || line.GetWaitEntrustAmount() != line.GetTotalNeedEntrustAmount());
    return line.GetKeepsAmount();
}

}  // namespace

void CPricedTrade::InitQuote() {
    m_relay.Register("篮子买卖行情订阅");
}

CTradeLine* CPricedTrade::FindProcessDetail(int processId) {
    for (int i = 0; CTradeLine* line = LineAt(i); ++i) {
        if (line->GetProcessID() == processId)
            return line;
    }
    return nullptr;
}

CTradeLine* CPricedTrade::FindProcessDetailByDetailId(int detailId) {
    for (int i = 0; CTradeLine* line = LineAt(i); ++i) {
        if (line->GetDetailID() == detailId)
            return line;
    }
    return nullptr;
}

void CPricedTrade::EmptyLines() {
    RemoveLines();
    NotifyListeners(PortfolioCode_LinesEmptied, Id());
}

// A positive id makes IsSent true, and from then on the amounts and all settings but those of the
// price are fixed.
void CPricedTrade::SetId(int id) {
    GetProcessItem().SetTradeID(id);
    for (int i = 0; CTradeLine* line = LineAt(i); ++i)
        line->SetTradeID(id);
    for (CTradeOrder* order : Orders())
        order->SetTradeID(id);
}

void CPricedTrade::FillLine(CTradeLine& line, const CConstituent& constituent, const CTradeRecord& trade) {
    line.SetDetailID(constituent.GetDetailID());
    line.SetStockCode(constituent.GetStockCode());
    line.SetStockName(constituent.GetStockName());
    line.SetExchangeType(constituent.GetExchangeType());
    line.SetRatio(constituent.GetRatio());
    line.SetAbsRatio(constituent.GetAbsRatio());
    line.SetTradeID(trade.GetTradeID());
    line.SetUseHold(trade.GetUseHold());
    line.SetSelectFlag(1);
}

// Without a stock business the sellable amount becomes 0, while the current amount stays at its
// last value.
void CPricedTrade::ReadHolding(CTradeLine& line) {
    int64_t sellable = 0;
    if (IStockBiz* stocks = StockBizOf(m_account)) {
        line.SetCurrentAmount(stocks->GetHoldAmounts(line.GetStockCode(), line.GetExchangeType(),
                                                     GetProcessItem().GetTradeUnit(), sellable));
    }
    line.SetEnableSellAmount(sellable);
}

void CPricedTrade::SetAmount(CTradeLine& line) {
    ReadHolding(line);
    const int64_t amount = AmountOf(GetProcessItem(), line, IsByValue(), line.GetCurrentAmount());
    // The waiting and the total amount must be set alike, for a later difference between them is
    // read as typing.
    line.SetWaitEntrustAmount(amount);
    line.SetNeedEntrustAmount(amount);
    line.SetTotalNeedEntrustAmount(amount);
    line.SetKeepsAmount(false);
}

// Overwrites a typed amount too. FollowHolding therefore asks first, while a changed trade setting
// means to reckon anew.
void CPricedTrade::RecomputeAmount(CTradeLine& line) {
    if (IsSent())
        return;
    SetAmount(line);
    NotifyListeners(PortfolioCode_Amount, &line);
}

void CPricedTrade::FollowHolding(CTradeLine& line) {
    // Taken before ReadHolding writes over both numbers.
    const std::pair former(line.GetCurrentAmount(), line.GetEnableSellAmount());
    ReadHolding(line);
    if (former != std::pair(line.GetCurrentAmount(), line.GetEnableSellAmount()) && !HasTypedAmount(line))
        RecomputeAmount(line);
    NotifyListeners(PortfolioCode_Holding, &line);
}

void CPricedTrade::UpdateHoldings(const IStockHoldItem* changed) {
    const auto isChanged = [&](const CTradeLine& line) {
        return !changed || (changed->GetStockCode() == line.GetStockCode() &&
                            changed->GetExchangeType() == ExchangeTypeOfMarket(line.GetExchangeType()) &&
                            changed->GetTradeUnit() == GetProcessItem().GetTradeUnit());
    };
    // IsSent and the line are asked for in every round, as a listener told by FollowHolding may
    // send the trade or empty its lines.
    for (int i = 0; CTradeLine* line = IsSent() ? nullptr : LineAt(i); ++i) {
        if (isChanged(*line))
            FollowHolding(*line);
    }
}

bool CPricedTrade::SetParam(int kind, double value) {
    CTradeRecord& trade = GetProcessItem();
    // A double beyond the range of int has no defined conversion, hence the clamp. It does not
    // stop a NaN, which SetEntrustParam has turned away before.
    const int whole = static_cast<int>(std::clamp<double>(value, INT32_MIN, INT32_MAX));
    switch (kind) {
        case EntrustParam_PriceType:
            return trade.SetPriceType(whole), true;
        case EntrustParam_PricePYUnit:
            return trade.SetPricePYUnit(whole), true;
        case EntrustParam_PricePY:
            return trade.SetPricePY(value), true;
        case EntrustParam_TradeType:
            return trade.SetTradeType(whole), true;
        case EntrustParam_EntrustPiece:
            return trade.SetEntrustPiece(whole), true;
        case EntrustParam_EntrustBS:
            return trade.SetEntrustBS(whole), true;
        case EntrustParam_UseHold:
            return trade.SetUseHold(whole), true;
        default:
            return false;
    }
}

void CPricedTrade::SetEntrustParam(int kind, double value) {
    // Relies on the price kinds being numbered in one run from PriceType to PricePY. These alone
    // may still change once the trade is sent.
    const bool isOfPrice = kind >= EntrustParam_PriceType && kind <= EntrustParam_PricePY;
    if (!std::isfinite(value) || (IsSent() && !isOfPrice) || !SetParam(kind, value))
        return;
    // The order matters: the direction decides which side's price is taken, and an amount by value
    // is divided by that price. Reckoned earlier, the amount would rest on the former price.
    for (int i = 0; CTradeLine* line = LineAt(i); ++i) {
        if (kind == EntrustParam_EntrustBS)
            OnDirectionChanged(*line);
        if (isOfPrice || kind == EntrustParam_EntrustBS)
            Reprice(*line);
        if (!isOfPrice)
            RecomputeAmount(*line);
        if (kind == EntrustParam_TradeType)
            NotifyListeners(PortfolioCode_TradeType, line);
        else if (kind == EntrustParam_EntrustBS)
            NotifyListeners(PortfolioCode_Direction, line);
    }
}

// Records an order for the whole waiting amount of the line. With 300 waiting and 200 hanging, the
// order gets 300 and the line ends with 0 waiting and 500 hanging. The order must read the amount
// before it is set to 0.
CTradeOrder& CPricedTrade::NoteOrder(CTradeLine& line, const CString& tradeUnit, const CString& mark) {
    CTradeOrder& order = AddOrder();
    order.SetTradeID(Id());
    order.SetTradeDate(TodayYmd());
    order.SetProcessID(line.GetProcessID());
    order.SetTradeUnit(tradeUnit);
    order.SetMark(mark);
    order.SetEntrustNo(c_inDoubtPrefix + mark);
    order.SetStockCode(line.GetStockCode());
    order.SetStockName(line.GetStockName());
    order.SetExchangeType(ExchangeTypeOfMarket(line.GetExchangeType()));
    order.SetEntrustBS(DirectionOf(GetProcessItem(), line));
    order.SetEntrustPrice(line.GetEntrustPrice());
    order.SetEntrustAmount(line.GetWaitEntrustAmount());
    order.SetEntrustProp("0");
    line.SetHangAmount(line.GetHangAmount() + line.GetWaitEntrustAmount());
    line.SetWaitEntrustAmount(0);
    return order;
}

// Reverses NoteOrder: from 0 and 500, an order of 300 brings back 300 waiting and 200 hanging. If
// the line is gone, the record is removed all the same. The order is dead after the last step, so
// callers must not use it again.
void CPricedTrade::TakeBack(CTradeOrder& order) {
    if (CTradeLine* line = FindProcessDetail(order.GetProcessID())) {
        line->SetWaitEntrustAmount(line->GetWaitEntrustAmount() + order.GetEntrustAmount());
        line->SetHangAmount(std::max<int64_t>(line->GetHangAmount() - order.GetEntrustAmount(), 0));
    }
    RemoveOrder(order);
}

bool CPricedTrade::LookupCode(const CTradeLine& line, StockUserInfo& security) const {
    const CString code = line.GetStockCode();
    // The relay's handle is checked before its engine is used; Subscribe gets no keys without it
    // and so sends nothing.
    return code.GetLength() == c_codeLength && m_relay.Handle() &&
           m_relay.Engine()->QueryCodeInfo(code, c_codeLength, line.GetExchangeType(), &security, 0);
}

void CPricedTrade::RenewSubscription() {
    // Subscribe does nothing while a subscription stands, so the old one must end first. The new
    // one is built from the lines as they are now.
    Unsubscribe();
    Subscribe();
}

void CPricedTrade::Subscribe() {
    if (m_subscribed || !HasListeners())
        return;
    std::vector<CodeInfo> keys;
    for (int i = 0; const CTradeLine* line = LineAt(i); ++i) {
        // Codes that the tables do not know are left out. If none is known, the trade stays
        // unsubscribed and OnStatus tries again later.
        if (StockUserInfo security; LookupCode(*line, security))
            keys.push_back(security.key);
    }
    const auto ask = [&](uint16_t type) {
        const std::string request = MakeQuoteRequest(type, keys);
        return m_relay.Engine()->SendRequest(m_relay.Handle(), request.data(), static_cast<int>(request.size()), 0, 0);
    };
    m_subscribed = !keys.empty() && ask(c_quoteSnapshot) && ask(c_quotePush);
}

void CPricedTrade::Unsubscribe() {
    // The flag falls before the request goes out, so quotes that still come in are ignored and a
    // second call does nothing.
    if (!std::exchange(m_subscribed, false))
        return;
    m_relay.Engine()->SendRequest(m_relay.Handle(), nullptr, 0, 0, c_quoteEndFlag);
    // With the quotes gone, a later Reprice sets the price to 0 until new ones arrive.
    m_quotes.clear();
}

int CPricedTrade::OnStatus(const FeedoraStatus* status) {
    if (status && (status->status == FeedoraStatus::c_dataFlow || status->status == FeedoraStatus::c_codeTables))
        RenewSubscription();
    return status != nullptr;
}

// Quotes that were on their way when the last listener left change nothing: he may be showing the prices for a "yes".
int CPricedTrade::OnDataArrive(const char* bytes, int length) {
    const uint16_t type = ReadQuoteHeader(bytes, length).type;
    if (!type || !m_subscribed)
        return bytes != nullptr;
    // A listener may give up the last other share of this trade while the loops below still run.
    const auto self = shared_from_this();
    for (const QuoteReplyRecord& record : ReadQuoteRecords(bytes, length)) {
        if (!record.IsStock())
            continue;
        const Security security{FormatCodeKey(record.key), record.key.type};
        // A copy, because a listener may end the subscription, which empties the map.
        const StockQuoteBody quote = m_quotes[security] = record.Stock();
        for (int i = 0; CTradeLine* line = LineAt(i); ++i) {
            if (line->GetExchangeType() != security.second || line->GetStockCode() != security.first)
                continue;
            UpdateFromQuote(*line, quote);
            // A push is told line by line; a snapshot gets one message after all its records.
            if (type == c_quotePush)
                NotifyListeners(PortfolioCode_Quote, line);
        }
    }
    if (type == c_quoteSnapshot)
        NotifyListeners(PortfolioCode_Snapshot, 0);
    return 1;
}

void CPricedTrade::UpdateFromQuote(CTradeLine& line, const StockQuoteBody& quote) {
    StockUserInfo security;
    if (!LookupCode(line, security))  // without its scale a price means nothing
        return;
    // The whole price counts in units of the security's scale: 10250 at a scale of 1000 is 10.25.
    const int price = WholePriceOf(GetProcessItem(), DirectionOf(GetProcessItem(), line), quote.block, security);
    line.SetEntrustPrice(static_cast<double>(price) / security.priceScale);
    line.SetStockStatus(StatusOf(quote, security));
    line.SetRiseDownRate(RiseDownRateOf(quote.block, security));
    // By value, a new price means a new amount; by piece the price plays no part. SetAmount reads
    // the price set above, so it has to come last.
    if (IsByValue() && !IsSent() && !HasTypedAmount(line))
        SetAmount(line);
}

// Without a quote the price of the former rule must not stay: it would be sent as that of the new one.
void CPricedTrade::Reprice(CTradeLine& line) {
    const auto quote = m_quotes.find({line.GetStockCode(), line.GetExchangeType()});
    if (quote == m_quotes.end())
        return line.SetEntrustPrice(0);
    UpdateFromQuote(line, quote->second);
    // Told only after the stored quote is done with, as a listener may empty the map.
    NotifyListeners(PortfolioCode_Repriced, &line);
}
