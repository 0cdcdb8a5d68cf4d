#pragma once

#include "marketdata/IFundFlowMgr.h"
#include "reports/table/CellText.h"

struct FundFlowRow {
    int number;
    const FundFlowItem& item;
    int decimals = 2;  // of the price
    bool isOwnStock = false;
};

CellText FundFlowCell(int column, const FundFlowRow& row);  // no text for a column that the service does not fill
