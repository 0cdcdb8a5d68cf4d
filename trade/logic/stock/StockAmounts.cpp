// What can be bought and sold, from the lists that the account holds.
#include "trade/TradeData.h"
#include "trade/logic/base/Amounts.h"
#include "trade/logic/stock/StockBusinessLogic.h"
#include "trade/model/ExchangeType.h"

namespace {

constexpr int c_yuan = 0;
constexpr double c_afterFees = 0.997;

template <class Value>
Value SumOfChecked(const IStockAccountList* accounts, Value (IStockAccountItem::*get)() const) {
    Value sum = 0;
    for (int i = 0; accounts && i < accounts->GetCount(); ++i) {
        if (const IStockAccountItem* account = accounts->GetAt(i); account && account->GetCheck())
            sum += (account->*get)();
    }
    return sum;
}

}  // namespace

double CStockBusinessLogic::GetEnableBalance(const CString& tradeUnit) {
    const IFundList* capital = Data().GetFundList();
    if (!capital)
        return 0;
    const IFundItem* row = capital->FindIf([&](const IFundItem& row) {
        return row.GetMoneyType() == c_yuan && !row.GetTradeUnit().CompareNoCase(tradeUnit);
    });
    return row ? row->GetEnableBalance() : 0;
}

int64_t CStockBusinessLogic::GetMaxBuyAmount(int, int securityKind, double price, const CString& tradeUnit) {
    if (!(price > 0.00001) || !Data().GetFundList())
        return 0;
    const double balance = tradeUnit.IsEmpty()
                               ? SumOfChecked(GetStockAccountList(), &IStockAccountItem::GetEnableBalance)
                               : GetEnableBalance(tradeUnit);
    return WholeUnits(balance * c_afterFees / price, HandOf(securityKind));
}

const IStockHoldItem* CStockBusinessLogic::FindHold(const CString& code, int market, const CString& tradeUnit) const {
    const IStockHoldList* holds = Data().GetStockHoldList();
    if (!holds)
        return nullptr;
    const CString exchange = ExchangeTypeOfMarket(market);
    return holds->FindIf([&](const IStockHoldItem& row) {
        return !row.GetStockCode().CompareNoCase(code) && !row.GetExchangeType().CompareNoCase(exchange) &&
               !row.GetTradeUnit().CompareNoCase(tradeUnit);
    });
}

int64_t CStockBusinessLogic::GetEnableSellAmount(const CString& code, int market, const CString& tradeUnit) {
    if (!Data().GetStockHoldList())
        return 0;
    if (tradeUnit.IsEmpty())
        return SumOfChecked(GetStockAccountList(), &IStockAccountItem::GetEnableSellAmount);
    const IStockHoldItem* hold = FindHold(code, market, tradeUnit);
    return hold ? hold->GetEnableAmount() : 0;
}

int CStockBusinessLogic::GetHoldCurrentAmount(const CString& code, int market, const CString& tradeUnit) {
    int64_t ignored = 0;
    return GetHoldAmounts(code, market, tradeUnit, ignored);
}

int CStockBusinessLogic::GetHoldAmounts(const CString& code, int market, const CString& tradeUnit,
                                        int64_t& enableAmount) {
    const IStockHoldItem* hold = FindHold(code, market, tradeUnit);
    if (!hold)
        return 0;
    enableAmount = hold->GetEnableAmount();
    return static_cast<int>(hold->GetCurrentAmount());
}
