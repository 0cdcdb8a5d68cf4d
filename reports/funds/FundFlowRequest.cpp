/*
 * Turns one request for a page of the money-flow ranking into a single blocking call of the
 * service. IsReady tells whether the list and the days are complete; LoadFundFlowData does not
 * check this itself, so ask IsReady first.
 */
#include "reports/funds/FundFlowRequest.h"

#include <algorithm>

#include "reports/funds/FilterSetting.h"
#include "reports/table/ColumnCatalogue.h"

std::string FundSpan::Label() const {
    constexpr const char* labels[] = {"当日", "3日", "5日", "10日"};
    // FUND_TODAY is 1, so FUND_3_DAYS takes index 1. A custom span, but also FUND_DATE_NONE, shows
    // its two dates.
    return type >= FUND_TODAY && type < FUND_CUSTOM ? labels[type - FUND_TODAY] : begin + "至" + end;
}

std::string BuildFilterCondition() {
    std::map<std::string, bool> filters = LoadFilterSetting();
    std::string condition;
    // The order of c_filterNames fixes the place of each digit. A name that was not stored counts
    // as '0', since operator[] adds it as false.
    for (const char* name : c_filterNames)
        condition += filters[name] ? '1' : '0';
    return condition;
}

int FundFlowRequest::FieldOfColumn(int column) {
    constexpr int columns[] = {COLUMN_LATEST,     COLUMN_TURNOVER,    COLUMN_CHANGE_RATE, COLUMN_MAIN_FLOW,
                               COLUMN_MAIN_SHARE, COLUMN_RETAIL_FLOW, COLUMN_RETAIL_SHARE};
    const int* found = std::ranges::find(columns, column);
    // Position plus one: COLUMN_CHANGE_RATE stands third and gives 3, which leaves 0 for columns
    // not listed.
    return found == std::end(columns) ? 0 : static_cast<int>(found - columns) + 1;
}

bool FundFlowRequest::IsReady() const {
    const bool hasList = RanksMembers() ? !block.code.empty() : type >= 0 && type <= OwnStocks;
    return hasList &&
           (span.type == FUND_CUSTOM ? !span.end.empty() : span.type >= FUND_TODAY && span.type < FUND_CUSTOM);
}

FundFlowRequest::Reply FundFlowRequest::LoadFundFlowData() const {
    FundFlowQuery query;
    if (span.type == FUND_CUSTOM) {
        query.begin_date = span.begin;
        query.end_date = span.end;
    } else {
        query.date_type = span.type;
    }
    // Pages count from 0 here and from 1 in the query.
    query.page_index = pageIndex + 1;
    query.page_size = pageSize;
    query.field = FieldOfColumn(order.column);
    // Ascending 0 becomes 1, descending 1 becomes 2, and no order, 2, becomes 0.
    query.order = order.direction == 0 || order.direction == 1 ? order.direction + 1 : 0;

    IFundFlowMgr& service = *IFundFlowMgr::instance();
    Reply reply;
    if (RanksBlocks())
        reply.result = service.queryBlockFundFlow(type, query, reply.items, reply.total);
    else if (RanksMembers())
        reply.result = service.queryBlockComponentFundFlow(block.toString(), BuildFilterCondition(), query, reply.items,
                                                           reply.total);
    else if (type == AllStocks)
        reply.result = service.queryStockFundFlow(BuildFilterCondition(), query, reply.items, reply.total);
    else
        reply.result = service.querySelfStockFundFlow(query, reply.items, reply.total);
    return reply;
}
