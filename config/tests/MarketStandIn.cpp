#include "marketdata/ISelfBlockManager.h"
#include "marketdata/ISystemBlockManager.h"

// No test reaches the market data: report tabs get blocks and groups of their own.
ISystemBlockManager* ISystemBlockManager::instance() {
    return nullptr;
}
ISelfBlockManager* ISelfBlockManager::instance() {
    return nullptr;
}
