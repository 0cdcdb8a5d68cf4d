#pragma once

#include <vector>

#include "common/TableQuote.h"

// Orders rows by a common::FieldType; a value that is no number comes last either way. Rows stay as they are for
// FieldType_Unsorted and for SORT_KEEP.
void sortTableQuotes(int field, int direction, std::vector<common::TableQuote>& rows);

// True when `a` comes before `b` in the descending and in the ascending order.
bool tableQuoteGreater(const common::TableQuote& a, const common::TableQuote& b, int field);
bool tableQuoteLess(const common::TableQuote& a, const common::TableQuote& b, int field);
