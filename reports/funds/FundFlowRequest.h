#pragma once

#include <string>

#include "marketdata/IFundFlowMgr.h"

enum FundDateType { FUND_DATE_NONE = -1, FUND_TODAY = 1, FUND_3_DAYS, FUND_5_DAYS, FUND_10_DAYS, FUND_CUSTOM };

// The days over which the money flow is summed.
struct FundSpan {
    int type = FUND_DATE_NONE;
    std::string begin, end;  // YYYY-MM-DD; they count in a custom span only

    std::string Label() const;
};

// One page of a ranking.
struct FundFlowRequest {
    // 0 to 3 rank the blocks of a category, 10 to 13 the members of one of those blocks.
    enum Type { AllStocks = 4, OwnStocks = 5, FirstOfMembers = 10 };
    struct Reply {
        common::Result result;
        IFundFlowMgr::List items;
        int total = 0;
    };
    struct Order {
        int column = 0;
        int direction = 2;  // 0 ascending, 1 descending, 2 none
        bool operator==(const Order&) const = default;
    };

    int type = -1;
    FundSpan span;
    common::CodeID block;
    Order order;
    int pageSize = 50;
    int pageIndex = 0;

    static int FieldOfColumn(int column);  // 0: the service cannot sort by it
    bool RanksBlocks() const { return type >= 0 && type < AllStocks; }
    bool RanksMembers() const { return type >= FirstOfMembers && type < FirstOfMembers + AllStocks; }
    bool IsReady() const;
    Reply LoadFundFlowData() const;  // waits for the server
};

std::string BuildFilterCondition();
