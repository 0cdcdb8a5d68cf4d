// What can be opened and closed, from the lists that the account holds.
#include <algorithm>
#include <set>

#include "trade/TradeData.h"
#include "trade/logic/base/Amounts.h"
#include "trade/logic/futures/FuturesAutoPushLogic.h"
#include "trade/logic/futures/FuturesBusinessLogic.h"

namespace {

// Prices and costs up to this count as zero, which also keeps the division below from running
// towards infinity.
constexpr double c_nothing = 0.00001;

// One hand costs price times units per hand times margin ratio. At 3000, 10 units and 0.1 that is
// 3000, so 10000 of free money pays for 3 hands. A missing contract or capital gives 0, and so
// does a negative balance.
int64_t Affordable(const IFuturesContractInfoItem* contract, double price, const IFundItem* capital) {
    const double perHand = contract ? price * contract->GetAmountPerHand() * contract->GetOpenBailRatio() : 0;
    if (!capital || !(perHand > c_nothing))
        return 0;
    return std::max<int64_t>(WholeUnits(capital->GetEnableBalance() / perHand, 1), 0);
}

// A unit has a trade code at each exchange, and counts once.
std::set<CString> UnitsOf(const CString& named, const IStockAccountList* tradeCodes) {
    // A named unit is taken as it is. Without a name, the units with a checked trade code are
    // taken, and without a list there are none, which makes the sums below 0.
    if (!named.IsEmpty())
        return {named};
    std::set<CString> units;
    for (int i = 0; tradeCodes && i < tradeCodes->GetCount(); ++i) {
        if (const IStockAccountItem* code = tradeCodes->GetAt(i); code && code->GetCheck())
            units.insert(code->GetTradeUnit());
    }
    return units;
}

}  // namespace

int64_t CFuturesBusinessLogic::GetMaxOpen(const CString& code, double price) {
    const IFundList* capital = Data().GetFuturesFundList();
    // Reckons with the first row of capital, whatever unit it belongs to.
    return m_pushLogic && capital ? Affordable(m_pushLogic->FindContract(code), price, capital->GetAt(0)) : 0;
}

int64_t CFuturesBusinessLogic::GetMaxOpenInUnit(const CString& code, double price, const CString& tradeUnit) {
    const IFundList* capital = Data().GetFuturesFundList();
    if (!m_pushLogic || !capital)
        return 0;
    // Both the contract and the capital must have a row for this unit, or the answer is 0.
    return Affordable(
        m_pushLogic->FindContractInUnit(code, tradeUnit), price,
        capital->FindIf([&](const IFundItem& row) { return !row.GetTradeUnit().CompareNoCase(tradeUnit); }));
}

int64_t CFuturesBusinessLogic::GetMaxOpenAmount(const CString& code, int, double price, const CString& tradeUnit) {
    if (!(price > c_nothing))
        return 0;
    int64_t hands = 0;
    for (const CString& unit : UnitsOf(tradeUnit, GetStockAccountList()))
        hands += GetMaxOpenInUnit(code, price, unit);
    return hands;
}

int64_t CFuturesBusinessLogic::GetMaxCloseAmount(const CString& code, int positionSide, int hedgeType,
                                                 const CString& tradeUnit, int withoutToday) {
    const IFuturesHoldList* holds = Data().GetFuturesHoldList();
    if (!holds)
        return 0;
    int64_t hands = 0;
    for (const CString& unit : UnitsOf(tradeUnit, GetStockAccountList())) {
        // With 5 hands held and 2 of them opened today, 3 can be closed without today's. The floor
        // of zero applies to each unit, so a shortfall in one does not lessen the hands of
        // another.
        if (const IFuturesHoldItem* hold = holds->FindHoldByUnit(code, positionSide, hedgeType, unit))
            hands += std::max<int64_t>(hold->GetRealAmount() - (withoutToday ? hold->GetTodayOpenAmount() : 0), 0);
    }
    return hands;
}
