#pragma once

#include <atomic>
#include <cstdint>
#include <string>

#include "common/CodeID.h"

namespace common {

// A price that reader threads write while everybody reads it. In printf arguments it needs a cast to double.
class SharedPrice {
public:
    SharedPrice(double value = 0) : m_value(value) {}
    SharedPrice(const SharedPrice& other) : m_value(double(other)) {}
    SharedPrice& operator=(const SharedPrice& other) { return *this = double(other); }
    SharedPrice& operator=(double value) {
        m_value.store(value, std::memory_order_relaxed);
        return *this;
    }
    operator double() const { return m_value.load(std::memory_order_relaxed); }

private:
    std::atomic<double> m_value;
};

inline constexpr uint32_t STATUS_LISTED = 213001;
inline constexpr int32_t BOARD_CHINEXT = 216003, BOARD_STAR = 216011;

// What is known of one security besides its quotes. Prices are × `priceUnit`.
struct CodeProperty {
    CodeID code;  // the canonical identifier; its text goes on the wire
    std::string name;
    std::string className;  // blocks only: "地域板块", "概念板块", "行业板块", "Quilmar指数", "全部板块"
    SharedPrice preClose;
    SharedPrice limitUpPrice;  // 0 = not known
    SharedPrice limitDownPrice;
    double priceUnit = 1000.0;
    int32_t decimals = 2;
    int32_t lotSize = 100;
    uint32_t listingStatus = STATUS_LISTED;  // lists show only these
    int32_t boardCode = 0;                   // one of these boards or another
    int32_t marginTrading = -1;              // 1, 2 and 3 show a red "R"
    int32_t fundInvestType = 0;              // 10014 exchange-traded fund
    uint32_t blockCategory = 0;              // 101001 region, 101002 concept, 101003 industry, 101999 all others
    CodeID industryBlock;                    // stocks; an empty code text = none
};

// The index that stands for a security's market: two boards have their own. An empty code text = none.
inline CodeID MarketIndexOf(const CodeProperty& security) {
    CodeID index{TYPE_INDEX, security.code.market, ""};
    if (security.code.code.empty())
        return index;
    if (index.market == MARKET_SH)
        index.code = security.boardCode == BOARD_STAR ? "000688" : "000001";
    else if (index.market == MARKET_SZ)
        index.code = security.boardCode == BOARD_CHINEXT ? "399006" : "399001";
    return index;
}

// Figures of the last report. Money in yuan, ratios as fractions; the members are named as in the service's reply.
struct FinanceData {
    std::string report_num;
    double total_shares = 0;
    double float_shares_A = 0;
    double float_shares_B = 0;
    double float_shares_H = 0;
    double country_shares = 0;
    double sponsor_shares = 0;
    double legal_person_shares = 0;
    double staff_shares = 0;
    double total_assets = 0;
    double total_current_assets = 0;
    double fixed_asset = 0;
    double intangible_assets = 0;
    double total_current_liab = 0;
    double total_noncurrent_liab = 0;
    double total_quity_atsopc = 0;
    double capital_reserve = 0;
    double total_revenue = 0;
    double op = 0;
    double invest_income = 0;
    double non_operating_income_payout = 0;
    double profit_total_amt = 0;
    double net_profit = 0;
    double profit_after_tax = 0;
    double f001n = 0;  // earnings per share
    double np_per_share = 0;
    double roe = 0;
    double f005n = 0;  // reserve per share
    double f006n = 0;  // undistributed profit per share
    double shareholder_equity_ratio = 0;
};

struct DepthData {
    double asset_liab_ratio = 0;
    double operating_income_yoy = 0;
    double total_shares_z = 0;
    double roe = 0;
    double net_selling_rate = 0;
    double gross_selling_rate = 0;
    double f001n = 0;
    double float_shares = 0;  // in shares
    double pb = 0;
    double np_per_share = 0;
    double pe = 0;
    double total_revenue = 0;
    std::string report_num;
    double net_profit = 0;
    double float_shares_z = 0;
    double np_growth = 0;
    double total_shares = 0;
};

// One ex-rights event; amounts are per share.
struct ExcludeRightInfo {
    int32_t date = 0;  // YYYYMMDD
    double bonusShares = 0;
    double rightsShares = 0;
    double rightsPrice = 0;
    double cashDividend = 0;
};

}  // namespace common
