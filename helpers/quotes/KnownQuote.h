#pragma once

#include "common/Records.h"

// Tables get a row for a code of which nothing is known yet. That is no quote: its zeros are no figures.
inline bool IsKnownQuote(const common::TableQuote& row) {
    return row.quoteTime || row.preClose > 0 || row.latest > 0;
}
