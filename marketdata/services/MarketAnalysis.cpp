#include "marketdata/IMarketAnalysis.h"

// No session speaks to a market-analysis server yet.
IMarketAnalysis* IMarketAnalysis::instance() {
    return nullptr;
}
