#include "formula/engine/FinanceFields.h"

#include <iterator>

namespace {

using common::FinanceData;

struct FinanceField {
    int id;
    double FinanceData::*member;
};

constexpr FinanceField FIELDS[] = {
    {40001, &FinanceData::total_shares},
    {FINANCE_FLOAT_SHARES, &FinanceData::float_shares_A},
    {40004, &FinanceData::float_shares_B},
    {40005, &FinanceData::float_shares_H},
    {40009, &FinanceData::country_shares},
    {40013, &FinanceData::sponsor_shares},
    {40017, &FinanceData::legal_person_shares},
    {40018, &FinanceData::staff_shares},
    {50004, &FinanceData::f001n},
    {50005, &FinanceData::np_per_share},
    {50006, &FinanceData::roe},
    {50008, &FinanceData::f005n},
    {50009, &FinanceData::f006n},
    {50010, &FinanceData::shareholder_equity_ratio},
    {50015, &FinanceData::total_assets},
    {50016, &FinanceData::total_current_assets},
    {50017, &FinanceData::fixed_asset},
    {50018, &FinanceData::intangible_assets},
    {50019, &FinanceData::total_current_liab},
    {50020, &FinanceData::total_noncurrent_liab},
    {50022, &FinanceData::total_quity_atsopc},
    {50023, &FinanceData::capital_reserve},
    {50028, &FinanceData::total_revenue},
    {50029, &FinanceData::profit_total_amt},
    {50030, &FinanceData::op},
    {50031, &FinanceData::invest_income},
    {50032, &FinanceData::non_operating_income_payout},
    {50033, &FinanceData::profit_total_amt},
    {50034, &FinanceData::net_profit},
    {50040, &FinanceData::profit_after_tax},
};

constexpr int FINANCE_IDS[] = {
    40001, 40009, 40013, 40017, 40004, 40005, 40003, 40018, 40019, 50015, 50016, 50017,
    50018, 50036, 50019, 50020, 50023, 50008, 50022, 50028, 50029, 50037, 50030, 50031,
    50038, 50032, 50039, 50033, 50040, 50034, 50035, 50009, 50004, 50005, 50014, 50010,
};

}  // namespace

double FinanceValue(const FinanceData& data, int id) {
    for (const FinanceField& field : FIELDS) {
        if (field.id == id)
            return data.*field.member;
    }
    return 0;
}

bool FinanceIdFromIndex(int index, int& id) {
    if (index < 1 || index > static_cast<int>(std::size(FINANCE_IDS)))
        return false;
    id = FINANCE_IDS[index - 1];
    return true;
}
