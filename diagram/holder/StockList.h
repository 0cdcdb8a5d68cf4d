#pragma once

#include <memory>

#include "diagram/foundation/DrawBase.h"

// The securities that paging steps through, and the current one. Copies share them.
struct StockList {
    std::shared_ptr<const CCodePropertyArray> stocks;
    int current = -1;

    int Count() const { return stocks ? static_cast<int>(stocks->GetCount()) : 0; }
    bool operator==(const StockList&) const = default;  // the same list, not one like it
};
