/*
 * Fills the contract list from the rows of the trade configuration, finds contracts in it and
 * derives decimals and units from the price step. LoadContracts has to run before FindContract can
 * find anything, and the match mode must suit the way the loaded rows write their codes.
 */
#include "trade/model/FuturesLists.h"

#include <cmath>
#include <utility>

namespace {

// The mode in which FindContract puts dashes for digits.
constexpr int c_matchAnyMonth = 2;

// Left the column of a configuration row, right the field that the getters of
// IFuturesContractInfoItem read. The left names are map keys, so their case counts.
constexpr std::pair<const char*, const char*> c_contractColumns[] = {
    {"ExchangeType", "futu_exch_type"},
    {"Code", "contract_code"},
    {"HoldUnit", "hold_unit"},
    {"DropUnit", "drop_unit"},
    {"MarketAmount", "market_amount"},
    {"LimitAmount", "limited_amount"},
    {"OpenBailBalanceRatio", "open_bail_ratio"},
    {"AmountPerHand", "amount_per_hand"},
    {"Price_step", "futu_price_step"},
    {"MoneyType", "money_type"},
    {"Name", "contract_name"},
};

}  // namespace

int CFuturesContractInfoItem::GetPriceDecimals() const {
    if (m_decimals == -1) {
        // The text is used because a double no longer shows its decimals. "0.050" becomes "0.05",
        // with the point at 1 and length 4, so 4 - 1 - 1 = 2. "1.0" becomes "1." and gives 0. "10"
        // is cut to "1", which does no harm, as without a point the result is 0.
        const CString step = GetFutuPriceStepText().TrimRight('0');
        const int point = step.Find('.');
        m_decimals = point < 0 ? 0 : step.GetLength() - point - 1;
    }
    return m_decimals;
}

// Rounded, not cut: 0.29 times 100 lies just below 29.
int CFuturesContractInfoItem::GetPriceStepUnits() const {
    if (m_stepUnits == -1)
        m_stepUnits = static_cast<int>(std::lround(GetFutuPriceStep() * std::pow(10.0, GetPriceDecimals())));
    return m_stepUnits;
}

int CFuturesContractInfoList::LoadContracts(const Rows* rows) {
    // Tested before RemoveAll, so null leaves the old contracts in place. An empty set of rows
    // does clear the list and returns 1.
    if (!rows)
        return 0;
    RemoveAll();
    for (const auto& row : *rows) {
        IDataItem* item = AddNew();
        for (const auto& [column, field] : c_contractColumns) {
            // A column that is not in the row still sets its field, to an empty string.
            const auto found = row.find(column);
            item->SetString(field, found == row.end() ? CString() : found->second);
        }
    }
    return 1;
}

IFuturesContractInfoItem* CFuturesContractInfoList::FindContract(const CString& code) const {
    // A row without a Code column is stored with an empty contract code, which an empty search
    // would otherwise match.
    if (code.IsEmpty())
        return nullptr;
    CString wanted = code;
    // "IF2406" becomes "IF----" and so meets the row for all months. In this mode a row that still
    // has digits in its code cannot match.
    if (m_matchMode == c_matchAnyMonth) {
        for (char digit = '0'; digit <= '9'; ++digit)
            wanted.Replace(digit, '-');
    }
    return FindIf(
        [&](const IFuturesContractInfoItem& item) { return item.GetContractCode().CompareNoCase(wanted) == 0; });
}
