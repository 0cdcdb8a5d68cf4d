#pragma once

#include <cmath>
#include <string>
#include <vector>

#include "common/CodeID.h"
#include "common/Result.h"
#include "marketdata/Quovault.h"

struct FundFlowQuery {
    std::string begin_date, end_date;  // YYYY-MM-DD, only with date_type 0
    int date_type = 0;                 // 0 custom, 1 today, 2 three days, 3 five, 4 ten
    int page_index = 1;                // from 1
    int page_size = 50;                // 50 to 200
    // 0 none, 1 price, 2 turnover_rate, 3 px_change_rate, 4 main_flow, 5 main_zjc, 6 retail_flow, 7 retail_zjc
    int field = 0;
    int order = 0;  // 0 none, 1 ascending, 2 descending
};

// A figure that is not known is NaN.
struct FundFlowItem {
    common::CodeID code;
    std::string name;
    double price = NAN;                      // yuan
    double current_rate = NAN;               // percent, today
    double px_change_rate = NAN;             // percent, over the span
    double turnover_rate = NAN;              // percent
    double main_flow = NAN, main_zjc = NAN;  // yuan; a fraction
    double retail_flow = NAN, retail_zjc = NAN;
};

// Where the money went. Every operation waits for a server: call it from a pool task. Rows are appended to `list`;
// a failure leaves `list` and `total` as they are.
//
// `blockType`: 0 all, 1 industry, 2 concept, 3 region. `condition`: six characters, of which a 1 leaves out
// ST股, 次新股, 新股, 雷股, 创业股, 科创股. `blockCode`: "801001.BK".
class QUOVAULT_API IFundFlowMgr {
public:
    using List = std::vector<FundFlowItem>;

    static IFundFlowMgr* instance();
    virtual common::Result queryBlockFundFlow(int blockType, const FundFlowQuery& query, List& list, int& total) = 0;
    virtual common::Result queryStockFundFlow(const std::string& condition, const FundFlowQuery& query, List& list,
                                              int& total) = 0;
    virtual common::Result queryBlockComponentFundFlow(const std::string& blockCode, const std::string& condition,
                                                       const FundFlowQuery& query, List& list, int& total) = 0;
    virtual common::Result querySelfStockFundFlow(const FundFlowQuery& query, List& list, int& total) = 0;

protected:
    ~IFundFlowMgr() = default;
};
