#include "marketdata/IHistoryQuote.h"
#include "marketdata/IRealTimeQuote.h"

// Null: nobody serves history or live quotes yet.
std::shared_ptr<IHistoryQuote> IHistoryQuote::instance() { return nullptr; }
std::shared_ptr<IRealTimeQuote> IRealTimeQuote::instance() { return nullptr; }
