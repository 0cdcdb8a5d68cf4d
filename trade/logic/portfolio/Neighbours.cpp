/*
 * Gives baskets and combinations short ways to the stock business, the code tables and the trade
 * clock.
 */
#include "trade/logic/portfolio/Neighbours.h"

#include "helpers/text/Dates.h"
#include "trade/BizEngine.h"
#include "trade/Orderix.h"
#include "trade/QuotePackets.h"
#include "trade/channel/Core.h"
#include "trade/channel/Services.h"
#include "trade/model/ExchangeType.h"

IStockBiz* StockBizOf(IAccount& account) {
    ITradeBizEngine* engine = GetOrderix() ? GetOrderix()->GetTradeBizEngine() : nullptr;
    return engine ? engine->GetStockBiz(&account) : nullptr;
}

int MarketOfExchangeType(const CString& exchangeType) {
    // Turns ExchangeTypeOfMarket round by trying these markets in order; the first with the same
    // text wins.
    for (const int market : {0x1101, 0x1102, 0x1201, 0x1202, 0x1205}) {
        if (ExchangeTypeOfMarket(market) == exchangeType)
            return market;
    }
    return 0;
}

bool LookupSecurity(const CString& code, const CString& exchangeType, StockUserInfo& security) {
    IQXDSEngine* engine = Services().dataEngine;
    // The mask keeps the exchange and drops the kind: 0x1101 becomes 0x1100. An unknown text adds
    // 0, which leaves the general stock market.
    const int market = c_stockMarket | (MarketOfExchangeType(exchangeType) & 0xFF00);
    return engine && engine->QueryCodeInfo(code, code.GetLength(), market, &security, 0);
}

int YmdOf(CTime time) {
    return static_cast<int>(TimeToDateInt(time));
}

int HmsOf(CTime time) {
    // 9:30:05 becomes 93005, so times of one day compare as plain numbers.
    return time.GetHour() * 10000 + time.GetMinute() * 100 + time.GetSecond();
}

int NowHms() {
    return HmsOf(tradeClock());
}
