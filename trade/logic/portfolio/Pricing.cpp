/*
 * Works out prices, states and amounts from a trade's settings, a quote and the security's data,
 * without keeping anything. Prices are whole numbers in the security's scale throughout, and the
 * caller divides them. WholePriceOf picks a base price, moves it by the offset and holds it within
 * the day's limits; AmountOf then uses the price stored in the line.
 */
#include "trade/logic/portfolio/Pricing.h"

#include <algorithm>
#include <cmath>

#include "marketdata/SecurityKind.h"
#include "trade/logic/base/Amounts.h"

namespace {

constexpr double c_mostAmount = 1e15;  // far beyond any order, and still a whole number

// Types below Last run through the sell levels from the farthest to the nearest, so Last - 1 is
// sell[0]; those above run outwards through the buy levels, so Last + 1 is buy[0]. A result of 0
// lets WholePriceOf fall back.
int BasePrice(int priceType, int direction, const QuoteBlock& quote, const StockUserInfo& security) {
    const auto bySide = [&](int buy, int sell) {
        return direction == EntrustSide_Buy ? buy : direction == EntrustSide_Sell ? sell : 0;
    };
    if (priceType >= 0 && priceType < PriceType_Last)
        return quote.sell[PriceType_Last - 1 - priceType].price;
    if (priceType > PriceType_Last && priceType < PriceType_Limit)
        return quote.buy[priceType - PriceType_Last - 1].price;
    switch (priceType) {
        case PriceType_Last:
            return quote.last;
        case PriceType_Limit:
            return bySide(security.upperLimit, security.lowerLimit);
        case PriceType_OwnSide:
            return bySide(quote.buy[0].price, quote.sell[0].price);
        case PriceType_OtherSide:
            return bySide(quote.sell[0].price, quote.buy[0].price);
        default:
            return 0;
    }
}

int Moved(int price, const CTradeRecord& trade, int direction, const StockUserInfo& security) {
    // At a scale of 1000 and 2 decimals a tick is 10; it is never less than 1.
    const int tick = std::max(static_cast<int>(std::lround(security.priceScale / std::pow(10, security.decimals))), 1);
    // A positive offset makes a deal likelier on either side: with 2 ticks of 10, a base of 10250
    // becomes 10270 for a buy and 10230 for a sale.
    const double offset = direction == EntrustSide_Buy ? trade.GetPricePY() : -trade.GetPricePY();
    const bool inTicks = trade.GetPricePYUnit() == c_offsetInTicks;
    const double moved =
        std::clamp<double>(inTicks ? price + std::trunc(offset) * tick : (offset / 100 + 1) * price, 0, INT32_MAX);
    return static_cast<int>(WholeUnits(moved, inTicks || security.decimals <= 0 ? 1 : tick));
}

// The price of money lent is its rate.
double CostOfPiece(const CTradeLine& line) {
    const CodeInfo key = CodeInfo::FromText(line.GetExchangeType(), line.GetStockCode());
    return IsRepo(CodeIDFromCodeInfo(key)) ? c_repoPiece : line.GetEntrustPrice();
}

}  // namespace

int DirectionOf(const CTradeRecord& trade, const CTradeLine& line) {
    // The trade's direction goes before the line's; 0 leaves each line its own.
    return trade.GetEntrustBS() ? trade.GetEntrustBS() : line.GetEntrustBS();
}

int WholePriceOf(const CTradeRecord& trade, int direction, const QuoteBlock& quote, const StockUserInfo& security) {
    int price = BasePrice(trade.GetPriceType(), direction, quote, security);
    // An empty level or unknown type falls back to the last price, then to the previous close.
    if (price <= 0)
        price = quote.last > 0 ? quote.last : security.preClose;
    if (price <= 0)
        return 0;
    if (trade.GetPriceType() != PriceType_Limit)
        price = Moved(price, trade, direction, security);
    // An upper limit of 0 means none and would press every price to 0. A lower limit of 0 does no
    // harm.
    if (security.upperLimit > 0)
        price = std::min(price, security.upperLimit);
    return std::max(price, security.lowerLimit);
}

StockStatus StatusOf(const StockQuoteBody& quote, const StockUserInfo& security) {
    const int last = quote.block.last;
    if (quote.suspended == 1)
        return StockStatus_Suspended;
    // Without a last price nothing can be said; 0 would otherwise count as being at the lower
    // limit.
    if (last <= 0)
        return StockStatus_Normal;
    if (last <= security.lowerLimit)
        return StockStatus_LowerLimit;
    return security.upperLimit > 0 && last >= security.upperLimit ? StockStatus_UpperLimit : StockStatus_Normal;
}

CString RiseDownRateOf(const QuoteBlock& quote, const StockUserInfo& security) {
    const double close = security.preClose;
    CString rate;
    // Both prices have the same scale, which cancels out: 10250 against 10000 gives 2.50%. Without
    // either price it is 0.00%.
    rate.Format("%.2f%%", quote.last > 0 && close > 0 ? (quote.last - close) / close * 100 : 0.0);
    return rate;
}

int64_t AmountOf(const CTradeRecord& trade, const CTradeLine& line, bool byValue, int64_t held) {
    if (byValue && !(line.GetEntrustPrice() > 0))
        return 0;
    const int hand = HandOf(line.GetStockCode(), line.GetExchangeType());
    const double pieces = static_cast<double>(trade.GetEntrustPiece());
    // By value the pieces are money: 100000 at a ratio of 0.2 and a price of 10 wish for 2000. By
    // piece, 3 pieces of 200 wish for 600.
    const double wish = byValue ? pieces * line.GetAbsRatio() / CostOfPiece(line) : pieces * line.GetPieceAmount();
    // Written this way round so that NaN also ends as 0.
    if (!(wish > 0))
        return 0;
    const bool isBond = IsBondMarket(line.GetExchangeType());
    // The cap keeps the conversion to a whole number from overflowing.
    const int64_t wanted = WholeUnits(std::min(wish, c_mostAmount), byValue && isBond ? hand : 1);
    switch (DirectionOf(trade, line)) {
        case EntrustSide_Sell:
            return std::max<int64_t>(RoundSellAmount(wanted, line.GetEnableSellAmount(), hand), 0);
        case EntrustSide_Buy:
            // With UseHold at 1 only the shortfall is bought: 1000 wanted and 300 held leave 700
            // before rounding. More held than wanted gives 0, not a sale.
            return RoundBuyAmount(std::max<int64_t>(wanted - (trade.GetUseHold() == 1 ? held : 0), 0), hand);
        default:
            return wanted;
    }
}
