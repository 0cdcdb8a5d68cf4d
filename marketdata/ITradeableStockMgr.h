#pragma once

#include "common/CodeID.h"
#include "marketdata/Quovault.h"

// The stocks that may be traded in the contest.
class QUOVAULT_API ITradeableStockMgr {
public:
    static ITradeableStockMgr* instance();
    virtual bool searchStock(const common::CodeID& code) = 0;  // may ask a server and block

protected:
    ~ITradeableStockMgr() = default;
};
