/*
 * Turns codes and keys into the records that orders and quotes work with, for both stock
 * exchanges. A search by text tries one type after another and hands each to the search by key,
 * which has the final say through the security's property. Prices and limits all pass through
 * WholePrice, so 0 means "no price" wherever they are read later. The state of trading is asked
 * apart from the making of a body, so one answer can serve many rows.
 */
#include "trade/feedora/StockCodes.h"

#include <cmath>

#include "marketdata/ICodePropertyMng.h"
#include "marketdata/SecurityKind.h"
#include "outside/sharedon/TimeHelper.h"
#include "outside/sharedon/TradeCalendar.h"

namespace {

constexpr uint16_t c_shanghai = 0x1100;
constexpr uint16_t c_shenzhen = 0x1200;
// Added to the exchange to make a type, so the order counts: a Shanghai fund is 0x1100 + 4 =
// 0x1104.
enum Kind { Index, Stock, BShare, Bond, Fund };

constexpr long c_minuteAfterOpening = 93100000;  // HHMMSSmmm

}  // namespace

uint16_t TypeOfStock(const std::string& code, uint16_t exchange) {
    const common::Market market = exchange == c_shanghai ? common::MARKET_SH : common::MARKET_SZ;
    return exchange + (IsBShare({common::TYPE_STOCK, market, code}) ? BShare : Stock);
}

// Not-a-number fails the comparison and gives 0 too; 9969.9999 gives 9970.
int32_t WholePrice(double units) {
    return units > 0 && units < INT32_MAX ? int32_t(std::lround(units)) : 0;
}

bool IsStockKey(const CodeInfo& key) {
    const int exchange = key.type & 0xFF00;
    return (exchange == c_shanghai || exchange == c_shenzhen) && key.code[0];
}

bool FindStock(const CodeInfo& key, StockUserInfo& info) {
    const common::CodeID code = CodeIDFromCodeInfo(key);
    const auto property = IsStockKey(key) ? PropertyOf(code) : nullptr;
    // A property that carries another code than the one asked for counts as nothing found.
    if (!property || property->code != code)
        return false;
    // Without limits servers tell an upper one beyond all prices, and a lower one of a cent: no price to sell at.
    const int32_t upperLimit = WholePrice(property->limitUpPrice);
    // The new record is complete before it is assigned, so key may be a part of info itself. The
    // scale is at least 1, so that prices can be divided by it.
    info = {.key = key,
            .name = CString(property->name),
            .preClose = WholePrice(property->preClose),
            .upperLimit = upperLimit,
            .lowerLimit = upperLimit ? WholePrice(property->limitDownPrice) : 0,
            .priceScale = std::max(WholePrice(property->priceUnit), 1),
            .decimals = property->decimals};
    return true;
}

bool FindStock(const std::string& code, int market, StockUserInfo& info) {
    if (code.size() > sizeof CodeInfo::code)
        return false;
    // The kind is the outer loop: a stock of Shenzhen goes before a fund of Shanghai with the same
    // digits.
    for (const Kind kind : {Stock, Fund, Bond}) {
        for (const uint16_t exchange : {c_shanghai, c_shenzhen}) {
            if ((market & 0xFF00) != c_stockMarket && (market & 0xFF00) != exchange)
                continue;
            const uint16_t type = kind == Stock ? TypeOfStock(code, exchange) : exchange + kind;
            if (FindStock(CodeInfo::FromText(type, code.c_str()), info))
                return true;
        }
    }
    return false;
}

bool IsTradingUnderWay() {
    long date = 0, time = 0;
    TimeHelper::getServerTime(date, time);
    // There is no end to it: after the close this stays true for the rest of the trading day.
    return time >= c_minuteAfterOpening && common::ITradeCalendar::instance()->isTradingDay(int(date));
}

StockQuoteBody MakeStockBody(const common::TableQuote& row, bool tradingUnderWay) {
    StockQuoteBody body;
    QuoteBlock& block = body.block;
    block.last = WholePrice(row.latest);
    for (size_t level = 0; level < std::size(block.buy); ++level) {
        block.buy[level].price = WholePrice(row.buyPrice[level]);
        block.sell[level].price = WholePrice(row.sellPrice[level]);
    }
    // One price on either side is enough to show that the security trades. Before trading runs, a
    // lack of prices says nothing.
    body.suspended = tradingUnderWay && !block.last && !block.buy[0].price && !block.sell[0].price;
    return body;
}
