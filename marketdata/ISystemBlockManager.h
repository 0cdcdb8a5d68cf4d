#pragma once

#include <vector>

#include "common/CodeID.h"
#include "common/Result.h"
#include "marketdata/Quovault.h"

// The market's own blocks (regions, concepts, industries) and their members.
class QUOVAULT_API ISystemBlockManager {
public:
    static ISystemBlockManager* instance();
    virtual ~ISystemBlockManager() = default;
    // The industry block of a stock.
    virtual common::Result getStockBusinessBlockInfo(const common::CodeID& stock, common::CodeID& block) = 0;
    // Appends the blocks of a stock.
    virtual common::Result getStockBlockInfo(const common::CodeID& stock, std::vector<common::CodeID>& blocks) = 0;
    // 101001 regions, 101002 concepts, 101003 industries, 101999 the program's own index family.
    virtual common::Result getBlockList(unsigned category, std::vector<common::CodeID>& blocks) = 0;
    virtual common::Result getBlockStock(const common::CodeID& block, std::vector<common::CodeID>& stocks) = 0;
    virtual common::Result getAllBlockList(std::vector<common::CodeID>& blocks) = 0;
    virtual common::Result reserved() = 0;
};

inline bool BelongsToBlocks(const common::CodeID& security) {
    std::vector<common::CodeID> blocks;
    return ISystemBlockManager::instance()->getStockBlockInfo(security, blocks).ok && !blocks.empty();
}
